import { currentSchematicPages } from "../../../foundations/model/editing/schematicRecords";
import type {
  Id,
  Scene,
  SchematicDocument,
  SchematicLink,
  SchematicStandards,
} from "../../../foundations/model/scene";
import { namesInNotice } from "../../../foundations/model/text/textRules";
import { lineStyleOf } from "../../../signals/model/standards/signalLookups";
import { editLinkEverywhere, findSchematicLink, pagesOfLink } from "./pageWireEdits";
import { isPortableCable } from "./portableCables";

/**
 * Every wire but a portable cable has a number such as "V-001": the letters of its signal, and a
 * count. All pages share one numbering, except those that the user numbers on their own.
 */

/** Beyond it the search for a free number ends: nobody has as many cables. */
const MAX_NUMBER = 99_999;

function formatCableId(prefix: string, number: number): string {
  return `${prefix}-${String(number).padStart(3, "0")}`;
}

export function parseCableId(text: string): { prefix: string; n: number } | null {
  const match = /^(.+)-(\d+)$/.exec(text.trim());
  return match?.[1] && match[2] ? { prefix: match[1], n: Number(match[2]) } : null;
}

function cablePrefixOf(link: SchematicLink, standards: SchematicStandards): string | null {
  return lineStyleOf(link, standards).labelPrefix?.trim() || null;
}

function firstFreeCableId(prefix: string, used: ReadonlySet<string>): string {
  for (let number = 1; number <= MAX_NUMBER; number++) {
    const id = formatCableId(prefix, number);
    if (!used.has(id)) return id;
  }
  return `${prefix}-${Date.now().toString(36)}`;
}

type NumberedWire = Pick<SchematicLink, "cableId">;

/** The number of a new wire among those that share its numbering. */
export function nextCableId(
  link: SchematicLink,
  scopeLinks: readonly NumberedWire[],
  standards: SchematicStandards,
): string | undefined {
  const prefix = cablePrefixOf(link, standards);
  return prefix ? firstFreeCableId(prefix, cableIdsOf(scopeLinks)) : undefined;
}

export function cableIdsOf(links: readonly NumberedWire[]): Set<string> {
  return new Set(links.flatMap((link) => link.cableId || []));
}

/** Numbers the wires that have none. `taken` are the numbers of wires on other pages. */
export function assignMissingCableIds(
  links: readonly SchematicLink[],
  taken: Iterable<string> = [],
  standards: SchematicStandards,
): void {
  const used = new Set([...taken, ...cableIdsOf(links)]);
  for (const link of links) {
    if (isPortableCable(link)) delete link.cableId;
    const prefix = isPortableCable(link) ? null : cablePrefixOf(link, standards);
    if (link.cableId || !prefix) continue;
    link.cableId = firstFreeCableId(prefix, used);
    used.add(link.cableId);
  }
}

// ── Whole numberings ─────────────────────────────────────────────────────────

export function isPageScopedNumbering(page: SchematicDocument): boolean {
  return page.cableNumberScope === "page";
}

/** The other cables with the number of this one, among those that share its numbering */
export function cablesNumberedAlike(scene: Scene, linkId: Id): Id[] {
  const link = findSchematicLink(scene, linkId);
  if (!link?.cableId) return [];
  const numbered = linksSharingNumbering(currentSchematicPages(scene), pagesOfLink(scene, link));
  return numbered.flatMap(({ id, cableId }) =>
    id !== linkId && cableId === link.cableId ? id : [],
  );
}

/** All wires whose numbers a wire must not repeat that stands on these pages. */
export function linksSharingNumbering(
  pages: readonly SchematicDocument[],
  pagesOfWire: ReadonlySet<SchematicDocument>,
): SchematicLink[] {
  const isShared = [...pagesOfWire].some((page) => !isPageScopedNumbering(page));
  return pages
    .filter((page) => pagesOfWire.has(page) || (isShared && !isPageScopedNumbering(page)))
    .flatMap(({ links }) => links);
}

/**
 * New numbers, counted from 001 for each prefix in the order of the lists; typed ones go too. Each
 * list is a numbering of its own. A wire that stands in several takes a number that is free in all.
 */
export function renumberCableIds(
  numberings: readonly (readonly SchematicLink[])[],
  standards: SchematicStandards,
): Map<Id, string | undefined> {
  const series = numberings.map((links) => ({
    ids: new Set(links.map(({ id }) => id)),
    used: new Set<string>(),
  }));
  const numbers = new Map<Id, string | undefined>();
  for (const links of numberings) {
    const counts = new Map<string, number>();
    for (const link of links) {
      if (numbers.has(link.id)) continue;
      const prefix = isPortableCable(link) ? null : cablePrefixOf(link, standards);
      if (!prefix) {
        numbers.set(link.id, undefined);
        continue;
      }
      const own = series.filter(({ ids }) => ids.has(link.id));
      let count = (counts.get(prefix) ?? 0) + 1;
      while (own.some(({ used }) => used.has(formatCableId(prefix, count)))) count += 1;
      const cableId = formatCableId(prefix, count);
      counts.set(prefix, count);
      numbers.set(link.id, cableId);
      for (const { used } of own) used.add(cableId);
    }
  }
  return numbers;
}

