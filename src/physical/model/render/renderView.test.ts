/*
 * Checks what renderSceneView draws for small, hand-built scenes seen in elevation, section and
 * plan. Scenes start from shared components, pass through sceneWith, and get their connections
 * spread on afterwards. The resulting shapes are then found by id, so prefixes such as "comp-" and
 * "lbl-" followed by a component's id are part of what is tested. In an elevation, u is the
 * scene's x and v its height z, both in inches, and placements give centres. The order of the
 * shape list matters too, since later shapes lie above earlier ones. Several tests also compare
 * shapes by identity between two drawings, or change a component between them.
 */
import { describe, expect, test } from "vitest";
import { drawnScene } from "../../../../tests/fixtures/drawnScene";
import type { DrawPrimitive } from "../../../foundations/model/drawing/drawPrimitives";
import { inkBoxes } from "../../../foundations/model/drawing/inkBoxes";
import { boxesOverlap } from "../../../foundations/model/geometry/boxes";
import type {
  ComponentKind,
  Scene,
  SceneComponent,
  SceneConnection,
} from "../../../foundations/model/scene";
import { solveScene } from "../solver/solveScene";
import { renderSceneView, withoutSectionCutMarks } from "./renderScene";

/**
 * The expected numbers below follow from this size and place: the left edge is at 0 - 57.5 / 2 =
 * -28.75 and the bottom at 60 - 32.5 / 2 = 43.75, which is written as 3'-8".
 */
const display: SceneComponent = {
  id: "tv",
  kind: "display",
  make: "Generic",
  model: '65" Display',
  size: { w: 57.5, d: 2.5, h: 32.5 },
  placement: { type: "absolute", pos: { x: 0, y: 1.25, z: 60 } },
};

/**
 * The height z is that of the centre, so a box at 18 with the default height of 9 runs from 13.5
 * to 22.5. The depth of 3.9 centred on y -1.95 puts it between -3.9 and 0. As props come last, a
 * placement given there replaces the whole default one, and z then has no effect.
 */
function wallBox(id: string, z: number, props: Partial<SceneComponent> = {}): SceneComponent {
  return {
    id,
    kind: "backbox",
    label: id,
    size: { w: 14.25, d: 3.9, h: 9 },
    placement: { type: "absolute", pos: { x: 0, y: -1.95, z } },
    ...props,
  };
}

/**
 * Both ends are ids, so a scene that uses this as it stands needs components called "low" and
 * "high". Tests with other ids or anchors override from and to.
 */
const conduit: SceneConnection = {
  id: "run",
  kind: "conduit",
  from: { component: "low", anchor: "top" },
  to: { component: "high", anchor: "bottom" },
  tradeSize: 1,
};

/**
 * The default for rest is replaced, not merged: a test that passes {} or only a cut gets no stud
 * wall from here.
 */
const sceneWith = (
  components: SceneComponent[],
  rest: Partial<Scene> = { wall: { type: "stud" } },
) => drawnScene("elevation", components, rest);

/**
 * Throwing names the missing shape, where a plain find would let the test fail later on undefined.
 */
function shapeOf(shapes: readonly DrawPrimitive[], id: string): DrawPrimitive {
  const shape = shapes.find((entry) => entry.id === id);
  if (!shape) throw new Error(`Not drawn: ${id}`);
  return shape;
}

/**
 * Keeps the order of the list, so comparing its result as a whole also tests what lies above what.
 */
const ids = (shapes: readonly DrawPrimitive[]) => shapes.map(({ id }) => id);

