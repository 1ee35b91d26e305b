/*
 * Tests typing in the running program: which pane gets the keys, what undo takes back, and whether
 * an open field keeps its text through leaving the window and saving. The tests share one program,
 * and each begins with a new drawing from openSurface or takeSurface. The last one plays the same
 * sequence for a table of openings, functions that each bring one kind of field to the point where
 * keys go into it.
 */
import { expect, test } from "vitest";
import { useHandProgram } from "./everySurface";
import { type Hand, openSurface, takeSurface } from "./takeSurface";

const program = useHandProgram();

test("a press in another pane ends typing, and the next keys are for that pane", async () => {
  const { page } = program;
  const hand = await openSurface(page, "elevation");
  // The hand measured its middle before the split, so 200 to the left and 200 to the right of it
  // fall into different panes.
  await page.evaluate(() => {
    window.hand.store().setLayout("double");
    window.hand.store().setPaneView(1, "schematic");
  });
  await hand.key("t");
  await hand.click([-200, 0]);
  await page.keyboard.type("Note");
  await hand.click([200, 0]);
  // Had the first pane kept the keys, this could delete the note; the count of one below shows
  // that it is still there.
  await hand.key("Delete");
  expect(await page.evaluate(() => window.hand.store().scene.components.length)).toBe(1);
});

test("notes keep their own texts when what was typed for all of them is taken back", async () => {
  const { page } = program;
  const hand = await openSurface(page, "elevation");
  for (const y of [-100, 100]) {
    await hand.key("t");
    await hand.click([0, y]);
    await page.keyboard.type(`At ${y}`);
    // A click on an empty place ends the typing before the next note is begun.
    await hand.click([-300, 0]);
  }
  await hand.key("s");
  await hand.key("Control+a");
  const text = page.getByRole("textbox", { name: "Text", exact: true });
  await text.click();
  await page.keyboard.type("ab");
  expect(await text.inputValue()).toBe("ab");
  // Two letters were typed, so undo is pressed twice. By then both notes had been given the same
  // text, and each must get its own back.
  await hand.key("Control+z");
  await hand.key("Control+z");
  const texts = await page.evaluate(() =>
    window.hand.store().scene.components.map(({ annotation }) => annotation?.text),
  );
  expect(texts).toEqual(["At -100", "At 100"]);
});

test("a double click on the next row goes through the note that an address is taken", async () => {
  const { page } = program;
  const hand = await openSurface(page, "sheet");
  await page.evaluate(() => {
    const store = window.hand.store();
    for (const ipAddress of ["10.0.0.1", "10.0.0.2"]) {
      store.updateSchematicDevice(store.addSchematicDevice("crestron-dm-nvx-360") ?? "", {
        ipAddress,
      });
    }
    store.updateSheetTable(store.addSheetTable({ x: 2, y: 6 }), { type: "ipList", scale: 4 });
  });
  const addressCells = "[data-table-cell-editable=ipAddress]";
  // The last address cell is the one in the second row. Its place is taken before typing brings up
  // the note about the address.
  const nextRow = await hand.placeOf(addressCells);
  await page.locator(addressCells).first().dblclick();
  await page.keyboard.type("10.0.0.2");
  await page.getByText("Already used").waitFor();
  // A click at a place doesn't wait for the cell to be uncovered, as a locator's double click
  // would. It lands on whatever lies there, as a user's does.
  await hand.click(nextRow, { clickCount: 2 });
  await page.keyboard.type("10.0.0.3");
  await hand.key("Enter");
  const addresses = await page.evaluate(() =>
    window.hand.store().scene.schematic?.devices.map(({ ipAddress }) => ipAddress),
  );
  // The first row keeps the doubled address in spite of the note, and the second click's typing
  // went into the second row.
  expect(addresses).toEqual(["10.0.0.2", "10.0.0.3"]);
});

type Opening = (hand: Hand) => Promise<unknown>;
const openNote: Opening = async (hand) => {
  await hand.key("t");
  await hand.click([0, 0]);
};
const openInTable =
  (place: string): Opening =>
  async () => {
    // Read when the test runs, because the table of cases is already built while the file loads.
    const { page } = program;
    await page.evaluate(() => {
      const { addSheetTable, updateSheetTable } = window.hand.store();
      updateSheetTable(addSheetTable({ x: 2, y: 6 }), { type: "sheetIndex", scale: 4 });
    });
    await page.locator(place).last().dblclick();
  };
const openLength: Opening = async (hand) => {
  await hand.key("m");
  for (const x of [-60, 60]) await hand.click([x, 0]);
  await hand.key("Enter");
  await hand.key("s");
  // The measured line runs through [0, 0] from -60 to 60, and the double click goes 14 pixels
  // above its middle.
  await hand.click([0, -14], { clickCount: 2 });
  await program.page.getByRole("dialog", { name: "Measured length" }).waitFor();
};
const openVersion: Opening = () => program.page.getByRole("button", { name: /^Rename/ }).click();

test.each([
  ["a note", "schematic", openNote],
  ["a note", "elevation", openNote],
  ["a note", "section", openNote],
  ["a note", "plan", openNote],
  ["a note", "plate", openNote],
  ["a note", "sheet", openNote],
  ["a cell", "sheet", openInTable("[data-table-cell-editable]")],
  ["a table's title", "sheet", openInTable("[data-sheet-table-title]")],
  ["a version's name", "elevation", openVersion],
  ["a length", "elevation", openLength],
] as const)(
  "stays open when the window is left, and when the project is saved: %s on the %s",
  async (kind, surface, open) => {
    const { page } = program;
    const hand = await takeSurface(page, surface);
    await open(hand);
    const before = await hand.places();
    // Asks whichever element has the focus, so a field that lost it fails the test too.
    const typed = () => page.evaluate(() => (document.activeElement as HTMLInputElement).value);
    // Looks for a part of the text: "Issued" is also found where "IssuedX" is stored, which is why
    // both are asked for below.
    const isStored = (text: string) =>
      page.evaluate((part) => JSON.stringify(window.hand.store().scene).includes(part), text);

    await page.keyboard.type("Issue");
    await page.evaluate(() => window.hand.leaveWindow());
    // These keys come after the window was left. "Issue" and "dx" less one letter make "Issued"
    // only if the field and its caret stayed as they were.
    await page.keyboard.type("dx");
    await hand.key("Backspace");
    expect(await typed()).toBe("Issued");
    expect(await page.evaluate(() => window.hand.save())).toBe(true);
    await page.keyboard.type("X");
    expect(await typed()).toBe("IssuedX");
    // Escape drops what was typed since the save: "Issued" stays in the scene, and the X is gone.
    await hand.key("Escape");
    // A length waits for Enter.
    expect([await isStored("Issued"), await isStored("IssuedX")]).toEqual([
      kind !== "a length",
      false,
    ]);
    // No typed letter was taken for a shortcut that adds or removes an item.
    expect(Object.keys(await hand.places())).toEqual(Object.keys(before));
  },
);
