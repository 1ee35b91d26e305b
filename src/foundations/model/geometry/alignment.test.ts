/*
 * Runs the arrange commands on small layouts and checks where the boxes end up. Moves are only
 * offsets, so `arranged` selects all items and adds each offset to its item's place. Where nothing
 * may move, the tests look at the list from `alignSelection` itself.
 */
import { describe, expect, test } from "vitest";
import { type AlignCommand, type AlignItem, alignSelection } from "./alignment";

function box(id: string, x: number, y: number, w: number, h: number): AlignItem {
  return { id, x, y, w, h };
}

/** Places of all items after the command, C being the key unless another is named. */
function arranged(
  items: AlignItem[],
  command: AlignCommand,
  { keyId = "C", yDirection = "up" as "up" | "down" } = {},
): Record<string, [number, number]> {
  const ids = items.map(({ id }) => id);
  const moves = alignSelection(items, ids, { command, yDirection, keyId });
  return Object.fromEntries(
    items.map(({ id, x, y }) => {
      const move = moves.find((candidate) => candidate.id === id);
      return [id, [x + (move?.dx ?? 0), y + (move?.dy ?? 0)]];
    }),
  );
}

describe("a loose box, a group of two and the key", () => {
  // B and D act as one box at x 4, y 3, 2 wide and 2 high, so D stays 1.5 to the right of B
  // throughout.
  const items = [
    box("A", 1, 1, 2, 1),
    { ...box("B", 4, 3, 1, 2), groupId: "g" },
    { ...box("D", 5.5, 3, 0.5, 0.5), groupId: "g" },
    box("C", 8, 2, 2, 2),
  ];

  // With packTop and y up, the stack grows down from C's low edge at 2: the group is nearer and
  // comes first, at 0, then A at -1.
  test.each<[AlignCommand, "up" | "down", Record<string, [number, number]>]>([
    ["top", "up", { A: [1, 3], B: [4, 2], D: [5.5, 2] }],
    ["top", "down", { A: [1, 2], B: [4, 2], D: [5.5, 2] }],
    ["right", "up", { A: [8, 1], B: [8, 3], D: [9.5, 3] }],
    ["packLeft", "up", { A: [10, 2.5], B: [12, 2], D: [13.5, 2] }],
    ["packRight", "up", { B: [6, 2], D: [7.5, 2], A: [4, 2.5] }],
    ["packTop", "down", { A: [8, 4], B: [8, 5], D: [9.5, 5] }],
    ["packTop", "up", { B: [8, 0], D: [9.5, 0], A: [8, -1] }],
    ["packBottom", "up", { A: [8, 4], B: [8, 5], D: [9.5, 5] }],
  ])("%s with y %s", (command, yDirection, places) => {
    expect(arranged(items, command, { yDirection })).toEqual({ ...places, C: [8, 2] });
  });

  test("a group alone is one unit: there is nothing to align", () => {
    const request = { command: "left", yDirection: "up" } as const;
    expect(alignSelection(items, ["B", "D"], request)).toEqual([]);
  });

  test("one locked member holds its whole group, and packing goes on behind it", () => {
    const locked = items.map((item) => (item.id === "D" ? { ...item, locked: true } : item));
    expect(arranged(locked, "left")).toMatchObject({ A: [8, 1], B: [4, 3], D: [5.5, 3] });
    // The held group takes up 4 to 6, so C starts at 6 and not at A's right edge, 3.
    expect(arranged(locked, "packLeft", { keyId: "A" })).toMatchObject({ B: [4, 3], C: [6, 0.5] });
  });
});

describe("spacing a row", () => {
  const row = [
    box("a", 0, 0, 2, 1),
    box("b", 3, 0, 4, 1),
    box("c", 8, 0, 1, 1),
    box("d", 18, 0, 2, 1),
  ];

  // The boxes fill 9 of 20, which leaves three gaps of 11/3: b starts at 2 + 11/3 = 17/3. Locked
  // at 3, b ends at 7, and c follows at 7 + 11/3 = 32/3.
  test.each<[AlignCommand, boolean, number[]]>([
    ["distGapX", false, [0, 17 / 3, 40 / 3, 18]],
    ["distGapX", true, [0, 3, 32 / 3, 18]],
    ["distCenterX", false, [0, 5, 12.5, 18]],
    ["distCenterX", true, [0, 3, 12.5, 18]],
  ])("%s (second box locked: %s)", (command, locked, expected) => {
    const items = row.map((item) => (item.id === "b" ? { ...item, locked } : item));
    const places = Object.values(arranged(items, command)).map(([x]) => x);
    expected.forEach((x, i) => {
      expect(places[i]).toBeCloseTo(x, 9);
    });
  });

  test("boxes that are spaced already make no moves, despite rounding", () => {
    // The gap comes to 1, so b is off by 1e-7 only, below the 1e-6 from which a move counts.
    const spaced = [box("a", 0, 0, 1, 1), box("b", 2.0000001, 0, 1, 1), box("c", 4, 0, 1, 1)];
    const request = { command: "spaceX", yDirection: "up" } as const;
    expect(alignSelection(spaced, ["a", "b", "c"], request)).toEqual([]);
  });
});
