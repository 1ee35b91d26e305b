/*
 * Checks that a click followed at once by a drag moves a thing, while two clicks open it. Each
 * function in openable finds or draws one thing on the surface that takeSurface has prepared and
 * gives the place to press, which the test uses for the click, the drag and the double click
 * alike.
 */
import { expect, test } from "vitest";
import { useHandProgram } from "./everySurface";
import { type Hand, takeSurface, type Way } from "./takeSurface";

const program = useHandProgram();

/** Each draws something that a double click opens, and gives the place where it is held. */
const openable = {
  async "a note"(hand: Hand): Promise<Way> {
    await hand.key("t");
    await hand.click([0, 0]);
    await program.page.keyboard.type("Note");
    await hand.click([0, -200]);
    await hand.key("s");
    return [2, 2];
  },
  async "a cell"(hand: Hand) {
    await program.page.evaluate(() => {
      const { addSheetTable, updateSheetTable } = window.hand.store();
      updateSheetTable(addSheetTable({ x: 2, y: 6 }), { type: "sheetIndex", scale: 4 });
    });
    // The table is placed in the sheet's own units, so the cell's place is read from the page.
    return hand.placeOf("[data-table-cell-editable]");
  },
  async "a length"(hand: Hand): Promise<Way> {
    await hand.key("m");
    for (const x of [-60, 60]) await hand.click([x, 0]);
    await hand.key("Enter");
    await hand.key("s");
    return [0, -14];
  },
  "a connector's name": (hand: Hand) => hand.placeOf("[data-plate-item] text"),
  async "a wall's marker"(hand: Hand) {
    await program.page.evaluate(() => {
      const { scene, placePlanWallTag } = window.hand.store();
      const planDocumentId = scene.activePlanDocumentId ?? "";
      const wall = { viewKind: "elevation", center: { x: 0, y: 0 }, bearingDeg: 0 } as const;
      placePlanWallTag({ planDocumentId, ...wall, width: 60 });
    });
    return hand.placeOf("[class*='bubble'] circle");
  },
};

test.each([
  ["a note", "schematic"],
  ["a note", "elevation"],
  ["a note", "sheet"],
  ["a cell", "sheet"],
  ["a length", "elevation"],
  ["a connector's name", "plate"],
  ["a wall's marker", "plan"],
] as const)(
  "a click and a drag in one go drag %s on the %s; a double click opens it",
  async (thing, surface) => {
    const { page } = program;
    const hand = await takeSurface(page, surface);
    const place = await openable[thing](hand);
    // Open means that a text field has the focus, or that another view than the tested one has
    // come to the front.
    const isOpen = () =>
      page.evaluate(
        (view) =>
          document.activeElement?.matches("input, textarea") ||
          window.hand.store().scene.view.active !== view,
        surface,
      );
    // The next click on it would be the second of two.
    await page.waitForTimeout(500);
    const steps = await hand.undoSteps();
    await hand.click(place);
    await hand.drag(place, [40, 30]);
    // One step more: the drag counts and the click before it does not. Nothing may have opened,
    // although the press came right after a click.
    expect([await hand.undoSteps(), await isOpen()]).toEqual([steps + 1, false]);
    // Puts the thing back, so that place is right for the double click.
    await hand.key("Control+z");
    await page.waitForTimeout(500);
    await hand.click(place, { clickCount: 2 });
    await expect.poll(isOpen).toBe(true);
  },
);
