import { withoutControlCharacters } from "../pdf/pdfVector";
import { fontFile, type LetterShape } from "./fontFile";
import { plainLetter } from "./readingOrder";

/**
 * The letters of one font, as far as a page shows them. A PDF says apart how a letter looks and what
 * it means, and often enough it says the second wrongly or not at all. Here each gets a spelling:
 * the text that is stored for it, and that a font made of these letters draws as it looked.
 *
 *   meaning            spelling
 *   "R", "ffi"         itself
 *   again, other look  with a mark behind that nobody sees
 *   unknown            a character of private use
 */
export class LetterFont {
  private readonly spellings = new Map<string, string>();
  private readonly shapes = new Map<string, LetterShape>();
  private readonly blanks: number[] = [];
  private unknown = FIRST_PRIVATE;

  /** The number tells letters of one meaning apart. */
  spell(number: string, meaning: string, shapeOf: () => LetterShape): string {
    const known = this.spellings.get(number);
    if (known !== undefined) return known;
    if (this.spellings.size >= MOST_LETTERS) return " ";
    const shape = shapeOf();
    const plain = plainLetter(withoutControlCharacters(meaning).trim());
    const spelling = this.newSpelling(plain, shape);
    this.spellings.set(number, spelling);
    if (!this.shapes.has(spelling)) this.shapes.set(spelling, shape);
    return spelling;
  }

  /** Some pages have no letter for blanks, and only leave room between words. */
  addBlank(width: number): void {
    this.blanks.push(width);
  }

  toFile(): Uint8Array {
    const middle = this.blanks.sort((a, b) => a - b)[this.blanks.length >> 1];
    const blank = { outline: [], width: middle ?? USUAL_BLANK };
    return fontFile(new Map([[" ", blank], ...this.shapes]));
  }

  private newSpelling(meaning: string, { outline }: LetterShape): string {
    if (outline.length === 0) return " ";
    if (isReadable(meaning)) {
      for (const mark of LOOK_MARKS) {
        if (!this.shapes.has(meaning + mark)) return meaning + mark;
      }
    }
    this.unknown += 1;
    return String.fromCodePoint(this.unknown - 1);
  }
}

const USUAL_BLANK = 0.27;
/** No script has more on one page; a font file can hold only so many. */
const MOST_LETTERS = 20_000;

/** Of the second area for private use: PDF files give meanings in the first. */
const FIRST_PRIVATE = 0xf0000;

/** Variation selectors: they say that a character has another look here. */
const LOOK_MARKS = ["", ...Array.from({ length: 14 }, (_, i) => String.fromCharCode(0xfe00 + i))];

/**
 * Letters of Indian and other southern scripts change places with their neighbours when they are
 * written anew, so there only the look is kept.
 */
const reordered =
  /[\u0900-\u0dff\u0e00-\u0eff\u0f00-\u109f\u1700-\u17ff\u1900-\u1cff\ua800-\uabff]/;

function isReadable(meaning: string): boolean {
  return meaning !== "" && !meaning.includes("\ufffd") && !reordered.test(meaning);
}
