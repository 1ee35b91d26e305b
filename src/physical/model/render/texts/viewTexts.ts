import type { DrawPrimitive } from "../../../../foundations/model/drawing/drawPrimitives";
import { inkBoxes } from "../../../../foundations/model/drawing/inkBoxes";
import { dimensionBox } from "../../../../foundations/model/drawing/primitiveStyles";
import { keepValues } from "../../../../foundations/model/editing/keptValues";
import { type Box, boundsBox, growBox } from "../../../../foundations/model/geometry/boxes";
import type { UvBounds } from "../../../../foundations/model/scene";
import { planWords } from "../../plans/planWords";
import { wallTagBoxes } from "../../wallTags/wallTagShapes";
import { allWallTags } from "../../wallTags/wallTags";
import type { ViewComponent } from "../drawnComponents";
import { type Backdrop, wallThickness } from "../viewBackdrop";
import type { DrawnConnection } from "../viewConnections";
import { ceilingHeight, shownHeights } from "../viewDimensions";
import { extendByBox } from "../viewExtents";
import { isOutOfSight, type ViewFrame, type ViewLook } from "../viewFrame";
import { type HeightsInView, placeHeight, placeHeights } from "./heightPlacement";
import {
  drawnMovedName,
  type HeightsInNames,
  heightsInNames,
  waitingWithHeights,
} from "./heightsInNames";
import { placeLabels } from "./labelPlacement";
import type { WaitingLabel } from "./labelSpots";
import { type Obstacle, type PlacedText, type TakenRoom, TextRoom } from "./textRoom";
import { labelSize } from "./viewLabels";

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
 * All texts that look for room: heights choose first, and the labels of conduits last, since those
 * have most to choose from. Names of what stands behind others come after those of the others. What is
 * out of sight has none: they would climb into the picture.
 */
export function drawTexts(frame: ViewFrame, items: DrawnItems, drawn: UvBounds): DrawnTexts {
  const { backdrop } = items;
  const components = items.components.filter(({ rect }) => !isOutOfSight(frame, rect));
  const connections = items.connections.filter(
    ({ reach }) => !isOutOfSight(frame, boundsBox(reach)),
  );
  const { view, isDragging, look } = frame;
  const things = [...components, ...connections].map(({ taken }) => taken);
  const room = new TextRoom([backdropObstacles(frame, backdrop), ...things], isDragging);
  const reach = { ...drawn };
  const ceilingName = placeCeilingName(backdrop, room);
  const namesOf = (isBehind: boolean) =>
    components.flatMap((item) => (item.isBehind === isBehind ? item.waitingNames : []));
  const conduitLabels = connections.flatMap(({ waitingLabel }) => waitingLabel ?? []);
  const waiting = [...namesOf(false), ...namesOf(true), ...conduitLabels];

  const nearest = view === "section" ? roomForLabels(waiting, look) : 0;
  const { dimensions, withoutLine } = drawHeights(frame, components, { room, reach, nearest });
  const inNames = heightsInNames(withoutLine);
  const named = waitingWithHeights(waiting, inNames);
  const labels = view === "section" ? withoutRepeated(named) : named;
  const placed = [
    ...drawMovedNames(components, inNames, room),
    ...withCeilingHeight(ceilingName, backdrop, { heights: inNames, room }),
    ...placeLabels(labels, room, look.heightOf),
  ];
  for (const { taken } of placed) for (const box of taken) extendByBox(reach, box);
  const shapes = [
    ...connections.flatMap(({ movedLabel }) => movedLabel?.shapes ?? []),
    ...placed.flatMap(({ shapes }) => shapes),
    ...dimensions,
  ];
  return { shapes, reach };
}

/** They stay where they are. With a height they take more room than before. */
function drawMovedNames(
  components: readonly ViewComponent[],
  heights: HeightsInNames,
  room: TextRoom,
): PlacedText[] {
  const names = components.flatMap(({ movedNames }) => movedNames);
  return names.map((name) => {
    const text = drawnMovedName(name, heights);
    return heights.has(name.spec.id) ? room.take(text) : text;
  });
}

/** Equal things with equal names that stand behind each other are one to the eye. */
function withoutRepeated(labels: readonly WaitingLabel[]): WaitingLabel[] {
  const known = new Set<string>();
  return labels.filter(({ spec, names }) => {
    const key = JSON.stringify([spec.text, names]);
    const isNew = !known.has(key);
    known.add(key);
    return isNew;
  });
}

const keepName = keepValues<PlacedText>();
const CEILING_MARGIN = 0.15;

