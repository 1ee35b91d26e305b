import { distinctNames } from "../../foundations/model/text/textRules";
import type { LibraryItem, LibraryKind } from "./libraryFile";
import { isProductItem } from "./libraryItems";
import { manufacturerFromCategory } from "./productNames";
import { ownItems, type UserLibrary } from "./userLibrary";

/** Picking some of the user's own items by manufacturer and folder, to export or to delete them. */
export interface InventoryNames {
  manufacturers: readonly string[];
  categories: readonly string[];
}

/** All names that can be picked. */
export function inventoryNames(kind: LibraryKind, library: UserLibrary): InventoryNames {
  const items = (ownItems(kind, library) as readonly LibraryItem[]).map((item) =>
    itemNames(item, kind),
  );
  return {
    manufacturers: distinctNames(items.map(({ manufacturer }) => manufacturer)),
    categories: distinctNames(items.flatMap(({ categories }) => categories)),
  };
}

/** With both a manufacturer and a folder picked, an item must match one of each. */
export function pickedItems(
  kind: LibraryKind,
  picked: InventoryNames,
  library: UserLibrary,
): readonly LibraryItem[] {
  const items: readonly LibraryItem[] = ownItems(kind, library);
  if (isEverythingPicked(inventoryNames(kind, library), picked)) return items;
  const { manufacturers, categories } = picked;
  if (manufacturers.length + categories.length === 0) return [];
  return items.filter((item) => {
    const names = itemNames(item, kind);
    const isManufacturer = manufacturers.length === 0 || manufacturers.includes(names.manufacturer);
    const isFolder =
      categories.length === 0 || names.categories.some((name) => categories.includes(name));
    return isManufacturer && isFolder;
  });
}

export function isEverythingPicked(all: InventoryNames, picked: InventoryNames): boolean {
  const count = ({ manufacturers, categories }: InventoryNames) =>
    manufacturers.length + categories.length;
  return (
    count(all) > 0 &&
    all.manufacturers.every((name) => picked.manufacturers.includes(name)) &&
    all.categories.every((name) => picked.categories.includes(name))
  );
}

/** The manufacturer's own folder is not offered once more among the folders. */
function itemNames(item: LibraryItem, kind: LibraryKind) {
  const { category = [] } = item;
  const manufacturer = isProductItem(item, kind)
    ? item.manufacturer?.trim() || manufacturerFromCategory(category)
    : ("make" in item && item.make?.trim()) || "";
  const categories = category
    .map((name) => name.trim())
    .filter((name) => name && name.toLowerCase() !== manufacturer.toLowerCase());
  return { manufacturer, categories };
}
