/*
 * Replays the recorded operations of a page and collects what they paint as paths, texts and
 * pictures in vector units. Each operation code is looked up in a table built once per reader:
 * some entries only set values in the graphics state, others use that state to build a path,
 * change the clip or add a mark. Clip, opacity, groups and hidden layers are judged at the moment
 * of painting, so operations have to run in page order. Pattern tiles run through the same table
 * under a temporary state.
 */
import type { ContentBox } from "../../../foundations/model/canvas/navigation";
import {
  type Matrix2x3,
  matrixScale,
  multiplyMatrix2x3,
} from "../../../foundations/model/geometry/matrices";
import type { Point, VectorStyle } from "../../../foundations/model/scene";
import { roundHundredths } from "../../../foundations/model/text/lengths";
import { boxArea, boxesTouch, mappedBox, overlapOf } from "./pdfBoxes";
import { clipToPath, cutArea, cutLine, type FilledArea, isPointShown } from "./pdfClips";
import {
  GraphicsStack,
  type GraphicsState,
  stateOperations,
  transparent,
} from "./pdfGraphicsState";
import {
  listOf,
  numberOr,
  type PdfOperations,
  type PdfPageSource,
  readMatrix,
} from "./pdfPageSource";
import { mostPoints, PathUnderConstruction, subpathsBox } from "./pdfPaths";
import { patternTiles, tilingPatternOf } from "./pdfPatterns";
import type { RecordedPicture } from "./pdfPictures";
import { type PageFont, writeLetters } from "./pdfTextState";
import { type StyleTable, type Subpath, type TextPiece, vectorUnitsPerPt } from "./pdfVector";

/** One painted path, in vector units. */
export interface PaintedPath {
  kind: "path";
  style: number;
  /**
   * False for outlines alone. A filled path may carry its outline in the same style.
   */
  filled: boolean;
  subpaths: readonly Subpath[];
}

export interface PaintedText extends TextPiece {
  kind: "text";
  style: number;
}

export interface PaintedPicture {
  kind: "picture";
  picture: RecordedPicture;
}

export type PageMark = PaintedPath | PaintedText | PaintedPicture;

/** What was painted and cannot be kept as lines */
export type LostContent = "gradients" | "patterns";

/** What the operations of a page leave on its paper. */
export interface PageMarks {
  /** In painting order */
  marks: PageMark[];
  /**
   * Each kind is noted once, however often it occurs.
   */
  lost: Set<LostContent>;
  /** Also counts pictures that cannot be placed. */
  pictureCount: number;
  /** The area under all pictures; overlaps count twice. */
  pictureArea: number;
  /** The page holds more than could be drawn and edited; reading stopped there. */
  isTooMuch: boolean;
}

export interface PageFrame {
  /** From page space to vector units. */
  matrix: Matrix2x3;
  /**
   * The page in vector units: the first clip, and the measure for what counts as paper.
   */
  box: ContentBox;
  /**
   * Marks carry only the index that this table gives for their look.
   */
  styles: StyleTable;
  /** By the names that the page gives them */
  fonts: ReadonlyMap<string, PageFont>;
}

export function readPageMarks(page: PdfPageSource, frame: PageFrame): PageMarks {
  const reader = new PageMarksReader(page, frame);
  const { codes, args } = page.operations;
  for (let i = 0; i < codes.length; i++) {
    reader.perform(codes[i] as number, args[i]);
    // The marks gathered so far are returned together with the flag.
    if (reader.path.pointCount > mostPoints) return { ...reader.found, isTooMuch: true };
  }
  return reader.found;
}

type Operation = (args: readonly unknown[]) => void;

/**
 * Paint at or below this opacity leaves no mark.
 */
const FAINTEST = 0.05;
/** A white area that takes this share of the page is its paper. */
const PAPER_SHARE = 0.9;
/**
 * Both limits hold for the whole page, not for a single picture or pattern.
 */
