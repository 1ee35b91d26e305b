/*
 * Runs the component actions against the one real store, with real parts and the real solver, and
 * checks what ends up in the scene or is drawn. Each test starts from a new project with the
 * elevation in front, then adds parts, acts on them and reads the state again. Positions are
 * inches in the room: x runs along the wall, y away from it and z up from the floor, and a
 * component's position is the centre of its box. Expected heights and depths are therefore often
 * half a size.
 */
import { beforeEach, expect, test } from "vitest";
import type { Id } from "../../foundations/model/scene";
import { commitScene } from "../../store/commit";
import { editorStore } from "../../store/editorStore";
import { resolveViewedScene } from "../model/render/renderScene";

/**
 * Calls getState anew each time. An object taken earlier keeps its old values after an edit, so
 * tests have to look components up again by id.
 */
const store = editorStore.getState;
/**
 * Looks only at the room's own components, not at those that a plan document holds.
 */
const find = (id: Id | null) => store().scene.components.find((component) => component.id === id);

/**
 * Throws when nothing was added, so that a missing part fails here and not as a puzzling mismatch
 * further on.
 */
function add(partId: Id, u: number, v: number, view: "elevation" | "plan" = "elevation"): Id {
  const id = store().addComponentFromPartAt(partId, { view, u, v });
  if (!id) throw new Error(`${partId} was not added`);
  return id;
}

/**
 * The box comes from the solver, since a relative placement holds no room position of its own.
 */
function frontOf(id: Id) {
  const box = resolveViewedScene(store().scene).boxes.get(id);
  if (!box) throw new Error(`${id} has no place`);
  return { position: box.center, size: box.size };
}

/**
 * The corner points of the solved route as plain triples. A connection that isn't drawn gives an
 * empty list.
 */
function drawnPath(connectionId: Id | null): number[][] {
  const { connections } = resolveViewedScene(store().scene);
  const solved = connections.find(({ connection }) => connection.id === connectionId);
  return (solved?.path ?? []).map(({ x, y, z }) => [x, y, z]);
}

// The store outlives a single test, so the project and the view in front have to be set back.
beforeEach(() => {
  store().newProject();
  store().setActiveView("elevation");
});

test("a conduit goes round a box that is put in its way, until the box is taken back", () => {
  const lower = add("chief-pac525", 0, 18);
  const upper = add("chief-pac525", 0, 90);
  const conduit = store().addConnection(lower, upper);
  // The ends lie on the facing edges, not on the centres: half of the 9 inch height is 4.5, so the
  // path runs from 18 + 4.5 = 22.5 to 90 - 4.5 = 85.5.
  const straight = [
    [0, -1.95, 22.5],
    [0, -1.95, 85.5],
  ];
  expect(drawnPath(conduit)).toEqual(straight);
  add("box-2gang", 0, 54);
  expect(drawnPath(conduit)).toEqual([
    [0, -1.95, 22.5],
    [0, -1.95, 50],
    [-4, -1.95, 50],
    [-4, -1.95, 83.5],
    [0, -1.95, 83.5],
    [0, -1.95, 85.5],
  ]);
  // Takes back the last step, the added box. The conduit was never edited, so its straight route
  // shows that paths are solved from the scene and not stored.
  store().undo();
  expect(drawnPath(conduit)).toEqual(straight);
});

test("a conduit joins items of one drawing, also when the other is turned to between the picks", () => {
  const onWall = add("box-2gang", 0, 18);
  store().setActiveView("plan");
  const onPlan = add("box-2gang", 5, 5, "plan");
  const steps = store().past.length;
  // The plan is in front by now, so the box on the wall isn't among the drawn items. The refusal
  // must leave no undo step behind.
  expect(store().addConnection(onWall, onPlan)).toBeNull();
  expect(store().userMessage).toBe("A conduit joins two items of one drawing.");
  expect(store().past).toHaveLength(steps);
});

