import type { spawn as nodeSpawn } from "node:child_process";
import { createHash } from "node:crypto";
import { EventEmitter } from "node:events";
import fs from "node:fs";
import path from "node:path";
import { Readable, Transform } from "node:stream";
import { pipeline } from "node:stream/promises";
import type { ReadableStream } from "node:stream/web";
import { NO_FEED_DESCRIPTION, type UpdateClient } from "./updateClient";
import { isSafeDownloadAddress, type UpdateFeed } from "./updateService";
import {
  type OfferedFile,
  type OfferedUpdate,
  offeredFile,
  sameSha512,
  type UpdateTarget,
  updateChecksum,
} from "./verifyDownload";

interface FeedClientParts {
  target: UpdateTarget;
  /** The running version */
  version: string;
  /** Holds the one downloaded file */
  cacheFolder: string;
  spawn: typeof nodeSpawn;
  quit: () => void;
  /** How long a server may stay silent, before its answer and within it */
  silenceLimitMs?: number;
}

/** An update client for copies whose platform brings none. It installs by running a setup program. */
export function createFeedClient(parts: FeedClientParts): UpdateClient {
  return new FeedClient(parts);
}

const DESCRIPTION_FILES = {
  win32: "latest.yml",
  darwin: "latest-mac.yml",
  linux: "latest-linux.yml",
};
const SILENCE_LIMIT_MS = 30_000;
const MOST_REDIRECTS = 10;

class FeedClient extends EventEmitter implements UpdateClient {
  private feed: UpdateFeed | null = null;
  private offer: OfferedUpdate = {};
  private downloadedFile: string | null = null;

  constructor(private readonly parts: FeedClientParts) {
    super();
  }

  setFeedURL(feed: UpdateFeed): void {
    this.feed = feed;
  }

  async checkForUpdates(): Promise<void> {
    const { target, version } = this.parts;
    const description = this.resolve(DESCRIPTION_FILES[target.platform]);
    const { response } = await this.request(description);
    if (response.status === 404) {
      throw Object.assign(new Error("The feed describes no version."), {
        code: NO_FEED_DESCRIPTION,
      });
    }
    requireSuccess(response);
    this.offer = readFeedDescription(await response.text());
    if (isNewerRelease(this.offer.version, version)) {
      this.emit("update-available", this.offer);
    } else {
      this.emit("update-not-available");
    }
  }

  async downloadUpdate(): Promise<void> {
    try {
      const file = offeredFile(this.offer, this.parts.target);
      if (!file) throw new Error("The feed holds no file for this system.");
      this.downloadedFile = await this.download(file);
      this.emit("update-downloaded", {
        ...this.offer,
        downloadedFile: this.downloadedFile,
      });
    } catch (error) {
      this.emit("error", error);
    }
  }

  quitAndInstall(silent = false, runAfter = false): void {
    const { spawn, quit } = this.parts;
    if (!this.downloadedFile) throw new Error("No version has been downloaded.");
    // Checked once more: the file has lain in a folder since, where others may have exchanged it.
    if (!isOfferedFile(this.downloadedFile, updateChecksum(this.offer, this.parts.target))) {
      throw new Error("The download no longer has its checksum.");
    }
    const setup = spawn(
      this.downloadedFile,
      ["--updated", ...(silent ? ["/S"] : []), ...(runAfter ? ["--force-run"] : [])],
      { detached: true, stdio: "ignore" },
    );
    setup.on("error", (error) => this.emit("error", error));
    setup.on("spawn", () => {
      setup.unref();
      quit();
    });
  }

  private async download({ url }: OfferedFile): Promise<string> {
    const { cacheFolder } = this.parts;
    const address = this.resolve(url);
    const file = path.join(cacheFolder, fileNameOf(address));
    // One version at a time: what an earlier check left here is of no use.
    await fs.promises.rm(cacheFolder, { recursive: true, force: true });
    await fs.promises.mkdir(cacheFolder, { recursive: true });

    const { response, heard } = await this.request(address);
    requireSuccess(response);
    if (!response.body) throw new Error("The download is empty.");
    // Without a length, the percent is no number, and the bar shows only that something comes.
    const total = Number(response.headers.get("content-length") ?? Number.NaN);
    let transferred = 0;
    let shownPercent: number | null = null;
    const count = new Transform({
      transform: (chunk: Buffer, _encoding, pass) => {
        heard();
        transferred += chunk.length;
        const percent = Math.floor((100 * transferred) / total);
        if (!Object.is(percent, shownPercent)) this.emit("download-progress", { percent });
        shownPercent = percent;
        pass(null, chunk);
      },
    });
    const body = Readable.fromWeb(response.body as ReadableStream);
    await pipeline(body, count, fs.createWriteStream(file));
    return file;
  }

