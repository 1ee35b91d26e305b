import type { DrawPrimitive } from "../../../foundations/model/drawing/drawPrimitives";
import type { Box } from "../../../foundations/model/geometry/boxes";
import { isAnnotation } from "../../../foundations/model/markup/annotation";
import type { UvBounds } from "../../../foundations/model/scene";
import { labelBoxSize } from "../../../foundations/model/text/textSizes";
import { placeConduitLabels } from "./conduitLabels";
import type { ViewComponent } from "./drawnComponents";
import type { FoundRoom } from "./roomSearch";
import { wallThickness } from "./viewBackdrop";
import type { DrawnConnection } from "./viewConnections";
import { ceilingHeight, type PlacedHeight, placeHeights, shownHeights } from "./viewDimensions";
import { extendByBox } from "./viewExtents";
import type { ViewFrame, ViewLook } from "./viewFrame";
import { placeWaitingLabels } from "./waitingLabels";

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
export function drawTexts(frame: ViewFrame, items: DrawnItems, drawn: UvBounds): DrawnTexts {
  const { components, connections } = items;
  const { isDragging, look } = frame;
  const { heights, reach } = drawHeights(frame, items, drawn);
  const runs = connections.map(({ obstacles }) => obstacles);
  const lines = heights.map(({ boxes }) => boxes);
  const labels = placeWaitingLabels(
    components,
    { obstacles: [...runs, ...lines], isDragging },
    look.heightOf,
  );

  const bodies = components.map(({ taken }) => taken);
  const texts = labels.map(({ boxes }) => boxes);
  const waiting = connections.flatMap(({ label }) => label ?? []);
  const obstacles = [...bodies, ...runs, ...lines, ...texts];
  const conduitLabels = placeConduitLabels(waiting, { obstacles, isDragging }, look.heightOf);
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
  const { view, look, stretch, isDragging } = frame;
  const { wall, ceiling } = frame.scene;
  const reach = { ...drawn };
  if (view === "plan") return { heights: [], reach };
  const heights = placeHeights(shownHeights(items.components), {
    obstacles: heightObstacles(items, frame),
    isDragging,
  });
  for (const { boxes } of heights) for (const box of boxes) extendByBox(reach, box);
  if (ceiling?.showDim) {
    const lo = view === "elevation" ? stretch.min : wall ? -wallThickness(wall) : 0;
    const line = ceilingHeight(ceiling, { view, ...look }, { drawing: reach, lo });
    const [height] = placeHeights([line], { obstacles: [] });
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
): Box[][] {
  const equipment = components.filter(
    ({ component }) => !isAnnotation(component) && component.kind !== "ceiling",
  );
  return [
    ...equipment.map(({ taken }) => taken),
    ...(view === "section" ? equipment.map((item) => labelRoom(item, look)) : []),
    ...connections.map(({ obstacles }) => obstacles.filter(({ w, h }) => h > w)),
  ];
}

function labelRoom({ waitingLabels }: ViewComponent, { heightOf }: ViewLook): Box[] {
  return waitingLabels.map(({ box: { x, y, w, h }, text, textSize }) => {
    const beside = labelBoxSize(text, textSize, heightOf).w + heightOf(textSize);
    return { x: x - beside, y, w: w + 2 * beside, h };
  });
}
