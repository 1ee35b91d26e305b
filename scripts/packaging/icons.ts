/** The icons of the packages, drawn from the program's own: for the program and for its files. */
import { mkdirSync, readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { chromium, type Page } from "playwright-core";
import { findChromium } from "../findChromium.mjs";

interface DrawnIcon {
  size: number;
  png: Buffer;
  /** Red, green, blue and alpha of each pixel, row by row from the top */
  pixels: Buffer;
}

/** Writes icon and document, each as macOS and as Windows want them, into the folder. */
export async function makeIcons(programIcon: string, folder: string): Promise<void> {
  mkdirSync(folder, { recursive: true });
  const svg = readFileSync(programIcon, "utf8");
  const browser = await chromium.launch({ executablePath: findChromium() ?? undefined });
  try {
    const page = await browser.newPage();
    for (const [name, drawing] of [
      ["icon", svg],
      ["document", documentIcon(svg)],
    ] as const) {
      const icons: DrawnIcon[] = [];
      for (const size of SIZES) icons.push(await drawIcon(page, drawing, size));
      writeFileSync(join(folder, `${name}.icns`), icnsFile(icons));
      writeFileSync(join(folder, `${name}.ico`), icoFile(icons));
    }
  } finally {
    await browser.close();
  }
}

const SIZES = [16, 24, 32, 48, 64, 128, 256, 512, 1024];

/** A sheet of paper with a folded corner, and the program's sign on it. */
function documentIcon(programIcon: string): string {
  const sign = programIcon.replace(
    /<svg[^>]*>/,
    '<svg x="9" y="13" width="14" height="14" viewBox="0 0 32 32">',
  );
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 32 32">
  <path d="M6 1.5h14l6 6v23H6z" fill="#fff" stroke="#94a3b8" stroke-linejoin="round" />
  <path d="M20 1.5v6h6" fill="#e2e8f0" stroke="#94a3b8" stroke-linejoin="round" />
  ${sign}
</svg>`;
}

async function drawIcon(page: Page, svg: string, size: number): Promise<DrawnIcon> {
  const [png = "", pixels = ""] = await page.evaluate(
    async ([drawing, side]) => {
      const image = new Image();
      image.src = `data:image/svg+xml,${encodeURIComponent(drawing)}`;
      await image.decode();
      const canvas = document.createElement("canvas");
      canvas.width = canvas.height = side;
      const context = canvas.getContext("2d") as CanvasRenderingContext2D;
      context.drawImage(image, 0, 0, side, side);
      const { data } = context.getImageData(0, 0, side, side);
      let bytes = "";
      for (const byte of data) bytes += String.fromCharCode(byte);
      return [canvas.toDataURL("image/png").split(",")[1], btoa(bytes)];
    },
    [svg, size] as const,
  );
  return { size, png: Buffer.from(png, "base64"), pixels: Buffer.from(pixels, "base64") };
}

// ── macOS ────────────────────────────────────────────────────────────────────

/**
 * The type of each entry says its size; those with "2x" are for fine screens. The small types for
 * other screens are left out: lists would draw a PNG in them as noise.
 */
const icnsTypes: readonly (readonly [type: string, size: number])[] = [
  ["ic11", 32], // 16 at 2x
  ["ic12", 64], // 32 at 2x
  ["ic07", 128],
  ["ic13", 256], // 128 at 2x
  ["ic08", 256],
  ["ic14", 512], // 256 at 2x
  ["ic09", 512],
  ["ic10", 1024], // 512 at 2x
];

function icnsFile(icons: readonly DrawnIcon[]): Buffer {
  const entries = icnsTypes.flatMap(([type, size]) => {
    const icon = icons.find((drawn) => drawn.size === size);
    return icon ? [icnsPart(type, icon.png)] : [];
  });
  return icnsPart("icns", Buffer.concat(entries));
}

function icnsPart(type: string, content: Buffer): Buffer {
  const head = Buffer.alloc(8);
  head.write(type, "latin1");
  head.writeUInt32BE(content.length + head.length, 4);
  return Buffer.concat([head, content]);
}

// ── Windows ──────────────────────────────────────────────────────────────────

const LARGEST_ICO = 256;

function icoFile(icons: readonly DrawnIcon[]): Buffer {
  const listed = icons.filter(({ size }) => size <= LARGEST_ICO);
  // The setup program reads small icons only as bitmaps, and the largest only as PNG.
  const pictures = listed.map((icon) => (icon.size < LARGEST_ICO ? bitmap(icon) : icon.png));
  const head = Buffer.alloc(6 + 16 * listed.length);
  head.writeUInt16LE(1, 2);
  head.writeUInt16LE(listed.length, 4);
  let offset = head.length;
  for (const [index, { size }] of listed.entries()) {
    const entry = 6 + 16 * index;
    const { length } = pictures[index] as Buffer;
    // One byte a side, where 0 stands for 256
    head.writeUInt8(size % LARGEST_ICO, entry);
    head.writeUInt8(size % LARGEST_ICO, entry + 1);
    head.writeUInt16LE(1, entry + 4);
    head.writeUInt16LE(32, entry + 6);
    head.writeUInt32LE(length, entry + 8);
    head.writeUInt32LE(offset, entry + 12);
    offset += length;
  }
  return Buffer.concat([head, ...pictures]);
}

/** Rows from the bottom up, blue first; below them a mask of one bit a pixel, which alpha replaces. */
function bitmap({ size, pixels }: DrawnIcon): Buffer {
  const head = Buffer.alloc(40);
  head.writeUInt32LE(head.length, 0);
  head.writeInt32LE(size, 4);
  head.writeInt32LE(size * 2, 8);
  head.writeUInt16LE(1, 12);
  head.writeUInt16LE(32, 14);
  const colors = Buffer.alloc(size * size * 4);
  for (let y = 0; y < size; y += 1) {
    for (let x = 0; x < size; x += 1) {
      const from = ((size - 1 - y) * size + x) * 4;
      const [red = 0, green = 0, blue = 0, alpha = 0] = pixels.subarray(from, from + 4);
      colors.set([blue, green, red, alpha], (y * size + x) * 4);
    }
  }
  const mask = Buffer.alloc(Math.ceil(size / 32) * 4 * size);
  return Buffer.concat([head, colors, mask]);
}
