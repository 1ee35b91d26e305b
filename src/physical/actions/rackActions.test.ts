/*
 * Runs rack editing through the real editor store: changing a rack's height and depth, growing and
 * dragging its items, and removing it. Before each test the shared store gets a new project with
 * one 25 RU rack and three narrow panels, so tests don't build on each other. Setup partly writes
 * straight into the scene with commitScene, while the behaviour under test goes through store
 * actions. Results are read back from the scene, the user message and the undo history.
 */
import { beforeEach, describe, expect, test } from "vitest";
import type { AnchorName, SceneComponent } from "../../foundations/model/scene";
import { elevationPartById } from "../../library/model/parts/elevationParts";
import { libraryState } from "../../library/services/libraryState";
import { commitScene } from "../../store/commit";
import { editorStore } from "../../store/editorStore";
import { setRackUnits } from "../model/racks/rackItems";
import { firstFreeRackPlacement } from "../model/racks/rackOccupancy";
import { placeRackItem } from "../model/racks/rackPlacement";
import { applyRackSize } from "../model/racks/rackResizing";
import { resolvePlacements } from "../model/solver/placements";

/**
 * The getter, not a state: it is called anew for each read, since a state held in a variable
 * wouldn't show later changes.
 */
const store = editorStore.getState;
const find = (id: string) => store().scene.components.find((component) => component.id === id);

function place(id: string, kind: SceneComponent["kind"], size: SceneComponent["size"]) {
  // Half the depth and half the height put the back at y 0 and the bottom on the floor at z 0.
  const placement = { type: "absolute" as const, pos: { x: 0, y: size.d / 2, z: size.h / 2 } };
  return { id, kind, size: { ...size }, placement };
}

/** A rack on the floor with two half-width panels and one of a third, each where there is room. */
beforeEach(() => {
  store().newProject("Hall");
  commitScene(editorStore.setState, store, "front", (scene) => {
    const rack: SceneComponent = place("rack", "rack", { w: 23, d: 27, h: 47.875 });
    applyRackSize(rack, { series: "bgr", ru: 25 });
    scene.components.push(rack);
    for (const partId of ["blank-ru-half", "blank-ru-half", "blank-ru-third"]) {
      const part = elevationPartById(partId, libraryState());
      if (!part) throw new Error(partId);
      // The rack is already in the list, so the ids run from item-1 to item-3.
      const item: SceneComponent = place(`item-${scene.components.length}`, "rackItem", part.size);
      setRackUnits(item, 1, part.railSpan);
      // Searched before the item joins the scene, so it can't be in its own way. The two halves
      // share unit 1, and the third goes to unit 2.
      const free = firstFreeRackPlacement(scene, rack, { ru: 1, railSpan: part.railSpan });
      if (free) item.rackMount = { rackId: "rack", ...free, railSpan: part.railSpan ?? 12 };
      scene.components.push(item);
      // Looks the item up by id, so it must come after the push.
      placeRackItem(scene, item.id);
    }
  });
});

function offsets() {
  return ["item-1", "item-2", "item-3"].map((id) => {
    const placement = find(id)?.placement;
    if (placement?.type !== "relative") return null;
    const { x, y, z } = placement.offset;
    // Three decimals are enough to compare thirds: -9.5 + 19/6 becomes -6.333.
    return [x, y, z].map((value) => Math.round(value * 1000) / 1000);
  });
}

test("a taller rack stands where it stood, and its items keep their units", () => {
  // Offsets run from the rack's centre. Unit 1 of 25 lies at -25 × 1.75 / 2 + 0.875 = -21, and
  // unit 2 is 1.75 higher, at -19.25.
  expect(offsets()).toEqual([
    [-4.75, 11.005, -21],
    [4.75, 11.005, -21],
    [-6.333, 11.005, -19.25],
  ]);
  const mounts = ["item-1", "item-2", "item-3"].map((id) => find(id)?.rackMount);

  store().setRackConfig("rack", 41);
  expect(find("rack")).toMatchObject({
    label: "BGR-4127",
    placement: { pos: { x: 0, y: 13.5, z: 37.9375 } },
  });
  // 16 more units add 28 to the height, so the centre rises by 14. The offsets drop by the same
  // 14, and the items stay at their height above the floor.
  expect(offsets().map((offset) => offset?.[2])).toEqual([-35, -35, -33.25]);
  expect(["item-1", "item-2", "item-3"].map((id) => find(id)?.rackMount)).toEqual(mounts);

  // A single undo takes back the rack's size together with the offsets of its items.
  store().undo();
  expect(find("rack")?.label).toBe("BGR-2527");
  expect(offsets()[0]).toEqual([-4.75, 11.005, -21]);

  // A label typed by the user survives the next resize, while the model still follows the height.
  store().updateComponent("rack", { label: "Rack A" });
  store().setRackConfig("rack", 45);
  expect(find("rack")).toMatchObject({ label: "Rack A", model: "BGR-4527" });

  const steps = store().past.length;
  // A height of 39 is turned down, and a refused change must not leave an undo step.
  store().setRackConfig("rack", 39);
  expect(store().past).toHaveLength(steps);
});

