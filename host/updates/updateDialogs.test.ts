/*
 * Checks how the outcome of a check becomes a dialog or silence, how the index of a clicked button
 * becomes a choice, and which version texts may be shown.
 */
import { expect, test } from "vitest";
import { dialogChoice, displayVersion, updateDialog } from "./updateDialogs";

test("a version to install is always offered; other results only to a user who asked", () => {
  const ready = updateDialog({ interactive: false, outcome: "ready", version: " 2.3.0 " });
  expect(ready?.detail).toBe("Version 2.3.0 has been downloaded. Restart to finish installing it.");
  // Index 7 belongs to no button: whatever differs from restartIndex, here 0, counts as dismiss.
  expect(ready && [0, 1, 7].map((response) => dialogChoice(ready, response))).toEqual([
    "restart",
    "dismiss",
    "dismiss",
  ]);
  expect(updateDialog({ interactive: false, outcome: "rejected" })).toBeNull();
  const rejected = updateDialog({ interactive: true, outcome: "rejected", platform: "win32" });
  expect(rejected?.detail).toBe("The download didn't match its checksum.");
  expect(rejected && dialogChoice(rejected, 0)).toBe("dismiss");
});

// The whole trimmed text must match, so a valid start such as 2.12.0 does not save what follows
// it.
test.each([
  ["2.12.0-beta.1", "2.12.0-beta.1"],
  ["2.12", null],
  ["v2.12.0", null],
  ["2.12.0 <b>", null],
  [undefined, null],
])("the feed's version %j is shown as %j", (version, shown) => {
  expect(displayVersion(version)).toBe(shown);
});
