import { makeId, newGroupId } from "../../foundations/model/editing/ids";
import {
  renewGroupIds,
  reorderItems,
  type StackMove,
} from "../../foundations/model/editing/itemGroups";
import {
  type Copies,
  copyRecords,
  putBackOriginals,
} from "../../foundations/model/editing/recordCopies";
import { patchRecord } from "../../foundations/model/editing/recordPatches";
import { normalizeTagChars } from "../../foundations/model/markup/annotation";
import type {
  Id,
  Point,
  Scene,
  SheetAnnotation,
  SheetBook,
  SheetPage,
  SheetViewport,
  ViewportDisplayOverride,
} from "../../foundations/model/scene";
import { type ItemOf, type SheetItemList, sheetItemLists, sheetItems } from "./sheetPages";
import { editSheetTableSeries } from "./tables/tableSeries";

/**
 * The scene after one step of a drag on a sheet; null when the step changes nothing. All that it
 * leaves alone is the same record as before, so that a drag draws only what it moves.
 */
export function sceneWithSheetEdit(scene: Scene, edit: (book: SheetBook) => boolean): Scene | null {
  if (!scene.sheet) return null;
  const copies: Copies = new Map();
  const sheet = copyRecords(scene.sheet, copies);
  if (!edit(sheet)) return null;
  putBackOriginals(sheet, scene.sheet, copies);
  return { ...scene, sheet };
}

// ── Drawing order ────────────────────────────────────────────────────────────

/** Viewports and markup from back to front. What the page's own order lacks lies on top of it. */
export function sheetDrawOrder({ viewports, annotations, drawOrder = [] }: SheetPage): Id[] {
  const ids = new Set([...viewports, ...annotations].map(({ id }) => id));
  return [...new Set([...drawOrder.filter((id) => ids.has(id)), ...ids])];
}

/** Markup in front of all viewports also lies above the title block and the tags. */
export function splitSheetDrawOrder(page: SheetPage): { underChrome: Id[]; overChrome: Id[] } {
  const order = sheetDrawOrder(page);
  const viewports = new Set(page.viewports.map(({ id }) => id));
  const firstOver = order.findLastIndex((id) => viewports.has(id)) + 1;
  return { underChrome: order.slice(0, firstOver), overChrome: order.slice(firstOver) };
}

/** False when nothing moved. */
export function reorderOnSheetPage(page: SheetPage, ids: readonly Id[], move: StackMove): boolean {
  const order = sheetDrawOrder(page);
  if (!reorderItems(order, ids, move)) return false;
  page.drawOrder = order;
  return true;
}

// ── All items of a page ──────────────────────────────────────────────────────

/** Puts items into new places, on whatever page they stand. */
export function setSheetItemPositions(book: SheetBook, positions: ReadonlyMap<Id, Point>): boolean {
  let moved = false;
  for (const item of book.pages.flatMap(sheetItems)) {
    const position = positions.get(item.id);
    if (!position || (position.x === item.x && position.y === item.y)) continue;
    item.x = position.x;
    item.y = position.y;
    moved = true;
  }
  return moved;
}

/** One value for each item of the page, or for those asked for: every kind says how it is made. */
export function mapSheetItems<Value>(
  page: SheetPage,
  makers: { [List in SheetItemList]: (item: ItemOf<List>) => Value },
  ids?: ReadonlySet<Id>,
): Value[] {
  const valuesOf = <List extends SheetItemList>(list: List) =>
    (page[list] as ItemOf<List>[]).filter(({ id }) => ids?.has(id) ?? true).map(makers[list]);
  return sheetItemLists.flatMap((list) => valuesOf(list));
}

/** Takes items off all pages. False when there were none. */
export function removeSheetItems(book: SheetBook, ids: readonly Id[]): boolean {
  const removed = new Set(ids);
  const stays = ({ id }: { id: Id }) => !removed.has(id);
  const pages = book.pages.filter((page) => !sheetItems(page).every(stays));
  for (const page of pages) {
    const lists: Record<SheetItemList, { id: Id }[]> = page;
    for (const list of sheetItemLists) lists[list] = lists[list].filter(stays);
  }
  return pages.length > 0;
}

