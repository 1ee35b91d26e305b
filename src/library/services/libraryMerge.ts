import { arrivalId } from "../../foundations/model/editing/arrivals";
import type { Id } from "../../foundations/model/scene";
import {
  type ItemNames,
  type LibraryItem,
  type LibraryKind,
  type LibraryPartItem,
  type LibraryProductItem,
  otherLibraryKind,
} from "../model/libraryFile";
import {
  hasBodySize,
  isPartOnly,
  isProductItem,
  isSameItem,
  itemIdentityKey,
  partNumberKey,
  productItemToPartItem,
} from "../model/libraryItems";
import {
  findDefaultUserLibrary,
  linkedUserItem,
  userElevationPart,
  userLibraryItems,
  userSchematicProduct,
} from "../model/userLibrary";
import { libraryState } from "./libraryState";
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
  /** Products of the user that a part of the file draws, with the ids of these parts */
  readonly redrawnProducts = new Map<Id, Id>();
  readonly touchedIds = new Set<Id>();
  added = 0;

  private readonly items: ItemIndex;
  /** What the other library of the user has: an item and its body share an id. */
  private readonly others: ItemIndex;
  /** The items after these came with the file. */
  private readonly storedCount: number;
  /** Only of what was stored before */
  private readonly positionsByPartNumber = new Map<string, number[]>();
  private readonly replaceKeys: ReadonlySet<string>;
  private readonly replacedPositions = new Set<number>();
  private readonly partOnlyIds = new Set<Id>();
  private replacedParts = 0;

  /** `replaced` are the part numbers, as keys, whose stored products give way. */
  constructor(
    readonly kind: LibraryKind,
    replaced: readonly string[],
  ) {
    this.items = new ItemIndex(findDefaultUserLibrary(kind, libraryState())?.document.items ?? []);
    this.others = new ItemIndex(userLibraryItems(otherLibraryKind(kind), libraryState()));
    this.storedCount = this.items.list.length;
    this.replaceKeys = new Set(replaced);
    for (const [position, item] of this.items.list.entries()) {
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
    return this.items.list.filter(({ id }) => !this.partOnlyIds.has(id));
  }

  add(item: LibraryItem): void {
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
    const part = productItemToPartItem(item, false);
    const { id, isKnown } = this.arrive(part, this.others, this.items);
    if (isKnown) this.replacedParts++;
    else this.added++;
    this.placed.elevationOnly++;
    if (this.items.at(id)) this.partOnlyIds.add(id);
    this.addBody({ ...item, id }, false);
  }

  /** In the place of the same item, or behind all others. */
  private file(item: LibraryItem): void {
    const { id, isKnown } = this.arrive(item, this.items, this.others);
    if (isKnown) this.replace(this.items.positionOf(id), item);
    else {
      this.items.add(this.filedUnder(id, item));
      this.added++;
    }
  }

  /** The id among the items of its kind. What has it in the other library must be the same too. */
  private arrive(item: LibraryItem, own: ItemIndex, others: ItemIndex) {
    const isOther = (id: Id) => {
      const other = others.at(id);
      return other !== undefined && !isSameItem(other, item);
    };
    const wanted = isBuiltInItemId(item.id) ? `${item.id}-user` : item.id;
    return arrivalId(
      { ...item, id: wanted.slice(0, longestId) },
      {
        sameUnderId: ({ id }) => {
          const known = own.at(id);
          return known && isSameItem(known, item) ? id : undefined;
        },
        sameElsewhere: () => own.like(item)?.id,
        isTaken: (id) => isBuiltInItemId(id) || own.at(id) !== undefined || isOther(id),
      },
    );
  }

  private replace(position: number, item: LibraryItem): void {
    const old = this.items.list[position];
    if (!old) return;
    this.items.replace(position, this.filedUnder(old.id, item, old));
    // An item that came earlier in the same file was counted when it was added.
    if (position < this.storedCount) this.replacedPositions.add(position);
  }

  /** The item as it is stored, linked to what it draws or is drawn by here. */
  private filedUnder(id: Id, item: LibraryItem, old?: LibraryItem): LibraryItem {
    this.touchedIds.add(id);
    const partnerId = "ports" in item ? item.moduleId : item.schematicId;
    // A product and its body have one id in the file, and one name.
    const { linkedItem = partnerId === item.id ? item : undefined, ...filed } = { ...item, id };
    if (!isProductItem(filed, this.kind))
      return this.filedPart(filed as LibraryPartItem, linkedItem);

    // The face of a product belongs to the part that draws it.
    const { moduleView: _view, modulePieces: _pieces, moduleId: drawnBy, ...product } = filed;
    const oldPartId = old && isProductItem(old, this.kind) ? old.moduleId : undefined;
    const wantedId = linkedUserItem(
      "elevation-parts",
      { id: drawnBy, names: linkedItem },
      libraryState(),
    )?.id;
    const moduleId = [wantedId, oldPartId].find((partId) => canDraw(partId, id));
    if (moduleId) {
      const { depthIn } = item;
      this.linkedParts.set(moduleId, {
        schematicId: id,
        ...(depthIn !== undefined && { depthIn }),
      });
      return { ...product, moduleId };
    }
    if (hasBodySize(product)) {
      this.addBody(filed, true);
      return { ...product, moduleId: id };
    }
    // The part may come with the next file.
    return drawnBy && !userElevationPart(drawnBy, libraryState())
      ? { ...product, moduleId: drawnBy }
      : product;
  }

  private filedPart(part: LibraryPartItem, linkedItem: ItemNames | undefined): LibraryPartItem {
    const { schematicId, ...unlinked } = part;
    const product = linkedUserItem(
      "schematic-products",
      { id: schematicId, names: linkedItem },
      libraryState(),
    );
    if (!product) return userSchematicProduct(schematicId, libraryState()) ? unlinked : part;
    if (linkedItem && product.moduleId !== part.id) this.redrawnProducts.set(product.id, part.id);
    return { ...part, schematicId: product.id };
  }

  private addBody(item: LibraryProductItem, isTwin: boolean): void {
    this.bodies.push({ item, isTwin });
    this.others.put(productItemToPartItem(item, isTwin));
  }
}