test("an elevation draws a display with its heights from the wall up", () => {
  const { shapes, bounds } = renderSceneView(sceneWith([display]), "elevation");
  expect(ids(shapes)).toEqual([
    "wall",
    "comp-tv",
    "lbl-tv",
    "dim-disp-bottom",
    "dim-disp-center",
    "floor-line",
    "floor-lbl",
  ]);
  // The wall runs 8 past the display on both sides: -28.75 - 8 = -36.75, and 57.5 + 2 * 8 = 73.5.
  expect(shapeOf(shapes, "wall")).toMatchObject({ x: -36.75, y: 0, w: 73.5, h: 102 });
  // The line of the bottom height stands 10 left of the display's edge, and its witness line ends
  // on that edge. The line of the centre stands 8 further out, at -28.75 - 18 = -46.75, so the two
  // do not coincide.
  expect(shapeOf(shapes, "dim-disp-bottom")).toMatchObject({
    text: `3'-8" AFF`,
    from: { u: -38.75, v: 0 },
    witnessTo: { u: -28.75, v: 43.75 },
  });
  expect(shapeOf(shapes, "dim-disp-center")).toMatchObject({
    text: `5'-0" AFF`,
    to: { u: -46.75, v: 60 },
  });
  // Bounds grow by 12 on each side, and by 2 more at the top: 102 + 12 + 2 = 116. On the right the
  // reach is 4 past the wall, so 36.75 + 4 + 12 = 52.75. On the left the heights reach further
  // than the wall does, which makes the bounds lopsided.
  expect(bounds).toEqual({ minU: -63.85, maxU: 52.75, minV: -12, maxV: 116 });
});

test("an empty elevation has room for the first component", () => {
  const { shapes, bounds } = renderSceneView(sceneWith([]), "elevation");
  // The floor line ends at 48, 4 past the wall's end at 44, and the margin of 12 makes that 60.
  expect(bounds).toEqual({ minU: -60, maxU: 60, minV: -12, maxV: 116 });
  expect(shapeOf(shapes, "wall")).toMatchObject({ x: -44, w: 88 });
  expect(shapeOf(shapes, "floor-line")).toMatchObject({ points: [{ u: -48 }, { u: 48 }] });
});

test("a conduit goes round a box, and its label points at its longest run", () => {
  const gang = wallBox("gang", 54, {
    kind: "gang",
    size: { w: 4, d: 2.5, h: 4 },
    placement: { type: "absolute", pos: { x: 0, y: -1.25, z: 54 } },
  });
  const scene = sceneWith([wallBox("low", 18), wallBox("high", 90), gang]);
  // Typed as 27 mm
  const connections = [{ ...conduit, tradeSize: 27 / 25.4 }];
  const { shapes } = renderSceneView({ ...scene, connections }, "elevation");
  // The straight way from the top of "low" (18 + 4.5 = 22.5) to the bottom of "high" (90 - 4.5 =
  // 85.5) would cross the gang box, which covers u -2 to 2 and v 52 to 56. The conduit steps aside
  // 2 below that box, passes 2 beside it, and comes back 2 before its end.
  expect(shapeOf(shapes, "conn-run")).toMatchObject({
    points: [
      { u: 0, v: 22.5 },
      { u: 0, v: 50 },
      { u: -4, v: 50 },
      { u: -4, v: 83.5 },
      { u: 0, v: 83.5 },
      { u: 0, v: 85.5 },
    ],
  });
  expect(shapeOf(shapes, "conn-lbl-run")).toMatchObject({
    text: '1.06" CONDUIT',
    at: { v: 71.75 },
  });
  // The longest run is the one at u -4 from v 50 to 83.5, and the leader has to end on it. For a
  // shape that is no polyline the expression is false, so the comparison fails as well.
  const leader = shapeOf(shapes, "conn-lead-run");
  expect(leader.kind === "polyline" && leader.points.at(-1)).toEqual({ u: -4, v: 65.25 });
});

test("the label of a conduit that a section sees from its end stays by its boxes", () => {
  const gang = (id: string, x: number) => {
    const placement = { type: "absolute", pos: { x, y: -1.25, z: 18 } } as const;
    return wallBox(id, 18, { kind: "gang", size: { w: 4, d: 2.5, h: 4 }, placement });
  };
  // This one runs along x, the direction in which a section looks, so all of its path falls on one
  // point there and has no length to place a label by.
  const across: SceneConnection = {
    ...conduit,
    from: { component: "low", anchor: "right" },
    to: { component: "high", anchor: "left" },
  };
  // Taking "to" out leaves a conduit that starts at the top of "low" and ends at a free point
  // instead of a component.
  const { to: _, ...end } = conduit;
  const riser = { ...end, id: "riser", toPoint: { x: -60, y: -1.25, z: 94 } };
  const scene = sceneWith([gang("low", -60), gang("high", 60)]);
  const { shapes } = renderSceneView({ ...scene, connections: [across, riser] }, "section");
  const leader = shapeOf(shapes, "conn-lead-run");
  const heights = leader.kind === "polyline" ? leader.points.map(({ v }) => v) : [];
  // The boxes cover heights 16 to 20, while the riser climbs to 94. A leader that reached 36 would
  // mean that the label had been drawn away from the boxes.
  expect(Math.max(...heights)).toBeLessThan(36);
});

