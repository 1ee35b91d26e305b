/*
 * Works out the camera of one sheet pane and the maps between screen pixels and inches of paper.
 * The paper fitted to the pane and the live camera give the sheet transform, and that gives the
 * view transform which pointAt uses. Wheel and pan input is offered first to the view inside a
 * viewport, with that same sheet transform. A focus request in the store can take over the camera:
 * it is framed before paint and cleared one frame later, and the ordinary page camera is suspended
 * until then.
 */
import { type RefObject, useEffect, useLayoutEffect, useMemo } from "react";
import { type CameraKey, storedCamera } from "../../../foundations/model/canvas/camera";
import { canvasMaxZoom, canvasMinZoom } from "../../../foundations/model/canvas/navigation";
import { type Box, isInsideBox } from "../../../foundations/model/geometry/boxes";
import type { FrameSize } from "../../../foundations/model/paper/viewports";
import type { SheetPage, UvPoint } from "../../../foundations/model/scene";
import { useCanvasCamera } from "../../../foundations/views/canvas/useCanvasCamera";
import { type ElementSize, useElementSize } from "../../../foundations/views/canvas/useElementSize";
import { editorStore, useEditor } from "../../../store/editorStore";
import { sceneInWork } from "../../../store/model/editScope";
import { usePageCamera } from "../../../store/views/usePageCamera";
import {
  cameraForPaperRect,
  fitSheetPage,
  paperRectToScreen,
  sheetCameraTransform,
  sheetViewTransform,
} from "../../model/paperCanvas";
import { tagBandHeight, tagPixelInches } from "../../model/viewports/viewportTags";
import { viewportFrame } from "../../model/viewports/viewportViewModel";
import { useInsideView } from "./useInsideView";

interface SheetViewOptions {
  page: SheetPage;
  paper: FrameSize;
  cameraKey: CameraKey | null;
  containerRef: RefObject<HTMLElement | null>;
}

export type SheetView = ReturnType<typeof useSheetView>;

/** How a pane looks at its sheet: camera, size, and orders to show a viewport. */
export function useSheetView({ page, paper, cameraKey, containerRef }: SheetViewOptions) {
  const inside = useInsideView(page);
  const measured = useElementSize(containerRef);
  const size = measured.width > 0 ? measured : unmeasured;
  const fitted = useMemo(() => fitSheetPage(paper, size), [paper, size]);
  const camera = useCanvasCamera({
    containerRef,
    initial: storedCamera(editorStore.getState().viewCameras, cameraKey),
    minZoom: canvasMinZoom,
    maxZoom: canvasMaxZoom,
    // The sheet constant is declared further down, so this may run only once the render has passed
    // that line, as it does when an event calls it.
    interceptWheel: (event, point) => inside.takeWheel(event, point, sheet),
    interceptPan: (x, y) => inside.takePan({ x, y }, sheet),
  });
  const { setCamera, isPanning } = camera;
  const sheet = useMemo(() => sheetCameraTransform(fitted, camera.camera), [fitted, camera.camera]);
  const transform = useMemo(() => sheetViewTransform(sheet), [sheet]);
  // A pan inside a viewport is one undo step. Its release is seen by the camera alone.
  useEffect(() => (isPanning ? editorStore.getState().endChange : undefined), [isPanning]);

  // A request for another page reads as null here, so the pane that shows that page is left to
  // answer it.
  const request = useEditor(({ sheetFocusRequest }) =>
    sheetFocusRequest?.pageId === page.id ? sheetFocusRequest : null,
  );
  usePageCamera(camera, {
    cameraKey,
    suspend: request !== null,
    fitted: { size: measured, scaleAt: (pane) => fitSheetPage(paper, pane).sheetPxPerInch },
  });
  const { leave } = inside;
  // A layout effect moves the camera before the browser paints, so the viewport doesn't first
  // appear at the old position.
  useLayoutEffect(() => {
    if (!request) return;
    const { clearSheetFocusRequest, scene } = editorStore.getState();
    const viewport = page.viewports.find(({ id }) => id === request.viewportId);
    // The viewport may be gone by now. The request is still cleared, or it would keep the page
    // camera suspended.
    if (!viewport) {
      clearSheetFocusRequest(request.token);
      return;
    }
    const { x, y, w, h } = viewportFrame(sceneInWork(scene), viewport).visible;
    // With v up, room below the frame means a lower y and a greater height, and the top edge
    // stays. With a room of 0.5, y 2 and h 3 become y 1.5 and h 3.5, and the top is still at 5.
    const withTag = { x, y: y - TAG_ROOM, w, h: h + TAG_ROOM };
    const framed = cameraForPaperRect(paper, measured, withTag);
    // Without a camera the request stays pending, and a new measured size runs this effect again.
    if (!framed) return;
    leave();
    setCamera(framed);
    // A pane that is still being laid out changes its size once more, and is framed again.
    const next = requestAnimationFrame(() => clearSheetFocusRequest(request.token));
    // A change of size before the next frame cancels the clearing, so the request is still there
    // when the effect runs again.
    return () => cancelAnimationFrame(next);
  }, [request, page, paper, measured, leave, setCamera]);

  return {
    ...{ paper, camera, sheet, transform, size, inside },
    /** In inches of paper, with v up */
    pointAt({ clientX, clientY }: { clientX: number; clientY: number }): UvPoint {
      // Without a mounted container the pane's corner counts as 0, 0.
      const { left = 0, top = 0 } = containerRef.current?.getBoundingClientRect() ?? {};
      return transform.toWorld(clientX - left, clientY - top);
    },
    /** Moves the camera only for what isn't all in sight. */
    show(part: Box): void {
      const shown = paperRectToScreen(sheet, part);
      // The part is compared in screen pixels with the whole pane; one that is cut off even at a
      // single edge is framed anew.
      if (isInsideBox(shown, { x: 0, y: 0, w: size.width, h: size.height })) return;
      const framed = cameraForPaperRect(paper, size, part);
      if (framed) setCamera(framed);
    },
    framePage(): void {
      // The view inside a viewport is left first, as in the focus effect, so that the sheet's own
      // camera is the one in use.
      leave();
      const whole = { x: 0, y: 0, w: paper.width, h: paper.height };
      const framed = cameraForPaperRect(paper, size, whole);
      if (framed) setCamera(framed);
    },
  };
}

/** Until the pane has been laid out */
const unmeasured: ElementSize = { width: 800, height: 600 };

/** Under the frame, in inches of paper */
const TAG_ROOM = tagBandHeight * tagPixelInches;
