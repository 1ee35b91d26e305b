// @vitest-environment happy-dom
import { beforeEach, expect, test } from "vitest";
import { mount } from "../../../tests/fixtures/mount";
import type { SheetPage, SheetTitleBlock } from "../../foundations/model/scene";
import { exampleTemplate } from "../model/exampleTemplate";
import { defaultTitleBlock } from "../model/titleBlockDefaults";
import { TitleBlockLayer } from "./TitleBlockLayer";

/**
 * The cast lets the fixture carry three fields alone; whatever else a test needs of the page it
 * passes in itself.
 */
const emptyPage = { sheetNumber: "AV101", viewports: [], revisions: [] } as unknown as SheetPage;

/** A sheet of 24 by 18 inches */
function Sheet({
  page = {},
  showPlaceholders = true,
  pxPerInch = 100,
  ...titleBlock
}: Partial<SheetTitleBlock> & {
  page?: Partial<SheetPage>;
  showPlaceholders?: boolean;
  pxPerInch?: number;
}) {
  // Title block and page fields are laid over the defaults, so a test names just what it is about.
  // At the usual 100 pixels per inch the paper measures 2400 by 1800 pixels.
  return (
    <svg role="img" aria-label="Sheet">
      <TitleBlockLayer
        titleBlock={{ ...defaultTitleBlock("Hall"), ...titleBlock }}
        page={{ ...emptyPage, ...page }}
        pageScreen={{ x: 0, y: 0, width: 24 * pxPerInch, height: 18 * pxPerInch }}
        pxPerInch={pxPerInch}
        showPlaceholders={showPlaceholders}
      />
    </svg>
  );
}

/**
 * In document order, over all sheets that are mounted at the time.
 */
const texts = () => [...document.querySelectorAll("text")].map(({ textContent }) => textContent);
/**
 * The first rectangle in the document has to be the outline or ground of the whole title block. If
 * there is none, the numbers are NaN and match no expected box.
 */
const box = () => {
  const ground = document.querySelector("rect");
  return ["x", "y", "width", "height"].map((name) => Number(ground?.getAttribute(name)));
};

// The queries search the whole document, so what an earlier test mounted must be gone.
beforeEach(() => document.body.replaceChildren());

// Boxes are x, y, width and height in pixels. The plain strip is 1.5 inches high, from 1650 to the
// paper's edge at 1800. A height of 0.4 inch still gives 60 pixels, and the black-and-white strips
// keep 25 pixels off the edges. The damaged template fails validation, so the built-in strip is
// drawn in its place.
test.each<[string, Partial<SheetTitleBlock>, number[]]>([
  ["a strip below", {}, [0, 1650, 2400, 150]],
  ["a thin strip", { height: 0.4 }, [0, 1740, 2400, 60]],
  ["a black-and-white strip", { bw: true }, [25, 1625, 2350, 150]],
  ["a strip on the right", { placement: "right", bw: true }, [2225, 25, 150, 1750]],
  ["a small box", { style: "traditional" }, [2005, 1605, 370, 170]],
  [
    "a damaged template",
    { template: { ...exampleTemplate, lines: null as never } },
    [0, 1650, 2400, 150],
  ],
])("%s takes its part of the paper", (_, titleBlock, expected) => {
  mount(<Sheet {...titleBlock} />);
  expect(box()).toEqual(expected);
});

// "Logo" comes from the placeholder and "SCALE" from the traditional style, so these two words
// tell which one was drawn.
test("a template goes before the style, and a hidden title block shows neither", () => {
  mount(<Sheet style="traditional" template={exampleTemplate} />);
  expect(texts()).toContain("Logo");
  expect(texts()).not.toContain("SCALE");

  document.body.replaceChildren();
  mount(<Sheet template={exampleTemplate} showPlaceholders={false} />);
  expect(texts()).not.toContain("Logo");

  document.body.replaceChildren();
  mount(<Sheet template={exampleTemplate} show={false} />);
  expect(document.querySelector("svg")?.childElementCount).toBe(0);
});

// Each traditional title block has six cells, so two of them need twelve clip paths with twelve
// different ids.
test("two sheets in one window don't cut each other's texts", () => {
  const traditional = { style: "traditional" } as const;
  mount(
    <>
      <Sheet {...traditional} />
      <Sheet {...traditional} />
    </>,
  );
  const clips = [...document.querySelectorAll("clipPath")].map(({ id }) => id);
  expect(clips).toHaveLength(12);
  expect(new Set(clips).size).toBe(12);
  const used = [...document.querySelectorAll("[clip-path]")].map((cell) =>
    cell.getAttribute("clip-path"),
  );
  // Both lists are in document order, so equality means that each cell is cut by its own
  // rectangle.
  expect(used).toEqual(clips.map((id) => `url(#${id})`));
});

test.each(["bottom", "right"] as const)("a strip at the %s grows as a whole", (placement) => {
  const revisions = [{ id: "A", rev: "A", date: "2026-03-04", description: "For construction" }];
  const sizesAt = (pxPerInch: number) => {
    document.body.replaceChildren();
    mount(<Sheet {...{ placement, pxPerInch }} page={{ revisions, title: "Elevations" }} />);
    return [...document.querySelectorAll("text")].map((text) =>
      Number(text.getAttribute("font-size")),
    );
  };
  // The sizes at 96 pixels per inch are the measure: 960 must give ten times as much and 12 an
  // eighth. A smallest text size in pixels would break the proportion.
  const printed = sizesAt(96);
  // Guards against two empty lists passing as equal.
  expect(printed.length).toBeGreaterThan(8);
  expect(sizesAt(960)).toEqual(printed.map((size) => expect.closeTo(10 * size)));
  expect(sizesAt(12)).toEqual(printed.map((size) => expect.closeTo(size / 8)));
});

// The last revision counts as the newest, so eight of them, A to H, are listed from H down to D.
test("a strip lists the newest revisions first, five at most", () => {
  const revisions = [..."ABCDEFGH"].map((rev) => ({
    id: rev,
    rev,
    date: "2026-03-04",
    description: "",
  }));
  mount(<Sheet placement="right" height={3} page={{ revisions }} />);
  const entries = texts().filter((text) => text?.endsWith(" · 2026-03-04"));
  expect(entries.map((text) => text?.charAt(0))).toEqual(["H", "G", "F", "E", "D"]);
});

const textNode = (text: string) =>
  [...document.querySelectorAll("text")].find(({ textContent }) => textContent === text);
const numberOf = (text: string, name: string) => Number(textNode(text)?.getAttribute(name));

test("a strip names the sheet as large as the project, where every plotter prints", () => {
  mount(<Sheet page={{ title: "Second floor" }} />);
  expect(numberOf("Second floor", "font-size")).toBe(numberOf("Hall", "font-size"));
  // Half an inch at 100 pixels per inch, measured from the right edge to the text's anchor point.
  expect(2400 - numberOf("AV101", "x")).toBe(50);
  expect(1800 - numberOf("AV101", "y")).toBeGreaterThanOrEqual(50);
});

test("a long name ends in an ellipsis before its cell does", () => {
  const projectName = "Lecture hall and foyer of the faculty of arts at Northfield University";
  mount(<Sheet style="traditional" projectName={projectName} />);
  // Each cell draws its label before its value, so index 1 is the project name below "PROJECT".
  expect(texts()[1]).toMatch(/^Lecture hall and foyer .*…$/);
});
