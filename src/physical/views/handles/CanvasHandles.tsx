import type { PointerEvent } from "react";
import { viewProjection } from "../../../foundations/model/canvas/viewProjections";
import type { ConnectionEnd } from "../../../foundations/model/drawing/drawPrimitives";
import { orthoDelta } from "../../../foundations/model/markup/drawnPaths";
import type { Id, Point, UvPoint } from "../../../foundations/model/scene";
import { editorStore } from "../../../store/editorStore";
import { selectedConduit } from "../canvas/canvasItems";
import type { PageGesture } from "../canvas/pageGestures";
import styles from "./handles.module.css";
import type { HandleProps } from "./MarkupItemHandles";

// ── The section cut of an elevation ──────────────────────────────────────────

/** Screen pixels from the upper edge of the pane */
const CUT_GRIP_Y = 22;

/**
 * Grips at the top of the pane: the middle moves the cut, the arrows widen it. Their lines cross the
 * whole drawing, so a tool in hand gets the presses on them.
 */
export function SectionCutHandles({
  page,
  transform,
  pointAt,
  onStart,
  hasTool,
}: HandleProps & { hasTool: boolean }) {
  const edges = cutEdges(page);
  if (!edges) return null;
  const { left, right } = edges;
  const center = (left + right) / 2;
  const screenX = (u: number) => transform.toScreen({ u, v: 0 }).x;

  function drag(event: PointerEvent<Element>, change: (travel: number) => void): void {
    const { u } = pointAt(event);
    onStart(event, { isEdit: true, move: ({ at }) => change(at.u - u) });
  }
  const dragCutBand = (from: number, to: number) =>
    editorStore.getState().dragCutBand((from + to) / 2, to - from);

  // The overlay lets presses through to the drawing wherever there is no grip.
  const gripName = (name: string) => (hasTool ? undefined : name);
  return (
    <>
      <CutGrip
        x={screenX(center)}
        name={gripName("cut")}
        path={`M -4 -8 h 8 v 16 h -8 Z`}
        className={styles.cutCenter}
        onPress={(event) =>
          drag(event, (travel) => editorStore.getState().dragCutTo(center + travel))
        }
      />
      <CutGrip
        x={screenX(left)}
        name={gripName("cutLeft")}
        path="M -6 0 L 3 -6 L 3 6 Z"
        className={styles.cutEdge}
        onPress={(event) =>
          drag(event, (travel) => dragCutBand(Math.min(left + travel, right - 1), right))
        }
      />
      <CutGrip
        x={screenX(right)}
        name={gripName("cutRight")}
        path="M 6 0 L -3 -6 L -3 6 Z"
        className={styles.cutEdge}
        onPress={(event) =>
          drag(event, (travel) => dragCutBand(left, Math.max(right + travel, left + 1)))
        }
      />
    </>
  );
}

/** A mark with the whole line below it to take hold of */
function CutGrip({
  x,
  name,
  path,
  className,
  onPress,
}: {
  x: number;
  /** Missing: it is only seen. */
  name: string | undefined;
  path: string;
  className: string | undefined;
  onPress: (event: PointerEvent<Element>) => void;
}) {
  return (
    <g className={className} data-grip={name} onPointerDown={onPress}>
      <line className={styles.cutReach} x1={x} x2={x} y1="0%" y2="100%" />
      <path className={styles.cutGrip} transform={`translate(${x} ${CUT_GRIP_Y})`} d={path} />
    </g>
  );
}

function cutEdges({ shapes }: HandleProps["page"]): { left: number; right: number } | null {
  const edge = (id: string) => {
    const line = shapes.find((shape) => shape.id === id);
    return line?.kind === "polyline" ? line.points[0]?.u : undefined;
  };
  const [left, right] = [edge("cut-left"), edge("cut-right")];
  return left === undefined || right === undefined ? null : { left, right };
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
  const { from, to, toStub } = line.ends ?? {};
  // An end slides along its side, unless that is seen from its narrow end.
  const { uAxis, vAxis } = viewProjection(page.view);
  const slides = (end: ConnectionEnd | undefined) =>
    end !== undefined && (end.axis === uAxis || end.axis === vAxis);

  function pressEnd(name: "from" | "to", end: ConnectionEnd | undefined) {
    return (event: PointerEvent<Element>) => {
      event.stopPropagation();
      if (end && slides(end)) {
        const isAcross = end.axis === uAxis;
        onStart(event, endDrag({ id: id as Id, name, isAcross }, end.offset, pointAt(event)));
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

function endDrag(
  { id, name, isAcross }: { id: Id; name: "from" | "to"; isAcross: boolean },
  offset: number,
  press: UvPoint,
): PageGesture {
  return {
    isEdit: true,
    move({ at }) {
      const travel = isAcross ? at.u - press.u : at.v - press.v;
      editorStore.getState().setConnectionEndOffset(id, name, offset + travel);
    },
  };
}

function stubDrag(id: Id, view: HandleProps["page"]["view"], press: UvPoint): PageGesture {
  let done = { du: 0, dv: 0 };
  return {
    isEdit: true,
    move({ at, shift }) {
      const travel = orthoDelta(at.u - press.u, at.v - press.v, shift);
      const step = { du: travel.du - done.du, dv: travel.dv - done.dv };
      done = travel;
      editorStore.getState().moveStubPoint(id, { view, ...step });
    },
  };
}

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
