/**
 * Brings the measurements close to the built program. What its build packs as text is loaded as text:
 * `import svg from "./a.svg?raw"`. And functions aren't named anew each time they are made, as tsx does
 * it: that took as long as half of what was measured.
 */
import { readFileSync } from "node:fs";
import { register } from "node:module";
import { fileURLToPath } from "node:url";
import { isMainThread } from "node:worker_threads";

// Node loads this file twice: once to register it, and once on the thread of its loaders.
if (isMainThread) register(import.meta.url);

export async function load(url, context, nextLoad) {
  if (!url.endsWith("?raw")) return withoutNaming(await nextLoad(url, context));
  const text = readFileSync(fileURLToPath(url.split("?")[0]), "utf8");
  return {
    format: "module",
    source: `export default ${JSON.stringify(text)};`,
    shortCircuit: true,
  };
}

const naming =
  /\b__name=\((\w+),(\w+)\)=>__defProp\(\1,"name",\{value(?::\2)?,configurable:(?:true|!0)\}\)/;

function withoutNaming(loaded) {
  const source = loaded.source?.toString().replace(naming, "__name=($1)=>$1");
  return source ? { ...loaded, source } : loaded;
}
