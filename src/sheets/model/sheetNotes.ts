import {
  type Box,
  boundsBox,
  boxAround,
  boxesOverlap,
  commonBox,
  growBox,
  isInsideBox,
} from "../../foundations/model/geometry/boxes";
import { hasCropInsets, isFrameSide } from "../../foundations/model/paper/viewports";
import type { Id, Scene, SheetBook, SheetPage, SheetViewport } from "../../foundations/model/scene";
import { sheetPaperInches } from "./sheetBook";
import { sheetVersions } from "./sheetPages";
import { type PartOwner, type SheetPart, sheetParts } from "./sheetParts";
import { resolvedSheetTable } from "./tables/tableSeries";
import { isDeserted, isEmptySchematic } from "./viewports/drawingInk";
import { printedAreas } from "./viewports/paperRooms";
import { shownDevices } from "./viewports/shownDevices";
import { isDrawingGone } from "./viewports/versionPins";
import { viewportContent, viewportScale } from "./viewports/viewportContent";
import { viewportFrame } from "./viewports/viewportViewModel";

/**
 * What a sheet tells of things on it that paper would not show as they are meant. The screen shows
 * these notes, and an export names the sheets that have some.
 */
export interface SheetNote {
  problem: "cut" | "covered" | "gone" | "empty" | "missing";
  text: string;
  /** What a press on the note does: it moves the thing, or selects it for its panel. */
  remedy: string;
  selects: boolean;
  /** The thing that is to move, and where it stands */
  item: PartOwner;
}

/** By the item that is to move */
export function sheetNotes(scene: Scene, page: SheetPage): ReadonlyMap<Id, SheetNote> {
  const notes = new Map<Id, SheetNote>();
  if (!scene.sheet) return notes;
  const parts = sheetParts(scene, page);
  const add = (note: SheetNote) => {
    if (!notes.has(note.item.id)) notes.set(note.item.id, note);
  };
  for (const item of new Set(parts.map((part) => part.item))) {
    const selects = { item, remedy: "Select it", selects: true };
    const viewport = page.viewports.find(({ id }) => id === item.id);
    if (viewport && isDrawingGone(scene, viewport)) {
      add({ ...selects, problem: "gone", text: "Drawing deleted" });
    } else if (viewport && showsNothing(scene, viewport)) {
      add({ ...selects, problem: "empty", text: "Shows nothing" });
    }
    const missing = viewport && sheetVersions.isLatest(page) ? devicesOutside(scene, viewport) : 0;
    if (missing > 0) {
      const devices = missing === 1 ? "1 device doesn’t fit" : `${missing} devices don’t fit`;
      const remedy = "“Reset layout” shows the whole drawing";
      const text = `${devices}: see “Reset layout”`;
      add({ item, problem: "missing", text, remedy, selects: true });
    }
  }
  const beyond = beyondPaper(sheetPaperInches(scene.sheet));
  for (const part of parts) {
    const isCut = part.item.id !== "" && beyond.some((side) => hasInkIn(part, side));
    if (isCut) add(cutNote(scene, scene.sheet, part.item));
  }
  for (const [lower, upper] of pairsOf(parts)) {
    if (!spoils(upper, lower)) continue;
    const [moves, stays] = inOrderOfMoving(page, lower.item, upper.item);
    const text = `Overlaps ${otherThing(moves, stays)}`;
    const remedy = "Move it to a free place";
    add({ item: moves, problem: "covered", text, remedy, selects: false });
  }
  return notes;
}

function pairsOf(parts: readonly SheetPart[]): [lower: SheetPart, upper: SheetPart][] {
  return parts.flatMap((upper, i) =>
    parts
      .slice(0, i)
      .filter((lower) => lower.item.id !== upper.item.id)
      .map((lower): [SheetPart, SheetPart] => [lower, upper]),
  );
}

function showsNothing(scene: Scene, viewport: SheetViewport): boolean {
  const content = viewportContent(scene, viewport);
  if (isEmptySchematic(content)) return true;
  // A detail, such as a rack, keeps its place in the drawing when the thing goes to another wall.
  if (growsWithDrawing(viewport) || isForWholeDrawing(viewport)) return false;
  return isDeserted(scene, content, viewportFrame(scene, viewport, content).printedBounds);
}

/**
 * How many devices a frame cuts or leaves out that is there for the whole drawing, but got a size by
 * hand: the drawing has grown since.
 */
function devicesOutside(scene: Scene, viewport: SheetViewport): number {
  if (growsWithDrawing(viewport) || !isForWholeDrawing(viewport)) return 0;
  const content = viewportContent(scene, viewport);
  const { printedBounds } = viewportFrame(scene, viewport, content);
  const shown = growBox(boundsBox(printedBounds), UNSEEN * viewportScale(viewport));
  const devices = [...shownDevices(content).values()];
  return devices.filter((place) => !isInsideBox(boundsBox(place), shown)).length;
}

/** A crop chooses a part of the drawing, and so does a marker on a plan. */
function isForWholeDrawing({ wholeDrawing, cropInsets, planWallTagId }: SheetViewport): boolean {
  return wholeDrawing === true && !hasCropInsets(cropInsets) && !planWallTagId;
}

