/*
 * Runs the main window on a scripted desktop shell and checks what surrounds its page: placement,
 * navigation, links to the outside and recovery after the page dies. Each test starts its own
 * host, then plays the system's or the user's part through the shell and the page.
 */
import fs from "node:fs";
import path from "node:path";
import { expect, test } from "vitest";
import { settled, startedHost } from "../desktop/scripted/startedHost";

const MAIN_PAGE = "app:///index.html";

test("a window opens before its displays are known, and moves when they are", async () => {
  const { shell, main } = await startedHost({ displays: [] });
  const screen = { x: 0, y: 0, width: 1920, height: 1080 };
  shell.learnDisplays([
    { id: "1", primary: true, internal: false, bounds: screen, workArea: screen },
  ]);
  // The window is centred on the display: (1920 − 1440) / 2 = 240 and (1080 − 900) / 2 = 90.
  expect(main().bounds()).toEqual({ x: 240, y: 90, width: 1440, height: 900 });
});

test("the place is stored at once when the window closes, also when the close is then held", async () => {
  const { main, folder } = await startedHost();
  // Unsaved work makes the close guard hold the window open, yet the place must already be on
  // disk.
  main().page.globals.__ondrelIsDirty = () => true;
  main().setBounds({ x: 30, y: 4, width: 1200, height: 800 });
  main().close();
  expect(main().isGone()).toBe(false);
  const stored = fs.readFileSync(path.join(folder, "user-data", "window-bounds.json"), "utf8");
  expect(JSON.parse(stored)).toEqual({ x: 30, y: 25, width: 1200, height: 800 });
});

// The help page is refused although it shares the entry page's scheme and host. Query and fragment
// are cut off before comparing, so the last address is still the same page.
test.each([
  ["file:///Users/me/Plan.pdf", false],
  ["https://example.com/", false],
  ["app:///help/help.html", false],
  ["data:text/html,hello", false],
  [`${MAIN_PAGE}?again#top`, true],
])("a page that is led to %s goes there: %s", async (address, goes) => {
  const { main } = await startedHost();
  expect(await main().page.navigate(address)).toBe(goes);
});

test("only secure links of the page open in the system's browser", async () => {
  const { shell, main } = await startedHost();
  // The scheme is matched without regard to case, and the address is passed on as written.
  for (const address of ["HTTPS://example.com/a", "http://example.com", "file:///etc/passwd"]) {
    main().page.requestNewWindow(address);
  }
  expect(shell.externalAddresses).toEqual(["HTTPS://example.com/a"]);
});

test("a page that dies is loaded again once; then the user is told, and the copy stays", async () => {
  const { shell, main, recovery } = await startedHost();
  recovery.write();
  const { page } = main();
  // A clean exit causes no reload, so the single load is still the first one.
  page.die("clean-exit");
  expect(page.loads).toEqual([MAIN_PAGE]);
  // So a system ends a page when its memory runs out.
  page.die("killed");
  expect(page.loads).toEqual([MAIN_PAGE, MAIN_PAGE]);
  await settled();

  // The one reload is used up, so this death leads to the notice instead.
  page.die("crashed");
  await settled();
  expect(page.address()).toMatch(/^data:text\/html.*The%20drawing%20page%20stopped/);
  shell.openDialog()?.answer("OK");
  expect(await page.ask("ondrel:readRecovery")).toMatchObject({ ok: false, recovery: null });

  shell.life.quit();
  await settled();
  expect(shell.ended).toBe(true);
  // Quitting after the crash must not delete the copy, which still holds the user's work.
  expect(await recovery.exists()).toBe(true);
});
