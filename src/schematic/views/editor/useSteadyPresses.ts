/*
 * Wraps a changing set of press handlers in one object whose functions keep their identity from
 * the first render on. Each function looks up the ref only when its event arrives, so it reaches
 * the handlers of the last committed render.
 */
import { useLayoutEffect, useRef, useState } from "react";
import type { CanvasPresses } from "./canvasContract";

/**
 * Handlers that stay the same and call the latest ones: the pane makes new ones with every drawing,
 * and hundreds of devices and wires would be drawn again with them.
 */
export function useSteadyPresses(presses: CanvasPresses): CanvasPresses {
  const latest = useRef(presses);
  // Without a dependency list this runs after each commit of the hook's component, and before the
  // browser paints, so an event on the new drawing doesn't meet the old handlers.
  useLayoutEffect(() => {
    latest.current = presses;
  });
  // The initializer runs on mount alone and must read `latest.current` inside each function: read
  // outside, the first handlers would be kept.
  const [steady] = useState<CanvasPresses>(() => ({
    onJack: (...press) => latest.current.onJack(...press),
    onDevice: (...press) => latest.current.onDevice(...press),
    onMarkup: (...press) => latest.current.onMarkup(...press),
    onWire: (...press) => latest.current.onWire(...press),
    onWireRun: (...press) => latest.current.onWireRun(...press),
    onWireEnd: (...press) => latest.current.onWireEnd(...press),
    onFlag: (...press) => latest.current.onFlag(...press),
    onFlagTurn: (...press) => latest.current.onFlagTurn(...press),
    onFreeEnd: (...press) => latest.current.onFreeEnd(...press),
    onWireMenu: (...press) => latest.current.onWireMenu(...press),
    onPage: (...press) => latest.current.onPage(...press),
    onMove: (...press) => latest.current.onMove(...press),
    onRelease: (...press) => latest.current.onRelease(...press),
    onLeave: (...press) => latest.current.onLeave(...press),
    onDoubleClick: (...press) => latest.current.onDoubleClick(...press),
    onPageMenu: (...press) => latest.current.onPageMenu(...press),
    onHoverDevice: (...hover) => latest.current.onHoverDevice(...hover),
    onHoverJack: (...hover) => latest.current.onHoverJack(...hover),
  }));
  return steady;
}