const MOST_PLACEMENTS = 10_000;
const MOST_TILES = 10_000;
/**
 * Pictures are painted into this square, and the current matrix carries it to its place on the
 * page.
 */
const unitSquare: ContentBox = { minX: 0, minY: 0, maxX: 1, maxY: 1 };

class PageMarksReader {
  readonly found: PageMarks = {
    marks: [],
    lost: new Set(),
    pictureCount: 0,
    pictureArea: 0,
    isTooMuch: false,
  };
  readonly path: PathUnderConstruction;
  private readonly graphics: GraphicsStack;
  /** By the reader's number. Operations without an entry concern nothing that is kept. */
  private readonly operations: (Operation | undefined)[] = [];
  /**
   * Set by a clip operation and used up by the next one that paints or ends the path.
   */
  private clipsNext: { evenOdd: boolean } | null = null;
  /**
   * Gathers across all texts shown in a clipping mode until the text object ends.
   */
  private textsToClip: TextPiece[] = [];
  /** Open groups since the first that is only the mask of another: they paint nothing. */
  private maskDepth = 0;
  /** For each open piece of marked content, whether its layer shows */
  private readonly layers: boolean[] = [];
  /**
   * Equals the number of false entries in the layers, so nested hidden content shows again only
   * when all of it has ended.
   */
  private hiddenLayers = 0;
  private pictureTotal = 0;
  private tileTotal = 0;
  /** Most paths look like the one before, and finding a style in the table takes long. */
  private lastLook: { key: string; dash: readonly number[]; style: number } | null = null;

  constructor(
    private readonly page: PdfPageSource,
    private readonly frame: PageFrame,
  ) {
    const { codes } = page;
    // The stack and the path must exist before the table is built, because paintingOperations
    // takes both from the reader at once.
    this.graphics = new GraphicsStack(frame.matrix, frame.box);
    this.path = new PathUnderConstruction(codes);
    // The state is looked up at each call: restoring puts another object in its place, and a
    // captured one would go stale.
    const settings = Object.entries(stateOperations).map(([name, set]): [string, Operation] => [
      name,
      (args) => set(this.graphics.state, args),
    ]);
    for (const [name, operation] of [...settings, ...Object.entries(this.paintingOperations())]) {
      // Names that the reader's code table lacks are skipped. Painting operations come last and
      // would replace a setting of the same name.
      const code = codes[name];
      if (code !== undefined) this.operations[code] = operation;
    }
  }

  perform(code: number, args: unknown): void {
    // Codes without an entry do nothing, and missing arguments count as an empty list.
    this.operations[code]?.((args ?? []) as readonly unknown[]);
  }

