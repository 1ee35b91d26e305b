import type { ContentBox } from "../../../foundations/model/canvas/navigation";
import {
  type Matrix2x3,
  matrixScale,
  multiplyMatrix2x3,
} from "../../../foundations/model/geometry/matrices";
import { roundHundredths } from "../../../foundations/model/text/lengths";
import { boxArea, boxesTouch, mappedBox, overlapOf } from "./pdfBoxes";
import { GraphicsStack, numberOr, stateOperations, transparent } from "./pdfGraphicsState";
import { type PdfPageSource, readMatrix } from "./pdfPageSource";
import { PathUnderConstruction, subpathsBox } from "./pdfPaths";
import type { RecordedPicture } from "./pdfPictures";
import { type StyleTable, type Subpath, vectorUnitsPerPt } from "./pdfVector";

/** One painted path, in vector units. */
export interface PaintedPath {
  style: number;
  filled: boolean;
  subpaths: Subpath[];
}

/** What the operations of a page leave on its paper. */
export interface PageMarks {
  paths: PaintedPath[];
  pictures: RecordedPicture[];
  /** Also counts pictures that cannot be placed. */
  pictureCount: number;
  /** The area under all pictures; overlaps count twice. */
  pictureArea: number;
  visibleTexts: number;
  invisibleTexts: number;
  /** The page holds more than could be drawn and edited; reading stopped there. */
  isTooMuch: boolean;
}

export interface PageFrame {
  /** From page space to vector units. */
  matrix: Matrix2x3;
  box: ContentBox;
  styles: StyleTable;
}

const MOST_POINTS = 4_000_000;

export async function readPageMarks(page: PdfPageSource, frame: PageFrame): Promise<PageMarks> {
  const reader = new PageMarksReader(page.codes, frame);
  const { codes, args } = page.operations;
  const breathe = breathing();
  for (let i = 0; i < codes.length; i++) {
    reader.perform(codes[i] as number, args[i]);
    if (reader.path.pointCount > MOST_POINTS) return { ...reader.marks, isTooMuch: true };
    if (i % 1024 === 0) await breathe();
  }
  return reader.marks;
}

type Operation = (args: readonly unknown[]) => void;

const FAINTEST = 0.05;
/** A white area that takes this share of the page is its paper. */
const PAPER_SHARE = 0.9;
const MOST_PLACEMENTS = 10_000;
const unitSquare: ContentBox = { minX: 0, minY: 0, maxX: 1, maxY: 1 };

class PageMarksReader {
  readonly marks: PageMarks = {
    paths: [],
    pictures: [],
    pictureCount: 0,
    pictureArea: 0,
    visibleTexts: 0,
    invisibleTexts: 0,
    isTooMuch: false,
  };
  readonly path: PathUnderConstruction;
  private readonly graphics: GraphicsStack;
  /** By the reader's number. Operations without an entry concern nothing that is kept. */
  private readonly operations: (Operation | undefined)[] = [];
  private clipsNext = false;
  /** Open groups since the first that is only the mask of another: they paint nothing. */
  private maskDepth = 0;
  /** Most paths look like the one before, and finding a style in the table takes long. */
  private lastLook: { key: string; dash: readonly number[]; style: number } | null = null;

  constructor(
    codes: Readonly<Record<string, number>>,
    private readonly frame: PageFrame,
  ) {
    this.graphics = new GraphicsStack(frame.matrix);
    this.path = new PathUnderConstruction(codes);
    const settings = Object.entries(stateOperations).map(([name, set]): [string, Operation] => [
      name,
      (args) => set(this.graphics.state, args),
    ]);
    for (const [name, operation] of [...settings, ...Object.entries(this.paintingOperations())]) {
      const code = codes[name];
      if (code !== undefined) this.operations[code] = operation;
    }
  }

  perform(code: number, args: unknown): void {
    this.operations[code]?.((args ?? []) as readonly unknown[]);
  }

