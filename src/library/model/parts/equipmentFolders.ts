/*
 * Sorts all equipment into folders, subfolders and groups by manufacturer. Hand-listed groups come
 * first, and equipment that no list names is placed by the category and role of its catalogue
 * product. Every folder asks for its own id and gets the listed groups filled up with matching
 * catalogue parts. Audio, control and video then get subfolders, and video groups are split so
 * that network video lies apart. The lists themselves stay unchanged, because groups are copied
 * before ids are added.
 */
import type { Id, Product } from "../../../foundations/model/scene";
import { compareNames, slugText } from "../../../foundations/model/text/textRules";
import { findBuiltInProduct } from "../products";
import type { PartFolder, PartGroup, PartSubfolder } from "./elevationPartFolders";
import { builtInElevationParts, elevationPartMap } from "./elevationParts";
import { touchPanelParts } from "./elevationPartTable";
import { equipmentParts } from "./equipmentParts";
import { listedFolders, touchScreenGroups } from "./listedEquipment";

/**
 * Ids with a place in a list are kept out of the catalogue sorting below, so a listed part is not
 * placed a second time by its category.
 */
const listedIds = new Set(
  [...listedFolders.flatMap(({ groups }) => groups), ...touchScreenGroups].flatMap(
    ({ partIds }) => partIds,
  ),
);
const unlistedParts = equipmentParts.filter(({ id }) => !listedIds.has(id));

/** Displays by their size, and a few models that the catalogue lacks */
const plainDisplayIds = builtInElevationParts
  .filter(({ kind, id }) => kind === "display" && !findBuiltInProduct(id))
  .map(({ id }) => id);

/** Folders inside the top ones, by the second name of a product's category */
const innerFolderIds = new Map([
  ["Loudspeakers", "gear-loudspeakers"],
  ["Mixers", "mixers"],
  ["Cameras", "cameras"],
  ["Switching", "gear-switching"],
  ["Displays", "displays"],
  ["Touch Panels", "touchPanels"],
  ["I/O Controllers", "ioDevices"],
]);
const networkRoles: ReadonlySet<string> = new Set(["network", "router", "access-point"]);

/** These lie inside the folders of audio and video. */
const foldersWithin: readonly string[] = ["gear-loudspeakers", "gear-switching"];

/** The folders of all equipment, each with its manufacturers. */
export function equipmentFolders(): PartFolder[] {
  // The folders left out here are still found by id in equipmentGroups, which fills the subfolders
  // of audio and video from them.
  const topFolders = listedFolders.filter(({ id }) => !foldersWithin.includes(id));
  return topFolders.map(({ id, label }) => {
    const groups = equipmentGroups(id);
    switch (id) {
      case "gear-audio":
        return { id, label, groups, subcategories: audioSubfolders() };
      case "gear-control":
        return { id, label, groups, subcategories: controlSubfolders() };
      case "gear-video": {
        // The subfolders get the unsplit groups and take the network video parts from them, while
        // this filter keeps the rest. Both use the same test, so each id goes to exactly one side.
        const plainGroups = groupsWith(groups, (partId) => !isNetworkVideo(partId));
        return { id, label, groups: plainGroups, subcategories: videoSubfolders(groups) };
      }
      default:
        return { id, label, groups };
    }
  });
}

function audioSubfolders(): PartSubfolder[] {
  const loudspeakers = equipmentGroups("gear-loudspeakers");
  return [
    { id: "loudspeakers", label: "Loudspeakers", groups: loudspeakers },
    { id: "mixers", label: "Mixers", groups: manufacturerGroups("mixers") },
  ];
}

function controlSubfolders(): PartSubfolder[] {
  return [
    { id: "touchPanels", label: "Touch Screens", groups: touchPanelGroups() },
    { id: "ioDevices", label: "I/O Devices", groups: manufacturerGroups("ioDevices") },
  ];
}

