import { useEffect, useEffectEvent, useLayoutEffect, useRef } from "react";
import {
  type Camera,
  type CameraKey,
  camerasEqual,
  defaultCamera,
  storedCamera,
} from "../../foundations/model/canvas/camera";
import type { CanvasCamera } from "../../foundations/views/canvas/useCanvasCamera";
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
}

/** Every pane remembers how it looked at every page. */
export function usePageCamera(
  { camera, cameraRef, setCamera }: Pick<CanvasCamera, "camera" | "cameraRef" | "setCamera">,
  { cameraKey, fit, fitKey = "", suspend = false }: PageCameraOptions,
): void {
  /** The page whose camera the surface has, and that camera as the store knows it. */
  const shown = useRef<{ key: CameraKey; saved: Camera | null } | null>(null);

  const restore = useEffectEvent(() => {
    if (!cameraKey || shown.current?.key === cameraKey) return;
    if (suspend) {
      shown.current = { key: cameraKey, saved: null };
      return;
    }
    const stored = storedCamera(editorStore.getState().viewCameras, cameraKey);
    const restored = stored ?? (fit ? fit() : defaultCamera);
    if (!restored) return;
    // A page that was framed is remembered as it was: what is drawn on it later would change the fit.
    shown.current = { key: cameraKey, saved: !stored && fit ? null : restored };
    setCamera(restored);
  });
  useLayoutEffect(() => restore(), [cameraKey, suspend, fitKey]);

  const store = useEffectEvent(() => {
    const page = shown.current;
    if (suspend || !page || page.key !== cameraKey) return;
    // The latest one: after a restore, this drawing still has the camera of the page before.
    const latest = cameraRef.current;
    if (page.saved && camerasEqual(page.saved, latest)) return;
    page.saved = latest;
    editorStore.getState().setViewCamera(page.key, latest);
  });
  useEffect(() => store(), [cameraKey, suspend, camera]);
}
