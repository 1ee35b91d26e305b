import {
  type RefObject,
  useEffect,
  useEffectEvent,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
} from "react";
import {
  type Camera,
  type CameraKey,
  cameraForTarget,
  camerasEqual,
  defaultCamera,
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
} from "../../../foundations/model/canvas/navigation";
import { isSameTree } from "../../../foundations/model/editing/recordCopies";
import { boundsBox, isPointInBox } from "../../../foundations/model/geometry/boxes";
import {
  growBounds,
  pointBounds,
  unionBounds,
} from "../../../foundations/model/geometry/planeGeometry";
import type {
  PlanUnderlay,
  Point,
  UvBounds,
  UvPoint,
  WallTag,
} from "../../../foundations/model/scene";
import {
  type CanvasCamera,
  useCanvasCamera,
} from "../../../foundations/views/canvas/useCanvasCamera";
import { type ElementSize, useElementSize } from "../../../foundations/views/canvas/useElementSize";
import { editorStore, useEditor } from "../../../store/editorStore";
import { usePageCamera } from "../../../store/views/usePageCamera";
import { tagBounds, tagBubbleCenter } from "../../model/wallTags/wallTagGeometry";
import type { CanvasPage } from "./useCanvasPage";

interface CanvasViewOptions {
  page: CanvasPage;
  cameraKey: CameraKey | null;
  containerRef: RefObject<HTMLElement | null>;
}

export type CanvasView = ReturnType<typeof useCanvasView>;

/** How a pane looks at its page: camera, size, and orders to frame something. */
export function useCanvasView(options: CanvasViewOptions) {
  const { cameraKey, containerRef } = options;
  const { view, bounds } = options.page;
  const measured = useElementSize(containerRef);
  const size = measured.width > 0 && measured.height > 0 ? measured : unmeasured;
  const maxZoom = view === "plan" ? planCanvasMaxZoom : canvasMaxZoom;
  const [initial] = useState(() => storedCamera(editorStore.getState().viewCameras, cameraKey));
  const cameraOnAll = () =>
    fitBoundsToView(
      size,
      boundsBox(wholePage(options.page)),
      boundsCameraFrame(bounds, size.width, size.height),
      { pad: view === "plan" ? pageFitPadding : defaultFitPadding, minZoom: 0, maxZoom },
    );
  const camera = useCanvasCamera({
    containerRef,
    initial,
    // The wall of an arena is far wider than what stands on it.
    minZoom: () => Math.min(canvasMinZoom, cameraOnAll()?.zoom ?? canvasMinZoom),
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
  usePageCamera(camera, {
    cameraKey,
    suspend: request !== null,
    fitted: {
      size: measured,
      scaleAt: ({ width, height }) => boundsCameraFrame(framed, width, height).scale.x,
    },
  });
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

  useNewMarkerInSight(options, (marker) => {
    const next = cameraWithMarker(transform, marker, framed, size);
    if (next) setCamera(next);
  });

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
      const whole = cameraOnAll();
      if (!whole) return;
      frame(bounds);
      setCamera(whole);
    },
  };
}

/** The sheet with the wall tags that stand beside it, or the drawing with its wall from end to end. */
export function wholePage({
  bounds,
  plan,
  wallWidth,
}: Pick<CanvasPage, "bounds" | "plan" | "wallWidth">): UvBounds {
  if (plan) return plan.wallTags.map(tagBounds).reduce(unionBounds, bounds);
  const end = wallWidth / 2 + DRAWING_MARGIN;
  return wallWidth > 0 ? unionBounds(bounds, { ...bounds, minU: -end, maxU: end }) : bounds;
}

/** Until the pane has been laid out, and while it is too low to show any of its drawing */
const unmeasured: ElementSize = { width: 800, height: 600 };
const LEAST_SIDE = 8;

/** The drawing has come to rest when its bounds have not changed for so long. */
const REST_MS = 250;

/**
 * The bounds that the camera counts from. Those of an elevation grow with what stands on it: to
 * follow them at once would pull the drawing away from under the hand that drags. So the old ones
 * stay in force until the drawing is at rest, and then the camera changes over without a visible
 * step. Only a pane that showed the whole page goes on to do so, when something has left it.
 */
