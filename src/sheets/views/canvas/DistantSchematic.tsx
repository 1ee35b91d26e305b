import { memo, useMemo } from "react";
import { drawnWires } from "../../../schematic/model/drawing/drawnWires";
import type { SchematicViewModel } from "../../../schematic/model/drawing/viewportSchematic";
import { wireStyle } from "../../../schematic/model/drawing/wireStyle";
import { deviceHeaderHeight } from "../../../schematic/model/geometry/jackPositions";
import styles from "./ViewportPicture.module.css";

/** In screen dots for one unit of a schematic, whose texts are some ten units high */
const LEAST_SCALE = 0.15;

/** Whether no text of a schematic can be read on screen. */
export function isDistant(pxPerUnit: number): boolean {
  return pxPerUnit * (window.devicePixelRatio || 1) < LEAST_SCALE;
}

/**
 * A large schematic on a small frame: its devices and wires alone. With all their jacks and labels
 * ten thousand wires would take the browser many seconds, for dots that nobody can tell apart.
 */
export const DistantSchematic = memo(function DistantSchematic({
  model: { page, routed, cableLabelPlacement },
  pxPerUnit,
}: {
  model: SchematicViewModel;
  pxPerUnit: number;
}) {
  const lines = useMemo(() => {
    const byColor = new Map<string, string[]>();
    for (const { layout, path } of drawnWires(page, routed, cableLabelPlacement).lines) {
      const { stroke } = wireStyle(layout.link, page);
      const paths = byColor.get(stroke);
      if (paths) paths.push(path);
      else byColor.set(stroke, [path]);
    }
    return [...byColor].map(([color, paths]) => ({ color, d: paths.join("") }));
  }, [page, routed, cableLabelPlacement]);
  const blocks = [...page.blocks.values()];
  const boxes = blocks.map(({ x, y, w, h }) => `M${x} ${y}h${w}v${h}h${-w}Z`);
  const headers = blocks.map(({ x, y, w }) => `M${x} ${y}h${w}v${deviceHeaderHeight}h${-w}Z`);
  return (
    <>
      {lines.map(({ color, d }) => (
        <path key={color} d={d} fill="none" stroke={color} strokeWidth={THINNEST / pxPerUnit} />
      ))}
      <path
        d={boxes.join("")}
        className={styles.distantDevices}
        strokeWidth={THINNEST / pxPerUnit}
      />
      <path d={headers.join("")} className={styles.distantHeaders} />
    </>
  );
});

/** Thinner lines vanish on screen. */
const THINNEST = 0.3;
