/** Old signs for joined letters, and for letters as they look within a word */
const joinedForms = /[\ufb00-\ufb06\ufb1d-\ufdff\ufe70-\ufefc]/;

/** What a letter means, whichever sign the page has for it */
export function plainLetter(meaning: string): string {
  return joinedForms.test(meaning) ? meaning.normalize("NFKC") : meaning;
}

/**
 * Puts letters that stand from left to right into the order in which they are read. Whoever draws
 * the text again lets the parts of scripts such as Hebrew and Arabic run to the left, and each letter
 * stands where it stood.
 */
export function inReadingOrder(letters: readonly string[]): string {
  const isAt = (kind: RegExp, i: number) => kind.test(letters[i] ?? "");
  const read: string[] = [];
  let at = 0;
  while (at < letters.length) {
    const first = letters.findIndex((letter, i) => i >= at && toTheLeft.test(letter));
    if (first < 0) break;
    let end = first + 1;
    for (let i = end; i < letters.length && !isAt(toTheRight, i); i++) {
      if (isAt(toTheLeft, i)) end = i + 1;
    }
    // A number at the very beginning is read last.
    const lead = read.length === 0 ? letters.slice(0, first) : [];
    const number = lead.some((letter) => toTheRight.test(letter)) ? -1 : lead.findIndex(isDigit);
    const start = number < 0 ? first : number;
    read.push(...letters.slice(at, start), ...readToTheLeft(letters.slice(start, end)));
    // Without a sign between them, a number behind would go over to the other side.
    const next = letters.slice(end).find((letter) => /[\p{L}\p{N}]/u.test(letter));
    if (next && /\p{N}/u.test(next)) read.push("\u200e");
    at = end;
  }
  return [...read, ...letters.slice(at)].join("");
}

export const toTheLeft = /[\u0590-\u08ff\ufb1d-\ufdff\ufe70-\ufeff]/;
const isDigit = (letter: string) => /\d/.test(letter);
const toTheRight = /(?![\u0590-\u08ff\ufb1d-\ufdff\ufe70-\ufeff])\p{L}/u;

/** Numbers run to the right there too, and brackets open to the other side. */
function readToTheLeft(letters: readonly string[]): string[] {
  const turned: string[] = [];
  let number: string[] = [];
  for (const letter of letters.toReversed()) {
    const isInNumber = isDigit(letter) || (number.length > 0 && /[.,:/]/.test(letter));
    if (isInNumber) {
      number.unshift(letter);
      continue;
    }
    turned.push(...number, brackets[letter] ?? letter);
    number = [];
  }
  return [...turned, ...number];
}

const brackets: Readonly<Record<string, string>> = {
  ...{ "(": ")", ")": "(", "[": "]", "]": "[" },
  ...{ "<": ">", ">": "<", "{": "}", "}": "{" },
};
