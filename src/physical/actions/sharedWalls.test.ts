/*
 * Puts wall markers and equipment on plans through the shared editor store and checks that plan
 * and elevation agree after markers are linked, moved, turned, cut, pasted or removed. Linking a
 * marker to an elevation that another one uses pairs the things of both rooms, so a change in one
 * room shows in the other. Most checks compare x positions on the plan with what the elevation
 * holds, and ids where a thing has to stay the same one. The store is reset before each test, and
 * the small getters read the scene anew at each call, so they can be used before and after a
 * change.
 */
import { beforeEach, expect, test } from "vitest";
import { add, dragOnPlan, markWall, place, plan } from "../../../tests/fixtures/markedWalls";
import { copyRecords } from "../../foundations/model/editing/recordCopies";
import type { Id, PlanDocument, WallTag } from "../../foundations/model/scene";
import { parseProjectFile, serializeProject } from "../../project/model/projectFile";
import { editorStore } from "../../store/editorStore";

/** Two markers that lead to one elevation are one wall: in one place, or in two equal rooms. */

const store = editorStore.getState;
/**
 * Index 0 is the elevation the first marker of a test leads to, so this stands for the typical
 * wall wherever a test begins by marking it.
 */
const wall = () => store().scene.wallElevations?.[0];
const namesOnWall = () => wall()?.components.map(({ label }) => label);
const xOnPlan = (id: Id) => place(plan()?.components.find((item) => item.id === id))[0];
/** The middles of all panels on the plan, from left to right */
const panels = () =>
  (plan()?.components ?? [])
    .filter(({ kind }) => kind === "touchPanel")
    .map((item) => place(item)[0] ?? 0)
    .sort((a, b) => a - b);

/**
 * The patch is spread last, so a center in it replaces the default one as a whole and x no longer
 * counts.
 */
function mark(x: number, patch: Partial<WallTag> = {}): Id {
  return markWall({ center: { x, y: 0 }, ...patch }).tagId;
}

/**
 * The panel goes 1 off the line y = 0 on which markers lie by default. Its label is set in a
 * second step, and tests tell by it whose name survives when two rooms are joined.
 */
function addPanel(u: number, label: string): Id {
  const id = add("qsys-tsc-70-g3", { view: "plan", u, v: 1 });
  store().updateComponent(id, { label });
  return id;
}

beforeEach(() => {
  store().newProject();
  store().setActiveView("plan");
});

test("the typical wall of two equal rooms has its panel once, and each room keeps its own", () => {
  mark(0);
  const [first, second] = [addPanel(20, "201"), addPanel(522, "202")];
  // The panels hang 20 and 22 from the middles of their markers. Linking takes them for the same
  // panel, so the second moves to 500 + 20 = 520 but keeps its id.
  store().assignPlanWallTagElevation(mark(500), wall()?.id);
  expect(namesOnWall()).toEqual(["201"]);
  expect([xOnPlan(first), xOnPlan(second)]).toEqual([20, 520]);
  expect(panels()).toEqual([20, 520]);

  // What hangs there in one room hangs in the other too.
  const third = addPanel(-30, "new");
  // The new panel at -30 gets its counterpart at 500 - 30 = 470; the drag by 10 that follows must
  // move both.
  expect(panels()).toEqual([-30, 20, 470, 520]);
  dragOnPlan(third, 10, 0);
  expect(panels()).toEqual([-20, 20, 480, 520]);
  expect(store().past.length).toBeGreaterThan(0);
});

test.each([
  ["TP-2", "TP-2"],
  ["TSC-70-G3", "TP-1"],
])(
  "a panel called %s in a room that gets the wall of another one is %s there",
  (label, expected) => {
    mark(0);
    addPanel(20, "TP-1");
    const second = addPanel(522, label);
    store().assignPlanWallTagElevation(mark(500), wall()?.id);
    // Found by the id it had before the link, so the second panel itself has to survive. TP-2
    // stays its name, while TSC-70-G3 gives way to the TP-1 of the first room.
    expect(plan()?.components.find(({ id }) => id === second)?.label).toBe(expected);
    expect(namesOnWall()).toEqual(["TP-1"]);
  },
);

test("each of two equal rooms keeps its names when work goes on from an older version of their wall", () => {
  mark(0);
  addPanel(20, "TP-1");
  addPanel(522, "TP-2");
  const id = wall()?.id ?? "";
  store().assignPlanWallTagElevation(mark(500), id);
  // Remembered so that the test can go back to this version after a later one has received a
  // display.
  const [first = ""] = wall()?.versions.map((version) => version.id) ?? [];
  store().addElevationVersion(id);
  store().setActiveWallElevationId(id);
  store().setActiveView("elevation");
  add("generic-65", { view: "elevation", u: -40, v: 60 });
  store().setElevationVersion(id, first);
  store().addElevationVersion(id);
  // Exactly two labels: the display of the later version has to leave the plan along with it, and
  // going on from the first version must not give both panels the name that the wall holds.
  expect(plan()?.components.map(({ label }) => label)).toEqual(["TP-1", "TP-2"]);
});

