// @vitest-environment happy-dom
import { afterEach, expect, test } from "vitest";
import { standardsInOwnColors } from "./signalColors";

afterEach(() => localStorage.clear());

// Each case gives the stored text and the colours expected for video, audio and power. A six-digit
// hex value is kept with its letter case; five digits, a colour name or broken JSON leave the
// built-in colour.
test.each([
  ['{"video":"#AbCdEf","audio":"#12345","power":"red"}', ["#AbCdEf", "#2ecc71", "#ff6b6b"]],
  ["[broken", ["#2f7bff", "#2ecc71", "#ff6b6b"]],
])("stored signal colours %s", (stored, colors) => {
  localStorage.setItem("ondrel.schematic.signalColors.v1", stored);
  const { signalClasses } = standardsInOwnColors();
  const shown = ["video", "audio", "power"].map(
    (id) => signalClasses.find((signalClass) => signalClass.id === id)?.color,
  );
  expect(shown).toEqual(colors);
});
