/*
 * Puts wall markers on plans through the editor store and checks that a plan and the elevation
 * behind its marker agree. An item lives in one drawing and has a copy in the other, under the id
 * "plan-from-" or "elev-from-" plus its own id, so a test edits one side and reads the other. With
 * the fixture's marker, centred at x 60, the position along the wall is mirrored: elevation x is
 * 60 less plan x. The tests share one store, which is emptied before each. A drag stays open until
 * `endChange`, and whatever happens before that is one undo step.
 */
import { beforeEach, describe, expect, test } from "vitest";
import {
  add,
  dragOnPlan,
  markSideWall,
  onPlan,
  onWall,
  place,
  plan,
  taggedWall,
} from "../../../tests/fixtures/markedWalls";
import type { RectPrimitive } from "../../foundations/model/drawing/drawPrimitives";
import { copyRecords } from "../../foundations/model/editing/recordCopies";
import type { Id, PlanDocument, SceneComponent, WallTag } from "../../foundations/model/scene";
import { editorStore } from "../../store/editorStore";
import { renderSceneView } from "../model/render/renderScene";

/**
 * The getter itself, not its result: `store()` is called afresh at each use, since a state held in
 * a variable would still show the scene of before an edit.
 */
const store = editorStore.getState;

beforeEach(() => store().newProject());

test("the first marker takes the free elevation, and its items stand on the plan", () => {
  const { display, tag } = taggedWall();
  expect(plan()?.wallTags[0]).toMatchObject({ id: tag, wallElevationId: "elev-default" });
  expect(store().selectedPlanWallTagId).toBe(tag);
  // The display hangs at x 30 in the elevation, so its copy stands at 60 - 30 = 30 on the plan.
  // Depth 1.25 and height 60 are taken over as they are.
  expect(place(onPlan(`plan-from-${display}`))).toEqual([30, 1.25, 60]);
});

test("an item dropped before the wall is in the elevation at once, with one undo step", () => {
  taggedWall();
  const panel = add("qsys-tsc-70-g3", { view: "plan", u: 100, v: 4 });
  // Plan x 100 becomes 60 - 100 = -40. The drop at v 4 was near enough to be drawn to the wall,
  // which leaves the panel at depth 1.27.
  expect(place(onWall(`elev-from-${panel}`))).toEqual([-40, 1.27, 48]);
  store().undo();
  // One undo takes the item and its copy away together. If the copy were made in a step of its
  // own, one of the two would still be here.
  expect([onPlan(panel), onWall(`elev-from-${panel}`)]).toEqual([undefined, undefined]);
  store().redo();
  expect(onWall(`elev-from-${panel}`)).toBeDefined();
});

test("a panel that stands well before the wall stays there", () => {
  const { tag } = taggedWall();
  store().updatePlanWallTag(tag, { depth: 72 });
  const panel = add("qsys-tsc-70-g3", { view: "plan", u: 100, v: 50 });
  store().syncPlanWallTagContents(tag);
  expect(place(onPlan(panel))).toEqual([100, 50, 48]);
  // The marker reaches 72 deep, so an item 50 before the wall belongs to the elevation. It keeps
  // its 50 in both drawings and isn't drawn to the wall as the one at v 4 is.
  expect(place(onWall(`elev-from-${panel}`))).toEqual([-40, 50, 48]);
});

test("an item hung on the wall is on the plan at once, with one undo step", () => {
  taggedWall();
  store().setActiveView("elevation");
  const panel = add("qsys-tsc-70-g3", { view: "elevation", u: -10, v: 48 });
  // From the elevation the same mirroring holds: 60 - (-10) = 70. The copy has a depth of 0.77,
  // where a drop on the plan gives 1.27.
  expect(place(onPlan(`plan-from-${panel}`))).toEqual([70, 0.77, 48]);
  store().undo();
  expect(onPlan(`plan-from-${panel}`)).toBeUndefined();
});

