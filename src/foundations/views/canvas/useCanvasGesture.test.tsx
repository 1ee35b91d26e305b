// @vitest-environment happy-dom
import { act, useRef } from "react";
import { expect, test } from "vitest";
import { control, mount, pressKey } from "../../../../tests/fixtures/mount";
import { useCanvasGesture } from "./useCanvasGesture";

function Surface({ isEdit, log }: { isEdit: boolean; log: (entry: string) => void }) {
  const containerRef = useRef<HTMLDivElement>(null);
  const gesture = useCanvasGesture({
    containerRef,
    // With `u` taken straight from `clientX`, a logged move shows the number of the step that
    // caused it, unless the gesture limits it.
    pointerOf: ({ clientX: u, clientY: v }) => ({
      at: { u, v },
      ...{ scale: 1, shift: false, alt: false },
    }),
    beginChange: () => log("begin"),
    endChange: () => log("endChange"),
    cancelChange: () => log("cancelChange"),
  });
  // `isEdit` decides whether the moves are wrapped in a change: the row with false expects neither
  // "begin" nor "cancelChange".
  const held = {
    isEdit,
    move: ({ at }: { at: { u: number } }) => log(`move ${at.u}`),
    end: () => log("end"),
    click: () => log("click"),
  };
  return (
    <div
      ref={containerRef}
      role="application"
      aria-label="Page"
      onPointerDown={(event) => gesture.start(event, held)}
      onPointerMove={gesture.move}
      onPointerUp={gesture.release}
    />
  );
}

/**
 * The same `pointerId` each time makes the moves and the release belong to the press.
 */
function point(type: string, clientX: number): void {
  const event = new PointerEvent(type, { pointerId: 1, clientX, bubbles: true });
  act(() => void control("Page").dispatchEvent(event));
}

function pressUndo(): void {
  const event = new KeyboardEvent("keydown", { key: "z", ctrlKey: true, bubbles: true });
  act(() => void control("Page").dispatchEvent(event));
}

// Numbers are the `clientX` of a move, strings are keys, and the last entry is the whole log. A
// step of 2 lies within the 3 px that a hand may slip, so it logs no move. After Escape or Undo,
// neither the move to 20 nor the release adds anything.
test.each<[string, boolean, (number | "Escape" | "Undo" | "Delete")[], string]>([
  ["a hand that slips has clicked", true, [2], "click"],
  ["all moves of an edit are one step", true, [9, 0], "begin, move 9, move 0, end, endChange"],
  ["Escape takes an edit back", true, [9, "Escape", 20], "begin, move 9, cancelChange"],
  ["so does Undo", true, [9, "Undo", 20], "begin, move 9, cancelChange"],
  ["Escape drops what was still to be decided", false, [9, "Escape", 20], "move 9"],
  ["what is held stays in sight", true, [999], "begin, move 100, end, endChange"],
  ["no other key does anything", true, [9, "Delete"], "begin, move 9, end, endChange"],
])("%s", (_, isEdit, steps, expected) => {
  const log: string[] = [];
  mount(<Surface isEdit={isEdit} log={(entry) => log.push(entry)} />);
  // The test's page has no pointer to keep, and no size.
  Object.assign(control("Page"), { setPointerCapture: () => {} });
  // The move to 999 is held at this width, hence "move 100".
  Object.defineProperty(control("Page"), "clientWidth", { value: 100 });
  point("pointerdown", 0);
  for (const step of steps) {
    if (step === "Undo") pressUndo();
    else if (typeof step === "string") pressKey(control("Page"), step);
    else point("pointermove", step);
  }
  // The release is where the press was, so the rows that expect "end" also show that a drag may
  // finish where it began without becoming a click.
  point("pointerup", 0);
  expect(log.join(", ")).toBe(expected);
});
