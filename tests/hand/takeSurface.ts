/*
 * Drives the built program with real mouse and keyboard input, so that the same test can run on
 * any kind of drawing surface. openSurface opens an empty drawing, measures where its canvas lies
 * and returns a hand whose places count from the canvas's middle. takeSurface builds on that hand,
 * puts items at fixed places and lets tests speak of them by name. The hand remembers the last
 * place it moved to, and relative moves start from there. The page must have its window.hand
 * first, which openHandProgram waits for.
 */
import type { Locator, Page } from "playwright-core";
import type { TitleBlockTemplate } from "../../src/foundations/model/scene";
import { type BuiltPage, openBuiltPage } from "../fixtures/builtPage";
import type { SurfaceName } from "./page";

/** The program's real window, in which every kind of drawing can be opened. */
export async function openHandProgram(): Promise<BuiltPage> {
  const program = await openBuiltPage(import.meta.dirname, {
    viewport: { width: 1440, height: 900 },
  });
  await program.page.waitForFunction("window.hand");
  return program;
}

/** In pixels; places count from the middle of the surface. */
export type Way = readonly [x: number, y: number];

/** A hand over a new drawing with nothing on it */
export async function openSurface(page: Page, surface: SurfaceName) {
  const { mouse, keyboard } = page;
  const isTitleBlock = surface === "title block";
  // The title block is not opened as a view: the sheet is opened, and its editor is reached from
  // there.
  await page.evaluate((view) => window.hand.open(view), isTitleBlock ? "sheet" : surface);
  if (isTitleBlock) await openTitleBlock(page);
  // Where several elements have this role, the last in the page is taken, so the title-block
  // editor has to be open before this line.
  const canvas = page.getByRole("application").last();
  const frame = await canvas.boundingBox();
  if (!frame) throw new Error("The surface is not shown.");
  // Whole pixels, because the same middle is added on the way in and subtracted on the way out. A
  // frame at x 101 that is 800.5 wide has its middle at 501.25, which becomes 501.
  const middle = [frame.x + frame.width / 2, frame.y + frame.height / 2].map(Math.round);
  const [left = 0, top = 0] = middle;

  // The last target, written only by moveTo. A press at [10, 10] followed by two moves by [30, 20]
  // ends at [70, 50].
  let at: Way = [0, 0];
  async function moveTo(to: Way): Promise<void> {
    at = to;
    await mouse.move(left + to[0], top + to[1]);
  }
  const moveBy = ([x, y]: Way) => moveTo([at[0] + x, at[1] + y]);

  const hand = {
    canvas,
    moveTo,
    moveBy,
    async press(to: Way) {
      await moveTo(to);
      await mouse.down();
    },
    release: () => mouse.up(),
    async click(to: Way, options?: Parameters<typeof mouse.click>[2]) {
      // The click below moves the mouse by itself, but only moveTo records the place from which
      // moveBy goes on.
      await moveTo(to);
      await mouse.click(left + to[0], top + to[1], options);
    },
    /** In two moves; the key is pressed after the button. */
    async drag(from: Way, [x, y]: Way, key?: string) {
      await hand.press(from);
      // The button is let go inside the callback, so the key is still down at that moment and also
      // counts for the end of the drag.
      await hand.holding(key, async () => {
        await moveBy([x / 2, y / 2]);
        await moveBy([x / 2, y / 2]);
        await mouse.up();
      });
    },
    key: (key: string) => keyboard.press(key),
    async holding(key: string | undefined, act: () => Promise<unknown>) {
      if (key) await keyboard.down(key);
      await act();
      if (key) await keyboard.up(key);
    },
    async items() {
      const items = await page.evaluate(() => window.hand.items());
      // Turns the page's pixels into places that moveTo accepts: with the middle at [720, 450], an
      // item at [620, 370] is at [-100, -80].
      return items.map(({ x, y, ...item }) => ({ ...item, at: [x - left, y - top] as Way }));
    },
    /** Middles of the handles whose name begins so */
    grips: (name: string) => placesOf(canvas.locator(`[data-grip^="${name}"]`), [left, top]),
    /** The middle of the last thing on it that a selector finds */
    async placeOf(selector: string): Promise<Way> {
      // If nothing matches, the answer is the middle of the surface and no error, so wait for the
      // thing first where its presence matters.
      return (await placesOf(canvas.locator(selector), [left, top])).at(-1) ?? [0, 0];
    },
    undoSteps: () => page.evaluate(() => window.hand.store().past.length),
  };
  return hand;
}

/**
 * Reads all boxes in one go and doesn't wait for any to appear: no match gives an empty list.
 */
async function placesOf(things: Locator, [left, top]: Way): Promise<Way[]> {
  const boxes = await things.evaluateAll((all) =>
    all.map((thing) => thing.getBoundingClientRect().toJSON()),
  );
  // No place is less than nothing.
  const rounded = (place: number) => Math.round(place) + 0;
  // A box at x 610 that is 20 wide, with the middle at 720, gives 610 + 10 - 720 = -100. A result
  // of -0.3 rounds to -0, which the added 0 turns into 0, for toEqual tells the two apart.
  return boxes.map(({ x, y, width, height }) => [
    rounded(x + width / 2 - left),
    rounded(y + height / 2 - top),
  ]);
}

// ── With something on it ─────────────────────────────────────────────────────

export type Places = Readonly<Record<string, Way>>;
export type Hand = Awaited<ReturnType<typeof takeSurface>>;

