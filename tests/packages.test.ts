import { spawnSync } from "node:child_process";
import {
  copyFileSync,
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  writeFileSync,
} from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { fileURLToPath, pathToFileURL } from "node:url";
import { Arch, build, Platform } from "electron-builder";
import { afterAll, beforeAll, describe, expect, test } from "vitest";
import { makePackageResources } from "../scripts/packaging/makePackages";
import { packagerConfig } from "../scripts/packaging/packagerConfig";
import { emptyElectron } from "./fixtures/emptyElectron";

/** The packager runs for macOS with an empty program in Electron's place, which isn't here. */

const root = fileURLToPath(new URL("..", import.meta.url));
const folder = mkdtempSync(join(tmpdir(), "lumora-packages-"));
const contents = join(folder, "packages/mac/Lumora.app/Contents");
/**
 * A plain folder that can be listed and started from only because the build below turns asar off.
 */
const packed = join(contents, "Resources/app");

beforeAll(async () => {
  // Has to come before the next write, which makes no folders of its own, and before the build,
  // which packs these resources.
  await makePackageResources([]);
  // On a real machine it comes with Electron.
  writeFileSync(join(root, "build/packaging/licences/LICENSES.chromium.html"), "");
  // The target "dir" leaves the unpacked application and makes no installer. The build may take up
  // to two minutes, the limit given to beforeAll.
  await build({
    projectDir: root,
    targets: Platform.MAC.createTarget("dir", Arch.x64),
    publish: "never",
    config: {
      ...packagerConfig,
      // Plain files, which can be looked at and started
      asar: false,
      electronDist: emptyElectron(join(folder, "electron")),
      directories: { ...packagerConfig.directories, output: join(folder, "packages") },
      mac: { ...packagerConfig.mac, identity: null },
      // Only macOS can sign.
      electronFuses: { ...packagerConfig.electronFuses, resetAdHocDarwinSignature: false },
    },
  });
}, 120_000);
afterAll(() => rmSync(folder, { recursive: true, force: true }));

test("a double click on a project opens Lumora, which has its own icons and names no feed", () => {
  // Without any white space a key stands directly beside its value, however the file is indented.
  // The expected texts have to be written without spaces as well.
  const facts = readFileSync(join(contents, "Info.plist"), "utf8").replace(/\s+/g, "");
  expect(facts).toContain("<key>CFBundleIdentifier</key><string>com.kestrin</string>");
  expect(facts).toContain("<array><string>lumo</string><string>krn</string></array>");
  expect(facts).toContain("<key>CFBundleTypeIconFile</key><string>document.icns</string>");
  const resources = readdirSync(join(contents, "Resources"));
  expect(resources).toEqual(expect.arrayContaining(["icon.icns", "document.icns", "licences"]));
  expect(resources).not.toContain("app-update.yml");
});

test("the package holds all of the built page, and nothing that only builds or tests need", () => {
  const listed = (path: string) => readdirSync(path, { recursive: true, encoding: "utf8" }).sort();
  // Compares sorted lists of paths, so a page file that is missing or left over shows up by name.
  // Contents are not compared.
  expect(listed(join(packed, "build/client"))).toEqual(listed(join(root, "build/client")));
  expect(readdirSync(packed).sort()).toEqual(["build", "node_modules", "package.json"]);
  expect(readdirSync(join(packed, "build"))).toEqual(["client", "host"]);
  const packages = readdirSync(join(packed, "node_modules"));
  expect(packages).toEqual(expect.arrayContaining(["electron-updater", "pdf-lib"]));
  expect(packages).not.toContain("react");
});

describe.each(["darwin", "win32"])("on %s, the packaged files", (platform) => {
  const project = join(folder, "Hall.lumo");
  /** What the program did, as the stand-in saw it */
  let lines: [string, unknown][] = [];
  // Each line is a pair of kind and value; this gives the values of one kind in the order in which
  // they were reported.
  const seen = (kind: string) => lines.filter((line) => line[0] === kind).map((line) => line[1]);

  beforeAll(() => {
    const electron = join(packed, "node_modules/electron");
    mkdirSync(electron, { recursive: true });
    copyFileSync(join(root, "tests/fixtures/electronStandIn.mjs"), join(electron, "index.mjs"));
    writeFileSync(join(electron, "package.json"), '{ "exports": "./index.mjs" }');
    const userData = join(folder, platform, "Lumora");
    mkdirSync(userData, { recursive: true });
    // Imports take file URLs on every system, while a Windows path with its drive letter would be
    // read as an unknown scheme. JSON.stringify adds the quotes that the script needs.
    const addressOf = (path: string) => JSON.stringify(pathToFileURL(path).href);
    // The order matters: the platform and the Electron version are set before the program loads
    // and can read them, and launching is finished only after its main script has run. The timer
    // ends the process after three seconds, since open handles could keep it alive.
    const start = `
      Object.defineProperty(process, "platform", { value: "${platform}" });
      Object.defineProperty(process.versions, "electron", { value: "45.0.0" });
      setTimeout(() => process.exit(), 3000);
      await import(${addressOf(join(packed, "build/host/main.js"))});
      const { finishLaunching } = await import(${addressOf(join(electron, "index.mjs"))});
      finishLaunching(${JSON.stringify(project)});`;
    // Waits until the process has ended, so all lines are there before the first test of the
    // group.
    const { stdout, stderr } = spawnSync(
      process.execPath,
      ["--input-type=module", "--eval", start],
      { encoding: "utf8", env: { ...process.env, STAND_IN_FOLDER: join(folder, platform) } },
    );
    // Checked before the lines are parsed, so that a crash shows its own message and not an error
    // about JSON.
    expect(stderr).toBe("");
    lines = stdout
      .trim()
      .split("\n")
      .map((line) => JSON.parse(line));
  });

  test("start by themselves, and every page that they open is there", () => {
    const addresses = seen("page").map(String);
    // Only pages from the disk can be looked up there. What follows the # is a place within the
    // page and no part of the file's name.
    const pages = addresses
      .filter((address) => address.startsWith("file:"))
      .map((address) => fileURLToPath(address.replace(/#.*/, "")));
    // Cutting off the package's folder leaves the path within it, which also shows that the pages
    // come from the package and not from the project's own build.
    expect(pages.map((page) => page.slice(packed.length))).toEqual([
      "/build/client/index.html",
      "/build/client/help/help.html",
    ]);
    const scripts = seen("window").map(String);
    for (const file of [...pages, ...scripts]) expect(existsSync(file), file).toBe(true);
    expect(scripts).toHaveLength(2);
  });

  test("serve the drawing page, however the browser writes its address", () => {
    expect(seen("version")).toEqual([expect.stringMatching(/^\d/)]);
  });

  // macOS hands a double-clicked file to the program as an event, which finishLaunching is given
  // the path for; Windows passes such a file on the command line, which this start doesn't do.
  test.runIf(platform === "darwin")("open the project whose double click has started them", () => {
    expect(seen("sent")).toEqual([["ondrel:openFile", project]]);
  });

  test("look for updates in a window that its user can close", () => {
    // A Mac's window that keeps its parent waiting has no button for it.
    expect(seen("popup")).toEqual([{ waits: platform === "win32", closable: true }]);
  });

  test("name the table that is saved, and have a menu without dead items", () => {
    expect(seen("dialog")).toEqual(["Hall-ip-list.csv"]);
    expect(seen("dead item")).toEqual([]);
  });
});
