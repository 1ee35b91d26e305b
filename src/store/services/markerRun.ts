import { isSameTree } from "../../foundations/model/editing/recordCopies";
import { normalizeAngle } from "../../foundations/model/geometry/planeGeometry";
import type { Id, Scene, WallTag } from "../../foundations/model/scene";
import { wallElevationById } from "../../physical/model/walls/wallElevations";
import { assignWallTagElevation, updateWallTag } from "../../physical/model/wallTags/wallTagEdits";
import { tagItemBearing } from "../../physical/model/wallTags/wallTagGeometry";
import { allWallTags, findWallTag } from "../../physical/model/wallTags/wallTags";
import { openPagesOf } from "../model/panePages";
import { cloneSceneKeys, physicalCloneKeys } from "../model/sceneClone";
import { sceneAfterStep } from "./sceneRevisions";

/**
 * Who puts a marker right that he has just drawn, moved or linked means one edit. So what follows from it is
 * worked out anew, from the scene before the first try: it never matters where the marker was in between.
 *
 *   before ─── marked, put right ───► what follows ───► shown
 */
export interface MarkerRun {
  markerId: Id;
  before: Scene;
  /** The same, with the bare marker if it is a new one */
  start: Scene;
}

/** By the scenes that edits of markers have led to: undo and redo come back to them. */
const runs = new WeakMap<Scene, MarkerRun>();

export function keepMarkerRun(run: MarkerRun, shown: Scene): void {
  runs.set(sceneAfterStep(shown), run);
}

/** The run that goes on with the next edit, if that is one of the same marker */
export function markerRunAt(shown: Scene): MarkerRun | undefined {
  return runs.get(sceneAfterStep(shown));
}

/**
 * Where an edit begins that puts a marker right, in the panes as they are now. Null where each step counts, as
 * for a marker that takes its items along.
 */
export function startOfRun(
  run: MarkerRun,
  is: WallTag,
  { view }: Scene,
): Pick<MarkerRun, "before" | "start"> | null {
  const { markerId, before, start } = run;
  const first = findWallTag(start, markerId)?.tag;
  const isWallKnown = Boolean(wallElevationById(start, is.wallElevationId));
  if (!first || !isWallKnown || first.moveItemsWithTag || is.moveItemsWithTag) return null;
  if (!isPutRight(run, { first, is })) return null;
  return { before: { ...before, view }, start: { ...start, view } };
}

/** Whether a marker still means the wall that it meant at first: else its last change is one of its own. */
function isPutRight(
  { markerId, before, start }: MarkerRun,
  { first, is }: Record<"first" | "is", WallTag>,
): boolean {
  const changes = changesOf(first, is);
  const isNew = !findWallTag(before, markerId);
  if (!isNew) return changes.length < 2 && !changes.includes("askew") && !changes.includes("turn");
  // What was drawn on a wall before is on the plan with its new marker, and stays there as under any other.
  const { wallElevationId } = first;
  const isBare = wallElevationById(start, wallElevationId)?.components.length === 0;
  if (isBare) return changes.every((change) => ["side", "place", "askew"].includes(change));
  // Where other markers show the wall, they go along with this one.
  const tags = allWallTags(start).filter((tag) => tag.wallElevationId === wallElevationId);
  return tags.length === 1 && changes.every((change) => change === "side");
}

type Change = "place" | "side" | "askew" | "turn" | "length" | "depth" | "elevation";

/** Degrees by which a line may be drawn askew that was meant for the same wall */
const mostAskew = 15;

/** In what a marker differs from its former record, but for its looks */
function changesOf(first: WallTag, is: WallTag): Change[] {
  const way = Math.hypot(is.center.x - first.center.x, is.center.y - first.center.y);
  const growth = Math.abs(is.width - first.width);
  const turn = Math.abs(normalizeAngle(tagItemBearing(is) - tagItemBearing(first)));
  const askew = Math.min(turn, 180 - turn);
  const changes: Record<Change, boolean> = {
    // Who pulls one end moves the middle by half of that.
    place: way > growth / 2 + 0.01,
    side: turn > 90,
    askew: askew > 0.01 && askew <= mostAskew,
    turn: askew > mostAskew,
    length: growth > 0,
    depth: is.depth !== first.depth,
    elevation: is.wallElevationId !== first.wallElevationId,
  };
  return (Object.keys(changes) as Change[]).filter((change) => changes[change]);
}

/** A marker after an edit that is only tried */
export function markerAfter(
  scene: Scene,
  markerId: Id,
  edit: (scene: Scene) => unknown,
): WallTag | undefined {
  const tried = cloneSceneKeys(scene, [...physicalCloneKeys, "sheet"]);
  edit(tried);
  return findWallTag(tried, markerId)?.tag;
}

export function isSameMarker(was: WallTag, is: WallTag): boolean {
  return isSameTree(ownFields(was), ownFields(is));
}

/** Gives the marker the place, the looks and the elevation of another record of it, with the pages in front now. */
export function putMarker(scene: Scene, marker: WallTag, shown: Scene): void {
  openPagesOf(shown, scene);
  assignWallTagElevation(scene, marker.id, marker.wallElevationId);
  const { wallElevationId, ...fields } = ownFields(marker);
  updateWallTag(scene, marker.id, fields);
}

/** All but what follows by itself */
function ownFields(marker: WallTag) {
  const { id, planDocumentId, pinnedVersionId, componentLinks, wayToGo, ...fields } = marker;
  return fields;
}
