// @vitest-environment happy-dom
import { act, useRef } from "react";
import { expect, test } from "vitest";
import { control, mount } from "../../../../tests/fixtures/mount";
import { type CanvasCamera, useCanvasCamera } from "./useCanvasCamera";

/**
 * `act` lets React draw the new state before this returns, so the caller can read the guard's
 * attributes straight away.
 */
function pressSpace(target: EventTarget): KeyboardEvent {
  const event = new KeyboardEvent("keydown", { code: "Space", bubbles: true, cancelable: true });
  act(() => void target.dispatchEvent(event));
  return event;
}

test("Space belongs to the field or button that has the focus", () => {
  // Written anew by each draw, so that the checks read the latest result and not the one from the
  // first draw.
  let camera: CanvasCamera | undefined;
  function Surface() {
    const containerRef = useRef<HTMLDivElement>(null);
    camera = useCanvasCamera({ containerRef, minZoom: 0.1, maxZoom: 12 });
    return (
      <div ref={containerRef}>
        <input aria-label="Name" />
        <button type="button">Frame</button>
      </div>
    );
  }
  mount(<Surface />);
  for (const name of ["Name", "Frame"]) {
    expect(pressSpace(control(name)).defaultPrevented).toBe(false);
    expect(camera?.pointerGuard["data-hand"]).toBeUndefined();
  }
  pressSpace(document.body);
  expect(camera?.pointerGuard["data-hand"]).toBe("open");
  // No keyup is sent here: blur alone has to end the hold, as a window without the focus may never
  // hear the release.
  act(() => void window.dispatchEvent(new Event("blur")));
  expect(camera?.pointerGuard["data-hand"]).toBeUndefined();
});

test("a surface that shows its canvas later than itself takes the wheel as well", () => {
  let camera: CanvasCamera | undefined;
  function Surface({ hasPage }: { hasPage: boolean }) {
    const containerRef = useRef<HTMLDivElement>(null);
    camera = useCanvasCamera({ containerRef, minZoom: 0.1, maxZoom: 12 });
    return hasPage ? <div ref={containerRef} role="application" aria-label="Page" /> : null;
  }
  const { redraw } = mount(<Surface hasPage={false} />);
  // The ref was null at the first draw, and filling it causes no draw by itself. The effect that
  // runs after each draw finds the element now, and only then is the wheel listener added.
  redraw(<Surface hasPage />);
  const wheel = new WheelEvent("wheel", { deltaY: 30, cancelable: true });
  act(() => void control("Page").dispatchEvent(wheel));
  expect(wheel.defaultPrevented).toBe(true);
  // The pan goes against the wheel: from y = 0, a delta of 30 gives -30.
  expect(camera?.camera.pan).toEqual({ x: 0, y: -30 });
});