test("what moves in one drawing moves in the other", () => {
  const { display } = taggedWall();
  const panel = add("qsys-tsc-70-g3", { view: "plan", u: 100, v: 4 });
  store().dragBy(panel, { view: "plan", du: 10, dv: 2 });
  store().endChange();
  // The move of 10 to the right on the plan is one to the left in the elevation, from -40 to -50.
  // Depth isn't mirrored: 1.27 + 2 = 3.27.
  expect(place(onWall(`elev-from-${panel}`))).toEqual([-50, 3.27, 48]);

  store().setActiveView("elevation");
  store().dragBy(display, { view: "elevation", du: -12, dv: 6 });
  store().endChange();
  // Now the other way: the display goes from 30 to 18 along the wall, so its copy goes to 60 - 18
  // = 42, and the height rises from 60 to 66 in both.
  expect(place(onPlan(`plan-from-${display}`))).toEqual([42, 1.25, 66]);

  const typed = { type: "absolute", pos: { x: 10, y: 1.25, z: 66 } } as const;
  // A typed position takes another way into the store than a drag, and has to reach the copy as
  // well: 60 - 10 = 50.
  store().updatePlacement(display, typed);
  expect(place(onPlan(`plan-from-${display}`))).toEqual([50, 1.25, 66]);
});

test("a mount goes with its display, also on the plan", () => {
  store().setActiveView("elevation");
  const display = add("generic-65", { view: "elevation", u: 30, v: 60 });
  const mount = add("chief-xtm1u", { view: "elevation", u: 30, v: 60 });
  store().updatePlacement(mount, {
    type: "relative",
    ref: display,
    refAnchor: "back",
    selfAnchor: "front",
    offset: { x: 0, y: 0, z: 0 },
  });
  store().placePlanWallTag({
    planDocumentId: plan()?.id ?? "",
    viewKind: "elevation",
    center: { x: 60, y: 0 },
    bearingDeg: 0,
    width: 120,
  });
  const before = place(onPlan(`plan-from-${mount}`))[0] ?? 0;
  store().dragBy(`plan-from-${display}`, { view: "plan", du: 10, dv: 0 });
  // Read before `endChange`, so the mount's copy has to follow its display while the drag is still
  // going on, not just when it ends.
  expect(place(onPlan(`plan-from-${mount}`))[0]).toBe(before + 10);
  store().endChange();

  store().setActiveView("elevation");
  const mountCenter = place(onPlan(`plan-from-${mount}`))[0] ?? 0;
  // Display and mount are both dragged, though the mount already follows its display. It may move
  // by 5 once, not by 10, and on the plan that is 5 the other way.
  store().dragByMany([display, mount], { view: "elevation", du: 5, dv: 0 });
  expect(place(onPlan(`plan-from-${mount}`))[0]).toBe(mountCenter - 5);
});

test("an update without news says so and leaves no undo step", () => {
  const { tag } = taggedWall();
  // The first update settles whatever the fixture may have left open, so that the second one
  // surely has nothing to do.
  store().syncPlanWallTagContents(tag);
  const steps = store().past.length;
  expect(store().syncPlanWallTagContents(tag)).toBe("Already up to date");
  expect(store().past).toHaveLength(steps);
});

test("an update brings a file of before into order", () => {
  const { display, tag } = taggedWall();
  const copy = `plan-from-${display}`;
  const labelOffset = { plan: { u: 3, v: 4 } };
  const scene = copyRecords(store().scene);
  // The drawing and its version hold the same lists.
  const [{ components, wallTags, versions }] = scene.planDocuments as [PlanDocument];
  // The lists are shared, so taking the copy out and putting a stray one in changes the drawing
  // and its version together. The stray one is linked to an elevation item that doesn't exist.
  const [waiting] = components.splice(0, 1) as [SceneComponent];
  components.push({ ...waiting, id: "plan-from-gone" });
  const [link] = wallTags as [WallTag];
  link.componentLinks = [{ elevComponentId: "gone", planComponentId: "plan-from-gone" }];
  const aside = { waitingComponents: [{ at: 0, component: { ...waiting, labelOffset } }] };
  // `waitingComponents` is a new property and not a change within a shared list, so it has to be
  // set on the drawing and on its version separately.
  for (const holder of [scene.planDocuments?.[0], versions[0]]) Object.assign(holder ?? {}, aside);
  store().loadScene(scene);

  expect(store().syncPlanWallTagContents(tag)).toBe("Added 1 item");
  // The list must match in length too: the stray copy is gone, and the display's copy is back with
  // the label offset it had while it was waiting.
  expect(plan()?.components).toMatchObject([{ id: copy, labelOffset }]);
});