  private paintingOperations(): Record<string, Operation> {
    const { graphics, path } = this;
    // Single path steps take the same way as constructPath, as a list of one step.
    const single = (name: string): Operation => {
      return (args) => path.build([path.codes[name]], args, graphics.state.matrix);
    };
    const showText: Operation = ([letters]) => this.showText(listOf(letters));
    return {
      save: () => graphics.save(),
      restore: () => graphics.restore(),
      transform: (matrix) => graphics.transform(matrix),
      setFont: ([name, size]) => {
        // A font that was not found becomes null, so the one set before does not linger.
        const font = this.frame.fonts.get(String(name)) ?? null;
        Object.assign(graphics.state, { font, fontSize: numberOr(size, 0) });
      },

      moveTo: single("moveTo"),
      lineTo: single("lineTo"),
      rectangle: single("rectangle"),
      closePath: () => path.close(),
      constructPath: ([steps, numbers]) =>
        path.build(listOf(steps), listOf(numbers), graphics.state.matrix),
      clip: () => this.clipByPath(false),
      eoClip: () => this.clipByPath(true),
      // Paints nothing, but empties the path and puts a waiting clip into effect.
      endPath: () => this.paint({}),
      stroke: () => this.paint({ stroke: true }),
      closeStroke: () => this.closeAndPaint({ stroke: true }),
      fill: () => this.paint({ fill: true }),
      eoFill: () => this.paint({ fill: true, evenOdd: true }),
      fillStroke: () => this.paint({ stroke: true, fill: true }),
      eoFillStroke: () => this.paint({ stroke: true, fill: true, evenOdd: true }),
      closeFillStroke: () => this.closeAndPaint({ stroke: true, fill: true }),
      closeEOFillStroke: () => this.closeAndPaint({ stroke: true, fill: true, evenOdd: true }),
      shadingFill: () => this.paintGradient(),

      paintFormXObjectBegin: ([matrix, box]) => {
        graphics.save();
        graphics.transform(matrix);
        // Follows the transform, so that patterns inside the form count from the form's own
        // matrix; the box is then clipped in the same units.
        graphics.state.formMatrix = graphics.state.matrix;
        graphics.clipToForm(box);
      },
      paintFormXObjectEnd: () => graphics.restore(),
      beginGroup: ([group]) => this.beginGroup(group),
      endGroup: () => {
        graphics.restore();
        // Inside a mask each group raised the depth by one, so each end lowers it again. Outside
        // of masks it stays at zero.
        this.maskDepth = Math.max(0, this.maskDepth - 1);
      },
      beginMarkedContent: () => this.beginContent(true),
      // Only content tagged "OC" asks the page whether its layer shows. Everything else is pushed
      // as shown, so that each end takes off its own entry.
      beginMarkedContentProps: ([tag, properties]) =>
        this.beginContent(tag !== "OC" || this.page.isLayerShown(properties)),
      endMarkedContent: () => {
        // A surplus end finds an empty list, gets undefined and changes nothing.
        if (this.layers.pop() === false) this.hiddenLayers -= 1;
      },

      showText,
      showSpacedText: showText,
      endText: () => this.clipByTexts(),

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
      // A group counts as one picture over the current unit square and leaves no mark.
      paintInlineImageXObjectGroup: () => this.countPicture(),
      paintImageMaskXObjectGroup: () => this.countPicture(),
    };
  }

  /** Whether what is painted now belongs to the drawing. */
  private get paints(): boolean {
    return this.maskDepth === 0 && this.hiddenLayers === 0;
  }

  private beginContent(isShown: boolean): void {
    this.layers.push(isShown);
    if (!isShown) this.hiddenLayers += 1;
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
    const { state } = graphics;
    graphics.clipToForm(bbox, own ? multiplyMatrix2x3(state.matrix, own) : state.matrix);
    // The opacity set before the group applies to it as a whole: 0.5 inside a group of 0.5 gives
    // 0.25. The own values then return to 1, or they would count twice; restoring at the end of
    // the group brings them back.
    state.groupAlpha *= state.fillAlpha;
    [state.fillAlpha, state.strokeAlpha] = [1, 1];
    // The first group with a mask starts the count, and every group nested in it adds one to match
    // its own end.
    if (this.maskDepth > 0 || smask) this.maskDepth += 1;
  }

  // ── Paths ──

  private clipByPath(evenOdd: boolean): void {
    this.clipsNext = { evenOdd };
  }

  private closeAndPaint(what: { stroke?: boolean; fill?: boolean; evenOdd?: boolean }): void {
    this.path.close();
    this.paint(what);
  }

  private paint({ stroke = false, fill = false, evenOdd = false }): void {
    // Takes the path away even when nothing is painted, so the next one starts empty.
    const all = this.path.take();
    const subpaths = all.filter(({ segments }) => segments.length > 0);
    if ((stroke || fill) && subpaths.length > 0 && this.paints) {
      this.paintPath({ subpaths, evenOdd }, { stroke, fill });
    }
    const { state } = this.graphics;
    if (this.clipsNext && all.length > 0) {
      // Comes after the painting, which still falls under the old clip. Hidden content changes the
      // clip too, and subpaths without segments, which paint nothing, are handed on here.
      state.clip = clipToPath(state.clip, all, this.clipsNext.evenOdd);
    }
    this.clipsNext = null;
  }

