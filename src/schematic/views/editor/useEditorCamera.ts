import { type RefObject, useEffectEvent, useLayoutEffect, useMemo } from "react";
import { type Camera, frameTransform } from "../../../foundations/model/canvas/camera";
import {
  defaultFitPadding,
  fitBoundsToView,
  identityCameraFrame,
  pageFitPadding,
} from "../../../foundations/model/canvas/navigation";
import type { Box } from "../../../foundations/model/geometry/boxes";
import { boundaryPageExtent } from "../../../foundations/model/paper/paperSizes";
import type { Id, Point } from "../../../foundations/model/scene";
import { useCanvasCamera } from "../../../foundations/views/canvas/useCanvasCamera";
import { type ElementSize, useElementSize } from "../../../foundations/views/canvas/useElementSize";
import { editorStore, useEditor } from "../../../store/editorStore";
import type { PaneEditorProps } from "../../../store/views/paneEditorProps";
import { usePageCamera } from "../../../store/views/usePageCamera";
import { allWiresBounds, boxRound, devicesBounds } from "../../model/editor/revealTargets";
import { pageGeometry } from "../../model/geometry/pageGeometry";
import type { PageDrawing } from "./usePageDrawing";

export type EditorCamera = ReturnType<typeof useEditorCamera>;

interface EditorCameraOptions extends Pick<PaneEditorProps, "paneIndex" | "cameraKey"> {
  containerRef: RefObject<HTMLDivElement | null>;
  drawing: PageDrawing;
  onPanStart?: () => void;
}

const MAX_ZOOM = 4;

/** How the pane looks at its page. Zoom 1 shows a unit of the page as one pixel. */
export function useEditorCamera({ drawing, ...options }: EditorCameraOptions) {
  const { containerRef, paneIndex, cameraKey, onPanStart } = options;
  const size = useElementSize(containerRef);
  const canvas = useCanvasCamera({
    containerRef,
    minZoom: ({ clientWidth, clientHeight }) =>
      schematicMinZoom({ width: clientWidth, height: clientHeight }),
    maxZoom: MAX_ZOOM,
    zoomOrigin: () => ({ x: 0, y: 0 }),
    onPanStart,
  });
  const { setCamera, cameraRef } = canvas;

  /** The neighbours of what is framed stay in sight: one device alone would fill the pane. */
  function frame(box: Box, { pad = 80, maxZoom = workingZoom } = {}): boolean {
    const camera = fitBoundsToView(size, box, identityCameraFrame, { pad, maxZoom });
    if (camera) setCamera(camera);
    return camera !== null;
  }

  /** Also of devices that the filter of wire types hides. */
  function devicesBox(ids: readonly Id[]): Box | null {
    const { page, project, shown, atRest } = drawing;
    const showsAll = shown.devices.length === page.devices.length;
    return devicesBounds(showsAll ? atRest : pageGeometry({ ...page, ...project }), ids);
  }
  const allDevicesBox = () =>
    boxRound([devicesBox(drawing.page.devices.map(({ id }) => id)), allWiresBounds(drawing.wires)]);

  const request = useEditor((state) => state.schematicFocusRequest);
  const isAddressed = request?.documentId === drawing.page.id && request.paneIndex === paneIndex;
  const { boundary } = drawing;
  usePageCamera(canvas, {
    cameraKey,
    fit: () => firstLook(size, boundary, allDevicesBox()),
    fitKey: `${boundary.width}x${boundary.height}:${size.width}x${size.height}`,
    suspend: isAddressed,
  });
  const serveRequest = useEffectEvent(() => {
    if (!request || !isAddressed || !isUsable(size)) return;
    const { deviceId, pad, maxZoom, token } = request;
    const box = request.bounds ?? devicesBox(deviceId ? [deviceId] : []);
    if (box) frame(box, { pad, maxZoom });
    const store = editorStore.getState();
    const isHidden = box && deviceId && !drawing.geometry.blocks.has(deviceId);
    if (isHidden) store.setSchematicClassFilter(null);
    store.clearSchematicFocusRequest(token);
  });
  useLayoutEffect(() => serveRequest(), [request, isAddressed, size]);

  const transform = useMemo(
    () => frameTransform(identityCameraFrame, canvas.camera),
    [canvas.camera],
  );
  return {
    ...canvas,
    containerRef,
    transform,
    size,
    isUsable: isUsable(size),
    frame,

    /** The point of the page under the pointer. */
    pointAt({ clientX, clientY }: { clientX: number; clientY: number }): Point {
      const { left = 0, top = 0 } = containerRef.current?.getBoundingClientRect() ?? {};
      const { zoom, pan } = cameraRef.current;
      return { x: (clientX - left - pan.x) / zoom, y: (clientY - top - pan.y) / zoom };
    },

    frameAllDevices() {
      const box = allDevicesBox();
      if (box) frame(box, { pad: defaultFitPadding, maxZoom: MAX_ZOOM });
    },

    /** Brings a point of the page to the middle. */
    centre(point: Point, zoom = cameraRef.current.zoom) {
      const pan = { x: size.width / 2 - point.x * zoom, y: size.height / 2 - point.y * zoom };
      setCamera({ zoom, pan });
    },
  };
}

function isUsable({ width, height }: ElementSize): boolean {
  return width >= 8 && height >= 8;
}

/** The largest page can always be seen whole. */
function schematicMinZoom(size: ElementSize): number {
  const whole = pageFitCamera(size, boundaryPageExtent("ARCH-E"));
  return Math.min(0.25, whole?.zoom ?? 0.25);
}

/** Jacks and their names can be read and aimed at. */
const workingZoom = 1.2;
/** Below it, names can no longer be read. */
const readableZoom = 0.6;

/**
 * A page seen for the first time opens on its devices, at a size to work at: shown whole, a large sheet
 * would leave them too small to read. An empty page is shown whole.
 */
function firstLook(size: ElementSize, page: ElementSize, devices: Box | null) {
  const whole = pageFitCamera(size, page);
  if (!whole || !devices || whole.zoom >= workingZoom) return whole;
  const options = { pad: defaultFitPadding, maxZoom: workingZoom };
  const fitted = fitBoundsToView(size, devices, identityCameraFrame, options);
  if (!fitted || fitted.zoom >= readableZoom) return fitted;
  return cornerCamera(devices, readableZoom);
}

/** Shows a point in the upper left corner. */
function cornerCamera({ x, y }: Point, zoom: number): Camera {
  return { zoom, pan: { x: pageFitPadding - x * zoom, y: pageFitPadding - y * zoom } };
}

function pageFitCamera(size: ElementSize, { width, height }: ElementSize): Camera | null {
  const page = { x: 0, y: 0, w: width, h: height };
  return fitBoundsToView(size, page, identityCameraFrame, { pad: pageFitPadding, minZoom: 0.02 });
}
