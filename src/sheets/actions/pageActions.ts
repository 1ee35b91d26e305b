/*
 * Edits the pages of the sheet book, with their versions and revisions, and the paper and title
 * block that they share. The actions change a scene inside `commitScene`, mostly by way of
 * `addPage`, `editPage` or `editBook`; an edit that returns false is refused and leaves no undo
 * step, while one that returns nothing counts as done. Showing another page stays out of the
 * history. Changes of paper and title block are also scheduled for saving as the standard of new
 * projects, after the commit.
 */
import { makeId, makeViewportId } from "../../foundations/model/editing/ids";
import { copyRecords } from "../../foundations/model/editing/recordCopies";
import { relabelVersion } from "../../foundations/model/editing/versions";
import type {
  Id,
  Orientation,
  PaperSizeId,
  Scene,
  SheetBook,
  SheetPage,
  SheetRevision,
  SheetTitleBlock,
} from "../../foundations/model/scene";
import { keepShownRefIds } from "../../schematic/model/devices/deviceLabels";
import {
  commitOpenVersion,
  commitScene,
  type GetState,
  type SetState,
  sceneBeforeTyping,
  updateSceneWithoutHistory,
} from "../../store/commit";
import { noSheetItem } from "../../store/editorState";
import { type EditScope, sceneInWork } from "../../store/model/editScope";
import { isPageOfView, normalizePanePages, showPage } from "../../store/model/panePages";
import { scheduleStandardSheetSave } from "../../store/services/delayedSaves";
import { dateOfToday, titleBlockHeightForPaper } from "../../titleblocks/model/titleBlockDefaults";
import { ensureSheetBook } from "../model/sheetBook";
import { renameSheetOnPlans } from "../model/sheetNumbersOnPlans";
import {
  activeSheetPage,
  createSheetPage,
  nextSheetNumber,
  sheetVersions,
} from "../model/sheetPages";

/** Fields of a page that panels edit directly. */
type SheetPagePatch = Partial<Pick<SheetPage, "sheetNumber" | "title" | "customValues">>;

export interface SheetPageActions {
  setActiveSheetPage(id: Id): void;
  addSheetPage(options?: { title?: string }): void;
  /** Copies the active page, all but its markup. */
  duplicateSheetPage(): void;
  /** The last page stays. */
  removeSheetPage(id: Id): void;
  /**
   * The patch is shallow: `customValues` replaces the whole record, so pass the values that should
   * stay.
   */
  updateSheetPage(id: Id, patch: SheetPagePatch): void;
  /** Null when there is no such page. */
  addSheetPageVersion(pageId: Id): Id | null;
  setSheetPageVersion(pageId: Id, versionId: Id): void;
  renameSheetPageVersion(pageId: Id, versionId: Id, label: string): void;
  removeSheetPageVersion(pageId: Id, versionId: Id): void;
  /** What isn't given: the next letter, today, and no description. */
  addSheetRevision(pageId: Id, revision?: Partial<Omit<SheetRevision, "id">>): void;
  updateSheetRevision(pageId: Id, revisionId: Id, patch: Partial<Omit<SheetRevision, "id">>): void;
  removeSheetRevision(pageId: Id, revisionId: Id): void;
  /** The strip of the title block becomes as high as this paper asks for. */
  setSheetPageSize(pageSize: PaperSizeId): void;
  setSheetOrientation(orientation: Orientation): void;
  /** Of all lengths that the project shows. */
  setMeasureUnits(units: NonNullable<SheetTitleBlock["units"]>): void;
  /**
   * Keys given as undefined are written too, so `{ template: undefined }` takes the template off.
   */
  updateSheetTitleBlock(patch: Partial<SheetTitleBlock>): void;
}