test("a stub leaves on the side of its end, and the end can be dragged", () => {
  const box = add("box-2gang", 0, 18);
  const stub = store().addStubToPoint(box, { view: "elevation", u: 5, v: 60 });
  const end = () => store().scene.connections.find(({ id }) => id === stub)?.toPoint;
  // The point lies 42 above the box's centre and only 5 to the side, so the larger distance picks
  // the top.
  expect(store().scene.connections[0]?.from.anchor).toBe("top");
  // An elevation gives x and z only. The missing y is that of the side which the stub leaves.
  expect(end()).toEqual({ x: 5, y: -1.25, z: 60 });
  // In a section u runs along y: -1.25 + 3 = 1.75 and 60 - 10 = 50, while x stays at 5.
  store().moveStubPoint(stub ?? "", { view: "section", du: 3, dv: -10 });
  expect(end()).toEqual({ x: 5, y: 1.75, z: 50 });
});

test("parts land where their kind belongs", () => {
  // Gives y and z of a part that is dropped without a point, so both come from the defaults of its
  // kind.
  const heightOf = (partId: Id) => {
    const placement = find(
      store().addComponentFromPartAt(partId, { view: "elevation" }),
    )?.placement;
    return placement?.type === "absolute" && [placement.pos.y, placement.pos.z];
  };
  expect(heightOf("box-2gang")).toEqual([-1.25, 18]);
  expect(heightOf("qsys-tsc-70-g3")).toEqual([0.77, 48]);
  // The display is 2.5 deep, so a centre at y 1.25 puts its back on the wall at y 0.
  expect(heightOf("generic-65")).toEqual([1.25, 60]);
});

test("a rack panel goes into a rack, also when it is dropped on a plan", () => {
  expect(store().addComponentFromPart("blank-ru")).toBeNull();
  expect(store().userMessage).toBe("Add a rack first.");
  const rack = add("ma-bgr-series", 0, 40);
  store().setActiveView("plan");
  const panel = store().addComponentFromPartAt("blank-ru", { view: "plan", u: 300, v: 50 });
  expect(find(panel)).toMatchObject({
    rackMount: { rackId: rack, startRu: 1 },
    placement: { type: "relative", ref: rack },
  });
  // The panel belongs to the rack in the room. The plan that was in front must not get a component
  // as well.
  expect(store().scene.planDocuments?.[0]?.components).toEqual([]);

  store().setActiveView("elevation");
  add("ma-bgr-series", 60, 40);
  // With two racks and nothing selected, no rack is chosen. Selecting one settles it, as the last
  // two lines show.
  store().clearSelection();
  expect(store().addComponentFromPart("blank-ru")).toBeNull();
  store().select(rack);
  expect(find(store().addComponentFromPart("blank-ru"))?.rackMount?.rackId).toBe(rack);
});

test("an amplifier goes into the rack that it is dropped onto, where it is dropped", () => {
  const rack = add("ma-bgr-2527", 0, 0);
  const { position, size } = frontOf(rack);
  // A whole width from the rack's centre is half a width beyond its side, so this drop misses the
  // rack.
  const hung = add("lea-connect-702", position.x + size.w, position.z);
  expect(find(hung)?.kind).toBe("generic");

  const mounted = [1, 2].map(() => find(add("lea-connect-702", position.x, position.z)));
  // Both read 13 because each object was looked up right after its own drop. Only a new lookup
  // shows where the first one is now.
  expect(mounted.map((item) => item?.rackMount?.startRu)).toEqual([13, 13]);
  expect(mounted[0]?.labelLines).toEqual(["LEA Connect 702"]);
  // The second one has pushed the first aside.
  expect(find(mounted[0]?.id ?? null)?.rackMount?.startRu).toBe(12);
});

