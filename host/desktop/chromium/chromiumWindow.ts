import type { DesktopWindow, PrintDialogOptions, Rect, WindowOptions } from "../desktopShell";
import { Listeners } from "../listeners";
import { ChromiumPage, colorParts, type PageParts } from "./chromiumPage";
import type { ProtocolSession } from "./devtoolsPipe";
import { printWithDialog } from "./pagePrinting";
import { WindowPlace } from "./windowPlace";

export interface WindowParts {
  options: WindowOptions;
  page: Omit<PageParts, "onDesktopNotice" | "background" | "mayClose">;
  /** Notices of the page's scripts that concern more than this window. */
  onDesktopNotice: (window: ChromiumWindow, channel: string, values: unknown[]) => boolean;
  /** The browser itself, while it runs. */
  browser: () => ProtocolSession | null;
}

/** A page that was told to go gets this long for its goodbye. */
const GOODBYE_MS = 2000;

export class ChromiumWindow implements DesktopWindow {
  readonly page: ChromiumPage;
  readonly options: WindowOptions;
  focused = false;

  private readonly place: WindowPlace;
  private targetId: string | null = null;
  private gone = false;
  private leaving = false;
  private readonly closeAttempts = new Listeners<[{ hold(): void }]>();
  private readonly closed = new Listeners<[]>();
  private readonly readyToShow = new Listeners<[]>();
  private wasShown = false;
  /** Windows that keep this one from taking input, the latest last. */
  private readonly modals: ChromiumWindow[] = [];

  constructor(private readonly parts: WindowParts) {
    const { options } = parts;
    const { x = 0, y = 0, width, height, minWidth = 0, minHeight = 0 } = options;
    this.options = options;
    this.place = new WindowPlace({ x, y, width, height }, { width: minWidth, height: minHeight });
    this.page = new ChromiumPage({
      ...parts.page,
      background: options.background,
      onDesktopNotice: (channel, values) => this.hear(channel, values),
      mayClose: () => this.mayCloseByUser(),
    });
    this.page.loaded.add(() => {
      if (this.modals.length > 0) this.block(true);
      if (this.wasShown) return;
      this.wasShown = true;
      this.readyToShow.call();
    });
    const parent = options.parent as ChromiumWindow | undefined;
    if (parent && options.modal) parent.blockFor(this);
  }

  attach(session: ProtocolSession, targetId: string): void {
    this.targetId = targetId;
    this.page.attach(session, targetId);
    const { x, y, width, height, sizeIsContent } = this.options;
    this.place
      .attach(session, {
        ...(x === undefined || y === undefined ? {} : { left: x, top: y }),
        width,
        height,
        sizeIsContent: sizeIsContent === true,
      })
      .catch(() => {});
  }

  /** The browser has ended; another one will show the window again, where it was. */
  detach(): void {
    this.targetId = null;
    Object.assign(this.options, this.place.normalBounds);
    this.place.detach();
    this.page.detach();
  }

  /** The browser's window is no more. */
  leave(): void {
    if (this.gone) return;
    this.gone = true;
    this.focused = false;
    this.place.detach();
    this.page.leave();
    this.closed.call();
  }

  /** The browser's number for the window. */
  windowId = () => this.place.windowId;
  isGone = () => this.gone;
  bounds = (): Rect => this.place.bounds;
  normalBounds = (): Rect => this.place.normalBounds;
  isMinimized = () => this.place.state === "minimized";
  isMaximized = () => this.place.state === "maximized";
  isFullScreen = () => this.place.state === "fullscreen";
  onClose = (handler: (attempt: { hold(): void }) => void) => this.closeAttempts.add(handler);
  onClosed = (handler: () => void) => this.closed.add(handler);
  onReadyToShow = (handler: () => void) => this.readyToShow.add(handler);
  onPlacementChange = (handler: () => void) => this.place.changes.add(handler);
  onMoveEnd = (handler: () => void) => this.place.moveEnds.add(handler);
  onResizeEnd = (handler: () => void) => this.place.resizeEnds.add(handler);

  setBounds(bounds: Rect): void {
    this.place.bounds = bounds;
    this.place.normalBounds = bounds;
    void this.run(() => this.place.set(bounds));
  }

  /** The browser has no hidden windows: one is on the screen as soon as it is made. */
  show(): void {
    if (this.isMinimized()) this.restore();
    this.focus();
  }
  hide(): void {
    void this.run(() => this.place.setState("minimized"));
  }
  restore(): void {
    void this.run(() => this.place.setState("normal"));
  }
  minimize(): void {
    this.hide();
  }
  toggleMaximized(): void {
    const next = this.isMaximized() ? "normal" : "maximized";
    void this.run(() => this.place.setState(next));
  }
  toggleFullScreen(): void {
    const next = this.isFullScreen() ? "normal" : "fullscreen";
    void this.run(() => this.place.setState(next));
  }

