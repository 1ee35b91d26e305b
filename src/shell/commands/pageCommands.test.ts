import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { ViewKind } from "../../foundations/model/scene";
import { type ChoiceSpec, setChoiceHandler } from "../../foundations/services/questions";
import { editorStore } from "../../store/editorStore";
import { activePageOf, pagesOfView } from "../../store/model/panePages";
import { createPageFromDialog, deleteShownPage, type PageKind } from "./pageCommands";

const store = editorStore.getState;
const answer = vi.fn(async (_: ChoiceSpec) => "ok");

beforeEach(() => {
  store().newProject("Hall");
  answer.mockClear();
  setChoiceHandler(answer);
});
afterEach(() => setChoiceHandler(null));

test.each<[PageKind, ViewKind, string]>([
  ["plan", "plan", "Delete plan page “New”?"],
  ["elevation", "section", "Delete elevation B · New?"],
  ["schematic", "schematic", "Delete schematic “New”?"],
  ["sheet", "sheet", "Delete sheet “New”?"],
  ["plate", "plate", "Delete plate “New”?"],
])(
  "a new %s page comes to the front, and is deleted after a question",
  async (kind, view, title) => {
    // The only kind of which a new project has no page.
    if (kind === "plate") store().createWallplate(false);
    store().setActiveView(view);
    const steps = store().past.length;
    const [first] = pagesOfView(store().scene, view);
    createPageFromDialog(kind, { name: "New", seedFromActive: false });
    const [, added] = pagesOfView(store().scene, view);
    expect(activePageOf(store().scene, view)).toBe(added);

    await deleteShownPage(0, view);
    expect(answer.mock.lastCall?.[0].title).toBe(title);
    expect(pagesOfView(store().scene, view)).toEqual([first]);
    expect(store().past).toHaveLength(steps + 2);
    store().undo();
    expect(activePageOf(store().scene, view)).toBe(added);
  },
);

test("the last page of a kind is not up for deletion", async () => {
  await deleteShownPage(0, "schematic");
  expect(answer).not.toHaveBeenCalled();
});
