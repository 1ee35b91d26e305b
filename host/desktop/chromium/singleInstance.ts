import { createHash } from "node:crypto";
import { chmodSync, closeSync, constants, mkdirSync, openSync, rmSync, statSync } from "node:fs";
import { connect, createServer } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { errorCode } from "../../files/fileFailures";
import type { SecondLaunch } from "../desktopShell";

const ANSWER_LIMIT_MS = 5000;
/** Taking over from a dead holder takes milliseconds; an older mark was left by another death. */
const TAKEOVER_LIMIT_MS = 3000;
/** Sockets have short names only: beyond this, some systems cut the path. */
const LONGEST_SOCKET_PATH = 100;

/** Held by the only copy of a user-data folder, until it has ended or lets go. */
export interface InstanceLock {
  release(): void;
}

/** False when the holder is about to end, and can't do anything for the launch any more. */
type LaunchHandler = (launch: SecondLaunch) => boolean;

/** How soon to look again whether a holder that is ending has ended. */
const LOOK_AGAIN_MS = 50;

/**
 * Takes the lock of a user-data folder: a socket on which only this copy listens. When another one
 * holds it, that copy is told of this launch, and the result is null. Fails when the folder takes no
 * socket.
 */
export async function takeInstanceLock(
  userData: string,
  launch: SecondLaunch,
  onSecondLaunch: LaunchHandler,
): Promise<InstanceLock | null> {
  mkdirSync(userData, { recursive: true });
  const address = socketAddress(userData);
  for (;;) {
    const lock = await listen(address, onSecondLaunch);
    if (lock) return lock;
    const answer = await tellHolder(address, launch);
    if (answer === "heard") return null;
    if (answer === "leaving") {
      await pause(LOOK_AGAIN_MS);
      continue;
    }
    // Nobody answers: the holder died without a goodbye and left its socket behind.
    const taken = await takeOver(address, onSecondLaunch);
    if (taken) return taken;
  }
}

function socketAddress(userData: string): string {
  const hash = createHash("sha256").update(userData).digest("hex").slice(0, 24);
  if (process.platform === "win32") return `\\\\.\\pipe\\lumora-${hash}`;
  const path = join(userData, "instance.sock");
  if (Buffer.byteLength(path) <= LONGEST_SOCKET_PATH) return path;
  // Through the open folder, every path is short. The temporary folder belongs to all users there.
  if (process.platform === "linux") {
    const folder = openSync(userData, constants.O_RDONLY | constants.O_DIRECTORY);
    return `/proc/self/fd/${folder}/instance.sock`;
  }
  // macOS gives each user a temporary folder that is closed to others.
  return join(tmpdir(), `lumora-${hash}.sock`);
}

/** Null when the address is taken. */
function listen(address: string, onLaunch: LaunchHandler): Promise<InstanceLock | null> {
  return new Promise((resolve, reject) => {
    const server = createServer({ allowHalfOpen: true }, (connection) => {
      const pieces: Buffer[] = [];
      connection.on("data", (piece) => pieces.push(piece));
      connection.on("error", () => {});
      connection.on("end", () => {
        const launch = readLaunch(Buffer.concat(pieces).toString("utf8"));
        connection.end(!launch || onLaunch(launch) ? "heard" : "leaving");
      });
    });
    server.once("error", (error: NodeJS.ErrnoException) =>
      error.code === "EADDRINUSE" ? resolve(null) : reject(error),
    );
    server.listen(address, () => {
      if (process.platform !== "win32") chmodSync(address, 0o600);
      // The lock alone must not keep the process alive.
      server.unref();
      resolve({ release: () => void server.close() });
    });
  });
}

function tellHolder(
  address: string,
  launch: SecondLaunch,
): Promise<"heard" | "leaving" | "nobody"> {
  return new Promise((resolve) => {
    let answer = "";
    const connection = connect(address);
    connection.once("connect", () => {
      // A holder that hangs says nothing, and holds its folder all the same.
      connection.setTimeout(ANSWER_LIMIT_MS, () => connection.destroy());
      connection.end(JSON.stringify(launch));
      connection.on("data", (piece) => {
        answer += piece.toString();
      });
      connection.once("close", () => resolve(answer === "leaving" ? "leaving" : "heard"));
    });
    connection.on("error", () => resolve("nobody"));
  });
}

/** Of several launches that find a dead holder's socket, one at a time may remove it. */
async function takeOver(address: string, onLaunch: LaunchHandler): Promise<InstanceLock | null> {
  const mark = `${address}.takeover`;
  try {
    closeSync(openSync(mark, "wx", 0o600));
  } catch (error) {
    if (errorCode(error) !== "EEXIST") throw error;
    // A mark from the future is as old as one from the past: the clock was set back since.
    const age = Math.abs(Date.now() - (statSync(mark, { throwIfNoEntry: false })?.mtimeMs ?? 0));
    if (age > TAKEOVER_LIMIT_MS) rmSync(mark, { force: true });
    await pause(LOOK_AGAIN_MS);
    return null;
  }
  try {
    // Somebody may have taken over between the question and the mark.
    if (await isAnswered(address)) return null;
    rmSync(address, { force: true });
    return await listen(address, onLaunch);
  } finally {
    rmSync(mark, { force: true });
  }
}

function isAnswered(address: string): Promise<boolean> {
  return new Promise((resolve) => {
    const connection = connect(address, () => {
      connection.destroy();
      resolve(true);
    });
    connection.on("error", () => resolve(false));
  });
}

const pause = (time: number) => new Promise((resolve) => setTimeout(resolve, time));

function readLaunch(text: string): SecondLaunch | null {
  try {
    const { argv, workingFolder, data } = JSON.parse(text) as SecondLaunch;
    return Array.isArray(argv) && typeof workingFolder === "string"
      ? { argv: argv.map(String), workingFolder, data }
      : null;
  } catch {
    // A connection that only asked whether anybody is here.
    return null;
  }
}
