/*
 * Checks when edits share an undo step and what undo, redo and drags leave in the history. `edits`
 * replays a list of edits from the document "start"; since `past` holds the documents before each
 * step, its entries show where steps began.
 */
import { expect, test } from "vitest";
import {
  type EditHistory,
  recordDrag,
  recordEdit,
  redoEdit,
  startHistory,
  undoEdit,
} from "./editHistory";

function edits(...steps: [doc: string, key?: string, at?: number][]): EditHistory<string> {
  // An edit without a key gets no mark, like a click on a button, so the next edit can't join it.
  return steps.reduce(
    (history, [doc, key, at = 0]) => recordEdit(history, doc, key ? { key, at } : undefined),
    startHistory("start"),
  );
}

// The limit is 1200 ms and excluded: gaps of 1100 join even though 2200 pass in all, but a gap of
// exactly 1200 doesn't.
test.each<[string, EditHistory<string>, string[]]>([
  [
    "letters typed without a pause, each measured from the one before",
    edits(["a", "input:Name", 0], ["ab", "input:Name", 1100], ["abc", "input:Name", 2200]),
    ["start"],
  ],
  ["a pause begins a new step", edits(["a", "k", 0], ["ab", "k", 1200]), ["start", "a"]],
  ["another field begins a new step", edits(["a", "k", 0], ["b", "l", 1]), ["start", "a"]],
  ["a button between two letters", edits(["a", "k", 0], ["b"], ["c", "k", 2]), ["start", "a", "b"]],
])("%s", (_, { past }, expected) => {
  expect(past).toEqual(expected);
});

test("undo, redo, and what a new edit does to them", () => {
  const undone = undoEdit(edits(["a", "k", 0], ["b", "l", 1]));
  expect(undone.present).toBe("a");
  expect(redoEdit(undone).present).toBe("b");
  // The letter after an undo must not disappear into the step before it.
  const typed = recordEdit(undone, "c", { key: "l", at: 2 });
  expect(typed).toMatchObject({ past: ["start", "a"], future: [] });
  // With nothing to redo, the same object comes back, not a copy.
  expect(redoEdit(typed)).toBe(typed);
});

test("a whole drag is one step, and a press without a move none", () => {
  const history = edits(["a"]);
  // The spread stands in for a draft shown during the drag, which changes `present` alone.
  expect(recordDrag({ ...history, present: "moved" }, "a").past).toEqual(["start", "a"]);
  expect(recordDrag(history, "a")).toBe(history);
});

test("the oldest of more than 200 steps is dropped", () => {
  const history = edits(...Array.from({ length: 201 }, (_, i): [string] => [`${i}`]));
  expect(history.past).toHaveLength(200);
  // The 201 edits would leave "start" and "0" to "199" in the past; "start" is dropped, and "200"
  // is the present.
  expect(history.past[0]).toBe("0");
});
