import type { DrawPrimitive } from "../../../foundations/model/drawing/drawPrimitives";
import { boundsBox, boxesTouch } from "../../../foundations/model/geometry/boxes";
import { growBounds, unionBounds } from "../../../foundations/model/geometry/planeGeometry";
import { isAnnotation } from "../../../foundations/model/markup/annotation";
import type { PhysicalView, Scene, UvBounds } from "../../../foundations/model/scene";
import { underlaySheetFrame } from "../plans/planPaper";
import type { SolvedScene } from "../solver/solveScene";
import { drawnComponents, type ViewComponent } from "./drawnComponents";
import { isInRack, withRacksInFront } from "./rackCover";
import { drawTexts } from "./texts/viewTexts";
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
import { cutExtent, emptyBounds, extendByBounds, extendByBox, isEmptyBounds } from "./viewExtents";
import { isOutOfSight, type ViewFrame, type ViewRenderOptions, viewFrame } from "./viewFrame";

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
 * markup that lies behind all components, conduits, the components, all names and heights, markup in
 * front of that, floor and ceiling, and the section cut.
 */
export function renderElevationView(
  solved: SolvedScene<Scene>,
  view: PhysicalView,
  options: ViewRenderOptions = {},
): ViewRender {
  const frame = viewFrame(solved, view, options);
  const backdrop = backdropOf(frame);
  const listed = frame.visible.map(drawnComponents(frame));
  const components = view === "elevation" ? withRacksInFront(listed) : listed;
  const shownIds = new Set(components.map(({ component }) => component.id));
  const seen = solved.connections.filter(({ connection: { from, to = from } }) =>
    [from, to].every(({ component }) => shownIds.has(component)),
  );
  const connections = drawConnections(seen, frame.look);
  const drawn = emptyBounds();
  for (const part of [backdrop, ...connections]) extendByBounds(drawn, part.reach);
  for (const { rect, reach } of components) {
    if (isOutOfSight(frame, rect)) extendByBox(drawn, rect);
    else extendByBounds(drawn, reach);
  }

  const texts = drawTexts(frame, { components, connections, backdrop }, drawn);
  const stack = stackedShapes(components, connections, texts.shapes);
  const shapes = [...backdrop.shapes, ...stack, ...backdrop.levels];
  if (options.sectionMarkers) addSectionCut(frame, shapes, texts.reach);
  return withBounds(frame, shapes, isEmptyBounds(texts.reach) ? EMPTY_REACH : texts.reach);
}

/** What a view without anything in it shows: room for the first component. */
const EMPTY_REACH: UvBounds = { minU: -48, maxU: 48, minV: 0, maxV: 96 };

/** Without the floor of a section, which runs as far as everything on it */
function backdropOf({ scene, view, look, boxes, stretch, wall: run }: ViewFrame): Backdrop {
  const { wall, ceiling } = scene;
  const { textHeight } = look;
  const parts: Backdrop[] = [];
  if (view === "plan" && wall) parts.push(planWall(scene, wall, boxes));
  if (view === "section" && wall) parts.push(sectionWall(wall, run.height, textHeight));
  if (view === "section" && ceiling) parts.push(sectionCeiling(ceiling.height, boxes, textHeight));
  if (view === "elevation") {
    const ceilingLevel = ceiling ? ceilingShapes(ceiling.height, run, textHeight) : [];
    parts.push({
      shapes: wall ? elevationWall(wall, run) : [],
      levels: [...floorShapes(run, textHeight), ...ceilingLevel],
      reach: { minU: stretch.min, maxU: stretch.max, minV: 0, maxV: run.height },
    });
  }
  const reach = emptyBounds();
  for (const part of parts) extendByBounds(reach, part.reach);
  return {
    shapes: parts.flatMap(({ shapes }) => shapes),
    levels: parts.flatMap(({ levels }) => levels),
    reach,
  };
}

/**
 * Conduits lie below all components, but above markup that was sent behind everything. The power
 * wires of racks run in front of these. Names and heights lie above all components, so that nothing
 * that was added later hides them, but below markup in front.
 */
function stackedShapes(
  components: readonly ViewComponent[],
  connections: readonly DrawnConnection[],
  texts: readonly DrawPrimitive[],
): DrawPrimitive[] {
  const isBody = ({ component, shapes }: ViewComponent) =>
    !isAnnotation(component) && shapes.length > 0;
  const firstBody = Math.max(0, components.findIndex(isBody));
  const lastBody = components.findLastIndex(isBody);
  const lastRack = components.findLastIndex(({ component }) => isInRack(component.kind));
  const shapesOf = (items: readonly ViewComponent[]) => items.flatMap(({ shapes }) => shapes);
  const wires = (inFront: boolean) =>
    connections.flatMap((item) => (item.inFront === inFront ? item.shapes : []));
  return [
    ...shapesOf(components.slice(0, firstBody)),
    ...wires(false),
    ...shapesOf(components.slice(firstBody, lastRack + 1)),
    ...wires(true),
    ...shapesOf(components.slice(Math.max(firstBody, lastRack + 1), lastBody + 1)),
    ...texts,
    ...shapesOf(components.slice(Math.max(firstBody, lastBody + 1))),
  ];
}

// ── Section cut, floor and ceiling ───────────────────────────────────────────

/** The cut's lines end above the wall, so that its grips lie on nothing else. */
const CUT_RISE = 6;

function addSectionCut(frame: ViewFrame, shapes: DrawPrimitive[], reach: UvBounds): void {
  const { cut } = frame.scene;
  if (frame.view !== "elevation" || !cut?.enabled) return;
  const top = frame.wall.height + CUT_RISE;
  const marks = sectionCutMarks(cut, cutExtent(cut, frame.boxes), top);
  shapes.push(...marks.shapes);
  extendByBounds(reach, marks.reach);
}

function withBounds(frame: ViewFrame, drawn: DrawPrimitive[], reach: UvBounds): ViewRender {
  const { scene, view, look } = frame;
  if (view === "plan") return { view, shapes: drawn, bounds: planBounds(reach, scene) };
  const bounds = growBounds(reach, 12);
  const floor =
    view === "section" ? floorShapes({ min: bounds.minU, max: bounds.maxU }, look.textHeight) : [];
  const [minV, maxV] = [Math.min(bounds.minV, -4), bounds.maxV + 2];
  return { view, shapes: [...drawn, ...floor], bounds: { ...bounds, minV, maxV } };
}

/**
 * A plan shows its whole background, or the part of it that its sheet frame takes in. A bare drawing that
 * lies elsewhere needs no room for the first component: beside that it would be a speck.
 */
function planBounds(reach: UvBounds, { planUnderlay }: Scene): UvBounds {
  const bounds = growBounds(reach, 12);
  const frame = planUnderlay && underlaySheetFrame(planUnderlay);
  if (!frame) return bounds;
  const isBare = reach === EMPTY_REACH;
  const isElsewhere = !boxesTouch(boundsBox(bounds), boundsBox(frame));
  return isBare && isElsewhere ? frame : unionBounds(bounds, frame);
}
