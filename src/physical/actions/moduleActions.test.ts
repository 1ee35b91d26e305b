/*
 * Runs the drawing-module actions through the real editor store and the user library, with no
 * mocks. Most tests draw rectangles as markup, turn them into one component, open it again as
 * loose pieces, change those and write them back, then compare scene, library and user message.
 * Both the store and the library state are shared by the whole file, so they are emptied before
 * each test. Expected positions follow from the boxes drawn: a component sits at the middle of the
 * outline of its pieces, in inches.
 */
import { beforeEach, expect, test } from "vitest";
import type { Id } from "../../foundations/model/scene";
import type { LibraryPartItem } from "../../library/model/libraryFile";
import { ownItems, userElevationPart } from "../../library/model/userLibrary";
import {
  emptyLibraryState,
  libraryState,
  setLibraryState,
} from "../../library/services/libraryState";
import { addUserElevationPart, addUserProduct } from "../../library/services/userLibraryEditing";
import { editorStore } from "../../store/editorStore";
import { renderSceneView } from "../model/render/renderScene";
import { resolvePlacements } from "../model/solver/placements";

/**
 * Call this anew for each read. A state kept in a variable stays as it was at that moment and does
 * not show what later actions changed.
 */
const store = editorStore.getState;
const find = (id: Id) => store().scene.components.find((component) => component.id === id);
/**
 * Finds the first component that carries a module id. Copies carry one too, so tests with several
 * modules keep the id that codec() returned and look that up instead.
 */
const module = () => store().scene.components.find(({ moduleId }) => moduleId);

/**
 * Each box covers 40 to 50 in height, so whatever is made of such boxes has its centre at z 45 and
 * is 10 high.
 */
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
  // Selecting both is needed because createDrawingModule takes its pieces from the selection. The
  // gap from 20 to 30 belongs to the outline, so the component is 40 wide with its centre at 20.
  store().selectMany([drawBox(0, 20), drawBox(30, 10)]);
  store().createDrawingModule({ name: "Codec", category: ["Video"], depth: 5 });
  return module()?.id ?? "";
}

beforeEach(() => {
  // The library is kept apart from the project, so a new project alone would leave the parts of
  // earlier tests in it and names such as “Codec” would be taken.
  setLibraryState(emptyLibraryState());
  store().newProject();
  // Modules can only be created or opened with an elevation or section in front; in another view
  // the actions return false.
  store().setActiveView("elevation");
});

test("markup becomes a component that can be opened, changed and closed again", () => {
  const id = codec();
  expect(store().scene.components).toHaveLength(1);
  // Depth 5 puts the centre at y 2.5, half the depth, so that the back of the component touches
  // the wall.
  expect(find(id)).toMatchObject({
    size: { w: 40, h: 10, d: 5 },
    placement: { pos: { x: 20, y: 2.5, z: 45 } },
  });
  expect(store().userMessage).toBe("Created “Codec” in Video.");

  // The drag moves the centre from 20 to 26. The pieces must follow: their middles were at 10 and
  // 35 and are now expected at 16 and 41.
  store().dragBy(id, { view: "elevation", du: 6, dv: 0 });
  store().endChange();
  expect(store().enterModuleEdit(id)).toBe(true);
  const pieces = store().editingModulePieceIds;
  expect(pieces.map((piece) => find(piece)?.placement)).toMatchObject([
    { pos: { x: 16 } },
    { pos: { x: 41 } },
  ]);

  // Without the right piece only the box from 6 to 26 is left, so the update must shrink the width
  // to 20 and move the centre to 16.
  store().removeComponent(pieces[1] ?? "");
  expect(store().finishModuleEdit("update")).toBe(true);
  expect(store().scene.components).toHaveLength(1);
  expect(find(id)).toMatchObject({
    size: { w: 20, h: 10, d: 5 },
    placement: { pos: { x: 16, z: 45 } },
  });
  expect(userElevationPart(module()?.moduleId, libraryState())?.modulePieces).toHaveLength(1);

  // Saving as new adds a second library item under the next free name, while the component in the
  // scene keeps the label it had.
  store().enterModuleEdit(id);
  store().finishModuleEdit("create");
  expect(ownItems("elevation-parts", libraryState()).map(({ name }) => name)).toEqual([
    "Codec",
    "Codec 2",
  ]);
  expect(find(id)?.label).toBe("Codec");
});

