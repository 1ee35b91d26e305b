import { copyRecords } from "../../../foundations/model/editing/recordCopies";
import type { Id, Scene, SceneComponent } from "../../../foundations/model/scene";
import { takeOutComponents } from "../components/takeOutComponents";
import { isCopyOf, isElevationCopy, isPlanCopy } from "../walls/twinCopies";
import { takeTagOffPlan } from "../walls/wallTagEdits";
import type { DrawingEdit } from "./roomEdits";
import { drawingsOf, type Entry, isOnPlan, RoomRecords } from "./roomRecords";

/**
 * What was deleted from one drawing goes from all others. An item that another drawing has got
 * instead was only moved, and what went with its wall tag was not tied to anything any more. Gives
 * what the drawings lack now, although the thing is still there.
 */
export function deleteEverywhere(
  scene: Scene,
  before: Scene,
  edits: readonly DrawingEdit[],
): SceneComponent[] {
  const lost = edits.flatMap((edit) =>
    edit.lost.map((item) => ({ drawing: edit.before, item, isLeftOut: isLeftOut(edit, item) })),
  );
  if (lost.length === 0) return [];

  const moved = new Set(edits.flatMap(({ added }) => added.map(({ id }) => id)));
  const ties = new RoomRecords(scene).ties.map(({ tag }) => `${tag.id} ${tag.wallElevationId}`);
  const former = new RoomRecords(before, (tag) =>
    ties.includes(`${tag.id} ${tag.wallElevationId}`),
  );
  const deleted = new Map<Id, Set<Id>>();
  const orphans: Entry[] = [];
  for (const { isLeftOut, ...entry } of lost) {
    const records = former.equipment(entry);
    if (isLeftOut || records.some(({ item }) => moved.has(item.id))) {
      orphans.push(...records.filter(({ item }) => item !== entry.item));
      continue;
    }
    for (const record of records) {
      const { drawing, item } = record;
      // Who deletes a rack on a plan, which shows it closed, means all that is in it.
      const inside = former.hangingOn(record).filter(({ rackMount }) => rackMount);
      const ids = [item, ...(drawing === entry.drawing ? [] : inside)].map(({ id }) => id);
      deleted.set(drawing.id, new Set([...(deleted.get(drawing.id) ?? []), ...ids]));
    }
  }
  for (const drawing of drawingsOf(scene)) {
    const ids = deleted.get(drawing.id);
    if (drawing.components.some(({ id }) => ids?.has(id)))
      takeOutComponents(drawing, ids ?? new Set());
  }
  dropLostLinks(scene);
  return drawingsOf(scene).flatMap(({ id, components }) => {
    const ids = new Set(orphans.flatMap(({ drawing, item }) => (drawing.id === id ? item.id : [])));
    return components.filter((item) => ids.has(item.id));
  });
}

/**
 * Work goes on from an older version, or the last one was deleted: what hangs on another wall by now,
 * or stands on another plan, stays there. What plans have put onto this wall since comes along: all
 * that ties these plans to each other is its record here.
 */
export function fitOlderVersions(scene: Scene, before: Scene, edits: readonly DrawingEdit[]): void {
  const known = new RoomRecords(before);
  for (const { drawing, before: former, added, lost } of edits) {
    if (drawing.currentVersionId === former.currentVersionId) continue;
    const isFromPlan = (item: SceneComponent) =>
      isElevationCopy(item.id) && known.twinsOf({ drawing: former, item }).length > 0;
    for (const item of lost.filter(isFromPlan)) {
      const pos = { ...known.centerOf({ drawing: former, item }) };
      drawing.components.push({ ...copyRecords(item), placement: { type: "absolute", pos } });
    }
    const others = drawingsOf(scene).filter(
      (other) => other !== drawing && isOnPlan({ drawing: other }) === isOnPlan({ drawing }),
    );
    // What was cut out of a plan and pasted onto a wall is there under the id of its copy.
    const elsewhere = others.flatMap(({ components }) => components.map(({ id }) => id));
    const moved = added.filter(
      ({ id }) => !isCopy(id) && elsewhere.some((other) => other === id || isCopyOf(other, id)),
    );
    if (moved.length > 0) takeOutComponents(drawing, new Set(moved.map(({ id }) => id)));
  }
}

/**
 * Work goes on from an older version of a plan, or the last one was deleted: markers that were cut out and stand on
 * another plan by now stay there.
 */
export function leaveMovedTags({ planDocuments = [] }: Scene, before: Scene): void {
  const versions = new Map(before.planDocuments?.map((plan) => [plan.id, plan.currentVersionId]));
  for (const plan of planDocuments) {
    if (versions.get(plan.id) === plan.currentVersionId) continue;
    const others = planDocuments.filter((other) => other !== plan);
    const elsewhere = new Set(others.flatMap(({ wallTags }) => wallTags.map(({ id }) => id)));
    const moved = plan.wallTags.filter(({ id }) => elsewhere.has(id));
    for (const tag of moved) takeTagOffPlan(plan, tag);
  }
}

/** A cut item may come back under its id: it is none of those that its marker knew. */
function dropLostLinks(scene: Scene): void {
  const room = new RoomRecords(scene);
  for (const { tag, plan } of room.ties) {
    tag.componentLinks = tag.componentLinks?.filter(({ planComponentId }) =>
      room.find(plan, planComponentId),
    );
  }
}

/** Another version of the drawing is in work now, and has no copy of what others still show. */
function isLeftOut({ drawing, before }: DrawingEdit, { id }: SceneComponent): boolean {
  const isOtherVersion = drawing.currentVersionId !== before.currentVersionId;
  return isOtherVersion && isCopy(id);
}

/** Copies that wall tags have made may stand in several drawings, under one id. */
const isCopy = (id: Id) => isPlanCopy(id) || isElevationCopy(id);