test.each([
  [5, 3],
  [-5, -3],
])("a room that lies %i in off meets the typical wall, with a row of boxes, too", (dx, dy) => {
  // The boxes are 4 apart, less than the 5 by which the other room is off. Shifted by 5, the first
  // lies at 15 from its marker, nearer to the typical 14 than to its own 10, so pairing one by one
  // would go wrong; the row has to be matched as a whole.
  const furnish = (u: number, v = 0) => {
    for (const x of [10, 14, 18]) add("box-1gang", { view: "plan", u: u + x, v });
    add("qsys-tsc-70-g3", { view: "plan", u: u + 40, v: v + 1 });
  };
  mark(0);
  furnish(0);
  furnish(500 + dx, dy);
  store().assignPlanWallTagElevation(mark(500), wall()?.id);
  const xs = plan()?.components.map((item) => place(item)[0]);
  // Listed in the order the things were added, so this also proves that no two boxes of the second
  // room swapped places.
  expect(xs).toEqual([10, 14, 18, 40, 510, 514, 518, 540]);
  expect(wall()?.components).toHaveLength(4);
});

test("what was copied with a room is what the typical wall has there, also on another floor", () => {
  mark(0);
  addPanel(20, "201");
  store().addPlanDocument();
  const upper = () => store().scene.planDocuments?.[1];
  const copied = addPanel(21, "301");
  // The marker has the same center as the one downstairs and differs by its plan. The panel at 21
  // is paired with the typical one at 20, and the upper plan keeps it under its own id.
  store().assignPlanWallTagElevation(mark(0, { planDocumentId: upper()?.id }), wall()?.id);
  expect(namesOnWall()).toEqual(["201"]);
  expect(upper()?.components.map(({ id }) => id)).toEqual([copied]);
});

test("a box of two equal rooms changes walls in both, also where one has brought its own", () => {
  mark(0);
  const walls = [
    wall()?.id,
    markWall({ center: { x: 60, y: 80 }, bearingDeg: 90 }).wallElevationId,
  ];
  store().setActiveWallElevationId(walls[0] ?? "");
  store().setActiveView("elevation");
  // Elevation and plan count in opposite directions here: u 20 on the wall is x -20 on the plan.
  // In the second room that makes 480, close enough to the box drawn at 481 for the two to be
  // paired.
  const box = add("box-2gang", { view: "elevation", u: 20, v: 18 });
  store().setActiveView("plan");
  add("box-2gang", { view: "plan", u: 481, v: 0 });
  store().assignPlanWallTagElevation(mark(500), walls[0]);
  const side = markWall({ center: { x: 560, y: 80 }, bearingDeg: 90 });
  store().assignPlanWallTagElevation(side.tagId, walls[1]);
  // The box drawn on the elevation has a copy on the plan whose id is built from its own. From -20
  // the drag leads to 54, 60, next to the side wall at x 60, which takes it over in both rooms.
  dragOnPlan(`plan-from-${box}`, 74, 60);
  const boxes = plan()?.components.map((item) => place(item).slice(0, 2).map(Math.round));
  // A plain sort compares the pairs as text, and 561,59 comes before 61,59, so the second room
  // stands first.
  expect(boxes?.sort()).toEqual([
    [561, 59],
    [61, 59],
  ]);
});

test("two rooms that change their equipment bring nothing into the rooms that are equal to them", () => {
  mark(0);
  const other = mark(500);
  addPanel(20, "201");
  addPanel(510, "202");
  // In the order of marking: the elevation of the room at 0, then that of the room at 500.
  const [typical, own] = (store().scene.wallElevations ?? []).map(({ id }) => id);
  const third = mark(1000, { wallElevationId: typical });
  store().assignPlanWallTagElevation(third, own);
  mark(1500, { wallElevationId: typical });
  // The room at 500 leaves its elevation while the room at 1000 still uses it. The panel there has
  // to stay at 1010, where it hung before, while the one at 510 goes to 520 to match the typical
  // wall.
  store().assignPlanWallTagElevation(other, typical);
  expect(panels()).toEqual([20, 520, 1010, 1520]);
  expect(namesOnWall()).toEqual(["201"]);
  expect(store().userMessage).toBeNull();

  // What no other room has stays in its own, and is told.
  const last = mark(2000);
  // At 1970 - 2000 = -30 the typical wall has nothing to pair it with, so the panel is added
  // there. It then also hangs in the rooms at 0, 500 and 1500; the one at 1000 is linked elsewhere
  // and doesn't count.
  addPanel(1970, "205");
  store().assignPlanWallTagElevation(last, typical);
  expect(namesOnWall()).toEqual(["201", "205"]);
  expect(store().userMessage).toMatch("now hangs in 3 other rooms, too");
});

