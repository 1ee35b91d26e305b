/** What the words and tags of a title block stand for. */

/**
 * The value that a word asks for. Two of them are no binding yet: "project.lines" takes the next
 * free line of the project, and lines 3 and 4 can be taken already.
 */
export type FieldKind =
  | "project.lines"
  | "project.line3"
  | "project.line4"
  | "project.date"
  | "project.drawnBy"
  | "project.checkedBy"
  | "sheet.number"
  | "sheet.title"
  | "sheet.scale"
  | "custom.projectNumber";

const numberWords = ["NO", "NO.", "NUMBER", "#"];
const wordsByKind: Readonly<Record<FieldKind, readonly string[]>> = {
  "project.lines": ["PROJECT", "PROJECT NAME", "PROJECT TITLE"],
  "sheet.title": ["SHEET TITLE", "SHEET NAME", "TITLE"],
  "sheet.number": [
    "SHEET",
    ...numberWords.map((word) => `SHEET ${word}`),
    ...["DRAWING NO", "DRAWING NO.", "DRAWING NUMBER"],
  ],
  "sheet.scale": ["SCALE"],
  "project.date": ["DATE", "PROJECT DATE", "ISSUE DATE"],
  "project.drawnBy": ["DRAWN", "DRAWN BY"],
  "project.checkedBy": ["CHECKED", "CHECKED BY"],
  "custom.projectNumber": numberWords.flatMap((word) => [`PROJECT ${word}`, `JOB ${word}`]),
  "project.line3": ["CLIENT", "OWNER"],
  "project.line4": ["LOCATION", "ADDRESS"],
};

const kindByWord: ReadonlyMap<string, FieldKind> = new Map(
  Object.entries(wordsByKind).flatMap(([kind, words]) =>
    words.map((word) => [word, kind as FieldKind] as const),
  ),
);

const LONGEST_LABEL = 40;

/** "Drawn  by:" becomes "DRAWN BY". */
function normalizeLabel(text: string): string {
  return labelCaption(text).replace(/\s+/g, " ").toUpperCase();
}

/** The label without its colon */
export function labelCaption(text: string): string {
  return text.trim().replace(/:$/, "").trim();
}

/** Whether a text names the value beside or below it, wherever it stands. */
export function isLabelText(text: string): boolean {
  if (!isShortLine(text)) return false;
  const words = normalizeLabel(text);
  return text.trim().endsWith(":") || words === "JOB" || kindByWord.has(words);
}

/** What can be a label at all, in any language */
export function isShortLine(text: string): boolean {
  const line = text.trim();
  return line !== "" && line.length <= LONGEST_LABEL && !/[\r\n]/.test(line);
}

export function kindOfLabel(text: string): FieldKind | undefined {
  const words = normalizeLabel(text).replace(/^(PROJECT|JOB)(?=NO|NUMBER|#)/, "$1 ");
  return kindByWord.get(words);
}

// ── Tags of attributes ───────────────────────────────────────────────────────

/** The first that occurs in a tag holds. */
const kindsByTag: readonly [RegExp, FieldKind][] = [
  [/PROJECT_?(TITLE|NAME)/, "project.lines"],
  [/SHEET_?(TITLE|NAME)/, "sheet.title"],
  [/(SHEET|DWG|DRAWING)_?(NUMBER|NO|NUM|#)/, "sheet.number"],
  [/SCALE/, "sheet.scale"],
  [/DATE/, "project.date"],
  [/DRAWN/, "project.drawnBy"],
  [/CHECKED/, "project.checkedBy"],
  [/(PROJECT|JOB)_?(#|NO|NUM)/, "custom.projectNumber"],
  [/CLIENT|OWNER/, "project.line3"],
];

export function kindOfTag(tag: string): FieldKind | undefined {
  const name = normalizeLabel(tag).replaceAll(" ", "_");
  return kindsByTag.find(([pattern]) => pattern.test(name))?.[1];
}

/** "ROOM_NO" becomes "Room no". */
export function tagCaption(tag: string): string {
  const words = tag
    .replace(/[_\-.#]+/g, " ")
    .trim()
    .toLowerCase();
  return words === "" ? tag : words.charAt(0).toUpperCase() + words.slice(1);
}

const LONGEST_KEY = 40;

/** The name under which a custom value is stored: "Room no." becomes "roomNo". */
export function customKeyFromLabel(label: string): string {
  if (otherScripts.test(label)) return keyOfLetters(normalizeLabel(label.normalize()));
  const [first = "", ...others] = label
    .replace(/[^A-Za-z0-9]+/g, " ")
    .trim()
    .toLowerCase()
    .split(" ");
  const key = first + others.map((word) => word.charAt(0).toUpperCase() + word.slice(1)).join("");
  return (/^[a-z]/.test(key) ? key : `field${key}`).slice(0, LONGEST_KEY);
}

/** A letter that isn't Latin. Signs such as µ belong to all scripts. */
const otherScripts = /[^\p{Script=Latin}\p{Script=Common}\p{Script=Inherited}\P{L}]/u;

/** Keys have plain letters and digits only: here they are those of one number for the whole label. */
function keyOfLetters(label: string): string {
  const number = Array.from(label).reduce(
    (sum, letter) => BigInt.asUintN(128, sum * 65_599n + BigInt(letter.codePointAt(0) ?? 0)),
    0n,
  );
  return `field${number.toString(36)}`;
}

// ── Revision table ───────────────────────────────────────────────────────────

export type RevisionColumn = "rev" | "description" | "date";

const revisionColumnWords: Readonly<Record<RevisionColumn, readonly string[]>> = {
  rev: ["NO", "NO.", "#", "REV", "REV.", "REV NO", "REV. NO.", "MARK"],
  description: ["REVISION", "REVISIONS", "DESCRIPTION", "REMARKS"],
  date: ["DATE"],
};

/** The column of a revision table that has this word at its head. */
export function revisionColumnOf(text: string): RevisionColumn | undefined {
  const words = normalizeLabel(text);
  return (["rev", "description", "date"] as const).find((column) =>
    revisionColumnWords[column].includes(words),
  );
}
