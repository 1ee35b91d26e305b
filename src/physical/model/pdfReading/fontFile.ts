/*
 * Builds the bytes of a TrueType font from letter outlines. One list of names gives each glyph its
 * number, and the metrics, offsets, character table and ligature rules all rely on that numbering.
 * Outlines go from cubic curves to parabolas, then to whole font units, then to packed steps
 * between points. The finished tables are laid one behind the other after a directory that says
 * where each begins.
 */
import { clamp } from "../../../foundations/model/geometry/clamp";
import type { PathSegment, Subpath } from "../pdf/pdfVector";

/** A letter in shares of its font's size: y up from the baseline, x from where the letter begins */
export interface LetterShape {
  /**
   * An empty outline is a blank: its glyph takes no bytes and only moves on by its width.
   */
  outline: readonly Subpath[];
  /** From its beginning to that of the next letter */
  width: number;
}

/**
 * Writes a TrueType font of these letters, each under the text that stands for it. One of several
 * characters, such as "ffi", is drawn wherever these follow each other.
 */
export function fontFile(letters: ReadonlyMap<string, LetterShape>): Uint8Array {
  const texts = [...letters.keys()].sort();
  const single = new Set(texts.flatMap((text) => [...text]));
  // A character that only stands in rows needs a glyph too, or no row would be found.
  const names = ["", ...single, ...texts.filter((text) => [...text].length > 1)];
  // Glyph 0 has the empty name and stands in for whatever has no glyph. If "ff" and "ffi" are the
  // only texts, "f" becomes 1, "i" 2, "ff" 3 and "ffi" 4.
  const numbers = new Map(names.map((name, glyph) => [name, glyph]));
  const glyphOf = (name: string) => numbers.get(name) ?? 0;
  const glyphs = names.map((name) => glyphRecord(letters.get(name)));

  const widths = glyphs.flatMap(({ width, left }) => u16(width, left));
  // There is one offset more than glyphs, since a glyph's length is the distance to the next
  // offset. A blank has two equal ones.
  const offsets = [0];
  for (const { data } of glyphs) offsets.push((offsets.at(-1) ?? 0) + data.length);
  // Sorted anew by number: the sort of the texts goes by UTF-16 units, which puts characters above
  // 0xffff before those from 0xe000 on, and the character table needs rising codes.
  const codes = [...single].map((name) => name.codePointAt(0) ?? 0).sort((a, b) => a - b);
  const places = codes.map((code) => [code, code, glyphOf(String.fromCodePoint(code))] as const);
  const rows = names.slice(single.size + 1).map((name) => [...name].map(glyphOf));
  // The tags stand in byte order, capitals first, as the directory of a font requires; tablesFile
  // keeps the order given here.
  return tablesFile({
    GSUB: joinedGlyphs(rows, single.size + 1),
    "OS/2": systemMetrics(codes),
    cmap: characterTable(places),
    glyf: glyphs.flatMap(({ data }) => data),
    head: headTable(),
    hhea: [
      ...u32(VERSION),
      ...u16(ASCENT, -DESCENT, 0, 0x7fff, 0, 0, 0, 1, ...zeros(7)),
      ...u16(names.length),
    ],
    hmtx: widths,
    loca: u32(...offsets),
    maxp: maximums(glyphs),
    name: nameTable(),
    post: [...u32(0x30000), ...zeros(28)],
  });
}

const VERSION = 0x10000;
const UNITS = 2048;
const ASCENT = 1638;
const DESCENT = 410;

// ── Numbers ──────────────────────────────────────────────────────────────────

/** Signed ones too */
function u16(...values: number[]): number[] {
  // The shift keeps the sign, so -410 becomes 254 and 102. Higher bits are dropped, which is why
  // widths and coordinates are clamped beforehand.
  return values.flatMap((value) => [(value >> 8) & 255, value & 255]);
}

function u32(...values: number[]): number[] {
  return values.flatMap((value) => u16(value >>> 16, value & 0xffff));
}

function zeros(count: number): number[] {
  return new Array<number>(count).fill(0);
}

