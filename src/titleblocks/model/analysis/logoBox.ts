import type { DxfPoint } from "../../../foundations/model/dxf/dxfTables";
import type { Band, Rect4 } from "../../../foundations/model/scene";
import type { PlacedText } from "./placedTexts";
import { boundsOfPoints, isSameRect, rectCentre, rectCorners, rectHolds } from "./rectangles";
import { cellAround, type Rules } from "./rules";

/** The artwork of a logo isn't taken over: the user's picture takes its place. */

interface LogoSearch {
  marks: readonly DxfPoint[][];
  rules: Rules;
  extents: Rect4;
  /** Texts that stay on the sheet */
  texts: readonly PlacedText[];
}

/** A traced picture has many thousands of strokes, and some of them tell its place too. */
const ENOUGH_MARKS = 2_000;

export function findLogoBox({ marks, rules, extents, texts }: LogoSearch): Rect4 | null {
  const groups = new Map<string, { cell: Rect4; marks: Rect4[] }>();
  const step = Math.ceil(marks.length / ENOUGH_MARKS);
  for (const mark of marks.filter((_, i) => i % step === 0)) {
    const bounds = boundsOfPoints(mark);
    const cell = cellAround(rectCentre(bounds), rules, extents);
    const group = groups.get(cell.join(" ")) ?? { cell, marks: [] };
    group.marks.push(bounds);
    groups.set(cell.join(" "), group);
  }
  const [largest] = [...groups.values()].sort((a, b) => b.marks.length - a.marks.length);
  if (!largest) return null;
  const artwork = boundsOfPoints(largest.marks.flatMap(rectCorners));
  const isInCell = !isSameRect(largest.cell, extents);
  return logoBoxIn(isInCell ? largest.cell : artwork, texts, artwork);
}

const TEXT_GAP = 0.05;
const SIDE_GAP = 0.1;
const SMALLEST_LOGO = 0.25;
/** Where the artwork stood counts for more than a little more room elsewhere. */
const ARTWORK_WEIGHT = 10;

/** The part of a cell that no text takes, at the artwork's old place when there is a choice. */
function logoBoxIn(box: Rect4, texts: readonly PlacedText[], artwork: Rect4): Rect4 {
  const [left, bottom, right, top] = box;
  const taken = texts
    .filter(({ centre }) => rectHolds(box, centre))
    .map(({ bounds }): Band => [bounds[1] - TEXT_GAP, bounds[3] + TEXT_GAP]);
  const score = ([from, to]: Band) => {
    const overlap = Math.min(to, artwork[3]) - Math.max(from, artwork[1]);
    return ARTWORK_WEIGHT * Math.max(0, overlap) + to - from;
  };
  const [gap = [bottom, top]] = freeBands(taken, [bottom, top]).sort((a, b) => score(b) - score(a));
  return withRoom([left + SIDE_GAP, gap[0] + TEXT_GAP, right - SIDE_GAP, gap[1] - TEXT_GAP]);
}

function freeBands(taken: readonly Band[], [from, to]: Band): Band[] {
  const free: Band[] = [];
  let end = from;
  for (const [start, stop] of [...taken.toSorted((a, b) => a[0] - b[0]), [to, to] as Band]) {
    if (Math.min(start, to) > end) free.push([end, Math.min(start, to)]);
    end = Math.max(end, stop);
  }
  return free;
}

/** A name in letters leaves a single point; the box grows about its middle until it can be seen. */
function withRoom(box: Rect4): Rect4 {
  const [x, y] = rectCentre(box);
  const halfWidth = Math.max(SMALLEST_LOGO, box[2] - box[0]) / 2;
  const halfHeight = Math.max(SMALLEST_LOGO, box[3] - box[1]) / 2;
  return [x - halfWidth, y - halfHeight, x + halfWidth, y + halfHeight];
}
