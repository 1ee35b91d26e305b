/*
 * Checks how copied markup gets new ids, groups and places for pasting, and where a page's drawing
 * order is split around its title block.
 */
import { expect, test } from "vitest";
import type { SheetAnnotation, SheetPage } from "../../foundations/model/scene";
import { remapSheetClip, splitSheetDrawOrder } from "./itemEdits";

test("a pasted callout points as far from its box as before, and a tag key names the pasted tags", () => {
  // The clip holds a group of two, a key that names both a copied tag and an uncopied "B", and a
  // callout whose group has no other member here.
  const copied = [
    { id: "tag", x: 0, y: 0, groupId: "g" },
    { id: "key", x: 1, y: 1, groupId: "g", tagKeyNotes: { tag: "Speaker", B: "Rack" } },
    { id: "callout", x: 2, y: 2, leaderEnd: { u: 1, v: -1 }, groupId: "alone" },
  ] as unknown as SheetAnnotation[];
  const [tag, key, callout] = remapSheetClip(copied, { x: 0.5, y: 0.25 });
  expect(callout).toMatchObject({ x: 2.5, y: 2.25, leaderEnd: { u: 1, v: -1 } });
  // A group id that a single copy carries is dropped, not renewed.
  expect(callout?.groupId).toBeUndefined();
  expect(key?.tagKeyNotes).toEqual({ [tag?.id ?? ""]: "Speaker", B: "Rack" });
  expect(key?.groupId).toBe(tag?.groupId);
  expect(key?.groupId).not.toBe("g");
});

test("markup in front of the last viewport lies over the title block too", () => {
  const items = (...ids: string[]) => ids.map((id) => ({ id }));
  const page = { viewports: items("v1", "v2"), annotations: items("a", "b", "c") };
  const split = (drawOrder?: string[]) =>
    splitSheetDrawOrder({ ...page, drawOrder } as unknown as SheetPage);
  expect(split()).toEqual({ underChrome: ["v1", "v2"], overChrome: ["a", "b", "c"] });
  // The full order is a, v2, b, v1, c: "gone" has no item, and the unlisted c goes on top. The
  // last viewport is at index 3, so only c lies over the title block.
  expect(split(["a", "gone", "v2", "b", "v1"])).toEqual({
    underChrome: ["a", "v2", "b", "v1"],
    overChrome: ["c"],
  });
});
