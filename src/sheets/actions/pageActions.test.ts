import { beforeEach, expect, test } from "vitest";
import type { SheetPage } from "../../foundations/model/scene";
import { commitScene } from "../../store/commit";
import { editorStore } from "../../store/editorStore";

const store = editorStore.getState;
const pages = () => store().scene.sheet?.pages ?? [];

beforeEach(() => {
  store().newProject("Hall");
});

test("a duplicate has items of its own, and its tables stand alone", () => {
  editFirstPage((page) => {
    page.viewports.push({ id: "viewport", view: "plan", x: 1, y: 1, scale: 48 });
    const instance = { seriesId: "series", number: 2 };
    page.tables.push({ id: "table", type: "cableSchedule", x: 1, y: 1, instance });
  });
  store().duplicateSheetPage();

  const [source, copy] = pages();
  expect(copy).toMatchObject({ sheetNumber: "AV101", viewports: [{ scale: 48 }] });
  expect(copy?.viewports[0]?.id).not.toBe(source?.viewports[0]?.id);
  expect(copy?.tables[0]?.instance).toBeUndefined();
  expect(source?.tables[0]?.instance).toBeDefined();
  expect(store().scene.sheet?.activePageId).toBe(copy?.id);
});

test("edits after a new version leave the older one as it was", () => {
  const id = pages()[0]?.id ?? "";
  const first = pages()[0]?.currentVersionId ?? "";
  store().updateSheetPage(id, { title: "Plans" });
  store().addSheetPageVersion(id);
  store().updateSheetPage(id, { title: "Revised plans" });
  store().setSheetPageVersion(id, first);
  expect(pages()[0]?.title).toBe("Plans");
});

test("what is refused leaves no step to undo", () => {
  const id = pages()[0]?.id ?? "";
  store().removeSheetPage(id);
  store().removeSheetPageVersion(id, pages()[0]?.currentVersionId ?? "");
  store().renameSchematicDocument("schem-1", "  ");
  store().removeWallElevation(store().scene.activeWallElevationId ?? "");
  expect(pages()).toHaveLength(1);
  expect(store().past).toEqual([]);
});

function editFirstPage(edit: (page: SheetPage) => void): void {
  commitScene(editorStore.setState, store, (scene) => {
    const page = scene.sheet?.pages[0];
    if (page) edit(page);
  });
}
