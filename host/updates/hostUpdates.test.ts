/*
 * Takes update checks through their whole course: the service's decision, the feed, the download,
 * the dialogs and the start of the setup program. The HTTP requests are real and go to a server on
 * this machine, while the shell and the started processes are scripted. A test sets up a copy with
 * installedCopy, begins a check, waits for its dialog with shownResult, and answers that dialog to
 * move on. The lists asked and started fill up as requests arrive and processes are launched, so
 * they show both what happened and in which order.
 */
import type { spawn } from "node:child_process";
import { createHash } from "node:crypto";
import { EventEmitter } from "node:events";
import fs from "node:fs";
import http from "node:http";
import type { AddressInfo } from "node:net";
import path from "node:path";
import { expect, onTestFinished, test, vi } from "vitest";
import { temporaryFolder } from "../../tests/fixtures/temporaryFolder";
import { createScriptedShell, type ScriptedShell } from "../desktop/scripted/scriptedShell";
import { settled } from "../desktop/scripted/startedHost";
import { createHostState } from "../hostState";
import { attachCloseGuard } from "../leaving/closeGuard";
import { createFeedClient } from "./feedClient";
import { createHostUpdates } from "./hostUpdates";

const SETUP = "The setup program of Lumora 2.0.0";
/**
 * The service hands this out with its decision, and the server answers 401 to a feed request
 * without it. A download therefore succeeds only if the header was passed on.
 */
const CREDENTIAL = { authorization: "Bearer for-this-check" };

/**
 * The callback is repeated until it stops throwing, for ten seconds at most, so whatever it does
 * must bear being done more than once.
 */
const soon = <Result>(check: () => Result) => vi.waitFor(check, { timeout: 10_000 });

test("a new version is downloaded, verified, and installed after the user's Restart", async () => {
  const { shell, updates, asked, started } = await installedCopy();
  updates.check("startup");
  expect((await shownResult(shell)).detail).toContain("Version 2.0.0 has been downloaded.");
  // A check from the start works unseen: even a complete download has opened no popup.
  expect(shell.windows).toHaveLength(0);
  expect(asked).toEqual(["/entitlement", "/feed/latest.yml", "/feed/Lumora-Setup-2.0.0.exe"]);

  shell.openDialog()?.answer("Restart");
  await soon(() => expect(shell.ended).toBe(true));
  // The status window is started before the setup program. The two last arguments show that the
  // installation is silent and that the program is to run again afterwards.
  expect(started).toEqual([
    expect.stringMatching(/powershell\.exe$/),
    expect.stringMatching(/Lumora-Setup-2\.0\.0\.exe --updated \/S --force-run$/),
  ]);
});

test("nothing is installed while the user has work to save", async () => {
  const { shell, updates, started, drawSomething } = await installedCopy();
  await drawSomething();
  updates.check("startup");
  await shownResult(shell);
  shell.openDialog()?.answer("Restart");
  expect((await shownResult(shell)).buttons).toContain("Don't Save");
  shell.openDialog()?.answer("Cancel");
  // The check is asked for again until one really begins, which may have to wait for the cancelled
  // restart to wind up. The two windows are the main window and the popup.
  await soon(() => {
    updates.check("menu");
    expect(shell.openWindows()).toHaveLength(2);
  });
  // The same version is offered again.
  expect((await shownResult(shell)).buttons).toEqual(["Restart", "Later"]);
  expect(started).toEqual([]);
});

test("a setup program that does not start leaves the program open, and asking again", async () => {
  const { shell, updates, started, drawSomething } = await installedCopy({ setupFails: true });
  const window = await drawSomething();
  updates.check("startup");
  await shownResult(shell);
  shell.openDialog()?.answer("Restart");
  await shownResult(shell);
  shell.openDialog()?.answer("Don't Save");
  expect((await shownResult(shell)).message).toBe(NOT_INSTALLED);
  // Both the status window and the setup program were tried; the second reported an error instead
  // of starting.
  expect(started).toHaveLength(2);
  expect(fs.readdirSync(shell.folders.temporary)).toEqual([]);
  shell.openDialog()?.answer("OK");
  // The "Don't Save" given for the failed update must not carry over to a later close, or the work
  // would be lost without a question.
  window.close();
  expect((await shownResult(shell)).buttons).toContain("Don't Save");
});

const COULD_NOT_CHECK = "Lumora couldn't check for updates.";
const NOT_INSTALLED = "Lumora didn't install the update.";
const NOT_AVAILABLE = "Updates are not available.";

/**
 * Each row names a case, what the server does differently, and the message expected. A file that
 * arrives whole but does not fit ends in NOT_INSTALLED, and a connection or service that fails
 * ends in COULD_NOT_CHECK. The 200 ms limits replace the client's 30 seconds, which would outlast
 * the ten seconds that the tests wait.
 */
