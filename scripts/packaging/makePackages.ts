/**
 * Makes the packages for the system that this runs on, in build/packages. Settings come from the
 * environment: VITE_UPDATE_SERVICE and VITE_MAKER_ADDRESS are built into the program; certificates
 * are named as electron-builder has it (CSC_LINK, CSC_NAME, WIN_CSC_LINK, APPLE_ID …).
 */
import { execFileSync } from "node:child_process";
import { mkdirSync, rmSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { fileURLToPath } from "node:url";
import { build, Platform } from "electron-builder";
import { buildAll } from "../build.mjs";
import { makeIcons } from "./icons";
import { licenceTexts } from "./licences";
import { packagerConfig, packagingFolders } from "./packagerConfig";

const root = fileURLToPath(new URL("../..", import.meta.url));

/** Makes all that the packager puts beside the program. `bundled` are the packages built into it. */
export async function makePackageResources(bundled: readonly string[]): Promise<void> {
  const resources = join(root, packagingFolders.resources);
  rmSync(resources, { recursive: true, force: true });
  await makeIcons(join(root, "src/assets/icon.svg"), resources);
  const packages = [...bundled, ...installedPackages(), join(root, "node_modules/electron")];
  mkdirSync(join(resources, "licences"));
  const texts = licenceTexts([...new Set(packages)], join(root, "src"));
  writeFileSync(join(resources, "licences/Licences.txt"), texts);
}

/** Those that go into the package as they are, with all that they need. */
function installedPackages(): string[] {
  const query = ["ls", "--omit=dev", "--all", "--parseable"];
  const listed = execFileSync("npm", query, { cwd: root, encoding: "utf8", shell: isWindows });
  return listed.split(/\r?\n/).filter((folder) => folder.includes("node_modules"));
}

const isWindows = process.platform === "win32";

/** Null for a signed package; else what its users will meet. */
function unsignedWarning(env = process.env): string | null {
  if (isWindows) {
    if (env.WIN_CSC_LINK || env.CSC_LINK) return null;
    return "The packages are not signed: Windows warns everybody who starts them. Set WIN_CSC_LINK.";
  }
  if (env.CSC_LINK || env.CSC_NAME || hasDeveloperId()) return null;
  return "The packages are not signed: macOS blocks their first start, until the user chooses Open Anyway in System Settings, Privacy & Security. It refuses updates, too. Set CSC_LINK.";
}

function hasDeveloperId(): boolean {
  const listed = execFileSync("security", ["find-identity", "-v", "-p", "codesigning"]);
  return listed.toString().includes("Developer ID Application");
}

async function main(): Promise<void> {
  const platform = { darwin: Platform.MAC, win32: Platform.WINDOWS }[process.platform as string];
  if (!platform) throw new Error("Packages are made on macOS and on Windows, each for itself.");
  // The settings of this build are no part of the next `npm start`.
  rmSync(join(root, "build"), { recursive: true, force: true });
  await makePackageResources(await buildAll());
  await build({
    projectDir: root,
    targets: platform.createTarget(),
    config: packagerConfig,
    publish: "never",
  });
  console.log(`The packages stand in ${packagingFolders.packages}.`);
  const warning = unsignedWarning();
  if (warning) console.log(warning);
  if (!process.env.VITE_UPDATE_SERVICE) {
    console.log("They know no update service. Set VITE_UPDATE_SERVICE to its address.");
  }
}

if (process.argv[1] === fileURLToPath(import.meta.url)) await main();