function videoSubfolders(videoGroups: readonly PartGroup[]): PartSubfolder[] {
  // Filtered copies of the video groups. The suffix added to their ids below keeps a
  // manufacturer's group here distinct from its group directly in the video folder.
  const networkVideo = groupsWith(videoGroups, isNetworkVideo);
  const displays = manufacturerGroups("displays");
  return [
    {
      id: "avoip",
      label: "AVoIP",
      groups: networkVideo.map((group) => ({ ...group, id: `${group.id}-avoip` })),
    },
    { id: "cameras", label: "Cameras", groups: manufacturerGroups("cameras") },
    { id: "displays", label: "Displays", partIds: plainDisplayIds, groups: displays },
    { id: "switching", label: "Switching", groups: equipmentGroups("gear-switching") },
  ];
}

function equipmentGroups(folderId: string): PartGroup[] {
  // A folder id without a list starts with no groups and is filled from the catalogue alone.
  const given = listedFolders.find(({ id }) => id === folderId)?.groups ?? [];
  // Sorting in place is fine because manufacturerGroups returns a new array.
  return manufacturerGroups(folderId, knownGroups(given)).sort((a, b) =>
    compareNames(a.label, b.label),
  );
}

/** The given groups, and behind them those that the catalogue has for the same folder. */
function manufacturerGroups(folderId: string, given: readonly PartGroup[] = []): PartGroup[] {
  // Ids are pushed into these groups below, so the id arrays are copied too; a shallow copy of the
  // group would change the caller's lists.
  const groups = given.map((group) => ({ ...group, partIds: [...group.partIds] }));
  for (const { id, make = "Generic" } of unlistedParts) {
    const product = findBuiltInProduct(id);
    // Parts without a catalogue product have no category to go by and are skipped.
    if (!product || folderIdOfProduct(product) !== folderId) continue;
    // The make must equal the group's label exactly to join it. Otherwise a new group is made,
    // with an id of the folder id and the slugged make.
    const group = groups.find(({ label }) => label === make);
    if (group) group.partIds.push(id);
    else groups.push({ id: `${folderId}-${slugText(make)}`, label: make, partIds: [id] });
  }
  return groups;
}

/**
 * Role goes before category, and the second category name before the first. Category "Audio" alone
 * gives gear-audio, while "Mixers" as second name gives mixers whatever the first is. A second
 * name that the map lacks falls back to the first.
 */
function folderIdOfProduct({ category, role }: Product): string {
  // The catalogue has them among the network video devices.
  if (networkRoles.has(role)) return "gear-network";
  const [top = "", inner = ""] = category;
  return innerFolderIds.get(inner) ?? `gear-${slugText(top)}`;
}

/** A manufacturer of whom no part is known needs no folder. */
function knownGroups(groups: readonly PartGroup[]): PartGroup[] {
  return groupsWith(groups, (partId) => elevationPartMap.has(partId));
}

/**
 * Returns new groups with only the accepted ids and drops those left empty; the given ones are not
 * changed.
 */
function groupsWith(groups: readonly PartGroup[], takes: (partId: Id) => boolean): PartGroup[] {
  return groups
    .map((group) => ({ ...group, partIds: group.partIds.filter(takes) }))
    .filter(({ partIds }) => partIds.length > 0);
}

function isNetworkVideo(partId: Id): boolean {
  // A part without a product counts as not being network video, so it stays directly in the video
  // folder.
  return findBuiltInProduct(partId)?.category[1] === "AVoIP";
}

/** Wall panels first, then what the equipment list adds to the same manufacturers and to others. */
function touchPanelGroups(): PartGroup[] {
  // Compares with the full make from the part table, which can be longer than the group's label:
  // "Aurora Multimedia" stands under "Aurora".
  const panelsOf = (make: string) =>
    touchPanelParts.filter((part) => part.make === make).map(({ id }) => id);
  const groups: PartGroup[] = [
    { id: "qsys", label: "Q-SYS", partIds: panelsOf("Q-SYS") },
    { id: "aurora", label: "Aurora", partIds: panelsOf("Aurora Multimedia") },
  ];
  // Groups are matched by id here, not by label. A listed group with the id qsys or aurora brings
  // its parts, and the catalogue parts that joined it, into the wall panels' group. Others follow
  // in the order they come, as this result is not sorted.
  for (const added of manufacturerGroups("touchPanels", knownGroups(touchScreenGroups))) {
    const known = groups.find(({ id }) => id === added.id);
    if (known) known.partIds.push(...added.partIds);
    else groups.push(added);
  }
  return groups;
}