  private paintingOperations(): Record<string, Operation> {
    const { graphics, path } = this;
    const single = (name: string): Operation => {
      return (args) => path.build([path.codes[name]], args, graphics.state.matrix);
    };
    const showText = () => this.countText();
    return {
      save: () => graphics.save(),
      restore: () => graphics.restore(),
      transform: (matrix) => graphics.transform(matrix),

      moveTo: single("moveTo"),
      lineTo: single("lineTo"),
      rectangle: single("rectangle"),
      closePath: () => path.close(),
      constructPath: ([steps, numbers]) =>
        path.build(listOf(steps), listOf(numbers), graphics.state.matrix),
      clip: () => this.clipByPath(),
      eoClip: () => this.clipByPath(),
      endPath: () => this.paint({}),
      stroke: () => this.paint({ stroke: true }),
      closeStroke: () => this.closeAndPaint({ stroke: true }),
      fill: () => this.paint({ fill: true }),
      eoFill: () => this.paint({ fill: true, evenOdd: true }),
      fillStroke: () => this.paint({ stroke: true, fill: true }),
      eoFillStroke: () => this.paint({ stroke: true, fill: true, evenOdd: true }),
      closeFillStroke: () => this.closeAndPaint({ stroke: true, fill: true }),
      closeEOFillStroke: () => this.closeAndPaint({ stroke: true, fill: true, evenOdd: true }),

      paintFormXObjectBegin: ([matrix, box]) => {
        graphics.save();
        graphics.transform(matrix);
        graphics.clipToForm(box);
      },
      paintFormXObjectEnd: () => graphics.restore(),
      beginGroup: ([group]) => this.beginGroup(group),
      endGroup: () => {
        graphics.restore();
        this.maskDepth = Math.max(0, this.maskDepth - 1);
      },

      showText,
      showSpacedText: showText,
      nextLineShowText: showText,
      nextLineSetSpacingShowText: showText,

      paintImageXObject: ([source]) => this.placePicture(source),
      paintInlineImageXObject: ([source]) => this.placePicture(source),
      paintImageMaskXObject: ([mask]) => this.placeMask(mask),
      paintSolidColorImageMask: () => this.placeMask({ isSingleOpaquePixel: true }),
      paintImageXObjectRepeat: ([source, scaleX, scaleY, positions]) =>
        this.placeRepeated({ source, maskColor: null }, [scaleX, 0, 0, scaleY], positions),
      paintImageMaskXObjectRepeat: ([mask, a, b, c, d, positions]) =>
        this.placeRepeated(
          { source: maskSource(mask), maskColor: this.maskColor() },
          [a, b, c, d],
          positions,
        ),
      paintInlineImageXObjectGroup: () => this.countPicture(),
      paintImageMaskXObjectGroup: () => this.countPicture(),
    };
  }

  /**
   * The form inside the group brings the same matrix again: that one places the drawing, this one
   * only the box.
   */
  private beginGroup(group: unknown): void {
    const { matrix, bbox, smask } = (group ?? {}) as Record<string, unknown>;
    const { graphics } = this;
    graphics.save();
    const own = readMatrix(matrix);
    const { matrix: current } = graphics.state;
    graphics.clipToForm(bbox, own ? multiplyMatrix2x3(current, own) : current);
    if (this.maskDepth > 0 || smask) this.maskDepth += 1;
  }

  private countText(): void {
    if (this.maskDepth > 0) return;
    const { textMode } = this.graphics.state;
    // Mode 3 paints nothing, mode 7 only clips.
    if (textMode === 3 || textMode === 7) this.marks.invisibleTexts += 1;
    else this.marks.visibleTexts += 1;
  }

  // ── Paths ──

  private clipByPath(): void {
    this.clipsNext = true;
  }

  private closeAndPaint(what: { stroke?: boolean; fill?: boolean; evenOdd?: boolean }): void {
    this.path.close();
    this.paint(what);
  }

  private paint({ stroke = false, fill = false, evenOdd = false }): void {
    const all = this.path.take();
    const clips = this.clipsNext && all.length > 0;
    if (clips) this.graphics.clipTo(subpathsBox(all));
    this.clipsNext = false;
    const subpaths = all.filter(({ segments }) => segments.length > 0);
    if (subpaths.length === 0 || !(stroke || fill)) return;
    const box = subpathsBox(subpaths);
    if (!this.isSeen(box)) return;

    const { state } = this.graphics;
    const strokes = stroke && state.stroke !== transparent && state.strokeAlpha > FAINTEST;
    const fills =
      fill && state.fill !== transparent && !state.isPattern && state.fillAlpha > FAINTEST;
    if (fills) {
      const isPaper = boxArea(box) >= PAPER_SHARE * boxArea(this.frame.box);
      if (!strokes && state.fill === "#ffffff" && isPaper) return;
      const style = this.currentStyle({ strokes, fills, evenOdd });
      this.marks.paths.push({ style, filled: true, subpaths });
    } else if (strokes) {
      const style = this.currentStyle({ strokes, fills, evenOdd });
      for (const subpath of subpaths) {
        this.marks.paths.push({ style, filled: false, subpaths: [subpath] });
      }
    }
  }

