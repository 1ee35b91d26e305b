/*
 * Turns a press on the title block preview into a drag that moves items, pulls a grip, selects
 * with a marquee or draws a line or box. Moving and gripping work out a whole template from the
 * total travel since the press and show it with `editing.showDrag`, so snapping never adds up from
 * one move to the next. The marquee and the drawing tools only give feedback while they run, and
 * act in `end`. Whether to snap is decided again on every move, from the pointer and the program's
 * setting.
 */
import { isClickSizedBox, marqueeFromDrag } from "../../../foundations/model/canvas/marquee";
import {
  isDrawDragLargeEnough,
  orthoDelta,
  orthoSnap,
  squareSnap,
} from "../../../foundations/model/markup/drawnPaths";
import type { MarkupDraft } from "../../../foundations/model/markup/markupGestures";
import { sheetSnapStep } from "../../../foundations/model/paper/paperGrid";
import type {
  Band,
  Rect4,
  TemplateLine,
  TitleBlockTemplate,
  UvPoint,
} from "../../../foundations/model/scene";
import type {
  CanvasGesture,
  GestureFeedback,
  GesturePointer,
} from "../../../foundations/views/canvas/useCanvasGesture";
import { editorStore } from "../../../store/editorStore";
import { moveRegionSide, type RectSide } from "../../model/editing/regionEdits";
import {
  type BoxCorner,
  moveTemplateItems,
  resizeTemplateItem,
  scaleTemplateText,
  setLinePoint,
} from "../../model/editing/templateEdits";
import {
  lineKey,
  type TemplateItemKey,
  templateItemBounds,
  templateItemsBounds,
  templateItemsInRect,
  textKey,
} from "../../model/editing/templateItems";
import {
  snapCornerDelta,
  snapMoveDelta,
  snapTemplatePoint,
  type TemplateSnapping,
  type TemplateSnapTargets,
  templateSnapTargets,
} from "../../model/editing/templateSnapping";
import type { TemplateEditing } from "./useTemplateEditing";

/** What a press on the preview can drag. Each drag starts from the template as it was pressed. */

export interface EditorFeedback extends GestureFeedback {
  /** What the marquee is about to select */
  hits?: readonly TemplateItemKey[];
  /** A line or a box that is being drawn */
  draft?: MarkupDraft;
  dragged?: DraggedItems;
}

export interface DraggedItems {
  keys: readonly TemplateItemKey[];
  /** The template as it was when the drag began: all other items are still like that. */
  from: TitleBlockTemplate;
}

type EditorDrag = CanvasGesture<EditorFeedback>;

/** An end of one of the two bands that stretch */
export interface BandEdge {
  axis: "x" | "y";
  /**
   * Index into the band's pair of edges.
   */
  end: 0 | 1;
}

/**
 * `line` and `point` are indices, into the template's lines and into that line's points; `side` is
 * an index into the region's rect. A new kind needs a case in both `grippedItem` and `reshapeBy`.
 */
export type TemplateGrip =
  | { kind: "corner"; key: TemplateItemKey; corner: BoxCorner }
  | { kind: "textSize"; place: number }
  | { kind: "point"; line: number; point: number }
  | { kind: "region"; side: RectSide }
  | ({ kind: "band" } & BandEdge);

/** Screen pixels within which an item lines up with another */
export const snapTolerancePx = 6;

/** Null when nothing snaps: by the setting of the program, or while Alt is held. */
function snappingFor(
  { alt, scale }: Pick<GesturePointer, "alt" | "scale">,
  targets: TemplateSnapTargets,
): TemplateSnapping | null {
  if (alt || !editorStore.getState().snapEnabled) return null;
  // The tolerance is turned from pixels into sheet units, so it feels the same at any zoom: at 12
  // pixels to the unit it is 0.5, at 60 it is 0.1.
  return { targets, tolerance: snapTolerancePx / scale, step: sheetSnapStep };
}

/**
 * Bounds and snap targets are worked out once, at the press, as the template they come from stays
 * the same throughout the drag.
 */
export function moveDrag(
  editing: TemplateEditing,
  { keys, pressed }: { keys: readonly TemplateItemKey[]; pressed: TemplateItemKey },
  press: UvPoint,
): EditorDrag {
  const { template } = editing.now();
  const bounds = templateItemsBounds(template, keys);
  const targets = templateSnapTargets(template, keys);
  const dragged = { keys, from: template };
  return {
    isEdit: true,
    move(pointer) {
      const { at, shift } = pointer;
      // If Shift turns a travel of (3, 0.2) into (3, 0) and snapping then makes it (3.1, 0.4), the
      // check on zero below puts dy back, and the items move by (3.1, 0).
      const { du: dx, dv: dy } = orthoDelta(at.u - press.u, at.v - press.v, shift);
      const snapping = snappingFor(pointer, targets);
      // Without bounds there is nothing to line up, so the items follow the pointer freely.
      const snapped = bounds && snapping ? snapMoveDelta(bounds, { dx, dy }, snapping) : { dx, dy };
      // An axis that Shift holds must not snap either.
      const offset = {
        dx: shift && dx === 0 ? 0 : snapped.dx,
        dy: shift && dy === 0 ? 0 : snapped.dy,
      };
      editing.showDrag(moveTemplateItems(template, keys, offset));
      return { dragged };
    },
    // A press on one of several selected items has to keep them all, since a drag may follow. Only
    // when none does is the selection narrowed to the pressed item.
    click() {
      if (keys.length > 1) editing.select([pressed]);
    },
  };
}

