/** `npm run package`: the packages that people install, for the system that this runs on. */
import { spawnSync } from "node:child_process";
import { join } from "node:path";
import { ensureChromium, ensurePackages, ensureSchemaChecks, root } from "./setUp.mjs";

ensurePackages();
ensureSchemaChecks();
process.env.LUMORA_CHROMIUM = ensureChromium();
const script = join(root, "scripts/packaging/makePackages.ts");
const tsx = join(root, "node_modules/tsx/dist/cli.mjs");
const { status } = spawnSync(process.execPath, [tsx, script], { cwd: root, stdio: "inherit" });
process.exit(status ?? 1);
