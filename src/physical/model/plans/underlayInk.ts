import { lineInk } from "../../../foundations/model/drawing/inkBoxes";
import { type Box, boundsBox, boxesTouch } from "../../../foundations/model/geometry/boxes";
import type { PdfVector, PlanUnderlay, UvBounds, UvPoint } from "../../../foundations/model/scene";
import { vectorIndex } from "../pdf/pdfVectorIndex";
import { piecesInRect, planPoints } from "../pdf/pieceSearch";
import { emptyBounds, extendBounds } from "../render/viewExtents";
import { isVectorUnderlay, underlayWorldBounds, type VectorUnderlay } from "./underlays";
import { underlayToPlan } from "./underlayTransforms";

/**
 * The room that the lines, texts and pictures of a background take in an area of its plan. Slanted
 * lines are taken in pieces that rise by no more than `longestRise`.
 */
export function underlayInk(underlay: PlanUnderlay, area: UvBounds, longestRise: number): Box[] {
  const shown = underlayWorldBounds(underlay);
  const within = boundsBox(area);
  if (!shown || !boxesTouch(boundsBox(shown), within)) return [];
  // A picture may have something anywhere.
  if (underlay.kind === "raster") return [boundsBox(shown)];
  const lines = isVectorUnderlay(underlay) ? pieceLines(underlay, area) : drawnLines(underlay);
  return lines
    .filter((points) => boxesTouch(boxRound(points), within))
    .flatMap((points) => lineInk(points, longestRise))
    .filter((box) => boxesTouch(box, within));
}

function pieceLines({ pdfVector, transform }: VectorUnderlay, area: UvBounds): UvPoint[][] {
  const { pieces } = vectorIndex(pdfVector);
  return piecesInRect(pdfVector, transform, { rect: area, mode: "touching" })
    .flatMap((id) => pieces[id] ?? [])
    .filter(({ image, style }) => image || !isPaper(pdfVector, style))
    .flatMap(({ lines, closed }) =>
      lines.map((line, i) => {
        const points = planPoints(line, transform);
        return closed[i] ? [...points, ...points.slice(0, 1)] : points;
      }),
    );
}

/** A white area without an outline can't be told from the paper under it. */
function isPaper({ styles }: PdfVector, style: number): boolean {
  const { stroke, fill } = styles[style] ?? {};
  return !stroke && (!fill || fill === "#ffffff");
}

function drawnLines(underlay: PlanUnderlay): UvPoint[][] {
  if (underlay.kind !== "dxf") return [];
  const { vectors, hiddenLayers, transform } = underlay;
  return vectors
    .filter(({ layer }) => !hiddenLayers?.includes(layer))
    .map(({ points }) => points.map(({ x, y }) => underlayToPlan(transform, x, y)));
}

function boxRound(points: readonly UvPoint[]): Box {
  const extent = emptyBounds();
  for (const point of points) extendBounds(extent, point);
  return boundsBox(extent);
}
