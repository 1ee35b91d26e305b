import type { spawn } from "node:child_process";
import { EventEmitter } from "node:events";
import fs from "node:fs";
import path from "node:path";
import { expect, test, vi } from "vitest";
import { temporaryFolder } from "../../tests/fixtures/temporaryFolder";
import {
  handoverPath,
  markRelaunchOpened,
  type RelaunchStatusOptions,
  startRelaunchStatus,
} from "./relaunchStatus";

const helpers = import.meta.dirname;

test("the macOS window gets all that it needs in a folder of its own", () => {
  const { options, started, temporary, userData } = launchOptions("darwin");
  const status = startRelaunchStatus(options);
  // The window's folder has a random ending, so it is found by listing its parent. If nothing was
  // made, the empty default lets the next expectation fail.
  const [folder = ""] = fs.readdirSync(temporary).map((name) => path.join(temporary, name));
  expect(status?.tempDir).toBe(folder);
  expect(started).toEqual([
    {
      command: "/usr/bin/osascript",
      args: ["-l", "JavaScript", path.join(folder, "status.js"), path.join(folder, "config.json")],
      how: { detached: true, stdio: "ignore" },
    },
  ]);
  expect(fs.readFileSync(path.join(folder, "status.js"))).toEqual(
    fs.readFileSync(options.helperPath),
  );
  // The icon path must point at the copy inside the folder, not at the original from the options.
  expect(readJson(path.join(folder, "config.json"))).toMatchObject({
    version: "2.12.0",
    iconPath: path.join(folder, "icon.icns"),
    tempDir: folder,
  });
  expect(readJson(handoverPath(userData))).toEqual({
    token: "run-1",
    version: "2.12.0",
    fromVersion: "2.11.6",
    startedAt: 1000,
  });

  status?.stop();
  expect(fs.readdirSync(temporary)).toEqual([]);
  expect(fs.existsSync(handoverPath(userData))).toBe(false);
});

test("stopping leaves the record of a later update alone", () => {
  const { options, userData } = launchOptions("darwin");
  const earlier = startRelaunchStatus(options);
  startRelaunchStatus({ ...options, token: "run-2" });
  // Both runs write the same record file, so by now it holds run-2. The earlier handle compares
  // tokens before it removes the record, and run-1 does not match.
  earlier?.stop();
  expect(readJson(handoverPath(userData))).toMatchObject({ token: "run-2" });
});

// A version that cannot be displayed is turned down before the temporary folder is made, which is
// why not even an empty folder may remain.
test.each([undefined, "", "latest", "2.12.0; rm -rf /"])(
  "no window starts for the version %j",
  (version) => {
    const { options, started, temporary, userData } = launchOptions("darwin");
    expect(startRelaunchStatus({ ...options, version })).toBeNull();
    expect(started).toEqual([]);
    expect(fs.readdirSync(temporary)).toEqual([]);
    expect(fs.existsSync(handoverPath(userData))).toBe(false);
  },
);

test("the Windows window is waited for until it shows, fails, or takes too long", async () => {
  const { options, child } = launchOptions("win32");
  const status = startRelaunchStatus({ ...options, setupPath: "C:\\setup.exe" });
  if (!status) throw new Error("The window did not start.");
  expect(readJson(path.join(status.tempDir, "config.json"))).toMatchObject({
    setupPath: "C:\\setup.exe",
    lateMs: 60_000,
    text: { opening: { title: "Opening Lumora…" } },
  });
  // 20 ms is shorter than the polling step of 100 ms, so only the immediate first look happens
  // before the time is up.
  expect(await status.shown(20)).toBe(false);
  // Exit code 0 does not count as a failure, because the started process may end while the window
  // itself lives on in a second one.
  child.emit("exit", 0);
  fs.writeFileSync(path.join(status.tempDir, "shown"), "shown");
  expect(await status.shown()).toBe(true);
  // The file is looked at before the failure flag. If it stayed, shown would still answer true
  // after the exit with code 1.
  fs.rmSync(path.join(status.tempDir, "shown"));
  child.emit("exit", 1);
  expect(await status.shown()).toBe(false);
});

/**
 * The limit itself still counts as fresh: a record from 1000 looked at 1,800,000 ms later is
 * marked, while an age of 1,800,001 ms removes it. Text that is cut off, or that parses to
 * something other than a record, is removed whatever the time.
 */
const HALF_AN_HOUR = 30 * 60_000;
test.each([
  ["none", null, 0],
  ["marked", '{"token":"a","startedAt":1000}', 1000 + HALF_AN_HOUR],
  ["already", '{"token":"a","startedAt":1000,"opened":"2.12.0"}', 5000],
  ["removed", '{"token":"a","startedAt":0}', HALF_AN_HOUR + 1],
  ["removed", '{"token":"a","star', 0],
  ["removed", "null", 0],
])("a new copy leaves the hand-over record %s", (outcome, record, now) => {
  const { userData } = launchOptions("darwin");
  // A null record means that no file is written at all, which is the case for "none".
  if (record) fs.writeFileSync(handoverPath(userData), record);
  expect(markRelaunchOpened({ fs, userData, version: "2.12.0", now })).toBe(outcome);
  expect(fs.existsSync(handoverPath(userData))).toBe(outcome === "marked" || outcome === "already");
  if (outcome === "marked") {
    expect(readJson(handoverPath(userData))).toMatchObject({ opened: "2.12.0", openedAt: now });
  }
});

/**
 * The two folders are kept apart so that a listing of the temporary one shows nothing but what the
 * launch made. Both must exist beforehand, since the launch creates neither.
 */
function launchOptions(platform: "darwin" | "win32") {
  const folder = temporaryFolder();
  const [userData, temporary] = [path.join(folder, "user-data"), path.join(folder, "temporary")];
  fs.mkdirSync(userData);
  fs.mkdirSync(temporary);
  const iconPath = path.join(folder, "icon.icns");
  fs.writeFileSync(iconPath, "icon");
  // A bare emitter is enough for a child process here: the launch listens for error and exit and
  // calls unref, and stop calls kill.
  const child = Object.assign(new EventEmitter(), { unref() {}, kill: vi.fn() });
  const started: unknown[] = [];
  const options: RelaunchStatusOptions = {
    platform,
    version: "2.12.0",
    fromVersion: "2.11.6",
    appPath: "/Applications/Lumora.app",
    appPid: 42,
    bundleId: "com.kestrin",
    userData,
    iconPath,
    helperPath: path.join(helpers, `relaunchStatusHelper.${platform === "darwin" ? "js" : "ps1"}`),
    fs,
    spawn: ((command: string, args: string[], how: object) => {
      started.push({ command, args, how });
      return child;
    }) as unknown as typeof spawn,
    tmpdir: temporary,
    now: () => 1000,
    token: "run-1",
  };
  return { options, started, child, userData, temporary };
}

function readJson(file: string): unknown {
  return JSON.parse(fs.readFileSync(file, "utf8"));
}
