import type { PointerEvent } from "react";
import type { Id, SchematicStandards } from "../../../foundations/model/scene";
import { lineColor } from "../../../signals/model/standards/signalLookups";
import type { DeviceJack, DeviceLook } from "../../model/drawing/deviceLook";
import { type PortPick, portHitRadius } from "../../model/editor/portPicks";
import { centredPortLeaders } from "../../model/geometry/jackPositions";
import { plateBlockScrewRadii } from "../../model/geometry/plateBlock";
import type { Side } from "../../model/wires/connectionRules";
import type { JackPick } from "../../model/wires/wireEnds";
import styles from "./drawing.module.css";

/** What the blocks of devices and of wall plates share. */

/** Presses on a device; one that a jack leaves goes on to the device. */
export interface BlockPresses {
  onDevice(id: Id, press: PointerEvent<Element>): void;
  onJack(jack: PortPick, press: PointerEvent<Element>): void;
  onHoverDevice(id: Id | null): void;
  onHoverJack(jack: PortPick | null): void;
}

/** Keep all of it the same until it changes, or the block is drawn anew. */
export interface BlockMarks {
  standards: SchematicStandards;
  /** Jacks that are wired on another drawing of the device. */
  takenPortIds?: ReadonlySet<Id>;
  /** Without it the block only shows. */
  presses?: BlockPresses;
  marked?: readonly JackPick[];
  markedGroup?: string | null;
}

export interface BlockBodyProps extends BlockMarks {
  look: DeviceLook;
}

export const noMarks: readonly JackPick[] = [];

export const takenJackColor = "var(--taken-jack)";

interface JackDotsProps {
  deviceId: Id;
  jacks: readonly DeviceJack[];
  /** Of the block: jacks stand on its edges. */
  width: number;
  standards: SchematicStandards;
  /** Wired on another drawing of the device. */
  takenPortIds?: ReadonlySet<Id>;
  /** Marked jacks of this device. */
  marked: readonly JackPick[];
  /** Without it the jacks only show. */
  presses?: BlockPresses;
}

const DOT_RADIUS = 3.5;
const ACTIVE_DOT_RADIUS = 4.5;

/**
 * The dots of all jacks of a block, each in a larger target for the pointer. Dots that look the same
 * are one shape: a page has thousands of them, and the browser goes through all its shapes whenever
 * one of them changes.
 */
export function JackDots({ deviceId, jacks, width, presses, ...marks }: JackDotsProps) {
  const dots = jacks.flatMap((jack) =>
    jack.sides.map((side) => {
      const cx = side === "left" ? 0 : width;
      return { cx, cy: jack.y, portId: jack.port.id, side, ...dotLook(jack, side, marks) };
    }),
  );
  const resting = new Map<string, Pick<(typeof dots)[number], "style"> & { d: string }>();
  for (const { isActive, style, ...dot } of dots) {
    const key = Object.values(style).join(" ");
    if (!isActive) resting.set(key, { style, d: (resting.get(key)?.d ?? "") + dotPath(dot) });
  }
  return (
    <>
      {[...resting].map(([key, { d, style }]) => (
        <path key={key} className={styles.dot} {...{ d }} {...style} />
      ))}
      {dots.map(
        ({ cx, cy, portId, side, isActive, style }) =>
          isActive && (
            <g key={`${portId} ${side}`} data-port-focus={portId}>
              <circle className={styles.dot} {...{ cx, cy }} r={ACTIVE_DOT_RADIUS} {...style} />
            </g>
          ),
      )}
      {presses &&
        dots.map(({ cx, cy, portId, side, isTaken }) => {
          if (isTaken) return null;
          const pick = { deviceId, portId, side };
          return (
            <circle
              key={`${portId} ${side}`}
              className={styles.target}
              {...{ cx, cy }}
              r={portHitRadius("select")}
              onPointerDown={(press) => presses.onJack(pick, press)}
              onPointerEnter={() => presses.onHoverJack(pick)}
              onPointerLeave={() => presses.onHoverJack(null)}
            />
          );
        })}
    </>
  );
}

