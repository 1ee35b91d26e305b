/*
 * Checks viewports and dragged items on a sheet through the real store, together with the model
 * functions that turn a pointer's travel into frames, crops and positions. The helpers at the end
 * play a whole drag: they read the frame at its start, compute the result and apply it between
 * `beginChange` and `endChange`, so that it counts as one undo step. Page size and orientation are
 * set before each test, since the expected coordinates depend on them.
 */
import { beforeEach, expect, test } from "vitest";
import { scaleLabel } from "../../foundations/model/paper/paperScales";
import { dragCropEdge } from "../../foundations/model/paper/viewports";
import type { SheetViewport } from "../../foundations/model/scene";
import { editorStore } from "../../store/editorStore";
import { type FrameCorner, resizeViewportFrame } from "../model/frameResize";
import { draggedSheetItems, sheetItemOrigins } from "../model/paperCanvas";
import { viewportFrame } from "../model/viewports/viewportViewModel";

const store = editorStore.getState;
const page = () => {
  const { scene } = store();
  const [first] = scene.sheet?.pages ?? [];
  if (!first) throw new Error("No sheet page");
  return first;
};
/**
 * The cast hides a missing viewport, so a wrong index shows up only as undefined in the test that
 * uses it.
 */
const viewport = (index = 0) => page().viewports[index] as SheetViewport;
const frameOf = (shown: SheetViewport) => viewportFrame(store().scene, shown);
const expectFrame = (width: number, height: number) => {
  const { frame } = frameOf(viewport());
  expect(frame.w).toBeCloseTo(width);
  expect(frame.h).toBeCloseTo(height);
};

beforeEach(() => {
  store().newProject("Hall");
  store().setSheetPageSize("ARCH-C");
  store().setSheetOrientation("landscape");
  store().setPaneView(0, "sheet");
});

test("a plate on paper is made larger, cropped, fitted and put back, in five steps", () => {
  store().createWallplate(false);
  const id = store().addSheetViewport("plate");
  store().addSheetViewport("plate");
  const placed = viewport();
  expect(placed).toMatchObject({ x: 0.5, y: 2.75, scale: 1, tag: "1" });
  expectFrame(3.55, 5.3);
  // Placed to the right of the first one with a gap of 0.25: 0.5 + 3.55 + 0.25 = 4.3.
  expect(viewport(1)).toMatchObject({ x: 4.3, y: 2.75, tag: "2" });
  // Counted after the set-up, so that only the five layout changes below are measured.
  const before = store().past.length;

  // The corner travels by the frame's own size, which doubles it to 7.1 by 10.6 and halves the
  // scale from 1 to 0.5.
  dragCorner(id, "ne", { x: 3.55, y: 5.3 });
  expectFrame(7.1, 10.6);
  expect(viewport().scale).toBeCloseTo(0.5);
  expect(scaleLabel(viewport().scale, "plate", viewport().scaleCustom)).toBe("NTS");

  const shownBefore = frameOf(viewport()).printedBounds;
  dragEdge(id, "left", 1, 0);
  dragEdge(id, "bottom", 0, 2);
  expect(viewport()).toMatchObject({ x: 0.5, y: 2.75, cropInsets: { left: 1, bottom: 2 } });
  const shown = frameOf(viewport()).printedBounds;
  // One paper inch cropped at scale 0.5 hides 0.5 of the drawing on the left; the right side
  // stays.
  expect(shown.minU - shownBefore.minU).toBeCloseTo(0.5);
  expect(shown.maxU).toBeCloseTo(shownBefore.maxU);

  // The crop turns into the frame itself: x 0.5 + 1 and y 2.75 + 2, width 7.1 - 1 and height 10.6
  // - 2.
  store().fitSheetViewportToCrop(id);
  expect(viewport()).toMatchObject({ x: 1.5, y: 4.75 });
  expectFrame(6.1, 8.6);
  // The middle moves by half of what was cut: 0.25 to the right for 0.5 on the left, and 0.5 up
  // for 1 at the bottom.
  expect(viewport().contentCenter?.u).toBeCloseTo(1.625);
  expect(viewport().contentCenter?.v).toBeCloseTo(2.75);
  expect(viewport().cropInsets).toBeUndefined();

  store().resetSheetViewportLayout(id);
  expect(viewport()).toMatchObject({ x: 1.5, y: 4.75 });
  expectFrame(3.55, 5.3);
  expect(scaleLabel(viewport().scale, "plate", viewport().scaleCustom)).toBe(`1" = 1"`);

  // One corner drag, two edge drags, the fit and the reset.
  expect(store().past.length - before).toBe(5);
  for (let step = 0; step < 5; step++) store().undo();
  // `toBe` asks for the very same object, so undo has to bring back the earlier record and not an
  // equal copy.
  expect(viewport()).toBe(placed);
});

