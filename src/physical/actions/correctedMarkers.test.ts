/*
 * Checks that a wall marker which was drawn or moved wrongly and then put right leaves plans and
 * elevations as a right first stroke would have. The tests mark walls at a given x, add parts near
 * them, run a slip and its correction through the store, and compare what the scene holds before
 * and after. Strokes go through small helpers that act like separate drags, and a snapshot of the
 * drawings makes two states comparable. One store serves all tests, so a new project has to be
 * opened before each.
 */
import { beforeEach, expect, test } from "vitest";
import {
  add,
  dragOnPlan,
  markWall,
  onPlan,
  place,
  plan,
} from "../../../tests/fixtures/markedWalls";
import type { Id, Point, WallTag } from "../../foundations/model/scene";
import { editorStore } from "../../store/editorStore";

/** Who puts a marker right that he has just drawn or moved finds all as if he had hit it at once. */

const store = editorStore.getState;
/**
 * The cast hides a missing marker: an unknown id gives undefined, and the test then fails where a
 * field of it is read.
 */
const tag = (id: Id) => plan()?.wallTags.find((one) => one.id === id) as WallTag;

/** Marks a stretch of a wall at x that runs along y, and is seen from the left or the right. */
function mark(
  x: number,
  circle: "left" | "right",
  { y = 0, ...link }: { y?: number; wallElevationId?: Id } = {},
): Id {
  return markWall({ center: { x, y }, bearingDeg: circle === "left" ? 90 : -90, ...link }).tagId;
}

function addTurned(part: string, { x, y }: Point, planRotation: number): Id {
  const id = add(part, { view: "plan", u: x, v: y });
  store().updateComponent(id, { rotationDeg: planRotation });
  return id;
}

/**
 * Each patch gets its own begin and end, as separate drags do, so an undo afterwards takes back
 * the last patch alone.
 */
function drag(id: Id, ...ways: Partial<WallTag>[]) {
  for (const patch of ways) {
    store().beginChange();
    store().updatePlanWallTag(id, patch);
    store().endChange();
  }
}

/** Everything on plans and walls, as it stands there */
const room = () => {
  // Plans come before elevations. The test with two plans relies on this order when it takes the
  // first two lists.
  const { planDocuments = [], wallElevations = [] } = store().scene;
  const drawings = [...planDocuments, ...wallElevations];
  // Ids are left out and rows are sorted, so an item that was made anew or has another position in
  // the list still counts as the same when make, model, place and turn agree. A missing rotation
  // counts as 0.
  return drawings.map(({ components }) =>
    components
      .map((item) => [item.make, item.model, ...place(item), item.rotationDeg ?? 0].join(" "))
      .sort(),
  );
};

beforeEach(() => {
  store().newProject();
  store().setActiveView("plan");
});

test("a face of a partition that was marked from its back takes nothing from there once the circle is right", () => {
  // Four things stand at x between -2 and 1.3 and are turned by 90. The last one, at 7.27, is
  // beyond the marker at 6 and turned the other way.
  const things = [
    ["qsys-tsc-70-g3", { x: -1.3, y: 40 }, 90],
    ["generic-65", { x: -2, y: -20 }, 90],
    ["box-2gang", { x: 1.3, y: 10 }, 90],
    ["speaker-jbl-control-26c", { x: -1, y: -50 }, 90],
    ["qsys-tsc-70-g3", { x: 7.27, y: 30 }, -90],
  ] as const;
  const ids = things.map(([part, at, turn]) => addTurned(part, at, turn));
  const before = ids.map((id) => place(onPlan(id)));
  const marker = mark(6, "left");
  drag(marker, { bubbleOffset: { x: 60, y: 0 } });
  const after = ids.map((id) => place(onPlan(id)));
  expect(after).toEqual(before);
  // One item belongs on the newest elevation. More would mean that things from the far side had
  // come along.
  expect(store().scene.wallElevations?.at(-1)?.components).toHaveLength(1);
});

test("what hangs a little off its wall goes along with that, though both faces were marked from behind", () => {
  const things = ["generic-65", "box-2gang"].map((part, i) =>
    add(part, { view: "plan", u: -9, v: 60 * i - 30 }),
  );
  const middles = () => things.map((id) => place(onPlan(id))[0] ?? 0);
  const depths = things.map((id) => onPlan(id)?.size.d ?? 0);
  for (const [i, id] of things.entries()) {
    // Half the depth is taken off, so the side towards the wall lies at -6.5 for either part, 1.5
    // short of the marker at -5. A depth of 4 would put the middle at -8.5.
    const pos = { x: -6.5 - (depths[i] ?? 0) / 2, y: 60 * i - 30, z: 48 };
    store().updatePlacement(id, { type: "absolute", pos });
  }
  // Both circles start between the two faces, right of -5 and left of 0. The next two drags bring
  // them outside.
  const [left, right] = [mark(-5, "right"), mark(0, "left")];
  drag(left, { bubbleOffset: { x: -60, y: 0 } });
  drag(right, { bubbleOffset: { x: 60, y: 0 } });
  // Read after both circles are right, so the difference shows the move of the wall alone: from -5
  // to 1 is 6.
  const before = middles();
  store().updatePlanWallTag(left, { moveItemsWithTag: true });
  drag(left, { center: { x: 1, y: 0 } });
  expect(middles().map((x, i) => x - (before[i] ?? 0))).toEqual([6, 6]);
});

