/*
 * Tests how drags and arrow keys move things on a canvas page, against the real editor store and
 * without mounting a view. A test adds parts to the store, builds a page from its scene, runs
 * `componentDrag` or `nudgeSelection` on it, and then reads the store again. Several tests also
 * look at the undo history, because a move that comes to nothing must leave no entry there. The
 * store is shared, so each test starts from a new project.
 */
import { beforeEach, expect, test } from "vitest";
import { rotateAboutPoint } from "../../../foundations/model/geometry/planeGeometry";
import type { Id, PdfVector, UvPoint } from "../../../foundations/model/scene";
import { editorStore } from "../../../store/editorStore";
import { vectorPageUnderlay } from "../../model/plans/underlays";
import { renderPlanDocument, renderSceneView } from "../../model/render/renderScene";
import { componentDrag, nudgeSelection } from "./dragMoves";
import type { CanvasPage } from "./useCanvasPage";

/**
 * This is the getter and not a state: each `store()` call reads the current state, so nothing is
 * compared with a stale scene by accident.
 */
const store = editorStore.getState;

beforeEach(() => {
  store().newProject();
  store().setActiveView("elevation");
  store().setSnap(true);
});

/**
 * The page is a snapshot of the scene at the time of the call, so it has to be built after the
 * parts are added.
 */
function elevation(): CanvasPage {
  const { scene } = store();
  const { components, connections } = scene;
  const drawn = { components, connections, textScale: 24, units: "ftIn" } as const;
  return {
    ...renderSceneView(scene, "elevation"),
    ...drawn,
    plan: null,
    wallWidth: 0,
    underlay: null,
  };
}

function add(partId: Id, u: number, v: number): Id {
  const id = store().addComponentFromPartAt(partId, { view: "elevation", u, v });
  if (!id) throw new Error(`${partId} was not added`);
  return id;
}

const component = (id: Id) => store().scene.components.find((item) => item.id === id);

/**
 * An elevation shows x across and z upward, so these two become u and v. Without an absolute
 * placement there is no such place, and the result is undefined.
 */
function place(id: Id): UvPoint | undefined {
  const { placement } = component(id) ?? {};
  return placement?.type === "absolute" ? { u: placement.pos.x, v: placement.pos.z } : undefined;
}

/** Drags by whole steps, at 10 pixels for an inch: edges catch each other within 0.4 inches. */
function drag(id: Id, steps: readonly (UvPoint & { shift?: boolean })[], ids = [id]) {
  // The press is at the origin, so each step is the whole way from there and not an addition to
  // the step before: 7 and then 10 moves the item by 10.
  const gesture = componentDrag(elevation(), { id, ids, byLeader: false, at: { u: 0, v: 0 } });
  store().beginChange();
  const feedback = steps.map(({ u, v, shift = false }) =>
    gesture.move({ at: { u, v }, scale: 10, shift, alt: false }),
  );
  gesture.end?.();
  store().endChange();
  return feedback;
}

test("an edge that comes near another one meets it, and lets go again", () => {
  // Both boxes are the same size. At 30 + 30.3 = 60.3 the edges are 0.3 from those of the box at
  // 60, which is within the 0.4; at 63 they are 3 away, and the guide goes.
  const box = add("box-2gang", 0, 30);
  add("box-2gang", 50, 60);
  const [near, away] = drag(box, [
    { u: 20, v: 30.3 },
    { u: 20, v: 33 },
  ]);
  expect(near?.guides).toHaveLength(1);
  expect(away?.guides).toEqual([]);
  expect(place(box)).toEqual({ u: 20, v: 63 });
  // One undo takes back both steps, since the drag lies between a single `beginChange` and
  // `endChange`.
  store().undo();
  expect(place(box)).toEqual({ u: 0, v: 30 });
});

