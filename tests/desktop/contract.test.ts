/*
 * Runs one set of expectations against two desktops, the real browser and the scripted one, using
 * just the shell's interface. The first suite starts its desktop once and shares it between tests,
 * so a test opens its own windows and leaves the first, shared one alone. The second suite needs a
 * fresh desktop because its test quits the program. Commands go in through windows, pages and
 * `life`; results come back through listeners that push into arrays, whose order is then compared.
 * What takes effect within the call is checked at once, and what takes time is polled with `soon`.
 */
import { PDFDocument } from "pdf-lib";
import { afterAll, beforeAll, describe, expect, test } from "vitest";
import type { DesktopWindow, PageSender, WindowOptions } from "../../host/desktop/desktopShell";
import { type StartedDesktop, soon, startChromium, startScripted } from "./startedDesktops";

/**
 * What `desktopShell.ts` promises, against every implementation that this machine can start. The
 * scripted one has no real pages, so it is held to windows and the program's life only.
 */
const desktops = [
  { name: "Chromium", start: startChromium, hasPages: true },
  { name: "the scripted desktop", start: startScripted, hasPages: false },
];

/**
 * The place differs from the one a test sets later, in both position and size, so that setting it
 * causes a move as well as a resize.
 */
const options: WindowOptions = {
  title: "Test",
  x: 40,
  y: 40,
  width: 900,
  height: 600,
  background: "#0f1420",
};

