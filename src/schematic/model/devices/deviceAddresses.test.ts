/*
 * Tests how typed addresses are reduced to comparable keys, and how devices on several pages that
 * share a key are found.
 */
import { expect, test } from "vitest";
import { roleDevice } from "../../../../tests/fixtures/schematicPage";
import { devicesWithSameIp, ipCompareKey } from "./deviceAddresses";
import { newDeviceCopy } from "./deviceCopies";

// The last two fail as numbers: 300 is above 255, and 10.0.1 has three parts instead of four.
test.each([
  ...["", "DHCP", "dhcp (reserved)", "TBD", "Not  set", "192.168.1.x", "10.*.*.*"],
  ...["0.0.0.0", "255.255.255.255", "300.1.1.1", "10.0.1"],
])("%j names no definite address", (text) => {
  expect(ipCompareKey(text)).toBeNull();
});

// Leading zeros are read as decimal, so 010 is 10. Digits after "dhcp" keep the text from being a
// placeholder, and it is compared whole.
test.each([
  ["010.000.001.005/24", "10.0.1.5"],
  ["10 . 0.1 .5", "10.0.1.5"],
  [" Camera-01.LOCAL ", "camera-01.local"],
  ["dhcp 10.0.1.5", "dhcp 10.0.1.5"],
])("%j is compared as %s", (text, key) => {
  expect(ipCompareKey(text)).toBe(key);
});

test("devices that share an address are listed once, in the order of their numbers", () => {
  const device = (id: string, refId: string, ipAddress: string) => {
    return { ...roleDevice(id, "amplifier"), refId, ipAddress };
  };
  const first = device("a", "AMP-10", "10.0.1.5");
  const stage = [first, newDeviceCopy(first, "a2", { x: 0, y: 0 })];
  const rack = [
    // Each page counts its own devices.
    { ...device("b", "", "010.000.001.005/24"), refId: undefined },
    device("c", "AMP-3", "10.0.1.6"),
    device("d", "AMP-4", "10.0.1.5"),
  ];
  const pages = [
    { name: "Stage", devices: stage },
    { name: "Rack", devices: rack },
  ];
  // The copy "a2" is skipped, so AMP-10 appears once; "b" has no typed id and is counted as AMP-1.
  expect(devicesWithSameIp(pages, { deviceId: "d", typed: "10.0.1.5" })).toEqual([
    { deviceId: "b", label: "AMP-1", pageName: "Rack" },
    { deviceId: "a", label: "AMP-10", pageName: "Stage" },
  ]);
  // Asked from a copy, its master is left out as the same device, which leaves "b" and "d".
  expect(devicesWithSameIp(pages, { deviceId: "a2", typed: "10.0.1.5" })).toHaveLength(2);
});
