import { boxesOverlap } from "../../foundations/model/geometry/boxes";
import type { Point, Wallplate, WallplateConnection } from "../../foundations/model/scene";
import { clampPlateConnection, plateConnectionHitBox } from "./connectionPlacement";
import { plateSnapStep } from "./plateCanvas";
import { isDecoraInsert } from "./plateFaces";
import { plateOpening, plateScrewColumns, plateSize, rackPanelGuides } from "./plateTypes";

interface PlatePlace extends Point {
  /** False on a full plate, in whose middle the insert then lies */
  isFree: boolean;
}

/** Inches between new inserts, with room for their names, which stand above them */
const COLUMN_PITCH = 1.125;
const ROW_PITCH = 1.5;
const ROOM_FOR_NAMES = 0.125;

/**
 * Where an insert goes that nobody has placed: the first free place, row by row.
 *
 *   ┌──────○──────┬──────○──────┐
 *   │      1      │      2      │
 *   │      3      │      4      │
 *   └──────○──────┴──────○──────┘
 */
export function nextPlatePlace(plate: Wallplate, insert: WallplateConnection): PlatePlace {
  const others = plate.connections.filter(({ id }) => id !== insert.id);
  const taken = others.map((other) => plateConnectionHitBox(plate, other));
  const free = gridPlaces(plate.plateType, insert.face).find((place) => {
    const placed = { ...insert, ...place };
    const box = plateConnectionHitBox(plate, placed);
    return fitsOnPlate(plate, placed) && !taken.some((other) => boxesOverlap(box, other));
  });
  if (free) return { ...free, isFree: true };
  const { w, h } = plateSize(plate.plateType);
  let { x, y } = clampPlateConnection(plate, { ...insert, x: w / 2, y: h / 2 });
  // None may hide another.
  for (let steps = 0; steps < others.length && isSpotTaken(others, { x, y }); steps++) {
    const aside = { ...insert, x: x + plateSnapStep, y: y + plateSnapStep };
    ({ x, y } = clampPlateConnection(plate, aside));
  }
  return { x, y, isFree: false };
}

const SAME_SPOT = 1e-4;

/** Whether one of the inserts stands on the spot itself */
function isSpotTaken(inserts: readonly Point[], { x, y }: Point): boolean {
  return inserts.some((insert) => Math.hypot(insert.x - x, insert.y - y) < SAME_SPOT);
}

/** Those of the inserts that lie beyond the plate come to free places. Gives the ones that find none. */
export function bringOntoPlate(
  plate: Wallplate,
  inserts: readonly WallplateConnection[],
): WallplateConnection[] {
  const beyond = inserts.filter((insert) => !fitsOnPlate(plate, insert));
  const settled = plate.connections.filter((insert) => !beyond.includes(insert));
  const crowded: WallplateConnection[] = [];
  for (const insert of beyond) {
    const { isFree, x, y } = nextPlatePlace({ ...plate, connections: settled }, insert);
    Object.assign(insert, { x, y });
    settled.push(insert);
    if (!isFree) crowded.push(insert);
  }
  return crowded;
}

/** What the user hears of new inserts that lie over others. */
export function noFreePlaceText(inserts: readonly Pick<WallplateConnection, "name">[]): string {
  const [first] = inserts;
  return inserts.length === 1
    ? `“${first?.name}” has no free place on this plate. Move it, or choose a larger plate.`
    : `${inserts.length} connectors have no free place on this plate. Move them, or choose a larger plate.`;
}

function fitsOnPlate(plate: Wallplate, insert: WallplateConnection): boolean {
  const { x, y } = clampPlateConnection(plate, insert);
  return x === insert.x && y === insert.y;
}

/** In the middles of the gangs, else side by side in the opening of the box or rack behind the plate. */
function gridPlaces(plateType: string, face: string): Point[] {
  const { w, h } = plateSize(plateType);
  const [left = 0, right = w] = rackPanelGuides(plateType);
  const opening = plateOpening(plateType) ?? { w: right - left, h };
  const gangs = plateScrewColumns(plateType);
  const isGang = gangs.length > 0;
  const columns = isGang ? gangs : linesAbout(w / 2, opening.w, COLUMN_PITCH);
  // Two rows have room between the screws of a gang.
  const height = isGang ? 2 * ROW_PITCH : opening.h;
  const rows = isDecoraInsert(face)
    ? [h / 2]
    : linesAbout(h / 2 + ROOM_FOR_NAMES, height, ROW_PITCH);
  return rows.flatMap((y) => columns.map((x) => ({ x, y })));
}

/** As many as the length has room for */
function linesAbout(middle: number, length: number, pitch: number): number[] {
  const count = Math.floor(length / pitch);
  return Array.from({ length: count }, (_, i) => middle + (i - (count - 1) / 2) * pitch);
}
