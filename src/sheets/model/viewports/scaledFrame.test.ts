import { beforeEach, expect, test } from "vitest";
import type { SheetViewport } from "../../../foundations/model/scene";
import { editorStore } from "../../../store/editorStore";
import { viewportAtScale } from "./scaledFrame";

const store = editorStore.getState;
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
    const width = (placed.frameWidth ?? 0) * (placed.scale / scale);
    const height = (placed.frameHeight ?? 0) * (placed.scale / scale);
    expect(viewportAtScale(store().scene, viewport, { scale, scaleCustom: false })).toMatchObject({
      scale,
      x: place.x,
      y: expect.closeTo(place.y),
      frameWidth: expect.closeTo(width),
      frameHeight: expect.closeTo(height),
    });
  },
);

test.each<[string, Partial<SheetViewport>, number]>([
  ["shows a part of its drawing", { frameWidth: 3 }, 12],
  ["is cropped", { cropInsets: { left: 1, right: 0, top: 0, bottom: 0 } }, 12],
  ["would not fit onto the sheet", {}, 1],
])("a frame that %s stays at another scale", (_, patch, scale) => {
  const viewport = { ...placed, ...patch };
  const choice = { scale, scaleCustom: false };
  expect(viewportAtScale(store().scene, viewport, choice)).toEqual(choice);
});
