/*
 * Presses, drags and types in the real program, and compares where things lie before and after.
 * One page serves all the tests, and each takes its surface anew before it begins. `places` gives
 * the positions to compare with; `moved` and `drawn` then tell what has shifted and what has been
 * added since. The first group runs the same habits on each surface, and the tests after it cover
 * single cases: plates, callouts, double clicks, and who gets the keys while something is typed.
 */
import { afterAll, beforeAll, beforeEach, describe, expect, test } from "vitest";
import type { BuiltPage } from "./fixtures/builtPage";
import type { SurfaceName } from "./hand/page";
import {
  type Hand,
  openHandProgram,
  openSurface,
  type Places,
  takeSurface,
  type Way,
} from "./hand/takeSurface";

/**
 * What hands do without thinking, on every drawing surface. A row that reads otherwise on one of
 * them says why.
 */

const surfaces: readonly SurfaceName[] = [
  "schematic",
  "elevation",
  "section",
  "plan",
  "plate",
  "sheet",
  "title block",
];

/** Those of the project */
const drawings = surfaces.filter((surface) => surface !== "title block");

/**
 * Opened once for the whole file. What a test leaves behind is still there for the next, until
 * that one takes its surface.
 */
let program: BuiltPage;
beforeAll(async () => {
  program = await openHandProgram();
});
// The question mark is for an opening that failed: there is then nothing to close, and the first
// error stays the one reported.
afterAll(() => program?.close());

