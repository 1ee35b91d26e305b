import type { DesktopWindow, PageEndReason, WindowOptions } from "../desktopShell";
import { POPUP_STARTER } from "./appFiles";
import { type BrowserProcess, type BrowserSettings, startBrowser } from "./browserProcess";
import { ChromiumWindow, type WindowParts } from "./chromiumWindow";
import type { ProtocolSession } from "./devtoolsPipe";
import { changePageZoom } from "./pageZoom";

interface AttachedTarget {
  sessionId: string;
  targetInfo: { targetId: string; url: string };
}

interface PageWindowsParts {
  /** Known once the user-data folder is. */
  browserSettings: () => BrowserSettings;
  onDesktopNotice: WindowParts["onDesktopNotice"];
  /** A browser has started; its page downloads and the like are to be set up. */
  onBrowserStarted: (session: ProtocolSession) => void;
  /** Every window of the program has closed; dialogs don't count. */
  onLastWindowClosed: () => void;
  /** The browser can't be started, or ends again and again. */
  onHopeless: () => void;
}

interface OpenedWindow {
  options: WindowOptions;
  page: WindowParts["page"];
  /** A dialog of the desktop itself; the program doesn't see it. */
  isDialog?: boolean;
}

/** Shorter than the time that the whole program has to end */
const GOODBYE_MS = 1500;
/** A browser that ends this often, in this time, would go on ending. */
const MOST_CRASHES = 3;
const CRASH_MEMORY_MS = 60_000;
const MOST_VAIN_STARTS = 30;
const START_AGAIN_MS = 200;

/** All windows, and the browser that shows them: started with the first, and again after a crash. */
export class PageWindows {
  private browser: BrowserProcess | null = null;
  private readonly open = new Map<ChromiumWindow, OpenedWindow>();
  /** Windows that the browser shows, by their pages' targets */
  private readonly shown = new Map<string, { window: ChromiumWindow; sessionId: string }>();
  /** Windows that the browser has been told to make, in order. */
  private readonly expected: ChromiumWindow[] = [];
  /** Windows that were opened before the browser had its first. */
  private early: ChromiumWindow[] = [];
  private isUp = false;
  /** The browser's first window, while no window of the program wants it yet. */
  private spare: AttachedTarget | null = null;
  private crashes: number[] = [];
  private vainStarts = 0;
  private closing = false;

  constructor(private readonly parts: PageWindowsParts) {}

  /** Starts the browser ahead of the first window: it takes longer than everything else. */
  warmUp(): void {
    if (!this.browser) this.start();
  }

  openWindow(opened: OpenedWindow): ChromiumWindow {
    const window = new ChromiumWindow({
      options: { ...opened.options },
      page: opened.page,
      onDesktopNotice: this.parts.onDesktopNotice,
      browser: () => this.browser?.pipe.browser ?? null,
    });
    this.open.set(window, opened);
    window.onClosed(() => this.forget(window));
    this.makeTarget(window);
    return window;
  }

  /** The program's own windows, the oldest first. */
  all(): ChromiumWindow[] {
    return [...this.open].filter(([, { isDialog }]) => !isDialog).map(([window]) => window);
  }

  ofTarget(targetId: string): ChromiumWindow | null {
    return this.shown.get(targetId)?.window ?? null;
  }

  /** With the dialogs. */
  everyWindow(): ChromiumWindow[] {
    return [...this.open.keys()];
  }

  has(window: DesktopWindow | null | undefined): window is ChromiumWindow {
    return window instanceof ChromiumWindow && this.open.has(window);
  }

  /** What a crash of the browser would do; tests try it. */
  killBrowser(): void {
    this.browser?.kill();
  }

  changeZoom(window: ChromiumWindow, step: -1 | 0 | 1): void {
    const { browser } = this;
    if (!browser) return;
    const place = {
      windowId: window.windowId(),
      folder: this.parts.browserSettings().profileFolder,
    };
    changePageZoom(browser.pipe, place, step).catch(() => {});
  }

  /** Ends the browser, giving it time to write its profile. */
  async end(): Promise<void> {
    this.closing = true;
    const { browser } = this;
    if (!browser) return;
    browser.pipe.browser.send("Browser.close").catch(() => {});
    const patience = setTimeout(() => browser.kill(), GOODBYE_MS);
    await browser.ended;
    clearTimeout(patience);
  }

  private start(): void {
    const browser = startBrowser(this.parts.browserSettings());
    this.browser = browser;
    const session = browser.pipe.browser;
    session.on<AttachedTarget>("Target.attachedToTarget", (target) => this.adopt(target));
    session.on<{ sessionId: string; targetId: string }>("Target.detachedFromTarget", (gone) => {
      browser.pipe.endSession(gone.sessionId);
      const window = this.ofTarget(gone.targetId);
      this.shown.delete(gone.targetId);
      if (this.spare?.targetInfo.targetId === gone.targetId) this.spare = null;
      window?.leave();
    });
    session.on<{ targetId: string; status: string }>("Target.targetCrashed", (crash) => {
      const dead = this.shown.get(crash.targetId);
      if (!dead) return;
      browser.pipe.abandonAnswers(dead.sessionId);
      dead.window.page.endProcess(endReason(crash.status));
    });
    for (const [method, params] of [
      ["Target.setDiscoverTargets", { discover: true }],
      [
        "Target.setAutoAttach",
        {
          autoAttach: true,
          waitForDebuggerOnStart: true,
          flatten: true,
          filter: [{ type: "page" }],
        },
      ],
      [
        "Browser.grantPermissions",
        { permissions: ["windowManagement", "clipboardReadWrite", "clipboardSanitizedWrite"] },
      ],
    ] as const) {
      session.send(method, params).catch(() => {});
    }
    this.parts.onBrowserStarted(session);
    void browser.ended.then(({ clean }) => this.browserEnded(browser, clean));
  }

