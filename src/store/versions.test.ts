import { beforeEach, expect, test } from "vitest";
import { allSchematicDevices } from "../foundations/model/editing/schematicRecords";
import { findVersion } from "../foundations/model/editing/versions";
import type { Id, Scene, SheetViewport } from "../foundations/model/scene";
import { deviceProduct } from "../library/model/productLookup";
import { deviceNameParts } from "../library/model/productNames";
import { parseProjectFile, serializeProject } from "../project/model/projectFile";
import { linkEnds } from "../schematic/model/wires/wireEnds";
import { viewportContent } from "../sheets/model/viewports/viewportContent";
import { editorStore } from "./editorStore";

/**
 * What was issued never changes: contractors build from it. Random edits of a project with two of
 * every drawing, which share their equipment, among switches of their versions.
 */

const store = editorStore.getState;

type Kind = "schematic" | "elevation" | "plan" | "plate";
interface Drawing {
  kind: Kind;
  id: Id;
  versions: { id: Id }[];
  currentVersionId: Id;
}

function drawingsOf(scene: Scene): Drawing[] {
  const lists = {
    schematic: scene.schematicDocuments,
    elevation: scene.wallElevations,
    plan: scene.planDocuments,
    plate: scene.wallplates,
  };
  return Object.entries(lists).flatMap(([kind, list = []]) =>
    list.map(({ id, versions, currentVersionId }) => {
      return { kind: kind as Kind, id, versions, currentVersionId };
    }),
  );
}

const idFields = {
  schematic: "schematicDocumentId",
  elevation: "wallElevationId",
  plan: "planDocumentId",
  plate: "wallplateId",
} as const;

/** All that a sheet draws of a drawing at one of its versions. */
function shownOnSheet(scene: Scene, { kind, id }: Drawing, pinnedVersionId: Id): string {
  const place = { id: "v", x: 0, y: 0, scale: 48 };
  const viewport: SheetViewport = { ...place, view: kind, [idFields[kind]]: id, pinnedVersionId };
  const content = viewportContent(scene, viewport);
  if (content.kind === "shapes") return JSON.stringify([content.shapes, content.bounds]);
  if (content.kind === "plate") {
    const { plateType, connections } = content.plate ?? {};
    return JSON.stringify([plateType, connections]);
  }
  const { page, routed, bounds } = content.model;
  const devices = page.devices.map(
    ({ id: _, elevationComponentId, planComponentId, ...device }) => device,
  );
  return JSON.stringify([devices, [...page.refIds], routed.map(({ points }) => points), bounds]);
}

/** Every version that was left, with what sheets showed of it then. */
function issuedDrawings(scene: Scene): Map<string, string> {
  return new Map(
    drawingsOf(scene).flatMap((drawing) =>
      drawing.versions
        .filter(({ id }) => id !== drawing.currentVersionId)
        .map(({ id }) => [`${drawing.kind} ${drawing.id} ${id}`, shownOnSheet(scene, drawing, id)]),
    ),
  );
}

/** The same numbers in every run. */
function randomNumbers(seed: number): () => number {
  let state = seed;
  return () => {
    state = (state + 0x6d2b79f5) | 0;
    let t = Math.imul(state ^ (state >>> 15), 1 | state);
    t = (t + Math.imul(t ^ (t >>> 7), 61 | t)) ^ t;
    return ((t ^ (t >>> 14)) >>> 0) / 4294967296;
  };
}

// ── Edits ────────────────────────────────────────────────────────────────────

type Pick = <T>(list: readonly T[] | undefined) => T | undefined;

const names = ["TV", "Mixer", "DSP", "Amp"];

