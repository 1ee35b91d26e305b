import type { Box } from "../../foundations/model/geometry/boxes";
import { clamp } from "../../foundations/model/geometry/clamp";
import { takeKeys } from "../../foundations/services/keyTurns";
import "./spotlight.css";

/** Lengths in CSS pixels of the window */
const spotlightSettings = {
  holdMs: 6000,
  fadeMs: 350,
  /** How far the ring stands out from the control */
  pad: 6,
  /** Between the ring and its label */
  gap: 10,
  /** Between the label and the window's edges */
  margin: 8,
};

interface Spotlight {
  target: HTMLElement;
  overlay: HTMLElement;
  tag: HTMLElement;
  /** Runs until the fade starts, then until it ends */
  timer: ReturnType<typeof setTimeout>;
  frame: number;
}

let spotlight: Spotlight | null = null;

/** Rings a control for a few seconds and dims everything else. There is one spotlight at a time. */
export function startSpotlight(target: HTMLElement, label: string): void {
  clearSpotlight();
  const overlay = markElement("vdr-spotlight");
  overlay.append(markElement("vdr-spotlight-ring"));
  const tag = markElement("vdr-spotlight-tag");
  tag.textContent = label;
  document.body.append(overlay, tag);

  const setOn = (on: boolean) => {
    overlay.classList.toggle("is-on", on);
    tag.classList.toggle("is-on", on);
  };
  const started: Spotlight = {
    target,
    overlay,
    tag,
    timer: setTimeout(() => {
      setOn(false);
      started.timer = setTimeout(clearSpotlight, spotlightSettings.fadeMs);
    }, spotlightSettings.holdMs),
    frame: requestAnimationFrame(() => {
      setOn(true);
      followSpotlight();
    }),
  };
  spotlight = started;
  positionSpotlight(started);
}

function clearSpotlight(): void {
  if (!spotlight) return;
  clearTimeout(spotlight.timer);
  cancelAnimationFrame(spotlight.frame);
  spotlight.overlay.remove();
  spotlight.tag.remove();
  spotlight = null;
}

function markElement(className: string): HTMLElement {
  const element = document.createElement("div");
  element.className = className;
  return element;
}

/** Panes scroll, resize and close under the ring: it stays on its control or goes with it. */
function followSpotlight(): void {
  if (!spotlight) return;
  if (!spotlight.target.isConnected || !isShowingOnScreen(spotlight.target)) {
    clearSpotlight();
    return;
  }
  positionSpotlight(spotlight);
  spotlight.frame = requestAnimationFrame(followSpotlight);
}

function positionSpotlight({ target, overlay, tag }: Spotlight): void {
  const box = spotlightBox(target);
  const place = placeSpotlightTag(
    box,
    { width: tag.offsetWidth, height: tag.offsetHeight },
    { width: window.innerWidth, height: window.innerHeight },
  );
  Object.assign(overlay.style, {
    left: `${box.x}px`,
    top: `${box.y}px`,
    width: `${box.w}px`,
    height: `${box.h}px`,
  });
  Object.assign(tag.style, { left: `${place.left}px`, top: `${place.top}px` });
}

/** A field inside its label is ringed together with the label's words. */
function spotlightBox(target: HTMLElement): Box {
  const field = target.matches("input, select, textarea") ? target.closest("label") : null;
  const { left, top, width, height } = (field ?? target).getBoundingClientRect();
  const { pad } = spotlightSettings;
  return { x: left - pad, y: top - pad, w: width + 2 * pad, h: height + 2 * pad };
}

