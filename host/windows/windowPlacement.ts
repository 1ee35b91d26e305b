import path from "node:path";
import { isRecord } from "../../src/foundations/model/files/unknownValues";
import { clamp } from "../../src/foundations/model/geometry/clamp";
import type { DesktopShell, DesktopWindow, Display, Rect } from "../desktop/desktopShell";

interface RestoredPlacement {
  x?: number;
  y?: number;
  width: number;
  height: number;
  /** Where the place comes from; "default" when there was no display to measure. */
  placed: "saved" | "primary" | "default";
}

/** The part of the file system that the placement needs; writing is blocking, for a closing window. */
interface PlacementFiles {
  readFileSync(file: string, encoding: "utf8"): string;
  writeFileSync(file: string, text: string, options: { encoding: "utf8"; mode: number }): void;
  mkdirSync(folder: string, options: { recursive: true }): unknown;
}

const DEFAULT_SIZE = { width: 1440, height: 900 };
const LONGEST_FILE = 10_000;
/** A drag of the window sends many notices; the file is written when they pause. */
const WRITE_DELAY_MS = 300;

/**
 * Where the window opens: as the user left it, also across displays. Where it would reach beyond all
 * that show a part of it, it is cut to the one that holds most; shown by none, it opens centred on
 * the primary display.
 */
export function restoreWindowBounds(saved: unknown, displays: Display[]): RestoredPlacement {
  const bounds = acceptableWindowBounds(saved);
  const touched = bounds ? displaysTouching(bounds, displays) : [];
  if (bounds && touched.length > 0) {
    const shown = isWithin(bounds, touched) ? bounds : cutToDisplay(bounds, touched);
    return { ...clearOfMenuBar(shown, displays), placed: "saved" };
  }
  const { width, height } = bounds ?? DEFAULT_SIZE;
  const size = { width, height };
  const primary = primaryDisplay(displays);
  if (!primary) return { ...size, placed: "default" };
  return { ...centredIn(primary.workArea, size), placed: "primary" };
}

/** Size and place for a window that is about to open; no place when no display is known. */
export function initialWindowOptions(
  saved: unknown,
  displays: Display[],
): { x?: number; y?: number; width: number; height: number } {
  const { x, y, width, height } = restoreWindowBounds(saved, displays);
  return Number.isFinite(x) && Number.isFinite(y) ? { x, y, width, height } : { width, height };
}

/** The invisible frames of windows that were set against an edge reach a little past it. */
const FRAME_PX = 16;

function isWithin({ x, y, width, height }: Rect, displays: readonly Display[]): boolean {
  const edges = displays.map(({ bounds }) => bounds);
  return (
    x >= Math.min(...edges.map((edge) => edge.x)) - FRAME_PX &&
    y >= Math.min(...edges.map((edge) => edge.y)) - FRAME_PX &&
    x + width <= Math.max(...edges.map((edge) => edge.x + edge.width)) + FRAME_PX &&
    y + height <= Math.max(...edges.map((edge) => edge.y + edge.height)) + FRAME_PX
  );
}

function cutToDisplay(bounds: Rect, displays: readonly Display[]): Rect {
  const shownOn = ({ bounds: display }: Display) => {
    const side = (place: "x" | "y", length: "width" | "height") =>
      Math.min(bounds[place] + bounds[length], display[place] + display[length]) -
      Math.max(bounds[place], display[place]);
    return side("x", "width") * side("y", "height");
  };
  const [most] = displays.toSorted((a, b) => shownOn(b) - shownOn(a));
  if (!most) return bounds;
  const { workArea: area } = most;
  const [width, height] = [
    Math.min(bounds.width, area.width),
    Math.min(bounds.height, area.height),
  ];
  return {
    x: clamp(bounds.x, area.x, area.x + area.width - width),
    y: clamp(bounds.y, area.y, area.y + area.height - height),
    ...{ width, height },
  };
}

/**
 * Moves a rectangle down from under the primary display's menu bar, where its title bar could not
 * be reached. One that also reaches a display above stays: it is on its way across.
 *
 *   ┌──────────────┐ display above
 *   └──┬────────┬──┘
 *   ▒▒▒│ window │▒▒▒ menu bar: stays        ▒▒▒┌────────┐▒▒▒ menu bar: moves down
 *      └────────┘    primary display           │ window │    primary display
 */
function clearOfMenuBar(bounds: Rect, displays: Display[]): Rect {
  const primary = primaryDisplay(displays);
  if (!primary || !isRect(bounds)) return bounds;
  const menuBar = { ...primary.bounds, height: primary.workArea.y - primary.bounds.y };
  if (menuBar.height <= 0 || !overlap(bounds, menuBar)) return bounds;
  const reachesAbove = displaysTouching(bounds, displays).some(
    (display) => display.id !== primary.id && display.bounds.y < primary.bounds.y,
  );
  const top = Math.round(primary.workArea.y);
  return reachesAbove || bounds.y === top ? bounds : { ...bounds, y: top };
}

