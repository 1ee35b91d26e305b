import { oncePerRecord } from "../../../foundations/model/editing/keptValues";
import { clamp } from "../../../foundations/model/geometry/clamp";
import type { Point } from "../../../foundations/model/scene";
import {
  boxArea,
  boxCorners,
  boxesTouch,
  boxMiddle,
  type ContentBox,
  growBox,
  holdsBox,
  overlapOf,
  pointsBox,
} from "../pdf/pdfBoxes";
import type { PathSegment, Subpath } from "../pdf/pdfVector";
import { areaBands, forEachSide, type Ring } from "./clipBands";
import { ClipSides } from "./clipSides";
import { segmentEnd, subpathsBox } from "./pdfPaths";

/**
 * What a page has clipped its drawing to. Writers of PDF files draw a hatch as lines across the
 * whole floor and clip it to one room: only what shows of them becomes part of the plan.
 */
export interface ClipArea {
  box: ContentBox;
  /** Those that are no upright boxes: only what lies in all of them shows. */
  shapes: readonly ClipShape[];
}

interface ClipShape {
  rings: Ring[];
  evenOdd: boolean;
  sides: ClipSides;
}

/** Finer outlines count with their box only: cutting a page at them would take minutes. */
const MOST_CLIP_POINTS = 20_000;

function clipToBox(clip: ClipArea, box: ContentBox): ClipArea {
  return { ...clip, box: overlapOf(box, clip.box) };
}

export function clipToPath(
  clip: ClipArea,
  subpaths: readonly Subpath[],
  evenOdd: boolean,
): ClipArea {
  const inBox = clipToBox(clip, subpathsBox(subpaths));
  const rings = subpaths.map(ringOf).filter((ring) => ring.length > 2);
  const pointCount = rings.reduce((count, ring) => count + ring.length, 0);
  const isPlain = rings.length === 1 && rings.every(isUprightBox);
  if (isPlain || pointCount === 0 || pointCount > MOST_CLIP_POINTS) return inBox;
  const sides: [Point, Point][] = [];
  for (const ring of rings) forEachSide(ring, (a, b) => sides.push([a, b]));
  const shape = { rings, evenOdd, sides: new ClipSides(sides, inBox.box, EDGE) };
  return { ...inBox, shapes: [...clip.shapes, shape] };
}

/** In vector units: a line on the very edge of a clip shows by half its width. */
const EDGE = 1;

function holdsAll({ box, shapes }: ClipArea, drawn: ContentBox): boolean {
  return shapes.length === 0 && holdsBox(growBox(box, EDGE), drawn);
}

/** Whether a point shows. */
export function isPointShown({ box, shapes }: ClipArea, { x, y }: Point): boolean {
  const at = { minX: x, minY: y, maxX: x, maxY: y };
  return boxesTouch(at, box) && shapes.every((shape) => isInShape(shape, { x, y }));
}

/** False when nothing that lies in a box shows. */
export function isPartShown({ box, shapes }: ClipArea, drawn: ContentBox): boolean {
  return (
    boxesTouch(drawn, box) && shapes.every((shape) => placeInShape(shape, drawn) !== "outside")
  );
}

function placeInShape(shape: ClipShape, box: ContentBox): "inside" | "outside" | "across" {
  const isCut = shape.sides.someIn(box, (a, b) => partInBox(a, b, box) !== null);
  if (isCut) return "across";
  return isInShape(shape, boxMiddle(box)) ? "inside" : "outside";
}

// ── Lines ────────────────────────────────────────────────────────────────────

