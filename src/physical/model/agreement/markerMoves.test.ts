/*
 * Drives the editor store through the steps of a user and checks what becomes of the equipment
 * when wall markers are placed, moved, turned, copied or removed. Before each test a project is
 * built with one marked wall and three items; tests that need another start begin with a new
 * project. A test reads where things are on the plan and on the elevations, makes its edits, and
 * compares the same readings afterwards. The store is shared by all tests, so the order of edits
 * within a test counts, and a reading must be taken before the edit it is compared with.
 */
import { beforeEach, describe, expect, test } from "vitest";
import {
  add,
  dragOnPlan,
  itemsOf,
  markSideWall,
  onPlan,
  onWall,
  place,
  plan,
} from "../../../../tests/fixtures/markedWalls";
import type { Id, WallTag } from "../../../foundations/model/scene";
import { editorStore } from "../../../store/editorStore";
import { installStoreWiring } from "../../../store/storeWiring";

installStoreWiring();
/**
 * Kept as a function, not as its result: each call asks for the state anew, so that `scene` is
 * read as the last edit has left it.
 */
const store = editorStore.getState;

/** A wall 200 inches long, with a rack, a panel and a box that were put onto the plan */
function markWall() {
  store().newProject();
  store().setActiveView("plan");
  const line = { center: { x: 0, y: 0 }, bearingDeg: 0, width: 200 };
  // `change` is spread last and so wins over the line and over the plan, which lets a test mark a
  // second plan or name an elevation. The plan is looked up at the call, so this also works after
  // a test has begun another project.
  const mark = (change: Partial<WallTag> = {}) =>
    store().placePlanWallTag({
      ...{ planDocumentId: plan()?.id ?? "", viewKind: "elevation", ...line, ...change },
    }).tagId;
  const tag = mark();
  // The order counts: tests take `ids[0]` for the rack, `ids[2]` for the box, and `slice(1)` for
  // the two without the rack. All three are added after the marker, so they come to a wall that is
  // already marked.
  const ids = [
    add("ma-bgr-series", { view: "plan", u: -60, v: 12 }),
    add("qsys-tsc-70-g3", { view: "plan", u: 30, v: 4 }),
    add("box-2gang", { view: "plan", u: 70, v: 1 }),
  ] as const;
  const places = () => ids.map((id) => place(onPlan(id)));
  // The elevation's record of a thing that was put onto the plan carries the plan's id behind
  // `elev-from-`, so one id finds both.
  const onElevation = () => ids.map((id) => place(onWall(`elev-from-${id}`)));
  return { tag, ids, mark, places, onElevation };
}

let wall: ReturnType<typeof markWall>;
beforeEach(() => {
  wall = markWall();
});

// An elevation counts from the middle of its marker, and against the x of the plan. The first line
// spans x -100 to 100, the longer one -100 to 140 with its middle at 20: what is at x 30 on the
// plan goes from -30 to -10 on the elevation, hence x + 20. Drawn from its other end, the line has
// the same middle, and nothing shifts.
test.each<[string, Partial<WallTag>, (x: number) => number]>([
  ["with one end further out", { center: { x: 20, y: 0 }, width: 240 }, (x) => x + 20],
  ["from its other end", { bearingDeg: 180 }, (x) => x],
])("a wall that is marked again %s finds its equipment where it stands", (_, change, goes) => {
  const { tag, ids, mark, places, onElevation } = wall;
  store().setActiveView("elevation");
  const at = { x: 20, y: 40, w: 20, h: 20 };
  const note = store().addWorkspaceAnnotation({ type: "rect", view: "elevation", ...at }) ?? "";
  store().setCut({ enabled: true, x: 30, width: 40 });
  store().addStubToPoint(`elev-from-${ids[2]}`, { view: "elevation", u: 0, v: 114 });
  const frame = store().addSheetViewport("elevation");
  store().updateSheetViewport(frame, { contentCenter: { u: 30, v: 40 } });
  store().setActiveView("plan");
  const around = () => {
    const { cut, connections, sheet } = store().scene;
    const center = sheet?.pages[0]?.viewports[0]?.contentCenter?.u;
    return [place(onWall(note))[0], cut?.x, connections[0]?.toPoint?.x, center];
  };
  // All three are read while the first marker is still there; once it is removed, there is nothing
  // left to compare with.
  const [onPlans, drawn, notes] = [places(), onElevation(), around()];
  store().removePlanWallTag(tag);
  mark(change);
  expect(places()).toEqual(onPlans);
  expect(onElevation()).toEqual(drawn.map(([x = 0, ...rest]) => [goes(x), ...rest]));
  // Note, cut, conduit end and the middle of the sheet's view must shift by as much as the
  // equipment. The default of 0 hides no loss: where one of them is missing afterwards, undefined
  // is compared with a number, and the test fails.
  expect(around()).toEqual(notes.map((x = 0) => goes(x)));
  expect(store().scene.wallElevations).toHaveLength(1);
});