// ── At the edge ──────────────────────────────────────────────────────────────

function cutNote(scene: Scene, { pages }: SheetBook, item: PartOwner): SheetNote {
  const note = { item, problem: "cut", text: "Runs off the sheet" } as const;
  const table = pages.flatMap(({ tables }) => tables).find(({ id }) => id === item.id);
  // One that fits on the sheet is only in a wrong place.
  const isLong = item.frame.h > Math.max(...printedAreas(scene).map(({ h }) => h));
  if (!table || !isLong) return { ...note, remedy: "Move it onto the sheet", selects: false };
  // Only the last part of a table hands rows on to a new one.
  const { number, total } = resolvedSheetTable(pages, table);
  const control = number < total ? "“Rows”" : "“Split Table”";
  const text = `${note.text}: see ${control}`;
  return { ...note, text, remedy: `${control} shortens the table`, selects: true };
}

/** Inches: less than anybody sees on paper */
const UNSEEN = 0.01;
/** Farther than anything stands beside the paper */
const FAR = 1000;

function beyondPaper({ width, height }: { width: number; height: number }): Box[] {
  const [right, top] = [width + UNSEEN, height + UNSEEN];
  return [
    { x: -FAR, y: -FAR, w: FAR - UNSEEN, h: 2 * FAR },
    { x: right, y: -FAR, w: FAR, h: 2 * FAR },
    { x: -FAR, y: -FAR, w: 2 * FAR, h: FAR - UNSEEN },
    { x: -FAR, y: top, w: 2 * FAR, h: FAR },
  ];
}

function hasInkIn(part: SheetPart, area: Box): boolean {
  const common = commonBox(part.box, area);
  return common !== null && part.inkIn(common).length > 0;
}

// ── What covers what ─────────────────────────────────────────────────────────

/** Frames side by side may share their border line. */
const SHARED_EDGE = 0.05;

/**
 * Whether lines or texts of the one are hidden by the other, or crossed by its own. Empty margins
 * may overlap.
 */
function spoils(upper: SheetPart, lower: SheetPart): boolean {
  const area = commonBox(upper.isBorder ? upper.box : shrunkBox(upper.box), lower.box);
  if (!area || wasPutInto(upper, lower)) return false;
  // Frames stand close together, and a table may hide the line round one.
  const isFrameLine = lower.isBorder && lower.item.kind === "viewport";
  if (upper.isOpaque) return !isFrameLine && lower.inkIn(area).length > 0;
  if (upper.isFree || lower.isFree || (upper.isBorder && lower.isBorder)) return false;
  const ink = upper.inkIn(area);
  const crossed = ink.length > 0 && commonBox(area, boxAround(ink));
  if (!crossed) return false;
  const inkBelow = lower.inkIn(crossed).map((box) => growBox(box, -UNSEEN));
  return inkBelow.some((box) => ink.some((other) => boxesOverlap(box, other)));
}

function shrunkBox({ x, y, w, h }: Box): Box {
  const [dx, dy] = [w, h].map((side) => Math.min(SHARED_EDGE, side / 2)) as [number, number];
  return { x: x + dx, y: y + dy, w: w - 2 * dx, h: h - 2 * dy };
}

/**
 * What lies all within a drawing's frame was put there, unless the drawing hides it; so was a note
 * on whatever it is about.
 */
function wasPutInto(upper: SheetPart, lower: SheetPart): boolean {
  const [above, below] = [upper.item, lower.item];
  const isUpperWithin = isInsideBox(above.frame, below.frame);
  const isLowerWithin = isInsideBox(below.frame, above.frame);
  if (isUpperWithin && isLowerWithin) return false;
  return (
    (isUpperWithin && (below.kind === "viewport" || above.kind === "note")) ||
    (isLowerWithin && above.kind === "viewport" && !upper.isOpaque)
  );
}

// ── What is to move ──────────────────────────────────────────────────────────

/** What is moved most easily comes last; frames with a size of their own were set by hand. */
const orderOfMoving = [
  "titleBlock",
  "border",
  "fixed",
  "viewport",
  "table",
  "tag",
  "note",
] as const;

/** Of two alike, the upper one moves. */
function inOrderOfMoving(
  page: SheetPage,
  lower: PartOwner,
  upper: PartOwner,
): [moves: PartOwner, stays: PartOwner] {
  const rank = ({ kind, id }: PartOwner) => {
    const viewport = page.viewports.find((item) => item.id === id);
    return orderOfMoving.indexOf(viewport && !growsWithDrawing(viewport) ? "fixed" : kind);
  };
  return rank(lower) > rank(upper) ? [lower, upper] : [upper, lower];
}

function growsWithDrawing({ frameWidth, frameHeight, cropInsets }: SheetViewport): boolean {
  return !(isFrameSide(frameWidth) && isFrameSide(frameHeight)) && !hasCropInsets(cropInsets);
}

function otherThing(moves: PartOwner, stays: PartOwner): string {
  if (stays.kind === "titleBlock") return "the title block";
  if (stays.kind === "border") return "the sheet's border";
  const name = { viewport: "drawing", table: "table", tag: "title", note: "note" }[stays.kind];
  return `${moves.kind === stays.kind ? "another" : "a"} ${name}`;
}
