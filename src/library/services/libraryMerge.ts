import { firstFreeId } from "../../foundations/model/editing/ids";
import type { Id } from "../../foundations/model/scene";
import type { LibraryItem, LibraryKind, LibraryProductItem } from "../model/libraryFile";
import { hasBodySize, isProductItem, itemIdentityKey, partNumberKey } from "../model/libraryItems";
import { productHasFormats } from "../model/products";
import { findDefaultUserLibrary, userElevationPart } from "./libraryState";
import { isBuiltInItemId } from "./userLibraryEditing";

/** Imported items by the panels in which they now show */
interface ImportPlacement {
  schematicOnly: number;
  elevationOnly: number;
  both: number;
}

/** Works out the new items of a library while the old ones stay as they are. */
export class LibraryMerge {
  readonly placed: ImportPlacement = { schematicOnly: 0, elevationOnly: 0, both: 0 };
  /** Products that also stand, or only stand, on elevations, sections and plans */
  readonly bodies: { item: LibraryProductItem; isTwin: boolean }[] = [];
  readonly touchedIds = new Set<Id>();
  added = 0;

  private readonly items: LibraryItem[];
  /** The items after these came with the file. */
  private readonly storedCount: number;
  private readonly replaceKeys: ReadonlySet<string>;
  private readonly replacedPositions = new Set<number>();
  private readonly partOnlyIds = new Set<Id>();
  private replacedParts = 0;

  constructor(
    readonly kind: LibraryKind,
    replacePartNumbers: readonly string[],
  ) {
    this.items = [...(findDefaultUserLibrary(kind)?.document.items ?? [])];
    this.storedCount = this.items.length;
    this.replaceKeys = new Set(replacePartNumbers.map((text) => text.trim().toLocaleLowerCase()));
  }

  get replaced(): number {
    return this.replacedPositions.size + this.replacedParts;
  }

  /** A stored product gives way to the part of the same id. */
  finalItems(): LibraryItem[] {
    return this.items.filter(({ id }) => !this.partOnlyIds.has(id));
  }

  add(item: LibraryItem): void {
    this.touchedIds.add(item.id);
    if (!isProductItem(item, this.kind)) {
      this.placed.elevationOnly++;
      this.file(item);
      return;
    }
    const hasBody = hasBodySize(item);
    if (hasBody && !productHasFormats(item)) {
      this.addPartOnly(item);
      return;
    }

    const samePartNumber = this.storedPositionsOf(partNumberKey(item));
    if (samePartNumber.length > 0 && !this.replaceKeys.has(partNumberKey(item))) return;
    this.placed[hasBody ? "both" : "schematicOnly"]++;
    for (const position of samePartNumber) this.replace(position, item);
    if (samePartNumber.length === 0) this.file(item);
  }

  private addPartOnly(item: LibraryProductItem): void {
    const id = this.freeId(item.id);
    const isKnown = this.items.some((known) => known.id === id) || userElevationPart(id);
    if (isKnown) this.replacedParts++;
    else this.added++;
    this.placed.elevationOnly++;
    this.partOnlyIds.add(id);
    this.touchedIds.add(id);
    this.bodies.push({ item: { ...item, id }, isTwin: false });
  }

  private storedPositionsOf(key: string): number[] {
    if (!key) return [];
    const stored = this.items.slice(0, this.storedCount) as LibraryProductItem[];
    return stored.flatMap((item, position) => (partNumberKey(item) === key ? [position] : []));
  }

  /** In the place of the same item, or behind all others. */
  private file(item: LibraryItem): void {
    const position = this.positionOf(item);
    if (position >= 0) {
      this.replace(position, item);
      return;
    }
    this.items.push(this.filedUnder(this.freeId(item.id), item));
    this.added++;
  }

  private positionOf(item: LibraryItem): number {
    const byId = this.items.findIndex(({ id }) => id === item.id);
    if (byId >= 0) return byId;
    const key = itemIdentityKey(item);
    return key ? this.items.findIndex((known) => itemIdentityKey(known) === key) : -1;
  }

  private replace(position: number, item: LibraryItem): void {
    const old = this.items[position];
    if (!old) return;
    this.items[position] = this.filedUnder(old.id, item);
    // An item that came earlier in the same file was counted when it was added.
    if (position < this.storedCount) this.replacedPositions.add(position);
  }

  /** The item as it is stored. The face of a product belongs to the part that draws it. */
  private filedUnder(id: Id, item: LibraryItem): LibraryItem {
    this.touchedIds.add(id);
    if (!isProductItem(item, this.kind)) return { ...item, id };
    const { moduleView: _view, modulePieces: _pieces, ...product } = item;
    if (!hasBodySize(item)) return { ...product, id };
    this.bodies.push({ item: { ...item, id }, isTwin: true });
    return { ...product, id, moduleId: id };
  }

  /** Built-in items can't be replaced: a copy of one gets an id of its own. */
  private freeId(id: Id): Id {
    if (!isBuiltInItemId(id)) return id;
    return firstFreeId(
      `${id}-user`.slice(0, 70),
      (other) => isBuiltInItemId(other) || this.items.some((item) => item.id === other),
    );
  }
}