test.each([5, 8])(
  "the other face of a partition of %i in is another wall, also when the first one has no marker",
  (thickness) => {
    const { tag, mark, places } = wall;
    const before = places();
    store().removePlanWallTag(tag);
    // The bearing of 180 alone would not make it another wall, as the test above shows for a line
    // drawn from its other end. Here the line also lies 5 or 8 in further back, and that must give
    // a second elevation.
    mark({ center: { x: 0, y: -thickness }, bearingDeg: 180 });
    expect(store().scene.wallElevations).toHaveLength(2);
    expect(places()).toEqual(before);
  },
);

test.each([0, 90])("a marker takes along what hangs there, turned to %i degrees", (rotationDeg) => {
  const tagId = wall.mark({ center: { x: 0, y: -100 }, bearingDeg: 180 });
  const panel = add("qsys-tsc-70-g3", { view: "plan", u: 0, v: -102 });
  store().updateComponent(panel, { rotationDeg });
  const [x = 0, y = 0, z] = place(onPlan(panel));
  store().updatePlanWallTag(tagId, { moveItemsWithTag: true });
  store().updatePlanWallTag(tagId, { center: { x: 24, y: -110 } });
  // The marker goes from (0, -100) to (24, -110), so the panel gains 24 and loses 10, while its
  // height stays. That must not depend on how the panel is turned.
  expect(place(onPlan(panel))).toEqual([x + 24, y - 10, z]);
});

test("a marker that is pulled to another wall leaves all where it is, and finds it there again", () => {
  const { tag, places, onElevation } = wall;
  const before = [places(), onElevation()];
  for (const patch of [{ center: { x: 90, y: 384 } }, { bearingDeg: 90 }]) {
    store().updatePlanWallTag(tag, patch);
    expect(places()).toEqual(before[0]);
    // Centre and bearing are both put back, whichever of them the patch has changed, so that the
    // second round starts from the same wall as the first.
    store().updatePlanWallTag(tag, { center: { x: 0, y: 0 }, bearingDeg: 0 });
    expect([places(), onElevation()]).toEqual(before);
  }
  // A wall that was drawn a little off takes along what is set into it.
  store().updatePlanWallTag(tag, { center: { x: 0, y: -10 } });
  // Only the box follows, to 1.25 in behind the new line at -10. Rack and panel stay where they
  // were, as the marker does not carry its items here.
  expect(places().map(([, y]) => y)).toEqual([before[0]?.[0]?.[1], before[0]?.[1]?.[1], -11.25]);
});

test("who looks at the other face of a wall sees there only what hangs or stands at it", () => {
  const { tag, places } = wall;
  // The lectern is to stand 40 in before the wall, so the marker's depth is set to 60 first.
  store().updatePlanWallTag(tag, { depth: 60 });
  const lectern = add("qsys-tsc-70-g3", { view: "plan", u: 0, v: 40 });
  const before = [...places(), place(onPlan(lectern))];
  store().updatePlanWallTag(tag, { bubbleOffset: { x: 0, y: -60 } });
  const after = [...places(), place(onPlan(lectern))];
  // The first three belong to the wall and are mirrored at its line, which lies at y 0: y becomes
  // -y. The lectern is the fourth and must keep its y, though the same marker looked at it.
  expect(after).toEqual(before.map(([x, y = 0, z], i) => [x, i < 3 ? -y : y, z]));
});

test("a marker takes its items along, and leaves that of the section behind", () => {
  const { tag, mark, places } = wall;
  const section = mark({ width: 60 });
  // Both markers now lead to one elevation, the section with x -30 to 30 of the 200 in. The panel
  // at x 30 is thus at the end of both lines, and must still go the whole 60 in with the marker
  // that is moved.
  store().assignPlanWallTagElevation(section, "elev-default");
  const before = places();
  store().updatePlanWallTag(tag, { moveItemsWithTag: true });
  store().updatePlanWallTag(tag, { center: { x: 0, y: 60 } });
  expect(places()).toEqual(before.map(([x, y = 0, z]) => [x, y + 60, z]));
});

