import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { chromium, type Page } from "playwright-core";
import { build, preview } from "vite";
import { findChromium } from "../../scripts/findChromium.mjs";

/** Builds the program's window with the guide's boardroom, and opens it without a desktop. */
export async function openGuideProgram(): Promise<{ page: Page; close: () => Promise<void> }> {
  const outDir = await mkdtemp(join(tmpdir(), "lumora-guide-"));
  const site = {
    root: import.meta.dirname,
    configFile: false,
    logLevel: "error",
    define: { __LUMORA_VERSION__: '"1.2.3"' },
  } as const;
  await build({ ...site, build: { outDir, emptyOutDir: true, target: "chrome120" } });
  const server = await preview({
    ...site,
    build: { outDir },
    preview: { port: 0, host: "127.0.0.1" },
  });
  const browser = await chromium.launch({
    executablePath: findChromium() ?? undefined,
    args: ["--no-sandbox"],
  });
  const page = await browser.newPage({ viewport: { width: 1440, height: 900 } });
  await page.goto(server.resolvedUrls?.local[0] ?? "");
  return {
    page,
    async close() {
      await browser.close();
      await server.close();
      await rm(outDir, { recursive: true, force: true });
    },
  };
}
