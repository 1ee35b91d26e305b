import { type ClipboardEvent, type KeyboardEvent, type RefObject, useEffect } from "react";

/**
 * The drawing breaks lines between words only, the browser also after a hyphen or a dash, and no
 * style keeps it from that. So the text in an editor over the drawing has an invisible letter after
 * each of them that glues the word together; nothing outside of the editor ever sees it.
 */
const glue = "\u2060";
const breakingLetters = /[-‐–—…?]/g;

export function gluedWords(text: string): string {
  return text.replace(breakingLetters, `$&${glue}`);
}

export function withoutGlue(text: string): string {
  return text.replaceAll(glue, "");
}

/** Glues what is typed or pasted, too. */
export function useGluedTyping(area: RefObject<HTMLTextAreaElement | null>): void {
  useEffect(() => {
    const editor = area.current;
    const takeInput = (event: InputEvent) => {
      if (event.isComposing || !event.data || gluedWords(event.data) === event.data) return;
      event.preventDefault();
      // The one way to insert text that the browser's own undo takes back.
      document.execCommand("insertText", false, gluedWords(event.data));
    };
    editor?.addEventListener("beforeinput", takeInput);
    return () => editor?.removeEventListener("beforeinput", takeInput);
  }, [area]);
}

const keySteps: Record<string, number> = { ArrowLeft: -1, Backspace: -1, ArrowRight: 1, Delete: 1 };

/** Takes the caret past the glue, so that the key does what it would do without it. */
export function stepOverGlue({ key, currentTarget: area }: KeyboardEvent<HTMLTextAreaElement>) {
  const step = keySteps[key];
  const { selectionStart, selectionEnd, value } = area;
  if (!step || selectionStart !== selectionEnd) return;
  let caret = selectionStart;
  while (value[step < 0 ? caret - 1 : caret] === glue) caret += step;
  if (caret !== selectionStart) area.setSelectionRange(caret, caret);
}

/** Copies or cuts the text as it will stand on the drawing. */
export function copyWithoutGlue(event: ClipboardEvent<HTMLTextAreaElement>): void {
  const { selectionStart, selectionEnd, value } = event.currentTarget;
  if (selectionStart === selectionEnd) return;
  event.preventDefault();
  const chosen = value.slice(selectionStart, selectionEnd);
  event.clipboardData.setData("text/plain", withoutGlue(chosen));
  if (event.type === "cut") document.execCommand("delete");
}