/**
 * Moves the box along a slight slope, so that its height changes with x too: from 47 at x -40 to
 * 57 at x 40. The other components stay the same objects, which the test for unchanged shapes
 * relies on.
 */
function sceneWithBoxAt(x: number, scene: Scene): Scene {
  const placement = { type: "absolute", pos: { x, y: -1.25, z: 52 + x / 8 } } as const;
  const components = scene.components.map((component) =>
    component.id === "dragged" ? { ...component, placement } : component,
  );
  return { ...scene, components };
}

describe("while a box is dragged", () => {
  const small = { kind: "gang", size: { w: 4, d: 2.5, h: 4 } } as const;
  const components = [
    ...[wallBox("low", 18), wallBox("high", 90, { hasPower: true }), wallBox("mid", 60, small)],
    ...[wallBox("dragged", 54, small), wallBox("above", 68, small)],
    { ...display, placement: { type: "absolute", pos: { x: 90, y: 1.25, z: 60 } } } as const,
  ];
  const start: Scene = { ...sceneWith(components), connections: [conduit] };

  test("each step draws what a first look at the drawing would show", () => {
    // The scene is carried from step to step, so each drawing follows others of nearly the same
    // objects. The way leads across the conduit at x 0, which makes its route change and change
    // back.
    let scene = start;
    for (let x = -40; x <= 40; x += 2) {
      scene = sceneWithBoxAt(x, scene);
      const drawn = renderSceneView(scene, "elevation", { textScale: 24 });
      // A clone shares no object with the earlier steps, so nothing remembered for those objects
      // can serve it. Equal results show that what is kept between steps does not go stale.
      const first = renderSceneView(structuredClone(scene), "elevation", { textScale: 24 });
      expect(drawn).toEqual(first);
    }
  });

  test("the shapes of all that it leaves alone stay the very same", () => {
    const before = renderSceneView(sceneWithBoxAt(30, start), "elevation").shapes;
    const after = renderSceneView(sceneWithBoxAt(32, start), "elevation").shapes;
    // Here includes compares by identity: a shape that is equal but newly made counts as changed.
    // Moving from x 30 to 32 raises the box from 55.75 to 56, so its height is drawn anew along
    // with its body and name, while the conduit at u 0 is far enough away to stay.
    const changed = after.filter((shape) => !before.includes(shape));
    expect(ids(changed)).toEqual(["comp-dragged", "lbl-dragged", "dim-dragged"]);
  });
});

test("names in a crowd keep their shapes when nothing about them changes", () => {
  // Five columns 14 apart and four rows 12 apart leave little room for names at this text scale,
  // so they have to make way for each other.
  const crowd = Array.from({ length: 20 }, (_, i) => {
    const pos = { x: (i % 5) * 14, y: -1.25, z: 20 + Math.floor(i / 5) * 12 };
    const size = { w: 4, d: 2.5, h: 4 };
    return wallBox(`box-${i}`, 0, { kind: "gang", size, placement: { type: "absolute", pos } });
  });
  // Each call builds a new scene round the same component objects, so shapes must be kept by
  // component and not just by scene.
  const drawn = () => renderSceneView(sceneWith(crowd), "elevation", { textScale: 48 }).shapes;
  const names = (shapes: readonly DrawPrimitive[]) =>
    shapes.filter(({ id }) => /^l(bl|ead)-/.test(id));
  const before = drawn();
  expect(names(drawn()).filter((shape) => !before.includes(shape))).toEqual([]);
});

