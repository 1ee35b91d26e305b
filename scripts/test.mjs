/**
 * `npm test`: everything that must hold before a change lands, the quick checks first and the
 * running program last. Its closing line counts the tests of all parts.
 */
import { spawnSync } from "node:child_process";
import { mkdtempSync, readFileSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { ensureBuild, ensureChromium, ensurePackages, ensureSchemaChecks, root } from "./setUp.mjs";

const reports = mkdtempSync(join(tmpdir(), "lumora-test-"));
const total = { passed: 0, failed: 0 };
/**
 * Set by failures that no test count shows, such as a lint error or a missing report.
 */
let broken = false;

/**
 * A failed check doesn't stop the later ones. A process that a signal ended has the status null,
 * which counts as failed too.
 */
function check(title, script, ...args) {
  process.stdout.write(`\n${title}\n`);
  const result = spawnSync(process.execPath, [join(root, "node_modules", script), ...args], {
    cwd: root,
    stdio: "inherit",
  });
  if (result.status !== 0) broken = true;
}

function runTests(title, config) {
  // The config's path names the report, so the two test runs don't overwrite each other's.
  const report = join(reports, `${config}.json`);
  check(
    title,
    "vitest/vitest.mjs",
    "run",
    "--config",
    config,
    "--reporter=default",
    "--reporter=json",
    `--outputFile.json=${report}`,
  );
  try {
    const { numPassedTests, numFailedTests } = JSON.parse(readFileSync(report, "utf8"));
    total.passed += numPassedTests;
    total.failed += numFailedTests;
  } catch {
    // Without a readable report nothing is added to the total, and "0 failed" alone would look
    // like success.
    broken = true;
  }
}

// Packages come first, since the schema step and the checks run tools from node_modules.
ensurePackages();
ensureSchemaChecks();
// The checks are child processes and inherit this setting.
process.env.LUMORA_CHROMIUM = ensureChromium();

check("Formatting and lint", "@biomejs/biome/bin/biome", "ci", "--error-on-warnings", ".");
check("Types", "typescript/bin/tsc", "-p", ".");
check("Import rules", "tsx/dist/cli.mjs", "scripts/checkImports.ts");
check("Unused exports", "tsx/dist/cli.mjs", "scripts/checkExports.ts");
check("Open switches", "tsx/dist/cli.mjs", "scripts/checkSwitches.ts");
runTests("Unit tests", "vitest.config.ts");
await ensureBuild();
runTests("The running program", "tests/vitest.config.ts");

rmSync(reports, { recursive: true, force: true });
process.stdout.write(`\n${total.passed} passed, ${total.failed} failed\n`);
// With 40 passed, 0 failed and one type error, the exit code is still 1.
process.exit(broken || total.failed > 0 ? 1 : 0);
