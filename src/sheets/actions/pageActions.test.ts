// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from "vitest";
import type { Scene, SheetPage, TitleBlockTemplate } from "../../foundations/model/scene";
import { parseProjectFile, serializeProject } from "../../project/model/projectFile";
import { commitScene } from "../../store/commit";
import { editorStore } from "../../store/editorStore";
import { exampleTemplate } from "../../titleblocks/model/exampleTemplate";
import {
  cachedStandardSheetLayout,
  cachedStandardTitleBlockSettings,
} from "../services/standardSettings";

/**
 * Kept as a function, so that each call reads the state after the last action.
 */
const store = editorStore.getState;
const pages = () => store().scene.sheet?.pages ?? [];

beforeEach(() => {
  // This also empties the undo history, on which the test of refused actions relies.
  store().newProject("Hall");
});

test("a duplicate has items of its own, and its tables stand alone", () => {
  // The items are written straight into the page, which gives them known ids and makes the table
  // part of a series without building one.
  editFirstPage((page) => {
    page.viewports.push({ id: "viewport", view: "plan", x: 1, y: 1, scale: 48 });
    const instance = { seriesId: "series", number: 2 };
    page.tables.push({ id: "table", type: "cableSchedule", x: 1, y: 1, instance });
  });
  store().duplicateSheetPage();

  const [source, copy] = pages();
  // A new project starts with sheet AV100, so the copy gets the next number.
  expect(copy).toMatchObject({ sheetNumber: "AV101", viewports: [{ scale: 48 }] });
  expect(copy?.viewports[0]?.id).not.toBe(source?.viewports[0]?.id);
  expect(copy?.tables[0]?.instance).toBeUndefined();
  expect(source?.tables[0]?.instance).toBeDefined();
  expect(store().scene.sheet?.activePageId).toBe(copy?.id);
});

test("edits after a new version leave the older one as it was", () => {
  const id = pages()[0]?.id ?? "";
  // Taken before the new version is added, since that one becomes current and receives the later
  // edits.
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
  // A name of blanks only counts as no name.
  store().renameSchematicDocument("schem-1", "  ");
  store().removeWallElevation(store().scene.activeWallElevationId ?? "");
  expect(pages()).toHaveLength(1);
  expect(store().past).toEqual([]);
});

test("a marker names the sheet on which its wall still stands when that is taken off the one it named", () => {
  // With the page of the new project this makes AV100, AV101 and AV102.
  for (let count = 0; count < 2; count++) store().addSheetPage();
  const planDocumentId = store().scene.planDocuments?.[0]?.id ?? "";
  const line = { planDocumentId, center: { x: 0, y: 0 }, bearingDeg: 0, width: 90 };
  const { tagId, wallElevationId } = store().placePlanWallTag({ ...line, viewKind: "elevation" });
  const viewports = pages().map(({ id }) => {
    // A viewport goes onto the active page, so each page has to be shown first. All three
    // viewports show the same wall.
    store().setActiveSheetPage(id);
    return store().addSheetViewport("elevation", { documentId: wallElevationId });
  });
  const named = () => store().scene.planDocuments?.[0]?.wallTags[0]?.labelBottom;
  const namedWithout = (place: number) => {
    store().removeSheetViewport(viewports[place] ?? "");
    return named();
  };
  store().updatePlanWallTag(tagId, { labelBottom: "AV101" });
  // The wall leaves AV100, but the marker names AV101, where it still stands.
  expect(namedWithout(0)).toBe("AV101");
  // Now the named sheet loses the wall, and AV102 is the only one left that shows it.
  expect(namedWithout(1)).toBe("AV102");
  // The marker changed in the same step as the removal, so one undo restores both. The viewport is
  // back under its old id and can be removed again below.
  store().undo();
  expect(named()).toBe("AV101");
  // A number of another meaning stays, and so does one whose wall is on no sheet any more.
  store().updatePlanWallTag(tagId, { labelBottom: "A-501" });
  expect(namedWithout(1)).toBe("A-501");
  store().updatePlanWallTag(tagId, { labelBottom: "AV102" });
  // No sheet shows the wall after this, so there is no better number to put in.
  expect(namedWithout(2)).toBe("AV102");
  store().setActiveSheetPage(pages()[0]?.id ?? "");
  store().addSheetViewport("elevation", { documentId: wallElevationId });
  // The marker still says AV102, where the wall no longer stands, so it takes the number of the
  // sheet that shows the wall again.
  expect(named()).toBe("AV100");
});