test("an edit may draw its copy of a component before it changes it", () => {
  const box = wallBox("box", 50);
  const scene = sceneWith([box]);
  const drawn = () => renderSceneView(scene, "elevation", { textScale: 2 }).shapes;
  drawn();
  // The box is changed in place after it was drawn. Its identity stays the same, so a drawing that
  // went by identity alone would show the old text size, and below that the old place.
  box.textSize = 36;
  expect(shapeOf(drawn(), "lbl-box")).toMatchObject({ heightIn: 1 });
  box.placement = { type: "absolute", pos: { x: 30, y: -1.95, z: 50 } };
  expect(shapeOf(drawn(), "comp-box")).toMatchObject({ x: 30 - 14.25 / 2 });
});

test("conduits lie above markup behind everything and below all components", () => {
  const note: SceneComponent = {
    ...wallBox("note", 50),
    kind: "annotation",
    annotation: { annotationType: "rect" },
  };
  const scene = sceneWith([note, wallBox("low", 18), wallBox("high", 90)], {});
  const { shapes } = renderSceneView({ ...scene, connections: [conduit] }, "elevation");
  const bottomUp = ids(shapes).filter((id) => /^(ann-rect|conn-run|comp)/.test(id));
  // The note comes before the first component that is no markup, so stackedShapes puts it below
  // the conduits. With the two boxes in front of it in the list, it would land above them.
  expect(bottomUp).toEqual(["ann-rect-note", "conn-run", "comp-low", "comp-high"]);
});

test("labels of conduits stand above what hangs on the wall, clear of it and of each other", () => {
  // Covers u -20 to 20 and v 42 to 66, right across the middle of both conduits, where their
  // labels would otherwise lie.
  const mount = wallBox("mount", 54, { kind: "mount", size: { w: 40, d: 3, h: 24 } });
  const boxes = [-3, 3].flatMap((x) =>
    [18, 90].map((z) => ({
      ...wallBox(`${z}${x}`, z, { size: { w: 4, d: 3.9, h: 4 } }),
      placement: { type: "absolute", pos: { x, y: -1.95, z } } as const,
    })),
  );
  const connections = [-3, 3].map((x): SceneConnection => {
    const [from, to] = [18, 90].map((z) => `${z}${x}`) as [string, string];
    return {
      ...conduit,
      id: `run${x}`,
      from: { component: from, anchor: "top" },
      to: { component: to, anchor: "bottom" },
    };
  });
  const scene = { ...sceneWith([...boxes, mount]), connections };
  const { shapes } = renderSceneView(scene, "elevation", { textScale: 24 });
  const drawn = ids(shapes);
  expect(drawn.indexOf("conn-lbl-run3")).toBeGreaterThan(drawn.indexOf("comp-mount"));
  const frames = ["run-3", "run3"].map((id) => {
    const label = shapeOf(shapes, `conn-lbl-${id}`);
    // A label's place is its centre, so half its size is taken off to get the corner that
    // boxesOverlap works with. The defaults only satisfy the types.
    const { at, size: { w = 0, h = 0 } = {} } = label.kind === "label" ? label : { at: undefined };
    return { x: (at?.u ?? 0) - w / 2, y: (at?.v ?? 0) - h / 2, w, h };
  });
  const [first, second] = frames;
  const body = { x: -20, y: 42, w: 40, h: 24 };
  expect(first && second && boxesOverlap(first, second)).toBe(false);
  expect(frames.some((frame) => boxesOverlap(frame, body))).toBe(false);
});

test("a label finds room beside its item in a room that is drawn round it", () => {
  // The rectangle surrounds both boxes and every spot near them. If it counted as an obstacle, no
  // label could find a place beside its box.
  const room: SceneComponent = {
    ...wallBox("room", 0, { size: { w: 240, d: 240, h: 1 } }),
    kind: "annotation",
    annotation: { annotationType: "rect" },
  };
  const at = (id: string, y: number) => ({
    ...wallBox(id, 50),
    placement: { type: "absolute", pos: { x: 0, y, z: 50 } } as const,
  });
  const { shapes } = renderSceneView(sceneWith([room, at("a", 0), at("b", 6)], {}), "plan");
  const [above, lower] = ["lbl-b", "lbl-a"].map((id) => shapeOf(shapes, id));
  expect(above?.kind === "label" && above.at).toMatchObject({ u: 0 });
  expect(lower?.kind === "label" && lower.at.v).toBeLessThan(1);
});

