import { execFile as runFile } from "node:child_process";
import { createHash, timingSafeEqual } from "node:crypto";
import fs from "node:fs";
import os from "node:os";
import path from "node:path";
import { pipeline } from "node:stream/promises";
import { promisify } from "node:util";
import type { DesktopPlatform } from "../desktop/desktopShell";

/** A version as its feed describes it. Everything in it comes from outside. */
export interface OfferedUpdate {
  version?: string;
  files?: readonly (OfferedFile | null)[];
  /** The main file and its checksum, in the feed's older form */
  path?: string;
  sha512?: string;
  /** Where the update client has put the file, once it has */
  downloadedFile?: string;
}

export interface OfferedFile {
  url: string;
  /** Base64 */
  sha512?: string;
  size?: number;
}

export interface UpdateTarget {
  platform: DesktopPlatform;
  /** The processor, as Node names it: "x64" or "arm64" */
  arch: string;
}

interface VerifyOptions extends UpdateTarget {
  execPath: string;
  tools?: SignatureTools;
}

/** What the signature check does outside of this process. */
export interface SignatureTools {
  execFile(command: string, args: string[]): Promise<{ stdout: string; stderr: string }>;
  makeTempDir(): Promise<string>;
  removeDir(folder: string): Promise<void>;
  listDir(folder: string): Promise<string[]>;
  realpath(file: string): Promise<string>;
}

/** The object identifier of Apple's certificate for programs from outside its store */
const DEVELOPER_ID_APPLICATION = "1.2.840.113635.100.6.1.13";

const TOOL_LIMIT_MS = 120_000;

/**
 * Proves that a downloaded file is the one that the feed announced and, on macOS, that the program
 * in it was signed by whoever signed the running one. Only `ok: true` may be installed.
 */
export async function verifyDownloadedUpdate(
  offer: OfferedUpdate,
  { execPath, tools = systemTools, ...target }: VerifyOptions,
): Promise<{ ok: boolean }> {
  const expected = updateChecksum(offer, target);
  const file = offer.downloadedFile;
  if (!expected || !file) return { ok: false };
  const actual = await hashFileSha512Base64(file).catch(() => "");
  if (!sameSha512(actual, expected)) return { ok: false };
  if (target.platform !== "darwin") return { ok: true };
  const currentAppPath = macAppBundlePath(execPath);
  if (!currentAppPath) return { ok: false };
  return verifyMacZipSignature({ zipPath: file, currentAppPath, tools });
}

/** The checksum that the download must have, or null when the offer holds nothing for this system. */
export function updateChecksum(offer: OfferedUpdate, target: UpdateTarget): string | null {
  return offeredFile(offer, target)?.sha512?.trim() || null;
}

/**
 * The file of an offer that is for this system: the setup program on Windows, elsewhere the
 * archive. A disk image is for first installs only.
 */
export function offeredFile(
  offer: OfferedUpdate,
  { platform, arch }: UpdateTarget,
): OfferedFile | null {
  const files = (offer.files ?? []).filter((file) => file !== null);
  const main = { url: offer.path ?? "", sha512: offer.sha512 };
  if (platform === "win32") {
    const setups = files.filter((file) => hasExtension(file.url, ".exe"));
    const setup = setups.find((file) => file.url.includes(arch)) ?? setups[0];
    return setup ?? (hasExtension(main.url, ".exe") ? main : null);
  }
  const archive = files.find((file) => hasExtension(file.url, ".zip"));
  if (!archive) return hasExtension(main.url, ".zip") ? main : null;
  return archive.sha512?.trim() ? archive : { ...archive, sha512: offer.sha512 };
}

