// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { DrawingBridge } from "../../foundations/model/files/bridgeContract";
import type { SheetTitleBlock } from "../../foundations/model/scene";

const png = "data:image/png;base64,AAAA";
const svg = "data:image/svg+xml,<svg/>";
const layout = (pageSize: "ARCH-D" | "TABLOID") => ({ pageSize, orientation: "portrait" }) as const;

/** Every test starts with a page that has loaded nothing yet. */
async function freshPage(host?: Partial<DrawingBridge>) {
  // The caches live in the module, so only a new import empties them. Local storage outlasts it
  // within a test.
  vi.resetModules();
  if (host) window.ondrel = { isDesktop: true, ...host } as DrawingBridge;
  else delete window.ondrel;
  return import("./standardSettings");
}

beforeEach(() => localStorage.clear());
afterEach(() => {
  delete window.ondrel;
});

test("a layout saved while the stored one is still being read wins", async () => {
  // Replaced when the host is asked to read; until the test calls it, the load stays pending.
  let answer: (reply: { ok: true; layout: ReturnType<typeof layout> }) => void = () => {};
  const page = await freshPage({
    readStandardSheetLayout: () =>
      new Promise((resolve) => {
        answer = resolve;
      }),
    writeStandardSheetLayout: async () => ({ ok: true }),
  });
  // Not awaited: the load notes the save count and asks the host before it first waits. The save
  // then raises the count, so the late reply is dropped and the load returns the cached layout.
  const loading = page.loadStandardSheetLayout();
  await page.saveStandardSheetLayout(layout("TABLOID"));
  answer({ ok: true, layout: layout("ARCH-D") });
  expect(await loading).toEqual(layout("TABLOID"));
});

test("a logo that can't be written is taken back, and its listeners hear of it", async () => {
  const write = vi.fn(async (logo: string) =>
    logo === png ? { ok: true } : { ok: false, error: "The disk is full." },
  );
  const page = await freshPage({ writeStandardLogo: write });
  await page.saveStandardLogo(png);
  // Trimming makes this equal to the cached logo, so the save ends before it reaches the host.
  await page.saveStandardLogo(` ${png} `);
  expect(write).toHaveBeenCalledTimes(1);

  const seen: unknown[] = [];
  page.subscribeStandardLogo(() => seen.push(page.cachedStandardLogo()));
  await expect(page.saveStandardLogo(svg)).rejects.toThrow("The disk is full.");
  // The new logo is cached and announced before the write; the failure then puts the previous one
  // back, which is a second change.
  expect(seen).toEqual([svg, png]);
});

test.each([
  ["notes.txt", "Choose a PNG, JPEG, or SVG logo."],
  [`${png}${"A".repeat(15_000_000)}`, "That logo is too large to save."],
])("a logo is refused before anything changes", async (value, message) => {
  const page = await freshPage();
  await expect(page.applyAndSaveStandardLogo(value, () => {})).rejects.toThrow(message);
  expect(page.cachedStandardLogo()).toBeNull();
});

test("a plain browser keeps the settings in its own storage, without names and logos", async () => {
  const titleBlock = { show: true, drawnBy: "KP", projectName: "Hall", logoDataUrl: png };
  const page = await freshPage();
  await page.saveStandardTitleBlockSettings(titleBlock as SheetTitleBlock);
  // A second import starts with an empty cache, so what it loads must come from local storage.
  const nextPage = await freshPage();
  expect(await nextPage.loadStandardTitleBlockSettings()).toEqual({ show: true, drawnBy: "KP" });
});
