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
