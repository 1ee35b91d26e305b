/*
 * Draws a sample project through the editor store and answers the ids of what a reader of the
 * guide is pointed to. Schematic, room and sheets are drawn in that order, because the sheets show
 * what the first two have made and the wall view needs the id of the tag on the plan. The actions
 * work on the store's current scene, pane and page, so a step often has to bring up its own
 * drawing first. A product, jack, wire, plate device or plan that is missing throws at once, so
 * that no half-drawn room is handed on.
 */
import { allSchematicDevices } from "../../src/foundations/model/editing/schematicRecords";
import type { Id, PdfVector, Point } from "../../src/foundations/model/scene";
import { vectorPageUnderlay } from "../../src/physical/model/plans/underlays";
import { editorStore } from "../../src/store/editorStore";

/**
 * Called anew at each use, so that a read after an action sees the scene which that action left.
 */
const store = editorStore.getState;

/** What the guide talks about, by name. */
export interface Boardroom {
  computer: Id;
  /** It stands on two schematics. */
  display: Id;
  /**
   * From the plate's "Laptop" jack to the display's third HDMI input. It is not among the links
   * that are turned into tags.
   */
  wire: Id;
  /** Drawn as a tag */
  taggedWire: Id;
  plan: Id;
  wallTag: Id;
  wallDisplay: Id;
  /** On the sheet of the drawings */
  wallView: Id;
  tables: { cables: Id; addresses: Id; index: Id };
  sheets: { drawings: Id; tables: Id };
}

/**
 * A small boardroom, drawn with the actions that the program's own controls call: every kind of
 * drawing, with something on it that the guide explains.
 */
export function drawBoardroom(): Boardroom {
  store().newProject("Boardroom");
  const schematic = drawSchematic();
  const room = drawRoom();
  const sheets = drawSheets(room);
  // Drawing the sheets leaves pane 0 on a sheet, so the schematic is brought back as the view to
  // start from.
  store().setPaneView(0, "schematic");
  store().clearUserMessage();
  return { ...schematic, ...room, ...sheets };
}

// ── Schematic ────────────────────────────────────────────────────────────────

function drawSchematic() {
  // The plate comes first, since the wire from its "Laptop" jack is drawn below.
  const plate = drawPlate();
  const place = (product: Id, label: string, x: number, y: number) => {
    const id = store().addSchematicDevice(product, { x, y });
    if (!id) throw new Error(`There is no ${product}.`);
    store().updateSchematicDevice(id, { label });
    return id;
  };
  const computer = place("asus-nuc-14-pro", "Room PC", 56, 280);
  const display = place("lg-75uh5n", "Display", 420, 56);
  const amplifier = place("crown-dci-2-300", "Amplifier", 420, 336);
  const left = place("bose-designmax-dm5c", "Speaker left", 700, 308);
  const right = place("bose-designmax-dm5c", "Speaker right", 700, 420);
  store().updateSchematicDevice(computer, { ipAddress: "10.0.4.11" });
  store().updateSchematicDevice(display, { ipAddress: "10.0.4.12" });

  const wire = connect([plate, "Laptop", "right"], [display, "HDMI In 3"]);
  const pictures = [
    connect([computer, "HDMI 1"], [display, "HDMI In 1"]),
    connect([computer, "HDMI 2"], [display, "HDMI In 2"]),
  ];
  // The two picture wires become one combined run before both are shown as a tag. Neither is
  // handed on: the tagged wire of the guide is the one to the right speaker.
  store().combineSchematicLinks(pictures);
  store().setSchematicLinksRenderMode(pictures, "tag");
  connect([display, "Audio Out"], [amplifier, "Input 1"]);
  connect([amplifier, "SPK Out 1"], [left, "SPK In"]);
  const taggedWire = connect([amplifier, "SPK Out 2"], [right, "SPK In"]);
  store().setSchematicLinkRenderMode(taggedWire, "tag");
  store().setSchematicBoundary("ARCH-B");

  // Kept before "Rack" is added, so that the page with the wires can be made the active one again.
  // In between, the display is put on the second page under the id it already has.
  const firstPage = store().scene.schematic?.id ?? "";
  store().addSchematicDocument({ name: "Rack" });
  store().addSchematicDeviceImpersonation(display, { x: 56, y: 56 });
  store().setActiveSchematicId(firstPage);
  return { computer, display, wire, taggedWire };
}

