// ── Modifier keys ────────────────────────────────────────────────────────────

export interface ModifierKeys {
  metaKey: boolean;
  ctrlKey: boolean;
  altKey: boolean;
  shiftKey: boolean;
}

export function isMacPlatform(): boolean {
  if (typeof navigator === "undefined") return false;
  // Not in the type library yet: only Chromium has it.
  const { userAgentData } = navigator as { userAgentData?: { platform?: string } };
  return /mac|iphone|ipad|ipod/i.test(userAgentData?.platform || navigator.userAgent || "");
}

/** The command key of the platform is held: Cmd on a Mac, Ctrl elsewhere. */
export function hasModKey(event: Pick<ModifierKeys, "metaKey" | "ctrlKey">): boolean {
  return isMacPlatform() ? event.metaKey : event.ctrlKey;
}

/** Shift does not count: it changes a key, it does not turn it into a command. */
export function hasAnyModifier(event: Omit<ModifierKeys, "shiftKey">): boolean {
  return event.metaKey || event.ctrlKey || event.altKey;
}

/** The click adds to the selection or takes from it. */
export function isToggleSelectKey(event: Omit<ModifierKeys, "altKey">): boolean {
  return event.shiftKey || hasModKey(event);
}

export function isDeleteKey(event: Omit<ModifierKeys, "shiftKey"> & { key: string }): boolean {
  return (event.key === "Delete" || event.key === "Backspace") && !hasAnyModifier(event);
}

export function isSpaceKey({ code, key }: { code: string; key: string }): boolean {
  return code === "Space" || key === " ";
}

export type KeyPress = ModifierKeys & { key: string; code?: string };

/**
 * The letter on the key. On a Russian or Hebrew keyboard, which has none of ours, it is the one that
 * others have in its place.
 */
export function letterOf({ key, code = "" }: Pick<KeyPress, "key" | "code">): string | null {
  if (/^[a-z]$/i.test(key)) return key.toUpperCase();
  return /^\p{L}$/u.test(key) && code.startsWith("Key") ? code.slice("Key".length) : null;
}

// ── Commands ─────────────────────────────────────────────────────────────────

/**
 * The letters that are commands, with the command key of the platform. Also taken are the letters of
 * the tools (`annotationTools.ts`), the keys of the desktop's menu (`applicationMenu.ts`), and alone:
 * Escape, Enter, Space, Delete, Backspace, the arrows and the menu key.
 */
const commandKeys = {
  A: "selectAll",
  C: "copy",
  D: "duplicate",
  G: "group",
  "Shift+G": "ungroup",
  V: "paste",
  X: "cut",
  Y: "redo",
  Z: "undo",
  "Shift+Z": "redo",
  // Those of the desktop's menu, for the plain web page
  N: "new",
  O: "open",
  P: "print",
  S: "save",
} as const;

type KeyCommand = (typeof commandKeys)[keyof typeof commandKeys];

export function commandOf(event: KeyPress): KeyCommand | null {
  if (!hasModKey(event) || event.altKey) return null;
  const press = `${event.shiftKey ? "Shift+" : ""}${letterOf(event)}`;
  // No Mac has Redo there.
  if (press === "Y" && isMacPlatform()) return null;
  return press in commandKeys ? commandKeys[press as keyof typeof commandKeys] : null;
}

export type HistoryStep = "undo" | "redo";

/** What the key does to the history */
export function historyStepOf(event: KeyPress): HistoryStep | null {
  const command = commandOf(event);
  return command === "undo" || command === "redo" ? command : null;
}

export const isUndoKey = (event: KeyPress) => commandOf(event) === "undo";

// ── Shortcuts as text ────────────────────────────────────────────────────────

interface Shortcut {
  /** As the keyboard event names it: "x", "Delete". */
  key: string;
  /** The command key of the platform. */
  mod?: boolean;
  shift?: boolean;
  alt?: boolean;
}

const shortcutGlyphs: Readonly<Record<string, string>> = {
  Delete: "⌦",
  Backspace: "⌫",
  Enter: "↩",
  Escape: "Esc",
  Space: "Space",
};

