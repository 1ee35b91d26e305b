/*
 * Tries the desktop shell against a running Chromium: closing, crashing, the drawn menu, dialogs,
 * downloads, file paths and displays. One shell and one main window serve all tests; those that
 * close a window open their own. Keys and mouse events go in through the page's protocol session,
 * and the menu's commands leave their names in `chosen`. Much of this happens in another process,
 * so results are awaited with `soon` instead of being read at once. The test that kills the
 * browser loads the main page again, which the tests after it depend on.
 */
import { existsSync, mkdirSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { afterAll, beforeAll, beforeEach, describe, expect, test } from "vitest";
import type { ChromiumShell } from "../../host/desktop/chromium/chromiumShell";
import type { ChromiumWindow } from "../../host/desktop/chromium/chromiumWindow";
import { type StartedDesktop, soon, startChromium } from "./startedDesktops";

/** What the user does in the browser's windows, which no interface of the program can do. */

let desktop: StartedDesktop<ChromiumShell>;
let shell: ChromiumShell;
let window: ChromiumWindow;
/**
 * The menu's handlers hold on to this very array, so it is emptied before each test and never
 * replaced.
 */
const chosen: string[] = [];

beforeAll(async () => {
  desktop = await startChromium();
  shell = desktop.shell;
  // The menu and the first window follow once the shell is ready, and the menu comes first so that
  // the window opens with it.
  await shell.life.whenReady();
  shell.setMenu([
    {
      kind: "menu",
      label: "File",
      items: [
        {
          kind: "command",
          label: "Save",
          accelerator: "CmdOrCtrl+S",
          click: () => chosen.push("save"),
        },
        { kind: "separator" },
        { kind: "command", label: "Export", click: () => chosen.push("export") },
      ],
    },
    { kind: "menu", label: "Edit", items: [{ kind: "role", role: "paste" }] },
  ]);
  window = await openPage();
});
afterAll(() => desktop.end());
beforeEach(() => {
  chosen.length = 0;
});

async function openPage(): Promise<ChromiumWindow> {
  const opened = shell.openWindow({
    title: "Test",
    width: 1100,
    height: 700,
    background: "#0f1420",
    menuBar: "shown",
    bridge: "drawing",
  }) as ChromiumWindow;
  // Somebody watches the page, as the program does, so it comes back after a crash.
  opened.page.onProcessEnd(({ reason }) => void ends.push(reason));
  await opened.page.load(shell.addressOfAppFile("index.html"));
  return opened;
}
/**
 * Filled by each window that `openPage` opens. It can stand below that function because the hooks
 * and tests that call it run after the whole module has been read.
 */
const ends: string[] = [];

/**
 * Modifiers are bits of the protocol: 2 is Ctrl and 4 the Command key, which takes its place on
 * macOS.
 */
const CTRL = 2;
const MODIFIER = process.platform === "darwin" ? 4 : CTRL;

async function press(target: ChromiumWindow, key: string, modifiers = 0): Promise<void> {
  const session = await target.page.session();
  // Says which text the key types: a single character types itself unless a modifier is held,
  // Enter types a return, and the rest type nothing.
  const text =
    key.length === 1 && modifiers === 0 ? { text: key } : key === "Enter" ? { text: "\r" } : {};
  // The letter "s" becomes "KeyS"; names such as "Enter" or "F10" already are their own code.
  const code = /^[a-z]$/.test(key) ? `Key${key.toUpperCase()}` : key;
  const windowsVirtualKeyCode = { Enter: 13, Escape: 27, ArrowDown: 40, F10: 121 }[key] ?? 0;
  const common = { key, code, modifiers, windowsVirtualKeyCode };
  const send = (type: string, more = {}) =>
    session.send("Input.dispatchKeyEvent", { type, ...common, ...more }).catch(() => {
      // The key may have closed the dialog that it was pressed in.
    });
  // With text the event also types into the page; a raw one is just the key going down, as for
  // Ctrl+S.
  await send(text.text ? "keyDown" : "rawKeyDown", text);
  await send("keyUp");
}

/**
 * Puts the text in as one piece without key events, so handlers for single keys do not see it. Use
 * `press` where they should.
 */
async function type(target: ChromiumWindow, text: string): Promise<void> {
  await (await target.page.session()).send("Input.insertText", { text });
}

describe("closing and crashing", () => {
  test("the user's close button can be held; a page that reloads itself is no close", async () => {
    const closing = await openPage();
    const asked: string[] = [];
    // Counts the attempts and holds each one, so the window survives both presses of the button.
    closing.onClose((attempt) => {
      asked.push("close");
      attempt.hold();
    });
    const session = await closing.page.session();
    // What the button does
    const pressClose = () => void session.send("Page.close").catch(() => {});
    pressClose();
    await soon(() => asked).toEqual(["close"]);
    // The page is expected to have another `mark` after each load, which shows when the reload is
    // over.
    const mark = await closing.page.evaluate("mark");
    // The timer lets this call return before the page that has to answer it goes away.
    await closing.page.evaluate("void setTimeout(() => location.reload())");
    // In the middle of a reload the call can fail. The old mark then stands in for the answer, and
    // the waiting goes on.
    await soon(() => closing.page.evaluate("mark").catch(() => mark)).not.toBe(mark);
    expect(asked).toEqual(["close"]);
    // Pressed again to show that the handler still works for the reloaded page.
    pressClose();
    await soon(() => asked).toEqual(["close", "close"]);
    expect(closing.isGone()).toBe(false);
    // The handler would hold an ordinary close too.
    closing.destroy();
  });

  test("a window that nobody holds goes at once, not when the host's patience ends", async () => {
    const closing = await openPage();
    const session = await closing.page.session();
    const pressed = performance.now();
    // Listens before the close is sent, so the event cannot be missed, and takes the time inside
    // the handler.
    const closed = new Promise((resolve) => closing.onClosed(() => resolve(performance.now())));
    session.send("Page.close").catch(() => {});
    expect(Number(await closed) - pressed).toBeLessThan(1900);
  });

  test("a killed browser comes back with the window, whose page can be loaded again", async () => {
    // Windows of earlier tests report here too, and the check below wants exactly one entry.
    ends.length = 0;
    const question = shell.dialogs.message(window, {
      message: "Save?",
      detail: "",
      buttons: ["Save", "Cancel"],
      defaultId: 0,
      cancelId: 1,
    });
    // A call that can get no answer, to show that the crash ends it with an error instead of
    // leaving it open for good.
    const never = window.page.evaluate("new Promise(() => {})");
    // The error arrives before the test looks at it; without this handler it would count as
    // unhandled meanwhile. The check further down still sees it.
    never.catch(() => {});
    shell.windows.killBrowser();
    await soon(() => ends).toEqual(["crashed"]);
    // A question that went down with the browser counts as dismissed.
    expect(await question).toBe(1);
    await expect(never).rejects.toThrow();
    await window.page.load(shell.addressOfAppFile("index.html"));
    expect(await window.page.evaluate("document.title")).toBe("Test page");
  });
});

describe("the drawn menu", () => {
  test.each([
    ["nobody takes the key", "() => {}", ["save"]],
    ["the page cancels it", "(event) => event.preventDefault()", []],
    ["the page only keeps it to itself", "(event) => event.stopImmediatePropagation()", ["save"]],
  ])("Ctrl+S when %s", async (_when, listener, commands) => {
    // Ends the listener of the previous row, as all rows use the same page. Each key is noted
    // before the row's own listener can cancel it, so `seen` shows the state in which the event
    // arrived.
    await window.page.evaluate(`(() => {
      globalThis.listening?.abort();
      globalThis.listening = new AbortController();
      globalThis.seen = [];
      document.body.addEventListener("keydown", (event) => {
        seen.push(event.defaultPrevented);
        (${listener})(event);
      }, { signal: listening.signal });
    })()`);
    await press(window, "s", MODIFIER);
    // The page must not see that the browser's own command was cancelled.
    await soon(() => window.page.evaluate("seen")).toEqual([false]);
    // A key without a command: the list has to stay as Ctrl+S left it.
    await press(window, "x");
    await soon(() => chosen).toEqual(commands);
  });

  test.skipIf(process.platform === "darwin")(
    "works from the keyboard and leaves the focus alone",
    async () => {
      await window.page.evaluate(
        "document.body.innerHTML = '<input id=field>'; document.getElementById('field').focus()",
      );
      // The way ends at Export, the second command of the File menu, so a single ArrowDown passes
      // over the separator.
      await press(window, "F10");
      await press(window, "ArrowDown");
      await press(window, "Enter");
      await soon(() => chosen).toEqual(["export"]);
      // The text goes to whatever has the focus. That it lands in the field shows that the menu
      // gave the focus back or never took it.
      await type(window, "typed");
      expect(await window.page.evaluate("field.value")).toBe("typed");
    },
  );

  test.skipIf(process.platform === "darwin").each([
    ["opens by Alt", false, ["export"]],
    ["stays closed when Alt belongs to a drag", true, []],
  ])("%s", async (_, isDragging, commands) => {
    const session = await window.page.session();
    const mouse = (type: string, x: number) =>
      session.send("Input.dispatchMouseEvent", { type, x, y: 400, button: "left", clickCount: 1 });
    // The button stays down while Alt is pressed, which makes that key part of the drag.
    if (isDragging) await mouse("mousePressed", 300);
    await press(window, "Alt");
    if (isDragging) await mouse("mouseReleased", 340);
    await press(window, "ArrowDown");
    await press(window, "Enter");
    // Comes last as a sign that the earlier keys are through. After the drag "save" must stand
    // alone, so ArrowDown and Enter chose nothing.
    await press(window, "s", MODIFIER);
    await soon(() => chosen).toEqual([...commands, "save"]);
  });
});

describe("dialogs", () => {
  const filter = { name: "Lumora project", extensions: ["lumo"] };
  let folder: string;
  beforeEach(() => {
    folder = join(desktop.folder, "Projects");
    // Made anew for each test, so that a file saved by one of them cannot raise a question in the
    // next.
    rmSync(folder, { recursive: true, force: true });
    mkdirSync(join(folder, "Old"), { recursive: true });
    for (const name of ["Hall 2.lumo", "Hall 10.lumo", "notes.txt"]) {
      writeFileSync(join(folder, name), "");
    }
  });

  /** The dialog's window, once its page shows this text. */
  async function dialogWith(text: string): Promise<ChromiumWindow> {
    // The text is quoted as JSON to stay a valid string inside the script, even with quotation
    // marks in it. A page that cannot answer yet counts as not showing it.
    const shows = (dialog: ChromiumWindow) =>
      dialog.page
        .evaluate(`document.body.innerText.includes(${JSON.stringify(text)})`)
        .catch(() => false);
    const find = async () => {
      for (const dialog of shell.windows.everyWindow()) {
        // Dialogs are the windows that `everyWindow` lists and `all` does not.
        if (!shell.windows.all().includes(dialog) && (await shows(dialog))) return dialog;
      }
      return null;
    };
    let found: ChromiumWindow | null = null;
    await soon(async () => {
      found = await find();
      return found !== null;
    }).toBe(true);
    if (!found) throw new Error("The dialog went away.");
    return found;
  }

  test("a message is answered by its buttons, by Escape and by closing its window", async () => {
    const ask = () =>
      shell.dialogs.message(window, {
        message: "Save the changes?",
        detail: "They would be lost.",
        buttons: ["Save", "Don't Save", "Cancel"],
        defaultId: 0,
        cancelId: 2,
      });
    // Enter gives `defaultId`; Escape and closing the window both give `cancelId`, here 2.
    const answers = [
      { act: (dialog: ChromiumWindow) => press(dialog, "Enter"), index: 0 },
      { act: (dialog: ChromiumWindow) => press(dialog, "Escape"), index: 2 },
      { act: async (dialog: ChromiumWindow) => dialog.close(), index: 2 },
    ];
    for (const { act, index } of answers) {
      // The answer is not awaited yet: it comes only after the dialog has been dealt with in the
      // next line.
      const answer = ask();
      await act(await dialogWith("They would be lost."));
      expect(await answer).toBe(index);
    }
  });

  test("a project is found by its first letters in a folder typed as a path", async () => {
    const answer = shell.dialogs.openFile(window, { title: "Open", filters: [filter] });
    const dialog = await dialogWith("Lumora project");
    // Keys go to the focused element, so the list must have the focus before the first one.
    await soon(() => dialog.page.evaluate("document.activeElement.role")).toBe("listbox");
    // The slash is pressed as a key and brings up the entry of a path. The rest follows without
    // its first character, or the slash would be there twice.
    await press(dialog, "/");
    await type(dialog, folder.slice(1));
    await press(dialog, "Enter");
    await dialogWith("Hall 10.lumo");
    expect(await dialog.page.evaluate("document.body.innerText.includes('notes.txt')")).toBe(false);
    // The letters lead to "Hall 2" and ArrowDown to "Hall 10", so the numbers must be sorted by
    // value. Letter by letter, 10 would stand before 2.
    for (const letter of "hall") await press(dialog, letter);
    await press(dialog, "ArrowDown");
    await press(dialog, "Enter");
    expect(await answer).toBe(join(folder, "Hall 10.lumo"));
  });

  test("saving adds the ending before it asks about the file that would be replaced", async () => {
    const answer = shell.dialogs.saveFile(window, {
      title: "Save",
      defaultPath: join(folder, "New.lumo"),
      filter,
    });
    const dialog = await dialogWith("Hall 2.lumo");
    await soon(() => dialog.page.evaluate("document.activeElement.id")).toBe("name");
    // Typed without the ending, while the question below names "Hall 2.lumo": the ending was there
    // before the file was looked for.
    await dialog.page.evaluate("document.activeElement.value = 'Hall 2'");
    await press(dialog, "Enter");
    await dialogWith("“Hall 2.lumo” already exists.");
    // The harmless answer is in hand: Enter keeps the old file.
    await press(dialog, "Enter");
    // Found by its id this time, as the question may have moved the focus.
    await dialog.page.evaluate("document.getElementById('name').value = 'Hall 3'");
    await press(dialog, "Enter");
    expect(await answer).toBe(join(folder, "Hall 3.lumo"));
  });

  test("a file that the page gives out lands where the user says", async () => {
    await window.page.evaluate(`(() => {
      const link = document.createElement("a");
      link.href = URL.createObjectURL(new Blob(["a,b"]));
      link.download = "cables.csv";
      link.click();
    })()`);
    const dialog = await dialogWith("New Folder");
    await soon(() => dialog.page.evaluate("document.activeElement.id")).toBe("name");
    const target = join(folder, "cables.csv");
    // A whole path in the name field decides the folder as well as the name.
    await dialog.page.evaluate(`document.activeElement.value = ${JSON.stringify(target)}`);
    await press(dialog, "Enter");
    // Gives `false` until the file exists, so that reading it cannot throw, and goes on waiting
    // while its content is incomplete.
    await soon(() => existsSync(target) && readFileSync(target, "utf8")).toBe("a,b");
  });
});

test("the page learns the path of a file that it was given", async () => {
  const file = join(desktop.folder, "Given.lumo");
  writeFileSync(file, "{}");
  const session = await window.page.session();
  // The input is never put into the document. The session refers to it by its object id, and the
  // page by the global `chooser`.
  const { result } = await session.send<{ result: { objectId: string } }>("Runtime.evaluate", {
    expression:
      "globalThis.chooser = Object.assign(document.createElement('input'), { type: 'file' })",
  });
  await session.send("DOM.setFileInputFiles", { files: [file], objectId: result.objectId });
  expect(await window.page.evaluate("ondrel.pathForFile(chooser.files[0])")).toBe(file);
  // This file was made by a script, so no file on the disk stands behind it.
  expect(await window.page.evaluate("ondrel.pathForFile(new File([], 'made'))")).toBe("");
});

test("the displays are known at the next start before any window is open", async () => {
  await soon(() => shell.displays().length).toBeGreaterThan(0);
  // Without a display the four values are undefined, and the next line fails as a plain
  // expectation instead of an error here.
  const { x, y, width, height } = shell.displays()[0]?.bounds ?? {};
  expect([x, y, width, height].every(Number.isFinite)).toBe(true);
  // The list has to be on the disk while the program still runs, in the same form in which the
  // shell gives it.
  const saved = readFileSync(join(desktop.folder, "user-data", "displays.json"), "utf8");
  expect(JSON.parse(saved)).toEqual(shell.displays());
});