/** Answers the device that stands for the plate on the schematic. */
function drawPlate(): Id {
  const plate = store().createWallplate(true, "Table plate");
  const inserts: [face: string, name: string, place: Point][] = [
    ["hdmi", "Laptop", { x: 1.375, y: 1.55 }],
    ["ethercon", "Network", { x: 3.187, y: 1.55 }],
    ["xlr-3-female", "Mic", { x: 1.375, y: 3.1 }],
    ["usb-c", "USB", { x: 3.187, y: 3.1 }],
  ];
  store().setWallplateType(plate, "2-gang");
  // The name given here is what `connect` later looks for among the ports of the plate's device,
  // so "Laptop" must read the same in both places.
  for (const [face, name, place] of inserts) {
    const insert = store().addWallplateConnection(plate, face, place);
    store().renameWallplateConnection(plate, insert, name);
  }
  // Creating the plate answers the id of the plate, while wires and moves need the id of its
  // device. The two are tied by `wallplateId`.
  const device = allSchematicDevices(store().scene).find(
    ({ wallplateId }) => wallplateId === plate,
  );
  if (!device) throw new Error("The plate has no device.");
  store().moveSchematicDevice(device.id, { x: 56, y: 56 });
  return device.id;
}

/**
 * A jack is named by its label on the device, not by its port id. The side is handed on to the
 * link as it is, and may be left out.
 */
type Jack = [deviceId: Id, name: string, side?: "right"];

/**
 * Turns both names into port ids and links them. The first port of that name counts, and an
 * unknown name throws with the ports that the device does have. When the store refuses the link,
 * its own message to the user becomes the error.
 */
function connect(from: Jack, to: Jack): Id {
  const jack = ([deviceId, name, side]: Jack) => {
    const device = allSchematicDevices(store().scene).find(({ id }) => id === deviceId);
    const port = device?.ports.find((port) => port.name === name);
    if (!port) throw new Error(`No jack "${name}": ${JSON.stringify(device?.ports)}`);
    return { deviceId, portId: port.id, side };
  };
  const wire = store().linkSchematicPorts(jack(from), jack(to));
  if (!wire) throw new Error(store().userMessage ?? "No wire");
  return wire;
}

// ── Plan and elevation ───────────────────────────────────────────────────────

/** The room in inches; its front wall stands at the top of the plan. */
const ROOM = { width: 240, depth: 192 };
/** A quarter inch on the plan is a foot of the room. */
const PLAN_SCALE = 48;

function drawRoom() {
  store().setPaneView(0, "plan");
  store().importPlanPdfPages([vectorPageUnderlay(floorPlan(), "Boardroom.pdf")]);
  // The scale is set before the plan is read, because the origin taken from its underlay below is
  // added to lengths in inches of the room.
  store().applyPlanDrawingScale(PLAN_SCALE);
  const [plan] = store().scene.planDocuments ?? [];
  if (!plan) throw new Error("There is no plan.");
  const { originX, originY } = plan.underlay.transform;
  // The tag sits in the middle of the wall at y = 192. From the origin of the underlay that is 144
  // + 120 = 264 inches across and 108 + 192 = 300 inches along, and it is as wide as the room.
  const { tagId: wallTag } = store().placePlanWallTag({
    planDocumentId: plan.id,
    viewKind: "elevation",
    center: {
      x: originX + MARGIN.x + ROOM.width / 2,
      y: originY + MARGIN.y + ROOM.depth,
    },
    bearingDeg: 180,
    width: ROOM.width,
  });

  store().setPaneView(0, "elevation");
  store().setCeiling({ height: 108, showDim: true });
  const place = (part: Id, u: number, v: number) => {
    const id = store().addComponentFromPartAt(part, { view: "elevation", u, v });
    if (!id) throw new Error(`There is no ${part}.`);
    return id;
  };
  const wallDisplay = place("generic-75", 0, 62);
  const outlet = place("box-2gang", 0, 18);
  place("qsys-tsc-70-g3", 72, 48);
  place("person-female", -80, 33.5);
  store().addConnection(outlet, wallDisplay);
  // The tag was placed while the wall was still empty, so its contents are brought up to date once
  // the parts are there.
  store().syncPlanWallTagContents(wallTag);
  store().select(null);
  return { plan: plan.id, wallTag, wallDisplay };
}

/** From the corner of the page to the room, in inches of the room: it stands in the middle. */
const MARGIN = { x: 144, y: 108 };

