import {
  hasAnyModifier,
  historyStepOf,
  isFormFieldTarget,
  isModalOpen,
  isTextEntryTarget,
  undoesTyping,
} from "../model/editing/keyboard";

/**
 * Every key press of the window comes here, and goes to those who want one, turn by turn. Who uses
 * it has it alone. The keys that are taken stand in `keyboard.ts`.
 *
 * Between the two rows, the control with the focus has its turn: a field takes its letters, a list
 * its arrows.
 */
const turnsBeforeFocus = [
  "spotlight", // Escape takes it away
  "menu", // an open menu or colour picker
  "dialog", // the one in front
  "pan", // Space
  "hand", // what the pointer holds: Escape and Undo put it back
  "begun", // what a tool has begun in the active pane: Undo takes one step back
] as const;
const turnsAfterFocus = [
  "field", // Enter and Escape leave it
  "drawing", // the one in the active pane: its tools, its arrows
  "window", // commands that mean the active pane, wherever the focus is
] as const;

export type KeyTurn = (typeof turnsBeforeFocus)[number] | (typeof turnsAfterFocus)[number];

/** Answers true when it has used the key. */
export type KeyTaker = (event: KeyboardEvent) => boolean;

const takers = new Map<KeyTurn, Set<KeyTaker>>();

/** Returns the function that ends it. */
export function takeKeys(turn: KeyTurn, take: KeyTaker): () => void {
  if (takers.size === 0) {
    window.addEventListener("keydown", (event) => pass(event, turnsBeforeFocus), true);
    window.addEventListener("keydown", (event) => pass(event, turnsAfterFocus));
  }
  const others = takers.get(turn) ?? new Set();
  takers.set(turn, others.add(take));
  return () => void others.delete(take);
}

function pass(event: KeyboardEvent, turns: readonly KeyTurn[]): void {
  // The control with the focus has used it.
  if (event.defaultPrevented && turns === turnsAfterFocus) return;
  if (!isHeldEnter(event) && !isTaken(event, turns)) return;
  event.preventDefault();
  event.stopImmediatePropagation();
}

function isTaken(event: KeyboardEvent, turns: readonly KeyTurn[]): boolean {
  return turns.some((turn) => {
    // What has opened last lies on top.
    const group = [...(takers.get(turn) ?? [])].reverse();
    if (group.length === 0 || (drawingTurns.includes(turn) && isKept(event))) return false;
    return group.some((take) => take(event));
  });
}

/**
 * Held for half a second, Enter would place a dozen devices, or press a button as often. In a longer
 * text it goes on making lines.
 */
function isHeldEnter({ key, repeat, target }: KeyboardEvent): boolean {
  return key === "Enter" && repeat && !(target instanceof HTMLTextAreaElement);
}

const drawingTurns: readonly KeyTurn[] = ["begun", "drawing", "window"];

/** A dialog keeps every key from the drawings, and a field those that it has a use for. */
function isKept(event: KeyboardEvent): boolean {
  const { key, target } = event;
  if (isModalOpen()) return true;
  // Without typing to take back, Undo is for the project.
  if (historyStepOf(event)) return undoesTyping(target);
  // A drop-down goes to its entries by letters and arrows, and has no commands.
  const isForList = !hasAnyModifier(event) && key !== "Escape";
  return isForList ? isFormFieldTarget(target) : isTextEntryTarget(target);
}
