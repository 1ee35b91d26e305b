import { beforeEach, expect, test } from "vitest";
import type { SheetViewport } from "../../../foundations/model/scene";
import { editorStore } from "../../../store/editorStore";
import { withDrawingFramed } from "./scaledFrame";
import { viewportContentBounds } from "./viewportContent";
import { viewportFrame } from "./viewportViewModel";

const store = editorStore.getState;
const frameOf = (viewport: SheetViewport) => viewportFrame(store().scene, viewport).frame;
let placed: SheetViewport;

beforeEach(() => {
  store().newProject("Hall");
  store().addSheetViewport("elevation");
  placed = store().scene.sheet?.pages[0]?.viewports[0] as SheetViewport;
});

test.each([
  ["smaller", 48, { x: 2, y: 3 }],
  ["larger", 12, { x: 2, y: 3 }],
  ["larger at the edge of the sheet", 12, { x: 14, y: 7.333333 }, { x: 17, y: 10 }],
])(
  "a frame round a whole drawing goes on so when that gets %s",
  (_, scale, place, from = place) => {
    const viewport = { ...placed, ...from };
    const { w, h } = frameOf(placed);
    const patch = withDrawingFramed(store().scene, viewport, { scale, scaleCustom: false });
    const frame = frameOf({ ...viewport, ...patch });
    expect(frame.x).toBeCloseTo(place.x);
    expect(frame.y).toBeCloseTo(place.y);
    expect(frame.w).toBeCloseTo(w * (placed.scale / scale));
    expect(frame.h).toBeCloseTo(h * (placed.scale / scale));
  },
);

test.each<[string, Partial<SheetViewport>, number]>([
  ["shows a part of its drawing", { frameWidth: 3, frameHeight: 3 }, 12],
  [
    "is cropped",
    { frameWidth: 5, frameHeight: 5, cropInsets: { left: 1, right: 0, top: 0, bottom: 0 } },
    12,
  ],
  ["would not fit onto the sheet", {}, 1],
])("a frame that %s stays at another scale", (_, patch, scale) => {
  const viewport = { ...placed, ...patch };
  const choice = withDrawingFramed(store().scene, viewport, { scale, scaleCustom: false });
  expect(frameOf({ ...viewport, ...choice })).toEqual(frameOf(viewport));
});

test("a cropped detail keeps its middle at another scale", () => {
  const cropInsets = { left: 3, right: 0.5, top: 0, bottom: 2 };
  const viewport = { ...placed, frameWidth: 5, frameHeight: 4, cropInsets };
  const shown = (entry: SheetViewport) => viewportFrame(store().scene, entry).printedBounds;
  const [before, after] = [
    shown(viewport),
    shown({ ...viewport, ...withDrawingFramed(store().scene, viewport, { scale: 12 }) }),
  ];
  expect(after.maxU - after.minU).toBeCloseTo(1.5 * 12);
  expect(after.minU + after.maxU).toBeCloseTo(before.minU + before.maxU);
  expect(after.minV + after.maxV).toBeCloseTo(before.minV + before.maxV);
});

test("a frame grows with its whole drawing, also when it was made larger, until it is cut", () => {
  store().addSchematicDevice("legacy:display", { x: 0, y: 0 });
  const id = store().addSheetViewport("schematic");
  const viewport = () => store().scene.sheet?.pages[0]?.viewports[1] as SheetViewport;
  const drawingWidth = () => {
    const { minU, maxU } = viewportContentBounds(store().scene, viewport());
    return (maxU - minU) / viewport().scale;
  };
  const resize = (frameWidth: number, frameHeight: number, scale: number) => {
    store().resizeSheetViewport(id, { frameWidth, frameHeight, scale });
    store().endChange();
  };
  const { w, h } = frameOf(viewport());
  resize(2 * w, 2 * h, viewport().scale / 2);
  expect(frameOf(viewport()).w).toBeCloseTo(2 * w);

  store().addSchematicDevice("legacy:display", { x: 900, y: 0 });
  const grown = frameOf(viewport());
  expect(grown.w).toBeGreaterThan(2.5 * w);
  expect(grown.w).toBeCloseTo(drawingWidth());

  resize(grown.w, grown.h / 2, viewport().scale);
  store().addSchematicDevice("legacy:display", { x: 1800, y: 0 });
  expect(frameOf(viewport()).w).toBeCloseTo(grown.w);
});
