/*
 * Checks where a picture lands on a page of 1000 by 1000 units and which pixels are kept, how
 * often the encoder runs, and whether oversized pictures are found in raw file bytes. The encoder
 * is a mock, so no drawing surface is needed.
 */
import { expect, test, vi } from "vitest";
import type { Matrix2x3 } from "../../../foundations/model/geometry/matrices";
import { extractPagePictures, holdsSkippedPictures, imagePlacement } from "./pdfPictures";

const pageSize = { width: 1000, height: 1000 };
const page = { minX: 0, minY: 0, maxX: 1000, maxY: 1000 };
const picture = { width: 100, height: 50 };
const place = (matrix: Matrix2x3, clip: Parameters<typeof imagePlacement>[0]["clip"] = null) =>
  imagePlacement({ matrix, clip, pageSize, picture });

test("only the part of a picture that lies on the page is kept", () => {
  // The picture spans x from -100 to 100, so pixel columns 0 to 50 fall off the page.
  expect(place([200, 0, 0, 100, -100, 0])).toMatchObject({
    x: 0,
    y: 0,
    w: 100,
    h: 100,
    rot: 0,
    crop: { x: 50, y: 0, w: 50, h: 50 },
    flipY: false,
  });
});

test("a picture that stands on its head is stored upright, from its lower edge", () => {
  // The picture spans y from 400 to 500 and the clip starts at 450, which leaves rows 25 to 50.
  const flipped = place([200, 0, 0, -100, 0, 500], { minX: 0, minY: 450, maxX: 1000, maxY: 1000 });
  expect(flipped).toMatchObject({ x: 0, y: 450, h: 50, flipY: true, crop: { y: 25, h: 25 } });
});

// The dot covers too little area; the rule passes although one side is short. The flat matrix has
// determinant 0, so it cannot be inverted.
test.each<[string, Matrix2x3, boolean]>([
  ["a dot", [10, 0, 0, 10, 0, 0], false],
  ["a thin rule", [100, 0, 0, 5, 0, 0], true],
  ["a flat one", [100, 0, 100, 0, 0, 0], false],
  ["one beyond the page", [100, 0, 0, 100, 2000, 0], false],
])("%s", (_, matrix, isKept) => {
  expect(place(matrix) !== null).toBe(isKept);
});

test("a logo on a page three times is encoded once, and a damaged picture left out", async () => {
  const encode = vi.fn(async ({ image }: { image: { width: number } }) => {
    if (image.width === 7) throw new Error("damaged");
    return "data:image/png;base64,AA";
  });
  const logo = { source: "logo", clip: { box: page, shapes: [] }, maskColor: null };
  const at = (x: number): Matrix2x3 => [100, 0, 0, 100, x, 0];
  const findObject = async (name: string) =>
    ({ logo: picture, bad: { width: 7, height: 7 } })[name];
  const pictures = [
    ...[0, 200, 400].map((x) => ({ ...logo, matrix: at(x) })),
    { ...logo, source: "bad", matrix: at(0) },
    { ...logo, source: "missing", matrix: at(0) },
  ];
  const { found } = await extractPagePictures({ findObject }, pictures, { encode, pageSize });
  expect([...found.values()].map(({ placement }) => placement.x)).toEqual([0, 200, 400]);
  // Once for the logo, whose three places share one look, and once for the damaged picture; the
  // missing one never reaches the encoder.
  expect(encode).toHaveBeenCalledTimes(2);
});

// 14400 * 10800 is over the limit of 100,000,000 pixels. In the third case those sides belong to
// two streams and must not be paired.
test.each([
  ["<</Type/XObject/Subtype/Image/Width 14400/Height 10800/BitsPerComponent 1>>stream", true],
  ["<< /Height 10800 /Filter /DCTDecode /Width 14400 >>\nstream", true],
  ["<</Width 14400/Height 100>>stream endstream endobj <</Height 10800/Width 100>>stream", false],
])("pictures that are too large for the reader are found in the file (%#)", (head, isFound) => {
  // The head starts 7 bytes before the first scanned block ends, so it is whole only in the
  // stretch read beyond that block.
  const file = new TextEncoder().encode(`%PDF-1.7\n${" ".repeat(1_048_560)}${head}`);
  expect(holdsSkippedPictures(file)).toBe(isFound);
});