/** A page of an architect, as it is after its import. */
function floorPlan(): PdfVector {
  const unitsPerPt = 10;
  // Inches of the room to whole units of the page: 240 inches are 5 inches on paper at 1:48, which
  // is 360 points or 3600 units. The page is 7920 units wide, or 528 inches of the room, which
  // leaves the 144 on either side that `MARGIN` holds.
  const unit = (inches: number) => Math.round((inches / PLAN_SCALE) * 72 * unitsPerPt);
  // The leading number is the index into `styles` below: 0 is the thick wall, 1 the thin line. A
  // path stays open unless its caller adds a Z.
  const path = (style: number, ...points: [x: number, y: number][]) =>
    `${style} M${points.map(([x, y]) => `${unit(MARGIN.x + x)} ${unit(MARGIN.y + y)}`).join("L")}`;
  const wall = { stroke: "#1f2430", width: 3 };
  const line = { stroke: "#1f2430", width: 0.8 };
  const { width, depth } = ROOM;
  const table = path(1, [54, 33], [186, 33], [186, 75], [54, 75]);
  // Eight squares of 18 inches in two rows. The rows end at y = 30 and begin at y = 78, so each
  // keeps 3 inches from the table, which reaches from 33 to 75.
  const chairs = [64, 96, 128, 160].flatMap((x) =>
    [12, 78].map((y) => `${path(1, [x, y], [x + 18, y], [x + 18, y + 18], [x, y + 18])}Z`),
  );
  // The walls start at x = 36 and end in the corner, which leaves a gap of 36 inches. The first
  // thin path is the door in that gap: its leaf, then a quarter circle in four short lines.
  return {
    format: 1,
    unitsPerPt,
    pageIndex: 0,
    width: 11 * 72 * unitsPerPt,
    height: 8.5 * 72 * unitsPerPt,
    styles: [wall, line],
    pieces: [
      path(0, [36, 0], [width, 0], [width, depth], [0, depth], [0, 0]),
      path(1, [0, 0], [0, 36], [12, 34], [24, 27], [32, 16], [36, 0]),
      `${table}Z`,
      ...chairs,
    ],
  };
}

// ── Sheets ───────────────────────────────────────────────────────────────────

function drawSheets({ wallTag }: { wallTag: Id }) {
  store().setPaneView(0, "sheet");
  store().updateSheetTitleBlock({ projectName: "Boardroom", client: "Northside Offices" });
  // Read before the second page is added, because `activeSheet` answers that one afterwards.
  const drawings = activeSheet();
  store().updateSheetPage(drawings, { title: "Boardroom" });
  const wires = store().addSheetViewport("schematic");
  const plate = store().addSheetViewport("plate");
  const planView = store().addSheetViewport("plan");
  const wallView = store().addSheetViewport("elevation", { planWallTagId: wallTag });
  const place = (id: Id, x: number, y: number, frameWidth: number) =>
    store().updateSheetViewport(id, { x, y, frameWidth, frameHeight: 6.1 });
  // Two rows of two views. The rows are 7.7 apart and the frames 6.1 high, so 1.6 stays free
  // between them. Across, 0.75 + 14 ends at 14.75, one short of the next view at 15.75.
  place(wires, 0.75, 10.8, 14);
  place(plate, 15.75, 10.8, 7.5);
  place(planView, 0.75, 3.1, 10.75);
  place(wallView, 12.75, 3.1, 10.5);

  store().addSheetPage({ title: "Schedules" });
  // Relies on the new page having become the active one. The tables are then added without naming
  // a page.
  const tables = activeSheet();
  const table = (type: "cableSchedule" | "ipList" | "sheetIndex", y: number) => {
    const id = store().addSheetTable({ x: 1, y });
    store().updateSheetTable(id, { type });
    return id;
  };
  const [cables, addresses, index] = [
    table("cableSchedule", 12),
    table("ipList", 8),
    table("sheetIndex", 4),
  ];
  // Leaves the drawings in front with nothing selected, so that a table just added does not stay
  // selected.
  store().setActiveSheetPage(drawings);
  store().selectSheetItems([]);
  return { wallView, tables: { cables, addresses, index }, sheets: { drawings, tables } };
}

/**
 * Empty as long as the project has no sheet.
 */
const activeSheet = () => store().scene.sheet?.activePageId ?? "";
