/*
 * Lays a one-line text field exactly over a text piece of a vector background. The piece's place,
 * size and turn are given in the page's own units, so points along the text are carried through
 * the underlay's transform and then the view's, and the field's position, width, font size and
 * angle are read off the results. Committing cleans the typed text, measures its new width and
 * hands both to the store.
 */
import type { ViewTransform } from "../../../foundations/model/canvas/camera";
import type { Point } from "../../../foundations/model/scene";
import { InlineTextEditor } from "../../../foundations/views/markup/InlineTextEditor";
import { editorStore } from "../../../store/editorStore";
import { cleanPieceText, textPieceWidth } from "../../model/pdf/pdfVector";
import { vectorIndex } from "../../model/pdf/pdfVectorIndex";
import type { VectorUnderlay } from "../../model/plans/underlays";
import { underlayToPlan } from "../../model/plans/underlayTransforms";
import { measurePdfText, pdfTextFont } from "../../services/pdfAssets";

/** Of the font size: the line's height, and how far its middle stands above the baseline */
const LINE_HEIGHT = 1.4;
/**
 * The two differ by exactly 1, so the distance between their points on the screen is one font
 * size.
 */
const TEXT_TOP = 1.3;
const TEXT_MIDDLE = 0.3;
const INSET_PX = 2;

/** Edits a text of the page where it stands, in its own font. */
export function PieceTextEditor({
  underlay,
  piece,
  transform,
  onEnd,
}: {
  underlay: VectorUnderlay;
  piece: number;
  transform: ViewTransform;
  onEnd: () => void;
}) {
  const { pdfVector } = underlay;
  const parsed = vectorIndex(pdfVector).pieces[piece];
  const style = parsed && pdfVector.styles[parsed.style];
  // Also covers a piece number that no longer exists and a piece that is not text.
  if (!parsed?.text || !style) return null;
  const { x, y, rot, size, str } = parsed.text;
  const width = textPieceWidth(parsed.text);
  const turn = (rot * Math.PI) / 180;

  /** A place along the text and above its baseline, on the screen */
  function onScreen(along: number, above: number): Point {
    const [cos, sin] = [Math.cos(turn), Math.sin(turn)];
    // Turns the offset about the start of the baseline. With rot 90, along 10 and above 2 lead to
    // (x - 2, y + 10).
    const at = { x: x + along * cos - above * sin, y: y + along * sin + above * cos };
    return transform.toScreen(underlayToPlan(underlay.transform, at.x, at.y));
  }
  const left = onScreen(0, TEXT_MIDDLE * size);
  const right = onScreen(width, TEXT_MIDDLE * size);
  const top = onScreen(0, TEXT_TOP * size);
  // Measured between screen points, so underlay scale and zoom are both in it: size 10 at 4 pixels
  // per unit gives 40.
  const fontPx = Math.hypot(top.x - left.x, top.y - left.y);
  // Taken from the screen as well, which brings in any turn of the underlay besides the text's
  // own.
  const angle = (Math.atan2(right.y - left.y, right.x - left.x) * 180) / Math.PI;
  const { family, weight, italic } = pdfTextFont(pdfVector, style);

  const commit = (typed: string) => {
    const text = cleanPieceText(typed);
    // The size passed is the one on the page, not in screen pixels, so the width comes out in the
    // piece's units whatever the zoom. Without a measurement, a width derived from size and text
    // stands in.
    const measured = measurePdfText(pdfVector, style, { sizePx: size, text });
    const newWidth = measured ?? textPieceWidth({ width: 0, size, str: text });
    editorStore.getState().editPlanBackgroundText(piece, text, newWidth);
  };
  return (
    <InlineTextEditor
      singleLine
      growRight
      text={str}
      x={left.x - INSET_PX}
      y={left.y - (LINE_HEIGHT * fontPx) / 2}
      width={Math.hypot(right.x - left.x, right.y - left.y) + 2 * INSET_PX}
      height={LINE_HEIGHT * fontPx}
      rotateDeg={Math.abs(angle) > 0.05 ? angle : undefined}
      typography={{
        fontPx,
        italic,
        fontFamily: family,
        fontWeight: weight,
        align: "left",
        vAlign: "center",
        padX: INSET_PX,
        padY: 0,
        color: style.fill ?? "#000000",
      }}
      onCommit={commit}
      onClose={onEnd}
    />
  );
}
