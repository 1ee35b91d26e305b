/*
 * Drives the feed client through a stubbed global fetch and a spy in place of spawn, so no server
 * is asked and no program starts. A test gives clientOf a table of addresses and answers, then
 * reads back which addresses were asked, whether the credential went along, and whether a setup
 * program was run. The download itself is written to a real temporary folder, which lets a test
 * change the file between download and installation.
 */
import { createHash } from "node:crypto";
import fs from "node:fs";
import { join } from "node:path";
import { afterEach, expect, test, vi } from "vitest";
import { temporaryFolder } from "../../tests/fixtures/temporaryFolder";
import { createFeedClient } from "./feedClient";
import type { OfferedUpdate } from "./verifyDownload";

afterEach(() => void vi.unstubAllGlobals());

const FEED = "https://feed.example/app/";
const SETUP = "the setup program";
/**
 * Base64, because the client compares the description's sha512 with a base64 digest of the file.
 */
const checksum = createHash("sha512").update(SETUP).digest("base64");
const description = `version: 2.0.0
files:
  - url: setup.exe
    sha512: ${checksum}
`;

/** A client whose servers answer each address with a text, or lead on to another address. */
function clientOf(answers: Record<string, string | { to: string }>) {
  const asked: string[] = [];
  vi.stubGlobal("fetch", async (address: URL, { headers }: RequestInit) => {
    asked.push(`${address.href}${new Headers(headers).has("x-token") ? " with credential" : ""}`);
    // An address outside the table gets an empty answer with status 200, so a request nobody
    // expected shows up in the asked list.
    const answer = answers[address.href] ?? "";
    if (typeof answer === "string") return new Response(answer);
    return new Response(null, { status: 302, headers: { location: answer.to } });
  });
  const cacheFolder = join(temporaryFolder(), "download");
  const spawn = vi.fn();
  const target = { platform: "win32", arch: "x64" } as const;
  const parts = { target, version: "1.0.0", cacheFolder, spawn, quit: () => {} };
  const client = createFeedClient(parts);
  client.setFeedURL({ provider: "generic", url: FEED, requestHeaders: { "x-token": "secret" } });
  return { client, asked, spawn, file: join(cacheFolder, "setup.exe") };
}

test("each step of a redirect is encrypted, and only the feed's own server gets the credential", async () => {
  const { client, asked } = clientOf({
    [`${FEED}latest.yml`]: { to: "https://files.example/latest.yml" },
    "https://files.example/latest.yml": { to: "http://files.example/plain.yml" },
    "http://files.example/plain.yml": { to: "https://files.example/end.yml" },
  });
  // Each address is checked before it is fetched, so the http step is refused without being asked
  // and the third entry of the table is never reached.
  await expect(client.checkForUpdates()).rejects.toThrow("away from https");
  expect(asked).toEqual([`${FEED}latest.yml with credential`, "https://files.example/latest.yml"]);
});

test("a download that was exchanged after its check is not run", async () => {
  const { client, spawn, file } = clientOf({
    [`${FEED}latest.yml`]: description,
    [`${FEED}setup.exe`]: SETUP,
  });
  // The listener has to be there before downloadUpdate runs, since an emitter does not repeat past
  // events.
  const downloaded = new Promise<OfferedUpdate>((resolve) =>
    client.on("update-downloaded", resolve),
  );
  await client.checkForUpdates();
  await client.downloadUpdate();
  expect((await downloaded).downloadedFile).toBe(file);
  fs.writeFileSync(file, "another program");
  // The file is read and hashed again at this point, and the throw comes before spawn is reached.
  expect(() => client.quitAndInstall()).toThrow("checksum");
  expect(spawn).not.toHaveBeenCalled();
});
