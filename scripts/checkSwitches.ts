/**
 * Finds switches that leave out a member of their union: in a `default`, or behind the last case, a new
 * member would get lost without a word. `default` is for what is no literal, such as `undefined`.
 */
import { dirname, join, relative } from "node:path";
import { fileURLToPath } from "node:url";
import type { Node } from "typescript/ast";
import { isCaseClause, isSwitchStatement } from "typescript/ast/is";
import { API, type Checker, type Type } from "typescript/sync";

/** One line for each, in the files of the project that has its settings in this folder. */
export function findOpenSwitches(root: string): string[] {
  const compiler = new API({ cwd: root });
  try {
    const snapshot = compiler.createSnapshot({ openProjects: [join(root, "tsconfig.json")] });
    return snapshot.getProjects().flatMap(({ program, checker }) =>
      program.getRootFileNames().flatMap((name) => {
        const file = program.getSourceFile(name);
        if (!file?.text.includes("switch (")) return [];
        return openSwitches(file, checker).map(({ start, missing }) => {
          const line = file.text.slice(0, start).split("\n").length;
          return `${relative(root, name)}:${line} leaves out ${missing.join(", ")}.`;
        });
      }),
    );
  } finally {
    compiler.close();
  }
}

function openSwitches(node: Node, checker: Checker): { start: number; missing: unknown[] }[] {
  const found: { start: number; missing: unknown[] }[] = [];
  if (isSwitchStatement(node)) {
    const cases = node.caseBlock.clauses.filter(isCaseClause).map(({ expression }) => expression);
    const named = checker.getTypeAtLocation(cases).flatMap(literalsOf);
    const type = checker.getTypeAtLocation(node.expression);
    const missing = type.isUnionType() ? literalsOf(type).filter((it) => !named.includes(it)) : [];
    if (missing.length > 0) found.push({ start: node.expression.pos, missing });
  }
  node.forEachChild((child) => void found.push(...openSwitches(child, checker)));
  return found;
}

function literalsOf(type: Type): unknown[] {
  const members = type.isUnionType() ? type.getTypes() : [type];
  return members.flatMap((member) => (member.isLiteralType() ? member.value : []));
}

function main(): void {
  const problems = findOpenSwitches(join(dirname(fileURLToPath(import.meta.url)), ".."));
  for (const problem of problems) console.error(problem);
  if (problems.length > 0) process.exit(1);
}

if (process.argv[1] === fileURLToPath(import.meta.url)) main();