test("a module is either drawn or open, also after undo, redo and a look at the schematic", () => {
  const id = codec();
  // Checks three signs of the same state together: the flag on the component, the id in the store
  // and the number of components. Open means the module plus its two pieces, so 3; closed means
  // the module alone.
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
  // One undo must close the module although the view was switched twice since it was opened, so
  // looking at another view may not take an undo step of its own.
  store().undo();
  expect(isOpen()).toBe(false);
  store().redo();
  expect(isOpen()).toBe(true);
  store().finishModuleEdit("update");
  expect(isOpen()).toBe(false);
  store().undo();
  expect(isOpen()).toBe(true);
  // The undo brought back the flag as well as the pieces, so the reopened module can be finished
  // again, this time as a new part.
  expect(store().finishModuleEdit("create")).toBe(true);
  expect(isOpen()).toBe(false);
});

// The store's editing id depends on what is in front: it is null on the plan or on another wall,
// and comes back with the wall that holds the open module. Removing the module ends the edit for
// good.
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
  // After pasting, the selection holds the pasted copy, which must have joined the pieces without
  // any further call.
  expect(store().editingModulePieceIds).toEqual(expect.arrayContaining(store().selectedIds));
  // Only the pasted copy goes. The boxes at 0 to 20, 30 to 40 and 50 to 60 remain, which gives a
  // width of 60 with the centre at 30.
  store().removeComponent(store().selectedIds[0] ?? "");
  store().finishModuleEdit("update");
  expect(find(id)).toMatchObject({ size: { w: 60 }, placement: { pos: { x: 30 } } });
});

test("an update gives its drawing to the component and its part; others keep theirs", () => {
  const id = codec();
  const part = module()?.partId ?? "";
  const copy = store().addComponentFromPartAt(part, { view: "elevation", u: 200, v: 45 }) ?? "";
  const before = find(copy);
  store().enterModuleEdit(id);
  drawBox(50, 10);
  store().finishModuleEdit("update");
  expect(find(id)?.size).toEqual({ w: 60, h: 10, d: 5 });
  // Compares identity, not just content: the copy's object may not even have been replaced by the
  // update, although it was made from the same part.
  expect(find(copy)).toBe(before);
  const size = { widthIn: 60, depthIn: 5, heightIn: 10 };
  expect(userElevationPart(part, libraryState())).toMatchObject(size);
});

test("a colleague's component has no part to update, whatever has its id in the library", () => {
  const id = codec();
  const partId = module()?.partId ?? "";
  // Emptying the library makes the component look as if it came from someone else's project: it
  // still names a part id that this library does not know.
  setLibraryState(emptyLibraryState());
  const jack = { id: "p", name: "In", direction: "in", signal: "audio", format: "xlr" } as const;
  addUserProduct({ id: "amp", name: "Amp", category: ["Audio"], role: "amp", ports: [jack] });
  // An unrelated part takes that very id and points to a product with a port. Neither may be
  // mistaken for the component's own part.
  const names = { id: partId, name: "Table box", kind: "generic", schematicId: "amp" } as const;
  addUserElevationPart({ ...names, widthIn: 9, depthIn: 4, heightIn: 3 });
  const own = libraryState().libraries;
  store().setDrawingModuleRole(id, "display");
  store().enterModuleEdit(id);
  drawBox(50, 10);
  expect(store().finishModuleEdit("update")).toBe(false);
  expect(store().userMessage).toBe("There is no module to update. Create a new one.");
  // Two undos take back the box and the opening. The refused update added no step, so the role set
  // before them is still there and the width is 40 again.
  store().undo();
  store().undo();
  expect(find(id)).toMatchObject({ role: "display", size: { w: 40 } });
  store().placeComponentOnSchematic(id);
  // The empty port list shows that the device was not built from the amp, which has one port.
  expect(store().scene.schematic?.devices).toMatchObject([{ label: "Codec", ports: [] }]);
  expect(libraryState().libraries).toBe(own);
});

