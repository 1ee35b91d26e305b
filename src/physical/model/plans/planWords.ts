/*
 * Boxes the text pieces of a vector background on the plan. The first line of such a piece serves
 * as its outline, which is transformed before it is boxed, so slanted text gets an upright box
 * larger than itself.
 */
import { keepValues } from "../../../foundations/model/editing/keptValues";
import { type Box, boundsBox } from "../../../foundations/model/geometry/boxes";
import { pointBounds } from "../../../foundations/model/geometry/planeGeometry";
import type { PlanUnderlay } from "../../../foundations/model/scene";
import { vectorIndex } from "../pdf/pdfVectorIndex";
import { planPoints } from "../pdf/pieceSearch";
import { isVectorUnderlay } from "./underlays";

const keepWords = keepValues<readonly Box[]>();

/** Where the words of a background stand on its plan, such as the names of rooms */
export function planWords(underlay: PlanUnderlay): readonly Box[] {
  if (!underlay.visible || !isVectorUnderlay(underlay)) return [];
  const { pdfVector, transform } = underlay;
  // Equal transforms in different objects give the same key; another place, scale or angle gives a
  // new one.
  return keepWords(pdfVector, { key: JSON.stringify(transform) }, () =>
    vectorIndex(pdfVector).pieces.flatMap(({ text, lines: [outline] }) =>
      text && outline ? boundsBox(pointBounds(planPoints(outline, transform))) : [],
    ),
  );
}
