import type {
  DrawLayer,
  DrawPrimitive,
  LineStyle,
  RectPrimitive,
} from "../../../foundations/model/drawing/drawPrimitives";
import { mirrorPrimitives } from "../../../foundations/model/drawing/mirrorPrimitives";
import { rotatePrimitives } from "../../../foundations/model/drawing/rotatePrimitives";
import { type Box, boundsBox, boxCentre } from "../../../foundations/model/geometry/boxes";
import {
  pointBounds,
  rotateAboutPoint,
  rotatedRectCorners,
} from "../../../foundations/model/geometry/planeGeometry";
import { isAnnotation, type TagListEntry } from "../../../foundations/model/markup/annotation";
import { drawAnnotation } from "../../../foundations/model/markup/drawAnnotation";
import { markupTypes } from "../../../foundations/model/markup/markupTypes";
import type {
  Annotation,
  ComponentKind,
  PhysicalView,
  SceneComponent,
  UvBounds,
  UvPoint,
} from "../../../foundations/model/scene";
import type { DisplayUnits } from "../../../foundations/model/text/lengths";
import { builtInPartIdOf } from "../../../library/model/parts/elevationParts";
import { hasOutlet } from "../components/componentVisibility";
import {
  drawModulePieces,
  isSeenMirrored,
  isTakenApart,
  pictureView,
} from "../components/drawingModules";
import { figureImage, figureRect, figureSexOfPart } from "../components/personFigures";
import { mountDrawingKind, mountShapes } from "./mountDrawings";
import { rackDrawInfo, rackDrawing, rackItemFront, rackItemSide } from "./rackDrawings";
import type { HeightLine } from "./texts/heightPlacement";
import type { WaitingLabel } from "./texts/labelPlacement";
import { waitingName } from "./texts/nameLabels";
import { inkObstacles, type Obstacle, type PlacedText } from "./texts/textRoom";
import {
  componentLabelColor,
  type LabelSpec,
  movedLabel,
  outletLabelColor,
  type TextHeights,
} from "./texts/viewLabels";
import { componentHeights } from "./viewDimensions";
import { emptyBounds, extendByBounds, extendByBox, extendByShape } from "./viewExtents";

/** All that the picture of one component depends on, beside the component itself. */
export interface ComponentPlace extends TextHeights {
  view: PhysicalView;
  /** Its box in the view */
  box: Box;
  /** Turned to this end of its wall, it shows its side in the elevation. */
  facing?: SceneComponent["sideways"];
  /** What its label reads; empty without a label. */
  label: string;
  /** Follows the name on its panel in a rack, where others have the same. */
  refId: string | undefined;
  /** Size of its label, in points. */
  textSize: number | undefined;
  textScale: number;
  /** Of heights, as of all labels that have no size of their own */
  textHeight: number;
  units: DisplayUnits;
  /** The power receptacle stands at the left edge, as the view looks at the wall from behind. */
  outletAtLeft: boolean;
  /** Rows of a tag key */
  legendEntries?: readonly TagListEntry[];
}

export interface DrawnComponent {
  shapes: DrawPrimitive[];
  /** The names that the user has moved */
  movedNames: PlacedText[];
  /** Those that go wherever there is room */
  waitingNames: WaitingLabel[];
  rect: Box;
  /** What texts keep clear of */
  taken: Obstacle[];
  reach: UvBounds;
  /** Not all of them are shown; see `shownHeights`. */
  heights: HeightLine[];
}

export function drawComponent(component: SceneComponent, place: ComponentPlace): DrawnComponent {
  const rect = componentRect(component, place);
  const room = turnedBox(rect, planRotation(component, place));
  const drawn: DrawnComponent = {
    shapes: [],
    movedNames: [],
    waitingNames: [],
    rect,
    taken: [],
    reach: emptyBounds(),
    heights: componentHeights({ ...place, component, rect }),
  };

  extendByBox(drawn.reach, room);

  const { annotation } = component;
  if (annotation && isAnnotation(component)) {
    drawn.shapes = markupShapes(component, annotation, { ...place, box: rect });
    drawn.taken = markupObstacles(annotation, room, drawn.shapes);
    for (const shape of drawn.shapes) extendByShape(drawn.reach, shape);
  } else if (isTakenApart(component)) {
    // Its pieces stand on its wall as markup of their own.
  } else if (component.modulePieces?.length && shownSide(place) === component.moduleView) {
    const { layer: fileLayer } = bodyStyles[component.kind];
    drawn.shapes = drawModulePieces(component, rect, place).map((shape) => ({
      ...shape,
      fileLayer,
    }));
    mirrorPicture(drawn, place);
    drawn.taken = [room];
    for (const shape of drawn.shapes) extendByShape(drawn.reach, shape);
    drawn.shapes.push(pickTarget(bodyRect(component, rect)));
  } else {
    drawn.shapes = bodyShapes(component, rect, place);
    mirrorPicture(drawn, place);
    drawn.taken = [room];
    if (hasOutlet(component)) addOutlet(drawn, component, { ...place, box: rect });
    if (place.label) addName(drawn, component, { ...place, box: room });
  }
  return drawn;
}

