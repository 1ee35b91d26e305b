/** Opens pages that show a part of the program, and tells how much they work. */
import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { type CDPSession, chromium, type Page } from "playwright-core";
import { build, preview } from "vite";
import { findChromium } from "../findChromium.mjs";

/** Builds a folder beside this file as the program is built, and opens its page. */
export async function openMeasuredPage(
  folder: string,
): Promise<{ page: Page; close: () => Promise<void> }> {
  const outDir = await mkdtemp(join(tmpdir(), "lumora-measured-"));
  const site = {
    root: join(import.meta.dirname, folder),
    configFile: false,
    logLevel: "error",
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
  const page = await browser.newPage({ viewport: { width: 1240, height: 800 } });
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

/** Milliseconds that the page's main thread has worked, after `Performance.enable`. */
export async function workSoFar(clock: CDPSession): Promise<number> {
  const { metrics } = await clock.send("Performance.getMetrics");
  return (metrics.find(({ name }) => name === "TaskDuration")?.value ?? Number.NaN) * 1000;
}
