/*
 * Checks the single-instance lock with real sockets in a temporary folder: who gets it, what the
 * holder hears, and how a launch gets past a holder that is leaving or was killed. Most launches
 * run inside the test process itself; only the killed holder needs a process of its own.
 */
import { spawnSync } from "node:child_process";
import { readdirSync, utimesSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { beforeEach, expect, test } from "vitest";
import { temporaryFolder } from "../../../tests/fixtures/temporaryFolder";
import type { SecondLaunch } from "../desktopShell";
import { takeInstanceLock } from "./singleInstance";

let userData: string;
beforeEach(() => {
  userData = temporaryFolder();
});

const launch = (name: string): SecondLaunch => ({ argv: [name], workingFolder: "/", data: null });

test("the first copy holds the lock and hears what a second one was started with", async () => {
  const heard: SecondLaunch[] = [];
  const second = { argv: ["Hall ä.lumo"], workingFolder: "/work", data: { build: "b2" } };
  // The new length is at least 1, so the handler records the launch and also returns true, which
  // the second copy receives as "heard".
  const hear = (told: SecondLaunch) => heard.push(told) > 0;
  expect(await takeInstanceLock(userData, launch("first"), hear)).not.toBeNull();
  expect(await takeInstanceLock(userData, second, () => true)).toBeNull();
  expect(heard).toEqual([second]);
});

test("a launch that meets a copy on its way out waits for its end, and then starts", async () => {
  const leaving = await takeInstanceLock(userData, launch("leaving"), () => false);
  // Neither null nor a lock, so it shows that the promise is still open.
  let next: unknown = "waits";
  const starting = takeInstanceLock(userData, launch("next"), () => true).then((lock) => {
    next = lock;
  });
  // Long enough for several rounds, as a launch told "leaving" asks again after 50 ms.
  await new Promise((resolve) => setTimeout(resolve, 200));
  expect(next).toBe("waits");
  leaving?.release();
  await starting;
  expect(next).not.toBeNull();
});

/** As a copy leaves it that was killed */
function leaveDeadSocket(): void {
  const socket = join(userData, "instance.sock");
  // SIGKILL gives the server no chance to remove its socket file, as a normal close would.
  const holdAndDie = `require("net").createServer().listen(${JSON.stringify(socket)},
    () => process.kill(process.pid, "SIGKILL"))`;
  spawnSync(process.execPath, ["-e", holdAndDie]);
}

test.runIf(process.platform !== "win32")(
  "a launch takes over after a crash, also when the clock was set back since",
  async () => {
    leaveDeadSocket();
    const mark = join(userData, "instance.sock.takeover");
    writeFileSync(mark, "");
    // In seconds, as utimes expects. The mark's age comes out as a whole day, far over the limit
    // of 3000 ms, only because its sign is dropped; a negative age would keep the launch waiting.
    const tomorrow = Date.now() / 1000 + 86_400;
    utimesSync(mark, tomorrow, tomorrow);
    expect(await takeInstanceLock(userData, launch("next"), () => true)).not.toBeNull();
  },
);

test.runIf(process.platform === "linux")(
  "a folder with a long path is held within it, not where other users could be first",
  async () => {
    // The added name alone has 120 characters, over the 100 bytes allowed for a socket path.
    userData = join(userData, "long".repeat(30));
    const heard: SecondLaunch[] = [];
    await takeInstanceLock(userData, launch("first"), (told) => heard.push(told) > 0);
    expect(readdirSync(userData)).toEqual(["instance.sock"]);
    expect(await takeInstanceLock(userData, launch("second"), () => true)).toBeNull();
    expect(heard).toEqual([launch("second")]);
  },
);

test.runIf(process.platform !== "win32")(
  "of many launches at once after a killed copy, exactly one takes over and hears the others",
  async () => {
    leaveDeadSocket();
    const heard: string[] = [];
    const names = Array.from({ length: 12 }, (_, index) => `copy ${index}`);
    const results = await Promise.all(
      names.map((name) =>
        takeInstanceLock(userData, launch(name), ({ argv }) => heard.push(argv[0] ?? "") > 0),
      ),
    );
    expect(results.filter(Boolean)).toHaveLength(1);
    // Losers have null as their result. Both sides are sorted because the order of arrival is
    // open.
    expect(heard.sort()).toEqual(names.filter((_, index) => !results[index]).sort());
  },
);
