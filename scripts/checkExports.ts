/**
 * Finds exports that no other file imports: a private name can be changed without a look at the rest
 * of the house. What only tests import may stay.
 */
import { readdirSync, readFileSync } from "node:fs";
import { dirname, join, posix, sep } from "node:path";
import { fileURLToPath } from "node:url";

const importPattern =
  /(?:import|export)\s+(?:type\s+)?(?:\w+,\s*)?(\{[^}]*\}|\*[^"]*)\s*from\s*"([^"]+)"/g;
/** "a" and "c" of "{ a, type c as d }" */
const firstNames = /[{,]\s*(?:type\s+)?(\w+)/g;
const latePattern = /import\(\s*"([^"]+)"\s*\)/g;
const exportPattern =
  /^export (?:async |abstract )?(?:function\*?|const|let|class|interface|type|enum) (\w+)/gm;

/** One line for each; `files` holds the text of every file by its path from the root. */
export function findUnusedExports(files: ReadonlyMap<string, string>): string[] {
  const used = new Set<string>();
  /** Files that others take whole */
  const taken = new Set<string>();
  /** All others are started by somebody, who may want what they export. */
  const imported = new Set<string>();
  for (const [file, text] of files) {
    const moduleOf = (path: string) => withoutEnding(posix.join(posix.dirname(file), path));
    for (const [, names = "", path = ""] of text.matchAll(importPattern)) {
      if (names.startsWith("*")) taken.add(moduleOf(path));
      for (const [, name] of names.matchAll(firstNames)) used.add(`${moduleOf(path)} ${name}`);
      imported.add(moduleOf(path));
    }
    for (const [, path = ""] of text.matchAll(latePattern)) taken.add(moduleOf(path));
  }
  return [...files].flatMap(([file, text]) => {
    const module = withoutEnding(file);
    if (taken.has(module) || !imported.has(module) || !/^(src|host)\//.test(file)) return [];
    return [...text.matchAll(exportPattern)]
      .filter(([, name]) => !used.has(`${module} ${name}`))
      .map(([, name]) => `${file} exports ${name}, which no other file imports.`);
  });
}

const withoutEnding = (path: string) => path.replace(/(\/index)?\.(tsx?|m?js)$/, "");

function main(): void {
  const root = join(dirname(fileURLToPath(import.meta.url)), "..");
  const files = new Map<string, string>();
  for (const folder of ["src", "host", "tests", "scripts"]) {
    for (const name of readdirSync(join(root, folder), { recursive: true, encoding: "utf8" })) {
      if (!/\.(tsx?|mjs)$/.test(name) || name.endsWith(".generated.ts")) continue;
      files.set(
        posix.join(folder, ...name.split(sep)),
        readFileSync(join(root, folder, name), "utf8"),
      );
    }
  }
  const problems = findUnusedExports(files);
  for (const problem of problems) console.error(problem);
  if (problems.length > 0) process.exit(1);
}

if (process.argv[1] === fileURLToPath(import.meta.url)) main();