describe.each(desktops)("on $name", ({ start, hasPages }) => {
  let desktop: StartedDesktop;
  let address: string;
  // The order matters: the desktop must be ready before the shell is asked for an address or a
  // window, and `openPage` relies on `address` being set.
  beforeAll(async () => {
    desktop = await start();
    await desktop.shell.life.whenReady();
    address = desktop.shell.addressOfAppFile("index.html");
    // Keeps the program running while single tests open and close theirs.
    desktop.shell.openWindow(options);
  });
  afterAll(() => desktop.end());

  // Resolves after the page has loaded, so code evaluated next meets the finished document. Fields
  // in `more` win over `options` because they are spread last. The window stays open until the
  // test or the end of the suite closes it.
  async function openPage(more: Partial<WindowOptions> = {}): Promise<DesktopWindow> {
    const window = desktop.shell.openWindow({ ...options, ...more });
    await window.page.load(address);
    return window;
  }

  describe("windows", () => {
    test("closes unless somebody holds it, and tells so once", async () => {
      const window = await openPage();
      const seen: string[] = [];
      window.onClosed(() => seen.push("closed"));
      // `onClose` returns the function that removes the listener. While it is in place, `hold()`
      // stops the attempt to close; after `letGo()` the second `close()` finds nobody to ask,
      // which is why "asked" appears once in the final list.
      const letGo = window.onClose((attempt) => {
        seen.push("asked");
        attempt.hold();
      });
      window.close();
      // Checked without waiting: the listener has to be asked inside `close()` itself, not some
      // time afterwards.
      expect([window.isGone(), seen]).toEqual([false, ["asked"]]);
      letGo();
      window.close();
      await soon(() => window.isGone()).toBe(true);
      expect(seen).toEqual(["asked", "closed"]);
    });

    test("takes its children along, and asks nobody when it is destroyed", async () => {
      const parent = await openPage();
      const child = await openPage({ parent });
      // This holder would keep the parent open if `destroy()` asked it. Both windows must be gone
      // when the call returns, hence no polling below.
      parent.onClose((attempt) => attempt.hold());
      parent.destroy();
      expect([parent.isGone(), child.isGone()]).toEqual([true, true]);
    });

    test("keeps its place, and knows the normal one while it fills the screen", async () => {
      const window = await openPage();
      const place = { x: 60, y: 50, width: 800, height: 500 };
      const ends: string[] = [];
      window.onMoveEnd(() => ends.push("move"));
      window.onResizeEnd(() => ends.push("resize"));
      window.setBounds(place);
      // One change of bounds may end in several events and in either order, so repeats are dropped
      // and the names sorted before comparing.
      await soon(() => [...new Set(ends)].sort()).toEqual(["move", "resize"]);
      expect([window.bounds(), window.normalBounds()]).toEqual([place, place]);
    });

    test("what is asked before the platform has made the window happens in order", async () => {
      const window = desktop.shell.openWindow(options);
      // Nothing is awaited between opening and loading, so the load is asked of a window that may
      // not exist yet. The sum is chained to the load and has to run in the loaded page.
      const loaded = window.page.load(address);
      const sum = loaded.then(() => window.page.evaluate("1 + 1"));
      expect(await sum).toBe(2);
      expect(window.page.address()).toBe(address);
    });
  });

  describe("code in a page", () => {
    // The outer parentheses make the first text an object expression; bare braces would be read as
    // a block. The second row shows that a promise is waited for: the answer is 7, not the
    // promise.
    test.each([
      ["({ a: [1, 'x', null] })", { a: [1, "x", null] }],
      ["Promise.resolve(7)", 7],
    ])("%s gives its value", async (expression, value) => {
      expect(await (await openPage()).page.evaluate(expression)).toEqual(value);
    });

    test("fails when the code fails, and when the page goes away meanwhile", async () => {
      const { page } = await openPage();
      // The first expression throws while it runs, the second gives a promise that rejects. Both
      // must arrive as a rejection carrying the page's message.
      await expect(page.evaluate("(() => { throw new Error('no') })()")).rejects.toThrow("no");
      await expect(page.evaluate("Promise.reject(new Error('later'))")).rejects.toThrow("later");
      const never = page.evaluate("new Promise(() => {})");
      // The promise rejects during the load below, before the last line looks at it. This empty
      // handler keeps that from counting as an unhandled rejection, while `never` itself still
      // rejects.
      never.catch(() => {});
      await page.load(desktop.shell.addressOfAppFile("other.html"));
      await expect(never).rejects.toThrow();
    });
  });

  describe.runIf(hasPages)("pages", () => {
    test("reach the host through their own bridge only, which knows who they are", async () => {
      const { messages } = desktop.shell;
      const senders: PageSender[] = [];
      // A call of `ondrel.openProjectAt` in the page arrives here under the channel name, and the
      // returned object becomes the page's answer. The space and the "ä" in the path must survive
      // both ways.
      messages.onRequest("ondrel:openProjectAt", (sender, path) => {
        senders.push(sender);
        return { path };
      });
      const drawing = await openPage({ bridge: "drawing" });
      const answer = drawing.page.evaluate("ondrel.openProjectAt('/Halle ä.lumo')");
      expect(await answer).toEqual({ path: "/Halle ä.lumo" });
      expect(senders).toHaveLength(1);
      // `toBe` compares identity: the sender carries the very page object that the window has, so
      // a host can tell pages apart by it.
      expect(senders[0]?.page).toBe(drawing.page);
      expect(senders[0]?.address).toBe(address);

      // Evaluates to the names that exist as globals in the page, in the order of this list. A
      // window opened without a bridge must give an empty array.
      const bridges =
        "['ondrel', 'ondrelLibraries', 'lumoraHelp'].filter((name) => globalThis[name])";
      const help = await openPage({ bridge: "help" });
      const plain = await openPage();
      expect(await drawing.page.evaluate(bridges)).toEqual(["ondrel", "ondrelLibraries"]);
      expect(await help.page.evaluate(bridges)).toEqual(["lumoraHelp"]);
      expect(await plain.page.evaluate(bridges)).toEqual([]);
    });

    test("get long answers whole, and the sentence of a failure", async () => {
      const { messages } = desktop.shell;
      // Ends a part of the answer within a character of two halves, whatever the length of a part.
      const text = `{"__proto__": "x"}\n\u2028${"😀".repeat(2_500_001)}`;
      messages.onRequest("ondrel:openProject", () => ({ content: text }));
      messages.onRequest("ondrel:clearRecovery", () => {
        throw new Error("The disk is full.");
      });
      const { page } = await openPage({ bridge: "drawing" });
      // The page measures the text itself and returns two small values. Equal length shows that
      // nothing was lost; `isWellFormed()` would be false if a pair of halves had been torn apart.
      // Each emoji counts as two, so the emoji alone make 5,000,002 units.
      const length =
        "ondrel.openProject().then(({ content }) => [content.length, content.isWellFormed()])";
      expect(await page.evaluate(length)).toEqual([text.length, true]);
      await expect(page.evaluate("ondrel.clearRecovery()")).rejects.toThrow("The disk is full.");
    });

    test("are heard in their last moments: when they reload and when their window closes", async () => {
      const goodbyes: string[] = [];
      // The test page sends this notice from its `pagehide` handler. The sender's address must be
      // that of the page being left, so loading `other` yields `address`, and closing afterwards
      // yields `other`.
      desktop.shell.messages.onNotice("ondrel:writeRecoveryNow", (sender) => {
        goodbyes.push(sender.address);
      });
      const window = await openPage({ bridge: "drawing" });
      const other = desktop.shell.addressOfAppFile("other.html");
      await window.page.load(other);
      expect(goodbyes).toEqual([address]);
      window.close();
      await soon(() => window.isGone()).toBe(true);
      // By the time the window is gone the last notice must already have arrived, so this is not
      // polled.
      expect(goodbyes).toEqual([address, other]);
    });

    test("hear what the host pushes, while they listen", async () => {
      const { page } = await openPage({ bridge: "drawing" });
      // The listener's stop function is kept as a global because a later `evaluate` has to call
      // it; local names would end with this expression.
      await page.evaluate(
        "globalThis.heard = []; globalThis.stop = ondrel.onMenuAction((a) => heard.push(a))",
      );
      page.send("ondrel:menu", "save");
      await soon(() => page.evaluate("heard")).toEqual(["save"]);
      await page.evaluate("stop()");
      page.send("ondrel:menu", "open");
      expect(await page.evaluate("heard")).toEqual(["save"]);
    });

    test("stay as they are when their rule refuses a navigation or they ask for a window", async () => {
      const { page } = await openPage();
      const asked: string[] = [];
      const wanted: string[] = [];
      // Records each address it is asked about and allows those that begin with the app page's
      // own. The three navigations below do not, so they must be refused.
      page.setNavigationRule((to) => {
        asked.push(to);
        return to.startsWith(address);
      });
      page.onNewWindowRequest((to) => wanted.push(to));
      // The page draws a random mark whenever it loads. Finding the same one at the end proves
      // that the document was never replaced or reloaded.
      const mark = await page.evaluate("mark");
      // The timer lets `evaluate` return before the navigation starts, and `void` keeps the
      // timer's number out of the answer.
      await page.evaluate("void setTimeout(() => { location.href = 'https://example.org/x' })");
      await soon(() => asked).toEqual(["https://example.org/x"]);
      await page.evaluate("void setTimeout(() => { location.href = 'mailto:ada@example.org' })");
      await soon(() => asked).toHaveLength(2);
      await page.evaluate(
        "void setTimeout(() => { location.href = URL.createObjectURL(new Blob(['<p>Other'], { type: 'text/html' })) })",
      );
      await soon(() => asked).toHaveLength(3);
      expect(asked.slice(1)).toEqual(["mailto:ada@example.org", expect.stringMatching(/^blob:/)]);
      // A call of `window.open` and a click on a link with a `_blank` target must both end up in
      // `onNewWindowRequest`, in this order.
      await page.evaluate("window.open('https://example.org/new')");
      await page.evaluate(
        "document.body.innerHTML = '<a target=_blank href=https://example.org/link>x</a>'; document.querySelector('a').click()",
      );
      await soon(() => wanted).toEqual(["https://example.org/new", "https://example.org/link"]);
      expect([await page.evaluate("mark"), page.address()]).toEqual([mark, address]);
      // The host itself loads what it likes.
      await page.load("data:text/html,<title>Stopped</title>");
      // The data address does not begin with `address`, so the rule would refuse it if the page
      // had asked. The new title shows that the rule does not bind `load`.
      expect(await page.evaluate("document.title")).toBe("Stopped");
    });

    test("tell each start of a load, but no change of fragment", async () => {
      const { page } = await openPage();
      let starts = 0;
      // Registered after the first load, so the count starts at zero. Going to `#part` stays in
      // the same document and adds nothing, though `load` still resolves and the address changes;
      // the reload adds one.
      page.onLoadStart(() => {
        starts += 1;
      });
      await page.load(`${address}#part`);
      expect([starts, page.address()]).toEqual([0, `${address}#part`]);
      await page.evaluate("void setTimeout(() => location.reload())");
      await soon(() => starts).toBe(1);
    });

    test("come back after their process has died", async () => {
      const { page } = await openPage();
      const reasons: string[] = [];
      page.onProcessEnd(({ reason }) => reasons.push(reason));
      const never = page.evaluate("new Promise(() => {})");
      never.catch(() => {});
      // Not awaited, and its outcome ignored: the crash is observed through `onProcessEnd`
      // instead.
      page.load("chrome://crash").catch(() => {});
      await soon(() => reasons).toEqual(["crashed"]);
      await expect(never).rejects.toThrow();
      // Between the crash and the next load, code must fail promptly rather than wait for an
      // answer that cannot come.
      await expect(page.evaluate("1")).rejects.toThrow();
      await page.load(address);
      expect(await page.evaluate("1")).toBe(1);
    });

    test("print to PDF at the given size, without the menu bar", async () => {
      const { page } = await openPage({ menuBar: "shown" });
      const bytes = await page.printToPdf({
        printBackground: true,
        landscape: false,
        pageSize: { width: 36 * 25_400, height: 24 * 25_400 },
        margins: "none",
        preferCssPageSize: true,
      });
      const pdf = await PDFDocument.load(bytes);
      // PDF sizes are in points, 72 to the inch: 36 × 72 = 2592 and 24 × 72 = 1728. So 25,400
      // units of the requested size make one inch, which makes them micrometres. One sheet is
      // expected; the body already fills the viewport's height, so a printed menu bar could push
      // it onto a second.
      expect(pdf.getPages().map((sheet) => sheet.getSize())).toEqual([
        { width: 2592, height: 1728 },
      ]);
    });
  });
});