test("a marker of another room that is moved, widened, linked elsewhere or deleted leaves the first one alone", () => {
  mark(0);
  addPanel(20, "201");
  const other = mark(500, { wallElevationId: wall()?.id });
  expect(panels()).toEqual([20, 520]);
  // The moves are bracketed as in a drag with the mouse. The copy has to end at 1000 + 20,
  // whatever the steps in between passed.
  store().beginChange();
  for (const x of [520, 800, 1000]) store().updatePlanWallTag(other, { center: { x, y: 0 } });
  store().endChange();
  expect(panels()).toEqual([20, 1020]);
  // Both rooms are longer at one end by now, and all that hangs there stays.
  store().updatePlanWallTag(other, { center: { x: 1020, y: 0 }, width: 160 });
  expect(panels()).toEqual([20, 1020]);
  // Widening moved the middle of the other marker by 20 while its panel stayed put. The first
  // marker has to follow with center 20 and width 160, or the same panel would have two distances
  // from the middle of one wall.
  expect(plan()?.wallTags[0]).toMatchObject({ center: { x: 20 }, width: 160 });
  // Without an elevation id the marker leaves the shared wall. Its copy goes from the plan, the
  // panel stays on the elevation, and the user is told where.
  store().assignPlanWallTagElevation(other);
  expect(panels()).toEqual([20]);
  expect(store().userMessage).toBe("What hung there stays on elevation A. Undo brings it back.");
  expect(namesOnWall()).toEqual(["201"]);
});

test.each([
  ["into its room", 0, { x: 0, y: 60 }],
  ["onto that of the next room", 0, { x: 120, y: 0 }],
  ["half over that of the first room", 1, { x: 60, y: -20 }],
])(
  "a marker that slips %s, and is put back after other work, finds all in place",
  (_, index, center) => {
    mark(0);
    addPanel(20, "201");
    mark(120, { wallElevationId: wall()?.id });
    // Keeps where the marker stood before it slips; inside this test the name place hides the
    // imported helper.
    const { id = "", center: place = center } = plan()?.wallTags[index] ?? {};
    store().updatePlanWallTag(id, { center });
    // Unrelated work in between, so putting the marker back can't count on the slip being the
    // latest change.
    add("person-male", { view: "plan", u: 900, v: 900 });
    store().updatePlanWallTag(id, { center: place });
    expect(panels()).toEqual([20, 140]);
    expect(namesOnWall()).toEqual(["201"]);
  },
);

test("a marker that is linked to the elevation of another one and back takes nothing off the wall", () => {
  const first = mark(0);
  addPanel(20, "panel");
  const second = mark(0, { width: 60 });
  // The first marker leads to the first elevation, the narrower one on the same spot to the
  // second.
  const [shared = "", own = ""] = store().scene.wallElevations?.map(({ id }) => id) ?? [];
  for (const [tag, id] of [
    [second, shared],
    [second, own],
    [first, own],
    [first, shared],
  ] as const) {
    // The steps bring both markers together on the shared elevation, part them, bring them
    // together on the other one and part them again. As both mark the same place, the plan must
    // show a single panel after each step.
    store().assignPlanWallTagElevation(tag, id);
    expect(panels()).toEqual([20]);
  }
  expect(store().scene.wallElevations?.map(({ components }) => components.length)).toEqual([1, 1]);
});

test("a marker that is linked to the elevation of a removed one moves nothing on the plan", () => {
  const first = mark(0);
  addPanel(20, "panel");
  const second = mark(300);
  const id = wall()?.id;
  store().removePlanWallTag(first);
  // The elevation still holds the panel, but no marker ties it to a place on the plan any more.
  // Linking must neither shift the panel from 20 to 320 nor put a second one there.
  store().assignPlanWallTagElevation(second, id);
  expect(panels()).toEqual([20]);
  expect(namesOnWall()).toEqual(["panel"]);
  // Nor does it take anything off that once it is linked back, whatever has been done since.
  store().setProjectName("Hall");
  // Index 1 is the elevation the second marker had at first. The project was renamed just before,
  // so linking back can't rest on the link being the last change.
  store().assignPlanWallTagElevation(second, store().scene.wallElevations?.[1]?.id);
  expect(panels()).toEqual([20]);
  expect(namesOnWall()).toEqual(["panel"]);
});

test("a marker that is moved within its room moves nothing on the wall, nor in the other room", () => {
  const first = mark(0);
  store().setActiveView("elevation");
  // Drawn at u 30 on the elevation, it appears at x -30 on the plan. The next panel is drawn on
  // the plan itself, so both ways of making one are covered.
  const onlyOnWall = add("qsys-tsc-70-g3", { view: "elevation", u: 30, v: 48 });
  store().setActiveView("plan");
  addPanel(20, "drawn on the plan");
  mark(500, { wallElevationId: wall()?.id });
  expect(panels()).toEqual([-30, 20, 470, 520]);
  const before = wall()?.components;
  store().beginChange();
  // The marker ends at 15 and takes both things of its room along, from -30 and 20 to -15 and 35.
  // Their distances from its middle stay the same, so neither the wall nor the copies at 470 and
  // 520 may change.
  for (const x of [5, 15]) store().updatePlanWallTag(first, { center: { x, y: 0 } });
  store().endChange();
  expect(panels()).toEqual([-15, 35, 470, 520]);
  expect(wall()?.components).toEqual(before);
  expect(before?.[0]?.id).toBe(onlyOnWall);
});

