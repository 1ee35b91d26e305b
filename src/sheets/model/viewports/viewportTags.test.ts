/*
 * Checks that the drop from frame to tag line, measured in paper inches, does not depend on the
 * zoom.
 */
import { expect, test } from "vitest";
import type { SheetViewport } from "../../../foundations/model/scene";
import { viewportTag, viewportTagLayout } from "./viewportTags";

test("a tag takes the same room under its frame in a narrow pane as on paper", () => {
  const viewport = { id: "v", view: "plan", scale: 48, tag: "1" } as SheetViewport;
  const dropInInches = [16, 35, 96].map((pxPerInch) => {
    const frame = { x: 0, y: 0, w: 5 * pxPerInch, h: 4 * pxPerInch };
    const tag = viewportTag(viewport, frame, { pxPerInch });
    // Dividing by pxPerInch turns pixels back into inches, so the three zooms can be compared.
    return tag && (viewportTagLayout(tag).lineY - frame.h) / pxPerInch;
  });
  expect(dropInInches).toEqual([19 / 48, 19 / 48, 19 / 48].map((inches) => expect.closeTo(inches)));
});
