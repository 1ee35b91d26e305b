// @vitest-environment happy-dom
import { act } from "react";
import { afterEach, beforeEach, expect, test } from "vitest";
import { dxfBox, dxfDrawing, dxfLine } from "../../../tests/fixtures/dxfDrawing";
import { eventually, mount, press } from "../../../tests/fixtures/mount";
import { setChoiceHandler } from "../../foundations/services/questions";
import { editorStore, useEditor } from "../../store/editorStore";
import { exampleTemplate } from "../model/exampleTemplate";
import {
  removeTitleBlockFromList,
  saveTitleBlockToList,
  titleBlockListSnapshot,
} from "../services/titleBlockList";
import { TitleBlockListSection } from "./TitleBlockListSection";

const store = editorStore.getState;
/**
 * Undefined as long as the project has no sheet or its title block has no template.
 */
const projectTemplate = () => store().scene.sheet?.titleBlock.template;
const message = () => document.querySelector('[role="status"]')?.textContent;
const buttons = () =>
  [...document.querySelectorAll("button")].map(({ textContent }) => textContent);

/**
 * Reads the title block from the store, so a save or an undo reaches the section as a new prop, as
 * it would in the app.
 */
function Section() {
  const titleBlock = useEditor((state) => state.scene.sheet?.titleBlock);
  return titleBlock && <TitleBlockListSection titleBlock={titleBlock} />;
}

/**
 * Stands in for the user's file dialog. A file input's own list of files takes no plain array, so
 * the property is defined over it, and configurable so that it can be defined again. The change
 * event has to bubble, because React listens at the root.
 */
async function choose(name: string, content: string): Promise<void> {
  const chooser = document.querySelector<HTMLInputElement>("#sheet-titleblock-import");
  if (!chooser) throw new Error("There is no file chooser.");
  Object.defineProperty(chooser, "files", {
    value: [new File([content], name)],
    configurable: true,
  });
  await act(async () => chooser.dispatchEvent(new Event("change", { bubbles: true })));
}

/** The list is saved, and files are read, in the background. */
const waitForMessage = (sentence: string) =>
  eventually(() => expect(message()).toContain(sentence));

/**
 * The section sets its message after the list has been written, so what follows this call can
 * check the list and the project at once.
 */
async function pressAndWait(name: string, expected: string): Promise<void> {
  press(name);
  await waitForMessage(expected);
}

// The list outlives a project, so a new project alone would leave entries of the test before. Both
// are emptied before the section mounts and first reads them.
beforeEach(async () => {
  document.body.replaceChildren();
  store().newProject();
  for (const { id } of titleBlockListSnapshot()) await removeTitleBlockFromList(id);
  mount(<Section />);
});

// The handler is shared by the whole module; an answer left in place would also answer the
// questions of later tests.
afterEach(() => setChoiceHandler(null));

test("an imported title block is used at once and offered to other projects", async () => {
  expect(buttons()).toEqual(["Import title block…", "AI prompt"]);
  await choose("office.lmtb.json", JSON.stringify(exampleTemplate));
  // Reading the file just opens the editor; the project gets the template when that is saved.
  expect(projectTemplate()).toBeUndefined();
  await pressAndWait(
    "Save to title block list",
    "Added “Example Design Co” to the title block list.",
  );
  expect(projectTemplate()?.name).toBe("Example Design Co");
  expect(titleBlockListSnapshot()).toHaveLength(1);

  await pressAndWait(
    "Remove from list",
    "Removed “Example Design Co” from the list. This project keeps its copy.",
  );
  expect(titleBlockListSnapshot()).toEqual([]);
  expect(buttons()).not.toContain("Remove from list");

  press("Edit title block…");
  await pressAndWait("Save changes", "Saved “Example Design Co” on this project.");
  // The template was taken off the list before, so saving an edit changes the project's copy and
  // doesn't put it back.
  expect(titleBlockListSnapshot()).toEqual([]);

  await pressAndWait("Add to my list", "Added “Example Design Co” to the title block list.");
  expect(titleBlockListSnapshot()).toHaveLength(1);
});

test("a title block that another project changed since stays in the list, beside this one", async () => {
  // Both templates keep the example's id and differ by name, so the section takes "Office 2" as
  // the listed form of this project's "Office".
  const office = { ...exampleTemplate, name: "Office" };
  await saveTitleBlockToList({ ...office, name: "Office 2" });
  act(() => store().updateSheetTitleBlock({ template: office }));
  expect(buttons()).toContain("Remove from list");
  // Answers the question that saving raises about the two differing versions: keep both.
  setChoiceHandler(async () => "both");
  press("Edit title block…");
  await pressAndWait("Save changes", "Added “Office” to the title block list.");
  expect(titleBlockListSnapshot().map(({ name }) => name)).toEqual(["Office 2", "Office"]);
  // The project holds the very template that was added, not the one that had the same id as
  // "Office 2".
  expect(projectTemplate()).toEqual(titleBlockListSnapshot()[1]);
  // Undo gives the project its former template back; the list isn't part of the project's history
  // and keeps both entries.
  act(() => store().undo());
  expect(projectTemplate()).toEqual(office);
  expect(titleBlockListSnapshot()).toHaveLength(2);
});

test("a title block drawn in CAD is saved under the name of its file", async () => {
  // A box of 35 by 23 inches with an upright line at 32: the 3 inches to the right of it are
  // recognized as the title block.
  const entities = [dxfBox([0, 0], [35, 23]), dxfLine([32, 0], [32, 23])];
  await choose("Acme 36x24.DXF", dxfDrawing({ entities }));
  await eventually(() => expect(buttons()).toContain("Save to title block list"));
  await pressAndWait("Save to title block list", "Added “Acme 36x24” to the title block list.");
  expect(projectTemplate()?.region.anchor).toBe("right");
});

// "Hall" is neither JSON nor DXF, so the file's extension decides which reader refuses it. For the
// DXF just the start of the sentence is checked, since a reason follows.
test.each([
  ["notes.json", "Hall", "This title block file was not imported: (file) is not valid JSON."],
  ["PLAN.DXF", "Hall", "This DXF was not imported: "],
])("%s is refused and changes nothing", async (name, content, sentence) => {
  await choose(name, content);
  await waitForMessage(sentence);
  expect(document.querySelector('[role="dialog"]')).toBeNull();
  expect(projectTemplate()).toBeUndefined();
});
