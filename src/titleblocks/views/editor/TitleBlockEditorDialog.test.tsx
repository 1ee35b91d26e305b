// @vitest-environment happy-dom
import { act } from "react";
import { afterEach, expect, test, vi } from "vitest";
import { chooseOption, control, mount, press, typeText } from "../../../../tests/fixtures/mount";
import type { TitleBlockTemplate } from "../../../foundations/model/scene";
import { setChoiceHandler } from "../../../foundations/services/questions";
import {
  hasUnsavedEditor,
  leaveUnsavedEditors,
  saveUnsavedEditors,
} from "../../../foundations/services/unsavedEditors";
import { exampleTemplate } from "../../model/exampleTemplate";
import { draftFromTemplate } from "../../model/titleBlockDraft";
import { TitleBlockEditorDialog } from "./TitleBlockEditorDialog";

/**
 * Mounts the dialog over a draft made from the template and hands back both spies. The `onSave`
 * spy answers undefined, which the dialog counts as saved, because only false calls a save off.
 */
function open(template: TitleBlockTemplate = exampleTemplate) {
  const onCancel = vi.fn();
  const onSave = vi.fn<(saved: TitleBlockTemplate) => void>();
  const draft = draftFromTemplate(template);
  mount(<TitleBlockEditorDialog {...{ draft, onCancel, onSave }} saveLabel="Save changes" />);
  return { onCancel, onSave };
}

/**
 * Sends the key from `target`, so it bubbles up to whatever listens above. A test that means
 * typing passes the field itself; the default, the body, stands for a key pressed with no field in
 * use.
 */
function key(name: string, modifiers: KeyboardEventInit = {}, target: HTMLElement = document.body) {
  const event = new KeyboardEvent("keydown", {
    ...{ key: name, bubbles: true, cancelable: true },
    ...modifiers,
  });
  act(() => void target.dispatchEvent(event));
}

// The handler is not tied to a mounted dialog, so without this an answer set in one test would
// reach the next.
afterEach(() => setChoiceHandler(null));

const mod = { ctrlKey: true };
const saveButton = () => control<HTMLButtonElement>("Save changes");
const boxToolPressed = () => control("Box (R)").getAttribute("aria-pressed");
const fieldCount = () => document.querySelectorAll('[data-item^="field:"]').length;
const selectedFieldCount = () =>
  document.querySelectorAll('[data-item^="field:"][data-marked]').length;

test("a template without a name can't be saved until it has one again", () => {
  const { onSave } = open();
  const name = control<HTMLInputElement>("Title block name");
  // The second entry is spaces only: white space doesn't count as a name.
  for (const blank of ["", "  "]) {
    typeText(name, blank);
    expect(saveButton().disabled).toBe(true);
    expect(document.body.textContent).toContain("Give the title block a name");
  }
  typeText(name, "Halden AV");
  press("Save changes");
  expect(onSave).toHaveBeenCalledWith(
    expect.objectContaining({ id: exampleTemplate.id, name: "Halden AV" }),
  );
});

test("work in the editor counts as unsaved until it is saved, or given up", async () => {
  const { onCancel, onSave } = open();
  expect(hasUnsavedEditor()).toBe(false);
  typeText(control<HTMLInputElement>("Title block name"), "Halden AV");
  expect(hasUnsavedEditor()).toBe(true);

  // Without an answer, the user goes on editing.
  expect(await leaveUnsavedEditors()).toBe(false);
  expect(onCancel).not.toHaveBeenCalled();
  expect(await saveUnsavedEditors()).toBe(true);
  expect(onSave).toHaveBeenCalledWith(expect.objectContaining({ name: "Halden AV" }));
  // The save left the dialog mounted, and its template still differs from the opened one. So
  // leaving asks again, and only this answer lets it go on to `onCancel`.
  setChoiceHandler(async () => "discard");
  expect(await leaveUnsavedEditors()).toBe(true);
  expect(onCancel).toHaveBeenCalledOnce();
});

test("what the keyboard does to the selection can be undone", () => {
  open();
  const count = exampleTemplate.fields.length;
  key("a", mod);
  expect(selectedFieldCount()).toBe(count);
  key("Delete");
  expect(fieldCount()).toBe(0);
  // Removing several fields is one step of the history, so a single undo must bring all of them
  // back.
  key("z", mod);
  expect(fieldCount()).toBe(count);
  key("y", mod);
  expect(fieldCount()).toBe(0);
});

test("one press of the paste keys pastes once, though a paste event follows it", () => {
  open();
  const count = exampleTemplate.fields.length;
  key("a", mod);
  key("c", mod);
  // One act holds both events, so the paste event follows the key at once, as in a browser.
  act(() => {
    key("v", mod);
    document.body.dispatchEvent(new Event("paste", { bubbles: true }));
  });
  // With n fields on the sheet, one paste makes 2n. Acting on both the key and the event would
  // make 3n.
  expect(fieldCount()).toBe(2 * count);
});

test("Escape puts the tool away, then the selection, and at last closes the editor", () => {
  const { onCancel } = open();
  key("a", mod);
  key("Escape");
  expect(selectedFieldCount()).toBe(0);
  key("r", { code: "KeyR" });
  expect(boxToolPressed()).toBe("true");
  key("Escape");
  expect(boxToolPressed()).toBe("false");
  expect(onCancel).not.toHaveBeenCalled();
  // The tool and the selection are gone by now and nothing was changed, so this press closes
  // without a question.
  key("Escape");
  expect(onCancel).toHaveBeenCalledOnce();
});

test("Escape leaves a field before it closes the editor, which asks when something was changed", async () => {
  const answers = ["keep", "discard"];
  // Gives one answer per question: the first keeps the editor open, the second lets it close.
  const ask = vi.fn(async () => answers.shift() ?? "");
  setChoiceHandler(ask);
  const { onCancel } = open();
  const name = control<HTMLInputElement>("Title block name");
  act(() => name.focus());
  typeText(name, "Halden AV");
  key("Escape", {}, name);
  expect(document.activeElement).not.toBe(name);
  expect(ask).not.toHaveBeenCalled();

  // Leaving waits for the answer, so the act has to be awaited before anything is checked.
  await act(async () => key("Escape"));
  expect(ask).toHaveBeenCalledOnce();
  expect(onCancel).not.toHaveBeenCalled();
  // The Cancel button takes the same way out as Escape, so it asks too and uses up the second
  // answer.
  await act(async () => press("Cancel"));
  expect(onCancel).toHaveBeenCalledOnce();
});

test("letters typed into a field are no commands", () => {
  open();
  // With everything selected, a Delete that got through from the name field would bring the count
  // to 0.
  key("a", mod);
  const name = control("Title block name");
  key("Delete", {}, name);
  key("r", { code: "KeyR" }, name);
  expect(fieldCount()).toBe(exampleTemplate.fields.length);
  expect(boxToolPressed()).toBe("false");
});

test("on other paper nothing is selected or removed, but undo still works", () => {
  open();
  key("a", mod);
  key("Delete");
  chooseOption("Preview sheet size", "TABLOID");
  expect(control<HTMLButtonElement>("Line (L)").disabled).toBe(true);
  key("z", mod);
  // The undo has just brought the fields back. If these two keys worked on other paper, the final
  // count would be 0.
  key("a", mod);
  key("Delete");
  chooseOption("Preview sheet size", "design");
  expect(fieldCount()).toBe(exampleTemplate.fields.length);
});