test("a marker that is turned on its spot takes the boxes of its wall along, and the other room keeps its own", () => {
  const first = mark(0);
  const box = add("box-2gang", { view: "plan", u: 30, v: 0 });
  store().assignPlanWallTagElevation(mark(500), wall()?.id);
  // The rotation is compared along with the place, so a turn that reached the other room would
  // show.
  const boxes = () => plan()?.components.map((item) => [...place(item), item.rotationDeg ?? 0]);
  const [own, other] = boxes() ?? [];
  expect(own?.[0]).toBe(30);
  const onWall = place(wall()?.components[0]);
  store().updatePlanWallTag(first, { bearingDeg: 90 });
  expect(boxes()?.[1]).toEqual(other);
  // After the quarter turn the 30 along the wall lies in y. What is left in x is the 1.25 between
  // the middle of the box and the line of the wall.
  expect(xOnPlan(box)).toBeCloseTo(1.25);
  expect(place(wall()?.components[0])).toEqual(onWall);
});

test("a panel that goes to another wall of its room stays where it was in the other one", () => {
  mark(0);
  const [first, second] = [addPanel(20, "TP-1"), addPanel(520, "TP-2")];
  store().assignPlanWallTagElevation(mark(500), wall()?.id);
  mark(0, { center: { x: 0, y: 100 }, bearingDeg: 180 });
  store().beginChange();
  // Each step gives the way from the start of the drag, not from the step before: the panel ends
  // at 20 - 10 = 10, with 98 bringing it to the wall at y 100.
  for (const dv of [40, 98]) store().dragByMany([first], { view: "plan", du: -10, dv });
  store().endChange();
  expect([xOnPlan(first), xOnPlan(second)]).toEqual([10, 520]);
  // One panel on each wall: TP-2 keeps the first wall occupied although its counterpart has left.
  expect(store().scene.wallElevations?.map(({ components }) => components.length)).toEqual([1, 1]);
});

test.each([
  ["its own panel", true],
  ["the copy of the first one", false],
])(
  "a panel that goes to another wall of its room does so in all that have both walls, with %s",
  (_case, isOwn) => {
    // The side wall of the room whose first wall has its middle at x; the room at 500 gets its own
    // at 560.
    const side = (x: number) => ({ center: { x: x + 60, y: 60 }, bearingDeg: 90 });
    const north = mark(0);
    const east = mark(0, side(0));
    const panel = addPanel(20, "TP-1");
    if (isOwn) addPanel(520, "TP-2");
    // Both markers of the second room are made while this list is built, before the first link, so
    // the room is marked on two sides when its panel is paired.
    for (const [first, other] of [
      [north, mark(500)],
      [east, mark(0, side(500))],
    ]) {
      const { wallElevationId } = plan()?.wallTags.find(({ id }) => id === first) ?? {};
      store().assignPlanWallTagElevation(other ?? "", wallElevationId);
    }
    // Another room has the north wall alone.
    if (isOwn) addPanel(1020, "TP-3");
    store().assignPlanWallTagElevation(mark(1000), wall()?.id);
    // With panels of their own no id starts this way, and the first room's panel is dragged.
    // Otherwise the drag begins at a copy in another room, and the first room has to follow.
    const copy = plan()?.components.find(({ id }) => id.startsWith("plan-from-"));
    dragOnPlan(copy?.id ?? panel, 39, 70);
    // The third room has no side wall to take the panel. One that was drawn there stays at 1020,
    // while a mere copy goes when the panel leaves the shared wall.
    expect(panels().map(Math.round)).toEqual(isOwn ? [59, 559, 1020] : [59, 559]);
    const turns = plan()?.components.map(({ rotationDeg }) => rotationDeg);
    expect(turns?.slice(0, 2)).toEqual([90, 90]);
    const counts = store().scene.wallElevations?.map(({ components }) => components.length);
    expect(counts?.slice(0, 2)).toEqual([0, 1]);
  },
);

test("a new marker round the corner takes nothing that hangs in another room, too", () => {
  mark(0);
  const panel = addPanel(55, "TP-1");
  store().assignPlanWallTagElevation(mark(500), wall()?.id);
  // The drag brings the panel to 64, within 6 of the line x 70 where the next marker goes. Taking
  // it over would leave the other room without its counterpart at 564.
  dragOnPlan(panel, 9, 0);
  mark(70, { center: { x: 70, y: 40 }, bearingDeg: 90 });
  expect(panels()).toEqual([64, 564]);
});

