import { afterEach, expect, test } from "vitest";
import { askConfirm, askYesNoCancel, setChoiceHandler, showNotice } from "./questions";

afterEach(() => setChoiceHandler(null));

test("without dialogs every question is answered as cancelled", async () => {
  expect(await askConfirm({ title: "Delete?" })).toBe(false);
  expect(await askYesNoCancel("Delete?")).toBe("cancel");
  // Nothing to compare here: the promise must settle although nobody closes a notice.
  await showNotice({ title: "Done" });
});

test("only the confirm button confirms", async () => {
  setChoiceHandler(async (spec) => spec.choices.find(({ primary }) => primary)?.id ?? "");
  expect(await askConfirm({ title: "Delete?", confirmLabel: "Delete" })).toBe(true);
  setChoiceHandler(async (spec) => spec.cancelChoice);
  expect(await askConfirm({ title: "Delete?", confirmLabel: "Delete" })).toBe(false);
});