test("another height leaves the rack as deep as it was, and its items in their order", () => {
  store().setRackConfig("rack", 41, 32);
  const items = ["item-1", "item-3", "item-2"];
  commitScene(editorStore.setState, store, "front", (scene) => {
    // From bottom to top the order is now item-1, item-3, item-2, which differs from their order
    // in the scene.
    for (const [i, startRu] of [3, 37, 40].entries()) {
      const mount = scene.components.find(({ id }) => id === items[i])?.rackMount;
      if (mount) mount.startRu = startRu;
      placeRackItem(scene, items[i] ?? "");
    }
  });
  store().setRackItemRuCount("item-3", 2);
  // No depth is given, so 32 has to stay. Unit 3 still exists; item-2 goes down to the top unit,
  // 25, and the two-unit item-3 to 23 and 24 right below it.
  store().setRackConfig("rack", 25);
  expect(find("rack")?.size.d).toBe(32);
  expect(items.map((id) => find(id)?.rackMount?.startRu)).toEqual([3, 23, 25]);
});

test("another height moves what hangs on top of the rack, but nothing that hangs beside it", () => {
  const hang = (refAnchor: AnchorName, selfAnchor: AnchorName, x: number) => {
    const id = store().addComponentFromPartAt("samsung-qb55c", { view: "elevation", u: 60, v: 48 });
    const offset = { x, y: 0, z: 0 };
    const placement = { type: "relative", ref: "rack", refAnchor, selfAnchor, offset } as const;
    store().updatePlacement(id ?? "", placement);
    return id ?? "";
  };
  // The first is tied to the rack's centre, which rises by 14 when the rack grows. With an
  // unchanged offset it would rise too.
  const ids = [hang("center", "center", 60), hang("top", "bottom", 0)];
  const heights = () => {
    const { boxes } = resolvePlacements(store().scene);
    return ids.map((id) => boxes.get(id)?.min.z ?? 0);
  };
  const [beside = 0] = heights();
  store().setRackConfig("rack", 41);
  // The rack stands on the floor, so the bottom of what sits on top equals the rack's new height.
  expect(heights()).toEqual([beside, find("rack")?.size.h]);
});

test("a rack resized on the plan is the same model on its wall, and still stands against it", () => {
  store().placePlanWallTag({
    planDocumentId: store().scene.planDocuments?.[0]?.id ?? "",
    ...{ center: { x: 0, y: 0 }, bearingDeg: 0, width: 120, viewKind: "elevation" },
  });
  const tagId = store().selectedPlanWallTagId ?? "";
  // The viewer stands below the wall.
  store().updatePlanWallTag(tagId, { bubbleOffset: { x: 0, y: -60 } });
  store().setActiveView("elevation");
  // 13.5 is half of the depth 27, which puts the back of the rack at y 0, on the wall.
  const before = { x: 0, y: 13.5, z: 23.9375 };
  store().updatePlacement("rack", { type: "absolute", pos: before });
  store().setActiveView("plan");
  store().setRackConfig("plan-from-rack", 41, 32);
  // At depth 32 the centre moves to 16, so the back stays at y 0.
  expect(find("rack")).toMatchObject({ model: "BGR-4132", placement: { pos: { y: 16 } } });
  expect(find("item-3")?.rackMount).toMatchObject({ rackId: "rack", startRu: 2 });
  const onPlan = store().scene.planDocuments?.[0]?.components[0];
  expect(onPlan).toMatchObject({ label: "BGR-4132", size: { d: 32 } });
  // The plan's y runs the other way from the elevation's depth here, hence the minus sign.
  expect(onPlan?.placement.type === "absolute" && onPlan.placement.pos.y).toBeCloseTo(-16);

  const inMiddle = store().addComponentFromPartAt("ma-bgr-2527", { view: "plan", u: 0, v: 300 });
  store().setRackConfig(inMiddle ?? "", 41, 32);
  const [, free] = store().scene.planDocuments?.[0]?.components ?? [];
  // With no wall behind it, the rack keeps its centre at 300 when its depth is changed.
  expect(free).toMatchObject({ size: { d: 32 }, placement: { pos: { y: 300 } } });
});

test("a panel grows in place, with a line for each unit", () => {
  store().setRackItemRuCount("item-3", 3);
  // Three units of 1.75 make 5.25; the first unit stays 2, so the panel grows upwards.
  expect(find("item-3")).toMatchObject({
    size: { w: 19 / 3, h: 5.25 },
    labelLines: ["EMPTY", "", ""],
    rackMount: { startRu: 2, railSpan: 4 },
  });
  store().setRackItemLabelLine("item-3", 2, "Amp");
  expect(find("item-3")?.labelLines).toEqual(["EMPTY", "", "Amp"]);

  const steps = store().past.length;
  store().setRackItemLabelLine("item-3", 3, "Too far");
  store().setRackConfig("item-3", 41);
  expect(store().past).toHaveLength(steps);
});

