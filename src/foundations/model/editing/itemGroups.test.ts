/*
 * Checks stacking, selection and grouping on lists written as short strings. The group tests build
 * items from text, let the functions change them in place and write them back as text, so a later
 * expectation can rest on what an earlier call did.
 */
import { expect, test } from "vitest";
import {
  canGroup,
  type GroupableItem,
  groupItems,
  orderIdsByRank,
  renewGroupIds,
  reorderItems,
  type StackMove,
  toggleInGroups,
  ungroupItems,
} from "./itemGroups";

test.each<[string, string, StackMove, string, boolean]>([
  ["abcd", "ab", "forward", "cabd", true],
  ["abcd", "ab", "front", "cdab", true],
  ["abcd", "bd", "backward", "badc", true],
  ["abcd", "bd", "back", "bdac", true],
  // At the end already: neither overtakes the other.
  ["abcd", "cd", "forward", "abcd", false],
  ["abcd", "x", "front", "abcd", false],
])("in %s, moving %s %s gives %s", (order, moved, direction, expected, changed) => {
  // A string yields its letters one by one, so "ab" passes as the ids a and b.
  const list = [...order];
  expect(reorderItems(list, moved, direction)).toBe(changed);
  expect(list.join("")).toBe(expected);
});

test("marquee selections list each item once, in drawing order", () => {
  const ranks: Record<string, number> = { a: 3, b: 1, c: 3 };
  // b comes first with rank 1; a and c tie at 3, so their ids decide. The empty id is dropped.
  expect(orderIdsByRank(["c", "a", "", "b", "a"], (id) => ranks[id] ?? 0)).toEqual(["b", "a", "c"]);
});

/** "a1 b1 c" makes the items a and b of group 1 and the single item c. */
function items(text: string): GroupableItem[] {
  return text.split(" ").map((word) => {
    // Takes the word apart by characters, so an id and a group id can have one character each.
    const [id = "", groupId] = word;
    return groupId ? { id, groupId } : { id };
  });
}
const written = (list: GroupableItem[]) =>
  list.map(({ id, groupId = "" }) => id + groupId).join(" ");

test("grouping takes whole groups along; one whole group cannot be grouped again", () => {
  const list = items("a1 b1 c d");
  expect(canGroup(list, ["a"])).toBe(false);
  expect(groupItems(list, ["a", "c"], "2")).toEqual(["a", "b", "c"]);
  expect(written(list)).toBe("a2 b2 c2 d");
  // b alone stands for all of group 2, which c joined above.
  expect(ungroupItems(list, ["b"])).toEqual(["a", "b", "c"]);
  expect(written(list)).toBe("a b c d");
});

test("a toggling click takes a whole group in and out", () => {
  const list = items("a1 b1 c");
  expect(toggleInGroups(list, ["c"], "b")).toEqual(["c", "a", "b"]);
  expect(toggleInGroups(list, ["c", "b", "a"], "a")).toEqual(["c"]);
});

test("pasted groups get new ids, and a single member comes out ungrouped", () => {
  const list = items("a1 b1 c2 d");
  // One fixed id is enough: only group 1 still has two members and asks for one.
  renewGroupIds(list, () => "9");
  expect(written(list)).toBe("a9 b9 c d");
});