describe.each(surfaces)("on the %s", (surface) => {
  let hand: Hand;
  let before: Places;
  // Each test gets its own hand and its own starting places, so the distances below count from an
  // untouched drawing.
  beforeEach(async () => {
    hand = await takeSurface(program.page, surface);
    before = await hand.places();
  });

  describe.each(["thing", "box"] as const)("a %s", (item) => {
    test("is selected by a click, also when the hand slips", async () => {
      // So short a way, 2 across and 1 along, has to count as a click: the item is selected and
      // stays in place.
      await hand.dragItem(item, [2, 1]);
      expect(await hand.selected()).toEqual([item]);
      expect(await hand.moved(before)).toEqual({});
    });

    test("follows a drag, and one undo takes it back", async () => {
      await hand.dragItem(item, [84, 42]);
      expect(await hand.moved(before)).toEqual({ [item]: [84, 42] });
      await hand.key("Control+z");
      expect(await hand.moved(before)).toEqual({});
    });

    test("keeps to its line while Shift is held", async () => {
      await hand.dragItem(item, [84, 12], "Shift");
      // The longer direction wins: of 84 across and 12 along, only the 84 is kept.
      expect(await hand.moved(before)).toEqual({ [item]: [84, 0] });
    });

    test.each(["Escape", "Control+z"])("goes back with %s in the middle of a drag", async (key) => {
      // A finished drag comes first, so that there is an earlier step which the key could wrongly
      // take back.
      await hand.dragItem(item, [42, 42]);
      const placed = await hand.places();
      await hand.pressItem(item);
      await hand.moveBy([84, 0]);
      await hand.key(key);
      expect(await hand.moved(placed)).toEqual({});
      // The button is still down here. A drag that was called off must not pick up again with the
      // next move, nor set the item down elsewhere on release.
      await hand.moveBy([42, 0]);
      await hand.release();
      expect(await hand.moved(placed)).toEqual({});
      expect(await hand.selected()).toEqual([item]);
      // One undo leads back past the first drag. This shows that the broken-off drag left no step
      // of its own, and that Control+z in the middle of it did not use up the earlier one.
      await hand.key("Control+z");
      expect(await hand.moved(before)).toEqual({});
    });

    test("follows a drag that begins while an arrow key is still down", async () => {
      await hand.clickItem(item);
      await hand.holding("ArrowRight", () => hand.dragItem(item, [42, 42]));
      // Only the way along is checked, because the arrow key that is held may shift the item
      // across as well.
      expect((await hand.moved(before))[item]?.[1]).toBe(42);
    });

    test("stays where it is while a tool draws over it", async () => {
      await hand.key("l");
      await hand.dragItem(item, [60, 30]);
      expect(await hand.drawn(before)).toHaveLength(1);
      // The second line starts where the first one does, so the press lands on both the item and a
      // line. It must still draw, and drag neither.
      await hand.dragItem(item, [60, 30]);
      expect(await hand.drawn(before)).toHaveLength(2);
      expect(await hand.moved(before)).toEqual({});
    });
  });

  test.each(["Shift", "Control"])("%s adds to the selection and takes from it", async (key) => {
    await hand.clickItem("thing");
    await hand.clickItem("box", key);
    // The order counts too: what was added last stands last.
    expect(await hand.selected()).toEqual(["thing", "box"]);
    await hand.clickItem("thing", key);
    expect(await hand.selected()).toEqual(["box"]);
  });

  test("one of several follows with the others, and a click selects it alone", async () => {
    await hand.clickItem("thing");
    await hand.clickItem("otherThing", "Shift");
    await hand.clickItem("box", "Shift");
    const way = [-84, 42] as const;
    await hand.dragItem("otherThing", way);
    expect(await hand.moved(before)).toEqual({ thing: way, otherThing: way, box: way });
    // Opening the menu on one of the selected things keeps all three. Only a plain click narrows
    // the selection to one.
    await hand.openMenu("thing");
    expect(await hand.selected()).toEqual(["thing", "otherThing", "box"]);
    await hand.clickItem("otherThing");
    expect(await hand.selected()).toEqual(["otherThing"]);
  });

  test("a frame selects what lies in it, and with Shift that too", async () => {
    await hand.frame("thing");
    expect(await hand.selected()).toEqual(["thing"]);
    await hand.frame("box", "Shift");
    expect(await hand.selected()).toEqual(["thing", "box"]);
    // Without Shift a frame replaces the selection, so the two from before are gone.
    await hand.frame("otherBox");
    expect(await hand.selected()).toEqual(["otherBox"]);
  });

  /** Of a sheet, only markup can be copied, and of a schematic none. */
  const copied = surface === "sheet" ? "box" : "thing";

  test("copies pasted twice lie side by side", async () => {
    await hand.clickItem(copied);
    await hand.key("Control+c");
    // The pointer rests in one place for both pastes, so the second copy has to step aside by
    // itself.
    await hand.moveTo([0, 0]);
    await hand.key("Control+v");
    await hand.key("Control+v");
    const [first, second] = await hand.drawn(before);
    expect(first).toBeDefined();
    expect(second).toBeDefined();
    expect(first).not.toEqual(second);
    // Each paste is a step of its own: one undo removes the second copy and leaves the first where
    // it was.
    await hand.key("Control+z");
    expect(await hand.drawn(before)).toEqual([first]);
  });

  test("what was cut comes back under the pointer", async () => {
    await hand.clickItem(copied);
    await hand.key("Control+x");
    // Taken after the cut, so that what comes back counts as drawn.
    const left = await hand.places();
    expect(left).not.toHaveProperty(copied);
    await hand.key("Control+v");
    const [[x, y] = [0, 0]] = await hand.drawn(left);
    const [oldX = 0, oldY = 0] = before[copied] ?? [];
    // The pointer has not moved since the click that selected the thing, so the copy must land
    // near the old place. Within 50 is near enough, as the spot need not match exactly.
    expect(Math.hypot(x - oldX, y - oldY)).toBeLessThan(50);
  });

  test.each(["Control+z", "Backspace"])("%s takes back a click, not what is done", async (key) => {
    // Gives the undo list one finished step, a drag of 42, which the keys below must leave alone
    // while a line is open.
    await hand.dragItem("thing", [0, 42]);
    const placed = await hand.places();
    await hand.key("p");
    for (const at of [-40, 0, 40]) await hand.click([at, 0]);
    // Takes back the third point only. Enter then finishes a line with the two that are left, and
    // so one thing is drawn.
    await hand.key(key);
    await hand.key("Enter");
    expect(await hand.drawn(before)).toHaveLength(1);
    // The line is finished by now, so this undo removes it as a whole.
    await hand.key("Control+z");
    for (const at of [-40, 0]) await hand.click([at, 20]);
    // Two points are open and an arrow key comes between. It must neither nudge the thing nor
    // count as a step, since the two presses that follow are meant for the two points.
    await hand.key("ArrowRight");
    await hand.key(key);
    await hand.key(key);
    expect(await hand.moved(placed)).toEqual({});
    // Nothing is open any more, so this means the drawing again.
    await hand.key("Control+z");
    expect(await hand.moved(before)).toEqual({});
    await hand.key("Control+Shift+z");
    expect(await hand.moved(placed)).toEqual({});
  });

  test("a line begins where the last one ended, and leaves that one as it is", async () => {
    await hand.key("l");
    // The second pair is a distance, not a place: this line runs from (-60, 0) to (0, 20). The
    // next one begins right there and ends at (60, 0).
    await hand.drag([-60, 0], [60, 20]);
    const drawn = await hand.drawn(before);
    await hand.drag([0, 20], [60, -20]);
    expect((await hand.drawn(before)).slice(0, 1)).toEqual(drawn);
    expect(await hand.drawn(before)).toHaveLength(2);
    await hand.key("s");
    // Pulls at the free end of the second line, at (60, 0). The first line must not follow, though
    // the two share a point.
    await hand.drag([60, 0], [0, 20]);
    const [first, second] = await hand.drawn(before);
    expect(first).toEqual(drawn[0]);
    expect(second).not.toEqual(undefined);
  });
});

