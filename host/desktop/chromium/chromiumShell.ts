/*
 * Presents an installed Chromium as the desktop that the rest of the program works with. The
 * constructor ties together windows, dialogs, displays and the program's life, mostly through
 * functions that are called later, because the parts need each other and the user-data folder is
 * not fixed yet at that time. A window opened here gets its script, settings and transfer folder
 * from the shell. Notices that concern more than one window come back through `hear`, which passes
 * them to the displays or the menu. The user-data folder must be pinned before displays are read
 * or a window is opened, else reading it throws.
 */
import { spawn } from "node:child_process";
import { readFileSync, rmSync } from "node:fs";
import { homedir, tmpdir } from "node:os";
import { join } from "node:path";
import { findChromium } from "../../../scripts/findChromium.mjs";
import type {
  DesktopDialogs,
  DesktopFolders,
  DesktopPlatform,
  DesktopShell,
  DesktopWindow,
  Display,
  MenuItem,
  Unsubscribe,
  WindowOptions,
} from "../desktopShell";
import { addressOfAppFile } from "./appFiles";
import { writeFirstPreferences } from "./browserProcess";
import type { ChromiumWindow } from "./chromiumWindow";
import { ConnectedDisplays } from "./connectedDisplays";
import { DrawnDialogs } from "./drawnDialogs";
import { drawnMenu, runMenuItem } from "./drawnMenu";
import { watchForHanging } from "./hangingPages";
import type { PageScreen, PageSettings } from "./linkMessages";
import { MessageRegistry } from "./pageBridge";
import { askWhereToSave } from "./pageDownloads";
import { PageWindows } from "./pageWindows";
import { ProgramLife } from "./programLife";
import { centred } from "./windowPlace";

interface ChromiumShellOptions {
  /** The built client */
  clientFolder: string;
  /** The built scripts that run in pages before the pages' own code */
  pageScripts: string;
  version: string;
  packaged: boolean;
  /** This process's own arguments after the program's path */
  argv: string[];
  /** Ends the process; a test puts something milder here. */
  exit?: (code: number) => void;
}

/** The desktop as a Chromium gives it that is installed on this machine. */
export function createChromiumShell(options: ChromiumShellOptions): ChromiumShell {
  return new ChromiumShell(options);
}

export class ChromiumShell implements DesktopShell {
  readonly platform: DesktopPlatform;
  readonly version: string;
  readonly packaged: boolean;
  readonly folders: DesktopFolders;
  readonly life: ProgramLife;
  readonly messages = new MessageRegistry();
  readonly dialogs: DesktopDialogs;

  readonly windows: PageWindows;
  private readonly connected: ConnectedDisplays;
  /**
   * Texts of the page scripts by name, filled by `script` at first use.
   */
  private readonly scripts = new Map<string, string>();
  /**
   * The list that the pages' menus are drawn from and that a chosen item's path is looked up in,
   * so both must use the same one.
   */
  private menus: MenuItem[] = [];

