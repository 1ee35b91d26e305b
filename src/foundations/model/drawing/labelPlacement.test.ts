/*
 * Pins down where placeLabels puts the label of a box as the room around it is taken step by step:
 * beside the box, at a corner, farther out, and at last over an obstacle. Most cases use one 10 by
 * 10 box, the text "1001" and a height of 6, which makes a label about 11.85 wide. Positions and
 * leaders are both checked, as a label close beside its box needs no leader.
 */
import { describe, expect, test } from "vitest";
import { placeLabels } from "./labelPlacement";

const boxA = { x: 0, y: 0, w: 10, h: 10 };
const boxB = { x: 11, y: 0, w: 10, h: 10 };
const textHeight = () => 6;
const request = (id: string, text: string, box = boxA) => ({ id, text, box, color: "#111827" });

test("labels of neighbours make room for each other", () => {
  const requests = [request("a", "1001"), request("b", "1002", boxB)];
  const { labels, leaders, boxes } = placeLabels(requests, [boxA, boxB], textHeight);
  // Side by side above their boxes, the first label would end at 10.92 and the second begin at
  // 10.08. So the second goes to the right: 21 + 1.75 + 11.85 / 2 ≈ 28.674.
  expect(labels.map(({ at }) => [at.u, at.v].map((n) => Number(n.toFixed(3))))).toEqual([
    [5, 14.75],
    [28.674, 5],
  ]);
  expect(boxes.map(({ w }) => Number(w.toFixed(4)))).toEqual([11.8477, 11.8477]);
  expect(leaders).toEqual([]);
});

describe("when the sides are taken", () => {
  // Each obstacle starts 1 off the box, less than the 1.75 that a label keeps from it.
  const sides = [
    { x: -20, y: 0, w: 19, h: 10 },
    { x: 11, y: 0, w: 19, h: 10 },
    { x: 0, y: 11, w: 10, h: 19 },
    { x: 0, y: -20, w: 10, h: 19 },
  ];

  test("a label goes to a corner, with a leader to the nearest corner of its box", () => {
    const { leaders, boxes } = placeLabels([request("a", "1001")], sides, textHeight);
    expect(boxes[0]).toMatchObject({ x: 11.75, y: 11.75 });
    expect(leaders[0]?.points).toEqual([
      { u: 11.25, v: 11.25 },
      { u: 10, v: 10 },
    ]);
  });

  test("a label of something behind a display stands there, clear of its outline", () => {
    const display = { x: -4, y: -10, w: 40, h: 25 };
    const { boxes, leaders } = placeLabels([request("a", "1001")], [boxA, display], textHeight);
    expect([boxes[0]?.x, leaders.length]).toEqual([11.75, 0]);
  });

  test("behind a display without room for it, a label stands beside the display", () => {
    const display = { x: -2, y: -2, w: 14, h: 14 };
    const { boxes, leaders } = placeLabels([request("a", "1001")], [boxA, display], textHeight);
    // The display ends at 12, and the label keeps the same 1.75 from it.
    expect(boxes[0]).toMatchObject({ y: 13.75 });
    expect(leaders[0]?.points.at(-1)).toEqual({ u: 5, v: 10 });
  });

  const corners = [-14, 11].flatMap((x) => [-14, 11].map((y) => ({ x, y, w: 13, h: 13 })));

  test("a label that is shut in stands a bit farther away, with a leader", () => {
    const { boxes, leaders } = placeLabels(
      [request("a", "1001")],
      [...sides, ...corners],
      textHeight,
    );
    expect(boxes[0]).toMatchObject({ x: 27.25, y: 27.25 });
    expect(leaders).toHaveLength(1);
  });

  test("a label without any free place stands where it meets the least", () => {
    // Four strips frame the open square from -15 to 25, which the sides and corners largely fill.
    const allAround = [
      { x: -60, y: -60, w: 130, h: 45 },
      { x: -60, y: 25, w: 130, h: 45 },
      { x: -60, y: -60, w: 45, h: 130 },
      { x: 25, y: -60, w: 45, h: 130 },
    ];
    // These add to what a label would meet above and to the right, so the one on the left is
    // expected: -1.75 - 11.84765625 / 2 = -7.673828125.
    const near = [
      { x: -1, y: 12, w: 12, h: 3 },
      { x: 12, y: 1, w: 3, h: 3 },
    ];
    const taken = [...sides, ...corners, ...allAround, ...near];
    const { labels, leaders } = placeLabels([request("a", "1001")], taken, textHeight);
    expect(labels[0]?.at).toEqual({ u: -7.673828125, v: 5 });
    expect(leaders).toEqual([]);
  });
});

test("a place that only touches an obstacle is free", () => {
  // The label above the box spans 11.75 to 17.75, exactly where this obstacle begins.
  const touching = { x: -20, y: 17.75, w: 50, h: 5 };
  const { labels } = placeLabels([request("a", "1001")], [touching], textHeight);
  expect(labels[0]?.at.v).toBe(14.75);
});
