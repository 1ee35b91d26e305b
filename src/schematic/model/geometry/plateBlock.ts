import type { Id, Point, SchematicDevice } from "../../../foundations/model/scene";
import { widestLineWidth } from "../../../foundations/model/text/drawingFont";

/**
 * A wall plate on the schematic is a device with one jack per insert, drawn as a narrow block with
 * four screw heads. All sizes are schematic units.
 *
 *        Stage box
 *   ┌──────────────────┐
 *   │   ◎          ◎   │  head
 *   │ XLR 3F           ├●  one row per jack
 *   │   ◎          ◎   │  foot
 *   └──────────────────┘
 */
export const plateBlockFontSize = 11;
export const plateBlockFontWeight = 600;
/** Baseline of the plate's name, seen from the top edge of the block. */
export const plateBlockTitleY = -8;
export const plateBlockRowPitch = 14;
/** Head and foot: one and a half rows each. */
export const plateBlockHeadHeight = 1.5 * plateBlockRowPitch;
export const plateBlockScrewRadii = { outer: 4.7, inner: 2.1 } as const;

const NAME_MARGIN = 35;
const MIN_WIDTH = 91;
/** The grid of the schematic: both sides of a block stand on it. */
const GRID = 7;

export function isPlateDevice(device: Pick<SchematicDevice, "wallplateId">): boolean {
  return Boolean(device.wallplateId?.trim());
}

/** The jack that stands for an insert. It stays the same in all versions of the plate. */
export function plateDevicePortId(deviceId: Id, connectionId: Id): Id {
  return `${deviceId}-wp-${connectionId}`;
}

export function plateBlockWidth(jackNames: readonly string[]): number {
  const names = jackNames.map((name) => name.trim());
  const widest = widestLineWidth(names, plateBlockFontSize, plateBlockFontWeight);
  return Math.ceil(Math.max(MIN_WIDTH, Math.ceil(widest + NAME_MARGIN)) / GRID) * GRID;
}

/** A plate without jacks is as tall as one with a single jack. */
export function plateBlockHeight(jackCount: number): number {
  return 2 * plateBlockHeadHeight + Math.max(jackCount, 1) * plateBlockRowPitch;
}

/** Centres of the screw heads, row by row. */
export function plateBlockScrews(width: number, height: number): Point[] {
  const top = plateBlockHeadHeight / 2;
  const rows = [top, Math.max(top, height - top)];
  return rows.flatMap((y) => [width / 4, (3 * width) / 4].map((x) => ({ x, y })));
}
