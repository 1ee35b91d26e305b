import type { AnchorName, Id, Scene, SceneConnection } from "../../../foundations/model/scene";
import { carryFreeEnds } from "../components/freeEnds";
import { planVersions } from "../plans/planDocuments";
import { addVec3, isSamePlace, subtractVec3 } from "../solver/boxGeometry";
import { resolvePlacements } from "../solver/placements";
import { carryPlaces } from "../walls/carriedPlaces";
import { elevationVersions } from "../walls/wallElevations";
import {
  carriesItems,
  elevationToPlan,
  isSameView,
  planToElevation,
} from "../walls/wallTagGeometry";
import { isLinkedByTag } from "../walls/wallTags";
import { isMirrored, isMovedAmongRooms } from "./markerMoves";
import { type DrawingEdit, roomEdits, wayOfAll } from "./roomEdits";
import { type Drawing, drawingsOf, isOnPlan, RoomRecords, type Tie } from "./roomRecords";

/** Conduits that end in the air go with their boxes, in every drawing. */
export function carryEnds(
  scene: Scene,
  before: Scene,
  movedWalls: MovedWalls,
  /** How all was when the drag under way began */
  pressed: Scene = before,
): void {
  const [room, former] = [new RoomRecords(scene), new RoomRecords(before)];
  for (const edit of roomEdits(scene, before)) {
    const { drawing } = edit;
    const { components, connections } = drawing;
    const isPlan = isOnPlan(edit);
    // What steps over one wall in a corner stands elsewhere before the other one, too.
    const isWallMoved = (!isPlan && movedWalls.size > 0) || wayOfAll(edit, scene) !== null;
    const drawn = { components, connections: endsOnNewWall(edit, former) };
    for (const tie of room.ties) {
      if (tie.plan !== drawing) continue;
      const was = room.formerTie(tie, former);
      const goAlong =
        was && (carriesItems(tie.tag, was.tag) || isMovedAmongRooms(room, tie, former));
      if (goAlong) drawn.connections = endsWithMarker(drawn.connections, edit.before, { tie, was });
    }
    const isTurnedOver = movedWalls.get(drawing.id)?.isTurnedOver;
    if (isTurnedOver) drawn.connections = turnedOver(drawn.connections, edit.before);
    const atPress = drawingsOf(pressed).find(({ id }) => id === drawing.id);
    carryFreeEnds(edit.before, drawn, { isPlan, atPress, isWallMoved, isTurnedOver });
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
    const source = hasCome(conduit)
      ? drawingsOf(former.scene).find(({ connections }) => connections.some(isSame))
      : undefined;
    const toPoint = source?.connections.find(isSame)?.toPoint;
    const item = source && former.find(source, from.component);
    const box = boxes.get(from.component);
    if (!toPoint || !item || !box) return conduit;
    const { x, y } = subtractVec3(box.center, former.centerOf({ drawing: source, item }));
    const carried = { ...conduit, toPoint };
    carryPlaces({ connections: [carried] }, (point) => addVec3(point, { x, y, z: 0 }));
    return carried;
  });
}

type MovedWalls = ReadonlyMap<Id, { isTurnedOver: boolean }>;

/** The elevations with a new marker, or one that was moved: what stands on their plans stands elsewhere there. */
export function wallsWithMovedMarkers(scene: Scene, before: Scene): MovedWalls {
  const [room, former] = [new RoomRecords(scene), new RoomRecords(before)];
  const walls = room.ties.flatMap((tie) => {
    const was = room.formerTie(tie, former);
    if (was && isSameView(tie.tag, was.tag)) return [];
    return [[tie.wall.id, { isTurnedOver: isMirrored(room, tie, former) }] as const];
  });
  return new Map(walls);
}

const otherSides: Partial<Record<AnchorName, AnchorName>> = { left: "right", right: "left" };

/** What left a box on its right leaves it on the left now. */
function turnedOver(connections: SceneConnection[], before: Drawing): SceneConnection[] {
  const former = new Map(before.connections.map((conduit) => [conduit.id, conduit]));
  return connections.map((conduit) => {
    const was = former.get(conduit.id);
    const turn = (end: "from" | "to") => {
      const side = conduit[end] && otherSides[conduit[end].anchor];
      return side && was?.[end]?.anchor === conduit[end]?.anchor
        ? { [end]: { ...conduit[end], anchor: side } }
        : {};
    };
    return { ...conduit, ...turn("from"), ...turn("to") };
  });
}

/** What a marker carries along on its plan takes the ends of its conduits with it, also round a turn. */
function endsWithMarker(
  connections: SceneConnection[],
  before: Drawing,
  { tie: { tag }, was }: { tie: Tie; was: Tie },
): SceneConnection[] {
  if (isSameView(tag, was.tag)) return connections;
  const ends = new Map(before.connections.map(({ id, toPoint }) => [id, toPoint]));
  return connections.map((conduit) => {
    const { id, from, toPoint } = conduit;
    const former = ends.get(id);
    const isOwn = toPoint && former && isSamePlace(toPoint, former);
    if (!isOwn || !isLinkedByTag(tag, from.component)) return conduit;
    const carried = { ...conduit };
    carryPlaces({ connections: [carried] }, (point) => ({
      ...point,
      ...elevationToPlan(tag, planToElevation(was.tag, point)),
    }));
    return carried;
  });
}

function storeConnections(scene: Scene, drawing: Drawing, connections: SceneConnection[]): void {
  drawing.connections = connections;
  if ("wallTags" in drawing) planVersions.store(drawing);
  else elevationVersions.store(drawing);
  if (drawing.id === scene.activeWallElevationId) scene.connections = connections;
}