/** An id may have 80 letters, and gets a number where it is taken. */
const longestId = 70;

/** Items as an import finds them; of several alike, the first. */
class ItemIndex {
  readonly list: LibraryItem[];
  private readonly positionById = new Map<Id, number>();
  private readonly positionByIdentity = new Map<string, number>();

  constructor(items: readonly LibraryItem[]) {
    this.list = [...items];
    for (const position of this.list.keys()) this.index(position);
  }

  positionOf(id: Id): number {
    return this.positionById.get(id) ?? -1;
  }

  at(id: Id): LibraryItem | undefined {
    return this.list[this.positionOf(id)];
  }

  like(item: LibraryItem): LibraryItem | undefined {
    return this.list[this.positionByIdentity.get(itemIdentityKey(item)) ?? -1];
  }

  add(item: LibraryItem): void {
    this.index(this.list.push(item) - 1);
  }

  replace(position: number, item: LibraryItem): void {
    const old = this.list[position];
    const oldKey = old ? itemIdentityKey(old) : "";
    if (this.positionByIdentity.get(oldKey) === position) this.positionByIdentity.delete(oldKey);
    this.list[position] = item;
    this.index(position);
  }

  put(item: LibraryItem): void {
    const position = this.positionOf(item.id);
    if (position < 0) this.add(item);
    else this.replace(position, item);
  }

  private index(position: number): void {
    const item = this.list[position];
    if (!item) return;
    const key = itemIdentityKey(item);
    if (!this.positionById.has(item.id)) this.positionById.set(item.id, position);
    if (key && !this.positionByIdentity.has(key)) this.positionByIdentity.set(key, position);
  }
}

/** Whether a part of the user draws this product, or may: one of the same id comes with the file. */
function canDraw(partId: Id | undefined, productId: Id): boolean {
  const part = partId === productId ? undefined : userElevationPart(partId, libraryState());
  return part !== undefined && (part.schematicId ?? productId) === productId;
}
