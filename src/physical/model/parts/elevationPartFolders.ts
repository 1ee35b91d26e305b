/*
 * Builds the folder tree of the parts panel and tells for a part id which folder labels it belongs
 * under. Both the tree and the lookup of built-in parts are made once, while the module loads: the
 * folders are put together and sorted by label, then a walk over the finished tree records a
 * category for each part found in it. The constants therefore have to stand in the order in which
 * that work reads them. Parts of the user's libraries are not in the tree, so partCategory looks
 * them up at each call.
 */
import type { ComponentKind, Id } from "../../../foundations/model/scene";
import { findBuiltInProduct } from "../../../library/model/products";
import { userElevationParts } from "../../../library/services/libraryState";
import { floorRackTemplates, wallRackTemplates } from "../racks/rackCatalogue";
import { builtInElevationParts, type ElevationPart, elevationPartMap } from "./elevationParts";
import { blankRackParts, touchPanelParts } from "./elevationPartTable";
import { gearFolders, touchScreenGroups } from "./gearFolders";

/** Folders may name parts that do not exist; whoever lists them passes those over. */
export interface PartGroup {
  id: string;
  label: string;
  partIds: Id[];
}

/**
 * Parts may lie directly in a subfolder, in labelled groups, or in both, so a reader has to expect
 * either list to be absent.
 */
export interface PartSubfolder {
  id: string;
  label: string;
  partIds?: Id[];
  groups?: PartGroup[];
}

/**
 * Subfolders have the plainer type, so the tree ends at folder, subfolder, group.
 */
export interface PartFolder extends PartSubfolder {
  subcategories?: PartSubfolder[];
}

/**
 * Has to stand before the folders, whose sort runs during loading. No locale is given, so labels
 * are compared by the rules of the runtime's default one.
 */
const labelOrder = new Intl.Collator();

/** The built-in parts as the parts panel offers them */
export const elevationPartFolders: readonly PartFolder[] = [
  ...equipmentFolders(),
  {
    id: "backboxes",
    label: "Backboxes",
    groups: [
      makerGroup("chiefBackboxes", "Chief", "backbox"),
      makerGroup("fsrBackboxes", "FSR", "backbox"),
    ],
  },
  { id: "electrical", label: "Electrical", partIds: idsOfKind("outlet") },
  { id: "mounts", label: "Mounts", groups: [makerGroup("chiefMounts", "Chief", "mount")] },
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
].sort((a, b) => labelOrder.compare(a.label, b.label));

/**
 * The list is a new one at each call, which touchPanelGroups relies on when it adds ids to it.
 */
function idsOf(parts: readonly ElevationPart[]): Id[] {
  return parts.map(({ id }) => id);
}

function idsOfKind(kind: ComponentKind): Id[] {
  return idsOf(builtInElevationParts.filter((part) => part.kind === kind));
}

/**
 * The label is both the text shown and the make that parts are matched by, letter for letter.
 * Rewording "Chief" in the panel would leave its group empty.
 */
function makerGroup(id: string, label: string, kind: ComponentKind): PartGroup {
  const parts = builtInElevationParts.filter((part) => part.kind === kind && part.make === label);
  return { id, label, partIds: idsOf(parts) };
}

// ── Equipment ────────────────────────────────────────────────────────────────

/** Loudspeakers and switchers lie inside the folders of audio and video. */
function equipmentFolders(): PartFolder[] {
  // These two are fetched by id here because the switch below drops them at the top level and puts
  // their groups under audio and video instead.
  const loudspeakers = gearGroups("gear-loudspeakers");
  const switching = gearGroups("gear-switching");
  return gearFolders.flatMap(({ id, label, groups }): PartFolder[] => {
    switch (id) {
      case "gear-loudspeakers":
      case "gear-switching":
        return [];
      case "gear-audio":
        return [
          {
            id,
            label,
            groups,
            subcategories: [{ id: "loudspeakers", label: "Loudspeakers", groups: loudspeakers }],
          },
        ];
      case "gear-control":
        return [
          {
            id,
            label,
            groups,
            subcategories: [
              { id: "touchPanels", label: "Touch Screens", groups: touchPanelGroups() },
              { id: "ioDevices", label: "I/O Devices", partIds: [] },
            ],
          },
        ];
      case "gear-video":
        // The video groups are split in two by isNetworkVideo. A group with parts of both sorts
        // appears in both places, so the copy under AVoIP gets its own id: a group "x" becomes
        // "x-avoip" there.
        return [
          {
            id,
            label,
            groups: groupsWith(groups, (partId) => !isNetworkVideo(partId)),
            subcategories: [
              {
                id: "avoip",
                label: "AVoIP",
                groups: groupsWith(groups, isNetworkVideo).map((group) => ({
                  ...group,
                  id: `${group.id}-avoip`,
                })),
              },
              { id: "displays", label: "Displays", partIds: idsOfKind("display") },
              { id: "switching", label: "Switching", groups: switching },
            ],
          },
        ];
      // A gear folder with no case of its own passes through unchanged, so a new one shows up in
      // the panel without an edit here.
      default:
        return [{ id, label, groups }];
    }
  });
}