const failures: [string, Partial<Server>, string][] = [
  ["another checksum", { checksum: sha512("something else") }, NOT_INSTALLED],
  ["a feed for macOS alone", { fileName: "Lumora-2.0.0.zip" }, NOT_INSTALLED],
  ["a download that breaks off", { download: (reply) => breakOff(reply) }, COULD_NOT_CHECK],
  [
    "a download that falls silent",
    { download: (reply) => reply.write("The"), silenceLimitMs: 200 },
    COULD_NOT_CHECK,
  ],
  ["a feed that never answers", { description: () => {}, silenceLimitMs: 200 }, COULD_NOT_CHECK],
  ["a feed without a description", { description: (reply) => answer(reply, 404) }, NOT_AVAILABLE],
  ["a service in trouble", { service: (reply) => answer(reply, 503) }, COULD_NOT_CHECK],
  ["a refusal", { service: (reply) => answer(reply, 200, '{"decision":"deny"}') }, NOT_AVAILABLE],
  ["no later version", { version: "1.0.0" }, "Lumora is up to date."],
];
test.each(failures)(
  "%s ends a check from the menu with one dialog",
  async (_name, server, told) => {
    const { shell, updates, started } = await installedCopy(server);
    updates.check("menu");
    // There is no wait here: the popup has to be open as soon as check returns.
    expect(shell.openWindows()).toHaveLength(1);
    expect((await shownResult(shell)).message).toBe(told);
    // The popup must be gone by the time the result is shown, so the user never has both.
    expect(shell.openWindows()).toHaveLength(0);
    expect(started).toEqual([]);
    // The next check is free to run.
    shell.openDialog()?.answer("OK");
    await soon(() => {
      updates.check("menu");
      expect(shell.openWindows()).toHaveLength(1);
    });
  },
);

test("nothing is asked of a feed that anyone on the way could change", async () => {
  const { shell, updates, asked } = await installedCopy({ feed: "http://updates.example/feed" });
  updates.check("menu");
  expect((await shownResult(shell)).message).toBe(NOT_AVAILABLE);
  // The service's answer is fetched, but the feed it names is not. The other tests also use plain
  // http, though only to 127.0.0.1.
  expect(asked).toEqual(["/entitlement"]);
});

test("a check from the menu joins the one that runs since the start", async () => {
  let finishDownload = () => {};
  const { shell, updates, asked } = await installedCopy({
    download(reply) {
      reply.writeHead(200, { "content-length": SETUP.length });
      // SETUP has 33 characters, and slice cuts 16.5 down to 16 in both calls, so the halves of 16
      // and 17 bytes join without a gap. The full length was announced, which keeps the client
      // waiting for the rest.
      reply.write(SETUP.slice(0, SETUP.length / 2));
      finishDownload = () => reply.end(SETUP.slice(SETUP.length / 2));
    },
  });
  updates.check("startup");
  // The third request is the download. The server notes it and calls download in the same turn, so
  // finishDownload is already the real one once this passes.
  await soon(() => expect(asked).toHaveLength(3));
  // Repeated calls must still leave a single popup, and its title shows that it took up the
  // running download.
  await soon(() => {
    updates.check("menu");
    expect(shell.openWindows().map((popup) => popup.title)).toEqual(["Downloading update…"]);
  });
  finishDownload();
  expect((await shownResult(shell)).buttons).toEqual(["Restart", "Later"]);
  expect(shell.openWindows()).toHaveLength(0);
  expect(shell.shownDialogs).toHaveLength(1);
  // A second check of its own would have asked the service and the feed again.
  expect(asked).toHaveLength(3);
});

test("a copy that is not installed asks nobody", async () => {
  const { shell, updates, asked } = await installedCopy({ packaged: false });
  updates.check("startup");
  updates.check("menu");
  expect((await shownResult(shell)).message).toBe("Check for updates from the installed app.");
  // Two checks but one dialog: the one from the start stays silent, and only the menu is answered.
  expect(shell.shownDialogs).toHaveLength(1);
  expect(asked).toEqual([]);
});

/**
 * Everything a test can change about the service and the feed. The handlers receive only the
 * reply, and one that never ends it plays a server that has gone silent.
 */
interface Server {
  version: string;
  fileName: string;
  checksum: string;
  feed: string;
  service(reply: http.ServerResponse): void;
  description(reply: http.ServerResponse): void;
  download(reply: http.ServerResponse): void;
  /** How long the program bears a silent server; on a busy machine, every server is silent at times. */
  silenceLimitMs?: number;
}

