import type { DesktopPage, PageEndReason, PdfOptions } from "../desktopShell";
import { type Deferred, deferred, Listeners } from "../listeners";
import {
  APP_ORIGIN,
  DESKTOP_ORIGIN,
  desktopPage,
  type FileAnswer,
  isStarterPage,
  readAppFile,
} from "./appFiles";
import type { ProtocolSession } from "./devtoolsPipe";
import type { PageSettings } from "./linkMessages";
import { type MessageRegistry, PageBridge } from "./pageBridge";
import { printPageToPdf } from "./pagePrinting";

export interface PageParts {
  clientFolder: string;
  messages: MessageRegistry;
  transferFolder: string;
  background: string;
  /** The script that runs before the page's own code. */
  script: string;
  settings: () => PageSettings;
  onDesktopNotice: (channel: string, values: unknown[]) => boolean;
  /** The user closes the window, and the browser waits for the answer. */
  mayClose: () => boolean;
}

interface PausedRequest {
  requestId: string;
  resourceType: string;
  frameId: string;
  request: { url: string; urlFragment?: string };
}
interface Evaluated {
  result: { value?: unknown };
  exceptionDetails?: { text: string; exception?: { description?: string; value?: unknown } };
}

/** A page that was asked to leave raises its question within a few milliseconds. */
const NAVIGATION_MEMORY_MS = 1000;

/** What a window shows. It can be used before the browser has made it: commands wait in order. */
export class ChromiumPage implements DesktopPage {
  bridge: PageBridge | null = null;
  /** The first page has been drawn. */
  readonly loaded = new Listeners<[]>();

  private opened = deferred<ProtocolSession>();
  private targetId = "";
  private current = "";
  private dead = false;
  private hangs = false;
  private gone = false;
  private allows: (address: string) => boolean = () => true;
  /** Addresses that the host itself loads, which no rule refuses. */
  private readonly hostLoads = new Set<string>();
  /** Besides the program's own, the server that a development run loads the page from. */
  private readonly knownOrigins = new Set<string>();
  private pendingLoad: Deferred<void> | null = null;
  /** The browser names each document's load; the host waits for the one that it asked for. */
  private awaitedLoader: string | null = null;
  private currentLoader = "";
  private loadedLoader = "";
  private navigationAskedAt = 0;
  private readonly loadStarts = new Listeners<[]>();
  private readonly processEnds = new Listeners<[{ reason: PageEndReason }]>();
  private readonly newWindows = new Listeners<[string]>();
  private watchers = 0;

  constructor(private readonly parts: PageParts) {}

  /** Connects the page with its target in the browser; everything that waits then runs. */
  attach(session: ProtocolSession, targetId: string): void {
    this.targetId = targetId;
    const { messages, onDesktopNotice, script, settings, transferFolder } = this.parts;
    this.watchNavigation(session);
    this.bridge = new PageBridge({
      session,
      page: this,
      messages,
      transferFolder,
      onDesktopNotice,
    });
    const installed = this.bridge.install(script, settings());
    session.on<PausedRequest>("Fetch.requestPaused", (paused) => {
      this.answerRequest(session, paused).catch(() => {});
    });
    const { opened } = this;
    // A page that began to load before all of these are answered could run without its script.
    Promise.all([
      installed,
      session.send("Page.enable"),
      session.send("Fetch.enable", { patterns: [{ urlPattern: "http*" }] }),
      session.send("Emulation.setDefaultBackgroundColorOverride", {
        color: colorParts(this.parts.background),
      }),
    ]).then(
      () => opened.resolve(session),
      () => {},
    );
  }

  /** The menu has changed: for pages that load later, and for the one that stands. */
  replaceSettings(): void {
    const settings = this.parts.settings();
    this.bridge?.install(this.parts.script, settings).catch(() => {});
    this.send("desktop:menus", settings.menus);
  }

  /** The browser has ended; another one will take the page up again. */
  detach(): void {
    const reason = new Error("The page's process ended.");
    // What still waited for the browser's first answer would wait for ever.
    this.opened.reject(reason);
    this.pendingLoad?.reject(reason);
    this.bridge = null;
    this.awaitedLoader = null;
    this.currentLoader = "";
    this.loadedLoader = "";
    this.opened = deferred();
  }

  /** The window has closed, and nothing of the page answers any more. */
  leave(): void {
    this.gone = true;
    const reason = new Error("The page is gone.");
    this.opened.reject(reason);
    this.pendingLoad?.reject(reason);
  }

