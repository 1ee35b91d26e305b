/*
 * Builds racks in memory, mounts items in them and checks where placing, dragging and dropping
 * leave those items. A scene starts with one rack; adding an item gives it a mount and lets
 * `placeRackItem` settle it, and the mounts are read back as short strings. The drag tests pass an
 * item's start and the whole move since then: `dragRackItems` writes the held position, and
 * `dropRackItems` then makes the others give way. Scenes are changed in place, so later steps of a
 * test build on earlier ones.
 */
import { describe, expect, test } from "vitest";
import type { SceneComponent } from "../../../foundations/model/scene";
import type { RackSeries } from "../../../library/model/parts/rackCatalogue";
import { resolvePlacements } from "../solver/placements";
import { setRackUnits } from "./rackItems";
import { canPlaceInRack, firstFreeRackPlacement, mountedItems } from "./rackOccupancy";
import { dragRackItems, dropRackItems, placeRackItem, rackDropPreview } from "./rackPlacement";
import { elevationRectOfBox } from "./rackPositions";
import { applyRackSize } from "./rackResizing";

function component(id: string, kind: SceneComponent["kind"]): SceneComponent {
  const placement = { type: "absolute" as const, pos: { x: 0, y: 0, z: 0 } };
  return { id, kind, size: { w: 19, d: 10, h: 1.75 }, placement };
}

/**
 * The size has to be applied first, because the placement takes half the depth and half the height
 * from it to stand the rack on the floor at x 0.
 */
function rackScene(series: RackSeries, ru: number) {
  const rack = component("rack", "rack");
  applyRackSize(rack, { series, ru });
  rack.placement = { type: "absolute", pos: { x: 0, y: rack.size.d / 2, z: rack.size.h / 2 } };
  const scene = { components: [rack] };

  /** Mounts an item at a unit, else at the first free one. */
  function add(id: string, ru = 1, railSpan = 12, at = {}) {
    // Order matters here: the free place is looked up before the item joins the scene, so it can't
    // be in its own way, and the item must be in the scene before `placeRackItem` looks for its
    // id. In the mount, `at` overrides the free place, which overrides unit 1, slot 0.
    const item = component(id, "rackItem");
    setRackUnits(item, ru, railSpan);
    const free = firstFreeRackPlacement(scene, rack, { ru, railSpan });
    item.rackMount = { rackId: "rack", startRu: 1, railSlot: 0, ...free, ...at, railSpan };
    scene.components.push(item);
    placeRackItem(scene, id);
  }
  // Only undefined parts are dropped, so slot 0 still shows: "2/0" in a plain rack, "base/1/0" in
  // a sectional one.
  const places = () =>
    Object.fromEntries(
      mountedItems(scene, "rack").map((item) => [
        item.id,
        [item.srZone, item.startRu, item.railSlot].filter((value) => value !== undefined).join("/"),
      ]),
    );
  return { scene, rack, add, places };
}

