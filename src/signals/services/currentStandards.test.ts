// @vitest-environment happy-dom
import { afterEach, expect, test } from "vitest";
import { defaultFormats, defaultStandards } from "../model/standards/defaultStandards";
import { uniqueStandardsId } from "../model/standards/projectStandards";
import {
  applyStoredSignalColors,
  currentStandards,
  setStandardsProvider,
} from "./currentStandards";

// Both the stored colours and the provider outlive a test, so each is reset before the next one.
afterEach(() => {
  localStorage.clear();
  setStandardsProvider(() => undefined);
});

test("a project without formats reads the built-in ones, and keeps its own classes", () => {
  const standards = defaultStandards();
  const own = { ...standards, formats: [], signalClasses: standards.signalClasses.slice(0, 2) };
  setStandardsProvider(() => own);
  expect(currentStandards().formats).toHaveLength(defaultFormats.length);
  // Identity matters here: a list with entries is passed on as it is, even when another list had
  // to be filled in.
  expect(currentStandards().signalClasses).toBe(own.signalClasses);
});

test("a project's copy of the built-in standards shares nothing with other formats or projects", () => {
  const standards = defaultStandards();
  const jacks = (id: string) => standards.formats.find((format) => format.id === id)?.connectors;
  // Removing a jack in place would shorten avb's list, or that of the next copy, if they shared
  // the array.
  jacks("dante")?.pop();
  expect(jacks("avb")).toHaveLength(14);
  expect(defaultStandards().formats.find(({ id }) => id === "dante")?.connectors).toHaveLength(14);
});

// Each colour is judged alone: five digits or a colour name leave the built-in one standing, while
// a valid one keeps its capitals. Text that cannot be parsed changes nothing.
test.each([
  ['{"video":"#AbCdEf","audio":"#12345","power":"red"}', ["#AbCdEf", "#2ecc71", "#ff6b6b"]],
  ["[broken", ["#2f7bff", "#2ecc71", "#ff6b6b"]],
])("stored signal colours %s", (stored, colors) => {
  localStorage.setItem("ondrel.schematic.signalColors.v1", stored);
  const { signalClasses } = applyStoredSignalColors(defaultStandards());
  const shown = ["video", "audio", "power"].map(
    (id) => signalClasses.find((signalClass) => signalClass.id === id)?.color,
  );
  expect(shown).toEqual(colors);
});

test("a new record gets an id that no other has", () => {
  const { signalClasses } = defaultStandards();
  expect(uniqueStandardsId(" Video ", signalClasses)).toBe("video-2");
  expect(uniqueStandardsId("Stage Box", signalClasses)).toBe("stage-box");
  // A name without letters or digits leaves an empty slug, which becomes "class"; as that is
  // taken, numbering starts at 2.
  expect(uniqueStandardsId("?!", [{ id: "class" }])).toBe("class-2");
});