test("what lies beyond the ends of a marked wall has neither name nor height", () => {
  const at = (id: string, x: number) => ({
    ...wallBox(id, 48, { kind: "gang", size: { w: 4, d: 2.5, h: 4 } }),
    placement: { type: "absolute", pos: { x, y: -1.25, z: 48 } } as const,
  });
  const drawn = (components: SceneComponent[]) =>
    renderSceneView(sceneWith(components), "elevation", { wallWidth: 144, wallPart: "marked" });
  // The marked wall ends at 72. The box "cut" covers 70 to 74, so it is partly in sight and keeps
  // its name and height, while the boxes at 100 and -90 lie wholly outside.
  const inSight = [at("middle", 0), at("cut", 72)];
  // A label moved up by 200 would stretch the view far above the wall, so the equal vertical
  // bounds below show that it is not counted.
  const moved = { ...at("moved", -90), labelOffset: { elevation: { u: 0, v: 200 } } };
  const { shapes, bounds } = drawn([...inSight, at("beyond", 100), moved]);
  const texts = ids(shapes).filter((id) => /^(lbl|dim)-/.test(id));
  expect(texts.toSorted()).toEqual(["dim-cut", "dim-middle", "lbl-cut", "lbl-middle"]);
  const { minV, maxV } = drawn(inSight).bounds;
  expect(bounds).toMatchObject({ minV, maxV });
});

test.each([
  { wallPart: "used", places: [-150, 60], seen: [-164, 74] },
  { wallPart: "used", places: [150], seen: [-72, 152] },
  { wallPart: "whole", places: [-150, 60], seen: [-152, 72] },
] as const)(
  "a marked wall is no longer than its mark, whatever stands beyond: $wallPart, at $places",
  ({ wallPart, places, seen: [left, right] }) => {
    const boxes = places.map((x) => ({
      ...wallBox(`at ${x}`, 48, { size: { w: 4, d: 2.5, h: 4 }, showLabel: false }),
      placement: { type: "absolute", pos: { x, y: -1.25, z: 48 } } as const,
    }));
    const look = { wallWidth: 144, wallPart } as const;
    const { shapes, bounds } = renderSceneView(sceneWith(boxes), "elevation", look);
    expect(shapeOf(shapes, "wall")).toMatchObject({ x: -72, w: 144 });
    const ends = [{ u: -72 }, { u: 72 }];
    expect(shapeOf(shapes, "floor-line")).toMatchObject({ points: ends });
    // The margin of 12 comes on top of what is seen: in the first row the view runs from -164 - 12
    // = -176 to 74 + 12 = 86, although the wall and its floor line still end at -72 and 72.
    expect(bounds).toMatchObject({ minU: left - 12, maxU: right + 12 });
  },
);

test("a conduit goes when what it starts or ends at is hidden", () => {
  const scene = sceneWith([wallBox("low", 18), wallBox("high", 90, { showOnElevation: false })]);
  const { shapes } = renderSceneView({ ...scene, connections: [conduit] }, "elevation");
  // A connection is drawn only if the components at both its ends are shown. The prefix covers its
  // label and leader too, so neither may be left behind.
  expect(ids(shapes).filter((id) => id.startsWith("conn"))).toEqual([]);
});

