/*
 * Checks the standard settings from two sides. The title-block filter is called directly with good
 * and bad values, while logo and sheet settings go through the requests of a started file host, so
 * the reply that the page receives is tested as well. The last case swaps in a failing file write
 * to see what remains on disk.
 */
import { existsSync, readFileSync, writeFileSync } from "node:fs";
import { expect, test } from "vitest";
import { startFileHost } from "../../tests/fixtures/fileHost";
import { acceptableStandardTitleBlockSettings, standardLogoPath } from "./standardSettings";

const texts = { companyName: " Acme ", client: "", drawnBy: "AB" };

// A row either keeps the known fields or is refused whole. In the first row projectName is dropped
// as unknown and bw as null, while the empty client stays.
test.each([
  [
    { show: false, height: 0.25, style: "traditional", ...texts, projectName: "Hall", bw: null },
    {
      show: false,
      height: 0.25,
      style: "traditional",
      companyName: "Acme",
      client: "",
      drawnBy: "AB",
    },
  ],
  [{ projectName: "Hall", logoDataUrl: "data:image/png;base64,AA" }, null],
  [{ ...texts, height: 7 }, null],
  [{ ...texts, height: Number.NaN }, null],
  [{ ...texts, show: "yes" }, null],
  [{ ...texts, client: "x".repeat(501) }, null],
  [[texts], null],
])("the title-block settings %j are kept as %j", (value, kept) => {
  expect(acceptableStandardTitleBlockSettings(value)).toEqual(kept);
});

test.each([
  ["writeStandardLogo", "not-an-image", "The standard logo must be an image."],
  ["writeStandardLogo", "data:text/plain,hello", "The standard logo must be an image."],
  ["writeStandardLogo", "data:image/png;base64,", "The standard logo must be an image."],
  [
    "writeStandardLogo",
    `data:image/png;base64,${"A".repeat(15_000_000)}`,
    "That logo is too large to save.",
  ],
  [
    "writeStandardSheetLayout",
    { pageSize: "LEGAL", orientation: "portrait" },
    "Sheet settings must include a page size and orientation.",
  ],
  ["writeStandardTitleBlockSettings", { show: "yes" }, "Title block settings are not valid."],
] as const)("%s refuses a wrong value with a sentence", async (request, value, error) => {
  const { ondrel, userData } = await startFileHost();
  expect(await ondrel[request](value as never)).toEqual({ ok: false, error });
  // The refusal comes before any disk work, so not even the settings folder has been created.
  expect(existsSync(userData)).toBe(false);
});

test("a full disk does not cost the logo that was there", async () => {
  const full = Object.assign(new Error("ENOSPC: no space left on device"), { code: "ENOSPC" });
  const { ondrel, userData } = await startFileHost({
    fs: {
      // Imitates a disk with room for 30 characters: a longer text is cut off and then fails. The
      // drawing has 25 characters and fits; the larger logo has 122 and does not.
      writeFileSync(file, data) {
        writeFileSync(file, String(data).slice(0, 30));
        if (String(data).length > 30) throw full;
      },
    },
  });
  const drawing = "data:image/svg+xml,<svg/>";
  expect(await ondrel.writeStandardLogo(` ${drawing}\n`)).toEqual({ ok: true });
  const larger = `data:image/png;base64,${"A".repeat(100)}`;
  expect(await ondrel.writeStandardLogo(larger)).toEqual({
    ok: false,
    error: "The disk is full. Free some space on it, and try again.",
  });
  expect(readFileSync(standardLogoPath(userData), "utf8")).toBe(drawing);
});