describe("a free place", () => {
  test("narrow items fill a row from the left, and share it with their own width only", () => {
    // The first half takes slots 0 to 5 of unit 1. The third differs in width, so it can't use the
    // rest of that row and goes to unit 2, while the second half fits at slot 6 of unit 1.
    const { scene, rack, add, places } = rackScene("bgr", 25);
    add("half-1", 1, 6);
    add("third", 1, 4);
    add("half-2", 1, 6);
    expect(places()).toEqual({ "half-1": "1/0", third: "2/0", "half-2": "1/6" });
    const at = (startRu: number, railSlot: number, railSpan: number) =>
      canPlaceInRack(scene, rack, { ru: 1, railSpan, startRu, railSlot });
    // Unit 2 holds a third at slot 0, so another third fits at slot 4 but a half doesn't fit at
    // all. Unit 3 is empty, yet a third can't begin at slot 6, where a half can. Unit 26 is above
    // the rack.
    expect([at(2, 4, 4), at(2, 6, 6), at(3, 6, 4), at(3, 6, 6), at(26, 0, 12)]).toEqual([
      true,
      false,
      false,
      true,
      false,
    ]);
  });

  test("a sectional rack fills its base first; an item stays in the zone that it was given", () => {
    const { add, places } = rackScene("sr", 24);
    for (const id of ["a", "b", "c"]) add(id, 2);
    // Lower places are still free, but an item's own unit comes first in the search when nothing
    // blocks it, so this one stays at top unit 2.
    add("d", 2, 12, { srZone: "top", startRu: 2 });
    expect(places()).toEqual({
      a: "base/1/0",
      b: "base/3/0",
      c: "center/1/0",
      d: "top/2/0",
    });
  });

  test("what grows in a full zone goes to another one that has room", () => {
    const { scene, add, places } = rackScene("sr", 24);
    add("low", 2);
    add("grown", 1);
    add("next", 1);
    // Growing from 1 unit to 3 would take base units 3 to 5, and `next` sits in 4. No other run of
    // three is free in the base, so the item goes to the center zone and `next` stays put.
    const grown = scene.components.find(({ id }) => id === "grown");
    if (grown) setRackUnits(grown, 3, 12);
    placeRackItem(scene, "grown");
    expect(places()).toEqual({ low: "base/1/0", grown: "center/1/0", next: "base/4/0" });
  });

  test("a full rack still takes an item, and one without racks does not", () => {
    // One item fills all 8 units, so the second finds no free range and is laid over it. Slicing
    // off the first component removes the rack, which leaves nothing to mount into.
    const { scene, add, places } = rackScene("ewr", 8);
    add("all", 8);
    add("more", 1, 12, { startRu: 3 });
    expect(places().more).toBeDefined();
    expect(placeRackItem({ components: scene.components.slice(1) }, "more")).toBe(false);
  });
});

describe("dragging", () => {
  const firstUnit = 2.0625;
  // Bottom height of a unit in the 25-unit rack: unit 3 begins at 2.0625 + 2 × 1.75 = 5.5625.
  const bottomOf = (ru: number) => firstUnit + (ru - 1) * 1.75;
  /** An item held at its middle, in the rack's own middle unless it is a narrow one */
  const heldAt = (id: string, startRu: number, x = 0) => ({
    ...{ id, mount: { rackId: "rack", startRu, railSlot: 0, railSpan: 12 } },
    start: { x, y: bottomOf(startRu), w: 0, h: 1.75 },
  });
  const upBy = (dv: number, snapDistance = 0.5) => ({ du: 0, dv, snapDistance });

  test("an item jumps into a near slot, and else follows the pointer", () => {
    const { scene, add, places } = rackScene("bgr", 25);
    add("a");
    // Both calls measure from the same start, so the moves don't add up. The item is held 0.4
    // above the bottom of unit 2: a snap distance of 0.25 leaves it hanging there, 0.5 pulls it
    // in.
    const bottomAfter = (snapDistance: number) => {
      dragRackItems(scene, [heldAt("a", 1)], upBy(1.75 + 0.4, snapDistance));
      return resolvePlacements(scene).boxes.get("a")?.min.z;
    };
    expect(bottomAfter(0.25)).toBeCloseTo(bottomOf(2) + 0.4);
    expect(bottomAfter(0.5)).toBeCloseTo(bottomOf(2));
    expect(places()).toEqual({ a: "2/0" });
  });

  test.each([
    ["up", 1, 3, { a: "3/0", b: "1/0", c: "2/0" }],
    ["down", 3, 1, { c: "1/0", a: "2/0", b: "3/0" }],
  ])("dropped further %s, others move into the room that it left", (_, from, to, expected) => {
    const { scene, add, places } = rackScene("bgr", 25);
    for (const id of ["a", "b", "c"]) add(id);
    const item = heldAt(from === 1 ? "a" : "c", from);
    const move = upBy(bottomOf(to) - bottomOf(from));
    // The preview works on the scene before the drag and changes nothing in it. Its unit must
    // match where the later drop puts the item.
    const preview = rackDropPreview(scene, item.id, { items: [item], move });
    expect(preview).toMatchObject({ startRu: to, willPushOthers: true });
    dragRackItems(scene, [item], move);
    expect(dropRackItems(scene, [item])).toBeNull();
    expect(places()).toEqual(expected);
  });

  test("a half dropped onto a half slides beside it; onto another width, it takes the row", () => {
    const { scene, add, places } = rackScene("bgr", 25);
    add("half", 1, 6);
    add("third", 1, 4, { startRu: 2, railSlot: 8 });
    add("moved", 1, 6, { startRu: 5, railSlot: 0 });
    // `from` must be the unit where the item stands now, hence 1 in the second call. The pointer
    // stays over the left half, so slot 6 in the first result comes from the drop, not from the
    // drag.
    const dropAt = (ru: number, from: number) => {
      const item = heldAt("moved", from, -4.75);
      dragRackItems(scene, [item], upBy(bottomOf(ru) - bottomOf(from)));
      dropRackItems(scene, [item]);
      return places();
    };
    expect(dropAt(1, 5)).toEqual({ half: "1/0", third: "2/8", moved: "1/6" });
    expect(dropAt(2, 1)).toEqual({ half: "1/0", third: "3/8", moved: "2/0" });
  });
});