test("a marker for a short stretch of a wall takes nothing off it", () => {
  mark(0);
  const [left, right] = [addPanel(-40, "left"), addPanel(40, "right")];
  // This marker covers 10 to 50 on the wall of the first one: the right panel hangs inside, the
  // left one outside. Neither may be lost or doubled.
  const short = mark(30, { width: 40, viewKind: "section", wallElevationId: wall()?.id });
  expect(panels()).toEqual([-40, 40]);
  dragOnPlan(left, 5, 0);
  dragOnPlan(right, -5, 0);
  expect(namesOnWall()).toEqual(["left", "right"]);
  expect(panels()).toEqual([-35, 35]);
  const onWall = () => wall()?.components.map((item) => place(item)[0]);
  expect(onWall()).toEqual([35, -35]);

  const [first] = plan()?.wallTags ?? [];
  // With the first marker gone, the middle moves from 0 to 30. The panels stay on the plan, but
  // their distances, counted the opposite way on the wall, become 30 + 35 = 65 and 30 - 35 = -5.
  store().removePlanWallTag(first?.id ?? "");
  expect(panels()).toEqual([-35, 35]);
  // It counts from the middle of the marker that is left.
  expect(onWall()).toEqual([65, -5]);
  store().assignPlanWallTagElevation(short);
  expect(panels()).toEqual([-35, 35]);
});

test.each([
  ["on the same line is one of the same wall, and takes the side of the first", 0, [20]],
  ["on the other face of a partition marks an equal room behind it", -5, [-20, 20]],
])("a marker that is drawn the other way %s", (_case, y, expected) => {
  mark(0);
  addPanel(20, "panel");
  // On the same line it is the same wall, so the panel stays single at 20. Moved to y -5 it marks
  // the back, where the same distance from the middle runs the other way and gives -20.
  const second = mark(0, { center: { x: 0, y }, bearingDeg: 180, width: 60 });
  store().assignPlanWallTagElevation(second, wall()?.id);
  expect(panels()).toEqual(expected);
});

test("equal rooms on both faces of a partition that become one take nothing out of a third", () => {
  const third = mark(0);
  // Right at the middle, so seeing the wall from the other side changes no x, and the checks
  // depend on the number of panels alone.
  const panel = addPanel(0, "panel");
  const { tagId: face, wallElevationId } = markWall({ center: { x: 500, y: 0 }, bearingDeg: 180 });
  store().assignPlanWallTagElevation(third, wallElevationId);
  mark(500, { wallElevationId, center: { x: 500, y: 4 } });
  expect(panels()).toEqual([0, 500, 500]);
  // Moving the circle across the line makes this marker look the same way as the one at y 4. The
  // two are one room now and share a panel; the third room keeps its own at 0.
  store().updatePlanWallTag(face, { bubbleOffset: { x: 0, y: 60 } });
  expect(panels()).toHaveLength(2);
  expect(xOnPlan(panel)).toBeCloseTo(0);
});

test("one of two equal rooms that is seen from the other side moves nothing on the wall, nor in the other room", () => {
  const first = mark(0);
  const panel = addPanel(20, "panel");
  const other = mark(500, { wallElevationId: wall()?.id });
  const before = wall()?.components;
  // Moves just the circle of a marker to the given side, as one change, and checks that the wall
  // and the first room's panel came through untouched.
  const turnOver = (id: Id, y: number) => {
    store().beginChange();
    store().updatePlanWallTag(id, { bubbleOffset: { x: 0, y } });
    store().endChange();
    expect(wall()?.components).toEqual(before);
    expect(xOnPlan(panel)).toBe(20);
  };
  turnOver(other, -60);
  // Seen from behind, the copy's 20 from the middle count the other way: 500 - 20 = 480.
  expect(panels()).toEqual([20, 480]);
  turnOver(other, 60);
  expect(panels()).toEqual([20, 520]);
  // What was drawn in the room itself stays there.
  for (const y of [-60, 60]) {
    turnOver(first, y);
    expect(panels()).toEqual([20, 520]);
  }
});

test.each([
  ["marked", true],
  ["not marked", false],
])(
  "an equal room that is seen from the next one at first takes nothing from there, if its wall is %s",
  (_case, isMarked) => {
    // A display of the neighbouring room, back to back with the wall and turned away. It lies
    // close to where the other marker goes, so a marker that looks the wrong way could take it for
    // its own.
    const next = add("generic-65", { view: "plan", u: 510, v: -8 });
    store().updateComponent(next, { rotationDeg: 180 });
    if (isMarked) mark(500, { center: { x: 500, y: -6 }, bearingDeg: 180 });
    const { tagId, wallElevationId } = markWall();
    addPanel(20, "panel");
    const shared = () => store().scene.wallElevations?.find(({ id }) => id === wallElevationId);
    const before = plan()?.components;

    // Set from the wrong side on purpose; the loop below moves its circle over.
    const other = mark(500, { bearingDeg: 180 });
    store().assignPlanWallTagElevation(other, wallElevationId);
    expect(shared()?.components).toHaveLength(1);
    // The other marker is turned once, which puts it right, and the first one twice, over and
    // back. The shared wall must still hold one panel afterwards.
    for (const tag of [other, tagId, tagId]) {
      // Other work may lie between the marker and its mend.
      add("box-2gang", { view: "plan", u: 0, v: 900 });
      const { x = 0, y = 0 } = plan()?.wallTags.find(({ id }) => id === tag)?.bubbleOffset ?? {};
      store().updatePlanWallTag(tag, { bubbleOffset: { x, y: -y } });
    }
    expect(shared()?.components).toHaveLength(1);
    // More may be there by now, such as the copy and the boxes added in between, but what was
    // drawn before has to be unchanged.
    expect(plan()?.components).toEqual(expect.arrayContaining(before ?? []));
    expect(panels()).toEqual([20, 520]);
  },
);

