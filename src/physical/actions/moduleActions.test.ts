import { beforeEach, expect, test } from "vitest";
import type { Id } from "../../foundations/model/scene";
import {
  emptyLibraryState,
  setLibraryState,
  userElevationPart,
  userPartItems,
} from "../../library/services/libraryState";
import { editorStore } from "../../store/editorStore";

const store = editorStore.getState;
const find = (id: Id) => store().scene.components.find((component) => component.id === id);
const module = () => store().scene.components.find(({ moduleId }) => moduleId);

function drawBox(x: number, w: number): Id {
  const id = store().addWorkspaceAnnotation({
    type: "rect",
    view: "elevation",
    x,
    y: 40,
    w,
    h: 10,
  });
  return id ?? "";
}

/** Two boxes over u 0 to 20 and 30 to 40, as one component */
function codec(): Id {
  store().selectMany([drawBox(0, 20), drawBox(30, 10)]);
  store().createDrawingModule({ name: "Codec", category: ["Video"], depth: 5 });
  return module()?.id ?? "";
}

beforeEach(() => {
  setLibraryState(emptyLibraryState());
  store().newProject();
  store().setActiveView("elevation");
});

test("markup becomes a component that can be opened, changed and closed again", () => {
  const id = codec();
  expect(store().scene.components).toHaveLength(1);
  expect(find(id)).toMatchObject({
    size: { w: 40, h: 10, d: 5 },
    placement: { pos: { x: 20, y: 2.5, z: 45 } },
  });
  expect(store().userMessage).toBe("Created “Codec” in Video.");

  store().dragBy(id, { view: "elevation", du: 6, dv: 0 });
  store().endChange();
  expect(store().enterModuleEdit(id)).toBe(true);
  const pieces = store().editingModulePieceIds;
  expect(pieces.map((piece) => find(piece)?.placement)).toMatchObject([
    { pos: { x: 16 } },
    { pos: { x: 41 } },
  ]);

  store().removeComponent(pieces[1] ?? "");
  expect(store().finishModuleEdit("update")).toBe(true);
  expect(store().scene.components).toHaveLength(1);
  expect(find(id)).toMatchObject({
    size: { w: 20, h: 10, d: 5 },
    placement: { pos: { x: 16, z: 45 } },
  });
  expect(userElevationPart(module()?.moduleId)?.modulePieces).toHaveLength(1);

  store().enterModuleEdit(id);
  store().finishModuleEdit("create");
  expect(userPartItems().map(({ name }) => name)).toEqual(["Codec", "Codec 2"]);
  expect(find(id)?.label).toBe("Codec");
});

test("a module is either drawn or open, also after undo, redo and a look at the schematic", () => {
  const id = codec();
  const isOpen = () => {
    const open = find(id)?.moduleEditing === true;
    expect(store().editingModuleId).toBe(open ? id : null);
    expect(store().scene.components).toHaveLength(open ? 3 : 1);
    return open;
  };
  store().enterModuleEdit(id);
  store().setActiveView("schematic");
  store().setActiveView("elevation");
  expect(isOpen()).toBe(true);
  store().undo();
  expect(isOpen()).toBe(false);
  store().redo();
  expect(isOpen()).toBe(true);
  store().finishModuleEdit("update");
  expect(isOpen()).toBe(false);
  store().undo();
  expect(isOpen()).toBe(true);
  expect(store().finishModuleEdit("create")).toBe(true);
  expect(isOpen()).toBe(false);
});

test("an open module freezes its own wall only", () => {
  const id = codec();
  store().enterModuleEdit(id);
  store().setActiveView("plan");
  expect(store().editingModuleId).toBeNull();
  store().setActiveView("section");
  expect(store().editingModuleId).toBe(id);

  const wall = store().scene.activeWallElevationId ?? "";
  const other = store().addWallElevation();
  expect(store().editingModuleId).toBeNull();
  store().setActiveWallElevationId(wall);
  expect(store().editingModuleId).toBe(id);
  store().setActiveWallElevationId(other);
  expect(store().editingModuleId).toBeNull();
  store().setActiveWallElevationId(wall);
  store().removeComponent(id);
  expect(store().editingModuleId).toBeNull();
});

test("what is drawn or pasted while a module is open becomes a part of it", () => {
  const id = codec();
  store().enterModuleEdit(id);
  drawBox(50, 10);
  store().copySelection();
  store().pasteClipboard();
  expect(store().editingModulePieceIds).toEqual(expect.arrayContaining(store().selectedIds));
  store().removeComponent(store().selectedIds[0] ?? "");
  store().finishModuleEdit("update");
  expect(find(id)).toMatchObject({ size: { w: 60 }, placement: { pos: { x: 30 } } });
});

test("a module needs markup, a name and a folder", () => {
  const box = drawBox(0, 20);
  const create = (change: object) =>
    store().createDrawingModule({ name: "Codec", category: ["Video"], depth: 5, ...change });
  expect(create({ name: " " })).toBe(false);
  expect(create({ category: [""] })).toBe(false);
  expect(create({ depth: -1 })).toBe(false);
  store().selectMany([box, store().addBlankComponent()]);
  expect(create({})).toBe(false);
});
