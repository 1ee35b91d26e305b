/*
 * Checks the names users read for racks and rack items, by driving the shared editor store and
 * reading its scene back. Each test starts from a new project with the elevation in front, and the
 * helpers call the store anew, so that they see the scene after the latest edit.
 */
import { beforeEach, expect, test } from "vitest";
import { libraryState } from "../../library/services/libraryState";
import { projectRacks } from "../../physical/model/racks/projectRacks";
import { editorStore } from "../editorStore";
import { rackItemKindLabel, rackNameInProject } from "./drawingPlaces";

const store = editorStore.getState;

beforeEach(() => {
  store().newProject("Hall");
  store().setActiveView("elevation");
});

const addPart = (partId: string, u: number) =>
  store().addComponentFromPartAt(partId, { view: "elevation", u, v: 20 }) ?? "";

function rackNames(): string[] {
  const { scene } = store();
  return projectRacks(scene).map((rack) => rackNameInProject(scene, rack));
}

test("racks of one model are told apart by their elevation and their order on it", () => {
  addPart("ma-bgr-2527", 100);
  expect(rackNames()).toEqual(["BGR-2527 (25RU)"]);
  addPart("ma-bgr-2527", 0);
  // Numbers run from the left, not in order of adding: the first rack, at 100, becomes #2 once
  // another stands at 0.
  expect(rackNames()).toEqual(["BGR-2527 (25RU) #2", "BGR-2527 (25RU) #1"]);
  const stage = store().addWallElevation({ name: "Stage" });
  store().setActiveWallElevationId(stage);
  addPart("ma-bgr-2527", 0);
  // The rack on Stage is alone there, so it gets its elevation but no number.
  expect(rackNames()).toEqual([
    "BGR-2527 (25RU), B · Stage",
    "BGR-2527 (25RU) #2, A · Hall",
    "BGR-2527 (25RU) #1, A · Hall",
  ]);
});

test("a rack item is called by its kind of equipment, and only a blank panel a blank panel", () => {
  const rack = addPart("ma-bgr-2527", 0);
  const panel = addPart("blank-ru", 0);
  const amplifier = addPart("qsys-core-8-flex", 0);
  const device = store().addSchematicDevice("legacy:switcher") ?? "";
  store().setSchematicDeviceRu(device, "1");
  store().placeSchematicDeviceInRack(device, rack, { startRu: 20, railSlot: 0 });
  const items = () => store().scene.components.filter(({ kind }) => kind === "rackItem");
  const kinds = () => items().map((item) => rackItemKindLabel(store().scene, item, libraryState()));
  // The switcher's kind comes from its linked device's role; the DSP has no device, so its
  // product's role tells.
  expect(kinds()).toEqual(["Blank panel", "DSP", "Switcher / Matrix"]);
  // Placing the device creates the third item, whose id isn't known beforehand.
  expect(items().map(({ id }) => id)).toMatchObject([panel, amplifier, expect.anything()]);
  store().addWallElevation({ name: "Copy", seedFromActive: true });
  expect(kinds()).toEqual(["Blank panel", "DSP", "Switcher / Matrix"]);
});
