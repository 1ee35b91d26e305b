import { createHash } from "node:crypto";
import { chmodSync, closeSync, mkdirSync, openSync, rmSync, statSync } from "node:fs";
import { connect, createServer, type Server } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import type { SecondLaunch } from "../desktopShell";

/** A holder that says nothing for this long hangs; it still holds the folder. */
const ANSWER_LIMIT_MS = 5000;
/** Taking over from a dead holder takes milliseconds; an older mark was left by another death. */
const TAKEOVER_LIMIT_MS = 3000;
/** Sockets have short names only: beyond this, some systems cut the path. */
const LONGEST_SOCKET_PATH = 100;

/**
 * Takes the lock of a user-data folder: a socket on which only this copy listens. When another one
 * holds it, that copy is told of this launch, and the result is false.
 */
export async function takeInstanceLock(
  userData: string,
  launch: SecondLaunch,
  onSecondLaunch: (launch: SecondLaunch) => void,
): Promise<boolean> {
  const address = socketAddress(userData);
  mkdirSync(userData, { recursive: true });
  for (;;) {
    if (await listen(address, onSecondLaunch)) return true;
    if (await tellHolder(address, launch)) return false;
    // Nobody answers: the holder died without a goodbye and left its socket behind.
    if (await takeOver(address, onSecondLaunch)) return true;
  }
}

function socketAddress(userData: string): string {
  const hash = createHash("sha256").update(userData).digest("hex").slice(0, 24);
  if (process.platform === "win32") return `\\\\.\\pipe\\lumora-${hash}`;
  const path = join(userData, "instance.sock");
  return path.length <= LONGEST_SOCKET_PATH ? path : join(tmpdir(), `lumora-${hash}.sock`);
}

/** False when the address is taken. */
function listen(address: string, onLaunch: (launch: SecondLaunch) => void): Promise<boolean> {
  return new Promise((resolve, reject) => {
    const server: Server = createServer({ allowHalfOpen: true }, (connection) => {
      const pieces: Buffer[] = [];
      connection.on("data", (piece) => pieces.push(piece));
      connection.on("error", () => {});
      connection.on("end", () => {
        connection.end("heard");
        const launch = readLaunch(Buffer.concat(pieces).toString("utf8"));
        if (launch) onLaunch(launch);
      });
    });
    server.once("error", (error: NodeJS.ErrnoException) =>
      error.code === "EADDRINUSE" ? resolve(false) : reject(error),
    );
    server.listen(address, () => {
      if (process.platform !== "win32") chmodSync(address, 0o600);
      // The lock alone must not keep the process alive.
      server.unref();
      resolve(true);
    });
  });
}

/** False when nobody listens. */
function tellHolder(address: string, launch: SecondLaunch): Promise<boolean> {
  return new Promise((resolve) => {
    const connection = connect(address);
    connection.once("connect", () => {
      connection.setTimeout(ANSWER_LIMIT_MS, () => connection.destroy());
      connection.end(JSON.stringify(launch));
      connection.once("close", () => resolve(true));
      connection.resume();
    });
    connection.on("error", () => resolve(false));
  });
}

/** Of several launches that find a dead holder's socket, one at a time may remove it. */
async function takeOver(
  address: string,
  onLaunch: (launch: SecondLaunch) => void,
): Promise<boolean> {
  const mark = `${address}.takeover`;
  try {
    closeSync(openSync(mark, "wx", 0o600));
  } catch {
    const age = Date.now() - (statSync(mark, { throwIfNoEntry: false })?.mtimeMs ?? 0);
    if (age > TAKEOVER_LIMIT_MS) rmSync(mark, { force: true });
    await new Promise((resolve) => setTimeout(resolve, 20));
    return false;
  }
  try {
    // Somebody may have taken over between the question and the mark.
    if (await isAnswered(address)) return false;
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
