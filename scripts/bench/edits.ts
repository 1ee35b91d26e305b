/** What one edit costs before anything is drawn: the copy of the project that undo needs. */
import type { SheetTable } from "../../src/foundations/model/scene";
import { commitScene } from "../../src/store/commit";
import { editorStore } from "../../src/store/editorStore";
import { deviceOf, linkBetween } from "./projectFiles";

/**
 * An odd count, so the sorted times have a true middle: index 50, with 50 times on either side.
 */
const EDITS = 101;

export const editMeasurements = [
  { name: "One edit of 300 devices and 600 wires", unit: "ms", run: () => medianEdit(300) },
  { name: "One edit of 2,000 devices and 4,000 wires", unit: "ms", run: () => medianEdit(2000) },
  {
    name: "  with all of them in tables on a sheet",
    unit: "ms",
    run: () => medianEdit(2000, ["cableSchedule", "ipList"]),
  },
];

/**
 * Fills a new project first and then times only the store's own call, so neither building the
 * devices nor adding the tables counts.
 */
async function medianEdit(
  deviceCount: number,
  tables: readonly SheetTable["type"][] = [],
): Promise<number> {
  const store = editorStore.getState;
  store().newProject("Hall");
  commitScene(editorStore.setState, store, "front", ({ schematic }) => {
    if (!schematic) return;
    const devices = Array.from({ length: deviceCount }, (_, i) => deviceOf(`device-${i}`, i));
    schematic.devices.push(...devices);
    // Two rounds give two links per device, so 300 devices get 600. The remainder closes the ring:
    // device 299 is linked to devices 0 and 6. The step in the id keeps the ids of both rounds
    // apart.
    for (const step of [1, 7]) {
      devices.forEach((device, i) => {
        const other = devices[(i + step) % deviceCount] ?? device;
        schematic.links.push({ ...linkBetween(device, other), id: `link-${step}-${i}` });
      });
    }
  });
  for (const type of tables) {
    store().updateSheetTable(store().addSheetTable({ x: 1, y: 1 }), { type });
  }
  // Every pass writes another label, so no edit repeats the value already there.
  const times = Array.from({ length: EDITS }, (_, i) => {
    const before = performance.now();
    store().updateSchematicDevice("device-1", { label: `Player ${i}` });
    return performance.now() - before;
  });
  const { schematic } = store().scene;
  const edited = schematic?.devices.find(({ label }) => label === `Player ${EDITS - 1}`);
  // Guards against timing calls that did nothing: the last label, "Player 100", must have arrived.
  if (!edited || schematic?.links.length !== 2 * deviceCount)
    throw new Error("Nothing was edited.");
  return times.sort((a, b) => a - b)[Math.floor(EDITS / 2)] ?? Number.NaN;
}
