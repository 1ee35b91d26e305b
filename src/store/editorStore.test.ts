// @vitest-environment happy-dom
import { beforeAll, beforeEach, expect, test } from "vitest";
import type { Scene } from "../foundations/model/scene";
import { changeSceneLive } from "./commit";
import { editorStore } from "./editorStore";
import { isDirty, sceneRevision } from "./services/sceneRevisions";
import { installStoreWiring } from "./storeWiring";

const store = editorStore.getState;
const projectName = () => store().scene.projectName;

beforeAll(installStoreWiring);
// All tests share one store, so each starts from a new project. Replacing the inputs also takes
// the focus away: no typing run reaches into the next test.
beforeEach(() => {
  document.body.innerHTML = "<input id='name'><input id='client'>";
  store().newProject("Hall");
});

// No field has the focus, so each rename is a step. The 50 kept scenes are P10 to P59: the ten
// undos too many do nothing, and the clean "Hall" is out of reach.
test("history holds the last 50 steps", () => {
  for (let i = 1; i <= 60; i++) store().setProjectName(`P${i}`);
  expect(store().past).toHaveLength(50);

  for (let i = 0; i < 60; i++) store().undo();
  expect(projectName()).toBe("P10");
  expect(isDirty(store())).toBe(true);
  for (let i = 0; i < 60; i++) store().redo();
  expect(projectName()).toBe("P60");
});

// Clean means that the scene has the revision last saved, not that nothing can be undone. After
// "Lobby" is saved, going back to "Hall" makes the project dirty.
test("a project is clean exactly in the state that was saved", () => {
  expect(isDirty(store())).toBe(false);
  store().setProjectName("Lobby");
  expect(isDirty(store())).toBe(true);
  store().undo();
  expect(isDirty(store())).toBe(false);

  store().redo();
  store().markDocumentSaved();
  store().setProjectName("Foyer");
  store().undo();
  expect(isDirty(store())).toBe(false);
  store().undo();
  expect(isDirty(store())).toBe(true);
});

// Both calls set what is already set. A step here would also bring a new revision, and the project
// would ask to be saved.
test("an edit that changes nothing leaves a new project clean", () => {
  const { id, currentVersionId } = store().scene.schematic ?? {};
  store().setSchematicVersion(currentVersionId ?? "");
  store().renameSchematicDocument(id ?? "", store().scene.schematic?.name ?? "");
  expect(store()).toMatchObject({ past: [] });
  expect(isDirty(store())).toBe(false);
});

// The undo removes only the second component, so the first stays selected. Elevation and plan both
// belong to the "model" editor, so the change of view doesn't clear the selection either.
test("what an undo takes away is not selected any more", () => {
  store().setActiveView("elevation");
  const first = store().addBlankComponent();
  const second = store().addBlankComponent();
  store().selectMany([first, second]);
  store().undo();
  expect(store().selectedIds).toEqual([first]);
  store().setActiveView("plan");
  expect(store().selectedIds).toEqual([first]);
});

// The revision is taken when writing begins and handed over when it ends. Marking the current
// scene instead would pass off the later name as saved.
test("what is edited while the file is being written stays unsaved", () => {
  store().setProjectName("written");
  const written = sceneRevision(store().scene);
  store().setProjectName("edited meanwhile");
  store().markDocumentSaved(written);
  expect(isDirty(store())).toBe(true);
  store().undo();
  expect(isDirty(store())).toBe(false);
});

// Only the first letter in a field adds a step; the others join it. Going back to "name" starts a
// third run, so one undo takes away all of "Stage" and shows the whole "Foyer".
test("letters typed into one field are one step, until the field loses the focus", () => {
  const type = (id: string, text: string) => {
    document.getElementById(id)?.focus();
    for (let end = 1; end <= text.length; end++) store().setProjectName(text.slice(0, end));
  };
  type("name", "Lobby");
  expect(store().past).toHaveLength(1);
  type("client", "Foyer");
  type("name", "Stage");
  expect(store().past).toHaveLength(3);
  store().undo();
  expect(projectName()).toBe("Foyer");
});

// "Lobby 2" opens a step, and the first "Lobby" matches the scene before it, so `commitScene`
// drops that step again. The second "Lobby" changes nothing. "Lobby 3" then opens a new step,
// which "Lobby 34" joins.
test("letters that are typed and deleted again leave no step, and the next ones are one of their own", () => {
  store().setProjectName("Lobby");
  const { past } = store();
  document.getElementById("name")?.focus();
  for (const name of ["Lobby 2", "Lobby", "Lobby"]) store().setProjectName(name);
  expect(store().past).toEqual(past);
  for (const name of ["Lobby 3", "Lobby 34"]) store().setProjectName(name);
  store().undo();
  expect(projectName()).toBe("Lobby");
});

// `openPendingChange` adds a step and empties the redo list before it is known whether anything
// will move. `settlePendingChange` puts both lists back when the scene still has its old revision.
test("a click that moved nothing costs no step, no redo and no place in a full history", () => {
  for (let i = 0; i < 52; i++) store().setProjectName(`P${i}`);
  store().undo();
  const { past, future } = store();
  store().beginChange();
  window.dispatchEvent(new Event("pointerup"));
  expect(store().past).toEqual(past);
  expect(store().future).toEqual(future);
});