  /** An address of the feed, from one that is relative to it. */
  private resolve(address: string): URL {
    if (!this.feed) throw new Error("No feed was set.");
    const base = new URL(this.feed.url);
    if (!base.pathname.endsWith("/")) base.pathname += "/";
    return new URL(address, base);
  }

  /** `heard` tells that the server still speaks. One that falls silent is given up. */
  private async request(address: URL): Promise<{ response: Response; heard: () => void }> {
    const silence = new AbortController();
    const timer = setTimeout(
      () => silence.abort(new Error("The server fell silent.")),
      this.parts.silenceLimitMs ?? SILENCE_LIMIT_MS,
    );
    timer.unref();
    const response = await this.follow(address, silence.signal);
    return { response, heard: () => timer.refresh() };
  }

  /** Takes each step of a redirect itself: one without encryption could be anybody's. */
  private async follow(address: URL, signal: AbortSignal): Promise<Response> {
    let next = address;
    for (let steps = 0; steps <= MOST_REDIRECTS; steps += 1) {
      if (!isSafeDownloadAddress(next.href)) throw new Error("The feed led away from https.");
      // The credential is for the feed alone, also when its files stand elsewhere.
      const isOfFeed = next.origin === this.resolve("").origin;
      const headers = isOfFeed ? this.feed?.requestHeaders : {};
      const response = await fetch(next, { headers, signal, redirect: "manual" });
      const location = response.headers.get("location");
      if (!location || response.status < 300 || response.status > 399) return response;
      await response.body?.cancel();
      next = new URL(location, next);
    }
    throw new Error("The feed leads in circles.");
  }
}

function isOfferedFile(file: string, checksum: string | null): boolean {
  const actual = createHash("sha512").update(fs.readFileSync(file)).digest("base64");
  return checksum !== null && sameSha512(actual, checksum);
}

function requireSuccess(response: Response): void {
  if (!response.ok) throw new Error(`The feed answered ${response.status}.`);
}

/** The last part of the address, in letters that every file system takes. */
function fileNameOf(address: URL): string {
  return path.posix.basename(address.pathname).replace(/[^A-Za-z0-9._-]/g, "_") || "download";
}

/**
 * Reads the description that the build writes for its feed, a small and fixed part of YAML:
 *
 *   version: 2.12.0
 *   files:
 *     - url: Lumora-Setup-2.12.0-x64.exe
 *       sha512: …
 *   path: Lumora-Setup-2.12.0-x64.exe
 *   sha512: …
 */
function readFeedDescription(text: string): OfferedUpdate {
  const main = new Map<string, string>();
  const files: Map<string, string>[] = [];
  let section = "";
  for (const line of text.split(/\r?\n/)) {
    const [, indent, dash, key = "", value = ""] =
      /^( *)(- +)?([A-Za-z0-9]+):(?: +(.*?))? *$/.exec(line) ?? [];
    if (!key) continue;
    if (!indent && !dash) {
      section = key;
      main.set(key, unquoted(value));
    } else if (section === "files") {
      if (dash) files.push(new Map());
      files.at(-1)?.set(key, unquoted(value));
    }
  }
  return {
    version: main.get("version"),
    path: main.get("path"),
    sha512: main.get("sha512"),
    files: files.map((file) => ({ url: file.get("url") ?? "", sha512: file.get("sha512") })),
  };
}

function unquoted(value: string): string {
  return /^(['"])(.*)\1$/.exec(value)?.[2] ?? value;
}

/** Whether the offered version is a finished one, and later than the running one. */
function isNewerRelease(offered: string | undefined, running: string): boolean {
  const [next, current] = [versionParts(offered), versionParts(running)];
  if (!next || !current || next.isEarly) return false;
  for (const [place, number] of next.numbers.entries()) {
    const difference = number - (current.numbers[place] ?? 0);
    if (difference !== 0) return difference > 0;
  }
  return current.isEarly;
}

/** "2.12.0-beta.1" is an early version of 2.12.0; a tail after "+" names only the build. */
function versionParts(version: string | undefined) {
  const match = /^(\d+)\.(\d+)\.(\d+)(-|\+|$)/.exec(version?.trim() ?? "");
  return match && { numbers: match.slice(1, 4).map(Number), isEarly: match[4] === "-" };
}