  constructor(private readonly options: ChromiumShellOptions) {
    const { platform } = process;
    // Any other system counts as Linux: on "freebsd" the folders follow XDG and addresses open
    // with xdg-open.
    this.platform = platform === "darwin" || platform === "win32" ? platform : "linux";
    this.version = options.version;
    this.packaged = options.packaged;
    this.folders = userFolders(options.argv, this.platform);
    // The path is given as a function because `userData` still throws here; it is read when the
    // displays are first needed.
    this.connected = new ConnectedDisplays(() => join(this.folders.userData(), "displays.json"));
    // These functions use `life` and `dialogs`, which are assigned further down, so none of them
    // may run before the constructor is through.
    this.windows = new PageWindows({
      // A function, as the profile folder depends on the program's life, which does not exist yet.
      // If no Chromium is found, the bare name "chromium" stands in.
      browserSettings: () => ({
        program: findChromium() ?? "chromium",
        profileFolder: this.profileFolder(),
        headless: process.env.LUMORA_HEADLESS === "1",
      }),
      onDesktopNotice: (window, channel, values) => this.hear(window, channel, values),
      onBrowserStarted: (session) =>
        askWhereToSave(session, {
          folder: this.transferFolder(),
          dialogs: this.dialogs,
          windowOf: (targetId) => this.windows.ofTarget(targetId),
        }),
      onLastWindowClosed: () => this.life.lastWindowClosed(),
      onHopeless: () => {
        process.stderr.write("Chromium does not start, or ends again and again.\n");
        void this.life.end(1);
      },
    });
    this.life = new ProgramLife({
      argv: options.argv,
      exit: options.exit ?? process.exit,
      userData: () => this.folders.userData(),
      windows: this.windows,
      // Clearing the transfers waits for this call: another running copy that shares the folder
      // would lose files still on their way.
      onOnlyCopy: () => {
        removeLeftTransfers(this.transferFolder());
        writeFirstPreferences(this.profileFolder());
      },
    });
    this.dialogs = new DrawnDialogs({
      windows: this.windows,
      home: this.folders.home,
      displays: () => this.displays(),
      page: (dialog) => ({
        clientFolder: options.clientFolder,
        messages: this.messages,
        transferFolder: this.transferFolder(),
        script: this.script("dialog"),
        settings: () => ({ platform: this.platform, menuBar: "none", menus: [], dialog }),
      }),
    });
  }

  /** The browser names its windows after their pages. */
  setName(_name: string): void {}

  addressOfAppFile(relativePath: string): string {
    return addressOfAppFile(relativePath);
  }

  openWindow(options: WindowOptions): DesktopWindow {
    // Reads `this.menus` at each call, so settings asked for after `setMenu` carry the new menus.
    // Without a menu bar the list stays empty.
    const settings = (): PageSettings => ({
      platform: this.platform,
      menuBar: options.menuBar ?? "none",
      menus: options.menuBar ? drawnMenu(this.menus, this.platform) : [],
    });
    // On a first start no displays are stored, so the work area may be undefined. In the call
    // below the caller's options are spread last: a position given there wins over the centred
    // one.
    const place = centred(options, this.displays()[0]?.workArea);
    const window = this.windows.openWindow({
      options: { ...place, ...options },
      page: {
        clientFolder: this.options.clientFolder,
        messages: this.messages,
        transferFolder: this.transferFolder(),
        script: this.script(options.bridge ?? "plain"),
        settings,
      },
    });
    // The window of the drawing: the others hold nothing to lose.
    if (options.bridge === "drawing") watchForHanging(window, this.dialogs);
    // Asked again at each load, because only a page can tell the displays; what it reports goes
    // through `hear` to `learn`.
    window.page.loaded.add(() => void window.page.bridge?.call("findDisplays"));
    return window;
  }

  focusedWindow(): DesktopWindow | null {
    // Relies on the flag that each window sets from its page's focus notices; null means that no
    // window has reported focus.
    return this.windows.all().find((window) => window.focused) ?? null;
  }

  displays(): Display[] {
    return this.connected.all();
  }
  /**
   * The handler runs only when a page reports a list that differs from the one held. If the
   * displays are the same as in the last run, it stays silent.
   */
  onDisplaysKnown(handler: () => void): Unsubscribe {
    return this.connected.onKnown(handler);
  }
  /** The browser is started dark whatever the system prefers, so its pages can't tell. */
  usesDarkColors(): boolean {
    return true;
  }

  openExternal(address: string): Promise<void> {
    // An argument list, never a command line: the address comes from a page.
    const [program, ...args] =
      this.platform === "darwin"
        ? ["open", address]
        : this.platform === "win32"
          ? ["rundll32", "url.dll,FileProtocolHandler", address]
          : ["xdg-open", address];
    // Settles once the helper program has started or failed to start; whether it then opened the
    // address is not known here.
    return new Promise((resolve, reject) => {
      const child = spawn(program as string, args, { stdio: "ignore", detached: true });
      child.once("error", reject);
      child.once("spawn", () => {
        // Together with `detached` and the ignored streams, this lets the host end while the
        // helper still runs.
        child.unref();
        resolve();
      });
    });
  }

