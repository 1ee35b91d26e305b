// @vitest-environment happy-dom
import { act } from "react";
import { afterEach, expect, test, vi } from "vitest";
import {
  control,
  mount,
  passThrough,
  press,
  pressKey,
  typeText,
} from "../../../../tests/fixtures/mount";
import { type ChoiceSpec, setChoiceHandler } from "../../services/questions";
import { InlineTextField } from "../fields/propertyRows";
import { VersionMenu } from "./VersionMenu";

/**
 * The active version is also the last one, so the note about what other drawings go by stays away.
 */
const first = { id: "1", label: "Version 1", active: false };
const second = { id: "2", label: "Version 2", active: true };

function showVersions(rows: (typeof first)[]) {
  const calls = { onSelect: vi.fn(), onRename: vi.fn(), onDelete: vi.fn(), onAdd: vi.fn() };
  mount(
    <VersionMenu
      rows={rows}
      currentLabel="Version 2"
      blockedMessage="A schematic keeps one version and it is not deleted."
      {...calls}
    />,
  );
  return calls;
}

/**
 * Answers every question from now on with one id, in place of the handler before. The list it
 * returns fills as questions come, so it is read after the press.
 */
function answer(id: string): ChoiceSpec[] {
  const asked: ChoiceSpec[] = [];
  setChoiceHandler(async (spec) => {
    asked.push(spec);
    return id;
  });
  return asked;
}

// The handler is shared by the whole module and would otherwise answer in the next test.
afterEach(() => setChoiceHandler(null));

test("the last version is never deleted", async () => {
  const asked = answer("ok");
  const { onDelete } = showVersions([second]);
  // Deleting goes on after an awaited question, so `act` has to be awaited before anything is
  // checked.
  await act(async () => press("Delete Version 2"));
  expect(asked.map(({ title }) => title)).toEqual([
    "A schematic keeps one version and it is not deleted.",
  ]);
  // Even "ok" deletes nothing here: it only answers a notice.
  expect(onDelete).not.toHaveBeenCalled();
});

test("another version is deleted only on the confirm button", async () => {
  const { onDelete } = showVersions([first, second]);
  const asked = answer("cancel");
  await act(async () => press("Delete Version 2"));
  expect(asked[0]?.title).toBe(
    "Delete Version 2? Pins to it will move to the new current version.",
  );
  expect(onDelete).not.toHaveBeenCalled();
  // Version 1 is not the active one, but is asked about all the same; its id arrives once "ok" is
  // given.
  answer("ok");
  await act(async () => press("Delete Version 1"));
  expect(onDelete.mock.calls).toEqual([["1"]]);
});

test("only another version can be made current, and Escape ends a renaming", () => {
  const { onSelect, onRename } = showVersions([first, second]);
  // A press on the active version calls nothing, so the list below holds only the id of the other.
  press("Version 2");
  press("Version 1");
  expect(onSelect.mock.calls).toEqual([["1"]]);

  // Escape puts the old name back, which counts as no change. Draft is therefore missing from the
  // calls, and Issued, ended by Enter, is the only one.
  press("Rename Version 1");
  typeText(control("Rename Version 1"), "Draft");
  pressKey(control("Rename Version 1"), "Escape");
  press("Rename Version 1");
  typeText(control("Rename Version 1"), "Issued");
  pressKey(control("Rename Version 1"), "Enter");
  expect(onRename.mock.calls).toEqual([["1", "Issued"]]);
});

test("a name is committed without blanks round it, and never emptied", () => {
  const onCommit = vi.fn();
  mount(<InlineTextField label="Plan name" value="Level 2" onCommit={onCommit} />);
  // Blanks alone bring the old value back without a commit; the single call below comes from the
  // second name.
  passThrough("Plan name", "  ");
  expect(control<HTMLInputElement>("Plan name").value).toBe("Level 2");
  passThrough("Plan name", " Lobby ");
  expect(onCommit.mock.calls).toEqual([["Lobby"]]);
});