/** The parts of a line that show; the line itself when all of it does. */
export function cutLine(line: Subpath, clip: ClipArea): Subpath[] {
  if (holdsAll(clip, subpathsBox([line]))) return [line];
  const parts: Subpath[] = [];
  let isWhole = true;
  let open: Subpath | null = null;
  let from: Point = line;
  for (const segment of segmentsOf(line)) {
    for (const [start, end, step] of stepsOf(from, segment, clip)) {
      const shown = shownParts(start, end, clip);
      const [first] = shown;
      if (shown.length !== 1 || first?.[0] !== 0 || first[1] !== 1) isWhole = false;
      for (const [a, b] of shown) {
        const [x, y] = [between(start.x, end.x, a), between(start.y, end.y, a)];
        if (a > 0 || !open) {
          open = { x, y, segments: [], closed: false };
          parts.push(open);
        }
        const isFull = a === 0 && b === 1;
        open.segments.push(
          isFull ? step : [between(start.x, end.x, b), between(start.y, end.y, b)],
        );
        if (b < 1) open = null;
      }
      if (shown.length === 0) open = null;
    }
    const [x, y] = segmentEnd(segment);
    from = { x, y };
  }
  return isWhole ? [line] : parts;
}

/** The closing line counts as one of its own. */
function segmentsOf({ x, y, segments, closed }: Subpath): readonly PathSegment[] {
  return closed ? [...segments, [x, y]] : segments;
}

type Step = [start: Point, end: Point, step: PathSegment];

/** A curve stays one as long as it shows whole; else it is cut as a row of short lines. */
function stepsOf(from: Point, segment: PathSegment, clip: ClipArea): Step[] {
  const [x, y] = segmentEnd(segment);
  const line = subpathsBox([{ ...from, segments: [segment], closed: false }]);
  if (segment.length === 2 || holdsAll(clip, line)) return [[from, { x, y }, segment]];
  let start = from;
  return curvePoints(from, segment).map((end): Step => {
    const step: Step = [start, end, [end.x, end.y]];
    start = end;
    return step;
  });
}

const CURVE_STEPS = 12;

/** Points on a curve after its start */
function curvePoints(from: Point, segment: PathSegment): Point[] {
  if (segment.length === 2) return [{ x: segment[0], y: segment[1] }];
  const [x1, y1, x2, y2, x3, y3] = segment;
  return Array.from({ length: CURVE_STEPS }, (_, i) => {
    const t = (i + 1) / CURVE_STEPS;
    const [a, b, c, d] = [(1 - t) ** 3, 3 * t * (1 - t) ** 2, 3 * t * t * (1 - t), t ** 3];
    return { x: a * from.x + b * x1 + c * x2 + d * x3, y: a * from.y + b * y1 + c * y2 + d * y3 };
  });
}

type Part = readonly [from: number, to: number];

/** The shares of a straight line that show, from 0 at its start to 1 at its end */
function shownParts(start: Point, end: Point, { box, shapes }: ClipArea): readonly Part[] {
  const inBox = partInBox(start, end, box) ?? partOnEdge(start, end, box);
  if (!inBox) return [];
  return shapes.reduce<readonly Part[]>(
    (parts, shape) => parts.flatMap((part) => partsInShape(start, end, part, shape)),
    [inBox],
  );
}

/** A line along the edge may lie outside by a rounding. One that only grazes it is not meant. */
function partOnEdge(start: Point, end: Point, box: ContentBox): Part | null {
  const part = partInBox(start, end, growBox(box, EDGE));
  const length = Math.hypot(end.x - start.x, end.y - start.y);
  return part && (part[1] - part[0]) * length > 4 * EDGE ? part : null;
}

function partInBox(start: Point, end: Point, { minX, minY, maxX, maxY }: ContentBox): Part | null {
  let [from, to] = [0, 1];
  const [dx, dy] = [end.x - start.x, end.y - start.y];
  const sides = [
    [-dx, start.x - minX],
    [dx, maxX - start.x],
    [-dy, start.y - minY],
    [dy, maxY - start.y],
  ] as const;
  for (const [towards, room] of sides) {
    if (towards === 0 && room < 0) return null;
    if (towards < 0) from = Math.max(from, room / towards);
    if (towards > 0) to = Math.min(to, room / towards);
  }
  return from < to ? [from, to] : null;
}

