import type { Marquee } from "../../model/canvas/marquee";
import type { Id } from "../../model/scene";
import styles from "./MarqueeHighlights.module.css";

/** The frame being drawn: to the right it selects what it holds, to the left what it touches too. */
export function MarqueeFrame({
  leftToRight,
  ...box
}: Pick<Marquee, "leftToRight"> & { x: number; y: number; width: number; height: number }) {
  return <rect className={leftToRight ? styles.holds : styles.touches} {...box} />;
}

/** Rings an item that a marquee is about to select. */
export function MarqueeItemHighlight({
  id,
  x,
  y,
  w,
  h,
  pad = 3,
}: {
  id: Id;
  x: number;
  y: number;
  w: number;
  h: number;
  pad?: number;
}) {
  return (
    <rect
      className={styles.hitItem}
      data-marquee-hit="item"
      data-marquee-id={id}
      x={x - pad}
      y={y - pad}
      width={Math.max(0, w) + 2 * pad}
      height={Math.max(0, h) + 2 * pad}
      rx={4}
    />
  );
}

export function MarqueeWireHighlight({ id, path }: { id: Id; path: string }) {
  return <path className={styles.hitWire} data-marquee-hit="wire" data-marquee-id={id} d={path} />;
}