test("on a large plan, a press beside a thing smaller than its name drags the thing", async () => {
  const { page } = program;
  const hand = await openSurface(page, "plan");
  await page.evaluate(() => window.hand.store().applyPlanDrawingScale(192));
  await hand.moveTo([0, 0]);
  await page.evaluate(() => window.hand.place());
  // Five to either side of the middle is beside the thing itself at this scale. The undo puts it
  // back at 0, so the second round also has to end at 40.
  for (const beside of [-5, 5]) {
    await hand.drag([0, beside], [40, 0]);
    const [thing] = await hand.items();
    expect(thing?.at[0]).toBeCloseTo(40);
    await hand.key("Control+z");
  }
});

test("what is drawn beside a plate can be held there", async () => {
  const hand = await openSurface(program.page, "plate");
  await hand.key("r");
  // The box reaches from (-30, -280) to (30, -240), with its middle at x = 0. The press at (-15,
  // -270) is inside it, and a drag of 80 therefore brings the middle to 80.
  await hand.drag([-30, -280], [60, 40]);
  await hand.key("s");
  await hand.drag([-15, -270], [80, 0]);
  const [box] = await hand.items();
  expect(box?.at[0]).toBeCloseTo(80);
});

test.each(drawings)("a callout that is aligned on the %s points where it did", async (surface) => {
  const hand = await takeSurface(program.page, surface);
  const before = await hand.places();
  for (const y of [-10, 40]) {
    await hand.key("Shift+c");
    // The place across is worked out from y, so the two callouts, at -10 and 40, stand 50 apart
    // across. Without that, aligning them left would have nothing to move.
    await hand.click([y - 100, y]);
    await hand.click([y, y]);
    await hand.click([0, -160]);
    await hand.key("s");
  }
  async function tips(): Promise<Way[][]> {
    const found: Way[][] = [];
    for (const callout of await hand.drawn(before)) {
      // A click on an empty spot first drops the selection, so the grips that are read belong to
      // this callout alone.
      await hand.click([0, -160]);
      await hand.click(callout);
      found.push(await hand.grips("leaderTip"));
    }
    return found;
  }
  const pointedAt = await tips();
  const [first = [0, 0], second = [0, 0]] = await hand.drawn(before);
  // Reading the tips left the second callout selected, and Shift adds the first to it. The right
  // click then opens the menu for both.
  await hand.holding("Shift", () => hand.click(first));
  await hand.click(second, { button: "right" });
  await program.page.getByRole("menuitem", { name: "Align left" }).click();
  // Makes sure that the alignment did move a callout. Otherwise the tips would match without
  // proving anything.
  expect((await hand.drawn(before))[1]).not.toEqual(second);
  // The next click on it would be the second of two.
  await program.page.waitForTimeout(500);
  expect(await tips()).toEqual(pointedAt);
});

