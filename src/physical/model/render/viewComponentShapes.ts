import type {
  DrawLayer,
  DrawPrimitive,
  LineStyle,
  RectPrimitive,
} from "../../../foundations/model/drawing/drawPrimitives";
import type { LabelRequest } from "../../../foundations/model/drawing/labelPlacement";
import { rotatePrimitives } from "../../../foundations/model/drawing/rotatePrimitives";
import { type Box, boxCentre } from "../../../foundations/model/geometry/boxes";
import { rotateAboutPoint } from "../../../foundations/model/geometry/planeGeometry";
import { isAnnotation, type TagListEntry } from "../../../foundations/model/markup/annotation";
import { drawAnnotation } from "../../../foundations/model/markup/drawAnnotation";
import type {
  Annotation,
  ComponentKind,
  PhysicalView,
  SceneComponent,
  UvBounds,
  UvPoint,
} from "../../../foundations/model/scene";
import type { DisplayUnits } from "../../../foundations/model/text/lengths";
import { pointsToModelInches } from "../../../foundations/model/text/textSizes";
import { builtInPartIdOf } from "../../../library/model/parts/elevationParts";
import { hasOutlet } from "../components/componentVisibility";
import { drawModulePieces } from "../components/drawingModules";
import { figureImage, figureRect, figureSexOfPart } from "../components/personFigures";
import { mountDrawingKind, mountShapes } from "./mountDrawings";
import { outlineBoxes } from "./outlineBoxes";
import { rackDrawInfo, rackDrawing, rackItemFront, rackItemSide } from "./rackDrawings";
import { componentHeights, type HeightLine } from "./viewDimensions";
import { emptyBounds, extendByBounds, extendByBox, extendByShape } from "./viewExtents";
import { componentLabelColor, type LabelSpec, movedLabel, outletLabelColor } from "./viewLabels";

/** All that the picture of one component depends on, beside the component itself. */
export interface ComponentPlace {
  view: PhysicalView;
  /** Its box in the view */
  box: Box;
  /** What its label reads; empty without a label. */
  label: string;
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
  /** The component's own shapes, then the labels that the user has moved. */
  shapes: DrawPrimitive[];
  rect: Box;
  /** What labels and dimension lines keep clear of */
  taken: Box[];
  reach: UvBounds;
  /** Labels that go wherever there is room. */
  waitingLabels: LabelRequest[];
  /** What displays hang on and in front of */
  isBehind: boolean;
  /** Not all of them are shown; see `shownHeights`. */
  heights: HeightLine[];
}

export function drawComponent(component: SceneComponent, place: ComponentPlace): DrawnComponent {
  const rect = componentRect(component, place);
  const reach = emptyBounds();
  extendByBox(reach, rect, planRotation(component, place));
  const heights = componentHeights({ ...place, component, rect });
  const drawn: DrawnComponent = {
    shapes: [],
    rect,
    taken: [rect],
    reach,
    waitingLabels: [],
    isBehind: component.kind === "mount" || component.kind === "backbox",
    heights,
  };

  const { annotation } = component;
  if (annotation && isAnnotation(component)) {
    drawn.shapes = markupShapes(component, annotation, { ...place, box: rect });
    if (isOutline(annotation)) drawn.taken = outlineBoxes(drawn.shapes);
    for (const shape of drawn.shapes) extendByShape(reach, shape);
  } else if (component.moduleEditing) {
    // Its pieces stand on the drawing as markup of their own.
  } else if (component.modulePieces?.length && place.view === component.moduleView) {
    drawn.shapes = drawModulePieces(component, rect, place);
    for (const shape of drawn.shapes) extendByShape(reach, shape);
    drawn.shapes.push(pickTarget(bodyRect(component, rect)));
  } else {
    drawn.shapes = bodyShapes(component, rect, place);
    if (hasOutlet(component)) addOutlet(drawn, component, place);
    if (place.label) addLabel(drawn, component, place);
  }
  return drawn;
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

/** Whether things can stand inside of it, as in a room drawn with Box. */
function isOutline({ annotationType: type }: Annotation): boolean {
  return !["text", "callout", "tag", "tagKey", "graphic"].includes(type);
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
  if (place.view === "plan") return [body];
  const drawing = detailedDrawing(component, place.box, place.view);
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
  box: Box,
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
        ? rackItemFront(box, { componentId: id, ruCount: Math.max(1, ruCount), labelLines })
        : rackItemSide(box, id);
    case "person":
      return [figureImage(component, box)];
    default:
      return null;
  }
}

// ── Receptacle and labels ────────────────────────────────────────────────────

const OUTLET_INSET = 1;

/** The power receptacle that a backbox brings with it */
function addOutlet(drawn: DrawnComponent, component: SceneComponent, place: ComponentPlace): void {
  const { id, outletLabelOffset } = component;
  const rotate = planRotation(component, place);
  const outlet = outletRect(drawn.rect, place.outletAtLeft, rotate);
  extendByBox(drawn.reach, outlet, rotate);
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
  };
  placeLabel(drawn, spec, { box: outlet, offset: outletLabelOffset?.[place.view], place });
}

function outletRect(box: Box, atLeft: boolean, rotate: number): Box {
  const [w, h] = [Math.min(2.25, 0.3 * box.w), Math.min(4, 0.6 * box.h)];
  const center = boxCentre(box);
  const u = atLeft ? box.x + OUTLET_INSET + w / 2 : box.x + box.w - OUTLET_INSET - w / 2;
  const at = rotateAboutPoint(u, center.v, center.u, center.v, rotate);
  return { x: at.u - w / 2, y: at.v - h / 2, w, h };
}

function addLabel(drawn: DrawnComponent, component: SceneComponent, place: ComponentPlace): void {
  const { id, kind, labelOffset } = component;
  const bounds = emptyBounds();
  extendByBox(bounds, drawn.rect, planRotation(component, place));
  const { minU: x, minV: y, maxU, maxV } = bounds;
  const spec: LabelSpec = {
    id,
    text: place.label,
    color: componentLabelColor(kind),
    owner: { kind: "component", id },
    textSize: place.textSize,
  };
  const box = { x, y, w: maxU - x, h: maxV - y };
  placeLabel(drawn, spec, { box, offset: labelOffset?.[place.view], place });
}

/** A label that the user has moved stays there; any other waits until all boxes are known. */
function placeLabel(
  drawn: DrawnComponent,
  spec: LabelSpec,
  { box, offset, place }: { box: Box; offset: UvPoint | undefined; place: ComponentPlace },
): void {
  if (!offset) {
    drawn.waitingLabels.push({ ...spec, box });
    return;
  }
  const heightOf = pointsToModelInches(place.textScale);
  const label = movedLabel(spec, { box, offset }, heightOf);
  drawn.shapes.push(...label.shapes);
  drawn.taken.push(label.frame);
  extendByBounds(drawn.reach, label.reach);
}