test.each([false, true])(
  "a copied room that was linked from its back finds its own things once the circle is right (other work between: %s)",
  (hasOtherWork) => {
    mark(0, { bearingDeg: 180 });
    const boxes = [-40, -36, -32];
    // The second room is a copy that lies 3 and 1 off, so its things have to be recognised in
    // spite of the shift.
    for (const [u, v] of [
      [0, 0],
      [503, 1],
    ] as const) {
      const panel = add("qsys-tsc-70-g3", { view: "plan", u: u + 20, v: v - 1 });
      const gangs = boxes.map((x) => add("box-1gang", { view: "plan", u: u + x, v: v + 1 }));
      for (const id of [panel, ...gangs]) store().setComponentRotation(id, 180);
    }
    const ids = plan()?.components.map(({ id }) => id);

    const other = mark(500);
    // The two markers look at their walls from opposite sides, so the things of the second room
    // don't line up with the wall until its circle is moved.
    store().assignPlanWallTagElevation(other, wall()?.id);
    if (hasOtherWork) add("generic-65", { view: "plan", u: 0, v: 900 });
    store().updatePlanWallTag(other, { bubbleOffset: { x: 0, y: -60 } });
    const equipment = plan()?.components.filter(({ kind }) => kind !== "display");
    // The ids from before the link, in the same order: each thing was found again and not replaced
    // by a copy. The display added as other work is filtered out first.
    expect(equipment?.map(({ id }) => id)).toEqual(ids);
    // The second room is evened out to the first: its panel, drawn at 523, now hangs at 520.
    expect(equipment?.map((item) => place(item)[0])).toEqual(
      [0, 500].flatMap((x) => [20, ...boxes].map((u) => u + x)),
    );
    expect(wall()?.components).toHaveLength(4);
  },
);

test.each([
  ["of the first room", [0, 1]],
  ["of the other room", [1, 0]],
])(
  "equal rooms that were marked from behind have all things once, in place, when the circle %s is put right first",
  (_case, order) => {
    const rooms = [0, 500].map((x) => {
      // One panel stays as it was dropped, the other things are turned round. The mix checks that
      // pairing works whichever way a thing faces when its wall is marked from behind.
      const [asDropped, turned, box] = [
        add("qsys-tsc-70-g3", { view: "plan", u: x + 20, v: -1 }),
        add("qsys-tsc-70-g3", { view: "plan", u: x + 40, v: -1 }),
        add("box-1gang", { view: "plan", u: x - 30, v: 1 }),
      ];
      for (const id of [turned, box]) store().setComponentRotation(id, 180);
      return { things: [asDropped, turned, box], tag: mark(x) };
    });
    store().assignPlanWallTagElevation(rooms[1]?.tag ?? "", wall()?.id);
    for (const n of order) {
      store().updatePlanWallTag(rooms[n]?.tag ?? "", { bubbleOffset: { x: 0, y: -60 } });
    }
    expect(plan()?.components.map(({ id }) => id)).toEqual(rooms.flatMap(({ things }) => things));
    expect(plan()?.components.map((item) => place(item)[0])).toEqual([20, 40, -30, 520, 540, 470]);
    // With the circles on the other side, the wall counts in the same direction as the plan, so
    // its values equal those of the first room.
    expect(wall()?.components.map((item) => place(item)[0])).toEqual([20, 40, -30]);
  },
);

test("a marker that was moved to another plan stays there when its former plan goes back to an older version", () => {
  const tag = mark(0);
  // The marker exists before the second version is made, so the older version holds it too.
  // Bringing that version back must not put the marker on two plans.
  store().addPlanVersion();
  store().selectPlanWallTag(tag);
  store().cutSelection();
  const second = store().addPlanDocument("Level 2");
  store().setActivePlanDocumentId(second);
  store().pasteClipboard();
  store().removePlanVersion(plan()?.id ?? "", plan()?.versions[1]?.id ?? "");
  const tags = store().scene.planDocuments?.map(({ wallTags }) => wallTags.map(({ id }) => id));
  expect(tags).toEqual([[], [tag]]);
});

test("a file with a copy for each marker of one place opens with one", () => {
  store().setActiveView("elevation");
  const display = add("generic-65", { view: "elevation", u: 30, v: 60 });
  store().setActiveView("plan");
  mark(0);
  const scene = copyRecords(store().scene);
  const [{ components, wallTags }] = scene.planDocuments as [PlanDocument];
  const [copy] = components;
  const [tag] = wallTags;
  if (!copy || !tag) throw new Error("no marked wall");
  // Builds by hand what such a file holds: a second copy of the display in the same place, and a
  // second marker whose link names that copy instead of the first.
  const second = { ...copyRecords(copy), id: `${copy.id}-2` };
  components.push(second);
  const componentLinks = [{ elevComponentId: display, planComponentId: second.id }];
  wallTags.push({ ...copyRecords(tag), id: "walltag-2", viewKind: "section", componentLinks });
  // Saved and read again, so that the scene takes the way of an opened file, on which the doubled
  // copies are joined.
  store().loadScene(parseProjectFile(serializeProject(scene)).scene);
  expect(plan()?.components.map(({ id }) => id)).toEqual([copy.id]);
  // Moving the second marker along the wall shows that it now leads to the remaining copy, which
  // has to stay at -30.
  store().updatePlanWallTag("walltag-2", { center: { x: 30, y: 0 } });
  expect(xOnPlan(copy.id)).toBe(-30);
});