/** The view whose picture of the component this one shows */
function shownSide({ view, facing }: ComponentPlace): PhysicalView {
  return pictureView(view, facing);
}

function mirrorPicture({ shapes, rect }: DrawnComponent, { view, facing }: ComponentPlace): void {
  if (isSeenMirrored(view, facing)) mirrorPrimitives(shapes, boxCentre(rect).u);
}

/** People are drawn in their own proportions, whatever the width of their box. */
function componentRect({ kind, partId }: SceneComponent, { view, box }: ComponentPlace): Box {
  return kind === "person" && view !== "plan" ? figureRect(box, figureSexOfPart(partId)) : box;
}

/** Components turn about the vertical: only a plan shows it. */
function planRotation({ rotationDeg = 0 }: SceneComponent, { view }: ComponentPlace): number {
  return view === "plan" ? rotationDeg : 0;
}

// ── Markup ───────────────────────────────────────────────────────────────────

function markupShapes(
  { id, label, textSize, rotationDeg = 0 }: SceneComponent,
  annotation: Annotation,
  { box, view, textScale, units, legendEntries }: ComponentPlace,
): DrawPrimitive[] {
  const text = annotation.text ?? label;
  const shapes = drawAnnotation({
    ...annotation,
    ...box,
    id,
    ownerId: id,
    text,
    textSize,
    view,
    textScale,
    units,
    legendEntries,
  });
  const center = boxCentre(box);
  rotatePrimitives(shapes, center.u, center.v, rotationDeg);
  return shapes;
}

/** Between the lines of all other markup things have their names, as in a room drawn with Box. */
function markupObstacles(
  { annotationType }: Annotation,
  room: Box,
  shapes: readonly DrawPrimitive[],
): Obstacle[] {
  const ink = inkObstacles(shapes);
  return markupTypes[annotationType].isNote ? [{ kind: "text", ...room }, ...ink] : ink;
}

// ── Bodies ───────────────────────────────────────────────────────────────────

interface BodyStyle {
  layer: DrawLayer;
  stroke: string;
  style?: LineStyle;
  inset?: number;
}

const bodyStyles: Readonly<Record<ComponentKind, BodyStyle>> = {
  display: { layer: "DISPLAY", stroke: "#2563eb", inset: 1.5 },
  touchPanel: { layer: "TOUCHPANEL", stroke: "#2563eb" },
  rack: { layer: "RACK", stroke: "#374151" },
  rackItem: { layer: "RACK", stroke: "#6b7280" },
  mount: { layer: "MOUNT", stroke: "#9ca3af", style: "dashed" },
  backbox: { layer: "BACKBOX", stroke: "#111827", style: "dashed", inset: 0.75 },
  gang: { layer: "BOXES", stroke: "#111827" },
  outlet: { layer: "POWER", stroke: "#d32f2f" },
  junction: { layer: "BOXES", stroke: "#111827" },
  ceiling: { layer: "REFERENCE", stroke: "#9ca3af", style: "thinDashed" },
  person: { layer: "REFERENCE", stroke: "#374151" },
  generic: { layer: "BOXES", stroke: "#111827" },
  annotation: { layer: "ANNOTATION", stroke: "#111827" },
};

function bodyRect({ id, kind }: SceneComponent, rect: Box, rotate = 0): RectPrimitive {
  const { x, y, w, h } = rect;
  return {
    kind: "rect",
    id: `comp-${id}`,
    style: "solid",
    ...bodyStyles[kind],
    componentId: id,
    x,
    y,
    w,
    h,
    ...(rotate && { rotate }),
  };
}

/** The body of a component that has a drawing of its own: unseen, it takes the presses. */
function pickTarget({ stroke, inset, ...body }: RectPrimitive): RectPrimitive {
  return { ...body, style: "solid", hitOnly: true };
}

function bodyShapes(component: SceneComponent, rect: Box, place: ComponentPlace): DrawPrimitive[] {
  const body = bodyRect(component, rect, planRotation(component, place));
  const view = shownSide(place);
  if (view === "plan") return [body];
  const drawing = detailedDrawing(component, place, view);
  if (drawing) {
    const target = pickTarget(body);
    return [...drawing, component.kind === "mount" ? { ...target, passThroughFill: true } : target];
  }
  // What is mounted behind a display or panel stays within reach.
  const isFrame = ["display", "touchPanel", "mount"].includes(component.kind);
  return [isFrame ? { ...body, passThroughFill: true } : body];
}

