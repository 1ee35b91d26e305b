import type { Id, SchematicLink } from "../../../foundations/model/scene";
import { linkDevicePairKey } from "./wireEnds";

/**
 * Wires that run together in one cable share a `combineId`. An id that only one wire holds is no
 * group: its partners were deleted.
 */
export function combineGroups(links: readonly SchematicLink[]): Map<Id, SchematicLink[]> {
  const groups = new Map<Id, SchematicLink[]>();
  for (const link of links) {
    if (!link.combineId) continue;
    const group = groups.get(link.combineId);
    if (group) group.push(link);
    else groups.set(link.combineId, [link]);
  }
  for (const [id, group] of groups) if (group.length < 2) groups.delete(id);
  return groups;
}

/** The given wires with all others of their cables, in the order of the page. */
export function expandCombinedLinkIds(links: readonly SchematicLink[], ids: Iterable<Id>): Id[] {
  const given = new Set(ids);
  const cables = combineIdsOf(links, given);
  const expanded = links
    .filter((link) => given.has(link.id) || (link.combineId && cables.has(link.combineId)))
    .map((link) => link.id);
  return [...new Set([...expanded, ...given])];
}

function combineIdsOf(links: readonly SchematicLink[], ids: ReadonlySet<Id>): Set<Id> {
  const chosen = links.filter((link) => ids.has(link.id));
  return new Set(chosen.map((link) => link.combineId).filter((id) => id !== undefined));
}

/** Names the two devices that a wire joins, in either direction; null without two ends. */
function devicePairKey(link: SchematicLink): string | null {
  return link.portable || !link.to ? null : linkDevicePairKey(link);
}

export function isCombinableLink(link: SchematicLink): boolean {
  return devicePairKey(link) !== null;
}

type CombineCheck = { ok: true } | { ok: false; reason: string };

export function combineCheck(links: readonly SchematicLink[]): CombineCheck {
  if (links.length < 2) return refuse("Select two or more wires to combine.");
  if (!links.every(isCombinableLink)) return refuse("A portable cable cannot be combined.");
  if (new Set(links.map(devicePairKey)).size > 1) {
    return refuse(
      "Only wires that start at the same device and end at the same device can be combined.",
    );
  }
  // A wire without a group counts as a group of its own.
  const groups = new Set(links.map((link) => link.combineId ?? link));
  return groups.size > 1 ? { ok: true } : refuse("These wires are already combined.");
}

function refuse(reason: string): CombineCheck {
  return { ok: false, reason };
}

/** Joins the wires, and the cables that they already belong to, into one. */
export function combineLinks(
  links: readonly SchematicLink[],
  ids: Iterable<Id>,
  combineId: Id,
): CombineCheck {
  const expanded = new Set(expandCombinedLinkIds(links, ids));
  const joined = links.filter((link) => expanded.has(link.id));
  const check = combineCheck(joined);
  if (check.ok) for (const link of joined) link.combineId = combineId;
  return check;
}

/** Takes the cables of the given wires apart; false when none of them is combined. */
export function uncombineLinks(links: readonly SchematicLink[], ids: Iterable<Id>): boolean {
  const cables = combineIdsOf(links, new Set(ids));
  for (const link of links) {
    if (link.combineId && cables.has(link.combineId)) delete link.combineId;
  }
  return cables.size > 0;
}

/** The flag text that a wire takes over from its cable when it becomes a flag too. */
export function combinedFlagTag(
  link: SchematicLink,
  links: readonly SchematicLink[],
): string | undefined {
  if (!link.combineId) return undefined;
  const partners = links.filter(
    (other) => other.combineId === link.combineId && other.id !== link.id,
  );
  return partners.find((other) => other.renderMode === "tag" && other.tag)?.tag;
}

/** Copied wires are cables of their own, no more of those that they were copied from. */
export function remapCombineIds(
  links: readonly SchematicLink[],
  makeId: (prefix: string) => Id,
): void {
  const renewed = new Map<Id, Id>();
  for (const link of links) {
    if (!link.combineId) continue;
    const id = renewed.get(link.combineId) ?? makeId("combine");
    renewed.set(link.combineId, id);
    link.combineId = id;
  }
}

/**
 * A wire may be drawn on several pages, as one record on each. Takes the wires page by page and
 * makes these records agree on their cable, and the flags of a cable on their text.
 */
export function normalizeCombineIds(pages: readonly (readonly SchematicLink[])[]): void {
  const cableOfWire = new Map<Id, Id>();
  for (const links of pages) {
    for (const [combineId, group] of combineGroups(links)) {
      for (const link of group) cableOfWire.set(link.id, combineId);
    }
  }

  const flagsOfCable = new Map<Id, SchematicLink[]>();
  for (const link of pages.flat()) {
    const combineId = cableOfWire.get(link.id);
    if (!combineId) continue;
    link.combineId = combineId;
    if (link.renderMode !== "tag") continue;
    flagsOfCable.set(combineId, [...(flagsOfCable.get(combineId) ?? []), link]);
  }

  for (const flags of flagsOfCable.values()) {
    const named = flags.filter((link) => link.tag);
    const first = named.reduce<SchematicLink | undefined>(
      (lowest, link) => (!lowest || link.id < lowest.id ? link : lowest),
      undefined,
    );
    if (first) for (const link of flags) link.tag = first.tag;
  }
}
