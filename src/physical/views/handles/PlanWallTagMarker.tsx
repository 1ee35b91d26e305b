/*
 * Draws a wall tag on the plan, with its bubble and arrow, the band its elevation shows and the
 * handles for width and direction, and also the draft of a tag whose second end is not yet picked.
 * A drag has two halves: a TagChange keeps the tag and, where needed, the press point, and
 * computes a patch from each pointer position, while tagDrag wraps it in a page gesture that
 * writes the patch to editorStore. Patches hold whole values worked out from the tag as it was at
 * the press, not steps from the last move. Tags use x and y where the page uses u and v, and
 * onScreen bridges the two.
 */
import type { PointerEvent } from "react";
import type { ViewTransform } from "../../../foundations/model/canvas/camera";
import { rotateCursor } from "../../../foundations/model/canvas/cursors";
import { isOlderVersion } from "../../../foundations/model/editing/versions";
import type { ElevationVersion, Point, WallTag } from "../../../foundations/model/scene";
import { isDoubleClick } from "../../../foundations/services/doubleClicks";
import type { GesturePointer } from "../../../foundations/views/canvas/useCanvasGesture";
import { editorStore, useEditor } from "../../../store/editorStore";
import { shortElevationVersionLabel, wallElevationById } from "../../model/walls/wallElevations";
import type { WallTagPatch } from "../../model/wallTags/wallTagEdits";
import {
  alongDistance,
  defaultBubbleOffset,
  defaultTagDepth,
  isBubbleInWay,
  minTagWidth,
  tagArrowPoints,
  tagBubbleCenter,
  tagBubbleRadius,
  tagBubbleSide,
  tagEnds,
  tagLabels,
  tagToPlan,
  tagViewBox,
  wallLineBetween,
} from "../../model/wallTags/wallTagGeometry";
import type { PageGesture } from "../canvas/pageGestures";
import { pickedPoint, useSnapTargets } from "../measuring/useMeasureTool";
import styles from "./handles.module.css";
import type { HandleProps } from "./MarkupItemHandles";

/**
 * The bubble and the band do without the page. The handles need it for snapping and so take the
 * full HandleProps.
 */
type TagProps = Omit<HandleProps, "page"> & { tag: WallTag };

/** The bubble of a wall tag with its arrow */
export function PlanWallTagMarker({
  tag,
  isSelected,
  isTaken,
  transform,
  onStart,
  pointAt,
}: TagProps & {
  isSelected: boolean;
  /** It goes along when the selected items are moved. */
  isTaken: boolean;
}) {
  const elevation = useEditor(({ scene }) => wallElevationById(scene, tag.wallElevationId));
  // A tag whose elevation is not found does not count as stale. The badge below relies on this,
  // since it reads elevation.versions without a further check.
  const isStale = elevation !== undefined && isOlderVersion(elevation, tag.pinnedVersionId);
  const { top, bottom } = tagLabels(tag, elevation?.tag);
  const names = `${top} / ${bottom}`;
  const center = onScreen(transform, tagBubbleCenter(tag));
  const radius = tagBubbleRadius * transform.scale;
  const isLit = isSelected || isTaken;
  // The rim grows with the bubble but has a floor for small zooms: a radius of 20 gives 1.6 when
  // lit or stale and 1.2 otherwise, a radius of 10 gives 1.25 and 1.
  const rim = isLit || isStale ? Math.max(1.25, 0.08 * radius) : Math.max(1, 0.06 * radius);

  // The first press on an unselected bubble only selects it; dragging takes another press once it
  // is selected. isDoubleClick is asked before that choice, so it also sees the press that
  // selects. On a second press the gesture carries open as its click.
  function pressBubble(event: PointerEvent<Element>): void {
    event.stopPropagation();
    const isSecond = isDoubleClick(event, `wall-tag:${tag.id}`);
    const open = () => editorStore.getState().openPlanWallTag(tag.id);
    if (isSelected) {
      const drag = tagDrag(tag, moveBubble(tag, pointAt(event)));
      onStart(event, { ...drag, ...(isSecond && { click: open }) });
    } else {
      selectAlone(tag);
    }
  }

  return (
    <g className={styles.tag} data-selected={isLit} data-stale={isStale}>
      <polygon
        className={styles.arrow}
        points={tagArrowPoints({
          center,
          radius,
          direction: directionTo(center, onScreen(transform, tag.center)),
        })}
        onPointerDown={(event) => {
          event.stopPropagation();
          selectAlone(tag);
        }}
      >
        <title>
          {isStale
            ? `${names} · newer elevation version available`
            : "Elevation callout · click to show viewport bounds"}
        </title>
      </polygon>
      <g className={styles.bubble} onPointerDown={pressBubble}>
        <title>
          {isStale
            ? `${names}: newer version available — select for Update`
            : `${names}: click to select · drag to reposition · double-click → elevation`}
        </title>
        <circle cx={center.x} cy={center.y} r={radius} strokeWidth={rim} />
        <line
          x1={center.x - radius}
          x2={center.x + radius}
          y1={center.y}
          y2={center.y}
          strokeWidth={Math.max(0.9, 0.05 * radius)}
        />
        <text
          x={center.x}
          y={center.y - 0.22 * radius}
          fontSize={Math.max(7, 0.55 * radius)}
          fontWeight={700}
        >
          {top}
        </text>
        <text
          x={center.x}
          y={center.y + 0.28 * radius + LETTER_HEIGHT * Math.max(6, 0.48 * radius)}
          fontSize={Math.max(6, 0.48 * radius)}
          fontWeight={600}
        >
          {bottom}
        </text>
      </g>
      {isStale && (
        <StaleBadge
          x={center.x + 0.55 * radius}
          y={center.y - 1.15 * radius}
          caption={shortElevationVersionLabel(
            elevation.versions.at(-1) as ElevationVersion,
            elevation.versions.length - 1,
          )}
        />
      )}
    </g>
  );
}