export function gripDrag(editing: TemplateEditing, grip: TemplateGrip, press: UvPoint): EditorDrag {
  const { template } = editing.now();
  // Runs once at the press and does the work that stays the same, such as bounds and snap targets;
  // the function it returns runs on every move.
  const reshaped = reshapeBy(template, grip);
  const key = grippedItem(grip);
  const dragged = key ? { keys: [key], from: template } : undefined;
  return {
    isEdit: true,
    move(pointer) {
      const travel = { dx: pointer.at.u - press.u, dy: pointer.at.v - press.v };
      editing.showDrag(reshaped(travel, pointer));
      return { dragged };
    },
  };
}

/** Null where it may move all others: on paper without room round the border, the band does. */
function grippedItem(grip: TemplateGrip): TemplateItemKey | null {
  switch (grip.kind) {
    case "corner":
      return grip.key;
    case "textSize":
      return textKey(grip.place);
    case "point":
      return lineKey(grip.line);
    case "region":
    case "band":
      return null;
  }
}

/** The template with what the grip belongs to, reshaped by a travel from the press */
type Reshape = (travel: { dx: number; dy: number }, pointer: GesturePointer) => TitleBlockTemplate;

function reshapeBy(template: TitleBlockTemplate, grip: TemplateGrip): Reshape {
  switch (grip.kind) {
    case "corner":
      return dragCorner(template, grip);
    case "textSize":
      return dragTextSize(template, grip);
    case "point":
      return dragLinePoint(template, grip);
    case "region":
      return dragRegionSide(template, grip);
    case "band":
      return dragBand(template, grip);
  }
}

type GripOf<Kind extends TemplateGrip["kind"]> = Extract<TemplateGrip, { kind: Kind }>;

function dragCorner(template: TitleBlockTemplate, { key, corner }: GripOf<"corner">): Reshape {
  const box = templateItemBounds(template, key);
  const targets = templateSnapTargets(template, [key]);
  return (travel, pointer) => {
    const snapping = snappingFor(pointer, targets);
    // Snapping corrects the travel, not the corner's position, so the result still counts from the
    // box as it was pressed.
    const offset = box && snapping ? snapCornerDelta(box, { corner, ...travel }, snapping) : travel;
    return resizeTemplateItem(template, key, { corner, ...offset });
  };
}

/**
 * Keeps the height that `dragTextSize` divides by above zero, also for a text without bounds.
 */
const SMALLEST_TEXT_BOX = 0.02;
/**
 * Stops a text from shrinking to nothing or turning over when the grip is pulled past its bottom
 * edge.
 */
const SMALLEST_FACTOR = 0.1;

/**
 * Only the vertical travel counts, and nothing snaps. For a text 0.5 high, a pull of 0.25 up gives
 * a factor of 1.5; a pull of 0.6 down would give -0.2 and is held at 0.1.
 */
function dragTextSize(template: TitleBlockTemplate, { place }: GripOf<"textSize">): Reshape {
  const [, bottom, , top] = templateItemBounds(template, textKey(place)) ?? [0, 0, 0, 0];
  const height = Math.max(SMALLEST_TEXT_BOX, top - bottom);
  return ({ dy }) =>
    scaleTemplateText(template, place, Math.max(SMALLEST_FACTOR, (height + dy) / height));
}

function dragLinePoint(template: TitleBlockTemplate, { line, point }: GripOf<"point">): Reshape {
  const points = template.lines[line]?.points ?? [];
  const start = points[point] ?? [0, 0];
  // Shift straightens the segment to this point: the one before, or for the first point the one
  // after. A line with a single point has no neighbour, and Shift then does nothing.
  const neighbour = points[point === 0 ? 1 : point - 1];
  const targets = templateSnapTargets(template, [lineKey(line)]);
  return ({ dx, dy }, pointer) => {
    const free = { u: start[0] + dx, v: start[1] + dy };
    const isHeld = pointer.shift && neighbour !== undefined;
    const to = isHeld ? orthoSnap({ u: neighbour[0], v: neighbour[1] }, free, true) : free;
    const snapping = snappingFor(pointer, targets);
    const [x, y] = snapping ? snapTemplatePoint(start, [to.u, to.v], snapping) : [to.u, to.v];
    // Level with its neighbour, the point slides along; plumb with it, up and down.
    const isLevel = isHeld && to.v === neighbour[1];
    const isPlumb = isHeld && !isLevel;
    // The held axis ignores the snap. With the neighbour at (2, 5) and the point held at (7, 5), a
    // snap to (7.1, 4.9) gives (7.1, 5).
    return setLinePoint(template, { line, point }, [isPlumb ? to.u : x, isLevel ? to.v : y]);
  };
}

