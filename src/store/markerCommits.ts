import { type Copies, copyRecords } from "../foundations/model/editing/recordCopies";
import type { Id, Scene } from "../foundations/model/scene";
import { findWallTag } from "../physical/model/wallTags/wallTags";
import {
  changeSceneLive,
  commitEdit,
  editedScene,
  finishEdit,
  type GetState,
  type SceneEdit,
  type SetState,
  settleDraggedItems,
  settlePendingChange,
} from "./commit";
import { type EditScope, olderDrawingInFront, sceneInWork } from "./model/editScope";
import {
  isSameMarker,
  keepMarkerRun,
  type MarkerRun,
  markerAfter,
  markerRunAt,
  putMarker,
  startOfRun,
} from "./services/markerRun";

/**
 * The ways in which slices change the marker of a wall. A change that puts right the last one of the same
 * marker is worked out together with that (`markerRun.ts`).
 *
 *   commitNewMarker    one undo step
 *   commitMarker       the same, for a change of one that is there
 *   changeMarkerLive   one move of a drag, which as a whole is one undo step
 */

/** Gives what the edit has made. */
export function commitNewMarker<Made extends { tagId: Id }>(
  set: SetState,
  get: GetState,
  edit: SceneEdit<Made>,
): Made {
  settlePendingChange(set, get);
  const before = sceneInWork(get("shown").scene);
  const copies: Copies = new Map();
  const start = copyRecords(before, copies);
  const made = edit(start);
  finishEdit(start, before, copies);
  commitEdit(set, get, { scene: before, before, start }, () => made);
  keepMarkerRun({ markerId: made.tagId, before, start }, get("shown").scene);
  return made;
}

export function commitMarker(
  set: SetState,
  get: GetState,
  { scope, markerId }: { scope: EditScope; markerId: Id },
  edit: (scene: Scene) => void,
): void {
  settlePendingChange(set, get);
  const { scene: shown } = get("shown");
  const scene = sceneInWork(shown, scope);
  const was = findWallTag(scene, markerId)?.tag;
  const is = markerAfter(scene, markerId, edit);
  if (!was || !is || isSameMarker(was, is)) return;
  const run = runOf(markerId, scene, shown);
  const start = run.before !== scene && startOfRun(run, is, shown);
  if (start) commitEdit(set, get, { scene, ...start }, (next) => putMarker(next, is, shown));
  else commitEdit(set, get, { scene, before: scene, start: scene }, edit);
  // Where it takes its items along, each step counts.
  if (!is.moveItemsWithTag) keepMarkerRun(run, get("shown").scene);
}

/** The run that an edit of a marker belongs to. An older version is edited alone. */
function runOf(markerId: Id, scene: Scene, shown: Scene): MarkerRun {
  const run = olderDrawingInFront(scene) ? undefined : markerRunAt(shown);
  return run?.markerId === markerId ? run : { markerId, before: scene, start: scene };
}

/** `next` is as for `changeSceneLive`, with nothing changed but the marker. */
export function changeMarkerLive(set: SetState, get: GetState, markerId: Id, next: Scene): void {
  changeSceneLive(set, get, next, (before) => settleDraggedMarker(set, get, { before, markerId }));
}

function settleDraggedMarker(
  set: SetState,
  get: GetState,
  { before, markerId }: { before: Scene; markerId: Id },
): void {
  const { scene: shown, past } = get("shown");
  const [scene, former] = [editedScene(shown, "front"), sceneInWork(before, "front")];
  const is = findWallTag(scene, markerId)?.tag;
  const run = runOf(markerId, former, before);
  // The first drag has done all that already.
  const start = is && run.before !== former && startOfRun(run, is, shown);
  if (start) {
    commitEdit(set, get, { scene, ...start }, (next) => putMarker(next, is, shown));
    // It belongs to the step of the drag.
    set({ past });
  } else settleDraggedItems(set, get, before);
  keepMarkerRun(run, get("shown").scene);
}