test("the title of a viewport stays when its wall is renamed, or another one chosen", () => {
  const stage = store().addWallElevation({ name: "Stage wall" });
  const rear = store().addWallElevation({ name: "Rear wall" });
  const id = store().addSheetViewport("elevation", { documentId: stage });
  store().updateSheetViewport(id, { title: "STAGE WALL" });
  store().renameWallElevation(stage, "Platform");
  // Choosing another wall patches the source and the pinned version, but not the title.
  store().setSheetViewportSource(id, { wallElevationId: rear });
  expect(viewport().title).toBe("STAGE WALL");
});

test("a dragged selection lands on the grid with the pressed item, as one step", () => {
  store().createWallplate(false);
  const id = store().addSheetViewport("plate");
  store().updateSheetViewport(id, { x: 1.1, y: 2 });
  const text = store().addSheetAnnotation({ type: "text", x: 4.07, y: 3.33, w: 1, h: 1 });
  store().selectSheetItems([id, text]);

  const origins = sheetItemOrigins(page(), store().sheetSelectionIds());
  const travel = { x: 0.3, y: 0.2 };
  store().beginChange();
  const drag = { origins, primaryId: id, shift: false, snaps: true };
  store().moveSheetItemsLive(draggedSheetItems({ ...drag, travel: { x: 0.1, y: 0.1 } }));
  // Travel counts from the origins and not from the step before, so the first move leaves nothing
  // behind in the result.
  store().moveSheetItemsLive(draggedSheetItems({ ...drag, travel }));
  store().endChange();
  // The pressed viewport goes to 1.4 and 2.2, which snap to 1.375 and 2.25. The text follows by
  // the same snapped travel of 0.275 and 0.25, and so stays off the grid itself.
  expect(viewport()).toMatchObject({ x: 1.375, y: 2.25 });
  expect(page().annotations[0]?.x).toBeCloseTo(4.345);
  expect(page().annotations[0]?.y).toBeCloseTo(3.58);
  store().undo();
  expect(viewport()).toMatchObject({ x: 1.1, y: 2 });
  expect(page().annotations[0]).toMatchObject({ x: 4.07, y: 3.33 });

  // Taken after the undo, so there is a step to redo; a drag that moves nothing must add no step
  // and must not lose that one.
  const { past, future } = store();
  store().beginChange();
  store().moveSheetItemsLive(draggedSheetItems({ ...drag, travel: { x: 0, y: 0 }, snaps: false }));
  store().endChange();
  expect(store()).toMatchObject({ past, future });
  expect(future).toHaveLength(1);
});

/**
 * Reads the first viewport on the page, so `id` has to be that one's.
 */
function dragCorner(id: string, corner: FrameCorner, travel: { x: number; y: number }): void {
  const shown = viewport();
  const { frame: start, followsTag } = frameOf(shown);
  const drag = { corner, start, travel, shift: false, snaps: false };
  const { x, y, ...size } = resizeViewportFrame(drag, { scale: shown.scale, followsTag });
  store().beginChange();
  // Position and size are two live changes, and the bracket around them makes them one step.
  store().moveSheetViewport(id, x, y);
  store().resizeSheetViewport(id, size);
  store().endChange();
}

function dragEdge(id: string, edge: "left" | "bottom", dPaperX: number, dPaperY: number): void {
  const shown = viewport();
  const { frame, contentCenter } = frameOf(shown);
  const { x, y, w: frameWidth, h: frameHeight } = frame;
  // A viewport that was never cropped starts from zero on all four sides.
  const originCrop = shown.cropInsets ?? { left: 0, bottom: 0, right: 0, top: 0 };
  store().beginChange();
  store().updateSheetViewportLive(
    id,
    dragCropEdge({
      ...{ x, y, frameWidth, frameHeight, contentCenter, scale: shown.scale },
      ...{ originCrop, edge, dPaperX, dPaperY },
    }),
  );
  store().endChange();
}
