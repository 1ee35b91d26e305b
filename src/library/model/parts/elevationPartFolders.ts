/*
 * Builds the folder tree of the built-in parts once, when the module loads, and tells under which
 * folder labels a part lies. The tree is put together from the equipment folders and from the part
 * tables by kind and make, then sorted by label. A map from part id to labels is derived from the
 * finished tree, so the tree must be declared first. Lookups read that map for built-in parts and
 * the library's own entry for user parts.
 */
import type { ComponentKind, Id } from "../../../foundations/model/scene";
import { compareNames } from "../../../foundations/model/text/textRules";
import { type UserLibrary, userElevationParts } from "../userLibrary";
import { builtInElevationParts, type ElevationPart, elevationPartMap } from "./elevationParts";
import { blankRackParts } from "./elevationPartTable";
import { equipmentFolders } from "./equipmentFolders";
import { floorRackTemplates, wallRackTemplates } from "./rackCatalogue";

export interface PartGroup {
  id: string;
  label: string;
  partIds: Id[];
}

export interface PartSubfolder {
  id: string;
  label: string;
  partIds?: Id[];
  groups?: PartGroup[];
}

export interface PartFolder extends PartSubfolder {
  subcategories?: PartSubfolder[];
}

/** The built-in parts as the parts panel offers them */
export const elevationPartFolders: readonly PartFolder[] = [
  ...equipmentFolders(),
  {
    id: "backboxes",
    label: "Backboxes",
    groups: [
      manufacturerGroup("chiefBackboxes", "Chief", "backbox"),
      manufacturerGroup("fsrBackboxes", "FSR", "backbox"),
    ],
  },
  { id: "electrical", label: "Electrical", partIds: idsOfKind("outlet") },
  { id: "mounts", label: "Mounts", groups: [manufacturerGroup("chiefMounts", "Chief", "mount")] },
  {
    id: "racks",
    label: "Racks",
    partIds: idsOf(blankRackParts),
    subcategories: [
      {
        id: "middleAtlantic",
        label: "Middle Atlantic",
        groups: [
          { id: "maFloor", label: "Floor", partIds: idsOf(floorRackTemplates) },
          { id: "maWall", label: "Wall", partIds: idsOf(wallRackTemplates) },
        ],
      },
    ],
  },
  { id: "wallBoxes", label: "Wall Boxes", partIds: idsOfKind("gang") },
].sort((a, b) => compareNames(a.label, b.label));

function idsOf(parts: readonly ElevationPart[]): Id[] {
  return parts.map(({ id }) => id);
}

function idsOfKind(kind: ComponentKind): Id[] {
  return idsOf(builtInElevationParts.filter((part) => part.kind === kind));
}

/**
 * The label is shown and also compared with the make, so it must be spelled exactly as in the part
 * table; otherwise the group comes out empty.
 */
function manufacturerGroup(id: string, label: string, kind: ComponentKind): PartGroup {
  const parts = builtInElevationParts.filter((part) => part.kind === kind && part.make === label);
  return { id, label, partIds: idsOf(parts) };
}

// ── Folder of a part ─────────────────────────────────────────────────────────

interface PartCategory {
  category: string;
  subcategory: string;
}

/** The labels of a part's folder and of what holds it there; empty where there is none. */
export function partCategory(partId: Id, library: UserLibrary): PartCategory {
  // A built-in part that lies in no folder stops here with empty labels, so a user part with the
  // same id cannot lend it a category.
  if (elevationPartMap.has(partId)) return builtInCategories.get(partId) ?? noCategory;
  const entry = userElevationParts(library).find(({ part }) => part.id === partId);
  if (!entry) return noCategory;
  return { category: entry.category.trim(), subcategory: entry.subcategory.trim() };
}

const noCategory: PartCategory = { category: "", subcategory: "" };

const builtInCategories = findBuiltInCategories();

/** A part that lies in two places counts for the first: groups, then subfolders, then the rest. */
function findBuiltInCategories(): Map<Id, PartCategory> {
  const found = new Map<Id, PartCategory>();
  const add = (partIds: readonly Id[] | undefined, category: string, subcategory = "") => {
    // The first entry for an id stays, so the order of the calls below decides which place counts.
    for (const id of partIds ?? []) if (!found.has(id)) found.set(id, { category, subcategory });
  };
  for (const { label, groups, subcategories, partIds } of elevationPartFolders) {
    for (const group of groups ?? []) add(group.partIds, label, group.label);
    for (const subfolder of subcategories ?? []) {
      add(subfolder.partIds, label, subfolder.label);
      // The inner group's label is dropped: ma-sr-series gets "Racks" and "Middle Atlantic", not
      // "Floor".
      for (const group of subfolder.groups ?? []) add(group.partIds, label, subfolder.label);
    }
    // Parts directly in the folder get an empty subcategory: blank-ru-half gives "Racks" and "".
    add(partIds, label);
  }
  return found;
}
