/**
 * How long a large project takes to save and to open, beside the plain steps that no program can do
 * without: writing the same text to the same disk, and `JSON.parse`.
 */
import fs from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { atomicWriteFile } from "../../host/files/atomicWrites";
import type {
  DevicePort,
  PdfVector,
  PlanUnderlay,
  Scene,
  SchematicDevice,
  SchematicLink,
} from "../../src/foundations/model/scene";
import {
  addBlankPlanDocument,
  planDocumentById,
  planVersions,
} from "../../src/physical/model/plans/planDocuments";
import { ensureWallElevations } from "../../src/physical/model/walls/wallElevations";
import { parseProjectFile, serializeProject } from "../../src/project/model/projectFile";
import { addSchematicPage } from "../../src/schematic/model/pages/schematicPages";
import { defaultSheetBook } from "../../src/sheets/model/sheetBook";
import { drawnScene } from "../../tests/fixtures/drawnScene";

/**
 * An odd number, so that the median is one measured time: index 3 of the seven sorted ones.
 */
const RUNS = 7;

/**
 * Shared by every measurement here, so that the times for text, disk and parsing all concern the
 * same scene and the same text.
 */
let project: { scene: Scene; text: string } | null = null;

/** Made once, and only when something is measured. */
function largeProject(): { scene: Scene; text: string } {
  if (!project) {
    const scene = largeScene();
    project = { scene, text: serializeProject(scene) };
  }
  return project;
}

export const projectFileMeasurements = [
  {
    name: "Size of a large project file",
    unit: "MB",
    // Counts the UTF-8 bytes rather than the characters, in decimal megabytes.
    run: async () => Buffer.byteLength(largeProject().text) / 1e6,
  },
  {
    name: "Saving a large project",
    unit: "ms",
    run: () =>
      medianTime(async (file) => {
        // The text is made inside the timed step, so this figure covers both serializing and
        // writing. From the warm-up on the file exists, and each counted run saves over an earlier
        // one.
        await atomicWriteFile(fs, file, serializeProject(largeProject().scene), { backup: true });
      }),
  },
  {
    name: "  saving: making its text",
    unit: "ms",
    run: () => medianTime(async () => void serializeProject(largeProject().scene)),
  },
  {
    name: "  saving: a plain write of that text",
    unit: "ms",
    // The text is ready before the clock starts, so only the disk counts.
    run: () => medianTime((file) => fs.promises.writeFile(file, largeProject().text)),
  },
  {
    name: "Opening a large project",
    unit: "ms",
    // Works from the text in memory; reading the file is not part of this time.
    run: () => medianTime(async () => void parseProjectFile(largeProject().text)),
  },
  {
    name: "  opening: JSON.parse of that text",
    unit: "ms",
    run: () => medianTime(async () => void JSON.parse(largeProject().text)),
  },
];

/** The middle of several runs, after one that warms up; each file stands in a folder of its own. */
async function medianTime(step: (file: string) => Promise<void>): Promise<number> {
  // Builds scene and text ahead of the loop, so that no run includes making them.
  largeProject();
  const folder = fs.mkdtempSync(join(tmpdir(), "lumora-bench-"));
  const times: number[] = [];
  try {
    // Eight rounds: round 0 warms up and is not kept, which leaves seven times.
    for (let run = 0; run <= RUNS; run++) {
      const start = performance.now();
      await step(join(folder, "Large.lumo"));
      if (run > 0) times.push(performance.now() - start);
    }
  } finally {
    fs.rmSync(folder, { recursive: true, force: true });
  }
  // Without the comparator, sort would order the times as strings, with 10 before 9.
  return times.sort((a, b) => a - b)[Math.floor(times.length / 2)] ?? Number.NaN;
}

/** A whole building: schematics with thousands of devices, drawn plans, and scanned ones. */
function largeScene(): Scene {
  const scene = drawnScene("plan", [], { projectName: "Large", sheet: defaultSheetBook("Large") });
  ensureWallElevations(scene);
  for (let page = 0; page < 20; page++) {
    // The new page's own arrays are filled in place. Twenty pages of 120 devices make 2,400
    // devices, and the page number in each id keeps them apart.
    const { devices, links } = addSchematicPage(scene, { name: `Room ${page}` });
    for (let number = 0; number < 120; number++) {
      const device = deviceOf(`device-${page}-${number}`, number);
      // Read before the push, or the device would be linked to itself. The first device has none
      // before it, so a page gets 119 links in one chain.
      const before = devices.at(-1);
      devices.push(device);
      if (before) links.push(linkBetween(before, device));
    }
  }
  for (let floor = 0; floor < 6; floor++) {
    // Floors 2 and 5 are scanned; 0, 1, 3 and 4 are drawn.
    const isScanned = floor % 3 === 2;
    addPlan(scene, isScanned ? scannedPage(floor) : drawnPage(floor));
  }
  return scene;
}

