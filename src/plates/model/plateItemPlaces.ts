import {
  type AlignMove,
  type AlignRequest,
  alignSelection,
} from "../../foundations/model/geometry/alignment";
import { alignedLeader } from "../../foundations/model/markup/drawnPaths";
import { plateMarkup } from "../../foundations/model/markup/markupSurfaces";
import type { Id, Wallplate, WallplateConnection } from "../../foundations/model/scene";
import { clampPlateConnection, plateConnectionHitBox } from "./connectionPlacement";
import { bringOntoPlate } from "./freePlaces";
import { plateInches, platePixelsPerInch, plateSize } from "./plateTypes";

interface Travel {
  dx: number;
  dy: number;
}

/**
 * Moves inserts and markup; the travel is in inches for both. Inserts stop at the edges of the
 * plate, markup may lie beyond. False when everything stays where it was.
 */
export function movePlateItemsBy(plate: Wallplate, moves: readonly AlignMove[]): boolean {
  const moveOf = new Map(moves.map((move) => [move.id, move]));
  let moved = false;
  for (const connection of plate.connections) {
    const move = moveOf.get(connection.id);
    if (!move) continue;
    const { x, y } = connection;
    const target = { ...connection, x: x + move.dx, y: y + move.dy };
    Object.assign(connection, clampPlateConnection(plate, target));
    moved ||= connection.x !== x || connection.y !== y;
  }
  for (const annotation of plate.annotations) {
    const move = moveOf.get(annotation.id);
    if (!move || (move.dx === 0 && move.dy === 0)) continue;
    annotation.x += move.dx * platePixelsPerInch;
    annotation.y += move.dy * platePixelsPerInch;
    moved = true;
  }
  return moved;
}

/** How far items go that are moved as one: the first insert at an edge stops them all. */
export function travelOnPlate(plate: Wallplate, ids: readonly Id[], { dx, dy }: Travel): Travel {
  const targets = plate.connections
    .filter(({ id }) => ids.includes(id))
    .map((insert) => ({ ...insert, x: insert.x + dx, y: insert.y + dy }));
  const back = wayOntoPlate(plate, targets);
  return { dx: dx + back.dx, dy: dy + back.dy };
}

/** The shortest way that brings all of them onto the plate; the left and upper ones come first. */
function wayOntoPlate(
  plate: Wallplate,
  inserts: readonly Omit<WallplateConnection, "id">[],
): Travel {
  const ways = inserts.map((insert) => {
    const { x, y } = clampPlateConnection(plate, insert);
    return { dx: x - insert.x, dy: y - insert.y };
  });
  const shared = (lengths: readonly number[]) => Math.max(0, ...lengths) || Math.min(0, ...lengths);
  return { dx: shared(ways.map(({ dx }) => dx)), dy: shared(ways.map(({ dy }) => dy)) };
}

/** False when everything stands right already. */
export function alignPlateItems(
  plate: Wallplate,
  ids: readonly Id[],
  request: Omit<AlignRequest, "yDirection">,
): boolean {
  const moves = plateAlignMoves(plate, ids, request);
  for (const { id, inGroup, ...way } of moves) {
    const mark = plate.annotations.find((item) => item.id === id);
    const [dx, dy] = [way.dx * platePixelsPerInch, way.dy * platePixelsPerInch];
    if (mark) Object.assign(mark, alignedLeader(mark, { dx, dy, inGroup }, plateMarkup.onPlan));
  }
  return movePlateItemsBy(plate, moves);
}

/** Inserts are aligned by their middle, and packed side by side; markup counts by its box. */
function plateAlignMoves(
  plate: Wallplate,
  ids: readonly Id[],
  request: Omit<AlignRequest, "yDirection">,
): AlignMove[] {
  const isPacked = request.command.startsWith("pack");
  const inserts = plate.connections.map((insert) => {
    const { id, x, y, groupId } = insert;
    const box = isPacked ? plateInches(plateConnectionHitBox(plate, insert)) : { x, y, w: 0, h: 0 };
    return { id, ...box, groupId };
  });
  const markup = plate.annotations.map(({ id, groupId, ...box }) => {
    return { id, ...plateInches(box), groupId };
  });
  const moves = alignSelection([...inserts, ...markup], ids, { ...request, yDirection: "down" });
  return isPacked ? withRoomAtEdge(plate, ids, moves) : moves;
}

/** A row that is packed against an edge pushes its first item back: none may cover another. */
function withRoomAtEdge(
  plate: Wallplate,
  ids: readonly Id[],
  moves: readonly AlignMove[],
): AlignMove[] {
  if (moves.length === 0) return [];
  const moveOf = new Map(moves.map((move) => [move.id, move]));
  const all = ids.map((id) => moveOf.get(id) ?? { id, dx: 0, dy: 0 });
  const targets = plate.connections.flatMap((insert) => {
    const move = all.find(({ id }) => id === insert.id);
    return move ? [{ ...insert, x: insert.x + move.dx, y: insert.y + move.dy }] : [];
  });
  const back = wayOntoPlate(plate, targets);
  return all.map(({ id, dx, dy }) => ({ id, dx: dx + back.dx, dy: dy + back.dy }));
}

/**
 * Moves what a smaller plate has no room for, and nothing on a larger one. Gives the inserts that find no
 * free place.
 */
export function changePlateType(plate: Wallplate, plateType: string): WallplateConnection[] {
  const former = plateSize(plate.plateType);
  const size = plateSize(plateType);
  plate.plateType = plateType;
  for (const mark of plate.annotations) {
    mark.x = markAlongSide({ start: mark.x, length: mark.w }, former.w, size.w);
    mark.y = markAlongSide({ start: mark.y, length: mark.h }, former.h, size.h);
  }
  return bringOntoPlate(plate, plate.connections);
}

/** What is drawn on a plate stays inside its edges. What lies beside it keeps its distance. */
function markAlongSide(
  { start, length }: { start: number; length: number },
  formerInches: number,
  inches: number,
): number {
  const [formerEnd, end] = [formerInches * platePixelsPerInch, inches * platePixelsPerInch];
  if (start >= formerEnd) return start - formerEnd + end;
  return end < formerEnd ? Math.min(start, Math.max(0, end - length)) : start;
}