/** Gives a wire the next free number, on all pages. */
export function numberAnew(scene: Scene, linkId: Id): string | undefined {
  const link = findSchematicLink(scene, linkId);
  if (!link || isPortableCable(link)) return undefined;
  const numbered = linksSharingNumbering(currentSchematicPages(scene), pagesOfLink(scene, link));
  const cableId = nextCableId(link, numbered, scene.schematicStandards);
  if (cableId) {
    editLinkEverywhere(scene, linkId, (drawn) => {
      drawn.cableId = cableId;
    });
  }
  return cableId;
}

/**
 * Moves cables to other pages. A number stays that is shared on purpose, as those of a copied page are, but
 * not twice on one page. Gives a sentence about the others.
 */
export function renumberingTaken(scene: Scene, ids: readonly Id[], move: () => void) {
  const before = ids.flatMap((id) => {
    const link = findSchematicLink(scene, id);
    const twins = cablesNumberedAlike(scene, id);
    return link ? [{ id, twins, cableId: link.cableId, pages: pagesOfLink(scene, link) }] : [];
  });
  move();
  const renumbered = before.flatMap(({ id, twins, cableId, pages }) => {
    const link = findSchematicLink(scene, id);
    const come = [...(link ? pagesOfLink(scene, link) : [])].filter((page) => !pages.has(page));
    const present = come.flatMap(({ links }) => links.map((other) => other.id));
    const isTaken = cablesNumberedAlike(scene, id).some(
      (other) => !twins.includes(other) || (present.includes(other) && !ids.includes(other)),
    );
    const next = isTaken && numberAnew(scene, id);
    return next ? `${cableId} is ${next}` : [];
  });
  return renumberedText(renumbered);
}

/** Of cables that came to a page, as in "A-001 is A-004" */
export function renumberedText(renumbered: readonly string[]): string | null {
  if (renumbered.length === 0) return null;
  const why =
    renumbered.length === 1 ? "another cable has its number" : "other cables have their numbers";
  return `${namesInNotice(renumbered)} here: ${why}.`;
}

/** Renumbers all wires of the project: the shared numbering, and each page with its own. */
export function renumberSceneCables(scene: Scene): void {
  const pages = currentSchematicPages(scene);
  const shared = pages.filter((page) => !isPageScopedNumbering(page)).flatMap(({ links }) => links);
  const own = pages.filter(isPageScopedNumbering).map(({ links }) => links);
  const numbers = renumberCableIds([shared, ...own], scene.schematicStandards);
  for (const link of pages.flatMap(({ links }) => links)) {
    const cableId = numbers.get(link.id);
    if (cableId) link.cableId = cableId;
    else delete link.cableId;
  }
}

/** One text for several cables: "V-001 thru V-003, V-005, A-010". */
export function cableIdRanges(ids: readonly string[]): string {
  const series: { prefix?: string; ids: string[] }[] = [];
  for (const id of ids.map((text) => text.trim()).filter(Boolean)) {
    const prefix = parseCableId(id)?.prefix;
    const known = series.find((entry) => prefix !== undefined && entry.prefix === prefix);
    if (known) known.ids.push(id);
    else series.push({ prefix, ids: [id] });
  }
  return series.map((entry) => joinSeries(entry.prefix, entry.ids)).join(", ");
}

/** Joins numbers of one prefix, padded to the same width; three in a row become a range. */
function joinSeries(prefix: string | undefined, ids: readonly string[]): string {
  if (prefix === undefined) return ids.join(", ");
  const width = Math.max(...ids.map((id) => id.length - prefix.length - 1));
  const write = (number: number) => `${prefix}-${String(number).padStart(width, "0")}`;
  const numbers = [...new Set(ids.map((id) => parseCableId(id)?.n ?? 0))].sort((a, b) => a - b);

  const pieces: string[] = [];
  for (let start = 0; start < numbers.length; ) {
    const first = numbers[start] as number;
    let end = start + 1;
    while (numbers[end] === first + (end - start)) end += 1;
    const run = numbers.slice(start, end);
    if (run.length > 2) pieces.push(`${write(first)} thru ${write(first + run.length - 1)}`);
    else pieces.push(...run.map(write));
    start = end;
  }
  return pieces.join(", ");
}
