import { arrivalId } from "../../foundations/model/editing/arrivals";
import { firstFreeId } from "../../foundations/model/editing/ids";
import { isSameTree } from "../../foundations/model/editing/recordCopies";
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
  isEqualItem,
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
import { bodyOf, isBuiltInItemId, isSameLength } from "./userLibraryEditing";

/** Imported items by the panels in which they now show */
interface ImportPlacement {
  schematicOnly: number;
  elevationOnly: number;
  both: number;
}

/** An item of a file that is another one than the user has */
export interface ItemMatch {
  item: LibraryItem;
  /** What would give way to it */
  stored: readonly LibraryItem[];
}

/**
 * Works out the new items of a library while the old ones stay as they are. An item that is there
 * already is passed over.
 */
export class LibraryMerge {
  /** What the user has not agreed to, and so was left out */
  readonly matches: ItemMatch[] = [];
  readonly placed: ImportPlacement = { schematicOnly: 0, elevationOnly: 0, both: 0 };
  /** Products that also stand, or only stand, on elevations, sections and plans */
  readonly bodies: { item: LibraryProductItem; isTwin: boolean }[] = [];
  /** Parts of the user that go on drawing a product of the file, with what they share with it */
  readonly linkedParts = new Map<Id, { schematicId: Id; depthIn?: number }>();
  /** Parts that draw a product of the file and came with it */
  readonly carriedParts: LibraryPartItem[] = [];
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
  private readonly replacedPositions = new Set<number>();
  private readonly partOnlyIds = new Set<Id>();
  private replacedParts = 0;

  /** `agreed` are the items of the file to which the user's own ones give way. */
  constructor(
    readonly kind: LibraryKind,
    private readonly agreed: ReadonlySet<LibraryItem>,
  ) {
    this.items = new ItemIndex(findDefaultUserLibrary(kind, libraryState())?.document.items ?? []);
    this.others = new ItemIndex(userLibraryItems(otherLibraryKind(kind), libraryState()));
    this.storedCount = this.items.list.length;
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
    if (isProductItem(item, this.kind) && isPartOnly(item)) {
      this.addPartOnly(item);
      return;
    }
    const { id, isKnown } = this.arrive(item, this.items, this.others);
    const places = this.placesOf(item, isKnown ? this.items.positionOf(id) : -1);
    const stored = places.flatMap((place) => (this.isOld(place) && this.items.list[place]) || []);
    if (!this.comesIn(item, stored)) return;

    if (!isProductItem(item, this.kind)) this.placed.elevationOnly++;
    else this.placed[hasBodySize(item) ? "both" : "schematicOnly"]++;
    for (const place of places) this.replace(place, item);
    if (places.length === 0) {
      this.items.add(this.filedUnder(id, item));
      this.added++;
    }
  }

  /** Where the item goes: in the place of the same one, else of all with its part number. */
  private placesOf(item: LibraryItem, known: number): number[] {
    const key = isProductItem(item, this.kind) ? partNumberKey(item) : "";
    const alike = (this.positionsByPartNumber.get(key) ?? []).filter((place) => this.isOld(place));
    return known >= 0 && (alike.length === 0 || alike.includes(known)) ? [known] : alike;
  }

  /** Whether the user's own item stands there still. */
  private isOld(position: number): boolean {
    return position < this.storedCount && !this.replacedPositions.has(position);
  }

  /** `body` is the item as it would be stored. */
  private comesIn(item: LibraryItem, stored: readonly LibraryItem[], body = item): boolean {
    const isThere = (old: LibraryItem) => isEqualItem(old, body) && !bringsFace(item, old);
    if (stored.some(isThere)) return false;
    if (stored.length === 0 || this.agreed.has(item)) return true;
    // It may have come in before, beside another one of its name.
    const { name } = item;
    if (this.items.list.some((old) => old.name === name && isThere(old))) return false;
    this.matches.push({ item, stored });
    return false;
  }

