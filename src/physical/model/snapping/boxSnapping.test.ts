/*
 * Moves a box, and then a background, by small round numbers and checks the corrected move, in
 * places together with the guides drawn for it.
 */
import { expect, test } from "vitest";
import { snapBackgroundToPage, snapBoxToGuides } from "./boxSnapping";

const box = { x: 20, y: 30, w: 10, h: 10 };

test("the floor wins over a nearer edge of another box", () => {
  const shelf = { x: 50, y: 1, w: 10, h: 4 };
  // The bottom comes to 0.9, only 0.1 below the shelf's edge, yet it drops to 0. The guide runs 2
  // past zero and 2 past the moved right edge at 30.1.
  const snapped = snapBoxToGuides(box, [shelf], { du: 0.1, dv: -29.1 }, { tolerance: 2 });
  expect(snapped).toMatchObject({ du: 0.1, dv: -30 });
  expect(snapped.guides).toEqual([{ from: { u: -2, v: 0 }, to: { u: 32.1, v: 0 } }]);
});

test("of two equally near boxes the later one is lined up with", () => {
  const [before, after] = [
    { x: 41, y: 200, w: 30, h: 1 },
    { x: 39, y: 100, w: 30, h: 1 },
  ];
  // The left edge comes to 40, which is 1 away from both 41 and 39; an equal gap replaces the one
  // found before.
  const snapped = snapBoxToGuides(box, [before, after], { du: 20, dv: 5 }, { tolerance: 2 });
  expect(snapped.du).toBe(19);
  expect(snapped.guides).toEqual([{ from: { u: 39, v: 33 }, to: { u: 39, v: 103 } }]);
});

test("a left edge near zero snaps only where the view asks for it", () => {
  const move = { du: -19, dv: 50 };
  expect(snapBoxToGuides(box, [], move, { tolerance: 2 })).toEqual({ ...move, guides: [] });
  const inSection = snapBoxToGuides(box, [], move, { tolerance: 2, leftToZero: true });
  expect(inSection.du).toBe(-20);
});

test("a background comes home in the middle of its page", () => {
  const background = { minU: 0, maxU: 10, minV: 0, maxV: 10 };
  const page = { minU: 0, maxU: 20, minV: 0, maxV: 20 };
  const snap = (du: number, dv: number) =>
    snapBackgroundToPage(background, page, { du, dv, tolerance: 1 });
  // The centre lands at 10.5 and 9.5, half an inch off on each axis. In the next call only the
  // left edge at 0.4 is within reach, so it is not home.
  expect(snap(5.5, 4.5)).toMatchObject({ du: 5, dv: 5, home: true });
  expect(snap(0.4, 3)).toMatchObject({ du: 0, dv: 3, home: false });
});
