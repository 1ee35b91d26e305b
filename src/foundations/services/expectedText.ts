import { focusedTextField } from "./typingRun";

/**
 * With the text tool in hand, a press on a drawing is there to write. Where it opened no text, as on
 * an item that was selected instead, the letters that follow are still meant for one: they must not
 * call other tools. Escape, a button or the next press ends that.
 */
export function watchExpectedText(hasTextTool: () => boolean): {
  isExpected: () => boolean;
  stop: () => void;
} {
  let isPressed = false;
  const takePress = ({ target }: PointerEvent) => {
    const isOnDrawing =
      target instanceof Element && target.closest('[role="application"]') !== null;
    // A press beside a text that is being typed only ends it.
    isPressed = isOnDrawing && hasTextTool() && !focusedTextField();
  };
  const takeFocus = () => {
    if (focusedTextField()) isPressed = false;
  };
  window.addEventListener("pointerdown", takePress, true);
  window.addEventListener("focusin", takeFocus);
  return {
    isExpected: () => isPressed && hasTextTool(),
    stop() {
      window.removeEventListener("pointerdown", takePress, true);
      window.removeEventListener("focusin", takeFocus);
    },
  };
}