const edits: Record<string, (pick: Pick) => void> = {
  addDevice2: (pick) => edits.addDevice?.(pick),
  addDevice3: (pick) => edits.addDevice?.(pick),
  drawDeviceAgain2: (pick) => edits.drawDeviceAgain?.(pick),
  wire2: (pick) => edits.wire?.(pick),
  wire3: (pick) => edits.wire?.(pick),
  openPage: (pick) =>
    store().setActiveSchematicId(pick(store().scene.schematicDocuments)?.id ?? ""),
  openElevation: (pick) =>
    store().setActiveWallElevationId(pick(store().scene.wallElevations)?.id ?? ""),
  openPlan: (pick) => store().setActivePlanDocumentId(pick(store().scene.planDocuments)?.id ?? ""),
  addDevice: (pick) =>
    void store().addSchematicDevice(
      pick(["legacy:display", "legacy:switcher", "legacy:dsp"]) ?? "",
    ),
  drawDeviceAgain: (pick) =>
    void store().addSchematicDeviceImpersonation(
      pick(allSchematicDevices(store().scene))?.id ?? "",
    ),
  nameDevice: (pick) =>
    store().updateSchematicDevice(pick(allSchematicDevices(store().scene))?.id ?? "", {
      label: pick(names) ?? "",
      partNumber: pick(names) ?? "",
    }),
  typeReferenceId: (pick) =>
    store().updateSchematicDevice(pick(allSchematicDevices(store().scene))?.id ?? "", {
      refId: `${pick(["D", "E", "F"])}-${pick([1, 2, 3, 4, 5, 6, 7, 8, 9])}`,
    }),
  hideUnused: () => store().setSchematicHideUnused(true),
  addJack: (pick) =>
    store().addPortType(
      pick(allSchematicDevices(store().scene).filter((device) => !device.wallplateId))?.id ?? "",
      "hdmi",
    ),
  removeDevice: (pick) =>
    store().removeSchematicDevice(pick(store().scene.schematic?.devices)?.id ?? ""),
  wire: (pick) => {
    const devices = allSchematicDevices(store().scene);
    store().linkSchematicDevices(pick(devices)?.id ?? "", pick(devices)?.id ?? "", true);
  },
  removeWire: (pick) => store().removeSchematicLink(pick(store().scene.schematic?.links)?.id ?? ""),
  moveToPage: (pick) =>
    store().placeComponentOnSchematic(
      pick(store().scene.components)?.id ?? "",
      pick(store().scene.schematicDocuments)?.id,
    ),
  hang: (pick) => {
    const device = pick(allSchematicDevices(store().scene));
    store().placeSchematicOnElevation(device?.id ?? "", pick(store().scene.wallElevations)?.id);
  },
  putOnPlan: (pick) => {
    const device = pick(allSchematicDevices(store().scene));
    store().beginPlaceSchematicOnPlan(device?.id ?? "", pick(store().scene.planDocuments)?.id);
    store().placeSchematicAtPlanPoint(pick([10, 40, 300]) ?? 0, pick([10, 40, 300]) ?? 0);
  },
  nameItem: (pick) =>
    store().updateComponent(pick(store().scene.components)?.id ?? "", { model: pick(names) }),
  removeItem: (pick) => store().removeComponent(pick(store().scene.components)?.id ?? ""),
  addConnector: (pick) =>
    void store().addWallplateConnection(pick(store().scene.wallplates)?.id ?? "", "hdmi"),
  removeConnector: (pick) => {
    const plate = pick(store().scene.wallplates);
    store().deleteWallplateConnection(plate?.id ?? "", pick(plate?.connections)?.id ?? "");
  },
  undo: () => store().undo(),
  redo: () => store().redo(),
  saveAndOpen: () => store().loadScene(parseProjectFile(serializeProject(store().scene)).scene),
};

function addVersion({ kind, id }: Drawing): void {
  if (kind === "schematic") {
    store().setActiveSchematicId(id);
    store().addSchematicVersion();
  } else if (kind === "elevation") store().addElevationVersion(id);
  else if (kind === "plan") store().addPlanVersion(id);
  else store().addWallplateVersion(id);
}

function openVersion({ kind, id }: Drawing, versionId: Id): void {
  if (kind === "schematic") {
    store().setActiveSchematicId(id);
    store().setSchematicVersion(versionId);
  } else if (kind === "elevation") store().setElevationVersion(id, versionId);
  else if (kind === "plan") store().setPlanVersion(id, versionId);
  else store().setWallplateVersion(id, versionId);
}

/** All that is drawn now. Which way a signal runs through a jack follows from the wires. */
function currentDrawings(scene: Scene) {
  const pages = scene.schematicDocuments?.map(({ id, devices, links }) => ({
    id,
    links,
    devices: devices.map(({ manufacturer, partNumber, ...device }) => ({
      ...device,
      names: deviceNameParts({ ...device, manufacturer, partNumber }, deviceProduct(device)),
      ports: device.ports.map(({ direction, facesPeer, ...port }) => port),
    })),
  }));
  const rooms = [...(scene.wallElevations ?? []), ...(scene.planDocuments ?? [])];
  return [
    ...(pages ?? []),
    ...rooms.map(({ id, components, connections }) => ({
      id,
      connections,
      components: components.map(({ make, model, ...item }) => ({
        ...item,
        names: `${make ?? ""}|${model ?? ""}`,
      })),
    })),
    ...(scene.wallplates ?? []).map(({ id, connections }) => ({ id, connections })),
  ];
}

// ── What must hold ───────────────────────────────────────────────────────────