// `commitScene` must return before `showEdit`, which would empty the redo list that still holds
// "Foyer".
test("a value set to what it was costs no step and no redo", () => {
  store().setProjectName("Lobby");
  store().setProjectName("Foyer");
  store().undo();
  const { past, future } = store();
  store().setProjectName("Lobby");
  expect(store()).toMatchObject({ past, future });
});

/**
 * The spread shares all records but the name with the scene shown, as `changeSceneLive` expects of
 * `next`.
 */
function renameLive(projectName: string): void {
  changeSceneLive(editorStore.setState, store, { ...store().scene, projectName });
}

// The step is added when the gesture opens, not with its moves, so "a" never gets into the history
// and redo goes straight to "b".
test("all live changes of a gesture are one step", () => {
  store().beginChange();
  for (const name of ["a", "b"]) renameLive(name);
  store().endChange();
  expect(store().past).toHaveLength(1);
  store().undo();
  expect(projectName()).toBe("Hall");
  store().redo();
  expect(projectName()).toBe("b");
});

// The last move makes a new scene object that equals the first one. `isSameTree` finds that out,
// and the old revision is carried over: without it the project would count as changed.
test("a drag back to where it began costs no step, no redo and no saving", () => {
  store().setProjectName("Lobby");
  store().undo();
  const { past, future } = store();
  store().beginChange();
  for (const name of ["a", "Hall"]) renameLive(name);
  store().endChange();
  expect(store()).toMatchObject({ past, future });
  expect(isDirty(store())).toBe(false);
});

// After the undo no gesture is open, so the move to "b" opens one from "Hall" by itself. "c"
// belongs to it too, and one undo takes back both.
test("a drag that goes on after an undo can be undone too", () => {
  store().beginChange();
  renameLive("a");
  store().undo();
  for (const name of ["b", "c"]) renameLive(name);
  store().endChange();
  expect(projectName()).toBe("c");
  store().undo();
  expect(projectName()).toBe("Hall");
});

// The three steps are the adding, the drag up to the removal, and the removal. The move after it
// finds nothing to drag and must not leave a fourth.
test("a drag whose item is deleted halfway leaves no empty step", () => {
  store().setActiveView("elevation");
  const id = store().addBlankComponent();
  const dragOn = () => store().dragBy(id, { view: "elevation", du: 3, dv: 0 });
  store().beginChange();
  dragOn();
  store().removeComponent(id);
  dragOn();
  store().endChange();
  expect(store().past).toHaveLength(3);
});

// Cancelling puts back the very scene and both lists from before the press, so the revision is the
// saved one and "Lobby" can still be redone.
test("a cancelled gesture leaves neither a step nor a change to save, and costs no redo", () => {
  store().setProjectName("Lobby");
  store().undo();
  store().beginChange();
  renameLive("a");
  store().cancelChange();
  expect(store()).toMatchObject({ past: [] });
  expect(isDirty(store())).toBe(false);
  store().redo();
  expect(projectName()).toBe("Lobby");
});

test("another project ends what was under way in the last one, but what was copied stays", () => {
  const clipboard = { surface: "sheet", annotations: [] } as const;
  // Set directly, without the actions that would lead here. The clipboard gets an array of its
  // own, since `as const` makes the one above read-only.
  editorStore.setState({
    tool: "sheetTag",
    pendingPlaceSchematicId: "codec",
    planCalibrateMode: true,
    workspaceClipboard: { ...clipboard, annotations: [] },
  });
  store().setProjectName("Lobby");
  store().loadScene(store().scene, "Lobby.lumo", { "0:plan:p": { zoom: 2, pan: { x: 0, y: 0 } } });
  expect(store()).toMatchObject({
    tool: "select",
    pendingPlaceSchematicId: null,
    planCalibrateMode: false,
    workspaceClipboard: clipboard,
    past: [],
    fileEstablished: true,
    projectPath: "Lobby.lumo",
    viewCameras: { "0:plan:p": { zoom: 2 } },
  });
  // A new project drops the clipboard, while a loaded one keeps it. A name of blanks counts as
  // none.
  store().newProject("  ");
  expect(store()).toMatchObject({ workspaceClipboard: null, projectPath: null });
  expect(projectName()).toBe("Untitled project");
});

// `toBe` asks for the same state object, so a load that had already put some fields into the store
// before it failed would show up here.
test("a scene that can't be read leaves the open project as it is", () => {
  const before = store();
  expect(() => store().loadScene({} as Scene)).toThrow("components must be an array");
  expect(store()).toBe(before);
});

// The undo makes the project untouched again, so the second call may change its scene. That must
// not count as an edit: the project stays clean.
test("the user's standards, read late, reach only a project that nobody has touched", () => {
  const { scene } = store();
  store().setProjectName("Lobby");
  const edited = store().scene;
  store().applyStandardLogoToFreshProject();
  expect(store().scene).toBe(edited);
  store().undo();
  store().applyStandardLogoToFreshProject();
  expect(store().scene).not.toBe(scene);
  expect(isDirty(store())).toBe(false);
});
