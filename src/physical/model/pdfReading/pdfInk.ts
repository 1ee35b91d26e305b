/*
 * Turns what the page has set into a look: whether a stroke or fill shows at all, and with what
 * colour, width, dash and opacity. An opacity is the product of the state's own alpha with those
 * of its mask and group, and the tests for visibility use the same rounded product as the style.
 * InkStyles passes that look to the style table and remembers the last answer.
 */
import { matrixScale } from "../../../foundations/model/geometry/matrices";
import type { VectorStyle } from "../../../foundations/model/scene";
import { roundHundredths } from "../../../foundations/model/text/lengths";
import { type StyleTable, vectorUnitsPerPt } from "../pdf/pdfVector";
import { type GraphicsState, transparent } from "./pdfGraphicsState";

/** How paths and texts look that are painted with what the page has set. */

const FAINTEST = 0.05;

export function hasStroke(state: GraphicsState): boolean {
  // The rounded opacity must exceed the limit: 0.0504 becomes 0.05 and counts as no stroke.
  return state.stroke !== transparent && strokeOpacity(state) > FAINTEST;
}

export function hasFill(state: GraphicsState): boolean {
  // A pattern fills in place of the colour, so a transparent fill that has one still paints.
  return (state.fill !== transparent || state.pattern !== null) && fillOpacity(state) > FAINTEST;
}

function strokeOpacity({ strokeAlpha, maskAlpha, groupAlpha }: GraphicsState): number {
  return roundThousandths(strokeAlpha * maskAlpha * groupAlpha);
}

export function fillOpacity({ fillAlpha, maskAlpha, groupAlpha }: GraphicsState): number {
  return roundThousandths(fillAlpha * maskAlpha * groupAlpha);
}

function roundThousandths(value: number): number {
  return Math.round(value * 1000) / 1000;
}

/** What of a path or text is painted */
export interface Ink {
  strokes?: boolean;
  fills?: boolean;
  evenOdd?: boolean;
}

export function inkStyle(state: GraphicsState, { strokes, fills, evenOdd }: Ink): VectorStyle {
  const { matrix, stroke, fill, lineWidth, cap, join, dash } = state;
  // The matrix leads to vector units, hence the division: a width of 3 under a scale of one half
  // comes out as 1.5 points.
  const pointsPerUnit = matrixScale(matrix) / vectorUnitsPerPt;
  const dashPt = dash.map((length) => roundHundredths(length * pointsPerUnit));
  const [ofStroke, ofFill] = [strokeOpacity(state), fillOpacity(state)];
  const blend = state.blend ?? state.groupBlend;
  return {
    ...(strokes && { stroke, width: roundHundredths(lineWidth * pointsPerUnit) }),
    ...(strokes && cap && { cap }),
    ...(strokes && join && { join }),
    ...(strokes && dashPt.some((length) => length > 0) && { dash: dashPt }),
    ...(fills && { fill }),
    ...(fills && evenOdd && { evenOdd }),
    ...(strokes && ofStroke < 1 && { strokeOpacity: ofStroke }),
    ...(fills && ofFill < 1 && { fillOpacity: ofFill }),
    ...(blend && { blend }),
  };
}

/** The places of styles in their table. Most paths look like the one before, and the search is long. */
export class InkStyles {
  private last: { key: string; dash: readonly number[]; style: number } | null = null;

  constructor(private readonly table: StyleTable) {}

  indexOf(state: GraphicsState, ink: Ink): number {
    const { stroke, fill, lineWidth, matrix, dash, cap, join, blend, groupBlend } = state;
    // The key must hold whatever inkStyle reads except the dash, or a path would get the look of
    // the one before.
    const color = `${ink.strokes && stroke} ${strokeOpacity(state)} ${ink.fills && fill}`;
    const line = `${lineWidth} ${matrixScale(matrix)} ${cap} ${join}`;
    const key = `${color} ${fillOpacity(state)} ${ink.evenOdd} ${blend ?? groupBlend} ${line}`;
    // The dash is compared by identity: an equal list set anew costs one more search, but never a
    // wrong style.
    if (this.last?.key === key && this.last.dash === dash) return this.last.style;
    const style = this.table.indexOf(inkStyle(state, ink));
    this.last = { key, dash, style };
    return style;
  }
}
