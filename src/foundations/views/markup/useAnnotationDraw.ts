import { use, useEffect, useRef } from "react";
import { arrowKeyVector } from "../../model/canvas/nudging";
import { isDeleteKey, isUndoKey } from "../../model/editing/keyboard";
import {
  type AnnotationToolId,
  annotationToolInfo,
  isAnnotationTool,
  isPointPathTool,
} from "../../model/markup/annotationTools";
import {
  appendDrawPoint,
  arcBoxFromPoints,
  boxFromPoints,
  type CalloutBox,
  calloutBoxFromClicks,
  finishDrawPath,
  orthoSnap,
  type PathBox,
  type PathClick,
  resolveClickCount,
} from "../../model/markup/drawnPaths";
import type { AnnotationType, UvPoint } from "../../model/scene";
import { ShownPage } from "../canvas/paneContext";
import { useKeys } from "../canvas/useKeys";
import { useLiveState } from "../canvas/useLiveState";

/** What was clicked so far with a tool that takes several clicks. */
export type DrawSequence = {
  tool: AnnotationToolId;
  /** Where the next click would land. */
  cursor: UvPoint | null;
} & (
  | {
      kind: "path";
      points: UvPoint[];
      lastClick: PathClick;
      /** Two clicks that are no further apart are at the same place. */
      tolerance: number;
    }
  | { kind: "arc"; points: UvPoint[] }
  | { kind: "callout"; tip: UvPoint }
);

/** What a finished sequence has become, in the surface's own units */
type DrawnItem = { type: AnnotationType } & (PathBox | CalloutBox);

/** A press, with the fields that a sequence reads. */
interface SequencePress {
  detail: number;
  timeStamp: number;
  shiftKey: boolean;
}

/** Runs the tools that draw by several clicks: those of paths, arcs and callouts. */
export function useAnnotationDraw({
  tool,
  calloutSize,
  commit,
}: {
  /** The tool in hand, of whatever kind. */
  tool: string;
  calloutSize: { w: number; h: number };
  commit: (item: DrawnItem) => void;
}) {
  const [sequence, setSequence, latest] = useLiveState<DrawSequence | null>(null);
  const finishingClick = useRef<PathClick | null>(null);

  useEffect(() => {
    setSequence((open) => open && sequenceUnderTool(open, tool));
  }, [tool, setSequence]);
  const page = use(ShownPage);
  // Finished on another page, it would come there.
  useEffect(() => setSequence(null), [page, setSequence]);
  useSequenceKeys(sequence !== null, { finish: finishByKey, cancel, takeBack });

  /** True when the press belongs to a sequence. Points and tolerance are in the surface's units. */
  function click(clickTool: string, p: UvPoint, press: SequencePress, tolerance: number): boolean {
    if (!isAnnotationTool(clickTool)) return false;
    const { manner } = annotationToolInfo(clickTool);
    if (manner === "callout") clickCallout(clickTool, p, press.shiftKey);
    else if (manner === "arc") clickArc(clickTool, p, press.shiftKey);
    else if (manner === "path") clickPath(clickTool, p, press, tolerance);
    else return false;
    return true;
  }

  function clickCallout(clickTool: AnnotationToolId, p: UvPoint, shift: boolean): void {
    const open = latest.current;
    if (open?.kind !== "callout") {
      setSequence({ kind: "callout", tool: clickTool, tip: p, cursor: p });
      return;
    }
    const corner = orthoSnap(open.tip, p, shift);
    complete(open.tool, calloutBoxFromClicks(open.tip, corner, calloutSize));
  }

  function clickArc(clickTool: AnnotationToolId, p: UvPoint, shift: boolean): void {
    const open = latest.current;
    const [start, end] = open?.kind === "arc" ? open.points : [];
    if (open && start && end) {
      complete(open.tool, arcBoxFromPoints([start, end, p]));
      return;
    }
    const points = start ? [start, orthoSnap(start, p, shift)] : [p];
    setSequence({ kind: "arc", tool: clickTool, points, cursor: null });
  }

  function clickPath(
    pathTool: AnnotationToolId,
    p: UvPoint,
    press: SequencePress,
    tolerance: number,
  ): void {
    const open = latest.current?.kind === "path" ? latest.current : null;
    const points = open?.points ?? [];
    const lastClick = { ...p, at: press.timeStamp };
    const count = resolveClickCount(press.detail, lastClick, {
      last: open?.lastClick ?? finishingClick.current,
      tolerance,
    });
    const close = closesPath(pathTool);
    const options = { ortho: press.shiftKey, tolerance, close };
    // A double click on the first point has closed the path with its first click.
    if (count >= 2 && points.length === 0) return;
    const ringStart = close && closedRingStart(points, p, tolerance);
    const isFinishing = count >= 2 && points.length > 0;
    const step = ringStart
      ? finishDrawPath(points, ringStart, { ...options, ortho: false })
      : isFinishing
        ? finishDrawPath(points, p, options)
        : appendDrawPoint(points, p, 1, options);
    finishingClick.current = step.commit ? lastClick : null;
    if (step.commit) commitPath(pathTool, step.points);
    else {
      const next = { kind: "path", tool: pathTool, points: step.points, lastClick } as const;
      setSequence({ ...next, tolerance, cursor: null });
    }
  }

  function commitPath(pathTool: AnnotationToolId, points: UvPoint[]): void {
    complete(pathTool, boxFromPoints(points));
  }

  function complete(drawTool: AnnotationToolId, box: PathBox | CalloutBox | null): void {
    setSequence(null);
    if (box) commit({ type: annotationToolInfo(drawTool).type, ...box });
  }

  /** The page's double click; true when it finished a path. */
  function doubleClick(p: UvPoint, shift: boolean, tolerance: number): boolean {
    const open = latest.current;
    if (open?.kind !== "path") return false;
    const close = closesPath(open.tool);
    const step = finishDrawPath(open.points, p, { ortho: shift, tolerance, close });
    if (step.commit) commitPath(open.tool, step.points);
    else setSequence({ ...open, points: step.points });
    return true;
  }

  function finishByKey(): void {
    const open = latest.current;
    const last = open?.kind === "path" ? open.points.at(-1) : undefined;
    if (open?.kind !== "path" || !last || open.points.length < 2) return;
    if (!closesPath(open.tool)) {
      commitPath(open.tool, open.points);
      return;
    }
    const closing = { ortho: false, tolerance: open.tolerance, close: true };
    const ring = appendDrawPoint(open.points, last, 2, closing);
    if (ring.commit) commitPath(open.tool, ring.points);
  }

  function hover(p: UvPoint, shift: boolean): void {
    setSequence((open) => open && { ...open, cursor: orthoSnap(snapAnchor(open) ?? p, p, shift) });
  }

  function cancel(): void {
    setSequence(null);
  }

  /** The last click never was; without any other, nothing is open. */
  function takeBack(): void {
    setSequence((open) => {
      const points = open && open.kind !== "callout" ? open.points.slice(0, -1) : [];
      return open && points.length > 0 ? ({ ...open, points } as DrawSequence) : null;
    });
  }

  return {
    /** For the preview. */
    sequence,
    click,
    doubleClick,
    hover,
    /** As the keys do: a surface in a dialog gets none from the window. */
    finish: finishByKey,
    takeBack,
    cancel,
    sequenceOpen: () => latest.current !== null,
    /** The tool that takes the next press: an open sequence keeps its own. */
    drawTool(nextTool: string): AnnotationToolId | null {
      if (latest.current) return latest.current.tool;
      return isAnnotationTool(nextTool) ? nextTool : null;
    },
  };
}