test.each([
  ["here", () => {}],
  ["in a colleague's library", () => setLibraryState(emptyLibraryState())],
])("a component drawn %s has its icon on the schematic, and a typed label as ID", (_, open) => {
  const id = codec();
  store().setDrawingModuleRole(id, "projector");
  store().copySelection();
  store().pasteClipboard();
  store().updateComponent(id, { label: "PJ-101" });
  // The library is swapped only after the component, its role and its copy exist, so the second
  // case shows what the scene can tell by itself.
  open();
  for (const { id } of store().scene.components) store().placeComponentOnSchematic(id);
  // Devices come in the order of the components placed, so the relabelled original is first and
  // its pasted copy second.
  const [named, unnamed] = store().scene.schematic?.devices ?? [];
  const shared = { role: "projector", partNumber: "Codec", ports: [] };
  expect(named).toMatchObject({ ...shared, refId: "PJ-101" });
  expect(unnamed).toMatchObject({ role: "projector", label: "Codec" });
  // A label that still is the name from creation does not count as an ID; only the typed “PJ-101”
  // does.
  expect(unnamed).not.toHaveProperty("refId");
});

test("a part of the same names with another drawing stays as it is, and the user hears so", () => {
  const id = codec();
  const { modulePieces = [], ...part } = ownItems(
    "elevation-parts",
    libraryState(),
  )[0] as object & {
    modulePieces?: object[];
  };
  // Same names and id, but with the first piece left out, so the library's item is now drawn
  // otherwise than the component.
  addUserElevationPart({ ...part, modulePieces: modulePieces.slice(1) } as LibraryPartItem);
  const own = libraryState().libraries;
  // Depth 9 is set on the component alone. The update must keep it, since markup in an elevation
  // says nothing about depth.
  store().updateComponent(id, { size: { w: 40, h: 10, d: 9 } });
  store().setDrawingModuleRole(id, "display");
  store().enterModuleEdit(id);
  drawBox(50, 10);
  expect(store().finishModuleEdit("update")).toBe(true);
  expect(store().userMessage).toBe(
    "Updated “Codec”. Your library has another “Codec”, which stays as it is.",
  );
  expect(find(id)?.size).toEqual({ w: 60, h: 10, d: 9 });
  // The same object as before means that neither the role nor the new drawing was written to the
  // library.
  expect(libraryState().libraries).toBe(own);
});

test("the user's own component updates its part, also after it was renamed", () => {
  const id = codec();
  // The label would give the name “Codec left”, but an update keeps the name of its item, so the
  // list still holds a single “Codec”, now 60 wide.
  store().updateComponent(id, { make: "Zeta", model: "Z-1", label: "Codec left" });
  store().enterModuleEdit(id);
  drawBox(50, 10);
  store().finishModuleEdit("update");
  expect(ownItems("elevation-parts", libraryState())).toMatchObject([
    { name: "Codec", widthIn: 60 },
  ]);
});

// What looks to the right end is seen the other way round.
test.each([90, 270])(
  "turned by %i, a component is edited in its section as it is seen there",
  (turn) => {
    const id = codec();
    const planDocumentId = store().scene.activePlanDocumentId ?? "";
    store().setActiveView("plan");
    const wallElevationId = store().scene.activeWallElevationId ?? "";
    const tag = { planDocumentId, wallElevationId, viewKind: "elevation" } as const;
    store().placePlanWallTag({ ...tag, center: { x: 0, y: 0 }, bearingDeg: 0, width: 400 });
    const onPlan = store().scene.planDocuments?.[0]?.components[0]?.id ?? "";
    // The turn is set on the component's entry in the plan, while the edit that follows takes
    // place in the section of the wall.
    store().setComponentRotation(onPlan, turn);
    store().setActiveView("section");
    // Lists the rectangles as rendered, as rounded x and width from left to right. Sorting removes
    // the drawing order, so lists taken before, during and after the edit can be compared
    // directly.
    const linesSeen = () =>
      renderSceneView(store().scene, "section")
        .shapes.flatMap((shape) => (shape.id.startsWith("ann-rect") && "w" in shape ? shape : []))
        .map(({ x, w }) => [x, w].map(Math.round))
        .sort(([a = 0], [b = 0]) => a - b);
    const before = linesSeen();
    expect(before).toHaveLength(2);
    expect(store().enterModuleEdit(id)).toBe(true);
    expect(linesSeen()).toEqual(before);
    // Puts the new box 10 beyond the rightmost edge. It makes the drawing lopsided, so a wrong
    // mirroring or a shift with the wrong sign would show in the last comparison.
    const beside = Math.max(...before.map(([x = 0, w = 0]) => x + w)) + 10;
    const box = { x: beside, y: 40, w: 6, h: 10 };
    store().addWorkspaceAnnotation({ type: "rect", view: "section", ...box });
    const open = linesSeen();
    expect(open).toHaveLength(3);
    store().finishModuleEdit("update");
    expect(linesSeen()).toEqual(open);
  },
);