function faultsOf(scene: Scene): string[] {
  const faults: string[] = [];
  const devices = allSchematicDevices(scene);
  const byId = new Map(devices.map((device) => [device.id, device]));
  if (byId.size < devices.length) faults.push("a device stands on two pages");
  for (const { id, impersonatesId, label, partNumber, ports } of devices) {
    const master = impersonatesId ? byId.get(impersonatesId) : undefined;
    if (impersonatesId && !master) faults.push(`${id} copies a device that is gone`);
    if (!master) continue;
    if (master.impersonatesId) faults.push(`${id} copies a copy`);
    const same = [label, partNumber, ports.length];
    if (`${same}` !== `${[master.label, master.partNumber, master.ports.length]}`)
      faults.push(`${id} differs from its device`);
  }
  for (const page of scene.schematicDocuments ?? []) {
    for (const link of page.links) {
      for (const end of linkEnds(link)) {
        const ports = byId.get(end.deviceId)?.ports ?? [];
        if (!ports.some(({ id }) => id === end.portId))
          faults.push(`a wire has no jack on ${page.name}`);
        const home = scene.schematicDocuments?.find((doc) =>
          doc.devices.some(({ id }) => id === end.deviceId),
        );
        if (home && !home.links.some(({ id }) => id === link.id))
          faults.push("a wire stands on one of its pages only");
      }
    }
  }
  const rooms = [...(scene.wallElevations ?? []), ...(scene.planDocuments ?? [])];
  const items = rooms.flatMap(({ components }) => components.map(({ id }) => id));
  if (new Set(items).size < items.length) faults.push("an item stands in two drawings");
  const held = new Set(
    rooms.flatMap(({ versions }) =>
      versions.flatMap(({ components }) => components.map(({ id }) => id)),
    ),
  );
  for (const { elevationComponentId, planComponentId } of devices) {
    for (const id of [elevationComponentId, planComponentId])
      if (id && !held.has(id)) faults.push(`${id} is gone`);
  }
  for (const { wallTags } of scene.planDocuments ?? []) {
    for (const tag of wallTags)
      if (!scene.wallElevations?.some(({ id }) => id === tag.wallElevationId))
        faults.push("a marker leads nowhere");
  }
  return faults;
}

beforeEach(() => {
  store().newProject();
  store().addSchematicDocument();
  store().addWallElevation();
  store().addPlanDocument();
  store().createWallplate(true);
  const [plan] = store().scene.planDocuments ?? [];
  store().placePlanWallTag({
    planDocumentId: plan?.id ?? "",
    viewKind: "elevation",
    center: { x: 60, y: 0 },
    bearingDeg: 0,
    width: 120,
  });
});

const seeds = Array.from(
  { length: Number(process.env.SEEDS ?? 12) },
  (_, i) => i + Number(process.env.FROM ?? 1),
);

test.each(seeds)("versions hold through random edits (%i)", (seed) => {
  const random = randomNumbers(seed);
  const pick: Pick = (list) => list?.[Math.floor(random() * list.length)];
  const done: string[] = [];
  let issued = issuedDrawings(store().scene);
  for (let step = 0; step < Number(process.env.STEPS ?? 60); step++) {
    const drawing = pick(drawingsOf(store().scene)) as Drawing;
    const other = pick(drawing.versions)?.id ?? "";
    const chance = random();
    const left = "";
    if (chance < 0.12) {
      done.push(`add version of ${drawing.kind}`);
      addVersion(drawing);
    } else if (chance < 0.3) {
      done.push(
        `open version ${drawing.versions.findIndex(({ id }) => id === other)} of ${drawing.kind} ${drawing.id}`,
      );
      openVersion(drawing, other);
    } else if (chance < 0.4 && drawing.versions.at(-1)?.id === drawing.currentVersionId) {
      done.push(
        `look at version ${drawing.versions.findIndex(({ id }) => id === other)} of ${drawing.kind} ${drawing.id}`,
      );
      for (const each of drawingsOf(store().scene))
        openVersion(each, each.versions.at(-1)?.id ?? "");
      for (const { wallTags } of store().scene.planDocuments ?? [])
        for (const { id } of wallTags) store().syncPlanWallTagContents(id);
      if (drawing.kind === "schematic") store().setActiveSchematicId(drawing.id);
      const before = currentDrawings(store().scene);
      openVersion(drawing, other);
      openVersion(drawing, drawing.currentVersionId);
      expect(currentDrawings(store().scene), done.slice(-40).join(", ")).toEqual(before);
    } else {
      const name = pick(Object.keys(edits)) ?? "";
      done.push(name);
      edits[name]?.(pick);
    }
    const now = issuedDrawings(store().scene);
    const isTimeTravel = ["undo", "redo"].includes(done.at(-1) ?? "");
    const changed = isTimeTravel
      ? []
      : [...now].filter(([key, shown]) => issued.has(key) && issued.get(key) !== shown);
    issued = now;
    void left;
    const faults = [...changed.map(([key]) => `${key} changed`), ...faultsOf(store().scene)];
    expect(faults, done.slice(-40).join(", ")).toEqual([]);
  }
});
void findVersion;
