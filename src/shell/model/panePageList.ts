import {
  isOlderVersion,
  type VersionedDrawing,
  versionLabel,
} from "../../foundations/model/editing/versions";
import type { Id, Scene, ViewKind } from "../../foundations/model/scene";
import { sheetPageCaption } from "../../sheets/model/sheetPages";

interface PanePageList {
  /** Names the pages of this kind in the navigator. */
  title: string;
  items: PanePage[];
  count: number;
}

interface PanePage {
  id: Id;
  label: string;
  /** The name of the version that is open, unless that is the one in work. */
  olderVersion?: string;
}

/** The pages that a pane of this kind can show, as its navigator lists them. */
export function panePageList(scene: Scene, view: ViewKind): PanePageList {
  switch (view) {
    case "plan":
      return pageList("Plan", scene.planDocuments, nameOfPage);
    case "elevation":
    case "section":
      return pageList("Elevation", scene.wallElevations, ({ tag, name }) => `${tag} · ${name}`);
    case "schematic": {
      const list = pageList("Schematic", scene.schematicDocuments, nameOfPage);
      // A project always has a schematic, even before its first page has a record.
      return { ...list, count: Math.max(1, list.count) };
    }
    case "sheet":
      return pageList("Sheet", scene.sheet?.pages, sheetPageCaption);
    case "plate":
      return pageList("Plates", scene.wallplates, nameOfPage);
  }
}

function nameOfPage({ id, name }: { id: Id; name: string }): string {
  return name || id;
}

function pageList<D extends VersionedDrawing>(
  title: string,
  drawings: readonly D[] = [],
  labelOf: (drawing: D) => string,
): PanePageList {
  const items = drawings.map((drawing) => ({
    id: drawing.id,
    label: labelOf(drawing),
    olderVersion: olderVersionOf(drawing),
  }));
  return { title, items, count: items.length };
}

function olderVersionOf(drawing: VersionedDrawing): string | undefined {
  const { versions, currentVersionId } = drawing;
  if (!isOlderVersion(drawing, currentVersionId)) return undefined;
  const index = versions.findIndex(({ id }) => id === currentVersionId);
  return versionLabel(versions[index] ?? {}, index);
}