test.each([0, 90])("a rack meets its neighbor at a wall that is turned by %s°", (turn) => {
  store().setActiveView("plan");
  store().applyPlanDrawingScale(48);
  const [first, second = ""] = [100, 160].map((at) => {
    const id = store().addComponentFromPartAt("ma-bgr-4127", { view: "plan", u: at, v: at }) ?? "";
    store().setComponentRotation(id, turn);
    return id;
  });
  const { activePlanDocumentId } = store().scene;
  // The plan is looked up again on each call, so that the places below are those after the drag.
  const plan = () => store().scene.planDocuments?.find(({ id }) => id === activePlanDocumentId);
  const drawn = plan();
  if (!drawn) throw new Error("no plan");
  const page = {
    ...elevation(),
    ...drawn,
    ...renderPlanDocument(drawn),
    plan: drawn,
    view: "plan",
  };
  const press = { id: second, ids: [second], byLeader: false, at: { u: 160, v: 160 } };
  const gesture = componentDrag(page as CanvasPage, press);
  // The pointer goes 23.3 along the turned wall from the first rack. The racks should end 23
  // apart, so the edge has to pull the second one back by 0.3.
  const along = rotateAboutPoint(23.3, 0, 0, 0, turn);
  store().beginChange();
  const at = { u: 100 + along.u, v: 100 + along.v };
  gesture.move({ at, scale: 10, shift: false, alt: false });
  store().endChange();
  const [from, to] = [first, second].map((id) => {
    const placement = plan()?.components.find((item) => item.id === id)?.placement;
    return placement?.type === "absolute" ? placement.pos : { x: 0, y: 0 };
  });
  // Turning the way between the racks back by the same angle lets both cases expect the same
  // numbers: 23 along the wall and nothing across it.
  const way = rotateAboutPoint(
    (to?.x ?? 0) - (from?.x ?? 0),
    (to?.y ?? 0) - (from?.y ?? 0),
    0,
    0,
    -turn,
  );
  expect(way.u).toBeCloseTo(23);
  expect(way.v).toBeCloseTo(0);
});

test("after an undo in the middle of a drag, the item is under the pointer again", () => {
  store().setSnap(false);
  const box = add("box-2gang", 0, 30);
  const press = { id: box, ids: [box], byLeader: false, at: { u: 0, v: 0 } };
  const gesture = componentDrag(elevation(), press);
  const moveTo = (u: number) =>
    gesture.move({ at: { u, v: 0 }, scale: 10, shift: false, alt: false });
  store().beginChange();
  moveTo(20);
  store().undo();
  // After the undo the box is at 0 again. The step has to count from the press and give 25; adding
  // only the 5 since the last step would leave the box at 5.
  moveTo(25);
  expect(place(box)).toEqual({ u: 25, v: 30 });
});

test("with Shift an item stays on its axis, also beside an edge; without, it is at the pointer", () => {
  const box = add("box-2gang", 0, 30);
  // This box is 0.3 higher, near enough to catch the other one. Shift has to win over that, so the
  // height stays exactly 30.
  add("box-2gang", 50, 30.3);
  drag(box, [{ u: 20, v: 3, shift: true }]);
  expect(place(box)).toEqual({ u: 20, v: 30 });
  // This drag starts at u 20, where the last one ended. Its second step is without Shift and lets
  // the height follow too: 20 + 20 = 40 and 30 + 3 = 33.
  drag(box, [
    { u: 20, v: 3, shift: true },
    { u: 20, v: 3 },
  ]);
  expect(place(box)).toEqual({ u: 40, v: 33 });
});

test("a dragged callout goes on pointing at the same place", () => {
  const id = store().addWorkspaceAnnotation({
    ...{ type: "callout", view: "elevation", x: 0, y: 60, w: 60, h: 18 },
    leaderEnd: { u: 50, v: -30 },
  });
  drag(id ?? "", [
    { u: 7, v: 3 },
    { u: 10, v: 5 },
  ]);
  // The end of the leader is stored relative to the callout, so it changes against the drag: 50 -
  // 10 = 40 and -30 - 5 = -35.
  expect(component(id ?? "")?.annotation?.leaderEnd).toEqual({ u: 40, v: -35 });
});