/** The label goes below the ring, else above, right, left, and at last inside its corner. */
export function placeSpotlightTag(
  box: Box,
  tag: { width: number; height: number },
  view: { width: number; height: number },
): { left: number; top: number } {
  const { gap, margin } = spotlightSettings;
  const farthestLeft = view.width - margin - tag.width;
  const farthestTop = view.height - margin - tag.height;
  const heldLeft = (left: number) => clamp(left, margin, farthestLeft);
  const heldTop = (top: number) => clamp(top, margin, farthestTop);
  const centredLeft = heldLeft(box.x + (box.w - tag.width) / 2);
  const centredTop = heldTop(box.y + (box.h - tag.height) / 2);

  const below = box.y + box.h + gap;
  if (below >= margin && below <= farthestTop) return { left: centredLeft, top: below };
  const above = box.y - gap - tag.height;
  if (above >= margin) return { left: centredLeft, top: above };
  const right = box.x + box.w + gap;
  if (right <= farthestLeft) return { left: right, top: centredTop };
  const left = box.x - gap - tag.width;
  if (left >= margin) return { left, top: centredTop };
  return { left: heldLeft(box.x + margin), top: heldTop(box.y + margin) };
}

// ── Bringing a control into view ─────────────────────────────────────────────

/** Unfolds what the control stands in, and centres it in everything that scrolls. */
export function scrollTargetIntoView(target: HTMLElement): void {
  const around = [...ancestors(target)];
  for (const box of around) {
    if (box instanceof HTMLDetailsElement) box.open = true;
  }
  for (const box of around) {
    const { overflowX, overflowY } = getComputedStyle(box);
    const inner = target.getBoundingClientRect();
    const outer = box.getBoundingClientRect();
    if (isScrollable(overflowY) && box.scrollHeight > box.clientHeight) {
      box.scrollTop += inner.top - outer.top - (outer.height - inner.height) / 2;
    }
    if (isScrollable(overflowX) && box.scrollWidth > box.clientWidth) {
      box.scrollLeft += inner.left - outer.left - (outer.width - inner.width) / 2;
    }
  }
}

function* ancestors(element: HTMLElement): Generator<HTMLElement> {
  for (let box = element.parentElement; box; box = box.parentElement) yield box;
}

function isScrollable(overflow: string): boolean {
  return overflow === "auto" || overflow === "scroll";
}

export function isShowingOnScreen(element: HTMLElement): boolean {
  const { display, visibility } = getComputedStyle(element);
  const { left, top, right, bottom, width, height } = element.getBoundingClientRect();
  return (
    display !== "none" &&
    visibility !== "hidden" &&
    width > 0 &&
    height > 0 &&
    bottom >= 0 &&
    top <= window.innerHeight &&
    right >= 0 &&
    left <= window.innerWidth
  );
}

// ── Taking the spotlight away ────────────────────────────────────────────────

let swallowsNextClick = false;

/**
 * Escape or a press anywhere takes the spotlight away and does nothing else. The window hears them
 * before any dialog or drawing does.
 */
export function installSpotlightDismissal(): () => void {
  const stopKeys = takeKeys("spotlight", dismissSpotlightOnEscape);
  window.addEventListener("pointerdown", dismissSpotlightOnPointer, true);
  window.addEventListener("click", swallowDismissClick, true);
  return () => {
    stopKeys();
    window.removeEventListener("pointerdown", dismissSpotlightOnPointer, true);
    window.removeEventListener("click", swallowDismissClick, true);
    clearSpotlight();
  };
}

function dismissSpotlightOnEscape({ key }: KeyboardEvent): boolean {
  if (!spotlight || key !== "Escape") return false;
  clearSpotlight();
  return true;
}

function dismissSpotlightOnPointer(event: PointerEvent): void {
  // Set anew by each press: a press that became a drag was never followed by its click.
  swallowsNextClick = spotlight !== null;
  if (!spotlight) return;
  takeEvent(event);
  clearSpotlight();
}

function swallowDismissClick(event: MouseEvent): void {
  if (!swallowsNextClick) return;
  swallowsNextClick = false;
  takeEvent(event);
}

/** Nothing else learns of the event. */
export function takeEvent(event: Event): void {
  event.preventDefault();
  event.stopImmediatePropagation();
}
