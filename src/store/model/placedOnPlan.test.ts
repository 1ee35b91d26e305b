/*
 * Drives the editor store through placing devices and racks on the plans and elevations of two
 * floors, and checks where their components end up. Placing on a plan takes two calls: one names
 * the item and the plan, the next gives the point. The results are mostly read as component
 * counts, plans first and elevations after them.
 */
import { beforeEach, expect, test } from "vitest";
import { place } from "../../../tests/fixtures/markedWalls";
import { attachedTo } from "../../physical/model/components/attachments";
import { editorStore } from "../editorStore";
import { devicePlaces } from "./drawingPlaces";

/**
 * Called afresh for each read, so that a check sees the state after the last action.
 */
const store = editorStore.getState;
const plans = () => store().scene.planDocuments ?? [];
const elevations = () => store().scene.wallElevations ?? [];

let deviceId: string;
beforeEach(() => {
  // The tests share one store and pick plans and elevations by index, so each starts from a new
  // project.
  store().newProject("Hall");
  deviceId = store().addBlankSchematicDevice();
});

/** The first floor marks the wall of its room, and the second one, if it does, the same or its own. */
function markFloors(second?: "own" | "same"): [first: string, second: string] {
  const floors = [plans()[0]?.id ?? "", store().addPlanDocument("Floor 2")] as const;
  const wall = { center: { x: 0, y: 0 }, bearingDeg: 0, width: 120 };
  // Without `second` only the first floor gets a tag, and `other` is undefined.
  const [tag, other] = floors
    .slice(0, second ? 2 : 1)
    .map((id) => store().placePlanWallTag({ ...wall, planDocumentId: id, viewKind: "elevation" }));
  // The second tag first gets an elevation of its own, which stays behind empty after the change.
  // That is the last 0 in [1, 1, 1, 0].
  if (other && second === "same") {
    store().assignPlanWallTagElevation(other.tagId, tag?.wallElevationId ?? "");
  }
  return [...floors];
}

/** How many things stand on each plan, and then on each elevation */
const counts = () => [...plans(), ...elevations()].map(({ components }) => components.length);

// With a wall of its own, [0, 1, 0, 1] means that the first plan and its elevation are empty,
// while the second plan and its elevation hold the device.
test.each([
  ["that marks no wall", undefined, [0, 1, 0]],
  ["that marks a wall of its own", "own", [0, 1, 0, 1]],
  ["that marks the same wall, and so shows the same room", "same", [1, 1, 1, 0]],
] as const)("a device leaves its room for a floor %s", (_, wall, expected) => {
  const [first, second] = markFloors(wall);
  store().beginPlaceSchematicOnPlan(deviceId, first);
  store().placeSchematicAtPlanPoint(0, 5.5);
  store().beginPlaceSchematicOnPlan(deviceId, second);
  store().placeSchematicAtPlanPoint(20, 5.5);
  expect(counts()).toEqual(expected);
  // 20 is the x of the second click; the first was at 0.
  expect(place(plans()[1]?.components[0])[0]).toBe(20);
  expect(devicePlaces(store().scene, "schematic", { deviceId })[0]).toBeDefined();
});

test("a device leaves its room for a wall of another floor", () => {
  const [first] = markFloors("own");
  store().beginPlaceSchematicOnPlan(deviceId, first);
  store().placeSchematicAtPlanPoint(0, 5.5);
  store().placeSchematicOnElevation(deviceId, elevations()[1]?.id);
  // No plan was clicked the second time: placing on the elevation alone brings the device to the
  // second plan, too.
  expect(counts()).toEqual([0, 1, 0, 1]);
});

test("what stands out in the room stays there when another of its walls is to show it", () => {
  const [first] = markFloors();
  const side = { center: { x: 60, y: 60 }, bearingDeg: 90, width: 120 };
  store().placePlanWallTag({ ...side, planDocumentId: first, viewKind: "elevation" });
  store().openDrawing("plan", first);
  const speaker = store().addComponentFromPartAt("jbl-control-26ct", { view: "plan", u: 0, v: 50 });
  const before = place(plans()[0]?.components[0]);
  // Both elevations are asked for in turn, and the speaker ends on the last one only, with its
  // place on the plan unchanged.
  for (const { id } of elevations()) store().placeComponentOnElevation(speaker ?? "", id);
  expect(counts()).toEqual([1, 0, 0, 1]);
  expect(place(plans()[0]?.components[0])).toEqual(before);
});

test.each([
  ["to a wall there", "own"],
  ["onto an elevation of its own", undefined],
] as const)("a rack comes to another floor with its equipment, %s", (_, wall) => {
  const [, second] = markFloors(wall);
  store().openDrawing("elevation", elevations()[0]?.id ?? "");
  const rackId = store().addComponentFromPart("ma-bgr-2527") ?? "";
  store().placeSchematicDeviceInRack(store().addSchematicDevice("qsys-core-8-flex") ?? "", rackId);
  store().beginPlaceComponentOnPlan(rackId, second);
  store().placeSchematicAtPlanPoint(20, 15);
  // The 2 counts the rack and the device mounted in it; the plan shows the rack alone. The second
  // elevation is there even when only the first floor was marked.
  expect(counts()).toEqual([0, 1, 0, 2]);
  expect(elevations()[1]?.components[1]?.rackMount?.rackId).toBe(rackId);
  expect(place(plans()[1]?.components[0]).slice(0, 2)).toEqual([20, 15]);
});

test("what is attached to a rack on its plan stays there when the rack goes to another floor", () => {
  const [first, second] = markFloors();
  store().openDrawing("plan", first);
  const [rackId = "", speakerId = ""] = (["ma-bgr-2527", "jbl-control-26ct"] as const).map(
    (part, i) => store().addComponentFromPartAt(part, { view: "plan", u: 40 * i, v: 16 }) ?? "",
  );
  // Looks the item up again at each call, so the last check sees the speaker as it is after the
  // rack has gone.
  const onPlan = (id: string) => plans()[0]?.components.find((item) => item.id === id);
  const [rack, speaker] = [onPlan(rackId), onPlan(speakerId)];
  // Taken before the attaching, so the final comparison covers that step as well as the move.
  const before = place(speaker);
  if (!rack || !speaker) throw new Error("The plan lacks them.");
  store().updatePlacement(speakerId, attachedTo(rack, speaker, plans()[0]?.components ?? []));
  store().beginPlaceComponentOnPlan(rackId, second);
  store().placeSchematicAtPlanPoint(20, 15);
  expect(counts()).toEqual([1, 1, 1]);
  expect(place(onPlan(speakerId))).toEqual(before);
});
