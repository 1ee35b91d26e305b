import { memo, type PointerEvent } from "react";
import type { Point, SchematicLink, SchematicStandards } from "../../../foundations/model/scene";
import type { PillPose } from "../../model/drawing/cableLabels";
import { cablePillWidth } from "../../model/drawing/cableTexts";
import { type PlacedLabels, pillHeight } from "../../model/drawing/labelPlaces";
import type { WireLayout } from "../../model/drawing/wireLayout";
import {
  forceBadgePosition,
  type WireStyle,
  wireStyle,
  wireWidth,
} from "../../model/drawing/wireStyle";
import styles from "./drawing.module.css";

/** The parts of drawn wires: strokes, labels, badges and portable cables. */

export interface DrawnWireProps {
  layout: WireLayout;
  standards: SchematicStandards;
  selected?: boolean;
}

/** The stroke of a wire between its jacks: what it is made of shows there too. */
export function drawnWireStyle({ layout, standards, selected }: DrawnWireProps): WireStyle {
  const { link, endPorts } = layout;
  return wireStyle(link, { standards, selected, endPorts });
}

/** Hops are solid: in a dashed line they would fall apart. */
export function WireStroke({ d, hops, style }: { d: string; hops: string; style: WireStyle }) {
  const { stroke, strokeWidth, dash, linecap } = style;
  return (
    <>
      <path
        className={styles.wire}
        {...{ d, stroke, strokeWidth }}
        strokeDasharray={dash}
        strokeLinecap={linecap}
      />
      {dash && hops && <path className={styles.wire} d={hops} {...{ stroke, strokeWidth }} />}
    </>
  );
}

// ── Labels ───────────────────────────────────────────────────────────────────

/** Below the middle of the label. */
const BASELINE = 3.2;

/**
 * Placed and turned without a transform: the browser sorts the whole window into layers anew when
 * one changes, and with every step of a drag some labels move.
 */
export function WireLabelPill({ pose, color }: { pose: PillPose; color: string }) {
  const { x, y, text, vertical } = pose;
  const length = cablePillWidth(text);
  const [width, height] = vertical ? [pillHeight, length] : [length, pillHeight];
  return (
    <>
      <rect
        className={styles.pill}
        x={x - width / 2}
        y={y - height / 2}
        width={width}
        height={height}
        rx={3}
        stroke={color}
      />
      <text
        className={`${styles.text} ${styles.pillText}`}
        data-upright={vertical || undefined}
        x={vertical ? x + BASELINE : x}
        y={vertical ? y : y + BASELINE}
        fontSize={8.5}
        fontWeight={700}
        textAnchor="middle"
      >
        {text}
      </text>
    </>
  );
}

export const WireLabels = memo(function WireLabels({
  labels: { layout, poses },
  standards,
  selected,
}: Omit<DrawnWireProps, "layout"> & { labels: PlacedLabels }) {
  const color = wireStyle(layout.link, { standards, selected }).stroke;
  const [first, second] = poses;
  return (
    <>
      {first && <WireLabelPill pose={first} color={color} />}
      {second && <WireLabelPill pose={second} color={color} />}
    </>
  );
});

/** Marks a wire between jacks that don't fit. */
export function ForceConnectBadge({ layout }: { layout: WireLayout }) {
  const place = forceBadgePosition(layout);
  if (!place) return null;
  return (
    <g transform={`translate(${place.x} ${place.y})`} data-cable="forced">
      <title>Force Connect</title>
      <circle className={styles.badge} r={5.5} />
      <text
        className={`${styles.text} ${styles.pillText}`}
        y={2.5}
        fontSize={7}
        fontWeight={700}
        textAnchor="middle"
      >
        F
      </text>
    </g>
  );
}

// ── Portable cables ──────────────────────────────────────────────────────────

/** How wide a wire is for the pointer. */
export const wireHitWidth = 12;

interface PortableCableProps {
  link?: SchematicLink;
  d?: string;
  points?: readonly Point[];
  color: string;
  selected?: boolean;
  /** Without them the cable only shows. */
  onLinePress?: (press: PointerEvent<Element>) => void;
  onEndPress?: (press: PointerEvent<Element>) => void;
}

/** A cable that hangs from one jack; its other end can be taken elsewhere. */
export function PortableCable({ link, d, points, color, selected, ...on }: PortableCableProps) {
  const tip = points?.at(-1);
  if (!d || !tip) return null;
  return (
    <g
      data-sch-item="link"
      data-cable="portable"
      data-link-id={link?.id}
      data-selected={selected ?? false}
    >
      {on.onLinePress && (
        <path
          className={styles.wireTarget}
          d={d}
          strokeWidth={wireHitWidth}
          onPointerDown={on.onLinePress}
        />
      )}
      <path
        className={styles.wire}
        d={d}
        stroke={color}
        strokeWidth={wireWidth}
        strokeLinecap="round"
        pointerEvents="none"
      />
      <circle data-portable-end="" cx={tip.x} cy={tip.y} r={4.5} fill={color} />
      {on.onEndPress && (
        <circle
          className={styles.grip}
          cx={tip.x}
          cy={tip.y}
          r={10}
          onPointerDown={on.onEndPress}
        />
      )}
    </g>
  );
}
