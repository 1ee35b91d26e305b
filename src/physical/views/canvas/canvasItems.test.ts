/*
 * Checks which item a press, a right click, a tool or a marquee means, and what is highlighted or
 * drawn beneath the rest. The cases run on small hand-made shapes whose positions decide the
 * answer, so the numbers matter more than the names. Where shapes overlap, their order in the list
 * is the drawing order, with later ones on top.
 */
import { expect, test } from "vitest";
import type { DrawPrimitive } from "../../../foundations/model/drawing/drawPrimitives";
import type {
  PlanDocument,
  SceneComponent,
  SceneConnection,
} from "../../../foundations/model/scene";
import {
  clickedItem,
  highlightedIds,
  itemAroundPoint,
  itemAtPoint,
  itemBeforeLabel,
  itemBeforeMarkup,
  itemNearPoint,
  marqueeHitOutlines,
  partShapes,
} from "./canvasItems";

/**
 * The from end doubles as the power source, so a wire named "a2" means that a feeds 2.
 */
function wire(id: string, from: string, to: string): SceneConnection {
  const ends = {
    from: { component: from, anchor: "right" },
    to: { component: to, anchor: "left" },
  } as const;
  return { id, kind: "power", powerSourceId: from, ...ends };
}
/**
 * Device 2 has two sources, a and b, while 3 hangs on c alone.
 */
const wires = [
  wire("a1", "a", "1"),
  wire("a2", "a", "2"),
  wire("b2", "b", "2"),
  wire("c3", "c", "3"),
];

// Selecting 2 leads to its sources a and b, and from a on to device 1. In the last case the source
// b is given, so c and its wire stay dark although 3 is selected.
test.each<[string, string[], string | null, string[]]>([
  ["one wire shows with both its ends", ["3"], null, ["3", "c", "c3"]],
  [
    "a device fed twice shows all that its sources feed",
    ["2"],
    null,
    ["1", "2", "a", "a1", "a2", "b", "b2"],
  ],
  ["a new wire shows only what its source feeds", ["3"], "b", ["2", "3", "b", "b2"]],
])("%s", (_, selected, source, highlighted) => {
  // Sorted, because the order of the highlighted ids carries no meaning.
  expect([...highlightedIds(selected, wires, source)].sort()).toEqual(highlighted);
});

/**
 * The cast allows components with only the fields a case needs.
 */
const component = (id: string, more = {}) => ({ id, kind: "generic", ...more }) as SceneComponent;
/**
 * A square of 10 at the top edge. The extra fields are spread last, so they can replace w, h or y.
 */
const box = (id: string, x: number, more = {}): DrawPrimitive => ({
  ...{ kind: "rect", id: `comp-${id}`, layer: "BOXES", componentId: id },
  ...{ x, y: 0, w: 10, h: 10, ...more },
});
/**
 * Runs level at v 5 from 10 to 40, then turns off to v 30.
 */
const conduit: DrawPrimitive = {
  ...{ kind: "polyline", id: "conn-c", layer: "CONDUIT", connectionId: "c" },
  points: [
    { u: 10, v: 5 },
    { u: 40, v: 5 },
    { u: 40, v: 30 },
  ],
};
/**
 * Across, left covers 0 to 10 and right 50 to 60, with the conduit between them.
 */
const shapes = [box("left", 0), box("right", 50), conduit];

// The wide frame ends at 52, so it touches right, which reaches 60, but doesn't hold it. It
// touches the conduit too, which is left out because items were found. The narrow frame, 20 to 25,
// meets only the conduit.
test.each<[string, { x: number; w: number }, boolean, string[]]>([
  ["to the right, only what lies inside", { x: -1, w: 53 }, true, ["left"]],
  ["to the left, all that it touches", { x: -1, w: 53 }, false, ["left", "right"]],
  ["conduits only where there are no items", { x: 20, w: 5 }, false, ["conn-c"]],
  ["inside the bend of a conduit there is nothing", { x: 20, w: 5 }, true, []],
])("a frame takes %s", (_, { x, w }, leftToRight, expected) => {
  const { items, links } = marqueeHitOutlines(shapes, {
    box: { x, y: -1, w, h: 12 },
    leftToRight,
  });
  expect([...items, ...links].map(({ id }) => id)).toEqual(expected);
});

