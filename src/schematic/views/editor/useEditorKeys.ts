import { useEffect, useEffectEvent, useRef } from "react";
import {
  hasAnyModifier,
  isDeleteKey,
  isFormFieldTarget,
  isInteractiveTarget,
  isSpaceKey,
  isUndoKey,
} from "../../../foundations/model/editing/keyboard";
import { drawingToolForKey } from "../../../foundations/model/markup/annotationTools";
import { watchExpectedText } from "../../../foundations/services/expectedText";
import { takeKeys } from "../../../foundations/services/keyTurns";
import { useArrowNudge } from "../../../foundations/views/canvas/useArrowNudge";
import { useKeys } from "../../../foundations/views/canvas/useKeys";
import type { EditorTool } from "../../model/editor/toolMode";

interface EditorKeys {
  isRewiring: boolean;
  /** Items are on their way by arrow keys, or the tool has an end in hand. */
  isUnderWay: boolean;
  tool: EditorTool;
  onTool(tool: EditorTool): void;
  /** With the select tool in hand */
  onEnter(): void;
  /** See `useArrowNudge`. */
  onNudge: Parameters<typeof useArrowNudge>[1];
  onEscape(): void;
  /** Escape takes one step back there, and the selection stays. */
  onRewireEscape(): void;
  onSpaceTap(): void;
  /** Undo means what is under way, not the edit before it; the drags of the pointer do so themselves. */
  onTakeBack(): void;
}

/** The keyboard of a schematic pane. */
export function useEditorKeys(keys: EditorKeys): void {
  useArrowNudge(true, keys.onNudge);
  useSpaceTap(keys.onSpaceTap);
  const isTextExpected = useExpectedText(keys.tool);

  useKeys("drawing", true, (event) => {
    if (event.repeat || isTextExpected()) return false;
    // A button takes Enter itself, and tools that draw end with it.
    if (event.key === "Enter" && keys.tool === "select" && !isInteractiveTarget(event.target)) {
      keys.onEnter();
      return true;
    }
    const tool = drawingToolForKey(event);
    if (tool) keys.onTool(tool);
    return tool !== undefined;
  });
  useKeys("begun", keys.isRewiring, (event) => {
    if (isPlainEscape(event)) keys.onRewireEscape();
    return isPlainEscape(event);
  });
  useKeys("begun", keys.isUnderWay, (event) => {
    const isTakenBack = isUndoKey(event) || isDeleteKey(event);
    if (isTakenBack) keys.onTakeBack();
    return isTakenBack;
  });

  const takeEscape = useEffectEvent((event: KeyboardEvent) => {
    if (isPlainEscape(event)) keys.onEscape();
    // The window selects nothing by it, too.
    return false;
  });
  // In the panes beside the active one as well: a wire may have begun there.
  useEffect(() => takeKeys("drawing", (event) => takeEscape(event)), []);
}

function useExpectedText(tool: EditorTool): () => boolean {
  const expected = useRef<ReturnType<typeof watchExpectedText>>(null);
  const hasTextTool = useEffectEvent(() => tool === "annText");
  useEffect(() => {
    const watch = watchExpectedText(() => hasTextTool());
    expected.current = watch;
    return watch.stop;
  }, []);
  return () => expected.current?.isExpected() ?? false;
}

function isPlainEscape(event: KeyboardEvent): boolean {
  return event.key === "Escape" && !hasAnyModifier(event);
}

/** The Space bar pressed and released without a press of the pointer: with one, it pans. */
function useSpaceTap(onTap: () => void): void {
  const tap = useEffectEvent(onTap);
  useEffect(() => {
    let isTap = false;
    const stopKeys = takeKeys("pan", (event) => {
      const isPress = isSpaceKey(event) && !event.repeat;
      if (isPress) isTap = !isFormFieldTarget(event.target) && !isInteractiveTarget(event.target);
      return false;
    });
    const release = (event: KeyboardEvent) => {
      if (!isSpaceKey(event)) return;
      if (isTap) tap();
      isTap = false;
    };
    const spoil = () => {
      isTap = false;
    };
    window.addEventListener("keyup", release, true);
    window.addEventListener("pointerdown", spoil, true);
    window.addEventListener("blur", spoil);
    return () => {
      stopKeys();
      window.removeEventListener("keyup", release, true);
      window.removeEventListener("pointerdown", spoil, true);
      window.removeEventListener("blur", spoil);
    };
  }, []);
}