  private paintPath(area: FilledArea, { stroke, fill }: { stroke: boolean; fill: boolean }): void {
    const { state } = this.graphics;
    const { subpaths, evenOdd } = area;
    const box = subpathsBox(subpaths);
    // Spares the cutting for whatever lies wholly outside the clip.
    if (!boxesTouch(box, state.clip.box)) return;
    const strokes = stroke && state.stroke !== transparent && strokeOpacity(state) > FAINTEST;
    const fills =
      fill && fillOpacity(state) > FAINTEST && (state.fill !== transparent || state.pattern);
    // While letters clip, a filled area only lends them its colour; its own shape and outline are
    // not drawn.
    if (state.letters) {
      if (fills) this.paintLetters();
      return;
    }
    if (fills && state.pattern) {
      this.fillWithPattern(area, state.pattern);
    } else if (fills) {
      const isPaper = boxArea(box) >= PAPER_SHARE * boxArea(this.frame.box);
      // On a page of 1000 by 1000 a white area whose box measures 900,000 or more is left out,
      // unless it also has a visible outline.
      if (!strokes && state.fill === "#ffffff" && isPaper) return;
      // Fill and outline share one mark only if the very same object comes back, which means
      // nothing was cut. Otherwise the fill goes first and the outline follows as separate lines.
      const shown = cutArea(area, state.clip);
      // An outline that was cut would run along the edge of the clip.
      const isOne = strokes && shown === area;
      const style = this.currentStyle({ strokes: isOne, fills: true, evenOdd: shown.evenOdd });
      if (shown.subpaths.length > 0) this.addPath(style, true, shown.subpaths);
      if (isOne) return;
    }
    if (!strokes) return;
    const style = this.currentStyle({ strokes: true, fills: false, evenOdd });
    for (const subpath of subpaths) {
      // Each line becomes a path with a single subpath, the only form that joinStrokedLines
      // extends.
      for (const line of cutLine(subpath, state.clip)) this.addPath(style, false, [line]);
    }
  }

  private addPath(style: number, filled: boolean, subpaths: readonly Subpath[]): void {
    this.found.marks.push({ kind: "path", style, filled, subpaths });
  }

  private currentStyle({ strokes = false, fills = false, evenOdd = false }): number {
    const { state } = this.graphics;
    const { matrix, stroke, fill, lineWidth, dash } = state;
    // Widths and dashes scale with the matrix: a line width of 3 at half a point per unit is
    // stored as 1.5.
    const pointsPerUnit = matrixScale(matrix) / vectorUnitsPerPt;
    const [ofStroke, ofFill] = [strokeOpacity(state), fillOpacity(state)];
    const ink = `${strokes && stroke} ${ofStroke} ${fills && fill} ${ofFill}`;
    const key = `${ink} ${lineWidth} ${pointsPerUnit} ${evenOdd}`;
    // The dash list is compared by identity, which is enough because setting a dash puts a new
    // list in the state. All else that shapes the style is in the key.
    if (this.lastLook?.key === key && this.lastLook.dash === dash) return this.lastLook.style;

    const dashPt = dash.map((length) => roundHundredths(length * pointsPerUnit));
    const style = this.frame.styles.indexOf({
      ...(strokes && { stroke, width: roundHundredths(lineWidth * pointsPerUnit) }),
      ...(strokes && dashPt.some((length) => length > 0) && { dash: dashPt }),
      ...(fills && { fill }),
      ...(fills && evenOdd && { evenOdd }),
      ...(strokes && ofStroke < 1 && { strokeOpacity: ofStroke }),
      ...(fills && ofFill < 1 && { fillOpacity: ofFill }),
    });
    this.lastLook = { key, dash, style };
    return style;
  }

  // ── Patterns ──

  private paintGradient(): void {
    // With an empty clip the gradient would not be seen, so nothing is reported as lost.
    if (!this.paints || boxArea(this.graphics.state.clip.box) === 0) return;
    if (this.graphics.state.letters) this.paintLetters();
    else this.found.lost.add("gradients");
  }

