import type { Rect4, TemplateLine } from "../../../foundations/model/scene";
import type { DxfLine, DxfReadResult } from "../dxf/readDxfDrawing";
import { isPaperSize } from "./designPaper";
import { boundsOfPoints, isSameLength, type PlanePoint } from "./rectangles";
import { findRules } from "./rules";
import { findBorder, findFrames } from "./sheetFrames";

/** Thinner lines vanish in print. */
const THINNEST_LINE = 0.003;
/** Points that one line of a template may have */
const LONGEST_LINE = 2000;

/**
 * Some draw the edge of the paper round the border of the sheet. It is no line of the title block,
 * but tells where the border lies on the paper.
 */
export function withoutPaperEdge(drawing: DxfReadResult): DxfReadResult {
  const frames = findFrames(findRules(drawing.lines), boundsOfLines(drawing.lines));
  const [edge] = frames;
  const border = findBorder(frames, [...drawing.texts, ...drawing.attribs]);
  if (!edge || border === edge || !isPaperSize(edge.rect)) return drawing;
  const lines = drawing.lines.flatMap((line) =>
    linePieces(line.points, edge.rect).map((points) => ({ ...line, points })),
  );
  return { ...drawing, lines, limits: edge.rect };
}

export function boundsOfLines(lines: readonly DxfLine[]): Rect4 {
  return boundsOfPoints(lines.flatMap(({ points }) => points));
}

/** The extents of the lines that end where they begin. */
export function closedShapes(lines: readonly TemplateLine[]): Rect4[] {
  return lines.flatMap(({ points, closed }) => {
    const [first, last] = [points[0], points.at(-1)];
    const endsAtStart =
      first && last && points.length > 3 && first.every((c, i) => isSameLength(c, last[i] ?? 0));
    return closed || endsAtStart ? [boundsOfPoints(points)] : [];
  });
}

/** The lines of a drawing, without those that draw its border: the template has that by itself. */
export function templateLines(
  lines: readonly DxfLine[],
  border: Rect4 | undefined,
): TemplateLine[] {
  return lines.flatMap(({ points, width }) =>
    linePieces(points, border).map((piece) => ({
      points: piece,
      lineWidth: Math.max(THINNEST_LINE, width),
    })),
  );
}

function linePieces(points: readonly PlanePoint[], border: Rect4 | undefined): PlanePoint[][] {
  const pieces: PlanePoint[][] = [];
  let piece: PlanePoint[] = [];
  for (const [i, point] of points.entries()) {
    const last = points[i - 1];
    const isCut = last && border && liesOnBorder(last, point, border);
    if (isCut || piece.length === LONGEST_LINE) {
      pieces.push(piece);
      piece = isCut || !last ? [] : [last];
    }
    piece.push(point);
  }
  return [...pieces, piece].filter(({ length }) => length > 1);
}

function liesOnBorder(a: PlanePoint, b: PlanePoint, [left, bottom, right, top]: Rect4): boolean {
  const isAt = (axis: 0 | 1, edge: number) =>
    isSameLength(a[axis], edge) && isSameLength(b[axis], edge);
  return isAt(0, left) || isAt(0, right) || isAt(1, bottom) || isAt(1, top);
}