function letterCodes(text: string): number[] {
  return [...text].map((letter) => letter.charCodeAt(0));
}

// ── Glyphs ───────────────────────────────────────────────────────────────────

interface GlyphRecord {
  data: number[];
  width: number;
  left: number;
  points: number;
  contours: number;
}

interface OutlinePoint {
  x: number;
  y: number;
  isOnCurve: boolean;
}

function glyphRecord(letter: LetterShape | undefined): GlyphRecord {
  const width = clamp(Math.round((letter?.width ?? 0) * UNITS), 0, 0xffff);
  // Two points enclose nothing, so such contours go. If none is left, the glyph keeps its width
  // without any data.
  const contours = (letter?.outline ?? []).map(contourPoints).filter(({ length }) => length > 2);
  const points = contours.flat();
  const counts = { points: points.length, contours: contours.length };
  if (points.length === 0) return { data: [], width, left: 0, ...counts };
  const [xs, ys] = [points.map(({ x }) => x), points.map(({ y }) => y)];
  const [left, low] = [Math.min(...xs), Math.min(...ys)];
  let last = -1;
  // The format wants the number of each contour's last point, counted through the whole glyph:
  // contours of 4 and 3 points give 3 and 6.
  const ends = contours.map(({ length }) => {
    last += length;
    return last;
  });
  const [across, up] = [steps(xs, X_SHORT, X_SAME), steps(ys, Y_SHORT, Y_SAME)];
  const flags = points.map(
    ({ isOnCurve }, i) => Number(isOnCurve) | (across.flags[i] ?? 0) | (up.flags[i] ?? 0),
  );
  const data = [
    ...u16(contours.length, left, low, Math.max(...xs), Math.max(...ys), ...ends, 0),
    ...flags,
    ...across.bytes,
    ...up.bytes,
  ];
  // Glyphs are filled up to a multiple of four bytes: 45 bytes get -45 & 3 = 3 zeros.
  return { data: [...data, ...zeros(-data.length & 3)], width, left, ...counts };
}

/**
 * Bits of a point's flag, beside 1 for a point on the curve. Next to a "short" bit, the "same" bit
 * means a positive step; alone, it means no step and no byte.
 */
const [X_SHORT, Y_SHORT, X_SAME, Y_SAME] = [2, 4, 16, 32];

/** From each point to the next, in as few bytes as each takes */
function steps(values: readonly number[], short: number, same: number) {
  const bytes: number[] = [];
  const flags = values.map((value, i) => {
    // The first point counts from 0. The values 300, 300, 280 give the bytes 1 and 44, then none,
    // then 20, whose minus sign is in the flag.
    const step = value - (values[i - 1] ?? 0);
    if (step === 0) return same;
    // Coordinates stay within 16000 either way, so a step is at most 32000 and fits a signed
    // number of 16 bits.
    if (Math.abs(step) > 255) {
      bytes.push(...u16(step));
      return 0;
    }
    bytes.push(Math.abs(step));
    return step > 0 ? short | same : short;
  });
  return { bytes, flags };
}

/** Far more than a letter needs, and what the file can hold */
const FARTHEST = 16_000;

function contourPoints({ x, y, segments }: Subpath): OutlinePoint[] {
  const points: OutlinePoint[] = [];
  const add = (px: number, py: number, isOnCurve: boolean) => {
    const whole = (n: number) => Math.round(clamp(n * UNITS, -FARTHEST, FARTHEST));
    points.push({ x: whole(px), y: whole(py), isOnCurve });
  };
  add(x, y, true);
  let from: readonly [number, number] = [x, y];
  for (const segment of segments) {
    if (segment.length === 2) add(...segment, true);
    else {
      for (const [cx, cy, ex, ey] of parabolas(from, segment)) {
        add(cx, cy, false);
        add(ex, ey, true);
      }
    }
    from = segment.length === 2 ? segment : [segment[4], segment[5]];
  }
  const [first, last] = [points[0], points.at(-1)];
  // A TrueType contour closes by itself, so a last point that equals the first after rounding
  // would be a double.
  if (points.length > 1 && first?.x === last?.x && first?.y === last?.y) points.pop();
  return points;
}