// ── Patching items ───────────────────────────────────────────────────────────

type Patch<Item> = Partial<Item> | ((item: Item) => Partial<Item>);

interface ItemPatches<Item> {
  ids: readonly Id[];
  patch: Patch<Item>;
}

/** One edit of items of all kinds, on whatever pages they stand. */
export type SheetItemsEdit = { [List in SheetItemList]?: ItemPatches<ItemOf<List>> };

/** False when all items were like that already. */
export function editSheetItems(book: SheetBook, edit: SheetItemsEdit): boolean {
  const { pages } = book;
  const patchers: { [List in SheetItemList]: ItemPatcher<ItemOf<List>> } = {
    annotations: patchAnnotation,
    viewports: patchRecord,
    tags: patchRecord,
    tables: (table, patch) => editSheetTableSeries(pages, table.id, patch),
  };
  const patchList = <List extends SheetItemList>(list: List) =>
    patchItems(
      pages.flatMap((page) => page[list] as ItemOf<List>[]),
      edit[list] as ItemPatches<ItemOf<List>> | undefined,
      patchers[list],
    );
  return sheetItemLists.map((list) => patchList(list)).includes(true);
}

type ItemPatcher<Item> = (item: Item, patch: Partial<Item>) => boolean;

function patchItems<Item extends { id: Id }>(
  items: readonly Item[],
  patches: ItemPatches<Item> | undefined,
  apply: ItemPatcher<Item>,
): boolean {
  if (!patches) return false;
  const { ids, patch } = patches;
  const changed = items
    .filter(({ id }) => ids.includes(id))
    .filter((item) => apply(item, typeof patch === "function" ? patch(item) : patch));
  return changed.length > 0;
}

function patchAnnotation(item: SheetAnnotation, patch: Partial<SheetAnnotation>): boolean {
  const { tagChars } = patch;
  return patchRecord(item, {
    ...patch,
    ...(tagChars !== undefined && { tagChars: normalizeTagChars(tagChars) }),
  });
}

/**
 * What a viewport shows of one item in it. A field without a value follows the drawing again, and
 * without any patch all of them do.
 */
export function setDisplayOverride(
  viewport: SheetViewport,
  itemId: Id,
  patch?: ViewportDisplayOverride,
): boolean {
  const { [itemId]: before = {}, ...others } = viewport.displayOverrides ?? {};
  const override = patch ? { ...before } : {};
  const isPatched = patch ? patchRecord(override, patch) : Object.keys(before).length > 0;
  if (!isPatched) return false;
  // Built from entries, so that an id such as "__proto__" stays a plain key.
  const entries = Object.entries(others);
  if (Object.keys(override).length > 0) entries.push([itemId, override]);
  if (entries.length > 0) viewport.displayOverrides = Object.fromEntries(entries);
  else delete viewport.displayOverrides;
  return true;
}

// ── Copying markup ───────────────────────────────────────────────────────────

/** Viewports, tags and tables are not copied. */
export function copySheetAnnotations(page: SheetPage, ids: readonly Id[]): SheetAnnotation[] {
  return copyRecords(page.annotations.filter(({ id }) => ids.includes(id)));
}

/** Copies with new ids, moved to their place. A callout's leader counts from its box, so it follows. */
export function remapSheetClip(
  annotations: readonly SheetAnnotation[],
  offset: Point,
): SheetAnnotation[] {
  const newIds = new Map(annotations.map(({ id }) => [id, makeId("sheet-ann")]));
  const copies = copyRecords(annotations).map((annotation) => {
    const { id, x, y, tagKeyNotes } = annotation;
    const notes = Object.entries(tagKeyNotes ?? {});
    return {
      ...annotation,
      id: newIds.get(id) ?? id,
      x: x + offset.x,
      y: y + offset.y,
      ...(tagKeyNotes && {
        tagKeyNotes: Object.fromEntries(
          notes.map(([tagId, note]) => [newIds.get(tagId) ?? tagId, note]),
        ),
      }),
    };
  });
  renewGroupIds(copies, newGroupId);
  return copies;
}
