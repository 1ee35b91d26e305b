/*
 * Checks that emptied tables fall back to the built-in ones, that copies stay independent, and
 * that new ids avoid taken ones.
 */
import { expect, test } from "vitest";
import { completeStandards, defaultFormats, defaultStandards } from "./defaultStandards";
import { uniqueStandardsId } from "./standardsIds";

test("a project without formats reads the built-in ones, and keeps its own classes", () => {
  const standards = defaultStandards();
  const own = { ...standards, formats: [], signalClasses: standards.signalClasses.slice(0, 2) };
  expect(completeStandards(own).formats).toHaveLength(defaultFormats.length);
  // A list with entries is passed on by reference, even if shorter than the built-in one.
  expect(completeStandards(own).signalClasses).toBe(own.signalClasses);
});

test("a project's copy of the built-in standards shares nothing with other formats or projects", () => {
  const standards = defaultStandards();
  const jacks = (id: string) => standards.formats.find((format) => format.id === id)?.connectors;
  jacks("dante")?.pop();
  // structuredClone keeps arrays shared within one record, so only the separate list per format
  // spares avb: 2 copper, 11 SFP or fibre, 1 combo.
  expect(jacks("avb")).toHaveLength(14);
  expect(defaultStandards().formats.find(({ id }) => id === "dante")?.connectors).toHaveLength(14);
});

test("a new record gets an id that no other has", () => {
  const { signalClasses } = defaultStandards();
  expect(uniqueStandardsId(" Video ", signalClasses)).toBe("video-2");
  expect(uniqueStandardsId("Stage Box", signalClasses)).toBe("stage-box");
  // "?!" has no letter or digit to build on; the expected id starts from "class", taken here.
  expect(uniqueStandardsId("?!", [{ id: "class" }])).toBe("class-2");
});