test("a frame over an open drawing module leaves what is frozen", () => {
  // Reaches from -1 to 69 across and to 39 the other way, so it holds all three shapes; only the
  // id in the list may come back.
  const around = { box: { x: -1, y: -1, w: 70, h: 40 }, leftToRight: false };
  const { items, links } = marqueeHitOutlines(shapes, around, ["right"]);
  expect([...items, ...links].map(({ id }) => id)).toEqual(["right"]);
  // Now ends at 44, short of right at 50. It still meets left and the conduit, yet neither is
  // taken.
  const beside = { ...around, box: { ...around.box, w: 45 } };
  expect(marqueeHitOutlines(shapes, beside, ["right"])).toEqual({ items: [], links: [] });
});

test("the empty face of a display is the display; that of a mount's frame is not", () => {
  // The mount covers 2 to 6 and lies on top, so at u 3 both are met and the display has to win.
  const list = [
    box("display", 0, { passThroughFill: true }),
    box("mount", 2, { passThroughFill: true, hitOnly: true, w: 4 }),
  ];
  expect(itemAroundPoint(list, { u: 3, v: 5 })).toBe("display");
  expect(itemAroundPoint(list, { u: 30, v: 5 })).toBeNull();
});

// The first press is 4 away from left, and the second 3 and 2 away from the corner of right, both
// within the reach of 8. The third lies on the conduit but 20 from either box.
test.each([
  [{ u: 14, v: 5 }, "left"],
  [{ u: 47, v: 12 }, "right"],
  [{ u: 30, v: 5 }, null],
])("a tool takes the item near a press at %o: %s", (at, expected) => {
  const isMeant = (id: string) => id !== "frame";
  // The frame spans 10 to 46 and holds two of the presses, so it would be found if isMeant didn't
  // rule it out.
  const list = [...shapes, box("frame", 10, { w: 36 })];
  expect(itemNearPoint(list, at, { reach: 8, isMeant })).toBe(expected);
});

test("a display before a side wall is met where it is drawn", () => {
  // Turned about its middle at 30, 2, it covers 28 to 32 across and -28 to 32 the other way. The
  // second press lies in the box before turning, but not in what is drawn.
  const display = box("display", 0, { w: 60, h: 4, rotate: 90 });
  expect(itemAtPoint([display], { u: 30, v: 25 })).toBe("display");
  expect(itemAtPoint([display], { u: 55, v: 2 })).toBeNull();
});

test.each<[string, { v: number; wide?: number; markup?: object }, string]>([
  ["small or thin equipment near it", { v: 14 }, "display"],
  ["nothing else, where that is farther away", { v: 30 }, "room"],
  ["itself, where it is as small", { v: 14, wide: 12 }, "room"],
  ["itself, where it is a line", { v: 14, markup: { annotationType: "line" } }, "room"],
  ["itself, where it measures", { v: 14, markup: { measure: {} } }, "room"],
])("a press on markup means %s", (_, { v, wide = 300, markup }, expected) => {
  // The display ends at v 8, so a press at 14 is 6 away and within reach, while one at 30 is not.
  // The amplifier ends at 25, only 5 from that second press, but lies in a rack and so isn't taken
  // from nearby.
  const page = {
    shapes: [
      box("room", 0, { w: wide, h: wide }),
      box("display", 0, { w: 60, h: 3, y: 5 }),
      // A rack is large, and what lies in it is only hit itself.
      box("rack", 0, { w: 60, h: 60, y: 100 }),
      box("amplifier", 2, { w: 56, h: 5, y: 20 }),
    ],
    components: [
      component("room", {
        kind: "annotation",
        annotation: { annotationType: "rect", ...markup },
      }),
      component("display"),
      component("rack"),
      component("amplifier", { rackMount: { rackId: "rack" } }),
    ],
  };
  const press = { at: { u: 8, v }, reach: 8 };
  expect(itemBeforeMarkup(page, "room", press)).toBe(expected);
});