function partsInShape(start: Point, end: Point, [from, to]: Part, shape: ClipShape): Part[] {
  const cuts = [from, to];
  const pointAt = (share: number) => {
    return { x: between(start.x, end.x, share), y: between(start.y, end.y, share) };
  };
  shape.sides.forEachAlong(pointAt(from), pointAt(to), (a, b) => {
    const at = crossing(start, end, a, b);
    if (at !== null && at > from && at < to) cuts.push(at);
  });
  cuts.sort((a, b) => a - b);
  const parts: [number, number][] = [];
  for (let i = 1; i < cuts.length; i++) {
    const [a, b] = [cuts[i - 1] as number, cuts[i] as number];
    if (a === b || !isInShape(shape, pointAt((a + b) / 2))) continue;
    const last = parts.at(-1);
    if (last?.[1] === a) last[1] = b;
    else parts.push([a, b]);
  }
  return parts;
}

/** Where the line from `start` to `end` meets a side, as a share of its length */
function crossing(start: Point, end: Point, a: Point, b: Point): number | null {
  const [dx, dy] = [end.x - start.x, end.y - start.y];
  const [sideX, sideY] = [b.x - a.x, b.y - a.y];
  const across = dx * sideY - dy * sideX;
  if (across === 0) return null;
  const [x, y] = [a.x - start.x, a.y - start.y];
  const onSide = (x * dy - y * dx) / across;
  return onSide >= 0 && onSide <= 1 ? (x * sideY - y * sideX) / across : null;
}

function between(from: number, to: number, share: number): number {
  return from + (to - from) * share;
}

// ── Areas ────────────────────────────────────────────────────────────────────

export interface FilledArea {
  subpaths: readonly Subpath[];
  evenOdd: boolean;
}

/**
 * The part of an area that shows; the area itself when all of it does. Where both the area and the
 * clip are hollow, and the clip has very many sides, only the boxes are cut.
 */
export function cutArea(area: FilledArea, { box, shapes }: ClipArea): FilledArea {
  const drawn = subpathsBox(area.subpaths);
  if (holdsAll({ box, shapes }, drawn)) return area;
  let { evenOdd } = area;
  // Tiles of a hatch, and rooms side by side, often touch a clip with nothing inside it.
  if (boxArea(box) === 0) return { subpaths: [], evenOdd };
  let rings: Ring[] = area.subpaths.map(ringOf);
  if (!holdsBox(box, drawn)) rings = ringsInside(rings, boxCorners(box));
  for (const shape of shapes) {
    const place = placeInShape(shape, overlapOf(drawn, box));
    if (place === "outside") return { subpaths: [], evenOdd };
    if (place === "inside") continue;
    const [ring, ...moreRings] = rings;
    const isSolid = shape.rings.every(isConvex) && areApart(shape.rings);
    if (!isSolid && ring && moreRings.length === 0 && isConvex(ring)) {
      rings = ringsInside(shape.rings, ring);
      evenOdd = shape.evenOdd;
      continue;
    }
    // One after the other: the dashes of a line are such a clip.
    const [whole, parts] = [rings, isSolid ? shape.rings : bandsOf(shape)];
    if (parts) rings = parts.flatMap((part) => ringsInside(whole, part));
  }
  const subpaths = rings
    .filter((ring) => ring.length > 2 && boxArea(pointsBox(ring)) > 0)
    .map(([first, ...others]): Subpath => {
      const segments = others.map(({ x, y }): PathSegment => [x, y]);
      return { ...(first as Point), segments, closed: true };
    });
  return { subpaths, evenOdd };
}

const bandsOf = oncePerRecord(({ rings, evenOdd }: ClipShape) => areaBands(rings, evenOdd));

