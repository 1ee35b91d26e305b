/*
 * Works out which heights a view tells, and with what text: those of displays, boxes and racks,
 * and that of the ceiling. The lines of a single component come first, from its rectangle in the
 * view and its visibility settings. Those of many components are then put in order, and repeats
 * among displays are dropped by comparing finished texts, so heights that read alike count as
 * equal. Lines carry a distance and the user's own offset along for whatever places them.
 */
import { keepValues } from "../../../foundations/model/editing/keptValues";
import type { Box } from "../../../foundations/model/geometry/boxes";
import type {
  Ceiling,
  PhysicalView,
  SceneComponent,
  UvBounds,
} from "../../../foundations/model/scene";
import { type DisplayUnits, formatWholeInches } from "../../../foundations/model/text/lengths";
import { componentDimShown } from "../components/componentVisibility";
import type { HeightLine } from "./texts/heightPlacement";

// ── Which heights a view tells ───────────────────────────────────────────────

/** How a view tells heights */
interface HeightLook {
  view: PhysicalView;
  units: DisplayUnits;
  textHeight: number;
}

interface MeasuredItem extends HeightLook {
  component: SceneComponent;
  /**
   * Its y counts as height above the floor, and its x runs along the view.
   */
  rect: Box;
}

/** What a view can say about the heights of one component */
export function componentHeights(item: MeasuredItem): HeightLine[] {
  const { component, rect, view } = item;
  // A plan looks down on the floor, so it has no heights to tell.
  if (view === "plan") return [];
  const { id } = component;
  const bottom = rect.y;
  const center = rect.y + rect.h / 2;
  const hasCenter = componentDimShown(component, "showCenterDim");
  const hasBottom = componentDimShown(component, "showBottomDim");
  const bottomLine = { distance: 10, height: bottom };
  const lines: HeightLine[] = [];
  switch (component.kind) {
    case "display":
      if (hasBottom) lines.push(heightAboveFloor(item, { ...bottomLine, id: "dim-disp-bottom" }));
      if (hasCenter) {
        const line = { id: "dim-disp-center", distance: 18, height: center };
        lines.push(heightAboveFloor(item, line));
      }
      break;
    case "gang":
    case "outlet":
    case "junction":
      if (hasCenter) {
        lines.push(heightAboveFloor(item, { id: `dim-${id}`, distance: 5, height: center }));
      }
      break;
    case "rack":
      if (hasBottom) lines.push(heightAboveFloor(item, { ...bottomLine, id: `dim-${id}-bottom` }));
      if (componentDimShown(component, "showRackHeightDim")) {
        const text = formatWholeInches(rect.h, item.units);
        const height = rect.y + rect.h;
        const line = { id: `dim-${id}-height`, distance: 18, height };
        // Replaces the text about the floor: this line tells how tall the rack itself is, from
        // bottom to top. With y 4 and h 80 it runs from 4 to 84 and tells 80 inches, not 84.
        lines.push({ ...heightAboveFloor(item, line), bottom, text });
      }
      break;
    case "mount":
    case "backbox":
    case "ceiling":
    case "touchPanel":
    case "rackItem":
    case "person":
    case "generic":
    case "annotation":
      break;
  }
  return lines;
}

interface MeasuredHeight extends Pick<HeightLine, "id" | "distance"> {
  height: number;
}

function heightAboveFloor(
  { component, rect, view, units, textHeight }: MeasuredItem,
  { id, distance, height }: MeasuredHeight,
): HeightLine {
  return {
    id,
    owner: { kind: "component", id: component.id, line: id },
    distance,
    moved: component.dimOffset?.[view]?.[id],
    item: { lo: rect.x, hi: rect.x + rect.w },
    top: height,
    text: `${formatWholeInches(height, units)} AFF`,
    heightIn: textHeight,
  };
}

interface MeasuredComponent {
  component: SceneComponent;
  heights: readonly HeightLine[];
}

/** Those of the displays, then of boxes, then of racks. `shownPart` is all that a frame shows of the view. */
export function shownHeights(
  measured: readonly MeasuredComponent[],
  shownPart?: UvBounds,
): HeightLine[] {
  const heightsOf = (isShown: (component: SceneComponent) => boolean) =>
    measured.flatMap(({ component, heights }) => (isShown(component) ? heights : []));
  return [
    ...displayHeights(
      heightsOf(({ kind }) => kind === "display"),
      shownPart,
    ),
    ...heightsOf(({ kind }) => kind !== "display" && kind !== "rack"),
    ...heightsOf(({ kind }) => kind === "rack"),
  ];
}

/**
 * Displays at equal heights share the lines of the last one that is in sight: else a video wall would be
 * full of them. Lines that the user has moved stay.
 */
function displayHeights(lines: readonly HeightLine[], shownPart?: UvBounds): HeightLine[] {
  // How far the item sticks out of the shown part, zero if it fits. With 0 to 100 shown, an item
  // from -10 to 40 gives 10.
  const awayFromSight = ({ item }: HeightLine) =>
    shownPart ? Math.max(0, shownPart.minU - item.lo, item.hi - shownPart.maxU) : 0;
  // The farthest out comes first. The sort is stable, so among equals the later one stays last,
  // and the reversed walk below begins with it.
  const lastInSight = lines.toSorted((a, b) => awayFromSight(b) - awayFromSight(a));
  const shown: HeightLine[] = [];
  const textsOfLines = new Map<string, Set<string>>();
  for (const line of lastInSight.toReversed()) {
    const texts = textsOfLines.get(line.owner.line) ?? new Set();
    // A moved line is shown even if its text repeats, and that text then hides unmoved lines met
    // later.
    if (line.moved === undefined && texts.has(line.text)) continue;
    // The first line met keeps the shared id, further ones get their own. With centres at 60, 60
    // and 48, all in sight, the walk shows 48 as it is, then the second 60 under its own id, and
    // skips the first.
    shown.push(texts.size === 0 ? line : ownLine(line));
    textsOfLines.set(line.owner.line, texts.add(line.text));
  }
  return shown.reverse();
}

const keepOwnLine = keepValues<HeightLine>();

/** The lines of all displays go by one name. */
function ownLine(line: HeightLine): HeightLine {
  // Only the id changes: `owner.line` keeps the shared name, under which the user's offset is
  // looked up.
  return keepOwnLine(line, { key: "own" }, () => ({ ...line, id: `${line.id}-${line.owner.id}` }));
}

const keepCeilingLine = keepValues<HeightLine>();

/** How a view tells the height of its ceiling: beside the left end of what it shows */
export function ceilingHeight(
  ceiling: Ceiling,
  { view, units, textHeight }: HeightLook,
  { item, distance }: Pick<HeightLine, "item" | "distance">,
): HeightLine {
  const line = "dim-ceiling";
  const { height } = ceiling;
  const moved = ceiling.dimOffset?.[view]?.[line];
  // The ends of `item` are listed and not the object, so a new object with equal ends leaves the
  // inputs equal.
  const inputs = [units, textHeight, item.lo, item.hi, distance, height, moved];
  return keepCeilingLine(ceiling, { key: view, inputs }, () => ({
    id: line,
    owner: { kind: "ceiling", id: "ceiling", line },
    distance,
    moved,
    item,
    top: height,
    text: `${formatWholeInches(height, units)} AFF`,
    heightIn: textHeight,
  }));
}
