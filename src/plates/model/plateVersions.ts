import {
  appendVersion,
  drawingAtVersion,
  dropVersion,
  ensureVersions,
  findVersion,
  isOtherVersion,
  loadVersion,
  relabelVersion,
  storeVersion,
  switchVersion,
  type VersionSettings,
  versionLabel,
} from "../../foundations/model/editing/versions";
import type {
  Id,
  PortSpec,
  Scene,
  SchematicDevice,
  SheetViewport,
  UvBounds,
  Wallplate,
  WallplateConnection,
  WallplateVersion,
} from "../../foundations/model/scene";
import { naturalCompare } from "../../foundations/model/text/textRules";
import { makePortGroupKey } from "../../schematic/model/ports/portGroups";
import { portOrderRank } from "../../schematic/model/ports/portKinds";
import { blankFormatId } from "../../schematic/model/standards/defaultStandards";
import { blankFaceId, isDecoraInsert } from "./plateFaces";
import { defaultPlateType, plateSize } from "./plateTypes";

// ── Plates and their versions ────────────────────────────────────────────────

const versions: VersionSettings<Wallplate> = {
  idPrefix: "platever",
  firstVersionId: () => "platever-1",
  content: {
    plateType: "value",
    connections: "list",
    annotations: "list",
    connectorOrder: "value",
  },
};

export function newWallplate(id: Id, name = "Wall plate"): Wallplate {
  const plate: Wallplate = {
    id,
    name,
    plateType: defaultPlateType,
    connections: [],
    annotations: [],
    versions: [],
    currentVersionId: "",
  };
  ensurePlateVersions(plate);
  return plate;
}

export function ensurePlateVersions(plate: Wallplate): void {
  ensureVersions(plate, versions);
}

/** Needed after the type, the order of jacks or a whole list of the plate was replaced. */
export function syncPlateVersion(plate: Wallplate): void {
  storeVersion(plate, versions);
}

export function loadPlateVersion(plate: Wallplate): void {
  loadVersion(plate, versions);
}

export function addPlateVersion(plate: Wallplate): WallplateVersion {
  return appendVersion(plate, versions);
}

export function switchPlateVersion(plate: Wallplate, versionId: Id): boolean {
  return switchVersion(plate, versionId, versions);
}

export function renamePlateVersion(plate: Wallplate, versionId: Id, label: string): boolean {
  return relabelVersion(plate, versionId, label);
}

export function deletePlateVersion(plate: Wallplate, versionId: Id): boolean {
  return dropVersion(plate, versionId, versions);
}

export function plateVersionLabel(version: { label?: string }, index: number): string {
  return versionLabel(version, index);
}

export function isPlateVersionStale(
  plate: Wallplate,
  pinnedVersionId: Id | undefined | null,
): boolean {
  return isOtherVersion(plate, pinnedVersionId);
}

/** The plate as a view pinned to a version shows it. Only looks; not for editing. */
export function plateAtVersion(plate: Wallplate, versionId: Id | undefined | null): Wallplate {
  // A pin to a version that is gone shows the oldest one, not whatever is being worked on.
  const known = !versionId || findVersion(plate, versionId);
  return drawingAtVersion(plate, known ? versionId : plate.versions[0]?.id, versions);
}

// ── Plates in sheet viewports ────────────────────────────────────────────────

/** The plate that "the plate" means: the active one, else the first. */
export function activeWallplate(scene: Scene): Wallplate | null {
  return wallplateById(scene, scene.activeWallplateId) ?? scene.wallplates?.[0] ?? null;
}

export function wallplateById(scene: Scene, id: Id | undefined | null): Wallplate | undefined {
  return id ? scene.wallplates?.find((plate) => plate.id === id) : undefined;
}

/**
 * The plate behind a viewport, whatever version it shows. A viewport that names none shows the
 * active one; the frame of a deleted plate stays empty: whatever stood there would be built.
 */
export function plateOfViewport(
  scene: Scene,
  viewport: Pick<SheetViewport, "wallplateId">,
): Wallplate | null {
  const { wallplateId } = viewport;
  return wallplateId ? (wallplateById(scene, wallplateId) ?? null) : activeWallplate(scene);
}

/** The plate as the viewport shows it. */
export function viewportPlate(
  scene: Scene,
  viewport: Pick<SheetViewport, "wallplateId" | "pinnedVersionId">,
): Wallplate | null {
  const plate = plateOfViewport(scene, viewport);
  return plate && plateAtVersion(plate, viewport.pinnedVersionId);
}

const VIEW_MARGIN = 0.4;

/** What a viewport shows of a plate: its face and a margin, in inches. */
export function plateViewBounds(plate: Pick<Wallplate, "plateType"> | null): UvBounds {
  const { w, h } = plateSize(plate?.plateType ?? defaultPlateType);
  return { minU: -VIEW_MARGIN, minV: -VIEW_MARGIN, maxU: w + VIEW_MARGIN, maxV: h + VIEW_MARGIN };
}

