/*
 * Runs the shared editor store through one scenario twice, with the wall's marker lengthened in
 * one update or in two steps between beginChange and endChange. Each run surrounds a device with
 * notes, a cut, a conduit end and a sheet frame, then compares their horizontal places before the
 * change, after it and after one undo.
 */
import { beforeEach, expect, test } from "vitest";
import { editorStore } from "../../../store/editorStore";
import { installStoreWiring } from "../../../store/storeWiring";

installStoreWiring();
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
    // Drawn before the cut is enabled, so it is expected at 0 throughout, while the one drawn
    // after the cut is set goes along with the device.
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
      // The conduit ends at u 130, 100 beyond the device, so subracting 100 lets it be compared
      // with the same number as the rest.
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
    for (const longer of isDrag ? [40, 100] : [100]) {
      // Half the extra length goes to the center, so one end stays put: 50 - 340 / 2 is still
      // -120. The middle moves by 50, hence 30 becomes 80.
      store().updatePlanWallTag(tagId, { center: { x: longer / 2, y: 0 }, width: 240 + longer });
    }
    if (isDrag) store().endChange();
    expect(places()).toEqual(at(80));
    // A single undo must take back both steps of the drag.
    store().undo();
    expect(places()).toEqual(at(30));
  },
);
