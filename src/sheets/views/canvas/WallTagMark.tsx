/*
 * Draws a wall tag as a circle halved by a line, with a label in each half and an arrow towards
 * the tagged spot. Places are worked out on the plan and then taken through the given transform,
 * while the radius is multiplied by its scale, so the mark keeps its proportion to the plan. The
 * labels and the stale state depend on the scene in the store as well as on the tag.
 */
import type { ViewTransform } from "../../../foundations/model/canvas/camera";
import type { Point, WallTag } from "../../../foundations/model/scene";
import { wallElevationById } from "../../../physical/model/walls/wallElevations";
import {
  tagArrowPoints,
  tagBubbleCenter,
  tagBubbleRadius,
  tagLabels,
} from "../../../physical/model/wallTags/wallTagGeometry";
import { isWallTagStale } from "../../../physical/model/wallTags/wallTagPins";
import { useEditor } from "../../../store/editorStore";
import styles from "./WallTagMark.module.css";

/** Of a capital, for a font size of 1 */
const LETTER_HEIGHT = 0.7;

/** The bubble of a wall tag on a plan, as sheets show it. */
export function WallTagMark({
  tag,
  transform,
  marksStale,
}: {
  tag: WallTag;
  transform: Pick<ViewTransform, "toScreen" | "scale">;
  /** Tells of a newer version of its elevation: on screen, never on paper. */
  marksStale: boolean;
}) {
  // Undefined when no elevation has this id; tagLabels is called all the same.
  const elevationTag = useEditor(({ scene }) => wallElevationById(scene, tag.wallElevationId)?.tag);
  // With marksStale false the scene is not compared at all, and the mark gets its plain outline.
  const isStale = useEditor(({ scene }) => marksStale && isWallTagStale(scene, tag));
  const { top, bottom } = tagLabels(tag, elevationTag);
  const onScreen = ({ x, y }: Point) => transform.toScreen({ u: x, v: y });
  const center = onScreen(tagBubbleCenter(tag));
  const { x, y } = center;
  const radius = tagBubbleRadius * transform.scale;
  // Letters stop shrinking at 7 and 6. A radius of 20 gives 11 and 9.6; a radius of 10 would give
  // 5.5 and 4.8, so the minimums apply.
  const [topSize, bottomSize] = [Math.max(7, 0.55 * radius), Math.max(6, 0.48 * radius)];
  return (
    <g className={styles.mark} data-stale={isStale}>
      <polygon
        className={styles.arrow}
        points={tagArrowPoints({
          center,
          radius,
          direction: towards(center, onScreen(tag.center)),
        })}
      />
      <circle
        cx={x}
        cy={y}
        r={radius}
        strokeWidth={isStale ? Math.max(1.25, 0.08 * radius) : Math.max(1, 0.06 * radius)}
      />
      <line
        x1={x - radius}
        x2={x + radius}
        y1={y}
        y2={y}
        strokeWidth={Math.max(0.9, radius / 20)}
      />
      <text x={x} y={y - 0.22 * radius} fontSize={topSize} fontWeight={700}>
        {top}
      </text>
      <text
        x={x}
        y={y + 0.28 * radius + LETTER_HEIGHT * bottomSize}
        fontSize={bottomSize}
        fontWeight={600}
      >
        {bottom}
      </text>
    </g>
  );
}

/**
 * Direction of length 1: from (0, 0) to (3, 4) it is (0.6, 0.8). For equal points the length falls
 * back to 1, which gives (0, 0) instead of a division by zero.
 */
function towards(from: Point, to: Point): Point {
  const length = Math.hypot(to.x - from.x, to.y - from.y) || 1;
  return { x: (to.x - from.x) / length, y: (to.y - from.y) / length };
}
