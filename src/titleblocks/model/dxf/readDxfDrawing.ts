import {
  hatchBoundaryPoints,
  imageCorners,
  insertMatrix,
} from "../../../foundations/model/dxf/dxfGeometry";
import { dxfEntityLines, unseenDxfTypes } from "../../../foundations/model/dxf/dxfLines";
import {
  type DxfEntity,
  type DxfPair,
  dxfGroupNumber,
  dxfGroupText,
  dxfHeaderInt,
  groupDxfEntities,
  millimetresPerDxfUnit,
  parseDxfPairs,
  splitDxfSections,
  splitDxfSpaces,
} from "../../../foundations/model/dxf/dxfPairs";
import {
  type DxfBlock,
  type DxfLayer,
  type DxfPoint,
  dxfHeaderPoint,
  readDxfBlocks,
  readDxfLayers,
} from "../../../foundations/model/dxf/dxfTables";
import {
  applyMatrix2x3,
  identityMatrix,
  type Matrix2x3,
  matrixScale,
  multiplyMatrix2x3,
} from "../../../foundations/model/geometry/matrices";
import { type DxfText, readDxfText, readMtext } from "./dxfText";

export interface DxfLine {
  points: DxfPoint[];
  width: number;
  layer: string;
}

/** A drawing with all its blocks put in place, in its own units, y up. */
export interface DxfReadResult {
  /** Code of the unit; 0 when the drawing names none */
  insUnits: number;
  lines: DxfLine[];
  texts: DxfText[];
  /** Texts that are filled in anew for each sheet */
  attribs: DxfText[];
  /** Points of each piece of a logo: it is replaced, so only its place counts. */
  logoMarks: DxfPoint[][];
  /** Names of hidden layers that hold something */
  skippedLayers: string[];
  /** How many entities there are of each type that isn't read */
  ignored: Map<string, number>;
  /** The layout for printing was read, not the model. */
  paperSpace: boolean;
  /** The sheet on which the drawing was set up: left, bottom, right, top */
  limits: [number, number, number, number] | null;
}

export const tooLargeText =
  "This drawing is too large for a title block. Save the title block alone as a DXF.";

/** In letters. Title blocks take some hundred thousand, a whole building takes more. */
const LONGEST_FILE = 40_000_000;
/**
 * Groups and points that may be placed, with a few more for each entity: enough for 250,000 lines.
 * Blocks hold other blocks, so that a file of one page can ask for any number.
 */
const MOST_PLACED = 5_000_000;
const ENTITY_COST = 10;
const DEEPEST_INSERT = 16;

/** Throws a sentence for the user when the text is no DXF, or holds too much. */
export function readDxfDrawing(text: string): DxfReadResult {
  if (text.length > LONGEST_FILE) throw new Error(tooLargeText);
  const { header, tables, blocks, entities } = splitDxfSections(parseDxfPairs(text));
  const insUnits = dxfHeaderInt(header, "$INSUNITS");
  const { chosen, paperSpace } = chooseSpace(groupDxfEntities(entities));
  const reading: Reading = {
    layers: readDxfLayers(tables),
    blocks: readDxfBlocks(blocks),
    unitsPerMillimetre: 1 / (millimetresPerDxfUnit[insUnits] ?? 25.4),
    placed: 0,
    skippedLayers: new Set(),
    found: { lines: [], texts: [], attribs: [], logoMarks: [], ignored: new Map() },
  };
  placeEntities(reading, chosen, { matrix: identityMatrix, layer: "", isLogo: false, depth: 0 });
  return {
    insUnits,
    ...reading.found,
    skippedLayers: [...reading.skippedLayers].sort(),
    paperSpace,
    limits: readLimits(header, paperSpace ? "$PLIM" : "$LIM"),
  };
}

/** The layout for printing holds the title block, unless nobody drew there. */
function chooseSpace(entities: DxfEntity[]): { chosen: DxfEntity[]; paperSpace: boolean } {
  const { model, paper } = splitDxfSpaces(entities);
  const drawn = ["LINE", "LWPOLYLINE", "POLYLINE", "INSERT"];
  return paper.some(({ type }) => drawn.includes(type))
    ? { chosen: paper, paperSpace: true }
    : { chosen: model, paperSpace: false };
}

function readLimits(header: DxfPair[], prefix: string): DxfReadResult["limits"] {
  const low = dxfHeaderPoint(header, `${prefix}MIN`);
  const high = dxfHeaderPoint(header, `${prefix}MAX`);
  return low && high && low[0] < high[0] && low[1] < high[1] ? [...low, ...high] : null;
}

// ── Placing ──────────────────────────────────────────────────────────────────

interface Reading {
  layers: ReadonlyMap<string, DxfLayer>;
  blocks: ReadonlyMap<string, DxfBlock>;
  unitsPerMillimetre: number;
  /** Counts towards the most that may be placed */
  placed: number;
  skippedLayers: Set<string>;
  found: Pick<DxfReadResult, "lines" | "texts" | "attribs" | "logoMarks" | "ignored">;
}

/** Where the entities of a list stand: those of a block take the place of its insert. */
interface Place {
  matrix: Matrix2x3;
  /** Layer of the insert, which entities on layer 0 take over; empty outside blocks */
  layer: string;
  isLogo: boolean;
  depth: number;
}

function placeEntities(reading: Reading, entities: readonly DxfEntity[], outer: Place): void {
  for (const entity of entities) {
    countPlaced(reading, entity.groups.length + ENTITY_COST);
    const ownLayer = dxfGroupText(entity, 8, "0");
    const layer = ownLayer === "0" && outer.layer !== "" ? outer.layer : ownLayer;
    if (isSkipped(reading, ownLayer) || isSkipped(reading, layer)) continue;
    const isLogo = outer.isLogo || isLogoName(layer) || isLogoName(dxfGroupText(entity, 7));
    placeEntity(reading, entity, { ...outer, layer, isLogo });
  }
}

