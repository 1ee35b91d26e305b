import { allSchematicDevices } from "../../../foundations/model/editing/schematicRecords";
import type { Id, Scene, SchematicDocument, SchematicLink } from "../../../foundations/model/scene";
import { allSchematicLinks } from "../devices/deviceLookups";
import { cableIdRanges } from "./cableNumbers";
import { signalsCompatible } from "./connectionRules";
import { linkEnds } from "./wireEnds";

/** Tells of wires that went because their jacks changed or went; null when all are still known. */
export function lostWiresMessage(before: Scene, after: Scene): string | null {
  const kept = new Set(allSchematicLinks(after).map(({ id }) => id));
  const links = allSchematicLinks(before).filter(({ id }) => !kept.has(id));
  const lost = namedWires(links);
  if (!lost) return null;
  const lostTheirJacks = !links.every((link) => isMisfit(link, after));
  if (lost.isOne) {
    const reason = lostTheirJacks ? "lost its jack" : "no longer fits";
    return `${lost.names} ${reason} and was deleted. Undo brings it back.`;
  }
  const reason = lostTheirJacks ? "lost their jacks" : "no longer fit";
  return `${lost.names} ${reason} and were deleted. Undo brings them back.`;
}

/** Whether the jacks of a wire are there, but carry other signals by now */
function isMisfit(link: SchematicLink, scene: Scene): boolean {
  const ports = allSchematicDevices(scene).flatMap((device) => device.ports);
  const [from, to] = linkEnds(link).map(({ portId }) => ports.find(({ id }) => id === portId));
  return Boolean(from && to && !signalsCompatible(from, to, scene.schematicStandards));
}

/** "3 wires" of these pages that end at one of the devices; null without any. */
export function wiresAtDevicesText(
  pages: readonly Pick<SchematicDocument, "links">[],
  deviceIds: ReadonlySet<Id>,
): string | null {
  const links = pages.flatMap((page) => page.links);
  const ending = links.filter((link) => linkEnds(link).some((end) => deviceIds.has(end.deviceId)));
  const count = new Set(ending.map(({ id }) => id)).size;
  if (count === 0) return null;
  return count === 1 ? "1 wire" : `${count} wires`;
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
