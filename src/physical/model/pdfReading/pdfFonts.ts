import { bytesToBase64 } from "../../../foundations/model/files/base64";
import type { Matrix2x3 } from "../../../foundations/model/geometry/matrices";
import type { VectorStyle } from "../../../foundations/model/scene";
import { fontContentKey } from "../pdf/pdfContentKeys";
import { type Subpath, withoutControlCharacters } from "../pdf/pdfVector";
import { type DrawnLetters, readDrawnLetters } from "./drawnLetters";
import type { LetterShape } from "./fontFile";
import { LetterFont } from "./letterFont";
import {
  numberOr,
  type PageLetter,
  type PdfFontObject,
  type PdfOperations,
  type PdfPageSource,
  readMatrix,
} from "./pdfPageSource";
import { mapSubpaths, readPathData } from "./pdfPaths";
import type { LetterForm } from "./pdfTextState";

/** The fonts of a page, and what the drawing needs of them. */
export class PageFonts {
  private readonly fonts = new Map<string, PageFont>();
  /** Under the names that styles have for them until they are finished */
  private readonly made = new Map<string, LetterFont>();

  constructor(private readonly page: PdfPageSource) {}

  /** Texts are written in a font that neither the file nor every system has. */
  get areMissing(): boolean {
    return [...this.fonts.values()].some((font) => font.isMissing);
  }

  find(name: string): PageFont | null {
    const known = this.fonts.get(name);
    const object = this.page.objectAtHand(name);
    if (known || typeof object !== "object" || !object) return known ?? null;
    const font = new PageFont(this.page, name, object, this.made);
    this.fonts.set(name, font);
    return font;
  }

  /** The font that a style names, until it is finished */
  madeFor({ font = "" }: VectorStyle): LetterFont | undefined {
    return this.made.get(font);
  }

  /** Gives the styles the keys of the fonts that were made, and the files under these keys. */
  finish(styles: readonly VectorStyle[]): { styles: VectorStyle[]; files: Record<string, string> } {
    const files: Record<string, string> = {};
    const keys = new Map<string, string>();
    const keyOf = (name: string) => {
      const bytes = this.made.get(name)?.toFile() ?? new Uint8Array();
      const key = fontContentKey(bytes);
      files[key] ??= bytesToBase64(bytes);
      keys.set(name, key);
      return key;
    };
    const finished = styles.map((style) =>
      style.font ? { ...style, font: keys.get(style.font) ?? keyOf(style.font) } : style,
    );
    return { styles: finished, files };
  }
}

/** How letters are written in the drawing: what is stored for each, and in which font */
interface Face {
  /** Empty for a letter that is none: some files fill their texts up with them. */
  spell(letter: PageLetter): string;
  look: Pick<VectorStyle, "font">;
}

/** Every system has them, or one that looks the same. */
const systemFont = /^(helvetica|arial|arialmt)$/i;

export class PageFont {
  /** Text space for one unit of a letter's width */
  readonly unitWidth: number;
  /** From the units in which the font draws its letters */
  readonly toText: Matrix2x3;
  readonly isVertical: boolean;
  private readonly drawn: DrawnLetters | null;
  private readonly faces = new Map<string, Face>();

  constructor(
    private readonly page: PdfPageSource,
    private readonly name: string,
    private readonly object: PdfFontObject,
    private readonly made: Map<string, LetterFont>,
  ) {
    this.toText = readMatrix(object.fontMatrix) ?? [0.001, 0, 0, 0.001, 0, 0];
    this.unitWidth = this.toText[0];
    this.isVertical = object.vertical === true;
    this.drawn = object.charProcOperatorList ? readDrawnLetters(page, object, this.toText) : null;
  }

  /** Of the letters in a size of 1: fonts that draw their letters count them in any unit. */
  get height(): number {
    return this.drawn?.height ?? 1;
  }