  setMenu(menus: MenuItem[]): void {
    this.menus = menus;
    for (const window of this.windows.all()) {
      // Windows without a menu bar have no menus in their settings, so they need no new ones.
      if (window.options.menuBar) window.page.replaceSettings();
    }
  }

  private profileFolder(): string {
    return join(this.life.workFolder(), this.life.profileName());
  }

  /** Files that are on their way between the browser and the host, and nowhere else for long. */
  private transferFolder(): string {
    return join(this.life.workFolder(), "Transfers");
  }

  /**
   * Reads each script from disk once, "plain" from plain.js for example, and keeps it until the
   * program ends. A missing file throws, and with it `openWindow`.
   */
  private script(name: string): string {
    const known = this.scripts.get(name);
    if (known !== undefined) return known;
    const text = readFileSync(join(this.options.pageScripts, `${name}.js`), "utf8");
    this.scripts.set(name, text);
    return text;
  }

  /**
   * Gets what ChromiumWindow does not handle itself, that is everything but focus, new windows and
   * navigation. Only the first value of a notice is used.
   */
  private hear(window: ChromiumWindow, channel: string, values: unknown[]): boolean {
    const handlers: Record<string, (value: unknown) => void> = {
      "desktop:displays": (screens) => this.connected.learn(screens as PageScreen[]),
      "desktop:menu": (path) =>
        runMenuItem(this.menus, path as number[], window, {
          quit: () => this.life.quit(),
          allWindows: () => this.windows.all(),
          changeZoom: (zoomed, step) => this.windows.changeZoom(zoomed, step),
          showAbout: (parent) =>
            void this.dialogs.message(parent, {
              message: "Lumora",
              detail: `Version ${this.version}`,
              buttons: ["OK"],
              defaultId: 0,
              cancelId: 0,
            }),
        }),
    };
    handlers[channel]?.(values[0]);
    return channel in handlers;
  }
}

/** A copy that was killed leaves whole projects behind that were on their way. */
function removeLeftTransfers(folder: string): void {
  try {
    // With `force` a missing folder is no error, as on a first start.
    rmSync(folder, { recursive: true, force: true });
  } catch {
    // Something still holds a file: the next start tries again.
  }
}

function userFolders(argv: string[], platform: DesktopPlatform): DesktopFolders {
  const home = homedir();
  // Functions, so that only the running platform's variables are read.
  const appData = {
    darwin: () => join(home, "Library", "Application Support"),
    win32: () => process.env.APPDATA ?? join(home, "AppData", "Roaming"),
    // `||` rather than `??`: XDG treats an empty variable like one that is not set.
    linux: () => process.env.XDG_CONFIG_HOME || join(home, ".config"),
  }[platform]();
  // Set once and never changed, so that paths built from it, such as that of displays.json, cannot
  // end up in two different folders.
  let pinned: string | null = null;
  return {
    appData,
    home,
    temporary: tmpdir(),
    userDataSwitch: switchValue(argv, "--user-data-dir"),
    userData() {
      if (pinned === null) throw new Error("The user-data folder was read before it was fixed.");
      return pinned;
    },
    pinUserData(folder) {
      if (pinned !== null) throw new Error("The user-data folder was fixed twice.");
      pinned = folder;
    },
  };
}

/** The value of a switch, written as "--name=value" or as two arguments. */
function switchValue(argv: string[], name: string): string | null {
  const joined = argv.find((argument) => argument.startsWith(`${name}=`));
  // "--user-data-dir=/tmp/a" is cut after 15 + 1 characters and gives "/tmp/a". With nothing after
  // the equals sign the result is null, and the two-argument form is not tried.
  if (joined) return joined.slice(name.length + 1) || null;
  const at = argv.indexOf(name);
  // For "--user-data-dir" followed by "/tmp/a" the second argument is the value; a switch that
  // comes last has none and gives null.
  return at < 0 ? null : (argv[at + 1] ?? null);
}
