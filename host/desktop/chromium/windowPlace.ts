import type { Rect } from "../desktopShell";
import { Listeners } from "../listeners";
import type { ProtocolSession } from "./devtoolsPipe";

type WindowState = "normal" | "minimized" | "maximized" | "fullscreen";

interface BrowserBounds {
  left?: number;
  top?: number;
  width?: number;
  height?: number;
  windowState?: WindowState;
}

/** The browser tells nothing of moves: two equal readings in a row are the end of one. */
const READING_INTERVAL_MS = 200;

/** What a system's title bar and borders add to a page at most. */
const LARGEST_FRAME = 64;

/** Where a window stands: set by the host, and watched while the user moves and resizes it. */
export class WindowPlace {
  readonly changes = new Listeners<[]>();
  readonly moveEnds = new Listeners<[]>();
  readonly resizeEnds = new Listeners<[]>();
  state: WindowState = "normal";
  bounds: Rect;
  normalBounds: Rect;

  private session: ProtocolSession | null = null;
  windowId = 0;
  private timer: NodeJS.Timeout | undefined;
  /** The place in which the window last rested */
  private resting: Rect;

  constructor(
    start: Rect,
    private readonly minimum: { width: number; height: number },
  ) {
    this.bounds = start;
    this.normalBounds = start;
    this.resting = start;
  }

  /**
   * Brings a new window to its place. Without one, the browser's own choice stands. A size that counts
   * the page alone is right already in a window that the browser opened with it, but for the frame.
   */
  async attach(
    session: ProtocolSession,
    { sizeIsContent, ...wanted }: BrowserBounds & { sizeIsContent: boolean },
  ): Promise<void> {
    this.session = session;
    const { windowId, bounds } = await session.send<{ windowId: number; bounds: BrowserBounds }>(
      "Browser.getWindowForTarget",
    );
    this.windowId = windowId;
    const frame = sizeIsContent ? LARGEST_FRAME : 0;
    const isThere = Object.entries(wanted).every(([key, value]) => {
      const tolerance = key === "width" || key === "height" ? frame : 0;
      return Math.abs(Number(bounds[key as keyof BrowserBounds]) - Number(value)) <= tolerance;
    });
    if (!isThere) await this.send(wanted);
    await this.read();
    this.resting = this.bounds;
    this.timer = setInterval(() => void this.read().catch(() => {}), READING_INTERVAL_MS);
    this.timer.unref();
  }

  detach(): void {
    clearInterval(this.timer);
    this.session = null;
  }

  async set({ x, y, width, height }: Rect): Promise<void> {
    // The browser refuses a size for a window that fills the screen.
    if (this.state !== "normal") await this.setState("normal");
    await this.send({ left: x, top: y, width, height });
    await this.read();
  }

  async setState(state: WindowState): Promise<void> {
    // From one of the three other states to another, the way leads through the normal one.
    if (this.state !== "normal" && state !== "normal") await this.send({ windowState: "normal" });
    await this.send({ windowState: state });
    await this.read();
  }

  private async send(bounds: BrowserBounds): Promise<void> {
    await this.session?.send("Browser.setWindowBounds", { windowId: this.windowId, bounds });
  }

  private async read(): Promise<void> {
    if (!this.session) return;
    const { bounds } = await this.session.send<{ bounds: BrowserBounds }>(
      "Browser.getWindowBounds",
      { windowId: this.windowId },
    );
    const { left = 0, top = 0, width = 0, height = 0, windowState = "normal" } = bounds;
    const next = { x: left, y: top, width, height };
    const before = this.bounds;
    this.state = windowState;
    this.bounds = next;
    if (windowState === "normal") this.normalBounds = next;
    if (!sameRect(before, next)) this.changes.call();
    else if (!sameRect(this.resting, next)) this.rest(next);
  }

  private rest(place: Rect): void {
    const before = this.resting;
    this.resting = place;
    if (before.x !== place.x || before.y !== place.y) this.moveEnds.call();
    if (before.width !== place.width || before.height !== place.height) this.resizeEnds.call();
    const width = Math.max(place.width, this.minimum.width);
    const height = Math.max(place.height, this.minimum.height);
    if (this.state === "normal" && (width > place.width || height > place.height)) {
      void this.set({ ...place, width, height }).catch(() => {});
    }
  }
}

/** Where a window of this size opens over another, or on a display; a little above the middle. */
export function centred(
  size: { width: number; height: number },
  over: Rect | undefined,
): { x?: number; y?: number } {
  if (!over) return {};
  return {
    x: Math.round(over.x + (over.width - size.width) / 2),
    y: Math.round(over.y + (over.height - size.height) / 3),
  };
}

function sameRect(a: Rect, b: Rect): boolean {
  return a.x === b.x && a.y === b.y && a.width === b.width && a.height === b.height;
}
