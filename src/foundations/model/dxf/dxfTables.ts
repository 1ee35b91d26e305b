import {
  type DxfEntity,
  type DxfPair,
  dxfGroupNumber,
  dxfGroupText,
  dxfHeaderValues,
  groupDxfEntities,
} from "./dxfPairs";

/** What a drawing says about itself before its entities: settings, layers and blocks. */

export type DxfPoint = [x: number, y: number];

export interface DxfLayer {
  /** Frozen or switched off */
  hidden: boolean;
  /** Hundredths of a millimetre; negative for the default */
  lineweight: number;
}

export interface DxfBlock {
  /** Lies at the insertion point when the block is placed. */
  base: DxfPoint;
  entities: DxfEntity[];
}

// ── Settings ─────────────────────────────────────────────────────────────────

export function dxfHeaderPoint(header: readonly DxfPair[], name: string): DxfPoint | null {
  const values = dxfHeaderValues(header, name);
  const [x, y] = [10, 20].map((code) =>
    Number.parseFloat(values.find((pair) => pair.code === code)?.value ?? ""),
  );
  return x !== undefined && y !== undefined && Number.isFinite(x + y) ? [x, y] : null;
}

// ── Layers and blocks, by their names in capitals ────────────────────────────

export function readDxfLayers(tables: readonly DxfPair[]): Map<string, DxfLayer> {
  const layers = new Map<string, DxfLayer>();
  for (const entity of groupDxfEntities(tables)) {
    const name = dxfGroupText(entity, 2);
    if (entity.type !== "LAYER" || name === "") continue;
    const isFrozen = (dxfGroupNumber(entity, 70) & 1) === 1;
    const isOff = dxfGroupNumber(entity, 62, 7) < 0;
    layers.set(name.toUpperCase(), {
      hidden: isFrozen || isOff,
      lineweight: dxfGroupNumber(entity, 370, -3),
    });
  }
  return layers;
}

export function readDxfBlocks(pairs: readonly DxfPair[]): Map<string, DxfBlock> {
  const blocks = new Map<string, DxfBlock>();
  let open: DxfBlock | undefined;
  for (const entity of groupDxfEntities(pairs)) {
    if (entity.type === "BLOCK") {
      open = { base: [dxfGroupNumber(entity, 10), dxfGroupNumber(entity, 20)], entities: [] };
      blocks.set(dxfGroupText(entity, 2).toUpperCase(), open);
    } else if (entity.type === "ENDBLK") {
      open = undefined;
    } else {
      open?.entities.push(entity);
    }
  }
  return blocks;
}