  /** An editing command, as the browser's own menu would give it to the focused field. */
  runEditCommand(command: string): void {
    // The key itself does nothing; it only carries the command.
    const key = { key: "Unidentified", code: "", windowsVirtualKeyCode: 0 };
    void this.run(async (session) => {
      await session.send("Input.dispatchKeyEvent", {
        type: "rawKeyDown",
        ...key,
        commands: [command],
      });
      await session.send("Input.dispatchKeyEvent", { type: "keyUp", ...key });
    });
  }

  focus(): void {
    const modal = this.modals.at(-1);
    if (modal) modal.focus();
    else void this.run((session) => session.send("Page.bringToFront"));
  }
  raise(): void {
    this.focus();
  }
  center(): void {
    const over = this.options.parent?.bounds();
    if (!over) return;
    const { width, height } = this.place.bounds;
    const x = Math.round(over.x + (over.width - width) / 2);
    const y = Math.round(over.y + (over.height - height) / 2);
    this.setBounds({ x, y, width, height });
  }

  setTitle(title: string): void {
    this.page.evaluate(`document.title = ${JSON.stringify(title)}`).catch(() => {});
  }
  setBackground(color: string): void {
    void this.run((session) =>
      session.send("Emulation.setDefaultBackgroundColorOverride", { color: colorParts(color) }),
    );
  }

  close(): void {
    if (!this.leaving && this.mayClose()) void this.leaveNow();
  }

  /** Asks everyone who may hold the window. */
  mayClose(): boolean {
    if (this.gone || this.leaving) return true;
    let held = false;
    this.closeAttempts.call({
      hold: () => {
        held = true;
      },
    });
    return !held;
  }

  destroy(): void {
    if (this.gone) return;
    const { targetId } = this;
    if (targetId)
      this.parts
        .browser()
        ?.send("Target.closeTarget", { targetId })
        .catch(() => {});
    this.leave();
  }

  async print(_options: PrintDialogOptions): Promise<{ printed: boolean; reason?: string }> {
    const browser = this.parts.browser();
    if (!browser) throw new Error("The browser has ended.");
    // Closed by the user, the window takes its dialog along.
    const closed = new Promise<{ printed: boolean; reason: string }>((resolve) =>
      this.closed.add(() => resolve({ printed: false, reason: "canceled" })),
    );
    const printing = printWithDialog(browser, () => this.page.evaluate("window.print()"));
    return Promise.race([printing, closed]);
  }

  /** Closes with the page's last messages: what it writes when it goes must arrive. */
  async leaveNow(): Promise<void> {
    if (this.gone) return;
    const closed = new Promise<void>((resolve) => this.closed.add(resolve));
    if (!this.leaving) {
      this.startLeaving();
      try {
        const session = await this.page.liveSession();
        // Awaited: the browser ignores a close while the page still answers the one before.
        await this.page.bridge?.call("letGo");
        await session.send("Page.close");
      } catch {
        // A dead page has nothing to say.
        this.destroy();
      }
    }
    await closed;
  }

  /** The window's own close button; a dialog in front of the window keeps it open. */
  private mayCloseByUser(): boolean {
    const modal = this.modals.at(-1);
    if (modal) modal.focus();
    if (modal || !this.mayClose()) return false;
    this.startLeaving();
    return true;
  }

  private startLeaving(): void {
    if (this.leaving) return;
    this.leaving = true;
    const goodbye = setTimeout(() => this.destroy(), GOODBYE_MS);
    this.closed.add(() => clearTimeout(goodbye));
  }

  private blockFor(modal: ChromiumWindow): void {
    this.modals.push(modal);
    this.block(true);
    modal.onClosed(() => {
      this.modals.splice(this.modals.indexOf(modal), 1);
      if (this.modals.length > 0 || this.gone) return;
      this.block(false);
      this.focus();
    });
  }

  private block(blocked: boolean): void {
    void this.page.bridge?.call("block", blocked);
  }

  private hear(channel: string, values: unknown[]): boolean {
    if (channel === "desktop:focus") {
      this.focused = values[0] === true;
      if (this.focused) this.modals.at(-1)?.focus();
      return true;
    }
    if (channel === "desktop:newWindow") {
      this.page.requestNewWindow(String(values[0]));
      return true;
    }
    if (channel === "desktop:navigate") {
      this.page.requestNavigation(String(values[0]));
      return true;
    }
    return this.parts.onDesktopNotice(this, channel, values);
  }

  /** Commands to a window that has closed meanwhile have no effect. */
  private async run(command: (session: ProtocolSession) => Promise<unknown>): Promise<void> {
    try {
      await command(await this.page.session());
    } catch {
      // The window is gone, or the browser has ended.
    }
  }
}