/** "⇧⌘Z" on a Mac, "Ctrl+Shift+Z" elsewhere. */
export function shortcutLabel(shortcut: Shortcut, mac = isMacPlatform()): string {
  const { mod, shift, alt } = shortcut;
  const key = shortcut.key.length === 1 ? shortcut.key.toUpperCase() : shortcut.key;
  if (mac) {
    const modifiers = `${alt ? "⌥" : ""}${shift ? "⇧" : ""}${mod ? "⌘" : ""}`;
    return modifiers + (shortcutGlyphs[key] ?? key);
  }
  return [mod && "Ctrl", shift && "Shift", alt && "Alt", key].filter(Boolean).join("+");
}

export function modKeyLabel(): string {
  return isMacPlatform() ? "⌘" : "Ctrl";
}

// ── Where a key press lands ──────────────────────────────────────────────────

const nonTextInputTypes: readonly string[] = [
  "button",
  "checkbox",
  "color",
  "file",
  "hidden",
  "image",
  "radio",
  "range",
  "reset",
  "submit",
];

/** The user types there: shortcuts of single letters must stay silent. */
export function isTextEntryTarget(target: EventTarget | null | undefined): boolean {
  if (!isElement(target)) return false;
  if (target.tagName.toUpperCase() === "INPUT") {
    const type = (target as HTMLInputElement).type || "text";
    return !nonTextInputTypes.includes(type.toLowerCase());
  }
  return target.tagName.toUpperCase() === "TEXTAREA" || isEditableContent(target);
}

/** A text entry or a drop-down, which uses letters and arrows itself. */
export function isFormFieldTarget(target: EventTarget | null | undefined): boolean {
  const isSelect = isElement(target) && target.tagName.toUpperCase() === "SELECT";
  return isSelect || isTextEntryTarget(target);
}

/** Marks a text field that shows the stored text, with nothing typed over it. */
export const untypedMark = "data-untyped";

/** The text field has typing to take back: until then, Undo and Redo are for the project. */
export function undoesTyping(target: EventTarget | null | undefined): boolean {
  return isTextEntryTarget(target) && !(target as Element).hasAttribute(untypedMark);
}

/**
 * Keys without a command key that change the drawing, such as Delete and the arrows, count when the
 * focus is in a drawing or nowhere. On a folder of a palette they would change what nobody looks at.
 */
export function isDrawingTarget(target: EventTarget | null | undefined): boolean {
  if (!isElement(target) || target === target.ownerDocument.body) return true;
  if (isFormFieldTarget(target)) return false;
  return target.closest('[role="application"]') !== null;
}

const interactiveTags: readonly string[] = ["BUTTON", "INPUT", "SELECT", "TEXTAREA"];
const interactiveRoles: readonly string[] = [
  "button",
  "menuitem",
  "checkbox",
  "radio",
  "tab",
  "option",
  "switch",
];

/** The element answers to the Space key itself: it must not start panning. */
export function isInteractiveTarget(target: EventTarget | null | undefined): boolean {
  if (!isElement(target)) return false;
  const tag = target.tagName.toUpperCase();
  if (interactiveTags.includes(tag) || isEditableContent(target)) return true;
  if (tag === "A" && target.hasAttribute("href")) return true;
  return interactiveRoles.includes(target.getAttribute("role") ?? "");
}

function isElement(target: EventTarget | null | undefined): target is HTMLElement {
  return typeof (target as Partial<HTMLElement> | null | undefined)?.tagName === "string";
}

function isEditableContent(element: HTMLElement): boolean {
  return element.isContentEditable === true;
}

const modal = '[aria-modal="true"]';

/**
 * A dialog covers the page: shortcuts behind it must stay silent. Dialogs stand beside the window's
 * own root, whose drawings have tens of thousands of elements to search with every key.
 */
export function isModalOpen(): boolean {
  if (typeof document === "undefined") return false;
  return [...document.body.children].some(
    (part) => part.id !== "root" && (part.matches(modal) || part.querySelector(modal) !== null),
  );
}
