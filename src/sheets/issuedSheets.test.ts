/*
 * Checks that sheet versions which were left behind keep their look while the drawings on them are
 * edited. The setup before each test builds a project with plans, walls, a schematic, a plate and
 * a table, puts them on a sheet and issues it once. `issuedPrints` then turns what stands on the
 * left versions into strings, and the tests compare these before and after edits. One test does
 * random tasks from `work`; the others follow single edits and count the versions that they make.
 * All of it runs on the one shared editor store.
 */
import { beforeEach, expect, test } from "vitest";
import { type Pick, seededPick } from "../../tests/fixtures/seededNumbers";
import { allSchematicDevices } from "../foundations/model/editing/schematicRecords";
import type { Id, SheetViewport, WallTag } from "../foundations/model/scene";
import { deviceProduct } from "../library/model/productLookup";
import { deviceNameParts } from "../library/model/productNames";
import { parseProjectFile, serializeProject } from "../project/model/projectFile";
import { editorStore } from "../store/editorStore";
import { activePageOf } from "../store/model/panePages";
import { shownCells } from "./model/tables/tableCells";
import { tableContent, tableSourceOf } from "./model/tables/tableContent";
import { type DrawingOfViewport, drawingOfViewport } from "./model/viewports/versionPins";
import { viewportContent } from "./model/viewports/viewportContent";
import { viewportFrame } from "./model/viewports/viewportViewModel";

/** A set goes out, and a month of random work follows: the sheets that went out stay as they are. */

const store = editorStore.getState;
const scene = () => store().scene;

// ── What paper shows ─────────────────────────────────────────────────────────

/** Nothing where the drawing was deleted, or while the user works on the very version */
function printedViewport(viewport: SheetViewport): string | null {
  const shown = drawingOfViewport(scene(), viewport);
  // Null marks a print that can't be compared; the random test skips it instead of reporting a
  // change.
  if (!shown || isOlderVersionInFront(shown, viewport)) return null;
  const content = viewportContent(scene(), viewport);
  const { frame, printedBounds } = viewportFrame(scene(), viewport, content);
  const ink = () => {
    if (content.kind === "plate") return content.plate?.connections;
    if (content.kind === "shapes") return [content.shapes, content.plan?.wallTags.map(markOnPaper)];
    const { page, routed } = content.model;
    const devices = page.devices.map((device) => {
      // Names are looked up through the product overrides of the scene, so a change in the library
      // that alters a printed name shows up here too.
      const names = deviceNameParts(device, deviceProduct(device, scene().productOverrides));
      return [device.label, names, device.ports];
    });
    // The ids are spread into an array because JSON.stringify writes a Map as an empty object,
    // which would hide changes. Of the wires only their routes count.
    return [devices, [...page.refIds.values()], routed.map(({ points }) => points)];
  };
  return JSON.stringify([frame, printedBounds, ink()]);
}

/** Where a marker leads isn't drawn. */
function markOnPaper({ pinnedVersionId, componentLinks, wallElevationId, ...mark }: WallTag) {
  // The three fields are taken out by name and the rest is kept, so leading a marker to another
  // wall leaves the print equal, while a new width changes it.
  return mark;
}

/**
 * True only when the drawing is open in the active view, its current version isn't the last one,
 * and the viewport is pinned to that current version. With versions 1 and 2 and version 1 open, a
 * viewport pinned to 1 gives true and one pinned to 2 gives false.
 */
function isOlderVersionInFront(
  { kind, drawing }: DrawingOfViewport,
  { pinnedVersionId }: SheetViewport,
): boolean {
  const isInFront = scene().view.active === kind && activePageOf(scene(), kind) === drawing.id;
  const isOlder = drawing.currentVersionId !== drawing.versions.at(-1)?.id;
  return isInFront && isOlder && pinnedVersionId === drawing.currentVersionId;
}

/** Of every sheet version that was left, what stands on it */
function issuedPrints(): Map<string, string | null> {
  const source = tableSourceOf(scene());
  const prints = new Map<string, string | null>();
  for (const { id, versions } of scene().sheet?.pages ?? []) {
    // The last version is still being worked on and may change, so it is left out. A page with a
    // single version adds nothing.
    for (const { id: versionId, viewports, tables } of versions.slice(0, -1)) {
      // Page and version are part of the key, so that an item whose id recurs in several sheet
      // versions keeps a print for each.
      const key = `${id} ${versionId}`;
      for (const viewport of viewports) {
        prints.set(`${key} ${viewport.view} ${viewport.id}`, printedViewport(viewport));
      }
      for (const table of tables) {
        const rows = tableContent(table, source).rows.map(shownCells);
        prints.set(`${key} ${table.type} ${table.id}`, JSON.stringify(rows));
      }
    }
  }
  return prints;
}

