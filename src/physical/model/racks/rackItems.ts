import {
  normalizeRailSpan,
  railSpanBySlots,
  railSpanFraction,
} from "../../../foundations/model/geometry/railSlots";
import type { SceneComponent, Size } from "../../../foundations/model/scene";
import { rackOpeningInches, rackUnitInches } from "../../../library/model/parts/rackCatalogue";

/** What an empty panel says until it gets a text. */
const emptyPanelText = "EMPTY";

/** One line for each rack unit, from the top. */
export function emptyRackLabelLines(count: number): string[] {
  return fitLabelLines([emptyPanelText], Math.max(1, count));
}

/** Panels whose lines were never written read "EMPTY"; an empty list is a panel without a text. */
export function fitLabelLines(lines: readonly string[] | undefined, count: number): string[] {
  if (!lines) return emptyRackLabelLines(count);
  return Array.from({ length: count }, (_, i) => lines[i] ?? "");
}

const LONGEST_PANEL_TEXT = 48;

/** What the panel of a device says until the device gets a name. */
const namelessPanelText = "Device";

/** Lines of a new panel: the first names the device, the others are blank. */
export function defaultLabelLines(
  label: string | undefined,
  model: string | undefined,
  count: number,
): string[] {
  const name = label?.trim() || model?.trim();
  return Array.from({ length: count }, (_, i) => (i === 0 ? panelText(name) : ""));
}

/** As much of a name as a panel shows */
export function panelText(name: string | undefined): string {
  return (name || namelessPanelText).slice(0, LONGEST_PANEL_TEXT);
}

/** What somebody has written on a panel, which is all the name that it has. */
export function writtenPanelText(item: Pick<SceneComponent, "labelLines">): string | undefined {
  const text = item.labelLines?.join(" ").trim().replace(/\s+/g, " ");
  return text && text !== emptyPanelText ? panelText(text) : undefined;
}

/** Rail slots of a part or rack item; when it does not say, its width tells. */
export function rackItemRailSpan(item: { size: Size; railSpan?: number }): number {
  if (item.railSpan !== undefined) return normalizeRailSpan(item.railSpan);
  const share = item.size.w / rackOpeningInches;
  const { full, half, third, quarter } = railSpanBySlots;
  const narrow = [half, third, quarter];
  return narrow.find((span) => Math.abs(railSpanFraction(span) - share) <= 0.05) ?? full;
}

/** Gives a rack item the height of its rack units, the width of its span, and a line per unit. */
export function setRackUnits(
  item: Pick<SceneComponent, "ruCount" | "size" | "labelLines">,
  ruCount: number,
  railSpan?: number,
): void {
  item.ruCount = ruCount;
  item.size = {
    w: rackOpeningInches * railSpanFraction(railSpan),
    d: item.size.d,
    h: ruCount * rackUnitInches,
  };
  item.labelLines = fitLabelLines(item.labelLines, ruCount);
}
