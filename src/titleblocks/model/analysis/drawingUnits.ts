/*
 * Brings a drawing to inches, so that later steps can compare its lengths with fixed inch values.
 * The unit code of the drawing gives the factor; if the code is not in the table, the larger side
 * of the lines decides between millimetres and inches, and a finding tells which was taken.
 */
import { millimetresPerDxfUnit } from "../../../foundations/model/dxf/dxfPairs";
import type { DxfPoint } from "../../../foundations/model/dxf/dxfTables";
import type { Rect4 } from "../../../foundations/model/scene";
import type { DxfText } from "../dxf/dxfText";
import type { DxfReadResult } from "../dxf/readDxfDrawing";
import type { TitleBlockFinding } from "../titleBlockDraft";
import { boundsOfPoints } from "./rectangles";

/** No title block is larger, in inches. */
const LARGEST_IN_INCHES = 80;

/** The same drawing with all lengths in inches; a drawing that names no unit tells it by its size. */
export function drawingInInches(read: DxfReadResult): {
  drawing: DxfReadResult;
  findings: TitleBlockFinding[];
} {
  const known = millimetresPerDxfUnit[read.insUnits];
  // With millimetres the factor is 1 / 25.4, so 914.4 becomes 36.
  if (known !== undefined) return { drawing: scaledDrawing(read, known / 25.4), findings: [] };
  // Only lines are measured, not texts. A sheet 841 units wide is over 80 and becomes 33.1 inches;
  // one 36 wide stays as it is.
  const [left, bottom, right, top] = boundsOfPoints(read.lines.flatMap(({ points }) => points));
  return Math.max(right - left, top - bottom) > LARGEST_IN_INCHES
    ? {
        drawing: scaledDrawing(read, 1 / 25.4),
        findings: [
          {
            level: "check",
            text: "The drawing has no units set. Its size reads as millimetres.",
          },
        ],
      }
    : {
        drawing: read,
        findings: [
          { level: "note", text: "The drawing has no units set. Its size reads as inches." },
        ],
      };
}

function scaledDrawing(read: DxfReadResult, factor: number): DxfReadResult {
  const scaledPoints = (points: readonly DxfPoint[]) =>
    points.map(([x, y]): DxfPoint => [x * factor, y * factor]);
  const scaledText = (text: DxfText): DxfText => ({
    ...text,
    x: text.x * factor,
    y: text.y * factor,
    height: text.height * factor,
    wrapWidth: text.wrapWidth * factor,
  });
  // Each length needs its own line here; one that is only spread keeps its old unit. The unit code
  // is carried over unchanged, so a drawing must not be converted twice.
  return {
    ...read,
    lines: read.lines.map((line) => ({
      ...line,
      points: scaledPoints(line.points),
      width: line.width * factor,
    })),
    texts: read.texts.map(scaledText),
    attribs: read.attribs.map(scaledText),
    logoMarks: read.logoMarks.map(scaledPoints),
    limits: read.limits && (read.limits.map((length) => length * factor) as Rect4),
  };
}