/** The connected displays that show a part of the rectangle. */
function displaysTouching(bounds: Rect, displays: Display[]): Display[] {
  return connectedDisplays(displays).filter((display) => overlap(bounds, display.bounds));
}

function primaryDisplay(displays: Display[]): Display | undefined {
  const connected = connectedDisplays(displays);
  return (
    connected.find((display) => display.primary) ??
    connected.find((display) => display.internal) ??
    connected[0]
  );
}

/** Runs when a move has ended, never during a drag: the window would fight the user's hand. */
export function settleBelowMenuBar(window: DesktopWindow, displays: Display[]): void {
  if (window.isGone() || window.isFullScreen() || window.isMaximized()) return;
  const bounds = window.bounds();
  const settled = clearOfMenuBar(bounds, displays);
  if (Number.isFinite(settled.y) && settled.y !== bounds.y) window.setBounds(settled);
}

/** Writes the window's place after each move and resize, and at once when it is about to close. */
export function rememberWindowPlacement(
  window: DesktopWindow,
  shell: DesktopShell,
  files: PlacementFiles,
): void {
  const file = windowBoundsPath(shell.folders.userData());
  let timer: ReturnType<typeof setTimeout> | undefined;
  const write = () => {
    if (window.isGone()) return;
    try {
      writeWindowBounds(files, file, window.normalBounds());
    } catch {
      // Costs no more than the place at the next start; the next move tries again.
    }
  };
  const writeSoon = () => {
    clearTimeout(timer);
    timer = setTimeout(write, WRITE_DELAY_MS);
  };
  window.onPlacementChange(writeSoon);
  window.onResizeEnd(writeSoon);
  window.onMoveEnd(() => {
    settleBelowMenuBar(window, shell.displays());
    writeSoon();
  });
  window.onClose(() => {
    clearTimeout(timer);
    write();
  });
  window.onClosed(() => clearTimeout(timer));
}

export function windowBoundsPath(userDataFolder: string): string {
  return path.join(userDataFolder, "window-bounds.json");
}

export function readWindowBounds(files: PlacementFiles, file: string): Rect | null {
  try {
    const text = files.readFileSync(file, "utf8").trim();
    return text.length > LONGEST_FILE ? null : acceptableWindowBounds(JSON.parse(text));
  } catch {
    return null;
  }
}

/** False when the rectangle is none that a window can have; nothing is written then. */
export function writeWindowBounds(files: PlacementFiles, file: string, bounds: unknown): boolean {
  const accepted = acceptableWindowBounds(bounds);
  if (!accepted) return false;
  files.mkdirSync(path.dirname(file), { recursive: true });
  files.writeFileSync(file, `${JSON.stringify(accepted)}\n`, { encoding: "utf8", mode: 0o600 });
  return true;
}

function acceptableWindowBounds(value: unknown): Rect | null {
  if (!isRecord(value)) return null;
  const [x, y] = [Number(value.x), Number(value.y)];
  const [width, height] = [Number(value.width), Number(value.height)];
  const sizeFits = [width, height].every((length) => length >= 50 && length <= 20_000);
  const placeFits = [x, y].every((position) => Math.abs(position) <= 100_000);
  if (!sizeFits || !placeFits) return null;
  return {
    x: Math.round(x),
    y: Math.round(y),
    width: Math.round(width),
    height: Math.round(height),
  };
}

function centredIn(area: Rect, size: { width: number; height: number }): Rect {
  const width = Math.max(1, Math.round(Math.min(size.width, area.width)));
  const height = Math.max(1, Math.round(Math.min(size.height, area.height)));
  return {
    x: Math.round(area.x + (area.width - width) / 2),
    y: Math.round(area.y + (area.height - height) / 2),
    width,
    height,
  };
}

/** Desktops report odd displays while a cable is being pulled; those without a size don't count. */
function connectedDisplays(displays: Display[]): Display[] {
  return displays
    .filter((display) => isRect(display.bounds))
    .map((display) =>
      isRect(display.workArea) ? display : { ...display, workArea: display.bounds },
    );
}

function isRect(rect: Rect): boolean {
  return (
    [rect.x, rect.y, rect.width, rect.height].every(Number.isFinite) &&
    rect.width > 0 &&
    rect.height > 0
  );
}

function overlap(a: Rect, b: Rect): boolean {
  return a.x < b.x + b.width && b.x < a.x + a.width && a.y < b.y + b.height && b.y < a.y + a.height;
}
