import type { DrawPrimitive } from "../../../foundations/model/drawing/drawPrimitives";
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
import { labelBoxSize, pointsToModelInches } from "../../../foundations/model/text/textSizes";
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
import { placeConduitLabels } from "./conduitLabels";
import { keepDrawings } from "./keptDrawings";
import type { FoundRoom } from "./roomSearch";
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
import { type ConnectionLook, type DrawnConnection, drawConnections } from "./viewConnections";
import { ceilingHeight, type PlacedHeight, placeHeights, shownHeights } from "./viewDimensions";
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
import { placeWaitingLabels } from "./waitingLabels";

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
 * markup that lies behind all components, conduits, the components with their labels, the labels of
 * conduits, dimensions, the section cut, floor and ceiling.
 */
export function renderElevationView(
  solved: SolvedScene<Scene>,
  view: PhysicalView,
  options: ViewRenderOptions = {},
): ViewRender {
  const frame = viewFrame(solved, view, options);
  const backdrop = backdropBehind(frame);
  const connections = drawConnections(visibleConnections(solved, frame), frame.look);
  const components = frame.visible.map(drawnComponents(frame));
  const drawn = emptyBounds();
  for (const part of [backdrop, ...connections, ...components]) extendByBounds(drawn, part.reach);

  const { labels, above, reach } = drawTexts(frame, { components, connections }, drawn);
  const shapes = [...backdrop.shapes, ...stackedShapes(components, connections, labels), ...above];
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

/** How the view looks at whatever is drawn in it */
interface ViewLook extends ConnectionLook {
  textScale: number;
  units: DisplayUnits;
  /** Of heights, floor, ceiling and wall: as high as labels */
  textHeight: number;
}

interface ViewFrame {
  scene: Scene;
  view: PhysicalView;
  /** A plan that looks at its wall from behind: right is left. */
  isMirrored: boolean;
  look: ViewLook;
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
  const units = options.units ?? displayUnits(scene);
  const isMirrored = view === "plan" && isScenePlanMirrored(scene);
  const boxes = components.map(({ box }) => box);
  const cut = view === "section" ? cutExtent(scene.cut, boxes) : null;
  const visible = components.filter(({ component, box }) => {
    // Markup belongs to the drawing, not to the room.
    const isInCut = !cut || (box.max.x >= cut.min && box.min.x <= cut.max);
    return (isInCut || isAnnotation(component)) && isDrawnInView(component, view);
  });
  const heightOf = pointsToModelInches(textScale);
  const textHeight = heightOf(wallTagLabelTextSize(scene, "", view));
  const bodies = visible.filter(({ component }) => !isAnnotation(component));
  return {
    scene,
    view,
    isMirrored,
    look: {
      key: [view, isMirrored, textScale, textHeight, units].join(" "),
      projection: sceneProjection(scene, view),
      textScale,
      heightOf,
      units,
      textHeight,
    },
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

function backdropBehind({ scene, view, look, boxes, stretch, wallHeight }: ViewFrame): Backdrop {
  const { wall, ceiling } = scene;
  const { textHeight } = look;
  const reach = emptyBounds();
  if (view === "elevation") {
    extendBounds(reach, { u: stretch.min, v: 0 });
    extendBounds(reach, { u: stretch.max, v: wallHeight });
    return { shapes: [], reach };
  }
  const parts: Backdrop[] = [];
  if (view === "plan" && wall) parts.push(planWall(scene, wall, boxes));
  if (view === "section" && wall) parts.push(sectionWall(wall, wallHeight, textHeight));
  if (view === "section" && ceiling) parts.push(sectionCeiling(ceiling.height, boxes, textHeight));
  for (const part of parts) extendByBounds(reach, part.reach);
  return { shapes: parts.flatMap(({ shapes }) => shapes), reach };
}

// ── Components and their labels ──────────────────────────────────────────────

interface ViewComponent extends DrawnComponent {
  component: SceneComponent;
}

const keepComponent = keepDrawings<SceneComponent, ViewComponent>();

function drawnComponents(frame: ViewFrame): (placed: PlacedComponent) => ViewComponent {
  const { scene, view, isMirrored, look } = frame;
  const facingDown = view === "plan" ? componentsFacingDown(scene) : new Set<Id>();
  // On elevations and sections one tag sets the size of all labels.
  const sharedTextSize = view === "plan" ? undefined : wallTagLabelTextSize(scene, "", view);
  return ({ component, box }) => {
    const { id, kind } = component;
    const hasLabel = kind !== "rackItem" && componentLabelShown(component);
    const label = hasLabel ? componentDisplayLabel(component, look.units) : "";
    const tagTextSize = view === "plan" ? wallTagLabelTextSize(scene, id, view) : sharedTextSize;
    const outletAtLeft = isMirrored || facingDown.has(id);
    const legend = legendEntries(component, frame);
    const inputs = [box, label, tagTextSize, outletAtLeft, legend && JSON.stringify(legend)];
    return keepComponent(component, { key: look.key, inputs }, () => {
      const place: ComponentPlace = {
        view,
        box: boxInView(box, look.projection),
        label,
        textSize: component.textSize ?? tagTextSize,
        textScale: look.textScale,
        textHeight: look.textHeight,
        units: look.units,
        outletAtLeft,
        legendEntries: legend,
      };
      return { component, ...drawComponent(component, place) };
    });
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

/**
 * Conduits lie below all components, but above markup that was sent behind everything. The power
 * wires of racks run in front of these.
 */
function stackedShapes(
  components: readonly ViewComponent[],
  connections: readonly DrawnConnection[],
  labels: readonly FoundRoom[],
): DrawPrimitive[] {
  const isBody = ({ component }: ViewComponent) =>
    !isAnnotation(component) && !component.moduleEditing;
  const firstBody = Math.max(0, components.findIndex(isBody));
  const lastRack = components.findLastIndex(({ component }) => isInRack(component));
  const shapes: DrawPrimitive[] = [];
  const addConnections = (inFront: boolean) => {
    for (const connection of connections) {
      if (connection.inFront === inFront) shapes.push(...connection.shapes);
    }
  };
  components.forEach((component, i) => {
    if (i === firstBody) addConnections(false);
    shapes.push(...component.shapes, ...(labels[i]?.shapes ?? []));
    if (i === lastRack) addConnections(true);
  });
  return shapes;
}

function isInRack({ kind }: SceneComponent): boolean {
  return kind === "rack" || kind === "rackItem";
}

// ── Heights, and room for all labels ─────────────────────────────────────────

interface DrawnItems {
  components: readonly ViewComponent[];
  connections: readonly DrawnConnection[];
}

interface DrawnTexts {
  /** For each component */
  labels: FoundRoom[];
  /** What lies above all components: the labels of conduits, and heights */
  above: DrawPrimitive[];
  reach: UvBounds;
}

/** Heights choose their places first, and the labels of conduits last: those have most to choose from. */
function drawTexts(frame: ViewFrame, items: DrawnItems, drawn: UvBounds): DrawnTexts {
  const { components, connections } = items;
  const { heightOf } = frame.look;
  const { heights, reach } = drawHeights(frame, items, drawn);
  const runs = connections.map(({ obstacles }) => obstacles);
  const lines = heights.map(({ boxes }) => boxes);
  const labels = placeWaitingLabels(components, [...runs, ...lines], heightOf);

  const bodies = components.map(({ taken }) => taken);
  const texts = labels.map(({ boxes }) => boxes);
  const waiting = connections.flatMap(({ label }) => label ?? []);
  const taken = [...bodies, ...runs, ...lines, ...texts];
  const conduitLabels = placeConduitLabels(waiting, taken, heightOf);
  for (const { boxes } of [...labels, ...conduitLabels]) {
    for (const box of boxes) extendByBox(reach, box);
  }
  const above = [
    ...conduitLabels.flatMap(({ shapes }) => shapes),
    ...heights.map(({ dimension }) => dimension),
  ];
  return { labels, above, reach };
}

/** The heights of components, and that of the ceiling beside all of them; `reach` takes in both. */
function drawHeights(
  frame: ViewFrame,
  items: DrawnItems,
  drawn: UvBounds,
): { heights: PlacedHeight[]; reach: UvBounds } {
  const { view, look, stretch } = frame;
  const { wall, ceiling } = frame.scene;
  const reach = { ...drawn };
  if (view === "plan") return { heights: [], reach };
  const heights = placeHeights(shownHeights(items.components), heightObstacles(items, frame));
  for (const { boxes } of heights) for (const box of boxes) extendByBox(reach, box);
  if (ceiling?.showDim) {
    const lo = view === "elevation" ? stretch.min : wall ? -wallThickness(wall) : 0;
    const line = ceilingHeight(ceiling, { view, ...look }, { drawing: reach, lo });
    const [height] = placeHeights([line], []);
    if (height) heights.push(height);
    for (const box of height?.boxes ?? []) extendByBox(reach, box);
  }
  return { heights, reach };
}

/**
 * Dimension lines may cross what runs level, but lie on no equipment and on nothing upright. In a
 * section all equipment stands in one column: there they leave room for the labels beside it.
 */
function heightObstacles(
  { components, connections }: DrawnItems,
  { view, look }: ViewFrame,
): Box[] {
  const equipment = components.filter(
    ({ component }) => !isAnnotation(component) && component.kind !== "ceiling",
  );
  return [
    ...equipment.flatMap(({ taken }) => taken),
    ...(view === "section" ? equipment.flatMap((item) => labelRoom(item, look)) : []),
    ...connections.flatMap(({ obstacles }) => obstacles.filter(({ w, h }) => h > w)),
  ];
}

function labelRoom({ waitingLabels }: ViewComponent, { heightOf }: ViewLook): Box[] {
  return waitingLabels.map(({ box: { x, y, w, h }, text, textSize }) => {
    const beside = labelBoxSize(text, textSize, heightOf).w + heightOf(textSize);
    return { x: x - beside, y, w: w + 2 * beside, h };
  });
}

// ── Section cut, floor and ceiling ───────────────────────────────────────────

function addSectionCut(frame: ViewFrame, shapes: DrawPrimitive[], reach: UvBounds): void {
  const { cut } = frame.scene;
  if (frame.view !== "elevation" || !cut?.enabled) return;
  const top = highestTop(frame.visible.map(({ box }) => box)) + 8;
  const marks = sectionCutMarks(cut, cutExtent(cut, frame.boxes), top);
  shapes.push(...marks.shapes);
  extendByBounds(reach, marks.reach);
}

function withFloorAndCeiling(
  { scene, view, look: { textHeight }, stretch, wallHeight }: ViewFrame,
  drawn: DrawPrimitive[],
  reach: UvBounds,
): ViewRender {
  const bounds = growBounds(reach, 12);
  if (view === "plan") return { view, shapes: drawn, bounds: withUnderlay(bounds, scene) };

  const { wall, ceiling } = scene;
  const shapes = [...drawn];
  if (view === "section") {
    shapes.push(...floorShapes({ min: bounds.minU, max: bounds.maxU }, textHeight));
  } else {
    if (wall) shapes.unshift(...elevationWall(wall, stretch, wallHeight));
    shapes.push(...floorShapes(stretch, textHeight));
    if (ceiling) shapes.push(...ceilingShapes(ceiling.height, stretch, textHeight));
  }
  const [minV, maxV] = [Math.min(bounds.minV, -4), bounds.maxV + 2];
  return { view, shapes, bounds: { ...bounds, minV, maxV } };
}

/** A plan shows its whole background, or the part of it that its sheet frame takes in. */
function withUnderlay(bounds: UvBounds, { planUnderlay }: Scene): UvBounds {
  const frame = planUnderlay && underlaySheetFrame(planUnderlay);
  return frame ? unionBounds(bounds, frame) : bounds;
}
