import { type DxfEntity, dxfGroupNumber } from "../../../foundations/model/files/dxfPairs";
import { type Matrix2x3, multiplyMatrix2x3 } from "../../../foundations/model/geometry/matrices";
import type { DxfPoint } from "./dxfTables";

/** Points of drawn entities, in the coordinates in which the entity stands. */

const FULL_TURN = 2 * Math.PI;
/** Fine enough for the outline of a sheet, and a circle stays a short list. */
const ARC_STEP = FULL_TURN / 72;
const FEWEST_ARC_STEPS = 4;

/** The y of a point stands ten codes behind its x. */
export function dxfPointAt(entity: DxfEntity, xCode: number): DxfPoint {
  return [dxfGroupNumber(entity, xCode), dxfGroupNumber(entity, xCode + 10)];
}

/** How the contents of a block come to stand where the block is inserted. */
export function insertMatrix(insert: DxfEntity, [baseX, baseY]: DxfPoint): Matrix2x3 {
  const scaleX = dxfGroupNumber(insert, 41, 1);
  const scaleY = dxfGroupNumber(insert, 42, 1);
  const angle = radians(dxfGroupNumber(insert, 50));
  const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
  const place: Matrix2x3 = [
    ...([cos * scaleX, sin * scaleX, -sin * scaleY, cos * scaleY] as const),
    ...dxfPointAt(insert, 10),
  ];
  return multiplyMatrix2x3(place, [1, 0, 0, 1, -baseX, -baseY]);
}

// ── Lines ────────────────────────────────────────────────────────────────────

/** All vertices stand in the entity itself; a bulge belongs to the side behind its vertex. */
export function lightPolylinePoints(polyline: DxfEntity): DxfPoint[] {
  const vertices: { point: DxfPoint; bulge: number }[] = [];
  for (const { code, value } of polyline.groups) {
    const last = vertices.at(-1);
    if (code === 10) vertices.push({ point: [Number.parseFloat(value) || 0, 0], bulge: 0 });
    else if (code === 20 && last) last.point[1] = Number.parseFloat(value) || 0;
    else if (code === 42 && last) last.bulge = Number.parseFloat(value) || 0;
  }
  const [first] = vertices;
  if (!first) return [];
  const ends = vertices.slice(1);
  if (isClosed(polyline)) ends.push(first);
  const points: DxfPoint[] = [first.point];
  for (const [i, end] of ends.entries()) {
    const start = vertices[i] ?? first;
    points.push(...bulgeSegmentPoints(start.point, end.point, start.bulge));
  }
  return points;
}

export function heavyPolylinePoints(polyline: DxfEntity): DxfPoint[] {
  const points = polyline.children.map((vertex) => dxfPointAt(vertex, 10));
  const [first] = points;
  return first && points.length > 2 && isClosed(polyline) ? [...points, first] : points;
}

function isClosed(polyline: DxfEntity): boolean {
  return (dxfGroupNumber(polyline, 70) & 1) === 1;
}

// ── Arcs ─────────────────────────────────────────────────────────────────────

export function dxfArcPoints(arc: DxfEntity): DxfPoint[] {
  return arcPoints(arc, radians(dxfGroupNumber(arc, 50)), radians(dxfGroupNumber(arc, 51)));
}

export function dxfCirclePoints(circle: DxfEntity): DxfPoint[] {
  return arcPoints(circle, 0, FULL_TURN);
}

/** Counter-clockwise from one angle to the other, both ends included */
function arcPoints(entity: DxfEntity, start: number, end: number): DxfPoint[] {
  const [x, y] = dxfPointAt(entity, 10);
  const radius = dxfGroupNumber(entity, 40);
  const turn = end - start;
  const sweep = turn > 0 ? Math.min(turn, FULL_TURN) : (turn % FULL_TURN) + FULL_TURN;
  const steps = arcSteps(sweep);
  return Array.from({ length: steps + 1 }, (_, i) => {
    const angle = start + (sweep * i) / steps;
    return [x + radius * Math.cos(angle), y + radius * Math.sin(angle)];
  });
}

/**
 * The side of a polyline behind its start. A bulge is the tangent of a quarter of the arc's angle,
 * positive for an arc that runs counter-clockwise.
 *
 * Points are found by the chords from the start, which turn towards the end as they grow: the
 * centre of a nearly straight arc lies too far away to count with.
 */
function bulgeSegmentPoints(start: DxfPoint, end: DxfPoint, bulge: number): DxfPoint[] {
  if (bulge === 0) return [end];
  const sweep = 4 * Math.atan(bulge);
  const [dx, dy] = [end[0] - start[0], end[1] - start[1]];
  const steps = arcSteps(Math.abs(sweep));
  const between = Array.from({ length: steps - 1 }, (_, i): DxfPoint => {
    const part = (sweep * (i + 1)) / steps;
    const length = Math.sin(part / 2) / Math.sin(sweep / 2);
    const [cos, sin] = [Math.cos((part - sweep) / 2), Math.sin((part - sweep) / 2)];
    return [start[0] + length * (dx * cos - dy * sin), start[1] + length * (dx * sin + dy * cos)];
  });
  return [...between, end];
}

function arcSteps(sweep: number): number {
  return Math.max(FEWEST_ARC_STEPS, Math.ceil(sweep / ARC_STEP - 1e-9));
}

function radians(degrees: number): number {
  return (degrees * Math.PI) / 180;
}

// ── Artwork ──────────────────────────────────────────────────────────────────

/** The corners of the outlines between the mark of the boundary and that of the seed points. */
export function hatchBoundaryPoints(hatch: DxfEntity): DxfPoint[] {
  const points: DxfPoint[] = [];
  let isBoundary = false;
  let x = Number.NaN;
  for (const { code, value } of hatch.groups) {
    if (code === 91) isBoundary = true;
    else if (code === 98) isBoundary = false;
    if (!isBoundary) continue;
    if (code === 10 || code === 11) x = Number.parseFloat(value);
    if (code !== 20 && code !== 21) continue;
    const y = Number.parseFloat(value);
    if (Number.isFinite(x) && Number.isFinite(y)) points.push([x, y]);
    x = Number.NaN;
  }
  return points;
}

/** A picture has the size of one pixel, across and up, and their number. */
export function imageCorners(image: DxfEntity): DxfPoint[] {
  const [x, y] = dxfPointAt(image, 10);
  const [across, up] = [dxfGroupNumber(image, 13, 1), dxfGroupNumber(image, 23, 1)];
  const [ux, uy] = dxfPointAt(image, 11).map((length) => length * across) as DxfPoint;
  const [vx, vy] = dxfPointAt(image, 12).map((length) => length * up) as DxfPoint;
  return [
    [x, y],
    [x + ux, y + uy],
    [x + ux + vx, y + uy + vy],
    [x + vx, y + vy],
  ];
}
