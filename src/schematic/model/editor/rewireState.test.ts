/*
 * Takes the reducer through single steps: a state, an event and the state that must follow. Null
 * means that nothing is being rewired, and whether an end is lifted decides what the same event
 * does.
 */
import { expect, test } from "vitest";
import { type RewireEvent, type RewireState, rewireReducer } from "./rewireState";

const end = { linkId: "a", end: "to" } as const;
/**
 * Also a "to" end, so that only the wire tells it apart from the lifted one.
 */
const other = { linkId: "b", end: "to" } as const;
const resting: RewireState = { linkIds: ["a", "b"], lift: null };
const lifted: RewireState = { ...resting, lift: end };

// Each row brings its own state, so none relies on the one before. Escape needs two steps to leave
// a lifted state, a right click just one.
test.each<[string, RewireState | null, RewireEvent, RewireState | null]>([
  ["starts with each wire once", null, { type: "start", linkIds: ["a", "b", "a"] }, resting],
  ["does not start without wires", null, { type: "start", linkIds: [] }, null],
  ["lifts an end", resting, { type: "port", picked: end }, lifted],
  ["a press beside all ends lifts nothing", resting, { type: "port", picked: null }, resting],
  ["its own jack takes the end back", lifted, { type: "port", picked: end }, resting],
  ["the end of another wire leaves it lifted", lifted, { type: "port", picked: other }, lifted],
  ["goes on after an end has moved", lifted, { type: "dropped" }, resting],
  ["Escape puts the end back first", lifted, { type: "escape" }, resting],
  ["and then ends it", resting, { type: "escape" }, null],
  ["the empty page takes the end back", lifted, { type: "empty" }, resting],
  ["but does not end it", resting, { type: "empty" }, resting],
  ["a right click ends it at once", lifted, { type: "contextmenu" }, null],
])("rewiring: %s", (_case, state, event, next) => {
  expect(rewireReducer(state, event)).toEqual(next);
});
