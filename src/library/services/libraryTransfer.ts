import type { FieldProblem } from "../../foundations/model/files/schemaProblems";
import type { Id } from "../../foundations/model/scene";
import {
  type LibraryFile,
  type LibraryItem,
  type LibraryKind,
  type LibraryProductItem,
  libraryFileName,
  newLibraryFile,
  serializeLibrary,
} from "../model/libraryFile";
import {
  hasBodySize,
  isProductItem,
  itemIdentityKey,
  type PartNumberMatch,
  partNumberKey,
  partNumberMatches,
  productItemToPartItem,
} from "../model/libraryItems";
import { parseLibraryText, validateLibrary } from "../model/libraryValidation";
import { productHasFormats } from "../model/products";
import {
  defaultLibraryNames,
  findDefaultUserLibrary,
  notifyLibraryChange,
  userElevationPart,
  userProductItems,
} from "./libraryState";
import {
  addUserElevationParts,
  defaultUserLibrary,
  isBuiltInItemId,
  removeLayoutEntries,
  replaceUserLibraryDocument,
} from "./userLibraryEditing";
import { saveUserLibrary } from "./userLibrarySaving";

/** Library files into the user's libraries, and out of them. */

export interface LibraryExportFile {
  filename: string;
  text: string;
}

/** Some of the items that the user has added, as a library of the same name. */
export function exportUserLibrary(
  kind: LibraryKind,
  items: readonly LibraryItem[],
): LibraryExportFile {
  const library =
    findDefaultUserLibrary(kind)?.document ?? newLibraryFile(kind, defaultLibraryNames[kind]);
  const text = serializeLibrary({ ...library, items } as LibraryFile);
  return { filename: libraryFileName(library.name), text };
}

// ── Importing with questions ─────────────────────────────────────────────────

export type DuplicateChoice = "yes" | "no" | "replace-all" | "skip-all";

/** One question about products that the user has already */
export interface DuplicateQuestion extends PartNumberMatch {
  /** From 1 */
  index: number;
  total: number;
}

export function duplicateQuestionText(question: DuplicateQuestion): string {
  const { partNumber, existingCount, names, index, total } = question;
  const prefix = total > 1 ? `${index} of ${total}: ` : "";
  if (existingCount > 1) {
    return `${prefix}${partNumber} is already on ${existingCount} devices in the user inventory. Replace those existing items? No leaves them and does not add the duplicate.`;
  }
  const item = names[0] ? `${names[0]} (${partNumber})` : partNumber;
  return `${prefix}${item} is already in the user inventory. Replace that existing item? No leaves it and does not add the duplicate.`;
}

type AskAboutDuplicate = (question: DuplicateQuestion) => Promise<DuplicateChoice>;

/** Imports a file and says in one sentence what came of it. `shown` is the panel's own kind. */
export async function importLibrary(
  text: string,
  ask: AskAboutDuplicate,
  { shown }: { shown?: LibraryKind } = {},
): Promise<{ ok: boolean; message: string }> {
  let outcome = mergeLibraryText(text);
  if (!outcome.ok && outcome.matches) {
    const replacePartNumbers = await askAboutMatches(outcome.matches, ask);
    outcome = mergeLibraryText(text, { replacePartNumbers });
  }
  if (outcome.ok) return { ok: true, message: importMessage(outcome, shown) };
  const problem = outcome.errors?.[0];
  const message = problem
    ? `Could not import: ${problem.field} ${problem.message}`
    : "Could not import that library.";
  return { ok: false, message };
}

/** The part numbers whose stored products give way */
async function askAboutMatches(
  matches: readonly PartNumberMatch[],
  ask: AskAboutDuplicate,
): Promise<string[]> {
  const replaced: string[] = [];
  for (const [i, match] of matches.entries()) {
    const choice = await ask({ ...match, index: i + 1, total: matches.length });
    if (choice === "skip-all") return replaced;
    if (choice === "replace-all") {
      return [...replaced, ...matches.slice(i).map(({ partNumber }) => partNumber)];
    }
    if (choice === "yes") replaced.push(match.partNumber);
  }
  return replaced;
}

