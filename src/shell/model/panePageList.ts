import type { Id, Scene, ViewKind } from "../../foundations/model/scene";
import { sheetPageCaption } from "../../sheets/model/sheetPages";

interface PanePageList {
  /** Names the pages of this kind in the navigator. */
  title: string;
  items: { id: Id; label: string }[];
  count: number;
}

/** The pages that a pane of this kind can show, as its navigator lists them. */
export function panePageList(scene: Scene, view: ViewKind): PanePageList {
  switch (view) {
    case "plan":
      return pageList("Plan", scene.planDocuments?.map(namedPage));
    case "elevation":
    case "section":
      return pageList(
        "Elevation",
        scene.wallElevations?.map(({ id, tag, name }) => ({ id, label: `${tag} · ${name}` })),
      );
    case "schematic": {
      const list = pageList("Schematic", scene.schematicDocuments?.map(namedPage));
      // A project always has a schematic, even before its first page has a record.
      return { ...list, count: Math.max(1, list.count) };
    }
    case "sheet":
      return pageList(
        "Sheet",
        scene.sheet?.pages.map((page) => ({ id: page.id, label: sheetPageCaption(page) })),
      );
    case "plate":
      return pageList("Plates", scene.wallplates?.map(namedPage));
  }
}

function namedPage({ id, name }: { id: Id; name: string }) {
  return { id, label: name || id };
}

function pageList(title: string, items: PanePageList["items"] = []): PanePageList {
  return { title, items, count: items.length };
}
