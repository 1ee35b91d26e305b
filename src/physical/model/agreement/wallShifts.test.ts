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
    const note = store().addWorkspaceAnnotation({
      ...{ type: "rect", view: "elevation", x: 0, y: 20, w: 60, h: 80 },
    });
    store().setCut({ enabled: true, x: 30, width: 60 });
    const viewport = store().addSheetViewport("elevation", { documentId: wallElevationId });
    store().updateSheetViewport(viewport, { contentCenter: { u: 30, v: 60 } });

    const places = () => {
      const { components, cut, sheet } = store().scene;
      const x = (id: string | null) => {
        const placement = components.find((item) => item.id === id)?.placement;
        return placement?.type === "absolute" && placement.pos.x;
      };
      const center = sheet?.pages[0]?.viewports[0]?.contentCenter?.u;
      return [x(display), x(note), cut?.x, center];
    };
    expect(places()).toEqual([30, 30, 30, 30]);
    store().setActiveView("plan");
    if (isDrag) store().beginChange();
    for (const longer of isDrag ? [40, 100] : [100]) {
      store().updatePlanWallTag(tagId, { center: { x: longer / 2, y: 0 }, width: 240 + longer });
    }
    if (isDrag) store().endChange();
    const [x] = places();
    expect(Math.abs(Number(x) - 30)).toBe(50);
    expect(places()).toEqual([x, x, x, x]);
    store().undo();
    expect(places()).toEqual([30, 30, 30, 30]);
  },
);