/** From the bottom, a letter for each unit that an item takes: "AA.b" is AA below a free unit. */
test.each([
  { name: "up, others go where there is room", rack: "AAbCCDD.", drag: "A", by: 2, to: ".bAACCDD" },
  { name: "several stay in their order", rack: "abcdefgh", drag: "abcd", by: 2, to: "efabcdgh" },
  {
    name: "several keep their distances at the top",
    rack: "a.b..c..",
    drag: "ab",
    by: 9,
    to: "....ca.b",
  },
  { name: "what has no room goes back", rack: "aBBCCDDe", drag: "a", by: 1, to: null },
])("dropped, $name", ({ rack, drag, by, to }) => {
  const { scene, add } = rackScene("ewr", 8);
  for (const id of new Set(rack.replaceAll(".", ""))) {
    // The count of a letter is its height and its first position its unit: in "AAbCCDD.", C takes
    // 2 units from unit 4.
    add(id, rack.split(id).length - 1, 12, { startRu: rack.indexOf(id) + 1 });
  }
  const { boxes } = resolvePlacements(scene);
  // Starts are collected before the drag. Mounting replaces an item's mount object instead of
  // editing it, so the one kept here still tells where the drag began.
  const items = scene.components.flatMap(({ id, rackMount: mount }) => {
    const box = boxes.get(id);
    return drag.includes(id) && box ? [{ id, mount, start: elevationRectOfBox(box) }] : [];
  });
  dragRackItems(scene, items, { du: 0, dv: by * 1.75, snapDistance: 0.5 });
  const refusal = dropRackItems(scene, items);
  const units = Array.from({ length: 8 }, () => ".");
  for (const { id, startRu, ru } of mountedItems(scene, "rack"))
    units.fill(id, startRu - 1, startRu - 1 + ru);
  // A refused drop yields its sentence instead of the units, and a null `to` expects just that.
  expect(refusal ?? units.join("")).toEqual(to ?? expect.stringContaining("can't make room"));
});

test("a panel dragged over another rack goes into it, and stays in its own beside both", () => {
  const { scene, rack, add } = rackScene("bgr", 25);
  const other = { ...structuredClone(rack), id: "other" };
  if (other.placement.type === "absolute") other.placement.pos.x = 60;
  scene.components.push(other);
  add("amp");
  const dragBy = (du: number) => {
    // Without a mount in the start, the rack is found from the pointer or from the item's current
    // mount. At 30 the pointer is over neither rack, so the item stays in the one it entered last.
    const item = { id: "amp", start: { x: 0, y: 10, w: 0, h: 1.75 } };
    dragRackItems(scene, [item], { du, dv: 0, snapDistance: 2 });
    return scene.components.find(({ id }) => id === "amp");
  };
  expect(dragBy(58)).toMatchObject({ rackMount: { rackId: "other" }, placement: { ref: "other" } });
  expect(dragBy(30)?.rackMount?.rackId).toBe("other");
  expect(dragBy(3)?.rackMount?.rackId).toBe("rack");
});