/** TrueType knows curves of one control point only: as many of them as it takes to look the same. */
function parabolas(
  [x0, y0]: readonly [number, number],
  [x1, y1, x2, y2, x3, y3]: Extract<PathSegment, { length: 6 }>,
): [number, number, number, number][] {
  // This is the cubic part of the curve, which a parabola cannot follow. The error shrinks with
  // the cube of the number of pieces, hence the cube root: a bend of 0.05 is 102.4 units, the root
  // of 10.24 is about 2.17, so three pieces. No bend gives one.
  const [bendX, bendY] = [x3 - 3 * x2 + 3 * x1 - x0, y3 - 3 * y2 + 3 * y1 - y0];
  const count = clamp(Math.ceil(Math.cbrt((Math.hypot(bendX, bendY) * UNITS) / 10)), 1, 8);
  const at = (t: number, p0: number, p1: number, p2: number, p3: number) =>
    (1 - t) ** 3 * p0 + 3 * t * (1 - t) ** 2 * p1 + 3 * t * t * (1 - t) * p2 + t ** 3 * p3;
  const slope = (t: number, p0: number, p1: number, p2: number, p3: number) =>
    3 * ((1 - t) ** 2 * (p1 - p0) + 2 * t * (1 - t) * (p2 - p1) + t * t * (p3 - p2));
  return Array.from({ length: count }, (_, i) => {
    const [from, to] = [i / count, (i + 1) / count];
    // Going half a piece along the tangent from either end gives two guesses for the control
    // point; this is their mean, and exact where the curve is a parabola already.
    const control = (...p: [number, number, number, number]) =>
      (at(from, ...p) + at(to, ...p)) / 2 +
      ((slope(from, ...p) - slope(to, ...p)) * (to - from)) / 4;
    const [xs, ys] = [[x0, x1, x2, x3] as const, [y0, y1, y2, y3] as const];
    return [control(...xs), control(...ys), at(to, ...xs), at(to, ...ys)];
  });
}

// ── Characters ───────────────────────────────────────────────────────────────

function characterTable(places: readonly (readonly [number, number, number])[]): number[] {
  const groups = places.flatMap((place) => u32(...place));
  const table = [...u16(12, 0), ...u32(16 + groups.length, 0, places.length), ...groups];
  return [...u16(0, 1, 3, 10), ...u32(12), ...table];
}

/** Exchanges each row of glyphs for one. Browsers never switch off the feature "ccmp". */
function joinedGlyphs(rows: readonly (readonly number[])[], firstJoined: number): number[] {
  const sets = new Map<number, number[][]>();
  rows.forEach(([first = 0, ...others], i) => {
    // In the example of "ff" and "ffi", the latter becomes 4, 3, 1, 2: the joined glyph, the
    // length of the row, and the glyphs after the first, which the coverage names.
    const joined = u16(firstJoined + i, others.length + 1, ...others);
    sets.set(first, [...(sets.get(first) ?? []), joined]);
  });
  const byFirst = [...sets].sort(([a], [b]) => a - b);
  // The longest first: "ffi" before "ff".
  const setTables = byFirst.map(([, joined]) =>
    listTable(joined.sort((a, b) => b.length - a.length)),
  );
  const header = 6 + 2 * setTables.length;
  const coverage = u16(1, byFirst.length, ...byFirst.map(([first]) => first));
  const sizes = setTables.map(({ length }) => length);
  const starts = runningSums(sizes, header + coverage.length);
  const lookup = [...u16(1, header, setTables.length, ...starts), ...coverage, ...setTables.flat()];
  const scripts = [...u16(1), ...letterCodes("DFLT"), ...u16(8, 4, 0, 0, 0xffff, 1, 0)];
  const features = [...u16(1), ...letterCodes("ccmp"), ...u16(8, 0, 1, 0)];
  // The final 8 points just past this table, so the exchange rules must follow it directly.
  const lookups = u16(1, 4, 4, 0, 1, 8);
  const lists = runningSums([scripts.length, features.length, lookups.length], 10);
  return [...u32(VERSION), ...u16(...lists), ...scripts, ...features, ...lookups, ...lookup];
}

