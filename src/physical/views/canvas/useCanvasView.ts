import { type RefObject, useEffect, useLayoutEffect, useMemo, useState } from "react";
import {
  type Camera,
  type CameraKey,
  cameraForTarget,
  storedCamera,
  type ViewTransform,
  viewTransform,
} from "../../../foundations/model/canvas/camera";
import {
  boundsCameraFrame,
  canvasMaxZoom,
  canvasMinZoom,
  defaultFitPadding,
  fitBoundsToView,
  pageFitPadding,
  planCanvasMaxZoom,
  uvBoundsToBox,
} from "../../../foundations/model/canvas/navigation";
import type {
  PhysicalView,
  PlanUnderlay,
  UvBounds,
  UvPoint,
} from "../../../foundations/model/scene";
import { useCanvasCamera } from "../../../foundations/views/canvas/useCanvasCamera";
import { type ElementSize, useElementSize } from "../../../foundations/views/canvas/useElementSize";
import { deepEqual } from "../../../foundations/views/controls/stableValue";
import { editorStore, useEditor } from "../../../store/editorStore";
import { usePageCamera } from "../../../store/views/usePageCamera";

interface CanvasViewOptions {
  view: PhysicalView;
  cameraKey: CameraKey | null;
  /** What the page takes in: zoom 1 shows all of it. */
  bounds: UvBounds;
  /** The page is a sheet of paper: it alone decides the bounds, whatever is drawn on it. */
  isPaper: boolean;
  /** The background of a plan. With another one, or another scale, the page is shown anew. */
  underlay: PlanUnderlay | null;
  containerRef: RefObject<HTMLElement | null>;
}

/** How a pane looks at its page: camera, size, and orders to frame something. */
export function useCanvasView(options: CanvasViewOptions) {
  const { view, cameraKey, bounds, containerRef } = options;
  const measured = useElementSize(containerRef);
  const size = measured.width > 0 ? measured : unmeasured;
  const maxZoom = view === "plan" ? planCanvasMaxZoom : canvasMaxZoom;
  const camera = useCanvasCamera({
    containerRef,
    initial: storedCamera(editorStore.getState().viewCameras, cameraKey),
    minZoom: canvasMinZoom,
    maxZoom,
  });
  const { setCamera } = camera;
  const [framed, frame] = useFramedBounds(options, size, camera);
  const transform = useMemo(
    () => viewTransform(framed, size.width, size.height, camera.camera),
    [framed, size, camera.camera],
  );

  const request = useEditor(({ viewFocusRequest }) =>
    viewFocusRequest?.view === view ? viewFocusRequest : null,
  );
  usePageCamera(camera, { cameraKey, suspend: request !== null });
  useLayoutEffect(() => {
    const { width, height } = measured;
    if (!request || width < LEAST_SIDE || height < LEAST_SIDE) return;
    const { token, ...target } = request;
    frame(bounds);
    setCamera(({ zoom }) =>
      cameraForTarget(bounds, width, height, {
        target,
        ...(view !== "plan" && { baseZoom: zoom }),
      }),
    );
    // A pane that is still being laid out changes its size once more, and is framed again.
    const next = requestAnimationFrame(() => editorStore.getState().clearViewFocusRequest(token));
    return () => cancelAnimationFrame(next);
  }, [request, measured, bounds, view, frame, setCamera]);

  return {
    camera,
    transform,
    size,
    pointAt({ clientX, clientY }: { clientX: number; clientY: number }): UvPoint {
      const { left = 0, top = 0 } = containerRef.current?.getBoundingClientRect() ?? {};
      return transform.toWorld(clientX - left, clientY - top);
    },
    /** Shows the whole page. */
    frameAll(): void {
      const whole = fitBoundsToView(
        size,
        uvBoundsToBox(bounds),
        boundsCameraFrame(bounds, size.width, size.height),
        {
          pad: view === "plan" ? pageFitPadding : defaultFitPadding,
          minZoom: canvasMinZoom,
          maxZoom,
        },
      );
      if (!whole) return;
      frame(bounds);
      setCamera(whole);
    },
  };
}

/** Until the pane has been laid out */
const unmeasured: ElementSize = { width: 800, height: 600 };
const LEAST_SIDE = 8;

/** The drawing has come to rest when its bounds have not changed for so long. */
const REST_MS = 250;

/**
 * The bounds that the camera counts from. Those of an elevation grow with what stands on it: to
 * follow them at once would pull the drawing away from under the hand that drags. So the old ones
 * stay in force, and the camera changes over to the new ones when the drawing is at rest, without
 * a visible step.
 */
function useFramedBounds(
  { cameraKey, bounds, isPaper, underlay }: CanvasViewOptions,
  size: ElementSize,
  { setCamera }: { setCamera: (change: (camera: Camera) => Camera) => void },
): [framed: UvBounds, frame: (bounds: UvBounds) => void] {
  const [framed, frame] = useState(bounds);
  const [framedPage, setFramedPage] = useState({ cameraKey, underlay });
  const isOutdated = !deepEqual(framed, bounds);
  const isOther = framedPage.cameraKey !== cameraKey || framedPage.underlay !== underlay;
  const follows = isPaper || isOther;
  if (follows && isOutdated) frame(bounds);
  if (isOther) setFramedPage({ cameraKey, underlay });

  useEffect(() => {
    if (follows || !isOutdated) return;
    const timer = setTimeout(() => {
      frame(bounds);
      setCamera((camera) => {
        const look = viewTransform(framed, size.width, size.height, camera);
        return cameraForLook(look, bounds, size);
      });
    }, REST_MS);
    return () => clearTimeout(timer);
  }, [follows, isOutdated, framed, bounds, size, setCamera]);
  return [follows ? bounds : framed, frame];
}

/** The camera that, counted from other bounds, shows the drawing just where it is. */
export function cameraForLook(
  { scale, offsetX, offsetY }: ViewTransform,
  bounds: UvBounds,
  { width, height }: ElementSize,
): Camera {
  const { origin, anchor, scale: fit } = boundsCameraFrame(bounds, width, height);
  return {
    zoom: scale / fit.x,
    pan: {
      x: offsetX + scale * anchor.x - origin.x,
      y: offsetY - scale * anchor.y - origin.y,
    },
  };
}
