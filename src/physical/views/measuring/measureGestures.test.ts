/*
 * Drives the measuring gestures against the real editor store, with one horizontal length of 100
 * on the elevation. Each drag is built from a freshly rendered page, moved with made-up pointers,
 * and checked by what it left in the store.
 */
import { beforeEach, expect, test } from "vitest";
import type { Id, MeasureSpec } from "../../../foundations/model/scene";
import { editorStore } from "../../../store/editorStore";
import { renderSceneView } from "../../model/render/renderScene";
import type { CanvasPage } from "../canvas/useCanvasPage";
import { dimensionLineDrag, measuredPlaces, measureLabelDrag } from "./measureGestures";

/**
 * The getter itself, not a state: each `store()` call reads the state as it is then.
 */
const store = editorStore.getState;
let id: Id;

beforeEach(() => {
  store().newProject();
  store().setActiveView("elevation");
  const points = [
    { u: 0, v: 0 },
    { u: 100, v: 0 },
  ];
  const measure: MeasureSpec = { kind: "length" };
  // The points are relative to this box, so on the page the line runs from (0, 50) to (100, 50).
  const box = { x: 0, y: 50, w: 100, h: 6 };
  id =
    store().addWorkspaceAnnotation({
      ...{ type: "polyline", view: "elevation", ...box, points, props: { measure } },
    }) ?? "";
});

/**
 * A snapshot of the present scene. It has to be made again after an edit, as a drag reads its
 * starting offset from it.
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

const measure = () => store().scene.components[0]?.annotation?.measure;
/**
 * At scale 10, one unit of the drawing is ten screen pixels.
 */
const pointer = (u: number, v: number) => ({ at: { u, v }, scale: 10, shift: false, alt: false });

test("a dimension line keeps its distance from the pointer, and falls back onto the points", () => {
  // Pressed 0.1 off the line and moved to 12.1 off, the line shifts by 12. The sideways move from
  // 40 to 60 doesn't count.
  const away = dimensionLineDrag(elevation(), id, { u: 40, v: 50.1 });
  away?.move(pointer(60, 62.1));
  expect(measure()).toEqual({ kind: "length", offset: 12 });
  const back = dimensionLineDrag(elevation(), id, { u: 40, v: 62 });
  // 0.3 from the points is 3 pixels, under the 4 at which the offset is dropped altogether.
  back?.move(pointer(40, 50.3));
  expect(measure()).toEqual({ kind: "length" });
});

test("a label slides along its line, and falls back to the middle", () => {
  const page = elevation();
  const drag = measureLabelDrag(page, id, { u: 50, v: 52 });
  drag?.move(pointer(70, 52));
  expect(measure()).toEqual({ kind: "length", labelAlong: 0.7 });
  // Half a unit along is 5 pixels (limit 8) and 0.2 across is 2 (limit 6), so both placements go.
  // The same drag can do this because it counts from the press, not from the last move.
  drag?.move(pointer(50.5, 52.2));
  expect(measure()).toEqual({ kind: "length" });
});

test("a dragged wall ends where its measured length ends, unless Alt is held", () => {
  const placeOf = measuredPlaces(elevation());
  const near = pointer(100.6, 50.4);
  expect(placeOf(near)).toEqual({ u: 100, v: 50 });
  expect(placeOf({ ...near, alt: true })).toEqual(near.at);
  // Close to the line but far from its ends: the line itself doesn't catch the pointer.
  expect(placeOf(pointer(60, 50.4)).v).toBe(50.4);
});
