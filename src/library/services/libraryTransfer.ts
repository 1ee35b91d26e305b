import { blankPicturesText, tryPictures } from "../../foundations/services/pictureTrial";
import {
  type LibraryFile,
  type LibraryItem,
  type LibraryKind,
  type LibraryProblem,
  libraryFileName,
  newLibraryFile,
  serializeLibrary,
} from "../model/libraryFile";
import { itemNames, type PartNumberMatch, partNumberMatches } from "../model/libraryItems";
import { parseLibraryText, validateLibrary } from "../model/libraryValidation";
import {
  defaultLibraryNames,
  findDefaultUserLibrary,
  ownItems,
  userElevationPart,
  userSchematicProduct,
} from "../model/userLibrary";
import { LibraryMerge } from "./libraryMerge";
import { libraryState, notifyLibraryChange } from "./libraryState";
import {
  addUserElevationParts,
  bodyOf,
  defaultUserLibrary,
  linkModuleToProduct,
  removeLayoutEntries,
  replaceUserLibraryDocument,
  updateUserElevationParts,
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
    findDefaultUserLibrary(kind, libraryState())?.document ??
    newLibraryFile(kind, defaultLibraryNames[kind]);
  const text = serializeLibrary({ ...library, items: items.map(withLinkedNames) } as LibraryFile);
  return { filename: libraryFileName(library.name), text };
}

/** Another library may know its partner under another id. */
function withLinkedNames(item: LibraryItem): LibraryItem {
  const partner =
    "ports" in item
      ? userElevationPart(item.moduleId, libraryState())
      : userSchematicProduct(item.schematicId, libraryState());
  return partner && partner.id !== item.id ? { ...item, linkedItem: itemNames(partner) } : item;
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
    return `${prefix}${partNumber} is already on ${existingCount} devices in your library. Replace those existing items? No leaves them and does not add the duplicate.`;
  }
  const item = names[0] ? `${names[0]} (${partNumber})` : partNumber;
  return `${prefix}${item} is already in your library. Replace that existing item? No leaves it and does not add the duplicate.`;
}

type AskAboutDuplicate = (question: DuplicateQuestion) => Promise<DuplicateChoice>;

/** Imports a file and says in one sentence what came of it. `shown` is the panel's own kind. */
export async function importLibrary(
  text: string,
  ask: AskAboutDuplicate,
  { shown }: { shown?: LibraryKind } = {},
): Promise<{ ok: boolean; message: string }> {
  const parsed = parseLibraryText(text);
  if (!parsed.ok) return refusal(parsed.errors);
  const { kind, items } = parsed.file;
  const blank = await tryPictures(items);
  const matches =
    kind === "schematic-products"
      ? partNumberMatches(items, ownItems("schematic-products", libraryState()))
      : [];
  const replaced = await askAboutMatches(matches, ask);

  const merge = new LibraryMerge(kind, replaced);
  for (const item of items) merge.add(item);
  const errors = storeMerge(merge);
  if (errors) return refusal(errors);
  const blankText = blank.size > 0 ? ` ${blankPicturesText(blank)}.` : "";
  return { ok: true, message: importMessage(merge, shown) + blankText };
}

function refusal([problem]: readonly LibraryProblem[]): { ok: false; message: string } {
  if (!problem) return { ok: false, message: "Could not import that library." };
  const { field, message, item } = problem;
  const advice = item
    ? `This is about the item ${item}. Correct it in the file, or send this message to whoever wrote the file, and import it again.`
    : "Choose a library file that Lumora exported, or one that was written with its AI prompt.";
  return { ok: false, message: `Could not import: ${field} ${message}\n\n${advice}` };
}

/** The part numbers whose stored products give way, as keys */
async function askAboutMatches(
  matches: readonly PartNumberMatch[],
  ask: AskAboutDuplicate,
): Promise<string[]> {
  const replaced: string[] = [];
  for (const [i, match] of matches.entries()) {
    const choice = await ask({ ...match, index: i + 1, total: matches.length });
    if (choice === "skip-all") return replaced;
    if (choice === "replace-all") {
      return [...replaced, ...matches.slice(i).map(({ key }) => key)];
    }
    if (choice === "yes") replaced.push(match.key);
  }
  return replaced;
}

function importMessage({ added, replaced, placed }: LibraryMerge, shown?: LibraryKind): string {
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

/** The reasons why the merged items can't be stored, or null when they were. */
function storeMerge(merge: LibraryMerge): LibraryProblem[] | null {
  const { localId, document } = defaultUserLibrary(merge.kind);
  const merged = validateLibrary({ ...document, items: merge.finalItems() } as LibraryFile);
  if (!merged.ok) return merged.errors;
  replaceUserLibraryDocument(localId, merged.file);

  updateUserElevationParts(merge.linkedParts);
  for (const [productId, moduleId] of merge.redrawnProducts) {
    linkModuleToProduct({ moduleId, productId, keepSide: "module" });
  }
  const bodies = merge.bodies.map(({ item, isTwin }) => bodyOf(item, isTwin));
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
