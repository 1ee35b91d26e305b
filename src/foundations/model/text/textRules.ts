/** "Out 2" before "Out 10"; case and accents make no difference. */
const naturalOrder = new Intl.Collator(undefined, { numeric: true, sensitivity: "base" });

export function naturalCompare(a: string, b: string): number {
  return naturalOrder.compare(a, b);
}

const nameOrder = new Intl.Collator();

/** The order of names in lists and folders. */
export function compareNames(a: string, b: string): number {
  return nameOrder.compare(a, b);
}

const looseNameOrder = new Intl.Collator(undefined, { sensitivity: "base" });

/** Names to choose from, each once: "Ångström" and "angstrom" stand side by side. */
export function distinctNames(names: Iterable<string>): string[] {
  return [...new Set(names)].filter(Boolean).sort(looseNameOrder.compare);
}

/** Natural order for table columns: empty cells stay at the end in both directions. */
export function compareTextEmptyLast(
  a: string | undefined,
  b: string | undefined,
  descending = false,
): number {
  if (!a || !b) return Number(!a) - Number(!b);
  return descending ? naturalCompare(b, a) : naturalCompare(a, b);
}

/** "What's new?" becomes "what-s-new": for ids and anchors. Empty when no letter or digit is left. */
export function slugText(text: string): string {
  return text
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, "-")
    .replace(/^-|-$/g, "");
}

/** Lines of a text from any system: CR LF, CR and LF all end a line. */
export function splitTextLines(text: string): string[] {
  return text.split(/\r\n|\r|\n/);
}

function csvField(text: string): string {
  const inert = isFormula(text) ? `'${text}` : text;
  return /[",\r\n]/.test(inert) ? `"${inert.replaceAll('"', '""')}"` : inert;
}

/** What a spreadsheet would run instead of showing it. Numbers and lone signs it leaves as they are. */
function isFormula(text: string): boolean {
  return /^[=+\-@]./s.test(text) && !Number.isFinite(Number(text));
}

/** A whole CSV file: one line for each row, the last one ended too. */
export function csvText(rows: readonly (readonly string[])[]): string {
  return rows.map((row) => `${row.map(csvField).join(",")}\n`).join("");
}
