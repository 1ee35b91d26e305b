/**
 * How libraries are searched: words may stand in any order, and blanks, hyphens and case do not
 * count. "dsp1" finds "DSP-1", and "panel 10" finds "10 in Touch Panel".
 */
export interface SearchText {
  text: string;
  /** Letters and digits alone */
  squashed: string;
}

/** Worth keeping: a key press searches thousands of them. */
export function searchText(parts: readonly (string | undefined)[]): SearchText {
  const text = parts.filter(Boolean).join(" ").toLowerCase();
  return { text, squashed: squash(text) };
}

/** Null for a blank query, which finds nothing. */
export function searchMatcher(query: string): ((entry: SearchText) => boolean) | null {
  const words = query.toLowerCase().split(/\s+/).filter(Boolean);
  if (words.length === 0) return null;
  const terms = words.map((word) => ({ word, squashed: squash(word) }));
  return ({ text, squashed }) =>
    terms.every(
      (term) =>
        text.includes(term.word) || (term.squashed !== "" && squashed.includes(term.squashed)),
    );
}

function squash(text: string): string {
  return text.replace(/[^a-z0-9]/g, "");
}

// ── Order of what was found ──────────────────────────────────────────────────

/** What a thing is called, to tell how closely a query names it. */
export interface SearchedNames extends SearchText {
  /** All names, word by word, with a blank before and behind each word */
  words: string;
  /** Each name in the forms in which it may be typed as a whole */
  spellings: readonly string[];
}

/** Each name is one under which the thing may be known, such as its model alone. */
export function searchedNames(names: readonly string[]): SearchedNames {
  const differentNames = [...new Set(names)];
  const all = searchText(differentNames);
  return {
    ...all,
    words: ` ${separateWords(all.text)} `,
    spellings: differentNames.flatMap((name) => [sortWords(name), joinWords(name)]),
  };
}

/**
 * Tells how closely a query names a thing that it has found, the closest with 0. Blanks don't count
 * in a search, so that "84" is found in "108 4K" too: what is called 84 has to come first.
 */
export function closenessTo(query: string): (names: SearchedNames) => number {
  const isNamed = searchMatcher(query);
  const terms = query.split(/\s+/).map(separateWords).filter(Boolean);
  const [sorted, joined] = [sortWords(query), joinWords(query)];
  return (names) => {
    if (!isNamed?.(names)) return 5;
    if (names.spellings.includes(sorted)) return 0;
    if (names.spellings.includes(joined)) return 1;
    if (terms.every((term) => names.words.includes(` ${term} `))) return 2;
    return terms.every((term) => names.words.includes(` ${term}`)) ? 3 : 4;
  };
}

/** Words of letters and digits. A plus may be all that tells two models apart. */
function separateWords(text: string): string {
  return text
    .toLowerCase()
    .replace(/[^\p{L}\p{N}+]+/gu, " ")
    .trim();
}

function joinWords(text: string): string {
  return separateWords(text).replaceAll(" ", "");
}

function sortWords(text: string): string {
  return text.toLowerCase().split(/\s+/).sort().join(" ").trim();
}