test("the markers of an elevation and of its section look at one side of their wall", () => {
  const { tag, mark } = wall;
  mark({ width: 60 });
  const [first, section] = plan()?.wallTags ?? [];
  store().assignPlanWallTagElevation(section?.id ?? "", first?.wallElevationId);
  store().updatePlanWallTag(tag, { bubbleOffset: { x: 0, y: -60 } });
  // Only the first marker was given a new circle; the section has to follow, or one elevation
  // would be seen from two sides. The count below makes sure that this neither doubles nor loses
  // an item.
  expect(plan()?.wallTags.map(({ bubbleOffset }) => bubbleOffset?.y)).toEqual([-60, -60]);
  expect(itemsOf("elev-default")).toHaveLength(3);
});

test("what was moved into the room stays there when the circle follows it", () => {
  const { tag } = wall;
  store().setActiveView("elevation");
  const [hung, moved] = [-40, 0].map(
    (u) => `plan-from-${add("generic-65", { view: "elevation", u, v: 60 })}`,
  ) as [Id, Id];
  store().setActiveView("plan");
  dragOnPlan(moved, 0, -7);
  const [[, face = 0], there] = [place(onPlan(hung)), place(onPlan(moved))];
  // Makes sure that the drag has really brought the display across the line at y 0. Otherwise the
  // two displays would be alike, and the rest would prove nothing about the one that was moved.
  expect(there[1]).toBeLessThan(0);
  store().updatePlanWallTag(tag, { bubbleOffset: { x: 0, y: -60 } });
  expect(place(onPlan(moved))).toEqual(there);
  // What hangs at -40 on the elevation is at x 40 on the plan. It goes over to the other face with
  // the circle, so only the sign of its y changes.
  expect(place(onPlan(hung))).toEqual([40, -face, 60]);
});

test("a device that is moved along one of two walls leaves the other, which sees it no more", () => {
  const { elevation: side } = markSideWall({ x: 100, y: 80 });
  const panel = add("qsys-tsc-70-g3", { view: "plan", u: 92, v: 4 });
  const name = `elev-from-${panel}`;
  expect(itemsOf(side)).toContain(name);
  store().setActiveWallElevationId("elev-default");
  store().setActiveView("elevation");
  store().beginChange();
  // The panel at x 92 is at about -92 on this elevation, so 132 in bring it to about 40, which is
  // x -40 on the plan and far from the corner. The elevation on which it is dragged keeps it;
  // `leaveWalls` takes it from the side wall, because another wall still shows it.
  store().dragBy(name, { view: "elevation", du: 132, dv: 0 });
  store().endChange();
  expect(itemsOf("elev-default")).toContain(name);
  expect(itemsOf(side)).not.toContain(name);
});

test.each([
  ["leaves", false],
  ["stays on", true],
])(
  "a device that a marker's end has passed %s its wall, with a conduit there: %s",
  (_, hasConduit) => {
    const { elevation: side } = markSideWall({ x: 100, y: 80 });
    const name = `elev-from-${add("qsys-tsc-70-g3", { view: "plan", u: 92, v: 4 })}`;
    store().setActiveWallElevationId("elev-default");
    store().setActiveView("elevation");
    // A conduit makes the record one that is in use. `fateOf` then no longer counts it as loose,
    // so it stays on this elevation even though the side wall shows the panel as well.
    if (hasConduit) store().addStubToPoint(name, { view: "elevation", u: -92, v: 114 });
    store().setActiveView("plan");
    // The line shrinks from x -100 to 100 to x -100 to 60, so its end passes the panel at x 92
    // while the other end stays where it was.
    store().updatePlanWallTag(wall.tag, { center: { x: -20, y: 0 }, width: 160 });
    expect(itemsOf("elev-default")?.includes(name)).toBe(hasConduit);
    expect(itemsOf(side)).toContain(name);
  },
);

test("a device that was turned to its wall by mistake is that wall's, and looks out of it", () => {
  store().removePlanWallTag(wall.tag);
  const panel = add("qsys-tsc-70-g3", { view: "plan", u: 0, v: 2 });
  store().setComponentRotation(panel, 180);
  const tagId = wall.mark();
  expect(onPlan(panel)?.rotationDeg ?? 0).toBe(0);
  store().updatePlanWallTag(tagId, { moveItemsWithTag: true, center: { x: 0, y: 60 } });
  // The panel is 2 in before the line at 0 and so comes to 62 with the line at 60. Were it still
  // turned the wrong way, it might be taken for something of the other face and be left behind.
  // The height is left out of the comparison.
  expect(place(onPlan(panel)).slice(0, 2)).toEqual([0, 62]);
});

