/**
 * Holds the tree to its import rules. Each forbidden import is printed with the sentence of the
 * rule that it breaks. Types cost nothing at run time, so a slice may name the store's type, and
 * cycles are searched among real imports only.
 */
import { existsSync, readdirSync, readFileSync, statSync } from "node:fs";
import { dirname, join, relative, resolve, sep } from "node:path";
import { fileURLToPath } from "node:url";

/**
 * `from` is a path from the root with forward slashes. `to` is one as well, or the name of a
 * package as it was written.
 */
interface Import {
  from: string;
  to: string;
  typeOnly: boolean;
}

/**
 * Group 2 is the word `type`, group 3 the target of an import or re-export, group 4 that of a late
 * import. The part up to `from` is optional, for imports such as a style sheet. The first form has
 * to begin a line, which keeps words inside strings out.
 */
const importPattern =
  /(?:^|\n)\s*(import|export)\s+(type\s+)?(?:[\w*{}\s,$]+?\s+from\s+)?["']([^"']+)["']|import\(\s*["']([^"']+)["']\s*\)/g;

/** Every import of a file: relative ones as paths from the root, packages by name. */
export function importsOf(
  file: string,
  text: string,
  resolvePath: (path: string) => string,
): Import[] {
  const found: Import[] = [];
  for (const match of text.matchAll(importPattern)) {
    const target = match[3] ?? match[4];
    if (!target) continue;
    // From `src/x/a.ts`, `../b` becomes `src/b`, and `resolvePath` then finds the file behind it.
    // A package such as `electron` stays as it is.
    const to = target.startsWith(".") ? resolvePath(join(dirname(file), target)) : target;
    const names = match[0].match(/\{([\s\S]*)\}/)?.[1];
    // `{ type D }` counts as types, `{ type D, e }` does not, for `e` is a value. The filter drops
    // the empty piece after a trailing comma. Without braces the answer is false, and the word
    // `type` before the names decides.
    const onlyTypeNames =
      names
        ?.split(",")
        .filter((name) => name.trim())
        .every((name) => /^\s*type\s/.test(name)) ?? false;
    found.push({ from: file, to, typeOnly: Boolean(match[2]) || onlyTypeNames });
  }
  return found;
}

const isSlice = (path: string) => /^src\/\w+\/actions\//.test(path);

/** The layers of the client, lowest first; a file imports from its own layer or from lower ones. */
const layers: { name: string; holds: (path: string) => boolean }[] = [
  { name: "foundations", holds: (path) => path.startsWith("src/foundations/") },
  {
    name: "models and services",
    // The store's own model is kept out here, so that it falls to the next layer.
    holds: (path) => /^src\/(?!store\/)\w+\/(model|services)\//.test(path),
  },
  {
    name: "store model",
    holds: (path) => /^src\/store\/(model\/|services\/|editorState\.ts)/.test(path),
  },
  { name: "commits", holds: (path) => path === "src/store/commit.ts" },
  { name: "slices", holds: isSlice },
  { name: "store", holds: (path) => path === "src/store/editorStore.ts" },
  { name: "commands and views", holds: (path) => /^src\/(?!shell\/)/.test(path) },
  { name: "shell", holds: (path) => path.startsWith("src/shell/") },
];

/**
 * The first layer that holds the path wins, so the order of the list matters: "commands and views"
 * takes whatever in `src` the layers before it left, except the shell. A slice gets 4,
 * `editorStore.ts` 5 and a view 6.
 */