// ── A month of work ──────────────────────────────────────────────────────────

const idOf = (item: { id: Id } | undefined) => item?.id ?? "";
const lengths = [40, 90, 250];

/** Opens a drawing of this kind, at whatever version it is. */
function open<K extends keyof typeof lists>(kind: K, pick: Pick) {
  // The casts are there because the compiler can't tie the picked item to `kind`. The second one
  // also drops undefined, so callers that read fields from the result need at least one drawing of
  // that kind.
  const drawing = pick(lists[kind]() as readonly ReturnType<(typeof lists)[K]>[number][]);
  store().openDrawing(kind, idOf(drawing));
  return drawing as ReturnType<(typeof lists)[K]>[number];
}

/**
 * Functions rather than arrays, so that the lists are read from the scene as it is after the last
 * task.
 */
const lists = {
  plan: () => scene().planDocuments ?? [],
  elevation: () => scene().wallElevations ?? [],
  schematic: () => scene().schematicDocuments ?? [],
};

/**
 * Picking a marker or an item also opens its drawing, which the tasks rely on; `wallId` picks
 * without opening.
 */
const tagId = (pick: Pick) => idOf(pick(open("plan", pick).wallTags));
const itemId = (pick: Pick) => idOf(pick(open("elevation", pick).components));
const wallId = (pick: Pick) => idOf(pick(lists.elevation()));

/**
 * One random edit per entry. The keys are listed in the message of a failed run, so they should
 * tell what was done.
 */
