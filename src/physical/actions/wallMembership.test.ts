/*
 * Exercises how the editor store decides which wall elevation an item belongs to while the item,
 * or the marker of a wall on a plan, is changed. A typical test marks walls on a plan, adds items
 * there or on an elevation, changes something through the store, and then reads back ids, places
 * and messages. An item has a counterpart on the other drawing: one added on an elevation appears
 * on the plan as `plan-from-<id>`, and one added on the plan appears on the elevation as
 * `elev-from-<id>`. The active view, plan and elevation are state in the one shared store, so many
 * steps first switch them.
 */
import { beforeEach, describe, expect, test } from "vitest";
import {
  add,
  dragOnPlan,
  itemsOf,
  markSideWall,
  markWall,
  onPlan,
  onWall,
  place,
  plan,
  taggedWall,
} from "../../../tests/fixtures/markedWalls";
import { allSchematicDevices } from "../../foundations/model/editing/schematicRecords";
import type { Id, WallTag } from "../../foundations/model/scene";
import { editorStore } from "../../store/editorStore";

/**
 * This is the getter itself and not a state object, so each `store()` call reads the state as it
 * is at that moment, after whatever edits came before.
 */
const store = editorStore.getState;

// The tests share one store, so without a new project the walls and items of one test would still
// be there in the next. Beginning anew also brings back the elevation `elev-default`, which the
// tests address by its fixed id.
beforeEach(() => store().newProject());

test("an item that moves to another marked wall changes its elevation, with what hangs on it", () => {
  const { display } = taggedWall();
  store().setActiveView("elevation");
  const mount = add("chief-xtm1u", { view: "elevation", u: 30, v: 60 });
  // The mount's place is now relative to the display. That is why it has to follow when only the
  // display is dragged below.
  store().updatePlacement(mount, {
    type: "relative",
    ref: display,
    refAnchor: "back",
    selfAnchor: "front",
    offset: { x: 0, y: 0, z: 0 },
  });
  // The box is joined to the display by a conduit but not attached to it. It therefore stays on
  // the first wall, and the conduit, whose ends are then on two walls, is reported in the user
  // message.
  const box = add("box-2gang", { view: "elevation", u: -40, v: 18 });
  store().addConnection(display, box);
  store().setActiveView("plan");
  const panel = add("qsys-tsc-70-g3", { view: "plan", u: 100, v: 4 });
  const { elevation: side } = markSideWall();
  const north = "elev-default";

  dragOnPlan(`plan-from-${display}`, 165, 80);
  expect(itemsOf(north)).toEqual([box, `elev-from-${panel}`]);
  expect(itemsOf(side)).toEqual([display, mount]);
  expect(store().userMessage).toMatch("The conduit from Generic 65");
  // It hangs on the face of its new wall, turned to it, as high as before.
  expect(place(onPlan(`plan-from-${display}`))).toEqual([198.25, 81.25, 60]);
  expect(onPlan(`plan-from-${display}`)?.rotationDeg).toBe(90);

  // From (100, 4) this leads to about (195, 104), at the side wall. The change of elevation has to
  // be part of the same undo step as the drag, which the undo and redo after it show.
  dragOnPlan(panel, 95, 100);
  expect(itemsOf(north)).toEqual([box]);
  expect(itemsOf(side)).toEqual([display, mount, `elev-from-${panel}`]);
  store().undo();
  expect(itemsOf(north)).toEqual([box, `elev-from-${panel}`]);
  store().redo();

  // This leads back into the room, away from the side wall. Leaving a wall without coming to
  // another one does not take the item off the elevation it was on last.
  dragOnPlan(panel, -95, 0);
  expect(itemsOf(side)).toContain(`elev-from-${panel}`);
});