describe("heights in an elevation", () => {
  const at = (x: number, z: number) => ({ type: "absolute", pos: { x, y: 1.25, z } }) as const;

  function heightsOf(components: SceneComponent[], textScale = 24) {
    const { shapes } = renderSceneView(sceneWith(components), "elevation", { textScale });
    return shapes.filter((shape) => shape.kind === "dimension");
  }

  test("displays have theirs, and share those at which the last one hangs too", () => {
    const components = [
      { ...display, id: "high", placement: at(-200, 80) },
      { ...display, id: "left", placement: at(-100, 60) },
      display,
    ];
    const owners = heightsOf(components).map(({ text, dimOwner }) => [dimOwner?.id, text]);
    // "left" and "tv" hang at the same height, so one pair of heights serves both and belongs to
    // "tv", the later one. "high" has its own: its bottom is at 80 - 16.25 = 63.75, written as
    // 5'-4".
    expect(owners).toEqual([
      ["tv", `3'-8" AFF`],
      ["tv", `5'-0" AFF`],
      ["high", `5'-4" AFF`],
      ["high", `6'-8" AFF`],
    ]);
  });

  test.each([24, 96])("at 1:%d no line meets another one or equipment", (textScale) => {
    const small = { kind: "gang", size: { w: 4, d: 2.5, h: 4 } } as const;
    const boxes = [18, 48, 90].map((z) => wallBox(`box-${z}`, z, small));
    const components = [wallBox("below", 10), display, ...boxes];
    const rooms = heightsOf(components, textScale).map((height) => inkBoxes([height], 6));
    const equipment = components.map(({ size: { w, h }, placement }) => {
      const { x = 0, z = 0 } = placement.type === "absolute" ? placement.pos : {};
      return { x: x - w / 2, y: z - h / 2, w, h };
    });
    // Without this count the loop would also pass if no heights were drawn at all.
    expect(rooms).toHaveLength(5);
    for (const [i, room] of rooms.entries()) {
      // Taking only the later heights tests each pair once and keeps a height from being compared
      // with itself.
      const others = [...rooms.slice(i + 1).flat(), ...equipment];
      const met = others.filter((box) => room.some((ink) => boxesOverlap(ink, box)));
      expect(met).toEqual([]);
    }
  });

  test("each of two boxes at one height has its own, also when a conduit joins them", () => {
    const boxes = [0, 8].map((x) => ({
      ...wallBox(x ? "high" : "low", 18, { kind: "gang", size: { w: 4, d: 2.5, h: 4 } }),
      placement: at(x, 18),
    }));
    const joined: SceneConnection = {
      ...conduit,
      from: { component: "low", anchor: "right" },
      to: { component: "high", anchor: "left" },
    };
    const scene = { ...sceneWith(boxes), connections: [joined] };
    const { shapes } = renderSceneView(scene, "elevation", { textScale: 48 });
    expect(ids(shapes)).toEqual(expect.arrayContaining(["dim-low", "dim-high"]));
  });

  test("a line that the user has moved stays, whatever it meets", () => {
    const moved = { ...display, dimOffset: { elevation: { "dim-disp-center": 8 } } };
    const [, center] = heightsOf([moved]);
    // Unmoved, the line would stand at -28.75 - 18 = -46.75. The offset of 8 brings it to -38.75,
    // where the first test finds the line of the bottom height, and it has to stay there all the
    // same.
    expect(center).toMatchObject({ from: { u: -28.75 - 18 + 8 }, offsetU: 8 });
  });

  test("they are told in the units of the project", () => {
    const scene = { ...sceneWith([display]), sheet: { titleBlock: { units: "mm" } } } as Scene;
    const { shapes } = renderSceneView(scene, "elevation");
    // The scene itself stays in inches and only the text is converted: 60 * 25.4 = 1524.
    expect(shapeOf(shapes, "dim-disp-center")).toMatchObject({ text: "1524 mm AFF" });
  });
});

test.each([
  { distance: 8, leads: false },
  { distance: 40, leads: true },
])("a label moved by $distance inches has a leader: $leads", ({ distance, leads }) => {
  const moved = wallBox("box", 50, { labelOffset: { elevation: { u: 0, v: distance } } });
  const { shapes } = renderSceneView(sceneWith([moved]), "elevation", { textScale: 24 });
  expect(ids(shapes).includes("lead-box")).toBe(leads);
  // The offset counts from the place at the box's centre height, so the label stands at 58 or at
  // 90, with or without a leader.
  expect(shapeOf(shapes, "lbl-box")).toMatchObject({ at: { u: 0, v: 50 + distance } });
});

test("a plan turns components, and draws them as plain boxes without heights", () => {
  const rack: SceneComponent = {
    ...wallBox("rack", 24, { kind: "rack", rackSeries: "bgr", ruCount: 25, rotationDeg: 30 }),
    size: { w: 23, d: 27, h: 48 },
  };
  const { shapes } = renderSceneView(sceneWith([rack], {}), "plan");
  expect(ids(shapes)).toEqual(["comp-rack", "lbl-rack"]);
  // Seen from above, the shape's h is the depth of 27 and not the height of 48. The size is that
  // of the unturned rack, and the angle is given apart from it.
  expect(shapeOf(shapes, "comp-rack")).toMatchObject({ w: 23, h: 27, rotate: 30 });
});

