/*
 * Checks how a viewport's frame reacts to a new scale, a crop, a resize and a growing drawing.
 * Some tests spread the patch of withDrawingFramed or withDrawingFollowed over a copy of the
 * viewport; others change it through the store and read it back. Each test starts with a new
 * project and one elevation viewport, so a viewport that it adds itself has index 1.
 */
import { beforeEach, expect, test } from "vitest";
import type { SheetViewport } from "../../../foundations/model/scene";
import { editorStore } from "../../../store/editorStore";
import { withDrawingFollowed, withDrawingFramed } from "./scaledFrame";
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

// The fourth item is where the frame stands beforehand; without it, the frame starts at the
// expected place and must not move. In the last row, a frame at (17, 10) would grow out of the
// room on the paper, and is pushed back to (14, 7.333333).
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

// At 3 by 3 the frame shows just a part of the drawing, so only the scale changes. At scale 1 the
// drawing, or what the crop leaves of it, is too large for the sheet, and the frame stays for that
// reason.
test.each<[string, Partial<SheetViewport>, number]>([
  ["shows a part of its drawing", { frameWidth: 3, frameHeight: 3 }, 12],
  [
    "is cropped, and would not fit onto the sheet,",
    { frameWidth: 5, frameHeight: 5, cropInsets: { left: 1, right: 0, top: 0, bottom: 0 } },
    1,
  ],
  ["would not fit onto the sheet", {}, 1],
])("a frame that %s stays at another scale", (_, patch, scale) => {
  const viewport = { ...placed, ...patch };
  const choice = withDrawingFramed(store().scene, viewport, { scale, scaleCustom: false });
  expect(frameOf({ ...viewport, ...choice })).toEqual(frameOf(viewport));
});

test("the wall of a marker is whole at each scale, also after one without room on the sheet", () => {
  const planDocumentId = store().scene.planDocuments?.[0]?.id ?? "";
  const line = { center: { x: 0, y: 0 }, bearingDeg: 0, width: 240 };
  const marker = store().placePlanWallTag({ planDocumentId, viewKind: "elevation", ...line });
  const id = store().addSheetViewport("elevation", { planWallTagId: marker.tagId });
  const viewport = () => store().scene.sheet?.pages[0]?.viewports[1] as SheetViewport;
  const { w, h } = frameOf(viewport());
  const { scale } = viewport();
  // The order counts: 12 starts from what scale 1 left behind, so a frame that had been cut at 1
  // would fail here. One that follows its marker is not cut for want of room.
  for (const next of [1, 12]) {
    store().setSheetViewportScale(id, next);
    expect(frameOf(viewport()).w).toBeCloseTo((w * scale) / next);
    expect(frameOf(viewport()).h).toBeCloseTo((h * scale) / next);
  }
});

test.each([12, 48])("a cropped detail shows the same at scale %s", (scale) => {
  const cropInsets = { left: 3, right: 0.5, top: 0, bottom: 2 };
  const viewport = { ...placed, x: 2, y: 3, frameWidth: 5, frameHeight: 4, cropInsets };
  const scaled = { ...viewport, ...withDrawingFramed(store().scene, viewport, { scale }) };
  const before = viewportFrame(store().scene, viewport);
  const after = viewportFrame(store().scene, scaled);
  // The insets leave 5 - 3 - 0.5 = 1.5 by 4 - 2 = 2 inches. They have to grow by this same factor,
  // or another part of the drawing would be printed.
  const growth = placed.scale / scale;
  const { x, y, w, h } = before.visible;
  expect(roundedSides(after.printedBounds)).toEqual(roundedSides(before.printedBounds));
  expect(roundedSides(after.visible)).toEqual(roundedSides({ x, y, w: w * growth, h: h * growth }));
});

test.each<[string, typeof withDrawingFollowed, (whole: SheetViewport) => [object, object]]>([
  [
    "a crop that was taken back",
    withDrawingFollowed,
    (whole) => {
      const { frame, contentCenter } = viewportFrame(store().scene, whole);
      const cropped = { frameWidth: frame.w, frameHeight: frame.h, contentCenter };
      const cropInsets = { left: 1, right: 0, top: 0, bottom: 0 };
      return [{ ...cropped, cropInsets }, { cropInsets: undefined }];
    },
  ],
  [
    "a scale too large for the sheet, and the old one",
    withDrawingFramed,
    ({ scale }) => [{ scale: 1 }, { scale }],
  ],
])("after %s, a frame follows its drawing again", (_, change, patches) => {
  // The second patch builds on the viewport that the first one left. Undefined values of a change
  // are spread too, which is how frameHeight goes away again.
  const hasOwnSize = patches(placed).map((patch) => {
    placed = { ...placed, ...change(store().scene, placed, patch) };
    return placed.frameHeight !== undefined;
  });
  expect(hasOwnSize).toEqual([true, false]);
});

/**
 * Rounds to six decimals, as toEqual has no tolerance: 4.9999999996 becomes 5. The pairs keep the
 * order of the keys, so both objects must list their sides alike.
 */
function roundedSides(sides: object): [string, number][] {
  return Object.entries(sides).map(([name, length]) => [name, Math.round(length * 1e6) / 1e6]);
}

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

  // Half the height cuts the drawing. From here on the frame has a size of its own, and the device
  // at 1800 no longer widens it.
  resize(grown.w, grown.h / 2, viewport().scale);
  store().addSchematicDevice("legacy:display", { x: 1800, y: 0 });
  expect(frameOf(viewport()).w).toBeCloseTo(grown.w);
});