describe("a partition whose faces are marked for two rooms", () => {
  /** Where everything is, on the plan and on each elevation */
  const drawings = () =>
    [...(store().scene.planDocuments ?? []), ...(store().scene.wallElevations ?? [])].map(
      (drawing) =>
        drawing.components.map((item) => [item.id, ...place(item), item.rotationDeg ?? 0]).sort(),
    );
  // An elevation that does not exist gives undefined here and so does not pass for a bare one.
  const isBare = (id: Id) => itemsOf(id)?.length === 0;
  const otherFace = (thickness: number) =>
    store().placePlanWallTag({
      ...{ planDocumentId: plan()?.id ?? "", viewKind: "elevation", width: 200 },
      ...{ center: { x: 0, y: -thickness }, bearingDeg: 180 },
    });

  test.each([
    [0, 1],
    [4, 1],
    [8, 1],
    [6, 2],
  ])("%i in thick, keeps each thing with its room, on %i plans", (thickness, plans) => {
    // The wall's three items stand before the first face, so the second must find nothing, even at
    // 0 in, where both lines are the same and only their bearing tells them apart.
    const other = otherFace(thickness);
    expect(isBare(other.wallElevationId)).toBe(true);
    if (plans > 1) {
      add("qsys-tsc-70-g3", { view: "plan", u: 0, v: -10 });
      const marked = plan()?.wallTags ?? [];
      const planDocumentId = store().addPlanDocument("Ceiling");
      // The second plan gets a marker for both faces, tied to the elevations that are there
      // already. From here on, an edit on the first plan has to agree with two plans at once.
      for (const { center, bearingDeg, wallElevationId } of marked)
        store().placePlanWallTag({
          ...{ planDocumentId, viewKind: "elevation", width: 200 },
          ...{ center, bearingDeg, wallElevationId },
        });
    }
    // Holds ids, places and turns on all plans and elevations. The lists are sorted, so that the
    // same things in another order are no difference.
    const before = drawings();
    for (const id of [wall.tag, other.tagId]) {
      const tag = plan()?.wallTags.find((one) => one.id === id) as WallTag;
      const { center, bearingDeg, bubbleOffset: { x, y } = { x: 0, y: 0 } } = tag;
      for (const there of [
        { bubbleOffset: { x: -x, y: -y } },
        { bearingDeg: bearingDeg + 180 },
        ...[-60, -12, 12, 60].map((way) => ({ center: { x: 0, y: center.y + way } })),
      ]) {
        // Six ways out are tried with either marker: the circle on the other side, the line
        // turned, and four shifts. A shift by -12 takes the first line, at 0, through the other
        // face at -4 or -8 and out behind it, which is where things could change rooms.
        store().updatePlanWallTag(id, there);
        store().updatePlanWallTag(id, { center, bearingDeg, bubbleOffset: { x, y } });
        expect(drawings()).toEqual(before);
      }
    }
  });

  test("may be marked from the wrong side first", () => {
    const before = wall.places();
    const { tagId, wallElevationId } = otherFace(4);
    store().updatePlanWallTag(tagId, { bearingDeg: 0, bubbleOffset: { x: 0, y: 60 } });
    // The step before has turned this marker to look from the same side as the first one. Now it
    // looks into its own room, and must bring nothing of the other room with it.
    store().updatePlanWallTag(tagId, { bubbleOffset: { x: 0, y: -60 } });
    expect(wall.places()).toEqual(before);
    expect(isBare(wallElevationId)).toBe(true);
  });

  test("may be marked from the wrong room: what hangs on a face goes over with its circle", () => {
    const before = wall.places();
    const { tagId, wallElevationId } = otherFace(6);
    const turn = (y: number) => store().updatePlanWallTag(tagId, { bubbleOffset: { x: 0, y } });
    turn(60);
    const ids = [
      add("qsys-tsc-70-g3", { view: "plan", u: -20, v: -5 }),
      add("box-2gang", { view: "plan", u: 10, v: -7 }),
    ];
    const own = () => ids.map((id) => place(onPlan(id)));
    // The line lies at y -6, and mirroring at it turns y into -12 - y: what is at -5 goes to -7,
    // and the other way round.
    const wanted = own().map(([x, y = 0, z]) => [x, -12 - y, z]);
    turn(-60);
    const after = drawings();
    expect(own()).toEqual(wanted);
    expect(itemsOf(wallElevationId)).toEqual(ids.map((id) => `elev-from-${id}`));
    expect(wall.places()).toEqual(before);
    expect(itemsOf("elev-default")).toHaveLength(before.length);
    turn(60);
    // Over and back once more must end at the same drawings, so that no turn of the circle leaves
    // a little behind that would add up.
    turn(-60);
    expect(drawings()).toEqual(after);
  });

  test.each([
    ["the first", [0, 1]],
    ["the second", [1, 0]],
  ])("may move by a foot and back, %s marker first: each room has what hangs there", (_, order) => {
    const { tagId, wallElevationId } = otherFace(6);
    add("qsys-tsc-70-g3", { view: "plan", u: 30, v: -10 });
    add("box-2gang", { view: "plan", u: 10, v: -5 });
    const sides = () => ["elev-default", wallElevationId].map((id) => itemsOf(id)?.toSorted());
    const before = sides();
    expect(before.map((items) => items?.length)).toEqual([3, 2]);
    for (const way of [12, 0, -12, 0]) {
      // The markers go one by one, so the faces are out of step in between. With the second one
      // first and a way of 12, it stands at 6 while the first is still at 0: the faces have
      // crossed. The lists are compared only when both markers are back.
      for (const one of order) {
        const center = { x: 0, y: (one ? -6 : 0) + way };
        store().updatePlanWallTag(one ? tagId : wall.tag, { center });
      }
      if (way === 0) expect(sides()).toEqual(before);
    }
  });

  test.each([-60, 60])("may move by %i in marker by marker, and its equipment last", (by) => {
    const { tagId, wallElevationId } = otherFace(0);
    store().setActiveWallElevationId(wallElevationId);
    store().setActiveView("elevation");
    for (const id of ["generic-65", "box-2gang"]) add(id, { view: "elevation", u: 0, v: 60 });
    store().setActiveView("plan");
    const sides = () => ["elev-default", wallElevationId].map((id) => itemsOf(id)?.toSorted());
    const before = sides();
    for (const id of [wall.tag, tagId]) {
      store().updatePlanWallTag(id, { center: { x: 0, y: by } });
      expect(sides()).toEqual(before);
    }
    // Taken from the plan only now, so that it holds all that the plan has after the markers have
    // moved, also what came to it from the elevations.
    const ids = plan()?.components.map(({ id }) => id) ?? [];
    store().beginChange();
    store().dragByMany(ids, { view: "plan", du: 0, dv: by });
    store().endChange();
    expect(sides()).toEqual(before);
  });

  test.each([
    [6, "at once"],
    [6, "face by face"],
    [14, "face by face"],
  ])("may move by %i in after its equipment, %s: none is turned, or hung elsewhere", (by, how) => {
    const { tagId, wallElevationId } = otherFace(6);
    markSideWall({ x: 100, y: 80 });
    const front = [...wall.ids, add("qsys-tsc-70-g3", { view: "plan", u: 87, v: 4 })];
    const back = [
      add("qsys-tsc-70-g3", { view: "plan", u: 30, v: -10 }),
      add("box-2gang", { view: "plan", u: 10, v: -5 }),
    ];
    const all = [...front, ...back];
    const looks = () =>
      all.map((id) => [...place(onPlan(id)).slice(0, 2), onPlan(id)?.rotationDeg ?? 0]);
    const before = looks();
    const sides = () => ["elev-default", wallElevationId].map((id) => itemsOf(id)?.toSorted());
    const shown = sides();
    // The equipment goes before its markers do. With 6 in, what hung on the back face at -6 comes
    // to lie at the front line, which is still at 0; with 14 in it is well past it. Neither wall
    // may take it for its own in the meantime, or turn it.
    for (const ids of how === "at once" ? [all] : [front, back]) {
      store().selectMany(ids);
      store().beginChange();
      store().dragByMany(ids, { view: "plan", du: 0, dv: by });
      store().endChange();
    }
    store().updatePlanWallTag(wall.tag, { center: { x: 0, y: by } });
    store().updatePlanWallTag(tagId, { center: { x: 0, y: by - 6 } });
    expect(looks()).toEqual(before.map(([x, y = 0, turn]) => [x, expect.closeTo(y + by), turn]));
    expect(sides()).toEqual(shown);
  });

  test("may be marked when both rooms are equipped, and nothing is turned to its wall yet", () => {
    store().removePlanWallTag(wall.tag);
    const [one, two] = [1, -5].map((v) => [
      add("qsys-tsc-70-g3", { view: "plan", u: 0, v }),
      add("box-2gang", { view: "plan", u: 20, v: v < 0 ? v - 1 : v }),
    ]) as [Id[], Id[]];
    // Turned to 0 one and all, the things no longer tell by their bearing which face they belong
    // to; only their places do.
    for (const id of [...one, ...two]) store().setComponentRotation(id, 0);
    const before = two.map((id) => place(onPlan(id)));
    wall.mark();
    // Only the first face is marked so far. What is equipped behind it, at -5 and -6, must not be
    // drawn through to it.
    expect(two.map((id) => place(onPlan(id)))).toEqual(before);
    const { wallElevationId } = otherFace(4);
    expect(itemsOf(wallElevationId)?.sort()).toEqual(two.map((id) => `elev-from-${id}`).sort());
    // Of the first face, only its own things are asked for; the second one, above, must have
    // exactly its own and no others.
    expect(itemsOf("elev-default")).toEqual(
      expect.arrayContaining(one.map((id) => `elev-from-${id}`)),
    );
  });

  test.each([4, 5])(
    "%i in thick, lets nothing through when its bare face is marked first",
    (thickness) => {
      store().newProject();
      store().setActiveView("plan");
      // The four stand 40 in apart, at x -60, -20, 20 and 60, on the face that gets its marker
      // last.
      const [speaker, ...ids] = [
        "speaker-jbl-control-26c",
        "qsys-tsc-70-g3",
        "generic-65",
        "box-2gang",
      ].map((part, i) => add(part, { view: "plan", u: 40 * i - 60, v: -thickness })) as [
        Id,
        ...Id[],
      ];
      const places = () => [speaker, ...ids].map((id) => place(onPlan(id))[1]);
      const before = places();
      wall.mark();
      // A drag along the wall is an edit in which the marked face could draw the things to itself.
      // Their y must stay the same, though only the bare face has a marker.
      for (const id of ids) dragOnPlan(id, 10, 0);
      expect(places()).toEqual(before);
      expect(itemsOf("elev-default")).not.toEqual(expect.arrayContaining([`elev-from-${ids[0]}`]));
      const other = otherFace(thickness);
      expect(itemsOf(other.wallElevationId)).toEqual(
        expect.arrayContaining(ids.map((id) => `elev-from-${id}`)),
      );
    },
  );

  test("finds all that hangs on a face whose line was drawn 4 in before it", () => {
    store().newProject();
    store().setActiveView("plan");
    const display = add("generic-65", { view: "plan", u: 0, v: 1.25 });
    // The display is at 1.25 and so 2.75 in behind this line, but still has to be found as hanging
    // there.
    wall.mark({ center: { x: 0, y: 4 } });
    expect(itemsOf("elev-default")).toEqual([`elev-from-${display}`]);
  });

  test("takes what stands before it along, whichever face goes first", () => {
    const { tagId } = otherFace(6);
    const speaker = add("speaker-jbl-control-26c", { view: "plan", u: 0, v: 12 });
    for (const [id, y] of [
      [tagId, 6],
      [wall.tag, 12],
    ] as const) {
      store().updatePlanWallTag(id, { moveItemsWithTag: true });
      store().updatePlanWallTag(id, { center: { x: 0, y } });
    }
    // Both markers go 12 in, from -6 to 6 and from 0 to 12. The speaker stands before the first
    // face only and has to be carried once, from 12 to 24. Were it taken along by the other marker
    // as well, as that passes through the first line, it would end at 36.
    expect(place(onPlan(speaker))[1]).toBe(24);
  });

  test("shows one room nothing of the other, also when that loses its marker", () => {
    const { tagId } = otherFace(4);
    const panel = add("qsys-tsc-70-g3", { view: "plan", u: 0, v: -6 });
    const [was, before] = [place(onPlan(panel)), itemsOf("elev-default")];
    store().removePlanWallTag(tagId);
    expect([place(onPlan(panel)), itemsOf("elev-default")]).toEqual([was, before]);
  });
});

