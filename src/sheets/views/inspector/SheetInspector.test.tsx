// @vitest-environment happy-dom
import { act } from "react";
import { beforeEach, expect, test } from "vitest";
import {
  chooseOption,
  control,
  eventually,
  mount,
  passThrough,
  press,
  typeText,
} from "../../../../tests/fixtures/mount";
import { editorStore } from "../../../store/editorStore";
import { exampleTemplate } from "../../../titleblocks/model/exampleTemplate";
import { SheetInspector } from "./SheetInspector";

/**
 * This is the getter itself, not a snapshot. Calling store() after an action reads the new state,
 * while a result kept from before would be stale.
 */
const store = editorStore.getState;
/**
 * Throws when there are no sheets, so the tests can use the result without checking for undefined.
 */
const book = () => {
  const { sheet } = store().scene;
  if (!sheet) throw new Error("The project has no sheets.");
  return sheet;
};
/**
 * The first viewport in page order, or undefined if there is none. The tests below place just one,
 * so this is that one.
 */
const viewport = () => book().pages.flatMap((page) => page.viewports)[0];
const panelText = () => document.body.textContent;

// A new project gives each test its own scene. Its name is also part of the label "Title
// blockHall" that the tests press.
beforeEach(() => {
  store().newProject("Hall");
  store().setPaneView(0, "sheet");
});

// Both fields are copies of one template field and differ in scope: "room" has the scope "sheet"
// and "phase" keeps that of the original. Both are filled in before the first page is made active.
// There, "Phase" must still read "Tender" while "Room" must be empty.
test("a value of one sheet stays there; all others hold for every sheet", () => {
  const [field] = exampleTemplate.fields;
  if (!field) throw new Error("The example has no fields.");
  const fields = [
    { ...field, id: "phase", bind: "custom.phase", label: "Phase" },
    { ...field, id: "room", bind: "custom.room", label: "Room", scope: "sheet" as const },
  ];
  store().updateSheetTitleBlock({ template: { ...exampleTemplate, fields } });
  store().addSheetPage();
  mount(<SheetInspector />);
  press("Title blockHall");
  passThrough("Phase", "Tender");
  passThrough("Room", "Lobby");
  act(() => store().setActiveSheetPage(book().pages[0]?.id ?? ""));
  expect(control<HTMLInputElement>("Phase").value).toBe("Tender");
  expect(control<HTMLInputElement>("Room").value).toBe("");
});

test("texts are called as in the title block, and it is said which it doesn't show", () => {
  const { fields } = exampleTemplate;
  store().updateSheetTitleBlock({
    template: {
      ...exampleTemplate,
      fields: fields.map((field) =>
        field.bind === "project.line2"
          ? { ...field, bind: "project.line3", label: "CLIENT" }
          : field,
      ),
    },
  });
  mount(<SheetInspector />);
  press("Title blockHall");
  press("Project Info");
  passThrough("CLIENT", "City Hall");
  // This one has no label of its own: on paper it stands below a word.
  passThrough("PROJECT", "Lobby");
  expect(book().titleBlock).toMatchObject({ client: "City Hall", projectName: "Lobby" });
  expect(panelText()).toContain("This title block has no place for Line 2 and Line 4.");
});

// The refused file comes first, so the check that no logo is set can't be met by chance after a
// good one. The accepted logo must also outlive "Clear": the sheet loses it, but the panel still
// speaks of a standard logo for new projects.
test("a logo that is no picture is refused, and one that is becomes the standard", async () => {
  mount(<SheetInspector />);
  press("Title blockHall");
  const upload = (file: File) => {
    const chooser = document.querySelector<HTMLInputElement>("#sheet-titleblock-logo");
    if (!chooser) throw new Error("There is no place for a logo.");
    // The files of an input can't be filled with a plain array by assignment, so the property is
    // redefined on the element. It has to be configurable, because the second upload defines it
    // again.
    Object.defineProperty(chooser, "files", { value: [file], configurable: true });
    act(() => void chooser.dispatchEvent(new Event("change", { bubbles: true })));
  };
  upload(new File(["hello"], "note.txt", { type: "text/plain" }));
  // The outcome arrives after the change event has returned, so the test waits for it instead of
  // checking at once.
  await eventually(() => expect(store().userMessage).toBe("Choose a PNG, JPEG, or SVG logo."));
  expect(book().titleBlock.logoDataUrl).toBeUndefined();

  upload(new File(["<svg/>"], "logo.svg", { type: "image/svg+xml" }));
  await eventually(() => expect(panelText()).toContain("This is your standard logo."));
  expect(book().titleBlock.logoDataUrl).toMatch(/^data:image\/svg/);
  press("Clear");
  expect(panelText()).toContain("New projects start with your standard logo.");
});

