/*
 * Pins the storage keys of custom values: readable for Latin labels, numeric and distinct for
 * other alphabets.
 */
import { expect, test } from "vitest";
import { customKeyFromLabel } from "./labelWords";

test.each([
  ["Room no.", "roomNo"],
  ["Größe", "grE"],
  ["2nd floor", "field2ndFloor"],
  ["№", "field"],
])("the value “%s” is stored as %s", (label, key) => {
  expect(customKeyFromLabel(label)).toBe(key);
});

test("labels in other alphabets have a key each, however they are written", () => {
  const labels = ["Проект", "Чертил", "Σχέδιο", "図面番号", "縮尺", "رقم", "Лист № 1", "Лист № 2"];
  const keys = labels.map(customKeyFromLabel);
  expect(new Set(keys).size).toBe(labels.length);
  for (const key of keys) expect(key).toMatch(/^[a-z][a-z0-9]{5,39}$/);
  // Trimming, dropping the colon and upper-casing come before the number is computed, so both
  // spellings give one key.
  expect(customKeyFromLabel(" ПРОЕКТ:")).toBe(keys[0]);
});
