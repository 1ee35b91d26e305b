import type { DrawPrimitive } from "../../../foundations/model/drawing/drawPrimitives";
import { growBounds, unionBounds } from "../../../foundations/model/geometry/planeGeometry";
import { isAnnotation } from "../../../foundations/model/markup/annotation";
import type {
  PhysicalView,
  Scene,
  SceneComponent,
  UvBounds,
} from "../../../foundations/model/scene";
import { underlaySheetFrame } from "../plans/planPaper";
import type { SolvedScene } from "../solver/solveScene";
import { drawnComponents, type ViewComponent } from "./drawnComponents";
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
} from "./viewBackdrop";
import { type DrawnConnection, drawConnections } from "./viewConnections";
import {
  cutExtent,
  emptyBounds,
  extendBounds,
  extendByBounds,
  highestTop,
  isEmptyBounds,
} from "./viewExtents";
import { type ViewFrame, type ViewRenderOptions, viewFrame } from "./viewFrame";
import { drawTexts } from "./viewTexts";

/** The picture of one physical view: screen, sheets and DXF files all draw this list. */
export interface ViewRender {
  view: PhysicalView;
  /** From the bottom up */
  shapes: DrawPrimitive[];
  /** What a view frames to show all of it */
  bounds: UvBounds;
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
  { scene, view, look: { textHeight }, stretch, wallWidth, wallHeight }: ViewFrame,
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
    const isWhole = wallWidth !== undefined;
    const floor = isWhole ? { min: -wallWidth / 2, max: wallWidth / 2 } : stretch;
    if (wall) shapes.unshift(...elevationWall(wall, { floor, isWhole, height: wallHeight }));
    shapes.push(...floorShapes(floor, textHeight));
    if (ceiling) shapes.push(...ceilingShapes(ceiling.height, floor, textHeight));
  }
  const [minV, maxV] = [Math.min(bounds.minV, -4), bounds.maxV + 2];
  return { view, shapes, bounds: { ...bounds, minV, maxV } };
}

/** A plan shows its whole background, or the part of it that its sheet frame takes in. */
function withUnderlay(bounds: UvBounds, { planUnderlay }: Scene): UvBounds {
  const frame = planUnderlay && underlaySheetFrame(planUnderlay);
  return frame ? unionBounds(bounds, frame) : bounds;
}
