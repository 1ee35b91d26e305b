/*
 * Draws the grips of an elevation's section cut and the A and B badges of the selected conduit,
 * and turns a press on one of them into a gesture handed to onStart. Places are worked out in page
 * units and sent through transform.toScreen for drawing, while pointAt brings a press back to page
 * units. Each gesture remembers where it was pressed and writes to editorStore on every move. Most
 * of them add the whole travel to a value taken at the press; a stub point is the exception and is
 * moved step by step.
 */
import type { PointerEvent } from "react";
import { viewProjection } from "../../../foundations/model/canvas/viewProjections";
import type { ConnectionEnd } from "../../../foundations/model/drawing/drawPrimitives";
import { rotateAboutPoint } from "../../../foundations/model/geometry/planeGeometry";
import { orthoDelta } from "../../../foundations/model/markup/drawnPaths";
import type { Id, Point, UvPoint } from "../../../foundations/model/scene";
import { editorStore } from "../../../store/editorStore";
import { selectedConduit } from "../canvas/canvasItems";
import type { PageGesture } from "../canvas/pageGestures";
import styles from "./handles.module.css";
import type { HandleProps } from "./MarkupItemHandles";

// ── The section cut of an elevation ──────────────────────────────────────────

/** How near the grips come to the upper edge of the pane, with the name above them */
const LEAST_GRIP_Y = 32;
/**
 * Measured from the grip after that has been held at LEAST_GRIP_Y, so the name never stands higher
 * than y 16.
 */
const NAME_ABOVE_GRIP = 16;

/**
 * Grips at the upper end of the cut's lines, or at the edge of the pane while that end is out of sight.
 * The middle one moves the cut, the arrows widen it. The lines take no presses: what stands behind them
 * would be out of reach.
 */
export function SectionCutHandles({ page, transform, pointAt, onStart }: HandleProps) {
  const edges = cutEdges(page);
  if (!edges) return null;
  const { left, right, top } = edges;
  const center = (left + right) / 2;
  // Screen y grows downwards, so the larger value wins: an end at y -50 puts its grip at 32, one
  // at y 200 leaves it there. Only y is held back; a grip may still leave the pane sideways.
  const gripAt = (u: number) => {
    const { x, y } = transform.toScreen({ u, v: top });
    return { x, y: Math.max(y, LEAST_GRIP_Y) };
  };

  // The travel given to change runs from the press to the pointer, not from the last move. Callers
  // therefore add it to the left, right or center of the render in which the press happened, and
  // repeated moves do not pile up.
  function drag(event: PointerEvent<Element>, change: (travel: number) => void): void {
    const { u } = pointAt(event);
    onStart(event, { isEdit: true, move: ({ at }) => change(at.u - u) });
  }
  // The store takes a centre and a width, so edges 10 and 30 go in as 20 and 20. Callers stop the
  // dragged edge 1 short of the other: pulling left by 25 gives 29 instead of 35, hence centre
  // 29.5 and width 1. The edges cannot cross and the width cannot turn negative.
  const dragCutBand = (from: number, to: number) =>
    editorStore.getState().dragCutBand((from + to) / 2, to - from);

  const middle = gripAt(center);
  return (
    <>
      <text className={styles.cutName} x={middle.x} y={middle.y - NAME_ABOVE_GRIP}>
        SECTION
      </text>
      <CutGrip
        at={middle}
        name="cut"
        path={`M -4 -8 h 8 v 16 h -8 Z`}
        className={styles.cutCenter}
        onPress={(event) =>
          drag(event, (travel) => editorStore.getState().dragCutTo(center + travel))
        }
      />
      <CutGrip
        at={gripAt(left)}
        name="cutLeft"
        path="M -6 0 L 3 -6 L 3 6 Z"
        className={styles.cutEdge}
        onPress={(event) =>
          drag(event, (travel) => dragCutBand(Math.min(left + travel, right - 1), right))
        }
      />
      <CutGrip
        at={gripAt(right)}
        name="cutRight"
        path="M 6 0 L -3 -6 L -3 6 Z"
        className={styles.cutEdge}
        onPress={(event) =>
          drag(event, (travel) => dragCutBand(left, Math.max(right + travel, left + 1)))
        }
      />
    </>
  );
}

/**
 * The path is drawn around 0, 0 and the group is shifted to the grip's place, so the same small
 * shape fits anywhere. The square of 24 is larger than the path and widens what can be pressed.
 */
function CutGrip({
  at: { x, y },
  name,
  path,
  className,
  onPress,
}: {
  at: Point;
  name: string;
  path: string;
  className: string | undefined;
  onPress: (event: PointerEvent<Element>) => void;
}) {
  return (
    <g
      className={className}
      data-grip={name}
      transform={`translate(${x} ${y})`}
      onPointerDown={onPress}
    >
      <rect className={styles.cutReach} x={-12} y={-12} width={24} height={24} />
      <path className={styles.cutGrip} d={path} />
    </g>
  );
}

/**
 * Reads the cut back from the page's shapes by their ids. The last point of each polyline counts
 * as its upper end, and the height comes from the left line alone. A missing line, another kind of
 * shape or a line without points gives null, and then no grips are drawn.
 */