/** What rings have in common with a convex one: it cuts them side by side. */
function ringsInside(rings: readonly Ring[], convex: Ring): Ring[] {
  const turn = Math.sign(signedRingArea(convex));
  return rings.flatMap((ring) => {
    let rest: Ring = ring;
    forEachSide(convex, (a, b) => {
      const depth = ({ x, y }: Point) => turn * ((b.x - a.x) * (y - a.y) - (b.y - a.y) * (x - a.x));
      const kept: Point[] = [];
      forEachSide(rest, (from, to) => {
        const [before, after] = [depth(from), depth(to)];
        if (before >= 0) kept.push(from);
        if (before * after >= 0) return;
        const share = before / (before - after);
        kept.push({ x: between(from.x, to.x, share), y: between(from.y, to.y, share) });
      });
      rest = kept;
    });
    return rest.length > 2 ? [rest] : [];
  });
}

// ── Rings ────────────────────────────────────────────────────────────────────

function ringOf({ x, y, segments }: Subpath): Ring {
  const points: Point[] = [{ x, y }];
  for (const segment of segments) points.push(...curvePoints(points.at(-1) as Point, segment));
  const last = points.at(-1) as Point;
  const returns = points.length > 1 && last.x === x && last.y === y;
  return returns ? points.slice(0, -1) : points;
}

/** Whether no ring lies over another */
function areApart(rings: readonly Ring[]): boolean {
  const boxes = rings.map(pointsBox);
  return boxes.every((box, i) =>
    boxes.slice(i + 1).every((other) => boxArea(overlapOf(box, other)) === 0),
  );
}

const SAME = 0.01;

function isUprightBox(ring: Ring): boolean {
  let isUpright = ring.length === 4;
  forEachSide(ring, (a, b) => {
    isUpright &&= Math.abs(a.x - b.x) < SAME || Math.abs(a.y - b.y) < SAME;
  });
  return isUpright;
}

function signedRingArea(ring: Ring): number {
  let twice = 0;
  forEachSide(ring, (a, b) => {
    twice += a.x * b.y - b.x * a.y;
  });
  return twice / 2;
}

function isConvex(ring: Ring): boolean {
  const turn = Math.sign(signedRingArea(ring));
  return (
    turn !== 0 &&
    ring.every((at, i) => {
      const before = ring.at(i - 1) as Point;
      const after = ring[(i + 1) % ring.length] as Point;
      const bend = (at.x - before.x) * (after.y - at.y) - (at.y - before.y) * (after.x - at.x);
      return bend * turn >= -SAME;
    }) &&
    goesRoundOnce(ring)
  );
}

/** A star bends to one side as well, but it runs to and fro more than once. */
function goesRoundOnce(ring: Ring): boolean {
  let headings = 0;
  let heading = 0;
  forEachSide(ring, (a, b) => {
    const next = Math.sign(b.x - a.x);
    if (next === 0 || next === heading) return;
    heading = next;
    headings += 1;
  });
  return headings <= 3;
}

function isInShape({ sides, evenOdd }: ClipShape, { x, y }: Point): boolean {
  let windings = 0;
  let isOnEdge = false;
  sides.forEachToTheRight({ x, y }, (a, b) => {
    isOnEdge ||= isNearSide({ x, y }, a, b);
    if (a.y > y === b.y > y) return;
    const crossX = a.x + ((y - a.y) / (b.y - a.y)) * (b.x - a.x);
    if (x < crossX) windings += b.y > a.y ? 1 : -1;
  });
  return isOnEdge || (evenOdd ? windings % 2 !== 0 : windings !== 0);
}

function isNearSide({ x, y }: Point, a: Point, b: Point): boolean {
  const [dx, dy] = [b.x - a.x, b.y - a.y];
  const length = dx * dx + dy * dy;
  const along = length > 0 ? clamp(((x - a.x) * dx + (y - a.y) * dy) / length, 0, 1) : 0;
  return Math.hypot(x - a.x - along * dx, y - a.y - along * dy) <= EDGE;
}
