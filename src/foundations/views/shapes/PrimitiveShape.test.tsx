/*
 * Checks the SVG markup that renderPrimitive yields for single primitives, for the drawing and for
 * its pointer targets. A shared helper renders a primitive to a string on a surface of one pixel
 * per unit, and the tests match parts of that string or expect it to be empty. Static markup holds
 * no event handlers, so the tests cover where targets lie and how they look, not what a press
 * does.
 */
import { renderToStaticMarkup } from "react-dom/server";
import { describe, expect, test } from "vitest";
import { viewTransform } from "../../model/canvas/camera";
import {
  type DrawPrimitive,
  identityViewTransform,
  inertPrimitiveContext,
  pixelSurfaceOptions,
} from "../../model/drawing/drawPrimitives";
import { type RenderPass, renderPrimitive } from "./PrimitiveShape";
import type { ShapeSurface } from "./shapeParts";

/** One pixel for one inch, v up. */
const bounds = { minU: 0, maxU: 92, minV: 0, maxV: 92 };
/**
 * 92 units on a 100 px canvas at one pixel per unit leave 4 px on each side, so u 46 lands at x
 * 50. The label test below counts on that.
 */
const transform = viewTransform(bounds, 100, 100, { zoom: 1, pan: { x: 0, y: 0 } });

/**
 * A primitive that renders to null gives an empty string, which the tests read as "nothing there".
 */
function draw(
  primitive: DrawPrimitive,
  {
    pass = "visual",
    selected = [],
    ...options
  }: Partial<ShapeSurface> & {
    pass?: RenderPass;
    selected?: string[];
  } = {},
): string {
  const context = { ...inertPrimitiveContext, selectedSet: new Set(selected) };
  // The options come last, so a test can put another transform in place of the default one.
  return renderToStaticMarkup(renderPrimitive(primitive, { transform, context, ...options }, pass));
}

const box = { x: 10, y: 10, w: 20, h: 10 };
/**
 * The box and the line below both belong to "c", so one selected id marks either of them.
 */
const rect: DrawPrimitive = { kind: "rect", id: "r", layer: "BOXES", ...box, componentId: "c" };
const line: DrawPrimitive = {
  kind: "polyline",
  id: "p",
  layer: "ANNOTATION",
  points: [
    { u: 0, v: 0 },
    { u: 10, v: 0 },
  ],
  owner: { kind: "component", id: "c" },
};

// The highlight colour takes the place of the missing stroke, and a selected box gains 1.2 of
// width: 1.6 + 1.2 = 2.8.
test("the selection shows on a box without lines, but not on a line without style", () => {
  const selectedBox = draw({ ...rect, style: "none" }, { selected: ["c"] });
  expect(selectedBox).toContain('stroke="#f59e0b" stroke-width="2.8"');
  expect(draw({ ...line, style: "none" }, { selected: ["c"] })).toBe("");
});

describe("pointer targets", () => {
  test.each<[string, DrawPrimitive, RegExp | ""]>([
    ["a hidden box takes presses on its face", { ...rect, hitOnly: true }, /fill="transparent"/],
    [
      "a box to look through only along its outline",
      { ...rect, hitOnly: true, passThroughFill: true },
      /fill="none".*stroke-width="14".*pointer-events="stroke"/,
    ],
    [
      "a box that only counts for the extent takes none",
      { ...rect, hitOnly: true, boundsOnly: true },
      "",
    ],
    ["a thin line is wide enough to be hit", line, /stroke="transparent" stroke-width="14"/],
    ["a visible box takes them itself", rect, ""],
  ])("%s", (_, primitive, pattern) => {
    const target = draw(primitive, { pass: "hits" });
    // An empty pattern would match any markup, so "no target" needs an exact comparison.
    if (pattern === "") expect(target).toBe("");
    else expect(target).toMatch(pattern);
  });
});

// Each refused address must leave no markup at all: an image element with any href would already
// make the browser load it.
test("a picture is drawn from the project only, never fetched", () => {
  const image = { kind: "image", id: "i", layer: "ANNOTATION", ...box } as const;
  expect(draw({ ...image, href: "https://example.com/a.png" })).toBe("");
  expect(draw({ ...image, href: "file:///etc/hosts" })).toBe("");
  expect(draw({ ...image, href: "data:image/png;base64,AA==" })).toContain("<image");
});

// The smallest letters are 4 px. At height 4 nothing grows and the name stays at x 50. At height 2
// it is drawn twice as large, so its 10 wide box gains 5 on each side and its middle moves 5 along
// u, to x 55.
test.each([
  ["readable as it is", 4, 'x="50"'],
  ["twice as large as on paper", 2, 'x="55"'],
])("a name beside its thing never grows over that: %s", (_, heightIn, place) => {
  const name = { kind: "label", id: "l", layer: "TEXT", text: "TV", anchor: "middle" } as const;
  const beside = { at: { u: 46, v: 46 }, away: { u: 1, v: 0 }, size: { w: 10, h: heightIn } };
  expect(draw({ ...name, ...beside, heightIn })).toContain(place);
});

// SVG turns clockwise for positive degrees where y points down, hence -30 on the usual surface.
// The identity transform leaves v as it is, so there the angle keeps its sign, and the centre is
// 10 + 20 / 2 and 10 + 10 / 2.
test("a turned box turns counter-clockwise on every surface with v up", () => {
  const turned = { ...rect, rotate: 30 };
  expect(draw(turned)).toMatch(/rotate\(-30 /);
  const pixels = { ...pixelSurfaceOptions, transform: identityViewTransform };
  expect(draw(turned, pixels)).toMatch(/rotate\(30 20 15\)/);
  expect(draw(rect, pixels)).toMatch(/x="10" y="10"/);
});

test("lines of text stand as one block round their point, empty ones included", () => {
  const label = {
    kind: "label",
    id: "l",
    layer: "TEXT",
    at: { u: 0, v: 0 },
    anchor: "middle",
  } as const;
  const markup = draw({ ...label, text: "a\n\nb", heightIn: 10 });
  const steps = [...markup.matchAll(/dy="([^"]+)"/g)].map((match) => Number(match[1]));
  expect(steps).toEqual([-11.5, 11.5, 11.5]);
  expect(markup).toContain("> </tspan>");
  expect(draw({ ...label, text: "a", heightIn: 0.1 })).toContain('font-size="4"');
});
