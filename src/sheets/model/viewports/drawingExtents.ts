import type { DrawPrimitive } from "../../../foundations/model/drawing/drawPrimitives";
import { inkBoxes } from "../../../foundations/model/drawing/inkBoxes";
import { growBox } from "../../../foundations/model/geometry/boxes";
import { drawAnnotation } from "../../../foundations/model/markup/drawAnnotation";
import type { UvBounds, Wallplate, WallTag } from "../../../foundations/model/scene";
import { emptyBounds, extendByBox } from "../../../physical/model/render/viewExtents";
import { tagBubbleCenter, tagBubbleReach } from "../../../physical/model/wallTags/wallTagGeometry";
import { platePixelsPerInch, plateSize } from "../../../plates/model/plateTypes";

/** How large drawings are with what lies beside their paper or face, in their own units. */

/** Of a thing that lies beside the paper of its plan, to the edge of the frame. In inches */
const AIR = 12;

/** The paper of a plan, wider on each side where things lie beside it */
export function boundsWithThings(
  paper: UvBounds,
  shapes: readonly DrawPrimitive[],
  markers: readonly WallTag[],
): UvBounds {
  const things = emptyBounds();
  for (const box of inkBoxes(shapes.filter(belongsToThing), Infinity)) extendByBox(things, box);
  for (const marker of markers) {
    extendByBox(things, growBox({ ...tagBubbleCenter(marker), w: 0, h: 0 }, tagBubbleReach));
  }
  return widenedTo(things, paper, AIR);
}

function belongsToThing(shape: DrawPrimitive): boolean {
  const { componentId, highlightId, owner } = shape;
  const connectionId = shape.kind === "polyline" ? shape.connectionId : undefined;
  return Boolean(componentId ?? highlightId ?? owner ?? connectionId);
}

const PLATE_AIR = 0.1;

/** The face of a plate and its margin, wider on each side where notes lie beside them */
export function boundsWithNotes(
  face: UvBounds,
  { annotations, plateType }: Wallplate,
  printScale: number,
): UvBounds {
  // In pixels, with v down
  const ink = emptyBounds();
  const surface = { view: "elevation", yDown: true } as const;
  const textScale = printScale * platePixelsPerInch;
  const shapes = annotations.flatMap((mark) =>
    drawAnnotation({ ...mark, ownerId: mark.id, ...surface, textScale }),
  );
  for (const box of inkBoxes(shapes, Infinity)) extendByBox(ink, box);
  const { h: height } = plateSize(plateType);
  const notes = {
    minU: ink.minU / platePixelsPerInch,
    maxU: ink.maxU / platePixelsPerInch,
    minV: height - ink.maxV / platePixelsPerInch,
    maxV: height - ink.minV / platePixelsPerInch,
  };
  return widenedTo(notes, face, PLATE_AIR);
}

function widenedTo(things: UvBounds, { minU, minV, maxU, maxV }: UvBounds, air: number): UvBounds {
  return {
    minU: things.minU < minU ? things.minU - air : minU,
    minV: things.minV < minV ? things.minV - air : minV,
    maxU: things.maxU > maxU ? things.maxU + air : maxU,
    maxV: things.maxV > maxV ? things.maxV + air : maxV,
  };
}
