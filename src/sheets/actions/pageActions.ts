import { makeId, makeViewportId } from "../../foundations/model/editing/ids";
import { copyRecords } from "../../foundations/model/editing/recordCopies";
import type { Id, SheetBook, SheetPage } from "../../foundations/model/scene";
import {
  commitScene,
  type GetState,
  type SetState,
  updateSceneWithoutHistory,
} from "../../store/commit";
import { isPageOfView, normalizePanePages, showPage } from "../../store/model/panePages";
import { ensureSheetBook } from "../model/sheetBook";
import {
  activeSheetPage,
  appendSheetVersion,
  createSheetPage,
  dropSheetVersion,
  nextSheetNumber,
  relabelSheetVersion,
  saveSheetVersion,
  switchSheetVersion,
} from "../model/sheetPages";

/** Fields of a page that panels edit directly. */
export type SheetPagePatch = Partial<Pick<SheetPage, "sheetNumber" | "title" | "customValues">>;

export interface SheetPageActions {
  setActiveSheetPage(id: Id): void;
  addSheetPage(options?: { title?: string }): void;
  /** Copies the active page, all but its markup. */
  duplicateSheetPage(): void;
  /** The last page stays. */
  removeSheetPage(id: Id): void;
  updateSheetPage(id: Id, patch: SheetPagePatch): void;
  /** Null when there is no such page. */
  addSheetPageVersion(pageId: Id): Id | null;
  setSheetPageVersion(pageId: Id, versionId: Id): void;
  renameSheetPageVersion(pageId: Id, versionId: Id, label: string): void;
  removeSheetPageVersion(pageId: Id, versionId: Id): void;
}

const noSheetItem = {
  selectedViewportId: null,
  selectedSheetTagId: null,
  selectedSheetTableId: null,
};

// biome-ignore lint/suspicious/noConfusingVoidType: as `SceneEdit`
type PageEdit = (page: SheetPage) => void | boolean;

export function createSheetPageActions(set: SetState, get: GetState): SheetPageActions {
  /** Adds the page that `make` returns after the others and shows it. */
  function addPage(make: (book: SheetBook) => SheetPage | undefined): void {
    commitScene(set, get, (scene) => {
      normalizePanePages(scene);
      const book = ensureSheetBook(scene);
      const page = make(book);
      if (!page) return false;
      book.pages.push(page);
      showPage(scene, "sheet", page.id);
    });
    set({ ...noSheetItem, editingViewportId: null });
  }

  function editPage(id: Id, edit: PageEdit): void {
    commitScene(set, get, (scene) => {
      const page = ensureSheetBook(scene).pages.find((entry) => entry.id === id);
      return page !== undefined && edit(page) !== false;
    });
  }

  return {
    setActiveSheetPage(id) {
      if (!isPageOfView(get().scene, "sheet", id)) return;
      updateSceneWithoutHistory(set, get, (scene) => showPage(scene, "sheet", id), noSheetItem);
    },

    addSheetPage({ title } = {}) {
      addPage(({ pages }) =>
        createSheetPage(nextSheetNumber(pages), [], title?.trim() || undefined),
      );
    },

    duplicateSheetPage() {
      addPage((book) => {
        const source = activeSheetPage(book);
        return source && copyOfPage(source, nextSheetNumber(book.pages));
      });
    },

    removeSheetPage(id) {
      commitScene(set, get, (scene) => {
        const book = ensureSheetBook(scene);
        const others = book.pages.filter((page) => page.id !== id);
        const [first] = others;
        if (!first || others.length === book.pages.length) return false;
        book.pages = others;
        if (book.activePageId === id) book.activePageId = first.id;
      });
    },

    updateSheetPage(id, patch) {
      editPage(id, (page) => {
        Object.assign(page, patch);
        saveSheetVersion(page);
      });
    },

    addSheetPageVersion(pageId) {
      let versionId: Id | null = null;
      editPage(pageId, (page) => {
        versionId = appendSheetVersion(page).id;
      });
      return versionId;
    },

    setSheetPageVersion(pageId, versionId) {
      editPage(pageId, (page) => switchSheetVersion(page, versionId));
    },

    renameSheetPageVersion(pageId, versionId, label) {
      editPage(pageId, (page) => relabelSheetVersion(page, versionId, label));
    },

    removeSheetPageVersion(pageId, versionId) {
      editPage(pageId, (page) => dropSheetVersion(page, versionId));
    },
  };
}

function copyOfPage(source: SheetPage, sheetNumber: string): SheetPage {
  const { viewports, revisions, tags, tables, title } = copyRecords(source);
  for (const viewport of viewports) viewport.id = makeViewportId();
  for (const tag of tags) tag.id = makeId("sheettag");
  for (const table of tables) {
    table.id = makeId("sheettable");
    // The copy of a table that runs over several pages stands alone.
    delete table.instance;
  }
  const page = createSheetPage(sheetNumber, viewports, title);
  Object.assign(page, { revisions, tags, tables });
  saveSheetVersion(page);
  return page;
}
