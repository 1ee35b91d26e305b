/**
 * What the host sees of the desktop: windows with their pages, dialogs, menu, displays, printing
 * and the program's life cycle. Every implementation keeps the promises written here; all other
 * host code imports this file and nothing of a platform.
 */

export type DesktopPlatform = "darwin" | "win32" | "linux";

/** A rectangle in the desktop's logical pixels; y grows downwards. */
export interface Rect {
  x: number;
  y: number;
  width: number;
  height: number;
}

export interface Display {
  id: string;
  /** The desktop's primary display. */
  primary: boolean;
  /** A built-in panel, such as a laptop's. */
  internal: boolean;
  bounds: Rect;
  /** The part that no menu bar, dock or taskbar covers. */
  workArea: Rect;
}

/** Ends a subscription. */
export type Unsubscribe = () => void;

export interface DesktopShell {
  readonly platform: DesktopPlatform;
  readonly version: string;
  /** Whether the program runs from an installed package. */
  readonly packaged: boolean;
  readonly folders: DesktopFolders;
  readonly life: DesktopLife;
  readonly messages: PageMessages;
  readonly dialogs: DesktopDialogs;

  setName(name: string): void;

  /** The address at which pages find a file of the client's folder, such as "index.html". */
  addressOfAppFile(relativePath: string): string;

  /**
   * Opens a window. The handle is usable at once; what is asked of it before the platform has made
   * the window happens in order as soon as it has.
   */
  openWindow(options: WindowOptions): DesktopWindow;
  /** The window that has the focus, if it is one of the program's own. */
  focusedWindow(): DesktopWindow | null;

  /** The displays as known now. Empty when the platform can tell them only once a window is open. */
  displays(): Display[];
  /** Runs when the displays become known, and never where they are known from the start. */
  onDisplaysKnown(handler: () => void): Unsubscribe;

  usesDarkColors(): boolean;
  /** Hands an address to the system's browser or mail program. The caller has checked its scheme. */
  openExternal(address: string): Promise<void>;
  /** Installs the application menu, replacing the one before. */
  setMenu(menus: MenuItem[]): void;
}

export interface DesktopFolders {
  /** The platform's folder for the data of this user's programs. */
  readonly appData: string;
  readonly temporary: string;
  readonly home: string;
  /** The folder named with `--user-data-dir`, or null when the program was started without it. */
  readonly userDataSwitch: string | null;
  /** The folder of the program's own user data; readable once `pinUserData` has fixed it. */
  userData(): string;
  /** Fixes the folder of user data, once, before anything reads it. */
  pinUserData(folder: string): void;
}

export interface SecondLaunch {
  argv: string[];
  workingFolder: string;
  data: unknown;
}

export interface DesktopLife {
  /** This process's own arguments after the program's path. */
  readonly argv: string[];
  /**
   * True when this copy is the only one of its user-data folder. When false, the copy that holds
   * the lock has been told of this launch, with `data`.
   */
  takeSingleInstanceLock(data: unknown): Promise<boolean>;
  /** Not for a launch that comes while the program ends: that one starts a copy of its own. */
  onSecondLaunch(handler: (launch: SecondLaunch) => void): void;
  /** A file that the desktop hands over (macOS); may come before the shell is ready. */
  onOpenFile(handler: (path: string) => void): void;
  /** The user activates the running program, such as by a click on its dock icon. */
  onReopen(handler: () => void): void;

  /** Settles when windows can be opened. */
  whenReady(): Promise<void>;
  isReady(): boolean;

  /**
   * Asks the program to end: the before-quit notice, then a close attempt on every window. A window
   * that holds its close abandons the whole quit. Before it is ready, the program ends at once.
   */
  quit(): void;
  onBeforeQuit(handler: () => void): void;
  onLastWindowClosed(handler: () => void): void;
  /** Work that the process waits for before it ends, for two seconds at most. */
  onExit(finish: () => Promise<void>): void;
}

/** Which bridge objects the page finds on its global object before its own code runs. */
type PageBridgeKind = "drawing" | "help";

export interface WindowOptions {
  title: string;
  width: number;
  height: number;
  /** Where both are missing, the platform chooses the place. */
  x?: number;
  y?: number;
  minWidth?: number;
  minHeight?: number;
  /** Width and height count the page, not the frame. */
  sizeIsContent?: boolean;
  /** Shown until the page paints, as "#rrggbb". */
  background: string;
  /** False: the window stays hidden until `show`. */
  visible?: boolean;
  parent?: DesktopWindow;
  /** Keeps the parent from taking input while this window is open. */
  modal?: boolean;
  /** False: a small window of fixed size that can only be closed, without an entry in the taskbar. */
  resizable?: boolean;
  /** The application menu in the window, where the platform draws it there. Alt shows a hidden one. */
  menuBar?: "shown" | "hidden";
  /** macOS: the window's buttons inside the page's top strip, and leave to grow past the screen. */
  macInsetTitleBar?: boolean;
  /** A storage of its own, apart from the drawing's. */
  partition?: string;
  bridge?: PageBridgeKind;
}

export interface DesktopWindow {
  readonly page: DesktopPage;
  /** True from the moment the window has closed. */
  isGone(): boolean;

  bounds(): Rect;
  /** The bounds that the window has when it is neither maximised nor full screen. */
  normalBounds(): Rect;
  setBounds(bounds: Rect): void;
  isMinimized(): boolean;
  isMaximized(): boolean;
  isFullScreen(): boolean;

  show(): void;
  hide(): void;
  restore(): void;
  focus(): void;
  center(): void;
  /** Puts the window above the others, without keeping it there. */
  raise(): void;
  setTitle(title: string): void;
  setBackground(color: string): void;

