/*
 * Runs the page commands against the real editor store; only the user's answer is replaced. The
 * handler agrees to what it is asked and records the question, so the tests read title and message
 * from its last call and then look at the store. Each test starts from a new project.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { ViewKind } from "../../foundations/model/scene";
import { type ChoiceSpec, setChoiceHandler } from "../../foundations/services/questions";
import { editorStore } from "../../store/editorStore";
import { activePageOf, pagesOfView } from "../../store/model/panePages";
import { createPageFromDialog, deleteShownPage, type PageKind } from "./pageCommands";

const store = editorStore.getState;
/**
 * The answer "ok" lets the deletion go ahead. The typed parameter gives `lastCall` its type.
 */
const answer = vi.fn(async (_: ChoiceSpec) => "ok");

beforeEach(() => {
  store().newProject("Hall");
  answer.mockClear();
  setChoiceHandler(answer);
});
// The handler is held outside this file's store, so it has to be taken back by hand.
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
    // Counted after the plate was made, so that only the two commands under test add steps.
    const steps = store().past.length;
    const [first] = pagesOfView(store().scene, view);
    createPageFromDialog(kind, { name: "New", seedFromActive: false });
    const [, added] = pagesOfView(store().scene, view);
    expect(activePageOf(store().scene, view)).toBe(added);

    await deleteShownPage(0, view);
    expect(answer.mock.lastCall?.[0].title).toBe(title);
    expect(pagesOfView(store().scene, view)).toEqual([first]);
    // Creating and deleting take one undo step each, which is why a single undo brings the page
    // back.
    expect(store().past).toHaveLength(steps + 2);
    store().undo();
    expect(activePageOf(store().scene, view)).toBe(added);
  },
);

test("the question names the wires that go elsewhere, and the equipment that stays", async () => {
  const add = (productId: string) => store().addSchematicDevice(productId) ?? "";
  const source = add("legacy:source");
  store().createWallplate(false);
  // A second plate is needed, since the only one can't be deleted.
  const plate = store().createWallplate(false);
  store().addWallplateConnection(plate, "hdmi");
  store().linkSchematicDevices(source, store().placeWallplate(plate));
  await deleteShownPage(0, "plate");
  expect(answer.mock.lastCall?.[0].message).toBe(
    "Locations of it on a schematic are removed. Use Undo to bring it back.",
  );

  createPageFromDialog("schematic", { name: "Stage", seedFromActive: false });
  const display = add("legacy:display");
  // The source is on the first schematic and the display on the new one, which makes this the one
  // wire on other pages.
  store().linkSchematicDevices(source, display);
  // Gives the display a place on a wall, which brings in the sentence about equipment that stays.
  store().placeSchematicOnElevation(display);
  await deleteShownPage(0, "schematic");
  expect(answer.mock.lastCall?.[0].message).toBe(
    "On other pages, 1 wire to its devices will be deleted too. Its equipment stays on walls and in racks. Use Undo to bring it back.",
  );
});

test("the last page of a kind is not up for deletion", async () => {
  await deleteShownPage(0, "schematic");
  expect(answer).not.toHaveBeenCalled();
});
