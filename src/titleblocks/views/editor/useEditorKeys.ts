/*
 * Handles keys and paste events for the template editor, with listeners on the document body. A
 * key first passes takeKey, which leaves out what is meant for other controls and deals with
 * Escape; runKey then tries commands, an open path, deletion, tools and nudging in turn. These
 * report whether they acted, and only then is the event stopped. A paste can arrive as a key
 * command or as a paste event, and a shared mark keeps it from being done twice.
 */
import { type RefObject, useEffect, useEffectEvent } from "react";
import {
  arrowKeyVector,
  nudgeStep,
  sheetNudgeSteps,
} from "../../../foundations/model/canvas/nudging";
import {
  commandOf,
  hasAnyModifier,
  hasModKey,
  isDeleteKey,
  isFormFieldTarget,
  isTextEntryTarget,
} from "../../../foundations/model/editing/keyboard";
import { drawingToolForKey } from "../../../foundations/model/markup/annotationTools";
import { markPasteHandled, pasteHandledRecently } from "../../../foundations/services/pasteTargets";
import { editorStore } from "../../../store/editorStore";
import { moveTemplateItems, removeTemplateItems } from "../../model/editing/templateEdits";
import { allTemplateItemKeys } from "../../model/editing/templateItems";
import type { useEditorClipboard } from "./useEditorClipboard";
import { type EditorGestures, type EditorTool, editorTools } from "./useEditorGestures";
import type { TemplateEditing } from "./useTemplateEditing";

interface EditorKeyOptions {
  editing: TemplateEditing;
  gestures: EditorGestures;
  clipboard: ReturnType<typeof useEditorClipboard>;
  tool: EditorTool;
  onTool: (tool: EditorTool) => void;
  /** False while the template is shown on other paper: then nothing on it can be changed. */
  onDesignPaper: boolean;
  /** Anything inside the dialog */
  insideRef: RefObject<Element | null>;
  onLeave: () => void;
}

export function useEditorKeys(options: EditorKeyOptions): void {
  const { editing, gestures, clipboard, tool, onTool, onDesignPaper, insideRef } = options;

  const dialog = () => insideRef.current?.closest<HTMLElement>('[role="dialog"]');

  /** Keys of a menu, a colour picker or a question that lies above are not for the editor. */
  function isForEditor({ target }: Event): boolean {
    // With nothing focused the body itself is the target, and the key still belongs to the editor.
    return target === document.body || dialog()?.contains(target as Node) === true;
  }

  // An effect event sees the props of the latest render, so the listeners can be attached once and
  // still act on the current tool and clipboard.
  const takeKey = useEffectEvent((event: KeyboardEvent) => {
    if (event.defaultPrevented || !isForEditor(event)) return;
    // Escape works in text fields too and is used up each time it gets here; other keys in a text
    // field are left to the typing.
    if (event.key === "Escape") stepBack(isFormFieldTarget(event.target));
    else if (isTextEntryTarget(event.target) || !runKey(event)) return;
    event.preventDefault();
    event.stopPropagation();
  });

  const takePaste = useEffectEvent((event: ClipboardEvent) => {
    if (!onDesignPaper || !isForEditor(event) || isTextEntryTarget(event.target)) return;
    // The key command may have pasted already, and this event would add the items again.
    if (pasteHandledRecently()) return;
    event.preventDefault();
    clipboard.paste();
  });

  useEffect(() => {
    // The body is the last to get them: dialogs let no key out, so that no drawing acts on it. By
    // then a control that uses a key itself has marked it.
    const { body } = document;
    const onKey = (event: KeyboardEvent) => takeKey(event);
    const onPaste = (event: ClipboardEvent) => takePaste(event);
    body.addEventListener("keydown", onKey);
    body.addEventListener("paste", onPaste);
    return () => {
      body.removeEventListener("keydown", onKey);
      body.removeEventListener("paste", onPaste);
    };
  }, []);

  /** Ends what is under way, one thing at a time; at last the editor itself. */
  function stepBack(isInField: boolean): void {
    // The order goes from the inside out. With a drawing tool chosen, items selected, no open path
    // and the focus outside a field, the first Escape returns to select, the second clears the
    // selection and the third leaves.
    if (gestures.path.sequenceOpen()) gestures.path.cancel();
    else if (isInField) dialog()?.focus();
    else if (tool !== "select") onTool("select");
    else if (editing.now().selection.length > 0) editing.select([]);
    else options.onLeave();
  }

  /** True when the key did something. */
  function runKey(event: KeyboardEvent): boolean {
    if (hasModKey(event) && !event.altKey) return runCommand(event);
    // On other paper Escape is the one key that still acts.
    if (!onDesignPaper) return false;
    const { path } = gestures;
    // Has to come before the deletion below: while a path is open, the delete key belongs to the
    // path and not to the selected items.
    if (path.sequenceOpen() && (event.key === "Enter" || isDeleteKey(event))) {
      if (event.key === "Enter") path.finish();
      else path.takeBack();
      return true;
    }
    if (isDeleteKey(event)) return removeSelection();
    // Letters and arrows choose in a drop-down.
    if (isFormFieldTarget(event.target)) return false;
    const wanted = drawingToolForKey(event);
    // The key may stand for a drawing tool that the editor does not offer. Then nothing is found,
    // and the key goes on to nudge.
    const chosen = editorTools.find((known) => known === wanted);
    if (chosen) {
      onTool(chosen);
      return true;
    }
    return nudge(event);
  }

  function runCommand(event: KeyboardEvent): boolean {
    if (!onDesignPaper) return false;
    const command = commandOf(event);
    if (command === "selectAll") {
      editing.select(allTemplateItemKeys(editing.now().template));
      return true;
    }
    // Other commands return false, so their events go on untouched.
    if (!command || !isClipboardCommand(command)) return false;
    clipboard[command]();
    // Marked even when the clipboard was empty, so that takePaste passes over a paste event that
    // follows the key.
    if (command === "paste") markPasteHandled();
    return true;
  }

  function removeSelection(): boolean {
    const { template, selection } = editing.now();
    // With nothing to delete the key counts as unused and is not stopped.
    if (selection.length === 0) return false;
    editing.edit({ template: removeTemplateItems(template, selection) }, { select: [] });
    return true;
  }

  function nudge(event: KeyboardEvent): boolean {
    const direction = arrowKeyVector(event.key);
    const { template, selection } = editing.now();
    // In these cases the arrow keeps its usual effect, such as scrolling.
    if (!direction || hasAnyModifier(event) || selection.length === 0) return false;
    const step = nudgeStep(sheetNudgeSteps, editorStore.getState().snapEnabled, event.shiftKey);
    const offset = { dx: direction.x * step, dy: direction.y * step };
    editing.edit({ template: moveTemplateItems(template, selection, offset) }, { key: "nudge" });
    return true;
  }
}

/**
 * These are also the method names of the clipboard hook, which runCommand calls by name: a new
 * entry here needs a method there.
 */
const clipboardCommands = ["copy", "cut", "paste", "duplicate"] as const;
type ClipboardCommand = (typeof clipboardCommands)[number];

/**
 * Narrows a plain string, so that the lookup of the method is checked by its type.
 */
function isClipboardCommand(command: string): command is ClipboardCommand {
  return clipboardCommands.some((known) => known === command);
}
