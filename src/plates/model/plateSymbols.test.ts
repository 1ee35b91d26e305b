/*
 * Guards the embedded connector drawings against drift from the list of plate faces and from what
 * colouring by class needs. The tests search the drawings as plain text, so the order of
 * attributes counts: a shape's class comes first, and cx stands before cy.
 */
import { expect, test } from "vitest";
import { plateFaces } from "./plateFaces";
import { plateSymbolTable } from "./plateSymbols";

const classes =
  "flange csink mhole rim bore metal insert socket pin latch key port contact tongue slot dielectric bayonet cut";

test("every connector has a drawing, and every drawing is used", () => {
  const used = plateFaces.flatMap(({ symbol }) => symbol ?? []);
  // Duplicates stay in the list, so two faces that share a drawing fail here too.
  expect([...plateSymbolTable.keys()].sort()).toEqual([...used, "d-cutout"].sort());
});

// A black shell colours the parts by class, over their attributes: a style would win against it.
test.each([...plateSymbolTable])(
  "%s is drawn in classed shapes on the common flange",
  (_, text) => {
    expect(text).toMatch(
      /^<\?xml version="1.0" encoding="UTF-8"\?>\n<svg [^>]*viewBox="-13 -15.5 26 31"/,
    );
    // The first match is the root svg, which is dropped. The XML declaration and closing tags do
    // not match.
    const shapes = [...text.matchAll(/<(\w+)(?: class="(\S+)")?/g)].slice(1);
    for (const [, element = "", part = ""] of shapes) {
      if (element === "title" || element === "desc") continue;
      expect(["path", "circle", "line"]).toContain(element);
      expect(classes.split(" ")).toContain(part);
    }
    expect(text).not.toContain("style=");
  },
);

test.each([3, 4, 5, 6, 7])("the pins of a %d-pole XLR meet the sockets of its partner", (poles) => {
  const centres = (sex: string, part: string, mirror: number) => {
    const text = plateSymbolTable.get(`xlr-${poles}-${sex}`) ?? "";
    const shapes = text.matchAll(new RegExp(`class="${part}".* cx="(\\S+)" cy="(\\S+)"`, "g"));
    // Partners meet face to face, so left and right swap: a pin at x 3 needs a socket at x -3 and
    // the same y.
    return new Set([...shapes].map(([, x, y]) => `${mirror * Number(x) + 0} ${y}`));
  };
  expect(centres("male", "pin", -1)).toEqual(centres("female", "socket", 1));
});
