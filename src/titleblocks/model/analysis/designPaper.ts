import { paperSizes } from "../../../foundations/model/paper/paperSizes";
import type { Rect4, TitleBlockTemplate } from "../../../foundations/model/scene";
import type { TitleBlockFinding } from "../titleBlockDraft";
import { rectHolds } from "./rectangles";

/** The paper that a title block was drawn for, and its place there. */

type Paper = TitleBlockTemplate["designPaper"];

interface PaperPlacement {
  paper: Paper;
  /** How far the drawing moves, so that the corner of the paper is the origin */
  dx: number;
  dy: number;
  finding: TitleBlockFinding;
}

const papers: readonly Paper[] = Object.values(paperSizes).flatMap(({ width, height }) => [
  { width: height, height: width },
  { width, height },
]);

/** A0 to A4, in millimetres. Sheets can't have them, but title blocks come on them. */
const metricPapers: readonly Paper[] = [
  [841, 1189],
  [594, 841],
  [420, 594],
  [297, 420],
  [210, 297],
].flatMap(([short = 0, long = 0]) => [
  { width: long / 25.4, height: short / 25.4 },
  { width: short / 25.4, height: long / 25.4 },
]);

/** Drawings may be a little larger than the paper: outlines have a thickness. */
const PAPER_SLACK = 0.02;
const LIMITS_TOLERANCE = 0.05;

/** The paper has room for all that is drawn, also for what stands outside the border. */
export function placeSheetOnPaper(drawn: Rect4, limits: Rect4 | null): PaperPlacement {
  const [left, bottom, right, top] = drawn;
  const [width, height] = [right - left, top - bottom];
  const sheet = limits && paperFromLimits(limits, drawn);
  const paper = sheet ??
    smallestPaperFor(width, height) ?? {
      width: nextWholeInch(width + 1),
      height: nextWholeInch(height + 1),
    };
  const placement = sheet
    ? "placed on it where the drawing’s limits put the sheet"
    : "centred on it";
  return {
    paper,
    dx: sheet && limits ? -limits[0] : (paper.width - width) / 2 - left,
    dy: sheet && limits ? -limits[1] : (paper.height - height) / 2 - bottom,
    finding: {
      level: "note",
      text: `Found a sheet border. Drawn for ${paperText(paper)}, ${placement}. It replaces Lumora’s border on sheets that use this title block.`,
    },
  };
}

/** Paper inches between a title block without a border and the edges of the sheet */
const EDGE_MARGIN = 0.5;

export function placeBlockOnPaper(
  [left, bottom, right, top]: Rect4,
  anchor: TitleBlockTemplate["region"]["anchor"],
): PaperPlacement {
  const paper = paperForBlock(right - left, top - bottom, anchor);
  return {
    paper,
    dx: paper.width - EDGE_MARGIN - right,
    dy: EDGE_MARGIN - bottom,
    finding: {
      level: "check",
      text: `No sheet border in the drawing, so Lumora’s sheet stays as it is. The title block is placed for a ${paperText(paper)} sheet; pick the size it was drawn for if that is wrong.`,
    },
  };
}

/** A strip fills one side of its sheet; a block in the corner says little about it. */
function paperForBlock(
  width: number,
  height: number,
  anchor: TitleBlockTemplate["region"]["anchor"],
): Paper {
  const largest = { width: 42, height: 30 };
  switch (anchor) {
    case "right":
      return smallestPaperFor(Math.max(width + 1, 1.2 * height), height + 1) ?? largest;
    case "bottom":
      return smallestPaperFor(width + 1, Math.max(height + 1, 0.6 * width)) ?? largest;
    case "bottom-right":
      return (
        smallestPaperFor(Math.max(36, width + 1), Math.max(24, height + 1)) ?? {
          width: 36,
          height: 24,
        }
      );
  }
}

function smallestPaperFor(width: number, height: number): Paper | undefined {
  return papers
    .filter((paper) => paper.width >= width - PAPER_SLACK && paper.height >= height - PAPER_SLACK)
    .toSorted((a, b) => a.width * a.height - b.width * b.height)[0];
}

/** Many drawings are set up on the sheet itself. */
function paperFromLimits(limits: Rect4, drawn: Rect4): Paper | undefined {
  const holdsDrawing =
    rectHolds(limits, [drawn[0], drawn[1]]) && rectHolds(limits, [drawn[2], drawn[3]]);
  return holdsDrawing ? paperOfSize(limits) : undefined;
}

export function isPaperSize(rect: Rect4): boolean {
  return paperOfSize(rect, [...papers, ...metricPapers]) !== undefined;
}

function paperOfSize([left, bottom, right, top]: Rect4, known = papers): Paper | undefined {
  const isClose = (a: number, b: number) => Math.abs(a - b) <= LIMITS_TOLERANCE;
  return known.find(
    ({ width, height }) => isClose(width, right - left) && isClose(height, top - bottom),
  );
}

function nextWholeInch(length: number): number {
  // 36.0000001 is 36 inches in another unit.
  return Math.ceil(length - 0.0001);
}

/** "24 × 36": the shorter side first */
function paperText({ width, height }: Paper): string {
  const sides = [Math.min(width, height), Math.max(width, height)];
  return sides.map((side) => (Number.isInteger(side) ? String(side) : side.toFixed(1))).join(" × ");
}