/** Each draws something that a double click opens, and gives the place where it is held. */
const openable = {
  async "a note"(hand: Hand): Promise<Way> {
    await hand.key("t");
    await hand.click([0, 0]);
    await program.page.keyboard.type("Note");
    // Clicking away ends the typing. Only then does the letter s mean the selection tool and not
    // more text.
    await hand.click([0, -200]);
    await hand.key("s");
    return [2, 2];
  },
  async "a cell"(hand: Hand) {
    await program.page.evaluate(() => {
      const { addSheetTable, updateSheetTable } = window.hand.store();
      updateSheetTable(addSheetTable({ x: 2, y: 6 }), { type: "sheetIndex", scale: 4 });
    });
    return hand.placeOf("[data-table-cell-editable]");
  },
  async "a length"(hand: Hand): Promise<Way> {
    await hand.key("m");
    for (const x of [-60, 60]) await hand.click([x, 0]);
    await hand.key("Enter");
    await hand.key("s");
    // The number of the length stands beside its line, midway between the two points at -60 and
    // 60, and is held there.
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
    // The wall is put at the origin, and the circle in its marker is what the double click goes
    // to.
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
    const isOpen = () =>
      page.evaluate(
        (view) =>
          document.activeElement?.matches("input, textarea") ||
          window.hand.store().scene.view.active !== view,
        surface,
      );
    // The next click on it would be the second of two.
    await page.waitForTimeout(500);
    // Counted after the thing has been drawn, so that only the click and the drag are measured.
    const steps = await hand.undoSteps();
    await hand.click(place);
    await hand.drag(place, [40, 30]);
    // Exactly one step more, and nothing opened. Open means that a text field has the focus or,
    // for a wall's marker, that another view has become the active one.
    expect([await hand.undoSteps(), await isOpen()]).toEqual([steps + 1, false]);
    await hand.key("Control+z");
    await page.waitForTimeout(500);
    await hand.click(place, { clickCount: 2 });
    // Asked repeatedly, since what opens may take a moment to appear.
    await expect.poll(isOpen).toBe(true);
  },
);

test("after a choice by mouse and a typed number, letters are for the tools again", async () => {
  const { page } = program;
  const hand = await takeSurface(page, "sheet");
  const tool = () => page.evaluate(() => window.hand.store().tool);
  const size = page.getByRole("combobox", { name: "Page size" });
  await size.click();
  // The open list is the browser's own, and takes its keys alone.
  await hand.key("ArrowDown");
  await hand.key("Enter");
  // Read from the list and not written out, so that the test does not depend on which sizes there
  // are.
  const chosen = await size.inputValue();
  // While the list kept the focus, this letter could pick another page size. The tool must change
  // and the size must stay.
  await hand.key("l");
  expect([await tool(), await size.inputValue()]).toEqual(["annLine", chosen]);

  await hand.key("s");
  await hand.clickItem("box");
  const thickness = page.getByRole("textbox", { name: "Thickness" });
  await thickness.fill("3");
  await hand.key("Enter");
  await hand.key("r");
  // The field still reads 3, so the r went to the tools and not into the number.
  expect([await tool(), await thickness.inputValue()]).toEqual(["annRect", "3"]);
});

