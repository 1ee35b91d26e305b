import { useEffect, useEffectEvent } from "react";
import {
  hasAnyModifier,
  isDeleteKey,
  isFormFieldTarget,
  isInteractiveTarget,
  isModalOpen,
  isSpaceKey,
  isTextEntryTarget,
  isUndoKey,
} from "../../../foundations/model/editing/keyboard";
import { drawingToolForKey } from "../../../foundations/model/markup/annotationTools";
import { watchExpectedText } from "../../../foundations/services/expectedText";
import { useArrowNudge } from "../../../foundations/views/canvas/useArrowNudge";
import type { EditorTool } from "../../model/editor/toolMode";

interface EditorKeys {
  /** Only the pane in front takes letters and arrows. */
  isActive: boolean;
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
  const { isActive, isRewiring, isUnderWay } = keys;
  useArrowNudge(isActive, keys.onNudge);
  useSpaceTap(keys.onSpaceTap);

  const takeTool = useEffectEvent((event: KeyboardEvent) => {
    if (event.repeat || event.defaultPrevented) return;
    if (isFormFieldTarget(event.target) || isModalOpen()) return;
    // A button takes Enter itself, and tools that draw end with it.
    if (event.key === "Enter" && keys.tool === "select" && !isInteractiveTarget(event.target)) {
      keys.onEnter();
      return;
    }
    const tool = drawingToolForKey(event);
    if (!tool) return;
    event.preventDefault();
    keys.onTool(tool);
  });
  const hasTextTool = useEffectEvent(() => keys.tool === "annText");
  useEffect(() => {
    if (!isActive) return;
    const text = watchExpectedText(() => hasTextTool());
    const takeKey = (event: KeyboardEvent) => {
      if (!text.isExpected()) takeTool(event);
    };
    window.addEventListener("keydown", takeKey);
    return () => {
      window.removeEventListener("keydown", takeKey);
      text.stop();
    };
  }, [isActive]);

  const takeEscape = useEffectEvent(() => keys.onEscape());
  useEffect(() => {
    const takeKey = (event: KeyboardEvent) => {
      if (isPlainEscape(event) && !isFormFieldTarget(event.target)) takeEscape();
    };
    window.addEventListener("keydown", takeKey);
    return () => window.removeEventListener("keydown", takeKey);
  }, []);

  const takeRewireEscape = useEffectEvent(() => keys.onRewireEscape());
  useEffect(() => {
    if (!isRewiring) return;
    const takeKey = (event: KeyboardEvent) => {
      if (!isPlainEscape(event) || isTextEntryTarget(event.target) || isModalOpen()) return;
      event.preventDefault();
      // The window itself listens too, and would clear the selection.
      event.stopImmediatePropagation();
      takeRewireEscape();
    };
    window.addEventListener("keydown", takeKey, true);
    return () => window.removeEventListener("keydown", takeKey, true);
  }, [isRewiring]);

  const takeBack = useEffectEvent(() => keys.onTakeBack());
  useEffect(() => {
    if (!isUnderWay) return;
    const takeKey = (event: KeyboardEvent) => {
      if (!isUndoKey(event) && !isDeleteKey(event)) return;
      if (isTextEntryTarget(event.target) || isModalOpen()) return;
      event.preventDefault();
      event.stopImmediatePropagation();
      takeBack();
    };
    window.addEventListener("keydown", takeKey, true);
    return () => window.removeEventListener("keydown", takeKey, true);
  }, [isUnderWay]);
}

function isPlainEscape(event: KeyboardEvent): boolean {
  return event.key === "Escape" && !hasAnyModifier(event);
}

/** The Space bar pressed and released without a press of the pointer: with one, it pans. */
function useSpaceTap(onTap: () => void): void {
  const tap = useEffectEvent(onTap);
  useEffect(() => {
    let isTap = false;
    const press = (event: KeyboardEvent) => {
      if (!isSpaceKey(event) || event.repeat) return;
      isTap = !isFormFieldTarget(event.target) && !isInteractiveTarget(event.target);
    };
    const release = (event: KeyboardEvent) => {
      if (!isSpaceKey(event)) return;
      if (isTap) tap();
      isTap = false;
    };
    const spoil = () => {
      isTap = false;
    };
    window.addEventListener("keydown", press, true);
    window.addEventListener("keyup", release, true);
    window.addEventListener("pointerdown", spoil, true);
    window.addEventListener("blur", spoil);
    return () => {
      window.removeEventListener("keydown", press, true);
      window.removeEventListener("keyup", release, true);
      window.removeEventListener("pointerdown", spoil, true);
      window.removeEventListener("blur", spoil);
    };
  }, []);
}
