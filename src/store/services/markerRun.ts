import { copyRecords, isSameTree } from "../../foundations/model/editing/recordCopies";
import { normalizeAngle } from "../../foundations/model/geometry/planeGeometry";
import type { Id, Scene, WallTag } from "../../foundations/model/scene";
import { unsteadyTurn } from "../../physical/model/agreement/markerChanges";
import { wallElevationById } from "../../physical/model/walls/wallElevations";
import { assignWallTagElevation, updateWallTag } from "../../physical/model/walls/wallTagEdits";
import { tagItemBearing } from "../../physical/model/walls/wallTagGeometry";
import { findWallTag } from "../../physical/model/walls/wallTags";
import { activatePage, activePageOf } from "../model/panePages";

/**
 * Who puts a marker right that he has just drawn, moved or linked means one edit. So what follows from it is worked
 * out anew, from the scene before the first try: it never matters where the marker was in between.
 *
 *   before ─── marked, put right ───► what follows ───► shown
 */
export interface MarkerRun {
  markerId: Id;
  before: Scene;
  /** The same, with the bare marker if it is a new one */
  start: Scene;
  /** What has been changed of a marker that was there; of a new one, all that says where it looks may be. */
  changed?: string;
}

const pageKinds = ["schematic", "plan", "elevation", "sheet", "plate"] as const;

/** The last edit, if it was one of a marker, and the number of the scene that it has led to */
let lastEdit: (MarkerRun & { revision: number }) | null = null;

export function keepMarkerRun(run: MarkerRun, revision: number): void {
  lastEdit = { ...run, revision };
}

/**
 * The run that goes on with a change of a marker. One that takes its items along does so with each change by
 * itself.
 */
export function continuedMarkerRun(
  { was, is }: Record<"was" | "is", WallTag>,
  revision: number,
): MarkerRun | null {
  if (lastEdit?.markerId !== is.id || lastEdit.revision !== revision) return null;
  const isKnown = Boolean(wallElevationById(lastEdit.start, is.wallElevationId));
  const isSameWall = is.width === was.width && is.wallElevationId === was.wallElevationId;
  const { changed = isSameWall && changedFields(was, is) } = lastEdit;
  const isAgain = changed === changedFields(was, is);
  const carries = was.moveItemsWithTag || is.moveItemsWithTag;
  return isKnown && isAgain && !carries ? lastEdit : null;
}

/**
 * Where an edit begins that puts a marker right, in the panes as they are now. A marker that looks another way than at
 * first shows another wall: then each step counts.
 */
export function startOfRun(
  { markerId, before, start }: MarkerRun,
  is: WallTag,
  { view }: Scene,
): Pick<MarkerRun, "before" | "start"> | null {
  const first = findWallTag(start, markerId)?.tag;
  const turn = first ? Math.abs(normalizeAngle(tagItemBearing(is) - tagItemBearing(first))) : 90;
  // From the other side of its wall, it looks the other way.
  const isTurned = turn > unsteadyTurn && turn < 180 - unsteadyTurn;
  return isTurned ? null : { before: { ...before, view }, start: { ...start, view } };
}

/** The names of all that differs, but for what follows by itself */
export function changedFields(was: WallTag, is: WallTag): string {
  const [former, fields] = [ownFields(was), ownFields(is)];
  const keys = Object.keys(fields) as (keyof typeof fields)[];
  return keys.filter((key) => !isSameTree(fields[key], former[key])).join(" ");
}

/** A marker after an edit that is only tried */
export function markerAfter(
  scene: Scene,
  markerId: Id,
  edit: (scene: Scene) => unknown,
): WallTag | undefined {
  const tried = copyRecords(scene);
  edit(tried);
  return findWallTag(tried, markerId)?.tag;
}

/** Gives the marker the place, the looks and the elevation of another record of it, with the pages in front now. */
export function putMarker(scene: Scene, marker: WallTag, shown: Scene): void {
  for (const kind of pageKinds) {
    const id = activePageOf(shown, kind);
    if (id) activatePage(scene, kind, id);
  }
  assignWallTagElevation(scene, marker.id, marker.wallElevationId);
  const { wallElevationId, ...fields } = ownFields(marker);
  updateWallTag(scene, marker.id, fields);
}

function ownFields(marker: WallTag) {
  const { id, planDocumentId, pinnedVersionId, componentLinks, ...fields } = marker;
  return fields;
}