test("a press in another pane ends typing, and the next keys are for that pane", async () => {
  const { page } = program;
  const hand = await openSurface(page, "elevation");
  await page.evaluate(() => {
    window.hand.store().setLayout("double");
    window.hand.store().setPaneView(1, "schematic");
  });
  await hand.key("t");
  await hand.click([-200, 0]);
  await page.keyboard.type("Note");
  // This press lands in the pane with the schematic. The Delete that follows is for that pane, so
  // the note in the elevation must survive: a count of 1 is the note.
  await hand.click([200, 0]);
  await hand.key("Delete");
  expect(await page.evaluate(() => window.hand.store().scene.components.length)).toBe(1);
});

test("notes keep their own texts when what was typed for all of them is taken back", async () => {
  const { page } = program;
  const hand = await openSurface(page, "elevation");
  // Two notes with different texts, "At -100" and "At 100". If undo gave back one common text, the
  // two could not both return.
  for (const y of [-100, 100]) {
    await hand.key("t");
    await hand.click([0, y]);
    await page.keyboard.type(`At ${y}`);
    await hand.click([-300, 0]);
  }
  await hand.key("s");
  await hand.key("Control+a");
  const text = page.getByRole("textbox", { name: "Text", exact: true });
  await text.click();
  await page.keyboard.type("ab");
  expect(await text.inputValue()).toBe("ab");
  // Two letters were typed, and two undos lead back to before the first.
  await hand.key("Control+z");
  await hand.key("Control+z");
  const texts = await page.evaluate(() =>
    window.hand.store().scene.components.map(({ annotation }) => annotation?.text),
  );
  expect(texts).toEqual(["At -100", "At 100"]);
});

describe("what is typed on a drawing", () => {
  // Brings one kind of text field up, ready for typing. What it answers is not used.
  type Opening = (hand: Hand) => Promise<unknown>;
  const openNote: Opening = async (hand) => {
    await hand.key("t");
    await hand.click([0, 0]);
  };
  // Makes an opening for one part of a table: it adds the table when the test runs, then
  // double-clicks the last match for the given selector.
  const openInTable =
    (place: string): Opening =>
    async () => {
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
    await hand.click([0, -14], { clickCount: 2 });
    // The keys that follow would miss the field if the dialog were not there yet.
    await program.page.getByRole("dialog", { name: "Measured length" }).waitFor();
  };
  const openVersion: Opening = () => program.page.getByRole("button", { name: /^Rename/ }).click();

  test.each([
    ...drawings.map((surface) => ["a note", surface, openNote] as const),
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
      // Taken once the field is open, so that only what the typing changes can show.
      const before = await hand.places();
      const typed = () => page.evaluate(() => (document.activeElement as HTMLInputElement).value);
      const isStored = (text: string) =>
        page.evaluate((part) => JSON.stringify(window.hand.store().scene).includes(part), text);

      await page.keyboard.type("Issue");
      // The text must read on as if nothing had happened: "Issue", then "dx", then one letter
      // taken back gives "Issued". Had the field closed, the letters would have switched tools and
      // Backspace would have been for the drawing.
      await page.evaluate(() => window.hand.leaveWindow());
      await page.keyboard.type("dx");
      await hand.key("Backspace");
      expect(await typed()).toBe("Issued");
      // Saving takes in "Issued" and leaves the field open. The X typed after it is dropped by
      // Escape, so the scene holds "Issued" but not "IssuedX".
      expect(await page.evaluate(() => window.hand.save())).toBe(true);
      await page.keyboard.type("X");
      expect(await typed()).toBe("IssuedX");
      await hand.key("Escape");
      // A length waits for Enter.
      expect([await isStored("Issued"), await isStored("IssuedX")]).toEqual([
        kind !== "a length",
        false,
      ]);
      // The same things are there as before the typing, with none added or deleted by a stray key.
      expect(Object.keys(await hand.places())).toEqual(Object.keys(before));
    },
  );
});
