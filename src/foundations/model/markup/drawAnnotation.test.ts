/*
 * Checks the shapes that markup is turned into: which ones an item consists of, in which order,
 * where they lie and how they are styled. A helper draws one item in a standard box and hands back
 * the shapes with shortened ids, so that the cases can speak of "line" or "cap-e". Most cases use
 * paper scale, where caps and cloud bumps are held small. The last one turns a finished list and
 * checks that its parts stay together.
 */
import { describe, expect, test } from "vitest";
import { rotatePrimitives } from "../drawing/rotatePrimitives";
import { annotationDefaults } from "./annotation";
import type { AnnotationDrawInput } from "./annotationPen";
import { drawAnnotation } from "./drawAnnotation";

/**
 * Three points are the fewest that give a polyline a face to fill.
 */
const points = [
  { u: 0, v: 0 },
  { u: 10, v: 0 },
  { u: 10, v: 10 },
];

/**
 * Draws an item in a 10 by 10 box at the origin. The item is spread last, so a case can replace
 * the box or the common settings.
 */
function draw(item: Partial<AnnotationDrawInput> & Pick<AnnotationDrawInput, "annotationType">) {
  const box = { x: 0, y: 0, w: 10, h: 10 };
  const common = { id: "a", ownerId: "a", view: "elevation", textScale: 1 } as const;
  const shapes = drawAnnotation({ ...common, ...box, ...item });
  const find = (prefix: string) => shapes.find((shape) => shape.id === `ann-${prefix}-a`);
  // Cuts off the prefix and the item's id: "ann-line-hit-a" becomes "line-hit".
  return { shapes, find, ids: shapes.map((shape) => shape.id.replace(/^ann-|-a$/g, "")) };
}

describe("what an item consists of", () => {
  test.each<[string, Parameters<typeof draw>[0], string[]]>([
    ["a line without caps", { annotationType: "line" }, ["line", "line-hit"]],
    [
      "an arrow has its head without asking",
      { annotationType: "arrow" },
      ["line", "line-hit", "cap-e"],
    ],
    [
      "a polyline never has caps",
      { annotationType: "polyline", points, startCap: "arrow", endCap: "arrow", fillNone: true },
      ["line", "line-hit"],
    ],
    [
      "a filled polyline",
      { annotationType: "polyline", points },
      ["poly-fill", "line", "line-hit"],
    ],
    ["a picture still missing", { annotationType: "graphic" }, ["graphic"]],
    [
      "a picture",
      { annotationType: "graphic", imageDataUrl: "data:image/png;base64,AA==" },
      ["graphic-img", "graphic"],
    ],
    [
      "a square tag is its own target",
      { annotationType: "tag", tagStyle: "square" },
      ["tag", "tag-lbl"],
    ],
    ["a round tag has a target", { annotationType: "tag" }, ["tag", "tag-hit", "tag-lbl"]],
    [
      "a callout with an arrow",
      { annotationType: "callout", leaderCap: "arrow" },
      ["callout-box", "callout-lbl", "callout-lead", "callout-cap"],
    ],
    [
      "a measured polyline",
      {
        annotationType: "polyline",
        points,
        measure: { kind: "length", startEnd: "none", endEnd: "none" },
      },
      ["measure-box", "measure-line", "measure-lbl"],
    ],
  ])("%s", (_, item, ids) => {
    // The order counts as well as the names, since later shapes lie on top: the fill of a polyline
    // has to come before its line.
    expect(draw(item).ids).toEqual(ids);
  });
});

test.each(["line", "polygon"] as const)("a level %s has a box that is not flat", (type) => {
  // The height of 0.02 is raised to 0.25, the least that pathBox allows.
  expect(draw({ annotationType: type, h: 0.02 }).find(`${type}-hit`)).toMatchObject({ h: 0.25 });
});

// Without points the arc starts as a level line at half the height, v = 5. Its third point lies
// half the height above the middle of that line, at v = 10.
test("an arc without points bulges over its box", () => {
  expect(draw({ annotationType: "arc" }).find("arc")).toMatchObject({
    points: [
      { u: 0, v: 5 },
      { u: 10, v: 5 },
      { u: 5, v: 10 },
    ],
  });
});

describe("a callout", () => {
  const callout = { annotationType: "callout", w: 10, h: 4 } as const;

  // The box reaches 5 to either side of its centre and 2 up and down, so a tip at (1, 0) from the
  // centre would be covered by it.
  test("whose tip lies under its box points to the usual place", () => {
    const hidden = draw({ ...callout, leaderEnd: { u: 1, v: 0 } }).find("callout-lead");
    expect(hidden).toEqual(draw(callout).find("callout-lead"));
  });

  // Tip and bend are given from the centre of the box, here (5, 2). The bend at (20, 0) thus lands
  // on (25, 2) and the tip on (25, 22), while the line starts in the middle of the right side.
  test("with a bend leaves its box towards the bend", () => {
    const leader = { leaderEnd: { u: 20, v: 20 }, leaderElbow: { u: 20, v: 0 } };
    expect(draw({ ...callout, ...leader }).find("callout-lead")).toMatchObject({
      points: [
        { u: 10, v: 2 },
        { u: 25, v: 2 },
        { u: 25, v: 22 },
      ],
    });
  });

  test("drawn dashed keeps a solid leader", () => {
    const { find } = draw({ ...callout, strokeStyle: "dashed" });
    expect([find("callout-box")?.style, find("callout-lead")?.style]).toEqual(["dashed", "solid"]);
  });
});