/**
 * An id that no gear folder has gives an empty list, not an error.
 */
function gearGroups(folderId: string): PartGroup[] {
  return gearFolders.find(({ id }) => id === folderId)?.groups ?? [];
}

/**
 * Works on copies, since the same gear groups are filtered twice with opposite tests. Groups left
 * without parts are dropped, so no bare heading remains.
 */
function groupsWith(groups: readonly PartGroup[], takes: (partId: Id) => boolean): PartGroup[] {
  return groups
    .map((group) => ({ ...group, partIds: group.partIds.filter(takes) }))
    .filter(({ partIds }) => partIds.length > 0);
}

/**
 * An id without a product counts as not networked, and so stays in the ordinary video groups.
 */
function isNetworkVideo(partId: Id): boolean {
  return findBuiltInProduct(partId)?.category[1] === "AVoIP";
}

/** Wall panels first, then what the equipment list adds to the same makers and to others. */
function touchPanelGroups(): PartGroup[] {
  const panelsOf = (make: string) => idsOf(touchPanelParts.filter((part) => part.make === make));
  const groups: PartGroup[] = [
    { id: "qsys", label: "Q-SYS", partIds: panelsOf("Q-SYS") },
    { id: "aurora", label: "Aurora", partIds: panelsOf("Aurora Multimedia") },
  ];
  // Groups are matched by id, not by label. The two groups above own fresh lists, so pushing to
  // them leaves the parts table alone; a group with a new id is taken over as the same object, not
  // as a copy.
  for (const added of touchScreenGroups) {
    const known = groups.find(({ id }) => id === added.id);
    if (known) known.partIds.push(...added.partIds);
    else groups.push(added);
  }
  return groups;
}

// ── Folder of a part ─────────────────────────────────────────────────────────

export interface PartCategory {
  category: string;
  subcategory: string;
}

/** The labels of a part's folder and of what holds it there; empty where there is none. */
export function partCategory(partId: Id): PartCategory {
  // Built-in ids are settled first, so a user part with the same id is not consulted. A built-in
  // part that lies in no folder gets empty labels.
  if (elevationPartMap.has(partId)) return builtInCategories.get(partId) ?? noCategory;
  const entry = userElevationParts().find(({ part }) => part.id === partId);
  if (!entry) return noCategory;
  return { category: entry.category.trim(), subcategory: entry.subcategory.trim() };
}

const noCategory: PartCategory = { category: "", subcategory: "" };

/**
 * Runs while the module loads, and so has to come after elevationPartFolders; read earlier, that
 * constant would throw.
 */
const builtInCategories = findBuiltInCategories();

/** A part that lies in two places counts for the first: groups, then subfolders, then the rest. */
function findBuiltInCategories(): Map<Id, PartCategory> {
  const found = new Map<Id, PartCategory>();
  // Keeps the first entry for an id. As the folders are walked in label order, a part in two
  // folders takes the one whose label sorts first.
  const add = (partIds: readonly Id[] | undefined, category: string, subcategory = "") => {
    for (const id of partIds ?? []) if (!found.has(id)) found.set(id, { category, subcategory });
  };
  for (const { label, groups, subcategories, partIds } of elevationPartFolders) {
    for (const group of groups ?? []) add(group.partIds, label, group.label);
    for (const subfolder of subcategories ?? []) {
      add(subfolder.partIds, label, subfolder.label);
      // Here the subfolder's label is recorded, not the group's: a floor rack gets "Racks" and
      // "Middle Atlantic", without "Floor". A group directly in a folder does give its own label,
      // as in "Backboxes" and "Chief".
      for (const group of subfolder.groups ?? []) add(group.partIds, label, subfolder.label);
    }
    add(partIds, label);
  }
  return found;
}
