import { join } from "node:path";
import { BrowserWindow, type BrowserWindowConstructorOptions } from "electron";
import type {
  DesktopWindow,
  PrintDialogOptions,
  Rect,
  Unsubscribe,
  WindowOptions,
} from "../desktopShell";
import { ElectronPage } from "./electronPage";
import { subscribe } from "./subscriptions";

/** A page gets this long for its last messages before its window closes over it. */
const GOODBYE_MS = 2000;

export class ElectronWindow implements DesktopWindow {
  readonly native: BrowserWindow;
  readonly page: ElectronPage;

  constructor(options: WindowOptions, preloadFolder: string) {
    this.native = new BrowserWindow(nativeOptions(options, preloadFolder));
    this.page = new ElectronPage(this.native.webContents);
    // The title is the window's own; the page's would replace it.
    this.native.on("page-title-updated", (event) => event.preventDefault());
    if (options.menuBar === undefined) this.native.removeMenu();
    // Windows is about to end all programs. Closing asks the page, which first keeps a copy of its work.
    this.native.on("query-session-end", () => this.close());
    // Electron waits for the page without an end, and a page that hangs never lets go.
    this.native.on("close", (event) => {
      setTimeout(() => {
        if (!event.defaultPrevented) this.destroy();
      }, GOODBYE_MS);
    });
  }

  isGone = (): boolean => this.native.isDestroyed();
  bounds = (): Rect => this.native.getBounds();
  normalBounds = (): Rect => this.native.getNormalBounds();
  isMinimized = (): boolean => this.native.isMinimized();
  isMaximized = (): boolean => this.native.isMaximized();
  isFullScreen = (): boolean => this.native.isFullScreen();

  setBounds = (bounds: Rect) => this.whileOpen((window) => window.setBounds(bounds));
  show = () => this.whileOpen((window) => window.show());
  hide = () => this.whileOpen((window) => window.hide());
  restore = () => this.whileOpen((window) => window.restore());
  focus = () => this.whileOpen((window) => window.focus());
  center = () => this.whileOpen((window) => window.center());
  raise = () => this.whileOpen((window) => window.moveTop());
  setTitle = (title: string) => this.whileOpen((window) => window.setTitle(title));
  setBackground = (color: string) => this.whileOpen((window) => window.setBackgroundColor(color));
  close = () => this.whileOpen((window) => window.close());
  destroy = () => this.whileOpen((window) => window.destroy());

  onClose(handler: (attempt: { hold(): void }) => void): Unsubscribe {
    return subscribe(this.native, "close", (event: { preventDefault(): void }) =>
      handler({ hold: () => event.preventDefault() }),
    );
  }
  onClosed = (handler: () => void) => subscribe(this.native, "closed", () => handler());

  onReadyToShow(handler: () => void): Unsubscribe {
    // A page that is loaded again is ready again.
    const stop = subscribe(this.native, "ready-to-show", () => {
      stop();
      handler();
    });
    return stop;
  }

  onPlacementChange(handler: () => void): Unsubscribe {
    const moves = subscribe(this.native, "move", () => handler());
    const resizes = subscribe(this.native, "resize", () => handler());
    return () => {
      moves();
      resizes();
    };
  }
  onMoveEnd = (handler: () => void) => subscribe(this.native, "moved", () => handler());
  onResizeEnd = (handler: () => void) => subscribe(this.native, "resized", () => handler());

  async print(options: PrintDialogOptions): Promise<{ printed: boolean; reason?: string }> {
    const { margins, ...rest } = options;
    await this.page.pdfShown();
    return new Promise((resolve) => {
      this.native.webContents.print(
        { ...rest, margins: { marginType: margins } },
        (printed, reason) => resolve({ printed, reason }),
      );
    });
  }

  /** A destroyed window throws at every call; whoever holds it may learn of its end later. */
  private whileOpen(action: (window: BrowserWindow) => void): void {
    if (!this.native.isDestroyed()) action(this.native);
  }
}

function nativeOptions(
  options: WindowOptions,
  preloadFolder: string,
): BrowserWindowConstructorOptions {
  const { title, width, height, x, y, minWidth, minHeight, parent, bridge, partition } = options;
  return {
    title,
    width,
    height,
    backgroundColor: options.background,
    show: options.visible ?? true,
    useContentSize: options.sizeIsContent ?? false,
    autoHideMenuBar: options.menuBar === "hidden",
    ...(x === undefined || y === undefined ? {} : { x, y }),
    ...(minWidth === undefined ? {} : { minWidth }),
    ...(minHeight === undefined ? {} : { minHeight }),
    ...(parent instanceof ElectronWindow && !parent.isGone()
      ? { parent: parent.native, modal: options.modal ?? false }
      : {}),
    ...(options.resizable === false ? FIXED_SIZE : {}),
    ...(options.macInsetTitleBar
      ? { titleBarStyle: "hiddenInset", enableLargerThanScreen: true }
      : {}),
    webPreferences: {
      contextIsolation: true,
      nodeIntegration: false,
      sandbox: true,
      // A sheet is laid out and captured also while another window covers this one.
      backgroundThrottling: false,
      // It would fetch its word lists from the browser's maker.
      spellcheck: false,
      // The system's viewer of PDF files, for windows that show one, counts as a plug-in.
      plugins: bridge === undefined,
      ...(bridge ? { preload: join(preloadFolder, `${bridge}Preload.js`) } : {}),
      ...(partition ? { partition } : {}),
    },
  };
}

const FIXED_SIZE = {
  resizable: false,
  minimizable: false,
  maximizable: false,
  fullscreenable: false,
  skipTaskbar: true,
} as const;