  /** What draws a letter that is more than areas of one colour */
  drawingOf({ operatorListId }: PageLetter): PdfOperations | null {
    return this.drawn?.drawings.get(String(operatorListId)) ?? null;
  }

  get isMissing(): boolean {
    const { name = "", missingFile, isInvalidPDFjsFont } = this.object;
    const isEverywhere = isInvalidPDFjsFont || systemFont.test(name);
    return missingFile === true && this.faces.size > 0 && !isEverywhere;
  }

  face({ slant, isMirrored }: LetterForm): Face {
    const name = `${this.name} ${slant} ${isMirrored}`;
    const known = this.faces.get(name);
    const isPlain = slant === 0 && !isMirrored;
    const { name: fontName = "", missingFile } = this.object;
    const isSystemFont = isPlain && systemFont.test(fontName) && this.tellsMeanings();
    const isOwn = !missingFile && !isSystemFont;
    const face = known ?? (isOwn ? this.madeFace(name, { slant, isMirrored }) : this.systemFace());
    this.faces.set(name, face);
    return face;
  }

  /** The system's letters are found by their meaning only. */
  private systemFace(): Face {
    const spell = (letter: PageLetter) => {
      const meaning = this.meaningOf(letter);
      if (meaning === "") return letter.width === 0 ? "" : UNKNOWN;
      return withoutControlCharacters(meaning).trim() || " ";
    };
    return { spell, look: {} };
  }

  private tellsMeanings(): boolean {
    const { toUnicode, differences = {} } = this.object;
    const map = toUnicode?._map;
    return !toUnicode || (!!map && Object.keys(differences).every((code) => map[Number(code)]));
  }

  private madeFace(name: string, { slant, isMirrored }: LetterForm): Face {
    const letters = new LetterFont();
    const up = isMirrored ? -1 : 1;
    const spell = (letter: PageLetter) =>
      letters.spell(`${letter.originalCharCode}`, this.meaningOf(letter), (): LetterShape => {
        const outline = mapSubpaths(this.outlineOf(letter), [1, 0, slant, up, 0, 0]);
        return { outline, width: (numberOr(letter.width, 0) * this.unitWidth) / this.height };
      });
    this.made.set(name, letters);
    return { spell, look: { font: name } };
  }

  /** In shares of the height of the letters */
  outlineOf(letter: PageLetter): Subpath[] {
    if (this.drawn) return this.drawn.outlines.get(String(letter.operatorListId)) ?? [];
    const { fontChar = "", isInFont, accent } = letter;
    if (isInFont === false) return [];
    const pathOf = (shape: string) => {
      const path = this.page.objectAtHand(`${this.name}_path_${shape}`);
      return typeof path === "string" ? readPathData(path) : [];
    };
    if (!accent) return pathOf(fontChar);
    const { x, y } = accent.offset;
    return [...pathOf(fontChar), ...mapSubpaths(pathOf(accent.fontChar), [1, 0, 0, 1, x, y])];
  }

  /** Empty when the file doesn't tell: the reader then gives the code of the letter for it. */
  private meaningOf({ originalCharCode = -1, unicode = "" }: PageLetter): string {
    const { toUnicode: known, isInvalidPDFjsFont } = this.object;
    const isTold = isInvalidPDFjsFont || !known || known._map?.[originalCharCode];
    return isTold ? unicode : "";
  }

  /** Where a letter of vertical writing stands from the place of the line, and how far the next is */
  verticalPlace({ width, vmetric }: PageLetter): { advance: number; left: number; top: number } {
    const half = numberOr(width, 0) / 2;
    const [usualAdvance = -1000, , usualTop = 880] = this.object.defaultVMetrics ?? [];
    const [advance = usualAdvance, left = half, top = usualTop] = vmetric ?? [];
    const unit = this.unitWidth;
    return { advance: advance * unit, left: left * unit, top: top * unit };
  }
}

/** Stands for a letter of which neither the look nor the meaning can be had */
const UNKNOWN = "\ufffd";
