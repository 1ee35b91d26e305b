// @vitest-environment happy-dom
import { expect, test, vi } from "vitest";
import { control, mount } from "../../../../tests/fixtures/mount";
import { useArrowNudge } from "./useArrowNudge";

/**
 * The event is handed back so that a test can read `defaultPrevented` once the listeners have run.
 * Without `cancelable`, `preventDefault` would leave that flag false.
 */
const keyDown = (target: EventTarget, init: KeyboardEventInit) => {
  const event = new KeyboardEvent("keydown", { bubbles: true, cancelable: true, ...init });
  target.dispatchEvent(event);
  return event;
};

test("arrow keys move the drawing's selection only when nobody else needs them", () => {
  const nudge = vi.fn(() => true);
  function Surface({ dialog }: { dialog: boolean }) {
    useArrowNudge(true, nudge);
    return (
      <>
        <input aria-label="Name" />
        <button type="button">Folder</button>
        {dialog && <div aria-modal="true" role="dialog" />}
      </>
    );
  }
  const { redraw } = mount(<Surface dialog={false} />);
  expect(keyDown(document.body, { key: "ArrowUp", shiftKey: true }).defaultPrevented).toBe(true);
  // Up is y = 1, against the screen's own direction. Shift is passed on and does not stop the key,
  // and the last false says that it does not repeat.
  expect(nudge.mock.calls).toEqual([[{ x: 0, y: 1 }, true, false]]);

  keyDown(control("Name"), { key: "ArrowUp" });
  keyDown(control("Folder"), { key: "ArrowUp" });
  keyDown(document.body, { key: "ArrowUp", ctrlKey: true });
  redraw(<Surface dialog />);
  keyDown(document.body, { key: "ArrowUp" });
  // The one call is the first press: those on the field, on the button, with Ctrl and beside the
  // dialog added none.
  expect(nudge).toHaveBeenCalledTimes(1);
});