  private makeTarget(window: ChromiumWindow): void {
    if (!this.browser) this.start();
    if (this.spare) {
      const target = this.spare;
      this.spare = null;
      this.connect(window, target);
    } else if (this.isUp) {
      this.requestTarget(window);
    } else {
      this.early.push(window);
    }
  }

  /** A page that answers opens windows the quickest; without one, the browser's program does. */
  private requestTarget(window: ChromiumWindow): void {
    this.expected.push(window);
    const opener = this.everyWindow().find((other) => other !== window && other.page.isLive());
    if (opener) {
      void opener.page.bridge?.call("openWindow", POPUP_STARTER, popupFeatures(window.options));
    } else if (this.parts.browserSettings().headless) {
      const session = this.browser?.pipe.browser;
      session?.send("Target.createTarget", { url: POPUP_STARTER }).catch(() => {});
    } else {
      this.browser?.openWindow();
    }
  }

  private adopt(target: AttachedTarget): void {
    const { targetId, url } = target.targetInfo;
    if (url.startsWith("chrome-extension:")) return;
    if (!this.isUp) {
      this.adoptFirst(target);
      return;
    }
    const window = this.expected.shift();
    if (window && !window.isGone()) {
      this.connect(window, target);
    } else {
      // A window that nobody wants: from a page's link, or from an idea of the browser's own.
      this.browser?.pipe.browser.send("Target.closeTarget", { targetId }).catch(() => {});
    }
  }

  /** The browser's first window comes by itself; only then can it be told to make others. */
  private adoptFirst(target: AttachedTarget): void {
    this.isUp = true;
    const [first, ...others] = this.early.filter((window) => !window.isGone());
    this.early = [];
    if (first) this.connect(first, target);
    else this.spare = target;
    for (const window of others) this.requestTarget(window);
  }

  private connect(window: ChromiumWindow, { sessionId, targetInfo }: AttachedTarget): void {
    const session = this.browser?.pipe.session(sessionId);
    if (!session) return;
    this.shown.set(targetInfo.targetId, { window, sessionId });
    window.attach(session, targetInfo.targetId);
    session.send("Runtime.runIfWaitingForDebugger").catch(() => {});
  }

  private forget(window: ChromiumWindow): void {
    const opened = this.open.get(window);
    this.open.delete(window);
    for (const child of [...this.open.keys()]) {
      if (child.options.parent === window) child.destroy();
    }
    if (opened?.isDialog) return;
    // After the window's own handlers, which may close others or forget it.
    queueMicrotask(() => {
      if (this.all().length === 0 && !this.closing) this.parts.onLastWindowClosed();
    });
  }

  private browserEnded(browser: BrowserProcess, clean: boolean): void {
    if (browser !== this.browser) return;
    const { isUp } = this;
    this.browser = null;
    this.isUp = false;
    this.spare = null;
    this.shown.clear();
    this.expected.length = 0;
    if (this.closing || (clean && isUp)) {
      for (const window of this.everyWindow()) window.leave();
    } else if (clean) {
      this.startAgainSoon();
    } else {
      this.reviveWindows();
    }
  }

  /**
   * A browser that ends before it has a window found its profile in use, by one whose host was killed
   * a moment ago. That one is about to end as well.
   */
  private startAgainSoon(): void {
    this.vainStarts += 1;
    if (this.vainStarts > MOST_VAIN_STARTS) {
      this.parts.onHopeless();
      return;
    }
    setTimeout(() => {
      if (!this.browser && !this.closing) this.start();
    }, START_AGAIN_MS);
  }

  private reviveWindows(): void {
    const now = Date.now();
    this.crashes = [...this.crashes.filter((time) => now - time < CRASH_MEMORY_MS), now];
    if (this.crashes.length >= MOST_CRASHES) {
      this.parts.onHopeless();
      return;
    }
    this.early = [];
    // The drawing comes back and offers its unsaved work; a guide or a question is opened again.
    const windows = this.everyWindow();
    const kept = windows.filter((window) => window.page.isWatched());
    for (const window of kept) {
      window.detach();
      this.makeTarget(window);
    }
    for (const window of windows) if (!kept.includes(window)) window.leave();
    for (const window of kept) window.page.endProcess("crashed");
  }
}

function popupFeatures({ width, height, x, y }: WindowOptions): string {
  const place = x === undefined || y === undefined ? "" : `,left=${x},top=${y}`;
  return `popup,noopener,width=${width},height=${height}${place}`;
}

/** The browser tells in words how a page's process ended. */
function endReason(status: string): PageEndReason {
  const reasons: [RegExp, PageEndReason][] = [
    [/oom|memory/i, "oom"],
    [/launch/i, "launch-failed"],
    [/integrity/i, "integrity-failure"],
    [/abnormal/i, "abnormal-exit"],
    [/crash/i, "crashed"],
    [/kill/i, "killed"],
  ];
  return reasons.find(([pattern]) => pattern.test(status))?.[1] ?? "clean-exit";
}