export function deviceOf(id: string, number: number): SchematicDevice {
  const ports = Array.from({ length: 12 }, (_, port): DevicePort => {
    // Ports 0 to 5 are inputs and 6 to 11 outputs; linkBetween relies on this split. The names
    // count on, so the outputs are called "Output 7" to "Output 12".
    const isInput = port < 6;
    return {
      id: `${id}-p${port}`,
      name: `${isInput ? "Input" : "Output"} ${port + 1}`,
      direction: isInput ? "in" : "out",
      signal: "video",
      format: "hdmi",
      connector: "hdmi",
    };
  });
  // Twelve devices stand in a row: number 25 lands at x 320, y 960.
  return {
    id,
    productId: "matrix-switcher",
    role: "processing",
    label: `Switcher ${number}`,
    position: { x: (number % 12) * 320, y: Math.floor(number / 12) * 480 },
    ports,
  };
}

/**
 * Joins the first output of one device to the first input of the next. The id comes from the
 * target alone, so it is unique only while a device is the target of one link.
 */
export function linkBetween(from: SchematicDevice, to: SchematicDevice): SchematicLink {
  return {
    id: `link-${to.id}`,
    from: { deviceId: from.id, portId: `${from.id}-p6` },
    to: { deviceId: to.id, portId: `${to.id}-p0` },
    signal: "video",
    format: "hdmi",
    renderMode: "line",
  };
}

function addPlan(scene: Scene, underlay: PlanUnderlay): void {
  const plan = planDocumentById(scene, addBlankPlanDocument(scene));
  if (!plan) throw new Error("The plan was not added.");
  // Has to be set before the version is appended, which is meant to have this background too.
  plan.underlay = underlay;
  // An older version with the same background, as most plans have one.
  planVersions.append(plan);
}

/**
 * Spreading this copies the outer fields only: all underlays refer to the same transform object,
 * so it must not be changed in place.
 */
const place = {
  transform: { scale: 1, rotationDeg: 0, originX: 0, originY: 0 },
  opacity: 0.45,
  visible: true,
  locked: true,
};

function drawnPage(floor: number): PlanUnderlay {
  // Every tenth piece is a text and the rest are rectangles, 3,600 and 32,400 in all. The leading
  // digit picks the entry in styles: 0 has the font, 1 the stroke.
  const pieces = Array.from({ length: 36_000 }, (_, number) => {
    // The remainders scatter the pieces over the page in a repeatable way: on floor 0, number 300
    // lies at 3200, 2900. Adding the floor makes each plan's text differ.
    const [x, y] = [(number * 37) % 7900, (number * 91 + floor) % 6100];
    return number % 10 === 0
      ? `0 T ${x} ${y} 100 0 0 Room ${number}`
      : `1 M${x} ${y}L${x + 40} ${y}L${x + 40} ${y + 25}L${x} ${y + 25}Z`;
  });
  const pdfVector: PdfVector = {
    format: 1,
    unitsPerPt: 10,
    pageIndex: floor,
    width: 7920,
    height: 6120,
    styles: [
      { fill: "#000000", font: "f1" },
      { stroke: "#333333", width: 5 },
    ],
    pieces,
    fonts: { f1: pictureText(300_000) },
  };
  return { kind: "pdfVector", pdfVector, ...place };
}

function scannedPage(floor: number): PlanUnderlay {
  // The floor changes the length by a few characters, so the two scans are not the same string.
  const imageDataUrl = `data:image/png;base64,${pictureText(2_400_000 + floor)}`;
  const page = { pageIndex: 0, imageDataUrl, imageWidth: 7200, imageHeight: 4800 };
  return {
    kind: "raster",
    ...page,
    pages: [{ ...page, transform: place.transform }],
    activePage: 0,
    ...place,
  };
}

/** As long and as plain as the text of a stored picture; what it shows doesn't matter here. */
function pictureText(length: number): string {
  // The piece has 24 characters. For a length of 2,400,002 it is repeated 100,001 times, then cut
  // to size.
  return "iVBORw0KGgoAAAANSUhEUgAA".repeat(Math.ceil(length / 24)).slice(0, length);
}
