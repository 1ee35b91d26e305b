// @vitest-environment happy-dom
import { beforeEach, expect, test } from "vitest";
import { loadRoleDefaults, saveRoleDefaults } from "./roleDefaults";

beforeEach(() => localStorage.clear());

// The old jack is kept under `family` and comes back with a `signal` and a `format`, while its
// name, direction and connector stay as they were.
test("jacks kept by an earlier release are converted once, and joined by new ones", () => {
  const former = "ondrel.schematic.roleDefaults.v1";
  const old = { name: "Left", direction: "in", family: "mic", connector: "xlr" };
  // Two kinds of rubble are left out: the null fails the record filter, and `dsp` is dropped whole
  // because its value is not an array.
  localStorage.setItem(former, JSON.stringify({ mixer: [old, null], dsp: "rubble" }));
  const left = { name: "Left", direction: "in", signal: "audio", format: "analog-audio" };
  expect(loadRoleDefaults()).toEqual({ mixer: [{ ...left, connector: "xlr" }] });
  expect(localStorage.getItem(former)).toBeNull();

  const lan = { name: "LAN", signal: "network", format: "ethernet" };
  // Goes in as `out` but comes back as `bidirectional`, because the jack faces its peer;
  // `facesPeer` itself is not kept. Saving merges into what is loaded, so `mixer` stays.
  saveRoleDefaults("source", [{ ...lan, direction: "out", facesPeer: true }]);
  expect(loadRoleDefaults()).toEqual({
    mixer: [{ ...left, connector: "xlr" }],
    source: [{ ...lan, direction: "bidirectional" }],
  });
});

test("unreadable defaults are none", () => {
  localStorage.setItem("ondrel.schematic.roleDefaults.v2", "{");
  expect(loadRoleDefaults()).toEqual({});
});
