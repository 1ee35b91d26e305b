import {
  bulgeSegmentPoints,
  dxfArcPoints,
  dxfCirclePoints,
  dxfPointAt,
  fromOwnPlane,
} from "./dxfGeometry";
import { type DxfEntity, dxfGroupNumber, dxfHasGroup } from "./dxfPairs";
import type { DxfPoint } from "./dxfTables";

/**
 * What an entity draws as lines, seen from above, in the coordinates of the list in which it
 * stands. Undefined for a type that isn't read.
 */
export function dxfEntityLines(entity: DxfEntity): DxfPoint[][] | undefined {
  const lines = lineTypes.get(entity.type)?.(entity);
  return hasOwnPlane(entity) ? lines?.map((points) => fromOwnPlane(entity, points)) : lines;
}

const lineTypes: ReadonlyMap<string, (entity: DxfEntity) => DxfPoint[][]> = new Map([
  ["LINE", (line) => [[dxfPointAt(line, 10), dxfPointAt(line, 11)]]],
  ["LWPOLYLINE", (polyline) => [polylinePoints(polyline, listedVertices(polyline))]],
  ["POLYLINE", heavyPolylineLines],
  ["CIRCLE", (circle) => [dxfCirclePoints(circle)]],
  ["ARC", (arc) => [dxfArcPoints(arc)]],
  ["LEADER", (leader) => [listedVertices(leader).map(({ point }) => point)]],
  ["MLINE", parallelLines],
  ["SOLID", solidOutline],
  ["TRACE", solidOutline],
  ["3DFACE", faceSides],
]);

/** Nothing of these is seen on paper. */
export const unseenDxfTypes: readonly string[] = ["ATTDEF", "POINT", "VIEWPORT"];

const flatTypes = ["LWPOLYLINE", "CIRCLE", "ARC", "SOLID", "TRACE"];

/** All other lines stand in the coordinates of the drawing, whatever direction they name. */
function hasOwnPlane(entity: DxfEntity): boolean {
  if (entity.type !== "POLYLINE") return flatTypes.includes(entity.type);
  const { isSpatial, isMesh, isFaces } = polylineForm(entity);
  return !isSpatial && !isMesh && !isFaces;
}

// ── Polylines ────────────────────────────────────────────────────────────────

interface Vertex {
  point: DxfPoint;
  /** Of the side behind the vertex: see `bulgeSegmentPoints` */
  bulge: number;
}

/** The vertices of an entity that holds them itself, one after the other. */
function listedVertices({ groups }: DxfEntity): Vertex[] {
  const vertices: Vertex[] = [];
  for (const { code, value } of groups) {
    const last = vertices.at(-1);
    if (code === 10) vertices.push({ point: [Number.parseFloat(value) || 0, 0], bulge: 0 });
    else if (code === 20 && last) last.point[1] = Number.parseFloat(value) || 0;
    else if (code === 42 && last) last.bulge = Number.parseFloat(value) || 0;
  }
  return vertices;
}

function polylinePoints(polyline: DxfEntity, vertices: readonly Vertex[]): DxfPoint[] {
  const [first] = vertices;
  if (!first) return [];
  const ends = vertices.slice(1);
  // The straight way back over a single side draws nothing new; a round column is two half circles.
  const isRing = vertices.length > 2 || vertices.at(-1)?.bulge !== 0;
  if (isRing && polylineForm(polyline).isClosed) ends.push(first);
  const points: DxfPoint[] = [first.point];
  for (const [i, end] of ends.entries()) {
    const start = vertices[i] ?? first;
    points.push(...bulgeSegmentPoints(start.point, end.point, start.bulge));
  }
  return points;
}

function polylineForm(polyline: DxfEntity) {
  const flags = dxfGroupNumber(polyline, 70);
  return {
    isClosed: (flags & 1) !== 0,
    isSmoothed: (flags & 4) !== 0,
    isSpatial: (flags & 8) !== 0,
    isMesh: (flags & 16) !== 0,
    isClosedAcross: (flags & 32) !== 0,
    isFaces: (flags & 64) !== 0,
  };
}

const FRAME_VERTEX = 16;

/** The vertices are entities of their own. Meshes and bodies come in the same form. */
function heavyPolylineLines(polyline: DxfEntity): DxfPoint[][] {
  const form = polylineForm(polyline);
  if (form.isFaces) return bodySides(polyline.children);
  // Of a smoothed line or mesh, the frame that shaped it isn't drawn.
  const drawn = polyline.children.filter(
    (vertex) => !form.isSmoothed || (dxfGroupNumber(vertex, 70) & FRAME_VERTEX) === 0,
  );
  if (form.isMesh) {
    const columns = dxfGroupNumber(polyline, form.isSmoothed ? 74 : 72);
    return meshLines(drawn.map(placeOf), { columns, ...form });
  }
  const vertices = drawn.map((vertex) => ({
    point: placeOf(vertex),
    bulge: form.isSpatial ? 0 : dxfGroupNumber(vertex, 42),
  }));
  return [polylinePoints(polyline, vertices)];
}

