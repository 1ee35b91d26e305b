import {
  allLinksWithWaiting,
  allSchematicDevices,
  currentSchematicPages,
} from "../../../foundations/model/editing/schematicRecords";
import type { Id, Scene, SchematicDocument, SchematicLink } from "../../../foundations/model/scene";
import { allSchematicLinks } from "../devices/deviceLookups";
import { cableIdRanges } from "./cableNumbers";
import { linksAwaitingPage } from "./waitingWires";
import { endPortIds, linkEnds } from "./wireEnds";

/** Tells of wires that went because their jacks changed or went; null when all are still known. */
export function lostWiresMessage(before: Scene, after: Scene): string | null {
  const kept = new Set(allLinksWithWaiting(after).map(({ id }) => id));
  const links = allSchematicLinks(before).filter(({ id }) => !kept.has(id));
  const lost = namedWires(links);
  if (!lost) return null;
  const lostTheirJacks = endsOnRemovedJacks(links, before, after);
  if (lost.isOne) {
    const reason = lostTheirJacks ? "lost its jack" : "no longer fits";
    return `${lost.names} ${reason} and was deleted. Undo brings it back.`;
  }
  const reason = lostTheirJacks ? "lost their jacks" : "no longer fit";
  return `${lost.names} ${reason} and were deleted. Undo brings them back.`;
}

/**
 * Tells of wires that are out of sight since another version has come up, also of those that only that
 * one has; null without any.
 */
export function waitingWiresMessage(
  before: Scene,
  after: Scene,
  ownLinks: readonly SchematicLink[] = [],
): string | null {
  const drawn = new Set([...allSchematicLinks(before), ...ownLinks].map(({ id }) => id));
  const waiting = currentSchematicPages(after).flatMap((page) => page.waitingLinks ?? []);
  const wires = waiting.flatMap(({ link, awaitsPage }) =>
    drawn.has(link.id) && !awaitsPage ? link : [],
  );
  const hidden = namedWires(wires);
  if (!hidden) return null;
  return hidden.isOne
    ? `${hidden.names} is hidden until a version with its jack is open again.`
    : `${hidden.names} are hidden until a version with their jacks is open again.`;
}

/**
 * Old content of a page has come into work. Tells which of its wires are not back, since the pages to
 * which they led have them no longer, or a wall plate has other jacks by now; null without any.
 */
export function stillDeletedMessage(links: readonly SchematicLink[], after: Scene): string | null {
  const known = new Set(allLinksWithWaiting(after).map(({ id }) => id));
  for (const { id } of currentSchematicPages(after).flatMap(linksAwaitingPage)) known.delete(id);
  const deleted = links.filter(({ id }) => !known.has(id));
  const isOnOnePage = (link: SchematicLink) =>
    currentSchematicPages(after).some(({ devices }) =>
      linkEnds(link).every((end) => devices.some(({ id }) => id === end.deviceId)),
    );
  const texts = [
    notBackText(deleted.filter(isOnOnePage), [
      "the jack that it needs is gone",
      "the jacks that they need are gone",
    ]),
    notBackText(
      deleted.filter((link) => !isOnOnePage(link)),
      [
        "the page at its other end no longer has it",
        "the pages at their other ends no longer have them",
      ],
    ),
  ];
  return texts.filter(Boolean).join(" ") || null;
}

function notBackText(
  links: readonly SchematicLink[],
  [ofOne, ofSeveral]: readonly [string, string],
): string | null {
  const wires = namedWires(links);
  if (!wires) return null;
  return wires.isOne
    ? `${wires.names} isn't back: ${ofOne}.`
    : `${wires.names} aren't back: ${ofSeveral}.`;
}

function endsOnRemovedJacks(links: readonly SchematicLink[], before: Scene, after: Scene): boolean {
  const [had, has] = [before, after].map(
    (scene) =>
      new Set(allSchematicDevices(scene).flatMap(({ ports }) => ports.map(({ id }) => id))),
  );
  return links.some((link) =>
    linkEnds(link)
      .flatMap(endPortIds)
      .some((id) => had?.has(id) && !has?.has(id)),
  );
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