// Each case gets the marker's id and the tag as it was before the slip, from which it takes the
// values to put back.
test.each<[string, (id: Id, was: WallTag) => void]>([
  [
    "dragged into the room and back",
    (id, { center }) => drag(id, { center: { x: center.x + 60, y: center.y + 20 } }, { center }),
  ],
  [
    "seen from its back and again from the room",
    (id, { bubbleOffset }) =>
      drag(id, { bubbleOffset: { x: -(bubbleOffset?.x ?? 0), y: 10 } }, { bubbleOffset }),
  ],
  [
    "turned and turned back",
    (id, { bearingDeg }) => drag(id, { bearingDeg: bearingDeg + 90 }, { bearingDeg }),
  ],
  [
    "linked to the wrong wall and back",
    (id, { wallElevationId }) => {
      const others = store().scene.wallElevations?.filter((wall) => wall.id !== wallElevationId);
      store().assignPlanWallTagElevation(id, others?.[0]?.id);
      store().assignPlanWallTagElevation(id, wallElevationId);
    },
  ],
  [
    "moved, seen from its back, moved once more with that undone, and put right in two steps",
    (id, { center, bubbleOffset }) => {
      drag(id, { center: { x: center.x + 5, y: 0 } }, { bubbleOffset: { x: -60, y: 0 } });
      drag(id, { center: { x: center.x, y: 90 } });
      // Takes back the drag to y 90 alone. The move by 5 and the turned circle remain to be put
      // right.
      store().undo();
      drag(id, { bubbleOffset }, { center });
    },
  ],
  [
    "linked one press too far by the arrow keys and back",
    (id, { wallElevationId }) => {
      store().assignPlanWallTagElevation(id, store().scene.wallElevations?.[0]?.id);
      // An unrelated edit in between, so the correction doesn't follow directly on the slip.
      store().updatePlanWallTag(id, { labelTop: "7" });
      store().assignPlanWallTagElevation(id);
      store().assignPlanWallTagElevation(id, wallElevationId);
    },
  ],
])(
  "of two equal rooms back to back with another one, a marker that is %s changes nothing",
  (_, slip) => {
    mark(-5, "left");
    // Makes the rooms equal: this item is 2 from its wall, at -7 beside -5, and the next one is 2
    // from its own, at 2 beside 0.
    add("generic-65", { view: "plan", u: -7, v: 0 });
    const marker = mark(0, "right");
    add("generic-65", { view: "plan", u: 2, v: 10 });
    add("ma-bgr-series", { view: "plan", u: 12, v: 35 });
    // A second marker shows the same elevation far away, so a slip of the first one could reach
    // this place as well.
    mark(240, "right", { wallElevationId: tag(marker).wallElevationId });
    const before = room();
    const steps = store().past.length;
    slip(marker, tag(marker));
    // An elevation that a slip leaves empty doesn't count here. After the undo nothing is
    // filtered, so it must be gone by then.
    expect(room().filter((items) => items.length > 0)).toEqual(before);
    while (store().past.length > steps) store().undo();
    expect(room()).toEqual(before);
  },
);

test("the elevation that was opened since a marker was drawn stays open when that is put right", () => {
  const first = tag(mark(0, "right")).wallElevationId;
  const second = mark(300, "right");
  store().setActiveWallElevationId(first);
  drag(second, { center: { x: 290, y: 5 } });
  expect(store().scene.activeWallElevationId).toBe(first);
});

test("a new marker that is linked at once finds what was copied from its wall", () => {
  const first = tag(mark(0, "right")).wallElevationId;
  const box = add("box-1gang", { view: "plan", u: 0, v: 10 });
  store().select(box);
  store().copySelection();
  store().pasteClipboard();
  const [copy = ""] = store().selectedIds;
  const [, y = 0] = place(onPlan(copy));
  // Brings the copy to y 510, which is 10 from the new marker at 500, just as the original is 10
  // from the first marker at 0.
  dragOnPlan(copy, 0, 510 - y);
  store().assignPlanWallTagElevation(mark(0, "right", { y: 500 }), first);
  // The plan has both boxes, one elevation shows them as a single item, and the other elevation is
  // empty.
  expect(room().map((items) => items.length)).toEqual([2, 1, 0]);
});

test("a wall that another plan marks, too, is seen from its back on both once the circle of a new marker is there", () => {
  const first = tag(mark(0, "right")).wallElevationId;
  add("box-1gang", { view: "plan", u: 0, v: 30 });
  const planDocumentId = store().addPlanDocument();
  const { tagId } = markWall({ planDocumentId, wallElevationId: first, bearingDeg: -90 });
  drag(tagId, { bubbleOffset: { x: -60, y: 0 } });
  const [floor, ceiling] = room();
  expect(floor?.map((item) => item.split(" ").slice(-4))).toEqual(
    ceiling?.map((item) => item.split(" ").slice(-4)),
  );
  expect(place(plan()?.components[0])[1]).toBe(30);
});

test("both faces of a partition find their own elevations again, though the first is drawn from its other end", () => {
  for (const [x, turn] of [
    [-9, 90],
    [3.5, -90],
  ] as const) {
    addTurned("generic-50", { x, y: 0 }, turn);
  }
  const markers = [mark(-6, "left"), mark(0, "right")];
  const walls = markers.map((id) => tag(id).wallElevationId);
  const before = room();
  for (const id of markers) store().removePlanWallTag(id);
  // The faces are marked in the other order than before, and this one with the opposite bearing.
  // Each must still meet the elevation it had.
  expect(tag(mark(0, "left")).wallElevationId).toBe(walls[1]);
  expect(tag(mark(-6, "left")).wallElevationId).toBe(walls[0]);
  expect(room()).toEqual(before);
});