test.each<[string, string[], string[], string]>([
  ["a level line over a room", ["room", "line"], [], "line"],
  ["the room that was drawn over it", ["line", "room"], [], "room"],
  ["the line below it, where that is selected", ["line", "room"], ["line"], "line"],
])("a right click means %s", (_, order, selectedIds, expected) => {
  // The line lies at v 100, so the press at 102 is beside it but within reach, and inside the room
  // as well.
  const drawn: Record<string, DrawPrimitive> = {
    room: box("room", 0, { w: 300, h: 300 }),
    line: box("line", 50, { w: 100, h: 0, y: 100 }),
  };
  const markup = (id: string, annotationType: string) =>
    component(id, { kind: "annotation", annotation: { annotationType } });
  // Only the shapes follow the order of the case. The components keep theirs, so the result must
  // come from the drawing.
  const page = {
    shapes: order.flatMap((id) => drawn[id] ?? []),
    components: [markup("room", "rect"), markup("line", "line")],
  };
  const press = { at: { u: 100, v: 102 }, reach: 8, selectedIds };
  expect(clickedItem(page, press)).toBe(expected);
});

test("a press on a label means a small item near it, or the item that it meets beside the text", () => {
  // The middle of the text, which covers v 10.5 to 13.5; the box of left ends at 10.
  const at = { u: 5, v: 12 };
  const size = { w: 20, h: 3 };
  const label: DrawPrimitive = {
    ...{ kind: "label", id: "lbl-left", layer: "TEXT", text: "Left", anchor: "middle", at, size },
  };
  const page = { shapes: [...shapes, label], components: [component("left")] };
  const pressed = (v: number, reach = 1) => itemBeforeLabel(page, at, { at: { u: 5, v }, reach });
  // A press at 9 meets the box itself. At 11 it is on the text, and at 14 it is 4 from the box,
  // too far for a reach of 1.
  expect(pressed(9)).toBe("left");
  expect(pressed(11)).toBeNull();
  expect(pressed(14)).toBeNull();
  // Seen from afar, the whole item is no larger than this.
  expect(pressed(11, 8)).toBe("left");
});

test("the rooms of wall tags lie below all equipment, whenever they were drawn", () => {
  const room = { w: 100, h: 100, fill: "#ffffff", fillOpacity: 0.35 };
  // The cover has the copied room's place but is opaque, and the note is translucent but lies
  // further right, from 200 on. Both stay among the items.
  const drawn = [
    box("first room", 0, room),
    box("speaker", 40),
    box("copied room", 100, room),
    box("cover", 100, { ...room, fillOpacity: 1 }),
    box("note", 200, room),
  ];
  const components = drawn.map(({ componentId: id }) => {
    return { id, kind: id === "speaker" ? "generic" : "annotation" };
  });
  // Centre plus offset gives 150, 50, inside the copied room, which spans 100 to 200 across and 0
  // to 100 down.
  const wallTags = [{ center: { x: 150, y: 100 }, bubbleOffset: { x: 0, y: -50 } }];
  // The cast lets the plan hold nothing but components and wall tags.
  const { ground, items } = partShapes(drawn, { components, wallTags } as unknown as PlanDocument);
  expect(ground.map(({ componentId }) => componentId)).toEqual(["first room", "copied room"]);
  expect(items.map(({ componentId }) => componentId)).toEqual(["speaker", "cover", "note"]);
});