function layerOf(path: string): number {
  if (/^src\/assets\//.test(path)) return 0;
  // The shell's own models and services stand with those of the domains.
  return layers.findIndex((layer) => layer.holds(path));
}

interface Rule {
  sentence: string;
  /**
   * True means that the import is forbidden. Rules are judged one by one, so an import can be
   * reported under several.
   */
  breaks: (entry: Import) => boolean;
}

/**
 * Folders are given with their closing slash, so that a neighbour whose name merely begins alike
 * does not match.
 */
const within = (folder: string) => (path: string) => path.startsWith(folder);
const inFoundations = within("src/foundations/");
const inHost = within("host/");
const inClient = within("src/");
const inModel = (path: string) => /^src\/\w+\/model\//.test(path);
const sceneIndex = "src/foundations/model/scene/index.ts";

/** The domains, lowest first. The store joins them and stands in the layers alone. */
const domains = [
  "signals",
  "library",
  "plates",
  "physical",
  "schematic",
  "titleblocks",
  "sheets",
  "project",
  "shell",
];

/** -1 for what belongs to no domain. */
const domainOf = (path: string) => domains.indexOf(path.match(/^src\/(\w+)\//)?.[1] ?? "");

const rules: Rule[] = [
  {
    sentence: "src/foundations imports nothing from another folder.",
    // Packages pass, since they lie neither in `host/` nor in `src/`.
    breaks: ({ from, to }) =>
      inFoundations(from) &&
      (inHost(to) || (inClient(to) && !inFoundations(to) && !to.startsWith("src/assets/"))),
  },
  {
    sentence: "A file imports from its own layer or from lower ones.",
    breaks: ({ from, to, typeOnly }) => {
      // Foundations have the stricter rule above and would otherwise be reported twice. Past this
      // line both paths lie in `src/`, so both have a layer.
      if (!inClient(from) || !inClient(to) || inFoundations(from)) return false;
      // Slices (4) need the type of the store (5) that is built from them. As a type it leaves no
      // import at run time.
      if (typeOnly && to === "src/store/editorStore.ts") return false;
      return layerOf(to) > layerOf(from);
    },
  },
  {
    sentence: "model: no React, no store.",
    breaks: ({ from, to }) =>
      inModel(from) &&
      (/^(react|react-dom|zustand)(\/|$)/.test(to) || to === "src/store/editorStore.ts"),
  },
  {
    sentence: "Only editorStore.ts imports slices; they call each other through the store's get().",
    breaks: ({ from, to, typeOnly }) =>
      isSlice(to) && !typeOnly && from !== "src/store/editorStore.ts",
  },
  {
    sentence: "services import no actions, no commands and no views.",
    breaks: ({ from, to }) =>
      /^src\/\w+\/services\//.test(from) && /^src\/\w+\/(actions|commands|views)\//.test(to),
  },
  {
    sentence: `A domain imports only those before it: ${domains.join(", ")}.`,
    // `physical` is 3 and `schematic` 4, so the first may not import the second, but the reverse
    // passes. Files without a domain, such as the store, are -1: they may import any domain, and
    // any domain passes this rule when importing them.
    breaks: ({ from, to }) => domainOf(from) >= 0 && domainOf(to) > domainOf(from),
  },
  {
    sentence: "model: no services. Rules are given what they need.",
    breaks: ({ from, to }) => inModel(from) && /^src\/\w+\/services\//.test(to),
  },
  {
    sentence: "No index files in model folders, but for scene and catalogue.",
    breaks: ({ to }) =>
      inModel(to) && /\/index\.tsx?$/.test(to) && !/\/(scene|catalogue)\/index\.tsx?$/.test(to),
  },
  {
    sentence:
      "Record types of the project come from src/foundations/model/scene, not from its files.",
    // Files inside the scene folder may import each other directly; others have to go through its
    // index.
    breaks: ({ from, to }) =>
      to.startsWith("src/foundations/model/scene/") &&
      to !== sceneIndex &&
      !from.startsWith("src/foundations/model/scene/"),
  },
  {
    sentence: "host imports of the client only src/foundations/model.",
    breaks: ({ from, to }) =>
      inHost(from) && inClient(to) && !to.startsWith("src/foundations/model/"),
  },
  {
    sentence: "The client never imports host; both meet at bridgeContract.ts.",
    breaks: ({ from, to }) => inClient(from) && inHost(to),
  },
  {
    sentence: "Only host/desktop/chromium and host/desktop/electron know their platform.",
    // Two conditions in one: the `electron` package belongs to its own folder, and the two
    // platform folders are open to `host/desktop/` and to `host/main.ts`, which may pick one.
    breaks: ({ from, to }) =>
      (/^electron(\/|$)/.test(to) && !from.startsWith("host/desktop/electron/")) ||
      (/^host\/desktop\/(chromium|electron)\//.test(to) &&
        !/^host\/desktop\//.test(from) &&
        from !== "host/main.ts"),
  },
  {
    sentence: "Only pdfDocuments.ts calls the PDF reader.",
    breaks: ({ from, to }) => /^pdfjs-dist(\/|$)/.test(to) && !from.endsWith("/pdfDocuments.ts"),
  },
];

const isTest = (path: string) => /\.test\.tsx?$/.test(path) || path.startsWith("tests/");

/** One line for each import that breaks a rule, then one for each cycle. */
export function findForbiddenImports(imports: Import[]): string[] {
  const problems: string[] = [];
  for (const entry of imports) {
    // Tests may import across the rules. Their imports still take part in the search for cycles
    // below.
    if (isTest(entry.from)) continue;
    for (const rule of rules) {
      if (rule.breaks(entry)) problems.push(`${entry.from} imports ${entry.to}: ${rule.sentence}`);
    }
  }
  return [...problems, ...findCycles(imports.filter((entry) => !entry.typeOnly))];
}

/**
 * Searches depth first. `path` is the chain of files from the starting point to the present one,
 * and `done` holds the files whose targets have been followed to the end.
 */
function findCycles(imports: Import[]): string[] {
  const targets = new Map<string, string[]>();
  for (const { from, to } of imports) targets.set(from, [...(targets.get(from) ?? []), to]);
  const done = new Set<string>();
  const path: string[] = [];
  const cycles: string[] = [];
  const visit = (file: string) => {
    const start = path.indexOf(file);
    if (start >= 0) {
      // The file is already in the chain, so the chain closes. What led up to it is cut off: with
      // x, a, b in `path` and `a` coming again, the line reads a > b > a.
      cycles.push(`${[...path.slice(start), file].join(" > ")}: No cycles between files.`);
      return;
    }
    // Without this, a file that many others import would be walked again for each of them, and its
    // cycles reported again.
    if (done.has(file)) return;
    path.push(file);
    // Packages and files without imports have no entry here, so the walk ends at them.
    for (const target of targets.get(file) ?? []) visit(target);
    path.pop();
    // Marked after its targets were visited and it has left the chain; until then `path` answers
    // for it.
    done.add(file);
  };
  for (const file of targets.keys()) visit(file);
  return cycles;
}

function sourceFiles(root: string, folder: string): string[] {
  // A folder that does not exist counts as empty instead of stopping the check.
  if (!existsSync(join(root, folder))) return [];
  return readdirSync(join(root, folder), { recursive: true, encoding: "utf8" })
    .map((name) => join(folder, name).split(sep).join("/"))
    .filter((name) => /\.tsx?$/.test(name));
}

function main() {
  const root = fileURLToPath(new URL("..", import.meta.url));
  const resolvePath = (path: string) => {
    const base = resolve(root, path);
    // The order matters: the path as written comes first, for imports that name their ending, then
    // the endings that are left out in code.
    const candidates = ["", ".ts", ".tsx", "/index.ts"].map((ending) => base + ending);
    // A folder exists under its bare name too, so `isFile` makes the search go on to its
    // `index.ts`. If nothing fits, the path stays without an ending.
    const file = candidates.find((name) => existsSync(name) && statSync(name).isFile()) ?? base;
    // The rules compare with forward slashes, which Windows does not give by itself.
    return relative(root, file).split(sep).join("/");
  };
  const imports = ["src", "host", "tests"].flatMap((folder) =>
    sourceFiles(root, folder).flatMap((file) =>
      importsOf(file, readFileSync(join(root, file), "utf8"), resolvePath),
    ),
  );
  const problems = findForbiddenImports(imports);
  for (const problem of problems) console.error(problem);
  // Comes after the loop, so that one run prints all problems; the exit code tells the calling
  // script that the check failed.
  if (problems.length > 0) process.exit(1);
}

// Runs when started as a script. The tests import this module and must not set off a check of the
// whole tree.
if (process.argv[1] === fileURLToPath(import.meta.url)) main();
