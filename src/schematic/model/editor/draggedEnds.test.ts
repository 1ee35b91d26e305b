/*
 * Checks how dragged wire ends are dealt out when they arrive out of vertical order and outnumber
 * the jacks.
 */
import { expect, test } from "vitest";
import { assignEndRuns } from "./draggedEnds";

test("dragged wire ends take the nearest jacks in turn; what finds none stays", () => {
  const end = (linkId: string, y: number) =>
    ({ linkId, end: "to", portId: `old-${linkId}`, y }) as const;
  const jacks = [14, 28].map((y) => ({ portId: `at-${y}`, y }));
  // End a at 15 takes 14, which leaves b at 16 only 28.
  const moves = assignEndRuns([end("c", 40), end("a", 15), end("b", 16)], jacks);
  expect(moves.map(({ linkId, newPortId }) => [linkId, newPortId])).toEqual([
    ["a", "at-14"],
    ["b", "at-28"],
    ["c", "old-c"],
  ]);
});