test.each([
  [
    "typed",
    (box: Id) => {
      // The position is written directly, without a drag, so the change of wall must also be
      // noticed on this path.
      store().updatePlacement(box, { type: "absolute", pos: { x: 199, y: 80, z: 18 } });
    },
  ],
  [
    "aligned",
    (box: Id) => {
      // The other box is at x 198, by the side wall, and aligning has to bring the first box over
      // to it. The test below looks for the first box on the side elevation, so it must be the one
      // that moves.
      const other = add("box-2gang", { view: "plan", u: 198, v: 120 });
      store().selectMany([box, other]);
      store().alignModelSelection("plan", "left");
    },
  ],
])("a conduit is named that loses its place when its box is %s onto another wall", (_, move) => {
  const { display } = taggedWall();
  store().setActiveView("elevation");
  const box = add("box-2gang", { view: "elevation", u: -40, v: 18 });
  store().addConnection(display, box);
  store().setActiveView("plan");
  const { elevation } = markSideWall({ x: 200, y: 60 });
  // The box was added on the elevation, so the plan knows it by the prefixed id, while the side
  // elevation is expected to hold it under its original id.
  move(`plan-from-${box}`);
  expect(itemsOf(elevation)).toContain(box);
  expect(store().userMessage).toMatch(/^The conduit from Generic 65" Display to .* lost its place/);
});

test("a conduit up above the ceiling goes with its box to another wall, and still ends there", () => {
  taggedWall();
  store().setActiveView("elevation");
  const box = add("box-2gang", { view: "elevation", u: 0, v: 18 });
  // The conduit has a free end at a point and no second device: 40 along from the box and 114
  // high. Such an end has no item to follow, so it must be carried over with the box explicitly.
  store().addStubToPoint(box, { view: "elevation", u: 40, v: 114 });
  const { elevation: side } = markSideWall();
  dragOnPlan(`plan-from-${box}`, 140, 70);
  store().setActiveWallElevationId(side);
  const [along = 0] = place(onWall(box));
  // The box was at 0 on its first wall. If it were still at 0 here, the next check could not tell
  // an end that was carried along from one that was left at 40.
  expect(along).not.toBe(0);
  // The end keeps its distance of 40 from the box, counted along the new wall, and its height of
  // 114.
  expect(store().scene.connections[0]?.toPoint).toMatchObject({ x: along + 40, z: 114 });
});

test("a conduit between two boxes goes to another wall with both", () => {
  taggedWall();
  store().setActiveView("elevation");
  const boxes = [0, 8].map((u) => add("box-2gang", { view: "elevation", u, v: 18 }));
  const [from = "", to = ""] = boxes;
  store().addConnection(from, to);
  const { elevation: side } = markSideWall();
  // Both boxes move within one change, so the conduit never has to be judged with one end on each
  // wall, as it would be if the boxes were dragged one after the other.
  store().beginChange();
  const onPlans = boxes.map((id) => `plan-from-${id}`);
  store().dragByMany(onPlans, { view: "plan", du: 140, dv: 70 });
  store().endChange();
  const walls = store().scene.wallElevations ?? [];
  // An array given to `toMatchObject` must match in length too, so this also proves that the
  // conduit is no longer on the first wall.
  expect(walls.filter(({ connections }) => connections.length > 0)).toMatchObject([{ id: side }]);
});

test("on a plan, conduits go with a wall that is turned or seen from its other side, and only with that", () => {
  store().setActiveView("elevation");
  const box = `plan-from-${add("box-2gang", { view: "elevation", u: -60, v: 18 })}`;
  store().setActiveView("plan");
  const options = { viewKind: "elevation", center: { x: 0, y: 0 }, bearingDeg: 0 } as const;
  const planDocumentId = plan()?.id ?? "";
  const { tagId } = store().placePlanWallTag({ planDocumentId, ...options, width: 200 });
  // The lectern is 80 in before the wall and serves as the counterexample: its conduit must stay
  // at (30, 120) whatever happens to the marker.
  const lectern = add("box-2gang", { view: "plan", u: 0, v: 80 });
  store().addStubToPoint(box, { view: "plan", u: 90, v: 90 });
  store().addStubToPoint(lectern, { view: "plan", u: 30, v: 120 });
  // Ends are rounded because turning by an angle leaves small fractions. A missing coordinate
  // counts as 0.
  const ends = () =>
    plan()?.connections.map(({ toPoint }) =>
      [toPoint?.x, toPoint?.y].map((at = 0) => Math.round(at)),
    );

  // Taking the circle to the other side of the line turns the direction of view round. The box
  // keeps x 60 and its depth changes sides to 1.25, while the free ends of both conduits stay
  // where they were drawn.
  store().updatePlanWallTag(tagId, { bubbleOffset: { x: 0, y: -60 } });
  expect(place(onPlan(box)).slice(0, 2)).toEqual([60, 1.25]);
  expect(ends()).toEqual([
    [90, 90],
    [30, 120],
  ]);
  store().undo();
  // The marker comes to see what it has not taken along.
  store().updatePlanWallTag(tagId, { moveItemsWithTag: true });
  // With its items taken along, the wall turns by 90 degrees about its centre (0, 0), so a point
  // (x, y) goes to (-y, x). The end at (90, 90) thus comes to (-90, 90), while the lectern's
  // conduit is left alone.
  store().updatePlanWallTag(tagId, { bearingDeg: 90 });
  expect(ends()).toEqual([
    [-90, 90],
    [30, 120],
  ]);
});

test("a box that is dragged past the end of its conduit leaves it there", () => {
  store().setActiveView("elevation");
  const box = add("box-2gang", { view: "elevation", u: 0, v: 18 });
  store().addStubToPoint(box, { view: "elevation", u: 40, v: 114 });
  store().beginChange();
  // The distances count from the start of the change, not from the previous step: the box ends at
  // 80 and not at 20 + 40 + 80 = 140. On the way it passes the conduit's end at 40, which must not
  // be pushed along.
  for (const du of [20, 40, 80]) store().dragBy(box, { view: "elevation", du, dv: 0 });
  store().endChange();
  expect(place(onWall(box))[0]).toBe(80);
  expect(store().scene.connections[0]?.toPoint?.x).toBe(40);
});

test("a box that is set into a wall goes along it, but not out of it", () => {
  taggedWall();
  const box = add("box-2gang", { view: "plan", u: 100, v: 0 });
  // Of the drag by (-10, 7) only the part along the wall takes effect: x goes from 100 to 90,
  // while the depth stays at -1.25, behind the face. Both drawings must agree on that depth.
  dragOnPlan(box, -10, 7);
  expect(place(onPlan(box))).toEqual([90, -1.25, 18]);
  expect(place(onWall(`elev-from-${box}`))).toEqual([-30, -1.25, 18]);
});

/** Something on an elevation, and a thing that is attached to it so far beside it */
function addWithAttached(elevation: Id, [carrier, attached]: [string, string], beside: number) {
  // An item is added to the active elevation, so that is set first. At the end the plan is made
  // active again, because the callers go on to drag there. The carrier's id comes first in the
  // result, and the ids are those of the elevation, without the `plan-from-` prefix.
  store().setActiveWallElevationId(elevation);
  store().setActiveView("elevation");
  const ref = add(carrier, { view: "elevation", u: 0, v: 60 });
  const id = add(attached, { view: "elevation", u: beside, v: 60 });
  const offset = { x: beside, y: 0, z: 0 };
  store().updatePlacement(id, {
    ...{ type: "relative", ref, refAnchor: "front", selfAnchor: "back", offset },
  });
  store().setActiveView("plan");
  return [ref, id];
}

test("a display goes to the next wall with its mount, and turns alike", () => {
  const { wallElevationId: front } = markWall({ center: { x: 0, y: 80 }, bearingDeg: 180 });
  const { elevation: side } = markSideWall({ x: 100, y: 0 });
  const ids = addWithAttached(front, ["chief-xtm1u", "generic-65"], 0);
  const [mount, display] = ids.map((id) => `plan-from-${id}`);
  // Only the mount is dragged. The display is attached to it and has to arrive through that
  // relation.
  dragOnPlan(mount ?? "", 98, -70);
  expect([front, side].map(itemsOf)).toEqual([[], ids]);
  const [x = 0, y = 0] = place(onPlan(mount ?? ""));
  // The side wall is seen from smaller x, so a display that is 2.5 in before its mount has an x
  // that is 2.5 less and the same y. Had the pair moved without turning, the offset would still
  // lie along y.
  expect(place(onPlan(display ?? "")).slice(0, 2)).toEqual([expect.closeTo(x - 2.5), y]);
  expect([mount, display].map((id = "") => onPlan(id)?.rotationDeg)).toEqual([90, 90]);
});

test("what is moved in the middle of the room stays on its elevation, with what is attached to it", () => {
  const { wallElevationId } = markWall({ width: 200 });
  markSideWall({ x: 13, y: 0 });
  const ids = addWithAttached(wallElevationId, ["generic-65", "canon-cr-n500"], 30);
  const places = () => ids.map((id) => place(onPlan(`plan-from-${id}`)));
  const before = places();
  // These are 21 separate drags of one inch, so the choice of wall is made anew each time. The
  // marked side wall close by must not take the items at any of these steps, and small errors must
  // not add up: both end 21 in from where they began.
  for (let i = 0; i < 21; i += 1) dragOnPlan(`plan-from-${ids[0]}`, 0, -1);
  expect(itemsOf(wallElevationId)).toEqual(ids);
  expect(places()).toEqual(before.map(([x, y = 0, z]) => [x, expect.closeTo(y - 21), z]));
});

test("loudspeakers that go through a partition together are on the elevation of its other face", () => {
  // Both markers lie on the same line and differ only in the direction from which they are seen, 0
  // and 180 degrees. Position along the wall therefore cannot tell them apart, only the side on
  // which an item is.
  const faces = [0, 180].map((bearingDeg) => markWall({ bearingDeg }).wallElevationId);
  store().setActiveWallElevationId(faces[0] ?? "");
  store().setActiveView("elevation");
  const ids = ["speaker-jbl-control-26c", "apart-cm3t"].map((id, i) =>
    add(id, { view: "elevation", u: 40 * i, v: 60 }),
  );
  store().setActiveView("plan");
  const onPlans = ids.map((id) => `plan-from-${id}`);
  store().beginChange();
  store().dragByMany(onPlans, { view: "plan", du: 0, dv: -12 });
  store().endChange();
  expect(faces.map(itemsOf)).toEqual([[], ids]);
});

test("a rack that was placed on the plan goes along on its elevation, though the wall is marked well behind it", () => {
  store().setActiveView("elevation");
  const rack = add("ma-bgr-series", { view: "elevation", u: 0, v: 30 });
  store().beginPlaceComponentOnPlan(rack, plan()?.id);
  store().placeSchematicAtPlanPoint(100, 100);
  store().assignPlanWallTagElevation(
    markWall({ center: { x: 100, y: 60 }, width: 300 }).tagId,
    "elev-default",
  );
  store().setActiveWallElevationId("elev-default");
  // The wall is marked at y 60 and the rack stands at y 100, so its depth on the elevation is 40.
  // That elevation counts from the wall's centre at x 100 in the opposite direction to the plan,
  // so x 169 becomes 100 - 169 = -69.
  dragOnPlan(plan()?.components[0]?.id ?? "", 69, 0);
  const places = [plan()?.components[0], onWall(rack)].map((item) => place(item).slice(0, 2));
  expect(places).toEqual([
    [169, 100],
    [-69, 40],
  ]);
});

test("a rack that leaves one wall of its corner takes its equipment along", () => {
  taggedWall();
  const { elevation: side } = markSideWall({ x: 120, y: 60 });
  // At (104, 14) the rack is 16 in from the side wall at x 120 and 14 in from the front wall at y
  // 0, near enough to show on both elevations.
  const rack = add("ma-bgr-series", { view: "plan", u: 104, v: 14 });
  store().setActiveWallElevationId("elev-default");
  store().setActiveView("elevation");
  const onFront = onWall(`elev-from-${rack}`);
  const [u = 0] = place(onFront);
  // The amplifiers are put at the rack's own position along the wall, so that they are mounted in
  // it. They are added on the front elevation alone, and would be lost from view if only the rack
  // went on to the side wall.
  const amplifiers = [30, 12].map((v) => add("lea-connect-702", { view: "elevation", u, v }));
  store().addConnection(amplifiers[0] ?? "", amplifiers[1] ?? "");
  store().setActiveView("plan");
  dragOnPlan(rack, 0, 60);
  const wall = store().scene.wallElevations?.find(({ id }) => id === side);
  // `rackId` holds the rack's id on the elevation, `elev-from-...`, not the one on the plan. It
  // must still fit after the move, or the equipment would no longer count as mounted.
  const inRack = wall?.components.filter(({ rackMount }) => rackMount?.rackId === onFront?.id);
  expect(inRack?.map(({ id }) => id)).toEqual(amplifiers);
  expect(wall?.connections).toHaveLength(1);
});

test("an item in the corner of two marked walls belongs to both until it leaves one", () => {
  taggedWall();
  const { elevation: side } = markSideWall({ x: 120, y: 60 });
  // The panel is put 8 in from either wall. Moving it 50 in along y takes it away from the front
  // wall, but leaves its distance to the side wall as it was.
  const panel = add("qsys-tsc-70-g3", { view: "plan", u: 112, v: 8 });
  expect(itemsOf("elev-default")).toContain(`elev-from-${panel}`);
  dragOnPlan(panel, 0, 50);
  expect(itemsOf("elev-default")).not.toContain(`elev-from-${panel}`);
  expect(itemsOf(side)).toEqual([`elev-from-${panel}`]);
});

describe("near a corner, a thing hangs on the wall at which it is put", () => {
  // Three ways to bring a part to the same point, since adding, dragging and typing each have to
  // choose the wall. The last two begin on the front wall at (40, 2), so there the part must
  // change its wall as well.
  const put = {
    added: (part: Id, u: number, v: number) => add(part, { view: "plan", u, v }),
    dragged(part: Id, u: number, v: number) {
      const id = add(part, { view: "plan", u: 40, v: 2 });
      const [x = 0, y = 0] = place(onPlan(id));
      // The part may not lie exactly where it was put, since walls can shift it to their face. The
      // distance is therefore taken from its actual place, so that the drag ends at (u, v).
      dragOnPlan(id, u - x, v - y);
      return id;
    },
    typed(part: Id, x: number, y: number) {
      const id = add(part, { view: "plan", u: 40, v: 2 });
      store().updatePlacement(id, { type: "absolute", pos: { x, y, z: 18 } });
      return id;
    },
  };

  test.each([
    ["added", "box-2gang", 16, 12],
    ["added", "qsys-tsc-70-g3", 16, 12],
    ["added", "generic-65", 50, 96],
    ["dragged", "box-2gang", 16, 12],
    ["dragged", "qsys-tsc-70-g3", 50, 96],
    ["typed", "qsys-tsc-70-g3", 16, 12],
  ] as const)("%s: %s, %d in before a wall that is seen %d in deep", (way, part, v, depth) => {
    const { tag } = taggedWall();
    // The depth decides whether the front wall could claim the part as well. At 16 in with a depth
    // of 12 it is out of reach. At 50 in with a depth of 96 it is within reach, but the side wall,
    // only 2 in away, must still win.
    store().updatePlanWallTag(tag, { depth });
    const { elevation: side } = markSideWall({ x: 120, y: 60 });
    const id = put[way](part, 118, v);
    const [x = 0, y] = place(onPlan(id));
    expect([Math.abs(x - 120) < 2, y, onPlan(id)?.rotationDeg]).toEqual([true, v, 90]);
    expect(itemsOf(side)).toEqual([`elev-from-${id}`]);
  });

  test("and stays on its own when it goes along that into the corner, or is turned there", () => {
    taggedWall();
    markSideWall({ x: 120, y: 60 });
    const panel = add("qsys-tsc-70-g3", { view: "plan", u: 100, v: 2 });
    const [, y] = place(onPlan(panel));
    // From x 100 this leads to 119, one inch from the side wall. Being nearer to that wall is not
    // enough here: a thing that slides along its own wall keeps its depth and its rotation.
    dragOnPlan(panel, 19, 0);
    expect(place(onPlan(panel)).slice(0, 2)).toEqual([119, y]);
    expect(onPlan(panel)?.rotationDeg ?? 0).toBe(0);
    dragOnPlan(panel, -9, 0);
    // Once turned by 90 degrees, the panel faces as things on the side wall do. The short drag
    // afterwards shows that this angle does not make it change walls either: x goes from 110 to
    // 108 and y is unchanged.
    store().setComponentRotation(panel, 90);
    dragOnPlan(panel, -2, 0);
    expect([...place(onPlan(panel)).slice(0, 2), onPlan(panel)?.rotationDeg]).toEqual([108, y, 90]);
  });
});

test("an elevation that has lost its marker still shows the same equipment as plan and schematic", () => {
  const { tag } = taggedWall();
  const panel = add("qsys-tsc-70-g3", { view: "plan", u: 100, v: 4 });
  // Without a marker the elevation has no place on the plan any more, but its items must still be
  // tied to their counterparts. The test goes both ways: from the schematic to the elevation, and
  // from the elevation to plan and schematic.
  store().removePlanWallTag(tag);
  store().placeComponentOnSchematic(panel);
  const [device] = allSchematicDevices(store().scene);
  store().updateSchematicDevice(device?.id ?? "", { label: "Lectern" });
  expect(onWall(`elev-from-${panel}`)?.label).toBe("Lectern");
  store().setActiveView("elevation");
  const typed = { model: "TSC-101", size: { w: 10, d: 2, h: 7 } };
  store().updateComponent(`elev-from-${panel}`, typed);
  expect(onPlan(panel)).toMatchObject(typed);
  expect(allSchematicDevices(store().scene)[0]?.partNumber).toBe("TSC-101");
});

test("who marks another wall than at first finds all where it hung", () => {
  const { tag } = taggedWall();
  const panel = add("qsys-tsc-70-g3", { view: "plan", u: 100, v: 4 });
  const before = place(onPlan(panel));
  store().removePlanWallTag(tag);
  const { elevation } = markSideWall();
  // The panel must neither jump to the newly marked wall nor turn up on its elevation merely
  // because its own wall lost the marker.
  expect(place(onPlan(panel))).toEqual(before);
  expect(itemsOf(elevation)).toEqual([]);
});

/** Markers on both faces of a wall that is so many inches thick. */
function markPartition(thickness: number) {
  // The north face lies at y 0 and is seen from larger y. The south face lies at minus the
  // thickness and is seen from the opposite side. Both run from x 0 to 120, so only the depth of
  // an item can decide between them.
  const face = { center: { x: 60, y: 0 }, bearingDeg: 0, width: 120 };
  const back = { ...face, center: { x: 60, y: -thickness }, bearingDeg: 180 };
  const planDocumentId = plan()?.id ?? "";
  const mark = (wall: typeof face) =>
    store().placePlanWallTag({ planDocumentId, viewKind: "elevation", ...wall });
  return { north: mark(face), south: mark(back) };
}

test("a partition that is turned face by face keeps its devices apart", () => {
  const { north, south } = markPartition(8);
  const display = add("generic-65", { view: "plan", u: 110, v: -9 });
  for (const [tag, bearingDeg] of [
    [north.tagId, -15],
    [south.tagId, 165],
  ] as const) {
    // The faces are turned one after the other, so for a while they are not parallel. North turns
    // about (60, 0) by -15 degrees and then passes x 110 at about y -13, which puts the display at
    // y -9 before it. It must not be claimed by north at that point.
    store().updatePlanWallTag(tag, { moveItemsWithTag: true });
    store().beginChange();
    store().updatePlanWallTag(tag, { bearingDeg });
    store().endChange();
  }
  expect(itemsOf(south.wallElevationId)).toEqual([`elev-from-${display}`]);
  expect(itemsOf(north.wallElevationId)).toEqual([]);
});

test("what hangs on one face of a partition is none of the room behind it", () => {
  const { north: one, south: other } = markPartition(5);
  const [north, south] = [one.wallElevationId, other.wallElevationId];
  const display = add("generic-65", { view: "plan", u: 60, v: -5.8 });
  const panel = add("qsys-tsc-70-g3", { view: "plan", u: 20, v: 0.8 });
  // The box is inside the wall, 4 in behind the north face but 1 in behind the south one, so it
  // belongs to the nearer south face.
  const box = add("box-2gang", { view: "plan", u: 100, v: -4 });
  expect(itemsOf(north)).toEqual([`elev-from-${panel}`]);
  expect(itemsOf(south)).toEqual([`elev-from-${display}`, `elev-from-${box}`]);

  // A drag of 8 in is more than the 5 in of the wall, so the display comes out on the other side
  // and changes its elevation.
  dragOnPlan(display, 0, 8);
  expect(itemsOf(north)).toEqual([`elev-from-${panel}`, `elev-from-${display}`]);
  expect(itemsOf(south)).toEqual([`elev-from-${box}`]);
});

test.each([
  [1, "north"],
  [3, "north"],
  [4, "north"],
  [6, "south"],
])(
  "a box that was drawn %i in behind the face of a thick wall is on one elevation",
  (away, face) => {
    store().setActiveView("plan");
    // The box is drawn before there is any marker, so the choice is made when the faces are
    // marked. With 8 in of wall, 6 in behind north is only 2 in from south. At 4 in the distances
    // are equal, and north, which is marked first, keeps the box.
    const box = add("box-2gang", { view: "plan", u: 60, v: -away });
    const { north, south } = markPartition(8);
    const faces = { north: itemsOf(north.wallElevationId), south: itemsOf(south.wallElevationId) };
    const none = { north: [], south: [] };
    // The named face replaces its empty list, so the check also covers that the other elevation
    // shows nothing.
    expect(faces).toEqual({ ...none, [face]: [`elev-from-${box}`] });
  },
);

test("a box stays in its wall when the room behind it marks the very same line", () => {
  const line = { center: { x: 60, y: 0 }, width: 120 };
  const mark = (bearingDeg: number) =>
    store().placePlanWallTag({
      ...{ planDocumentId: plan()?.id ?? "", viewKind: "elevation", bearingDeg },
      ...line,
    }).wallElevationId;
  const north = mark(0);
  // The box has to be added between the two marks. Both faces have the same line, so distance
  // cannot decide, and the box must stay with the wall that had it before the second mark.
  const box = add("box-2gang", { view: "plan", u: 100, v: 1 });
  const south = mark(180);
  expect([itemsOf(north), itemsOf(south)]).toEqual([[`elev-from-${box}`], []]);
});

test("what was dragged across the room belongs to the wall there as soon as that is marked", () => {
  taggedWall();
  const rack = add("ma-bgr-2527", { view: "plan", u: 20, v: 14 });
  expect(itemsOf("elev-default")).toContain(`elev-from-${rack}`);
  // No wall is marked yet where the rack arrives, at about (185, 104). Marking one there must then
  // take the rack over from its former elevation, not add it to a second one.
  dragOnPlan(rack, 165, 90);
  const { elevation } = markSideWall();
  expect(itemsOf("elev-default")).not.toContain(`elev-from-${rack}`);
  expect(itemsOf(elevation)).toEqual([`elev-from-${rack}`]);
});

test("what has moved to another wall meanwhile is none of a wall that is marked again", () => {
  const { tag } = taggedWall();
  const { elevation: side } = markSideWall();
  const panel = add("qsys-tsc-70-g3", { view: "plan", u: 100, v: 4 });
  // The whole marker is kept before it is removed, so that it can be placed again with the same
  // fields, its link to the elevation included.
  const north = plan()?.wallTags[0] as WallTag;
  store().removePlanWallTag(tag);
  dragOnPlan(panel, 95, 100);
  store().placePlanWallTag(north);
  expect(itemsOf("elev-default")).not.toContain(`elev-from-${panel}`);
  expect(itemsOf(side)).toEqual([`elev-from-${panel}`]);
});

test("a wall that two plans mark loses and gains items on both", () => {
  const { display } = taggedWall();
  const { elevation: side } = markSideWall();
  const floorPlan = plan()?.id ?? "";
  const ceilingPlan = store().addPlanDocument("Ceiling");
  // The ceiling plan draws the same two walls elsewhere, with the side wall at y 500 and not
  // turned. An item that changes walls on the floor plan must therefore be placed by the ceiling
  // plan's own marker, not by copied coordinates.
  for (const [wallElevationId, y] of [
    ["elev-default", 0],
    [side, 500],
  ] as const) {
    store().placePlanWallTag({
      ...{ planDocumentId: ceilingPlan, wallElevationId, viewKind: "elevation" },
      ...{ center: { x: 0, y }, bearingDeg: 0, width: 120 },
    });
  }
  store().setActivePlanDocumentId(floorPlan);
  dragOnPlan(`plan-from-${display}`, 165, 80);
  const onCeiling = store().scene.planDocuments?.[1]?.components ?? [];
  // The display is found just once, near y 502: the wall's line at 500 plus the small distance at
  // which it hangs before it.
  expect(onCeiling.map((item) => Math.round(place(item)[1] ?? 0))).toEqual([502]);
});

describe("a wall that a floor plan and a ceiling plan mark", () => {
  const wall = {
    viewKind: "elevation",
    center: { x: 0, y: 0 },
    bearingDeg: 0,
    width: 200,
  } as const;
  const plans = () => store().scene.planDocuments ?? [];
  let [display, floorTag, ceilingTag]: Id[] = [];
  // This runs after the outer `beforeEach`, so it starts from a new project. The ceiling's marker
  // is given the elevation of the first one, which makes both markers show one wall. The floor
  // plan is made active again before the display is added at (10, 3).
  beforeEach(() => {
    const [floor = ""] = plans().map(({ id }) => id);
    const marked = store().placePlanWallTag({ planDocumentId: floor, ...wall });
    const ceiling = store().addPlanDocument("Ceiling");
    const { wallElevationId } = marked;
    floorTag = marked.tagId;
    ceilingTag = store().placePlanWallTag({
      planDocumentId: ceiling,
      ...wall,
      wallElevationId,
    }).tagId;
    store().setActivePlanDocumentId(floor);
    store().setActiveView("plan");
    display = add("generic-65", { view: "plan", u: 10, v: 3 });
  });

  test("shows a thing turned alike on both, also while it is being turned", () => {
    const turns = () =>
      plans().map(({ components }) => Math.round(components[0]?.rotationDeg ?? 0));
    store().beginChange();
    for (const degrees of [20, 135]) {
      // The rotation is checked within the open change, so the other plan has to follow at once
      // and not only when the change ends.
      store().setComponentRotationLive(display ?? "", degrees);
      expect(turns()).toEqual([degrees, degrees]);
    }
    store().endChange();
    store().updatePlanWallTag(ceilingTag ?? "", { bearingDeg: 90 });
    expect(turns()).toEqual([135, 135]);
  });

  test("is seen from behind on both, whichever of its circles is taken over it", () => {
    store().setActiveView("elevation");
    add("box-2gang", { view: "elevation", u: 40, v: 20 });
    store().setActiveView("plan");
    const onPlans = () =>
      plans().map(({ components }) =>
        components.map((item) => [...place(item), item.rotationDeg ?? 0]),
      );
    const [before] = onPlans();
    // Seen from behind, an item keeps its x and height, goes to the other side of the line at y 0
    // and is turned by 180 degrees. Moving the circle back must restore the exact values, with no
    // drift from going there and back.
    const behind = before?.map(([x, y = 0, z]) => [x, -y, z, 180]);
    for (const tag of [ceilingTag, floorTag]) {
      store().updatePlanWallTag(tag ?? "", { bubbleOffset: { x: 0, y: -60 } });
      expect(onPlans()).toEqual([behind, behind]);
      store().updatePlanWallTag(tag ?? "", { bubbleOffset: { x: 0, y: 60 } });
      expect(onPlans()).toEqual([before, before]);
    }
  });

  test("stays as it is when one of its markers is drawn again from the other end", () => {
    store().setActiveView("elevation");
    add("box-2gang", { view: "elevation", u: 40, v: 20 });
    store().setActiveView("plan");
    // Kind and place are compared, sorted, so neither ids nor the order of the items matter. The
    // elevation is included along with both plans.
    const drawn = () =>
      [...plans(), store().scene.wallElevations?.[0]].map((drawing) =>
        drawing?.components.map((item) => [item.kind, ...place(item)]).sort(),
      );
    const before = drawn();
    store().removePlanWallTag(floorTag ?? "");
    const planDocumentId = plans()[0]?.id ?? "";
    store().placePlanWallTag({ planDocumentId, ...wall, bearingDeg: 180 });
    expect(drawn()).toEqual(before);
  });

  test("loses an item that moves to another wall on both, with the conduits that ended on it", () => {
    const [floor, ceiling] = plans();
    // The side wall is marked on the active floor plan only. The display can therefore move there
    // on the floor plan, but has no place left on the ceiling plan, and the conduit drawn there
    // loses its end.
    markSideWall();
    store().setActivePlanDocumentId(ceiling?.id ?? "");
    store().addStubToPoint(ceiling?.components[0]?.id ?? "", { view: "plan", u: 0, v: 90 });
    store().setActivePlanDocumentId(floor?.id ?? "");
    dragOnPlan(display ?? "", 186, 80);
    expect(plans().map(({ components }) => components.length)).toEqual([1, 0]);
    expect(store().userMessage).toBe(
      'The conduit from Generic 65" Display lost its place and was deleted. Undo brings it back.',
    );
  });

  test("keeps its items when one of the markers is linked to another elevation", () => {
    // No elevation is named, so the marker leaves the shared one. The floor plan and that
    // elevation must both keep the display.
    store().assignPlanWallTagElevation(ceilingTag ?? "");
    expect(plans()[0]?.components.map(({ id }) => id)).toEqual([display]);
    expect(store().scene.wallElevations?.[0]?.components).toHaveLength(1);
  });

  test("has its items on both once, also when work goes on from a version without them", () => {
    // This is the elevation as it was before the removal, and it hides the outer `wall`. Only its
    // ids are used later: the version that was current then is the one from which the display is
    // removed.
    const wall = store().scene.wallElevations?.[0];
    store().removeComponent(display ?? "");
    const empty = wall?.currentVersionId ?? "";
    store().addElevationVersion(wall?.id);
    store().setActivePlanDocumentId(plans()[1]?.id ?? "");
    add("generic-65", { view: "plan", u: 10, v: 3 });
    // Going back to the version without the display and continuing from it must neither drop the
    // new display from a plan nor add it a second time.
    store().setElevationVersion(wall?.id ?? "", empty);
    store().addElevationVersion(wall?.id);
    expect(plans().map(({ components }) => components.length)).toEqual([1, 1]);
  });

  // The first patch makes the wall reach from x -100 to 40, so the display at x 10 is still on it.
  // The marker was not told to take its items along, so neither patch may move them.
  test.each([{ center: { x: -30, y: 0 }, width: 140 }, { bearingDeg: 5 }])(
    "leaves the items of both plans in place when one marker changes: %o",
    (patch) => {
      const places = () => plans().map(({ components }) => place(components[0]));
      const before = places();
      store().updatePlanWallTag(floorTag ?? "", patch);
      expect(places()).toEqual(before);
    },
  );

  test("is longer on both, also when its ends were clicked on each", () => {
    const planDocumentId = store().addPlanDocument("Lights");
    const wallElevationId = plans()[0]?.wallTags[0]?.wallElevationId ?? "";
    store().placePlanWallTag({ planDocumentId, ...wall, width: 201, wallElevationId });
    // The wall grows by 40, from 200 to 240. The other markers get the same difference and not the
    // same width, so the one clicked at 201 becomes 241 and keeps its small deviation.
    store().updatePlanWallTag(floorTag ?? "", { center: { x: 20, y: 0 }, width: 240 });
    expect(plans().map(({ wallTags }) => wallTags[0]?.width)).toEqual([240, 240, 241]);
  });
});
