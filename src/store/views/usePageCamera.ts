import { useEffect, useEffectEvent, useLayoutEffect, useRef } from "react";
import {
  type Camera,
  type CameraKey,
  camerasEqual,
  defaultCamera,
  storedCamera,
} from "../../foundations/model/canvas/camera";
import type { CanvasCamera } from "../../foundations/views/canvas/useCanvasCamera";
import type { ElementSize } from "../../foundations/views/canvas/useElementSize";
import { editorStore } from "../editorStore";

interface PageCameraOptions {
  /** Names pane and page; null when no page is shown. */
  cameraKey: CameraKey | null;
  /** Frames a page that is seen for the first time; null while the surface has no size yet. */
  fit?: () => Camera | null;
  /** Changes with the sizes that `fit` reads, so that a page still to be framed is tried again. */
  fitKey?: string;
  /** The surface is framing something itself: nothing is restored, and the result is kept. */
  suspend?: boolean;
  /** For a drawing that is fitted to its pane; its pan counts from the middle. */
  fitted?: {
    size: ElementSize;
    /** Pixels for one unit of the drawing at zoom 1 */
    scaleAt: (size: ElementSize) => number;
  };
}

/**
 * Every pane remembers how it looked at every page. What was in the middle stays there when the pane
 * gets another size, also while it shows another page.
 */
export function usePageCamera(
  { camera, cameraRef, setCamera }: Pick<CanvasCamera, "camera" | "cameraRef" | "setCamera">,
  { cameraKey, fit, fitKey = "", suspend = false, fitted }: PageCameraOptions,
): void {
  /** The page whose camera the surface has, and that camera as the store knows it. */
  const shown = useRef<{ key: CameraKey; saved: Camera | null } | null>(null);
  const size = fitted && isLaidOut(fitted.size) ? fitted.size : null;
  /** What the pan of the surface's camera counts by; null while it holds at any size. */
  const panSize = useRef<ElementSize | null>(null);

  const restore = useEffectEvent(() => {
    if (!cameraKey || shown.current?.key === cameraKey) return;
    panSize.current = null;
    if (suspend) {
      shown.current = { key: cameraKey, saved: null };
      return;
    }
    const stored = storedCamera(editorStore.getState().viewCameras, cameraKey);
    const restored = stored ?? (fit ? fit() : defaultCamera);
    if (!restored) return;
    // A page that was framed is remembered as it was: what is drawn on it later would change the fit.
    shown.current = { key: cameraKey, saved: !stored && fit ? null : restored };
    panSize.current = restored.paneSize ?? null;
    setCamera(restored);
  });
  useLayoutEffect(() => restore(), [cameraKey, suspend, fitKey]);

  const keepMiddle = useEffectEvent(() => {
    const before = panSize.current;
    if (!fitted || !size || !before) return;
    panSize.current = size;
    const growth = fitted.scaleAt(size) / fitted.scaleAt(before);
    if (growth === 1) return;
    setCamera(({ zoom, pan }) => ({ zoom, pan: { x: pan.x * growth, y: pan.y * growth } }));
  });
  useLayoutEffect(() => keepMiddle(), [cameraKey, size]);

  const store = useEffectEvent(() => {
    const page = shown.current;
    if (suspend || !page || page.key !== cameraKey) return;
    // The latest one: after a restore, this drawing still has the camera of the page before.
    const latest = cameraRef.current;
    if (page.saved && camerasEqual(page.saved, latest)) return;
    page.saved = latest;
    panSize.current = size;
    const { zoom, pan } = latest;
    editorStore.getState().setViewCamera(page.key, { zoom, pan, ...(size && { paneSize: size }) });
  });
  useEffect(() => store(), [cameraKey, suspend, camera]);
}

/** One without room shows nothing that could stay. */
function isLaidOut({ width, height }: ElementSize): boolean {
  return width >= 8 && height >= 8;
}