export function createSheetPageActions(set: SetState, get: GetState): SheetPageActions {
  /** Adds the page that `make` returns after the others and shows it. */
  function addPage(make: (book: SheetBook) => SheetPage | undefined): void {
    commitScene(set, get, "project", (scene) => {
      normalizePanePages(scene);
      const book = ensureSheetBook(scene);
      // `make` sees the book without the new page, so the next number is worked out from the
      // others alone.
      const page = make(book);
      if (!page) return false;
      book.pages.push(page);
      showPage(scene, "sheet", page.id);
    });
    // What was selected or being edited belongs to the page shown before.
    set({ ...noSheetItem, editingViewportId: null });
  }

  // Gives back what `edit` returns, or false when there is no such page. A caller that needs a
  // result, such as a new id, gets it this way.
  function editPage<Made>(
    id: Id,
    edit: (page: SheetPage, scene: Scene) => Made,
    scope: EditScope = "front",
  ): Made | false {
    return commitScene(set, get, scope, (scene) => {
      const page = ensureSheetBook(scene).pages.find((entry) => entry.id === id);
      return page !== undefined && edit(page, scene);
    });
  }

  function editBook(edit: (book: SheetBook) => void): void {
    commitScene(set, get, "front", (scene) => edit(ensureSheetBook(scene)));
  }

  /** The paper that the user chose last is that of new projects. */
  function editPaper(edit: (book: SheetBook) => void): void {
    editBook(edit);
    const { sheet } = get().scene;
    if (!sheet) return;
    // The height is worked out from the paper, so nothing else in this project's title block gets
    // into the standard.
    const height = titleBlockHeightForPaper(sheet.pageSize);
    scheduleStandardSheetSave({ layout: sheet, titleBlock: { height } });
  }

  return {
    setActiveSheetPage(id) {
      // An id that is no sheet page is ignored.
      if (!isPageOfView(get().scene, "sheet", id)) return;
      updateSceneWithoutHistory(set, get, (scene) => showPage(scene, "sheet", id), noSheetItem);
    },

    addSheetPage({ title } = {}) {
      // A title that is empty after trimming counts as none given.
      addPage(({ pages }) =>
        createSheetPage(nextSheetNumber(pages), [], title?.trim() || undefined),
      );
    },

    duplicateSheetPage() {
      // The open version is noted before the commit, and the copy is made from the source as it
      // stands in that version.
      const { sheet } = get("shown").scene;
      const openId = sheet && activeSheetPage(sheet)?.currentVersionId;
      addPage((book) => {
        const source = activeSheetPage(book);
        return source && copyOfPage(sheetVersions.at(source, openId), nextSheetNumber(book.pages));
      });
    },

    removeSheetPage(id) {
      commitScene(set, get, "project", (scene) => {
        const book = ensureSheetBook(scene);
        const others = book.pages.filter((page) => page.id !== id);
        const [first] = others;
        // Refuses in two cases: no page would be left, or the id matched none and nothing was
        // filtered out.
        if (!first || others.length === book.pages.length) return false;
        book.pages = others;
        if (book.activePageId === id) book.activePageId = first.id;
      });
    },

    updateSheetPage(id, patch) {
      // Has to be read before the edit, while the old number is still there. It is the scene from
      // before the typing began: going from AV100 over "AV1" to "AV101", the markers are matched
      // with AV100 and not with the half-typed text.
      const before = sceneInWork(sceneBeforeTyping(get("shown")));
      editPage(id, (page, scene) => {
        Object.assign(page, patch);
        // Only undefined means that the number isn't in the patch. An empty number is a change
        // like any other, and the markers follow it.
        if (patch.sheetNumber === undefined) return;
        renameSheetOnPlans(scene, before, page);
      });
    },

    addSheetPageVersion(pageId) {
      const open = get("shown").scene.sheet?.pages.find(({ id }) => id === pageId);
      const add = (page: SheetPage, scene: Scene) => {
        keepShownRefIds(scene);
        return sheetVersions.append(page, open?.currentVersionId).id;
      };
      // `editPage` gives false for an unknown page, which becomes the null that callers expect.
      return editPage(pageId, add, "project") || null;
    },

    setSheetPageVersion(pageId, versionId) {
      commitOpenVersion(set, get, sheetVersions, { id: pageId, versionId });
    },

    renameSheetPageVersion(pageId, versionId, label) {
      editPage(pageId, (page) => relabelVersion(page, versionId, label), "project");
    },

    removeSheetPageVersion(pageId, versionId) {
      editPage(pageId, (page) => sheetVersions.drop(page, versionId), "project");
    },

    addSheetRevision(pageId, revision = {}) {
      editPage(pageId, ({ revisions }) => {
        // The letter is worked out before the row goes in, so it follows the last existing row.
        // Fields that the caller gives come last and win.
        revisions.push({
          id: makeId("rev"),
          rev: nextRevisionLetter(revisions),
          date: dateOfToday(),
          description: "",
          ...revision,
        });
      });
    },

    updateSheetRevision(pageId, revisionId, patch) {
      editPage(pageId, ({ revisions }) => {
        const revision = revisions.find(({ id }) => id === revisionId);
        // Without this refusal, an unknown id would leave an undo step that changes nothing.
        if (!revision) return false;
        Object.assign(revision, patch);
      });
    },

    removeSheetRevision(pageId, revisionId) {
      editPage(pageId, ({ revisions }) => {
        const index = revisions.findIndex(({ id }) => id === revisionId);
        if (index < 0) return false;
        // The other rows keep their letters, as they may already stand on issued sheets.
        revisions.splice(index, 1);
      });
    },

    setSheetPageSize(pageSize) {
      editPaper((book) => {
        book.pageSize = pageSize;
        // Size and height change in one edit, so a single undo takes back both.
        book.titleBlock.height = titleBlockHeightForPaper(pageSize);
      });
    },

    setSheetOrientation(orientation) {
      editPaper((book) => {
        book.orientation = orientation;
      });
    },

    setMeasureUnits(units) {
      editBook(({ titleBlock }) => {
        titleBlock.units = units;
      });
    },

    updateSheetTitleBlock(patch) {
      editBook(({ titleBlock }) => {
        Object.assign(titleBlock, patch);
      });
      // In a title block of the user's own, this line says what the label beside it asks for.
      const { companyName: _, ...others } = patch;
      // Read after the edit, so a patch that brings a template along with a company name already
      // counts as the user's own, and its company name is left out of the standard.
      const isOwn = get().scene.sheet?.titleBlock.template !== undefined;
      scheduleStandardSheetSave({ titleBlock: isOwn ? others : patch });
    },
  };
}

/** A to Y, then Z for all that follow. It goes on from the last one: earlier rows may be gone. */
function nextRevisionLetter(revisions: readonly SheetRevision[]): string {
  const letters = "ABCDEFGHIJKLMNOPQRSTUVWXYZ";
  const last = revisions.at(-1)?.rev.trim().toUpperCase() ?? "";
  // After "C" comes index 3, which is D. After "Z" the index is 26, past the end, so Z is
  // repeated. When the last row isn't a single letter, the number of rows decides: three rows
  // ending in "0" give D, and no rows give A.
  return letters[/^[A-Z]$/.test(last) ? letters.indexOf(last) + 1 : revisions.length] ?? "Z";
}

/**
 * Viewports, tags and tables get new ids, since they are found by id across the book and two pages
 * must not share one. Revisions keep theirs, as the actions here look them up within a single
 * page.
 */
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
  return page;
}