test("rack items never share a slot, and one that stands in a moving rack is carried along", () => {
  const rack = add("ma-bgr-1927", 0, 30);
  const [lower, upper] = [add("blank-ru", 0, 3), add("blank-ru", 0, 4.75)];
  const units = () => [lower, upper].map((id) => component(id)?.rackMount?.startRu);
  expect(units()).toEqual([1, 2]);
  // A step of 1.75 is one rack unit, as between the two heights above. The lower item takes unit
  // 2, and the one that was there moves to unit 1.
  drag(lower, [{ u: 0, v: 1.75 }]);
  expect(units()).toEqual([2, 1]);

  const before = component(lower)?.placement;
  // Rack and item are both in the drag, yet only the rack's place changes. The item's own
  // placement must stay the same, or it would be moved on top of being carried.
  drag(rack, [{ u: 60, v: 0 }], [rack, lower]);
  expect(place(rack)?.u).toBe(60);
  expect(component(lower)?.placement).toEqual(before);

  store().selectMany([lower]);
  // Unit 3 is free, so the item goes there from unit 2 and the other one stays in unit 1.
  expect(nudgeSelection(elevation(), { x: 0, y: 1 }, true)).toBe(true);
  expect(units()).toEqual([3, 1]);
});

test("an arrow to the side brings a panel to the other half of its rack, but not into the next one", () => {
  add("ma-bgr-1927", 0, 30);
  // The racks stand side by side, 23 apart, so a step to the right from the first would lead
  // straight into the second.
  add("ma-bgr-1927", 23, 30);
  const [half, full] = [add("blank-ru-half", -5, 3), add("blank-ru", 0, 8)];
  const mounts = () => [half, full].map((id) => component(id)?.rackMount);
  const before = mounts();
  const press = (shift: boolean) => {
    for (const id of [half, full]) {
      store().select(id);
      nudgeSelection(elevation(), { x: 1, y: 0 }, shift);
    }
    return mounts();
  };
  expect(press(false)).toEqual(before);
  // With Shift the half panel changes its rail slot and nothing else about its mount. The full one
  // has no other half to go to and stays.
  expect(press(true)).toEqual([{ ...before[0], railSlot: 6 }, before[1]]);
});

test("in a section, equipment stays in the slots of its rack, however it is arranged", () => {
  const rack = add("ma-bgr-1927", 0, 30);
  const box = add("box-2gang", 60, 60);
  const items = [3, 12, 21].map((v) => add("blank-ru", 0, v));
  const places = () => items.map((id) => component(id)?.placement);
  const nudge = () => {
    const page: CanvasPage = { ...elevation(), ...renderSceneView(store().scene, "section") };
    nudgeSelection(page, { x: 1, y: 0 }, false);
  };
  const [{ past }, before, standing] = [store(), places(), place(rack)];
  store().selectMany(items);
  for (const command of ["top", "packLeft", "distCenterY"] as const) {
    store().alignModelSelection("section", command);
  }
  nudge();
  // `toBe` compares the history array itself: neither the three commands nor the arrow key may
  // have recorded a change.
  expect(store().past).toBe(past);

  // It goes where its rack goes, also in a group with it.
  store().selectMany([rack, ...items]);
  store().groupSelection();
  store().selectMany([rack, ...items, box]);
  store().alignModelSelection("section", "bottom");
  // The rack has really moved up here. Without this check, unchanged item placements would prove
  // nothing.
  expect(place(rack)?.v).toBeGreaterThan(standing?.v ?? 0);
  nudge();
  expect(places()).toEqual(before);
});

test("what can't make room in a full rack takes a drop back, or a step with an arrow key", () => {
  store().setRackConfig(add("ma-ewr-series", 0, 10), 8);
  // The items take 6 + 2 = 8 units and fill the rack, from units 1 and 7. One unit lower, the
  // small one would take 6 and 7, which leaves no 6 units in a row for the other.
  const items = [6, 2].map((ru) => {
    const id = add("blank-ru", 0, 15);
    store().setRackItemRuCount(id, ru);
    return id;
  });
  const units = () => items.map((id) => component(id)?.rackMount?.startRu);
  store().selectMany([items[1] ?? ""]);
  const { past } = store();
  for (const move of [
    () => drag(items[1] ?? "", [{ u: 0, v: -1.75 }]),
    () => nudgeSelection(elevation(), { x: 0, y: -1 }, false),
  ]) {
    // The message is cleared for each move, so that the second can't pass on what the first one
    // left.
    store().clearUserMessage();
    move();
    expect([units(), store().past]).toEqual([[1, 7], past]);
    expect(store().userMessage).toBe(
      "The other equipment in EWR-8-17 (8RU) can't make room there.",
    );
  }
});

