/*
 * Draws the grips of the selected markup item as SVG shapes and reports presses on them. The
 * handles come in drawing coordinates, pass through transform.toScreen, and become a line, a
 * square or a circle. No state is kept here: a press goes to onPress with its grip, and what
 * follows is up to the caller.
 */
import type { PointerEvent } from "react";
import type { ViewTransform } from "../../model/canvas/camera";
import {
  gripName,
  type MarkupGrip,
  type MarkupHandle,
  type MarkupItem,
  markupHandles,
} from "../../model/markup/markupGestures";
import type { MarkupSurface } from "../../model/markup/markupSurfaces";
import styles from "./AnnotationHandles.module.css";

type OnGripPress = (grip: MarkupGrip, event: PointerEvent<SVGElement>) => void;

/** The handles of the one selected markup item, drawn over its surface in screen pixels. */
export function AnnotationHandles({
  item,
  surface,
  transform,
  onPress,
}: {
  item: MarkupItem;
  surface: MarkupSurface;
  transform: ViewTransform;
  onPress: OnGripPress;
}) {
  // At a scale of 4 this passes 0.25, the length of one screen pixel in the drawing.
  return markupHandles(item, surface, 1 / transform.scale).map((handle) => (
    <Handle key={gripName(handle.grip)} {...{ handle, surface, transform, onPress }} />
  ));
}

function Handle({
  handle: { grip, at, to, cursor },
  surface,
  transform,
  onPress,
}: {
  handle: MarkupHandle;
  surface: MarkupSurface;
  transform: ViewTransform;
  onPress: OnGripPress;
}) {
  const { x, y } = transform.toScreen(at);
  const target = {
    cursor,
    "data-grip": gripName(grip),
    onPointerDown: (event: PointerEvent<SVGElement>) => onPress(grip, event),
  };
  // A second point makes the handle a line between both, whatever the kind of its grip.
  if (to) {
    const end = transform.toScreen(to);
    return <line className={styles.run} {...target} x1={x} y1={y} x2={end.x} y2={end.y} />;
  }
  if (grip.kind === "box") {
    // The square is centred on its point: with a side of 8, x 100 gives a left edge at 96.
    const side = surface.boxHandlePx;
    const corner = { x: x - side / 2, y: y - side / 2 };
    return <rect className={styles.handle} {...target} {...corner} width={side} height={side} />;
  }
  const isLeader = grip.kind === "leaderTip" || grip.kind === "leaderAttach";
  const radius = isLeader ? surface.leaderHandlePx : surface.circleHandlePx;
  // The handler sits on the group, so both circles of a leader tip report the same grip.
  return (
    <g {...target}>
      {grip.kind === "leaderTip" && <circle className={styles.reach} cx={x} cy={y} r={14} />}
      <circle className={styles.handle} cx={x} cy={y} r={radius} />
    </g>
  );
}