/** Version 1.0.0 on Windows, with a service and a feed on this machine that offer 2.0.0. */
async function installedCopy({
  packaged = true,
  setupFails = false,
  ...changes
}: Partial<Server> & { packaged?: boolean; setupFails?: boolean } = {}) {
  const folder = temporaryFolder();
  // A check that the test began last still writes its id, which would bring the folder back.
  onTestFinished(settled);
  const shell = createScriptedShell({ platform: "win32", packaged, folder });
  shell.folders.pinUserData(folder);
  fs.mkdirSync(shell.folders.temporary);

  const asked: string[] = [];
  const address = await serve(changes, asked);
  const started: string[] = [];
  // Stands in for spawn both in the host's updates and in the feed client, so one list holds every
  // start in order. For the status window only the command is noted, without its arguments.
  const startProcess = ((command: string, args: string[]) => {
    const isStatusWindow = command.endsWith("powershell.exe");
    started.push(isStatusWindow ? command : [command, ...args].join(" "));
    const child = Object.assign(new EventEmitter(), { unref() {}, kill: () => true });
    // Put off to a later turn, because the caller can attach its listeners only after spawn has
    // returned. An "error" event without a listener would throw.
    setImmediate(() => {
      // The status window cannot come on screen here, and the update goes on without it.
      if (isStatusWindow) child.emit("exit", 1);
      else if (setupFails) child.emit("error", new Error("EACCES"));
      else child.emit("spawn");
    });
    return child;
  }) as unknown as typeof spawn;

  const state = createHostState();
  const removeRecoveryCopy = async () => {};
  const updates = await createHostUpdates({
    shell,
    state,
    fs,
    userData: folder,
    removeRecoveryCopy,
    updateService: address,
    spawn: startProcess,
    loadUpdateClient: async () =>
      createFeedClient({
        target: { platform: "win32", arch: "x64" },
        version: shell.version,
        cacheFolder: path.join(folder, "download"),
        spawn: startProcess,
        // Reached only after the setup program has reported its start; this is what sets
        // shell.ended in the test of a full update.
        quit: () => shell.life.quit(),
        silenceLimitMs: changes.silenceLimitMs,
      }),
  });
  /** A main window whose page holds unsaved work */
  const drawSomething = async () => {
    // Becomes the main window of the state, so a restart has to get past its close guard, which
    // finds a page that reports unsaved work.
    const window = shell.openWindow({ title: "", width: 1, height: 1, background: "#000000" });
    state.mainWindow = window;
    await window.page.load("app:///index.html");
    window.page.globals.__ondrelIsDirty = () => true;
    attachCloseGuard(window, { shell, state, removeRecoveryCopy });
    return window;
  };
  return { shell, updates, asked, started, drawSomething };
}

async function serve(changes: Partial<Server>, asked: string[]): Promise<string> {
  // The handler uses offer, which is declared further down because its feed needs the port. That
  // works since no request can come before serve has returned the address.
  const server = http.createServer((request, reply) => {
    asked.push(request.url ?? "");
    if (request.method === "POST") return offer.service(reply);
    if (request.headers.authorization !== CREDENTIAL.authorization) return answer(reply, 401);
    return request.url?.endsWith(".yml") ? offer.description(reply) : offer.download(reply);
  });
  // Port 0 lets the system pick a free one, so tests running side by side do not collide.
  await new Promise<void>((resolve) => server.listen(0, "127.0.0.1", resolve));
  onTestFinished(() => {
    // Closing the server alone would leave the connections of unfinished replies open.
    server.closeAllConnections();
    server.close();
  });
  const address = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  // The changes are spread last and so win over the defaults. The default handlers read offer only
  // when they answer, so a changed feed, version or checksum shows in their replies too.
  const offer: Server = {
    version: "2.0.0",
    fileName: "Lumora-Setup-2.0.0.exe",
    checksum: sha512(SETUP),
    feed: `${address}/feed`,
    service: (reply) =>
      answer(
        reply,
        200,
        JSON.stringify({ decision: "allow", feedUrl: offer.feed, requestHeaders: CREDENTIAL }),
      ),
    description: (reply) => answer(reply, 200, describe(offer)),
    download: (reply) => answer(reply, 200, SETUP),
    ...changes,
  };
  return address;
}

function describe({ version, fileName, checksum }: Server): string {
  // The client takes the version, the url and the sha512 from this; it has to pass over size and
  // releaseDate without stumbling.
  return `version: ${version}
files:
  - url: ${fileName}
    sha512: ${checksum}
    size: ${SETUP.length}
releaseDate: '2027-01-01T10:00:00.000Z'
`;
}

function answer(reply: http.ServerResponse, status: number, body = ""): void {
  reply.writeHead(status).end(body);
}

/**
 * Announces 33 bytes, sends 9 and then drops the connection, so the client cannot take the body
 * for complete. The short delay gives the first bytes time to arrive.
 */
function breakOff(reply: http.ServerResponse): void {
  reply.writeHead(200, { "content-length": SETUP.length });
  reply.write("The setup");
  setTimeout(() => reply.destroy(), 20);
}

function sha512(text: string): string {
  return createHash("sha512").update(text).digest("base64");
}

/**
 * Throwing makes the wait go on until a message dialog is open. The dialog is left unanswered, so
 * the test can still choose a button through shell.openDialog().
 */
async function shownResult(shell: ScriptedShell) {
  const dialog = await soon(() => {
    const open = shell.openDialog();
    if (open?.kind !== "message") throw new Error("No result yet");
    return open;
  });
  return dialog.options;
}