test("a rack stands on the floor: dropped low, dragged too far down, and as a copy", () => {
  const rack = add("ma-bgr-series", 0, 10);
  // A place is the middle of an item, so a rack whose foot is at height 0 stands at half its
  // height.
  const standing = (component(rack)?.size.h ?? 0) / 2;
  expect(place(rack)?.v).toBe(standing);
  drag(rack, [{ u: 9, v: -40 }]);
  expect(place(rack)).toEqual({ u: 9, v: standing });
  drag(rack, [{ u: 0, v: 20 }]);
  // The rack is 20 above the floor by now, and 60 down would take it far below; it must stop at
  // the floor.
  drag(rack, [{ u: 0, v: -60 }]);
  store().select(rack);
  store().copySelection();
  store().pasteClipboard();
  expect(store().scene.components.map(({ id }) => place(id)?.v)).toEqual([standing, standing]);
});

test("a rack stays on the floor while others are moved, and stops there with them", () => {
  const [rack, box] = [add("ma-bgr-series", 0, 10), add("box-2gang", 60, 30)];
  const standing = (component(rack)?.size.h ?? 0) / 2;
  const heights = () => [place(rack)?.v, place(box)?.v];
  const press = (ids: string[], y: number, shift = false) => {
    store().selectMany(ids);
    nudgeSelection(elevation(), { x: 0, y }, shift);
    return heights();
  };
  expect(press([rack, box], 1)).toEqual([standing, 31]);
  expect(press([rack], -1)).toEqual([standing, 31]);
  // The box is the one held, so it alone rises by 4 and the selected rack stays on the floor. In
  // the last drag of this test the rack is held, and both rise by 20.
  drag(box, [{ u: 0, v: 4 }], [rack, box]);
  expect(heights()).toEqual([standing, 35]);
  drag(box, [{ u: 0, v: -5 }], [rack, box]);
  expect(heights()).toEqual([standing, 30]);

  // One that is lifted takes the others along.
  expect(press([rack], 1)).toEqual([standing + 1, 30]);
  // The rack is only 1 above the floor. That limits the step for both, so the box goes from 30 to
  // 29 and keeps its distance from the rack.
  expect(press([rack, box], -1, true)).toEqual([standing, 29]);
  drag(rack, [{ u: 0, v: 20 }], [rack, box]);
  expect(heights()).toEqual([standing + 20, 49]);
});

test("arrow keys move the selected pieces of a background", () => {
  const page: PdfVector = {
    ...{ format: 1, unitsPerPt: 10, pageIndex: 0, width: 7200, height: 7200 },
    ...{ styles: [{ stroke: "#000000" }], pieces: ["0 M0 0L720 0"] },
  };
  store().setActiveView("plan");
  store().setPlanUnderlay({ ...vectorPageUnderlay(page, "Plan.pdf"), locked: false });
  store().selectPlanBackgroundPieces([0]);
  const { planUnderlay } = store().scene;
  // `elevation()` has no underlay, so the plan's own is put in; its selected pieces are what the
  // arrow key moves.
  const shown: CanvasPage = { ...elevation(), view: "plan", underlay: planUnderlay ?? null };
  expect(nudgeSelection(shown, { x: 0, y: 1 }, false)).toBe(true);
  const moved = store().scene.planUnderlay;
  // At 10 units per point, 720 units are 72 points, or one inch on the page. Both ends of the line
  // move by that in y, and x stays.
  expect(moved).toMatchObject({ pdfVector: { pieces: ["0 M0 720L720 720"] } });
});
