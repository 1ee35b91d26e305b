import type { Box } from "../../foundations/model/geometry/boxes";
import type { Point, WallplateConnection } from "../../foundations/model/scene";
import { rackOpeningInches, rackUnitInches } from "../../library/model/parts/rackCatalogue";
import { isDecoraInsert } from "./plateFaces";

/**
 * The outer shapes of wall plates. All lengths are inches from the plate's top left corner, y down.
 *
 * - A gang plate covers one to six wall boxes and has a pair of screws in the middle of each.
 * - A back-box plate is the cover of a square box, one inch larger than the box on every side.
 * - A rack panel is 19 inches wide and as high as its rack units.
 */
type PlateShape =
  | { family: "gang"; gangs: number }
  | { family: "box"; innerWidth: number; innerHeight: number }
  | { family: "rack"; units: number; holeRows: [top: number, bottom: number] };

export const defaultPlateType = "1-gang";
/** Plates are drawn, and their markup is measured, in pixels of this size. */
export const platePixelsPerInch = 120;

/** A box of the plate's drawing, measured on the plate itself. */
export function plateInches({ x, y, w, h }: Box): Box {
  return {
    x: x / platePixelsPerInch,
    y: y / platePixelsPerInch,
    w: w / platePixelsPerInch,
    h: h / platePixelsPerInch,
  };
}

const GANG_HEIGHT = 4.5;
const ONE_GANG_WIDTH = 2.75;
const GANG_PITCH = 1.812;
/** A plate hangs on the ears of its box, or on the device that fills its Decora opening. */
const GANG_SCREW_SPACING = 3.281;
const DECORA_SCREW_SPACING = 3.812;
/** How far an opening may stand from the middle of its gang */
const DECORA_PLAY = 1 / 16;
const GANG_SCREW_DIAMETER = 0.156;
const BOX_MARGIN = 1;
const RACK_HOLE_INSET = 0.344;
const RACK_HOLE_DIAMETER = 0.281;
const RACK_GUIDE_INSET = 0.625;
const SCREW_COLUMN_REACH = 0.15;

const shapes: ReadonlyMap<string, PlateShape> = new Map<string, PlateShape>([
  ...[1, 2, 3, 4, 5, 6].map((gangs): [string, PlateShape] => [
    `${gangs}-gang`,
    { family: "gang", gangs },
  ]),
  ["6x6", { family: "box", innerWidth: 6, innerHeight: 6 }],
  ["8x8", { family: "box", innerWidth: 8, innerHeight: 8 }],
  ["10x10", { family: "box", innerWidth: 10, innerHeight: 10 }],
  ["12x12", { family: "box", innerWidth: 12, innerHeight: 12 }],
  // Named by its height first.
  ["6x12", { family: "box", innerWidth: 12, innerHeight: 6 }],
  ["1-ru", { family: "rack", units: 1, holeRows: [0.25, 1.5] }],
  ["2-ru", { family: "rack", units: 2, holeRows: [0.25, 3.25] }],
  ["3-ru", { family: "rack", units: 3, holeRows: [1.5, 3.75] }],
  ["4-ru", { family: "rack", units: 4, holeRows: [1.5, 5.5] }],
  ["5-ru", { family: "rack", units: 5, holeRows: [1.5, 7.25] }],
  ["6-ru", { family: "rack", units: 6, holeRows: [1.5, 9] }],
]);

/** In the order in which they are offered. */
export const plateTypes: readonly string[] = [...shapes.keys()];

export function isPlateType(value: unknown): value is string {
  return typeof value === "string" && shapes.has(value);
}

export function isGangPlateType(type: string): boolean {
  return shapes.get(type)?.family === "gang";
}

function isRackPlateType(type: string): boolean {
  return shapes.get(type)?.family === "rack";
}

/** 0 for plates of another family. */
function plateGangCount(type: string): number {
  const shape = shapes.get(type);
  return shape?.family === "gang" ? shape.gangs : 0;
}

export function plateTypeRackUnits(type: string): number | undefined {
  const shape = shapes.get(type);
  return shape?.family === "rack" ? shape.units : undefined;
}

