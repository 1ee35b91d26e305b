/*
 * Turns tables of commands into the entries of a context menu, each with a label, an icon, a
 * disabled state and an action. The caller first condenses drawing order and selection with
 * `stackOrderState` and hands the result to `buildArrangeMenu` with the unit count and two
 * callbacks. Placing entries are disabled by count, order entries by where the selection already
 * stands. Nothing is kept between calls, so a changed selection needs a newly built menu.
 */
import { type AlignCommand, alignCommandMinCount } from "../geometry/alignment";
import type { Id } from "../scene";
import type { StackMove } from "./itemGroups";

/** Names of the icons; entries that push in the same direction share one. */
export type ArrangeIcon =
  | "left"
  | "centerX"
  | "right"
  | "spaceX"
  | "top"
  | "centerY"
  | "bottom"
  | "spaceY"
  | "distCenterX"
  | "distCenterY"
  | StackMove;

interface ArrangeEntry<Operation> {
  operation: Operation;
  label: string;
  icon: ArrangeIcon;
}

export const alignEntries: readonly ArrangeEntry<AlignCommand>[] = [
  { operation: "left", label: "Align left", icon: "left" },
  { operation: "centerX", label: "Align center", icon: "centerX" },
  { operation: "right", label: "Align right", icon: "right" },
  { operation: "spaceX", label: "Space across", icon: "spaceX" },
  { operation: "top", label: "Align top", icon: "top" },
  { operation: "centerY", label: "Align middle", icon: "centerY" },
  { operation: "bottom", label: "Align bottom", icon: "bottom" },
  { operation: "spaceY", label: "Space down", icon: "spaceY" },
];

/**
 * The gap commands borrow the icons of the space commands; operation and icon are therefore
 * separate fields.
 */
export const distributeEntries: readonly ArrangeEntry<AlignCommand>[] = [
  { operation: "distCenterX", label: "Centers across", icon: "distCenterX" },
  { operation: "distGapX", label: "Equal gaps across", icon: "spaceX" },
  { operation: "distCenterY", label: "Centers down", icon: "distCenterY" },
  { operation: "distGapY", label: "Equal gaps down", icon: "spaceY" },
];

const packEntries: readonly ArrangeEntry<AlignCommand>[] = [
  { operation: "packLeft", label: "Pack left", icon: "left" },
  { operation: "packRight", label: "Pack right", icon: "right" },
  { operation: "packTop", label: "Pack top", icon: "top" },
  { operation: "packBottom", label: "Pack bottom", icon: "bottom" },
];

export const orderEntries: readonly ArrangeEntry<StackMove>[] = [
  { operation: "front", label: "Bring to front", icon: "front" },
  { operation: "forward", label: "Send forward", icon: "forward" },
  { operation: "backward", label: "Send backward", icon: "backward" },
  { operation: "back", label: "Send to back", icon: "back" },
];

interface StackOrderState {
  /** Something selected takes part in the drawing order. */
  enabled: boolean;
  /**
   * False when the selected items already fill the front places without a gap.
   */
  canForward: boolean;
  canBackward: boolean;
}

/** `order` holds the ids of the surface from back to front. */
export function stackOrderState(order: readonly Id[], selectedIds: readonly Id[]): StackOrderState {
  // As a set, ids that are selected twice count once, which the subtraction below relies on.
  const selected = new Set(selectedIds);
  // Places come out ascending, and place 0 is kept because flatMap drops only the empty list.
  const places = order.flatMap((id, place) => (selected.has(id) ? place : []));
  const firstAtFront = order.length - places.length;
  // Compares each place with the one it would have at either end. For a, b, c with b and c
  // selected, places are 1 and 2 and `firstAtFront` is 1: backward is possible as 1 is not 0,
  // forward is not. With a and c selected, the gap makes both possible. Without places, all three
  // are false.
  return {
    enabled: places.length > 0,
    canBackward: places.some((place, i) => place !== i),
    canForward: places.some((place, i) => place !== firstAtFront + i),
  };
}

/** Tooltip of an entry that needs more items than are selected. */
function arrangeDisabledHint(count: number, needed: number): string | undefined {
  if (count >= needed) return undefined;
  // A minimum of 3 has its own wording; all others get the one for two.
  return needed === 3 ? "Select three or more items" : "Select two or more items";
}

interface ArrangeMenuEntry {
  /** The menu prints it as a heading where it changes. */
  section: "Align" | "Distribute" | "Pack" | "Order";
  label: string;
  icon: ArrangeIcon;
  disabled: boolean;
  /**
   * Why the entry is disabled; an order entry can be disabled without it.
   */
  title?: string;
  action: () => void;
}

interface ArrangeMenuRequest {
  /** Selected items, a group counting as one. */
  unitCount: number;
  order: StackOrderState;
  onArrange: (command: AlignCommand) => void;
  onOrder: (move: StackMove) => void;
}

/** The entries at the top of the context menu of every drawing surface. */
export function buildArrangeMenu(request: ArrangeMenuRequest): ArrangeMenuEntry[] {
  const order = orderSection(request);
  // Entries of a section must stay together, since a heading is printed at each change.
  const placing = [
    ...arrangeSection("Align", alignEntries, request),
    ...arrangeSection("Distribute", distributeEntries, request),
    ...arrangeSection("Pack", packEntries, request),
  ];
  // For a single item nothing else can be done, and the menu is longer than many windows.
  return request.unitCount === 1 ? [...order, ...placing] : [...placing, ...order];
}

function arrangeSection(
  section: ArrangeMenuEntry["section"],
  entries: readonly ArrangeEntry<AlignCommand>[],
  { unitCount, onArrange }: ArrangeMenuRequest,
): ArrangeMenuEntry[] {
  return entries.map(({ operation, label, icon }) => {
    // The hint decides both: an entry is disabled exactly when it has a tooltip.
    const title = arrangeDisabledHint(unitCount, alignCommandMinCount(operation));
    const action = () => onArrange(operation);
    return { section, label, icon, disabled: title !== undefined, title, action };
  });
}

function orderSection({ order, onOrder }: ArrangeMenuRequest): ArrangeMenuEntry[] {
  const title = order.enabled ? undefined : "Nothing selected can stack";
  return orderEntries.map(({ operation, label, icon }) => {
    const goesUp = operation === "front" || operation === "forward";
    // A selection already at the front disables "front" and "forward" with no tooltip, because the
    // title depends only on `enabled`.
    const disabled = !(goesUp ? order.canForward : order.canBackward);
    return { section: "Order", label, icon, disabled, title, action: () => onOrder(operation) };
  });
}
