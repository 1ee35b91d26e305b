/**
 * `npm run bench`: how fast the program is where its users would feel it. Words after `--` choose
 * the measurements whose names contain one of them: `npm run bench -- saving opening`.
 */
import { drawingSurfaceMeasurements } from "./bench/drawingSurface";
import { editMeasurements } from "./bench/edits";
import { elevationMeasurements } from "./bench/elevation";
import { librarySearchMeasurements } from "./bench/librarySearch";
import { planBackgroundMeasurements } from "./bench/planBackground";
import { planSheetMeasurements } from "./bench/planSheet";
import { programMeasurements } from "./bench/program";
import { projectFileMeasurements } from "./bench/projectFiles";
import { readableWiresMeasurements } from "./bench/readableWires";
import { savingFrameMeasurements } from "./bench/savingFrames";
import { schematicPageMeasurements } from "./bench/schematicPage";
import { sheetCanvasMeasurements } from "./bench/sheetCanvas";
import { sheetOutputMeasurements } from "./bench/sheetOutput";
import { sheetSetMeasurements } from "./bench/sheetSet";
import { startUpMeasurements } from "./bench/startUp";

interface Measurement {
  /** Indented by two blanks: a part of the one before, or what it is compared with. */
  name: string;
  unit: string;
  /** One figure: the median, where several runs differ. */
  run(): Promise<number>;
}

const measurements: readonly Measurement[] = [
  ...startUpMeasurements,
  ...programMeasurements,
  ...drawingSurfaceMeasurements,
  ...editMeasurements,
  ...elevationMeasurements,
  ...librarySearchMeasurements,
  ...planBackgroundMeasurements,
  ...planSheetMeasurements,
  ...schematicPageMeasurements,
  ...readableWiresMeasurements,
  ...sheetCanvasMeasurements,
  ...sheetOutputMeasurements,
  ...sheetSetMeasurements,
  ...projectFileMeasurements,
  ...savingFrameMeasurements,
];

const wanted = process.argv.slice(2).map((word) => word.toLowerCase());
const chosen = measurements.filter(
  ({ name }) => wanted.length === 0 || wanted.some((word) => name.toLowerCase().includes(word)),
);
const nameWidth = Math.max(...chosen.map(({ name }) => name.length));

for (const { name, unit, run } of chosen) {
  process.stdout.write(name.padEnd(nameWidth + 2));
  const figure = await run();
  process.stdout.write(`${figure.toFixed(1).padStart(8)} ${unit}\n`);
}
