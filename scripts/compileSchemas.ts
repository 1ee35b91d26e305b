/**
 * Turns every schema of `schemas/` into checking code, as `src/foundations/model/files/
 * schemaChecks.generated.ts`: the page may not build code from texts while it runs, which is how
 * the schema reader makes its checks. `npm start` and `npm test` run it when a schema has changed.
 *
 * `lmlib-v2.schema.json` becomes `checkLmlibV2`.
 */
import { readdirSync, readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { fileURLToPath } from "node:url";
import Ajv from "ajv";
import standaloneCode from "ajv/dist/standalone/index.js";

const heading = `// @ts-nocheck
// Made by scripts/compileSchemas.ts from the files in schemas/: edit those.
import type { SchemaError } from "./schemaProblems";

export type SchemaCheck = ((value: unknown) => boolean) & { errors?: SchemaError[] | null };
`;

interface Schema {
  $id: string;
  definitions?: Record<string, Schema>;
  required?: string[];
}

const root = fileURLToPath(new URL("..", import.meta.url));
const target = join(root, "src/foundations/model/files/schemaChecks.generated.ts");

const schemas = new Map<string, Schema>();
for (const file of readdirSync(join(root, "schemas")).sort()) {
  if (!file.endsWith(".schema.json")) continue;
  schemas.set(checkName(file), JSON.parse(readFileSync(join(root, "schemas", file), "utf8")));
}
const library = schemas.get("checkLmlibV2");
if (library) schemas.set("checkStoredLmlibV2", storedLibrary(library));

writeFileSync(target, checkingCode(schemas));

/** "lmlib-v2.schema.json" gives "checkLmlibV2". */
function checkName(file: string): string {
  const words = file.replace(".schema.json", "").split("-");
  return `check${words.map((word) => word.charAt(0).toUpperCase() + word.slice(1)).join("")}`;
}

/** Libraries that the program keeps may hold jacks whose connector nobody has named. */
function storedLibrary(schema: Schema): Schema {
  const stored = structuredClone(schema);
  stored.$id = `${schema.$id}#stored`;
  const port = stored.definitions?.port;
  if (!port?.required?.includes("connector")) throw new Error("The library's port has changed.");
  port.required = port.required.filter((field) => field !== "connector");
  return stored;
}

function checkingCode(checked: ReadonlyMap<string, Schema>): string {
  const ajv = new Ajv({
    allErrors: true,
    strict: false,
    validateFormats: false,
    code: { source: true, esm: true, lines: true },
  });
  for (const [name, schema] of checked) ajv.addSchema(schema, name);
  const names = Object.fromEntries([...checked.keys()].map((name) => [name, name]));
  const code = standaloneCode(ajv, names)
    // The only piece of the schema reader that the checks call: the length of a text.
    .replace(/require\("ajv\/dist\/runtime\/ucs2length"\)\.default/g, "(text) => [...text].length")
    .replace(/^(export const \w+) = (\w+);$/gm, "$1: SchemaCheck = $2;");
  if (code.includes("require(")) throw new Error("The checks call more of the schema reader.");
  return `${heading}\n${code}`;
}