  address(): string {
    return this.current;
  }

  async load(address: string): Promise<void> {
    const session = await this.opened.promise;
    this.pendingLoad?.reject(new Error("The load was replaced by another."));
    const done = deferred<void>();
    this.pendingLoad = done;
    this.hostLoads.add(withoutFragment(address));
    try {
      const { errorText, loaderId } = await session.send<{ errorText?: string; loaderId?: string }>(
        "Page.navigate",
        { url: address },
      );
      if (errorText) throw new Error(`The page could not be loaded: ${errorText}`);
      // Without a loader, only the fragment has changed.
      if (!loaderId) this.current = address;
      if (!loaderId || loaderId === this.loadedLoader) return;
      this.awaitedLoader = loaderId;
      await done.promise;
    } finally {
      // Others wait for the load's end, whatever it was.
      done.resolve();
      // A later load has taken over otherwise, and cleans up after itself.
      if (this.pendingLoad === done) {
        this.pendingLoad = null;
        this.hostLoads.clear();
      }
    }
  }

  send(channel: string, ...values: unknown[]): void {
    void this.bridge?.call("push", channel, values);
  }

  async evaluate(expression: string): Promise<unknown> {
    await this.opened.promise;
    // Meant for the page that the host has asked for, not for the one that is about to go.
    await this.pendingLoad?.promise.catch(() => {});
    const session = await this.liveSession();
    const { result, exceptionDetails } = await session.send<Evaluated>("Runtime.evaluate", {
      expression,
      awaitPromise: true,
      returnByValue: true,
    });
    if (exceptionDetails) {
      const { exception, text } = exceptionDetails;
      throw new Error(exception?.description ?? String(exception?.value ?? text));
    }
    return result.value;
  }

  async printToPdf(options: PdfOptions): Promise<Uint8Array> {
    const session = await this.liveSession();
    const setBackground = (color?: ReturnType<typeof colorParts>) =>
      session.send("Emulation.setDefaultBackgroundColorOverride", { color });
    // The window's dark ground would be printed too, as a sheet below the paper.
    await setBackground();
    try {
      return await printPageToPdf(session, options);
    } finally {
      setBackground(colorParts(this.parts.background)).catch(() => {});
    }
  }

  onLoadStart = (handler: () => void) => this.loadStarts.add(handler);
  onNewWindowRequest = (handler: (address: string) => void) => this.newWindows.add(handler);
  onProcessEnd = (handler: (details: { reason: PageEndReason }) => void) => {
    this.watchers += 1;
    return this.processEnds.add(handler);
  };
  setNavigationRule(allows: (address: string) => boolean): void {
    this.allows = allows;
  }

  /** Somebody brings the page back when its process has ended. */
  isWatched(): boolean {
    return this.watchers > 0;
  }

  /** Whether the page has loaded and would answer. */
  isLive(): boolean {
    const hasLoaded = this.loadedLoader !== "" && this.bridge !== null;
    return hasLoaded && !this.dead && !this.gone && !this.hangs;
  }

  /** False when the page is too busy to answer anything; then it does not count as live. */
  async answersWithin(limit: number): Promise<boolean> {
    const session = await this.liveSession();
    const answer = session.send("Runtime.evaluate", { expression: "0" }).then(
      () => {
        this.hangs = false;
      },
      // Gone or dead is not busy.
      () => {},
    );
    let timer: NodeJS.Timeout | undefined;
    const silence = new Promise<boolean>((resolve) => {
      timer = setTimeout(() => {
        this.hangs = true;
        resolve(false);
      }, limit);
    });
    const answers = await Promise.race([answer.then(() => true), silence]);
    clearTimeout(timer);
    return answers;
  }

  requestNewWindow(address: string): void {
    this.newWindows.call(address);
  }

  requestNavigation(address: string): void {
    if (this.allows(address)) this.load(address).catch(() => {});
  }

  /** The page's process has ended: what waits for the page would wait for ever. */
  endProcess(reason: PageEndReason): void {
    this.dead = true;
    this.pendingLoad?.reject(new Error("The page's process ended."));
    this.processEnds.call({ reason });
  }

  /** Settles once the browser has made the page. */
  session(): Promise<ProtocolSession> {
    return this.opened.promise;
  }

  /** For commands that a dead page would never answer. */
  async liveSession(): Promise<ProtocolSession> {
    const session = await this.opened.promise;
    if (this.dead || this.gone) throw new Error("The page is gone.");
    return session;
  }

