/*
 * Draws the grips by which a frame is resized at its corners or cropped at its edges. Both
 * components compute SVG shapes from a box and keep no state: a press is handed to onPress with
 * the corner or edge it hit, and the caller has to follow the drag.
 */
import type { PointerEvent } from "react";
import type { Box } from "../../../foundations/model/geometry/boxes";
import type { CropEdge } from "../../../foundations/model/paper/viewports";
import type { FrameCorner } from "../../model/frameResize";
import styles from "./FrameHandles.module.css";

/** Handles keep their size on screen, at every zoom. */

type OnPress<Part> = (event: PointerEvent<Element>, part: Part) => void;

/**
 * x and y are factors for the width and height of the frame: 0 stays at its left or top, 1 goes to
 * its right or bottom.
 */
const corners: readonly { corner: FrameCorner; x: 0 | 1; y: 0 | 1; cursor: string }[] = [
  { corner: "nw", x: 0, y: 0, cursor: "nwse-resize" },
  { corner: "ne", x: 1, y: 0, cursor: "nesw-resize" },
  { corner: "se", x: 1, y: 1, cursor: "nwse-resize" },
  { corner: "sw", x: 0, y: 1, cursor: "nesw-resize" },
];

const CORNER_SIDE = 10;
const CORNER_DISTANCE = 12;

/** Resize a frame or a table. They stand off its corners, so that they hide nothing of it. */
export function FrameCornerHandles({
  frame: { x, y, w, h },
  onPress,
}: {
  frame: Box;
  onPress: OnPress<FrameCorner>;
}) {
  return corners.map(({ corner, cursor, ...at }) => {
    // For a frame at x 100 and y 50 with w 200, the "ne" stem starts at (300, 50) and its square
    // is centred on (312, 38).
    const from = { x: x + at.x * w, y: y + at.y * h };
    const middle = {
      x: from.x + (at.x ? CORNER_DISTANCE : -CORNER_DISTANCE),
      y: from.y + (at.y ? CORNER_DISTANCE : -CORNER_DISTANCE),
    };
    return (
      <g key={corner}>
        <line className={styles.stem} x1={from.x} y1={from.y} x2={middle.x} y2={middle.y} />
        <rect
          className={styles.corner}
          data-grip={corner}
          x={middle.x - CORNER_SIDE / 2}
          y={middle.y - CORNER_SIDE / 2}
          width={CORNER_SIDE}
          height={CORNER_SIDE}
          cursor={cursor}
          onPointerDown={(event) => onPress(event, corner)}
        />
      </g>
    );
  });
}

const EDGE_LENGTH = 22;
const EDGE_THICKNESS = 7;
/**
 * The middle of a handle lies this far inside the frame. With a thickness of 7 it reaches from 0.5
 * outside the edge to 6.5 inside.
 */
const EDGE_INSET = 3;

/** Crop a frame. */
export function FrameEdgeHandles({
  frame: { x, y, w, h },
  edges,
  onPress,
}: {
  frame: Box;
  edges: readonly CropEdge[];
  onPress: OnPress<CropEdge>;
}) {
  const middles: Record<CropEdge, { x: number; y: number }> = {
    left: { x: x + EDGE_INSET, y: y + h / 2 },
    right: { x: x + w - EDGE_INSET, y: y + h / 2 },
    top: { x: x + w / 2, y: y + EDGE_INSET },
    bottom: { x: x + w / 2, y: y + h - EDGE_INSET },
  };
  return edges.map((edge) => {
    // The long side of a handle runs along its edge, and the cursor points across it.
    const isUpright = edge === "left" || edge === "right";
    const [width, height] = isUpright
      ? [EDGE_THICKNESS, EDGE_LENGTH]
      : [EDGE_LENGTH, EDGE_THICKNESS];
    return (
      <rect
        key={edge}
        className={styles.edge}
        data-grip={edge}
        x={middles[edge].x - width / 2}
        y={middles[edge].y - height / 2}
        width={width}
        height={height}
        rx={2}
        cursor={isUpright ? "ew-resize" : "ns-resize"}
        onPointerDown={(event) => onPress(event, edge)}
      />
    );
  });
}
