import type { ViewProjection } from "../../../foundations/model/canvas/viewState";
import type {
  DimensionPrimitive,
  DrawPrimitive,
} from "../../../foundations/model/drawing/drawPrimitives";
import { type LabelRequest, placeLabels } from "../../../foundations/model/drawing/labelPlacement";
import type { Box } from "../../../foundations/model/geometry/boxResize";
import { growBounds, unionBounds } from "../../../foundations/model/geometry/planeGeometry";
import { annotationShownInView, isAnnotation } from "../../../foundations/model/markup/annotation";
import type {
  Id,
  PhysicalView,
  Scene,
  SceneComponent,
  UvBounds,
} from "../../../foundations/model/scene";
import { type DisplayUnits, displayUnits } from "../../../foundations/model/text/lengths";
import { pointsToModelInches, type TextHeightOf } from "../../../foundations/model/text/textSizes";
import { componentDisplayLabel } from "../components/componentLabel";
import { componentLabelShown, showsInView } from "../components/componentVisibility";
import { tagsInView } from "../components/drawingModules";
import { boxInView, isScenePlanMirrored, sceneProjection } from "../components/viewAxes";
import { underlaySheetFrame } from "../plans/planPaper";
import type { SceneBox } from "../solver/boxGeometry";
import type { SolvedScene } from "../solver/solveScene";
import { viewDrawingScale } from "../walls/drawingScales";
import { tagBubbleSide } from "../walls/wallTagGeometry";
import { allWallTags, wallTagLabelTextSize } from "../walls/wallTags";
import { nearbyBoxes } from "./nearbyBoxes";
import {
  type Backdrop,
  ceilingShapes,
  elevationWall,
  floorShapes,
  planWall,
  sectionCeiling,
  sectionCutMarks,
  sectionWall,
  wallThickness,
} from "./viewBackdrop";
import { type ComponentPlace, type DrawnComponent, drawComponent } from "./viewComponentShapes";
import { type DrawnConnections, drawConnections } from "./viewConnections";
import { ceilingDimension, componentDimensions, dimensionBox } from "./viewDimensions";
import {
  cutExtent,
  elevationXRange,
  emptyBounds,
  extendBounds,
  extendByBounds,
  extendByBox,
  highestTop,
  isEmptyBounds,
  wallDrawingHeight,
} from "./viewExtents";
import { grownBox } from "./viewLabels";

/** The picture of one physical view: screen, sheets and DXF files all draw this list. */
export interface ViewRender {
  view: PhysicalView;
  /** From the bottom up */
  shapes: DrawPrimitive[];
  /** What a view frames to show all of it */
  bounds: UvBounds;
}

export interface ViewRenderOptions {
  /** Model inches for one inch of paper: texts have the same size on every sheet. */
  textScale?: number;
  /** Units of measurements */
  units?: DisplayUnits;
  /** Marks on an elevation what its section shows. */
  sectionMarkers?: boolean;
}

/**
 * Draws a solved scene from the front, from the side or from above. From the bottom up: the wall,
 * markup that lies behind all components, conduits, the components with their labels, dimensions,
 * the section cut, floor and ceiling.
 */
export function renderElevationView(
  solved: SolvedScene<Scene>,
  view: PhysicalView,
  options: ViewRenderOptions = {},
): ViewRender {
  const frame = viewFrame(solved, view, options);
  const backdrop = backdropBehind(frame);
  const connections = drawConnections(
    visibleConnections(solved, frame),
    frame.projection,
    frame.heightOf,
  );
  const components = frame.visible.map(drawnComponents(frame));
  const drawn = [backdrop, connections, ...components].reduce(
    (all, part) => unionBounds(all, part.reach),
    emptyBounds(),
  );
  const { dimensions, reach } = drawDimensions(frame, components, drawn);
  const labels = placeWaitingLabels(frame, { components, connections, dimensions });
  for (const box of labels.boxes) extendByBox(reach, box);

  const shapes = [
    ...backdrop.shapes,
    ...stackedShapes(components, connections, labels.byComponent),
    ...dimensions,
  ];
  if (options.sectionMarkers) addSectionCut(frame, shapes, reach);
  return withFloorAndCeiling(frame, shapes, isEmptyBounds(reach) ? EMPTY_REACH : reach);
}

/** What a view without anything in it shows: room for the first component. */
const EMPTY_REACH: UvBounds = { minU: -48, maxU: 48, minV: 0, maxV: 96 };

// ── What the view looks at ───────────────────────────────────────────────────

interface PlacedComponent {
  component: SceneComponent;
  box: SceneBox;
}

interface ViewFrame {
  scene: Scene;
  view: PhysicalView;
  projection: ViewProjection;
  textScale: number;
  heightOf: TextHeightOf;
  units: DisplayUnits;
  /** Of all components, also of hidden ones: the room stays the same when something is hidden. */
  boxes: SceneBox[];
  visible: PlacedComponent[];
  /** The part of the wall that an elevation shows */
  stretch: { min: number; max: number };
  wallHeight: number;
}

