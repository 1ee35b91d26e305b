import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { chromium, type Page } from "playwright-core";
import { build, preview } from "vite";
import { findChromium } from "../../scripts/findChromium.mjs";

/** Builds the gallery as the program is built, and opens it in a Chromium without a window. */
export async function openGallery(query = ""): Promise<{ page: Page; close: () => Promise<void> }> {
  const outDir = await mkdtemp(join(tmpdir(), "lumora-gallery-"));
  const gallery = { root: import.meta.dirname, logLevel: "error" } as const;
  await build({ ...gallery, build: { outDir, emptyOutDir: true } });
  const server = await preview({
    ...gallery,
    build: { outDir },
    preview: { port: 0, host: "127.0.0.1" },
  });
  const browser = await chromium.launch({
    executablePath: findChromium() ?? undefined,
    args: ["--no-sandbox"],
  });
  const page = await browser.newPage({ viewport: { width: 1240, height: 800 } });
  await page.goto(`${server.resolvedUrls?.local[0]}${query}`);
  return {
    page,
    async close() {
      await browser.close();
      await server.close();
      await rm(outDir, { recursive: true, force: true });
    },
  };
}
