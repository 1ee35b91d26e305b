import { arrivalId } from "../../foundations/model/editing/arrivals";
import { isSameTree } from "../../foundations/model/editing/recordCopies";
import type { Id } from "../../foundations/model/scene";
import {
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
  userElevationPart,
  userLibraryItems,
  userSchematicProduct,
} from "../model/userLibrary";
import { libraryState } from "./libraryState";
import { bodyOf, isBuiltInItemId } from "./userLibraryEditing";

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
  /** Products with the parts that draw them from now on */
  readonly links = new Map<Id, Id>();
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

  /** The item as it is stored in the place of an old one, or under an id of its own. */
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
    const { moduleView: _view, modulePieces: _pieces, moduleId: theirs, ...fields } = item;
    const product = { ...fields, id };
    if (hasBodySize(product)) {
      // What the user has drawn for a product that comes only now stays as it is.
      if (old || !userElevationPart(id, libraryState())) this.addBody({ ...item, id }, true);
      // That also frees the part that has drawn the old one.
      this.links.set(id, id);
      return { ...product, moduleId: old?.moduleId ?? id };
    }
    const moduleId = old ? old.moduleId : theirs;
    if (!moduleId || !isPartner(userElevationPart(moduleId, libraryState()), id)) return product;
    this.links.set(id, moduleId);
    return { ...product, moduleId };
  }

  private filedPart(
    id: Id,
    { schematicId: theirs, ...fields }: LibraryPartItem,
    old: LibraryPartItem | undefined,
  ): LibraryPartItem {
    const part = { ...fields, id };
    // What gives way to a part goes on drawing its device.
    const schematicId = old ? old.schematicId : theirs;
    const product = userSchematicProduct(schematicId, libraryState());
    if (!schematicId || !isPartner(product, id)) return part;
    this.links.set(schematicId, id);
    return { ...part, schematicId };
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

/**
 * A file names what an item is drawn by, or draws, by its id alone. It may come with the next file; what has
 * that id already is meant only if it names the item too.
 */
function isPartner(known: { moduleId?: Id; schematicId?: Id } | undefined, id: Id): boolean {
  return known === undefined || [known.moduleId, known.schematicId].includes(id);
}

/** Whether a product comes with another face than the part of its id has. */
function bringsFace({ modulePieces = [] }: LibraryItem, { id }: LibraryItem): boolean {
  const part = userElevationPart(id, libraryState());
  return modulePieces.length > 0 && !isSameTree(modulePieces, part?.modulePieces);
}