test("markers on plans follow the number of the sheet that they name, however it is typed", () => {
  store().addSheetPage();
  // The cast tells the compiler that there are two pages; destructuring an array would otherwise
  // allow for undefined.
  const [first, second] = pages().map(({ id }) => id) as [string, string];
  const planDocumentId = store().scene.planDocuments?.[0]?.id ?? "";
  const line = { planDocumentId, center: { x: 0, y: 0 }, bearingDeg: 0, width: 90 };
  // Each page gets a wall of its own and a marker that names that page.
  for (const { id, sheetNumber } of pages()) {
    const placed = store().placePlanWallTag({ ...line, viewKind: "elevation" });
    store().setActiveSheetPage(id);
    store().addSheetViewport("elevation", { documentId: placed.wallElevationId });
    store().updatePlanWallTag(placed.tagId, { labelBottom: sheetNumber });
  }
  const named = () => store().scene.planDocuments?.[0]?.wallTags.map((tag) => tag.labelBottom);
  // Stands for someone typing in a field: the updates run while an input has the focus. Each call
  // puts in a new input, so it begins a new spell of typing.
  const type = (pageId: string, ...texts: string[]) => {
    document.body.innerHTML = "<input>";
    document.querySelector("input")?.focus();
    for (const sheetNumber of texts) store().updateSheetPage(pageId, { sheetNumber });
  };
  expect(named()).toEqual(["AV100", "AV101"]);
  // The two sheets swap numbers. In between both are called AV101 and so are both markers, yet the
  // second round may change only the marker whose wall is on the second sheet.
  type(first, "AV10", "", "AV101");
  type(second, "AV10", "AV100");
  expect(named()).toEqual(["AV101", "AV100"]);
  // The field may be left empty, and filled another day.
  type(first, "");
  expect(named()).toEqual(["", "AV100"]);
  // Saving and loading leaves just what the file holds, so the link between the empty number and
  // the empty marker can't rest on memory of the typing.
  store().loadScene(parseProjectFile(serializeProject(store().scene)).scene);
  type(first, "A", "AV200");
  expect(named()).toEqual(["AV200", "AV100"]);
});

test("revisions are lettered on, and belong to the version in which they were made", () => {
  const id = pages()[0]?.id ?? "";
  store().addSheetRevision(id, { description: "For tender" });
  store().addSheetPageVersion(id);
  // The first row is A. Of these 26, the first 25 run from B to Z, and the last is a Z again.
  for (let count = 0; count < 26; count++) store().addSheetRevision(id);
  store().updateSheetRevision(id, pages()[0]?.revisions[0]?.id ?? "", { rev: "0" });
  // Index 2 is C. Neither this nor the renamed first row changes the letters of the others.
  store().removeSheetRevision(id, pages()[0]?.revisions[2]?.id ?? "");
  const letters = pages()[0]?.revisions.map(({ rev }) => rev);
  expect(letters?.join("")).toBe("0BDEFGHIJKLMNOPQRSTUVWXYZZ");
  // The older version keeps its single row as it was when the new version was added.
  expect(pages()[0]?.versions[0]?.revisions).toMatchObject([
    { rev: "A", description: "For tender" },
  ]);
});

test("the next revision has a letter of its own when the first rows made room for it", () => {
  const id = pages()[0]?.id ?? "";
  const letters = () => pages()[0]?.revisions.map(({ rev }) => rev);
  for (let count = 0; count < 3; count++) store().addSheetRevision(id);
  // B and C remain. Counting the rows would give C a second time; going on from the last row gives
  // D.
  store().removeSheetRevision(id, pages()[0]?.revisions[0]?.id ?? "");
  store().addSheetRevision(id);
  expect(letters()).toEqual(["B", "C", "D"]);
});