function useFramedBounds(
  { page: { bounds, plan, underlay }, cameraKey, containerRef }: CanvasViewOptions,
  size: ElementSize,
  { cameraRef, setCamera }: Pick<CanvasCamera, "cameraRef" | "setCamera">,
): [framed: UvBounds, frame: (bounds: UvBounds) => void] {
  const [framed, frame] = useState(bounds);
  const [framedPage, setFramedPage] = useState({ cameraKey, underlay });
  const isOutdated = !isSameTree(framed, bounds);
  const isOther = framedPage.cameraKey !== cameraKey || framedPage.underlay !== underlay;
  const isShifted = framedPage.cameraKey === cameraKey && isMoved(underlay, framedPage.underlay);
  // A sheet of paper stays as large as it is, whatever is drawn on it.
  const follows = !isShifted && (plan?.paper !== undefined || isOther);
  if (follows && isOutdated) frame(bounds);
  if (isOther && !(isShifted && isOutdated)) setFramedPage({ cameraKey, underlay });

  /** How the pane looked when it last showed the whole page, whatever size it had */
  const wholePage = useRef<{ zoom: number; middle: UvPoint } | null>(null);
  useEffect(() => {
    if (follows || !isOutdated) return;
    const settle = () => {
      // Whoever has a tool in hand counts on every place, also between two presses.
      if (containerRef.current?.matches(':active, [data-picks="true"]')) {
        timer = setTimeout(settle, REST_MS);
        return;
      }
      const camera = cameraRef.current;
      const look = viewTransform(framed, size.width, size.height, camera);
      const whole = wholePage.current;
      const showsWhole =
        whole?.zoom === camera.zoom && isSamePlace(whole.middle, middleOf(look, size));
      const showedAll = camerasEqual(defaultCamera, camera) || showsWhole;
      const next =
        showedAll && !isInView(look, bounds, size)
          ? defaultCamera
          : cameraForLook(look, bounds, size);
      if (showedAll) {
        const nextLook = viewTransform(bounds, size.width, size.height, next);
        wholePage.current = { zoom: next.zoom, middle: middleOf(nextLook, size) };
      }
      frame(bounds);
      setCamera(next);
    };
    let timer = setTimeout(settle, REST_MS);
    return () => clearTimeout(timer);
  }, [follows, isOutdated, framed, bounds, size, containerRef, cameraRef, setCamera]);
  return [follows ? bounds : framed, frame];
}

function useNewMarkerInSight(
  { page: { plan }, cameraKey }: CanvasViewOptions,
  show: (marker: WallTag) => void,
): void {
  const count = plan?.wallTags.length ?? 0;
  const known = useRef({ cameraKey, count });
  const showNewOne = useEffectEvent(() => {
    const before = known.current;
    known.current = { cameraKey, count };
    const marker = plan?.wallTags.at(-1);
    if (marker && before.cameraKey === cameraKey && before.count < count) show(marker);
  });
  useEffect(() => showNewOne(), [cameraKey, count]);
}

/**
 * The marker of a wall at the edge of a pane may lie beside that, and who doesn't see it marks the wall
 * once more: so the pane shows as much more as it takes. Null where the marker is in sight, or the wall
 * isn't either.
 */
export function cameraWithMarker(
  look: ViewTransform,
  marker: WallTag,
  framed: UvBounds,
  size: ElementSize,
): Camera | null {
  const { width, height } = size;
  const pane = pointBounds([look.toWorld(0, 0), look.toWorld(width, height)]);
  const isSeen = ({ x, y }: Point) => isPointInBox({ u: x, v: y }, boundsBox(pane));
  if (!isSeen(marker.center) || isSeen(tagBubbleCenter(marker))) return null;
  const shown = unionBounds(pane, growBounds(tagBounds(marker), DRAWING_MARGIN));
  const fit = { pad: 0, minZoom: 0, maxZoom: planCanvasMaxZoom };
  return fitBoundsToView(size, boundsBox(shown), boundsCameraFrame(framed, width, height), fit);
}

/** Whoever drags a line drawing under what stands on the plan sees it where he has dropped it. */
function isMoved(underlay: PlanUnderlay | null, before: PlanUnderlay | null): boolean {
  if (underlay?.kind !== "dxf" || before?.kind !== "dxf") return false;
  const { originX, originY, ...size } = underlay.transform;
  const { originX: formerX, originY: formerY, ...formerSize } = before.transform;
  const isSame = underlay.vectors === before.vectors && isSameTree(size, formerSize);
  return isSame && (originX !== formerX || originY !== formerY);
}

function middleOf({ toWorld }: ViewTransform, { width, height }: ElementSize): UvPoint {
  return toWorld(width / 2, height / 2);
}

/** But for rounding */
function isSamePlace(a: UvPoint, b: UvPoint): boolean {
  return Math.hypot(a.u - b.u, a.v - b.v) < 1e-6;
}

/** Inches that a drawing's bounds leave free round it: they may well be out of sight. */
const DRAWING_MARGIN = 12;

function isInView(
  { toScreen }: ViewTransform,
  bounds: UvBounds,
  { width, height }: ElementSize,
): boolean {
  const { minU, maxU, minV, maxV } = growBounds(bounds, -DRAWING_MARGIN);
  const [low, high] = [toScreen({ u: minU, v: minV }), toScreen({ u: maxU, v: maxV })];
  return low.x >= 0 && high.x <= width && high.y >= 0 && low.y <= height;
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
