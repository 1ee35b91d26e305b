/**
 * Takes the guide's pictures from the program, with a small project that it draws first. Run it when
 * the program looks different: `npx tsx scripts/guidePictures.ts`. Words after it choose pictures.
 */
import { mkdirSync, writeFileSync } from "node:fs";
import { fileURLToPath } from "node:url";
import type { Page } from "playwright-core";
import { openGuideProgram } from "../tests/guide/openProgram";
import { type PixelPicture, palettePng } from "./palettePng";

interface GuidePicture {
  name: string;
  /** Of the window, in its own pixels */
  size: { width: number; height: number };
  /** Brings up what the picture shows. */
  show(page: Page): Promise<void>;
  /** What is in the picture, seen from the button that frames a drawing; without it, the window */
  part?: keyof typeof parts;
}

const parts = { drawing: "../..", panes: "ancestor::section/../.." };

type Rect = Record<"x" | "y" | "width" | "height", number>;

/** Twice the width that the guide gives a picture, for screens with fine pixels. */
const PICTURE_WIDTH = 1280;

const pictures: readonly GuidePicture[] = [
  {
    name: "wires",
    size: { width: 1180, height: 700 },
    part: "drawing",
    async show(page) {
      await page.evaluate(() => window.guide.store().setPaneView(0, "schematic"));
      await page.getByRole("button", { name: "Frame all devices" }).click();
    },
  },
  {
    name: "plan-and-elevation",
    size: { width: 1240, height: 560 },
    part: "panes",
    async show(page) {
      await page.evaluate(() => {
        const store = window.guide.store();
        store.setLayout("double");
        store.setPaneView(0, "plan");
        store.setPaneView(1, "elevation");
        store.selectPlanWallTag(null);
      });
    },
  },
  {
    name: "sheet",
    size: { width: 1780, height: 1120 },
    part: "drawing",
    async show(page) {
      await page.evaluate(() => {
        const store = window.guide.store();
        store.setLayout("single");
        store.setPaneView(0, "sheet");
      });
    },
  },
  {
    name: "plate",
    size: { width: 1180, height: 640 },
    part: "drawing",
    show: (page) => page.evaluate(() => window.guide.store().setPaneView(0, "plate")),
  },
  {
    // Small, so that its words can be read in the guide. It stands last, as it opens a project.
    name: "main-window",
    size: { width: 880, height: 600 },
    async show(page) {
      await page.evaluate(() => {
        const { store } = window.guide;
        store().newProject("My first room");
        store().setPaneView(0, "schematic");
        store().addSchematicDevice("apple-mac-mini-2024", { x: 56, y: 56 });
        store().addSchematicDevice("lg-55uh5n", { x: 280, y: 56 });
        const { devices = [] } = store().scene.schematic ?? {};
        const [from, to] = devices.map(({ id, ports }) => ({
          deviceId: id,
          portId: ports.find(({ format }) => format === "hdmi")?.id ?? "",
        }));
        if (from && to) store().linkSchematicPorts(from, to);
        store().selectSchematic(null);
      });
      await page.getByRole("button", { name: "Frame all devices" }).click();
    },
  },
];

const folder = fileURLToPath(new URL("../public/help/images/", import.meta.url));
mkdirSync(folder, { recursive: true });
const wanted = process.argv.slice(2);

const { page, close } = await openGuideProgram();
await page.evaluate(() => window.guide.openBoardroom());
// Buttons and notes that float over a drawing
await page.addStyleTag({
  content:
    "[data-drawing-only] :is([aria-label^='Frame '], [class*=readout]) { visibility: hidden }",
});
for (const picture of pictures) {
  if (wanted.length > 0 && !wanted.includes(picture.name)) continue;
  writeFileSync(`${folder}${picture.name}.png`, await takePicture(picture));
}
await close();

async function takePicture({ size, show, part }: GuidePicture): Promise<Buffer> {
  await page.setViewportSize(size);
  await show(page);
  const frameButton = page.locator("[id^=frame-]").first();
  const box = part && (await frameButton.locator(`xpath=${parts[part]}`).boundingBox());
  const clip = (part === "drawing" && box && insideEdges(box)) || box || { x: 0, y: 0, ...size };

  const session = await page.context().newCDPSession(page);
  const deviceScaleFactor = PICTURE_WIDTH / clip.width;
  const metrics = { ...size, deviceScaleFactor, mobile: false };
  // A background is drawn in the finer pixels when its window gets another size.
  for (const width of [size.width - 8, size.width]) {
    await session.send("Emulation.setDeviceMetricsOverride", { ...metrics, width });
    await page.waitForTimeout(200);
  }
  await page.evaluate((isDrawing) => {
    document.body.toggleAttribute("data-drawing-only", isDrawing);
    if (document.activeElement instanceof HTMLElement) document.activeElement.blur();
  }, part !== undefined);
  // Large drawings become sharp a little later.
  await page.waitForTimeout(800);
  const { data } = await session.send("Page.captureScreenshot", { clip: { ...clip, scale: 1 } });
  await session.detach();
  return palettePng(await pixelsOf(data));
}

/** Without the round corners of a pane */
function insideEdges({ x, y, width, height }: Rect): Rect {
  const edge = 8;
  return { x: x + edge, y, width: width - 2 * edge, height: height - edge };
}

/** The page itself reads the file. */
async function pixelsOf(png: string): Promise<PixelPicture> {
  const { width, height, text } = await page.evaluate(async (data) => {
    const file = await fetch(`data:image/png;base64,${data}`);
    const bitmap = await createImageBitmap(await file.blob());
    const canvas = new OffscreenCanvas(bitmap.width, bitmap.height);
    const context = canvas.getContext("2d");
    context?.drawImage(bitmap, 0, 0);
    const pixels = context?.getImageData(0, 0, bitmap.width, bitmap.height).data;
    const blob = new Blob([pixels ?? ""]);
    const text = await new Promise<string>((resolve) => {
      const reader = new FileReader();
      reader.onload = () => resolve(String(reader.result));
      reader.readAsDataURL(blob);
    });
    return { width: bitmap.width, height: bitmap.height, text };
  }, png);
  return { width, height, rgba: Buffer.from(text.slice(text.indexOf(",") + 1), "base64") };
}