/** Racks, mounts and people look like themselves; everything else is a plain box. */
function detailedDrawing(
  component: SceneComponent,
  { box, refId }: ComponentPlace,
  view: Exclude<PhysicalView, "plan">,
): DrawPrimitive[] | null {
  const { id, kind, ruCount = 1, labelLines = [] } = component;
  switch (kind) {
    case "mount": {
      const drawing = mountDrawingKind(builtInPartIdOf(component));
      if (!drawing) return null;
      const shapes = mountShapes(view, box, { drawing, componentId: id });
      return shapes.map((shape) =>
        shape.kind === "rect" ? { ...shape, passThroughFill: true } : shape,
      );
    }
    case "rack": {
      const info = rackDrawInfo(component);
      return info && rackDrawing(view, box, info);
    }
    case "rackItem":
      return view === "elevation"
        ? rackItemFront(box, {
            componentId: id,
            ruCount: Math.max(1, ruCount),
            labelLines: withRefId(labelLines, refId),
          })
        : rackItemSide(box, id);
    case "person":
      return [figureImage(component, box)];
    case "display":
    case "backbox":
    case "gang":
    case "outlet":
    case "junction":
    case "ceiling":
    case "touchPanel":
    case "generic":
    case "annotation":
      return null;
  }
}

function withRefId(lines: readonly string[], refId: string | undefined): readonly string[] {
  const first = lines.findIndex((line) => line.trim() !== "");
  return refId && first >= 0 ? lines.with(first, `${lines[first]?.trim()} ${refId}`) : lines;
}

// ── Receptacle and labels ────────────────────────────────────────────────────

const OUTLET_INSET = 1;

/** The power receptacle that a backbox brings with it */
function addOutlet(drawn: DrawnComponent, component: SceneComponent, place: ComponentPlace): void {
  const { id, outletLabelOffset } = component;
  const rotate = planRotation(component, place);
  const outlet = outletRect(place.box, place.outletAtLeft, rotate);
  const box = turnedBox(outlet, rotate);
  extendByBox(drawn.reach, box);
  drawn.taken.push(box);
  drawn.shapes.push({
    kind: "rect",
    id: `power-${id}`,
    layer: "POWER",
    style: "solid",
    stroke: outletLabelColor,
    ...outlet,
    ...(rotate && { rotate }),
  });
  const spec: LabelSpec = {
    id: `recept-${id}`,
    text: "Outlet",
    color: outletLabelColor,
    owner: { kind: "component", id, labelKey: "outlet" },
    textSize: place.textSize,
    outlined: place.view === "plan",
  };
  placeName(drawn, spec, { ...place, box, offset: outletLabelOffset?.[place.view] });
}

function outletRect(box: Box, atLeft: boolean, rotate: number): Box {
  const [w, h] = [Math.min(2.25, 0.3 * box.w), Math.min(4, 0.6 * box.h)];
  const center = boxCentre(box);
  const u = atLeft ? box.x + OUTLET_INSET + w / 2 : box.x + box.w - OUTLET_INSET - w / 2;
  const at = rotateAboutPoint(u, center.v, center.u, center.v, rotate);
  return { x: at.u - w / 2, y: at.v - h / 2, w, h };
}

function addName(drawn: DrawnComponent, component: SceneComponent, place: ComponentPlace): void {
  const { id, kind, labelOffset } = component;
  const spec: LabelSpec = {
    id,
    text: place.label,
    color: componentLabelColor(kind),
    owner: { kind: "component", id },
    textSize: place.textSize,
    outlined: place.view === "plan",
  };
  placeName(drawn, spec, { ...place, offset: labelOffset?.[place.view] });
}

/** A name that the user has moved stays there; any other waits until all else is known. */
function placeName(
  drawn: DrawnComponent,
  spec: LabelSpec,
  { box, offset, ...heights }: TextHeights & { box: Box; offset: UvPoint | undefined },
): void {
  if (!offset) {
    drawn.waitingNames.push(waitingName(spec, box));
    return;
  }
  const moved = movedLabel(spec, { box, offset }, heights);
  drawn.movedNames.push(moved);
  drawn.taken.push(...moved.taken);
  extendByBounds(drawn.reach, moved.reach);
}

/** The upright box round one that is turned */
function turnedBox({ x, y, w, h }: Box, rotate: number): Box {
  return rotate ? boundsBox(pointBounds(rotatedRectCorners(x, y, w, h, rotate))) : { x, y, w, h };
}
