/*
 * Gives `findUnusedExports` four short texts from memory and expects a single complaint: a renamed
 * import, a module taken whole by a late import, and a file nobody imports must stay silent.
 */
import { expect, test } from "vitest";
import { findUnusedExports } from "./checkExports";

test("names an export that no other file imports, and no other", () => {
  const files = new Map([
    ["src/a.ts", "export const used = 1;\nexport interface Lost {}\nexport type Renamed = 1;"],
    ["src/b.ts", 'import {\n  type Renamed as Other,\n  used,\n} from "./a";\nexport const b = 1;'],
    ["src/whole/index.ts", "export const taken = 1;"],
    ["src/c.test.ts", 'const whole = await import("./whole");'],
  ]);
  expect(findUnusedExports(files)).toEqual(["src/a.ts exports Lost, which no other file imports."]);
});
