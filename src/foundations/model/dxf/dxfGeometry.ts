import {
  applyMatrix2x3,
  identityMatrix,
  type Matrix2x3,
  multiplyMatrix2x3,
} from "../geometry/matrices";
import { type DxfEntity, dxfGroupNumber, dxfHasGroup } from "./dxfPairs";
import type { DxfPoint } from "./dxfTables";

/** Places, arcs and artwork of drawn entities. `dxfLines.ts` tells what each type draws. */

const FULL_TURN = 2 * Math.PI;
/** Fine enough for the outline of a sheet, and a circle stays a short list. */
const ARC_STEP = FULL_TURN / 48;
const FEWEST_ARC_STEPS = 8;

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
  const inPlane = multiplyMatrix2x3(place, [1, 0, 0, 1, -baseX, -baseY]);
  return multiplyMatrix2x3(dxfPlaneMatrix(insert), inPlane);
}

/** Directions that differ less from straight up or down have their x across the drawing. */
const NEARLY_UPRIGHT = 1 / 64;

/**
 * Flat entities are drawn on a plane of their own, and the file tells only in which direction it
 * faces. That of a mirrored entity faces down: its x runs the other way. Seen from above.
 */
export function dxfPlaneMatrix(entity: DxfEntity): Matrix2x3 {
  if (!dxfHasGroup(entity, 230)) return identityMatrix;
  const [x, y, z] = unitVector([210, 220, 230].map((code) => dxfGroupNumber(entity, code)));
  if (x === 0 && y === 0 && z >= 0) return identityMatrix;
  const isUpright = Math.abs(x) < NEARLY_UPRIGHT && Math.abs(y) < NEARLY_UPRIGHT;
  const [ax, ay, az] = unitVector(isUpright ? [z, 0, -x] : [-y, x, 0]);
  const height = dxfGroupNumber(entity, entity.type === "LWPOLYLINE" ? 38 : 30);
  return [ax, ay, y * az - z * ay, z * ax - x * az, x * height, y * height];
}

/** The points of a flat entity as the drawing counts them. */
export function fromOwnPlane(entity: DxfEntity, points: DxfPoint[]): DxfPoint[] {
  const plane = dxfPlaneMatrix(entity);
  if (plane === identityMatrix) return points;
  return points.map((point) => {
    const { x, y } = applyMatrix2x3(plane, ...point);
    return [x, y];
  });
}

function unitVector([x = 0, y = 0, z = 0]: readonly number[]): [number, number, number] {
  const length = Math.hypot(x, y, z) || 1;
  return [x / length, y / length, z / length];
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
  if (!(radius > 0)) return [];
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
export function bulgeSegmentPoints(start: DxfPoint, end: DxfPoint, bulge: number): DxfPoint[] {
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
  return fromOwnPlane(hatch, points);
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
