/*
 * Runs the guide window inside the whole host on a scripted desktop: pages send messages, and the
 * tests read what the windows received or loaded and what was passed to the outside. openGuide
 * brings the first three tests to the same start, with the main window first and the guide second.
 * The Windows cases ask navigationAction directly, because it takes the platform as an argument.
 */
import { expect, test } from "vitest";
import { settled, startedHost } from "../desktop/scripted/startedHost";
import { navigationAction } from "./helpWindow";

const GUIDE = "app:///help/help.html";

async function openGuide(page: string) {
  const host = await startedHost({ platform: "darwin" });
  host.main().page.tell("ondrel:openHelp", { page });
  await settled();
  // A closed window keeps its place in this list, so a guide that is opened again is windows[2].
  const guide = host.shell.windows[1];
  if (!guide) throw new Error("The guide did not open.");
  return { ...host, guide };
}

test("there is one guide window; it goes where it is sent and returns to its last page", async () => {
  const { shell, main, guide } = await openGuide("Quickstart!");
  expect(guide.page.loads).toEqual([`${GUIDE}#quickstart`]);
  expect(guide.visible).toBe(true);

  // The guide still loads, and would miss where it is sent next.
  main().page.tell("ondrel:openHelp", { page: "wires", anchor: "Combine!" });
  expect(guide.page.received).toEqual([]);
  // The guide's first report of its page releases the waiting "#wires/combine". The second makes
  // "wires" the last page, and a request that names no page leads there.
  guide.page.tell("help:at", "quickstart");
  guide.page.tell("help:at", "wires");
  main().page.tell("ondrel:openHelp", {});
  expect(guide.page.received).toEqual([
    ["help:navigate", "#wires/combine"],
    ["help:navigate", "#wires"],
  ]);

  guide.close();
  shell.chooseMenu("Help", "Lumora Help");
  expect(shell.windows).toHaveLength(3);
  expect(shell.windows[2]?.page.loads).toEqual([`${GUIDE}#wires`]);
  main().close();
  await settled();
  expect(shell.openWindows()).toEqual([]);
});

test("each page may do its own part only", async () => {
  const { shell, main, guide } = await openGuide("wires");
  // Of the label's 200 letters, 80 arrive; mode and target pass unchanged.
  const request = { mode: "open", target: "library", label: "x".repeat(200) };
  main().page.tell("help:show", request);
  expect(main().page.received).toEqual([]);
  guide.page.tell("help:show", request);
  expect(main().page.received).toEqual([["help:showInApp", { ...request, label: "x".repeat(80) }]]);
  expect(shell.focusedWindow()).toBe(main());

  guide.page.tell("ondrel:openHelp", { page: "plates" });
  expect(guide.page.received).toEqual([]);
  expect(await guide.page.ask("help:info")).toEqual({ version: "1.0.0", title: "Lumora Help" });
  expect(await main().page.ask("help:info")).toEqual({ version: "", title: "Lumora Help" });
});

// The columns are the address, whether the guide itself goes there, and what is opened outside.
// False with an empty list means that the link leads nowhere.
test.each([
  [`${GUIDE}#plates`, true, []],
  ["https://example.com/", false, ["https://example.com/"]],
  ["mailto:help@example.com", false, ["mailto:help@example.com"]],
  ["http://example.com/", false, []],
  ["app:///index.html", false, []],
])("a link of the guide to %s", async (address, staysInside, outside) => {
  const { shell, guide } = await openGuide("wires");
  expect(await guide.page.navigate(address)).toBe(staysInside);
  expect(shell.externalAddresses).toEqual(outside);
});

test.each([
  [
    "https://app.lumora.invalid/help/help.html",
    "https://app.lumora.invalid/help/wires.html",
    "cancel",
  ],
  ["https://app.lumora.invalid/help/help.html", "https://example.com/", "external"],
  ["file:///c:/Lumora/help/help.html", "file:///C:/Lumora/help/help.html#wires", "allow"],
  ["file:///c:/Lumora/help/help.html", "file:///C:/Lumora/index.html", "cancel"],
] as const)("on Windows, the guide at %s may lead to %s: %s", (guide, address, action) => {
  expect(navigationAction(address, guide, "win32")).toBe(action);
});
