/*
 * Checks that ids of drawn pieces lead back to their wire, even when the wire's own id holds a
 * colon.
 */
import { expect, test } from "vitest";
import { linkIdOfElementId } from "./pieceIds";

test.each([
  ["line:a:b", "a:b"],
  ["stub:a:b:from", "a:b"],
  ["branch:a", "a"],
  ["device:a", null],
])("the drawn piece %s belongs to the wire %s", (id, wire) => {
  expect(linkIdOfElementId(id)).toBe(wire);
});