// ── Order of jacks ───────────────────────────────────────────────────────────

/** The jack that an insert gives the plate's device on the schematic. */
export function plateConnectionPortSpec(connection: WallplateConnection): PortSpec {
  const { name, signal, format, face } = connection;
  const direction = "bidirectional";
  if (face === blankFaceId || isDecoraInsert(face)) {
    return { name, direction, signal: signal || "control", format: blankFormatId };
  }
  return { name, direction, signal, format, connector: face };
}

/** Inserts of one kind stay together in the order of jacks. */
export function plateConnectionKindKey(connection: WallplateConnection): string {
  const { format, connector, direction } = plateConnectionPortSpec(connection);
  return makePortGroupKey(format, connector, direction);
}

/** Row by row, each from the left. */
export function sortPlateConnectionsByPosition(
  connections: readonly WallplateConnection[],
): WallplateConnection[] {
  return connections.toSorted((a, b) => a.y - b.y || a.x - b.x || a.name.localeCompare(b.name));
}

/** Whether the user has put the jacks in an order of their own. */
export function hasConnectorOrder(plate: Pick<Wallplate, "connectorOrder">): boolean {
  return Array.isArray(plate.connectorOrder);
}

/**
 * The inserts as the schematic lists their jacks: in the user's order, else in the automatic one.
 * Decora openings are no jacks.
 */
export function plateConnectorOrder(
  plate: Pick<Wallplate, "connections" | "connectorOrder">,
): WallplateConnection[] {
  if (!plate.connectorOrder) return defaultPlateConnectorOrder(plate.connections);

  const unlisted = new Map(jacksByPosition(plate.connections).map((jack) => [jack.id, jack]));
  const order: WallplateConnection[] = [];
  for (const id of plate.connectorOrder) {
    const jack = unlisted.get(id);
    if (!jack) continue;
    order.push(jack);
    unlisted.delete(id);
  }
  // New inserts go behind the last one of their kind.
  for (const jack of unlisted.values()) {
    const kind = plateConnectionKindKey(jack);
    const last = order.findLastIndex((other) => plateConnectionKindKey(other) === kind);
    order.splice(last < 0 ? order.length : last + 1, 0, jack);
  }
  return order;
}

/** Audio before video before control and so on; within a kind by name. */
export function defaultPlateConnectorOrder(
  connections: readonly WallplateConnection[],
): WallplateConnection[] {
  const kinds = new Map<string, WallplateConnection[]>();
  for (const jack of jacksByPosition(connections)) {
    const kind = plateConnectionKindKey(jack);
    kinds.set(kind, [...(kinds.get(kind) ?? []), jack]);
  }
  return [...kinds.values()]
    .map((jacks) => ({ jacks, rank: rankOf(jacks[0]) }))
    .sort((a, b) => a.rank - b.rank)
    .flatMap(({ jacks }) => jacks.sort(compareNames));
}

function jacksByPosition(connections: readonly WallplateConnection[]): WallplateConnection[] {
  return sortPlateConnectionsByPosition(connections).filter(({ face }) => !isDecoraInsert(face));
}

function rankOf(connection: WallplateConnection | undefined): number {
  return connection ? portOrderRank(plateConnectionPortSpec(connection)) : 0;
}

/** Inserts without a name come last. */
function compareNames(a: WallplateConnection, b: WallplateConnection): number {
  const [nameA, nameB] = [a.name.trim(), b.name.trim()];
  if (!nameA || !nameB) return Number(!nameA) - Number(!nameB);
  return naturalCompare(nameA, nameB);
}

/** Brings an order that the user made up to date with the inserts. Run after every edit. */
export function refreshConnectorOrder(plate: Wallplate): void {
  if (hasConnectorOrder(plate)) plate.connectorOrder = jackIds(plate);
}

function jackIds(plate: Wallplate): Id[] {
  return plateConnectorOrder(plate).map(({ id }) => id);
}

/** Gives a jack another place; from now on the plate has an order of its own. */
export function moveConnectorInOrder(plate: Wallplate, connectionId: Id, index: number): boolean {
  const order = jackIds(plate);
  const from = order.indexOf(connectionId);
  const to = Math.min(Math.max(0, index), order.length - 1);
  if (from < 0 || from === to) return false;
  order.splice(from, 1);
  order.splice(to, 0, connectionId);
  plate.connectorOrder = order;
  return true;
}

// ── Plates and the schematic ─────────────────────────────────────────────────

/** The plates that none of the devices stands for. */
export function platesNotOnSchematic(
  plates: readonly Wallplate[],
  devices: readonly Pick<SchematicDevice, "wallplateId">[],
): Wallplate[] {
  const placed = new Set(devices.map((device) => device.wallplateId));
  return plates.filter((plate) => !placed.has(plate.id));
}