function viewFrame(
  { scene, components }: SolvedScene<Scene>,
  view: PhysicalView,
  options: ViewRenderOptions,
): ViewFrame {
  const textScale = options.textScale ?? viewDrawingScale(scene, view);
  const boxes = components.map(({ box }) => box);
  const cut = view === "section" ? cutExtent(scene.cut, boxes) : null;
  const visible = components.filter(({ component, box }) => {
    const isCutAway = cut && (box.max.x < cut.min || box.min.x > cut.max);
    return !isCutAway && isDrawnInView(component, view);
  });
  const bodies = visible.filter(({ component }) => !isAnnotation(component));
  return {
    scene,
    view,
    projection: sceneProjection(scene, view),
    textScale,
    heightOf: pointsToModelInches(textScale),
    units: options.units ?? displayUnits(scene),
    boxes,
    visible,
    stretch: elevationXRange(bodies.map(({ box }) => box)),
    wallHeight: wallDrawingHeight(scene.ceiling, boxes),
  };
}

function isDrawnInView(component: SceneComponent, view: PhysicalView): boolean {
  const { annotation } = component;
  const isOfOtherView =
    isAnnotation(component) && annotation && !annotationShownInView(annotation, view);
  return !isOfOtherView && showsInView(component, view);
}

function visibleConnections({ connections }: SolvedScene<Scene>, { visible }: ViewFrame) {
  const ids = new Set(visible.map(({ component }) => component.id));
  return connections.filter(
    ({ connection: { from, to } }) => ids.has(from.component) && (!to || ids.has(to.component)),
  );
}

function backdropBehind({ scene, view, boxes, stretch, wallHeight }: ViewFrame): Backdrop {
  const { wall, ceiling } = scene;
  const backdrop: Backdrop = { shapes: [], reach: emptyBounds() };
  if (view === "elevation") {
    extendBounds(backdrop.reach, { u: stretch.min, v: 0 });
    extendBounds(backdrop.reach, { u: stretch.max, v: wallHeight });
    return backdrop;
  }
  const parts: Backdrop[] = [];
  if (view === "plan" && wall) parts.push(planWall(scene, wall, boxes));
  if (view === "section" && wall) parts.push(sectionWall(wall, wallHeight));
  if (view === "section" && ceiling) parts.push(sectionCeiling(ceiling.height, boxes));
  for (const part of parts) {
    backdrop.shapes.push(...part.shapes);
    extendByBounds(backdrop.reach, part.reach);
  }
  return backdrop;
}

// ── Components and their labels ──────────────────────────────────────────────

interface ViewComponent extends DrawnComponent {
  component: SceneComponent;
}

function drawnComponents(frame: ViewFrame): (placed: PlacedComponent) => ViewComponent {
  const { scene, view, projection, textScale, units } = frame;
  const isMirrored = view === "plan" && isScenePlanMirrored(scene);
  const facingDown = view === "plan" ? componentsFacingDown(scene) : new Set<Id>();
  // On elevations and sections one tag sets the size of all labels.
  const sharedTextSize = view === "plan" ? undefined : wallTagLabelTextSize(scene, "", view);
  return ({ component, box }) => {
    const { id, kind, textSize } = component;
    const hasLabel = kind !== "rackItem" && componentLabelShown(component);
    const tagTextSize = view === "plan" ? wallTagLabelTextSize(scene, id, view) : sharedTextSize;
    const place: ComponentPlace = {
      view,
      box: boxInView(box, projection),
      label: hasLabel ? componentDisplayLabel(component) : "",
      textSize: textSize ?? tagTextSize,
      textScale,
      units,
      outletAtLeft: isMirrored || facingDown.has(id),
      legendEntries: legendEntries(component, frame),
    };
    return { component, ...drawComponent(component, place) };
  };
}

/** The components of a plan whose wall is looked at from above it: right is left on the plan. */
function componentsFacingDown(scene: Scene): Set<Id> {
  const links = allWallTags(scene)
    .filter((tag) => tagBubbleSide(tag) === 1)
    .flatMap(({ componentLinks = [] }) => componentLinks);
  return new Set(links.flatMap((link) => [link.elevComponentId, link.planComponentId]));
}

function legendEntries({ annotation }: SceneComponent, { visible, view }: ViewFrame) {
  if (annotation?.annotationType !== "tagKey") return undefined;
  const components = visible.map(({ component }) => component);
  return tagsInView(components, view, annotation.tagKeyNotes);
}

interface PlacedViewLabels {
  /** Labels, then leaders, for each component that has some */
  byComponent: Map<ViewComponent, DrawPrimitive[]>;
  /** The room that they take */
  boxes: Box[];
}

