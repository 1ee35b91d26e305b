// @vitest-environment happy-dom
import { act } from "react";
import { expect, test, vi } from "vitest";
import { control, mount } from "../../../../tests/fixtures/mount";
import { beginPlacedText, recordTypedEdit, setEditHistory } from "../../services/typingRun";
import { InlineTextEditor } from "./InlineTextEditor";

/**
 * Mounts the editor beside a drawing, a button with an icon inside and a toolbar with a tool
 * button, so that a test can press each. The pointerdown spies on the drawing and the button tell
 * whether a press got past the editor.
 */
function edit({ singleLine = false, staysUnwritten = false } = {}) {
  const ends = { onCommit: vi.fn(), onClose: vi.fn() };
  const presses = { onDrawing: vi.fn(), onButton: vi.fn() };
  mount(
    <div>
      <svg data-drawing onPointerDown={presses.onDrawing} />
      <button type="button" onPointerDown={presses.onButton}>
        <svg data-icon />
      </button>
      <div role="toolbar">
        <button type="button" data-tool />
      </div>
      <InlineTextEditor
        text="Rack"
        x={0}
        y={0}
        width={80}
        height={30}
        {...{ singleLine, staysUnwritten, ...ends }}
      />
    </div>,
  );
  // The event starts at the matched element and bubbles, so it passes the document's capture
  // listener before it reaches the handlers of the mounted page.
  const press = (selector: string) => {
    const target = document.querySelector(selector);
    act(() => void target?.dispatchEvent(new PointerEvent("pointerdown", { bubbles: true })));
  };
  // Cancelable, because `defaultPrevented` would otherwise stay false whatever the editor does.
  // The event is returned for that check.
  const key = (name: string, isComposing = false) => {
    const event = new KeyboardEvent("keydown", {
      ...{ key: name, isComposing, bubbles: true, cancelable: true },
    });
    act(() => void control("Edit text").dispatchEvent(event));
    return event;
  };
  return { ...ends, ...presses, press, key };
}

/**
 * React remembers the last value that was set through the element itself. The setter of the
 * prototype goes round that memory, so the input event counts as a change and `onChange` runs.
 */
function typeText(text: string): void {
  const setValue = Object.getOwnPropertyDescriptor(HTMLTextAreaElement.prototype, "value")?.set;
  act(() => {
    setValue?.call(control("Edit text"), text);
    control("Edit text").dispatchEvent(new InputEvent("input", { bubbles: true }));
  });
}

// `onClose` is a spy that does not unmount the editor, so the second press meets the same one. It
// must neither store nor close again, and must not reach the drawing either.
test("a press on the drawing keeps the text and does nothing else", () => {
  const { press, onCommit, onClose, onDrawing } = edit();
  typeText("Rack R1");
  press("[data-drawing]");
  press("[data-drawing]");
  expect(onCommit.mock.calls).toEqual([["Rack R1"]]);
  expect(onClose).toHaveBeenCalledTimes(1);
  expect(onDrawing).not.toHaveBeenCalled();
});

test("a press on a button keeps the text too, and the button still works", () => {
  const { press, onCommit, onButton } = edit();
  typeText("Rack R1");
  // The press starts on an svg, as one on the drawing does; the button around it has to decide.
  press("[data-icon]");
  expect(onCommit).toHaveBeenCalledTimes(1);
  expect(onButton).toHaveBeenCalledTimes(1);
});

test("a press on the desktop's menu bar, which stands beside the page's body, leaves it open", () => {
  const { press, onClose } = edit();
  const menuBar = document.createElement("div");
  menuBar.dataset.menuBar = "";
  // Appended to the root element, because a press there still passes the document's listener. It
  // is removed before the check, so that a failure leaves nothing behind for later tests.
  document.documentElement.append(menuBar);
  press("[data-menu-bar]");
  menuBar.remove();
  expect(onClose).not.toHaveBeenCalled();
});

// One case ends with the text it began with, the other drops a changed text. Both must close
// exactly once without a commit.
test.each([
  ["an untouched text", () => {}, "press"],
  ["Escape", () => typeText("Rack R1"), "Escape"],
] as const)("%s changes nothing", (_case, type, end) => {
  const { press, key, onCommit, onClose } = edit();
  type();
  if (end === "press") press("[data-drawing]");
  else key(end);
  expect(onCommit).not.toHaveBeenCalled();
  expect(onClose).toHaveBeenCalledTimes(1);
});

test("a command that takes the focus away gets the typed text", () => {
  const { onCommit } = edit();
  // A blur event comes only from an element that has the focus.
  act(() => control("Edit text").focus());
  typeText("Rack R1");
  act(() => control("Edit text").blur());
  expect(onCommit).toHaveBeenCalledWith("Rack R1");
});

test("Enter starts a new line in a note", () => {
  const { key, onCommit } = edit();
  typeText("Rack R1");
  expect(key("Enter").defaultPrevented).toBe(false);
  expect(onCommit).not.toHaveBeenCalled();
});

test("Enter ends a single line, but not the word that is still being composed", () => {
  const { key, onCommit } = edit({ singleLine: true });
  typeText("Rack R1");
  // An Enter with `isComposing` set belongs to the input method and confirms its word; only the
  // next one ends the edit.
  key("Enter", true);
  expect(onCommit).not.toHaveBeenCalled();
  key("Enter");
  expect(onCommit).toHaveBeenCalledTimes(1);
});

// A null `typed` means no input at all, while " " is input without a word. `[data-tool]` lies in
// the toolbar and counts as a press for the drawing, but `[data-icon]` lies in a button outside
// it, so an empty text stays there.
test.each([
  { typed: "Rack R1", end: "Escape", stays: false },
  { typed: "Rack R1", end: "[data-drawing]", stays: true },
  { typed: null, end: "[data-drawing]", stays: false },
  { typed: " ", end: "[data-drawing]", stays: false },
  { typed: null, end: "[data-tool]", stays: false },
  // A callout reads "NOTE", and its arrow points at something.
  { typed: null, end: "[data-drawing]", staysUnwritten: true, stays: true },
  { typed: null, end: "Escape", staysUnwritten: true, stays: false },
  // Its size is chosen before its first word.
  { typed: null, end: "[data-icon]", stays: true },
  // An undo would take back what has changed meanwhile.
  { typed: "Rack R1", end: "Escape", changesMeanwhile: true, stays: true },
])(
  "a text placed for typing: $typed, then $end",
  ({ typed, end, changesMeanwhile, staysUnwritten, stays }) => {
    const undo = vi.fn();
    // The typed edit is recorded at revision 2. A history that still stands at 2 may be undone; at
    // 3 something else has changed since, and the undo must not run.
    setEditHistory({ revision: () => (changesMeanwhile ? 3 : 2), undo });
    recordTypedEdit(null, 2);
    beginPlacedText();
    const { press, key } = edit({ staysUnwritten });
    if (typed !== null) typeText(typed);
    if (end === "Escape") key(end);
    else press(end);
    // Taking the placed text back is one undo, and a text that stays needs none.
    expect(undo).toHaveBeenCalledTimes(stays ? 0 : 1);
  },
);
