import { DrawingVersions } from "../../foundations/model/editing/versions";
import type {
  Id,
  Point,
  Scene,
  SheetBook,
  SheetPage,
  SheetTable,
  SheetTag,
  SheetViewport,
} from "../../foundations/model/scene";

/** Stands in the middle of a page with nothing on it. */
export const emptySheetHint = "Add drawings from the left palette";

export function createSheetPage(
  sheetNumber: string,
  viewports: SheetViewport[] = [],
  title?: string,
): SheetPage {
  const page: SheetPage = {
    id: `sheet-${Date.now().toString(36)}-${Math.random().toString(36).slice(2, 7)}`,
    sheetNumber,
    viewports,
    revisions: [],
    annotations: [],
    tags: [],
    tables: [],
    versions: [],
    currentVersionId: "",
  };
  if (title !== undefined) page.title = title;
  sheetVersions.ensure(page);
  return page;
}

/** The first free number from AV100 on. */
export function nextSheetNumber(pages: readonly Pick<SheetPage, "sheetNumber">[]): string {
  const taken = new Set(pages.map((page) => page.sheetNumber?.trim().toUpperCase()));
  for (let number = 100; number < 1000; number++) {
    if (!taken.has(`AV${number}`)) return `AV${number}`;
  }
  return `AV${pages.length + 100}`;
}

/** "AV100 · Lobby", or the number alone. */
export function sheetPageCaption(page: Pick<SheetPage, "sheetNumber" | "title">): string {
  const title = page.title?.trim();
  return title ? `${page.sheetNumber} · ${title}` : page.sheetNumber;
}

/** Another sheet with the same number: markers on plans name a sheet by its number alone. */
export function sheetWithSameNumber(
  pages: readonly SheetPage[],
  { id, sheetNumber }: SheetPage,
): SheetPage | undefined {
  const number = sheetNumber.trim();
  return pages.find((page) => number && page.id !== id && page.sheetNumber.trim() === number);
}

export function sheetPageHasContent(page: SheetPage): boolean {
  return (
    [...sheetItems(page), ...page.revisions].length > 0 ||
    Object.values(page.customValues ?? {}).some((value) => value.trim() !== "")
  );
}

/** The pages that a print takes: the one on screen, or all. */
export function printPageIds(
  pages: readonly Pick<SheetPage, "id">[],
  activePageId: Id | null,
  mode: "current" | "all",
): Id[] {
  if (mode === "all") return pages.map(({ id }) => id);
  const page = pages.find(({ id }) => id === activePageId) ?? pages[0];
  return page ? [page.id] : [];
}

// ── Finding pages and what stands on them ────────────────────────────────────

type ListOfPage = {
  [Key in keyof SheetPage]: SheetPage[Key] extends (Point & { id: Id })[] ? Key : never;
};
/** The lists of a page that hold what stands on it: a new one must be named below. */
export type SheetItemList = NonNullable<ListOfPage[keyof SheetPage]>;
export type ItemOf<List extends SheetItemList> = SheetPage[List][number];

const itemLists: Record<SheetItemList, true> = {
  annotations: true,
  viewports: true,
  tags: true,
  tables: true,
};
export const sheetItemLists = Object.keys(itemLists) as SheetItemList[];

export function sheetItems(page: SheetPage): ItemOf<SheetItemList>[] {
  return sheetItemLists.flatMap((list): ItemOf<SheetItemList>[] => page[list]);
}

/** The active page, else the first. */
export function activeSheetPage(book: SheetBook): SheetPage | undefined {
  return book.pages.find((page) => page.id === book.activePageId) ?? book.pages[0];
}

export function sheetPageOrActive(
  book: SheetBook | undefined,
  pageId: Id | null | undefined,
): SheetPage | undefined {
  return book?.pages.find(({ id }) => id === pageId) ?? (book && activeSheetPage(book));
}

export function findSheetViewport(
  book: SheetBook,
  id: Id | null,
): { page: SheetPage; viewport: SheetViewport } | null {
  const found = findItem(book, (page) => page.viewports, id);
  return found && { page: found.page, viewport: found.item };
}

/**
 * The viewport whose items are being shown and hidden one by one. The edit is over when its viewport
 * is on no page any more, whatever took it away.
 */
export function viewportBeingEdited({
  scene,
  editingViewportId,
}: {
  scene: Pick<Scene, "sheet">;
  editingViewportId: Id | null;
}): Id | null {
  const found = scene.sheet && findSheetViewport(scene.sheet, editingViewportId);
  return found ? editingViewportId : null;
}

export function findSheetTag(
  book: SheetBook,
  id: Id | null,
): { page: SheetPage; tag: SheetTag } | null {
  const found = findItem(book, (page) => page.tags, id);
  return found && { page: found.page, tag: found.item };
}

export function findSheetTable(
  book: SheetBook,
  id: Id | null,
): { page: SheetPage; table: SheetTable } | null {
  const found = findItem(book, (page) => page.tables, id);
  return found && { page: found.page, table: found.item };
}

function findItem<Item extends { id: Id }>(
  book: SheetBook,
  listOf: (page: SheetPage) => Item[] | undefined,
  id: Id | null,
): { page: SheetPage; item: Item } | null {
  for (const page of book.pages) {
    const item = listOf(page)?.find((entry) => entry.id === id);
    if (item) return { page, item };
  }
  return null;
}

// ── Versions of one page ─────────────────────────────────────────────────────

/**
 * Number and title are part of a version, so that another version can bring others. To be stored
 * after a list of the page was replaced by a new one.
 */
export const sheetVersions = new DrawingVersions<SheetPage>({
  idPrefix: "sheetver",
  firstVersionId: () => "sheetver-1",
  content: {
    sheetNumber: "value",
    title: "value",
    viewports: "list",
    revisions: "list",
    annotations: "list",
    tags: "list",
    tables: "list",
    drawOrder: "value",
  },
});