  private addPartOnly(item: LibraryProductItem): void {
    const part = productItemToPartItem(item, false);
    const { id, isKnown } = this.arrive(part, this.others, this.items);
    const library = libraryState();
    const stored = [userElevationPart(id, library), userSchematicProduct(id, library)].filter(
      (old) => old !== undefined,
    );
    if (!this.comesIn(item, stored, bodyOf({ ...item, id }, false))) return;
    if (isKnown) this.replacedParts++;
    else this.added++;
    this.placed.elevationOnly++;
    if (this.items.at(id)) this.partOnlyIds.add(id);
    this.addBody({ ...item, id }, false);
  }

  /** The id among the items of its kind. What has it in the other library must be the same too. */
  private arrive(item: LibraryItem, own: ItemIndex, others: ItemIndex) {
    const isOther = (id: Id) => {
      const other = others.at(id);
      return other !== undefined && !isSameItem(other, item);
    };
    return arrivalId(
      { ...item, id: ownId(item.id) },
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
    return "ports" in item
      ? this.filedProduct(id, item, old as LibraryProductItem | undefined)
      : this.filedPart(id, item, old as LibraryPartItem | undefined);
  }

  private filedProduct(
    id: Id,
    item: LibraryProductItem,
    old: LibraryProductItem | undefined,
  ): LibraryProductItem {
    // The face of a product belongs to the part that draws it.
    const { moduleView: _view, modulePieces: _pieces, moduleId, linkedItem: _, ...fields } = item;
    const product = { ...fields, id };
    const library = libraryState();
    // The body of a product that gives way does so too.
    const isBodyReplaced = old?.moduleId === id;
    const carried = carriedPart(item, id);
    const link = { id: moduleId, names: partnerNames(item, moduleId) };
    const part = [
      isBodyReplaced ? undefined : userElevationPart(old?.moduleId, library),
      carried ? this.equalPart(carried) : linkedUserItem("elevation-parts", link, library),
      carried || !hasBodySize(product) ? undefined : userElevationPart(id, library),
    ].find((found) => {
      const isOldBody = isBodyReplaced && found?.id === id;
      return found && !isOldBody && (found.schematicId ?? id) === id;
    });
    if (part) {
      // Both have one depth: that of the part, unless the user wants what the file says.
      const depthIn = old ? item.depthIn : part.depthIn;
      const depth = depthIn === undefined ? {} : { depthIn };
      this.linkedParts.set(part.id, { schematicId: id, ...depth });
      return { ...product, ...depth, moduleId: part.id };
    }
    if (carried && !(isBodyReplaced && carried.id === id)) {
      return { ...product, moduleId: this.addCarriedPart(carried, id) };
    }
    if (hasBodySize(product)) {
      this.addBody({ ...item, id }, true);
      return { ...product, moduleId: id };
    }
    // The part may come with the next file.
    return moduleId && !userElevationPart(moduleId, library) ? { ...product, moduleId } : product;
  }

  /** What the user has is only the same part if it looks the same: ids are made from names. */
  private equalPart(part: LibraryPartItem): LibraryPartItem | undefined {
    return [this.others.at(part.id), this.others.like(part)].find(
      (own): own is LibraryPartItem => own !== undefined && isEqualItem(own, part),
    );
  }

  private filedPart(
    id: Id,
    { linkedItem, ...item }: LibraryPartItem,
    old: LibraryPartItem | undefined,
  ): LibraryPartItem {
    const part = { ...item, id };
    const { schematicId, ...unlinked } = part;
    const library = libraryState();
    const names = partnerNames({ ...item, linkedItem }, schematicId);
    const wanted = linkedUserItem("schematic-products", { id: schematicId, names }, library);
    // An older file names the device by its id alone: that counts where the device names the part.
    const isKnown = names !== undefined || wanted?.moduleId === id;
    // What gives way to the part goes on drawing its device.
    const product =
      userSchematicProduct(old?.schematicId, library) ??
      (wanted && isKnown && keepsLooks(wanted, part) ? wanted : undefined);
    if (!product) return wanted || userSchematicProduct(schematicId, library) ? unlinked : part;
    this.redrawnProducts.set(product.id, id);
    return { ...part, schematicId: product.id };
  }

  /** The part comes in beside what the user has under its id. */
  private addCarriedPart(part: LibraryPartItem, schematicId: Id): Id {
    const id = firstFreeId(
      ownId(part.id),
      (taken) => isBuiltInItemId(taken) || this.others.at(taken) !== undefined,
    );
    const carried = { ...part, id, schematicId };
    this.carriedParts.push(carried);
    this.others.put(carried);
    this.redrawnProducts.set(schematicId, id);
    return id;
  }

  private addBody(item: LibraryProductItem, isTwin: boolean): void {
    this.touchedIds.add(item.id);
    this.bodies.push({ item, isTwin });
    this.others.put(productItemToPartItem(item, isTwin));
  }
}

/** An id may have 80 letters, and gets a number where it is taken. */
const longestId = 70;

/** The id that an item would have among those of the user */
function ownId(id: Id): Id {
  return (isBuiltInItemId(id) ? `${id}-user` : id).slice(0, longestId);
}

/** Items as an import finds them; of several alike, the first. */
class ItemIndex {
  readonly list: LibraryItem[];
  private readonly positionById = new Map<Id, number>();
  private readonly positionByIdentity = new Map<string, number>();
  private readonly stored: ReadonlySet<LibraryItem>;