test("a wall that takes its items along leaves those of the wall that it meets", () => {
  markSideWall({ x: 100, y: 80 });
  const side = plan()?.wallTags.at(-1)?.id ?? "";
  // This panel is near the corner, but hangs on the first wall. The next one, at y 100, hangs on
  // the side wall and is the only one of the two that goes with it.
  const panel = add("qsys-tsc-70-g3", { view: "plan", u: 87, v: 4 });
  const own = add("qsys-tsc-70-g3", { view: "plan", u: 98, v: 100 });
  const [panelWas, [x = 0]] = [place(onPlan(panel)), place(onPlan(own))];
  store().updatePlanWallTag(side, { moveItemsWithTag: true });
  store().updatePlanWallTag(side, { center: { x: 140, y: 80 } });
  expect(place(onPlan(panel))).toEqual(panelWas);
  expect(place(onPlan(own))[0]).toBeCloseTo(x + 40);
  expect(itemsOf("elev-default")).toContain(`elev-from-${panel}`);
});

test.each([-8, -24])(
  "what its wall has left %i in behind hangs there again, or is set into it, once it is put there",
  (way) => {
    const { tag, ids, places, onElevation } = wall;
    const drawn = onElevation();
    const left = places();
    store().updatePlanWallTag(tag, { center: { x: 0, y: way } });
    // Each is dropped 2 in short of where it belongs, by -6 for a wall that went -8. That its y
    // still ends at exactly y + way shows that the wall has drawn it to its face.
    for (const id of ids.slice(1)) dragOnPlan(id, 0, way + 2);
    expect(onElevation().slice(1)).toEqual(drawn.slice(1));
    expect(places().slice(1)).toEqual(left.slice(1).map(([x, y = 0, z]) => [x, y + way, z]));
  },
);

