import {
  type Box,
  boxAround,
  boxesOverlap,
  isInsideBox,
} from "../../foundations/model/geometry/boxes";
import {
  freeSlot,
  freeViewportSlot,
  highestInSlot,
  slotGap,
} from "../../foundations/model/paper/freeSlots";
import type { Id, Point, Scene, SheetPage } from "../../foundations/model/scene";
import { sheetItems } from "./sheetPages";
import { type PartOwner, sheetParts } from "./sheetParts";
import {
  areasForDrawings,
  nearestPrintedPlace,
  printedAreas,
  roomsForFrames,
} from "./viewports/paperRooms";

/** Where things of a sheet can stand without covering others. Places are inches of paper, y up. */

/** What stands on a page: the room that each thing takes with its title. */
export function takenPlaces(scene: Scene, page: SheetPage): (PartOwner & { box: Box })[] {
  const boxes = new Map<PartOwner, Box>();
  for (const { item, box } of sheetParts(scene, page)) {
    const known = boxes.get(item);
    if (item.id !== "") boxes.set(item, known ? boxAround([known, box]) : box);
  }
  return [...boxes].map(([item, box]) => ({ ...item, box }));
}

/**
 * Where a thing with a note goes: onto the paper, near its place, or where that is taken, to a free
 * one. Null on a full page.
 */
export function clearPlace(scene: Scene, page: SheetPage, id: Id): Point | null {
  const places = takenPlaces(scene, page);
  const moved = places.find((place) => place.id === id);
  const from = sheetItems(page).find((item) => item.id === id);
  if (!moved || !from) return null;
  const { frame, box, kind } = moved;
  const isViewport = kind === "viewport";
  const placeAt = ({ x, y }: Point) => ({ x: from.x - frame.x + x, y: from.y - frame.y + y });

  const others = places.filter((place) => place !== moved);
  // A detail stays in the frame that it was put into.
  const inTheWay = others.filter(
    (other) => !isInsideBox(frame, other.frame) && !isInsideBox(other.frame, frame),
  );
  const rooms = isViewport ? roomsForFrames(scene) : areasForDrawings(scene);
  const near = nearestPrintedPlace(scene, rooms, frame);
  const boxNear = { ...box, x: box.x - frame.x + near.x, y: box.y - frame.y + near.y };
  if (!inTheWay.some((other) => boxesOverlap(boxNear, other.box))) return placeAt(near);
  const search = { areas: areasForDrawings(scene), size: { width: frame.w, height: frame.h } };
  const free = isViewport
    ? freeViewportSlot({ ...search, taken: others.map(widthWithTitle) })
    : freeSlot({ ...search, taken: others.map((other) => other.box), roomBelow: TABLE_ROOM });
  return free && placeAt(free);
}

/** Room for titles is kept below all frames: only how far to the side they reach is of interest. */
export function widthWithTitle({ frame, box }: { frame: Box; box: Box }): Box {
  return { ...frame, x: box.x, w: box.w };
}

// ── Tables ───────────────────────────────────────────────────────────────────

/** Kept free between tables one above the other, in inches of paper */
const TABLE_ROOM = 0.5;

interface TablePart {
  id: Id;
  /** The part before it, which may stand on another page */
  after: Id;
  x: number;
  top: number;
}

/**
 * For the next part of a table: level with the part before it, at its side, or on another page in
 * its place. Where that is taken, the highest free place; null on a full page.
 */
export function placeOfTablePart(
  scene: Scene,
  page: SheetPage,
  { id, after, top, ...part }: TablePart,
): Point | null {
  const places = takenPlaces(scene, page);
  const { w = 0, h = 0 } = places.find((place) => place.id === id)?.box ?? {};
  const taken = places.filter((place) => place.id !== id).map(({ box }) => box);
  const areas = areasForDrawings(scene);
  const printed = printedAreas(scene);
  // One that is longer than the sheet runs off it, and is to be split once more.
  const height = Math.min(h, Math.max(...printed.map((area) => area.h)));

  const before = places.find((place) => place.id === after)?.box;
  const x = before ? before.x + before.w + slotGap : part.x;
  const level = { x, y: top - height, w, h: height };
  const isFree =
    printed.some((area) => isInsideBox(level, area)) &&
    !taken.some((box) => boxesOverlap({ ...level, w: w + slotGap }, box));
  if (isFree) return { x, y: top - h };
  const highest = areas.map((area) => highestInSlot(area, { roomBelow: TABLE_ROOM }));
  // The search goes up from below: here everything is turned over.
  const free = freeSlot({
    size: { width: w, height: Math.min(h, Math.max(...highest)) },
    areas: areas.map(([left, bottom, right, upper]) => [left, -upper, right, -bottom]),
    taken: taken.map((box) => ({ ...box, y: -box.y - box.h })),
    roomBelow: TABLE_ROOM,
  });
  return free && { x: free.x, y: -free.y - h };
}