test("work goes on in today's drawings while a marker's elevation shows an older version", () => {
  const { display, tag } = taggedWall();
  const [older] = store().scene.wallElevations?.[0]?.versions ?? [];
  const newer = store().addElevationVersion("elev-default") ?? "";
  store().setElevationVersion("elev-default", older?.id ?? "");
  // `scene.components` holds the items of the elevation that is shown, here those of the older
  // version. They are kept to compare with after the edits on the plan.
  const [issued, onPlanBefore] = [store().scene.components, plan()?.components];
  expect(onPlanBefore).toHaveLength(1);

  dragOnPlan(`plan-from-${display}`, 10, 0);
  const panel = add("qsys-tsc-70-g3", { view: "plan", u: 60, v: 4 });
  store().updatePlanWallTag(tag, { center: { x: 65, y: 0 } });
  expect(store().syncPlanWallTagContents(tag)).toBe("Already up to date");
  // The older version is left untouched, although a copy was dragged, a panel added and the marker
  // shifted meanwhile.
  expect(store().scene.components).toEqual(issued);

  const before = plan()?.components;
  store().setElevationVersion("elev-default", newer);
  // The newer version has taken in all of it: the copy went to plan x 40 and the marker to 65,
  // which gives 65 - 40 = 25. The panel at plan x 60 comes to 65 - 60 = 5.
  expect(place(onWall(display))).toEqual([25, 1.25, 60]);
  expect(place(onWall(`elev-from-${panel}`))).toEqual([5, 1.27, 48]);
  // `toBe` asks for the very same list: a change of the version shown must not rebuild the plan's
  // items.
  expect(plan()?.components).toBe(before);
});

test("a marker that is dragged past an item leaves it out of its elevation", () => {
  const { tag } = taggedWall();
  const far = add("qsys-tsc-70-g3", { view: "plan", u: 60, v: 200 });
  const near = add("qsys-tsc-70-g3", { view: "plan", u: 60, v: 400 });
  // Without an open gesture each update would be an edit of its own, and the undo below would go
  // back to y 300 instead of 0.
  store().beginChange();
  // At 195 the marker is 5 short of the item at 200 and at 300 it has passed it, so a copy made on
  // the way must not be left over. It ends at 395, 5 short of the item at 400.
  for (const y of [100, 195, 300, 395]) {
    store().updatePlanWallTag(tag, { center: { x: 60, y } });
  }
  store().endChange();
  expect(onWall(`elev-from-${far}`)).toBeUndefined();
  expect(onWall(`elev-from-${near}`)).toBeDefined();
  store().undo();
  expect(plan()?.wallTags[0]?.center.y).toBe(0);
});

test("plan items go with a marker that carries them, and stay under one that doesn't", () => {
  const { display, tag } = taggedWall();
  store().updatePlanWallTag(tag, { center: { x: 80, y: 0 } });
  expect(place(onPlan(`plan-from-${display}`))).toEqual([30, 1.25, 60]);
  // The marker moves from 60 to 80 and leaves the copy at 30. The elevation has to give way then:
  // 80 - 30 = 50.
  expect(place(onWall(display))).toEqual([50, 1.25, 60]);

  store().updatePlanWallTag(tag, { moveItemsWithTag: true });
  store().updatePlanWallTag(tag, { bearingDeg: 90 });
  expect(place(onWall(display))).toEqual([50, 1.25, 60]);
  // Now the copy is carried and the elevation stays at 50. Turned by 90 degrees about (80, 0), the
  // 50 along the wall becomes y -50, and the depth of 1.25 points to lower x: 80 - 1.25 = 78.75.
  expect(place(onPlan(`plan-from-${display}`))).toEqual([78.75, -50, 60]);
  expect(onPlan(`plan-from-${display}`)?.rotationDeg).toBe(90);
});

