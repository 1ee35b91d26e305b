/*
 * Runs the switch finder on a tiny project written to a temporary folder and compares its lines of
 * output.
 */
import { writeFileSync } from "node:fs";
import { join } from "node:path";
import { expect, test } from "vitest";
import { temporaryFolder } from "../tests/fixtures/temporaryFolder";
import { findOpenSwitches } from "./checkSwitches";

test("names a switch whose default takes a member of its union, and no other", () => {
  const root = temporaryFolder();
  // The compiler reads this text, so line numbers count from `const paper` as 1: `swallows` is on
  // 3, where `default` takes B and C, and `forgets` on 4, where C falls through. `isWhole` names
  // all three, so only `undefined` reaches its `default`; `isOpen` switches on a plain string,
  // which has no members to miss.
  const source = `const paper = { A: 1, B: 2, C: 3 };
    type Size = keyof typeof paper;
    function swallows(size: Size) { switch (size) { case "A": return 1; default: return 0; } }
    function forgets(size: Size) { switch (size) { case "A": case "B": swallows(size); } }
    function isWhole(size?: Size) { switch (size) { case "A": case "B": case "C": return 1; default: } }
    function isOpen(text: string) { switch (text) { case "A": return 1; default: return 0; } }`;
  writeFileSync(join(root, "sizes.ts"), source);
  // Under `strict`, the optional `size` of `isWhole` has `undefined` in its union.
  writeFileSync(
    join(root, "tsconfig.json"),
    '{ "compilerOptions": { "strict": true, "types": [] } }',
  );
  expect(findOpenSwitches(root)).toEqual([
    "sizes.ts:3 leaves out B, C.",
    "sizes.ts:4 leaves out C.",
  ]);
});
