/*
 * Works the drawing surfaces of a gallery page with a real mouse and keyboard, and reads the
 * results from the places of the handles and from the shown number of undo steps. `takeSurface`
 * measures where a surface lies and returns a hand whose places count from that corner. The tests
 * share one page, so it is reloaded before a hand is taken; a hand from before a reload would rest
 * on an old measurement. Most tests run twice, once for each kind of surface.
 */
import type { Locator, Page } from "playwright-core";
import { afterAll, beforeAll, beforeEach, describe, expect, test } from "vitest";
import { textWidth } from "../src/foundations/model/text/drawingFont";
import { openGallery } from "./gallery/openGallery";

/** Longer than the pause between two clicks that makes a double click of them. */
const SLOW_MS = 420;

let gallery: Awaited<ReturnType<typeof openGallery>>;
beforeAll(async () => {
  gallery = await openGallery();
});
// The gallery is missing if opening it failed; the closing must not hide that first error.
afterAll(() => gallery?.close());

describe.each(["elevation", "plate"])("markup on the %s surface", (kind) => {
  let hand: Hand;
  beforeEach(async () => {
    await gallery.page.reload();
    hand = await takeSurface(gallery.page, kind);
  });

  test("a double click ends a path where it was made, and draws no point twice", async () => {
    await hand.tool("Polyline");
    await hand.click(100, 100);
    // Without the pauses, the browser could take two single clicks for a double click and end the
    // path too early.
    await gallery.page.waitForTimeout(SLOW_MS);
    await hand.click(200, 150);
    await gallery.page.waitForTimeout(SLOW_MS);
    // A double click presses twice at the same place. The path must still have three points there,
    // not four, and count as one undo step.
    await hand.doubleClick(300, 100);
    expect(await hand.grips("vertex")).toEqual([
      [100, 100],
      [200, 150],
      [300, 100],
    ]);
    expect(await hand.undoSteps()).toBe(1);
  });

  test("a drag that leaves the surface goes on, and is one undo step", async () => {
    await hand.tool("Box");
    await hand.drag([100, 100], [200, 160]);
    await hand.tool("Select / move");
    // The way passes y = -30, above the surface, before it comes back. The corner must follow to
    // the last place, which shows that the drag was not dropped outside.
    await hand.drag([200, 160], [300, -30], [300, 220]);
    expect((await hand.grips("se"))[0]).toEqual([300, 220]);
    expect(await hand.undoSteps()).toBe(2);
    await gallery.page.keyboard.press("Control+z");
    expect((await hand.grips("se"))[0]).toEqual([200, 160]);
  });

  test("a click whose pointer slips selects, and moves nothing onto the grid", async () => {
    await hand.tool("Snap off");
    await hand.tool("Box");
    await hand.drag([103, 98], [197, 163]);
    await hand.tool("Select / move");
    const before = await hand.grips("");
    // The pointer slips by two pixels at most and is let go one pixel from where it was pressed.
    // That has to count as a click, so the drawing of the box stays the one undo step.
    await hand.drag([150, 130], [152, 131], [151, 130]);
    expect(await hand.grips("")).toEqual(before);
    expect(await hand.undoSteps()).toBe(1);
  });

  test("a small box is moved by its middle and resized by handles beside it", async () => {
    await hand.tool("Box");
    await hand.drag([200, 200], [212, 212]);
    await hand.tool("Select / move");
    // On a box of 12 pixels the handle lies beside the corner, so its place is read instead of
    // assumed.
    const [x, y] = (await hand.grips("se"))[0] as Place;
    await hand.drag([206, 206], [236, 226]);
    expect((await hand.grips("se"))[0]).toEqual([x + 30, y + 20]);
    await hand.drag([x + 30, y + 20], [x + 80, y + 70]);
    // The large box has its handle on the corner itself again: 212 + 30 + 50 = 292 and 212 + 20 +
    // 50 = 282.
    expect((await hand.grips("se"))[0]).toEqual([292, 282]);
  });

  test("Escape puts a dragged callout back, with its tip", async () => {
    await hand.tool("Callout");
    await hand.click(100, 200);
    await hand.click(300, 180);
    await hand.tool("Select / move");
    const before = [await hand.grips("nw"), await hand.grips("leaderTip")];
    await hand.press(340, 180);
    await hand.moveTo(400, 240);
    // Dragging the callout's body leaves the tip where it points; the body alone has moved so far.
    expect(await hand.grips("leaderTip")).toEqual(before[1]);
    expect(await hand.grips("nw")).not.toEqual(before[0]);
    // Pressed while the mouse button is still down. The release that follows must not bring the
    // dropped move back.
    await gallery.page.keyboard.press("Escape");
    await gallery.page.mouse.up();
    // Escape also goes back to the select tool, but the item is still the selected one.
    expect([await hand.grips("nw"), await hand.grips("leaderTip")]).toEqual(before);
    expect(await hand.undoSteps()).toBe(1);
  });

  test("a drag ends when the system takes the pointer away", async () => {
    await hand.tool("Box");
    await hand.drag([100, 100], [200, 160]);
    await hand.tool("Select / move");
    await hand.press(150, 130);
    await hand.moveTo(170, 130);
    const canvas = hand.surface.getByRole("application");
    // Chromium gives the mouse the pointer id 1. Releasing its capture stands for the system
    // taking the pointer away in the middle of a drag.
    await canvas.evaluate((element) => element.releasePointerCapture(1));
    await hand.moveTo(300, 200);
    // The box keeps the 20 pixels it had been moved before the loss; the later move to 300,200 no
    // longer counts.
    expect((await hand.grips("nw"))[0]).toEqual([120, 100]);
    await gallery.page.mouse.up();
  });

  test("a press beside a long arrow reaches what lies there", async () => {
    await hand.tool("Box");
    await hand.drag([300, 100], [360, 140]);
    await hand.tool("Arrow");
    await hand.drag([100, 80], [400, 300]);
    await hand.tool("Select / move");
    // This place is inside the box and also inside the rectangle around the arrow, but far from
    // its line, which passes x = 330 at about y = 249. The box must be selected.
    await hand.click(330, 120);
    await expect.poll(() => hand.grips("se")).toEqual([[360, 140]]);
    // Exactly on the arrow: 80 + 150 × 220 / 300 = 190. Its two ends show as vertex handles.
    await hand.click(250, 190);
    await expect.poll(() => hand.grips("vertex")).toHaveLength(2);
  });

  test("the wheel zooms about the pointer and never scrolls the page", async () => {
    await hand.tool("Line");
    await hand.drag([250, 200], [400, 260]);
    const scrolled = () => gallery.page.evaluate(() => document.querySelector("main")?.scrollTop);
    const before = await scrolled();
    // The pointer stands on the line's first end. Zooming about it leaves that end at 250,200
    // while the other end moves outwards from x = 400.
    await hand.moveTo(250, 200);
    await gallery.page.keyboard.down("Control");
    await gallery.page.mouse.wheel(0, -120);
    await gallery.page.keyboard.up("Control");
    await expect.poll(async () => (await hand.grips("vertex"))[1]?.[0]).toBeGreaterThan(410);
    expect((await hand.grips("vertex"))[0]).toEqual([250, 200]);
    // Without Control the wheel shifts the drawing: 200 - 60 = 140.
    await gallery.page.mouse.wheel(0, 60);
    await expect.poll(async () => (await hand.grips("vertex"))[0]).toEqual([250, 140]);
    expect(await scrolled()).toBe(before);
  });

  test("what is dragged stays under the pointer when the wheel moves the drawing", async () => {
    await hand.tool("Box");
    await hand.drag([100, 100], [200, 160]);
    await hand.tool("Select / move");
    await hand.press(150, 130);
    await hand.moveTo(170, 130);
    // The wheel shifts the drawing under a pointer that stays still. The held box must make up for
    // it and remain at 120,100, also after the release.
    await gallery.page.mouse.wheel(0, 60);
    await expect.poll(async () => (await hand.grips("nw"))[0]).toEqual([120, 100]);
    await gallery.page.mouse.up();
    expect((await hand.grips("nw"))[0]).toEqual([120, 100]);
  });

  test("Space pans at once after a click on a tool, instead of pressing the tool again", async () => {
    await hand.tool("Line");
    await hand.drag([250, 200], [400, 260]);
    await hand.tool("Box");
    // The click on "Box" leaves the focus on that button, where a browser takes Space as a press.
    await gallery.page.keyboard.down("Space");
    await hand.drag([100, 100], [130, 80]);
    await gallery.page.keyboard.up("Space");
    // Space turned the drag into a pan by 30,-20, so the line's end went from 250,200 to 280,180.
    // No box was drawn, as the single undo step confirms.
    expect((await hand.grips("vertex"))[0]).toEqual([280, 180]);
    expect(await hand.undoSteps()).toBe(1);
  });

  test("a text is typed in place, and a press on the drawing only ends the typing", async () => {
    await hand.tool("Box");
    await hand.drag([400, 60], [500, 120]);
    await hand.tool("Text");
    await hand.click(250, 200);
    await hand.tool("Select / move");
    await hand.doubleClick(250, 200);
    await gallery.page.keyboard.type("AV office");
    // This press hits the edge of the box drawn at the start. It may end the typing but not select
    // the box, so the heading checked below is still that of the text.
    await hand.click(400, 90);
    const drawn = hand.surface.locator("svg text", { hasText: "AV office" });
    expect(await hand.surface.getByLabel("Edit text").count()).toBe(0);
    expect(await hand.surface.getByRole("heading", { name: "Text", level: 2 }).count()).toBe(1);

    // Boxes are sized and lines broken by the font's table: the page must draw the same widths.
    const { width, size } = await drawn.evaluate((text: SVGTextElement) => ({
      width: text.getComputedTextLength(),
      size: Number.parseFloat(getComputedStyle(text).fontSize),
    }));
    // Divided by the font size, the drawn width can be compared with the table's width for size 1,
    // to two decimals.
    expect(width / size).toBeCloseTo(textWidth("AV office", 1), 2);
  });
});

