import { clamp } from "../../foundations/model/geometry/clamp";
import { orthoDelta } from "../../foundations/model/markup/drawnPaths";
import type { Point, Wallplate, WallplateConnection } from "../../foundations/model/scene";
import { textWidth } from "../../foundations/model/text/drawingFont";
import { defaultNameSize, type PlateConnectionBox } from "./connectionPlacement";
import { plateLabelPosition } from "./plateDrawing";
import { platePixelsPerInch, plateSize, snapToScrewColumn } from "./plateTypes";

export const plateEditorMinZoom = 0.5;
export const plateEditorMaxZoom = 12;
/** Inches between the places that inserts and markup snap to. */
export const plateSnapStep = 0.125;

const FIT_MARGIN = 48;
const MIN_FIT = 0.35;
const MAX_FIT = 2.4;

/** Screen pixels for one plate pixel at zoom 1: the whole plate shows, unless that is too small. */
export function plateFitScale(
  surface: { width: number; height: number },
  { plateType }: Pick<Wallplate, "plateType">,
): number {
  const { w, h } = plateSize(plateType);
  const fit = Math.min(
    (surface.width - FIT_MARGIN) / (w * platePixelsPerInch),
    (surface.height - FIT_MARGIN) / (h * platePixelsPerInch),
  );
  return clamp(fit, MIN_FIT, MAX_FIT);
}

// ── Moving ───────────────────────────────────────────────────────────────────

interface PlateMove {
  /** The place of the item under the pointer when the drag began, in inches. */
  from: Point;
  /** Of an insert: these also snap to the middle of a gang. */
  face?: string | undefined;
  dx: number;
  dy: number;
}

/** How far the items go while the pointer has travelled by dx and dy. */
export function snappedPlateMove(
  plate: Pick<Wallplate, "plateType">,
  { from, face, dx, dy }: PlateMove,
  { snaps, shift }: { snaps: boolean; shift: boolean },
): { dx: number; dy: number } {
  const straight = orthoDelta(dx, dy, shift);
  const onGrid = (start: number, travel: number) =>
    snaps && !shift ? Math.round((start + travel) / plateSnapStep) * plateSnapStep - start : travel;
  const travel = { dx: onGrid(from.x, straight.du), dy: onGrid(from.y, straight.dv) };
  const target = { x: from.x + travel.dx, y: from.y + travel.dy };
  const place = (face && snapToScrewColumn(plate, { face, ...target })) || target;
  return { dx: place.x - from.x, dy: place.y - from.y };
}

// ── Names beside inserts ─────────────────────────────────────────────────────
// Both boxes are seen from the corner of the insert's own box, in plate pixels.

interface NameBox {
  x: number;
  y: number;
  width: number;
  height: number;
}

const MIN_NAME_WIDTH = 56;
const plateNameWeight = 600;

/** Where presses count as presses on the name. */
export function plateNameHitBox(
  { name, nameSide, nameSize = defaultNameSize }: WallplateConnection,
  { outline }: PlateConnectionBox,
): NameBox {
  const { x, y, anchor, baseline } = plateLabelPosition(outline, nameSide, nameSize);
  const text = textWidth(name, nameSize, plateNameWeight);
  const before = {
    start: 0,
    middle: Math.max(MIN_NAME_WIDTH / 2, text / 2),
    end: Math.max(MIN_NAME_WIDTH, text),
  }[anchor];
  return {
    x: x - before,
    y: baseline ? y - nameSize / 2 - 2 : y - nameSize,
    width: Math.max(MIN_NAME_WIDTH, text + 8),
    height: nameSize + 8,
  };
}

/** Free on both sides of a name that is being typed. */
export const plateNamePadding = 6;

/** Where the name is typed. */
export function plateNameEditorBox(
  { name, nameSide, nameSize = defaultNameSize }: WallplateConnection,
  { outline: { left, top, right, bottom } }: PlateConnectionBox,
): NameBox {
  const width = Math.max(
    MIN_NAME_WIDTH,
    textWidth(name, nameSize, plateNameWeight) + 2 * plateNamePadding,
  );
  const height = nameSize + 10;
  const middle = { x: (left + right - width) / 2, y: (top + bottom - height) / 2 };
  const corner = {
    top: { x: middle.x, y: top - height - 2 },
    right: { x: right + 4, y: middle.y },
    bottom: { x: middle.x, y: bottom + 2 },
    left: { x: left - width - 4, y: middle.y },
  }[nameSide ?? "bottom"];
  return { ...corner, width, height };
}
