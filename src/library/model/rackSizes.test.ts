/*
 * Checks how a record's own rack fields and those of its base settle on one size, comparing only
 * the option's id.
 */
import { expect, test } from "vitest";
import { type RackFields, rackSizeOptionOf } from "./rackSizes";

// Counts are rounded before they are judged: 0.4 becomes 0 and is no size, while 8 is held at 6,
// the largest choice.
test.each<[string, RackFields, RackFields | undefined, string]>([
  ["8 units are offered as the largest size", { ruCount: 8 }, undefined, "6"],
  ["less than half a unit is no size", { ruCount: 0.4 }, undefined, "none"],
  ["parts of a width exist at one unit only", { ruCount: 2, rackWidth: "half" }, undefined, "2"],
  ["a width alone is one unit high", { rackWidth: "third" }, undefined, "third"],
  ["what goes into no rack has none", { rackMountable: false, ruCount: 2 }, { ruCount: 1 }, "none"],
  ["the base answers for the device", {}, { ruCount: 1, rackWidth: "quarter" }, "quarter"],
  ["a base that is only full width says nothing", {}, { rackWidth: "full" }, "none"],
  ["a base outside racks has no units", {}, { rackMountable: false, ruCount: 3 }, "none"],
])("%s", (_rule, record, base, option) => {
  expect(rackSizeOptionOf(record, base).id).toBe(option);
});
