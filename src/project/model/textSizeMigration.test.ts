/*
 * Checks on one annotation per row how a named or missing text size becomes a number that depends
 * on surface and scale.
 */
import { expect, test } from "vitest";
import type { AnnotationType } from "../../foundations/model/scene";
import type { TextSizeContext } from "../../foundations/model/text/legacyTextSizes";
import { migrateAnnotationTextSizes } from "./textSizeMigration";

// On a plan, a missing size counts as large for a text, 5.56, but as medium for a tag, 4.5. A rect
// has no default, so its null is removed.
test.each<[unknown, AnnotationType, TextSizeContext, unknown]>([
  ["medium", "rect", { surface: "model", scale: 24 }, 5.1],
  ["medium", "rect", { surface: "plan", scale: 96 }, 4.5],
  ["medium", "rect", { surface: "pixel", scale: 120 }, 8.16],
  [undefined, "text", { surface: "plan", scale: 96 }, 5.56],
  [undefined, "tag", { surface: "plan", scale: 96 }, 4.5],
  [null, "rect", { surface: "plan", scale: 96 }, undefined],
  [11, "text", { surface: "model", scale: 24 }, 11],
  ["giant", "text", { surface: "model", scale: 24 }, "giant"],
])("an old size %s of a %s in %j becomes %s", (textSize, annotationType, context, expected) => {
  const item = { textSize, annotationType };
  migrateAnnotationTextSizes([item], context, true);
  expect(item.textSize).toBe(expected);
});
