/*
 * Reads the menu that the host has built and clicks its items on a scripted desktop. The checks
 * cover the layout on macOS and Windows, and where a command goes when the guide or no window is
 * in front.
 */
import { expect, test } from "vitest";
import type { MenuItem } from "../desktop/desktopShell";
import { settled, startedHost } from "../desktop/scripted/startedHost";

/** A menu as the user reads it, with roles by their name. */
const readMenu = (items: MenuItem[]): string[] =>
  items.map((item) => {
    if (item.kind === "separator") return "-";
    return "role" in item ? `(${item.role})` : item.label;
  });

test("each platform finds leaving and updates where it expects them", async () => {
  const mac = (await startedHost({ platform: "darwin" })).shell.menu;
  const windows = (await startedHost({ platform: "win32" })).shell.menu;
  const items = (menu: MenuItem[], label: string) => {
    // A label that is not found gives an empty list, so a missing menu shows up as a failed
    // comparison.
    const found = menu.find((item) => item.kind === "menu" && item.label === label);
    return found?.kind === "menu" ? readMenu(found.items) : [];
  };
  expect(readMenu(mac)).toEqual(["Lumora", "File", "Edit", "View", "Window", "Help"]);
  expect(readMenu(windows)).toEqual(["File", "Edit", "View", "Window", "Help"]);
  expect(items(mac, "Lumora").slice(0, 3)).toEqual(["(about)", "Check for Updates…", "-"]);
  expect(items(mac, "File").at(-1)).toBe("(close)");
  expect(items(windows, "File").at(-1)).toBe("(quit)");
  expect(items(mac, "Help").at(-1)).toBe("What's New in This Version");
  expect(items(windows, "Help").slice(-2)).toEqual(["-", "Check for Updates…"]);
});

test("commands reach the drawing page also while the guide has the focus", async () => {
  const { shell, main } = await startedHost({ platform: "darwin" });
  shell.chooseMenu("Help", "What's New in This Version");
  await settled();
  const guide = shell.windows.at(-1);
  // The anchor is the version 1.0.0 with hyphens for its dots.
  expect(guide?.page.loads).toEqual(["app:///help/help.html#whats-new/1-0-0"]);
  expect(shell.focusedWindow()).toBe(guide);

  // Menu actions go to the main window of the host's state, not to the focused one.
  shell.chooseMenu("File", "Print…");
  expect(main().page.received).toEqual([["ondrel:menu", "printSheet"]]);
  expect(guide?.page.received).toEqual([]);

  main().close();
  await settled();
  shell.chooseMenu("File", "New Project…");
  // The click opens nothing, and the guide has closed together with the main window.
  expect(shell.openWindows()).toEqual([]);
});

test("Undo is the drawing's, unless a text field or the guide has the focus", async () => {
  const { shell, main } = await startedHost({ platform: "win32" });
  const menu = shell.menu.find((item) => item.kind === "menu" && item.label === "Edit");
  const undo = menu?.kind === "menu" ? menu.items[0] : undefined;
  const isTaken = () => (undo?.kind === "edit" ? undo.obeyed() : null);
  // The page's answers in turn: the first undo is obeyed by the drawing, the second is not and is
  // left to the text field.
  const answers = [true, false];
  const { globals } = main().page;
  globals.__ondrelEditCommand = (command: string) => command === "undo" && answers.shift();
  expect([await isTaken(), await isTaken()]).toEqual([true, false]);

  // The page would now accept anything, so the false below comes from the focus check, before the
  // page is asked.
  globals.__ondrelEditCommand = () => true;
  shell.chooseMenu("Help", "Lumora Help");
  await settled();
  expect(await isTaken()).toBe(false);
});
