/** How fast the device library answers while the user types: all results in one frame. */
import { medianStep } from "./drawingSurface";
import { expectShown, openMeasuredPage } from "./measuredPage";

const typed = "conference amplifier 16 ch";

export const librarySearchMeasurements = [
  {
    name: "One key press in the library's search, with 2,000 products of the user",
    unit: "ms",
    run: keyPress,
  },
];

async function keyPress(): Promise<number> {
  const { page, close } = await openMeasuredPage("librarySearchPage");
  try {
    const search = page.locator("#deviceLibrarySearch");
    await search.fill("amplifier");
    await expectShown(page.getByText(/^Maker \d+ Amplifier/), 10);
    await search.fill("");
    await search.focus();
    return await medianStep(page, (step) => {
      // Typed, and then deleted again: letters with many results and with few.
      const at = (step - 1) % (2 * typed.length);
      return page.keyboard.press(typed[at]?.replace(" ", "Space") ?? "Backspace");
    });
  } finally {
    await close();
  }
}
