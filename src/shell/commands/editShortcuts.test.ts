// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, onTestFinished, test } from "vitest";
import { registerPasteTarget } from "../../foundations/services/pasteTargets";
import { editorStore } from "../../store/editorStore";
import { installStoreWiring } from "../../store/storeWiring";
import { installEditShortcuts, installEscapeKey, runEditCommand } from "./editShortcuts";

let uninstall: () => void;
// Leaves a rename as the latest step, so in the tests below "Old" means undone and "New" means
// untouched or redone.
beforeEach(() => {
  uninstall = installEditShortcuts();
  editorStore.getState().newProject("Old");
  editorStore.getState().setProjectName("New");
});
// Without the uninstall, handlers would pile up on the window from test to test.
afterEach(() => {
  uninstall();
  document.body.replaceChildren();
});

// The last column is the project name expected after the undo: "Old" where the drawing takes it,
// "New" where a text field or a dialog holds it back.
test.each([
  ["on the drawing", "<button></button>", "Old"],
  ["in a text field, which undoes its own typing", "<input>", "New"],
  ["in a field without any", "<input data-untyped>", "Old"],
  ["behind a dialog", '<button></button><div aria-modal="true"></div>', "New"],
])("Ctrl+Z and Undo in the menu %s", (_, page, name) => {
  document.body.innerHTML = page;
  pressWithCtrl("z");
  expect(editorStore.getState().scene.projectName).toBe(name);

  // Brings "New" back where the key has undone it, so the menu command starts from the same name
  // in all four cases.
  editorStore.getState().redo();
  document.querySelector("input")?.focus();
  // The command goes out as a key press on the focused element and returns true only if a handler
  // prevented its default, which has to agree with whether the name went back.
  expect(runEditCommand("undo")).toBe(name === "Old");
  expect(editorStore.getState().scene.projectName).toBe(name);
});

test("the browser's undo stays in the text field that has the focus", () => {
  document.body.innerHTML = "<input><input>";
  const [left, focused] = document.querySelectorAll("input");
  focused?.focus();
  const isKept = [left, focused].map((field) => {
    const init = { inputType: "historyUndo", bubbles: true, cancelable: true };
    return field?.dispatchEvent(new InputEvent("beforeinput", init));
  });
  // `dispatchEvent` gives false for a prevented event: the left field is not the active element,
  // so its undo is stopped, while the focused one keeps its own.
  expect(isKept).toEqual([false, true]);
});

test("Ctrl+Y and Ctrl+Shift+Z redo", () => {
  document.body.innerHTML = "<button></button>";
  // Each round undoes the rename first, so that both keys have a step to redo. With Shift held,
  // the key arrives as a capital Z.
  for (const redo of [() => pressWithCtrl("y"), () => pressWithCtrl("Z", true)]) {
    pressWithCtrl("z");
    redo();
    expect(editorStore.getState().scene.projectName).toBe("New");
  }
});

test("Cut and Paste in the menu, which come as events, are the drawing's", () => {
  document.body.innerHTML = "<button></button>";
  const store = editorStore.getState;
  const devices = () => store().scene.schematic?.devices.length;
  store().selectSchematic(store().addBlankSchematicDevice());
  // The listeners sit on the window, so the event must bubble. A cut is then passed on as Ctrl+X
  // to the focused element.
  const choose = (name: string) =>
    document.body.firstElementChild?.dispatchEvent(
      new Event(name, { bubbles: true, cancelable: true }),
    );
  choose("cut");
  expect(devices()).toBe(0);
  choose("paste");
  expect(devices()).toBe(1);
});

test("Ctrl+V pastes once, though the paste event arrives as well", () => {
  document.body.innerHTML = "<button></button>";
  const store = editorStore.getState;
  const deviceId = store().addBlankSchematicDevice();
  store().selectSchematic(deviceId);
  pressWithCtrl("c");
  pressWithCtrl("v");
  const paste = new Event("paste", { bubbles: true, cancelable: true });
  document.body.firstElementChild?.dispatchEvent(paste);
  expect(paste.defaultPrevented).toBe(true);
  // The original and one copy. Had the event pasted as well as the key, there would be three.
  expect(store().scene.schematic?.devices).toHaveLength(2);
});

