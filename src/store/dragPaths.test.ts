/*
 * Drags plan items once straight to an end point and once by a detour, and expects the same plan
 * documents and wall elevations from both. `beforeEach` draws a fresh room, whose ids the entries
 * of `drags` read when they run. Each drag is one gesture between `beginChange` and `endChange`,
 * so a single undo brings the start back for the next way.
 */
import { beforeEach, expect, test } from "vitest";
import { add, markSideWall, taggedWall } from "../../tests/fixtures/markedWalls";
import type { Id } from "../foundations/model/scene";
import { editorStore } from "./editorStore";

/** A drag comes to what its end says, in all drawings: the way of the pointer leaves nothing behind. */

const store = editorStore.getState;

/** A marked wall with a box and its conduit, and another wall beside it */
function drawRoom(): { tag: Id; box: Id } {
  store().newProject();
  store().setActiveView("plan");
  const { tag } = taggedWall();
  const box = add("box-2gang", { view: "plan", u: 40, v: 2 });
  markSideWall();
  store().setActiveView("elevation");
  store().addStubToPoint(`elev-from-${box}`, { view: "elevation", u: -20, v: 114 });
  store().setActiveView("plan");
  return { tag, box };
}

let room: ReturnType<typeof drawRoom>;
beforeEach(() => {
  room = drawRoom();
});

/**
 * `u` and `v` count from the press, not from the last move. The angles are twice `u`: the detour
 * passes 260 degrees at 130 and ends at 180 or 24.
 */
const drags = {
  "a box past another wall": (u: number, v: number) =>
    store().dragBy(room.box, { view: "plan", du: u, dv: v }),
  "a marker": (u: number, v: number) =>
    store().updatePlanWallTag(room.tag, { center: { x: 60 + u, y: v } }),
  "the turn of a marker": (u: number) => store().updatePlanWallTag(room.tag, { bearingDeg: 2 * u }),
  "the view of a marker": (u: number) =>
    store().updatePlanWallTag(room.tag, { viewRotationDeg: 2 * u }),
};

test.each(Object.entries(drags))("%s, dragged about", (_name, drag) => {
  const drawn = () => {
    const { planDocuments, wallElevations } = store().scene;
    return JSON.parse(JSON.stringify({ planDocuments, wallElevations }, rounded));
  };
  const dragAlong = (...ways: [number, number][]) => {
    store().beginChange();
    for (const [u, v] of ways) drag(u, v);
    store().endChange();
  };
  const before = drawn();
  for (const end of [
    [90, 0],
    [12, 6],
  ] as const) {
    dragAlong([...end]);
    const atOnce = drawn();
    store().undo();
    dragAlong([30, 40], [70, 90], [130, 60], [100, 30], [...end]);
    expect(drawn()).toEqual(atOnce);
    store().undo();
  }
  // The last move is back at the press, so nothing may remain of the four before it, with no undo
  // to help.
  dragAlong([30, 40], [70, 90], [130, 60], [100, 30], [0, 0]);
  expect(drawn()).toEqual(before);
});

/**
 * Compares three decimals, so that 12.34567 counts as 12.346 and tiny differences in
 * floating-point sums don't matter.
 */
const rounded = (_key: string, value: unknown) =>
  typeof value === "number" ? Math.round(value * 1000) / 1000 + 0 : value;
