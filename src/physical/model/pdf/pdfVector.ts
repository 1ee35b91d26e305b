import type { PdfVector, VectorStyle } from "../../../foundations/model/scene";

/**
 * A PDF page as a list of short texts, its pieces, in painting order. Each begins with the index
 * of its style; the body after the first blank tells its kind:
 *
 *   2 M0 0L100 0L50 80Z          lines and curves
 *   5 T 100 200 120 0 0 Room 101 one line of text: x y size rotation width text
 *   0 I 10 10 200 100 90 img1a2b a picture: x y width height rotation key
 */

/** Whether a stored value can be drawn as a vector page. Its fonts and pictures may be missing. */
export function isPdfVector(value: unknown): value is PdfVector {
  if (typeof value !== "object" || value === null) return false;
  const vector = value as Partial<Record<keyof PdfVector, unknown>>;
  return (
    vector.format === 1 &&
    isAboveZero(vector.unitsPerPt) &&
    isAboveZero(vector.width) &&
    isAboveZero(vector.height) &&
    Array.isArray(vector.styles) &&
    Array.isArray(vector.pieces) &&
    vector.pieces.every((piece) => typeof piece === "string")
  );
}

function isAboveZero(value: unknown): boolean {
  return typeof value === "number" && value > 0;
}

export function isTextPiece(piece: string): boolean {
  return piece.startsWith("T ", piece.indexOf(" ") + 1);
}

export function isPicturePiece(piece: string): boolean {
  return piece.startsWith("I ", piece.indexOf(" ") + 1);
}

/** The pictures that a page shows, in order of first use. */
export function pieceImageKeys(pieces: readonly string[]): string[] {
  const keys = new Set<string>();
  for (const piece of pieces) {
    // Style, letter and five numbers stand before the key.
    const key = isPicturePiece(piece) ? piece.split(" ")[7] : undefined;
    if (key) keys.add(key);
  }
  return [...keys];
}

/** The fonts that the styles of a page name. */
export function pdfVectorFontKeys(vector: { styles: readonly VectorStyle[] }): string[] {
  const fonts = vector.styles.map((style) => style?.font);
  return [...new Set(fonts.filter((font) => typeof font === "string"))];
}