test("a module that hangs on something is edited where it hangs", () => {
  const id = codec();
  const shelf = store().addBlankComponent();
  store().updatePlacement(shelf, { type: "absolute", pos: { x: 100, y: 5, z: 70 } });
  store().updatePlacement(id, {
    ...{ type: "relative", ref: shelf, refAnchor: "top", selfAnchor: "bottom" },
    offset: { x: 0, y: 0, z: 0 },
  });
  // The solver puts the module's centre at x 100, so its outline runs from 80 to 120. The pieces
  // 20 and 10 wide then have their middles at 90 and 115.
  store().enterModuleEdit(id);
  const [left = "", right = ""] = store().editingModulePieceIds;
  expect([left, right].map((piece) => find(piece)?.placement)).toMatchObject([
    { pos: { x: 90, z: 82 } },
    { pos: { x: 115, z: 82 } },
  ]);
  store().removeComponent(right);
  store().finishModuleEdit("update");
  const { boxes } = resolvePlacements(store().scene);
  // Only 80 to 100 is left, so the centre moves by 10 to x 90. The height stays 82, and the
  // placement must still refer to the shelf.
  expect(boxes.get(id)?.center).toMatchObject({ x: 90, z: 82 });
  expect(find(id)?.placement.type).toBe("relative");
});

test("dimensions and new parts are none of its pieces, and its section can end the edit", () => {
  const measure = () =>
    store().addWorkspaceAnnotation({
      ...{ type: "polyline", view: "elevation", x: 0, y: 20, w: 40, h: 8 },
      props: { measure: { kind: "length" } },
    }) ?? "";
  const first = measure();
  // The dimension line may be selected along with the box, but it is left out of the drawing: the
  // width is 20, not the 40 that the line spans.
  store().selectMany([drawBox(0, 20), first]);
  store().createDrawingModule({ name: "Codec", category: ["Video"], depth: 5 });
  const id = module()?.id ?? "";
  expect(find(id)).toMatchObject({ size: { w: 20, h: 10 } });
  store().enterModuleEdit(id);
  const second = measure();
  const box = store().addComponentFromPartAt("box-2gang", { view: "elevation" }) ?? "";
  // The module was opened in the elevation. Finishing goes by the view stored with the module, so
  // it also works with the section in front.
  store().setActiveView("section");
  expect(store().finishModuleEdit("update")).toBe(true);
  // Both dimensions and the placed box outlive the edit; only the markup that became pieces is
  // deleted.
  expect(
    store()
      .scene.components.map((component) => component.id)
      .sort(),
  ).toEqual([id, first, second, box].sort());
});