/** Under the ceiling's line or on it, from its usual place as far to the left as something hangs there */
function placeCeilingName(
  { ceilingName }: Backdrop,
  room: TextRoom,
  height?: string,
): PlacedText[] {
  if (!ceilingName) return [];
  const { start, label: name } = ceilingName;
  const label = height ? { ...name, text: `${name.text} ${height}` } : name;
  const [usual] = inkBoxes([label], LONGEST_RISE) as [Box];
  return room.place([label], (_, taken) => {
    const { x, y } = freeAlongCeiling(usual, start, taken) ?? usual;
    const at = { u: x + usual.w, v: y + usual.h / 2 };
    return keepName(label, { key: "", inputs: [x, y] }, () => ({
      shapes: [{ ...label, at }],
      taken: [{ kind: "text", ...usual, x, y }],
    }));
  });
}

/** Between the ends of a full wall there is no room for the line that would tell it. */
function withCeilingHeight(
  names: PlacedText[],
  backdrop: Backdrop,
  { heights, room }: { heights: HeightsInNames; room: TextRoom },
): PlacedText[] {
  const [height] = heights.get("ceiling") ?? [];
  if (!height) return names;
  for (const name of names) room.lift(name);
  return placeCeilingName(backdrop, room, height);
}

function freeAlongCeiling(usual: Box, start: number, taken: TakenRoom): Box | undefined {
  const margin = CEILING_MARGIN * usual.h;
  for (const up of [0, 2.2 * usual.h]) {
    const name = { ...usual, y: usual.y + up };
    while (name.x >= start) {
      const blocker = taken.find(growBox(name, margin), () => true);
      if (!blocker) return name;
      name.x = Math.min(name.x, blocker.x - name.w) - 2 * margin;
    }
  }
  return undefined;
}

/**
 * Nothing is named below the floor, nor beyond what the view shows of the wall. On a plan the names of
 * rooms and wall tags are in the way.
 */
function backdropObstacles(
  { scene, view, outOfSight }: ViewFrame,
  { shapes, levels }: Backdrop,
): Obstacle[] {
  if (view === "plan") {
    const words = scene.planUnderlay ? planWords(scene.planUnderlay) : [];
    const marks = allWallTags(scene).flatMap(wallTagBoxes);
    return [...keepWords(words, { key: "" }, () => words.map(asText)), ...marks.map(asText)];
  }
  const drawn = [...shapes, ...levels];
  const texts = drawn.filter(({ kind }) => kind === "label");
  const lines = drawn.filter(({ kind }) => kind !== "label");
  return [
    ...inkBoxes(texts, LONGEST_RISE).map(asText),
    ...[...inkBoxes(lines, LONGEST_RISE), ...outOfSight, belowFloor].map(asLine),
  ];
}

const keepWords = keepValues<Obstacle[]>();

function asText(box: Box): Obstacle {
  return { kind: "text", ...box };
}

function asLine(box: Box): Obstacle {
  return { kind: "line", ...box };
}

const LONGEST_RISE = 6;
const FAR = 1e5;
const belowFloor = { x: -FAR, y: -FAR, w: 2 * FAR, h: FAR };

/** The heights of components, and that of the ceiling beside all of them; `reach` takes in both. */
function drawHeights(
  frame: ViewFrame,
  components: readonly ViewComponent[],
  { room, reach, nearest }: { room: TextRoom; reach: UvBounds; nearest: number },
): HeightsInView {
  if (frame.view === "plan") return { dimensions: [], withoutLine: [] };
  const heights = placeHeights(shownHeights(components, frame.look.shownPart), room, nearest);
  for (const height of heights.dimensions) extendByBox(reach, dimensionBox(height));
  const ofCeiling = drawCeilingHeight(frame, room, reach);
  for (const height of ofCeiling.dimensions) extendByBox(reach, dimensionBox(height));
  return {
    dimensions: [...heights.dimensions, ...ofCeiling.dimensions],
    withoutLine: [...heights.withoutLine, ...ofCeiling.withoutLine],
  };
}

/** To the left of everything else; where the view ends with its wall, inside of that end. */
function drawCeilingHeight(
  { view, look, stretch, outOfSight, scene: { wall, ceiling } }: ViewFrame,
  room: TextRoom,
  { minU, maxU }: UvBounds,
): HeightsInView {
  if (!ceiling?.showDim) return { dimensions: [], withoutLine: [] };
  const [beyond] = outOfSight;
  if (beyond) {
    const end = beyond.x + beyond.w;
    const line = ceilingHeight(
      ceiling,
      { view, ...look },
      { item: { lo: end, hi: end }, distance: 0 },
    );
    return placeHeights([line], room);
  }
  const lo = view === "elevation" ? stretch.min : wall ? -wallThickness(wall) : 0;
  const place = { item: { lo, hi: maxU }, distance: lo - minU + 6 };
  const { dimension } = room.take(placeHeight(ceilingHeight(ceiling, { view, ...look }, place)));
  return { dimensions: [dimension], withoutLine: [] };
}

/** In a section all equipment stands in one column, with its names beside it: heights stand beyond. */
function roomForLabels(labels: readonly WaitingLabel[], { heightOf }: ViewLook): number {
  const widths = labels.map(({ spec }) => labelSize(spec, heightOf).w);
  return widths.reduce((widest, width) => Math.max(widest, width), 0) + heightOf();
}
