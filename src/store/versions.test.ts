/*
 * Plays sequences of store actions, drawn from a seed, against the shared editor store and checks
 * the outcome after every step. Each step picks a drawing and an edit, runs it, then reads the
 * scene anew. Two readings are judged: what a sheet would show of the versions already left,
 * compared with the reading one step earlier, and a list of broken links among the drawings in
 * work. Both are turned into plain strings, so a failure names the drawing or the rule together
 * with the edits that led there. The store outlives a single test, so each seed depends on the
 * project being built afresh before it.
 */
import { beforeEach, expect, test } from "vitest";
import { type Pick, seededPick } from "../../tests/fixtures/seededNumbers";
import { allSchematicDevices } from "../foundations/model/editing/schematicRecords";
import type { Id, SheetViewport } from "../foundations/model/scene";
import { deviceProduct } from "../library/model/productLookup";
import { deviceNameParts } from "../library/model/productNames";
import { parseProjectFile, serializeProject } from "../project/model/projectFile";
import { linkEnds } from "../schematic/model/wires/wireEnds";
import { viewportContent } from "../sheets/model/viewports/viewportContent";
import { editorStore } from "./editorStore";
import { olderDrawingInFront, sceneInWork } from "./model/editScope";

/**
 * Sheets go out with versions of drawings on them, and are built from. Random edits of a project
 * with two drawings of each kind, which share their equipment, among switches of their versions.
 */

const store = editorStore.getState;
/**
 * A function and not a value, since an edit can put another scene in the store: a scene held
 * across an action may be the one from before it.
 */
const scene = () => store().scene;

type Kind = "schematic" | "elevation" | "plan" | "plate";
/**
 * What the four kinds have in common. The order of the versions carries meaning here: the last is
 * the one in work, those before it have been left.
 */
interface Drawing {
  kind: Kind;
  id: Id;
  versions: { id: Id }[];
  currentVersionId: Id;
}

/**
 * Read from the scene on each call, so drawings and versions added or deleted by the last edit are
 * counted. The kind is added because the store has separate actions for each, and it also chooses
 * the id field of a viewport.
 */
function allDrawings(): Drawing[] {
  const { schematicDocuments, wallElevations, planDocuments, wallplates } = scene();
  return [
    ...(schematicDocuments ?? []).map((page) => ({ ...page, kind: "schematic" as const })),
    ...(wallElevations ?? []).map((elevation) => ({ ...elevation, kind: "elevation" as const })),
    ...(planDocuments ?? []).map((plan) => ({ ...plan, kind: "plan" as const })),
    ...(wallplates ?? []).map((plate) => ({ ...plate, kind: "plate" as const })),
  ];
}

/**
 * The schematic action takes no page id and works on the active page, so the page has to be
 * activated first. That page stays active afterwards, which later edits build on.
 */
function openVersion({ kind, id }: Drawing, versionId: Id): void {
  if (kind === "schematic") {
    store().setActiveSchematicId(id);
    store().setSchematicVersion(versionId);
  } else if (kind === "elevation") store().setElevationVersion(id, versionId);
  else if (kind === "plan") store().setPlanVersion(id, versionId);
  else store().setWallplateVersion(id, versionId);
}

/**
 * Activates a schematic page first, for the same reason as when opening a version; the other kinds
 * are addressed by id.
 */
function addVersion({ kind, id }: Drawing): void {
  if (kind === "schematic") {
    store().setActiveSchematicId(id);
    store().addSchematicVersion();
  } else if (kind === "elevation") store().addElevationVersion(id);
  else if (kind === "plan") store().addPlanVersion(id);
  else store().addWallplateVersion(id);
}

/**
 * The version id may be any of the drawing's versions, the one in work or the only one left
 * included; the checks after the step must hold however the store answers.
 */
function deleteVersion({ kind, id }: Drawing, versionId: Id): void {
  if (kind === "schematic") {
    store().setActiveSchematicId(id);
    store().removeSchematicVersion(versionId);
  } else if (kind === "elevation") store().removeElevationVersion(id, versionId);
  else if (kind === "plan") store().removePlanVersion(id, versionId);
  else store().removeWallplateVersion(id, versionId);
}

// ── What must hold ───────────────────────────────────────────────────────────

