/*
 * Checks the pictures of people by decoding the data URL back to SVG text and looking for the
 * groups of body and lines, and checks the rectangle they are drawn in.
 */
import { expect, test } from "vitest";
import { figureDataUrl, figureRect } from "./personFigures";

/**
 * Commas inside the SVG are escaped, so the first one ends the header.
 */
const svgOf = (url: string) => decodeURIComponent(url.slice(url.indexOf(",") + 1));
const count = (text: string, part: string) => text.split(part).length - 1;

test.each(["male", "female"] as const)("the %s figure takes its colours", (sex) => {
  const style = { figureFill: "#FFCC00", figureFillOpacity: 1 / 3, figureStroke: "red" };
  // "red" is no six-digit hex colour and falls back to the default stroke; the missing stroke
  // opacity becomes 1.
  const svg = svgOf(figureDataUrl(sex, style));
  expect(svg).toMatch(/class="figure-fill" fill="#ffcc00" fill-opacity="0.333"/);
  expect(svg).toMatch(/class="figure-line" fill="none" stroke="#1a1a1a" stroke-opacity="1"/);
});

test.each([
  ["filled", 1, 1],
  ["silhouette", 1, 0],
  ["outline", 0, 1],
] as const)("%s: %d body, %d lines", (figureType, bodies, lines) => {
  const svg = svgOf(figureDataUrl("male", { figureType }));
  expect([count(svg, '<g class="figure-fill"'), count(svg, '<g class="figure-line"')]).toEqual([
    bodies,
    lines,
  ]);
  expect(count(svg, "<g ")).toBe(count(svg, "</g>"));
  expect(svg.trimEnd().endsWith("</svg>")).toBe(true);
});

test("figures keep their proportions in a box of any width", () => {
  const { x, y, w, h } = figureRect({ x: 10, y: 0, w: 40, h: 100 }, "female");
  expect([y, h]).toEqual([0, 100]);
  // 100 * 0.25722 = 25.722, centred on 10 + 40 / 2 = 30.
  expect(w).toBeCloseTo(25.722);
  expect(x + w / 2).toBeCloseTo(30);
});