/** Equipment above, markup below */
const layout = {
  thing: [-100, -80],
  otherThing: [100, -80],
  box: [-100, 80],
  otherBox: [100, 80],
} as const satisfies Places;
type ItemName = keyof typeof layout;
/**
 * The order of the layout is also the order in which selected() gives its names.
 */
const itemNames = Object.keys(layout) as ItemName[];

/** A hand over a new drawing with these items */
export async function takeSurface(page: Page, surface: SurfaceName) {
  const hand = await openSurface(page, surface);
  const isTitleBlock = surface === "title block";
  if (!isTitleBlock) {
    for (const name of ["thing", "otherThing"] as const) {
      // place() is told no position, so the mouse has to be there beforehand.
      await hand.moveTo(layout[name]);
      await page.evaluate(() => window.hand.place());
    }
  }
  await hand.key("r");
  for (const name of ["box", "otherBox"] as const) {
    const [x, y] = layout[name];
    // The corner lies 30 left of and 20 above the wanted middle: the box at [-100, 80] is drawn
    // from [-130, 60] to [-70, 100].
    await hand.drag([x - 30, y - 20], [60, 40]);
  }
  await hand.key("s");

  // Leaves room for items that don't land exactly where they were put. The places in the layout
  // are at least 160 apart, so no item can be near two of them.
  const isNear = ([x, y]: Way, [nearX, nearY]: Way) => Math.hypot(x - nearX, y - nearY) < 20;
  // Names are tied to ids now, while the items still lie where they were put. Later a moved item
  // keeps its name.
  const names = new Map(
    (await hand.items()).map(({ id, at }) => [
      id,
      itemNames.find((name) => isNear(at, layout[name])),
    ]),
  );
  // An item that came later is not in the map and goes by its id, which is how drawn() tells it
  // from the first ones.
  const named = async () =>
    (await hand.items()).map((item) => ({ ...item, name: names.get(item.id) ?? item.id }));
  const places = async (): Promise<Places> =>
    Object.fromEntries((await named()).map(({ name, at }) => [name, at]));
  const placeOf = async (name: ItemName) => (await places())[name] ?? layout[name];

  return {
    ...hand,
    places,
    async selected() {
      const selected = (await named()).flatMap(({ name, isSelected }) => (isSelected ? name : []));
      return itemNames.filter((name) => selected.includes(name));
    },
    /** How far items have come since then */
    async moved(before: Places): Promise<Places> {
      // Items that are not in the earlier places are left out, and so are those whose way rounds
      // to nothing. From [-100, 80] to [-60, 80.3] the way is [40, 0].
      const ways = Object.entries(await places()).flatMap(([name, [x, y]]) => {
        const old = before[name];
        const way = old && [x - old[0], y - old[1]].map(Math.round);
        return way?.some((side) => side !== 0) ? [[name, way]] : [];
      });
      return Object.fromEntries(ways);
    },
    /** Where items lie that have come since then */
    drawn: async (before: Places) =>
      Object.entries(await places()).flatMap(([name, place]) => (name in before ? [] : [place])),

    pressItem: async (name: ItemName) => hand.press(await placeOf(name)),
    clickItem: async (name: ItemName, key?: string) =>
      hand.holding(key, async () => hand.click(await placeOf(name))),
    /** And closes it again. The title-block editor has none. */
    async openMenu(name: ItemName) {
      await hand.click(await placeOf(name), { button: "right" });
      if (!isTitleBlock) await hand.key("Escape");
    },
    dragItem: async (name: ItemName, way: Way, key?: string) =>
      hand.drag(await placeOf(name), way, key),
    async frame(name: ItemName, key?: string) {
      const [x, y] = await placeOf(name);
      // Around the box at [-100, 80] this goes from [-160, 30] to [20, 170], short of the other
      // box, which begins at 70. Here the key is down before the button, while dragItem presses it
      // after.
      await hand.holding(key, () => hand.drag([x - 60, y - 50], [180, 140]));
    },
  };
}

// ── The title-block editor ───────────────────────────────────────────────────

async function openTitleBlock(page: Page): Promise<void> {
  const chooser = page.locator("#sheet-titleblock-import");
  if ((await chooser.count()) === 0) {
    // count() doesn't wait, so zero means that the chooser is not in the page yet and the button
    // has to bring it.
    await page.getByRole("button", { name: /^Title block/ }).click();
  }
  const name = "Office.lmtb.json";
  const buffer = Buffer.from(JSON.stringify(titleBlock));
  await chooser.setInputFiles({ name, mimeType: "application/json", buffer });
  // The caller looks for the last canvas right after this, so the editor must already be there.
  await page.getByRole("dialog").waitFor();
}

/** Its two fields lie where other surfaces have their equipment. */
const titleBlock: TitleBlockTemplate = {
  $schema: "schemas/lmtb-v1.schema.json",
  lmtb: 1,
  id: "tb-office",
  name: "Office",
  units: "inches",
  designPaper: { width: 11, height: 8.5 },
  region: { anchor: "bottom-right", rect: [0.5, 0.5, 10.5, 8] },
  stretch: { x: [0.5, 0.6], y: [7.9, 8] },
  lines: [],
  texts: [],
  fields: [
    { id: "date", bind: "project.date", box: [3.9, 5, 4.6, 5.5], height: 0.1 },
    { id: "number", bind: "sheet.number", box: [6.4, 5, 7.1, 5.5], height: 0.1 },
  ],
};
