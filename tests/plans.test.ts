import { readFileSync } from "node:fs";
import { join } from "node:path";
import { afterAll, beforeAll, expect, test } from "vitest";
import { type BuiltPage, openBuiltPage } from "./fixtures/builtPage";

/**
 * Plans as architects' programs write them, each beside the picture that an independent reader makes
 * of it: `pdftoppm -r 144 -png -singlefile NAME.pdf NAME`, or ezdxf for a drawing.
 */
const folder = join(import.meta.dirname, "plans");
const readPlan = (name: string) => readFileSync(join(folder, name)).toString("base64");
let plans: BuiltPage;

beforeAll(async () => {
  plans = await openBuiltPage(folder);
});
afterAll(() => plans.close());

/** Letters whose meaning the file doesn't tell */
const unknown = (text: string) =>
  expect.stringMatching(new RegExp(text.replace(/\S/g, "\\p{Co}"), "u"));

test.each<[name: string, texts: unknown[]]>([
  [
    "letters",
    [
      "Roof of the first floor office",
      unknown("Beam at 2750, load max. 250 kg"),
      ...["Saal", "قاعة", "Hall", "101", "חדר", "SECTION"],
    ],
  ],
  ["drawn-letters", [unknown("LEL"), unknown("LLEE")]],
  ["highlights", ["Wall 101"]],
  ["lines", []],
  ["comments", ["Wall 101", "WALL MOVED 300", "APPROVED"]],
  ["site-photo", ["Wall 101", "WALL MOVED 300", "Größe"]],
  ["patterns", []],
  ["titles", ["Outlined", "Slanted", "Made bold", unknown("4 8 n"), "GROUND", "Condensed text"]],
])("%s come in as their architect drew them", async (name, texts) => {
  const files = [readPlan(`${name}.pdf`), readPlan(`${name}.png`)] as const;
  const plan = await plans.page.evaluate(([pdf, png]) => window.comparePlan(pdf, png), files);
  expect(plan).toEqual({ texts, notes: [], difference: expect.any(Number) });
  // Readers smooth fine lines in ways of their own. A wrong letter or a lost line counts more.
  expect(plan.difference).toBeLessThan(0.18);
});

test.each(["mirrored-doors", "hidden-layers", "print-layout", "meshes", "columns-and-walls"])(
  "the lines of %s lie where CAD draws them",
  async (name) => {
    const files = [readPlan(`${name}.dxf`), readPlan(`${name}.png`)] as const;
    const plan = await plans.page.evaluate(([dxf, png]) => window.compareDrawing(dxf, png), files);
    expect(plan.notes).toEqual([]);
    expect(plan.difference).toBeLessThan(0.03);
  },
);
