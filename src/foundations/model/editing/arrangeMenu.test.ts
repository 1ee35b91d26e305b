/*
 * Checks which menu entries can be chosen, and which tooltips explain the others, for selections
 * written as strings of one-letter ids from back to front.
 */
import { expect, test } from "vitest";
import { buildArrangeMenu, stackOrderState } from "./arrangeMenu";

/** Labels of the entries that can be chosen, and the tooltips of the others. */
function menu(unitCount: number, order: string, selected: string) {
  const entries = buildArrangeMenu({
    unitCount,
    order: stackOrderState([...order], [...selected]),
    onArrange: () => {},
    onOrder: () => {},
  });
  const enabled = entries.filter(({ disabled }) => !disabled).map(({ label }) => label);
  // An entry without a tooltip yields an empty list, which flatMap drops; the set then leaves each
  // hint once.
  const hints = new Set(entries.flatMap(({ title }) => title ?? []));
  return { enabled, hints: [...hints], firstSection: entries[0]?.section };
}

test("two items can be aligned and packed, but not spaced", () => {
  const { enabled, hints } = menu(2, "abc", "bc");
  expect(enabled).toContain("Align left");
  expect(enabled).toContain("Pack bottom");
  expect(enabled).not.toContain("Space across");
  expect(hints).toEqual(["Select three or more items"]);
});

test("what can be done with the selection stands at the top, where the pointer is", () => {
  expect(menu(1, "abc", "b").firstSection).toBe("Order");
  expect(menu(2, "abc", "bc").firstSection).toBe("Align");
});

// A block of neighbours already at one end can only move towards the other; "x" isn't in the
// order, so it alone brings the hint.
test.each([
  ["at the front", "bc", ["Send backward", "Send to back"], false],
  ["at the back", "ab", ["Bring to front", "Send forward"], false],
  ["everything", "abc", [], false],
  ["nothing that stacks", "x", [], true],
])("order entries for a selection: %s", (_, selected, expected, hint) => {
  // A count of 0 keeps the placing entries out of the enabled list.
  const { enabled, hints } = menu(0, "abc", selected);
  expect(enabled).toEqual(expected);
  expect(hints.includes("Nothing selected can stack")).toBe(hint);
});