/**
 * toScreen is taken out of the transform and called on its own, so it must not depend on this.
 */
function onScreen({ toScreen }: ViewTransform, { x, y }: Point): Point {
  return toScreen({ u: x, v: y });
}

/**
 * A vector of length 1: from (0, 0) to (3, 4) it is (0.6, 0.8). Two equal points give (0, 0),
 * where the division would yield NaN and spoil the arrow's points.
 */
function directionTo(from: Point, to: Point): Point {
  const length = Math.hypot(to.x - from.x, to.y - from.y);
  return length === 0
    ? { x: 0, y: 0 }
    : { x: (to.x - from.x) / length, y: (to.y - from.y) / length };
}

/**
 * The general selection is emptied first and the tag chosen last, so that the tag's selection is
 * the one that stands.
 */
function selectAlone(tag: WallTag): void {
  const { select, selectPlanWallTag } = editorStore.getState();
  select(null);
  selectPlanWallTag(tag.id);
}

/** Of a capital, for a font size of 1 */
const LETTER_HEIGHT = 0.7;

/**
 * An estimate for each character, since the text itself is not measured.
 */
const BADGE_LETTER_PX = 4.5;

/**
 * Takes no pointer events, so a press on the badge reaches what lies beneath it.
 */
function StaleBadge({ x, y, caption }: { x: number; y: number; caption: string }) {
  // The 8 leaves 4 on both sides of the caption, which starts at x + 4. Four characters would need
  // 26 and get the least width of 28; ten get 53.
  const width = Math.max(28, caption.length * BADGE_LETTER_PX + 8);
  return (
    <g className={styles.stale} pointerEvents="none">
      <rect className={styles.plate} x={x} y={y} width={width} height={12} rx={2} />
      <text className={styles.caption} x={x + 4} y={y + 9}>
        {caption}
      </text>
    </g>
  );
}

/** What the elevation of the selected tag shows of the plan; it takes hold of the whole tag. */
export function WallTagBand({ tag, transform, pointAt, onStart }: TagProps) {
  const corners = tagViewBox(tag).corners.map((corner) => onScreen(transform, corner));
  return (
    <polygon
      className={styles.band}
      points={corners.map(({ x, y }) => `${x},${y}`).join(" ")}
      onPointerDown={(event) => {
        // Press and centre are kept for the whole drag. With the centre at x 100, a press at u 90
        // and the pointer at 97, the new x is 107. The patch leaves out the bubble's offset, which
        // is counted from the centre.
        const from = pointAt(event);
        const { x, y } = tag.center;
        onStart(
          event,
          tagDrag(tag, ({ at }) => ({
            center: { x: x + at.u - from.u, y: y + at.v - from.v },
          })),
        );
      }}
    >
      <title>Elevation viewport · drag freely to move · end handles resize width</title>
    </polygon>
  );
}