function listTable(entries: readonly number[][]): number[] {
  // Starts count from the beginning of the list itself: two entries of 8 and 6 bytes start at 6
  // and 14.
  const starts = runningSums(
    entries.map(({ length }) => length),
    2 + 2 * entries.length,
  );
  return [...u16(entries.length, ...starts), ...entries.flat()];
}

function runningSums(sizes: readonly number[], start: number): number[] {
  let at = start;
  return sizes.map((size) => {
    at += size;
    return at - size;
  });
}

// ── What every font must have ────────────────────────────────────────────────

function headTable(): number[] {
  // LONG_OFFSETS must agree with the table "loca", which is written with 32 bits for each offset.
  const [LONG_OFFSETS, LEFT_TO_RIGHT] = [1, 2];
  return [
    ...u32(VERSION, VERSION, 0, 0x5f0f3cf5),
    ...u16(0, UNITS, ...zeros(8), 0, -DESCENT, UNITS, ASCENT),
    ...u16(0, 8, LEFT_TO_RIGHT, LONG_OFFSETS, 0),
  ];
}

function maximums(glyphs: readonly GlyphRecord[]): number[] {
  const most = (key: "points" | "contours") => Math.max(...glyphs.map((glyph) => glyph[key]));
  const counts = u16(glyphs.length, most("points"), most("contours"));
  return [...u32(VERSION), ...counts, ...u16(0, 0, 2, ...zeros(8))];
}

function systemMetrics(codes: readonly number[]): number[] {
  const [REGULAR, NORMAL_WIDTH, IS_REGULAR] = [400, 5, 64];
  // The codes must come in rising order. The fields hold 16 bits, so 0xf0000 is written as 0xffff;
  // merely cut off, it would become 0.
  const [first = 0, last = 0] = [codes[0], codes.at(-1)];
  return [
    ...u16(0, UNITS / 2, REGULAR, NORMAL_WIDTH, ...zeros(12)),
    ...zeros(30),
    ...u16(IS_REGULAR, Math.min(first, 0xffff), Math.min(last, 0xffff)),
    ...u16(ASCENT, -DESCENT, 0, ASCENT, DESCENT),
  ];
}

function nameTable(): number[] {
  const [family, style, whole, postScript] = [1, 2, 4, 6];
  const name = letterCodes("Plan").flatMap((code) => u16(code));
  const records = [family, style, whole, postScript].flatMap((id) =>
    u16(3, 1, 0x409, id, name.length, 0),
  );
  return [...u16(0, 4, 6 + records.length), ...records, ...name];
}

/** Browsers don't read the checksums. */
function tablesFile(tables: Readonly<Record<string, readonly number[]>>): Uint8Array {
  const entries = Object.entries(tables);
  // Tables begin at multiples of four, while the directory gives their true lengths. The new array
  // is all zeros, so the gaps need no writing.
  const sizes = entries.map(([, { length }]) => length + (-length & 3));
  const starts = runningSums(sizes, 12 + 16 * entries.length);
  const file = new Uint8Array((starts.at(-1) ?? 0) + (sizes.at(-1) ?? 0));
  // Helps readers search the directory by halves: 11 tables give 16 * 8 = 128, the logarithm 3,
  // and the rest 176 - 128 = 48.
  const range = 16 * 2 ** Math.floor(Math.log2(entries.length));
  const directory = entries.flatMap(([tag, { length }], i) => [
    ...letterCodes(tag),
    ...u32(0, starts[i] ?? 0, length),
  ]);
  const search = u16(range, Math.log2(range / 16), 16 * entries.length - range);
  file.set([...u32(VERSION), ...u16(entries.length), ...search, ...directory]);
  for (const [i, [, table]] of entries.entries()) file.set(table, starts[i]);
  return file;
}