function dotPath({ cx, cy }: { cx: number; cy: number }): string {
  const r = DOT_RADIUS;
  return `M${cx - r} ${cy}a${r} ${r} 0 1 1 ${2 * r} 0a${r} ${r} 0 1 1 ${-2 * r} 0z`;
}

function dotLook(
  { port, wiredSides }: DeviceJack,
  side: Side,
  { takenPortIds, marked, standards }: Pick<JackDotsProps, "takenPortIds" | "marked" | "standards">,
) {
  const isTaken = takenPortIds?.has(port.id) ?? false;
  const isActive = !isTaken && marked.some((other) => isMark(other, port.id, side));
  const style = portDotStyle({
    wired: wiredSides.includes(side),
    color: lineColor(port, standards),
    active: isActive,
    taken: isTaken,
  });
  return { isTaken, isActive, style };
}

function isMark(mark: JackPick, portId: Id, side: Side): boolean {
  return mark.portId === portId && (!mark.side || mark.side === side);
}

/** A wired jack is a filled dot, a free one a ring. */
function portDotStyle({
  wired,
  color: signalColor,
  active,
  taken,
}: {
  wired: boolean;
  color: string;
  active: boolean;
  taken: boolean;
}) {
  const color = taken ? takenJackColor : signalColor;
  const ring = active ? "var(--select)" : wired ? "none" : color;
  return {
    fill: wired ? color : "var(--body)",
    stroke: ring,
    strokeWidth: ring === "none" ? 0 : 1.5,
    opacity: taken ? 0.7 : 1,
  };
}

/** The faint lines from a label in the middle to its two dots. */
export function PortLabelLeaders({
  width,
  y,
  labelWidth,
  color,
}: {
  width: number;
  y: number;
  labelWidth: number;
  color: string;
}) {
  return centredPortLeaders(width, labelWidth).map(({ x0, x1 }) => (
    <line
      key={x0}
      className={styles.leader}
      data-label-leader=""
      x1={x0}
      x2={x1}
      y1={y}
      y2={y}
      stroke={color}
    />
  ));
}

export function PlateScrew({ x, y }: { x: number; y: number }) {
  return (
    <g data-plate-screw="">
      <circle className={styles.screw} cx={x} cy={y} r={plateBlockScrewRadii.outer} />
      <circle className={styles.screwSlot} cx={x} cy={y} r={plateBlockScrewRadii.inner} />
    </g>
  );
}

const GROUP_MARGIN = 6;

/** Marks the jacks of the group that is open in the inspector: a box round those of each side. */
export function PortGroupMarks({
  groupKey,
  jacks,
  width,
  top,
}: {
  groupKey: string;
  /** Those of the group. */
  jacks: readonly DeviceJack[];
  width: number;
  /** No box reaches above it. */
  top: number;
}) {
  const half = Math.max(24, width / 2 - 8);
  const places = [
    { side: "left", x: 4, w: half },
    { side: "right", x: width - 4 - half, w: half },
    { side: "center", x: 4, w: Math.max(24, width - 8) },
  ];
  return places.map(({ side, x, w }) => {
    const rows = jacks
      .filter(({ isCentred, sides }) => (isCentred ? "center" : sides[0]) === side)
      .map(({ y }) => y);
    if (rows.length === 0) return null;
    const y = Math.max(top, Math.min(...rows) - GROUP_MARGIN);
    return (
      <rect
        key={side}
        className={styles.portGroup}
        data-port-group-highlight={groupKey}
        data-port-group-side={side}
        {...{ x, y }}
        width={w}
        height={Math.max(2 * GROUP_MARGIN, Math.max(...rows) + GROUP_MARGIN - y)}
        rx={4}
      />
    );
  });
}