const idFields = {
  schematic: "schematicDocumentId",
  elevation: "wallElevationId",
  plan: "planDocumentId",
  plate: "wallplateId",
} as const;

/** All that a sheet draws of a drawing at one of its versions. */
function shownOnSheet({ kind, id }: Drawing, pinnedVersionId: Id): string {
  // The frame is the same for every call, so two results can differ only by what is drawn.
  const frame = { id: "v", x: 0, y: 0, scale: 48 };
  // The computed key puts the id into the one field that belongs to the kind, such as
  // planDocumentId for a plan.
  const viewport: SheetViewport = { ...frame, view: kind, [idFields[kind]]: id, pinnedVersionId };
  const content = viewportContent(scene(), viewport);
  if (content.kind === "shapes") return JSON.stringify([content.shapes, content.bounds]);
  // Of a plate only the connections are compared; other changes to its content would pass
  // unnoticed here.
  if (content.kind === "plate") return JSON.stringify(content.plate?.connections);
  const { page, routed, bounds } = content.model;
  // Devices that are drawn on several pages show their present ids and taken jacks.
  const isFolded = page.devices.some(({ hideUnusedPorts }) => hideUnusedPorts);
  // The id text is compared only for a device that has a refId and is not a copy, without its
  // first "**". On a folded page the ports give way to false, so a jack taken elsewhere does not
  // count as a change.
  const devices = page.devices.map(({ id, label, partNumber, ports, refId, impersonatesId }) => {
    const ownRefId = refId && !impersonatesId && page.refIds.get(id)?.replace("**", "");
    return [label, partNumber, ownRefId, !isFolded && ports];
  });
  // Routes and bounds are left out on a folded page as well, leaving labels, part numbers and ids
  // to compare there.
  return JSON.stringify([devices, !isFolded && [routed.map(({ points }) => points), bounds]]);
}

/**
 * What sheets show of every version that was left. The last one is in work, whichever is open; an older
 * one changes only by edits of it while it is in front.
 */
function issuedDrawings(): Record<string, string> {
  // Edits go into an older version while it is in front, so that single version is exempt until
  // another one is opened.
  const front = olderDrawingInFront(scene());
  // A drawing with one version adds nothing; one with versions a, b and c adds a and b, less the
  // one in front. A version first appears here once a newer one has been added after it.
  const issued = allDrawings().flatMap((drawing) =>
    drawing.versions
      .slice(0, -1)
      .filter(({ id }) => drawing.id !== front?.id || id !== front.currentVersionId)
      .map(({ id }) => [`${drawing.kind} ${drawing.id} ${id}`, shownOnSheet(drawing, id)]),
  );
  return Object.fromEntries(issued);
}

/** All that is in work. Which way signals run through a jack follows from the wires. */
function drawingsInWork() {
  // Taken from the scene in work and not from the one on show, so the result should be equal
  // before and after an older version is opened.
  const {
    schematicDocuments = [],
    wallElevations = [],
    planDocuments = [],
    wallplates = [],
  } = sceneInWork(scene());
  // Manufacturer and part number are replaced by the name parts worked out from them, so two
  // records that store a name differently but lead to the same parts count as equal.
  const pages = schematicDocuments.map(({ devices, links }) => ({
    links,
    devices: devices.map(({ manufacturer, partNumber, ...device }) => ({
      ...device,
      names: deviceNameParts(
        { ...device, manufacturer, partNumber },
        deviceProduct(device, scene().productOverrides),
      ),
      ports: device.ports.map(({ direction, facesPeer, ...port }) => port),
    })),
  }));
  // A missing make or model is read as an empty one, so that difference alone does not fail the
  // comparison.
  const rooms = [...wallElevations, ...planDocuments].map(({ components, connections }) => ({
    connections,
    components: components.map(({ make = "", model = "", ...item }) => ({ ...item, make, model })),
  }));
  return [pages, rooms, wallplates.map(({ connections }) => connections)];
}

/**
 * Gives one text for each rule that is broken, and an empty list when all hold. It looks at the
 * drawings in work, apart from the item ids, which are also gathered from older versions.
 */