  /** A hatch becomes the lines that it consists of, cut at the edge of the area. */
  private fillWithPattern(area: FilledArea, description: readonly unknown[]): void {
    const pattern = tilingPatternOf(description);
    if (!pattern) {
      // Whatever cannot be read as a tiling pattern is counted as a gradient.
      this.found.lost.add("gradients");
      return;
    }
    const { graphics } = this;
    const { clip, formMatrix } = graphics.state;
    const inArea = clipToPath(clip, area.subpaths, area.evenOdd);
    // Only what is left of the page's tile limit is offered; null means that the pattern is given
    // up as a whole.
    const tiles = patternTiles(pattern, formMatrix, inArea.box, MOST_TILES - this.tileTotal);
    if (!tiles) {
      this.found.lost.add("patterns");
      return;
    }
    // Counted before the tiles run, so that patterns within them draw on the same limit.
    this.tileTotal += tiles.length;
    for (const matrix of tiles) {
      graphics.save();
      Object.assign(graphics.state, { matrix, formMatrix: matrix, clip: inArea });
      // Resets what the page had set, then lets the pattern's own ink win. The matrix is in place
      // by now, as clipToForm maps the box of the tile with it.
      Object.assign(graphics.state, { lineWidth: 1, dash: [], pattern: null }, pattern.ink);
      graphics.clipToForm(pattern.box);
      this.performAll(pattern.operations);
      graphics.restore();
    }
  }

  private performAll({ codes, args }: PdfOperations): void {
    for (let i = 0; i < codes.length; i++) this.perform(codes[i] as number, args[i]);
  }

  // ── Texts ──

  private showText(letters: ArrayLike<unknown>): void {
    const { state } = this.graphics;
    const texts = writeLetters(state, state.matrix, letters);
    if (!this.paints || state.letters) return;
    // From 4 on, letters also clip. Of each four, the second draws outlines, the last nothing.
    if (state.textMode >= 4) this.textsToClip.push(...texts);
    // Mode 5 gives 1, outlined letters that also clip; mode 7 gives 3, letters that only clip.
    // Mode 2 gives 2 and is painted with the fill colour alone.
    const way = state.textMode % 4;
    if (way === 3) return;
    // Outlined letters are kept as filled text in the colour of their stroke.
    const color = way === 1 ? state.stroke : state.pattern ? patternInk : state.fill;
    const opacity = way === 1 ? strokeOpacity(state) : fillOpacity(state);
    if (color !== transparent && opacity > FAINTEST) this.addTexts(texts, color, opacity);
  }

  private addTexts(texts: readonly TextPiece[], fill: string, opacity: number): void {
    const { font, clip } = this.graphics.state;
    const look: VectorStyle = { fill, ...font?.look, ...(opacity < 1 && { fillOpacity: opacity }) };
    for (const text of texts) {
      // A text is kept whole if one of its three points shows, and dropped if none does; it is
      // never cut. The negated comparison also drops a size that is not a number.
      if (!(text.size > SMALLEST_TEXT) || !textPoints(text).some((at) => isPointShown(clip, at))) {
        continue;
      }
      this.found.marks.push({ kind: "text", style: this.frame.styles.indexOf(look), ...text });
    }
  }

  /** The end of a text makes a clip of its letters, when it was written for that. */
  private clipByTexts(): void {
    const { state } = this.graphics;
    if (this.textsToClip.length > 0) {
      // In mode 7 the letters have no colour yet and wait for the next area; in the other modes
      // they were handled when shown.
      const isPainted = state.textMode !== 7;
      state.letters = { texts: this.textsToClip, isPainted };
    }
    this.textsToClip = [];
  }

  /** An area that shows through letters only colours these. */
  private paintLetters(): void {
    const { state } = this.graphics;
    if (!state.letters || state.letters.isPainted) return;
    // Saved states share this object, so the letters stay painted after a restore and a second
    // area does not add them again.
    state.letters.isPainted = true;
    this.addTexts(state.letters.texts, this.maskColor(), fillOpacity(state));
  }

