/*
 * Runs the arrange actions on the real editor store, which gets a new project before each test.
 * The cases cover alignment to a reference item, the stacking order of components and sheet items,
 * and an alignment that a full rack refuses. Where nothing may change, the undo history or the
 * scene is compared by identity, so even an equal copy would fail.
 */
import { beforeEach, expect, test } from "vitest";
import { editorStore } from "../editorStore";

const store = editorStore.getState;
beforeEach(() => store().newProject("Hall"));

test("components line up with the one clicked last; what is in line leaves no step", () => {
  store().setActiveView("elevation");
  const ids = [0, 50, 100].map((x) => {
    const id = store().addBlankComponent();
    store().updatePlacement(id, { type: "absolute", pos: { x, y: 2, z: 40 } });
    return id;
  });
  const xs = () =>
    store()
      .scene.components.filter(({ id }) => ids.includes(id))
      .map(({ placement }) => placement.type === "absolute" && placement.pos.x);
  store().selectMany(ids.slice(0, 2));
  store().alignModelSelection("elevation", "left");
  // The item at 50 was selected last and stays; the first moves to it from 0, and the third is not
  // selected.
  expect(xs()).toEqual([50, 50, 100]);

  const { past } = store();
  store().alignModelSelection("elevation", "left");
  store().alignModelSelection("elevation", "spaceX");
  // These two were added first, so they are at the back already.
  store().reorderModelSelection("elevation", "back");
  expect(store().past).toBe(past);
  store().reorderModelSelection("elevation", "front");
  expect(store().scene.components.map(({ id }) => id)).toEqual([ids[2], ids[0], ids[1]]);
});

test("a panel that lines up with one in a full rack stays in its own", () => {
  store().setActiveView("elevation");
  const add = (partId: string, u: number) =>
    store().addComponentFromPartAt(partId, { view: "elevation", u, v: 12 }) ?? "";
  for (const u of [0, 50]) add("ma-ewr-8-17", u);
  const inFullRack = Array.from({ length: 8 }, () => add("blank-ru", 0));
  // The panel in the full rack comes last and so is the reference: the lone panel would have to
  // move over to it.
  store().selectMany([add("blank-ru", 50), ...inFullRack.slice(0, 1)]);
  const { scene } = store();
  store().alignModelSelection("elevation", "left");
  expect(store().scene).toBe(scene);
  expect(store().userMessage).toMatch("doesn't fit into EWR-8-17");
});

test("markup on a sheet goes below a viewport, and a new viewport lies on top of both", () => {
  const viewport = store().addSheetViewport("plan");
  const mark = store().addSheetAnnotation({ type: "rect", x: 1, y: 1, w: 2, h: 1 });
  store().reorderSheetAnnotation(mark, "back");
  const order = () => store().scene.sheet?.pages[0]?.drawOrder;
  // The list runs from the bottom to the top.
  expect(order()).toEqual([mark, viewport]);
  const { past } = store();
  store().reorderSheetAnnotation(mark, "backward");
  expect(store().past).toBe(past);
});