test("a drag with its drop is one undo step, also when it pushes others", () => {
  // The box of item-1 as it stands in unit 1, from its lower left corner.
  const start = { x: -9.5, y: 2.0625, w: 9.5, h: 1.75 };
  const steps = store().past.length;
  store().beginChange();
  const item = { id: "item-1", start, mount: find("item-1")?.rackMount };
  // Each dv counts from the start, not from the step before, so the drag ends 1.75 up: exactly one
  // unit.
  for (const dv of [0.5, 1.2, 1.75]) {
    store().dragRackItemsFromStart([item], { du: 0, dv, snapDistance: 0.3 });
  }
  // Comes before endChange, so that the drop falls into the same undo step as the drag.
  store().snapRackItemMounts([item]);
  store().endChange();
  expect(find("item-1")?.rackMount).toMatchObject({ startRu: 2, railSlot: 0 });
  // item-1 now takes the left half of unit 2, where item-3 stood, and pushes it up to unit 3.
  expect(find("item-3")?.rackMount).toMatchObject({ startRu: 3 });
  expect(store().past).toHaveLength(steps + 1);
  store().undo();
  expect(find("item-3")?.rackMount).toMatchObject({ startRu: 2 });
});

test("what stood in a removed rack stays where it was, and can be moved from there", () => {
  const centers = () =>
    ["item-1", "item-2", "item-3"].map(
      (id) => resolvePlacements(store().scene).boxes.get(id)?.center,
    );
  const before = centers();
  store().removeComponent("rack");
  // The items were placed relative to the rack, so their positions have to survive without it.
  expect(centers()).toEqual(before);
  store().dragBy("item-1", { view: "elevation", du: 5, dv: 2 });
  expect(centers()[0]).toMatchObject({ x: (before[0]?.x ?? 0) + 5, z: (before[0]?.z ?? 0) + 2 });
});

describe("a full rack", () => {
  const startsOf = () =>
    store()
      .scene.components.flatMap(({ rackMount }) => rackMount?.startRu ?? [])
      .sort((a, b) => a - b);
  const fill = (count: number) => {
    store().select("rack");
    for (let i = 0; i < count; i++) {
      store().addComponentFromPart("blank-ru");
      // Selects the rack again, so that the next panel is added with the rack selected, like the
      // first.
      store().select("rack");
    }
  };

  test("isn't cut below what stands in it, and says how much is missing", () => {
    // Units 1 and 2 hold the narrow panels, so 21 full-width ones fill 3 to 23. That makes 23
    // units in use, 4 more than 19.
    fill(21);
    const { past } = store();
    store().setRackConfig("rack", 19);
    expect(store().userMessage).toBe(
      "The equipment doesn't fit into BGR-1927 (19RU): 4 RU are missing.",
    );
    // Compares identity, not just length: the refused change must leave the history array itself
    // untouched.
    expect(store().past).toBe(past);
    // What stood above finds a place further down.
    for (const { id, rackMount } of store().scene.components) {
      // Four panels fewer leave 17, which with units 1 and 2 fill all 19 units.
      if ([5, 6, 7, 8].includes(rackMount?.startRu ?? 0)) store().removeComponent(id);
    }
    store().setRackConfig("rack", 19);
    expect(startsOf()).toEqual([1, 1, 2, ...Array.from({ length: 17 }, (_, i) => i + 3)]);
  });

  test("isn't cut from a plan either, which shows it closed", () => {
    fill(21);
    const planDocumentId = store().scene.planDocuments?.[0]?.id ?? "";
    const wall = { viewKind: "elevation", center: { x: 0, y: 0 }, bearingDeg: 0 } as const;
    store().placePlanWallTag({ planDocumentId, ...wall, width: 120 });
    store().setActiveView("plan");
    store().setRackConfig("plan-from-rack", 19);
    expect(store().userMessage).toMatch(/: 4 RU are missing\.$/);
    expect(find("rack")?.ruCount).toBe(25);
  });

  test("says what is missing for several high panels together", () => {
    fill(3);
    const high = store().scene.components.flatMap(({ id, ruCount }) =>
      ["rack", "item-1", "item-2", "item-3"].includes(id) || ruCount !== 1 ? [] : id,
    );
    // Grows the panel added last first. flatMap made a new array, so reversing it in place doesn't
    // reorder the scene.
    for (const id of high.reverse()) store().setRackItemRuCount(id, 7);
    store().setRackConfig("rack", 19);
    expect(store().userMessage).toMatch(/: 5 RU are missing\.$/);
  });

  test("has no room for a higher panel", () => {
    fill(21);
    store().setRackItemRuCount("item-3", 4);
    // The longest free run is units 24 and 25, two short of the four asked for.
    expect(store().userMessage).toMatch(/: 2 RU are missing\.$/);
    store().setRackItemRuCount("item-3", 2);
    // Two units fit into that run, so the panel leaves unit 2, where the one above blocks it, and
    // moves to 24.
    expect(find("item-3")).toMatchObject({ ruCount: 2, rackMount: { startRu: 24 } });
  });
});
