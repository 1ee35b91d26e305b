/*
 * Gathers the path operations of a page into subpaths in vector units, and has helpers that read,
 * map and measure such subpaths. `build` can run several times before `take` empties the list; the
 * current point and the point count carry over to the next path. A segment is a flat list, two
 * numbers for a line and six for a curve, with its end point last.
 */
import type { Matrix2x3 } from "../../../foundations/model/geometry/matrices";
import { type ContentBox, nowhere } from "../pdf/pdfBoxes";
import type { PathSegment, Subpath } from "../pdf/pdfVector";

/** More could not be drawn and edited. */
export const mostPoints = 1_000_000;

/** The path that the operations of a page are building, in vector units. */
export class PathUnderConstruction {
  /** Points so far, over all paths of the page. Once there are too many, no more are added. */
  pointCount = 0;
  private subpaths: Subpath[] = [];
  /**
   * The same object as the last entry of `subpaths`, so segments pushed here show up there; null
   * once closed or taken.
   */
  private open: Subpath | null = null;
  /**
   * The current point, already mapped: it must not go through the matrix again.
   */
  private x = 0;
  private y = 0;

  constructor(readonly codes: Readonly<Record<string, number>>) {}

  /** Several steps with all their numbers in one list. */
  build(steps: ArrayLike<unknown>, numbers: ArrayLike<unknown>, matrix: Matrix2x3): void {
    // Counts steps, not points: a rectangle is one step but adds four points. Infinity makes every
    // later call stop here too.
    if (this.pointCount + steps.length > mostPoints) {
      this.pointCount = Infinity;
      return;
    }
    const { moveTo, lineTo, rectangle, curveTo, curveTo2, curveTo3, closePath } = this.codes;
    const [a, b, c, d, e, f] = matrix;
    let at = 0;
    // A missing or unusable value reads as 0 but still uses up its place, so later numbers stay
    // with their own steps.
    const next = (): number => {
      const value = numbers[at++];
      return typeof value === "number" && Number.isFinite(value) ? value : 0;
    };
    const map = (x: number, y: number): [number, number] => [a * x + c * y + e, b * x + d * y + f];
    const point = () => map(next(), next());

    for (let i = 0; i < steps.length; i++) {
      const step = steps[i];
      if (step === moveTo) this.move(point());
      else if (step === lineTo) this.add(point());
      else if (step === closePath) this.close();
      else if (step === curveTo) this.add([...point(), ...point(), ...point()]);
      else if (step === curveTo2) this.add([this.x, this.y, ...point(), ...point()]);
      else if (step === curveTo3) {
        // The end point doubles as the second control point.
        const control = point();
        const end = point();
        this.add([...control, ...end, ...end]);
      } else if (step === rectangle) {
        const [x, y, w, h] = [next(), next(), next(), next()];
        this.move(map(x, y));
        for (const corner of [map(x + w, y), map(x + w, y + h), map(x, y + h)]) this.add(corner);
        this.close();
      }
    }
  }

  close(): void {
    if (!this.open) return;
    this.open.closed = true;
    // Drawing may go on without a new move: `add` then begins a subpath at this point.
    [this.x, this.y] = [this.open.x, this.open.y];
    this.open = null;
  }

  /** Hands over the path; the next one begins. */
  take(): Subpath[] {
    const taken = this.subpaths;
    this.subpaths = [];
    // Otherwise a later `add` would still change the path that was handed over.
    this.open = null;
    return taken;
  }

  private move([x, y]: readonly [number, number]): void {
    [this.x, this.y] = [x, y];
    this.open = { x, y, segments: [], closed: false };
    this.subpaths.push(this.open);
    this.pointCount += 1;
  }

  private add(segment: PathSegment): void {
    if (!this.open) this.move([this.x, this.y]);
    this.open?.segments.push(segment);
    [this.x, this.y] = segmentEnd(segment);
    this.pointCount += 1;
  }
}

/** Reads path data with absolute commands. Curves of one control point get a second. */
export function readPathData(data: string): Subpath[] {
  const subpaths: Subpath[] = [];
  let [x, y] = [0, 0];
  for (const [, command, list = ""] of data.matchAll(/([MLQCZ])([^MLQCZ]*)/g)) {
    // Numbers must follow the letter at once, with single spaces between them and none at the end:
    // an extra space would read as another 0.
    const numbers = list.split(" ").map(Number);
    const [a = 0, b = 0, c = 0, d = 0] = numbers;
    const open = subpaths.at(-1);
    if (command === "M") subpaths.push({ x: a, y: b, segments: [], closed: true });
    else if (command === "L") open?.segments.push([a, b]);
    else if (command === "C") open?.segments.push(numbers as unknown as PathSegment);
    else if (command === "Q") {
      // From 0 by way of 3 to 6, the control points become 0 + 2/3 * 3 = 2 and 6 - 2/3 * 3 = 4.
      const control = (from: number, towards: number) => from + (2 / 3) * (towards - from);
      const [first, second] = [
        [control(x, a), control(y, b)],
        [control(c, a), control(d, b)],
      ];
      open?.segments.push([...first, ...second, c, d] as unknown as PathSegment);
    }
    // A following Q starts from this point. Z has no numbers and would reset it to 0.
    if (command !== "Z") [x = 0, y = 0] = numbers.slice(-2);
  }
  return subpaths;
}

/**
 * Even places hold x and odd ones y, so each number is mapped together with its neighbour from the
 * old segment. The input stays unchanged.
 */
export function mapSubpaths(subpaths: readonly Subpath[], matrix: Matrix2x3): Subpath[] {
  const [a, b, c, d, e, f] = matrix;
  return subpaths.map(({ x, y, segments, closed }) => ({
    x: a * x + c * y + e,
    y: b * x + d * y + f,
    segments: segments.map(
      (segment) =>
        segment.map((n, i) =>
          i % 2 === 0
            ? a * n + c * (segment[i + 1] as number) + e
            : b * (segment[i - 1] as number) + d * n + f,
        ) as unknown as PathSegment,
    ),
    closed,
  }));
}

export function segmentEnd(segment: PathSegment): readonly [number, number] {
  return segment.length === 2 ? segment : [segment[4], segment[5]];
}

/** Control points count too: a curve never leaves their box. */
export function subpathsBox(subpaths: readonly Subpath[]): ContentBox {
  // The box can be larger than the curve: from (0, 0) to (10, 0) with both control points at y =
  // 10, maxY is 10 though the curve peaks at 7.5.
  let { minX, minY, maxX, maxY } = nowhere;
  for (const { x, y, segments } of subpaths) {
    if (x < minX) minX = x;
    if (x > maxX) maxX = x;
    if (y < minY) minY = y;
    if (y > maxY) maxY = y;
    for (const segment of segments) {
      for (let i = 0; i < segment.length; i += 2) {
        const [px, py] = [segment[i] as number, segment[i + 1] as number];
        if (px < minX) minX = px;
        if (px > maxX) maxX = px;
        if (py < minY) minY = py;
        if (py > maxY) maxY = py;
      }
    }
  }
  return { minX, minY, maxX, maxY };
}
