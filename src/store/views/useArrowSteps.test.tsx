// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { mount } from "../../../tests/fixtures/mount";
import { editorStore } from "../editorStore";
import { useArrowSteps } from "./useArrowSteps";

test("all that a held arrow key moves is one undo step, and no part of the one before", () => {
  const store = editorStore.getState;
  // The new name is the one undo step that the arrow keys must leave alone.
  store().newProject("Hall");
  store().setProjectName("Lobby");
  let isFree = false;
  function Surface() {
    useArrowSteps(true, () => {
      if (isFree) store().setProjectName(`${store().scene.projectName}.`);
      return true;
    });
    return null;
  }
  mount(<Surface />);
  const hold = (repeats: number) => {
    for (let i = 0; i <= repeats; i++) {
      // The first press has repeat false and the others true, so hold(60) sends 61 events.
      const press = { key: "ArrowUp", repeat: i > 0, bubbles: true };
      document.body.dispatchEvent(new KeyboardEvent("keydown", press));
      isFree = true;
    }
  };
  // Something is in the way at first.
  hold(60);
  // The first hold is blocked once and then adds 60 dots; this one adds 3. With the renaming that
  // makes 3 steps, and two undos lead back to "Lobby".
  hold(2);
  expect(store().past).toHaveLength(3);
  store().undo();
  store().undo();
  expect(store().scene.projectName).toBe("Lobby");
  store().redo();
  expect(store().scene.projectName).toBe(`Lobby${".".repeat(60)}`);
});
