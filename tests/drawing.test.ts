/*
 * Drives the drawing program in a real page with keys and pointer, then reads back where the grips
 * of the selected shape are. One page serves the whole file, and a surface is opened anew for each
 * test. Most tests take a tool by its key, draw, press "s" so that presses pick shapes up instead
 * of drawing, and compare grips. `drag` takes a start and the way to go from it, while `click`,
 * `press` and `moveTo` take positions. Undo steps are compared with the number counted before the
 * test began.
 */
import { readFileSync } from "node:fs";
import { join } from "node:path";
import { afterAll, beforeAll, beforeEach, describe, expect, test } from "vitest";
import { textWidth } from "../src/foundations/model/text/drawingFont";
import type { BuiltPage } from "./fixtures/builtPage";
import { openHandProgram, openSurface, type Way } from "./hand/takeSurface";

/** The tools that draw markup, on all surfaces that have them. */

/** Longer than the pause between two clicks that makes a double click of them. */
const SLOW_MS = 420;

let program: BuiltPage;
beforeAll(async () => {
  program = await openHandProgram();
});
// `program` is still undefined if starting it failed; the `?.` keeps this hook from adding a
// second error.
afterAll(() => program?.close());

describe.each(["schematic", "elevation", "section", "plan", "plate", "sheet"] as const)(
  "markup on the %s",
  (surface) => {
    let hand: Awaited<ReturnType<typeof openSurface>>;
    let steps: number;
    beforeEach(async () => {
      hand = await openSurface(program.page, surface);
      // Counted after the surface has opened, so tests can expect a difference and need not know
      // what opening left in the history.
      steps = await hand.undoSteps();
    });

    test("a double click ends a path where it was made, and draws no point twice", async () => {
      await hand.key("p");
      await hand.click([-100, 0]);
      // Without this pause the first two clicks could be taken for a double click and end the path
      // too early.
      await program.page.waitForTimeout(SLOW_MS);
      await hand.click([0, 50]);
      await program.page.waitForTimeout(SLOW_MS);
      // Two presses land on the same spot, yet the path must have three vertices, not four. The
      // whole path then counts as one undo step.
      await hand.click([100, 0], { clickCount: 2 });
      await hand.key("s");
      expect(await hand.grips("vertex")).toEqual([
        [-100, 0],
        [0, 50],
        [100, 0],
      ]);
      expect(await hand.undoSteps()).toBe(steps + 1);
    });

    test("a drag that leaves the surface goes on, and is one undo step", async () => {
      await hand.key("r");
      await hand.drag([-100, 0], [100, 60]);
      await hand.key("s");
      // The box runs from (-100, 0) by (100, 60), so its "se" handle is at (0, 60). The pointer is
      // then taken far above the surface and back before the release; the corner must follow to
      // (100, 120).
      await hand.press([0, 60]);
      await hand.moveTo([100, -500]);
      await hand.moveTo([100, 120]);
      await hand.release();
      expect(await hand.grips("se")).toEqual([[100, 120]]);
      // One step for drawing and one for the resize, however many moves it had. A single undo
      // therefore brings the corner straight back to (0, 60).
      expect(await hand.undoSteps()).toBe(steps + 2);
      await hand.key("Control+z");
      expect(await hand.grips("se")).toEqual([[0, 60]]);
    });

    test("a small box is moved by its middle and resized by handles beside it", async () => {
      await hand.key("r");
      await hand.drag([0, 0], [12, 12]);
      await hand.key("s");
      // The default pair stands in when no grip is found, so that the test fails at a comparison
      // and not while taking the array apart.
      const [[x, y] = [0, 0]] = await hand.grips("se");
      await hand.drag([6, 6], [30, 20]);
      expect(await hand.grips("se")).toEqual([[x + 30, y + 20]]);
      await hand.drag([x + 30, y + 20], [50, 50]);
      // Traced from the corner at (12, 12): the move adds (30, 20) and the resize (50, 50), which
      // gives 12 + 30 + 50 = 92 and 12 + 20 + 50 = 82.
      expect(await hand.grips("se")).toEqual([[92, 82]]);
    });

    test("Escape puts a dragged callout back, with its tip", async () => {
      await hand.key("Shift+C");
      await hand.click([-100, 50]);
      await hand.click([50, 30]);
      await program.page.keyboard.type("Here");
      // A click away from the callout ends the typing; otherwise the "s" that follows would go
      // into the text.
      await hand.click([0, -150]);
      await hand.key("s");
      await hand.click([60, 30]);
      const grips = async () => [await hand.grips("nw"), await hand.grips("leaderTip")];
      const before = await grips();
      await hand.press([80, 34]);
      await hand.moveTo([140, 94]);
      // Waits until the box has visibly moved. Without it, the last comparison could pass although
      // the drag had never begun. The tip must stay where it is while the box moves.
      await expect.poll(async () => (await grips())[0]).not.toEqual(before[0]);
      expect((await grips())[1]).toEqual(before[1]);
      // Pressed while the button is still down: the release that follows must not put the dragged
      // position back.
      await hand.key("Escape");
      await hand.release();
      expect(await grips()).toEqual(before);
    });

    test("a drag ends when the system takes the pointer away", async () => {
      await hand.key("r");
      await hand.drag([-100, 0], [100, 60]);
      await hand.key("s");
      await hand.press([-50, 30]);
      await hand.moveTo([-30, 30]);
      // Takes the pointer's capture from the canvas in the middle of a drag, as the system may do.
      // The move so far, from -50 to -30, is kept and puts the left edge at -80; the later move to
      // (100, 100) must change nothing.
      await hand.canvas.evaluate((element) => element.releasePointerCapture(1));
      await hand.moveTo([100, 100]);
      expect(await hand.grips("nw")).toEqual([[-80, 0]]);
      await hand.release();
    });

    test("a press beside a long arrow reaches what lies there", async () => {
      await hand.key("r");
      await hand.drag([50, -100], [60, 40]);
      await hand.key("a");
      await hand.drag([-150, -120], [300, 220]);
      await hand.key("s");
      // The arrow runs from (-150, -120) to (150, 100), so this point lies inside its bounding box
      // but far from its line. The click must reach the box drawn earlier, whose corner is at
      // (110, -60).
      await hand.click([80, -80]);
      expect(await hand.grips("se")).toEqual([[110, -60]]);
      // The middle of the arrow: halfway along, (-150 + 150, -120 + 110) is (0, -10). Two vertices
      // show that the arrow is selected now.
      await hand.click([0, -10]);
      expect(await hand.grips("vertex")).toHaveLength(2);
    });

    test("what is dragged stays under the pointer when the wheel moves the drawing", async () => {
      await hand.key("r");
      await hand.drag([-100, 0], [100, 60]);
      await hand.key("s");
      await hand.press([-50, 30]);
      await hand.moveTo([-30, 30]);
      // The drawing shifts while the pointer rests, so the box has to shift against the drawing to
      // stay under it. Its corner is expected at -80 on the surface, before and after the release.
      await program.page.mouse.wheel(0, 60);
      await expect.poll(() => hand.grips("nw")).toEqual([[-80, 0]]);
      await hand.release();
      expect(await hand.grips("nw")).toEqual([[-80, 0]]);
    });

    test("the wheel zooms about the pointer, and Space pans at once after a tool was taken", async () => {
      await hand.key("l");
      await hand.drag([0, 0], [150, 60]);
      await hand.key("s");
      await hand.moveTo([0, 0]);
      await hand.holding("Control", () => program.page.mouse.wheel(0, -120));
      // The line ended at x = 150 before zooming, so more than 160 proves that it grew. Its start
      // lies under the pointer and must stay at (0, 0).
      await expect.poll(async () => (await hand.grips("vertex"))[1]?.[0]).toBeGreaterThan(160);
      expect((await hand.grips("vertex"))[0]).toEqual([0, 0]);
      // A clicked button keeps the focus, and Space would normally press it again. Here Space must
      // pan at once: the line's start moves by the dragged way to (30, -20).
      await program.page.getByRole("button", { name: /^Box/ }).click();
      await hand.holding("Space", () => hand.drag([-50, 50], [30, -20]));
      await hand.key("s");
      expect((await hand.grips("vertex"))[0]).toEqual([30, -20]);
      // Just the line counts. Zooming and panning leave no undo step, and the drag with the box
      // tool taken has drawn no box.
      expect(await hand.undoSteps()).toBe(steps + 1);
    });

    test("a text is typed in place, and a press on the drawing only ends the typing", async () => {
      const { page } = program;
      await hand.key("r");
      await hand.drag([100, -100], [100, 60]);
      await hand.key("t");
      await hand.click([-50, 0]);
      await page.keyboard.type("AV office");
      // Lands in the middle of the box while the text tool is still in hand. It must close the
      // field without opening another, and leave the text drawn once.
      await hand.click([150, -70]);
      const drawn = hand.canvas.locator("svg text", { hasText: "AV office" });
      expect(await page.getByLabel("Edit text").count()).toBe(0);
      expect(await drawn.count()).toBe(1);

      // Boxes are sized and lines broken by the font's table: the page must draw the same widths.
      const { width, size } = await drawn.evaluate((text: SVGTextElement) => ({
        width: text.getComputedTextLength(),
        size: Number.parseFloat(getComputedStyle(text).fontSize),
      }));
      // Dividing by the font size gives the width at size 1, which is what the table is asked for.
      // Pairs such as "AV" and "ffi" are where kerning and ligatures commonly change a width.
      expect(Math.abs(width / size - textWidth("AV office", 1))).toBeLessThan(0.02);
    });
  },
);