function dragRegionSide(template: TitleBlockTemplate, { side }: GripOf<"region">): Reshape {
  const { rect } = template.region;
  const targets = templateSnapTargets(template, []);
  // Entries 0 and 2 of the rect are x values and move by dx; 1 and 3 are y values and move by dy.
  const isUpright = side === 0 || side === 2;
  // The side as a rect without thickness, so that it can snap with the same function as moved
  // items.
  const line: Rect4 = isUpright
    ? [rect[side], rect[1], rect[side], rect[3]]
    : [rect[0], rect[side], rect[2], rect[side]];
  return (travel, pointer) => {
    const snapping = snappingFor(pointer, targets);
    const { dx, dy } = snapping ? snapMoveDelta(line, travel, snapping) : travel;
    // Travel along the side is dropped: side 2 at 10, pulled by (0.5, 3), comes to 10.5.
    return moveRegionSide(template, side, rect[side] + (isUpright ? dx : dy));
  };
}

function dragBand(template: TitleBlockTemplate, { axis, end }: GripOf<"band">): Reshape {
  const { stretch } = template;
  return ({ dx, dy }) => {
    const travel = axis === "x" ? dx : dy;
    // `with` copies the pair, so the pressed template stays untouched for the next move. Pulling
    // end 1 of [2, 6] by 0.5 gives [2, 6.5].
    const band = stretch[axis].with(end, stretch[axis][end] + travel) as Band;
    return { ...template, stretch: { ...stretch, [axis]: band } };
  };
}

/**
 * `base` is what stays selected whatever the marquee catches. Nothing is selected until the drag
 * ends; until then the hits are only feedback.
 */
export function marqueeDrag(
  editing: TemplateEditing,
  base: readonly TemplateItemKey[],
  press: UvPoint,
): EditorDrag {
  const { template } = editing.now();
  let hits: readonly TemplateItemKey[] = [];
  return {
    isEdit: false,
    move({ at, scale }) {
      const marquee = marqueeFromDrag(press.u, press.v, at.u, at.v);
      const { x, y, w, h } = marquee.box;
      // The hits are found afresh on each move, so items drop out when the marquee shrinks. A box
      // no bigger than a click catches nothing.
      hits = isClickSizedBox(marquee.box, scale)
        ? []
        : templateItemsInRect(template, [x, y, x + w, y + h], marquee.leftToRight);
      return { marquee, hits };
    },
    // Keys already in the base are left out of the hits, so none comes twice: base [a, b] with
    // hits [b, c] gives [a, b, c]. With both empty, the selection is cleared.
    end: () => editing.select([...base, ...hits.filter((key) => !base.includes(key))]),
  };
}

// ── Drawing ──────────────────────────────────────────────────────────────────

/** Where a drawing tool lands: drawn points share one grid, however the first one was placed. */
export function drawingPoint(pointer: GesturePointer, targets: TemplateSnapTargets): UvPoint {
  const snapping = snappingFor(pointer, targets);
  if (!snapping) return pointer.at;
  // Measured from the origin, where `dragLinePoint` measures from the point's own start.
  const [u, v] = snapTemplatePoint([0, 0], [pointer.at.u, pointer.at.v], snapping);
  return { u, v };
}

const SMALLEST_DRAWN_PX = 3;

interface DrawnLine {
  type: "line" | "rect";
  /**
   * Used as it stands; only the other end goes through `drawingPoint` here.
   */
  from: UvPoint;
  targets: TemplateSnapTargets;
  addLine: (line: Pick<TemplateLine, "points" | "closed">) => void;
}

export function drawDrag({ type, from, targets, addLine }: DrawnLine): EditorDrag {
  const snap = type === "line" ? orthoSnap : squareSnap;
  // Starts at `from`, so a drag that ends before any move has no length.
  let to = from;
  let zoom = 1;
  return {
    isEdit: false,
    move(pointer) {
      // Shift has its say after the grid, so that snapping can't bend a held line or spoil a
      // square.
      to = snap(from, drawingPoint(pointer, targets), pointer.shift);
      zoom = pointer.scale;
      return { draft: { type, from, to } };
    },
    end() {
      // The size is judged at the zoom of the last move. A drag that is too small adds nothing.
      if (!isDrawDragLargeEnough(type, from, to, { zoom, minimumPx: SMALLEST_DRAWN_PX })) return;
      const start: [number, number] = [from.u, from.v];
      const end: [number, number] = [to.u, to.v];
      // A box becomes a closed line of four corners, without repeating the first: from (1, 1) to
      // (4, 3) it runs (1, 1), (4, 1), (4, 3), (1, 3).
      if (type === "line") addLine({ points: [start, end] });
      else addLine({ points: [start, [to.u, from.v], end, [from.u, to.v]], closed: true });
    },
  };
}
