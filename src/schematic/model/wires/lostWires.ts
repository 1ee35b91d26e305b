import type { Scene } from "../../../foundations/model/scene";
import { allSchematicLinks } from "../devices/deviceLookups";
import { cableIdRanges } from "./cableNumbers";

/** Tells of wires that went because their jacks changed; null when all are still there. */
export function lostWiresMessage(before: Scene, after: Scene): string | null {
  const kept = new Set(allSchematicLinks(after).map(({ id }) => id));
  const lostLinks = allSchematicLinks(before).filter(({ id }) => !kept.has(id));
  // A wire between two pages stands on both.
  const lost = new Map(lostLinks.map(({ id, cableId }) => [id, cableId?.trim()]));
  if (lost.size === 0) return null;

  const numbers = [...lost.values()].flatMap((number) => number || []);
  const unnumbered = lost.size - numbers.length;
  const names = numbers.length > 0 ? cableIdRanges(numbers).split(", ") : [];
  if (unnumbered > 0) names.push(unnumbered === 1 ? "1 wire" : `${unnumbered} wires`);
  const subject = new Intl.ListFormat("en").format(names);
  return lost.size === 1
    ? `${subject} no longer fits and was deleted. Undo brings it back.`
    : `${subject} no longer fit and were deleted. Undo brings them back.`;
}
