/*
 * Turns a gradient into filled outlines of one flat colour each. A raw description is first
 * checked and read; gradientBands then takes the covered area back into the gradient's own
 * coordinates, builds stripes or, where there are radii, discs, and maps their outlines out again.
 * Both kinds take their colours from the middle of each band, and the order of the returned bands
 * is the order of painting.
 */
import { hexToRgb, rgbToHex } from "../../../foundations/model/editing/colors";
import { invertMatrix2x3, type Matrix2x3 } from "../../../foundations/model/geometry/matrices";
import type { Point } from "../../../foundations/model/scene";
import { boxCorners, type ContentBox, mappedBox } from "../pdf/pdfBoxes";
import type { Subpath } from "../pdf/pdfVector";
import { readNumbers } from "./pdfPageSource";
import { mapSubpaths } from "./pdfPaths";

/** Colours that flow into each other along a line, or from one circle to another */
interface Gradient {
  /** From 0 at the start to 1 at the end; before and behind, a colour goes on or nothing is painted */
  stops: readonly (readonly [at: number, color: string])[];
  start: Point;
  end: Point;
  /** Of both circles */
  radii: readonly [number, number] | null;
}

/** Null for gradients of other kinds. */
export function readGradient(description: unknown): Gradient | null {
  if (!Array.isArray(description) || description[0] !== "RadialAxial") return null;
  const [, , , stops, from, to, startRadius, endRadius] = description;
  const [start, end] = [readNumbers(from, 2), readNumbers(to, 2)];
  if (!Array.isArray(stops) || stops.length === 0 || !start || !end) return null;
  const place = ([x = 0, y = 0]: readonly number[]) => ({ x, y });
  // Null radii are no failure here: they make gradientBands build stripes instead of discs.
  const radii = readNumbers([startRadius, endRadius], 2) as Gradient["radii"];
  return { stops, start: place(start), end: place(end), radii };
}

/**
 * Before the first stop and behind the last one both ends of the search fall on the same stop, so
 * its colour comes back unmixed. With stops at 0 and 0.5, a place of 0.25 mixes both halfway.
 */
export function colorOfGradient({ stops }: Gradient, at: number): string {
  const next = stops.findIndex(([place]) => place >= at);
  const [to, toColor] = stops[next] ?? stops.at(-1) ?? [1, ""];
  const [from, fromColor] = stops[next - 1] ?? [to, toColor];
  const [a, b] = [hexToRgb(fromColor), hexToRgb(toColor)];
  // A colour that can't be read as RGB is not mixed: the other one of the pair counts alone.
  if (!a || !b) return a ? fromColor : toColor;
  const share = to > from ? (at - from) / (to - from) : 1;
  const mix = (one: number, other: number) => one + (other - one) * share;
  return rgbToHex({ r: mix(a.r, b.r), g: mix(a.g, b.g), b: mix(a.b, b.b) });
}

interface GradientBand {
  color: string;
  outline: Subpath;
}

const BANDS = 40;

/**
 * Bands of one colour each that together look like the gradient, from back to front. Opaque ones also
 * cover where the next ones lie, so that no seam shows between them.
 */
export function gradientBands(
  gradient: Gradient,
  toUnits: Matrix2x3,
  area: ContentBox,
  isOpaque: boolean,
): GradientBand[] {
  const inverse = invertMatrix2x3(toUnits);
  if (!inverse) return [];
  const covered = boxCorners(mappedBox(inverse, area));
  const bands = gradient.radii
    ? discs(gradient, gradient.radii, covered)
    : stripes(gradient, covered, isOpaque);
  return bands.map(({ color, outline }) => ({
    color,
    outline: mapSubpaths([outline], toUnits)[0] ?? outline,
  }));
}

const goesOn = (stop: Gradient["stops"][number] | undefined) => stop?.[1] !== "transparent";

function stripes(gradient: Gradient, covered: readonly Point[], isOpaque: boolean): GradientBand[] {
  const { start, end, stops } = gradient;
  const [dx, dy] = [end.x - start.x, end.y - start.y];
  // The squared length, so that shares along and across use the same unit and `at` exactly undoes
  // them. The 1 avoids a division by zero when start and end coincide.
  const length = dx * dx + dy * dy || 1;
  const along = covered.map(({ x, y }) => ((x - start.x) * dx + (y - start.y) * dy) / length);
  const across = covered.map(({ x, y }) => ((y - start.y) * dx - (x - start.x) * dy) / length);
  const first = goesOn(stops[0]) ? Math.min(0, ...along) : 0;
  const last = goesOn(stops.at(-1)) ? Math.max(1, ...along) : 1;
  const at = (t: number, s: number): Point => ({
    x: start.x + t * dx - s * dy,
    y: start.y + t * dy + s * dx,
  });
  const [low, high] = [Math.min(...across), Math.max(...across)];
  const colors = Array.from({ length: BANDS }, (_, i) =>
    colorOfGradient(gradient, (i + 0.5) / BANDS),
  );
  // Neighbours of the same colour become one stripe. The first index is always kept, as nothing
  // stands before it.
  const starts = colors.flatMap((color, i) => (color === colors[i - 1] ? [] : i));
  return starts.map((start, i) => {
    const [from, next] = [start === 0 ? first : start / BANDS, starts[i + 1]];
    // If the colour changes only at band 20, the first stripe ends at 20 / 40 = 0.5, or at `last`
    // when opaque, where the second is then painted over it.
    const to = isOpaque || next === undefined ? last : next / BANDS;
    const outline = ring([at(from, low), at(to, low), at(to, high), at(from, high)]);
    return { color: colors[start] ?? "", outline };
  });
}

function discs(
  gradient: Gradient,
  [startRadius, endRadius]: readonly [number, number],
  covered: readonly Point[],
): GradientBand[] {
  const { start, end, stops } = gradient;
  const grows = endRadius > startRadius;
  const outermost = grows ? stops.at(-1) : stops[0];
  const rest = { color: outermost?.[1] ?? "", outline: ring(covered) };
  const bands = Array.from({ length: BANDS }, (_, i): GradientBand => {
    // The larger circle must come first, or it would hide the smaller ones. Growing radii
    // therefore run from 1 down to 1 / 40, others from 0 up to 39 / 40.
    const edge = grows ? 1 - i / BANDS : i / BANDS;
    // Halfway to the next smaller disc, as only the rim between the two stays in view: 0.9875 for
    // the first of a growing gradient.
    const middle = edge + (grows ? -0.5 : 0.5) / BANDS;
    const mix = (from: number, to: number) => from + (to - from) * edge;
    const centre = { x: mix(start.x, end.x), y: mix(start.y, end.y) };
    const outline = circle(centre, mix(startRadius, endRadius));
    return { color: colorOfGradient(gradient, middle), outline };
  });
  // The outermost colour fills the whole covered area behind the discs, unless it is transparent.
  return goesOn(outermost) ? [rest, ...bands] : bands;
}

function ring([first, ...others]: readonly Point[]): Subpath {
  const { x, y } = first ?? { x: 0, y: 0 };
  return { x, y, segments: others.map((point) => [point.x, point.y]), closed: true };
}

/**
 * Corners lie on the circle, so the sides run inside it by at most about 0.2 % of the radius.
 */
const CORNERS = 48;

function circle({ x, y }: Point, radius: number): Subpath {
  const turn = (i: number) => (2 * Math.PI * i) / CORNERS;
  const corner = (_: unknown, i: number): Point => ({
    x: x + radius * Math.cos(turn(i)),
    y: y + radius * Math.sin(turn(i)),
  });
  return ring(Array.from({ length: CORNERS }, corner));
}