function countPlaced(reading: Reading, count: number): void {
  reading.placed += count;
  if (reading.placed > MOST_PLACED) throw new Error(tooLargeText);
}

/** Remembers the layer, for the user may miss what it holds. */
function isSkipped({ layers, skippedLayers }: Reading, layer: string): boolean {
  const isHidden = layers.get(layer.toUpperCase())?.hidden === true;
  if (isHidden) skippedLayers.add(layer);
  return isHidden;
}

function isLogoName(name: string): boolean {
  return /logo/i.test(name);
}

const artworkTypes: ReadonlyMap<string, (entity: DxfEntity) => DxfPoint[]> = new Map([
  ["HATCH", hatchBoundaryPoints],
  ["IMAGE", imageCorners],
]);

function placeEntity(reading: Reading, entity: DxfEntity, place: Place): void {
  const { type } = entity;
  const lines = dxfEntityLines(entity);
  const artworkPoints = artworkTypes.get(type);
  if (lines) {
    const width = lineWidth(reading, entity, place);
    for (const points of lines) placeLine(reading, { points, width }, place);
  } else if (artworkPoints) {
    placeLogoMark(reading, artworkPoints(entity), place);
  } else if (type === "TEXT") {
    placeText(reading, readDxfText(entity, place.matrix, place.layer), place);
  } else if (type === "MTEXT") {
    placeText(reading, readMtext(entity, place.matrix, place.layer), place);
  } else if (type === "INSERT") {
    placeInsert(reading, entity, place);
  } else if (!unseenDxfTypes.includes(type)) {
    const { ignored } = reading.found;
    ignored.set(type, (ignored.get(type) ?? 0) + 1);
  }
}

// ── Lines ────────────────────────────────────────────────────────────────────

function placeLine(reading: Reading, line: Pick<DxfLine, "points" | "width">, place: Place): void {
  const points = placePoints(reading, line.points, place);
  if (points.length < 2) return;
  if (place.isLogo) reading.found.logoMarks.push(points);
  else reading.found.lines.push({ points, width: line.width, layer: place.layer });
}

/** In drawing units. CAD files hold strays at impossible places, and scales of blocks multiply. */
const FARTHEST = 1e9;

/** Empty when one of the points lies too far out. */
function placePoints(reading: Reading, points: readonly DxfPoint[], { matrix }: Place): DxfPoint[] {
  countPlaced(reading, points.length);
  const placed = points.map(([x, y]): DxfPoint => {
    const point = applyMatrix2x3(matrix, x, y);
    return [point.x, point.y];
  });
  return placed.every(([x, y]) => Math.abs(x) + Math.abs(y) < FARTHEST) ? placed : [];
}

const DEFAULT_MILLIMETRES = 0.25;

/** In drawing units: a polyline's own width, or else a pen in hundredths of a millimetre. */
function lineWidth(
  { layers, unitsPerMillimetre }: Reading,
  entity: DxfEntity,
  { matrix, layer }: Place,
): number {
  const drawnWidth = dxfGroupNumber(entity, 43);
  if (drawnWidth > 0) return drawnWidth * matrixScale(matrix);
  const ownPen = dxfGroupNumber(entity, 370, -1);
  const pen = ownPen < 0 ? (layers.get(layer.toUpperCase())?.lineweight ?? -1) : ownPen;
  return (pen < 0 ? DEFAULT_MILLIMETRES : pen / 100) * unitsPerMillimetre;
}

// ── Texts and artwork ────────────────────────────────────────────────────────

function placeText({ found }: Reading, text: DxfText | null, { isLogo }: Place): void {
  if (!text || !(Math.abs(text.x) + Math.abs(text.y) + text.height < FARTHEST)) return;
  if (isLogo) found.logoMarks.push([[text.x, text.y]]);
  else if (text.kind === "ATTRIB") found.attribs.push(text);
  else found.texts.push(text);
}

function placeLogoMark(reading: Reading, corners: readonly DxfPoint[], place: Place): void {
  const points = placePoints(reading, corners, place);
  if (points.length > 0) reading.found.logoMarks.push(points);
}

// ── Blocks ───────────────────────────────────────────────────────────────────

function placeInsert(reading: Reading, insert: DxfEntity, place: Place): void {
  for (const attribute of insert.children) placeAttribute(reading, attribute, place);

  const name = dxfGroupText(insert, 2);
  const block = reading.blocks.get(name.toUpperCase());
  if (!block || place.depth > DEEPEST_INSERT) return;
  placeEntities(reading, block.entities, {
    matrix: multiplyMatrix2x3(place.matrix, insertMatrix(insert, block.base)),
    layer: place.layer,
    isLogo: place.isLogo || isLogoName(name),
    depth: place.depth + 1,
  });
}

/** An attribute stands where its insert stands, not in the block. */
function placeAttribute(reading: Reading, attribute: DxfEntity, place: Place): void {
  countPlaced(reading, attribute.groups.length + ENTITY_COST);
  const isInvisible = (dxfGroupNumber(attribute, 70) & 1) === 1;
  const layer = dxfGroupText(attribute, 8) || place.layer;
  if (attribute.type !== "ATTRIB" || isInvisible || isSkipped(reading, layer)) return;
  const text = readDxfText(attribute, place.matrix, layer);
  placeText(reading, text, { ...place, isLogo: false });
}
