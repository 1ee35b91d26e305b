import { randomUUID } from "node:crypto";
import { mkdirSync } from "node:fs";
import { join, resolve } from "node:path";
import { pathToFileURL } from "node:url";
import {
  app,
  BrowserWindow,
  type DownloadItem,
  type IpcMainEvent,
  type IpcMainInvokeEvent,
  ipcMain,
  Menu,
  nativeTheme,
  type Session,
  screen,
  shell as system,
  type WebContents,
} from "electron";
import type {
  DesktopFolders,
  DesktopShell,
  DesktopWindow,
  Display,
  PageMessages,
  PageSender,
} from "../desktopShell";
import { saveDownload } from "../savedDownloads";
import { electronDialogs } from "./electronDialogs";
import { electronLife } from "./electronLife";
import { nativeMenu } from "./electronMenu";
import type { ElectronPage } from "./electronPage";
import { ElectronWindow } from "./electronWindow";

interface ElectronShellOptions {
  /** The built client */
  clientFolder: string;
  /** The built scripts that run in pages before the pages' own code */
  pageScripts: string;
  version: string;
}

/** The desktop as Electron gives it to the packaged programs for macOS and Windows. */
export function createElectronShell(options: ElectronShellOptions): DesktopShell {
  const { platform } = process;
  // The name under which Windows knows the installed program: without it, a pinned Lumora and the
  // running one would be two buttons of the taskbar.
  if (platform === "win32") app.setAppUserModelId("com.kestrin");
  const windows = new Set<ElectronWindow>();
  app.on("session-created", (session) => {
    allowOnlyCopying(session);
    session.on("will-download", (_event, download, page) => {
      const window = [...windows].find(({ native }) => native.webContents === page) ?? null;
      askWhereToSave(download, window);
    });
  });
  const pages = new WeakMap<WebContents, ElectronPage>();
  return {
    platform: platform === "darwin" || platform === "win32" ? platform : "linux",
    version: options.version,
    packaged: app.isPackaged,
    folders: userFolders(),
    life: electronLife(),
    messages: pageMessages(pages),
    dialogs: electronDialogs,

    setName: (name) => app.setName(name),

    /**
     * The file's own address. It must stay so: the page's local storage belongs to it, and earlier
     * versions kept the user's libraries there.
     */
    addressOfAppFile: (relativePath) =>
      pathToFileURL(join(options.clientFolder, relativePath)).href,

    openWindow(windowOptions) {
      const window = new ElectronWindow(windowOptions, options.pageScripts);
      windows.add(window);
      pages.set(window.native.webContents, window.page);
      window.onClosed(() => void windows.delete(window));
      return window;
    },
    focusedWindow() {
      const focused = BrowserWindow.getFocusedWindow();
      return [...windows].find((window) => window.native === focused) ?? null;
    },

    displays: connectedDisplays,
    onDisplaysKnown: () => () => {},

    usesDarkColors: () => nativeTheme.shouldUseDarkColors,
    openExternal: (address) => system.openExternal(address),
    setMenu: (menus) => Menu.setApplicationMenu(Menu.buildFromTemplate(nativeMenu(menus))),
  };
}

/** Pages may put texts into the clipboard. They never need a camera, a place or a notification. */
function allowOnlyCopying(session: Session): void {
  const isCopying = (permission: string) => permission === "clipboard-sanitized-write";
  session.setPermissionRequestHandler((_page, permission, answer) => answer(isCopying(permission)));
  session.setPermissionCheckHandler((_page, permission) => isCopying(permission));
}

/** Electron's own dialog is called by the address of the download, and a failure says nothing. */
function askWhereToSave(download: DownloadItem, window: DesktopWindow | null): void {
  const file = join(app.getPath("temp"), `lumora-${randomUUID()}`);
  const name = download.getFilename();
  download.setSavePath(file);
  download.once("done", (_event, state) => {
    // The program ends.
    if (state === "cancelled") return;
    const isWhole = state === "completed";
    saveDownload(electronDialogs, { name, file, isWhole, window }).catch(() => {});
  });
}

function pageMessages(pages: WeakMap<WebContents, ElectronPage>): PageMessages {
  const senderOf = (event: IpcMainEvent | IpcMainInvokeEvent): PageSender | null => {
    const page = pages.get(event.sender);
    // A frame that is gone already has no address any more, and so is trusted with nothing.
    return page ? { page, address: event.senderFrame?.url ?? "" } : null;
  };
  return {
    onRequest(channel, handler) {
      ipcMain.handle(channel, (event, ...values) => {
        const sender = senderOf(event);
        if (!sender) throw new Error("This request came from no window of the program.");
        return handler(sender, ...values);
      });
    },
    onNotice(channel, handler) {
      ipcMain.on(channel, (event, ...values) => {
        const sender = senderOf(event);
        if (sender) handler(sender, ...values);
      });
    },
  };
}

function userFolders(): DesktopFolders {
  const named = app.commandLine.getSwitchValue("user-data-dir");
  return {
    appData: app.getPath("appData"),
    temporary: app.getPath("temp"),
    home: app.getPath("home"),
    userDataSwitch: named ? resolve(named) : null,
    userData: () => app.getPath("userData"),
    pinUserData(folder) {
      // Electron refuses a folder that does not exist yet.
      mkdirSync(folder, { recursive: true });
      app.setPath("userData", folder);
    },
  };
}

function connectedDisplays(): Display[] {
  const primary = screen.getPrimaryDisplay().id;
  return screen.getAllDisplays().map(({ id, internal, bounds, workArea }) => ({
    id: String(id),
    primary: id === primary,
    internal,
    bounds,
    workArea,
  }));
}
