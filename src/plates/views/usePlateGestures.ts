/*
 * Runs the pointer gestures of a plate, moving items and framing a selection, as one piece of
 * state that is null when nothing is under way. A start method captures the pointer and stores the
 * gesture, move updates it, and release clears it and then writes to the store. Until then the
 * plate with its travelled items is only derived for display. Escape, undo or a lost pointer
 * capture clears the gesture, so a later release finds nothing to commit.
 */
import { type PointerEvent, type RefObject, useEffect, useEffectEvent } from "react";
import {
  isClickSizedBox,
  type Marquee,
  marqueeFromDrag,
  marqueeHits,
} from "../../foundations/model/canvas/marquee";
import { isUndoKey } from "../../foundations/model/editing/keyboard";
import type { Id, Point, UvPoint, Wallplate } from "../../foundations/model/scene";
import { dragThreshold } from "../../foundations/views/canvas/dragThreshold";
import { useLiveState } from "../../foundations/views/canvas/useLiveState";
import { editorStore } from "../../store/editorStore";
import { plateConnectionHitBox } from "../model/connectionPlacement";
import { snappedPlateMove } from "../model/plateCanvas";
import { selectedPlateIds } from "../model/plateSelection";
import { platePixelsPerInch } from "../model/plateTypes";

/** Inches: a shorter way is none. */
const MIN_TRAVEL = 0.001;

/**
 * The pointer id ties a gesture to the pointer that began it, so a second finger can neither move
 * nor finish it.
 */
type PlateGesture = { pointerId: number } & (
  | { kind: "marquee"; from: UvPoint; to: UvPoint }
  | {
      kind: "move";
      ids: readonly Id[];
      /**
       * In inches for inserts and markup alike; pressedAt is in plate pixels.
       */
      from: Point;
      isInsert: boolean;
      pressedAt: UvPoint;
      /** False as long as the pointer has only wobbled. */
      drags: ReturnType<typeof dragThreshold>;
      /** Null until the pointer has left the place of the press. */
      travel: { dx: number; dy: number } | null;
    }
);

interface PlateGestureOptions {
  plate: Wallplate;
  containerRef: RefObject<HTMLElement | null>;
  /** Plate pixels under the pointer. */
  pointAt: (event: { clientX: number; clientY: number }) => UvPoint;
  snaps: boolean;
  /** Screen pixels for one plate pixel. */
  scale: number;
}

/** Moves the selected items, and selects by a frame. The plate changes only when a drag ends. */
export function usePlateGestures(options: PlateGestureOptions) {
  const { plate, containerRef, pointAt, snaps, scale } = options;
  const [gesture, setGesture, latest] = useLiveState<PlateGesture | null>(null);
  // Setting the gesture to null is all that cancelling takes, as nothing has reached the store
  // yet.
  useGestureEnd(containerRef, gesture !== null, () => setGesture(null));

  function begin(event: PointerEvent<Element>, next: PlateGesture): void {
    // Capture keeps the moves coming when the pointer leaves the container, and its loss is what
    // tells useGestureEnd that the system took the pointer.
    containerRef.current?.setPointerCapture(event.pointerId);
    setGesture(next);
  }

  function startMarquee(event: PointerEvent<Element>): void {
    const at = pointAt(event);
    // Both corners start at the press, so a release without a move leaves a frame of no size,
    // which selects nothing.
    begin(event, { kind: "marquee", pointerId: event.pointerId, from: at, to: at });
  }

  /** Moves several items as one; the one under the pointer keeps to the grid. */
  function startMove(event: PointerEvent<Element>, id: Id, ids: readonly Id[]): void {
    const insert = plate.connections.find((item) => item.id === id);
    const mark = plate.annotations.find((item) => item.id === id);
    const from = insert ?? (mark && inInches(mark));
    // The item may no longer be on the plate; then no gesture begins and the pointer isn't
    // captured.
    if (!from) return;
    begin(event, {
      kind: "move",
      pointerId: event.pointerId,
      ids,
      from,
      isInsert: insert !== undefined,
      pressedAt: pointAt(event),
      drags: dragThreshold(event),
      travel: null,
    });
  }

  function move(event: PointerEvent<Element>): void {
    const running = latest.current;
    // Also returns when no gesture is running, because undefined never equals a pointer id.
    if (running?.pointerId !== event.pointerId) return;
    const at = pointAt(event);
    if (running.kind === "marquee") {
      setGesture({ ...running, to: at });
      return;
    }
    const { pressedAt, from, isInsert } = running;
    // Below the threshold travel stays null, so a shaky click moves nothing.
    if (!running.drags(event)) return;
    // Counted from the press, so once the threshold is passed the items catch up with the whole
    // way, not just the part beyond it.
    const dx = (at.u - pressedAt.u) / platePixelsPerInch;
    const dy = (at.v - pressedAt.v) / platePixelsPerInch;
    const keys = { snaps, shift: event.shiftKey };
    const next = snappedPlateMove(plate, { from, isInsert, dx, dy }, keys);
    setGesture({ ...running, travel: next });
  }

  function release(event: PointerEvent<Element>): void {
    const running = latest.current;
    if (running?.pointerId !== event.pointerId) return;
    // Cleared before the store is written. The loss of capture that follows a release then has
    // nothing left to cancel.
    setGesture(null);
    const { movePlateItems, selectPlateItems } = editorStore.getState();
    if (running.kind === "marquee") {
      const marquee = marqueeOf(running);
      // A click-sized frame leaves the selection as it is, while a larger one that hits nothing
      // selects an empty list.
      if (isClickSizedBox(marquee.box, scale)) return;
      const hits = marqueeHits(plateItemBoxes(plate), marquee);
      selectPlateItems(hits, hits.at(-1));
    } else if (running.travel && isFar(running.travel)) {
      // Commits the last travel that move worked out, which is what the user saw; the place of the
      // release itself isn't read.
      movePlateItems(plate.id, running.ids, running.travel);
    }
  }

  /** A right click means the item under it, unless that is selected together with others. */
  function selectForMenu(event: { clientX: number; clientY: number }): void {
    const { u: x, v: y } = pointAt(event);
    // A box without size stands for the point, so the frame's hit test serves here too.
    const point = { box: { x, y, w: 0, h: 0 }, leftToRight: false };
    const item = marqueeHits(plateItemBoxes(plate), point).at(-1);
    const store = editorStore.getState();
    // On empty ground the selection stays as it was.
    if (item && !selectedPlateIds(store).includes(item)) store.selectPlateItems([item], item);
  }

  const marquee = gesture?.kind === "marquee" ? marqueeOf(gesture) : null;
  return {
    selectForMenu,
    startMarquee,
    startMove,
    move,
    release,
    isMoving: gesture?.kind === "move",
    marquee,
    marqueeItems: marquee ? hitItems(plate, marquee) : [],
    /** The plate as it looks while items are on their way. */
    shownPlate: gesture?.kind === "move" ? withTravel(plate, gesture) : plate,
  };
}