/** Finds room for all labels that the user has not moved, in the order of their components. */
function placeWaitingLabels(
  { heightOf }: ViewFrame,
  drawn: {
    components: readonly ViewComponent[];
    connections: DrawnConnections;
    dimensions: readonly DimensionPrimitive[];
  },
): PlacedViewLabels {
  const { components, connections, dimensions } = drawn;
  const rects = components.map(({ rect }) => rect);
  const taken = nearbyBoxes([...rects, ...connections.obstacles, ...dimensions.map(dimensionBox)]);
  const placed: PlacedViewLabels = { byComponent: new Map(), boxes: [] };
  for (const component of components) {
    const labels: DrawPrimitive[] = [];
    const leaders: DrawPrimitive[] = [];
    for (const request of component.waitingLabels) {
      // A label tries many places, all of them near its box. Most of the drawing is not.
      const nearby = taken.near(labelZone(request, heightOf));
      const found = placeLabels([request], nearby, heightOf);
      labels.push(...found.labels);
      leaders.push(...found.leaders);
      placed.boxes.push(...found.boxes);
      found.boxes.forEach(taken.add);
    }
    if (labels.length > 0) placed.byComponent.set(component, [...labels, ...leaders]);
  }
  return placed;
}

/** No letter is wider than the text is high. */
function labelZone({ box, text, textSize }: LabelRequest, heightOf: TextHeightOf): Box {
  return grownBox(box, (text.length + 2) * heightOf(textSize) + 2);
}

/** Conduits lie below all components, but above markup that was sent behind everything. */
function stackedShapes(
  components: readonly ViewComponent[],
  connections: DrawnConnections,
  labels: PlacedViewLabels["byComponent"],
): DrawPrimitive[] {
  const isBody = ({ component }: ViewComponent) =>
    !isAnnotation(component) && !component.moduleEditing;
  const firstBody = Math.max(0, components.findIndex(isBody));
  const shapesOf = (component: ViewComponent) => [
    ...component.shapes,
    ...(labels.get(component) ?? []),
  ];
  return [
    ...components.slice(0, firstBody).flatMap(shapesOf),
    ...connections.shapes,
    ...components.slice(firstBody).flatMap(shapesOf),
  ];
}

// ── Dimensions, section cut, floor and ceiling ───────────────────────────────

/** Each dimension stands beside all that is drawn so far; `reach` takes in both. */
function drawDimensions(
  { scene: { wall, ceiling }, view }: ViewFrame,
  components: readonly ViewComponent[],
  drawn: UvBounds,
): { dimensions: DimensionPrimitive[]; reach: UvBounds } {
  const reach = { ...drawn };
  if (view === "plan") return { dimensions: [], reach };
  const extendBy = ({ to }: DimensionPrimitive) => extendBounds(reach, { u: to.u - 6, v: to.v });
  const dimensions = componentDimensions(components, view);
  dimensions.forEach(extendBy);
  if (ceiling?.showDim) {
    const wallBack = wall ? -wallThickness(wall) : 0;
    const lo = view === "section" ? wallBack : reach.minU;
    const dimension = ceilingDimension(ceiling, view, { drawing: reach, lo });
    extendBy(dimension);
    dimensions.push(dimension);
  }
  return { dimensions, reach };
}

function addSectionCut(frame: ViewFrame, shapes: DrawPrimitive[], reach: UvBounds): void {
  const { cut } = frame.scene;
  if (frame.view !== "elevation" || !cut?.enabled) return;
  const top = highestTop(frame.visible.map(({ box }) => box)) + 8;
  const marks = sectionCutMarks(cutExtent(cut, frame.boxes), top);
  shapes.push(...marks.shapes);
  extendByBounds(reach, marks.reach);
}

function withFloorAndCeiling(
  { scene, view, stretch, wallHeight }: ViewFrame,
  drawn: DrawPrimitive[],
  reach: UvBounds,
): ViewRender {
  const bounds = growBounds(reach, 12);
  if (view === "plan") return { view, shapes: drawn, bounds: withUnderlay(bounds, scene) };

  const { wall, ceiling } = scene;
  const shapes = [...drawn];
  if (view === "section") {
    shapes.push(...floorShapes({ min: bounds.minU, max: bounds.maxU }));
  } else {
    if (wall) shapes.unshift(elevationWall(wall, stretch, wallHeight));
    shapes.push(...floorShapes(stretch));
    if (ceiling) shapes.push(...ceilingShapes(ceiling.height, stretch));
  }
  const [minV, maxV] = [Math.min(bounds.minV, -4), bounds.maxV + 2];
  return { view, shapes, bounds: { ...bounds, minV, maxV } };
}

/** A plan shows its whole background, or the part of it that its sheet frame takes in. */
function withUnderlay(bounds: UvBounds, { planUnderlay }: Scene): UvBounds {
  const frame = planUnderlay && underlaySheetFrame(planUnderlay);
  return frame ? unionBounds(bounds, frame) : bounds;
}