// ── Handles ──────────────────────────────────────────────────────────────────

/** Inches between the stretch of wall and the handle that turns it */
const TURN_HANDLE_GAP = 18;

/** Handles of the selected wall tag: the ends of its wall, and the one that turns it. */
export function WallTagHandles({
  page,
  tag,
  transform,
  pointAt,
  onStart,
}: HandleProps & { tag: WallTag }) {
  const targetsOf = useSnapTargets({ marksWall: true });
  /** The ends catch hold of the drawing, as they did when the wall was marked. */
  function snappedResize(side: 1 | -1): TagChange {
    // Made once per press, so the fixed end comes from the tag as it was when the drag began.
    const resize = resizeWall(tag, side);
    return (pointer) => {
      const { at, scale, alt: altKey } = pointer;
      // Nothing serves as an anchor here, and Shift is always passed on as false, so holding it
      // does not affect the picked point. Alt is handed through.
      const options = { targets: targetsOf(page, true), anchor: null, scale };
      return resize({ ...pointer, at: pickedPoint(at, { altKey, shiftKey: false }, options).at });
    };
  }
  const ends = tagEnds(tag);
  // Distance from the wall to just beyond the depth of the view: a depth of 36 puts the handle at
  // 54.
  const before = (tag.depth ?? defaultTagDepth) + TURN_HANDLE_GAP;
  // Where the bubble has its place, the handle goes behind the wall.
  const reach = isBubbleInWay(tag, before) ? -TURN_HANDLE_GAP : before;
  const center = onScreen(transform, tag.center);
  // In the tag's own frame x runs along the wall and y away from it. An x of 0 keeps the handle
  // level with the middle of the wall, and tagToPlan makes it turn with the tag.
  const turn = onScreen(transform, tagToPlan(tag, { x: 0, y: reach * tagBubbleSide(tag) }));
  return (
    <>
      {([-1, 1] as const).map((side) => {
        // Side -1 stands for end a and side 1 for end b. The same sign goes to resizeWall, so the
        // drawn circle and the end it moves must agree.
        const { x, y } = onScreen(transform, side < 0 ? ends.a : ends.b);
        return (
          <circle
            key={side}
            className={styles.tagHandle}
            data-grip={side < 0 ? "wallStart" : "wallEnd"}
            cx={x}
            cy={y}
            r={6}
            cursor={tagWidthCursor(tag.bearingDeg)}
            onPointerDown={(event) => onStart(event, tagDrag(tag, snappedResize(side)))}
          >
            <title>Drag to set wall-section width</title>
          </circle>
        );
      })}
      <line className={styles.tagStem} x1={center.x} y1={center.y} x2={turn.x} y2={turn.y} />
      <g
        className={styles.tagTurn}
        data-grip="turnTag"
        style={{ cursor: rotateCursor }}
        onPointerDown={(event) => onStart(event, tagDrag(tag, turnTag(tag, pointAt(event))))}
      >
        <title>Drag to rotate elevation view · Shift+drag = flip L/R only</title>
        <circle className={styles.tagHandle} cx={turn.x} cy={turn.y} r={7} />
        <text x={turn.x} y={turn.y + 3}>
          ↻
        </text>
      </g>
    </>
  );
}

function tagWidthCursor(bearingDeg: number): string {
  // The remainder keeps the sign of a negative bearing, hence the second round: -30 becomes 150
  // and 190 becomes 10. A wall looks the same after half a turn, so 0 to 180 is enough to choose
  // the cursor.
  const angle = ((bearingDeg % 180) + 180) % 180;
  return angle < 45 || angle > 135 ? "ew-resize" : "ns-resize";
}

// ── Drags ────────────────────────────────────────────────────────────────────

type TagChange = (pointer: GesturePointer) => WallTagPatch;

/**
 * Only the id is taken from the tag here; whatever else a drag needs is held by change.
 */
function tagDrag({ id }: WallTag, change: TagChange): PageGesture {
  return {
    isEdit: true,
    move(pointer) {
      editorStore.getState().updatePlanWallTag(id, change(pointer));
    },
  };
}

function moveBubble(tag: WallTag, from: { u: number; v: number }): TagChange {
  const bubble = tagBubbleCenter(tag);
  // The bubble is stored relative to the tag's centre, so the offset at the press is worked out
  // first and the travel added to it. Starting from the bubble's actual place also serves a tag
  // that has no offset of its own yet.
  const { x, y } = { x: bubble.x - tag.center.x, y: bubble.y - tag.center.y };
  return ({ at }) => ({ bubbleOffset: { x: x + at.u - from.u, y: y + at.v - from.v } });
}

