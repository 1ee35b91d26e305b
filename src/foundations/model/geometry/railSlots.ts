import type { RackWidth } from "../scene";

/**
 * Equipment that is narrower than a rack sits side by side on a grid of twelve slots:
 *
 *   0  1  2  3  4  5  6  7  8  9 10 11
 *   └──── half ────┘  └─ third ─┘
 */
export const railSlotCount = 12;

export const railSpanBySlots: Readonly<Record<RackWidth, number>> = {
  full: 12,
  half: 6,
  third: 4,
  quarter: 3,
};

function isRailSpanName(name: unknown): name is RackWidth {
  return typeof name === "string" && Object.hasOwn(railSpanBySlots, name);
}

/** Slots of a width name; a missing name means full width, an unknown one gives nothing. */
export function railSpanSlots(name: string | undefined | null): number | undefined {
  if (!name) return railSlotCount;
  return isRailSpanName(name) ? railSpanBySlots[name] : undefined;
}

/** The name of a width in slots; nothing for one that no equipment has. */
export function railSpanName(span: number | undefined): RackWidth | undefined {
  return Object.keys(railSpanBySlots)
    .filter(isRailSpanName)
    .find((name) => railSpanBySlots[name] === span);
}

export function normalizeRailSpan(span: number | undefined): number {
  return Object.values(railSpanBySlots).find((known) => known === span) ?? railSlotCount;
}

/** The nearest first slot at which a span still fits. */
export function clampRailSlot(slot: number | undefined, span: number): number {
  return Math.min(Math.max(0, Math.floor(slot ?? 0)), railSlotCount - span);
}

/** The first slots that a span may take: a half has 0 and 6. */
export function railSlotStarts(span: number): number[] {
  return Array.from({ length: Math.floor(railSlotCount / span) }, (_, i) => i * span);
}

/** Where a span begins that was to begin at this slot: narrow equipment can't do so at each. */
export function nearestRailStart(slot: number, span: number): number {
  return railSlotStarts(span).findLast((start) => start <= slot) ?? 0;
}

/** One bit for each occupied slot. */
export function railSlotMask(slot: number | undefined, span: number | undefined): number {
  const slots = normalizeRailSpan(span);
  return ((1 << slots) - 1) << clampRailSlot(slot, slots);
}

/** Share of the rack's usable width. */
export function railSpanFraction(span: number | undefined): number {
  return normalizeRailSpan(span) / railSlotCount;
}

/** The usable width of a rack, between its rails. */
interface RackOpening {
  left: number;
  right: number;
}

/** Centre of an item in a rack. */
export function railSlotCenterX(
  { left, right }: RackOpening,
  slot: number | undefined,
  span: number | undefined,
): number {
  const slots = normalizeRailSpan(span);
  return left + ((clampRailSlot(slot, slots) + slots / 2) / railSlotCount) * (right - left);
}

/** The start whose centre is nearest to x; the left one when two are equally near. */
export function nearestRailSlot(
  { left, right }: RackOpening,
  x: number,
  span: number | undefined,
): number {
  if (right <= left) return 0;
  const slots = normalizeRailSpan(span);
  const position = ((x - left) / (right - left)) * railSlotCount;
  const distance = (start: number) => Math.abs(start + slots / 2 - position);
  return railSlotStarts(slots).reduce((nearest, start) =>
    distance(start) < distance(nearest) ? start : nearest,
  );
}

/** Note behind a product's name; full width needs none. */
export function railSpanLabel(name: string | undefined | null): string | undefined {
  if (!name || name === "full") return undefined;
  if (name === "half") return "half-width";
  return name === "third" ? "⅓-width" : "¼-width";
}