function faults(): string[] {
  const worked = sceneInWork(scene());
  const { schematicDocuments = [], wallElevations = [], planDocuments = [] } = worked;
  const devices = allSchematicDevices(worked);
  const rooms = [...wallElevations, ...planDocuments];
  // Only the last version of each room counts for duplicates, as older versions of the same room
  // naturally repeat its items.
  const items = rooms.flatMap(
    ({ versions }) => versions.at(-1)?.components.map(({ id }) => id) ?? [],
  );
  const versions = rooms.flatMap((room) => room.versions);
  // Items of every version, old ones included: a device may name an item that now stands only in
  // an older version.
  const known = new Set(versions.flatMap(({ components }) => components.map(({ id }) => id)));
  // What a marker copies has the same id on every plan and wall.
  const originals = items.filter((id) => !id.includes("-from-"));

  // A device without the id in question is no orphan: the undefined id ends the test before the
  // search.
  const isOrphan = (id: Id | undefined) => id && !devices.some((device) => device.id === id);
  // A wire between two pages must be listed on both. If a wire on page 1 leads to a device on page
  // 2, the search finds page 2 as that device's home and expects a link with the same id there.
  const isCut = (page: (typeof schematicDocuments)[number]) =>
    page.links.some((link) =>
      linkEnds(link).some(({ deviceId, portId }) => {
        const home = schematicDocuments.find((doc) =>
          doc.devices.some(({ id }) => id === deviceId),
        );
        const device = home?.devices.find(({ id }) => id === deviceId);
        const isThere = home?.links.some(({ id }) => id === link.id);
        // A device found on no page leaves home undefined, which makes the wire count as cut too.
        return !isThere || !device?.ports.some(({ id }) => id === portId);
      }),
    );
  // Both sides are joined into text, such as "TV,Amp,3,". The empty last place demands that the
  // master is no copy itself, so copies never form a chain. A copy without a master is passed over
  // here, since the orphan rule reports it.
  const differs = devices.some(({ impersonatesId, label, partNumber, ports }) => {
    const master = devices.find(({ id }) => id === impersonatesId);
    const said = [master?.label, master?.partNumber, master?.ports.length, master?.impersonatesId];
    return master && `${said}` !== `${[label, partNumber, ports.length, undefined]}`;
  });
  const found: [boolean, string][] = [
    [new Set(devices.map(({ id }) => id)).size < devices.length, "a device stands on two pages"],
    [new Set(originals).size < originals.length, "an item stands in two rooms"],
    [devices.some(({ impersonatesId }) => isOrphan(impersonatesId)), "a copy has no device"],
    [differs, "two drawings of one device differ"],
    [schematicDocuments.some(isCut), "a wire has no device or jack, or stands on one page of two"],
    [
      devices
        .flatMap((device) => [device.elevationComponentId, device.planComponentId])
        .some((id) => id && !known.has(id)),
      "a device names an item that is gone",
    ],
    [
      planDocuments
        .flatMap(({ wallTags }) => wallTags)
        .some((tag) => !wallElevations.some(({ id }) => id === tag.wallElevationId)),
      "a marker leads nowhere",
    ],
  ];
  return found.flatMap(([isFault, text]) => (isFault ? text : []));
}

// ── Random edits ─────────────────────────────────────────────────────────────

const names = ["TV", "Mixer", "DSP", "Amp"];
/**
 * A pick from an empty or missing list still yields a string, so the edit reaches the store with
 * an id that fits nothing instead of throwing here.
 */
const idOf = (item: { id: Id } | undefined) => item?.id ?? "";

/**
 * Nine ids and four names for all devices make repeated names and ids likely. The default list is
 * read at each call, and also steps in when a caller passes undefined.
 */
function nameAnyDevice(pick: Pick, devices = allSchematicDevices(scene())): void {
  const refId = `D-${pick([1, 2, 3, 4, 5, 6, 7, 8, 9])}`;
  const patch = { label: pick(names), partNumber: pick(names), refId };
  store().updateSchematicDevice(idOf(pick(devices)), patch);
}

/**
 * The order matters: the test takes the first five entries as the version edits, so those must
 * stay in front. Adding or moving an entry also changes what each seed plays.
 */