test("a display on an arm stays on its elevation when the wall goes away from it", () => {
  store().newProject();
  store().setActiveView("plan");
  const display = add("generic-65", { view: "plan", u: 0, v: 14 });
  const tag = wall.mark();
  add("generic-65", { view: "plan", u: 0, v: 400 });
  store().updatePlanWallTag(tag, { center: { x: 0, y: -8 } });
  // The wall is now 22 in behind the display instead of 14, and no other wall shows it. As it
  // hangs on an arm and is turned to this wall, `fateOf` does not count it as merely passed by.
  expect(itemsOf("elev-default")).toEqual([`elev-from-${display}`]);
});

test("a rack that is dropped into a partition stands at the face before which it is", () => {
  const { mark } = wall;
  mark({ center: { x: 0, y: 4 } });
  // 17.5 is 13.5 in before the line at 4. The same distance from the line at 0 would give 13.5, so
  // the number tells at which of the two faces the rack was put.
  expect(place(onPlan(add("ma-bgr-series", { view: "plan", u: 60, v: 8 })))[1]).toBe(17.5);
});

test.each([
  ["at the same place of its page", { x: 0, y: 0 }, 0],
  ["elsewhere on its page, and turned", { x: 500, y: 300 }, 90],
])(
  "a wall that took its items along on one plan finds its place there from another plan, too: it lies %s",
  (_, { x, y }, turn) => {
    const { tag, ids, places, onElevation } = wall;
    const planDocumentId = store().addPlanDocument("Ceiling");
    // `way` is measured across the wall, whichever way it lies on its page: along y when it isn't
    // turned, and against x when it is turned by 90 degrees.
    const lineAt = (way: number) => ({
      center: turn === 0 ? { x, y: y + way } : { x: x - way, y },
    });
    const line = { ...lineAt(0), bearingDeg: turn, width: 200, wallElevationId: "elev-default" };
    const other = store().placePlanWallTag({ planDocumentId, viewKind: "elevation", ...line });
    const hundredths = (value: number) => Math.round(value * 100) / 100;
    // Brings the places on the second plan back to the measure of the first one, so that both can
    // be compared directly. Turned by 90, a thing at (u, v) before the wall is at (x - v, y + u)
    // on the page, which is undone here; rounding takes off what the turning leaves behind the
    // second decimal.
    const ceiling = () => {
      const { components = [] } = store().scene.planDocuments?.[1] ?? {};
      return ids.map((id) => {
        const [u = 0, v = 0, z] = place(components.find((item) => item.id.endsWith(id)));
        return [...(turn === 0 ? [u - x, v - y] : [v - y, x - u]).map(hundredths), z];
      });
    };
    const [drawn, before] = [onElevation(), ceiling()];
    store().updatePlanWallTag(tag, { moveItemsWithTag: true });
    store().updatePlanWallTag(tag, { center: { x: 0, y: -24 } });
    const moved = places();
    expect(ceiling()).toEqual(before);
    // The first plan's wall has gone 24 in. The second marker stops short of that, goes too far,
    // and then meets it. It must end at -24, as the lines below expect both plans to be even.
    for (const way of [-10, -58, -24]) {
      store().updatePlanWallTag(other.tagId, lineAt(way));
      expect([places(), onElevation()]).toEqual([moved, drawn]);
    }
    expect(plan()?.wallTags[0]?.center).toEqual({ x: 0, y: -24 });
    expect(ceiling()).toEqual(moved);
    // Both are even again: who marks the wall elsewhere now does so on both.
    store().updatePlanWallTag(tag, { moveItemsWithTag: false });
    // This marker alone is moved, and the one on the first plan has to follow to -48. Before,
    // while the second plan was still catching up, it stayed at -24.
    store().updatePlanWallTag(other.tagId, lineAt(-48));
    expect(plan()?.wallTags[0]?.center.y).toBeCloseTo(-48);
  },
);

