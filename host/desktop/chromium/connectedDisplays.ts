import { mkdirSync, readFileSync, writeFileSync } from "node:fs";
import { dirname } from "node:path";
import type { Display, Unsubscribe } from "../desktopShell";
import { Listeners } from "../listeners";
import type { PageScreen } from "./linkMessages";

/**
 * The connected displays. Only an open page can tell them, which is too late for the first window,
 * so those of the last run stand in until then.
 */
export class ConnectedDisplays {
  private displays: Display[] | null = null;
  private readonly known = new Listeners<[]>();

  constructor(private readonly file: () => string) {}

  /** The primary display first */
  all(): Display[] {
    this.displays ??= readDisplays(this.file());
    return this.displays;
  }

  onKnown(handler: () => void): Unsubscribe {
    return this.known.add(handler);
  }

  learn(screens: PageScreen[]): void {
    const next = screens.map(displayOf).sort((a, b) => Number(b.primary) - Number(a.primary));
    const isNews = JSON.stringify(next) !== JSON.stringify(this.all());
    this.displays = next;
    if (!isNews) return;
    try {
      mkdirSync(dirname(this.file()), { recursive: true });
      writeFileSync(this.file(), `${JSON.stringify(next)}\n`, { mode: 0o600 });
    } catch {
      // Costs no more than a window that moves once after the next start.
    }
    this.known.call();
  }
}

function displayOf(screen: PageScreen): Display {
  const { label, left, top, width, height } = screen;
  return {
    id: `${label}@${left},${top}`,
    primary: screen.isPrimary,
    internal: screen.isInternal,
    bounds: { x: left, y: top, width, height },
    workArea: {
      x: screen.availLeft,
      y: screen.availTop,
      width: screen.availWidth,
      height: screen.availHeight,
    },
  };
}

function readDisplays(file: string): Display[] {
  try {
    const value: unknown = JSON.parse(readFileSync(file, "utf8"));
    return Array.isArray(value) && value.every(isDisplay) ? value : [];
  } catch {
    return [];
  }
}

function isDisplay(value: unknown): value is Display {
  const { bounds, workArea } = (value ?? {}) as Partial<Display>;
  return [bounds, workArea].every(
    (rect) =>
      typeof rect === "object" &&
      rect !== null &&
      [rect.x, rect.y, rect.width, rect.height].every(Number.isFinite),
  );
}
