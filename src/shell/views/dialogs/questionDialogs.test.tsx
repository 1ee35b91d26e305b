// @vitest-environment happy-dom
import { act } from "react";
import { expect, test, vi } from "vitest";
import { control, mount, pressKey } from "../../../../tests/fixtures/mount";
import { NewPageDialog } from "./NewPageDialog";
import { choiceDialogHost } from "./questionDialogs";

/**
 * Asks inside act, so that the dialog is rendered when this returns. The promise leaves the
 * callback through the outer variable. Default and cancel choice differ, which lets a test tell
 * from the answer which way the dialog was closed.
 */
function ask(title: string): Promise<string> {
  const choices = [
    { id: "keep", label: "Keep" },
    { id: "delete", label: "Delete", primary: true },
  ];
  let answer = Promise.resolve("");
  act(() => {
    const question = { title, choices, defaultChoice: "delete", cancelChoice: "keep" };
    answer = choiceDialogHost.ask(question);
  });
  return answer;
}

test("a newer question answers the older one with its cancel choice", async () => {
  mount(choiceDialogHost.dialog);
  const older = ask("First?");
  // Asked while the first is still open; nothing is clicked before the older promise is awaited.
  const newer = ask("Second?");
  expect(await older).toBe("keep");
  act(() => control("Delete").click());
  expect(await newer).toBe("delete");
});

test("Escape answers only the dialog in front, and the keyboard returns to the one behind", async () => {
  const onCancel = vi.fn();
  const dialog = { title: "New plan page", defaultValue: "Plan 2", onCancel, onConfirm: vi.fn() };
  mount(
    <>
      <NewPageDialog open {...dialog} />
      {choiceDialogHost.dialog}
    </>,
  );
  // Remembered before the question opens, to check later that the very same element gets the
  // keyboard back.
  const field = document.activeElement;
  expect(field?.tagName).toBe("INPUT");
  const answer = ask("Sure?");
  expect(document.activeElement).toBe(control("Delete"));

  pressKey(control("Delete"), "Escape");
  expect(await answer).toBe("keep");
  // The page dialog behind must not have seen the Escape that closed the question.
  expect(onCancel).not.toHaveBeenCalled();
  expect(document.activeElement).toBe(field);
  // With the question gone, the same key now reaches the page dialog.
  pressKey(field as HTMLElement, "Escape");
  expect(onCancel).toHaveBeenCalledOnce();
});