const work: Record<string, (pick: Pick) => void> = {
  "move an item": (pick) => {
    store().dragBy(itemId(pick), { view: "elevation", du: pick(lengths) ?? 0, dv: 3 });
    store().endChange();
  },
  "move an item on a plan": (pick) => {
    // Picked from the plan itself, since `itemId` would bring an elevation to the front.
    const item = pick(open("plan", pick).components);
    store().dragBy(idOf(item), { view: "plan", du: pick(lengths) ?? 0, dv: 3 });
    store().endChange();
  },
  "move a name": (pick) => {
    const item = { kind: "component", id: itemId(pick) } as const;
    store().setLabelOffset(item, "elevation", { u: pick(lengths) ?? 0, v: 8 });
    store().endChange();
  },
  "hang a display": (pick) => {
    open("elevation", pick);
    store().addComponentFromPart("generic-65");
  },
  "delete an item": (pick) => store().removeComponent(itemId(pick)),
  "name an item": (pick) => {
    store().updateComponent(itemId(pick), { model: pick(["A", "B", "C"]) });
  },
  "change a marker": (pick) => {
    store().updatePlanWallTag(tagId(pick), { width: pick(lengths) });
  },
  "lead a marker to another wall": (pick) => {
    // The marker is picked first, which opens its plan; picking the wall then leaves that plan in
    // front.
    store().assignPlanWallTagElevation(tagId(pick), wallId(pick));
  },
  "delete a marker": (pick) => store().removePlanWallTag(tagId(pick)),
  "mark a wall": (pick) => {
    const planDocumentId = open("plan", pick).id;
    const place = { center: { x: 80, y: 30 }, bearingDeg: 0, width: 200 };
    store().placePlanWallTag({ ...place, planDocumentId, viewKind: "elevation" });
  },
  "change a scale": (pick) => {
    store().setWallElevationDrawingScale(open("elevation", pick).id, pick([24, 48]) ?? 48);
  },
  "change a plan's scale": (pick) => {
    // The scale action is given no id, so the plan must be opened before it. The elevation's
    // action above is told which drawing it is for.
    open("plan", pick);
    store().applyPlanDrawingScale(pick([48, 96, 192]) ?? 48);
  },
  "add a device": (pick) => {
    open("schematic", pick);
    store().addSchematicDevice("legacy:network");
  },
  "name a device": (pick) => {
    const patch = { label: pick(["TV", "Mixer"]), refId: pick(["D-1", "D-2"]) };
    store().updateSchematicDevice(idOf(pick(open("schematic", pick).devices)), patch);
  },
  "draw a wire": (pick) => {
    const own = pick(open("schematic", pick).devices);
    // The far end is picked from the devices of all pages, so a wire may lead to another page.
    store().linkSchematicDevices(idOf(own), idOf(pick(allSchematicDevices(scene()))), true);
  },
  "delete a wire": (pick) => {
    store().removeSchematicLink(idOf(pick(open("schematic", pick).links)));
  },
  "add a connector": (pick) => {
    store().addWallplateConnection(idOf(pick(scene().wallplates)), "hdmi");
  },
  "delete a page": (pick) => store().removeSchematicDocument(idOf(pick(lists.schematic()))),
  "delete a wall": (pick) => store().removeWallElevation(wallId(pick)),
  "delete a version": (pick) => {
    const [wall, plan] = [open("elevation", pick), open("plan", pick)];
    store().removeElevationVersion(wall.id, idOf(pick(wall.versions)));
    store().removePlanVersion(plan.id, idOf(pick(plan.versions)));
  },
  "add versions": (pick) => {
    store().addElevationVersion(open("elevation", pick).id);
    store().addPlanVersion(open("plan", pick).id);
    // Adding a schematic version takes no id, so a schematic is opened right before it, after the
    // wall and the plan were in front.
    open("schematic", pick);
    store().addSchematicVersion();
  },
  "open other versions": (pick) => {
    const [wall, plan] = [open("elevation", pick), open("plan", pick)];
    store().setElevationVersion(wall.id, idOf(pick(wall.versions)));
    store().setPlanVersion(plan.id, idOf(pick(plan.versions)));
    store().setSchematicVersion(idOf(pick(open("schematic", pick).versions)));
  },
  "open another version of a sheet": (pick) => {
    const sheet = pick(scene().sheet?.pages);
    store().setSheetPageVersion(idOf(sheet), idOf(pick(sheet?.versions)));
  },
  "bring sheets up to date": (pick) => {
    store().acceptAllElevationVersionUpdates(open("elevation", pick).id);
    store().acceptAllPlanVersionUpdates(open("plan", pick).id);
    store().acceptAllSchematicVersionUpdates();
  },
  "issue a sheet": (pick) => void store().addSheetPageVersion(idOf(pick(scene().sheet?.pages))),
  // May take back the issuing of a sheet as well. Its prints are then missing from the next
  // reading and aren't compared.
  undo: () => store().undo(),
  "save and open": () => store().loadScene(parseProjectFile(serializeProject(scene())).scene),
};

beforeEach(() => {
  store().newProject("Hall");
  const [first] = scene().planDocuments ?? [];
  for (const bearingDeg of [0, 90]) {
    const place = { center: { x: 60, y: 0 }, bearingDeg, width: 120 };
    store().placePlanWallTag({ ...place, planDocumentId: idOf(first), viewKind: "elevation" });
    store().addComponentFromPart("generic-65");
  }
  // One viewport for each marker's own wall; the loop further down adds one of each view without
  // naming a drawing.
  for (const tag of lists.plan().flatMap(({ wallTags }) => wallTags))
    store().addSheetViewport("elevation", { planWallTagId: tag.id });
  store().addSchematicDocument();
  for (const productId of ["legacy:network", "legacy:display"]) {
    store().placeSchematicOnElevation(store().addSchematicDevice(productId) ?? "");
  }
  store().createWallplate(true);
  for (const view of ["elevation", "section", "plan", "schematic", "plate"] as const) {
    store().addSheetViewport(view);
  }
  const table = store().addSheetTable({ x: 2, y: 5 });
  store().updateSheetTable(table, { type: "ipList" });

  // Leaves the first sheet version behind, so that there are prints to watch from the first step
  // on.
  store().addSheetPageVersion(idOf(scene().sheet?.pages[0]));
});

// The seed decides the tasks and what they act on, so a failed run can be repeated by its number.
test.each([1, 2, 3, 4, 5, 6, 7, 8])("what went out stays as it was (%i)", (seed) => {
  const pick = seededPick(seed);
  const done: string[] = [];
  let before = issuedPrints();
  for (let step = 0; step < 40; step++) {
    const task = pick(Object.keys(work)) ?? "";
    done.push(task);
    work[task]?.(pick);
    const now = issuedPrints();
    // A key counts as changed only if it has a print in both readings and the two differ. New
    // keys, and prints that are null before or after, are passed over.
    const changed = [...now].flatMap(([key, print]) => {
      const former = before.get(key);
      return former && print && former !== print ? key : [];
    });
    expect(changed, done.join(", ")).toEqual([]);
    // Each step is compared with the one before it, so a failure points to the last task in the
    // list.
    before = now;
  }
});

