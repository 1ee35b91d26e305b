import {
  type AlignMove,
  type AlignRequest,
  alignSelection,
} from "../../foundations/model/geometry/alignment";
import type { Id, Wallplate } from "../../foundations/model/scene";
import { clampPlateConnection, connectorMargin, keepWithin } from "./connectionPlacement";
import { platePixelsPerInch, plateSize } from "./plateTypes";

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
    if (!move) continue;
    annotation.x += move.dx * platePixelsPerInch;
    annotation.y += move.dy * platePixelsPerInch;
    moved = true;
  }
  return moved;
}

/** Inserts are aligned by their middle, markup by its box. */
export function plateAlignMoves(
  plate: Wallplate,
  ids: readonly Id[],
  request: Omit<AlignRequest, "yDirection">,
): AlignMove[] {
  const inserts = plate.connections.map(({ id, x, y, groupId }) => ({
    id,
    x,
    y,
    w: 0,
    h: 0,
    groupId,
  }));
  const markup = plate.annotations.map(({ id, x, y, w, h, groupId }) => ({
    id,
    x: x / platePixelsPerInch,
    y: y / platePixelsPerInch,
    w: w / platePixelsPerInch,
    h: h / platePixelsPerInch,
    groupId,
  }));
  return alignSelection([...inserts, ...markup], ids, { ...request, yDirection: "down" });
}

/** What stood beyond the edges of the new plate moves inwards. */
export function changePlateType(plate: Wallplate, plateType: string): void {
  plate.plateType = plateType;
  const { w, h } = plateSize(plateType);
  for (const connection of plate.connections) {
    connection.x = keepWithin(connection.x, connectorMargin, w);
    connection.y = keepWithin(connection.y, connectorMargin, h);
  }
  for (const annotation of plate.annotations) {
    annotation.x = keepCornerWithin(annotation.x, w);
    annotation.y = keepCornerWithin(annotation.y, h);
  }
}

/** A bit of every markup item stays on the plate, where it can be taken hold of. */
const MARKUP_GRIP = 4;

function keepCornerWithin(corner: number, plateInches: number): number {
  const last = Math.max(0, plateInches * platePixelsPerInch - MARKUP_GRIP);
  return Math.min(Math.max(0, corner), last);
}
