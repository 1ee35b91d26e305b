/*
 * Drives the editor store through its layout and pane actions and checks which view stands in each
 * pane, which page that pane shows and which page is active. The store is shared by the tests: its
 * wiring is installed once, and a new project before each test gives it a fresh scene. Several
 * tests also check that moving between views leaves the undo history empty and the project without
 * unsaved changes.
 */
import { beforeAll, beforeEach, expect, test } from "vitest";
import { editorStore } from "../editorStore";
import { activePageOf, paneShownPage } from "../model/panePages";
import { isDirty } from "../services/sceneRevisions";
import { installStoreWiring } from "../storeWiring";

/**
 * Holds the function and not its result, so every `store()` reads the state left by the actions
 * before it.
 */
const store = editorStore.getState;

beforeAll(installStoreWiring);
beforeEach(() => {
  store().newProject("Hall");
});

test("a new project in three panes shows schematic, elevation and plan, and stays clean", () => {
  store().setLayout("triple");
  expect(store().scene.view.panes).toEqual(["schematic", "elevation", "plan"]);
  expect(store()).toMatchObject({ past: [] });
  expect(isDirty(store())).toBe(false);
});

test("one pane is left with the view that was active", () => {
  store().setLayout("triple");
  // The third pane of a new project in three panes holds the plan, so this brings the plan to the
  // front before the other two panes go.
  store().focusPane(2);
  store().setLayout("single");
  expect(store().scene.view).toMatchObject({ panes: ["plan"], active: "plan", activePaneIndex: 0 });
  expect(store().editorMode).toBe("model");
});

test("two panes show two plans, and edits land on the one in front", () => {
  const first = activePageOf(store().scene, "plan") ?? "";
  const second = store().addPlanDocument("Balcony");
  store().setLayout("double");
  store().setPaneView(0, "plan");
  store().setPaneView(1, "plan");
  // Pane 0 has the focus, so this changes only the page of pane 1; the active plan stays the new
  // one.
  store().setPanePage(1, first);
  expect(activePageOf(store().scene, "plan")).toBe(second);

  store().startPlanCalibrate();
  // The point belongs to the plan in pane 0. Focusing pane 1 brings another plan to the front,
  // which must drop the point but leave calibration switched on.
  store().addPlanCalibratePoint({ u: 1, v: 2 });
  store().focusPane(1);
  expect(store()).toMatchObject({ planCalibrateMode: true, planCalibratePoints: [] });
  expect(activePageOf(store().scene, "plan")).toBe(first);
  expect(paneShownPage(store().scene, 0, "plan")).toBe(second);
});

test("a view that comes to the front shows the active page of its kind", () => {
  const first = activePageOf(store().scene, "plan") ?? "";
  store().setActiveView("plan");
  store().setActiveView("schematic");
  // The pane has shown the first plan by now. The one added since has to win over that memory when
  // the plan view returns.
  const second = store().addPlanDocument("Balcony");
  store().setActiveView("plan");
  expect(paneShownPage(store().scene, 0, "plan")).toBe(second);
  expect(second).not.toBe(first);
});

test("an elevation and its section turn to each other, also after another wall was shown", () => {
  const walls = () => (store().scene.wallElevations ?? []).map(({ id }) => id);
  store().addWallElevation();
  const [first = "", second = ""] = walls();
  // The third pass returns to the first wall after the second one's section was shown, so a
  // section left over from an earlier pass would be noticed.
  for (const wall of [first, second, first]) {
    store().setPaneView(0, "elevation");
    store().setPanePage(0, wall);
    store().setPaneView(0, "section");
    expect(paneShownPage(store().scene, 0, "section")).toBe(wall);
  }
});

test("the page in front stays in front when its pane is closed", () => {
  store().setLayout("triple");
  store().setPaneView(0, "plan");
  const second = store().addPlanDocument("Balcony");
  store().focusPane(2);
  store().setPanePage(2, second);
  // Panes 0 and 2 both show plans now: pane 0 the first one, and pane 2, which has the focus, the
  // new one.
  store().setPanePage(0, store().scene.planDocuments?.[0]?.id ?? "");
  // Two panes have no index 2, so the focus moves to the plan in pane 0. That pane had the first
  // plan, and must now show the new one.
  store().setLayout("double");
  expect(store().scene.view).toMatchObject({ panes: ["plan", "elevation"], activePaneIndex: 0 });
  expect(paneShownPage(store().scene, 0, "plan")).toBe(second);
  expect(activePageOf(store().scene, "plan")).toBe(second);
});

test("looking around changes panes and mode, and nothing that could be saved or undone", () => {
  store().setLayout("triple");
  store().focusPane(2);
  expect(store().editorMode).toBe("model");
  store().setPaneView(2, "sheet");
  expect(store()).toMatchObject({ editorMode: "sheet", scene: { view: { active: "sheet" } } });
  // Both shares lie outside their limits: 0.1 is raised to 0.35, and 0.95 is lowered to 0.8.
  store().setPaneSplits({ triplePrimary: 0.1, doublePrimary: 0.95 });
  expect(store().scene.view.paneSplits).toEqual({ triplePrimary: 0.35, doublePrimary: 0.8 });
  store().setLayout("single");
  expect(store().scene.view).toMatchObject({ panes: ["sheet"], activePaneIndex: 0 });
  store().setLayout("double");
  expect(store().scene.view.panes).toEqual(["sheet", "elevation"]);
  expect(store()).toMatchObject({ past: [] });
  expect(isDirty(store())).toBe(false);
});

test("an undo keeps the panes as they are, and shows the drawing that it changes", () => {
  store().setActiveView("schematic");
  store().addBlankSchematicDevice();
  store().addBlankSchematicDevice();
  store().setLayout("double");
  store().setPaneView(1, "plan");
  store().focusPane(1);
  // The schematic still stands in pane 0, so undoing the second device only moves the focus there
  // from the plan.
  store().undo();
  const { view } = store().scene;
  expect(view).toMatchObject({ panes: ["schematic", "plan"], active: "schematic" });

  // No pane shows the schematic after this. The next undo has to bring it in, and it replaces the
  // plan, not the elevation that was just chosen.
  store().setPaneView(0, "elevation");
  store().undo();
  expect(store().scene.view.panes).toEqual(["elevation", "schematic"]);
  expect(store()).toMatchObject({ editorMode: "schematic" });
  expect(isDirty(store())).toBe(false);
});

test("undo and redo show the drawing that they change, wherever one has gone in between", () => {
  const first = activePageOf(store().scene, "schematic") ?? "";
  store().openDrawing("schematic", first);
  store().addBlankSchematicDevice();
  const second = store().addSchematicDocument();
  const shown = () => [store().scene.view.active, activePageOf(store().scene, "schematic")];
  // There are two steps to undo: the device on the first page, then the second page itself. The
  // second round shows that both still work after a full undo and redo.
  for (let round = 0; round < 2; round++) {
    store().setActiveView("sheet");
    store().undo();
    expect(shown()).toEqual(["schematic", first]);
    store().undo();
    expect(store().scene.schematic?.devices).toHaveLength(0);

    store().setActiveView("plan");
    store().redo();
    expect(shown()).toEqual(["schematic", first]);
    store().setActiveView("plate");
    store().redo();
    expect(shown()).toEqual(["schematic", second]);
  }
});
