import { EventEmitter } from "node:events";
import { existsSync, readdirSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { setImmediate as turn } from "node:timers/promises";
import * as electron from "electron";
import { afterEach, describe, expect, test, vi } from "vitest";
import { temporaryFolder } from "../../../tests/fixtures/temporaryFolder";
import type { DesktopWindow, WindowOptions } from "../desktopShell";
import { createElectronShell } from "./electronShell";

/** As much of Electron as the layer touches: events, and a record of what it was asked. */
vi.mock("electron", async () => {
  // Vitest lifts this mock above the imports, so the factory fetches its own EventEmitter instead
  // of using the one imported at the top.
  const { EventEmitter } = await import("node:events");
  // Folders that a test has set with setPath. getPath answers from here first and otherwise makes
  // up a path such as /system/home.
  const answers = new Map<string, unknown>();

  class WebContents extends EventEmitter {
    /**
     * The script never answers, so evaluate can settle here through nothing but the loss of its
     * page.
     */
    mainFrame = { executeJavaScript: () => new Promise(() => {}) };
    openHandler: (details: { url: string }) => unknown = () => null;
    setWindowOpenHandler = (handler: typeof this.openHandler) => {
      this.openHandler = handler;
    };
    printToPDF = vi.fn(async () => new Uint8Array());
    /**
     * Reports a cancelled job straight from the call, which lets a test await the result of
     * window.print without a printer.
     */
    print = vi.fn((_options: unknown, done: (printed: boolean, reason: string) => void) =>
      done(false, "Print job canceled"),
    );
    getURL = () => "";
    isDestroyed = () => false;
    isCrashed = () => false;
  }
  class BrowserWindow extends EventEmitter {
    webContents = new WebContents();
    constructor(readonly options: unknown) {
      super();
    }
    removeMenu = vi.fn();
    destroy = vi.fn();
    isDestroyed = () => false;
  }
  const app = Object.assign(new EventEmitter(), {
    isPackaged: true,
    commandLine: { getSwitchValue: () => "" },
    getPath: (name: string) => String(answers.get(name) ?? `/system/${name}`),
    setPath: (name: string, path: string) => void answers.set(name, path),
    exit: vi.fn(),
    relaunch: vi.fn(),
  });
  // Notices arrive through the emitter itself, so a test sends one with emit. Request handlers are
  // merely kept in a map.
  const ipcMain = Object.assign(new EventEmitter(), {
    handlers: new Map<string, unknown>(),
    handle(channel: string, handler: unknown) {
      this.handlers.set(channel, handler);
    },
  });
  const dialog = {
    filePath: "",
    messages: [] as object[],
    showSaveDialog: async () => ({ canceled: false, filePath: dialog.filePath }),
    // Takes the window as its first argument, as electronDialogs passes it when the parent is
    // open. A call without a window would put the options in the wrong place here, so a test that
    // reads the messages needs a download from an open window.
    showMessageBox: async (_window: unknown, { message, detail }: Record<string, string>) => {
      dialog.messages.push({ message, detail });
      return { response: 0 };
    },
  };
  return { app, BrowserWindow, dialog, ipcMain };
});

/**
 * Must exist before a test emits session-created, because creating the shell is what subscribes to
 * that event on the app.
 */
const shell = createElectronShell({
  clientFolder: "/program/client",
  pageScripts: "/program/preload",
  version: "2.0.0",
});

/** A window, and the parts of it that stand for the user and the system. */
function openWindow(options: Partial<WindowOptions> = {}) {
  const window = shell.openWindow({
    title: "Lumora",
    width: 900,
    height: 700,
    background: "#000000",
    ...options,
  });
  // DesktopWindow hides the native window. The cast reaches the fake BrowserWindow that the shell
  // built, so that tests can emit on it and on its page.
  const { native } = window as DesktopWindow & { native: FakeWindow };
  return { window, native, contents: native.webContents };
}
interface FakeWindow extends EventEmitter {
  webContents: FakePage;
  destroy: ReturnType<typeof vi.fn>;
}
interface FakeApp extends EventEmitter {
  setPath(name: string, path: string): void;
}
interface FakeDialog {
  filePath: string;
  messages: { message: string; detail: string }[];
}
interface FakePage extends EventEmitter {
  getURL(): string;
  openHandler(details: { url: string }): unknown;
  printToPDF: ReturnType<typeof vi.fn>;
  print: ReturnType<typeof vi.fn>;
}

/**
 * An event that remembers whether it was refused. The spy serves tests that ask about the call,
 * the flag serves code or tests that read defaultPrevented. The implementation is added afterwards
 * because it refers to the finished object.
 */
const cancellable = (details = {}) => {
  const event = { ...details, defaultPrevented: false, preventDefault: vi.fn() };
  event.preventDefault.mockImplementation(() => {
    event.defaultPrevented = true;
  });
  return event;
};

// A test that fails halfway would otherwise leave its fake clock to the next one.
afterEach(() => {
  vi.useRealTimers();
});

test("a 36 by 24 inch sheet is captured in inches and printed in microns", async () => {
  const { window, contents } = openWindow();
  // Microns, the unit of the program's page sizes: 36 × 25,400 = 914,400 wide and 24 × 25,400 =
  // 609,600 high. printToPdf divides them back to 36 and 24, while print hands them on unchanged.
  const pageSize = { width: 36 * 25_400, height: 24 * 25_400 };
  const sheet = { printBackground: true, landscape: false, margins: "none", pageSize } as const;

  await window.page.printToPdf({ ...sheet, preferCssPageSize: true });
  expect(contents.printToPDF).toHaveBeenCalledWith({
    printBackground: true,
    landscape: false,
    pageSize: { width: 36, height: 24 },
    margins: { top: 0, bottom: 0, left: 0, right: 0 },
    preferCSSPageSize: true,
  });

  const result = await window.print({ ...sheet, silent: false, color: true });
  expect(result).toEqual({ printed: false, reason: "Print job canceled" });
  expect(contents.print.mock.calls[0]?.[0]).toMatchObject({
    pageSize,
    margins: { marginType: "none" },
  });
});

test("a PDF file is printed once its viewer has drawn it, or after ten seconds", async () => {
  vi.useFakeTimers();
  const options = { silent: false, printBackground: true, landscape: false } as const;
  const sheet = { ...options, margins: "none", pageSize: { width: 1, height: 1 } } as const;
  // Both windows show a PDF file, but the viewer's notice comes for the first alone. The second
  // has to run into the time limit.
  const [seen, silent] = [openWindow(), openWindow()];
  for (const { window, contents } of [seen, silent]) {
    // Set before print is called, since the page's address decides whether there is a viewer to
    // wait for.
    contents.getURL = () => "file:///tmp/sheet.pdf";
    void window.print({ ...sheet, color: true });
  }
  await vi.advanceTimersByTimeAsync(1000);
  expect(seen.contents.print).not.toHaveBeenCalled();
  seen.contents.emit("-pdf-ready-to-print");
  // Moves no time on, but lets the promises behind the notice run, so that print has been reached
  // before the next check.
  await vi.advanceTimersByTimeAsync(0);
  expect(seen.contents.print).toHaveBeenCalledOnce();
  expect(silent.contents.print).not.toHaveBeenCalled();
  // 1000 + 9000 ms make up the full limit of 10,000 ms, counted from the call of print.
  await vi.advanceTimersByTimeAsync(9000);
  expect(silent.contents.print).toHaveBeenCalledOnce();
});

test("pages may put texts into the clipboard, and get no other permission", () => {
  const handlers: ((...values: unknown[]) => unknown)[] = [];
  // Both setters store into one list, so the order in which the shell calls them tells the
  // handlers apart: the request handler first, then the check handler.
  const note = (handler: (...values: unknown[]) => unknown) => handlers.push(handler);
  const session = Object.assign(new EventEmitter(), {
    setPermissionRequestHandler: note,
    setPermissionCheckHandler: note,
  });
  (electron.app as unknown as EventEmitter).emit("session-created", session);
  const [ask, check] = handlers;
  for (const [permission, allowed] of [
    ["clipboard-sanitized-write", true],
    ["clipboard-read", false],
    ["media", false],
    ["geolocation", false],
  ] as const) {
    ask?.(null, permission, (answer: boolean) => expect(answer, permission).toBe(allowed));
    expect(check?.(null, permission), permission).toBe(allowed);
  }
  // Four permissions with two checks each. The count is needed because a missing handler would be
  // skipped by the optional calls, and the test would pass without checking anything.
  expect.assertions(8);
});

describe("a table that the page gives out", () => {
  /** Saved by its user, with what the browser says of the download */
  async function save(target: string, state: string) {
    const folder = temporaryFolder();
    const { app, dialog } = electron as unknown as { app: FakeApp; dialog: FakeDialog };
    // The unfinished download and the user's target share one folder, so a single listing shows
    // both what was saved and what was left behind.
    app.setPath("temp", folder);
    dialog.filePath = join(folder, target);
    dialog.messages = [];
    const session = Object.assign(new EventEmitter(), {
      setPermissionRequestHandler: () => {},
      setPermissionCheckHandler: () => {},
    });
    app.emit("session-created", session);
    const download = Object.assign(new EventEmitter(), {
      getFilename: () => "Hall-ip-list.csv",
      // Writes the file as soon as its path is known, in place of the bytes that a browser would
      // deliver. It has to be there before “done” is emitted.
      setSavePath: (path: string) => writeFileSync(path, "Device"),
    });
    // The shell finds the window by comparing this page with those of its open windows, and shows
    // its dialogs over it.
    session.emit("will-download", {}, download, openWindow().contents);
    download.emit("done", {}, state);
    // The shell does not hand out a promise for the saving. The end shows in the folder: the
    // temporary file, whose name starts with lumora-, has been moved or removed.
    await vi.waitFor(() => expect(readdirSync(folder).join()).not.toContain("lumora-"));
    return { files: readdirSync(folder), messages: dialog.messages };
  }

  // The folder “gone” is not created, so the second row fails although the download is whole. The
  // third has a good target but a broken download. An empty list of sentences means that no
  // message may appear.
  test.each([
    ["List.csv", "completed", ["List.csv"], []],
    ["gone/List.csv", "completed", [], ["The file or its folder is no longer there."]],
    ["List.csv", "interrupted", [], ["The disk may be full."]],
  ])("saved as %s, %s, leaves %j and says %j", async (target, state, files, sentences) => {
    const result = await save(target, state);
    expect(result.files).toEqual(files);
    expect(result.messages).toEqual(
      sentences.map((detail) => ({
        message: "“Hall-ip-list.csv” could not be saved.",
        detail: expect.stringContaining(detail),
      })),
    );
  });
});

test("a held close leaves the window open; any other ends it, also over a page that hangs", () => {
  vi.useFakeTimers();
  const { window, native } = openWindow();
  const stopHolding = window.onClose((attempt) => attempt.hold());
  const held = cancellable();
  native.emit("close", held);
  // Far beyond the two seconds after which a close that is not held is forced, to show that
  // holding sets off no such deadline.
  vi.advanceTimersByTime(10_000);
  expect(held.defaultPrevented).toBe(true);
  expect(native.destroy).not.toHaveBeenCalled();

  stopHolding();
  const free = cancellable();
  native.emit("close", free);
  expect(free.defaultPrevented).toBe(false);
  // The fake window does nothing about a close by itself, just like one whose page hangs, so
  // destroy has to come from the layer's own timer.
  vi.advanceTimersByTime(2000);
  expect(native.destroy).toHaveBeenCalledOnce();
});

test("a page opens no window and leaves only for addresses that its rule allows", () => {
  const { window, contents } = openWindow({ bridge: "drawing" });
  const asked: string[] = [];
  window.page.onNewWindowRequest((address) => asked.push(address));
  expect(contents.openHandler({ url: "https://example.com/" })).toEqual({ action: "deny" });
  expect(asked).toEqual(["https://example.com/"]);

  // The rule is read at the time of each navigation, so it takes effect although the listeners
  // were attached when the window was made.
  window.page.setNavigationRule((address) => address === "file:///program/client/index.html");
  for (const event of ["will-navigate", "will-redirect"]) {
    const home = cancellable({ url: "file:///program/client/index.html", isMainFrame: true });
    const drop = cancellable({ url: "file:///desk/plan.pdf", isMainFrame: true });
    contents.emit(event, home);
    contents.emit(event, drop);
    expect(home.preventDefault, event).not.toHaveBeenCalled();
    expect(drop.preventDefault, event).toHaveBeenCalled();
  }
});

test("a refused navigation is no new page: the old one still listens", () => {
  const { window, contents } = openWindow();
  let starts = 0;
  window.page.onLoadStart(() => {
    starts += 1;
  });
  // Neither event may count: a navigation that has started can still be refused, and -3 is the
  // code of such a refusal. Afterwards did-navigate counts once and the real failure with -6 once
  // more, which makes two.
  contents.emit("did-start-navigation", {});
  contents.emit("did-fail-load", {}, -3, "ERR_ABORTED", "https://example.com/", true);
  expect(starts).toBe(0);
  contents.emit("did-navigate", {});
  contents.emit("did-fail-load", {}, -6, "ERR_FILE_NOT_FOUND", "file:///gone.html", true);
  expect(starts).toBe(2);
});

test.each(["did-navigate", "render-process-gone", "destroyed"])(
  "a question to a page fails when the page is lost (%s)",
  async (event) => {
    const { window, contents } = openWindow();
    const answer = window.page.evaluate("globalThis.__ondrelSaveForQuit()");
    // Gives the question a turn of the event loop, so that it is already waiting when the page is
    // lost.
    await turn();
    contents.emit(event, {}, { reason: "crashed" });
    await expect(answer).rejects.toThrow("The page went away");
  },
);

test("a message comes with its own page and the address of the frame that sent it", async () => {
  const { window, contents } = openWindow({ bridge: "drawing" });
  const heard: unknown[] = [];
  shell.messages.onNotice("note", (sender, value) => {
    heard.push([sender.page === window.page, sender.address, value]);
  });
  const { ipcMain } = electron as unknown as { ipcMain: EventEmitter };
  const frame = { url: "file:///program/client/index.html#page" };
  ipcMain.emit("note", { sender: contents, senderFrame: frame }, "from the page");
  // The page is still known by its sender, so the notice arrives, but with an empty address. The
  // third notice comes from a sender that belongs to no window and is dropped, which leaves two
  // entries out of three.
  ipcMain.emit("note", { sender: contents, senderFrame: null }, "from a frame that is gone");
  ipcMain.emit("note", { sender: new EventEmitter(), senderFrame: frame }, "from elsewhere");
  expect(heard).toEqual([
    [true, "file:///program/client/index.html#page", "from the page"],
    [true, "", "from a frame that is gone"],
  ]);
});

test("the process ends when its last writes are done, or after two seconds", async () => {
  vi.useFakeTimers();
  const app = electron.app as unknown as EventEmitter & { exit: ReturnType<typeof vi.fn> };
  let finishWriting = () => {};
  shell.life.onExit(
    () =>
      new Promise((done) => {
        // Set when will-quit runs the exit work, so finishWriting has an effect only after that
        // event.
        finishWriting = done;
      }),
  );
  const quit = cancellable();
  app.emit("will-quit", quit);
  expect(quit.preventDefault).toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(100);
  expect(app.exit).not.toHaveBeenCalled();
  finishWriting();
  await vi.advanceTimersByTimeAsync(0);
  expect(app.exit).toHaveBeenCalledOnce();

  // The count starts again, and the first shell's listener goes, so that the second exit can come
  // from the new shell alone. Its work never finishes, which leaves the limit of 2000 ms as the
  // way out.
  app.exit.mockClear();
  app.removeAllListeners("will-quit");
  const slow = createElectronShell({ clientFolder: "", pageScripts: "", version: "" });
  slow.life.onExit(() => new Promise(() => {}));
  app.emit("will-quit", cancellable());
  await vi.advanceTimersByTimeAsync(2000);
  expect(app.exit).toHaveBeenCalledOnce();
});

test("a launch that comes while the program ends starts a copy of its own afterwards", () => {
  const app = electron.app as unknown as EventEmitter & { relaunch: ReturnType<typeof vi.fn> };
  const launched: string[][] = [];
  // Whether the program is ending is kept per shell, and the shared one has already begun to end
  // in the test before. A fresh shell can still pass the first launch to its handler.
  const { life } = createElectronShell({ clientFolder: "", pageScripts: "", version: "" });
  life.onSecondLaunch(({ argv }) => launched.push(argv));
  app.emit("second-instance", {}, ["Lumora.exe", "One.lumo"], "C:\\Jobs", {});
  app.emit("will-quit", cancellable());
  app.emit("second-instance", {}, ["Lumora.exe", "Two.lumo"], "C:\\Jobs", {});
  expect(launched).toEqual([["Lumora.exe", "One.lumo"]]);
  // The handler gets the whole argument list, but a relaunch takes it without the program's own
  // name, so just “Two.lumo” remains.
  expect(app.relaunch.mock.calls).toEqual([[{ args: ["Two.lumo"] }]]);
});

test("the first start makes its user-data folder", () => {
  // The subfolder does not exist yet. The fake app returns the path that was pinned, so the check
  // looks at the very folder that pinUserData had to make.
  shell.folders.pinUserData(join(temporaryFolder(), "Lumora"));
  expect(existsSync(shell.folders.userData())).toBe(true);
});
