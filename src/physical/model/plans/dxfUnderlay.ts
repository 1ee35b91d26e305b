import {
  type DxfEntity,
  dxfGroupNumber,
  dxfGroupText,
  dxfHasGroup,
  dxfHeaderInt,
  groupDxfEntities,
  millimetresPerDxfUnit,
  parseDxfPairs,
  splitDxfSections,
} from "../../../foundations/model/files/dxfPairs";
import type { DxfUnderlay, Point } from "../../../foundations/model/scene";
import { underlayNativeBounds } from "./underlays";
import { defaultDxfTransform } from "./underlayTransforms";

export interface DxfPlan {
  underlay: DxfUnderlay;
  /** What the background lacks of the drawing, as a sentence; empty when it lacks nothing */
  note: string;
}

/**
 * The lines of a text DXF as a background: lines, polylines with straight sides, circles and arcs.
 * Throws a sentence for the user when there are none.
 */
export function dxfToUnderlay(text: string, sourceName: string): DxfPlan {
  const pairs = parseDxfPairs(text);
  if (pairs.length === 0) throw new Error("Could not parse DXF file.");
  const { header, entities } = splitDxfSections(pairs);
  const vectors: DxfUnderlay["vectors"] = [];
  const leftOut = new Map<string, number>();
  for (const entity of groupDxfEntities(entities)) {
    const name = leftOutNames[entity.type];
    if (name) leftOut.set(name, (leftOut.get(name) ?? 0) + 1);
    const points = entityPoints(entity);
    const isDrawable =
      points.length > 1 && points.every(({ x, y }) => Math.abs(x) + Math.abs(y) < Infinity);
    if (isDrawable) vectors.push({ layer: dxfGroupText(entity, 8) || "0", points });
  }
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
  if (!bounds) throw new Error("DXF contained no drawable line geometry.");
  const millimetres = millimetresPerDxfUnit[dxfHeaderInt(header, "$INSUNITS")];
  const transform = defaultDxfTransform(bounds, millimetres && millimetres / 25.4);
  return { underlay: { ...underlay, transform }, note: leftOutNote(leftOut) };
}

const leftOutNames: Readonly<Record<string, string>> = {
  INSERT: "block",
  TEXT: "text",
  MTEXT: "text",
  SPLINE: "spline",
  ELLIPSE: "ellipse",
  HATCH: "hatch",
  DIMENSION: "dimension",
};

/** Architects draw doors and furniture as blocks: exploded in CAD, they come along. */
function leftOutNote(leftOut: ReadonlyMap<string, number>): string {
  const parts = [...leftOut].map(([name, count]) => {
    const plural = name === "hatch" ? "hatches" : `${name}s`;
    return `${count} ${count === 1 ? name : plural}`;
  });
  if (parts.length === 0) return "";
  const hint = leftOut.has("block") ? " Explode blocks in CAD to keep their lines." : "";
  return `Left out: ${parts.join(", ")}.${hint}`;
}

/** The layers of a DXF background in the order of their letters */
export function dxfLayerNames(vectors: DxfUnderlay["vectors"] = []): string[] {
  return [...new Set(vectors.map(({ layer }) => layer))].sort();
}

function entityPoints(entity: DxfEntity): Point[] {
  switch (entity.type) {
    case "LINE":
      return [pointAt(entity, 10), pointAt(entity, 11)];
    case "LWPOLYLINE":
      return closedPoints(entity, lightVertices(entity));
    case "POLYLINE":
      return closedPoints(
        entity,
        entity.children.map((vertex) => pointAt(vertex, 10)),
      );
    case "CIRCLE":
      return arcPoints(entity, 0, 360);
    case "ARC": {
      const [start, end] = [dxfGroupNumber(entity, 50), dxfGroupNumber(entity, 51)];
      return arcPoints(entity, start, end < start ? end + 360 : end);
    }
    default:
      return [];
  }
}

/** The y of a point stands ten codes behind its x. */
function pointAt(entity: DxfEntity, xCode: number): Point {
  return { x: dxfGroupNumber(entity, xCode), y: dxfGroupNumber(entity, xCode + 10) };
}

/** All vertices stand in the entity itself, one x and y after the other. */
function lightVertices({ groups }: DxfEntity): Point[] {
  const points: Point[] = [];
  for (const { code, value } of groups) {
    const last = points.at(-1);
    if (code === 10) points.push({ x: Number.parseFloat(value) || 0, y: 0 });
    else if (code === 20 && last) last.y = Number.parseFloat(value) || 0;
  }
  return points;
}

function closedPoints(polyline: DxfEntity, points: Point[]): Point[] {
  const [first] = points;
  const isClosed = (dxfGroupNumber(polyline, 70) & 1) === 1;
  return isClosed && first && points.length > 2 ? [...points, { ...first }] : points;
}

const CIRCLE_STEPS = 48;
const FEWEST_STEPS = 8;

/** Counter-clockwise, in degrees */
function arcPoints(entity: DxfEntity, start: number, end: number): Point[] {
  if (!dxfHasGroup(entity, 40)) return [];
  const centre = pointAt(entity, 10);
  const radius = dxfGroupNumber(entity, 40);
  const sweep = Math.min(end - start, 360);
  const steps = Math.max(FEWEST_STEPS, Math.ceil((sweep / 360) * CIRCLE_STEPS));
  return Array.from({ length: steps + 1 }, (_, i) => {
    const angle = ((start + (sweep * i) / steps) * Math.PI) / 180;
    return { x: centre.x + radius * Math.cos(angle), y: centre.y + radius * Math.sin(angle) };
  });
}
