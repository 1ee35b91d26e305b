/*
 * Checks through the editor store that a wall whose marker is removed and drawn again gets back
 * the drawing that it had, and that nothing tied to it moves. Most tests note where the items
 * stand, remove the marker, draw a line there once more and compare. The lines differ from the old
 * ones by their end, by a slip, or by a few inches, and the wall may also be marked in another
 * room or on another plan.
 */
import { beforeEach, expect, test } from "vitest";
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
} from "../../../../tests/fixtures/markedWalls";
import { editorStore } from "../../../store/editorStore";

/**
 * Holds the getter and not a state, so that each store() call reads the scene as the last edit
 * left it.
 */
const store = editorStore.getState;

beforeEach(() => store().newProject());

/** Removes the marker and draws its line once more, maybe from the other end. */
function markAgain(tagId: string, turn: number): void {
  const tag = plan()?.wallTags.find(({ id }) => id === tagId);
  if (!tag) throw new Error("The marker is gone.");
  // Read before the removal, since the new line is built from these values. A turn of 180 keeps
  // centre and width, and swaps only the ends.
  const { planDocumentId, center, bearingDeg, width } = tag;
  store().removePlanWallTag(tagId);
  const line = { center, bearingDeg: bearingDeg + turn, width };
  store().placePlanWallTag({ planDocumentId, viewKind: "elevation", ...line });
}

test.each([0, 180])("a wall is found again, drawn from either end (%i°)", (turn) => {
  const { display, tag } = taggedWall();
  markSideWall({ x: 400, y: 200 });
  const panel = add("qsys-tsc-70-g3", { view: "plan", u: 100, v: 4 });
  // Out in the room, no marker sees it by itself.
  dragOnPlan(panel, 0, 40);
  const places = () =>
    [
      onPlan(panel),
      onPlan(`plan-from-${display}`),
      onWall(`elev-from-${panel}`),
      onWall(display),
    ].map(place);
  store().setActiveWallElevationId("elev-default");
  const before = places();
  markAgain(tag, turn);
  expect(places()).toEqual(before);
  // The tagged wall and the side wall. A third would mean that the new line had brought a wall of
  // its own.
  expect(store().scene.wallElevations).toHaveLength(2);
});

test.each([
  [0, 12, 0],
  [0, -6, 0],
  [150, 0, 0],
  [0, 192, 0],
  [0, 6, 180],
  [0, 12, 180],
  [150, 0, 180],
  [0, 192, 180],
])(
  "a marker that had slipped by %i, %i before it was removed is drawn at its wall again (%i°), and nothing moves",
  (x, y, bearingDeg) => {
    const { display, tag } = taggedWall();
    markSideWall({ x: 400, y: 200 });
    const panel = add("qsys-tsc-70-g3", { view: "plan", u: 100, v: 4 });
    // Taken before the slip: the new line goes where the marker stood at first, not where it was
    // removed.
    const { planDocumentId = "", center = { x: 0, y: 0 } } = plan()?.wallTags[0] ?? {};
    const places = () => [onPlan(panel), onPlan(`plan-from-${display}`)].map(place);
    const before = places();
    store().updatePlanWallTag(tag, { center: { x: center.x + x, y: center.y + y } });
    store().removePlanWallTag(tag);
    const line = { center, bearingDeg, width: 120 };
    store().placePlanWallTag({ planDocumentId, viewKind: "elevation", ...line });
    expect(places()).toEqual(before);
  },
);

test("a wall is found again on its plan while another plan still marks it", () => {
  const { tag } = taggedWall();
  const [
    {
      id: first,
      wallTags: [marker],
    } = { id: "", wallTags: [] },
  ] = store().scene.planDocuments ?? [];
  store().addPlanDocument();
  const { center, bearingDeg, width } = marker ?? {
    center: { x: 0, y: 0 },
    bearingDeg: 0,
    width: 0,
  };
  const { tagId, wallElevationId } = store().placePlanWallTag({
    ...{ planDocumentId: store().scene.activePlanDocumentId ?? "", viewKind: "elevation" },
    ...{ center, bearingDeg, width },
  });
  store().assignPlanWallTagElevation(tagId, "elev-default");
  // markAgain looks the tag up in plan(), so the plan that holds it has to be active again.
  store().setActivePlanDocumentId(first);
  markAgain(tag, 0);
  expect(plan()?.wallTags[0]?.wallElevationId).toBe("elev-default");
  // The second marker had another wall until it was assigned, so the two plans share this one only
  // through that step.
  expect(wallElevationId).not.toBe("elev-default");
});

test("a wall that has lost its markers on two plans is found on each, also from the other end", () => {
  const { display, tag } = taggedWall();
  const first = plan()?.id ?? "";
  const line = { center: { x: 60, y: 0 }, width: 120 };
  const second = store().addPlanDocument();
  const upper = markWall({ ...line, planDocumentId: second, wallElevationId: "elev-default" });
  const places = () =>
    store().scene.planDocuments?.flatMap(({ components }) => components.map(place));
  const before = places();
  for (const id of [tag, upper.tagId]) store().removePlanWallTag(id);
  // The new lines reach from 0 to 130, where the upper marker reached from 0 to 120: one end fits,
  // the other is 10 in off.
  for (const planDocumentId of [first, second]) {
    // Drawn by hand, the ends are never quite the same.
    markWall({ center: { x: 65, y: 0 }, width: 130, bearingDeg: 180, planDocumentId });
  }
  expect(places()).toEqual(before);
  expect(itemsOf("elev-default")).toEqual([display]);
});

test("one of several equal rooms finds the wall that it had last", () => {
  const { tag } = taggedWall();
  const own = markWall({ center: { x: 400, y: 0 } });
  add("qsys-tsc-70-g3", { view: "plan", u: 400, v: 2 });
  // The marker changes its wall here, so its place has belonged to two walls. The later one has to
  // win.
  store().assignPlanWallTagElevation(own.tagId, "elev-default");
  const elevationIds = () => plan()?.wallTags.map(({ wallElevationId }) => wallElevationId);
  markAgain(own.tagId, 180);
  expect(elevationIds()).toEqual(["elev-default", "elev-default"]);
  markAgain(tag, 0);
  expect(elevationIds()).toEqual(["elev-default", "elev-default"]);
});

// The old line runs from 0 to 120. The first case, 0 to 100, keeps one end; the second, 10 to 130,
// misses both by more than BESIDE_END, so it isn't replaced by the former line.
test.each([
  ["one end is drawn elsewhere", { x: 50, y: 0 }, 100],
  ["it is drawn 10 in aside", { x: 70, y: 0 }, 120],
])(
  "the marker of an equal room is removed and drawn again, and other rooms keep all in place: %s",
  (_, center, width) => {
    const { tag } = taggedWall();
    add("box-2gang", { view: "plan", u: 90, v: 0 });
    markWall({ center: { x: 460, y: 0 }, wallElevationId: "elev-default" });
    const others = () =>
      plan()
        ?.components.map(place)
        .filter(([x = 0]) => x > 300);
    const before = others();
    // Without items in the other room, the comparison at the end would pass with two empty lists.
    expect(before).toHaveLength(2);
    store().removePlanWallTag(tag);
    markWall({ center, width });
    expect(plan()?.wallTags.at(-1)?.wallElevationId).toBe("elev-default");
    expect(others()).toEqual(before);
  },
);
