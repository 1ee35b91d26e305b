import { copyRecords, isSameTree } from "../../../foundations/model/editing/recordCopies";
import type {
  AnnotationModulePiece,
  Id,
  SceneComponent,
  UvPoint,
  Vec3,
} from "../../../foundations/model/scene";
import { addVec3, quarterTurn } from "../solver/boxGeometry";
import { type Entry, isOnPlan, type RoomRecords } from "../walls/roomRecords";
import { rotateVector } from "../wallTags/wallTagGeometry";
import { centredModule, sizeWithDrawing } from "./drawingModules";
import { leaveAttached } from "./moveComponents";

/** What has become of a drawing while it was open */
interface Redrawing extends Required<Pick<SceneComponent, "moduleView" | "modulePieces">> {
  /** The part of the user's library that holds it now */
  partId: Id;
  /** How far the middle of the drawing has moved */
  shift: UvPoint;
}

/** A component gets a new drawing. It keeps its own depth, and lines that weren't edited stay. */
export function redrawComponent(room: RoomRecords, entry: Entry, redrawing: Redrawing): void {
  const { item } = entry;
  const { partId, moduleView, modulePieces, shift } = redrawing;
  const center = room.centerOf(entry);
  const drawn = centredModule(modulePieces);
  Object.assign(item, {
    ...{ partId, moduleId: partId, moduleView },
    modulePieces: copyRecords(modulePieces),
  });
  if (drawn) item.size = sizeWithDrawing(item, drawn.bounds);
  const way = inRoom(entry, shift);
  room.moveTo(entry, addVec3(center, way));
  leaveAttached(entry.drawing.components, item, way);
}

/** A way across the drawing of a component, as that stands in the room */
function inRoom({ drawing, item }: Entry, { u, v }: UvPoint): Vec3 {
  const along = item.moduleView === "elevation" ? { x: u, y: 0, z: v } : { x: 0, y: u, z: v };
  if (!isOnPlan({ drawing })) return quarterTurn(along, item.sideways);
  // Who looks at the front has on his right what is on its left.
  return { ...rotateVector({ x: -along.x, y: along.y }, item.rotationDeg ?? 0), z: v };
}

/** Both lie round their middle. */
export function isSameDrawing(
  a: readonly AnnotationModulePiece[],
  b: readonly AnnotationModulePiece[],
): boolean {
  return isSameTree(a.map(asDrawn), b.map(asDrawn));
}

/** Thousandths of an inch: what was centred in different ways differs by less. */
function asDrawn({ id: _, u, v, ...piece }: AnnotationModulePiece) {
  return { ...piece, u: Math.round(u * 1000), v: Math.round(v * 1000) };
}
