import { makeId } from "../../foundations/model/editing/ids";
import { patchRecord } from "../../foundations/model/editing/recordPatches";
import type {
  Id,
  Point,
  Scene,
  SheetBook,
  SheetTable,
  SheetTag,
} from "../../foundations/model/scene";
import { changeSceneLive, commitScene, type SetState } from "../../store/commit";
import type { EditorStore } from "../../store/editorStore";
import {
  editSheetItems,
  removeSheetItems,
  type SheetItemsEdit,
  sceneWithSheetEdit,
  setSheetItemPositions,
} from "../model/itemEdits";
import type { ItemPosition } from "../model/paperCanvas";
import { ensureSheetBook } from "../model/sheetBook";
import { activeSheetPage, findSheetTable, findSheetTag } from "../model/sheetPages";
import { tableSourceOf } from "../model/tables/tableContent";
import { sheetTableSize } from "../model/tables/tableLayout";
import { splitTableOnSheets } from "../model/tables/tablePlaces";
import { defaultSheetTableScale, editSheetTableSeries } from "../model/tables/tableSeries";
import { defaultSheetTagTitle, nextFreeTagNumber } from "../model/viewports/viewportTags";

type SheetTagPatch = Partial<Omit<SheetTag, "id">>;
type SheetTablePatch = Partial<Omit<SheetTable, "id">>;

/**
 * Tags and tables, and what concerns all kinds of items on sheets. Live changes are steps of a drag,
 * which as a whole is one undo step. Positions are inches of paper, y up.
 */
export interface SheetItemActions {
  /** The position is the middle of the tag's circle. */
  addSheetTag(position: Point): Id;
  updateSheetTag(id: Id, patch: SheetTagPatch): void;
  updateSheetTagLive(id: Id, patch: SheetTagPatch): void;
  moveSheetTag(id: Id, x: number, y: number): void;
  removeSheetTag(id: Id): void;

  /** An index of all sheets, with its lower left corner there. */
  addSheetTable(position: Point): Id;
  /** What is no matter of place holds for all tables of a series. */
  updateSheetTable(id: Id, patch: SheetTablePatch): void;
  updateSheetTableLive(id: Id, patch: SheetTablePatch): void;
  /** Continues a table in another place, on this or another page; null without the table. */
  addSheetTableInstance(id: Id, pageId?: Id): Id | null;
  /** The others of its series stay. */
  removeSheetTable(id: Id): void;

  moveSheetItemsLive(moves: readonly ItemPosition[]): void;
  /** Properties of several items at once: one undo step. */
  editSheetItems(edit: SheetItemsEdit): void;
}

export function createSheetItemActions(set: SetState, get: () => EditorStore): SheetItemActions {
  function editBook(edit: (book: SheetBook) => boolean): void {
    commitScene(set, get, "front", (scene) => edit(ensureSheetBook(scene)));
  }

  function changeLive(edit: (book: SheetBook) => boolean): void {
    const next = sceneWithSheetEdit(get().scene, edit);
    if (next) changeSceneLive(set, get, next);
  }

  const patchTag = (id: Id, patch: SheetTagPatch) => (book: SheetBook) => {
    const tag = findSheetTag(book, id)?.tag;
    return tag !== undefined && patchRecord(tag, patch);
  };

  return {
    addSheetTag({ x, y }) {
      const id = makeId("sheettag");
      editBook((book) => {
        const page = activeSheetPage(book);
        if (!page) return false;
        const tag = nextFreeTagNumber([...page.viewports, ...page.tags]);
        page.tags.push({ id, x, y, tag, title: defaultSheetTagTitle, scale: 48, lineLength: 2 });
        return true;
      });
      get().selectSheetTag(id);
      return id;
    },

    updateSheetTag: (id, patch) => editBook(patchTag(id, patch)),
    updateSheetTagLive: (id, patch) => changeLive(patchTag(id, patch)),
    moveSheetTag: (id, x, y) => changeLive(patchTag(id, { x, y })),

    removeSheetTag(id) {
      editBook((book) => findSheetTag(book, id) !== null && removeSheetItems(book, [id]));
      if (get().selectedSheetTagId === id) set({ selectedSheetTagId: null });
    },

    addSheetTable({ x, y }) {
      const id = makeId("sheettable");
      editBook((book) => {
        const page = activeSheetPage(book);
        page?.tables.push({ id, type: "sheetIndex", x, y, scale: defaultSheetTableScale });
        return page !== undefined;
      });
      get().selectSheetTable(id);
      return id;
    },

    updateSheetTable(id, patch) {
      commitScene(set, get, "front", (scene) => {
        const { pages } = ensureSheetBook(scene);
        const found = scene.sheet && findSheetTable(scene.sheet, id);
        if (!found) return false;
        const { table } = found;
        const heightOf = () => sheetTableSize(table, tableSourceOf(scene)).height;
        const before = heightOf();
        const becomesOther =
          patch.type !== undefined && patch.type !== (table.type ?? "sheetIndex");
        // A title of the old kind of table says nothing about the new one.
        const title = becomesOther && !("title" in patch) && { title: "" };
        if (!editSheetTableSeries(pages, id, { ...patch, ...title })) return false;
        // The top edge stays: a list that grew upwards would leave the paper.
        if (patch.y === undefined) table.y += before - heightOf();
        return true;
      });
    },

    updateSheetTableLive(id, patch) {
      changeLive(({ pages }) => editSheetTableSeries(pages, id, patch));
    },

    addSheetTableInstance(tableId, pageId) {
      const newId = makeId("sheettable");
      const split = (scene: Scene) =>
        splitTableOnSheets(scene, { tableId, pageId, newId }) ?? false;
      const page = commitScene(set, get, "front", split);
      if (!page) return null;
      if (page.id !== get().scene.sheet?.activePageId) get().setActiveSheetPage(page.id);
      get().selectSheetTable(newId);
      return newId;
    },

    removeSheetTable(id) {
      editBook((book) => findSheetTable(book, id) !== null && removeSheetItems(book, [id]));
      if (get().selectedSheetTableId === id) set({ selectedSheetTableId: null });
    },

    moveSheetItemsLive(moves) {
      const positions = new Map(moves.map(({ id, x, y }) => [id, { x, y }]));
      changeLive((book) => setSheetItemPositions(book, positions));
    },

    editSheetItems(edit) {
      editBook((book) => editSheetItems(book, edit));
    },
  };
}
