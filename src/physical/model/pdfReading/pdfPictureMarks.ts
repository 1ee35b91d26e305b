import { type Matrix2x3, multiplyMatrix2x3 } from "../../../foundations/model/geometry/matrices";
import { boxArea, type ContentBox, mappedBox, overlapOf } from "../pdf/pdfBoxes";
import type { GraphicsState } from "./pdfGraphicsState";
import { listOf, numberOr } from "./pdfPageSource";
import type { RecordedPicture } from "./pdfPictures";

const MOST_PLACEMENTS = 10_000;
const unitSquare: ContentBox = { minX: 0, minY: 0, maxX: 1, maxY: 1 };

/** Where a page paints pictures, and how much of it they cover. */
export class PictureMarks {
  /** Also counts pictures that cannot be placed. */
  count = 0;
  /** The area under all pictures; overlaps count twice. */
  area = 0;
  private placed = 0;

  constructor(private readonly add: (picture: RecordedPicture) => void) {}

  countPicture(state: GraphicsState): void {
    this.count += 1;
    this.area += boxArea(this.shownBox(state));
  }

  shownBox({ matrix, clip }: GraphicsState): ContentBox {
    return overlapOf(mappedBox(matrix, unitSquare), clip.box);
  }

  /** A stencil has a colour, which it paints through its clear parts. */
  place(state: GraphicsState, source: unknown, maskColor: string | null = null): void {
    this.countPicture(state);
    this.record(state, source, maskColor, state.matrix);
  }

  placeRepeated(
    state: GraphicsState,
    { source, maskColor }: { source: unknown; maskColor: string | null },
    [a, b, c, d, positions]: readonly unknown[],
  ): void {
    this.countPicture(state);
    const places = listOf(positions);
    for (let i = 0; i + 1 < places.length; i += 2) {
      const place = [a, b, c, d, places[i], places[i + 1]].map((n) => numberOr(n, 0));
      const matrix = multiplyMatrix2x3(state.matrix, place as unknown as Matrix2x3);
      this.record(state, source, maskColor, matrix);
    }
  }

  private record(
    { clip }: GraphicsState,
    source: unknown,
    maskColor: string | null,
    matrix: Matrix2x3,
  ): void {
    const isSource = typeof source === "string" || (typeof source === "object" && source !== null);
    if (!isSource || this.placed >= MOST_PLACEMENTS) return;
    this.placed += 1;
    this.add({ source, matrix, clip, maskColor });
  }
}

/** Masks that several places share come by name. */
export function maskSource(mask: unknown): unknown {
  const name = (mask as { data?: unknown } | null)?.data;
  return typeof name === "string" ? name : mask;
}