test("what went out is kept once, by the first edit, and by none where the user has done it", () => {
  const issue = () => store().addSheetPageVersion(idOf(scene().sheet?.pages[0]));
  const [plan, wall] = [idOf(lists.plan()[0]), idOf(lists.elevation()[0])];
  // For each sheet version, the label of the plan version that its plan viewport is pinned to.
  const shownPlans = () =>
    scene().sheet?.pages[0]?.versions.map(({ viewports }) => {
      const pin = viewports.find(({ view }) => view === "plan")?.pinnedVersionId;
      return lists.plan()[0]?.versions.find(({ id }) => id === pin)?.label;
    });
  const labels = (drawing: { versions: { label?: string }[] } | undefined) =>
    drawing?.versions.map(({ label }) => label);
  const hang = () => store().addComponentFromPart("generic-65");

  // The label tells the issued version from one that an edit adds later.
  store().renamePlanVersion(plan, idOf(lists.plan()[0]?.versions[0]), "Tender");
  issue();
  // The setup left two sheet versions and this issue makes three, all showing the plan's only
  // version.
  expect(shownPlans()).toEqual(["Tender", "Tender", "Tender"]);
  store().openDrawing("plan", plan);
  hang();
  hang();
  // The first display made "Version 2", which the newest sheet version follows while the two
  // issued ones stay on "Tender". The second display found that done and added no third.
  expect(shownPlans()).toEqual(["Tender", "Tender", "Version 2"]);
  // One undo for each display; the added version goes away with the edit that made it.
  store().undo();
  store().undo();
  expect(labels(lists.plan()[0])).toEqual(["Tender"]);

  store().openDrawing("elevation", wall);
  // Here the user adds the version before editing, so the display that follows must not add
  // another.
  store().addElevationVersion(wall);
  hang();
  expect(labels(lists.elevation()[0])).toEqual(["Version 1", "Version 2"]);
});

test("what an edit changes in the records alone makes no version of the drawing", () => {
  const page = idOf(lists.schematic()[0]);
  store().openDrawing("schematic", page);
  const device = store().addSchematicDevice("crestron-tsw-1070") ?? "";
  store().openDrawing("sheet", idOf(scene().sheet?.pages[0]));
  store().addSheetViewport("schematic", { documentId: page });
  store().addSheetPageVersion(idOf(scene().sheet?.pages[0]));
  const versions = () => lists.schematic()[0]?.versions.length;
  const before = versions();
  store().openDrawing("schematic", page);
  const names = { manufacturer: "Crestron", partNumber: "TSW-1070" };
  const filed = { ...names, category: "Control", subcategory: "Panels" };
  expect(store().saveDeviceAsNewProduct(device, filed)).not.toBeNull();
  expect(versions()).toBe(before);
  store().updateSchematicDevice(device, { partNumber: "TSW-770" });
  // The counterpart to the check above: a new part number does add a version. It shows that the
  // drawing was on an issued sheet, without which an unchanged count would prove nothing.
  expect(versions()).toBe(Number(before) + 1);
});

test("names on a sheet that went out get no ids when their equipment is filed in the library", () => {
  store().openDrawing("elevation", idOf(lists.elevation()[0]));
  const items = [1, 2].map(() => {
    store().placeSchematicOnElevation(store().addSchematicDevice("bose-designmax-dm5c") ?? "");
    // Relies on the placed item being the first one selected after it is put on the elevation.
    return store().selectedIds[0] ?? "";
  });
  // Both items get the same name, and both are then filed under the same part.
  store().updateComponents(items, { label: "Stage" });
  store().addSheetPageVersion(idOf(scene().sheet?.pages[0]));
  const before = issuedPrints();
  const filed = { manufacturer: "Acme", partNumber: "S1", category: "Audio", subcategory: "Stage" };
  for (const item of items) store().saveComponentToLibrary(item, filed);
  // Stricter than the random test: the whole maps must match, with their keys and null prints.
  expect(issuedPrints()).toEqual(before);
});