describe.each(desktops)("the life of $name", ({ start }) => {
  test("a window that stays keeps the program; else it ends after its last work", async () => {
    const { shell, end, hasExited } = await start();
    await shell.life.whenReady();
    const seen: string[] = [];
    shell.life.onBeforeQuit(() => seen.push("before quit"));
    // Returns a promise, so the exit has to wait for it. `void` drops the number that `push`
    // returns.
    shell.life.onExit(async () => void seen.push("last work"));
    const window = shell.openWindow(options);
    await window.page.load(shell.addressOfAppFile("index.html"));
    const letGo = window.onClose((attempt) => {
      seen.push("asked");
      attempt.hold();
    });
    shell.life.quit();
    // The first `quit()` tells the program's listener, then asks the window, which holds; the
    // program goes on. The second `quit()` starts over, so "before quit" is noted again, but with
    // the holder removed it runs through to the last work.
    expect([seen, window.isGone()]).toEqual([["before quit", "asked"], false]);
    letGo();
    shell.life.quit();
    await soon(hasExited).toBe(true);
    expect(seen).toEqual(["before quit", "asked", "before quit", "last work"]);
    expect(window.isGone()).toBe(true);
    // Exiting merely sets a flag in the test's desktop, so the browser and its temporary folder
    // still have to be cleared away here.
    await end();
  });
});