test("another title block leaves what was typed", () => {
  const [id, typed] = [pages()[0]?.id ?? "", { room: "2.01" }];
  const ofProject = { companyName: "Stage AV", customValues: { projectNumber: "24-017" } };
  store().updateSheetTitleBlock({ template: exampleTemplate, ...ofProject });
  store().updateSheetPage(id, { customValues: typed });
  const owner = { ...exampleTemplate.fields[0], bind: "project.line2", label: "OWNER" };
  // This template has one field and no place for the custom values, which must survive it all the
  // same.
  const bare = { ...exampleTemplate, id: "bare", fields: [owner] } as TitleBlockTemplate;
  // The undefined entry goes back to having no template of one's own.
  for (const template of [bare, undefined, exampleTemplate]) {
    store().updateSheetTitleBlock({ template });
    expect(store().scene.sheet?.titleBlock).toMatchObject(ofProject);
    expect(pages()[0]?.customValues).toEqual(typed);
  }
});

test("a revision bears the date of the user's own calendar", () => {
  vi.stubEnv("TZ", "America/New_York");
  // Two in the morning in UTC is nine in the evening of the day before in New York.
  vi.useFakeTimers({ now: new Date("2027-01-02T02:00:00Z") });
  store().addSheetRevision(pages()[0]?.id ?? "");
  // The clock and the time zone are restored before the check, so a failure here doesn't carry
  // them into later tests.
  vi.useRealTimers();
  vi.unstubAllEnvs();
  expect(pages()[0]?.revisions[0]?.date).toBe("2027-01-01");
});

test("paper and title block are those chosen last in a new project, but not client and place", () => {
  // Standards are saved after a delay, and the fake clock lets the test look both before and after
  // it.
  vi.useFakeTimers();
  store().setSheetPageSize("ARCH-B");
  store().setSheetPageSize("LETTER");
  store().setSheetOrientation("portrait");
  const ofProject = { client: "City Hall", location: "Bergen", date: "2026-03-04" };
  store().updateSheetTitleBlock({ companyName: "Stage AV", ...ofProject });
  // The height follows from LETTER, the last paper chosen.
  expect(store().scene.sheet?.titleBlock.height).toBe(1.05);
  expect(cachedStandardSheetLayout()).toBeNull();
  vi.runAllTimers();
  vi.useRealTimers();
  expect(cachedStandardSheetLayout()).toEqual({ pageSize: "LETTER", orientation: "portrait" });
  // Client, place and date are saved along with the rest; it is the new project that leaves them
  // out.
  expect(cachedStandardTitleBlockSettings()).toMatchObject({
    companyName: "Stage AV",
    ...ofProject,
  });

  store().newProject("Lobby");
  expect(store().scene.sheet).toMatchObject({
    pageSize: "LETTER",
    titleBlock: {
      ...{ projectName: "Lobby", companyName: "Stage AV" },
      ...{ client: "", location: "", date: expect.not.stringContaining("2026-03-04") },
    },
  });
});

test("what stands in a colleague's title block, or in a line with another label, is no standard", () => {
  vi.useFakeTimers();
  store().updateSheetTitleBlock({ companyName: "Stage AV", drawnBy: "KP" });
  vi.runAllTimers();
  const { scene } = store();
  const titleBlock = { ...scene.sheet?.titleBlock, companyName: "Other AV", drawnBy: "JD" };
  store().loadScene({ ...scene, sheet: { ...scene.sheet, titleBlock } } as Scene);
  // Choosing paper saves the paper and the strip's height, but none of the texts in this title
  // block.
  store().setSheetPageSize("ARCH-D");
  store().updateSheetTitleBlock({ template: exampleTemplate });
  // With a template in use, the company line may stand for something else, so "Tower B" stays in
  // this project.
  store().updateSheetTitleBlock({ companyName: "Tower B" });
  vi.runAllTimers();
  vi.useRealTimers();
  store().newProject("Lobby");
  expect(store().scene.sheet).toMatchObject({
    pageSize: "ARCH-D",
    titleBlock: { companyName: "Stage AV", drawnBy: "KP" },
  });
});

/**
 * Goes through `commitScene` as the actions do, so the edit becomes an ordinary undo step.
 */
function editFirstPage(edit: (page: SheetPage) => void): void {
  commitScene(editorStore.setState, store, "front", (scene) => {
    const page = scene.sheet?.pages[0];
    if (page) edit(page);
  });
}
