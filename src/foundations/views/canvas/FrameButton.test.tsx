// @vitest-environment happy-dom
import { expect, test, vi } from "vitest";
import { control, mount } from "../../../../tests/fixtures/mount";
import { FrameButton } from "./FrameButton";

test("a press on the frame button does not draw under it", () => {
  const draw = vi.fn();
  mount(
    <div role="application" onPointerDown={draw}>
      <FrameButton title="Frame all" onClick={() => {}} />
    </div>,
  );
  // The event has to bubble: otherwise it would never reach the outer handler, and the test would
  // pass even without the button stopping it.
  control("Frame all").dispatchEvent(new PointerEvent("pointerdown", { bubbles: true }));
  expect(draw).not.toHaveBeenCalled();
});
