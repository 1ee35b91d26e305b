import { firstFreeId } from "../../foundations/model/editing/ids";
import type { Id } from "../../foundations/model/scene";
import type { LibraryItem, LibraryKind, LibraryProductItem } from "../model/libraryFile";
import {
  hasBodySize,
  isProductItem,
  itemIdentityKey,
  partNumberKey,
  productItemToPartItem,
} from "../model/libraryItems";
import { productHasFormats } from "../model/products";
import { findDefaultUserLibrary, userElevationPart, userPartItems } from "./libraryState";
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
  /** Parts of the user that go on drawing a product of the file, with what they share with it */
  readonly linkedParts = new Map<Id, { schematicId: Id; depthIn?: number }>();
  readonly touchedIds = new Set<Id>();
  added = 0;

  private readonly items: LibraryItem[];
  /** The items after these came with the file. */
  private readonly storedCount: number;
  private readonly positionById = new Map<Id, number>();
  private readonly positionByIdentity = new Map<string, number>();
  /** Only of what was stored before */
  private readonly positionsByPartNumber = new Map<string, number[]>();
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
    for (const [position, item] of this.items.entries()) {
      this.index(position, item);
      if (!isProductItem(item, kind)) continue;
      const key = partNumberKey(item);
      const alike = this.positionsByPartNumber.get(key);
      if (alike) alike.push(position);
      else if (key) this.positionsByPartNumber.set(key, [position]);
    }
  }

  get replaced(): number {
    return this.replacedPositions.size + this.replacedParts;
  }

  /** A stored product gives way to the part of the same id. */
  finalItems(): LibraryItem[] {
    return this.items.filter(({ id }) => !this.partOnlyIds.has(id));
  }

  /** Takes the items of a file. Where different ones share an id, the later ones get their own. */
  addAll(items: readonly LibraryItem[]): void {
    const fileIds = new Set(items.map(({ id }) => id));
    const firstOfId = new Map<Id, string>();
    for (const item of items) {
      const key = itemIdentityKey(item);
      const first = firstOfId.get(item.id) ?? key;
      firstOfId.set(item.id, first);
      if (first === key) {
        this.add(item);
        continue;
      }
      const id = this.idFromBefore(item) ?? this.idBeside(item.id, fileIds);
      fileIds.add(id);
      this.add({ ...item, id });
    }
  }

  /** The one that the same item got when the file was imported before */
  private idFromBefore(item: LibraryItem): Id | undefined {
    const position = this.positionByIdentity.get(itemIdentityKey(item));
    if (position !== undefined) return this.items[position]?.id;
    if (!isProductItem(item, this.kind) || !isPartOnly(item)) return undefined;
    const key = itemIdentityKey(productItemToPartItem(item, false));
    return userPartItems().find((part) => itemIdentityKey(part) === key)?.id;
  }

  private idBeside(id: Id, fileIds: ReadonlySet<Id>): Id {
    return firstFreeId(
      id.slice(0, 70),
      (other) =>
        fileIds.has(other) ||
        isBuiltInItemId(other) ||
        this.positionById.has(other) ||
        userElevationPart(other) !== undefined,
    );
  }

  private add(item: LibraryItem): void {
    this.touchedIds.add(item.id);
    if (!isProductItem(item, this.kind)) {
      this.placed.elevationOnly++;
      this.file(item);
      return;
    }
    if (isPartOnly(item)) {
      this.addPartOnly(item);
      return;
    }

    const samePartNumber = this.positionsByPartNumber.get(partNumberKey(item)) ?? [];
    if (samePartNumber.length > 0 && !this.replaceKeys.has(partNumberKey(item))) return;
    this.placed[hasBodySize(item) ? "both" : "schematicOnly"]++;
    for (const position of samePartNumber) this.replace(position, item);
    if (samePartNumber.length === 0) this.file(item);
  }

  private addPartOnly(item: LibraryProductItem): void {
    const id = this.freeId(item.id);
    const isKnown = this.positionById.has(id) || userElevationPart(id);
    if (isKnown) this.replacedParts++;
    else this.added++;
    this.placed.elevationOnly++;
    this.partOnlyIds.add(id);
    this.touchedIds.add(id);
    this.bodies.push({ item: { ...item, id }, isTwin: false });
  }

  /** In the place of the same item, or behind all others. */
  private file(item: LibraryItem): void {
    const position =
      this.positionById.get(item.id) ?? this.positionByIdentity.get(itemIdentityKey(item));
    if (position !== undefined) {
      this.replace(position, item);
      return;
    }
    const filed = this.filedUnder(this.freeId(item.id), item);
    this.index(this.items.push(filed) - 1, filed);
    this.added++;
  }

  private replace(position: number, item: LibraryItem): void {
    const old = this.items[position];
    if (!old) return;
    const filed = this.filedUnder(old.id, item, old);
    this.items[position] = filed;
    const oldKey = itemIdentityKey(old);
    if (this.positionByIdentity.get(oldKey) === position) this.positionByIdentity.delete(oldKey);
    this.index(position, filed);
    // An item that came earlier in the same file was counted when it was added.
    if (position < this.storedCount) this.replacedPositions.add(position);
  }

  /** Of several items alike, the first is found. */
  private index(position: number, item: LibraryItem): void {
    const key = itemIdentityKey(item);
    if (!this.positionById.has(item.id)) this.positionById.set(item.id, position);
    if (key && !this.positionByIdentity.has(key)) this.positionByIdentity.set(key, position);
  }

  /** The item as it is stored. The face of a product belongs to the part that draws it. */
  private filedUnder(id: Id, item: LibraryItem, old?: LibraryItem): LibraryItem {
    this.touchedIds.add(id);
    if (!isProductItem(item, this.kind)) return { ...item, id };
    const { moduleView: _view, modulePieces: _pieces, ...product } = item;
    const oldPartId = old && isProductItem(old, this.kind) ? old.moduleId : undefined;
    const moduleId = [item.moduleId, oldPartId].find((partId) => canDraw(partId, id));
    if (moduleId) {
      const { depthIn } = item;
      this.linkedParts.set(moduleId, {
        schematicId: id,
        ...(depthIn !== undefined && { depthIn }),
      });
      return { ...product, id, moduleId };
    }
    if (!hasBodySize(item)) return { ...product, id };
    this.bodies.push({ item: { ...item, id }, isTwin: true });
    return { ...product, id, moduleId: id };
  }

  /** Built-in items can't be replaced: a copy of one gets an id of its own. */
  private freeId(id: Id): Id {
    if (!isBuiltInItemId(id)) return id;
    return firstFreeId(
      `${id}-user`.slice(0, 70),
      (other) => isBuiltInItemId(other) || this.positionById.has(other),
    );
  }
}

/** A body without a connector stands on elevations, sections and plans only. */
function isPartOnly(item: LibraryProductItem): boolean {
  return hasBodySize(item) && !productHasFormats(item);
}

/** Whether a part of the user draws this product, or may: one of the same id comes with the file. */
function canDraw(partId: Id | undefined, productId: Id): boolean {
  const part = partId === productId ? undefined : userElevationPart(partId);
  return part !== undefined && (part.schematicId ?? productId) === productId;
}