test("with snapping on, tools draw on the grid of a wall plate", async () => {
  await gallery.page.reload();
  const hand = await takeSurface(gallery.page, "plate");
  // The button's name tells the present state, so pressing "Snap off" turns snapping on.
  await hand.tool("Snap off");
  await hand.tool("Box");
  await hand.drag([100, 100], [200, 160]);
  await expect.poll(() => hand.grips("nw")).toHaveLength(1);
  const first = [await hand.grips("nw"), await hand.grips("se")];
  await gallery.page.keyboard.press("Control+z");
  // The box tool is still in hand after the undo. The corners are up to three pixels off those of
  // the first box, and snapping has to bring them to the same places.
  await hand.drag([103, 98], [197, 163]);
  await expect.poll(() => hand.grips("nw")).toHaveLength(1);
  expect([await hand.grips("nw"), await hand.grips("se")]).toEqual(first);
});

/** A user's hand on one surface; places are pixels from its upper left corner. */
type Hand = Awaited<ReturnType<typeof takeSurface>>;
type Place = [x: number, y: number];

/**
 * Measures the surface's corner once and adds it to the places used later. Scrolling comes before
 * the measuring, and a page that scrolls or shifts afterwards would make the hand miss.
 */
async function takeSurface(page: Page, kind: string) {
  const surface = page.locator(`[data-surface="${kind}"]`);
  const canvas = surface.getByRole("application");
  await canvas.scrollIntoViewIfNeeded();
  const corner = await canvas.boundingBox();
  if (!corner) throw new Error("The surface is not shown.");

  const moveTo = (x: number, y: number) => page.mouse.move(corner.x + x, corner.y + y);
  const press = async (x: number, y: number) => {
    await moveTo(x, y);
    await page.mouse.down();
  };
  return {
    surface,
    moveTo,
    press,
    // The name is matched from its beginning, so a longer button name also fits. It goes into the
    // pattern as it stands and must hold no characters with a meaning there.
    tool: (name: string) =>
      surface
        .getByRole("toolbar")
        .getByRole("button", { name: new RegExp(`^${name}`) })
        .click(),
    click: (x: number, y: number) => page.mouse.click(corner.x + x, corner.y + y),
    doubleClick: (x: number, y: number) => page.mouse.dblclick(corner.x + x, corner.y + y),
    // Presses at the first place, jumps to the further ones in turn and lets go at the last.
    async drag([x, y]: Place, ...way: Place[]) {
      await press(x, y);
      for (const [nextX, nextY] of way) await moveTo(nextX, nextY);
      await page.mouse.up();
    },
    /** Middles of the handles whose name begins so. */
    grips: (name: string) => gripPlaces(surface.locator(`[data-grip^="${name}"]`), corner),
    undoSteps: async () => Number(await surface.getByLabel("Undo steps").textContent()),
  };
}

/**
 * Doesn't wait for handles: where none match, the list is empty, so tests poll when the drawing
 * may be late. The rectangles become plain objects to get out of the page. A handle 10 wide at x =
 * 315, with the corner at 20, gives 315 + 5 - 20 = 300.
 */
async function gripPlaces(grips: Locator, corner: { x: number; y: number }): Promise<Place[]> {
  const boxes = await grips.evaluateAll((all) =>
    all.map((grip) => grip.getBoundingClientRect().toJSON()),
  );
  return boxes.map(({ x, y, width, height }) => [
    Math.round(x + width / 2 - corner.x),
    Math.round(y + height / 2 - corner.y),
  ]);
}