test("a marker that is cut and pasted is the same one, with its wall; pasted again, it brings another", () => {
  const empty = store().scene;
  store().setActiveView("elevation");
  const display = add("generic-65", { view: "elevation", u: 30, v: 60 });
  store().setActiveView("plan");
  const tag = mark(0);
  const viewport = store().addSheetViewport("elevation", { documentId: wall()?.id ?? "" });
  // A viewport on a sheet refers to the marker by id. The check after pasting proves that the
  // reference outlives the cut.
  store().updateSheetViewport(viewport, { planWallTagId: tag });
  store().setActiveView("plan");
  const copy = `plan-from-${display}`;
  store().selectPlanWallTag(tag);
  store().cutSelection();
  expect(plan()).toMatchObject({ wallTags: [], components: [] });
  store().setActivePlanDocumentId(store().addPlanDocument("Level 2"));
  const [first, second] = [0, 1].map((i) => () => store().scene.planDocuments?.[i]);
  store().pasteClipboard();
  expect(second?.()).toMatchObject({
    wallTags: [{ id: tag, wallElevationId: wall()?.id }],
    components: [{ id: copy }],
  });
  expect(store().scene.sheet?.pages[0]?.viewports[0]?.planWallTagId).toBe(tag);
  expect(store().scene.wallElevations).toHaveLength(1);
  // The marker is on the plan again by now, so this paste can't bring the same one and makes
  // another marker with an elevation of its own.
  store().pasteClipboard();
  expect(store().scene.wallElevations).toHaveLength(2);
  expect(first?.()).toMatchObject({ wallTags: [], components: [] });
  expect(second?.()?.components).toHaveLength(2);

  store().selectPlanWallTag(tag);
  store().cutSelection();
  // The project changes between cut and paste. The marker's wall isn't in the loaded scene, so
  // pasting has to bring it in beside the elevation that is there.
  store().loadScene(copyRecords(empty));
  store().pasteClipboard();
  expect(store().scene.wallElevations).toHaveLength(2);
});

test.each([
  ["on one face of a thin partition", [{ center: { x: 0, y: -4 }, bearingDeg: 180 }], [-20, 20]],
  [
    "over two sections of its wall",
    [-35, 35].map((x) => ({ center: { x, y: 0 }, width: 60 })),
    [20],
  ],
])("a marker that is cut and pasted %s leaves all as it was", (_case, others, places) => {
  const tag = mark(0);
  addPanel(20, "201");
  const wallElevationId = wall()?.id;
  for (const other of others) mark(0, { wallElevationId, ...other });
  // Compared as a set, since a pasted marker may stand elsewhere in the list.
  const centers = () => new Set(plan()?.wallTags.map(({ center }) => center));
  const before = centers();
  store().selectPlanWallTag(tag);
  store().cutSelection();
  store().pasteClipboard();
  expect(namesOnWall()).toEqual(["201"]);
  expect(panels()).toEqual(places);
  expect(centers()).toEqual(before);
});

test("the faces of a partition are turned one by one, and each marker stays in its room", () => {
  const tag = mark(0);
  const center = { x: -40, y: -4 };
  mark(0, { wallElevationId: wall()?.id, center, bearingDeg: 180 });
  store().updatePlanWallTag(tag, { bearingDeg: 5 });
  // A circle 60 off the wall and turned by 5 degrees still has 59.77 in y, which rounds to 60. The
  // opposite sign of the second marker shows that it stayed on its own face.
  expect(plan()?.wallTags.map((one) => Math.round(one.bubbleOffset?.y ?? 0))).toEqual([60, -60]);
});

test("a marker that is cut and pasted brings the conduits back that lead to other walls", () => {
  const tag = mark(0);
  store().setActiveView("elevation");
  const [box, other] = [-40, 40].map((u) => add("box-2gang", { view: "elevation", u, v: 18 }));
  store().setActiveView("plan");
  const far = add("box-2gang", { view: "plan", u: 20, v: 300 });
  // One conduit leads off the wall to a box that stays on the plan, the other joins two boxes of
  // the wall. Both go with the cut and must return under their old ids.
  const conduits = [
    store().addConnection(`plan-from-${box}`, far),
    store().addConnection(`plan-from-${box}`, `plan-from-${other}`),
  ];
  const onPlan = () => plan()?.connections.map(({ id }) => id);
  expect(onPlan()).toEqual(conduits);
  store().selectPlanWallTag(tag);
  store().cutSelection();
  expect(onPlan()).toEqual([]);
  store().pasteClipboard();
  expect(onPlan()).toEqual(conduits);

  // This time the boxes leave the plan for good, as the marker no longer leads to their wall, so
  // the conduits have nothing to hold on to.
  store().assignPlanWallTagElevation(tag);
  expect(store().userMessage).toMatch(/^Conduits lost their place and were deleted/);
});

