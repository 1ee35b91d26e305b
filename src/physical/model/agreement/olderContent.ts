import type { Scene } from "../../../foundations/model/scene";
import { takeOutComponents } from "../components/takeOutComponents";
import { type Drawing, drawingsOf, isOnPlan } from "../walls/roomRecords";
import { isCopyOf, isTagCopy } from "../walls/twinCopies";
import { takeTagOffPlan } from "../wallTags/wallTagEdits";

/**
 * Work goes on from an older version of a drawing, or the last one was deleted: what has moved to another
 * plan or wall since stays there. Changes the scene.
 */
export function leaveWhatHasMoved(scene: Scene, before: Scene): void {
  const former = new Map(drawingsOf(before).map((drawing) => [drawing.id, drawing]));
  const drawings = drawingsOf(scene);
  for (const drawing of drawings) {
    const was = former.get(drawing.id);
    if (!was || was.currentVersionId === drawing.currentVersionId) continue;
    const others = drawings.filter(
      (other) => other !== drawing && isOnPlan({ drawing: other }) === isOnPlan({ drawing }),
    );
    leaveItems(drawing, others);
    leaveTags(drawing, others);
  }
}

function leaveItems(drawing: Drawing, others: readonly Drawing[]): void {
  // What was cut out of a plan and pasted onto a wall is there under the id of its copy.
  const elsewhere = others.flatMap(({ components }) => components.map(({ id }) => id));
  const moved = drawing.components.filter(
    ({ id }) => !isTagCopy(id) && elsewhere.some((other) => other === id || isCopyOf(other, id)),
  );
  takeOutComponents(drawing, new Set(moved.map(({ id }) => id)));
}

function leaveTags(drawing: Drawing, others: readonly Drawing[]): void {
  if (!("wallTags" in drawing)) return;
  const tags = others.flatMap((other) => ("wallTags" in other ? other.wallTags : []));
  const elsewhere = new Set(tags.map(({ id }) => id));
  for (const tag of drawing.wallTags.filter(({ id }) => elsewhere.has(id))) {
    takeTagOffPlan(drawing, tag);
  }
}
