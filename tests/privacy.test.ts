/*
 * Puts a small shell script in the browser's place, which starts the real Chromium with its
 * arguments unchanged and one more that writes a network log. The program then runs untouched for
 * a while and is ended, and the log is searched for name lookups and TCP connections.
 */
import { chmodSync, readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { afterEach, expect, test, vi } from "vitest";
import { findChromium } from "../scripts/findChromium.mjs";
import { RunningProgram } from "./fixtures/runningProgram";
import { temporaryFolder } from "./fixtures/temporaryFolder";

interface NetworkLog {
  constants: { logEventTypes: Record<string, number> };
  events: { type: number }[];
}

afterEach(() => vi.unstubAllEnvs());

test.skipIf(process.platform === "win32")("the program speaks to no server by itself", async () => {
  const folder = temporaryFolder();
  const [browser, log] = [join(folder, "browser"), join(folder, "network.json")];
  writeFileSync(browser, `#!/bin/sh\nexec "${findChromium()}" "--log-net-log=${log}" "$@"\n`);
  chmodSync(browser, 0o755);
  vi.stubEnv("LUMORA_CHROMIUM", browser);
  const program = await RunningProgram.start(join(folder, "user-data"));
  await expect.poll(() => program.text()).toContain("Open");
  // Without the rule against it, the browser looks for its maker's servers in its first second.
  await new Promise((resolve) => setTimeout(resolve, 2000));
  // The browser must be gone before the log is read: until it closes the file, the JSON may lack
  // its end.
  await program.end();

  const text = readFileSync(log, "utf8");
  const { constants, events } = JSON.parse(text) as NetworkLog;
  const count = (name: string) =>
    events.filter(({ type }) => type === constants.logEventTypes[name]).length;
  // An event name that the log doesn't know also counts as 0. This line shows that requests were
  // logged at all, so that the zeros below mean something.
  expect(count("REQUEST_ALIVE")).toBeGreaterThan(0);
  expect([count("HOST_RESOLVER_MANAGER_JOB"), count("TCP_CONNECT")]).toEqual([0, 0]);
});
