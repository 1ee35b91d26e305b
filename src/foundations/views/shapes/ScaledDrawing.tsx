import { type ReactNode, type RefCallback, useEffect, useState } from "react";
import type { ViewTransform } from "../../model/canvas/camera";
import styles from "./ScaledDrawing.module.css";

/** The zoom has paused when it has not changed for so long. */
const PAUSE_MS = 120;
/** Outlines grow with the scaled picture: beyond this factor that would be ugly. */
const MOST_SCALED = 2;

/**
 * The picture of a drawing on its surface. To draw it at another size, the browser sets every text
 * anew, which takes longer than a display frame when there are hundreds. So the finished picture
 * moves and scales as a whole, and is drawn at its new size when the zoom pauses.
 *
 * Handles and previews, which keep their size on screen, belong on an svg of their own above it.
 * So does, in a second picture, what is being dragged. It takes all presses on the first one, so draw
 * it only while there is something in it.
 */
export function ScaledDrawing({
  transform,
  inLayers = false,
  children,
}: {
  transform: ViewTransform;
  /** The children are `DrawingLayer`s. */
  inLayers?: boolean;
  /** Draws with the transform that it is given. */
  children: (drawn: ViewTransform) => ReactNode;
}) {
  const [drawn, setDrawn] = useState(transform);
  const factor = transform.scale / drawn.scale;
  // A surface that has no size yet has no scale either, and the factor is no number.
  const isNear = factor <= MOST_SCALED && factor >= 1 / MOST_SCALED;
  if (!isNear && drawn !== transform) setDrawn(transform);
  useEffect(() => {
    if (factor === 1) return;
    const timer = setTimeout(() => setDrawn(transform), PAUSE_MS);
    return () => clearTimeout(timer);
  }, [factor, transform]);

  const x = transform.offsetX - factor * drawn.offsetX;
  const y = transform.offsetY - factor * drawn.offsetY;
  const Picture = inLayers ? "div" : "svg";
  return (
    <Picture
      ref={moveWithoutLayering}
      className={styles.picture}
      aria-hidden="true"
      style={{ transform: `matrix(${factor}, 0, 0, ${factor}, ${x}, ${y})` }}
    >
      {children(drawn)}
    </Picture>
  );
}

/**
 * A part of a drawing on an svg of its own. The browser paints an svg as a whole: while something
 * is dragged in a full drawing, it paints only the layers that hold what changes.
 */
export function DrawingLayer({ children }: { children: ReactNode }) {
  return (
    <svg className={styles.layer} aria-hidden="true">
      <g pointerEvents="auto">{children}</g>
    </svg>
  );
}

/**
 * Whenever an element moves, Chromium sorts all that it holds into layers anew, which takes longer
 * than a display frame for a full drawing. It spares elements whose transform is animated, and one
 * that stands still is enough.
 */
export const moveWithoutLayering: RefCallback<Element> = (picture) => {
  const still = { transform: ["translate(0)", "translate(0)"] };
  const animation = picture?.animate?.(still, { duration: 1, fill: "both", composite: "add" });
  animation?.pause();
  return () => {
    // The browser would keep it for good, and with it the whole picture. To cancel it would count as
    // an error.
    if (animation) animation.effect = null;
  };
};