/** The other end of the wall stays where it is. */
export function resizeWall(tag: WallTag, side: 1 | -1): TagChange {
  const half = tag.width / 2;
  return ({ at }) => {
    // Multiplying by side makes outwards positive for both ends. For a centre at x 100 and bearing
    // 0, the start dragged to 60 lies at -40 along the wall and counts as 40.
    const along = alongDistance(tag, { x: at.u, y: at.v }) * side;
    // Keeps the width from falling below minTagWidth. With a width of 60 and a minimum of 12, the
    // end cannot come nearer to the fixed one than -18 from the old centre, and -18 + 30 is 12.
    const moved = Math.max(along, minTagWidth - half);
    // The centre shifts by half of what the end moved. From 30 to 40 at the start, that is 5
    // towards the start, while the width becomes 70.
    const middle = tagToPlan(tag, { x: (side * (moved - half)) / 2, y: 0 });
    return { width: moved + half, center: middle };
  };
}

/** With Shift only the view turns, and the wall stays. */
function turnTag(tag: WallTag, from: { u: number; v: number }): TagChange {
  const { center, bearingDeg, viewRotationDeg = 0 } = tag;
  const angleTo = ({ u, v }: { u: number; v: number }) =>
    (Math.atan2(v - center.y, u - center.x) * 180) / Math.PI;
  // Turning is counted from here, so pressing the handle off its middle does not make the tag
  // jump.
  const before = angleTo(from);
  return ({ at, shift }) => {
    const turn = angleTo(at) - before;
    // Both fields are written in either case, so pressing or releasing Shift during the drag puts
    // the other one back to its value at the press. With a bearing of 10, a view rotation of 0 and
    // a turn of 30, the result is 40 and 0, or 10 and 30 with Shift.
    return shift
      ? { bearingDeg, viewRotationDeg: viewRotationDeg + turn }
      : { bearingDeg: bearingDeg + turn, viewRotationDeg };
  };
}

/**
 * A wall tag of which only the first end is picked. Its bubble tells from which side the wall will be
 * seen: picked the other way round, it is the other side.
 */
export function WallTagDraft({
  start,
  cursor,
  ...view
}: DraftView & { start: Point; cursor: Point | null }) {
  const { transform } = view;
  const from = onScreen(transform, start);
  // Without a cursor the line shrinks to the start point, and just the first circle is seen.
  const to = onScreen(transform, cursor ?? start);
  return (
    <g className={styles.draft}>
      <line x1={from.x} y1={from.y} x2={to.x} y2={to.y} />
      <circle cx={from.x} cy={from.y} r={6} />
      {cursor && (
        <>
          <circle className={styles.next} cx={to.x} cy={to.y} r={4} />
          <BubbleDraft wall={wallLineBetween(start, cursor)} {...view} />
        </>
      )}
    </g>
  );
}

/**
 * Shared by the draft and its bubble; the draft passes it on unchanged.
 */
interface DraftView {
  transform: ViewTransform;
  /** Inches of the room for one of the plan: more than one while that is a blank page */
  roomScale: number;
}

function BubbleDraft({
  wall,
  transform,
  roomScale,
}: DraftView & { wall: ReturnType<typeof wallLineBetween> }) {
  const { x, y } = defaultBubbleOffset(wall);
  // The offset is in inches of the room and is divided to get plan units: 24 at a roomScale of 4
  // moves the bubble by 6. The wall's centre comes from picked points and is already in plan
  // units.
  const bubble = { x: wall.center.x + x / roomScale, y: wall.center.y + y / roomScale };
  const center = onScreen(transform, bubble);
  // Divided like the offset, so the bubble keeps its proportion to its distance from the wall.
  const radius = (tagBubbleRadius * transform.scale) / roomScale;
  const direction = directionTo(center, onScreen(transform, wall.center));
  return (
    <>
      <circle className={styles.next} cx={center.x} cy={center.y} r={radius} />
      <polygon className={styles.next} points={tagArrowPoints({ center, radius, direction })} />
      <text x={center.x + radius + 8} y={center.y} dominantBaseline="central">
        Seen from here
      </text>
    </>
  );
}
