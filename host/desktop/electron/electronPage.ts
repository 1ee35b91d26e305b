import { EventEmitter, once } from "node:events";
import type { RenderProcessGoneDetails, WebContents } from "electron";
import {
  type DesktopPage,
  MICRONS_PER_INCH,
  type PageEndReason,
  type PdfOptions,
  type Unsubscribe,
} from "../desktopShell";
import { subscribe } from "./subscriptions";

/** A load that was cancelled, such as one that the page's rule refused: the old page stays. */
const LOAD_ABORTED = -3;

/** Printing goes on without the viewer's notice after this long. */
const PDF_LIMIT_MS = 10_000;

/** What a window shows. */
export class ElectronPage implements DesktopPage {
  private allows: (address: string) => boolean = () => true;
  private readonly newWindows = new EventEmitter();

  private readonly pdfIsShown: Promise<unknown>;

  constructor(private readonly contents: WebContents) {
    // The viewer's own notice, which Electron's types leave out.
    this.pdfIsShown = once(contents as EventEmitter, "-pdf-ready-to-print");
    const askRule = (navigation: { url: string; isMainFrame: boolean; preventDefault(): void }) => {
      if (navigation.isMainFrame && !this.allows(navigation.url)) navigation.preventDefault();
    };
    contents.on("will-navigate", askRule);
    contents.on("will-redirect", askRule);
    contents.on("will-attach-webview", (event) => event.preventDefault());
    contents.setWindowOpenHandler(({ url }) => {
      this.newWindows.emit("request", url);
      return { action: "deny" };
    });
    // Whether a window may close is decided by its owner, never by a page that objects.
    contents.on("will-prevent-unload", (event) => event.preventDefault());
  }

  /**
   * Settles at once for a web page. A PDF file has loaded long before its viewer has drawn it, and
   * until then it prints as an empty page.
   */
  async pdfShown(): Promise<void> {
    if (!this.address().endsWith(".pdf")) return;
    await Promise.race([this.pdfIsShown, new Promise((done) => setTimeout(done, PDF_LIMIT_MS))]);
  }

  address(): string {
    return this.contents.isDestroyed() ? "" : this.contents.getURL();
  }

  async load(address: string): Promise<void> {
    if (this.contents.isDestroyed()) throw new Error("The page is gone.");
    await this.contents.loadURL(address);
  }

  send(channel: string, ...values: unknown[]): void {
    if (this.isAlive()) this.contents.send(channel, ...values);
  }

  /** Electron never settles what it asked of a page that went away meanwhile. */
  async evaluate(expression: string): Promise<unknown> {
    if (!this.isAlive()) throw new Error("The page is gone.");
    return new Promise((resolve, reject) => {
      const giveUp = () => reject(new Error("The page went away before it could answer."));
      const watches = [
        this.onLoadStart(giveUp),
        subscribe(this.contents, "render-process-gone", giveUp),
        subscribe(this.contents, "destroyed", giveUp),
      ];
      // Of the frame, not of the contents: those would wait for a page that loads, and then run the
      // expression in the new page.
      this.contents.mainFrame
        .executeJavaScript(expression)
        .then(resolve, reject)
        .finally(() => {
          for (const stop of watches) stop();
        });
    });
  }

  async printToPdf(options: PdfOptions): Promise<Uint8Array> {
    if (!this.isAlive()) throw new Error("The page is gone.");
    return this.contents.printToPDF({
      printBackground: options.printBackground,
      landscape: options.landscape,
      pageSize: {
        width: options.pageSize.width / MICRONS_PER_INCH,
        height: options.pageSize.height / MICRONS_PER_INCH,
      },
      margins: { top: 0, bottom: 0, left: 0, right: 0 },
      preferCSSPageSize: options.preferCssPageSize,
    });
  }

  /**
   * When the new document takes the old one's place. A navigation has started earlier, but may still
   * be refused, and then the old document goes on and listens as before.
   */
  onLoadStart(handler: () => void): Unsubscribe {
    const loaded = subscribe(this.contents, "did-navigate", () => handler());
    const failed = subscribe(
      this.contents,
      "did-fail-load",
      (_event: unknown, code: number, _text: string, _address: string, isMainFrame: boolean) => {
        if (isMainFrame && code !== LOAD_ABORTED) handler();
      },
    );
    return () => {
      loaded();
      failed();
    };
  }

  onProcessEnd(handler: (details: { reason: PageEndReason }) => void): Unsubscribe {
    return subscribe(
      this.contents,
      "render-process-gone",
      (_event: unknown, { reason }: RenderProcessGoneDetails) =>
        handler({ reason: reason === "memory-eviction" ? "oom" : reason }),
    );
  }

  setNavigationRule(allows: (address: string) => boolean): void {
    this.allows = allows;
  }

  onNewWindowRequest(handler: (address: string) => void): Unsubscribe {
    return subscribe(this.newWindows, "request", handler);
  }

  private isAlive(): boolean {
    return !this.contents.isDestroyed() && !this.contents.isCrashed();
  }
}