test("whoever pulls one end of a marker moves nothing, though it carries its items", () => {
  const { display, tag } = taggedWall();
  const { x = 0, y = 0 } = plan()?.wallTags[0]?.center ?? {};
  const width = plan()?.wallTags[0]?.width ?? 0;
  const before = place(onPlan(`plan-from-${display}`));
  store().updatePlanWallTag(tag, { moveItemsWithTag: true });
  store().beginChange();
  // The centre moves by half of what the width gains, so the other end stands still: with a growth
  // of 40, the centre goes 20 to the right and the left end stays. Width and centre are taken from
  // before the gesture, so the steps don't add up.
  for (const growth of [10, 40, 120]) {
    store().updatePlanWallTag(tag, {
      width: width + growth,
      center: { x: x + growth / 2, y },
    });
    // Checked at every step and again after the end, because a centre that moves would otherwise
    // carry the items along.
    expect(place(onPlan(`plan-from-${display}`))).toEqual(before);
  }
  store().endChange();
  expect(place(onPlan(`plan-from-${display}`))).toEqual(before);
});

test("relinking a marker to an elevation that is gone changes nothing", () => {
  const { display, tag } = taggedWall();
  const steps = store().past.length;
  store().assignPlanWallTagElevation(tag, "gone");
  expect(onPlan(`plan-from-${display}`)).toBeDefined();
  expect(store().past).toHaveLength(steps);

  // Without an id the marker gets a new, empty elevation, here the second one with tag "B". The
  // copy came from the former elevation and leaves the plan with it.
  store().assignPlanWallTagElevation(tag);
  expect(onPlan(`plan-from-${display}`)).toBeUndefined();
  expect(store().scene.wallElevations?.[1]).toMatchObject({ tag: "B", components: [] });
});

test("a removed marker takes its copies off the plan; the elevation keeps what it has", () => {
  const { display, tag } = taggedWall();
  const panel = add("qsys-tsc-70-g3", { view: "plan", u: 100, v: 4 });
  store().removePlanWallTag(tag);
  // The panel was dropped on the plan and is no copy, so it stays there. In the elevation both the
  // display and the panel's copy remain.
  expect(plan()?.components.map(({ id }) => id)).toEqual([panel]);
  expect(store().scene.components.map(({ id }) => id)).toEqual([display, `elev-from-${panel}`]);
  expect(store().selectedPlanWallTagId).toBeNull();
});

test("what hangs on a marker's copy stays in its place when the copy goes", () => {
  const { display, tag } = taggedWall();
  const panel = add("qsys-tsc-70-g3", { view: "plan", u: 30, v: 200 });
  store().updatePlacement(panel, {
    type: "relative",
    ref: `plan-from-${display}`,
    refAnchor: "center",
    selfAnchor: "center",
    offset: { x: 0, y: 100, z: 0 },
  });
  store().removePlanWallTag(tag);
  // The panel sat 100 before the copy, whose centre is at (30, 1.25, 60). That place, y 101.25,
  // has to be worked out before the copy goes, since the offset means nothing without it.
  expect(place(onPlan(panel))).toEqual([30, 101.25, 60]);
});

test("what is edited in an older elevation stays there", () => {
  const { display } = taggedWall();
  const older = store().scene.wallElevations?.[0]?.currentVersionId ?? "";
  const newer = store().addElevationVersion("elev-default") ?? "";
  // The list is kept by reference: label, drag and removal in the older version may not even
  // rebuild the plan's items.
  const before = plan()?.components;
  store().setElevationVersion("elev-default", older);
  store().setActiveView("elevation");
  store().updateComponent(display, { label: "Old" });
  store().dragBy(display, { view: "elevation", du: 5, dv: 0 });
  store().endChange();
  store().removeComponent(display);
  expect(plan()?.components).toBe(before);
  store().setElevationVersion("elev-default", newer);
  // The newer version still has the display at 30, neither moved by 5 nor removed.
  expect(place(onWall(display))).toEqual([30, 1.25, 60]);
});