  private watchNavigation(session: ProtocolSession): void {
    const isMain = (frameId: string) => frameId === this.targetId;
    session.on<{ frame: { id: string; url: string; urlFragment?: string; loaderId: string } }>(
      "Page.frameNavigated",
      ({ frame }) => {
        if (!isMain(frame.id) || isStarterPage(frame.url)) return;
        this.dead = false;
        this.hangs = false;
        this.navigationAskedAt = 0;
        this.current = frame.url + (frame.urlFragment ?? "");
        this.currentLoader = frame.loaderId;
        this.loadStarts.call();
      },
    );
    session.on<{ frameId: string; url: string }>("Page.navigatedWithinDocument", (change) => {
      if (!isMain(change.frameId)) return;
      this.navigationAskedAt = 0;
      this.current = change.url;
    });
    session.on("Page.loadEventFired", () => {
      // The browser lets a page ask before it goes only once a user has touched it.
      session.send("Runtime.evaluate", { expression: "0", userGesture: true }).catch(() => {});
      if (this.currentLoader === this.loadedLoader) return;
      this.loadedLoader = this.currentLoader;
      if (this.awaitedLoader === this.loadedLoader) this.pendingLoad?.resolve();
      this.loaded.call();
    });
    session.on<{ frameId: string; url: string; disposition: string }>(
      "Page.frameRequestedNavigation",
      (asked) => {
        if (asked.disposition !== "currentTab") this.newWindows.call(asked.url);
        else if (isMain(asked.frameId)) this.navigationAskedAt = Date.now();
      },
    );
    session.on<{ type: string }>("Page.javascriptDialogOpening", ({ type }) => {
      if (type !== "beforeunload") return;
      // The same question comes when the page goes elsewhere, which its rule decides later on, and
      // when the user closes the window, which is for the window's owner to decide.
      const isNavigation =
        this.pendingLoad !== null || Date.now() - this.navigationAskedAt < NAVIGATION_MEMORY_MS;
      this.navigationAskedAt = 0;
      const accept = isNavigation || this.parts.mayClose();
      session.send("Page.handleJavaScriptDialog", { accept }).catch(() => {});
    });
  }

  private async answerRequest(session: ProtocolSession, paused: PausedRequest): Promise<void> {
    const { requestId, resourceType, frameId } = paused;
    const address = paused.request.url + (paused.request.urlFragment ?? "");
    const fail = (errorReason: string) =>
      session.send("Fetch.failRequest", { requestId, errorReason });
    const isNavigation = resourceType === "Document" && frameId === this.targetId;
    const { origin } = new URL(address);
    if (isNavigation) {
      this.navigationAskedAt = 0;
      const byHost = this.hostLoads.has(withoutFragment(address));
      // Aborted, the page stays as it is, with all its work.
      if (!byHost && !this.allows(address)) return void (await fail("Aborted"));
      if (byHost) this.knownOrigins.add(origin);
    }
    const answer = await this.findFile(origin, address);
    if (answer && (answer.status === 200 || !isNavigation)) {
      await session.send("Fetch.fulfillRequest", response(requestId, answer));
    } else if (answer) {
      // As a page of its own, a missing file would replace the one that stands.
      await fail("AddressUnreachable");
    } else if (this.knownOrigins.has(origin)) {
      await session.send("Fetch.continueRequest", { requestId });
    } else {
      await fail("BlockedByClient");
    }
  }

  /** Null for an address that is not the program's own. */
  private async findFile(origin: string, address: string): Promise<FileAnswer | null> {
    if (origin === DESKTOP_ORIGIN) return desktopPage(this.parts.background);
    if (origin !== APP_ORIGIN) return null;
    return readAppFile(this.parts.clientFolder, address);
  }
}

function response(requestId: string, { status, type, body }: FileAnswer) {
  return {
    requestId,
    responseCode: status,
    responseHeaders: [{ name: "Content-Type", value: type }],
    body: body.toString("base64"),
  };
}

function withoutFragment(address: string): string {
  return address.split("#", 1)[0] ?? "";
}

/** "#rrggbb" as the protocol wants it. */
export function colorParts(color: string): { r: number; g: number; b: number; a: number } {
  const [r, g, b] = [1, 3, 5].map((at) => Number.parseInt(color.slice(at, at + 2), 16) || 0);
  return { r: r ?? 0, g: g ?? 0, b: b ?? 0, a: 1 };
}
