import type { Scene, SceneComponent, SceneConnection } from "../../../foundations/model/scene";
import { namesInNotice } from "../../../foundations/model/text/textRules";
import { drawingsOf } from "../walls/roomRecords";
import { componentDisplayLabel } from "./componentLabel";

/**
 * Tells of conduits that went from drawings since what they joined stands elsewhere; null when all
 * are there.
 */
export function lostConduitsMessage(
  before: Scene,
  after: Scene,
  /** Those that the user saw go */
  seen: readonly SceneConnection[] = [],
): string | null {
  const drawings = drawingsOf(after);
  const known = [...drawings.flatMap(({ connections }) => connections), ...seen];
  const there = new Set(known.map(({ id }) => id));
  const lost = drawingsOf(before)
    .filter(({ id }) => drawings.some((drawing) => drawing.id === id))
    .flatMap((drawing) =>
      drawing.connections
        .filter(({ id, kind }) => kind === "conduit" && !there.has(id))
        .map((conduit) => conduitName(conduit, drawing.components)),
    );
  return lostConduitsText(lost);
}

/** The same for conduits that are known by their names */
export function lostConduitsText(names: readonly string[]): string | null {
  const [first, ...others] = names;
  if (!first) return null;
  if (others.length === 0) {
    return `The conduit ${first} lost its place and was deleted. Undo brings it back.`;
  }
  return `Conduits lost their place and were deleted: ${namesInNotice(names)}. Undo brings them back.`;
}

/** What a conduit joins, as it reads in a sentence */
export function conduitName(
  { from, to }: SceneConnection,
  components: readonly SceneComponent[],
): string {
  const nameOf = (end: SceneConnection["from"]) => {
    const item = components.find(({ id }) => id === end.component);
    return (item && componentDisplayLabel(item)) || "an item without a name";
  };
  return to ? `from ${nameOf(from)} to ${nameOf(to)}` : `from ${nameOf(from)}`;
}
