/** Builds everything that runs: the client, the host, and the scripts that the host puts into pages. */
import { copyFileSync, existsSync, readdirSync, readFileSync, rmSync } from "node:fs";
import { basename, join } from "node:path";
import { fileURLToPath } from "node:url";
import { build } from "vite";

const root = fileURLToPath(new URL("..", import.meta.url));
const { version } = JSON.parse(readFileSync(join(root, "package.json"), "utf8"));
const define = { __LUMORA_VERSION__: JSON.stringify(version) };

const hostBuild = {
  configFile: false,
  root,
  logLevel: "warn",
  publicDir: false,
  define,
};

/** What the client's threads are made of. The build hands out their scripts as finished files. */
const threadModules = new Set();
const threadModuleRecorder = {
  name: "lumora-thread-modules",
  generateBundle(_options, bundle) {
    for (const { moduleIds = [] } of Object.values(bundle)) {
      for (const id of moduleIds) threadModules.add(id);
    }
  },
};

const buildClient = () =>
  build({
    root,
    configFile: join(root, "vite.config.ts"),
    logLevel: "warn",
    worker: { plugins: () => [threadModuleRecorder] },
  });

const buildHost = () =>
  build({
    ...hostBuild,
    ssr: { target: "node" },
    build: {
      ssr: "host/main.ts",
      outDir: "build/host",
      emptyOutDir: false,
      target: "node20",
      minify: false,
      rollupOptions: { output: { entryFileNames: "main.js", chunkFileNames: "[name]-[hash].js" } },
    },
  });

/** A page takes one plain script without imports, so each entry is bundled on its own. */
export const buildPageScript = (entry, outDir, fileName) =>
  build({
    ...hostBuild,
    build: {
      outDir,
      emptyOutDir: false,
      target: "chrome120",
      minify: false,
      lib: {
        entry,
        formats: ["iife"],
        name: "lumoraPageScript",
        fileName: () => fileName,
        cssFileName: basename(fileName, ".js"),
      },
      rollupOptions: {
        external: ["electron"],
        output: { globals: { electron: 'require("electron")' } },
      },
    },
  });

function scriptsIn(folder) {
  const path = join(root, folder);
  if (!existsSync(path)) return [];
  return readdirSync(path)
    .filter((name) => name.endsWith(".ts") && !name.endsWith(".test.ts"))
    .map((name) => join(path, name));
}

/** Gives the folders of all packages whose code stands in what was built. */
export async function buildAll() {
  // Chunks have other names after each change, and the old ones would go into packages.
  rmSync(join(root, "build/host"), { recursive: true, force: true });
  const pageScripts = scriptsIn("host/desktop/chromium/pages").map((entry) =>
    buildPageScript(entry, "build/host/pages", `${basename(entry, ".ts")}.js`),
  );
  const preloads = scriptsIn("host/desktop/electron")
    .filter((entry) => entry.endsWith("Preload.ts"))
    .map((entry) => buildPageScript(entry, "build/host/preload", `${basename(entry, ".ts")}.js`));
  const guidePage = join(root, "src/shell/views/helpPage/help_window.ts");
  const built = await Promise.all([buildClient(), buildHost(), ...pageScripts, ...preloads]);
  // Scripts for the systems' own script runners, which take them as they stand.
  for (const name of ["relaunchStatusHelper.js", "relaunchStatusHelper.ps1"]) {
    copyFileSync(join(root, "host/updates", name), join(root, "build/host", name));
  }
  // After the client, which empties its folder first.
  if (existsSync(guidePage)) {
    built.push(await buildPageScript(guidePage, "build/client/help", "help_window.js"));
  }
  return packagesIn(built.flat());
}

function packagesIn(built) {
  const chunks = built.flatMap(({ output }) => output);
  const modules = [...chunks.flatMap((chunk) => chunk.moduleIds ?? []), ...threadModules];
  const folders = modules.map((id) => /^.*node_modules[\\/](@[^\\/]+[\\/])?[^\\/]+/.exec(id)?.[0]);
  return [...new Set(folders.filter(Boolean))];
}

if (process.argv[1] === fileURLToPath(import.meta.url)) await buildAll();
