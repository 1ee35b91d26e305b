import type { Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import type { ShowMeRequest } from "../src/foundations/model/files/bridgeContract";
import { readShippedGuide } from "./fixtures/shippedGuide";
import { openGuideProgram } from "./guide/openProgram";
import type { GuideSubject } from "./guide/page";

/** Every "Show me" of the guide, pressed as its reader presses it. */

let program: Awaited<ReturnType<typeof openGuideProgram>>;
beforeAll(async () => {
  program = await openGuideProgram();
});
afterAll(() => program?.close());

/** Controls that only show for what the page has told its reader to select or open before. */
const subjects: readonly [GuideSubject, RegExp][] = [
  ["wire", /^wireCableType$/],
  ["tagged wire", /^schematicFlag/],
  ["own device", /^deviceUpdateProduct$/],
  ["device", /^(device(?!Library)|portGroup|schematicInstance)/],
  ["blank plan", /^planImport/],
  ["wall tag", /^(jump-to-callout-sheet|plan-callout-update|planCalloutHiddenItems)$/],
  ["plan background", /^plan[A-Z]/],
  ["wall item", /^item/],
  ["wall view", /^(viewport|jump-to-viewport)/],
  ["IP list", /^sheetIpList/],
  ["sheet index", /^sheetIndex/],
  ["cable schedule", /^sheet(Table|CableSchedule)/],
  ["schedule dialog", /^cableSchedule/],
];

/** What the window answers: the label beside the ring, or the sentence that says why there is none. */
async function showMe(page: Page, request: ShowMeRequest): Promise<string> {
  return page.evaluate(async (shown) => {
    document.querySelector(".vdr-help-toast")?.remove();
    await window.__lumoraShowHelp?.(shown);
    const answer = document.querySelector(".vdr-spotlight-tag, .vdr-help-toast");
    return answer?.textContent ?? "nothing";
  }, request);
}

test("every Show me finds its control, and the window shows it", async () => {
  const { page } = program;
  const shows = [...readShippedGuide().pages.values()].flatMap((entry) => entry.shows);
  const failed: string[] = [];
  const press = async (request: ShowMeRequest) => {
    const answer = await showMe(page, request);
    if (answer !== request.label) failed.push(`${request.mode} ${request.target}: ${answer}`);
    await page.keyboard.press("Escape");
    // The first Escape takes the ring away, the next one closes what the ring was in.
    if (await page.locator("[aria-modal=true]").isVisible()) await page.keyboard.press("Escape");
  };

  for (const show of shows.filter(({ mode }) => mode === "home")) await press(show);
  await page.evaluate(() => window.guide.openBoardroom());
  const inProject = shows.filter(({ mode }) => mode !== "home");
  // Readers press before they have selected what the page is about: they are told what is missing.
  for (const show of inProject) {
    const answer = await showMe(page, show);
    const isHelpful =
      answer === show.label || /^First .+, then press Show me again\.$/.test(answer);
    if (!isHelpful) failed.push(`nothing selected, ${show.mode} ${show.target}: ${answer}`);
    await page.keyboard.press("Escape");
  }
  for (const show of inProject) {
    const [subject] = subjects.find(([, targets]) => targets.test(show.target)) ?? [];
    if (subject) await page.evaluate((name) => window.guide.take(name), subject);
    await press(show);
  }
  expect(failed).toEqual([]);
});
