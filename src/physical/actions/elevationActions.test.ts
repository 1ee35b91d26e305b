/*
 * Tests the elevation actions through the real store: switching between elevations, their
 * versions, and what moves when a ceiling changes its height. The drawing in front is read from
 * the root of the scene, so a test first brings an elevation or version to the front and then
 * looks at what is there. Each test starts from a new project, which already has one active
 * elevation.
 */
import { beforeEach, expect, test } from "vitest";
import { commitScene } from "../../store/commit";
import { editorStore } from "../../store/editorStore";

const store = editorStore.getState;
const activeId = () => store().scene.activeWallElevationId ?? "";
const shownIds = () => store().scene.components.map(({ id }) => id);

beforeEach(() => {
  store().newProject("Hall");
});

test("each elevation keeps its own drawing when another comes to the front", () => {
  const first = activeId();
  place("display");
  const second = store().addWallElevation({ name: "Rear wall" });
  place("rack");
  store().setActiveWallElevationId(first);
  expect(shownIds()).toEqual(["display"]);
  store().setActiveWallElevationId(second);
  expect(shownIds()).toEqual(["rack"]);
});

test("an older version stays as it was, and what showed a removed one shows the current", () => {
  const elevation = activeId();
  const firstVersion = store().scene.wallElevations?.[0]?.currentVersionId ?? "";
  place("display");
  // The new version starts with what is already drawn, so the rack joins the display here, while
  // the first version keeps the display alone.
  const secondVersion = store().addElevationVersion() ?? "";
  place("rack");
  commitScene(editorStore.setState, store, "front", (scene) => {
    // Holds just the fields that pinning needs, hence the cast where it is pushed.
    const viewport = {
      view: "section",
      wallElevationId: elevation,
      pinnedVersionId: secondVersion,
    };
    scene.sheet?.pages[0]?.viewports.push(viewport as never);
  });

  store().setElevationVersion(elevation, firstVersion);
  expect(shownIds()).toEqual(["display"]);
  store().setElevationVersion(elevation, secondVersion);
  expect(shownIds()).toEqual(["display", "rack"]);

  // The version is open and pinned at this moment, so both the drawing and the viewport have to
  // fall back to the first one.
  store().removeElevationVersion(elevation, secondVersion);
  expect(shownIds()).toEqual(["display"]);
  expect(store().scene.sheet?.pages[0]?.viewports[0]?.pinnedVersionId).toBe(firstVersion);
});

test("what ends and hangs at the ceiling goes with it, but not when that is switched on", () => {
  store().setActiveView("elevation");
  store().setCeiling({ height: 120 });
  // A middle at 118.925 puts the top of something 2.15 high exactly at the ceiling of 120.
  const place = { view: "elevation", u: 0, v: 120 - 2.15 / 2 } as const;
  const microphone = store().addComponentFromPartAt("shure-mxa920-s", place) ?? "";
  const box = store().addComponentFromPartAt("box-1gang", { view: "elevation", u: 40, v: 48 });
  store().addStubToPoint(box ?? "", { view: "elevation", u: 40, v: 120 });
  const heights = () => {
    const { components, connections } = store().scene;
    const hung = components.find(({ id }) => id === microphone)?.placement;
    return [hung?.type === "absolute" && hung.pos.z, connections[0]?.toPoint?.z];
  };
  // Off and on again at 96 is no move from 120 to 96, so both heights must stay.
  store().setCeiling(null);
  store().setCeiling({ height: 96 });
  expect(heights()).toEqual([120 - 2.15 / 2, 120]);
  // Raising from 96 to 120 changes nothing, as both already reach 120. Lowering to 102 then takes
  // both down by 18.
  store().setCeiling({ height: 120 });
  store().setCeiling({ height: 102 });
  expect(heights()).toEqual([102 - 2.15 / 2, 102]);
});

// The conduit ends at 108, which is 12 above the ceiling of 96. At 120 it would end below, so it
// moves up by 24 to 132; at 104 it is still above and stays.
test.each([
  ["past its end", 120, 132],
  ["less high than its end", 104, 108],
])("a conduit ends above the ceiling also when that is raised: %s", (_, raised, end) => {
  store().setActiveView("elevation");
  store().setCeiling({ height: 96 });
  const box = store().addComponentFromPartAt("box-1gang", { view: "elevation", u: 0, v: 48 });
  store().addStubToPoint(box ?? "", { view: "elevation", u: 0, v: 108 });
  store().setCeiling({ height: raised });
  expect(store().scene.connections[0]?.toPoint?.z).toBe(end);
});

test("what hangs in the middle of a room goes with the ceiling of the nearest wall", () => {
  store().setActiveView("elevation");
  store().setCeiling({ height: 120 });
  store().setActiveView("plan");
  const planDocumentId = store().scene.activePlanDocumentId ?? "";
  // Two rooms with ceilings of one height, and one without a marked wall
  const walls = [0, 600].map((x) => {
    const tag = { viewKind: "elevation", center: { x, y: 0 }, bearingDeg: 0, width: 200 } as const;
    return store().placePlanWallTag({ planDocumentId, ...tag, seedFromActive: true });
  });
  // The third one, at 1200, has no wall of its own. The nearest is the one at 600, so it must
  // follow that ceiling.
  for (const u of [0, 600, 1200]) {
    store().addComponentFromPartAt("shure-mxa920-s", { view: "plan", u, v: 150 });
  }
  const tops = () =>
    store().scene.planDocuments?.[0]?.components.map(({ placement, size }) =>
      placement.type === "absolute" ? placement.pos.z + size.h / 2 : null,
    );
  expect(tops()).toEqual([120, 120, 120]);
  // A ceiling is set on the drawing in front, so the wall's elevation has to be opened first.
  const raise = (wall: number, height: number) => {
    store().setActiveView("elevation");
    store().setActiveWallElevationId(walls[wall]?.wallElevationId ?? "");
    store().setCeiling({ height });
  };
  raise(0, 132);
  expect(tops()).toEqual([132, 120, 120]);
  raise(1, 108);
  expect(tops()).toEqual([132, 108, 108]);
  // A single undo takes back the ceiling together with what moved along with it.
  store().undo();
  expect(tops()).toEqual([132, 120, 120]);
});

/**
 * Puts a bare component straight into the front drawing, without going through the parts library.
 */
function place(id: string): void {
  commitScene(editorStore.setState, store, "front", (scene) => {
    const placement = { type: "absolute", pos: { x: 0, y: 0, z: 0 } } as const;
    scene.components.push({ id, kind: "generic", size: { w: 1, d: 1, h: 1 }, placement });
  });
}