const placeOf = (vertex: DxfEntity) => dxfPointAt(vertex, 10);

interface MeshForm {
  columns: number;
  /** Its last row joins the first. */
  isClosed: boolean;
  isClosedAcross: boolean;
}

/** The points come row by row. */
function meshLines(points: readonly DxfPoint[], mesh: MeshForm): DxfPoint[][] {
  const rows: DxfPoint[][] = [];
  const columns: DxfPoint[][] = [];
  for (const [i, point] of points.entries()) {
    const column = i % Math.max(1, mesh.columns);
    if (column === 0) rows.push([]);
    rows.at(-1)?.push(point);
    columns[column] ??= [];
    columns[column].push(point);
  }
  return [
    ...(mesh.isClosedAcross ? rows.map(ring) : rows),
    ...(mesh.isClosed ? columns.map(ring) : columns),
  ];
}

function ring(points: readonly DxfPoint[]): DxfPoint[] {
  return [...points, ...points.slice(0, 1)];
}

// ── Faces ────────────────────────────────────────────────────────────────────

/** The corners of a filled area come in the order of a Z; a triangle names its last one twice. */
function solidOutline(solid: DxfEntity): DxfPoint[][] {
  const [a, b, c, d] = faceCorners(solid);
  return [ring([a, b, d, c])];
}

function faceCorners(face: DxfEntity): [DxfPoint, DxfPoint, DxfPoint, DxfPoint] {
  const last = dxfHasGroup(face, 13) ? 13 : 12;
  return [dxfPointAt(face, 10), dxfPointAt(face, 11), dxfPointAt(face, 12), dxfPointAt(face, last)];
}

function faceSides(face: DxfEntity): DxfPoint[][] {
  const hidden = dxfGroupNumber(face, 70);
  return sidesOf(faceCorners(face), (side) => (hidden & (1 << side)) === 0);
}

/** The sides between corners, of which a body shows only some */
function sidesOf(corners: readonly DxfPoint[], isShown: (side: number) => boolean): DxfPoint[][] {
  return corners.flatMap((from, side) => {
    const to = corners[(side + 1) % corners.length] ?? from;
    const isLine = from[0] !== to[0] || from[1] !== to[1];
    return isLine && isShown(side) ? [[from, to]] : [];
  });
}

const BODY_POINT = 64;

/** First the points of a body, then its faces, which count them from 1; -3 hides the side behind 3. */
function bodySides(vertices: readonly DxfEntity[]): DxfPoint[][] {
  const isPoint = (vertex: DxfEntity) => (dxfGroupNumber(vertex, 70) & BODY_POINT) !== 0;
  const points = vertices.filter(isPoint).map(placeOf);
  return vertices.flatMap((face) => {
    if (isPoint(face)) return [];
    const numbers = [71, 72, 73, 74].map((code) => dxfGroupNumber(face, code));
    const used = numbers.filter((number) => points[Math.abs(number) - 1]);
    const corners = used.map((number) => points[Math.abs(number) - 1] as DxfPoint);
    return sidesOf(corners, (side) => (used[side] ?? 0) > 0);
  });
}

// ── Parallel lines ───────────────────────────────────────────────────────────

const CLOSED_PARALLELS = 2;

/**
 * Walls are often drawn as parallel lines. At each vertex the file tells the direction in which the
 * lines lie beside each other there (code 12 is that of the wall, 13 this one), then for each line,
 * behind a code 74, how far out it lies.
 */
function parallelLines(parallels: DxfEntity): DxfPoint[][] {
  const lines: DxfPoint[][] = [];
  let [x, y, outX, outY, line] = [0, 0, 0, 0, 0];
  let isDistance = false;
  for (const { code, value } of parallels.groups) {
    const number = Number.parseFloat(value) || 0;
    if (code === 11) [x, line] = [number, 0];
    else if (code === 21) y = number;
    else if (code === 13) outX = number;
    else if (code === 23) outY = number;
    else if (code === 74) isDistance = true;
    else if (code === 41 && isDistance) {
      // What follows up to the next 74 tells where the line is broken.
      isDistance = false;
      lines[line] ??= [];
      lines[line]?.push([x + number * outX, y + number * outY]);
      line += 1;
    }
  }
  const isClosed = (dxfGroupNumber(parallels, 71) & CLOSED_PARALLELS) !== 0;
  return isClosed ? lines.map(ring) : lines;
}