// The wall stands at x 200 with the middle of its marker at y 100, so an item's depth is 200 less
// its plan x, and plan y 100 is elevation x 0.
describe("an item on the plan, before a wall that runs up", () => {
  let wall: Id;
  beforeEach(() => {
    wall = markSideWall().elevation;
  });
  const twinOf = (id: Id) => onWall(`elev-from-${id}`);
  const mountings = (id: Id) => [onPlan(id), twinOf(id)].map((item) => item?.mounting);

  test("turns to the wall and hangs on it, as its elevation shows it", () => {
    const display = add("generic-65", { view: "plan", u: 196, v: 100 });
    expect(onPlan(display)?.rotationDeg).toBe(90);
    // Depth 1.75 is half of the display's 2.5 plus a gap of 0.5 to the wall: 200 - 1.75 = 198.25.
    // The drop at 196 was just near enough to be drawn there.
    expect(place(onPlan(display))).toEqual([198.25, 100, 60]);
    expect(place(twinOf(display))).toEqual([0, 1.75, 60]);
    expect(store().syncPlanWallTagContents(plan()?.wallTags[0]?.id ?? "")).toBe(
      "Already up to date",
    );
  });

  test("comes out of the wall on both drawings when it is ticked as mounted on the surface", () => {
    const box = add("box-2gang", { view: "plan", u: 199, v: 100 });
    // Recessed, the box has its centre at depth -1.25, behind the wall's face, and so at x 201.25.
    // On the surface the same 1.25 counts towards the room: 198.75.
    expect(place(onPlan(box))).toEqual([201.25, 100, 18]);
    store().setComponentMounting(box, "surface");
    expect(place(onPlan(box))).toEqual([198.75, 100, 18]);
    expect(place(twinOf(box))).toEqual([0, 1.25, 18]);
    expect(mountings(box)).toEqual(["surface", "surface"]);
    store().setActiveWallElevationId(wall);
    store().setActiveView("elevation");
    // The way back starts from the twin in the elevation, so the item on the plan has to follow
    // its copy too.
    store().setComponentMounting(`elev-from-${box}`, "recessed");
    expect(place(onPlan(box))).toEqual([201.25, 100, 18]);
    expect(mountings(box)).toEqual(["recessed", "recessed"]);
  });

  test("grows out of its wall when it gets deeper", () => {
    const display = add("generic-65", { view: "plan", u: 196, v: 100 });
    store().updateComponent(display, { size: { w: 57.5, d: 10.5, h: 32.5 } });
    // The back keeps its gap of 0.5 and the centre moves into the room: 10.5 / 2 + 0.5 = 5.75, and
    // 200 - 5.75 = 194.25.
    expect(place(onPlan(display))).toEqual([194.25, 100, 60]);
    expect(place(twinOf(display))).toEqual([0, 5.75, 60]);
  });

  test("is upright in both drawings", () => {
    const display = add("generic-65", { view: "plan", u: 196, v: 100 });
    store().setActiveView("elevation");
    store().setPortrait(`elev-from-${display}`, true);
    // Width and height change places, and the depth of 2.5 stays. The change is made on the twin
    // and has to show on both.
    const upright = { portrait: true, size: { w: 32.5, d: 2.5, h: 57.5 } };
    expect([onPlan(display), twinOf(display)]).toMatchObject([upright, upright]);
  });
});

test("without a marker, nobody knows where the wall of a plan item is: it stays", () => {
  store().setActiveView("plan");
  const box = add("box-2gang", { view: "plan", u: 100, v: 404 });
  store().setComponentMounting(box, "surface");
  store().updateComponent(box, { size: { w: 4, d: 6, h: 4 } });
  // Just x and y are compared. Neither the mounting nor the new depth of 6 may shift the box, as
  // there is no wall to measure from.
  expect(place(onPlan(box)).slice(0, 2)).toEqual([100, 404]);
});

test("a marker's circle that is dragged over its wall leaves the elevation as it was drawn", () => {
  const { display, tag } = taggedWall();
  const before = place(onWall(display));
  store().beginChange();
  // The circle changes sides once, between 20 and -10. The last step stays on the new side and
  // must not turn things over a second time.
  for (const y of [20, -10, -60]) store().updatePlanWallTag(tag, { bubbleOffset: { x: 0, y } });
  store().endChange();
  expect(place(onWall(display))).toEqual(before);
  // Seen from the other side the mirroring is gone: 60 + 30 = 90 on the plan, and the depth points
  // the other way, to -1.25. All came from the elevation here, so it's the plan that gives way.
  expect(place(onPlan(`plan-from-${display}`))).toEqual([90, -1.25, 60]);
});