test.each([
  ["that drew them", [0, 1]],
  ["that shows them", [1, 0]],
])(
  "a wall that takes its items along on the plan %s first moves nothing on the other",
  (_, order) => {
    const { elevation } = markSideWall({ x: 100, y: 80 });
    const floor = plan()?.wallTags ?? [];
    add("qsys-tsc-70-g3", { view: "plan", u: 87, v: 4 });
    add("qsys-tsc-70-g3", { view: "plan", u: 98, v: 12 });
    const planDocumentId = store().addPlanDocument("Ceiling");
    for (const { center, bearingDeg, width, wallElevationId } of floor) {
      const line = { center, bearingDeg, width, wallElevationId };
      store().placePlanWallTag({ planDocumentId, viewKind: "elevation", ...line });
    }
    const panels = () =>
      (store().scene.planDocuments ?? []).map(({ components }) =>
        components
          .filter(({ kind }) => kind === "touchPanel")
          .map((item) => place(item).map(Math.round)),
      );
    const [before = []] = panels();
    // Only the panel at x 98 hangs on the side wall, which goes from 100 to 140: it comes to 138.
    // The one at 87 is of the first wall and stays. The limit of 90 tells them apart.
    const after = before.map(([x = 0, ...rest]) => [x > 90 ? x + 40 : x, ...rest]);
    const sides = (store().scene.planDocuments ?? []).flatMap(({ wallTags }) =>
      wallTags.filter((tag) => tag.wallElevationId === elevation),
    );
    const expected = [before, before];
    for (const { id } of sides) store().updatePlanWallTag(id, { moveItemsWithTag: true });
    // There, back, and there again
    for (const x of [140, 100, 140]) {
      for (const i of order) {
        store().updatePlanWallTag(sides[i]?.id ?? "", { center: { x, y: 80 } });
        // Only the plan whose marker has just moved changes its entry. The other one is compared
        // with what it had before, until its own marker moves.
        expected[i] = x === 140 ? after : before;
        expect(panels()).toEqual(expected);
      }
    }
  },
);

