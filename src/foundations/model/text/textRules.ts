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

/** So many fit into a notice. */
const MOST_NAMED = 4;

/** "Left, Right, Center, Sub, and 3 more": what a notice says of any number of things. */
export function namesInNotice(names: readonly string[]): string {
  const rest = names.length - MOST_NAMED;
  return new Intl.ListFormat("en").format([
    ...names.slice(0, MOST_NAMED),
    ...(rest > 0 ? [`${rest} more`] : []),
  ]);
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

/** As much of a name as anybody reads. A file from elsewhere may hold one without end. */
export function drawnName(name: string): string {
  return splitTextLines(name.slice(0, 1000)).slice(0, 30).join("\n");
}

function csvField(text: string): string {
  const inert = inertCell(text).replace(LATER_CELLS, (_, start, cell) => start + inertCell(cell));
  return /[",\r\n]/.test(inert) ? `"${inert.replaceAll('"', '""')}"` : inert;
}

/** Where semicolons or tabs separate columns, as in much of Europe, these begin cells of their own. */
const LATER_CELLS = /([;\t\r\n]"*)([^;\t\r\n"]+)/g;

/** A spreadsheet would run a formula instead of showing it. Numbers and lone signs it leaves alone. */
function inertCell(text: string): string {
  const isFormula = /^[=+\-@]./s.test(text) && !Number.isFinite(Number(text));
  return isFormula ? `'${text}` : text;
}

/** A whole CSV file: one line for each row, the last one ended too. */
export function csvText(rows: readonly (readonly string[])[]): string {
  return rows.map((row) => `${row.map(csvField).join(",")}\n`).join("");
}