test("if anything was born on the plan, all stays along the wall, and the elevation is turned over", () => {
  const { display, tag } = taggedWall();
  const panel = add("qsys-tsc-70-g3", { view: "plan", u: 100, v: 4 });
  store().setActiveView("elevation");
  const note = store().addWorkspaceAnnotation({
    ...{ type: "rect", view: "elevation", x: 20, y: 50, w: 20, h: 20 },
  });
  store().addStubToPoint(display, { view: "elevation", u: 90, v: 114 });
  store().setActiveView("plan");
  // Collects the places along the wall: two on the plan, three in the elevation, with the note by
  // its centre (20 + 20 / 2 = 30), and the end of the stub.
  const onBoth = () => [
    ...[onPlan(`plan-from-${display}`), onPlan(panel)].map((item) => place(item)[0]),
    ...[onWall(display), onWall(`elev-from-${panel}`), onWall(note ?? "")].map(
      (item) => place(item)[0],
    ),
    store().scene.connections[0]?.toPoint?.x,
  ];
  const before = onBoth();
  expect(before).toEqual([30, 100, 30, -40, 30, 90]);
  store().beginChange();
  for (const y of [20, -10, -60]) store().updatePlanWallTag(tag, { bubbleOffset: { x: 0, y } });
  store().endChange();
  // The panel is the plan's own, so both plan places stay and everything in the elevation changes
  // sign, the note and the stub's end included.
  expect(onBoth()).toEqual([30, 100, -30, 40, -30, -90]);
  expect(place(onPlan(panel))[1]).toBe(-1.27);
  store().updatePlanWallTag(tag, { bubbleOffset: { x: 0, y: 60 } });
  // Turning over twice has to give exactly the first state, so nothing may be rounded or lost on
  // the way.
  expect(onBoth()).toEqual(before);
});

test("what a turned marker has left behind stays there when its bubble changes sides", () => {
  const { display, tag } = taggedWall();
  const places = () => [place(onPlan(`plan-from-${display}`)), place(onWall(display))];
  const before = places();
  store().updatePlanWallTag(tag, { bearingDeg: 90 });
  // At a bearing of 90 the wall runs along y, so the side is decided by x. 60 and -60 lie on
  // opposite sides, which makes sure that the circle crosses the wall at least once.
  for (const x of [60, -60]) store().updatePlanWallTag(tag, { bubbleOffset: { x, y: 0 } });
  expect(places()[0]).toEqual(before[0]);
  store().updatePlanWallTag(tag, { bearingDeg: 0 });
  expect(places()).toEqual(before);
});

test("boxes turn with their wall a little way, and all is where it was when its marker is turned back", () => {
  const { display, tag } = taggedWall();
  store().setActiveView("elevation");
  const boxes = [-40, 50].map((u) => add("box-2gang", { view: "elevation", u, v: 18 }));
  store().setActiveView("plan");
  const own = add("box-2gang", { view: "plan", u: 80, v: 0 });
  const ids = [...[display, ...boxes].map((id) => `plan-from-${id}`), own];
  const places = () => ids.map((id) => place(onPlan(id)).slice(0, 2));
  // One gesture through several bearings. They are absolute, so turn(20, 10) ends at 10 degrees
  // and not at 30.
  const turn = (...bearings: number[]) => {
    store().beginChange();
    for (const bearingDeg of bearings) store().updatePlanWallTag(tag, { bearingDeg });
    store().endChange();
  };
  const before = places();
  expect(before.slice(1).map(([x]) => x)).toEqual([100, 10, 80]);
  turn(20, 10);
  // The display stays put and the boxes turn about (60, 0). The first is 40 along and 1.25 behind
  // the wall: x = 60 + 40 cos 10 + 1.25 sin 10 = 99.609, y = 40 sin 10 - 1.25 cos 10 = 5.715.
  expect(places()).toEqual([before[0], [99.609, 5.715], [10.977, -9.913], [79.913, 2.242]]);
  turn(20, 0);
  expect(places()).toEqual(before);
  turn(20, 50, 90);
  // At 90 degrees the wall has turned too far to take the boxes along. They are back at their
  // first places, not left where they were at 20.
  expect(places()).toEqual(before);
  turn(0);
  expect(places()).toEqual(before);
});

