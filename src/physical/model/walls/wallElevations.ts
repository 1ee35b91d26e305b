import { isWallView } from "../../../foundations/model/canvas/viewKinds";
import { makeListId, nextNumberedName } from "../../../foundations/model/editing/ids";
import { copyRecords } from "../../../foundations/model/editing/recordCopies";
import { patchRecord } from "../../../foundations/model/editing/recordPatches";
import {
  DrawingVersions,
  findVersion,
  shortVersionLabel,
} from "../../../foundations/model/editing/versions";
import { forEachSheetViewport } from "../../../foundations/model/paper/sheetViewports";
import type {
  ElevationContent,
  ElevationVersion,
  Id,
  Scene,
  SheetViewport,
  WallElevation,
} from "../../../foundations/model/scene";
import { copyComponents, copyConnections } from "../components/componentCopies";
import { unlinkViewportsFromTags } from "../plans/planDocuments";
import { defaultWallTagLabels } from "../wallTags/wallTagGeometry";

/**
 * Each wall has an elevation, drawn from the front and in section. The active one is edited at the
 * root of the scene: its lists stand there too, and whatever an edit puts in their place is stored
 * back into the elevation after the edit.
 *
 *   scene.components ─── active elevation.components ─── its current version.components
 *
 * Functions that find only look. All others change the scene or elevation they are given.
 */

// ── Finding elevations ───────────────────────────────────────────────────────

/** The active elevation, else the first. */
export function activeWallElevation(scene: Scene): WallElevation | null {
  return resolveWallElevation(scene, scene.activeWallElevationId);
}

export function wallElevationById(
  scene: Scene,
  id: Id | undefined | null,
): WallElevation | undefined {
  return scene.wallElevations?.find((elevation) => elevation.id === id);
}

/** The elevation with this id, else the active one, else the first. */
export function resolveWallElevation(
  scene: Scene,
  id: Id | undefined | null,
): WallElevation | null {
  return (
    wallElevationById(scene, id) ??
    wallElevationById(scene, scene.activeWallElevationId) ??
    scene.wallElevations?.[0] ??
    null
  );
}

/** The first free letter; "W27" and on when all 26 are taken. */
export function nextElevationTag(elevations: readonly WallElevation[]): string {
  const tags = elevations.map(({ tag }) => tag?.toUpperCase());
  const free = [..."ABCDEFGHIJKLMNOPQRSTUVWXYZ"].find((letter) => !tags.includes(letter));
  return free ?? nextNumberedName("W", tags);
}

// ── The active elevation at the root of the scene ────────────────────────────

/** The root takes the content of the active elevation's current version. */
export function loadActiveElevation(scene: Scene): void {
  const elevation = activeWallElevation(scene);
  if (!elevation) return;
  elevationVersions.load(elevation);
  scene.activeWallElevationId = elevation.id;
  shareContent(elevation, scene);
}

/** The active elevation takes what stands at the root; run after every edit. */
export function storeActiveElevation(scene: Scene): void {
  const elevation = activeWallElevation(scene);
  if (!elevation) return;
  shareContent(scene, elevation);
  elevationVersions.store(elevation);
}

function shareContent(from: ElevationContent, to: ElevationContent): void {
  const { wall, cut, ceiling, components, connections } = from;
  patchRecord(to, { wall, cut, ceiling, components, connections });
}

/** An unknown id leaves the active elevation as it is. */
export function setActiveElevation(scene: Scene, id: Id): void {
  settleElevations(scene);
  if (!wallElevationById(scene, id)) return;
  scene.activeWallElevationId = id;
  loadActiveElevation(scene);
}

// ── Keeping the elevations in order ──────────────────────────────────────────

/**
 * Gives the scene an elevation, made from its root when it has none, and makes all references to
 * elevations sound. Where root and active elevation differ, the elevation wins.
 */
export function ensureWallElevations(scene: Scene): void {
  if (!scene.wallElevations?.length) {
    scene.wallElevations = [elevationFromRoot(scene)];
    scene.activeWallElevationId = firstWallId;
  }
  const elevations = scene.wallElevations;
  for (const elevation of elevations) elevationVersions.store(elevation);
  if (!wallElevationById(scene, scene.activeWallElevationId)) {
    scene.activeWallElevationId = elevations[0]?.id;
  }
  pinWallTags(scene);
  forEachSheetViewport(scene, (viewport) => pinElevationViewport(scene, viewport));
  loadActiveElevation(scene);
}

/** Within an edit the root is ahead of its elevation, so it is stored before anything else. */
function settleElevations(scene: Scene): void {
  storeActiveElevation(scene);
  ensureWallElevations(scene);
}

const firstWallId = "elev-default";

function firstWallName(projectName: string | undefined): string {
  return projectName?.trim() || "Elevation A";
}

/** Whether nobody has given it another name */
export function isNamedByProgram(
  { projectName }: Scene,
  { id, name, tag }: WallElevation,
): boolean {
  const isFirst = id === firstWallId && name === firstWallName(projectName);
  return isFirst || name === `Elevation ${tag}`;
}

/** Projects of the first releases have one wall, drawn at the root. */
function elevationFromRoot(scene: Scene): WallElevation {
  const elevation: WallElevation = {
    id: firstWallId,
    name: firstWallName(scene.projectName),
    tag: "A",
    wall: scene.wall,
    cut: scene.cut,
    ceiling: scene.ceiling,
    components: scene.components ?? [],
    connections: scene.connections ?? [],
    versions: [],
    currentVersionId: "",
  };
  elevationVersions.load(elevation);
  return elevation;
}

