/**
 * Takes the guide's pictures from the program, with a small project that it draws first. Run it when
 * the program looks different: `npx tsx scripts/guidePictures.ts`. Words after it choose pictures.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { fileURLToPath } from "node:url";
import type { Page } from "playwright-core";
import { RunningProgram } from "../tests/fixtures/runningProgram";
import { openGuideProgram } from "../tests/guide/openProgram";
import { type PixelPicture, palettePng } from "./palettePng";
import { ensureBuild } from "./setUp.mjs";

interface GuidePicture {
  name: string;
  /** Of the window, in its own pixels */
  size: { width: number; height: number };
  /** Brings up what the picture shows. */
  show(page: Page): Promise<void>;
  /** What is in the picture, seen from the button that frames a drawing */
  part: keyof typeof parts;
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
      await comeCloser(page, { pane: 0, down: 0.43, steps: 9 });
      await comeCloser(page, { pane: 1, down: 0.68, steps: 6 });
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
const isWanted = (name: string) => wanted.length === 0 || wanted.includes(name);
for (const picture of pictures) {
  if (isWanted(picture.name)) save(picture.name, await takePicture(picture));
}
if (isWanted("main-window")) save("main-window", await takeMainWindow());
await close();
process.exit();

function save(name: string, png: Buffer): void {
  writeFileSync(`${folder}${name}.png`, png);
}

/** The whole program with its menu and a file, in a small window whose words can be read. */
async function takeMainWindow(): Promise<Buffer> {
  const project = await page.evaluate(() => {
    const { store, projectText } = window.guide;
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
    return projectText();
  });
  const place = mkdtempSync(join(tmpdir(), "lumora-picture-"));
  const file = join(place, "My first room.lumo");
  writeFileSync(file, project);
  await ensureBuild();
  const program = await RunningProgram.start(join(place, "user-data"), file);
  const [shown] = program.shell.windows.all();
  if (!shown) throw new Error("The program has no window.");
  const session = await shown.page.session();
  const size = { width: 880, height: 600 };
  const deviceScaleFactor = PICTURE_WIDTH / size.width;
  await session.send("Emulation.setDeviceMetricsOverride", {
    ...{ ...size, deviceScaleFactor, mobile: false },
  });
  await program.press("Frame all devices");
  await page.waitForTimeout(1500);
  const { data } = await session.send<{ data: string }>("Page.captureScreenshot");
  await program.end();
  rmSync(place, { recursive: true, force: true });
  return palettePng(await pixelsOf(data));
}

/**
 * Zooms into a drawing by steps of the wheel, so that its labels can be read: about a point in the
 * middle of its width, and so far `down` its height.
 */
async function comeCloser(
  page: Page,
  { pane, down, steps }: { pane: number; down: number; steps: number },
) {
  const frameButton = page.getByRole("button", { name: /^Frame / }).nth(pane);
  await frameButton.click();
  const box = await frameButton.locator(`xpath=${parts.drawing}`).boundingBox();
  if (!box) return;
  await page.mouse.move(box.x + box.width / 2, box.y + down * box.height);
  await page.keyboard.down("Control");
  for (let step = 0; step < steps; step += 1) await page.mouse.wheel(0, -100);
  await page.keyboard.up("Control");
}

async function takePicture({ size, show, part }: GuidePicture): Promise<Buffer> {
  await page.setViewportSize(size);
  await page.evaluate(() => document.body.removeAttribute("data-drawing-only"));
  await show(page);
  const frameButton = page.locator("[id^=frame-]").first();
  const box = await frameButton.locator(`xpath=${parts[part]}`).boundingBox();
  if (!box) throw new Error("The window shows no drawing.");
  const clip = part === "drawing" ? insideEdges(box) : box;

  const session = await page.context().newCDPSession(page);
  const deviceScaleFactor = PICTURE_WIDTH / clip.width;
  const metrics = { ...size, deviceScaleFactor, mobile: false };
  // A background is drawn in the finer pixels when its window gets another size.
  for (const width of [size.width - 8, size.width]) {
    await session.send("Emulation.setDeviceMetricsOverride", { ...metrics, width });
    await page.waitForTimeout(200);
  }
  await page.evaluate(() => {
    document.body.setAttribute("data-drawing-only", "");
    if (document.activeElement instanceof HTMLElement) document.activeElement.blur();
  });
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
