import path from "node:path";
import type {
  DesktopDialogs,
  DesktopFolders,
  DesktopLife,
  DesktopPlatform,
  DesktopShell,
  DesktopWindow,
  Display,
  FileFilter,
  MenuItem,
  MessageBoxOptions,
  PageMessages,
  PageSender,
  SecondLaunch,
  Unsubscribe,
  WindowOptions,
} from "../desktopShell";
import { deferred, Listeners } from "../listeners";
import { type ScriptedPage, ScriptedWindow } from "./scriptedWindow";

/**
 * A desktop for tests, without a screen. Windows are records; a test plays the user, the pages and
 * the system by hand:
 *
 *   const desktop = createScriptedShell({ platform: "darwin" });
 *   const window = desktop.openWindow({ title: "Lumora", width: 900, height: 700, background: "#000000" });
 *   await window.page.load("app:///index.html");
 *   window.page.globals.__ondrelIsDirty = () => true;   // the page's own code
 *   desktop.answers.push("Don't Save");                 // the answer to the next dialog
 *   window.close();                                     // the user presses the close button
 */
export function createScriptedShell(options: ScriptedShellOptions = {}): ScriptedShell {
  return new ScriptedShell(options);
}

export interface ScriptedShellOptions {
  platform?: DesktopPlatform;
  version?: string;
  packaged?: boolean;
  argv?: string[];
  /** False: another copy holds the single-instance lock. */
  onlyCopy?: boolean;
  /** False: windows can be opened only after `becomeReady`. */
  ready?: boolean;
  displays?: Display[];
  /** The folder for everything on the disk; a test that writes files names one of its own. */
  folder?: string;
  userDataSwitch?: string;
  /** Runs in every page after each load, as the page's own code would. */
  pageCode?: (page: ScriptedPage) => void;
}

/** A path or null for a file dialog; a button's label, or an index, for a message box. */
export type DialogAnswer = string | number | null;

type ShownDialog = (
  | { kind: "openFile"; options: { title: string; filters: FileFilter[] } }
  | { kind: "saveFile"; options: { title: string; defaultPath: string; filter: FileFilter } }
  | { kind: "message"; options: MessageBoxOptions }
) & {
  parent: DesktopWindow | null;
  /** False once it was answered. */
  open: boolean;
  answer(answer: DialogAnswer): void;
};

export class ScriptedShell implements DesktopShell {
  readonly platform: DesktopPlatform;
  readonly version: string;
  readonly packaged: boolean;
  readonly folders: DesktopFolders;
  readonly life: DesktopLife;
  readonly messages: PageMessages;
  readonly dialogs: DesktopDialogs;

  /** Every window ever opened, in order. */
  readonly windows: ScriptedWindow[] = [];
  /** Every dialog ever shown, in order. */
  readonly shownDialogs: ShownDialog[] = [];
  /** Answers for the next dialogs. Without one, a dialog stays open until its `answer` is called. */
  readonly answers: DialogAnswer[] = [];
  readonly externalAddresses: string[] = [];
  name = "";
  menu: MenuItem[] = [];
  darkColors = false;
  /** What the next print dialogs report. */
  printResult: { printed: boolean; reason?: string } = { printed: true };
  /** The data that this copy passed with its request for the lock; undefined before. */
  lockData: unknown;
  /** True once the process would have ended. */
  ended = false;

  readonly pageCode: (page: ScriptedPage) => void;
  private readonly secondLaunches = new Listeners<[SecondLaunch]>();
  private readonly openFiles = new Listeners<[string]>();
  private readonly reopens = new Listeners<[]>();
  private readonly beforeQuit = new Listeners<[]>();
  private readonly lastClosed = new Listeners<[]>();
  private readonly displaysKnown = new Listeners<[]>();
  private readonly exitWork: (() => Promise<void>)[] = [];
  private readonly requests = new Map<
    string,
    (from: PageSender, ...values: unknown[]) => unknown
  >();
  private readonly notices = new Map<string, (from: PageSender, ...values: unknown[]) => void>();
  private readonly ready = deferred<void>();
  private isReady = false;
  private quitting = false;
  private connected: Display[];

  constructor(options: ScriptedShellOptions) {
    this.platform = options.platform ?? "linux";
    this.version = options.version ?? "1.0.0";
    this.packaged = options.packaged ?? false;
    this.connected = options.displays ?? [LAPTOP];
    this.pageCode = options.pageCode ?? (() => {});
    this.folders = scriptedFolders(options.folder ?? "/scripted", options.userDataSwitch ?? null);
    this.life = {
      argv: options.argv ?? [],
      takeSingleInstanceLock: async (data) => {
        this.lockData = data;
        return options.onlyCopy ?? true;
      },
      onSecondLaunch: (handler) => void this.secondLaunches.add(handler),
      onOpenFile: (handler) => void this.openFiles.add(handler),
      onReopen: (handler) => void this.reopens.add(handler),
      whenReady: () => this.ready.promise,
      isReady: () => this.isReady,
      quit: () => this.quit(),
      onBeforeQuit: (handler) => void this.beforeQuit.add(handler),
      onLastWindowClosed: (handler) => void this.lastClosed.add(handler),
      onExit: (finish) => void this.exitWork.push(finish),
    };
    this.messages = {
      onRequest: (channel, handler) => void this.requests.set(channel, handler),
      onNotice: (channel, handler) => void this.notices.set(channel, handler),
    };
    this.dialogs = {
      openFile: (parent, options) => this.showFileDialog({ kind: "openFile", options }, parent),
      saveFile: (parent, options) => this.showFileDialog({ kind: "saveFile", options }, parent),
      message: async (parent, options) => {
        const answer = await this.showDialog({ kind: "message", options }, parent);
        if (typeof answer === "number") return answer;
        return answer === null ? options.cancelId : options.buttons.indexOf(answer);
      },
    };
    if (options.ready ?? true) this.becomeReady();
  }