export function plateTypeLabel(type: string): string {
  const shape = shapes.get(type);
  if (shape?.family === "rack") return `${shape.units} RU`;
  if (shape?.family === "box") return `${shape.innerHeight}×${shape.innerWidth}`;
  return type;
}

/** The outline of the plate. */
export function plateSize(type: string): { w: number; h: number } {
  const shape = shapes.get(type);
  if (shape?.family === "box") {
    return { w: shape.innerWidth + 2 * BOX_MARGIN, h: shape.innerHeight + 2 * BOX_MARGIN };
  }
  if (shape?.family === "rack") return { w: rackOpeningInches, h: shape.units * rackUnitInches };
  return { w: ONE_GANG_WIDTH + ((shape?.gangs ?? 1) - 1) * GANG_PITCH, h: GANG_HEIGHT };
}

/** The edge of the box behind a back-box plate, drawn dashed. */
export function plateOpening(
  type: string,
): { x: number; y: number; w: number; h: number } | undefined {
  const shape = shapes.get(type);
  if (shape?.family !== "box") return undefined;
  return { x: BOX_MARGIN, y: BOX_MARGIN, w: shape.innerWidth, h: shape.innerHeight };
}

/** Where the rails of the rack end behind a panel: x of two dashed lines over its full height. */
export function rackPanelGuides(type: string): number[] {
  return isRackPlateType(type) ? [RACK_GUIDE_INSET, rackOpeningInches - RACK_GUIDE_INSET] : [];
}

interface PlateWithInserts {
  plateType: string;
  connections: readonly Pick<WallplateConnection, "face" | "rotation" | "x" | "y">[];
}

interface PlateHole {
  x: number;
  y: number;
  /** Diameter */
  d: number;
}

/** Column by column, from the left. */
export function plateMountingHoles(plate: PlateWithInserts): PlateHole[] {
  const { plateType } = plate;
  const shape = shapes.get(plateType);
  if (shape?.family === "rack") {
    const columns = [RACK_HOLE_INSET, rackOpeningInches - RACK_HOLE_INSET];
    return columns.flatMap((x) => shape.holeRows.map((y) => ({ x, y, d: RACK_HOLE_DIAMETER })));
  }
  return plateScrewColumns(plateType).flatMap((x) => {
    const spacing = hasDecoraAt(plate, x) ? DECORA_SCREW_SPACING : GANG_SCREW_SPACING;
    return [-1, 1].map((side) => ({
      ...{ x, d: GANG_SCREW_DIAMETER },
      y: (GANG_HEIGHT + side * spacing) / 2,
    }));
  });
}

/** Whether an upright opening fills the gang. */
function hasDecoraAt({ connections }: PlateWithInserts, column: number): boolean {
  return connections.some(
    ({ face, rotation = 0, x, y }) =>
      isDecoraInsert(face) &&
      rotation % 180 === 0 &&
      Math.hypot(x - column, y - GANG_HEIGHT / 2) <= DECORA_PLAY,
  );
}

/** The middle of each gang: its screws stand there, and inserts snap to it. */
export function plateScrewColumns(type: string): number[] {
  const gangs = plateGangCount(type);
  return Array.from({ length: gangs }, (_, gang) => {
    return plateSize(type).w / 2 + (gang - (gangs - 1) / 2) * GANG_PITCH;
  });
}

/**
 * The place of an insert moved onto the nearest screw column, or nothing when none is near. A Decora
 * opening also goes to the middle of its gang, where the device behind it sits.
 */
export function snapToScrewColumn(
  { plateType }: { plateType: string },
  { face, x, y }: Pick<WallplateConnection, "face" | "x" | "y">,
): Point | undefined {
  let nearest: number | undefined;
  let reach = SCREW_COLUMN_REACH;
  for (const column of plateScrewColumns(plateType)) {
    const distance = Math.abs(column - x);
    if (distance > reach) continue;
    nearest = column;
    reach = distance;
  }
  if (nearest === undefined) return undefined;
  const middle = GANG_HEIGHT / 2;
  const fillsGang = isDecoraInsert(face) && Math.abs(y - middle) <= SCREW_COLUMN_REACH;
  return { x: nearest, y: fillsGang ? middle : y };
}
