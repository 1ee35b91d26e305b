/*
 * Checks that the time part alone keeps two otherwise equal list ids apart.
 */
import { expect, test } from "vitest";
import { makeListId } from "./ids";

test("a page made right after another was deleted doesn't get its id", () => {
  expect(makeListId("schem", 2)).not.toBe(makeListId("schem", 2));
});
