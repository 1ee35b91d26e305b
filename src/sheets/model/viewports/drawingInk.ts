import type { DrawPrimitive } from "../../../foundations/model/drawing/drawPrimitives";
import { inkBoxes, lineInk } from "../../../foundations/model/drawing/inkBoxes";
import { oncePerRecord } from "../../../foundations/model/editing/keptValues";
import {
  type Box,
  boundsBox,
  boxesTouch,
  growBox,
} from "../../../foundations/model/geometry/boxes";
import { drawAnnotation } from "../../../foundations/model/markup/drawAnnotation";
import { boundaryScale } from "../../../foundations/model/paper/paperSizes";
import type {
  Point,
  Scene,
  SheetAnnotation,
  UvBounds,
  Wallplate,
  WallTag,
} from "../../../foundations/model/scene";
import { underlayInk } from "../../../physical/model/plans/underlayInk";
import { emptyBounds, extendByBox } from "../../../physical/model/render/viewExtents";
import { tagBubbleCenter, tagBubbleReach } from "../../../physical/model/wallTags/wallTagGeometry";
import { wallTagShapes } from "../../../physical/model/wallTags/wallTagShapes";
import { platePixelsPerInch, plateSize } from "../../../plates/model/plateTypes";
import { drawnWires } from "../../../schematic/model/drawing/drawnWires";
import type { ViewportContent } from "./viewportContent";

/**
 * The room that the lines and texts in a viewport take, in an area of the drawing. Both are in the
 * drawing's own units, with v up.
 */
export function drawingInk(scene: Scene, content: ViewportContent, area: UvBounds): Box[] {
  const within = boundsBox(area);
  const near = contentInk(content).filter((box) => boxesTouch(box, within));
  const plan = content.kind === "shapes" ? content.plan : null;
  if (!plan) return near;
  const rise = longestRise(content);
  const tags = inkBoxes(wallTagShapes(scene, plan), rise).filter((box) => boxesTouch(box, within));
  return [...near, ...tags, ...(plan.underlay ? underlayInk(plan.underlay, area, rise) : [])];
}

/**
 * Whether an area shows the bare room at most, though there are things in other places of the
 * drawing.
 */
export function isDeserted(scene: Scene, content: ViewportContent, area: UvBounds): boolean {
  const things = thingsOf(content);
  return contentInk(things).length > 0 && drawingInk(scene, things, area).length === 0;
}

/** Whether a schematic has nothing on it, as when all was moved to another page. */
export function isEmptySchematic(content: ViewportContent): boolean {
  return content.kind === "schematic" && contentInk(content).length === 0;
}

/** The drawing without wall, floor and ceiling */
const thingsOf = oncePerRecord(
  (content: ViewportContent): ViewportContent =>
    content.kind === "shapes"
      ? { ...content, shapes: content.shapes.filter(belongsToThing) }
      : content,
);

function belongsToThing(shape: DrawPrimitive): boolean {
  const { componentId, highlightId, owner } = shape;
  const connectionId = shape.kind === "polyline" ? shape.connectionId : undefined;
  return Boolean(componentId ?? highlightId ?? owner ?? connectionId);
}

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

const PLATE_AIR = 0.1;

/** The face of a plate and its margin, wider on each side where notes lie beside them */
export function boundsWithNotes(
  face: UvBounds,
  { annotations, plateType }: Wallplate,
  printScale: number,
): UvBounds {
  // In pixels, with v down
  const ink = emptyBounds();
  const shapes = annotations.flatMap((mark) => markupShapes(mark, printScale * platePixelsPerInch));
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

/** Fine enough for a look at a whole sheet */
function longestRise({ bounds }: ViewportContent): number {
  return Math.max(bounds.maxU - bounds.minU, bounds.maxV - bounds.minV) / 200;
}

const contentInk = oncePerRecord((content: ViewportContent): readonly Box[] => {
  switch (content.kind) {
    case "shapes":
      return inkBoxes(content.shapes, longestRise(content));
    case "plate":
      return content.plate ? [{ x: 0, y: 0, ...plateSize(content.plate.plateType) }] : [];
    case "schematic":
      return schematicInk(content).map(({ x, y, w, h }) => ({ x, y: -y - h, w, h }));
  }
});

/** With v down, as on the page */
function schematicInk(content: ViewportContent & { kind: "schematic" }): Box[] {
  const { page, routed, cableLabelPlacement } = content.model;
  const { flags, routes } = drawnWires(page, routed, cableLabelPlacement);
  const rise = longestRise(content);
  const inkOf = (points: readonly Point[]) =>
    lineInk(
      points.map(({ x, y }) => ({ u: x, v: y })),
      rise,
    );
  const blocks = [...page.blocks.values()].flatMap((block) => [block, block.label ?? []].flat());
  const markup = (content.page?.annotations ?? []).flatMap((mark) =>
    markupShapes(mark, boundaryScale),
  );
  return [
    ...blocks,
    ...[...routes.values()].flatMap(inkOf),
    ...flags.flatMap(({ layout }) => inkOf(layout.points)),
    ...inkBoxes(markup, rise),
  ];
}

function markupShapes(mark: SheetAnnotation, textScale: number) {
  const surface = { view: "elevation", yDown: true, textScale } as const;
  return drawAnnotation({ ...mark, ownerId: mark.id, ...surface });
}
