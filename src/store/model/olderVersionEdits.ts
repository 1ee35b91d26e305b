import type { Scene } from "../../foundations/model/scene";
import { schematicVersions } from "../../schematic/model/pages/schematicPages";

/**
 * An older version of a schematic page that comes up is fitted to the project, and only looked at until
 * the user edits the page while it is in front: that edit is one of the version. What changes there
 * because of an edit elsewhere is not.
 */
export function holdEditsOfOlderVersion(
  { schematic: page, view }: Scene,
  { schematic: before }: Scene,
): void {
  if (view.active !== "schematic" || !page || page.id !== before?.id) return;
  if (page.currentVersionId !== before.currentVersionId) return;
  // Lists that an edit leaves alone stay the very same.
  const isEdited = (["devices", "links", "annotations"] as const).some(
    (list) => page[list] !== before[list],
  );
  if (isEdited) schematicVersions.holdAsShown(page);
}
