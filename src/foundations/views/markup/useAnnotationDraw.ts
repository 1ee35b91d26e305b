import { use, useEffect, useRef } from "react";
import { arrowKeyVector } from "../../model/canvas/nudging";
import { isDeleteKey, isUndoKey } from "../../model/editing/keyboard";
import { distance } from "../../model/geometry/planeGeometry";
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
      /** Null after it was taken back */
      lastClick: PathClick | null;
      /** Two clicks that are no further apart are at the same place. */
      tolerance: number;
    }
  | { kind: "arc"; points: UvPoint[] }
  | { kind: "callout"; tip: UvPoint }
);

/** What a finished sequence has become, in the surface's own units */
type DrawnItem = { type: AnnotationType } & (PathBox | CalloutBox);

/** Places and tolerance are in the surface's units. */
interface SequencePress {
  press: { detail: number; timeStamp: number; shiftKey: boolean };
  /** Where the pointer was, wherever snapping has taken the point */
  pointer: UvPoint;
  /** How far two quick clicks at the same place may be apart */
  tolerance: number;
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
  useSequenceKeys(sequence !== null, { finish, cancel, takeBack });

  /** True when the press belongs to a sequence. */
  function click(clickTool: string, p: UvPoint, options: SequencePress): boolean {
    if (!isAnnotationTool(clickTool)) return false;
    const { manner } = annotationToolInfo(clickTool);
    if (manner === "callout") clickCallout(clickTool, p, options.press.shiftKey);
    else if (manner === "arc") clickArc(clickTool, p, options.press.shiftKey);
    else if (manner === "path") clickPath(clickTool, p, options);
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
    { press, pointer, tolerance }: SequencePress,
  ): void {
    const open = latest.current?.kind === "path" ? latest.current : null;
    const points = open?.points ?? [];
    const last = open?.lastClick ?? finishingClick.current;
    const lastClick = { ...pointer, at: press.timeStamp };
    const isSecond = resolveClickCount(press.detail, lastClick, { last, tolerance }) >= 2;
    // A double click on the first point has closed the path with its first click.
    if (isSecond && points.length === 0) return;
    const close = closesPath(pathTool);
    const isFinishing = isSecond || (close && closesRing(points, p, tolerance));
    const finished = isFinishing ? finishDrawPath(points, { tolerance, close }) : null;
    finishingClick.current = finished && lastClick;
    if (finished) {
      complete(pathTool, boxFromPoints(finished));
      return;
    }
    // The second press of a slow double click adds nothing either: with Shift, its point would lie
    // level or plumb with the first one's, and not on it.
    const isHeldStill = last !== null && distance(lastClick, last) <= tolerance * HELD_STILL;
    const isAdded = points.length === 0 || !(isFinishing || isHeldStill);
    setSequence({
      ...{ kind: "path", tool: pathTool, lastClick, tolerance, cursor: null },
      points: isAdded ? appendDrawPoint(points, p, press.shiftKey) : points,
    });
  }

  function complete(drawTool: AnnotationToolId, box: PathBox | CalloutBox | null): void {
    setSequence(null);
    if (box) commit({ type: annotationToolInfo(drawTool).type, ...box });
  }

  /** Enter and the page's double click. True when a path was open. */
  function finish(): boolean {
    const open = latest.current;
    if (open?.kind !== "path") return false;
    const { tool: pathTool, points, tolerance } = open;
    const finished = finishDrawPath(points, { tolerance, close: closesPath(pathTool) });
    if (finished) complete(pathTool, boxFromPoints(finished));
    return true;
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
      return points.length > 0 ? ({ ...open, points, lastClick: null } as DrawSequence) : null;
    });
  }

  return {
    /** For the preview. */
    sequence,
    click,
    hover,
    /** As the keys do: a surface in a dialog gets none from the window. */
    finish,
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

/** The part of the tolerance within which a hand stays that doesn't move the pointer */
const HELD_STILL = 1 / 4;

function closesPath(tool: AnnotationToolId): boolean {
  return annotationToolInfo(tool).shape === "ring";
}

/** Whether a click is on the first point of a path, which closes it to a shape. */
function closesRing(points: readonly UvPoint[], p: UvPoint, tolerance: number): boolean {
  const [first] = points;
  return first !== undefined && points.length >= 3 && distance(p, first) <= tolerance;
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