  constructor(items: readonly LibraryItem[]) {
    this.list = [...items];
    this.stored = new Set(items);
    for (const position of this.list.keys()) this.index(position);
  }

  positionOf(id: Id): number {
    return this.positionById.get(id) ?? -1;
  }

  at(id: Id): LibraryItem | undefined {
    return this.list[this.positionOf(id)];
  }

  /**
   * By its names. Of what came earlier in the same file, only an equal one: a library may have two
   * "Shelf".
   */
  like(item: LibraryItem): LibraryItem | undefined {
    const found = this.list[this.positionByIdentity.get(itemIdentityKey(item)) ?? -1];
    return found && (this.stored.has(found) || isEqualItem(found, item)) ? found : undefined;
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

/** A product and its body have one id in the file, and one name. */
function partnerNames(item: LibraryItem, partnerId: Id | undefined): ItemNames | undefined {
  return item.linkedItem ?? (partnerId === item.id ? item : undefined);
}

/** The part that draws a product, if it came with it: apart, or as a face of the product itself */
function carriedPart(item: LibraryProductItem, id: Id): LibraryPartItem | undefined {
  const { linkedItem, modulePieces } = item;
  if (linkedItem && "kind" in linkedItem) return linkedItem;
  return modulePieces?.length && hasBodySize(item)
    ? productItemToPartItem({ ...item, id }, true)
    : undefined;
}

/** Whether a device of the user looks as before when the part draws it. */
function keepsLooks(product: LibraryProductItem, part: LibraryPartItem): boolean {
  if (userElevationPart(product.moduleId, libraryState())) return false;
  const isSameBody = (["widthIn", "depthIn", "heightIn"] as const).every((key) =>
    isSameLength(product[key] ?? part[key], part[key]),
  );
  // What has no size yet has no looks either.
  return isSameBody && !(hasBodySize(product) && part.modulePieces?.length);
}

/** Whether a product comes with a new face, while the user has no part of his own that draws it. */
function bringsFace(item: LibraryItem, old: LibraryItem): boolean {
  if (!("ports" in item && "ports" in old)) return false;
  const face = carriedPart(item, item.id)?.modulePieces;
  const part = userElevationPart(old.moduleId, libraryState());
  const isHisOwn = part !== undefined && part.id !== old.id;
  return Boolean(face?.length) && !isHisOwn && !isSameTree(face, part?.modulePieces);
}
