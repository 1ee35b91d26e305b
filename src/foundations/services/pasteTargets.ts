import type { Box } from "../model/geometry/boxes";
import type { Id, Point, ViewKind } from "../model/scene";

/** Kinds of drawing surface, each with coordinates of its own. */
export type PastePlane = "model" | "schematic" | "sheet" | "plate" | "title-block";

/** What a canvas tells about itself, so that a paste can land under the pointer. */
export interface PasteTargetReading {
  element: Element | null;
  /** Turns a pointer position into the coordinates of the shown page. */
  toPage(clientX: number, clientY: number): Point | null;
  plane: PastePlane;
  /** For "model": which of the physical views it shows. */
  view?: ViewKind;
  pageId?: Id | null;
  snap?: ((point: Point) => Point) | null;
}

/** Null while the canvas is not ready. */
export type PasteTargetReader = () => PasteTargetReading | null;

const readers: PasteTargetReader[] = [];
/** `over` also names the surface when the item under the pointer has just been cut. */
let pointer: { x: number; y: number; over: readonly EventTarget[] } | null = null;
let followsPointer = false;

/** A canvas registers while it is shown; the returned function takes its reader out. */
export function registerPasteTarget(reader: PasteTargetReader): () => void {
  followPointer();
  readers.push(reader);
  return () => {
    const index = readers.lastIndexOf(reader);
    if (index >= 0) readers.splice(index, 1);
  };
}

function followPointer(): void {
  if (followsPointer || typeof window === "undefined") return;
  followsPointer = true;
  const forgetPointer = () => {
    pointer = null;
  };
  // Captured, because canvases keep some of these events to themselves.
  window.addEventListener(
    "pointermove",
    (event) => {
      // "Paste" in a menu means the place where the menu was opened.
      if (event.target instanceof Element && event.target.closest("[data-popup]")) return;
      pointer = { x: event.clientX, y: event.clientY, over: event.composedPath() };
    },
    true,
  );
  // On Linux, a middle click pastes as well. On a drawing it ends a pan.
  window.addEventListener("pointerup", ({ button }) => button === 1 && markPasteHandled(), true);
  window.addEventListener("mouseout", (event) => event.relatedTarget ?? forgetPointer(), true);
  window.addEventListener("blur", forgetPointer);
}

export interface PasteWish {
  plane: PastePlane;
  view?: ViewKind;
  pageId?: Id | null;
}

/** How far to move pasted items from their anchor so that they land under the pointer. */
export function pasteOffsetAtPointer(
  want: PasteWish,
  anchor: Point,
): { dx: number; dy: number } | null {
  const hit = hitsUnderPointer().find(({ reading }) => matches(reading, want));
  if (!hit) return null;
  const point = hit.reading.snap ? hit.reading.snap(hit.point) : hit.point;
  return { dx: point.x - anchor.x, dy: point.y - anchor.y };
}

/** All canvases on the screen; the one shown last comes first: it lies on top. */
export function shownSurfaces(): PasteTargetReading[] {
  return readers.toReversed().flatMap((read) => read() ?? []);
}

/** The part of a page that a canvas shows, in the coordinates of the page. */
export function shownPart(want: PasteWish): Box | null {
  const surface = shownSurfaces().find((reading) => matches(reading, want));
  const rect = surface?.element?.getBoundingClientRect();
  const corner = rect && surface?.toPage(rect.left, rect.top);
  const opposite = rect && surface?.toPage(rect.right, rect.bottom);
  if (!corner || !opposite) return null;
  const [w, h] = [opposite.x - corner.x, opposite.y - corner.y].map(Math.abs) as [number, number];
  const [x, y] = [Math.min(corner.x, opposite.x), Math.min(corner.y, opposite.y)];
  return w > 0 && h > 0 ? { x, y, w, h } : null;
}

function hitsUnderPointer(): { reading: PasteTargetReading; point: Point }[] {
  if (!pointer) return [];
  const { x, y, over } = pointer;
  return shownSurfaces().flatMap((reading) => {
    if (!reading.element || !over.includes(reading.element)) return [];
    const point = reading.toPage(x, y);
    const onPage = point && Number.isFinite(point.x) && Number.isFinite(point.y);
    return onPage ? [{ reading, point }] : [];
  });
}

function matches(reading: PasteTargetReading, want: PasteWish): boolean {
  return (
    reading.plane === want.plane &&
    (!want.view || reading.view === want.view) &&
    (!want.pageId || reading.pageId === want.pageId)
  );
}

// ── One paste for one key press ──────────────────────────────────────────────

/** The shortcut and the page's paste event both arrive; the event follows within this time. */
const PASTE_EVENT_MS = 50;
let handledAt = Number.NEGATIVE_INFINITY;

/** The shortcut has pasted: the paste event of the same press must not do it again. */
export function markPasteHandled(): void {
  handledAt = performance.now();
}

export function pasteHandledRecently(): boolean {
  return performance.now() - handledAt < PASTE_EVENT_MS;
}