  setName(name: string): void {
    this.name = name;
  }

  addressOfAppFile(relativePath: string): string {
    return `app:///${relativePath}`;
  }

  openWindow(options: WindowOptions): ScriptedWindow {
    if (!this.isReady) throw new Error("A window was opened before the desktop was ready.");
    const window = new ScriptedWindow(this, options);
    this.windows.push(window);
    return window;
  }

  focusedWindow(): ScriptedWindow | null {
    return this.openWindows().find((window) => window.focused) ?? null;
  }

  displays(): Display[] {
    return this.connected;
  }

  onDisplaysKnown(handler: () => void): Unsubscribe {
    return this.displaysKnown.add(handler);
  }

  usesDarkColors(): boolean {
    return this.darkColors;
  }

  async openExternal(address: string): Promise<void> {
    this.externalAddresses.push(address);
  }

  setMenu(menus: MenuItem[]): void {
    this.menu = menus;
  }

  // What a test does in place of the system and the user.

  becomeReady(): void {
    this.isReady = true;
    this.ready.resolve();
  }

  launchAgain(launch: Partial<SecondLaunch>): void {
    this.secondLaunches.call({ argv: [], workingFolder: "/", data: undefined, ...launch });
  }

  handOverFile(file: string): void {
    this.openFiles.call(file);
  }

  clickDockIcon(): void {
    this.reopens.call();
  }

  learnDisplays(displays: Display[]): void {
    this.connected = displays;
    this.displaysKnown.call();
  }

  /** Chooses a menu command by the labels on the way to it, such as "File", "Save". */
  chooseMenu(...labels: string[]): void {
    let items = this.menu;
    for (const label of labels) {
      const item = items.find((entry) => "label" in entry && entry.label === label);
      if (item?.kind === "command") {
        item.click();
        return;
      }
      if (item?.kind !== "menu") throw new Error(`The menu has no item "${label}".`);
      items = item.items;
    }
  }

  openWindows(): ScriptedWindow[] {
    return this.windows.filter((window) => !window.isGone());
  }

  openDialog(): ShownDialog | null {
    return this.shownDialogs.find((dialog) => dialog.open) ?? null;
  }

  /** A request as it arrives from a sender that need not be a page's own main frame. */
  async request(sender: PageSender, channel: string, ...values: unknown[]): Promise<unknown> {
    const handler = this.requests.get(channel);
    if (!handler) throw new Error(`Nobody answers "${channel}".`);
    return structuredClone(await handler(sender, ...structuredClone(values)));
  }

  notice(sender: PageSender, channel: string, ...values: unknown[]): void {
    this.notices.get(channel)?.(sender, ...structuredClone(values));
  }

  windowClosed(window: ScriptedWindow): void {
    for (const child of this.openWindows()) {
      if (child.options.parent === window) child.destroy();
    }
    if (this.openWindows().length === 0 && !this.quitting) this.lastClosed.call();
  }

  private quit(): void {
    if (this.ended || this.quitting) return;
    if (this.isReady) {
      this.beforeQuit.call();
      this.quitting = true;
      for (const window of this.openWindows()) {
        window.close();
        if (!window.isGone()) {
          this.quitting = false;
          return;
        }
      }
    }
    this.quitting = true;
    void Promise.allSettled(this.exitWork.map((finish) => finish())).then(() => {
      this.ended = true;
    });
  }

  private async showFileDialog(
    dialog: DialogContent,
    parent: DesktopWindow | null,
  ): Promise<string | null> {
    const answer = await this.showDialog(dialog, parent);
    return typeof answer === "number" ? null : answer;
  }

  private showDialog(content: DialogContent, parent: DesktopWindow | null): Promise<DialogAnswer> {
    if (parent?.isGone()) return Promise.reject(new Error("The dialog's window has closed."));
    const result = deferred<DialogAnswer>();
    const dialog: ShownDialog = {
      ...content,
      parent,
      open: true,
      answer(answer) {
        dialog.open = false;
        result.resolve(answer);
      },
    };
    this.shownDialogs.push(dialog);
    const waiting = this.answers.shift();
    if (waiting !== undefined) dialog.answer(waiting);
    return result.promise;
  }
}

type DialogContent =
  | Pick<ShownDialog & { kind: "openFile" }, "kind" | "options">
  | Pick<ShownDialog & { kind: "saveFile" }, "kind" | "options">
  | Pick<ShownDialog & { kind: "message" }, "kind" | "options">;

const LAPTOP: Display = {
  id: "1",
  primary: true,
  internal: true,
  bounds: { x: 0, y: 0, width: 1728, height: 1117 },
  workArea: { x: 0, y: 25, width: 1728, height: 1052 },
};

function scriptedFolders(folder: string, userDataSwitch: string | null): DesktopFolders {
  let userData: string | null = null;
  return {
    appData: path.join(folder, "appData"),
    temporary: path.join(folder, "temporary"),
    home: path.join(folder, "home"),
    userDataSwitch,
    userData() {
      if (userData === null) throw new Error("The user-data folder was read before it was fixed.");
      return userData;
    },
    pinUserData(fixed) {
      if (userData !== null) throw new Error("The user-data folder was fixed twice.");
      userData = fixed;
    },
  };
}
