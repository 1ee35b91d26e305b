import {
  allLinksWithWaiting,
  currentSchematicPages,
  linksWithWaiting,
} from "../../../foundations/model/editing/schematicRecords";
import type { Id, Scene, SchematicDocument, SchematicLink } from "../../../foundations/model/scene";
import {
  cableIdsOf,
  linksSharingNumbering,
  linksWithUsedNumbers,
  nextCableId,
} from "./cableNumbers";
import { isPortableCable } from "./portableCables";

/**
 * Old content of a page comes into work, with the numbers and the flag letters of that time. Another
 * cable may have them by now.
 */

type NameKey = "cableId" | "tag";
/** By the ids of the wires of all pages */
export type WireNames = ReadonlyMap<Id, Pick<SchematicLink, NameKey>>;

export function currentWireNames(scene: Scene): WireNames {
  return new Map(allLinksWithWaiting(scene).map(({ id, cableId, tag }) => [id, { cableId, tag }]));
}

/**
 * Wires that came back give way to the others: each takes the number that it had last, or a free one.
 * `giveFlagLetters` gives new letters.
 */
export function renameReturnedWires(
  scene: Scene,
  page: SchematicDocument,
  lastNames: WireNames,
): void {
  const numbered = linksSharingNumbering(currentSchematicPages(scene), new Set([page]));
  const used = linksWithUsedNumbers(scene, new Set([page]));
  for (const link of wiresWithTakenName(page, "cableId", { among: numbered, lastNames })) {
    if (isPortableCable(link)) continue;
    const own = lastNames.get(link.id)?.cableId;
    const isFree = own && !cableIdsOf(numbered).has(own);
    const cableId = isFree ? own : nextCableId(link, used, scene.schematicStandards);
    if (cableId) link.cableId = cableId;
  }
  const among = allLinksWithWaiting(scene);
  for (const link of wiresWithTakenName(page, "tag", { among, lastNames })) delete link.tag;
}

function wiresWithTakenName(
  page: SchematicDocument,
  key: NameKey,
  { among, lastNames }: { among: readonly SchematicLink[]; lastNames: WireNames },
): SchematicLink[] {
  const returned = linksWithWaiting(page).filter(
    (link) => link[key] && link[key] !== lastNames.get(link.id)?.[key],
  );
  const ids = new Set(returned.map(({ id }) => id));
  const taken = new Set(among.flatMap((link) => (ids.has(link.id) ? [] : link[key])));
  return returned.filter((link) => taken.has(link[key]));
}
