/*
 * Checks the path from an offered update to the verdict on its downloaded file: choosing the
 * checksum for this system, comparing digests, then on macOS unpacking the archive and testing the
 * signature of the program inside. Downloads are real temporary files, hashed for real, while
 * scripted tools stand in for the commands and folders of the signature check. The smaller steps
 * are also tested alone, on plain text and lists of names.
 */
import { createHash } from "node:crypto";
import fs from "node:fs";
import path from "node:path";
import { expect, test, vi } from "vitest";
import { temporaryFolder } from "../../tests/fixtures/temporaryFolder";
import {
  developerIdRequirement,
  locateBundledApp,
  macAppBundlePath,
  type OfferedUpdate,
  type SignatureTools,
  sameSha512,
  updateChecksum,
  verifyDownloadedUpdate,
} from "./verifyDownload";

const x64 = { url: "Lumora-Setup-2.0.0-x64.exe", sha512: "for x64" };
const arm64 = { url: "Lumora-Setup-2.0.0-arm64.exe", sha512: "for arm64" };
/**
 * The extension must be found despite capitals, query and fragment, and the checksum must lose its
 * spaces.
 */
const zip = { url: "https://feed.example/Lumora.ZIP?raw=1#a", sha512: " for zip " };
const image = { url: "Lumora.dmg", sha512: "for image" };

// On Windows a setup program whose address contains the processor's name wins, otherwise the first
// one is taken: for arm64, `[zip, x64]` gives "for x64". A listed setup program without a checksum
// does not borrow the offer's top-level one, so "a" is ignored and the result is null.
test.each<[string, "win32" | "darwin", string, OfferedUpdate, string | null]>([
  ["each processor's own setup program", "win32", "arm64", { files: [x64, arm64] }, "for arm64"],
  ["the only setup program for all", "win32", "arm64", { files: [zip, x64] }, "for x64"],
  ["no archive on Windows", "win32", "x64", { files: [zip] }, null],
  ["no block map", "win32", "x64", { files: [{ ...x64, url: `${x64.url}.blockmap` }] }, null],
  [
    "a setup program's own checksum",
    "win32",
    "x64",
    { files: [{ url: x64.url }], sha512: "a" },
    null,
  ],
  ["the older form, Windows", "win32", "x64", { path: "a.exe", sha512: "a" }, "a"],
  ["the archive on macOS", "darwin", "x64", { files: [null, image, zip], sha512: "a" }, "for zip"],
  ["the older form, macOS", "darwin", "x64", { path: "a.zip", sha512: "a" }, "a"],
  ["no disk image", "darwin", "x64", { files: [image], path: image.url, sha512: "a" }, null],
  ["no setup program on macOS", "darwin", "x64", { files: [x64] }, null],
])("%s is what must match", (_what, platform, arch, offer, checksum) => {
  expect(updateChecksum(offer, { platform, arch })).toBe(checksum);
});

test("checksums are equal by their bytes, and only when they are whole", () => {
  const digest = createHash("sha512").update("a").digest("base64");
  // A 64-byte digest ends in `==` in Base64. Without that padding and with spaces around it, it
  // still decodes to the same bytes.
  expect(sameSha512(digest, ` ${digest.replace(/=+$/, "")} `)).toBe(true);
  expect(sameSha512(digest, createHash("sha512").update("b").digest("base64"))).toBe(false);
  // Each damaged value is compared with itself, so equal text alone is not enough. Cutting four
  // characters leaves 61 bytes instead of 64, and `-` is outside the accepted alphabet.
  for (const damaged of ["", digest.slice(4), digest.replace(/[+/]/, "-")]) {
    expect(sameSha512(damaged, damaged)).toBe(false);
  }
});

const REQUIREMENT =
  'identifier "com.kestrin" and certificate leaf[field.1.2.840.113635.100.6.1.13]';

