/**
 * Does the set-up that is missing, and nothing twice: packages, the build, a Chromium. It runs on a
 * fresh machine before any package is installed, so it uses Node's own modules only.
 */
import { spawnSync } from "node:child_process";
import { createHash } from "node:crypto";
import {
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  rmSync,
  statSync,
  writeFileSync,
} from "node:fs";
import { join } from "node:path";
import { fileURLToPath, pathToFileURL } from "node:url";
import { findChromium } from "./findChromium.mjs";

export const root = fileURLToPath(new URL("..", import.meta.url));

const packagesStamp = join(root, "node_modules/.lumora-packages");
const buildStamp = join(root, "build/.sources");
const sourceFolders = ["src", "host", "public", "schemas"];
const sourceFiles = [
  "index.html",
  "vite.config.ts",
  "package.json",
  "scripts/build.mjs",
  // Parts of the built host
  "scripts/fileTypes.mjs",
  "scripts/findChromium.mjs",
];

function say(line) {
  process.stdout.write(`${line}\n`);
}

function run(command, args, options = {}) {
  // npm is a script on Windows, which only a shell starts; the arguments are all fixed texts.
  const result = spawnSync(command, args, {
    cwd: root,
    stdio: "inherit",
    shell: process.platform === "win32",
    ...options,
  });
  if (result.status !== 0) {
    say(`${command} ${args.join(" ")} failed.`);
    process.exit(result.status ?? 1);
  }
}

function readStamp(path) {
  return existsSync(path) ? readFileSync(path, "utf8") : "";
}

export function ensurePackages() {
  const lock = createHash("sha256")
    .update(readFileSync(join(root, "package-lock.json")))
    .digest("hex");
  if (readStamp(packagesStamp) === lock) return;
  say("Installing packages.");
  run("npm", ["ci", "--no-audit", "--no-fund", "--loglevel=error"]);
  writeFileSync(packagesStamp, lock);
}

/** Checks of exchanged files are made from their schemas, and made again when a schema changes. */
export function ensureSchemaChecks() {
  const checks = join(root, "src/foundations/model/files/schemaChecks.generated.ts");
  const schemas = readdirSync(join(root, "schemas")).map((name) => join("schemas", name));
  const sources = ["scripts/compileSchemas.ts", "schemas", ...schemas];
  const changedAt = Math.max(...sources.map((path) => statSync(join(root, path)).mtimeMs));
  if (existsSync(checks) && statSync(checks).mtimeMs >= changedAt) return;
  const tsx = join(root, "node_modules/tsx/dist/cli.mjs");
  run(process.execPath, [tsx, "scripts/compileSchemas.ts"], { shell: false });
}

/** Names, sizes and times of all source files: any edit changes it. */
function sourceState() {
  const hash = createHash("sha256");
  const add = (path) => {
    const { size, mtimeMs } = statSync(join(root, path));
    hash.update(`${path}:${size}:${mtimeMs}\n`);
  };
  for (const path of sourceFiles) add(path);
  for (const folder of sourceFolders) {
    if (!existsSync(join(root, folder))) continue;
    for (const entry of readdirSync(join(root, folder), { recursive: true, withFileTypes: true })) {
      if (entry.isFile() && !/\.test\.tsx?$/.test(entry.name)) {
        add(join(entry.parentPath ?? entry.path, entry.name).slice(root.length));
      }
    }
  }
  return hash.digest("hex");
}

export async function ensureBuild() {
  const state = sourceState();
  if (readStamp(buildStamp) === state) return;
  say("Building Lumora.");
  // A build that is cut off must not pass for the one before it.
  rmSync(buildStamp, { force: true });
  const { buildAll } = await import(pathToFileURL(join(root, "scripts/build.mjs")).href);
  await buildAll();
  mkdirSync(join(root, "build"), { recursive: true });
  writeFileSync(buildStamp, state);
}

/** The path of a Chromium, installed where that is possible without asking. */
export function ensureChromium() {
  const found = findChromium();
  if (found) return found;
  const isDebianRoot =
    process.platform === "linux" && existsSync("/etc/debian_version") && process.getuid?.() === 0;
  if (isDebianRoot) {
    say("Installing Chromium.");
    const env = { ...process.env, DEBIAN_FRONTEND: "noninteractive" };
    run("apt-get", ["update", "-qq"], { env });
    run("apt-get", ["install", "-y", "-qq", "chromium"], {
      env,
      stdio: ["ignore", "ignore", "inherit"],
    });
    const installed = findChromium();
    if (installed) return installed;
  }
  say("Lumora needs Chromium, Chrome or Edge: install one, or name it in LUMORA_CHROMIUM.");
  process.exit(1);
}
