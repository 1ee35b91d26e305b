import {
  type FocusEvent,
  type PointerEvent,
  type RefObject,
  useEffect,
  useEffectEvent,
  useRef,
  useState,
} from "react";
import { type Camera, defaultCamera } from "../../model/canvas/camera";
import {
  clampZoom,
  isZoomModifier,
  pointerButtonRole,
  wheelDeltaPx,
  wheelZoomFactor,
  zoomAboutPoint,
} from "../../model/canvas/navigation";
import {
  isFormFieldTarget,
  isInteractiveTarget,
  isMacPlatform,
  isSpaceKey,
} from "../../model/editing/keyboard";
import type { Point } from "../../model/scene";
import { useKeys } from "./useKeys";
import { useLiveState } from "./useLiveState";

interface CanvasCameraOptions {
  /** The surface's own element: it takes the wheel and gives the camera its size. */
  containerRef: RefObject<HTMLElement | null>;
  /** Where the surface starts; without one at zoom 1 and no pan. */
  initial?: Camera | null;
  minZoom: number | ((container: HTMLElement) => number);
  maxZoom: number;
  /** The screen point that the pan is measured from; the middle of the surface by default. */
  zoomOrigin?: (container: HTMLElement) => Point;
  /** Answers true when the surface used the wheel itself. */
  interceptWheel?: (event: WheelEvent, point: Point) => boolean;
  /** Answers true when the surface used the step itself, such as for an item being dragged. */
  interceptPan?: (dx: number, dy: number) => boolean;
  onPanStart?: () => void;
}

export type CanvasCamera = ReturnType<typeof useCanvasCamera>;

/** Zooms and pans a drawing surface by wheel, pinch, Space and middle button. */
export function useCanvasCamera(options: CanvasCameraOptions) {
  const { containerRef } = options;
  const [camera, setCamera, cameraRef] = useLiveState(options.initial ?? defaultCamera);

  function panBy(dx: number, dy: number): void {
    setCamera(({ zoom, pan }) => ({ zoom, pan: { x: pan.x + dx, y: pan.y + dy } }));
  }

  function zoomBy(factor: number, point: Point): void {
    const container = containerRef.current;
    if (!container) return;
    const { minZoom, maxZoom, zoomOrigin = middleOf } = options;
    const least = typeof minZoom === "function" ? minZoom(container) : minZoom;
    setCamera((now) => {
      const zoom = clampZoom(now.zoom * factor, least, maxZoom);
      if (zoom === now.zoom) return now;
      return zoomAboutPoint(now, zoom, { point, origin: zoomOrigin(container) });
    });
  }

  function turnWheel(event: WheelEvent, container: HTMLElement): void {
    const { left, top } = container.getBoundingClientRect();
    const point = { x: event.clientX - left, y: event.clientY - top };
    if (options.interceptWheel?.(event, point)) return;
    if (isZoomModifier(event)) {
      zoomBy(wheelZoomFactor(event, isMacPlatform()), point);
      return;
    }
    const { dx, dy } = wheelDeltaPx(event, container.clientHeight);
    panBy(-dx, -dy);
  }

  const { isSpaceHeld, isSpaceHeldRef } = useSpaceKey();
  const { isPanning, pressedPointer, panHandlers } = usePanDrag({
    isSpaceHeldRef,
    onStart: options.onPanStart,
    onStep: (dx, dy) => {
      if (!options.interceptPan?.(dx, dy)) panBy(dx, dy);
    },
  });
  useWheel(containerRef, (event, container) => {
    turnWheel(event, container);
    const { current: pointerId } = pressedPointer;
    if (pointerId !== null) moveDragAlong(event, container, pointerId);
  });

  return {
    camera,
    zoom: camera.zoom,
    /** The latest camera, also before it is drawn. */
    cameraRef,
    setCamera,
    isPanning,
    /**
     * For the surface's element: its own pointer handlers never see a pan, and the keyboard reaches it.
     * The styles of the surface turn `data-hand` into the cursor.
     */
    pointerGuard: {
      ...panHandlers,
      // Keys are for the drawing that has the focus.
      tabIndex: 0,
      "data-hand": isPanning ? "closed" : isSpaceHeld ? "open" : undefined,
    },
  };
}

/**
 * The drawing has moved under a pointer that stands still. What it drags would stay behind until its
 * next move, so the surface is told of one as soon as the new camera is drawn.
 */
function moveDragAlong(wheel: WheelEvent, container: HTMLElement, pointerId: number): void {
  const { clientX, clientY, shiftKey, altKey } = wheel;
  const move = { bubbles: true, pointerId, clientX, clientY, buttons: 1, shiftKey, altKey };
  queueMicrotask(() => container.dispatchEvent(new PointerEvent("pointermove", move)));
}

