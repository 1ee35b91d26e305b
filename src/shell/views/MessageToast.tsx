import { useEffect, useReducer, useState } from "react";
import { shallow } from "zustand/shallow";
import type { Scene } from "../../foundations/model/scene";
import { renderInPageBody } from "../../foundations/views/controls/pageBody";
import { editorStore, useEditor } from "../../store/editorStore";
import { activePageOf } from "../../store/model/panePages";
import { sceneRevision } from "../../store/services/sceneRevisions";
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
    let timer = setTimeout(dismiss, readingTime(message));
    const stopWatching = onNextStep(() => {
      clearTimeout(timer);
      timer = setTimeout(dismiss, LAST_GLANCE_MS);
    });
    return () => {
      clearTimeout(timer);
      stopWatching();
    };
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

/** Whoever works on knows the message, and it would soon stand beside something else. */
const LAST_GLANCE_MS = 1000;

/** Calls once, with the next edit or when another drawing comes to the front. */
function onNextStep(onStep: () => void): () => void {
  const before = stepOf(editorStore.getState().scene);
  const stop = editorStore.subscribe(({ scene }, last) => {
    if (scene === last.scene || stepOf(scene) === before) return;
    stop();
    onStep();
  });
  return stop;
}

function stepOf(scene: Scene): string {
  const { active } = scene.view;
  return `${sceneRevision(scene)} ${active} ${activePageOf(scene, active)}`;
}

/** Time to notice it, and then to read it at an easy pace. */
function readingTime(message: string): number {
  return 3000 + 60 * message.length;
}
