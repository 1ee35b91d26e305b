/*
 * Holds the tests that the drawing surfaces share, and the program they run in. useHandProgram is
 * called at the top of a test file, because it registers the hooks that open and close the
 * program; what it returns is handed to tryHand, which registers the tests for one surface. Before
 * each of these tests the surface is taken afresh and the places of its items are kept in before,
 * with which later places are compared.
 */
import { afterAll, beforeAll, beforeEach, describe, expect, test } from "vitest";
import type { BuiltPage } from "../fixtures/builtPage";
import type { SurfaceName } from "./page";
import { type Hand, openHandProgram, type Places, takeSurface, type Way } from "./takeSurface";

/** A program of the file's own: files run side by side. */
export function useHandProgram(): Pick<BuiltPage, "page"> {
  let program: BuiltPage;
  beforeAll(async () => {
    program = await openHandProgram();
  });
  afterAll(() => program?.close());
  return {
    // A getter, since program is set in beforeAll, after this object is returned. Read page inside
    // a test or a hook; at the top of a file there is none yet.
    get page() {
      return program.page;
    },
  };
}

/**
 * What hands do without thinking, on every drawing surface. A row that reads otherwise on one of
 * them says why.
 */
export function tryHand(program: Pick<BuiltPage, "page">, surface: SurfaceName): void {
  let hand: Hand;
  let before: Places;
  beforeEach(async () => {
    hand = await takeSurface(program.page, surface);
    before = await hand.places();
  });

  describe.each(["thing", "box"] as const)("a %s", (item) => {
    test("is selected by a click, also when the hand slips", async () => {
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
      // The larger part of the way wins: of [84, 12] only the 84 is left.
      expect(await hand.moved(before)).toEqual({ [item]: [84, 0] });
    });

    test.each(["Escape", "Control+z"])("goes back with %s in the middle of a drag", async (key) => {
      await hand.dragItem(item, [42, 42]);
      // A finished drag comes first, so that Control+z has something to undo by mistake. Pressed
      // in the middle of the second drag, it must end that one and leave the first, which the last
      // Control+z then takes back.
      const placed = await hand.places();
      await hand.pressItem(item);
      await hand.moveBy([84, 0]);
      await hand.key(key);
      expect(await hand.moved(placed)).toEqual({});
      // The button is still down here, and the drag that was given up must not start again.
      await hand.moveBy([42, 0]);
      await hand.release();
      expect(await hand.moved(placed)).toEqual({});
      expect(await hand.selected()).toEqual([item]);
      await hand.key("Control+z");
      expect(await hand.moved(before)).toEqual({});
    });

    test("follows a drag that begins while an arrow key is still down", async () => {
      await hand.clickItem(item);
      await hand.holding("ArrowRight", () => hand.dragItem(item, [42, 42]));
      // The arrow key may move the item sideways too, so only the height is compared.
      expect((await hand.moved(before))[item]?.[1]).toBe(42);
    });

    test("stays where it is while a tool draws over it", async () => {
      await hand.key("l");
      await hand.dragItem(item, [60, 30]);
      expect(await hand.drawn(before)).toHaveLength(1);
      await hand.dragItem(item, [60, 30]);
      expect(await hand.drawn(before)).toHaveLength(2);
      expect(await hand.moved(before)).toEqual({});
    });
  });

  test.each(["Shift", "Control"])("%s adds to the selection and takes from it", async (key) => {
    await hand.clickItem("thing");
    await hand.clickItem("box", key);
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
    // Opening the menu on one of several keeps them all selected, unlike the plain click after it.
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
    await hand.frame("otherBox");
    expect(await hand.selected()).toEqual(["otherBox"]);
  });

  /** Of a sheet, only markup can be copied, and of a schematic none. */
  const copied = surface === "sheet" ? "box" : "thing";

  test("copies pasted twice lie side by side", async () => {
    await hand.clickItem(copied);
    await hand.key("Control+c");
    await hand.moveTo([0, 0]);
    await hand.key("Control+v");
    await hand.key("Control+v");
    // Both pastes happen with the pointer in one place, so the second has to make way for the
    // first.
    const [first, second] = await hand.drawn(before);
    expect(first).toBeDefined();
    expect(second).toBeDefined();
    expect(first).not.toEqual(second);
    await hand.key("Control+z");
    expect(await hand.drawn(before)).toEqual([first]);
  });

  test("what was cut comes back under the pointer", async () => {
    await hand.clickItem(copied);
    await hand.key("Control+x");
    const left = await hand.places();
    expect(left).not.toHaveProperty(copied);
    await hand.key("Control+v");
    // The pointer has not moved since the click on the item, so the paste must land near its old
    // place.
    const [[x, y] = [0, 0]] = await hand.drawn(left);
    const [oldX = 0, oldY = 0] = before[copied] ?? [];
    expect(Math.hypot(x - oldX, y - oldY)).toBeLessThan(50);
  });

  test.each(["Control+z", "Backspace"])("%s takes back a click, not what is done", async (key) => {
    await hand.dragItem("thing", [0, 42]);
    const placed = await hand.places();
    await hand.key("p");
    // Three points, of which the key takes back the last; Enter then finishes one drawing from the
    // other two.
    for (const at of [-40, 0, 40]) await hand.click([at, 0]);
    await hand.key(key);
    await hand.key("Enter");
    expect(await hand.drawn(before)).toHaveLength(1);
    await hand.key("Control+z");
    for (const at of [-40, 0]) await hand.click([at, 20]);
    await hand.key("ArrowRight");
    // Two points are open and two presses take them back. The earlier drag must survive both.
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
    await hand.drag([-60, 0], [60, 20]);
    const drawn = await hand.drawn(before);
    // The first line ended at [-60 + 60, 0 + 20], which is [0, 20], so this one starts on its end.
    await hand.drag([0, 20], [60, -20]);
    expect((await hand.drawn(before)).slice(0, 1)).toEqual(drawn);
    expect(await hand.drawn(before)).toHaveLength(2);
    await hand.key("s");
    // [60, 0] is where the second line ends, so this pulls at that line and the first must stay.
    await hand.drag([60, 0], [0, 20]);
    const [first, second] = await hand.drawn(before);
    expect(first).toEqual(drawn[0]);
    expect(second).not.toEqual(undefined);
  });

  // The title-block editor has no callouts.
  if (surface === "title block") return;

  test("a callout that is aligned points where it did", async () => {
    // The callouts begin at x = -110 and x = -60, so aligning them has to move one.
    for (const y of [-10, 40]) {
      await hand.key("Shift+c");
      await hand.click([y - 100, y]);
      await hand.click([y, y]);
      await hand.click([0, -160]);
      await hand.key("s");
    }
    async function tips(): Promise<Way[][]> {
      const found: Way[][] = [];
      for (const callout of await hand.drawn(before)) {
        // A click elsewhere first, so that the grips found belong to this callout alone.
        await hand.click([0, -160]);
        await hand.click(callout);
        found.push(await hand.grips("leaderTip"));
      }
      return found;
    }
    const pointedAt = await tips();
    const [first = [0, 0], second = [0, 0]] = await hand.drawn(before);
    // The last callout is still selected from the round in tips, so Shift adds the first and the
    // menu works on both.
    await hand.holding("Shift", () => hand.click(first));
    await hand.click(second, { button: "right" });
    await program.page.getByRole("menuitem", { name: "Align left" }).click();
    expect((await hand.drawn(before))[1]).not.toEqual(second);
    // The next click on it would be the second of two.
    await program.page.waitForTimeout(500);
    expect(await tips()).toEqual(pointedAt);
  });
}
