/*
 * Reads a library file into the user's libraries and writes one out. An import parses the text and
 * merges it twice: a first pass with nothing agreed finds the items that clash with stored ones,
 * the user is asked about them, and a second pass with his answers is what gets stored. Storing
 * replaces the default library of the file's kind, then files parts, links and layout changes in
 * that order. Nothing is stored while questions are open.
 */
import { newerFileProblem } from "../../foundations/model/files/schemaProblems";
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
import { partNumber } from "../model/libraryItems";
import { parseLibraryText, validateLibrary } from "../model/libraryValidation";
import { defaultLibraryNames, findDefaultUserLibrary } from "../model/userLibrary";
import { type ItemMatch, LibraryMerge } from "./libraryMerge";
import { libraryState, notifyLibraryChange } from "./libraryState";
import {
  addUserElevationParts,
  bodyOf,
  defaultUserLibrary,
  linkModulesToProducts,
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
  // Where the user has no library of this kind, a new one lends its name and header. The spread
  // below leaves the stored document as it is; only the copy gets the given items.
  const library =
    findDefaultUserLibrary(kind, libraryState())?.document ??
    newLibraryFile(kind, defaultLibraryNames[kind]);
  const text = serializeLibrary({ ...library, items } as LibraryFile);
  return { filename: libraryFileName(library.name), text };
}

// ── Importing with questions ─────────────────────────────────────────────────

export type DuplicateChoice = "yes" | "no" | "replace-all" | "skip-all" | "cancel";

/** One question about something that the user has already, and differently */
export interface DuplicateQuestion extends Pick<ItemMatch, "stored"> {
  /** From 1 */
  index: number;
  total: number;
}

export function duplicateQuestionText({ stored, index, total }: DuplicateQuestion): string {
  const prefix = total > 1 ? `${index} of ${total}: ` : "";
  const [first] = stored;
  const number = first ? partNumber(first) : "";
  // Several stored products can share a number and differ in name, so the number stands for them
  // all. With a single one the name leads, as in "Acme X-1 (X-1)", or the name or number stands
  // alone when the other is empty.
  if (stored.length > 1) {
    return `${prefix}${number} is already on ${stored.length} devices in the user inventory. Replace those existing items? No leaves them and does not add the duplicate.`;
  }
  const name = first?.name.trim();
  const item = name && number ? `${name} (${number})` : name || number;
  return `${prefix}${item} is already in the user inventory. Replace that existing item? No leaves it and does not add the duplicate.`;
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
  const blank = await tryPictures(parsed.file.items);
  // This pass only collects the matches. The second one starts afresh from the same parsed.file,
  // since agreed holds its item objects and a Set compares objects by identity: items parsed anew
  // would not be found in it.
  const { matches } = mergeOf(parsed.file, new Set());
  const agreed = await askAboutMatches(matches, ask);
  // Only "cancel" gives null. Without matches the set is empty yet truthy, and the import goes on.
  // Calling it off is no failure, so ok stays true.
  if (!agreed) return { ok: true, message: "Nothing was imported." };

  const merge = mergeOf(parsed.file, agreed);
  const errors = storeMerge(merge);
  if (errors) return refusal(errors);
  const blankText = blank.size > 0 ? ` ${blankPicturesText(blank)}.` : "";
  return { ok: true, message: importMessage(merge, shown) + blankText };
}

function refusal([problem]: readonly LibraryProblem[]): { ok: false; message: string } {
  if (!problem) return { ok: false, message: "Could not import that library." };
  const { field, message } = problem;
  // Compared by identity, so the parser has to pass on this very object; a copy with the same text
  // would get the general wording below.
  if (problem === newerFileProblem) {
    return { ok: false, message: `Could not import this file: ${field} ${message}.` };
  }
  return { ok: false, message: `Could not import: ${field} ${message}` };
}

function mergeOf({ kind, items }: LibraryFile, agreed: ReadonlySet<LibraryItem>): LibraryMerge {
  const merge = new LibraryMerge(kind, agreed);
  for (const item of items) merge.add(item);
  return merge;
}

/** The items of the file to which stored ones give way; null when the user calls the import off. */
async function askAboutMatches(
  matches: readonly ItemMatch[],
  ask: AskAboutDuplicate,
): Promise<ReadonlySet<LibraryItem> | null> {
  const agreed = new Set<LibraryItem>();
  for (const [i, { item, stored }] of matches.entries()) {
    const choice = await ask({ stored, index: i + 1, total: matches.length });
    if (choice === "cancel") return null;
    if (choice === "skip-all") return agreed;
    if (choice === "replace-all") {
      // Takes in the current item and all later ones and keeps earlier answers: with "yes", "no",
      // "replace-all" for five matches, slice(2) adds items 3 to 5 to item 1, and item 2 stays
      // out.
      return new Set([...agreed, ...matches.slice(i).map((match) => match.item)]);
    }
    if (choice === "yes") agreed.add(item);
  }
  return agreed;
}

function importMessage({ added, replaced, placed }: LibraryMerge, shown?: LibraryKind): string {
  // Reached also when each difference was answered with "no"; a cancelled import has returned
  // before.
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
  if (merge.added + merge.replaced === 0) return null;
  const { localId, document } = defaultUserLibrary(merge.kind);
  // The whole merged library is checked before it takes the place of the stored one, so a refusal
  // here leaves the stored items unreplaced.
  const merged = validateLibrary({ ...document, items: merge.finalItems() } as LibraryFile);
  if (!merged.ok) return merged.errors;
  replaceUserLibraryDocument(localId, merged.file);

  const bodies = merge.bodies.map(({ item, isTwin }) => bodyOf(item, isTwin));
  if (bodies.length > 0 && !addUserElevationParts(bodies)) {
    const message = "could not file the elevation, section, and plan body";
    return [{ field: "items", message }];
  }
  // Links name devices and parts by id, so they come after both are filed.
  linkModulesToProducts(merge.links);
  // The layout is saved and the listeners are told only when the removal reports a change.
  if (removeLayoutEntries([...merge.touchedIds])) {
    saveUserLibrary("layout");
    notifyLibraryChange();
  }
  return null;
}