const edits: Record<string, (pick: Pick, drawing: Drawing) => void> = {
  "add a version": (_pick, drawing) => addVersion(drawing),
  "open a version": (pick, drawing) => openVersion(drawing, idOf(pick(drawing.versions))),
  "delete a version": (pick, drawing) => deleteVersion(drawing, idOf(pick(drawing.versions))),
  "look at a version": (pick, drawing) => {
    // Opening a version is only looking, so the work must be equal on both sides of it. The check
    // sits inside the edit because the checks after each step do not compare the drawings in work.
    const before = drawingsInWork();
    openVersion(drawing, idOf(pick(drawing.versions)));
    expect(drawingsInWork()).toEqual(before);
  },
  "work on a page while an older version of another drawing is open": (pick, drawing) => {
    openVersion(drawing, idOf(pick(drawing.versions)));
    // The first schematic page other than the picked drawing, so the edit lands on a drawing whose
    // older version was not the one just opened.
    const page = allDrawings().find(({ id, kind }) => kind === "schematic" && id !== drawing.id);
    store().setActiveView("schematic");
    if (page) openVersion(page, idOf(page.versions.at(-1)));
    nameAnyDevice(pick, scene().schematic?.devices);
    // Goes back to the version in work of the picked drawing, so the step does not end with its
    // older version open.
    openVersion(drawing, idOf(drawing.versions.at(-1)));
  },
  "open a page": (pick) => store().setActiveSchematicId(idOf(pick(scene().schematicDocuments))),
  "open a wall": (pick) => store().setActiveWallElevationId(idOf(pick(scene().wallElevations))),
  "add devices": (pick) => {
    for (let count = 0; count < 3; count++) {
      store().addSchematicDevice(pick(["legacy:display", "legacy:switcher", "legacy:dsp"]) ?? "");
    }
  },
  "draw a device again": (pick) => {
    store().addSchematicDeviceImpersonation(idOf(pick(allSchematicDevices(scene()))));
  },
  "name a device": (pick) => nameAnyDevice(pick),
  "hide unused jacks": () => store().setSchematicHideUnused(true),
  "add a jack": (pick) => {
    const devices = allSchematicDevices(scene()).filter(({ wallplateId }) => !wallplateId);
    store().addPortType(idOf(pick(devices)), "hdmi");
  },
  "delete a device": (pick) =>
    store().removeSchematicDevice(idOf(pick(scene().schematic?.devices))),
  "draw wires": (pick) => {
    const devices = allSchematicDevices(scene());
    // Both ends come from the same list, so a device may be linked with itself, or with one on
    // another page.
    for (let count = 0; count < 3; count++) {
      store().linkSchematicDevices(idOf(pick(devices)), idOf(pick(devices)), true);
    }
  },
  "wire loudspeakers": (pick) => {
    // One product is listed twice to get two devices of the same kind, which the links below may
    // then join in any combination.
    for (const id of ["lea-connect-354", "speaker-jbl-control-26c", "speaker-jbl-control-26c"]) {
      store().addSchematicDevice(id);
    }
    const devices = allSchematicDevices(scene());
    for (let count = 0; count < 4; count++) {
      store().linkSchematicDevices(idOf(pick(devices)), idOf(pick(devices)));
    }
  },
  "lay out a portable cable": (pick) => {
    const device = pick(scene().schematic?.devices);
    const [deviceId, portId] = [idOf(device), idOf(pick(device?.ports))];
    store().addPortableCable({ deviceId, portId }, { x: 100, y: 100 });
  },
  "re-wire": (pick) => {
    const device = pick(allSchematicDevices(scene()));
    const target = { deviceId: idOf(device), portId: idOf(pick(device?.ports)) };
    // The wire comes from the page in front but its new end may be on any page, so this can turn a
    // wire within a page into one between two.
    const link = pick(scene().schematic?.links);
    store().rewireSchematicLinkEnd(idOf(link), { end: "to", target, force: true });
  },
  "take a device to a page": (pick) => {
    store().setActiveView("schematic");
    // The cut has to come from the version in work; without this step an older version left open
    // would lose the device instead.
    store().setSchematicVersion(idOf(scene().schematic?.versions.at(-1)));
    store().selectSchematicDevices([idOf(pick(scene().schematic?.devices))]);
    store().cutSelection();
    // The page picked may be the one the device was cut from, in which case it is pasted back
    // where it was.
    store().setActiveSchematicId(idOf(pick(scene().schematicDocuments)));
    store().pasteClipboard();
  },
  "delete a wire": (pick) => store().removeSchematicLink(idOf(pick(scene().schematic?.links))),
  "move an item's device to a page": (pick) => {
    const page = pick(scene().schematicDocuments);
    store().placeComponentOnSchematic(idOf(pick(scene().components)), page?.id);
  },
  "hang a device": (pick) => {
    const wall = pick(scene().wallElevations);
    store().placeSchematicOnElevation(idOf(pick(allSchematicDevices(scene()))), wall?.id);
  },
  "put a device on a plan": (pick) => {
    const plan = pick(scene().planDocuments);
    // The two calls belong together: the first names the device and the plan, the second gives
    // only the point.
    store().beginPlaceSchematicOnPlan(idOf(pick(allSchematicDevices(scene()))), plan?.id);
    store().placeSchematicAtPlanPoint(pick([10, 40, 300]) ?? 0, pick([10, 40, 300]) ?? 0);
  },
  "name an item": (pick) => {
    store().updateComponent(idOf(pick(scene().components)), { model: pick(names) });
  },
  "delete an item": (pick) => store().removeComponent(idOf(pick(scene().components))),
  "add a connector": (pick) => {
    store().addWallplateConnection(idOf(pick(scene().wallplates)), "hdmi");
  },
  "delete a connector": (pick) => {
    const plate = pick(scene().wallplates);
    store().deleteWallplateConnection(idOf(plate), idOf(pick(plate?.connections)));
  },
  undo: () => store().undo(),
  redo: () => store().redo(),
  "save and open": () => store().loadScene(parseProjectFile(serializeProject(scene())).scene),
};