test("with snapping on, tools draw on the grid of a wall plate", async () => {
  const hand = await openSurface(program.page, "plate");
  await program.page.evaluate(() => window.hand.store().setSnap(true));
  const drawnBox = async (from: Way, way: Way) => {
    await hand.key("r");
    await hand.drag(from, way);
    await hand.key("s");
    return [await hand.grips("nw"), await hand.grips("se")];
  };
  const first = await drawnBox([-60, 0], [120, 60]);
  await hand.key("Control+z");
  // The second box starts 2 off and ends 1 off in both directions: (59, 61) instead of (60, 60).
  // With snapping, both must land on the same grid points. Comparing with the first box spares the
  // test from knowing the grid's spacing; the undo before it removes that box.
  expect(await drawnBox([-58, -2], [117, 63])).toEqual(first);
});

test("a photo with more data than a project takes comes in smaller, and is seen", async () => {
  const { page } = program;
  const hand = await openSurface(page, "sheet");
  await hand.key("g");
  await hand.drag([-100, -50], [200, 100]);
  const photo = readFileSync(join(import.meta.dirname, "plans/site-photo.png"));
  // A PNG reader stops at the image's end mark, so the added zero bytes make the file too large
  // without spoiling the picture.
  const buffer = Buffer.concat([photo, Buffer.alloc(12_000_000)]);
  const field = page.getByLabel("Graphic image");
  await field.setInputFiles({ name: "Hall.png", mimeType: "image/png", buffer });
  // `waitFor` waits for a visible element by default, so the picture must be on show as embedded
  // PNG data, not merely accepted.
  await page.locator('image[href^="data:image/png"]').waitFor();
});
