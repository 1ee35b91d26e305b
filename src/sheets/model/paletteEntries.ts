/*
 * Lists the drawings of a scene that can be put on a sheet, grouped by kind. Each list of the
 * scene is turned into entries, and each entry carries the drawing that a click or drag hands on.
 * The scene is only read, and the sections are built anew on every call. A wall can turn up
 * several times: as an elevation, as a section, and once for each callout that points to it.
 */
import type { Scene, WallElevation } from "../../foundations/model/scene";
import { wallTagEntries } from "../../physical/model/wallTags/wallTagNames";
import { allWallTags } from "../../physical/model/wallTags/wallTags";
import { drawnSchematicPages } from "../../schematic/model/pages/schematicPages";
import type { PickedDrawing } from "./droppedDrawing";

/** What the palette of the sheets offers. */
export interface SheetPaletteEntry {
  /**
   * Built from the kind and an id, so that it differs between sections too.
   */
  key: string;
  label: string;
  /** In lower case */
  searchText: string;
  drawing: PickedDrawing;
}

/**
 * A section without entries is still returned, with a count of 0 and its emptyText.
 */
interface SheetPaletteSection {
  /** Remembers whether the section is open. */
  key: string;
  title: string;
  count: number;
  hint?: string;
  entries: readonly SheetPaletteEntry[];
  emptyText: string;
}

export function sheetPaletteSections(scene: Scene): SheetPaletteSection[] {
  // Projects may lack these lists altogether; they then count as empty.
  const elevations = scene.wallElevations ?? [];
  const wallTags = wallTagEntries(scene);
  return [
    section("plan", "Plan", {
      emptyText: "No plan documents.",
      entries: (scene.planDocuments ?? []).map(({ id, name }) =>
        entry("plan", name, { view: "plan", documentId: id }),
      ),
    }),
    section("elevation", "Elevation", {
      emptyText: "No elevations.",
      entries: elevations.map((elevation) =>
        entry("elevation", elevationLabel(elevation), {
          view: "elevation",
          documentId: elevation.id,
        }),
      ),
    }),
    section("section", "Section", {
      emptyText: "No sections.",
      entries: listedSections(scene, elevations).map((elevation) =>
        entry("section", elevationLabel(elevation), { view: "section", documentId: elevation.id }),
      ),
    }),
    section("callout", "Callout", {
      emptyText: "No plan callouts.",
      hint: "The view's width follows the callout on the plan.",
      entries: wallTags.map(({ tag, label }) =>
        entry("callout", label, {
          view: tag.viewKind === "section" ? "section" : "elevation",
          documentId: tag.wallElevationId,
          planWallTagId: tag.id,
        }),
      ),
    }),
    section("schematic", "Schematic", {
      emptyText: "No devices in the schematic.",
      entries: drawnSchematicPages(scene).map(({ id, name }) =>
        entry("schematic", name, { view: "schematic", documentId: id }),
      ),
    }),
    section("plate", "Plate", {
      emptyText: "No plates.",
      entries: (scene.wallplates ?? []).map(({ id, name }) =>
        entry("plate", name, { view: "plate", documentId: id }),
      ),
    }),
  ];
}

/**
 * Takes the count from the entries, so the two cannot disagree.
 */
function section(
  key: string,
  title: string,
  content: Pick<SheetPaletteSection, "entries" | "emptyText" | "hint">,
): SheetPaletteSection {
  return { key, title, count: content.entries.length, ...content };
}

function entry(kind: string, label: string, drawing: PickedDrawing): SheetPaletteEntry {
  // The tag goes first, because two callouts can point to the same wall and would otherwise share
  // a key. A callout "1" on wall "e2" gets "callout-1", while the wall itself gets "elevation-e2".
  const id = drawing.planWallTagId ?? drawing.documentId;
  return {
    // A wall can be listed as an elevation and as a section.
    key: id ? `${kind}-${id}` : kind,
    label,
    searchText: `${label} ${kind}`.toLowerCase(),
    drawing,
  };
}

/**
 * An empty tag counts as none: "A" and "Wall e1" give "A — Wall e1", but "" and "Wall e2" give
 * "Wall e2".
 */
function elevationLabel({ tag, name }: WallElevation): string {
  return tag ? `${tag} — ${name}` : name;
}

/** Once the plans mark sections, only those are offered; until then any wall may be one. */
function listedSections(scene: Scene, elevations: readonly WallElevation[]): WallElevation[] {
  // A set, so a wall that is marked on several plans is still listed once.
  const marked = new Set(
    allWallTags(scene)
      .filter(({ viewKind }) => viewKind === "section")
      .map(({ wallElevationId }) => wallElevationId),
  );
  // Filters the elevations rather than the marks, which keeps their order. Size 0 means that no
  // plan marks a section, and then every wall passes.
  return elevations.filter(({ id }) => marked.size === 0 || marked.has(id));
}