test("a marker that goes to another plan takes its conduits along, and names those that lead elsewhere", () => {
  const tag = mark(0);
  store().setActiveView("elevation");
  const box = `plan-from-${add("box-2gang", { view: "elevation", u: -40, v: 18 })}`;
  store().setActiveView("plan");
  const floorBox = add("box-2gang", { view: "plan", u: 600, v: 0 });
  store().updateComponent(floorBox, { label: "Floor box" });
  // The stub ends at a free point and can go along to the other plan. The next conduit ends at the
  // floor box, which stays behind, so it is dropped and named in the message.
  const stub = store().addStubToPoint(box, { view: "plan", u: 70, v: 90 });
  store().addConnection(box, floorBox);
  store().selectPlanWallTag(tag);
  store().cutSelection();
  store().setActivePlanDocumentId(store().addPlanDocument("Level 2"));
  store().pasteClipboard();
  expect(store().userMessage).toMatch(/^The conduit from .* to Floor box lost its place/);
  expect(store().scene.planDocuments?.[1]?.connections).toMatchObject([
    { id: stub, from: { component: box }, toPoint: { x: 70, y: 90 } },
  ]);
});

test("a marker that is cut while an older version of its plan is open comes back as the last one has it", () => {
  const tag = mark(0);
  const [first, last] = [0, 1].map((i) => () => plan()?.versions[i]);
  store().addPlanVersion();
  // From here on the two versions differ: the last one has the marker at 50, with a box and a
  // conduit that the first one lacks.
  store().updatePlanWallTag(tag, { center: { x: 50, y: 0 } });
  const box = add("box-2gang", { view: "plan", u: 20, v: 0 });
  const conduit = store().addStubToPoint(box, { view: "plan", u: 20, v: 90 });
  const issued = first?.();
  // Cutting happens in the first version, where the marker still stands at 0. Pasting must restore
  // the last version from its own state, center 50 and conduit included, and leave the first as it
  // was.
  store().setPlanVersion(plan()?.id ?? "", issued?.id ?? "");
  store().selectPlanWallTag(tag);
  store().cutSelection();
  expect(last?.()).toMatchObject({ wallTags: [] });
  store().pasteClipboard();
  expect(last?.()).toMatchObject({ wallTags: [{ id: tag, center: { x: 50, y: 0 } }] });
  expect(last?.()?.connections.map(({ id }) => id)).toEqual([conduit]);
  expect(first?.()).toEqual(issued);
});

/** A wall on two plans, each with a box of its own. Circles that stood outside the room are taken into it. */
function roomOnTwoPlans(outside: readonly ("floor" | "ceiling")[]) {
  store().newProject();
  store().setActiveView("plan");
  const bearingOf = (name: "floor" | "ceiling") => (outside.includes(name) ? 180 : 0);
  // The id for the ceiling is filled in further down, once its plan exists.
  const marks = { floor: mark(0, { bearingDeg: bearingOf("floor") }), ceiling: "" };
  add("generic-65", { view: "plan", u: -10, v: 3 });
  add("box-2gang", { view: "plan", u: 40, v: 0 });
  store().setActiveView("elevation");
  // Who looks from outside has the left end of the wall on his right.
  const u = outside.includes("floor") ? -50 : 50;
  const box = add("box-1gang", { view: "elevation", u, v: 18 });
  store().addStubToPoint(box, { view: "elevation", u, v: 114 });
  store().setActiveView("plan");
  const planDocumentId = store().addPlanDocument("Ceiling");
  add("box-4gang", { view: "plan", u: 20, v: 0 });
  marks.ceiling = mark(0, { planDocumentId, bearingDeg: bearingOf("ceiling") });
  store().assignPlanWallTagElevation(marks.ceiling, wall()?.id);
  // The circles are put right in the order given, which is why the test lists both orders of the
  // same two plans.
  for (const name of outside) {
    store().updatePlanWallTag(marks[name], { bubbleOffset: { x: 0, y: 60 } });
  }
  const drawings = [...(store().scene.planDocuments ?? []), wall()];
  // Reduced to what can be compared between two runs: parts, turns and places as sorted text, and
  // the end points of conduits. Ids are left out, and so is the order of the components.
  return drawings.map((drawing) => [
    ...(drawing?.components ?? [])
      .map((item) => [item.partId, item.rotationDeg, ...place(item)].map(String))
      .sort(),
    ...(drawing?.connections ?? []).map(({ toPoint }) => toPoint),
  ]);
}

test.each([[["ceiling"]], [["floor"]], [["ceiling", "floor"]], [["floor", "ceiling"]]] as const)(
  "a wall that was seen from outside on %s ends as if it had been marked right on both",
  (outside) => {
    // Both calls start a new project, so the second builds the reference, marked from inside on
    // both plans, without anything left over from the first.
    expect(roomOnTwoPlans(outside)).toEqual(roomOnTwoPlans([]));
  },
);