test("a middle click ends a pan, and pastes nothing though Linux sends a paste event", () => {
  document.body.innerHTML = "<div></div>";
  const store = editorStore.getState;
  store().selectSchematic(store().addBlankSchematicDevice());
  pressWithCtrl("c");
  // Registering returns the function that takes the target away again, which runs when this test
  // ends.
  onTestFinished(registerPasteTarget(() => null));
  const drawing = document.body.firstElementChild;
  // Button 1 is the middle one. Its release comes before the paste event, and the copied device is
  // ready, so a paste let through would make two.
  drawing?.dispatchEvent(new PointerEvent("pointerup", { button: 1, bubbles: true }));
  drawing?.dispatchEvent(new Event("paste", { bubbles: true, cancelable: true }));
  expect(store().scene.schematic?.devices).toHaveLength(1);
});

test("Delete on a button of a panel deletes nothing in the drawing", () => {
  document.body.innerHTML = '<button></button><div role="application"></div>';
  const store = editorStore.getState;
  store().selectSchematic(store().addBlankSchematicDevice());
  // The button goes first, because the second press removes the only device. The element with the
  // application role counts as the drawing.
  const left = [...document.body.children].map((target) => {
    target.dispatchEvent(new KeyboardEvent("keydown", { key: "Delete", bubbles: true }));
    return store().scene.schematic?.devices.length;
  });
  expect(left).toEqual([1, 0]);
});

test("Escape lets go of a device that waits for its place on the plan", () => {
  document.body.innerHTML = "<button></button>";
  const store = editorStore.getState;
  const stop = installEscapeKey();
  store().beginPlaceSchematicOnPlan(store().addBlankSchematicDevice());
  const press = new KeyboardEvent("keydown", { key: "Escape", bubbles: true });
  document.body.firstElementChild?.dispatchEvent(press);
  stop();
  // Nothing waits for a place any more, so this call must add no component and leave no message.
  store().placeSchematicAtPlanPoint(10, 10);
  expect(store().scene.planDocuments?.[0]?.components).toEqual([]);
  expect(store().userMessage).toBeNull();
});

test("Escape takes back what a field has stored letter by letter, once; Enter leaves it there", () => {
  document.body.innerHTML = "<input>";
  installStoreWiring();
  const stop = installEscapeKey();
  const field = document.querySelector("input");
  // Looks up the focus at each press: once the field is left, the next key goes to the body.
  const press = (key: string) =>
    document.activeElement?.dispatchEvent(new KeyboardEvent("keydown", { key, bubbles: true }));
  const pressEscape = () => {
    field?.focus();
    press("Escape");
  };
  field?.focus();
  // Two stores within one stay in the field; a single Escape has to go back past both "H" and "Ha"
  // to "New".
  for (const name of ["H", "Ha"]) editorStore.getState().setProjectName(name);
  pressEscape();
  expect(editorStore.getState().scene.projectName).toBe("New");
  expect(document.activeElement).toBe(document.body);
  // Nothing was typed since the field got the focus again, so this Escape must not go on to undo
  // the earlier rename to "Old".
  pressEscape();
  expect(editorStore.getState().scene.projectName).toBe("New");

  field?.focus();
  editorStore.getState().setProjectName("Hall");
  press("Enter");
  // Enter has already left the field, so this Escape lands on the body and "Hall" stays.
  press("Escape");
  expect(editorStore.getState().scene.projectName).toBe("Hall");
  stop();
});

/**
 * Aims at the first element of the page, focused or not. A test must fill the body before, or no
 * key is sent at all.
 */
function pressWithCtrl(key: string, shiftKey = false): void {
  const options = { key, shiftKey, ctrlKey: true, bubbles: true };
  document.body.firstElementChild?.dispatchEvent(new KeyboardEvent("keydown", options));
}

test.each(["Delete", "Ctrl+Z"])("%s means the wire in hand, and no finished work", (key) => {
  document.body.innerHTML = "<button></button>";
  const store = editorStore.getState;
  const deviceId = store().addBlankSchematicDevice();
  store().selectSchematic(deviceId);
  store().setWireTool({ start: { deviceId, portId: "out", side: "right" } });
  const press = () =>
    key === "Delete"
      ? document.body.dispatchEvent(new KeyboardEvent("keydown", { key, bubbles: true }))
      : pressWithCtrl("z");
  // The first press only drops the started wire, so the device is still there. With no wire in
  // hand, the second reaches the device: Delete removes the selected one, Ctrl+Z undoes its
  // adding.
  press();
  expect(store().wireStart).toBeNull();
  expect(store().scene.schematic?.devices).toHaveLength(1);
  press();
  expect(store().scene.schematic?.devices).toHaveLength(0);
});