test("the plan of an old project looks at its wall from behind", () => {
  const left = wallBox("box", 50, { hasPower: true });
  left.placement = { type: "absolute", pos: { x: -30, y: -1.95, z: 50 } };
  const { shapes } = renderSceneView(sceneWith([left]), "plan");
  // Seen from behind, left and right change places: the box at x -30 is drawn round u 30. Its
  // power mark is not mirrored within the box but stays 1 inside the left edge as drawn.
  expect(shapeOf(shapes, "comp-box")).toMatchObject({ x: 30 - 14.25 / 2 });
  expect(shapeOf(shapes, "power-box")).toMatchObject({ x: 30 - 14.25 / 2 + 1 });
});

test("a section draws what its cut only touches, and the markup of this cut or of none", () => {
  const at = (id: string, x: number) => ({
    ...wallBox(id, 50),
    placement: { type: "absolute", pos: { x, y: 0, z: 50 } } as const,
  });
  const note = (id: string, x: number): SceneComponent => ({
    ...at(id, x),
    kind: "annotation",
    annotation: { annotationType: "rect", createdInView: "section" },
  });
  const cut = { enabled: true, x: 300, width: 20 };
  // The cut takes in x 290 to 310. A box 14.25 wide centred at 317.125 has its near face exactly
  // on 310 and still counts, while 0.1 further on it does not.
  const touching = 310 + 14.25 / 2;
  // Markup made in a section belongs to the cut it lies in. The one at 100 is outside this cut,
  // yet the one at 0 shows in it, as markup that belongs to no cut.
  const notes = [note("everywhere", 0), note("here", 300), note("elsewhere", 100)];
  const components = [at("touches", touching), at("beyond", touching + 0.1), ...notes];
  const { shapes } = renderSceneView(sceneWith(components, { cut }), "section");
  const drawn = ids(shapes).filter((id) => /^(comp|ann)/.test(id));
  expect(drawn).toEqual(["comp-touches", "ann-rect-everywhere", "ann-rect-here"]);
});

test("the marks of the section cut show on screen alone", () => {
  const scene = sceneWith([display], { cut: { enabled: true, x: 5, width: 10 } });
  const onScreen = renderSceneView(scene, "elevation", { sectionMarkers: true });
  expect(ids(onScreen.shapes)).toContain("cut-left");
  const drawing = withoutSectionCutMarks(onScreen);
  expect(ids(drawing.shapes).filter((id) => id.startsWith("cut"))).toEqual([]);
  // With no marks left to remove, the very same object comes back, not a copy.
  expect(withoutSectionCutMarks(drawing)).toBe(drawing);
});

const drawnParts: [kind: ComponentKind, props: Partial<SceneComponent>, part: string][] = [
  ["mount", { partId: "chief-xtm1u" }, "mount-x-br-l"],
  ["rack", { rackSeries: "bgr", ruCount: 25 }, "rack-x"],
  ["rackItem", { labelLines: ["DSP"] }, "rackitem-x-panel"],
  ["person", { partId: "person-male" }, "person-x-sil"],
];

test.each(drawnParts)(
  "a %s has a drawing of its own, and an unseen target",
  (kind, props, part) => {
    // The label is cleared before props are spread, so only the row itself can give the component
    // any text.
    const component = wallBox("x", 50, { kind, label: undefined, ...props });
    const { shapes } = renderSceneView(sceneWith([component]), "elevation");
    expect(ids(shapes).some((id) => id.startsWith(part))).toBe(true);
    expect(shapeOf(shapes, "comp-x")).toMatchObject({ hitOnly: true, componentId: "x" });
  },
);

const codec = wallBox("codec", 50, {
  kind: "generic",
  moduleView: "elevation",
  modulePieces: [{ id: "p", u: 2, v: 0, w: 4, h: 4, annotation: { annotationType: "rect" } }],
});

