/*
 * Runs the selection commands against the one shared store, as the interface would, and reads the
 * resulting state. Before each test a fresh sheet is loaded on which "a" and "b" form a group,
 * while "c" and the tag stand alone.
 */
import { beforeEach, expect, test } from "vitest";
import { newSheetAnnotation } from "../../foundations/model/markup/annotation";
import type { Scene } from "../../foundations/model/scene";
import { editorStore } from "../editorStore";
import { createNewScene } from "../model/newScene";

/**
 * Has to be called for each read: a state kept in a variable would not show later changes.
 */
const store = editorStore.getState;

/** A sheet with three texts, two of them grouped, and a tag. */
function sheetScene(): Scene {
  const scene = createNewScene();
  const page = scene.sheet?.pages[0];
  for (const id of ["a", "b", "c"]) {
    page?.annotations.push(newSheetAnnotation({ id, type: "text", x: 1, y: 1, w: 2, h: 1 }));
  }
  page?.tags.push({ id: "tag", tag: "1", x: 5, y: 5 });
  // Grouping works on the surface in front, so the sheet must be the active view before the items
  // are grouped.
  scene.view = { layout: "single", panes: ["sheet"], active: "sheet" };
  return scene;
}

beforeEach(() => {
  store().loadScene(sheetScene());
  store().selectSheetItems(["a", "b"]);
  store().groupSelection();
});

test("a click takes the whole group, until one member is singled out", () => {
  store().select("a");
  expect(store()).toMatchObject({ selectedIds: ["a", "b"], selectionReferenceId: "a" });
  expect(store().soloGroupMember("a")).toBe(true);
  expect(store().selectedIds).toEqual(["a"]);
  store().select("a");
  expect(store()).toMatchObject({ selectedIds: ["a"], groupSoloId: "a" });
  // Singling out the same member twice reports false, since `groupSoloId` already holds it.
  expect(store().soloGroupMember("a")).toBe(false);
  store().select("c");
  expect(store()).toMatchObject({ selectedIds: ["c"], groupSoloId: null });
  expect(store().soloGroupMember("c")).toBe(false);
});

test("another item joins the group, and ungrouping one member dissolves it", () => {
  // The selection is exactly the existing group, so there is nothing to group until the tag joins.
  expect(store().canGroupSelection()).toBe(false);
  store().toggleSheetItem("tag");
  expect(store().groupSelection()).toBe(true);
  store().selectSheetTag("tag");
  expect(new Set(store().selectedIds)).toEqual(new Set(["a", "b", "tag"]));
  store().soloGroupMember("tag");
  // A tag selected alone stands in its own field, which leaves `selectedIds` empty.
  expect(store()).toMatchObject({ selectedSheetTagId: "tag", selectedIds: [] });
  expect(store().ungroupSelection()).toBe(true);
  store().select("a");
  expect(store().selectedIds).toEqual(["a"]);
});

test("items of several kinds move, and are deleted, in one step each", () => {
  store().selectSheetItems(["c", "tag"]);
  const steps = store().past.length;
  expect(store().nudgeSheetSelection(1, -0.5)).toBe(true);
  // The tag started at 5, 5, and the nudge of 1, -0.5 takes it to 6, 4.5.
  expect(store().scene.sheet?.pages[0]?.tags[0]).toMatchObject({ x: 6, y: 4.5 });
  expect(store().deleteSelection()).toBe(true);
  const [page] = store().scene.sheet?.pages ?? [];
  expect(page?.annotations.map(({ id }) => id)).toEqual(["a", "b"]);
  expect(page?.tags).toEqual([]);
  // Compares identity: the page and its first version must share one array of tags.
  expect(page?.versions[0]?.tags).toBe(page?.tags);
  // One step for the nudge and one for the deletion, though each touched two items.
  expect(store().past).toHaveLength(steps + 2);
  expect(store().nudgeSheetSelection(1, 1)).toBe(false);
});

test("inside an open viewport, clicks pick single items, and Delete leaves them alone", () => {
  store().enterViewportVisibilityEdit("viewport");
  // "a" is still in its group, yet comes alone, because groups are not expanded here.
  store().select("a");
  expect(store().selectedIds).toEqual(["a"]);
  expect(store().deleteSelection()).toBe(false);
  expect(store().canUngroupSelection()).toBe(false);
});

test("Select All takes what the drawing in front shows", () => {
  expect(store().selectAll()).toBe(true);
  expect(store().deleteSelection()).toBe(true);
  const [page] = store().scene.sheet?.pages ?? [];
  expect([page?.annotations, page?.tags]).toEqual([[], []]);
  expect(store().selectAll()).toBe(false);

  store().setActiveView("elevation");
  // Two equal boxes on one elevation, 40 apart; the second is then hidden and must be missing from
  // the selection.
  const [shown, hidden] = [0, 40].map((u) =>
    store().addComponentFromPartAt("box-2gang", { view: "elevation", u, v: 30 }),
  );
  store().editComponents([hidden ?? ""], (component) => {
    component.showOnElevation = false;
  });
  // A note on the section of the same wall
  store().addWorkspaceAnnotation({ type: "rect", view: "section", x: 0, y: 0, w: 9, h: 9 });
  expect(store().selectAll()).toBe(true);
  expect(store().selectedIds).toEqual([shown]);
});

test("an item that gets selected ends the selection of a wall marker", () => {
  // The marker needn't exist on a plan: only the selection field is tested.
  store().selectPlanWallTag("marker");
  store().select("a");
  expect(store().selectedPlanWallTagId).toBeNull();
});
