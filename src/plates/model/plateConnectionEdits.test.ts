/*
 * Checks which names follow a change of face: automatic ones are replaced, typed ones stay.
 */
import { expect, test } from "vitest";
import type { WallplateConnection } from "../../foundations/model/scene";
import { builtInStandards } from "../../signals/model/standards/defaultStandards";
import { applyPlateConnectionEdit } from "./plateConnectionEdits";
import { newWallplate } from "./plateVersions";

test.each([
  ["HDMI", "BNC 2"],
  ["HDMI 3", "BNC 2"],
  ["Lectern", "Lectern"],
])("with another face, the text %s becomes %s", (name, expected) => {
  // The other insert has no name but already counts as a BNC, so the changed one gets number 2.
  // "Lectern" doesn't match the HDMI label, with or without a number.
  const insert = { signal: "video", x: 1, y: 1 };
  const changed: WallplateConnection = { ...insert, id: "a", face: "hdmi", format: "hdmi", name };
  const other: WallplateConnection = { ...insert, id: "b", face: "bnc", format: "sdi", name: "" };
  const plate = { ...newWallplate("p"), connections: [changed, other] };
  applyPlateConnectionEdit(changed, { face: "bnc" }, { plate, standards: builtInStandards });
  expect(changed.name).toBe(expected);
});