test("a wall shows what was drawn, also when it came from a plan, and of old without its drawing", () => {
  codec();
  const part = module()?.partId ?? "";
  store().setActiveView("plan");
  const planDocumentId = store().scene.activePlanDocumentId ?? "";
  const tag = { planDocumentId, viewKind: "elevation", center: { x: 0, y: 0 } } as const;
  store().placePlanWallTag({ ...tag, bearingDeg: 0, width: 400, seedFromActive: true });
  // On the plan, u counts from the middle of the tag. With a width of 400 the wall begins at -200,
  // so u -100 is x 100 along the wall.
  store().addComponentFromPartAt(part, { view: "plan", u: -100, v: 5 });
  const copy = () => store().scene.components.at(-1);
  const drawn = { modulePieces: copy()?.modulePieces, size: { w: 40, h: 10 } };
  expect(drawn.modulePieces).toHaveLength(2);
  expect(copy()).toMatchObject({ placement: { pos: { x: 100, z: 60 } }, showOnPlan: true });

  // Works on a clone, since the scene in the store may not be changed in place. The pieces are
  // removed from the active components and from the stored versions alike, so that no record still
  // holds them.
  const old = structuredClone(store().scene);
  for (const { components } of [old, ...(old.wallElevations?.[0]?.versions ?? [])]) {
    delete components.at(-1)?.modulePieces;
  }
  store().loadScene(old);
  expect(copy()?.modulePieces).toBeUndefined();
  // Syncing the wall tag must fill in the missing drawing again.
  store().syncPlanWallTagContents(store().scene.planDocuments?.[0]?.wallTags[0]?.id ?? "");
  expect(copy()).toMatchObject(drawn);
});

test("what is attached to a component stays where it is when a box is drawn into that", () => {
  const id = codec();
  const display =
    store().addComponentFromPartAt("samsung-qb55c", { view: "elevation", u: 20, v: 48 }) ?? "";
  const anchors = { refAnchor: "center", selfAnchor: "center" } as const;
  const offset = { x: 0, y: 0, z: 3 };
  // Centre on centre ties the display to the middle of the module, the very point that moves when
  // a box is added at one end.
  store().updatePlacement(display, { type: "relative", ref: id, ...anchors, offset });
  const place = () => resolvePlacements(store().scene).boxes.get(display)?.center;
  const before = place();
  store().enterModuleEdit(id);
  drawBox(60, 20);
  store().finishModuleEdit("update");
  // The outline grows from 0 to 40 to 0 to 80, so the centre moves from 20 to 40. With its offset
  // unchanged the display would move 20 along.
  expect(find(id)?.size.w).toBe(80);
  expect(place()).toEqual(before);
});

test("what lies on top of other markup does so in the component, in whatever order it was clicked", () => {
  const [housing, knob] = [drawBox(0, 20), drawBox(5, 2)];
  // The knob is named first on purpose. The pieces must follow the order of the scene, housing
  // before knob, or the housing would cover the knob.
  store().selectMany([knob, housing]);
  store().createDrawingModule({ name: "Dimmer", category: ["Light"], depth: 2 });
  expect(module()?.modulePieces?.map(({ w }) => w)).toEqual([20, 2]);
});

test("a drawn component is as large on the schematic, and so is what is placed for a copy of it", () => {
  const id = codec();
  store().placeComponentOnSchematic(id);
  const device = () => store().scene.schematic?.devices.at(-1);
  expect(device()?.sizeIn).toEqual({ w: 40, d: 5, h: 10 });
  store().setActiveView("elevation");
  store().enterModuleEdit(id);
  drawBox(40, 20);
  store().finishModuleEdit("update");
  // The device was placed before the edit and must follow the new width, which the box from 40 to
  // 60 brings to 60.
  expect(device()?.sizeIn).toEqual({ w: 60, d: 5, h: 10 });

  store().setActiveView("schematic");
  store().selectSchematic(device()?.id ?? "");
  store().copySelection();
  store().pasteClipboard();
  // The pasted device is now the last one, and the component placed for it must take the redrawn
  // size.
  store().placeSchematicOnElevation(device()?.id ?? "");
  expect(find(device()?.elevationComponentId ?? "")?.size).toEqual({ w: 60, d: 5, h: 10 });
});

test("a module needs markup, a name and a folder", () => {
  const box = drawBox(0, 20);
  const create = (change: object) =>
    store().createDrawingModule({ name: "Codec", category: ["Video"], depth: 5, ...change });
  // Name, folder and depth are checked before the selection, so these three calls fail whatever is
  // selected.
  expect(create({ name: " " })).toBe(false);
  expect(create({ category: [""] })).toBe(false);
  expect(create({ depth: -1 })).toBe(false);
  // A selection that holds anything besides markup is refused as a whole instead of using just the
  // box.
  store().selectMany([box, store().addBlankComponent()]);
  expect(create({})).toBe(false);
});
