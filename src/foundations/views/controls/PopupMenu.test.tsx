// @vitest-environment happy-dom
import { act } from "react";
import { expect, test, vi } from "vitest";
import { control, mount, press, pressKey } from "../../../../tests/fixtures/mount";
import { MenuItemButton } from "./buttons";
import { type ContextMenuItem, PopupMenu, useContextMenu } from "./PopupMenu";

/**
 * Hands its button's right click to the hook and draws the hook's element beside it, as a drawing
 * surface would. The tests pass through `open` this way, not by mounting ContextMenu themselves.
 */
function Surface({ items }: { items: readonly ContextMenuItem[] }) {
  const menu = useContextMenu();
  return (
    <>
      <button type="button" onContextMenu={(event) => menu.open(event, items)}>
        Drawing
      </button>
      {menu.element}
    </>
  );
}

const shownMenu = () => document.querySelector<HTMLElement>("[role=menu]");

/**
 * Gives the event back so that a test can read `defaultPrevented`. It has to be cancelable, or
 * `preventDefault` in `open` would leave no trace on it.
 */
function rightClick(): MouseEvent {
  const event = new MouseEvent("contextmenu", { bubbles: true, cancelable: true });
  act(() => {
    control("Drawing").dispatchEvent(event);
  });
  return event;
}

test("an entry closes the menu and then runs; a disabled one does neither", () => {
  const order: string[] = [];
  const items = [
    { label: "Paste", disabled: true, onClick: () => order.push("paste") },
    { label: "Cut", onClick: () => order.push(shownMenu() ? "cut, menu open" : "cut") },
  ];
  mount(<Surface items={items} />);
  rightClick();
  press("Paste");
  // Paste is greyed by `aria-disabled`, so its click handler still runs; it returns before
  // `onClose`, and the menu stays.
  expect(shownMenu()).not.toBeNull();
  press("Cut");
  expect(shownMenu()).toBeNull();
  expect(order).toHaveLength(1);
});

test.each([
  ["entries", []],
  ["one that can be chosen", [{ label: "Paste", disabled: true, onClick: () => {} }]],
])("without %s the page keeps its own menu", (_, items) => {
  // `every` is true for an empty list as well, so both cases take the same early return in `open`,
  // ahead of `preventDefault`.
  mount(<Surface items={items} />);
  expect(rightClick().defaultPrevented).toBe(false);
  expect(shownMenu()).toBeNull();
});

test.each([
  [4, "128px"],
  // Of a window that is 768 high
  [18, "537px"],
])(
  "a menu of 20 entries hides a long greyed rest and leaves the window in sight: %i can be chosen",
  (usable, height) => {
    // The content is 20 * 30 = 600 high and the share of the window is floor(0.7 * 768) = 537.
    // With 4 usable entries the last begins at 3 * 30 = 90, and 90 + 38 = 128 leaves more than 160
    // hidden, so the menu ends there. With 18 it would end at 17 * 30 + 38 = 548, beyond 537, so
    // 537 stands.
    const entryHeight = 30;
    const element = HTMLElement.prototype;
    // The test page lays nothing out, so the sizes are made up on the prototype, before the menu
    // exists.
    const spies = [
      vi.spyOn(element, "scrollHeight", "get").mockReturnValue(20 * entryHeight),
      vi.spyOn(element, "offsetTop", "get").mockImplementation(function (this: HTMLElement) {
        // The label is the entry's index, and so tells its place: "3" begins at 90.
        return entryHeight * Number(this.textContent);
      }),
    ];
    const items = Array.from({ length: 20 }, (_, i) => {
      return { label: `${i}`, disabled: i >= usable, onClick: () => {} };
    });
    mount(<Surface items={items} />);
    rightClick();
    expect(shownMenu()?.style.maxHeight).toBe(height);
    for (const spy of spies) spy.mockRestore();
  },
);

test("neighbours of one section stand under one heading", () => {
  const entry = (label: string, section?: string) => ({ label, section, onClick: () => {} });
  mount(<Surface items={[entry("Left", "Align"), entry("Top", "Align"), entry("Group")]} />);
  rightClick();
  // Left brings the heading, Top has the same section and adds nothing, and Group, which has none,
  // is set off by the one line.
  expect(shownMenu()?.textContent).toBe("AlignLeftTopGroup");
  expect(shownMenu()?.querySelectorAll("hr")).toHaveLength(1);
});

test("arrow keys move in the menu, skip disabled entries and never reach the drawing", () => {
  const nudge = vi.fn();
  // A listener in the bubbling phase hears a key only if the menu lets it through.
  window.addEventListener("keydown", nudge);
  const onClick = () => {};
  mount(
    <Surface
      items={[
        { label: "Cut", onClick },
        { label: "Paste", onClick, disabled: true },
        { label: "Delete", onClick },
      ]}
    />,
  );
  // The menu notes the focused element at its first drawing, so the button needs the focus before
  // the right click.
  control("Drawing").focus();
  rightClick();
  // Focus begins on the menu itself, since no entry is marked as current. The third press goes
  // round from the last entry to the first.
  for (const label of ["Cut", "Delete", "Cut"]) {
    pressKey(document.activeElement as HTMLElement, "ArrowDown");
    expect(document.activeElement?.textContent).toBe(label);
  }
  pressKey(document.activeElement as HTMLElement, "Escape");
  expect(shownMenu()).toBeNull();
  expect(document.activeElement).toBe(control("Drawing"));
  expect(nudge).not.toHaveBeenCalled();
  window.removeEventListener("keydown", nudge);
});

test("a menu begins at what holds now, and letters jump to the next entry that begins with them", () => {
  mount(
    <PopupMenu at={{ x: 0, y: 0 }} onClose={() => {}}>
      {["Rack A", "Rack B", "Clear"].map((label) => (
        <MenuItemButton key={label} label={label} isCurrent={label === "Rack B"} />
      ))}
    </PopupMenu>,
  );
  const focused = () => document.activeElement as HTMLElement;
  expect(focused().textContent).toBe("Rack B");
  // From Rack B the search for "r" goes round to Rack A; capitals count the same, and a letter
  // without an entry leaves the focus alone.
  for (const [letter, label] of [
    ["r", "Rack A"],
    ["R", "Rack B"],
    ["c", "Clear"],
    ["x", "Clear"],
  ] as const) {
    pressKey(focused(), letter);
    expect(focused().textContent).toBe(label);
  }
});

test("a picker that begins in its search field gives the keyboard back to its button", () => {
  function Picker({ open }: { open: boolean }) {
    return (
      <>
        <button type="button">Add</button>
        {open && (
          <PopupMenu at={{ x: 0, y: 0 }} role="dialog" onClose={() => {}}>
            {/* biome-ignore lint/a11y/noAutofocus: as the pickers have it */}
            <input autoFocus aria-label="Search" />
          </PopupMenu>
        )}
      </>
    );
  }
  // Mounted closed at first, so that Add can have the focus when the popup is drawn for the first
  // time. By the time its layout effect runs, the search field has taken it.
  const { redraw } = mount(<Picker open={false} />);
  control("Add").focus();
  redraw(<Picker open />);
  expect(document.activeElement).toBe(control("Search"));
  redraw(<Picker open={false} />);
  expect(document.activeElement).toBe(control("Add"));
});