// The order matters: the viewport is placed while the first plate has one version, and the second
// version comes afterwards, so its pin is out of date. The other plate also has two versions, but
// choosing it pins the current one, and no notice may remain.
test("a viewport on an old version says so, and shows another drawing as it is now", () => {
  const [first, second] = ["Wall plate", "Table plate"].map((name) =>
    store().createWallplate(false, name),
  );
  store().addSheetViewport("plate", { documentId: first });
  store().addWallplateVersion(first ?? "");
  store().addWallplateVersion(second ?? "");
  mount(<SheetInspector />);
  expect(panelText()).toContain("Version 2 available");
  expect(panelText()).toContain("Update all stale versions on this sheet");
  chooseOption("Shows", second ?? "");
  expect(panelText()).not.toMatch(/available|stale/);
  expect(viewport()?.wallplateId).toBe(second);
});

// Unticking the box must store an override with show set to false for that item alone. Showing it
// again must remove the whole displayOverrides value, not leave an empty object or a show of true.
test("an item that a viewport hides can be shown again from the panel", () => {
  const itemId = store().addComponentFromPartAt("generic-65", { view: "elevation", u: 0, v: 60 });
  store().addSheetViewport("elevation");
  mount(<SheetInspector />);
  press("Edit visibilities");
  expect(panelText()).toContain("No item selected.");
  act(() => store().select(itemId));
  const check = () => document.querySelector<HTMLElement>("#viewportVisibilityFields input");
  act(() => check()?.click());
  expect(viewport()?.displayOverrides).toEqual({ [itemId ?? ""]: { show: false } });
  act(() => document.querySelector<HTMLElement>("#viewportHiddenItems button")?.click());
  expect(viewport()?.displayOverrides).toBeUndefined();
});

// The limit is half the shorter side: a frame of 4 by 3 allows 3 / 2 = 1.5, so 9 becomes 1.5. A
// radius of 0 removes the property from the viewport instead of storing a zero.
test("a corner is at most as round as the frame allows", () => {
  const id = store().addSheetViewport("plan");
  store().updateSheetViewport(id, { frameWidth: 4, frameHeight: 3 });
  mount(<SheetInspector />);
  passThrough("Corner radius", "9");
  expect(viewport()?.cornerRadius).toBe(1.5);
  passThrough("Corner radius", "0");
  expect(viewport()).not.toHaveProperty("cornerRadius");
});

// A viewport and a tag are of different kinds but both have a title. One edit must reach both and
// add a single entry to the undo history, so one undo takes back the whole change.
test("several items show what they share, and change in one step", () => {
  const ids = [store().addSheetViewport("plan"), store().addSheetTag({ x: 3, y: 3 })];
  act(() => store().selectSheetItems(ids));
  mount(<SheetInspector />);
  expect(panelText()).toContain("2 items selected");
  const steps = store().past.length;
  passThrough("Title", "Main Lobby");
  expect(viewport()?.title).toBe("Main Lobby");
  expect(book().pages[0]?.tags[0]?.title).toBe("Main Lobby");
  expect(store().past).toHaveLength(steps + 1);
});

// The capitals must be in the stored number too, not just in the look of the field.
test("what a field shows in capitals is printed in capitals", () => {
  mount(<SheetInspector />);
  const field = control<HTMLInputElement>("Sheet number");
  typeText(field, "av 1");
  expect(field.value).toBe("AV 1");
  expect(book().pages[0]?.sheetNumber).toBe("AV 1");
});

// The comparison must work on what was typed in small letters: "av100" on the new page matches the
// AV100 of the first. Before that the two numbers differ, and no note may be shown.
test("a number that another sheet has too is told", () => {
  store().addSheetPage({ title: "Rack" });
  mount(<SheetInspector />);
  expect(panelText()).not.toContain("this number too");
  typeText(control<HTMLInputElement>("Sheet number"), "av100");
  expect(panelText()).toContain("AV100 has this number too.");
});