  private isSeen(box: ContentBox): boolean {
    const { clip } = this.graphics.state;
    return (
      this.maskDepth === 0 && boxesTouch(box, this.frame.box) && (!clip || boxesTouch(box, clip))
    );
  }

  private currentStyle({ strokes = false, fills = false, evenOdd = false }): number {
    const { matrix, stroke, fill, lineWidth, dash } = this.graphics.state;
    const pointsPerUnit = matrixScale(matrix) / vectorUnitsPerPt;
    const key = `${strokes && stroke} ${lineWidth} ${pointsPerUnit} ${fills && fill} ${evenOdd}`;
    if (this.lastLook?.key === key && this.lastLook.dash === dash) return this.lastLook.style;

    const dashPt = dash.map((length) => roundHundredths(length * pointsPerUnit));
    const style = this.frame.styles.indexOf({
      ...(strokes && { stroke, width: roundHundredths(lineWidth * pointsPerUnit) }),
      ...(strokes && dashPt.some((length) => length > 0) && { dash: dashPt }),
      ...(fills && { fill }),
      ...(fills && evenOdd && { evenOdd }),
    });
    this.lastLook = { key, dash, style };
    return style;
  }

  // ── Pictures ──

  private countPicture(): void {
    if (this.maskDepth > 0) return;
    const { matrix, clip } = this.graphics.state;
    const onPage = overlapOf(mappedBox(matrix, unitSquare), this.frame.box);
    this.marks.pictureCount += 1;
    this.marks.pictureArea += boxArea(overlapOf(onPage, clip));
  }

  private placePicture(source: unknown): void {
    this.countPicture();
    this.record({ source, maskColor: null }, this.graphics.state.matrix);
  }

  private placeMask(mask: unknown): void {
    this.countPicture();
    const isSolid = (mask as { isSingleOpaquePixel?: boolean } | null)?.isSingleOpaquePixel;
    if (isSolid) {
      this.fillUnitSquare();
      return;
    }
    const stencil = { source: maskSource(mask), maskColor: this.maskColor() };
    this.record(stencil, this.graphics.state.matrix);
  }

  private placeRepeated(
    picture: { source: unknown; maskColor: string | null },
    [a, b, c, d]: readonly unknown[],
    positions: unknown,
  ): void {
    this.countPicture();
    const places = listOf(positions);
    for (let i = 0; i + 1 < places.length; i += 2) {
      const place = [a, b, c, d, places[i], places[i + 1]].map((n) => numberOr(n, 0));
      const matrix = multiplyMatrix2x3(this.graphics.state.matrix, place as unknown as Matrix2x3);
      this.record(picture, matrix);
    }
  }

  private record(
    { source, maskColor }: { source: unknown; maskColor: string | null },
    matrix: Matrix2x3,
  ): void {
    const isSource = typeof source === "string" || (typeof source === "object" && source !== null);
    const { pictures } = this.marks;
    if (!isSource || this.maskDepth > 0 || pictures.length >= MOST_PLACEMENTS) return;
    pictures.push({ source, matrix, clip: this.graphics.state.clip, maskColor });
  }

  private fillUnitSquare(): void {
    const square = new PathUnderConstruction(this.path.codes);
    square.build([this.path.codes.rectangle], [0, 0, 1, 1], this.graphics.state.matrix);
    const subpaths = square.take();
    if (!this.isSeen(subpathsBox(subpaths))) return;
    const style = this.frame.styles.indexOf({ fill: this.maskColor() });
    this.marks.paths.push({ style, filled: true, subpaths });
  }

  private maskColor(): string {
    const { fill, isPattern } = this.graphics.state;
    return fill === transparent || isPattern ? "#000000" : fill;
  }
}

/** Masks that several places share come by name. */
function maskSource(mask: unknown): unknown {
  const name = (mask as { data?: unknown } | null)?.data;
  return typeof name === "string" ? name : mask;
}

function listOf(value: unknown): ArrayLike<unknown> {
  const isList = Array.isArray(value) || ArrayBuffer.isView(value);
  return isList ? (value as unknown as ArrayLike<unknown>) : [];
}

const LONGEST_HOLD_MS = 40;

/** To be awaited now and then in a long computation: the window goes on answering. */
function breathing(): () => Promise<void> | undefined {
  let since = performance.now();
  return () => {
    if (performance.now() - since < LONGEST_HOLD_MS) return undefined;
    return new Promise((resolve) => {
      setTimeout(() => {
        since = performance.now();
        resolve();
      });
    });
  };
}
