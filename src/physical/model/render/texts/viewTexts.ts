import type {
  DimensionPrimitive,
  DrawPrimitive,
} from "../../../../foundations/model/drawing/drawPrimitives";
import { dimensionBox } from "../../../../foundations/model/drawing/primitiveStyles";
import { boundsBox } from "../../../../foundations/model/geometry/boxes";
import type { UvBounds } from "../../../../foundations/model/scene";
import { planWords } from "../../plans/planWords";
import { wallTagBoxes } from "../../wallTags/wallTagShapes";
import { allWallTags } from "../../wallTags/wallTags";
import type { ViewComponent } from "../drawnComponents";
import { type Backdrop, wallThickness } from "../viewBackdrop";
import type { DrawnConnection } from "../viewConnections";
import { ceilingHeight, shownHeights } from "../viewDimensions";
import { extendByBox } from "../viewExtents";
import { isOutOfSight, type ViewFrame } from "../viewFrame";
import { placeHeights } from "./heightPlacement";
import { placeLabels } from "./labelPlacement";
import { inkObstacles, type Obstacle, TextRoom } from "./textRoom";

interface DrawnItems {
  components: readonly ViewComponent[];
  connections: readonly DrawnConnection[];
  backdrop: Backdrop;
}

interface DrawnTexts {
  shapes: DrawPrimitive[];
  reach: UvBounds;
}

/**
 * All texts that look for room: heights choose first, then names, and the labels of conduits last. What
 * is out of sight has none: they would climb into the picture.
 */
export function drawTexts(frame: ViewFrame, items: DrawnItems, drawn: UvBounds): DrawnTexts {
  const components = items.components.filter(({ rect }) => !isOutOfSight(frame, rect));
  const connections = items.connections.filter(
    ({ reach }) => !isOutOfSight(frame, boundsBox(reach)),
  );
  const things = [...components, ...connections].flatMap(({ taken }) => taken);
  const obstacles = [...backdropObstacles(frame, items.backdrop), ...things];
  const room = new TextRoom(obstacles, frame.isDragging);
  const reach = { ...drawn };
  const heights = drawHeights(frame, components, { room, reach });
  const waiting = [
    ...components.flatMap(({ waitingNames }) => waitingNames),
    ...connections.flatMap(({ waitingLabel }) => waitingLabel ?? []),
  ];
  const labels = seenOnce(frame, waiting, ({ spec, box }) => [spec.text, box]);
  const placed = placeLabels(labels, room, frame.look);
  for (const { taken } of placed) for (const box of taken) extendByBox(reach, box);
  const moved = [
    ...connections.flatMap(({ movedLabel }) => movedLabel ?? []),
    ...components.flatMap(({ movedNames }) => movedNames),
  ];
  const shapes = [...moved, ...placed].flatMap((text) => text.shapes);
  return { shapes: [...shapes, ...heights], reach };
}

/** In a section equal things stand behind each other: with equal texts they are one to the eye. */
function seenOnce<Item>(
  { view }: ViewFrame,
  items: readonly Item[],
  lookOf: (item: Item) => unknown,
): readonly Item[] {
  if (view !== "section") return items;
  const looks = items.map((item) => JSON.stringify(lookOf(item)));
  return items.filter((_, i) => looks.indexOf(looks[i] as string) === i);
}

/**
 * Nothing is named below the floor, nor beyond what the view shows of the wall. On a plan the names of
 * rooms and wall tags are in the way.
 */
function backdropObstacles(
  { scene, view, outOfSight }: ViewFrame,
  { shapes, levels }: Backdrop,
): readonly Obstacle[] {
  if (view === "plan") {
    const words = scene.planUnderlay ? planWords(scene.planUnderlay) : [];
    const marks = allWallTags(scene).flatMap(wallTagBoxes);
    return [...words, ...marks].map((box) => ({ kind: "text", ...box }));
  }
  return [...inkObstacles([...shapes, ...levels]), ...outOfSight, belowFloor];
}

const FAR = 1e5;
const belowFloor = { x: -FAR, y: -FAR, w: 2 * FAR, h: FAR };

/** The heights of components, and that of the ceiling beside all of them; `reach` takes in both. */
function drawHeights(
  frame: ViewFrame,
  components: readonly ViewComponent[],
  { room, reach }: { room: TextRoom; reach: UvBounds },
): DimensionPrimitive[] {
  const { view, look, stretch, outOfSight, scene } = frame;
  const { wall, ceiling } = scene;
  if (view === "plan") return [];
  const lines = seenOnce(
    frame,
    shownHeights(components, look.shownPart),
    ({ item, bottom, top, text }) => [item, bottom, top, text],
  );
  const heights = placeHeights(lines, room);
  for (const height of heights) extendByBox(reach, dimensionBox(height));
  if (!ceiling?.showDim) return heights;

  // To the left of everything else; where the view ends with its wall, inside of that end.
  const [beyond] = outOfSight;
  const end = beyond && beyond.x + beyond.w;
  const lo = end ?? (view === "elevation" ? stretch.min : wall ? -wallThickness(wall) : 0);
  const place = { item: { lo, hi: end ?? reach.maxU }, distance: beyond ? 0 : lo - reach.minU + 6 };
  const ofCeiling = placeHeights([ceilingHeight(ceiling, { view, ...look }, place)], room);
  for (const height of ofCeiling) extendByBox(reach, dimensionBox(height));
  return [...heights, ...ofCeiling];
}
