/*
 * Carries the free end points of conduits along after an edit, drawing by drawing. Ends that came
 * from another drawing are first taken over from where they were, then each changed marker of a
 * plan may carry those that went with it, and carryFreeEnds comes last with what is left. The
 * first two steps work on copies of conduits in new lists, and a list that differs from the
 * drawing's own is stored at the end.
 */
import type { Scene, SceneConnection, Vec3, WallTag } from "../../../foundations/model/scene";
import { carryFreeEnds } from "../components/freeEnds";
import { planVersions } from "../plans/planDocuments";
import { addVec3, isNearlySamePlace, isSamePlace, subtractVec3 } from "../solver/boxGeometry";
import { resolvePlacements } from "../solver/placements";
import { carryPlaces } from "../walls/carriedPlaces";
import { type Drawing, drawingsOf, isOnPlan, type RoomRecords } from "../walls/roomRecords";
import { elevationVersions } from "../walls/wallElevations";
import { elevationToPlan, planToElevation } from "../wallTags/wallTagGeometry";
import { isLinkedByTag } from "../wallTags/wallTags";
import type { EditedRoom } from "./markerChanges";
import { type DrawingEdit, roomEdits, wayOfAll } from "./roomEdits";

/** Conduits that end in the air go with their boxes, in every drawing. */
export function carryEnds({ room, former, markers }: EditedRoom): void {
  const { scene } = room;
  for (const edit of roomEdits(scene, former.scene)) {
    const { drawing } = edit;
    const { components, connections } = drawing;
    const isPlan = isOnPlan(edit);
    // What steps over one wall in a corner stands elsewhere before the other one, too.
    const isAnyMoved = [...markers.values()].some(
      ({ now }) => now !== "stayed" && now !== "widened",
    );
    // A changed marker counts for each edited elevation, not just for the one of its wall; a plan
    // counts only if wayOfAll finds a way.
    const isWallMoved = (!isPlan && isAnyMoved) || wayOfAll(edit, scene) !== null;
    const drawn = { components, connections: endsOnNewWall(edit, former) };
    for (const [{ plan, tag }, { now, was }] of markers) {
      // A marker without a former state gives no place to carry from, and one turned over is left
      // to carryFreeEnds by the flag below.
      if (plan !== drawing || !was || now === "stayed" || now === "turnedOver") continue;
      drawn.connections = endsWithMarker(drawn.connections, edit, { tag, was: was.tag });
    }
    const isTurnedOver = [...markers].some(
      ([{ wall }, { now }]) => wall === drawing && now === "turnedOver",
    );
    carryFreeEnds(edit.before, drawn, { isWallMoved, isTurnedOver });
    if (drawn.connections !== connections) storeConnections(scene, drawing, drawn.connections);
  }
}

/** What has come from another wall ends as high as there, and as far beside its box. */
function endsOnNewWall({ drawing, before }: DrawingEdit, former: RoomRecords): SceneConnection[] {
  const known = new Set(before.connections.map(({ id }) => id));
  const hasCome = ({ id, toPoint }: SceneConnection) => toPoint && !known.has(id);
  if (!drawing.connections.some(hasCome)) return drawing.connections;
  const { boxes } = resolvePlacements(drawing);
  return drawing.connections.map((conduit) => {
    const { id, from } = conduit;
    const isSame = (other: SceneConnection) => other.id === id;
    // A conduit first drawn in this edit is in no former drawing, so it has no source and keeps
    // its end.
    const source = hasCome(conduit)
      ? drawingsOf(former.scene).find(({ connections }) => connections.some(isSame))
      : undefined;
    const toPoint = source?.connections.find(isSame)?.toPoint;
    const item = source && former.find(source, from.component);
    const box = boxes.get(from.component);
    if (!toPoint || !item || !box) return conduit;
    // The end moves by as much as the centre of its box: from (10, 4) to (30, 4) gives (20, 0), so
    // an end at (16, 9) comes to (36, 9). Depth stays, as z is 0.
    const { x, y } = subtractVec3(box.center, former.centerOf({ drawing: source, item }));
    const carried = { ...conduit, toPoint };
    carryPlaces({ connections: [carried] }, (point) => addVec3(point, { x, y, z: 0 }));
    return carried;
  });
}

/** What has gone with its marker has taken the ends of its conduits along, also round a turn. */
function endsWithMarker(
  connections: SceneConnection[],
  { drawing, before }: DrawingEdit,
  { tag, was }: Record<"tag" | "was", WallTag>,
): SceneConnection[] {
  const ends = new Map(before.connections.map(({ id, toPoint }) => [id, toPoint]));
  if (![...ends.values()].some(Boolean)) return connections;
  const [left, gone] = [before, drawing].map((one) => resolvePlacements(one).boxes);
  // Reads a point against the former marker and puts it back on the plan against the present one.
  const way = (point: Vec3) => ({ ...point, ...elevationToPlan(tag, planToElevation(was, point)) });
  return connections.map((conduit) => {
    const { id, from, toPoint } = conduit;
    const former = ends.get(id);
    // An end that is no longer where it was has been moved already, by hand or by an earlier
    // marker of the loop, and must not be carried twice.
    const isOwn = toPoint && former && isSamePlace(toPoint, former);
    if (!isOwn || !isLinkedByTag(tag, from.component)) return conduit;
    const [start, end] = [left, gone].map((boxes) => boxes?.get(from.component)?.center);
    // What stands where it stood may only be seen by now.
    if (!start || !end || !isNearlySamePlace(way(start), end)) return conduit;
    const carried = { ...conduit };
    carryPlaces({ connections: [carried] }, way);
    return carried;
  });
}

function storeConnections(scene: Scene, drawing: Drawing, connections: SceneConnection[]): void {
  drawing.connections = connections;
  if ("wallTags" in drawing) planVersions.store(drawing);
  else elevationVersions.store(drawing);
  // The scene holds the list of the active elevation itself, too, and would go on with the old
  // one.
  if (drawing.id === scene.activeWallElevationId) scene.connections = connections;
}