test.each([
  ["that has it", [0, 1]],
  ["that shows it", [1, 0]],
])(
  "a projector in the room stays as it is when its wall is moved and turned, on the plan %s first",
  (_, order) => {
    const id = add("epson-eb-l630u", { view: "plan", u: 0, v: 200 });
    store().placeComponentOnElevation(id, "elev-default");
    store().setActiveView("plan");
    const planDocumentId = store().addPlanDocument("Ceiling");
    wall.mark({ planDocumentId, wallElevationId: "elev-default" });
    const plans = () => store().scene.planDocuments ?? [];
    const projectors = () =>
      plans().map(({ components }) => {
        // Found by its kind, since the record on the second plan need not have the same id; the
        // project has just one such thing.
        const item = components.find(({ kind }) => kind === onPlan(id)?.kind);
        return [...place(item), item?.rotationDeg ?? 0];
      });
    const before = projectors();
    for (const tag of order.flatMap((i) => plans()[i]?.wallTags ?? [])) {
      store().updatePlanWallTag(tag.id, { moveItemsWithTag: true });
      store().updatePlanWallTag(tag.id, { center: { x: 0, y: -24 } });
      store().updatePlanWallTag(tag.id, { bearingDeg: 90 });
      // Checked after the move and the turn together, and again when the second plan has followed.
      // Place and turn must both be as at the start, though the marker was told to take its items
      // along.
      expect(projectors()).toEqual(before);
    }
  },
);

test("a copied marker brings its own items, and takes along none of those that it was copied from", () => {
  const { tag, ids, places } = wall;
  // A rack needs some room behind it.
  dragOnPlan(ids[0], 0, 2);
  const before = places();
  store().selectPlanWallTag(tag);
  store().copySelection();
  store().pasteClipboard();
  // The pasted marker is the one that is selected now. It comes with links to its own copies,
  // which is why `newMarker` calls it pasted and not new.
  const copy = store().selectedPlanWallTagId ?? "";
  store().updatePlanWallTag(copy, { center: { x: 0, y: 60 }, moveItemsWithTag: true });
  // The second move starts at y 60, after the copy has been set down near the first wall. If it
  // had taken hold of that wall's items there, they would go along now, and `places` would show
  // it.
  store().updatePlanWallTag(copy, { center: { x: 0, y: 400 } });
  expect(places()).toEqual(before);
  expect(itemsOf(plan()?.wallTags.at(-1)?.wallElevationId ?? "")).toHaveLength(3);
});