function closesPath(tool: AnnotationToolId): boolean {
  return annotationToolInfo(tool).shape === "ring";
}

/** The first point of a path, when a click on it closes the path to a shape. */
function closedRingStart(points: readonly UvPoint[], p: UvPoint, tolerance: number) {
  const [first] = points;
  if (!first || points.length < 3) return undefined;
  return Math.hypot(p.u - first.u, p.v - first.v) <= tolerance ? first : undefined;
}

/** A path goes on when the user turns from polyline to polyshape or back. */
function sequenceUnderTool(sequence: DrawSequence, tool: string): DrawSequence | null {
  if (sequence.tool === tool) return sequence;
  const isOtherPath = sequence.kind === "path" && isAnnotationTool(tool) && isPointPathTool(tool);
  return isOtherPath ? { ...sequence, tool } : null;
}

/** The point with which Shift keeps the next click level or plumb; an arc's last one is free. */
function snapAnchor(sequence: DrawSequence): UvPoint | undefined {
  if (sequence.kind === "callout") return sequence.tip;
  if (sequence.kind === "path") return sequence.points.at(-1);
  return sequence.points.length === 1 ? sequence.points[0] : undefined;
}

/**
 * Enter finishes an open sequence and Escape drops it. Undo and Delete mean its last click, and not
 * what was drawn before. A field with the focus keeps its keys.
 */
function useSequenceKeys(
  isOpen: boolean,
  keys: Record<"finish" | "cancel" | "takeBack", () => void>,
): void {
  useKeys("begun", isOpen, (event) => {
    // The tool ends with it, too.
    if (event.key === "Escape") keys.cancel();
    const isTakenBack = isUndoKey(event) || isDeleteKey(event);
    if (event.key === "Enter") keys.finish();
    if (isTakenBack) keys.takeBack();
    // Arrows would move what is selected.
    return event.key === "Enter" || isTakenBack || arrowKeyVector(event.key) !== null;
  });
}