  /** Asks the window to close: `onClose` may hold it. */
  close(): void;
  /** Closes the window without asking anyone. */
  destroy(): void;

  /** Every attempt to close, by the user or by `close`; `hold` keeps the window open. */
  onClose(handler: (attempt: { hold(): void }) => void): Unsubscribe;
  onClosed(handler: () => void): Unsubscribe;
  /** Once per window, when its first page can be shown without a flash. */
  onReadyToShow(handler: () => void): Unsubscribe;
  /** While the window is being moved or resized. */
  onPlacementChange(handler: () => void): Unsubscribe;
  /** When a move has ended; nothing repositions a window before. */
  onMoveEnd(handler: () => void): Unsubscribe;
  onResizeEnd(handler: () => void): Unsubscribe;

  /** Opens the system's print dialog for what the window shows. */
  print(options: PrintDialogOptions): Promise<{ printed: boolean; reason?: string }>;
}

/** Why a page's process ended. Only the first five are deaths. */
export type PageEndReason =
  | "crashed"
  | "oom"
  | "abnormal-exit"
  | "launch-failed"
  | "integrity-failure"
  | "clean-exit"
  | "killed";

export interface DesktopPage {
  /** The current address, or empty text. */
  address(): string;
  load(address: string): Promise<void>;
  /** Pushes a message to the page's bridge; dropped when the page is gone or does not listen. */
  send(channel: string, ...values: unknown[]): void;
  /**
   * Evaluates an expression in the page and waits for its value, also for that of a promise.
   * Fails when the expression fails, and when the page dies, reloads or closes meanwhile.
   */
  evaluate(expression: string): Promise<unknown>;
  printToPdf(options: PdfOptions): Promise<Uint8Array>;

  /** The page begins to load, also again; not for a change of fragment. */
  onLoadStart(handler: () => void): Unsubscribe;
  onProcessEnd(handler: (details: { reason: PageEndReason }) => void): Unsubscribe;
  /**
   * Decides about navigations that the page starts and about redirects. A refused one leaves the
   * page as it is. Without a rule everything is allowed; `load` never asks.
   */
  setNavigationRule(allows: (address: string) => boolean): void;
  /** New windows and embedded web views are always refused; the handler learns the address. */
  onNewWindowRequest(handler: (address: string) => void): Unsubscribe;
}

/** Who sent a message, as the platform knows it and not as the page says it. */
export interface PageSender {
  /** The sending page; the very object that its window gives out. */
  page: DesktopPage;
  /** The address of the sending frame at that moment, or empty text. */
  address: string;
}

/** Messages from the bridge objects of all pages. One handler for each channel. */
export interface PageMessages {
  /** A request: the handler's value, awaited, is the page's answer. */
  onRequest(channel: string, handler: (sender: PageSender, ...values: unknown[]) => unknown): void;
  /** A one-way message, which may come from a page that is going away. */
  onNotice(channel: string, handler: (sender: PageSender, ...values: unknown[]) => void): void;
}

export interface FileFilter {
  name: string;
  /** Without the dot; "*" admits every file. */
  extensions: string[];
}

export interface MessageBoxOptions {
  message: string;
  detail: string;
  /** Labels in order, drawn as plain buttons. */
  buttons: string[];
  defaultId: number;
  cancelId: number;
}

export interface DesktopDialogs {
  /** The chosen file's path, or null when the user dismissed the dialog. */
  openFile(
    parent: DesktopWindow | null,
    options: { title: string; filters: FileFilter[] },
  ): Promise<string | null>;
  /** The chosen path, or null. Asks before it returns the path of an existing file. */
  saveFile(
    parent: DesktopWindow | null,
    options: { title: string; defaultPath: string; filter: FileFilter },
  ): Promise<string | null>;
  /** The index of the pressed button; `cancelId` when the box was dismissed. */
  message(parent: DesktopWindow | null, options: MessageBoxOptions): Promise<number>;
}

export const MICRONS_PER_INCH = 25_400;

/** Page size in microns, which sets the orientation too. */
export interface PageSizeMicrons {
  width: number;
  height: number;
}

export interface PdfOptions {
  printBackground: boolean;
  landscape: false;
  pageSize: PageSizeMicrons;
  margins: "none";
  /** The size that the page declares itself wins over `pageSize`. */
  preferCssPageSize: boolean;
}

export interface PrintDialogOptions {
  silent: false;
  printBackground: boolean;
  color: boolean;
  landscape: false;
  pageSize: PageSizeMicrons;
  margins: "none";
}

/** Items that the system brings with their own label, key and behaviour. */
export type MenuRole =
  | "about"
  | "services"
  | "hide"
  | "hideOthers"
  | "unhide"
  | "quit"
  | "close"
  | "undo"
  | "redo"
  | "cut"
  | "copy"
  | "paste"
  | "selectAll"
  | "resetZoom"
  | "zoomIn"
  | "zoomOut"
  | "toggleFullScreen"
  | "minimize"
  | "zoom"
  | "front";

export type EditRole = Extract<MenuRole, "undo" | "redo" | "selectAll">;

export type MenuItem =
  | { kind: "command"; label: string; accelerator?: string; click: () => void }
  | { kind: "separator" }
  | { kind: "role"; role: MenuRole }
  /** An item as the system's, which obeys only when the program had nothing to take back itself. */
  | { kind: "edit"; role: EditRole; obeyed: () => Promise<boolean> }
  | { kind: "menu"; label: string; items: MenuItem[]; system?: "help" | "window" };