test("a deeper component stays on its wall, and its device learns the new depth", () => {
  const display = add("generic-65", 0, 60);
  // Puts a device that stands for the display straight into the schematic. It has just the fields
  // needed here, hence the cast.
  commitScene(editorStore.setState, store, "front", (scene) => {
    const device = { id: "device", elevationComponentId: display, sizeIn: { w: 9, h: 9, d: 9 } };
    scene.schematic?.devices.push(device as never);
  });
  // A patch replaces the size as a whole, so width and height are given too. The centre then moves
  // to 4.5 / 2 = 2.25, which keeps the back on the wall.
  store().updateComponent(display, { size: { w: 57.5, h: 32.5, d: 4.5 } });
  expect(find(display)?.placement).toMatchObject({ pos: { y: 2.25 } });
  expect(store().scene.schematic?.devices[0]?.sizeIn?.d).toBe(4.5);
});

test("a person stays on the floor, as a copy, at another height and when what it was attached to goes", () => {
  const display = add("generic-65", 0, 60);
  const person = add("person-male", 40, 0);
  // Lists people with an absolute placement only. One that is attached to something drops out of
  // the list, which is how the steps below tell the two states apart.
  const heights = () =>
    store().scene.components.flatMap(({ kind, placement }) =>
      kind === "person" && placement.type === "absolute" ? placement.pos.z : [],
    );
  store().select(person);
  store().copySelection();
  store().pasteClipboard();
  expect(heights()).toEqual([36, 36]);

  const anchors = { refAnchor: "center", selfAnchor: "center" } as const;
  const offset = { x: 0, y: 0, z: 0 };
  store().updatePlacement(person, { type: "relative", ref: display, ...anchors, offset });
  expect(heights()).toEqual([36]);
  // The attached person must survive the display and get an absolute placement again, at its old
  // height.
  store().removeComponent(display);
  expect(heights()).toEqual([36, 36]);
  store().updateComponent(person, { size: { w: 20, d: 4, h: 60 } });
  // A height of 60 puts the centre at 30. The copy is a component of its own and stays at 36.
  expect(heights()).toEqual([30, 36]);
});

test("a display that is turned upright swaps its sides, once", () => {
  const display = add("generic-65", 0, 60);
  store().setPortrait(display, true);
  const steps = store().past.length;
  // Asking for the same state again must neither swap the sides back nor add an undo step.
  store().setPortrait(display, true);
  expect(store().past).toHaveLength(steps);
  expect(find(display)?.size).toEqual({ w: 32.5, h: 57.5, d: 2.5 });
});

test("labels and dimension lines keep a place of their own in every view", () => {
  const display = add("generic-65", 0, 60);
  const label = { kind: "component", id: display } as const;
  store().setLabelOffset(label, "elevation", { u: 1, v: 2 });
  // The second call must keep what the first one wrote for the other view. The same goes for two
  // dimension lines within one view.
  store().setLabelOffset(label, "section", { u: 3, v: 4 });
  store().setDimOffset({ componentId: display, view: "elevation", dimension: "bottom" }, 5);
  store().setDimOffset({ componentId: display, view: "elevation", dimension: "center" }, 6);
  expect(find(display)).toMatchObject({
    labelOffset: { elevation: { u: 1, v: 2 }, section: { u: 3, v: 4 } },
    dimOffset: { elevation: { bottom: 5, center: 6 } },
  });
  // Clears the label's offsets for all views at once.
  store().resetLabel(label);
  expect(find(display)).not.toHaveProperty("labelOffset");
});

test("a power wire joins two things once, and only what takes power", () => {
  add("ma-bgr-series", 0, 40);
  const [source, target] = [1, 2].map(() => store().addComponentFromPart("blank-ru") ?? "");
  const display = add("generic-65", 0, 60);
  // A display is no rack item, so it can't be the source and no wire is begun.
  store().startPowerWire(display);
  expect(store().powerWireSourceId).toBeNull();
  store().startPowerWire(source ?? "");
  expect(store().addRackPowerConnection(display)).toBeNull();
  expect(store().addRackPowerConnection(target ?? "")).not.toBeNull();
  // The same source and target a second time give null, and the list below still holds a single
  // wire.
  expect(store().addRackPowerConnection(target ?? "")).toBeNull();
  expect(store().scene.connections).toMatchObject([{ kind: "power", powerSourceId: source }]);
});
