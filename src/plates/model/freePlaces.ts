import { type Box, isInsideBox } from "../../foundations/model/geometry/boxes";
import type {
  Point,
  SheetAnnotation,
  Wallplate,
  WallplateConnection,
} from "../../foundations/model/scene";
import { textWidth } from "../../foundations/model/text/drawingFont";
import { namesInNotice } from "../../foundations/model/text/textRules";
import {
  clampPlateConnection,
  defaultNameSize,
  plateConnectionBox,
  plateConnectionHitBox,
} from "./connectionPlacement";
import { plateNameWeight, plateSnapStep } from "./plateCanvas";
import { plateLabelPosition } from "./plateDrawing";
import { isDecoraInsert } from "./plateFaces";
import {
  plateInches,
  plateMountingHoles,
  plateOpening,
  platePixelsPerInch,
  plateScrewColumns,
  plateSize,
  rackPanelGuides,
} from "./plateTypes";

interface PlatePlace extends Point {
  /** False on a full plate: the insert then covers as little as it can. */
  isFree: boolean;
}

/**
 * Where an insert goes that nobody has placed, clear of others, of their names and of the screws: in
 * the middles of the gangs, row by row, then anywhere else from left to right. Texts stay in sight if
 * there is such a place.
 *
 *   ┌──────○──────┬──────○──────┐
 *   │      1      │      2      │
 *   │      3      │      4      │
 *   └──────○──────┴──────○──────┘
 */
export function nextPlatePlace(plate: Wallplate, insert: WallplateConnection): PlatePlace {
  const others = plate.connections.filter(({ id }) => id !== insert.id);
  const taken = takenBoxes({ ...plate, connections: others });
  const texts = textsOn(plate).map(plateInches);
  let best: PlatePlace | undefined;
  let leastCovered: readonly [number, number] = [Number.POSITIVE_INFINITY, 0];
  for (const place of possiblePlaces(plate, insert)) {
    const own = coveredBoxes(plate, { ...insert, ...place });
    const covered = [coveredArea(own, taken), coveredArea(own, texts)] as const;
    const more = covered[0] - leastCovered[0] || covered[1] - leastCovered[1];
    if (more >= 0) continue;
    best = { ...place, isFree: covered[0] === 0 };
    leastCovered = covered;
    if (covered[0] + covered[1] === 0) break;
  }
  const { w, h } = plateSize(plate.plateType);
  return best ?? { x: w / 2, y: h / 2, isFree: false };
}

/** What the user hears of new inserts that lie over others. */
export function noFreePlaceText(inserts: readonly Pick<WallplateConnection, "name">[]): string {
  const [first] = inserts;
  return inserts.length === 1
    ? `“${first?.name}” has no free place on this plate. Move it, or choose a larger plate.`
    : `${inserts.length} connectors have no free place on this plate. Move them, or choose a larger plate.`;
}

/** Whether the insert, where it is, lies on the plate and covers nothing. */
export function isOnFreePlace(plate: Wallplate, insert: WallplateConnection): boolean {
  const others = plate.connections.filter(({ id }) => id !== insert.id);
  const own = coveredBoxes(plate, insert);
  const taken = [
    ...takenBoxes({ ...plate, connections: others }),
    ...textsOn(plate).map(plateInches),
  ];
  return isWithin(own, usableArea(plate.plateType)) && coveredArea(own, taken) === 0;
}

/** Whether there is a box, or the opening of a rack, behind all of the insert. */
export function canBeMounted(plate: Wallplate, insert: WallplateConnection): boolean {
  return isWithin([faceBox(plate, insert)], usableArea(plate.plateType));
}

/** Whether one of the inserts covers a screw hole. */
export function coversScrews(plate: Wallplate, inserts: readonly WallplateConnection[]): boolean {
  const faces = inserts.map((insert) => faceBox(plate, insert));
  return coveredArea(faces, screwBoxes(plate)) > 0;
}

/** Whether the insert can't be built where it is. Its name may lie where its user wants it. */
export function liesOverOthers(plate: Wallplate, insert: WallplateConnection): boolean {
  const faces = plate.connections
    .filter(({ id }) => id !== insert.id)
    .map((other) => faceBox(plate, other));
  return coveredArea([faceBox(plate, insert)], [...screwBoxes(plate), ...faces]) > 0;
}

// ── Texts ────────────────────────────────────────────────────────────────────

/** What is engraved. All other markup may lie round inserts, or behind them. */
export function textsOn({ annotations }: Wallplate): SheetAnnotation[] {
  return annotations.filter(({ annotationType }) => annotationType === "text");
}

export function isOnPlate(plateType: string, text: SheetAnnotation): boolean {
  return isInsideBox(plateInches(text), { x: 0, y: 0, ...plateSize(plateType) });
}

/** Names the texts that lay free on the plate before it got another size, and don't any more. */
export function lostTextsMessage(before: Wallplate, after: Wallplate): string | null {
  const isFree = (plate: Wallplate, text: SheetAnnotation) =>
    isOnPlate(plate.plateType, text) && !isTextCovered(plate, text);
  const free = textsOn(before).filter((text) => isFree(before, text));
  const lost = textsOn(after).filter(
    (text) => free.some(({ id }) => id === text.id) && !isFree(after, text),
  );
  if (lost.length === 0) return null;
  const names = lost.map(({ text = "" }) => `“${text.trim()}”`);
  return `There is no free place for the ${lost.length === 1 ? "text" : "texts"} ${namesInNotice(names)}.`;
}

