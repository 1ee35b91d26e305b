import type { PdfVector } from "../../../foundations/model/scene";
import type { ContentBox } from "./pdfBoxes";
import { lineReach } from "./pdfVector";
import { type ParsedPiece, vectorIndex } from "./pdfVectorIndex";

/** Whether two vector pages are states of the same one: edits only add to the table of styles. */
export function arePageStates(a: PdfVector, b: PdfVector): boolean {
  const isSameSize = a.width === b.width && a.height === b.height && a.unitsPerPt === b.unitsPerPt;
  const shared = Math.min(a.styles.length, b.styles.length);
  return isSameSize && a.styles.slice(0, shared).every((style, i) => style === b.styles[i]);
}

/** Beyond so many it is quicker to take the whole page. */
const MOST_CHANGES = 20_000;

/**
 * Where two states of a page look different: the boxes of the pieces that are in only one of them.
 *
 * Edits exchange pieces in their places, delete some, or add some: each of them, and its undoing,
 * leaves the others in their order.
 */
export function changedPieceBoxes(before: PdfVector, after: PdfVector): ContentBox[] {
  const [old, now] = [before.pieces, after.pieces];
  const changed: ContentBox[] = [];
  let [i, j] = [0, 0];
  while (i < old.length || j < now.length) {
    if (old[i] === now[j]) {
      i += 1;
      j += 1;
      continue;
    }
    if (changed.length > MOST_CHANGES) return [everywhere];
    const [gone, added] = [old.length - i, now.length - j];
    if (gone >= added) changed.push(drawnBox(before, i++));
    if (added >= gone) changed.push(drawnBox(after, j++));
  }
  return changed;
}

const everywhere: ContentBox = { minX: -1e9, minY: -1e9, maxX: 1e9, maxY: 1e9 };

/** With the width of its lines, and room for letters that reach out of their line. */
function drawnBox(vector: PdfVector, id: number): ContentBox {
  const piece = vectorIndex(vector).pieces[id] as ParsedPiece;
  const size = Math.max(piece.maxX - piece.minX, piece.maxY - piece.minY);
  const line = lineReach(vector.styles[piece.style] ?? {}, vector.unitsPerPt);
  const reach = line + (piece.text?.size ?? 0) / 2 + size / 20;
  return {
    minX: piece.minX - reach,
    minY: piece.minY - reach,
    maxX: piece.maxX + reach,
    maxY: piece.maxY + reach,
  };
}
