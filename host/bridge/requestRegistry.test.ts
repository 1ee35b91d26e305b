/*
 * Sends requests from a page at a foreign address and compares each reply with the refusal
 * expected for its channel. One-way messages follow, which give no reply, so the test then looks
 * for their effects: no dialog shown and nothing written to the folder.
 */
import { readdirSync } from "node:fs";
import { expect, test } from "vitest";
import { NOT_FROM_APP } from "../../src/foundations/model/files/bridgeContract";
import { startFileHost } from "../../tests/fixtures/fileHost";

/**
 * The shapes build on each other: an open adds content to a save's reply, while a plain write has
 * neither canceled nor path. A null field must be listed, because toEqual tells null from a
 * missing property.
 */
const failedSave = { ok: false, canceled: false, path: null, error: NOT_FROM_APP };
const failedOpen = { ...failedSave, content: null };
const failedWrite = { ok: false, error: NOT_FROM_APP };
const somewhere = "/drawings/Hall.lumo";

/**
 * Channels whose reply has no place for an error sentence answer with an empty value instead, such
 * as false, an empty list or an empty object. A new channel needs a row of its own, since nothing
 * here derives the rows from the contract.
 */
const refusals: [channel: string, values: unknown[], reply: unknown][] = [
  ["ondrel:appInfo", [], { version: "", platform: "linux", home: "" }],
  ["ondrel:whatsNewOnLaunch", [], { show: false, version: "" }],
  ["ondrel:recentProjects", [], []],
  ["ondrel:rememberRecentProject", [somewhere], false],
  ["ondrel:forgetRecentProject", [somewhere], false],
  ["ondrel:readPageViews", [somewhere], {}],
  ["ondrel:writePageViews", [somewhere, {}], false],
  ["ondrel:openProjectAt", [somewhere], failedOpen],
  ["ondrel:openProject", [], failedOpen],
  ["ondrel:saveProject", [{ path: somewhere, content: "x" }], failedSave],
  ["ondrel:saveProjectAs", [{ content: "x" }], failedSave],
  ["ondrel:exportDxf", [{ content: "x" }], failedSave],
  ["ondrel:exportLibrary", [{ content: "x" }], failedSave],
  ["ondrel:readStandardLogo", [], { ...failedWrite, dataUrl: null }],
  ["ondrel:readStandardSheetLayout", [], { ...failedWrite, layout: null }],
  ["ondrel:readStandardTitleBlockSettings", [], { ...failedWrite, settings: null }],
  ["ondrel:readTitleBlockLibrary", [], { ...failedWrite, library: null }],
  ["ondrel:writeStandardLogo", ["data:image/png;base64,AA"], failedWrite],
  [
    "ondrel:writeStandardSheetLayout",
    [{ pageSize: "LETTER", orientation: "portrait" }],
    failedWrite,
  ],
  ["ondrel:writeStandardTitleBlockSettings", [{ show: true }], failedWrite],
  ["ondrel:writeTitleBlockLibrary", [{ version: 1, templates: [] }], failedWrite],
  ["ondrel:readRecovery", [], { ...failedWrite, recovery: null }],
  ["ondrel:writeRecovery", [{ content: "x" }], failedWrite],
  ["ondrel:clearRecovery", [], failedWrite],
  ["ondrel:keepRecovery", [], failedWrite],
  ["ondrel:readUserLibraries", [], { ...failedWrite, data: null, path: null }],
  ["ondrel:writeUserLibraries", [{ libraries: [] }], { ...failedWrite, path: null }],
  ["ondrel:backupLegacyUserLibraries", ["lmlib-1", "x"], { ...failedWrite, path: null }],
];

test("a page that took the drawing page's place reads, writes and opens nothing", async () => {
  const { page, shell, folder } = await startFileHost();
  await page.load("https://example.com/index.html");
  for (const [channel, values, reply] of refusals) {
    // The one request that goes by the window and not by the address is sent from another window.
    const sender =
      channel === "ondrel:whatsNewOnLaunch"
        ? shell.openWindow({ title: "", width: 1, height: 1, background: "#000000" }).page
        : page;
    // The second argument names the channel when a row fails, which the loop would otherwise hide.
    expect(await sender.ask(channel, ...values), channel).toEqual(reply);
  }
  page.tell("ondrel:writeRecoveryNow", { content: "x" });
  page.tell("ondrel:writePageViewsNow", somewhere, {});
  // Nobody can await a one-way message, so this gives the handlers a turn of the event loop before
  // their effects are looked for.
  await new Promise(setImmediate);
  // A handler that asked the user first and refused afterwards could still give the right reply,
  // so dialogs are checked apart from the replies.
  expect(shell.shownDialogs).toEqual([]);
  expect(readdirSync(folder)).toEqual([]);
});
