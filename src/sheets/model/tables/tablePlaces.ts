import { boxesTouch, isInsideBox } from "../../../foundations/model/geometry/boxes";
import { nextFreeSlot, slotGap } from "../../../foundations/model/paper/freeSlots";
import type { Id, Point, Scene, SheetPage } from "../../../foundations/model/scene";
import { sheetAlignBoxes } from "../alignPage";
import { ensureSheetBook } from "../sheetBook";
import { findSheetTable } from "../sheetPages";
import { areasForDrawings, boxOfArea } from "../viewports/paperRooms";
import { sheetTableRowCount, tableSourceOf } from "./tableContent";
import { sheetTableSize } from "./tableLayout";
import { lastOfSeries, splitSheetTable } from "./tableSeries";

/** Where the parts of a split table stand. All places are inches of paper, y up. */

interface TableSplit {
  tableId: Id;
  /** Where the new part goes; the page of the table when there is no such page. */
  pageId?: Id;
  newId: Id;
}

/**
 * Continues a table in a free place, while the top of the part before it stays. Gives the page of
 * the new part; nothing without the table.
 */
export function splitTableOnSheets(scene: Scene, split: TableSplit): SheetPage | null {
  const book = ensureSheetBook(scene);
  const table = findSheetTable(book, split.tableId)?.table;
  if (!table) return null;
  const last = lastOfSeries(book.pages, table);
  const heightOfLast = () => sheetTableSize(last, tableSourceOf(scene)).height;
  const top = last.y + heightOfLast();

  const rowCount = sheetTableRowCount(table, tableSourceOf(scene));
  const done = splitSheetTable(book.pages, { ...split, rowCount });
  if (!done) return null;
  last.y = top - heightOfLast();
  Object.assign(
    done.added,
    placeOfPart(scene, done.target, { id: split.newId, after: last.id, top, x: table.x }),
  );
  return done.target;
}

/** Kept free between tables one above the other, in inches of paper */
const ROOM_BELOW = 0.5;

interface NewPart {
  id: Id;
  /** The part before it, which may stand on another page */
  after: Id;
  x: number;
  top: number;
}

/**
 * Level with the part before it: at its side, or on another page in its place. Where that is taken,
 * the highest free place.
 */
function placeOfPart(scene: Scene, page: SheetPage, { id, after, top, ...part }: NewPart): Point {
  const boxes = sheetAlignBoxes(scene, page);
  const { w = 0, h = 0 } = boxes.find((box) => box.id === id) ?? {};
  const taken = boxes.filter((box) => box.id !== id);
  const areas = areasForDrawings(scene);

  const before = taken.find((box) => box.id === after);
  const level = { x: before ? before.x + before.w + slotGap : part.x, y: top - h, w, h };
  const isFree =
    areas.some((area) => isInsideBox(level, boxOfArea(area))) &&
    !taken.some((box) => boxesTouch(level, box));
  const { x, y } = isFree
    ? level
    : highestFreePlace({ areas, size: { width: w, height: h }, taken });
  return { x, y };
}

/** The search goes up from below: here everything is turned over. */
function highestFreePlace(search: Omit<Parameters<typeof nextFreeSlot>[0], "roomBelow">): Point {
  const { areas, size, taken } = search;
  const { x, y } = nextFreeSlot({
    size,
    areas: areas.map(([left, bottom, right, top]) => [left, -top, right, -bottom]),
    taken: taken.map((box) => ({ ...box, y: -box.y - box.h })),
    roomBelow: ROOM_BELOW,
  });
  return { x, y: -y - size.height };
}
