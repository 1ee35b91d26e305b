/*
 * Moves wall markers over a plan and checks two things after each move: which items the elevation
 * of the marker shows, and whether the items on the plan kept their position and turn. The markers
 * and their walls come from shared fixtures, and the plan is in front from the start because
 * positions are read from it. An item on a wall is known by the id `elev-from-` followed by the id
 * of its original on the plan.
 */
import { beforeEach, expect, test } from "vitest";
import {
  add,
  dragOnPlan,
  itemsOf,
  markSideWall,
  onPlan,
  place,
  plan,
  taggedWall,
} from "../../../tests/fixtures/markedWalls";
import type { Id, UvPoint } from "../../foundations/model/scene";
import { editorStore } from "../../store/editorStore";

/** A marker that is moved changes what its elevation shows, not what stands on the plan. */

const store = editorStore.getState;
/**
 * Leaves out the height and counts a missing rotation as 0, so that poses taken before and after a
 * move can be compared as plain lists.
 */
const pose = (id: Id) => [...place(onPlan(id)).slice(0, 2), onPlan(id)?.rotationDeg ?? 0];

/**
 * The points are stops of one drag: everything between `beginChange` and `endChange` belongs
 * together, and what the marker meets halfway is not yet where it ends.
 */
function dragMarker(tag: Id, ...ways: UvPoint[]): void {
  store().beginChange();
  for (const { u, v } of ways) store().updatePlanWallTag(tag, { center: { x: u, y: v } });
  store().endChange();
}

beforeEach(() => {
  store().newProject();
  store().setActiveView("plan");
});

test("loudspeakers over which a marker is dragged, and back, stay as they were", () => {
  const { tag } = taggedWall();
  const speaker = add("speaker-jbl-control-26c", { view: "plan", u: 60, v: 80 });
  store().setComponentRotation(speaker, 90);
  const before = pose(speaker);
  dragMarker(tag, { u: 60, v: 70 });
  expect(itemsOf("elev-default")).toContain(`elev-from-${speaker}`);
  expect(pose(speaker)).toEqual(before);
  dragMarker(tag, { u: 60, v: 0 });
  expect(pose(speaker)).toEqual(before);

  // Even a marker that takes its items along must leave this one. The drag starts 80 inches away
  // from the loudspeaker and merely passes it.
  store().updatePlanWallTag(tag, { moveItemsWithTag: true });
  dragMarker(tag, { u: 60, v: 70 }, { u: 60, v: 140 }, { u: 90, v: 0 });
  expect(pose(speaker)).toEqual(before);
});

test("a marker that is moved a little into its room keeps what is behind its line now", () => {
  const { tag } = taggedWall();
  add("speaker-jbl-control-26c", { view: "plan", u: 60, v: 2 });
  const panel = add("qsys-tsc-70-g3", { view: "plan", u: 90, v: 2 });
  // Most symbols look alike from both sides.
  store().setComponentRotation(panel, 180);
  const before = itemsOf("elev-default");
  // The two added here, and one that the marked wall brings with it.
  expect(before).toHaveLength(3);
  // The line now lies an inch beyond both middles at 2, so the items are behind it, and one of
  // them is turned round as well. Neither may drop out of the elevation.
  dragMarker(tag, { u: 60, v: 3 });
  expect(itemsOf("elev-default")).toEqual(before);
});

test("a display that was turned for a curved desk stays so before any marker, until it is dragged to a wall", () => {
  const display = add("generic-65", { view: "plan", u: 60, v: 6 });
  store().setComponentRotation(display, 35);
  const before = pose(display);
  taggedWall();
  expect(pose(display)).toEqual(before);
  store().setComponentRotation(display, 90);
  markSideWall();
  // The offsets are added to 60 and 6, which gives 196 and 96. The side wall then draws the
  // display on to 198.25, while its turn of 90 stays.
  dragOnPlan(display, 136, 90);
  expect(pose(display)).toEqual([198.25, 96, 90]);
});

test("a second marker near a row of racks leaves the last one in the row", () => {
  taggedWall();
  const racks = [30, 52, 74].map((u) => add("ma-bgr-series", { view: "plan", u, v: 14 }));
  // Their middles stand further out than a marker sees.
  store().dragByMany(racks, { view: "plan", du: 0, dv: 10 });
  store().endChange();
  const before = racks.map(pose);
  const { elevation: side } = markSideWall({ x: 84, y: 40 });
  const inRow = racks.map((id) => `elev-from-${id}`);
  expect(itemsOf("elev-default")).toEqual(expect.arrayContaining(inRow));
  // The rack at 74 is near both markers, so it shows on the side wall too without leaving its row.
  expect(itemsOf(side)).toContain(inRow.at(-1));
  expect(racks.map(pose)).toEqual(before);
  expect(plan()?.wallTags).toHaveLength(2);
});

test("a wall that is copied for the next room leaves the first one its display", () => {
  const { tag } = taggedWall();
  const display = add("generic-50", { view: "plan", u: 90, v: 3 });
  const before = pose(display);
  store().selectPlanWallTag(tag);
  store().copySelection();
  store().pasteClipboard();
  const copy = plan()?.wallTags.at(-1);
  if (!copy) throw new Error("The marker was not pasted.");
  store().updatePlanWallTag(copy.id, { moveItemsWithTag: true });
  // In two goes, the first of which ends before the same wall.
  dragMarker(copy.id, { u: 80, v: 6 });
  dragMarker(copy.id, { u: 460, v: 0 });
  expect(itemsOf(copy.wallElevationId)).toHaveLength(2);
  expect(itemsOf("elev-default")).toHaveLength(2);
  expect(pose(display)).toEqual(before);
  // The copies moved by 400 in all, from 30 and 90 to 430 and 490, and the items of the first wall
  // did not.
  expect(plan()?.components.map(({ id }) => place(onPlan(id))[0])).toEqual([30, 90, 430, 490]);
});