/** The place nearest to its own where a text can be read; its own if there is none. Plate pixels. */
export function nextTextPlace(plate: Wallplate, text: SheetAnnotation): Point {
  const { w, h } = plateSize(plate.plateType);
  const [right, bottom] = [w * platePixelsPerInch - text.w, h * platePixelsPerInch - text.h];
  const lines = (end: number) =>
    gridLines(0, Math.max(0, end) / platePixelsPerInch).map((line) => line * platePixelsPerInch);
  const places = [text.y, ...lines(bottom)].flatMap((y) =>
    [text.x, ...lines(right)].map((x) => ({ x, y })),
  );
  const wayTo = ({ x, y }: Point) => Math.hypot(x - text.x, y - text.y);
  places.sort((a, b) => wayTo(a) - wayTo(b));
  return places.find((place) => !isTextCovered(plate, { ...text, ...place })) ?? text;
}

function isTextCovered(plate: Wallplate, text: SheetAnnotation): boolean {
  const others = textsOn(plate).filter(({ id }) => id !== text.id);
  return coveredArea([plateInches(text)], [...takenBoxes(plate), ...others.map(plateInches)]) > 0;
}

// ── What is taken ────────────────────────────────────────────────────────────
// All boxes are inches from the plate's upper left corner.

function takenBoxes(plate: Wallplate): Box[] {
  const inserts = plate.connections.flatMap((insert) => coveredBoxes(plate, insert));
  return [...screwBoxes(plate), ...inserts];
}

function screwBoxes(plate: Wallplate): Box[] {
  return plateMountingHoles(plate).map(({ x, y, d }) => {
    return { x: x - d / 2, y: y - d / 2, w: d, h: d };
  });
}

/** The insert, and its name beside it. */
function coveredBoxes(plate: Wallplate, insert: WallplateConnection): Box[] {
  return [faceBox(plate, insert), ...nameBox(plate, insert).map(plateInches)];
}

function faceBox(plate: Wallplate, insert: WallplateConnection): Box {
  return plateInches(plateConnectionHitBox(plate, insert));
}

/** In plate pixels; none for an insert without a name. */
function nameBox(plate: Wallplate, insert: WallplateConnection): Box[] {
  const { name, nameSide, nameSize = defaultNameSize, face } = insert;
  if (name.trim() === "" || isDecoraInsert(face)) return [];
  const box = plateConnectionBox(plate, insert);
  const { x, y, anchor, baseline } = plateLabelPosition(box.outline, nameSide, nameSize);
  const w = textWidth(name, nameSize, plateNameWeight);
  const before = { start: 0, middle: w / 2, end: w }[anchor];
  const above = baseline ? nameSize / 2 : nameSize;
  return [{ x: box.x + x - before, y: box.y + y - above, w, h: nameSize }];
}

/** Square inches. What only touches covers nothing. */
function coveredArea(boxes: readonly Box[], taken: readonly Box[]): number {
  let area = 0;
  for (const a of boxes) {
    for (const b of taken) {
      const w = Math.min(a.x + a.w, b.x + b.w) - Math.max(a.x, b.x);
      const h = Math.min(a.y + a.h, b.y + b.h) - Math.max(a.y, b.y);
      if (w > TOUCH && h > TOUCH) area += w * h;
    }
  }
  return area;
}

const TOUCH = 0.001;

// ── Where an insert may stand ────────────────────────────────────────────────

/** The part of a plate that has a box or a rack's opening behind it. */
function usableArea(plateType: string): Box {
  const { w, h } = plateSize(plateType);
  const [left = 0, right = w] = rackPanelGuides(plateType);
  return plateOpening(plateType) ?? { x: left, y: 0, w: right - left, h };
}

/** A name that is longer than the plate is wide keeps nothing from its place. */
function isWithin(boxes: readonly Box[], area: Box): boolean {
  return boxes.every(
    ({ x, y, w, h }) =>
      (w > area.w || (x > area.x - TOUCH && x + w < area.x + area.w + TOUCH)) &&
      y > area.y - TOUCH &&
      y + h < area.y + area.h + TOUCH,
  );
}

function possiblePlaces(plate: Wallplate, insert: WallplateConnection): Point[] {
  const area = usableArea(plate.plateType);
  const rows = gridLines(area.y, area.h);
  // An opening for a switch fills its gang: it stands in the very middle.
  if (isDecoraInsert(insert.face)) rows.unshift(area.y + area.h / 2);
  const placesAt = (columns: readonly number[]) =>
    rows.flatMap((y) => columns.map((x) => ({ x, y })));
  return [
    ...placesAt(plateScrewColumns(plate.plateType)),
    ...placesAt(gridLines(area.x, area.w)),
  ].filter((place) => {
    const placed = { ...insert, ...place };
    const { x, y } = clampPlateConnection(plate, placed);
    return x === place.x && y === place.y && isWithin(coveredBoxes(plate, placed), area);
  });
}

/** The lines that inserts snap to when they are dragged. */
function gridLines(from: number, length: number): number[] {
  const first = Math.ceil(from / plateSnapStep);
  const count = Math.floor((from + length) / plateSnapStep) - first + 1;
  return Array.from({ length: count }, (_, i) => (first + i) * plateSnapStep);
}