// Each row overrides some of the working tools below. A failed removal leaves the verdict alone,
// because cleaning up comes after it. The link resolves to `/a.app`, whose path relative to `/t`
// starts with `..`, so it is refused.
test.each<[string, Partial<SignatureTools>, boolean]>([
  ["the same signature", {}, true],
  ["a folder that cannot be removed", { removeDir: () => Promise.reject(new Error()) }, true],
  ["a link to the outside", { realpath: async (file) => (file === "/t" ? "/t" : "/a.app") }, false],
  ["an archive without the program", { listDir: async () => [] }, false],
  ["another signature", { execFile: tool({ failsFor: "--verify" }) }, false],
  [
    "a running copy without a Developer ID",
    { execFile: tool({ requirement: "identifier" }) },
    false,
  ],
])("on macOS, %s decides about an archive with the right checksum", async (_what, changes, ok) => {
  const tools: SignatureTools = {
    execFile: tool({}),
    makeTempDir: async () => "/t",
    removeDir: vi.fn(async () => {}),
    // The top folder holds no `.app`, so the search has to go one level deeper and finds `Lumora
    // 2/Lumora.app`.
    listDir: async (folder) => (folder === "/t" ? ["Lumora 2", "notes.txt"] : ["Lumora.app"]),
    realpath: async (file) => file,
    ...changes,
  };
  const verified = await verifyDownloadedUpdate(downloaded("Lumora.zip"), {
    platform: "darwin",
    arch: "arm64",
    execPath: "/Applications/Lumora.app/Contents/MacOS/Lumora",
    tools,
  });
  expect(verified).toEqual({ ok });
});

test("a file with another checksum never reaches the signature tool", async () => {
  const execFile = vi.fn(tool({}));
  const offer = downloaded("Lumora.zip");
  // The extra byte comes after the checksum was taken, so the file no longer matches its offer.
  fs.appendFileSync(offer.downloadedFile ?? "", "!");
  // One tool is enough, since the checksum is compared before any tool is used.
  const tools = { execFile } as Partial<SignatureTools> as SignatureTools;
  const options = {
    platform: "darwin",
    arch: "arm64",
    execPath: "/a.app/Contents/MacOS/a",
  } as const;
  expect(await verifyDownloadedUpdate(offer, { ...options, tools })).toEqual({ ok: false });
  expect(execFile).not.toHaveBeenCalled();
});

test("a requirement counts only with a Developer ID", () => {
  // The requirement is read from a line that starts with `designated =>`, even when other output
  // precedes it. The same text behind `#` does not count, nor does a requirement without the
  // certificate field.
  expect(developerIdRequirement(`Executable=/a\ndesignated => ${REQUIREMENT}\n`)).toBe(REQUIREMENT);
  expect(developerIdRequirement('designated => identifier "com.kestrin"')).toBeNull();
  expect(developerIdRequirement(`# ${REQUIREMENT}`)).toBeNull();
});

test("the program is found by its name, or as the only one", () => {
  // `nested` maps each top folder to the names inside it, and its order is the order of the
  // search.
  const locate = (names: string[], nested: Record<string, string[]> = {}) =>
    locateBundledApp(names, new Map(Object.entries(nested)), "Lumora.app");
  expect(locate(["Other.app", "Lumora.app"])).toBe("Lumora.app");
  expect(locate(["Renamed.app", "notes.txt"])).toBe("Renamed.app");
  expect(locate(["a", "b"], { a: [], b: ["Lumora.app", "Other.app"] })).toBe("b/Lumora.app");
  // With two programs and neither of the expected name, there is no telling which is meant, so
  // none is chosen.
  expect(locate(["One.app", "Two.app"])).toBeNull();
});

test("only a program in a bundle has one", () => {
  expect(macAppBundlePath("/Applications/Lumora.app/Contents/MacOS/Lumora")).toBe(
    "/Applications/Lumora.app",
  );
  expect(macAppBundlePath("/usr/local/bin/lumora")).toBeNull();
});

function tool({ requirement = REQUIREMENT, failsFor = "" }): SignatureTools["execFile"] {
  return async (_command, args) => {
    // `includes` compares whole arguments, so "--verify" fails the signature check alone; reading
    // the running program's requirement still works.
    if (args.includes(failsFor)) throw new Error("The tool failed.");
    return { stdout: `designated => ${requirement}`, stderr: "" };
  };
}

/**
 * Writes a file whose content is its own name and offers it with the matching checksum. Each call
 * uses a folder of its own.
 */
function downloaded(name: string): OfferedUpdate {
  const folder = temporaryFolder();
  const downloadedFile = path.join(folder, name);
  fs.writeFileSync(downloadedFile, name);
  const sha512 = createHash("sha512").update(name).digest("base64");
  return { files: [{ url: name, sha512 }], downloadedFile };
}