test("markers that are selected with the items go along when those move, and only then", () => {
  const { display, tag } = taggedWall();
  const copy = `plan-from-${display}`;
  const hidden = add("generic-65", { view: "plan", u: 90, v: 3 });
  store().updateComponent(hidden, { showOnPlan: false });
  expect(store().selectAll()).toBe(true);
  // Just the copy is named in the drag. The marker moves with it because `selectAll` has selected
  // it too.
  store().dragByMany([copy], { view: "plan", du: 100, dv: 20 });
  store().endChange();
  expect(plan()?.wallTags[0]?.center).toEqual({ x: 160, y: 20 });
  expect([place(onPlan(copy)), place(onWall(display))]).toEqual([
    [130, 21.25, 60],
    [30, 1.25, 60],
  ]);
  // The item that the plan doesn't show has gone along as well: 60 - 90 before and 160 - 190 now
  // both give -30.
  expect(place(onWall(`elev-from-${hidden}`))[0]).toBe(-30);

  store().alignModelSelection("plan", "left");
  store().deleteSelection();
  // Deleting the selection after the alignment takes the copy and leaves the marker, so selected
  // items don't pull it along here.
  expect(plan()?.wallTags.map(({ id }) => id)).toEqual([tag]);
  expect(onPlan(copy)).toBeUndefined();
});

test.each([
  ["left", 60],
  ["right", -60],
])("the outlet of a box is on the plan's %s when the marker's circle is at %i", (side, y) => {
  const { tag } = taggedWall();
  store().updatePlanWallTag(tag, { bubbleOffset: { x: 0, y } });
  const box = add("chief-pac525", { view: "plan", u: 60, v: 0 });
  store().updateComponent(box, { hasPower: true });
  const { components = [] } = plan() ?? {};
  // The plan's own items replace `scene.components`, which holds those of the elevation.
  const { shapes } = renderSceneView({ ...store().scene, components }, "plan");
  const outlet = shapes.find(({ id }) => id === `power-${box}`) as RectPrimitive;
  // The box is centred at x 60, so the middle of the outlet tells the side.
  expect(outlet.x + outlet.w / 2 < 60 ? "left" : "right").toBe(side);
});

test("a wall that was drawn first stays as drawn, also with a device that was placed on the plan", () => {
  store().setActiveView("elevation");
  const display = add("generic-65", { view: "elevation", u: 60, v: 60 });
  const panel = add("qsys-tsc-70-g3", { view: "elevation", u: -60, v: 48 });
  store().setActiveView("plan");
  store().beginPlaceComponentOnPlan(display);
  store().placeSchematicAtPlanPoint(60, 2);
  const line = { center: { x: 0, y: 0 }, bearingDeg: 0, width: 300 };
  const { tagId } = store().placePlanWallTag({
    ...{ planDocumentId: plan()?.id ?? "", viewKind: "elevation", ...line },
  });
  const drawn = () => [display, panel].map((id) => place(onWall(id))[0]);
  // A plan x of 60 before a marker at 0 would give -60 if it were mirrored. What was drawn has to
  // win over where the device was placed.
  expect(drawn()).toEqual([60, -60]);
  // Who marks a room does so wall by wall, and drags the circles into it afterwards.
  markSideWall({ x: 150, y: -80 });
  store().setActiveWallElevationId("elev-default");
  store().updatePlanWallTag(tagId, { bubbleOffset: { x: 0, y: -60 } });
  expect(drawn()).toEqual([60, -60]);
});

test("a wall that was drawn first is put right on both its plans with one circle", () => {
  const { display } = taggedWall();
  const before = place(onWall(display));
  const { wallElevationId = "" } = plan()?.wallTags[0] ?? {};
  const planDocumentId = store().addPlanDocument("Ceiling");
  const line = { center: { x: 0, y: 0 }, bearingDeg: 0, width: 200 };
  const { tagId } = store().placePlanWallTag({
    ...{ planDocumentId, wallElevationId, viewKind: "elevation", ...line },
  });
  // Both markers lead to the same elevation. If this one alone changed sides, the two plans would
  // show the wall from opposite sides, so the marker of the first plan goes over too.
  store().updatePlanWallTag(tagId, { bubbleOffset: { x: 0, y: -60 } });
  expect(place(onWall(display))).toEqual(before);
  const sides = store().scene.planDocuments?.map(({ wallTags }) => wallTags[0]?.bubbleOffset?.y);
  expect(sides).toEqual([-60, -60]);
});