function middleOf(container: HTMLElement): Point {
  return { x: container.clientWidth / 2, y: container.clientHeight / 2 };
}

function useWheel(
  containerRef: RefObject<HTMLElement | null>,
  onWheel: (event: WheelEvent, container: HTMLElement) => void,
): void {
  const handle = useEffectEvent(onWheel);
  // A surface may show its canvas later than itself, as one that waits for its first page does.
  const [container, setContainer] = useState<HTMLElement | null>(null);
  useEffect(() => {
    // Even to set what is set already can make React draw the surface twice.
    if (container !== containerRef.current) setContainer(containerRef.current);
  });
  useEffect(() => {
    if (!container) return;
    const takeWheel = (event: WheelEvent) => {
      // The page would scroll, or zoom the whole window.
      event.preventDefault();
      handle(event, container);
    };
    // React's own wheel handlers are passive and could not prevent that.
    container.addEventListener("wheel", takeWheel, { passive: false });
    return () => container.removeEventListener("wheel", takeWheel);
  }, [container]);
}

/** Whether Space is held for panning; a field or button that has the focus keeps the key. */
function useSpaceKey() {
  const [isSpaceHeld, setSpaceHeld, isSpaceHeldRef] = useLiveState(false);
  useKeys("pan", true, (event) => {
    if (!isSpaceKey(event)) return false;
    if (isFormFieldTarget(event.target) || isInteractiveTarget(event.target)) return false;
    event.preventDefault();
    setSpaceHeld(true);
    // The drawings beside it can be panned as well.
    return false;
  });
  useEffect(() => {
    const release = (event: KeyboardEvent) => {
      if (isSpaceKey(event)) setSpaceHeld(false);
    };
    const forget = () => setSpaceHeld(false);
    window.addEventListener("keyup", release, true);
    window.addEventListener("blur", forget);
    return () => {
      window.removeEventListener("keyup", release, true);
      window.removeEventListener("blur", forget);
      forget();
    };
  }, [setSpaceHeld]);
  return { isSpaceHeld, isSpaceHeldRef };
}

interface PanDragOptions {
  isSpaceHeldRef: RefObject<boolean>;
  onStart?: () => void;
  onStep: (dx: number, dy: number) => void;
}

function usePanDrag({ isSpaceHeldRef, onStart, onStep }: PanDragOptions) {
  const [isPanning, setIsPanning] = useState(false);
  const drag = useRef<{ pointerId: number; at: Point } | null>(null);
  /** Also while it pans nothing. */
  const pressedPointer = useRef<number | null>(null);

  function start(event: PointerEvent<HTMLElement>): void {
    pressedPointer.current = event.pointerId;
    const role = pointerButtonRole(event, {
      spaceHeld: isSpaceHeldRef.current,
      mac: isMacPlatform(),
    });
    if (role === "primary") return;
    event.stopPropagation();
    if (role === "ignore") return;
    event.preventDefault();
    drag.current = { pointerId: event.pointerId, at: { x: event.clientX, y: event.clientY } };
    setIsPanning(true);
    onStart?.();
    event.currentTarget.setPointerCapture(event.pointerId);
  }

  function move(event: PointerEvent<HTMLElement>): void {
    if (drag.current?.pointerId !== event.pointerId) return;
    event.stopPropagation();
    const { at } = drag.current;
    drag.current.at = { x: event.clientX, y: event.clientY };
    onStep(event.clientX - at.x, event.clientY - at.y);
  }

  function end(event: PointerEvent<HTMLElement>): void {
    pressedPointer.current = null;
    if (drag.current?.pointerId !== event.pointerId) return;
    if (event.type === "pointerup") event.stopPropagation();
    drag.current = null;
    setIsPanning(false);
  }

  const panHandlers = {
    onPointerDownCapture: start,
    onPointerMoveCapture: move,
    onPointerUpCapture: end,
    onPointerCancelCapture: end,
    onLostPointerCaptureCapture: end,
    /** Whoever has pressed here knows where he is: the styles draw no ring with his next key. */
    onFocus({ target, currentTarget, relatedTarget }: FocusEvent<HTMLElement>) {
      if (target !== currentTarget) return;
      if (pressedPointer.current !== null) currentTarget.dataset.pressed = "";
      // Without one, the whole window has the focus again.
      else if (relatedTarget) delete currentTarget.dataset.pressed;
    },
    /** A middle click would paste, or start the page's own scrolling. */
    onAuxClickCapture(event: { button: number; preventDefault(): void }) {
      if (event.button === 1) event.preventDefault();
    },
  };
  return { isPanning, pressedPointer, panHandlers };
}
