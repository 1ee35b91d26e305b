import {
  type AlignMove,
  type AlignRequest,
  alignSelection,
} from "../../foundations/model/geometry/alignment";
import { alignedLeader } from "../../foundations/model/markup/drawnPaths";
import { plateMarkup } from "../../foundations/model/markup/markupSurfaces";
import type {
  Id,
  SheetAnnotation,
  Wallplate,
  WallplateConnection,
} from "../../foundations/model/scene";
import { placeOnPlate, plateConnectionHitBox } from "./connectionPlacement";
import {
  canBeMounted,
  isOnFreePlace,
  isOnPlate,
  liesOverOthers,
  nextPlatePlace,
  nextTextPlace,
  textsOn,
} from "./freePlaces";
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
    Object.assign(connection, placeOnPlate(plate, target));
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

/** Inserts that come together keep their distances, as long as the plate has room for them all. */
export function keptOnPlate<Insert extends Omit<WallplateConnection, "id">>(
  plate: Wallplate,
  inserts: readonly Insert[],
): Insert[] {
  const { dx, dy } = wayOntoPlate(plate, inserts);
  return inserts.map((insert) =>
    placeOnPlate(plate, { ...insert, x: insert.x + dx, y: insert.y + dy }),
  );
}

/** The shortest way that brings all of them onto the plate; the left and upper ones come first. */
function wayOntoPlate(
  plate: Wallplate,
  inserts: readonly Omit<WallplateConnection, "id">[],
): Travel {
  const ways = inserts.map((insert) => {
    const { x, y } = placeOnPlate(plate, insert);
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
 * What has no box behind it on the new plate, or stands on top of something, goes to a free place; all
 * else stays. Texts that were on the plate can still be read there, as long as it has room for them.
 * Gives the number of inserts that find no free place.
 */
export function changePlateType(plate: Wallplate, plateType: string): number {
  const former = plateSize(plate.plateType);
  const size = plateSize(plateType);
  const cutOff = textsOn(plate).filter(
    (text) => isOnPlate(plate.plateType, text) && !isOnPlate(plateType, text),
  );
  plate.plateType = plateType;
  const standing = plate.annotations.filter((item) => !cutOff.includes(item));
  const crowded = settleInserts(plate, standing);
  for (const annotation of standing) {
    annotation.x = cornerOnSide(annotation.x, former.w, size.w);
    annotation.y = cornerOnSide(annotation.y, former.h, size.h);
  }
  for (const text of cutOff) {
    text.x = Math.min(text.x, Math.max(0, size.w * platePixelsPerInch - text.w));
    text.y = Math.min(text.y, Math.max(0, size.h * platePixelsPerInch - text.h));
    const { x, y } = nextTextPlace({ ...plate, annotations: standing }, text);
    Object.assign(text, { x, y });
    standing.push(text);
  }
  return crowded;
}

/** Gives the number of inserts that find no free place between the others and the markup. */
function settleInserts(plate: Wallplate, annotations: SheetAnnotation[]): number {
  const isInside = (insert: WallplateConnection) => canBeMounted(plate, insert);
  const settled: WallplateConnection[] = [];
  const around = { ...plate, annotations, connections: settled };
  for (const insert of plate.connections) {
    if (isInside(insert) && !liesOverOthers(around, insert)) settled.push(insert);
  }
  let crowded = 0;
  for (const insert of plate.connections) {
    if (settled.includes(insert)) continue;
    const wasInside = isInside(insert);
    Object.assign(insert, placeOnPlate(plate, insert));
    if (!isOnFreePlace(around, insert)) {
      const { isFree, x, y } = nextPlatePlace(around, insert);
      if (!isFree) crowded++;
      if (isFree || !wasInside) Object.assign(insert, { x, y });
    }
    settled.push(insert);
  }
  return crowded;
}

const MARKUP_GRIP = 4;

/** A bit of the markup on a plate stays on it. What lies beside the plate keeps its distance. */
function cornerOnSide(corner: number, formerInches: number, inches: number): number {
  const end = inches * platePixelsPerInch;
  const beyond = corner - formerInches * platePixelsPerInch;
  return beyond >= 0 ? end + beyond : Math.min(corner, end - MARKUP_GRIP);
}