function inInches({ x, y }: Point): Point {
  return { x: x / platePixelsPerInch, y: y / platePixelsPerInch };
}

/**
 * Each axis is tested by itself: 0.0008 inch on both axes is still no move, while 0.002 on one is.
 */
function isFar({ dx, dy }: { dx: number; dy: number }): boolean {
  return Math.abs(dx) > MIN_TRAVEL || Math.abs(dy) > MIN_TRAVEL;
}

function marqueeOf({ from, to }: { from: UvPoint; to: UvPoint }): Marquee {
  return marqueeFromDrag(from.u, from.v, to.u, to.v);
}

function plateItemBoxes(plate: Wallplate) {
  const inserts = plate.connections.map((connection) => plateConnectionHitBox(plate, connection));
  return [...inserts, ...plate.annotations.map(({ id, x, y, w, h }) => ({ id, x, y, w, h }))];
}

/**
 * Returns the boxes rather than the ids, so the caller can outline what the frame would take.
 */
function hitItems(plate: Wallplate, marquee: Marquee) {
  const boxes = plateItemBoxes(plate);
  const hits = new Set(marqueeHits(boxes, marquee));
  return boxes.filter(({ id }) => hits.has(id));
}

function withTravel(
  plate: Wallplate,
  { ids, travel }: { ids: readonly Id[]; travel: { dx: number; dy: number } | null },
): Wallplate {
  if (!travel) return plate;
  const { dx, dy } = travel;
  // Travel is in inches, and so are inserts, but markup is in plate pixels. A dx of 0.5 adds 0.5
  // to an insert's x and half of platePixelsPerInch to a mark's x. Items not held are returned
  // unchanged.
  const moved = <T extends Point & { id: Id }>(item: T, scale: number): T =>
    ids.includes(item.id) ? { ...item, x: item.x + dx * scale, y: item.y + dy * scale } : item;
  return {
    ...plate,
    connections: plate.connections.map((item) => moved(item, 1)),
    annotations: plate.annotations.map((item) => moved(item, platePixelsPerInch)),
  };
}

/**
 * Escape drops what is under way, and so does the system when it takes the pointer. Undo takes back
 * the drag, not the edit before it.
 */
function useGestureEnd(
  containerRef: RefObject<HTMLElement | null>,
  enabled: boolean,
  onEnd: () => void,
): void {
  // Keeps the listeners in place across renders although the callback is a new function each time.
  const end = useEffectEvent(onEnd);
  useEffect(() => {
    const container = containerRef.current;
    // Listens only while a gesture runs; at other times undo and Escape pass through untouched.
    if (!container || !enabled) return;
    const takeLoss = () => end();
    const takeKey = (event: KeyboardEvent) => {
      const isUndo = isUndoKey(event);
      if (isUndo) {
        // Together with the capture phase this keeps the key from the listeners that come later,
        // which could otherwise undo an earlier edit. Escape is not stopped and goes on to them.
        event.preventDefault();
        event.stopImmediatePropagation();
      }
      if (isUndo || event.key === "Escape") end();
    };
    container.addEventListener("lostpointercapture", takeLoss);
    window.addEventListener("keydown", takeKey, true);
    return () => {
      container.removeEventListener("lostpointercapture", takeLoss);
      window.removeEventListener("keydown", takeKey, true);
    };
  }, [containerRef, enabled]);
}
