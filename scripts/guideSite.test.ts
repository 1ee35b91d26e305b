/*
 * Writes the whole site into a temporary folder, then reads the pages back and follows their links
 * on disk.
 */
import { existsSync, readdirSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { expect, test } from "vitest";
import { temporaryFolder } from "../tests/fixtures/temporaryFolder";
import { writeGuideSite } from "./guideSite";

test("the guide's site leads to its own files only, and to no running program", async () => {
  const folder = temporaryFolder();
  await writeGuideSite(folder);
  const pages = readdirSync(folder).filter((name) => name.endsWith(".html"));
  expect(pages).toEqual(expect.arrayContaining(["index.html", "title-blocks.html"]));
  for (const page of pages) {
    const html = readFileSync(join(folder, page), "utf8");
    expect(html).not.toContain("Show me");
    for (const [, address = ""] of html.matchAll(/(?:href|src)="([^"]+)"/g)) {
      if (/^(https:|mailto:)/.test(address)) continue;
      // The part after `#` is cut off, so `title-blocks.html#x` needs only `title-blocks.html` to
      // exist.
      expect(existsSync(join(folder, address.replace(/#.*/, ""))), `${page}: ${address}`).toBe(
        true,
      );
      // A bare `#x` would pass the check above, since cutting it leaves the folder itself, which
      // exists.
      expect(address).not.toMatch(/^#/);
    }
  }
  const entries = JSON.parse(readFileSync(join(folder, "pages.json"), "utf8"));
  // One entry for each page; `index.html` is a second copy of the start page and has none.
  expect(entries).toHaveLength(pages.length - 1);
});