beforeEach(() => {
  // Clears what the seed before has left in the store, which all tests share.
  store().newProject();
  store().addSchematicDocument();
  store().addWallElevation();
  store().addPlanDocument();
  store().createWallplate(true);
  const planDocumentId = idOf(scene().planDocuments?.[0]);
  const place = { center: { x: 60, y: 0 }, bearingDeg: 0, width: 120 };
  store().placePlanWallTag({ ...place, planDocumentId, viewKind: "elevation" });

  // Every device is drawn on both pages and hangs on a wall.
  for (const productId of ["legacy:display", "legacy:switcher", "legacy:dsp"]) {
    // The returned id serves both to hang the device and to draw its copy on the other page.
    const id = store().addSchematicDevice(productId) ?? "";
    store().placeSchematicOnElevation(id);
    store().setActiveSchematicId("schem-1");
    store().addSchematicDeviceImpersonation(id);
    // Back to the second page, so the next device is added there and its copy again goes to the
    // first.
    store().setActiveSchematicId(idOf(scene().schematicDocuments?.[1]));
  }
  // Comes last, so the versions left behind already hold the equipment. From the first step on,
  // each drawing has an issued version to watch.
  for (const drawing of allDrawings()) addVersion(drawing);
});

// Each number is a seed and plays its own run of 60 edits, so a failing run can be repeated by its
// number.
test.each([1, 2, 3, 4, 5, 6, 7, 8, 9, 156])(
  "what was issued never changes, and nothing falls apart (%i)",
  (seed) => {
    const pick = seededPick(seed);
    const versionEdits = Object.keys(edits).slice(0, 5);
    const done: string[] = [];
    let issued = issuedDrawings();
    for (let step = 0; step < 60; step++) {
      // Picks an edit from each of three lists, then one of the three. With even picks a version
      // edit comes up in about 45 of 100 steps (1/3 + 2/3 × 5/29), against 17 if all 29 edits had
      // the same chance.
      const edit = pick([versionEdits, Object.keys(edits), Object.keys(edits)].map(pick)) ?? "";
      const drawing = pick(allDrawings()) as Drawing;
      done.push(edit);
      edits[edit]?.(pick, drawing);
      const now = issuedDrawings();
      // Undo and redo may rightly bring back another state of an older version that was edited
      // while in front, so changes are not counted then. The faults are checked all the same.
      const isBackInTime = edit === "undo" || edit === "redo";
      // Only versions present both before and after the step are compared: one just left has no
      // earlier reading, and a deleted one has no later one.
      const changed = Object.keys(now).filter((key) => issued[key] && issued[key] !== now[key]);
      expect([...(isBackInTime ? [] : changed), ...faults()], done.join(", ")).toEqual([]);
      // The next step is measured against this reading, so permitted changes, as after an undo,
      // are not reported again later.
      issued = now;
    }
  },
);
