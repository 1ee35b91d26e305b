/*
 * Links a plate's own pixels with the screen. A base frame centres the plate at its fitting scale
 * for the current pane size, and the user's camera is laid over it to give the transform used for
 * drawing. Pointer places go back through the same transform, so what is drawn and what is hit
 * agree at every zoom.
 */
import { type RefObject, useMemo } from "react";
import { type CameraKey, frameTransform } from "../../foundations/model/canvas/camera";
import { centredCameraFrame, fitBoundsToView } from "../../foundations/model/canvas/navigation";
import { boxAround } from "../../foundations/model/geometry/boxes";
import type { Point, UvPoint, Wallplate } from "../../foundations/model/scene";
import { useCanvasCamera } from "../../foundations/views/canvas/useCanvasCamera";
import { useElementSize } from "../../foundations/views/canvas/useElementSize";
import { usePageCamera } from "../../store/views/usePageCamera";
import { plateEditorMaxZoom, plateEditorMinZoom, plateFitScale } from "../model/plateCanvas";
import { platePixelsPerInch } from "../model/plateTypes";
import { platePixels } from "./PlateFace";

const zoomLimits = { minZoom: plateEditorMinZoom, maxZoom: plateEditorMaxZoom };

interface PointerPlace {
  clientX: number;
  clientY: number;
}

/** How the user looks at a plate: what is where on the screen. */
export function usePlateView(
  { plateType, annotations }: Wallplate,
  {
    containerRef,
    cameraKey,
  }: { containerRef: RefObject<HTMLDivElement | null>; cameraKey: CameraKey | null },
) {
  const size = useElementSize(containerRef);
  // Rests only on the pane size and the plate type, so editing items doesn't shift the view.
  const frame = useMemo(() => {
    const { w, h } = platePixels(plateType);
    return centredCameraFrame(size, { width: w, height: h }, plateFitScale(size, { plateType }));
  }, [size, plateType]);
  const camera = useCanvasCamera({ containerRef, ...zoomLimits });
  usePageCamera(camera, {
    cameraKey,
    fitted: { size, scaleAt: (pane) => plateFitScale(pane, { plateType }) },
  });
  const transform = useMemo(() => frameTransform(frame, camera.camera), [frame, camera.camera]);

  /** In pixels of the plate */
  function pointAt({ clientX, clientY }: PointerPlace): UvPoint {
    // The transform counts from the container's corner, not the window's: a clientX of 250 with
    // the container at 50 is looked up as 200. Before the container is mounted the corner is taken
    // as 0, 0.
    const { left = 0, top = 0 } = containerRef.current?.getBoundingClientRect() ?? {};
    return transform.toWorld(clientX - left, clientY - top);
  }

  return {
    camera,
    transform,
    pointAt,
    // For inserts, whose places are in inches; markup uses pointAt.
    inchesAt(place: PointerPlace): Point {
      const { u, v } = pointAt(place);
      return { x: u / platePixelsPerInch, y: v / platePixelsPerInch };
    },
    frameAll(): void {
      // Notes may stand beside the plate.
      const whole = boxAround([{ x: 0, y: 0, ...platePixels(plateType) }, ...annotations]);
      const framed = fitBoundsToView(size, whole, frame, zoomLimits);
      // Without a fitting result the camera stays where it is.
      if (framed) camera.setCamera(framed);
    },
  };
}
