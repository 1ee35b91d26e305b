import { dxfEntityLines, unseenDxfTypes } from "../../../foundations/model/dxf/dxfLines";
import {
  type DxfEntity,
  dxfGroupText,
  dxfHeaderInt,
  groupDxfEntities,
  millimetresPerDxfUnit,
  parseDxfPairs,
  splitDxfSections,
  splitDxfSpaces,
} from "../../../foundations/model/dxf/dxfPairs";
import { readDxfLayers } from "../../../foundations/model/dxf/dxfTables";
import type { DxfUnderlay } from "../../../foundations/model/scene";
import { underlayNativeBounds } from "./underlays";
import { defaultDxfTransform } from "./underlayTransforms";

export interface DxfPlan {
  underlay: DxfUnderlay;
  /** What the background lacks of the drawing, as a sentence; empty when it lacks nothing */
  note: string;
  /** For a drawing without a unit: which one it was taken to have; else empty */
  unitNote: string;
}

/**
 * The lines of a text DXF as a background. Layers that are off or frozen come in hidden. Throws a
 * sentence for the user when there are no lines.
 */
export function dxfToUnderlay(text: string, sourceName: string): DxfPlan {
  const pairs = parseDxfPairs(text);
  if (pairs.length === 0) throw new Error("Could not parse DXF file.");
  const { header, tables, entities } = splitDxfSections(pairs);
  const { model, paper } = splitDxfSpaces(groupDxfEntities(entities));
  const { vectors, leftOut } = readLines(model.length > 0 ? model : paper);
  // Half of a download reads like a whole drawing.
  const isWhole = pairs.findLast(({ code }) => code === 0)?.value.trim() === "EOF";
  const note = [isWhole ? "" : cutOffNote, leftOutNote(leftOut)].filter(Boolean).join(" ");
  const underlay: DxfUnderlay = {
    kind: "dxf",
    vectors,
    transform: { scale: 1, rotationDeg: 0, originX: 0, originY: 0 },
    opacity: 0.7,
    visible: true,
    locked: true,
    sourceName,
  };
  const bounds = underlayNativeBounds(underlay);
  if (!bounds) throw new Error(`DXF contained no drawable line geometry. ${note}`.trimEnd());
  const millimetres = millimetresPerDxfUnit[dxfHeaderInt(header, "$INSUNITS")];
  underlay.transform = defaultDxfTransform(bounds, millimetres && millimetres / 25.4);
  const guessed = underlay.transform.scale === 1 ? "inches" : "feet";
  const unitNote = `The drawing has no units set. Its size reads as ${guessed}: if that's wrong, calibrate it.`;
  const layers = readDxfLayers(tables);
  const hidden = dxfLayerNames(vectors).filter((name) => layers.get(name.toUpperCase())?.hidden);
  if (hidden.length > 0) underlay.hiddenLayers = hidden;
  return { underlay, note, unitNote: millimetres ? "" : unitNote };
}

export const cutOffNote = "The end of this file is missing, and maybe lines with it.";

function readLines(entities: readonly DxfEntity[]) {
  const vectors: DxfUnderlay["vectors"] = [];
  const leftOut = new Map<string, number>();
  for (const entity of entities) {
    const lines = dxfEntityLines(entity);
    if (!lines && !unseenDxfTypes.includes(entity.type)) {
      const name = leftOutNames[entity.type] ?? entity.type;
      leftOut.set(name, (leftOut.get(name) ?? 0) + 1);
    }
    const layer = dxfGroupText(entity, 8) || "0";
    for (const points of lines ?? []) {
      const isDrawable =
        points.length > 1 && points.every(([x, y]) => Math.abs(x) + Math.abs(y) < Infinity);
      if (isDrawable) vectors.push({ layer, points: points.map(([x, y]) => ({ x, y })) });
    }
  }
  return { vectors, leftOut };
}

/** All others are named as the file names them. */
const leftOutNames: Readonly<Record<string, string>> = {
  INSERT: "block",
  TEXT: "text",
  MTEXT: "text",
  SPLINE: "spline",
  ELLIPSE: "ellipse",
  HATCH: "hatch",
  DIMENSION: "dimension",
  IMAGE: "picture",
};

/** Architects draw doors and furniture as blocks: exploded in CAD, they come along. */
function leftOutNote(leftOut: ReadonlyMap<string, number>): string {
  const parts = [...leftOut].map(
    ([name, count]) => `${count} ${count === 1 ? name : plural(name)}`,
  );
  if (parts.length === 0) return "";
  const hint = leftOut.has("block") ? " Explode blocks in CAD to keep their lines." : "";
  return `Left out: ${parts.join(", ")}.${hint}`;
}

function plural(name: string): string {
  if (name === name.toUpperCase()) return name;
  return name === "hatch" ? "hatches" : `${name}s`;
}

/** The layers of a DXF background in the order of their letters */
export function dxfLayerNames(vectors: DxfUnderlay["vectors"] = []): string[] {
  return [...new Set(vectors.map(({ layer }) => layer))].sort();
}
