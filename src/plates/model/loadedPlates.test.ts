/*
 * Checks how untyped stored data becomes wall plates and inserts, with the built-in standards
 * supplying the usual signals and formats. The two wrappers fix those standards, so the cases
 * differ in the stored value alone.
 */
import { expect, test } from "vitest";
import { builtInStandards } from "../../signals/model/standards/defaultStandards";
import * as loaded from "./loadedPlates";

const readWallplates = (value: unknown) => loaded.readWallplates(value, builtInStandards);
const readPlateConnections = (value: unknown) =>
  loaded.readPlateConnections(value, builtInStandards);

test("a plate without usable versions gets one that holds its own content", () => {
  // The id is trimmed, the numeric name and the unknown type fall back to defaults, and the two
  // entries without an id vanish.
  const [plate, ...others] = readWallplates([
    { id: " wp ", name: 7, plateType: "9-gang", connections: [{ id: "a", face: "rca" }] },
    { name: "no id" },
    null,
  ]);
  expect(others).toEqual([]);
  expect(plate).toMatchObject({
    id: "wp",
    name: "Wall plate",
    plateType: "1-gang",
    currentVersionId: "platever-1",
    versions: [{ id: "platever-1", label: "Version 1", connections: [{ id: "a" }] }],
  });
  // Identity, not equality: the current version shares the plate's own array.
  expect(plate?.versions[0]?.connections).toBe(plate?.connections);
});

test("the plate's own content wins over that of its current version", () => {
  // No version is called "gone", so v1 becomes current and its 3-gang content is overwritten by
  // the plate's.
  const stored = {
    id: "wp",
    plateType: "2-gang",
    connections: [],
    versions: [{ id: "v1", plateType: "3-gang", connections: [{ id: "old" }] }, { id: "v2" }],
    currentVersionId: "gone",
  };
  const [plate] = readWallplates([stored]);
  expect(plate).toMatchObject({ plateType: "2-gang", connections: [], currentVersionId: "v1" });
  expect(plate?.versions).toMatchObject([{ plateType: "2-gang", connections: [] }, { id: "v2" }]);
});

test.each([
  [{ face: "speakon" }, { face: "blank", format: "blank", signal: "control" }],
  [
    { face: "decora", format: "sdi", signal: "video" },
    { face: "decora", format: "", signal: "" },
  ],
  [
    { face: "rca", format: " ", x: "1", y: 2 },
    { format: "analog-audio", x: 1.2, y: 2 },
  ],
])("an insert stored as %j reads %j", (stored, expected) => {
  // An unknown face turns blank, a decora insert loses its signal and format, and the text "1" is
  // no number, so x becomes 1.2.
  expect(readPlateConnections([{ id: "a", ...stored }])).toMatchObject([expected]);
});

test("default and impossible looks are not kept", () => {
  const looks = { nameSize: 12, nameSide: "bottom", rotation: 45, shell: "gold", groupId: " " };
  const [insert] = readPlateConnections([{ id: "a", face: "rca", ...looks }]);
  // Object.keys would also list keys holding undefined, so this proves that the fields are absent.
  expect(Object.keys(insert ?? {})).toEqual(["id", "name", "signal", "format", "face", "x", "y"]);
});
