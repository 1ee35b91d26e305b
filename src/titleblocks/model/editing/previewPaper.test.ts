/*
 * Pins the first zoom of the preview and the mapping between template inches and pixels. The
 * mapping is checked forwards at one border corner, then there and back.
 */
import { expect, test } from "vitest";
import type { Rect4 } from "../../../foundations/model/scene";
import { fittedPreviewZoom, templateTransform } from "./previewPaper";

test.each([
  ["a strip at the right fills the width", { width: 4, height: 24 }, "right", 120],
  ["a strip below fills the height", { width: 36, height: 4 }, "bottom", 120],
  ["a narrow room limits a strip too", { width: 10, height: 24 }, "right", 90],
  ["a block in the corner shows whole", { width: 9, height: 12 }, "bottom-right", 50],
] as const)("%s", (_, size, anchor, zoom) => {
  // For the first strip 900 / 4 gives 225 pixels an inch, cut to the strip limit of 120; 900 / 10
  // gives 90 and stays.
  const room = { width: 900, height: 600 };
  expect(fittedPreviewZoom({ x: 0, y: 0, ...size }, anchor, room)).toBe(zoom);
});

test("outlines follow a border that is drawn further in than it was", () => {
  const border = { rect: [0.1, 0.1, 16.9, 10.9] as Rect4 };
  const stretch = { x: [4, 9] as [number, number], y: [2, 10] as [number, number] };
  const designPaper = { width: 17, height: 11 };
  const transform = templateTransform({ designPaper, border, stretch }, 100);
  const corner = transform.toScreen({ u: 16.9, v: 0.1 });
  expect([corner.x, corner.y]).toEqual([expect.closeTo(1675, 6), expect.closeTo(1075, 6)]);
  for (const [u, v] of [
    [0.1, 0.5],
    [6, 5],
    [16.9, 10.5],
  ] as const) {
    // The points lie before, in and behind the band, since the way back treats these three pieces
    // separately.
    const { x, y } = transform.toScreen({ u, v });
    expect(transform.toWorld(x, y)).toEqual({ u: expect.closeTo(u, 9), v: expect.closeTo(v, 9) });
  }
});
