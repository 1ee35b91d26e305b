/*
 * Runs edits through the store and checks the numbers that come out for things drawn on a wall's
 * elevation and section. Each test puts a device or racks on a wall, draws notes round them, reads
 * the coordinates with a small helper, makes the edit and reads them again. Marker edits must
 * leave things in place in the room, so their numbers change; dragging all racks must take the
 * section along. One store serves all tests and is reset before each, so lookups by first index
 * find what the test itself made.
 */
import { beforeEach, expect, test } from "vitest";
import { editorStore } from "../../../store/editorStore";
import { installStoreWiring } from "../../../store/storeWiring";

installStoreWiring();
/**
 * This is the getter, not a state: call it anew after an edit, since a scene read earlier may be
 * out of date.
 */
const store = editorStore.getState;
beforeEach(() => store().newProject());

test.each([
  ["typed", false],
  ["dragged", true],
])(
  "what is drawn round a device stays there when its wall is %s longer at one end",
  (_, isDrag) => {
    const { tagId, wallElevationId } = store().placePlanWallTag({
      ...{ planDocumentId: store().scene.planDocuments?.[0]?.id ?? "", viewKind: "elevation" },
      ...{ center: { x: 0, y: 0 }, bearingDeg: 0, width: 240 },
    });
    store().setActiveWallElevationId(wallElevationId);
    store().setActiveView("elevation");
    const display = store().addComponentFromPartAt("generic-98", {
      view: "elevation",
      u: 30,
      v: 60,
    });
    const frame = { x: 0, y: 20, w: 60, h: 80 };
    const note = store().addWorkspaceAnnotation({ type: "rect", view: "elevation", ...frame });
    // Order matters here: drawn before the cut is set, this note gets 0 along the wall and keeps
    // it, while the same frame drawn after setCut gets the cut's 30.
    const ofAllCuts = store().addWorkspaceAnnotation({ type: "rect", view: "section", ...frame });
    store().setCut({ enabled: true, x: 30, width: 60 });
    const ofCut = store().addWorkspaceAnnotation({ type: "rect", view: "section", ...frame });
    store().addStubToPoint(display ?? "", { view: "elevation", u: 130, v: 114 });
    const viewport = store().addSheetViewport("elevation", { documentId: wallElevationId });
    store().updateSheetViewport(viewport, { contentCenter: { u: 30, v: 60 } });

    const places = () => {
      const { components, connections, cut, sheet } = store().scene;
      const x = (id: string | null) => {
        const placement = components.find((item) => item.id === id)?.placement;
        return placement?.type === "absolute" ? placement.pos.x : undefined;
      };
      const [bentConduit] = connections;
      const center = sheet?.pages[0]?.viewports[0]?.contentCenter?.u;
      // The stub ends at 130, so taking off 100 lets it be compared with the others, which start
      // at 30.
      const end = (bentConduit?.toPoint?.x ?? 0) - 100;
      return {
        ofAllCuts: x(ofAllCuts),
        rest: [x(display), x(note), x(ofCut), cut?.x, center, end],
      };
    };
    const at = (x: number) => ({ ofAllCuts: 0, rest: Array(6).fill(x) });
    expect(places()).toEqual(at(30));
    store().setActiveView("plan");
    if (isDrag) store().beginChange();
    // At 100 longer the middle goes to 50 and half the width to 170: one end stays at -120, the
    // other goes from 120 to 220. Measured from the new middle, 30 becomes 80. Drag steps both
    // count from the start, so 40 and then 100 must not add up to 30 + 20 + 50 = 100.
    for (const longer of isDrag ? [40, 100] : [100]) {
      store().updatePlanWallTag(tagId, { center: { x: longer / 2, y: 0 }, width: 240 + longer });
    }
    if (isDrag) store().endChange();
    expect(places()).toEqual(at(80));
    store().undo();
    expect(places()).toEqual(at(30));
  },
);

test.each([[true], [false]])(
  "a section shows the same rack after all racks were moved, on a marked wall: %s",
  (isMarked) => {
    const planDocumentId = store().scene.planDocuments?.[0]?.id ?? "";
    const wall = { center: { x: 0, y: 0 }, bearingDeg: 0, width: 600 };
    if (isMarked) store().placePlanWallTag({ planDocumentId, viewKind: "elevation", ...wall });
    store().setActiveView("elevation");
    const racks = [-100, 0, 100].flatMap(
      (u) => store().addComponentFromPartAt("ma-bgr-2527", { view: "elevation", u, v: 30 }) ?? [],
    );
    store().setCut({ enabled: true, x: 100, width: 40 });
    const box = { view: "section", x: 5, y: 20, w: 20, h: 20 } as const;
    const note = store().addWorkspaceAnnotation({ type: "rect", ...box });
    const frame = store().addSheetViewport("elevation");
    store().updateSheetViewport(frame, { contentCenter: { u: 100, v: 40 } });

    const places = () => {
      const { components, cut, sheet } = store().scene;
      // A rack or note that is not found shortens the list, so the comparison with four numbers
      // fails.
      const x = components.flatMap(({ id, placement }) =>
        placement.type === "absolute" && [racks[2], note].includes(id) ? placement.pos.x : [],
      );
      return [cut?.x, ...x, sheet?.pages[0]?.viewports[0]?.contentCenter?.u];
    };
    store().beginChange();
    // Within one change, du is the whole way since its start: 100 becomes 160, not 180.
    for (const du of [20, 60]) store().dragByMany(racks, { view: "elevation", du, dv: 0 });
    store().endChange();
    expect(places()).toEqual([160, 160, 160, 160]);
    store().undo();
    expect(places()).toEqual([100, 100, 100, 100]);
    // With one rack left behind, the cut must stay where it is.
    store().dragByMany(racks.slice(1), { view: "elevation", du: 60, dv: 0 });
    expect(store().scene.cut?.x).toBe(100);
  },
);

test("what is drawn into a section stays with its device when the wall goes back", () => {
  const { tagId, wallElevationId } = store().placePlanWallTag({
    ...{ planDocumentId: store().scene.planDocuments?.[0]?.id ?? "", viewKind: "elevation" },
    ...{ center: { x: 0, y: 0 }, bearingDeg: 0, width: 240 },
  });
  store().setActiveWallElevationId(wallElevationId);
  store().setActiveView("section");
  const device = store().addComponentFromPartAt("generic-50", { view: "section", u: 8, v: 60 });
  // Across a section, x is the distance from the wall: 0 to 16 has its middle at 8, level with the
  // device.
  const frame = { type: "rect", view: "section", x: 0, y: 50, w: 16, h: 20 } as const;
  const note = store().addWorkspaceAnnotation(frame);
  const depths = () =>
    [device, note].map((id) => {
      const placement = store().scene.components.find((item) => item.id === id)?.placement;
      return placement?.type === "absolute" && placement.pos.y;
    });
  expect(depths()).toEqual([8, 8]);
  // The wall goes back by 12, so what stays in the room is 8 + 12 = 20 before it; the 30 sideways
  // must not show in the depths.
  store().updatePlanWallTag(tagId, { center: { x: 30, y: -12 } });
  expect(depths()).toEqual([20, 20]);
});
