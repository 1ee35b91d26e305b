import { afterAll, beforeAll, beforeEach, describe, expect, test } from "vitest";
import type { BuiltPage } from "./fixtures/builtPage";
import type { SurfaceName } from "./hand/page";
import { type Hand, openHandProgram, type Places, takeSurface } from "./hand/takeSurface";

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

let program: BuiltPage;
beforeAll(async () => {
  program = await openHandProgram();
});
afterAll(() => program?.close());

describe.each(surfaces)("on the %s", (surface) => {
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
      expect(await hand.moved(before)).toEqual({ [item]: [84, 0] });
    });

    test.each(["Escape", "Control+z"])("goes back with %s in the middle of a drag", async (key) => {
      await hand.dragItem(item, [42, 42]);
      const placed = await hand.places();
      await hand.pressItem(item);
      await hand.moveBy([84, 0]);
      await hand.key(key);
      expect(await hand.moved(placed)).toEqual({});
      await hand.moveBy([42, 0]);
      await hand.release();
      expect(await hand.moved(placed)).toEqual({});
      expect(await hand.selected()).toEqual([item]);
      await hand.key("Control+z");
      expect(await hand.moved(before)).toEqual({});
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
    const [[x, y] = [0, 0]] = await hand.drawn(left);
    const [oldX = 0, oldY = 0] = before[copied] ?? [];
    expect(Math.hypot(x - oldX, y - oldY)).toBeLessThan(50);
  });

  test.each(["Control+z", "Backspace"])("%s takes back a click, not what is done", async (key) => {
    await hand.dragItem("thing", [0, 42]);
    const placed = await hand.places();
    await hand.key("p");
    for (const at of [-40, 0, 40]) await hand.click([at, 0]);
    await hand.key(key);
    await hand.key("Enter");
    expect(await hand.drawn(before)).toHaveLength(1);
    await hand.key("Control+z");
    for (const at of [-40, 0]) await hand.click([at, 20]);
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
    await hand.drag([-60, 0], [60, 20]);
    const drawn = await hand.drawn(before);
    await hand.drag([0, 20], [60, -20]);
    expect((await hand.drawn(before)).slice(0, 1)).toEqual(drawn);
    expect(await hand.drawn(before)).toHaveLength(2);
    await hand.key("s");
    await hand.drag([60, 0], [0, 20]);
    const [first, second] = await hand.drawn(before);
    expect(first).toEqual(drawn[0]);
    expect(second).not.toEqual(undefined);
  });
});

test("after a choice by mouse and a typed number, letters are for the tools again", async () => {
  const { page } = program;
  const hand = await takeSurface(page, "sheet");
  const tool = () => page.evaluate(() => window.hand.store().tool);
  const size = page.getByRole("combobox", { name: "Page size" });
  await size.click();
  // The open list is the browser's own, and takes its keys alone.
  await hand.key("ArrowDown");
  await hand.key("Enter");
  const chosen = await size.inputValue();
  await hand.key("l");
  expect([await tool(), await size.inputValue()]).toEqual(["annLine", chosen]);

  await hand.key("s");
  await hand.clickItem("box");
  const thickness = page.getByRole("textbox", { name: "Thickness" });
  await thickness.fill("3");
  await hand.key("Enter");
  await hand.key("r");
  expect([await tool(), await thickness.inputValue()]).toEqual(["annRect", "3"]);
});