// Both lines run level, so the extent of the head along u is its length. The arrow's head comes to
// 0.8 and the callout's to 0.35.
test.each([
  ["an arrow", "cap-e", { annotationType: "arrow", points: points.slice(0, 2) }],
  ["a callout", "callout-cap", { annotationType: "callout", leaderEnd: { u: -15, v: 0 } }],
] as const)("%s on a sheet has a small head, however large it is", (_, prefix, item) => {
  const head = draw({ ...item, w: 10, h: 1, leaderCap: "arrow" }).find(prefix);
  const across = head?.kind === "polygon" ? head.points.map(({ u }) => u) : [];
  expect(Math.max(...across) - Math.min(...across)).toBeLessThan(1);
});

test("a wide cloud on a sheet stays near its box", () => {
  const cloud = draw({ annotationType: "cloud", w: 5, h: 16 }).find("cloud");
  const bumps = (cloud?.kind === "polygon" && cloud.bumps) || [];
  // The box starts at u = 0, so no crown may stand out to its left by 1 or more.
  expect(Math.min(...bumps.map(({ crown }) => crown.u))).toBeGreaterThan(-1);
});

describe("style", () => {
  // An opacity just short of 1 gives the plain colour, not an rgba value. Text without a colour of
  // its own takes the opacity of the lines along with their colour.
  test.each([
    ["its own colour and opacity", { textColor: "#ff0000", textOpacity: 0.5 }, "rgba(255,0,0,0.5)"],
    ["its own colour, all but opaque", { textColor: "#ff0000", textOpacity: 0.9995 }, "#ff0000"],
    ["the colour of the lines", { stroke: "#00ff00", strokeOpacity: 0.5 }, "rgba(0,255,0,0.5)"],
  ])("text takes %s", (_, style, color) => {
    expect(draw({ annotationType: "text", ...style }).find("text-lbl")).toMatchObject({ color });
  });

  test("an arrow head without fill is as solid as its line, a filled one as the fill", () => {
    const arrow = { annotationType: "arrow", fillOpacity: 0.35 } as const;
    // The 0.35 of the item must not reach a head that is filled with the line's colour.
    expect(draw({ ...arrow, fillNone: true }).find("cap-e")).toMatchObject({ fillOpacity: 1 });
    expect(draw(arrow).find("cap-e")).toMatchObject({ fill: "#ffffff", fillOpacity: 0.35 });
  });
});

describe("a tag key", () => {
  const entry = (id: string, note = "") => ({ id, chars: id, tagStyle: "circle", note }) as const;
  const key = {
    ...annotationDefaults("tagKey", "plan"),
    legendEntries: [entry("A"), entry("B", "Display"), entry("C")],
    textSize: 72,
    w: 20,
  };
  // Picks the note labels out of the drawn legend; checking the kind as well lets the tests read
  // their text and position.
  const rows = (h: number, yDown = false) =>
    draw({ ...key, h, yDown }).shapes.flatMap((shape) =>
      shape.kind === "label" && shape.id.includes("-note-") ? [shape] : [],
    );

  test("runs from the top down on every surface", () => {
    const [first, second] = rows(10);
    // With v growing upwards the first row has the larger v; with yDown it has the smaller one.
    expect(first?.at.v).toBeGreaterThan(second?.at.v as number);
    const [upper, lower] = rows(10, true);
    expect(upper?.at.v).toBeLessThan(lower?.at.v as number);
  });

  test("shows as many rows as fit, but always the first", () => {
    // An entry without a note shows a dash, so its row is not left blank.
    expect(rows(10).map((row) => row.text)).toEqual(["—", "Display", "—"]);
    expect(rows(4)).toHaveLength(2);
    expect(rows(0.5)).toHaveLength(1);
  });
});

// The centre (5, 2) of the box turns to (-2, 5). The box keeps its 10 by 4 and is stored upright
// around the new centre, from (-7, 3), with the angle beside it; the label moves to the same
// centre.
test("turning finished shapes keeps their size and moves what belongs together", () => {
  const { shapes, find } = draw({ annotationType: "text", w: 10, h: 4 });
  // Works on the shapes in place, which is why find sees the turned ones afterwards.
  rotatePrimitives(shapes, 0, 0, 90);
  expect(find("text-box")).toMatchObject({ w: 10, h: 4, rotate: 90, x: expect.closeTo(-7), y: 3 });
  expect(find("text-lbl")).toMatchObject({ rotate: 90, at: { u: expect.closeTo(-2), v: 5 } });
});
