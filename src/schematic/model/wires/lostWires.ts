import type { Scene, SchematicLink } from "../../../foundations/model/scene";
import { allSchematicLinks } from "../devices/deviceLookups";
import { cableIdRanges } from "./cableNumbers";

/** Tells of wires that went because their jacks changed; null when all are still there. */
export function lostWiresMessage(before: Scene, after: Scene): string | null {
  const kept = new Set(allSchematicLinks(after).map(({ id }) => id));
  const lost = namedWires(allSchematicLinks(before).filter(({ id }) => !kept.has(id)));
  if (!lost) return null;
  return lost.isOne
    ? `${lost.names} no longer fits and was deleted. Undo brings it back.`
    : `${lost.names} no longer fit and were deleted. Undo brings them back.`;
}

/** The wires by their numbers, for a sentence; null without any. */
export function namedWires(
  links: readonly SchematicLink[],
): { names: string; isOne: boolean } | null {
  // A wire between two pages stands on both.
  const wires = new Map(links.map(({ id, cableId }) => [id, cableId?.trim()]));
  if (wires.size === 0) return null;
  const numbers = [...wires.values()].flatMap((number) => number || []);
  const unnumbered = wires.size - numbers.length;
  const names = numbers.length > 0 ? cableIdRanges(numbers).split(", ") : [];
  if (unnumbered > 0) names.push(unnumbered === 1 ? "1 wire" : `${unnumbered} wires`);
  return { names: new Intl.ListFormat("en").format(names), isOne: wires.size === 1 };
}
