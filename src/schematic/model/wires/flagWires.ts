import type { Id, Scene, SchematicLink } from "../../../foundations/model/scene";
import { allSchematicLinks } from "../devices/deviceLookups";
import { makingWay } from "../geometry/deviceStacking";
import { editedSchematicPage, ensureSchematicPages } from "../pages/schematicPages";
import { combinedFlagTag } from "./combineGroups";
import {
  editLinkEverywhere,
  findSchematicLink,
  pagesOfLink,
  placeLinkCopies,
} from "./pageWireEdits";
import { isPortableCable } from "./portableCables";
import { linkEnds } from "./wireEnds";

/**
 * A wire can be drawn as a flag at each end in place of a line. Both flags carry the same letter,
 * which no other flag of the project has, but for those of the same cable.
 */

export type RenderMode = SchematicLink["renderMode"];

/** Wires that are drawn as flags and have their letter, each once. */
function taggedLinks(
  links: readonly SchematicLink[],
  except: ReadonlySet<Id> = new Set(),
): SchematicLink[] {
  const tagged = new Map<Id, SchematicLink>();
  for (const link of links) {
    if (link.renderMode !== "tag" || !link.tag || except.has(link.id)) continue;
    if (!tagged.has(link.id)) tagged.set(link.id, link);
  }
  return [...tagged.values()];
}

function setLinkRenderMode(link: SchematicLink, mode: RenderMode, tag?: string): void {
  link.renderMode = mode;
  if (mode === "line") delete link.tag;
  else if (tag) link.tag = tag;
}

/**
 * Draws wires as lines or as flags, on all pages. False when that changes none of them: a wire
 * between two pages can only be a flag, and a portable cable is drawn in its own way.
 */
export function setLinksRenderMode(scene: Scene, ids: readonly Id[], mode: RenderMode): boolean {
  ensureSchematicPages(scene);
  const changed = ids
    .flatMap((id) => findSchematicLink(scene, id) ?? [])
    .filter((link) => {
      if (isPortableCable(link)) return false;
      if (link.renderMode === mode && (mode === "line" || link.tag)) return false;
      return mode === "tag" || pagesOfLink(scene, link).size < 2;
    });
  if (changed.length === 0) return false;
  const deviceIds = changed.flatMap(linkEnds).map(({ deviceId }) => deviceId);
  const used = taggedLinks(allSchematicLinks(scene), new Set(changed.map(({ id }) => id)));
  // Jacks with flags take higher rows.
  makingWay(scene, deviceIds, () => {
    for (const { id } of changed) {
      const tag = mode === "tag" ? assignLinkTag(scene, id, used) : undefined;
      editLinkEverywhere(scene, id, (link) => setLinkRenderMode(link, mode, tag));
    }
  });
  return true;
}

/**
 * The letter of a wire that becomes a flag: that of its cable, its own, or the next free one. It
 * joins the used ones, so that several wires can be flagged in turn.
 */
function assignLinkTag(scene: Scene, linkId: Id, used: SchematicLink[]): string {
  const link = findSchematicLink(scene, linkId);
  const cableTag = link && combinedFlagTag(link, used);
  if (cableTag) return cableTag;
  const ownTag = allSchematicLinks(scene).find(({ id, tag }) => id === linkId && tag)?.tag;
  const isFree = ownTag && !used.some(({ tag }) => tag === ownTag);
  const tag = isFree ? ownTag : nextFlagLabel(used);
  if (link) used.push({ ...link, renderMode: "tag", tag });
  return tag;
}

/** Turns wires into flags for good: they give up their own routes and stand on both pages. */
export function setLinksTagMode(scene: Scene, ids: readonly Id[]): void {
  setLinksRenderMode(scene, ids, "tag");
  for (const id of ids) {
    editLinkEverywhere(scene, id, clearManualRoute);
    placeLinkCopies(scene, id);
  }
}

export function clearManualRoute(link: SchematicLink): void {
  delete link.manualLineRoute;
  delete link.customPoints;
  delete link.customMidX;
}

/** A line can't be drawn from one page to another: such wires become flags. */
export function flagLinksBetweenPages(scene: Scene, ids: readonly Id[]): void {
  const crossing = ids.filter((id) => {
    const link = findSchematicLink(scene, id);
    return link && link.renderMode === "line" && pagesOfLink(scene, link).size > 1;
  });
  if (crossing.length > 0) setLinksTagMode(scene, crossing);
}

/**
 * Mends the letters of flags whose cables were joined or taken apart on the active page: one
 * letter for each cable, and none for two.
 */
export function renumberLinkTags(scene: Scene, ids: ReadonlySet<Id>): void {
  const changed = editedSchematicPage(scene).links.filter(({ id }) => ids.has(id));
  for (const { id, combineId } of changed) {
    editLinkEverywhere(scene, id, (link) => {
      if (combineId) link.combineId = combineId;
      else delete link.combineId;
    });
  }

  const tagOfCable = new Map<Id, string>();
  const given = new Set<string>();
  for (const { id, tag: ownTag = "", combineId: cable = id } of taggedLinks(changed)) {
    const otherFlags = () => taggedLinks(allSchematicLinks(scene), new Set([id]));
    const freeTag = given.has(ownTag) ? nextFlagLabel(otherFlags()) : ownTag;
    const tag = tagOfCable.get(cable) ?? freeTag;
    tagOfCable.set(cable, tag);
    given.add(tag);
    editLinkEverywhere(scene, id, (link) => {
      if (link.renderMode === "tag") link.tag = tag;
    });
  }
}

// ── Letters ──────────────────────────────────────────────────────────────────

const ALPHABET = "ABCDEFGHIJKLMNOPQRSTUVWXYZ";

/** The first label of A to Z, AA to ZZ that no wire has. */
export function nextFlagLabel(links: readonly Pick<SchematicLink, "tag">[]): string {
  const used = new Set(links.map(({ tag }) => tag));
  for (const first of ["", ...ALPHABET]) {
    for (const last of ALPHABET) if (!used.has(first + last)) return first + last;
  }
  return String(links.length + 1);
}

/** Why the flag of this wire can't have this label. Flags of one cable share theirs. */
export function flagLabelRefusal(
  links: readonly SchematicLink[],
  linkId: Id,
  text: string,
): string | null {
  const label = text.trim();
  if (!label) return "Type a flag label.";
  const cable = links.find(({ id }) => id === linkId)?.combineId;
  const taken = links.some(
    (link) =>
      link.id !== linkId &&
      !(cable && link.combineId === cable) &&
      link.renderMode === "tag" &&
      link.tag?.trim() === label,
  );
  return taken ? "Another flag already uses that label." : null;
}
