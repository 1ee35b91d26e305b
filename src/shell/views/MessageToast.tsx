import { useEffect, useReducer, useState } from "react";
import { shallow } from "zustand/shallow";
import { renderInPageBody } from "../../foundations/views/controls/pageBody";
import { editorStore, useEditor } from "../../store/editorStore";
import styles from "./MessageToast.module.css";

/**
 * What the drawing has to say: a refusal, a result, what to click next. It stands over the drawing
 * and leaves keyboard and pointer where they are, so that the work goes on under it.
 */
export function MessageToast() {
  const message = useEditor((state) => state.userMessage);
  return renderInPageBody(
    // Always there: screen readers say only what is added to a region that they know.
    <div role="status" className={`${styles.place} ondrel-no-export`}>
      {message !== null && <Toast message={message} />}
    </div>,
  );
}

function Toast({ message }: { message: string }) {
  const [isHeld, setHeld] = useState(false);
  const timesRepeated = useRepeats();
  const dismiss = editorStore.getState().clearUserMessage;
  useEffect(() => {
    if (isHeld) return;
    const timer = setTimeout(dismiss, readingTime(message));
    return () => clearTimeout(timer);
  }, [message, timesRepeated, isHeld, dismiss]);
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it also goes by itself
    <div
      className={styles.toast}
      onPointerEnter={() => setHeld(true)}
      onPointerLeave={() => setHeld(false)}
      onPointerDown={dismiss}
      // The focus stays in the drawing.
      onMouseDown={(event) => event.preventDefault()}
    >
      {message}
    </div>
  );
}

/**
 * How often the same message has been said again, as when a refused click is tried once more. The
 * store then takes a change that leaves every field as it was.
 */
function useRepeats(): number {
  const [repeats, countRepeat] = useReducer((count: number) => count + 1, 0);
  useEffect(
    () =>
      editorStore.subscribe((state, before) => {
        if (shallow(state, before)) countRepeat();
      }),
    [],
  );
  return repeats;
}

/** Time to notice it, and then to read it at an easy pace. */
function readingTime(message: string): number {
  return 3000 + 60 * message.length;
}
