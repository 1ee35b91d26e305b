import type { Matrix2x3 } from "../../../foundations/model/geometry/matrices";
import type { VectorStyle } from "../../../foundations/model/scene";
import type { ContentBox } from "../pdf/pdfBoxes";
import type { StyleTable, Subpath } from "../pdf/pdfVector";
import type { PageFonts } from "./pdfFonts";
import type { PictureMarks } from "./pdfPictureMarks";
import type { RecordedPicture } from "./pdfPictures";
import type { WrittenText } from "./pdfTextState";

/** One painted path, in vector units. */
export interface PaintedPath {
  kind: "path";
  style: number;
  filled: boolean;
  subpaths: readonly Subpath[];
}

export interface PaintedText extends WrittenText {
  kind: "text";
  style: number;
}

export interface PaintedPicture {
  kind: "picture";
  /** How much shines through it, and how it mixes with what lies below */
  look: Pick<VectorStyle, "fillOpacity" | "blend">;
  picture: RecordedPicture;
}

export type PageMark = PaintedPath | PaintedText | PaintedPicture;

/** What was painted and cannot be kept as it looks */
export type LostContent =
  "gradients" | "patterns" | "pictures" | "softEdges" | "cutLines" | "comments" | "fonts";

/** What the operations of a page leave on its paper. */
export interface PageMarks {
  /** In painting order */
  marks: PageMark[];
  lost: Set<LostContent>;
  pictures: Pick<PictureMarks, "count" | "area">;
  /** The page holds more than could be drawn and edited; reading stopped there. */
  isTooMuch: boolean;
}

export interface PageFrame {
  /** From page space to vector units. */
  matrix: Matrix2x3;
  box: ContentBox;
  styles: StyleTable;
  fonts: PageFonts | null;
}
