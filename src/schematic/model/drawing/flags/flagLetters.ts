import { currentSchematicPages } from "../../../../foundations/model/editing/schematicRecords";
import type {
  Id,
  Scene,
  SchematicDocument,
  SchematicLink,
} from "../../../../foundations/model/scene";
import { allSchematicLinks, schematicLayoutContext } from "../../devices/deviceLookups";
import { pageGeometry } from "../../geometry/pageGeometry";
import { combinedFlagTag, combineGroups } from "../../wires/combineGroups";
import { nextFlagLabel } from "../../wires/flagWires";
import { combineRuns } from "../combineRuns";
import { placedWires } from "../placedWires";

/**
 * Gives every wire that is drawn as a flag its letter, the same on all pages, and takes those of
 * lines: schedules tell them, whether a page has been shown or not. Changes the scene.
 */
export function giveFlagLetters(scene: Scene): void {
  const pages = currentSchematicPages(scene);
  const followers = new Set(pages.flatMap((page) => flagFollowers(scene, page)));
  const links = pages.flatMap((page) => page.links);
  const [flags, lines] = [true, false].map((isFlag) =>
    links.filter(({ id, renderMode }) => (renderMode === "tag" || followers.has(id)) === isFlag),
  );
  for (const line of lines ?? []) if (line.tag) delete line.tag;
  // Whatever letter its cable has by now, a follower has it too, and so it comes last.
  const isFollower = ({ id, renderMode }: SchematicLink) =>
    renderMode === "line" && followers.has(id);
  for (const flag of flags?.filter(isFollower) ?? []) delete flag.tag;
  const unnamed = (flags ?? [])
    .filter(({ tag }) => !tag)
    .toSorted((a, b) => Number(isFollower(a)) - Number(isFollower(b)));
  if (unnamed.length === 0) return;
  const named = allSchematicLinks(scene).filter(({ tag }) => tag);
  for (const flag of unnamed) {
    const onOtherPage = named.find(({ id }) => id === flag.id)?.tag;
    flag.tag = onOtherPage ?? combinedFlagTag(flag, named) ?? nextFlagLabel(named);
    named.push(flag);
  }
}

/** Lines that are drawn as flags, because the wire that leads their cable is one. */
function flagFollowers(scene: Scene, page: SchematicDocument): Id[] {
  const isMixed = [...combineGroups(page.links).values()].some((cable) =>
    cable.some(({ renderMode }) => renderMode !== cable[0]?.renderMode),
  );
  if (!isMixed) return [];
  const { devices, links } = page;
  const geometry = pageGeometry({ devices, links, ...schematicLayoutContext(scene) });
  const runs = combineRuns(placedWires(geometry));
  return [...runs].flatMap(([{ link }, { lead }]) =>
    lead.link.renderMode === "tag" ? link.id : [],
  );
}