function hasExtension(address: unknown, extension: string): boolean {
  return (
    typeof address === "string" &&
    /^[^?#]*/.exec(address)?.[0].toLowerCase().endsWith(extension) === true
  );
}

export function sameSha512(actual: string, expected: string): boolean {
  const [a, b] = [decodeSha512(actual), decodeSha512(expected)];
  return a !== null && b !== null && timingSafeEqual(a, b);
}

function decodeSha512(value: string): Buffer | null {
  const text = value.trim();
  if (!/^[A-Za-z0-9+/]+={0,2}$/.test(text)) return null;
  const digest = Buffer.from(text, "base64");
  return digest.length === 64 ? digest : null;
}

async function hashFileSha512Base64(file: string): Promise<string> {
  const hash = createHash("sha512");
  await pipeline(fs.createReadStream(file), hash);
  return hash.digest("base64");
}

/** The bundle around a running macOS program: …/Lumora.app for …/Lumora.app/Contents/MacOS/Lumora. */
export function macAppBundlePath(execPath: string): string | null {
  const inner = path.dirname(path.resolve(execPath));
  const contents = path.dirname(inner);
  const bundle = path.dirname(contents);
  const isBundle =
    path.basename(inner) === "MacOS" &&
    path.basename(contents) === "Contents" &&
    bundle.endsWith(".app");
  return isBundle ? bundle : null;
}

/**
 * Unpacks the archive into a folder of its own and holds the program in it against the running
 * program's own requirement: what macOS itself would ask of a new version of it.
 */
async function verifyMacZipSignature({
  zipPath,
  currentAppPath,
  tools,
}: {
  zipPath: string;
  currentAppPath: string;
  tools: SignatureTools;
}): Promise<{ ok: boolean }> {
  const requirement = await readRequirement(currentAppPath, tools);
  if (!requirement) return { ok: false };
  const folder = await tools.makeTempDir();
  try {
    await tools.execFile("ditto", ["-x", "-k", zipPath, folder]);
    const app = await findUnpackedApp(folder, path.basename(currentAppPath), tools);
    if (!app) return { ok: false };
    // Given apart from -R, the tool would take the requirement for the name of a file.
    await tools.execFile("codesign", ["--verify", "--deep", "--strict", `-R=${requirement}`, app]);
    return { ok: true };
  } catch {
    return { ok: false };
  } finally {
    await tools.removeDir(folder).catch(() => {});
  }
}

async function readRequirement(appPath: string, tools: SignatureTools): Promise<string | null> {
  try {
    const { stdout, stderr } = await tools.execFile("codesign", ["-d", "-r", "-", appPath]);
    return developerIdRequirement(`${stdout}\n${stderr}`);
  } catch {
    return null;
  }
}

/**
 * The requirement in the signature tool's output. One that names no Developer ID is null: any
 * program with the same identifier would meet it.
 */
export function developerIdRequirement(codesignOutput: string): string | null {
  const requirement = /^designated\s+=>\s+(.*)$/m.exec(codesignOutput)?.[1]?.trim();
  return requirement?.includes(DEVELOPER_ID_APPLICATION) ? requirement : null;
}

/** The real path of the program in the folder, or null when it is missing or links to the outside. */
async function findUnpackedApp(
  folder: string,
  expectedName: string,
  tools: SignatureTools,
): Promise<string | null> {
  const names = await tools.listDir(folder);
  const nested = new Map<string, string[]>();
  for (const name of names.filter((name) => !name.endsWith(".app"))) {
    nested.set(name, await tools.listDir(path.join(folder, name)).catch(() => []));
  }
  const found = locateBundledApp(names, nested, expectedName);
  if (!found) return null;
  const app = await tools.realpath(path.join(folder, found));
  const inside = path.relative(await tools.realpath(folder), app);
  return inside === "" || inside.startsWith("..") || path.isAbsolute(inside) ? null : app;
}

/** Looks at the top of an unpacked archive, then one folder deeper. */
export function locateBundledApp(
  rootNames: string[],
  nestedNamesByDir: ReadonlyMap<string, string[]>,
  expectedBaseName: string,
): string | null {
  const pick = (names: string[]) => {
    if (names.includes(expectedBaseName)) return expectedBaseName;
    const apps = names.filter((name) => name.endsWith(".app"));
    return apps.length === 1 ? apps[0] : undefined;
  };
  const atTop = pick(rootNames);
  if (atTop) return atTop;
  for (const [folder, names] of nestedNamesByDir) {
    const app = pick(names);
    if (app) return `${folder}/${app}`;
  }
  return null;
}

const systemTools: SignatureTools = {
  execFile: (command, args) =>
    promisify(runFile)(command, args, {
      encoding: "utf8",
      timeout: TOOL_LIMIT_MS,
      windowsHide: true,
    }),
  makeTempDir: () => fs.promises.mkdtemp(path.join(os.tmpdir(), "krn-update-")),
  removeDir: async (folder) => removeUnpackedApp(folder),
  listDir: (folder) => fs.promises.readdir(folder),
  realpath: (file) => fs.promises.realpath(file),
};

/**
 * A packaged copy sees the program's resource archive as a folder, and would fail to remove it as
 * one. That view is off for the whole process meanwhile, so the removal lets nothing run between.
 */
function removeUnpackedApp(folder: string): void {
  const views = process as { noAsar?: boolean };
  const before = views.noAsar;
  views.noAsar = true;
  try {
    fs.rmSync(folder, { recursive: true, force: true });
  } finally {
    views.noAsar = before;
  }
}
