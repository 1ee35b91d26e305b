/*
 * Drives the real electron-updater client over a made-up network: `request` records each address
 * asked for and answers with the next redirect, or with an error where the table ends. A check
 * thus shows which hops were reached, and which of them carried the credential.
 */
import { EventEmitter } from "node:events";
import { createRequire } from "node:module";
import { expect, test, vi } from "vitest";
import { temporaryFolder } from "../../../tests/fixtures/temporaryFolder";
import { loadElectronUpdater } from "./electronUpdater";

const electron = vi.hoisted(() => ({}));
vi.mock("electron", () => electron);

const feed = "https://feed.example/app/";
/** Where the servers lead each address */
const redirects: Readonly<Record<string, string>> = {
  [`${feed}latest.yml`]: "https://files.example/latest.yml",
  "https://files.example/latest.yml": "http://files.example/plain.yml",
};
let asked: string[] = [];

interface Sent {
  protocol: string;
  hostname: string;
  path: string;
  headers: Record<string, string>;
}

function request({ protocol, hostname, path, headers }: Sent) {
  // Without its query, the address can match a key of `redirects`.
  const address = `${protocol}//${hostname}${path.replace(/\?.*/, "")}`;
  asked.push(`${address}${new Headers(headers).has("x-feed-token") ? " with credential" : ""}`);
  const next = redirects[address];
  const sent = Object.assign(new EventEmitter(), { abort: () => {}, end: () => {} });
  // Deferred, so that the caller has the returned emitter and its listeners in place before an
  // event comes.
  setImmediate(() => {
    if (next) sent.emit("redirect", 302, "GET", next);
    else sent.emit("error", new Error("The end of the way"));
  });
  return sent;
}

test("the packaged client stays with https, and leaves the credential with its feed", async () => {
  const folder = temporaryFolder();
  const app = { getVersion: () => "1.0.0", getName: () => "Lumora", getPath: () => folder };
  Object.assign(electron, {
    app: { ...app, isPackaged: true, whenReady: async () => {}, once: () => {} },
    net: { request },
    session: { fromPartition: () => ({}) },
  });
  const require = createRequire(import.meta.url);
  const path = require.resolve("electron");
  // The client's own `require` bypasses `vi.mock`, so Node's cache must hold the object before the
  // client loads.
  require.cache[path] = { exports: electron } as NodeJS.Module;

  vi.spyOn(process, "platform", "get").mockReturnValue("win32");

  const client = await loadElectronUpdater();
  Object.assign(client, { logger: null }).on("error", () => {});
  const check = async (requestHeaders?: Record<string, string>) => {
    asked = [];
    client.setFeedURL({ provider: "generic", url: feed, requestHeaders });
    // The third hop, to plain http, throws in `safeRequest` before `request` runs, so `asked` ends
    // with two addresses.
    await expect(client.checkForUpdates()).rejects.toThrow("away from https");
    return asked;
  };
  expect(await check({ "X-Feed-Token": "secret" })).toEqual([
    `${feed}latest.yml with credential`,
    "https://files.example/latest.yml",
  ]);
  // The next feed may come without one.
  expect((await check())[0]).toBe(`${feed}latest.yml`);
});
