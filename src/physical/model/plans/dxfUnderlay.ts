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
import { nowhere, pointsBox, unionOf } from "../pdf/pdfBoxes";
import { underlayNativeBounds } from "./underlays";
import { defaultDxfTransform } from "./underlayTransforms";

export interface DxfPlan {
  underlay: DxfUnderlay;
  /** What the background lacks of the drawing, and what is far beside it; else empty */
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
  const notes = [note, strayNote(underlay)].filter(Boolean).join(" ");
  return { underlay, note: notes, unitNote: millimetres ? "" : unitNote };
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

/** Beside a whole that is so many times as long, a building is a speck. */
const FAR = 100;

/** Architects leave strokes kilometres away: the plan then looks empty until their layer is hidden. */
function strayNote({ vectors, hiddenLayers = [] }: DxfUnderlay): string {
  const shown = dxfLayerNames(vectors).filter((name) => !hiddenLayers.includes(name));
  const layers = shown.map((name) => {
    const lines = vectors.filter(({ layer }) => layer === name);
    const box = lines.map(({ points }) => pointsBox(points)).reduce(unionOf, nowhere);
    return { name, box, count: lines.length };
  });
  const lengthOf = (parts: typeof layers) => {
    const { minX, minY, maxX, maxY } = parts.map(({ box }) => box).reduce(unionOf, nowhere);
    return Math.max(maxX - minX, maxY - minY);
  };
  const whole = lengthOf(layers);
  const fewestLinesFirst = layers.toSorted((a, b) => a.count - b.count);
  const stray = fewestLinesFirst.find((layer) => {
    const rest = lengthOf(layers.filter((other) => other !== layer));
    return rest > 0 && whole > FAR * rest;
  });
  if (!stray) return "";
  return `Something on layer ${stray.name} lies far from the rest. If the plan looks empty, hide that layer.`;
}

/** The layers of a DXF background in the order of their letters */
export function dxfLayerNames(vectors: DxfUnderlay["vectors"] = []): string[] {
  return [...new Set(vectors.map(({ layer }) => layer))].sort();
}