test("a module shows its pieces in the view that it was drawn for", () => {
  const scene = sceneWith([codec], {});
  const front = renderSceneView(scene, "elevation").shapes;
  // Pieces are placed by their centres, relative to the centre of the module: 0 + 2 - 4 / 2 = 0
  // across and 50 + 0 - 4 / 2 = 48 up. They carry the module's id, not one of their own.
  expect(shapeOf(front, "ann-rect-codec-p")).toMatchObject({ x: 0, y: 48, componentId: "codec" });
  expect(ids(front)).not.toContain("lbl-codec");
  expect(ids(renderSceneView(scene, "section").shapes)).toContain("lbl-codec");

  // Turned sideways, the front of the module faces the section, so the pieces and the plain named
  // box swap views.
  const turned = sceneWith([{ ...codec, sideways: "right" }], {});
  expect(ids(renderSceneView(turned, "elevation").shapes)).toContain("lbl-codec");
  expect(ids(renderSceneView(turned, "section").shapes)).toContain("ann-rect-codec-p");
});

test("while a module is taken apart, no view draws it", () => {
  const open = { ...codec, moduleEditing: true };
  const isDrawn = (module: SceneComponent) =>
    (["elevation", "section"] as const).map((view) =>
      ids(renderSceneView(sceneWith([module], {}), view).shapes).includes("comp-codec"),
    );
  expect(isDrawn({ ...open, moduleEditingPieceIds: ["ann"] })).toEqual([false, false]);
  // The editing flag alone hides nothing: a module with no pieces, stored or taken out, is still
  // drawn, or there would be nothing left to see of it.
  expect(isDrawn({ ...open, modulePieces: [], moduleEditingPieceIds: [] })).toEqual([true, true]);
});

test.each([
  // The section sees the wall on its left, so from behind what looks to the right.
  ["right", { amp: { x: 6, y: 11 }, rail: 12.8, conduit: 4.5 }],
  ["left", { amp: { x: -6, y: 21 }, rail: -14.08, conduit: 27.5 }],
] as const)(
  "a rack whose front looks %s along its wall shows so there, with what is in it",
  (sideways, seen) => {
    const rack = wallBox("rack", 30, {
      ...{ kind: "rack", size: { w: 23, d: 32, h: 48 }, sideways, rackSeries: "ewr" },
      placement: { type: "absolute", pos: { x: 0, y: 16, z: 24 } },
    });
    const amplifier = wallBox("amp", 30, {
      ...{ kind: "rackItem", size: { w: 9, d: 14, h: 3.5 } },
      placement: { type: "absolute", pos: { x: 5, y: 22, z: 30 } },
      rackMount: { rackId: "rack", startRu: 3, railSlot: 6, railSpan: 6 },
    });
    const stub: SceneConnection = {
      ...{ id: "stub", kind: "conduit", from: { component: "rack", anchor: "right" } },
      toPoint: { x: 0, y: 60, z: 24 },
    };
    const scene = sceneWith([rack, amplifier], {});
    const solved = solveScene({ components: [rack, amplifier], connections: [stub] });
    // A quarter turn swaps width and depth round the centre (0, 16): 32 deep gives x -16 to 16,
    // and 23 wide gives y from 16 - 11.5 = 4.5.
    expect(solved.boxes.get("rack")).toMatchObject({ min: { x: -16, y: 4.5 }, max: { x: 16 } });
    // The amplifier turns about the rack's centre and not its own. It stands 5 across and 6 deep
    // from there, so looking right it moves to (0 + 6, 16 - 5) = (6, 11), and looking left to (0 -
    // 6, 16 + 5) = (-6, 21).
    expect(solved.boxes.get("amp")).toMatchObject({ center: seen.amp, size: { w: 14, d: 9 } });
    // The anchor turns with the rack: its right side ends up at y 4.5 when the front looks right,
    // and at 27.5 when it looks left.
    expect(solved.connections[0]?.path[0]).toMatchObject({ x: 0, y: seen.conduit });
    const rail = shapeOf(renderSceneView(scene, "elevation").shapes, "rack-rack-side-rail");
    expect(rail).toMatchObject({ x: expect.closeTo(seen.rail) });
  },
);
