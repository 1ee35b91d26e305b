import { crc32, deflateSync } from "node:zlib";

/** Pixels as a page gives them: four bytes each, rows from the top. */
export interface PixelPicture {
  width: number;
  height: number;
  rgba: Uint8Array;
}

const MOST_COLOURS = 256;

/**
 * A PNG file with a palette. Screens of the program have few colours beside the soft edges of their
 * letters, so it looks the same and takes a third of the bytes.
 */
export function palettePng({ width, height, rgba }: PixelPicture): Buffer {
  const { palette, indexOf } = commonColours(rgba);
  const rows = Buffer.alloc((width + 1) * height);
  for (let y = 0; y < height; y++) {
    for (let x = 0; x < width; x++) {
      // The first byte of a row says that it is stored as it is.
      rows[y * (width + 1) + 1 + x] = indexOf(colourAt(rgba, y * width + x));
    }
  }
  const head = Buffer.alloc(13);
  head.writeUInt32BE(width, 0);
  head.writeUInt32BE(height, 4);
  head.set([8, PALETTE_COLOURS], 8);
  return Buffer.concat([
    Buffer.from([0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a]),
    chunk("IHDR", head),
    chunk("PLTE", Buffer.from(palette.flatMap(channels))),
    chunk("IDAT", deflateSync(rows, { level: 9, memLevel: 9 })),
    chunk("IEND", Buffer.alloc(0)),
  ]);
}

/** The colour type of the file format */
const PALETTE_COLOURS = 3;

function chunk(type: string, data: Buffer): Buffer {
  const body = Buffer.concat([Buffer.from(type, "latin1"), data]);
  const [length, check] = [Buffer.alloc(4), Buffer.alloc(4)];
  length.writeUInt32BE(data.length);
  check.writeUInt32BE(crc32(body));
  return Buffer.concat([length, body, check]);
}

const channels = (colour: number) => [colour >> 16, (colour >> 8) & 255, colour & 255];

function colourAt(rgba: Uint8Array, pixel: number): number {
  const [red = 0, green = 0, blue = 0] = rgba.subarray(pixel * 4, pixel * 4 + 3);
  return (red << 16) | (green << 8) | blue;
}

/** The most frequent colours that differ visibly; every other one takes the nearest of them. */
function commonColours(rgba: Uint8Array) {
  const counts = new Map<number, number>();
  for (let pixel = 0; pixel < rgba.length / 4; pixel++) {
    const colour = colourAt(rgba, pixel);
    counts.set(colour, (counts.get(colour) ?? 0) + 1);
  }
  const byCount = [...counts].sort((a, b) => b[1] - a[1]).map(([colour]) => colour);
  const palette: number[] = [];
  for (let apart = 24; palette.length < MOST_COLOURS && apart >= 0; apart -= 6) {
    for (const colour of byCount) {
      if (palette.length === MOST_COLOURS) break;
      if (palette.every((chosen) => distance(chosen, colour) > apart)) palette.push(colour);
    }
  }

  const indices = new Map<number, number>();
  function indexOf(colour: number): number {
    const known = indices.get(colour);
    if (known !== undefined) return known;
    const distances = palette.map((chosen) => distance(chosen, colour));
    const index = distances.indexOf(Math.min(...distances));
    indices.set(colour, index);
    return index;
  }
  return { palette, indexOf };
}

function distance(a: number, b: number): number {
  const [first, second] = [channels(a), channels(b)];
  return Math.hypot(...first.map((value, i) => value - (second[i] ?? 0)));
}
