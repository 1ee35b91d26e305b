import type { DxfUnderlay } from "../../foundations/model/scene";
import { slices } from "../../foundations/services/slices";

type Lines = DxfUnderlay["vectors"];

/** The lines of a drawing on their way between threads: as records, a million takes seconds. */
export interface PackedLines {
  layers: string[];
  /** For each line, the place of its layer in the list */
  layerOf: Uint32Array;
  pointCounts: Uint32Array;
  /** x and y of all points, line by line */
  points: Float64Array;
}

export function packLines(lines: Lines): PackedLines {
  const layers = [...new Set(lines.map(({ layer }) => layer))];
  const places = new Map(layers.map((layer, place) => [layer, place]));
  const pointCounts = Uint32Array.from(lines, ({ points }) => points.length);
  const points = new Float64Array(2 * pointCounts.reduce((sum, count) => sum + count, 0));
  let at = 0;
  for (const line of lines) {
    for (const { x, y } of line.points) {
      points[at++] = x;
      points[at++] = y;
    }
  }
  const layerOf = Uint32Array.from(lines, ({ layer }) => places.get(layer) ?? 0);
  return { layers, layerOf, pointCounts, points };
}

/** In slices: a million records take a second, and the window goes on meanwhile. */
export async function unpackLines(packed: PackedLines): Promise<Lines> {
  const { layers, layerOf, pointCounts, points } = packed;
  const lines: Lines = [];
  const sliceEnd = slices();
  let at = 0;
  for (const count of pointCounts) {
    lines.push({
      layer: layers[layerOf[lines.length] ?? 0] ?? "0",
      points: Array.from({ length: count }, () => ({
        x: points[at++] ?? 0,
        y: points[at++] ?? 0,
      })),
    });
    if (lines.length % 1000 === 0) await sliceEnd();
  }
  return lines;
}