  // ── Pictures ──

  private countPicture(): void {
    if (!this.paints) return;
    const { matrix, clip } = this.graphics.state;
    this.found.pictureCount += 1;
    // A picture of 200 by 100 of which the clip leaves 50 in width adds 5000. One outside the clip
    // adds nothing but is still counted.
    this.found.pictureArea += boxArea(overlapOf(mappedBox(matrix, unitSquare), clip.box));
  }

  private placePicture(source: unknown): void {
    this.countPicture();
    this.record({ source, maskColor: null }, this.graphics.state.matrix);
  }

  private placeMask(mask: unknown): void {
    this.countPicture();
    const isSolid = (mask as { isSingleOpaquePixel?: boolean } | null)?.isSingleOpaquePixel;
    // A mask of one opaque pixel is a plain rectangle and is kept as an area, not as a picture.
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
    // The whole repetition counts as one picture, while each place gets a mark of its own.
    this.countPicture();
    const places = listOf(positions);
    // Positions come as pairs in one flat list; an odd number at the end is ignored. With a scale
    // of 20, the list 5, 7, 30, 7 gives two places, at (5,7) and (30,7).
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
    // Also turns away a null source. Pictures beyond the limit leave no mark but have been counted
    // already.
    if (!isSource || !this.paints || this.pictureTotal >= MOST_PLACEMENTS) return;
    this.pictureTotal += 1;
    // Only the box of the clip goes along, not its shapes.
    const { box: clip } = this.graphics.state.clip;
    this.found.marks.push({ kind: "picture", picture: { source, matrix, clip, maskColor } });
  }

  private fillUnitSquare(): void {
    // A path of its own, so that one still being built on the page is left alone.
    const square = new PathUnderConstruction(this.path.codes);
    square.build([this.path.codes.rectangle], [0, 0, 1, 1], this.graphics.state.matrix);
    const subpaths = square.take();
    const { clip } = this.graphics.state;
    if (!this.paints || !boxesTouch(subpathsBox(subpaths), clip.box)) return;
    const shown = cutArea({ subpaths, evenOdd: false }, clip);
    this.addPath(this.frame.styles.indexOf({ fill: this.maskColor() }), true, shown.subpaths);
  }

  private maskColor(): string {
    const { fill, pattern } = this.graphics.state;
    return fill === transparent || pattern ? patternInk : fill;
  }
}

/** Stands for patterns and gradients where letters and masks can have one colour only. */
const patternInk = "#000000";
/** In vector units */
const SMALLEST_TEXT = 0.5;

/** Three points in the middle of a text's height */
function textPoints({ x, y, size, rot, width }: TextPiece): Point[] {
  // For size 10, width 40 and no rotation at (100,50) the points are (100,53), (120,53) and
  // (140,53).
  const angle = (rot * Math.PI) / 180;
  const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
  const above = 0.3 * size;
  return [0, width / 2, width].map((along) => ({
    x: x + along * cos - above * sin,
    y: y + along * sin + above * cos,
  }));
}

function strokeOpacity({ strokeAlpha, groupAlpha }: GraphicsState): number {
  return roundThousandths(strokeAlpha * groupAlpha);
}

function fillOpacity({ fillAlpha, groupAlpha }: GraphicsState): number {
  return roundThousandths(fillAlpha * groupAlpha);
}

function roundThousandths(value: number): number {
  // Keeps rounding noise out of styles and their keys: 0.7 times 0.1 gives 0.07, not
  // 0.06999999999999999.
  return Math.round(value * 1000) / 1000;
}

/** Masks that several places share come by name. */
function maskSource(mask: unknown): unknown {
  // A name in the data becomes the source; otherwise the mask object itself is used.
  const name = (mask as { data?: unknown } | null)?.data;
  return typeof name === "string" ? name : mask;
}
