import { createContext, runInContext } from "node:vm";
import type {
  DesktopPage,
  DesktopWindow,
  PageEndReason,
  PdfOptions,
  PrintDialogOptions,
  Rect,
  WindowOptions,
} from "../desktopShell";
import { deferred, Listeners } from "../listeners";
import type { ScriptedShell } from "./scriptedShell";

/** A window as a record; a test plays its user. */
export class ScriptedWindow implements DesktopWindow {
  readonly page: ScriptedPage;
  title: string;
  background: string;
  visible: boolean;
  focused = false;
  state: "normal" | "minimized" | "maximized" | "fullScreen" = "normal";
  readonly printed: PrintDialogOptions[] = [];

  private gone = false;
  private painted = false;
  private place: Rect;
  private readonly closeAttempts = new Listeners<[{ hold(): void }]>();
  private readonly closed = new Listeners<[]>();
  private readonly readyToShow = new Listeners<[]>();
  private readonly placementChanges = new Listeners<[]>();
  private readonly moveEnds = new Listeners<[]>();
  private readonly resizeEnds = new Listeners<[]>();

  constructor(
    private readonly shell: ScriptedShell,
    readonly options: WindowOptions,
  ) {
    this.title = options.title;
    this.background = options.background;
    this.visible = options.visible ?? true;
    this.place = {
      x: options.x ?? 0,
      y: options.y ?? 0,
      width: options.width,
      height: options.height,
    };
    this.page = new ScriptedPage(shell, () => this.firstPaint());
    if (this.visible) this.focus();
  }

  isGone = () => this.gone;
  normalBounds = () => this.place;
  isMinimized = () => this.state === "minimized";
  isMaximized = () => this.state === "maximized";
  isFullScreen = () => this.state === "fullScreen";
  onClose = (handler: (attempt: { hold(): void }) => void) => this.closeAttempts.add(handler);
  onClosed = (handler: () => void) => this.closed.add(handler);
  onReadyToShow = (handler: () => void) => this.readyToShow.add(handler);
  onPlacementChange = (handler: () => void) => this.placementChanges.add(handler);
  onMoveEnd = (handler: () => void) => this.moveEnds.add(handler);
  onResizeEnd = (handler: () => void) => this.resizeEnds.add(handler);

  bounds(): Rect {
    const filled = this.state === "maximized" || this.state === "fullScreen";
    return (filled && this.shell.displays()[0]?.workArea) || this.place;
  }

  private firstPaint(): void {
    if (!this.painted) this.readyToShow.call();
    this.painted = true;
  }

  setBounds(bounds: Rect): void {
    const before = this.place;
    this.drag(bounds);
    if (bounds.x !== before.x || bounds.y !== before.y) this.moveEnds.call();
    if (bounds.width !== before.width || bounds.height !== before.height) this.resizeEnds.call();
  }

  /** A move or resize whose end has not come yet: the user still holds the button. */
  drag(bounds: Rect): void {
    this.place = { ...bounds };
    this.placementChanges.call();
  }

  show(): void {
    this.visible = true;
    this.focus();
  }
  hide(): void {
    this.visible = false;
  }
  restore(): void {
    this.state = "normal";
  }
  focus(): void {
    for (const window of this.shell.windows) window.focused = false;
    this.focused = true;
  }
  center(): void {}
  raise(): void {}
  setTitle(title: string): void {
    this.title = title;
  }
  setBackground(color: string): void {
    this.background = color;
  }

  close(): void {
    if (this.gone) return;
    let held = false;
    this.closeAttempts.call({
      hold: () => {
        held = true;
      },
    });
    if (!held) this.destroy();
  }

  destroy(): void {
    if (this.gone) return;
    this.gone = true;
    this.focused = false;
    this.page.leave();
    this.closed.call();
    this.shell.windowClosed(this);
  }

  async print(options: PrintDialogOptions): Promise<{ printed: boolean; reason?: string }> {
    this.printed.push(options);
    return this.shell.printResult;
  }
}

/** A page whose global object is a plain record; a test plays its code. */
export class ScriptedPage implements DesktopPage {
  /** The page's global object: a test puts its hooks here. Empty again after every load. */
  globals: Record<string, unknown> = {};
  readonly loads: string[] = [];
  /** What the host pushed, each as its channel followed by the values. */
  readonly received: unknown[][] = [];
  /** When set, every load fails with this message. */
  loadFailure: string | null = null;
  /** Makes the bytes of a printed page. */
  pdf: (options: PdfOptions) => Promise<Uint8Array> = async () => new TextEncoder().encode("%PDF-");

  private current = "";
  private alive = true;
  private allows: (address: string) => boolean = () => true;
  /** Settles when the document that runs now goes away. */
  private end = deferred<never>();
  private readonly loadStarts = new Listeners<[]>();
  private readonly processEnds = new Listeners<[{ reason: PageEndReason }]>();
  private readonly newWindows = new Listeners<[string]>();

  constructor(
    private readonly shell: ScriptedShell,
    private readonly painted: () => void,
  ) {}

  address = () => this.current;
  onLoadStart = (handler: () => void) => this.loadStarts.add(handler);
  onProcessEnd = (handler: (details: { reason: PageEndReason }) => void) =>
    this.processEnds.add(handler);
  onNewWindowRequest = (handler: (address: string) => void) => this.newWindows.add(handler);

  async load(address: string): Promise<void> {
    this.replaceDocument("The page was loaded again.");
    this.alive = true;
    this.loads.push(address);
    this.current = address;
    this.loadStarts.call();
    const document = this.end;
    await Promise.resolve();
    if (this.loadFailure !== null) throw new Error(this.loadFailure);
    if (document !== this.end) throw new Error("The load was replaced by another.");
    this.shell.pageCode(this);
    this.painted();
  }

  send(channel: string, ...values: unknown[]): void {
    if (this.alive) this.received.push([channel, ...structuredClone(values)]);
  }

  async evaluate(expression: string): Promise<unknown> {
    if (!this.alive) throw new Error("The page is gone.");
    const value = runInContext(expression, createContext(this.globals));
    return structuredClone(await Promise.race([value, this.end.promise]));
  }

  async printToPdf(options: PdfOptions): Promise<Uint8Array> {
    if (!this.alive) throw new Error("The page is gone.");
    return this.pdf(options);
  }

  setNavigationRule(allows: (address: string) => boolean): void {
    this.allows = allows;
  }

  // What a test does in place of the page and its user.

  /** The page asks the host, as through its bridge. */
  ask(channel: string, ...values: unknown[]): Promise<unknown> {
    return this.shell.request({ page: this, address: this.current }, channel, ...values);
  }

  /** The page tells the host something, without an answer. */
  tell(channel: string, ...values: unknown[]): void {
    this.shell.notice({ page: this, address: this.current }, channel, ...values);
  }

  /** A link or script leads elsewhere. True when the page went there. */
  async navigate(address: string): Promise<boolean> {
    if (!this.allows(address)) return false;
    await this.load(address);
    return true;
  }

  requestNewWindow(address: string): void {
    this.newWindows.call(address);
  }

  /** The page's process ends; its window stays. */
  die(reason: PageEndReason): void {
    this.leave();
    this.processEnds.call({ reason });
  }

  /** The document is gone, and nothing of it answers any more. */
  leave(): void {
    this.alive = false;
    this.replaceDocument("The page is gone.");
  }

  private replaceDocument(reason: string): void {
    this.end.reject(new Error(reason));
    this.end = deferred<never>();
    this.globals = {};
  }
}