function importMessage({ added, replaced, placed }: ImportResult, shown?: LibraryKind): string {
  if (added + replaced === 0) return "Left existing items in place.";
  const sentences = [];
  if (added > 0) sentences.push(`Imported ${countOf(added, "item")} into the catalog.`);
  if (replaced > 0) sentences.push(`Replaced ${countOf(replaced, "existing item")}.`);
  if (shown === "schematic-products" && placed.elevationOnly > 0) {
    const [has, they] = placed.elevationOnly === 1 ? ["has", "it is"] : ["have", "they are"];
    sentences.push(
      `${countOf(placed.elevationOnly, "item")} ${has} no connectors, so ${they} in the library on elevations, sections, and plans.`,
    );
  }
  if (shown === "elevation-parts" && placed.schematicOnly > 0) {
    const are = placed.schematicOnly === 1 ? "is" : "are";
    sentences.push(
      `${countOf(placed.schematicOnly, "device")} ${are} in the schematic Device Library.`,
    );
  }
  return sentences.join(" ");
}

function countOf(count: number, noun: string): string {
  return `${count} ${noun}${count === 1 ? "" : "s"}`;
}

// ── Merging a file into the libraries ────────────────────────────────────────

/** Imported items by the panels in which they now show */
interface ImportPlacement {
  schematicOnly: number;
  elevationOnly: number;
  both: number;
}
interface ImportResult {
  ok: true;
  added: number;
  replaced: number;
  kind: LibraryKind;
  /** Of the file's library */
  name: string;
  placed: ImportPlacement;
}
type ImportOutcome =
  | ImportResult
  | { ok: false; errors: FieldProblem[]; matches?: undefined }
  /** Nothing happened yet: the user has products with the same part numbers. */
  | { ok: false; errors?: undefined; matches: PartNumberMatch[] };

/** Without `replacePartNumbers` it stops at part numbers that the user has already. */
function mergeLibraryText(
  text: string,
  { replacePartNumbers }: { replacePartNumbers?: readonly string[] } = {},
): ImportOutcome {
  const parsed = parseLibraryText(text, { requireConnector: true });
  if (!parsed.ok) return parsed;
  const { file } = parsed;

  if (file.kind === "schematic-products" && !replacePartNumbers) {
    const matches = partNumberMatches(file.items, userProductItems());
    if (matches.length > 0) return { ok: false, matches };
  }

  const merge = new LibraryMerge(file.kind, replacePartNumbers ?? []);
  for (const item of file.items) merge.add(item);
  const errors = storeMerge(merge);
  if (errors) return { ok: false, errors };
  const { kind, name } = file;
  return {
    ok: true,
    added: merge.added,
    replaced: merge.replaced,
    kind,
    name,
    placed: merge.placed,
  };
}

/** The reasons why the merged items can't be stored, or null when they were. */
function storeMerge(merge: LibraryMerge): FieldProblem[] | null {
  const { localId, document } = defaultUserLibrary(merge.kind);
  const merged = validateLibrary({ ...document, items: merge.finalItems() } as LibraryFile);
  if (!merged.ok) return merged.errors;
  replaceUserLibraryDocument(localId, merged.file);

  const bodies = merge.bodies.map(({ item, isTwin }) => productItemToPartItem(item, isTwin));
  if (bodies.length > 0 && !addUserElevationParts(bodies)) {
    const message = "could not file the elevation, section, and plan body";
    return [{ field: "items", message }];
  }
  if (removeLayoutEntries([...merge.touchedIds])) {
    saveUserLibrary("layout");
    notifyLibraryChange();
  }
  return null;
}

/** Works out the new items of a library while the old ones stay as they are. */
class LibraryMerge {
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
    const first = `${id}-user`.slice(0, 70);
    const isTaken = (candidate: Id) =>
      isBuiltInItemId(candidate) || this.items.some((item) => item.id === candidate);
    let free = first;
    for (let number = 2; isTaken(free); number++) free = `${first}-${number}`;
    return free;
  }
}