function cutEdges({ shapes }: HandleProps["page"]) {
  const endOf = (id: string) => {
    const line = shapes.find((shape) => shape.id === id);
    return line?.kind === "polyline" ? line.points.at(-1) : undefined;
  };
  const [left, right] = [endOf("cut-left"), endOf("cut-right")];
  return left && right ? { left: left.u, right: right.u, top: left.v } : null;
}

// ── The ends of the selected conduit ─────────────────────────────────────────

/** "A" where the conduit begins and "B" where it ends. */
export function ConduitEndHandles({
  page,
  transform,
  selectedIds,
  pointAt,
  onStart,
}: HandleProps & { selectedIds: readonly Id[] }) {
  const line = selectedConduit(page.shapes, page.connections, selectedIds);
  const id = line?.connectionId;
  const [first, last] = [line?.points[0], line?.points.at(-1)];
  if (!line || !id || !first || !last) return null;
  // Without ends all three are undefined: the badges still show, but neither can be dragged.
  const { from, to, toStub } = line.ends ?? {};
  // An end slides along its side, unless that is seen from its narrow end.
  const { uAxis, vAxis } = viewProjection(page.view);
  const slides = (end: ConnectionEnd | undefined) =>
    end !== undefined && (end.axis === uAxis || end.axis === vAxis);

  // The press is stopped here even when the end cannot slide, so it does not go on to the elements
  // around the badge. The casts on id are needed because a nested function declaration does not
  // keep the narrowing of the check above.
  function pressEnd(name: "from" | "to", end: ConnectionEnd | undefined) {
    return (event: PointerEvent<Element>) => {
      event.stopPropagation();
      if (end && slides(end)) {
        // Direction and offset are fixed at the press; the moves that follow only project onto
        // them.
        const along = sideOnPage(page, { id: id as Id, name }, end.axis === uAxis);
        onStart(event, endDrag({ id: id as Id, name, along }, end.offset, pointAt(event)));
      }
    };
  }
  return (
    <>
      <HandleBadge
        at={transform.toScreen(first)}
        label="A"
        draggable={slides(from)}
        onPointerDown={pressEnd("from", from)}
      />
      <HandleBadge
        at={transform.toScreen(last)}
        label="B"
        draggable={toStub || slides(to)}
        onPointerDown={
          toStub
            ? (event) => onStart(event, stubDrag(id, page.view, pointAt(event)))
            : pressEnd("to", to)
        }
      />
    </>
  );
}

/** Which way an end slides on the page: on a plan, the side is turned with its component. */
function sideOnPage(
  { view, components, connections }: HandleProps["page"],
  { id, name }: { id: Id; name: "from" | "to" },
  isAcross: boolean,
): UvPoint {
  const conduit = connections.find((connection) => connection.id === id);
  const component = components.find((item) => item.id === conduit?.[name]?.component);
  // Outside a plan, or when the component or its rotation is missing, this comes to 0 and the
  // direction stays plainly (1, 0) or (0, 1).
  const turn = (view === "plan" && component?.rotationDeg) || 0;
  return rotateAboutPoint(isAcross ? 1 : 0, isAcross ? 0 : 1, 0, 0, turn);
}

function endDrag(
  { id, name, along }: { id: Id; name: "from" | "to"; along: UvPoint },
  offset: number,
  press: UvPoint,
): PageGesture {
  return {
    isEdit: true,
    move({ at }) {
      // The part of the travel that runs along the side; movement across it drops out. With along
      // (0, 1), an offset of 2 and a travel of 5 in u and 3 in v, the new offset is 5.
      const travel = (at.u - press.u) * along.u + (at.v - press.v) * along.v;
      editorStore.getState().setConnectionEndOffset(id, name, offset + travel);
    },
  };
}

function stubDrag(id: Id, view: HandleProps["page"]["view"], press: UvPoint): PageGesture {
  // What has been passed on so far in this drag. moveStubPoint is given steps, so the total has to
  // be remembered between moves.
  let done = { du: 0, dv: 0 };
  return {
    isEdit: true,
    move({ at, shift }) {
      const travel = orthoDelta(at.u - press.u, at.v - press.v, shift);
      // Totals of du 5 and then 8 are sent as 5 and 3. When Shift changes the total from dv 3 to
      // dv 0, the step is -3 and takes the earlier movement back.
      const step = { du: travel.du - done.du, dv: travel.dv - done.dv };
      done = travel;
      editorStore.getState().moveStubPoint(id, { view, ...step });
    },
  };
}

/**
 * draggable changes only the look; the press handler is attached either way and decides for
 * itself. The circle of 13 around the visible one of 9 makes the badge easier to hit.
 */
function HandleBadge({
  at: { x, y },
  label,
  draggable,
  onPointerDown,
}: {
  at: Point;
  label: "A" | "B";
  draggable: boolean;
  onPointerDown: (event: PointerEvent<Element>) => void;
}) {
  const look = label === "A" ? styles.from : styles.to;
  return (
    <g
      className={`${look} ${draggable ? styles.draggable : ""}`}
      data-grip={label}
      onPointerDown={onPointerDown}
    >
      <circle className={styles.badgeReach} stroke="none" cx={x} cy={y} r={13} />
      <circle className={styles.badge} cx={x} cy={y} r={9} />
      <text className={styles.badgeLetter} x={x} y={y + 3.5}>
        {label}
      </text>
    </g>
  );
}