function pinWallTags(scene: Scene): void {
  for (const plan of scene.planDocuments ?? []) {
    plan.wallTags ??= [];
    for (const tag of plan.wallTags) {
      const elevation = wallElevationById(scene, tag.wallElevationId);
      defaultWallTagLabels(tag, elevation?.tag);
      if (elevation) tag.pinnedVersionId ||= elevation.currentVersionId;
    }
  }
}

/** A viewport without a version shows the current one; from now on it is fixed to it. */
function pinElevationViewport(scene: Scene, viewport: SheetViewport): void {
  if (!isWallView(viewport.view)) return;
  if (viewport.pinnedVersionId) return;
  const id =
    viewport.wallElevationId || scene.activeWallElevationId || scene.wallElevations?.[0]?.id;
  const elevation = wallElevationById(scene, id);
  if (!elevation) return;
  viewport.pinnedVersionId = elevationVersions.current(elevation).id;
  viewport.wallElevationId ||= elevation.id;
}

// ── Adding and deleting ──────────────────────────────────────────────────────

interface NewElevationOptions
  extends Partial<ElevationContent>,
    Partial<Pick<WallElevation, "id" | "name" | "tag" | "drawingScale">> {
  /** Whatever isn't given is copied from the active elevation, or from this version of it. */
  seedFromActive?: boolean;
  seedVersionId?: Id;
}

/** Adds an elevation after the others. The active one stays active. */
export function createWallElevation(
  scene: Scene,
  options: NewElevationOptions = {},
): WallElevation {
  settleElevations(scene);
  const elevations = scene.wallElevations as WallElevation[];
  const active = options.seedFromActive ? activeWallElevation(scene) : null;
  const seed = active && elevationVersions.at(active, options.seedVersionId);
  // The root holds those of the active elevation.
  const { wall, ceiling } = seed ?? scene;
  // With ids of their own: an item deleted in one elevation must stay in the other.
  const copies = copyComponents(seed?.components ?? []);
  const tag = options.tag ?? nextElevationTag(elevations);
  const elevation: WallElevation = {
    id: options.id ?? makeListId("elev", elevations.length),
    name: options.name?.trim() || `Elevation ${tag}`,
    tag,
    drawingScale: options.drawingScale ?? (seed ? seed.drawingScale : 24),
    wall: options.wall ?? copyRecords(wall) ?? { type: "stud" },
    // A section that leaves things out would keep silent about them.
    cut: options.cut ??
      (options.components ? undefined : copyRecords(seed?.cut)) ?? { enabled: false },
    ceiling: options.ceiling ?? copyRecords(ceiling),
    components: options.components ?? copies.components,
    connections: options.connections ?? copyConnections(seed?.connections ?? [], copies.newIds),
    versions: [],
    currentVersionId: "",
  };
  elevationVersions.load(elevation);
  elevations.push(elevation);
  return elevation;
}

/**
 * The last elevation can't be deleted. After the edit, `removeLostWallTags` takes its tags off the
 * plans in work.
 */
export function deleteWallElevation(scene: Scene, id: Id): void {
  settleElevations(scene);
  const elevations = scene.wallElevations as WallElevation[];
  if (elevations.length < 2 || !wallElevationById(scene, id)) return;

  const remaining = elevations.filter((elevation) => elevation.id !== id);
  scene.wallElevations = remaining;
  if (scene.activeWallElevationId === id) scene.activeWallElevationId = remaining[0]?.id;
  loadActiveElevation(scene);
}

/** Wall tags whose elevation is gone */
export function removeLostWallTags(scene: Scene): void {
  const removed = new Set<Id>();
  for (const { wallTags } of scene.planDocuments ?? []) {
    const kept = wallTags.filter((tag) => wallElevationById(scene, tag.wallElevationId));
    if (kept.length === wallTags.length) continue;
    // In place, since the current version of the plan holds the same list.
    for (const tag of wallTags.splice(0, wallTags.length, ...kept)) removed.add(tag.id);
    for (const { id } of kept) removed.delete(id);
  }
  if (removed.size > 0) unlinkViewportsFromTags(scene, removed);
}

// ── Versions of one elevation ────────────────────────────────────────────────

export const elevationVersions = new DrawingVersions<WallElevation>({
  idPrefix: "elevver",
  firstVersionId: ({ id }) => `elevver-${id}-1`,
  content: {
    wall: "value",
    cut: "value",
    ceiling: "value",
    components: "list",
    connections: "list",
    drawingScale: "value",
  },
});

export function shortElevationVersionLabel(version: ElevationVersion, index: number): string {
  return shortVersionLabel(version, index, 6);
}

/** The scene as it looks with an elevation at one of its versions. Only looks; not for editing. */
export function elevationSnapshot(
  scene: Scene,
  elevation: WallElevation,
  versionId?: Id | null,
): Scene {
  const isOpen = versionId === elevation.currentVersionId;
  const content = (!isOpen && findVersion(elevation, versionId)) || elevation;
  const snapshot: Scene = { ...scene, activeWallElevationId: elevation.id };
  shareContent(content, snapshot);
  return snapshot;
}
