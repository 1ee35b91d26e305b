/*
 * Plays the operations of a page one after the other and collects the paths, texts and pictures
 * that they leave, with a note of what could not be kept. A table leads from the number of an
 * operation to its handler: some only change the graphics state, others read that state and add
 * marks. Patterns and letters that are drawings themselves run their own operations through the
 * same table, between a save and a restore. While a soft mask is being drawn, or a hidden layer is
 * open, no marks are added. Clips by paths and by letters are noted first and take effect later,
 * at the end of the path or text.
 */
import {
  identityMatrix,
  type Matrix2x3,
  multiplyMatrix2x3,
} from "../../../foundations/model/geometry/matrices";
import { boxArea, boxesTouch, type ContentBox, holdsBox, overlapOf } from "../pdf/pdfBoxes";
import type { Subpath } from "../pdf/pdfVector";
import type { PageFrame, PageMarks } from "./pageMarks";
import { type ClipArea, clipToPath, cutArea, cutLine, type FilledArea } from "./pdfClips";
import { colorOfGradient, gradientBands, readGradient } from "./pdfGradients";
import { GraphicsStack, plainInk, stateOperations, transparent } from "./pdfGraphicsState";
import { fillOpacity, hasFill, hasStroke, type Ink, InkStyles, inkStyle } from "./pdfInk";
import {
  listOf,
  numberOr,
  type PdfOperations,
  type PdfPageSource,
  readMatrix,
} from "./pdfPageSource";
import { mapSubpaths, mostPoints, PathUnderConstruction, subpathsBox } from "./pdfPaths";
import { patternTiles, tilingPatternOf } from "./pdfPatterns";
import { maskSource, PictureMarks } from "./pdfPictureMarks";
import { SoftMask } from "./pdfSoftMasks";
import {
  isTextShown,
  letterOutlines,
  type PlacedLetter,
  placeLetters,
  type WrittenText,
  writtenTexts,
} from "./pdfTextState";

/**
 * The size is checked after each operation of the page itself; the operations of a tile or a
 * letter run to their end first. When it is exceeded, the marks found so far are still returned.
 */
export function readPageMarks(page: PdfPageSource, frame: PageFrame): PageMarks {
  const reader = new PageMarksReader(page, frame);
  const { codes, args } = page.operations;
  for (let i = 0; i < codes.length; i++) {
    reader.perform(codes[i] as number, args[i]);
    if (reader.path.pointCount > mostPoints) return { ...reader.found, isTooMuch: true };
  }
  return reader.found;
}

type Operation = (args: readonly unknown[]) => void;

/** A white area that takes this share of the page is its paper. */
const PAPER_SHARE = 0.9;
/**
 * Counted over the whole page, not for each pattern.
 */
const MOST_TILES = 50_000;
/**
 * The drawing of a letter can show text again, even the same letter, and would then never end. The
 * check refuses depths above five, so six drawings can be nested.
 */
const MOST_LETTER_DEPTH = 5;

class PageMarksReader {
  readonly path: PathUnderConstruction;
  /**
   * Filled while reading and handed out as it is. The callback for pictures in the constructor
   * uses it too, so that must not run before the constructor has set it.
   */
  readonly found: PageMarks;
  private readonly pictures: PictureMarks;
  private readonly graphics: GraphicsStack;
  private readonly inks: InkStyles;
  /** By the reader's number. Operations without an entry concern nothing that is kept. */
  private readonly operations: (Operation | undefined)[] = [];
  /**
   * In PDF a clip operator takes effect after the path has been painted, so its rule waits here
   * until paint has done that.
   */
  private clipsNext: { evenOdd: boolean } | null = null;
  /**
   * Gathered over all the strings of one text object, because their letters form a single clip
   * together at its end.
   */
  private lettersToClip: { texts: WrittenText[]; outlines: Subpath[] } | null = null;
  /** The mask that is drawn now, and the groups that are open since it began */
  private mask: SoftMask | null = null;
  private maskDepth = 0;
  private letterDepth = 0;
  /** For each open piece of marked content, whether its layer shows */
  private readonly layers: boolean[] = [];
  /**
   * How many entries of the layers are false. Layers can be nested, so content shows again only
   * when this is back at 0.
   */
  private hiddenLayers = 0;
  private tileTotal = 0;

  constructor(
    private readonly page: PdfPageSource,
    private readonly frame: PageFrame,
  ) {
    const { codes } = page;
    this.graphics = new GraphicsStack(frame.matrix, frame.box);
    this.inks = new InkStyles(frame.styles);
    this.path = new PathUnderConstruction(codes);
    this.pictures = new PictureMarks((picture) => {
      // Read when a picture is placed, so the look is that of the state at this moment. Values
      // that are not set are left out of the look altogether.
      const { fillOpacity, blend } = inkStyle(this.graphics.state, { fills: true });
      const look = { ...(fillOpacity !== undefined && { fillOpacity }), ...(blend && { blend }) };
      this.found.marks.push({ kind: "picture", look, picture });
    });
    this.found = { marks: [], lost: new Set(), pictures: this.pictures, isTooMuch: false };
    // Each entry asks for the state when it is called, and so works on whichever is current after
    // a save or restore.
    const settings = Object.entries(stateOperations).map(([name, set]): [string, Operation] => [
      name,
      (args) => set(this.graphics.state, args),
    ]);
    // Painting operations come last and would win over a setting of the same name. Names for which
    // the page source has no code are passed over.
    for (const [name, operation] of [...settings, ...Object.entries(this.paintingOperations())]) {
      const code = codes[name];
      if (code !== undefined) this.operations[code] = operation;
    }
  }

  /**
   * Codes without a handler do nothing, and missing arguments become an empty list, so that
   * handlers can take them apart without a check.
   */
  perform(code: number, args: unknown): void {
    this.operations[code]?.((args ?? []) as readonly unknown[]);
  }

  private performAll({ codes, args }: PdfOperations): void {
    for (let i = 0; i < codes.length; i++) this.perform(codes[i] as number, args[i]);
  }

  /**
   * The handlers hold on to the graphics and the path, so the constructor must create both before
   * it calls this.
   */
  private paintingOperations(): Record<string, Operation> {
    const { graphics, path } = this;
    // Wraps a lone path operator as a list of one step, the form in which constructPath brings its
    // steps.
    const single = (name: string): Operation => {
      return (args) => path.build([path.codes[name]], args, graphics.state.matrix);
    };
    const showText: Operation = ([letters]) => this.showText(listOf(letters));
    const placePicture: Operation = ([source]) => this.placePicture(source);
    return {
      save: () => graphics.save(),
      restore: () => graphics.restore(),
      transform: (matrix) => graphics.transform(matrix),
      // With an unknown font the state gets null, and showText then adds nothing until another
      // font is set.
      setFont: ([name, size]) => {
        const font = this.frame.fonts?.find(String(name)) ?? null;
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
      // Paints nothing, but still takes the path and applies a waiting clip. This is the usual way
      // to clip without drawing.
      endPath: () => this.paint({}),
      stroke: () => this.paint({ strokes: true }),
      closeStroke: () => this.closeAndPaint({ strokes: true }),
      fill: () => this.paint({ fills: true }),
      eoFill: () => this.paint({ fills: true, evenOdd: true }),
      fillStroke: () => this.paint({ strokes: true, fills: true }),
      eoFillStroke: () => this.paint({ strokes: true, fills: true, evenOdd: true }),
      closeFillStroke: () => this.closeAndPaint({ strokes: true, fills: true }),
      closeEOFillStroke: () => this.closeAndPaint({ strokes: true, fills: true, evenOdd: true }),
      shadingFill: ([gradient]) => this.fillClip(gradient),

      // The matrix comes before the box, which is given in the form's own space. The result is
      // kept as formMatrix, because patterns inside the form are placed from there and not from
      // later transforms.
      paintFormXObjectBegin: ([matrix, box]) => {
        graphics.save();
        graphics.transform(matrix);
        graphics.state.formMatrix = graphics.state.matrix;
        graphics.clipToForm(box);
      },
      paintFormXObjectEnd: () => graphics.restore(),
      beginGroup: ([group]) => this.beginGroup((group ?? {}) as PageGroup),
      endGroup: () => this.endGroup(),
      // Here the box comes before the two matrices, so it is not moved by them.
      beginAnnotation: ([, box, toPage, turn]) => {
        graphics.startAnew();
        graphics.clipToForm(box);
        graphics.transform(toPage);
        graphics.transform(turn);
      },
      // Content without a layer is noted as shown, so that each end finds the entry of its own
      // beginning.
      beginMarkedContent: () => this.beginContent(true),
      beginMarkedContentProps: ([tag, properties]) =>
        this.beginContent(tag !== "OC" || this.page.isLayerShown(properties)),
      endMarkedContent: () => {
        // An end without a beginning gets undefined from the empty list and changes nothing.
        if (this.layers.pop() === false) this.hiddenLayers -= 1;
      },

      showText,
      showSpacedText: showText,
      endText: () => this.clipByTexts(),

      paintImageXObject: placePicture,
      paintInlineImageXObject: placePicture,
      paintImageMaskXObject: ([mask]) => this.placeMask(mask),
      paintSolidColorImageMask: () => this.placeMask({ isSingleOpaquePixel: true }),
      // The two scales are filled up to the four numbers of a matrix, followed by the positions,
      // as the repeated masks bring them too.
      paintImageXObjectRepeat: ([source, scaleX, scaleY, positions]) =>
        this.placeRepeated({ source, maskColor: null }, [scaleX, 0, 0, scaleY, positions]),
      paintImageMaskXObjectRepeat: ([mask, ...places]) =>
        this.placeRepeated({ source: maskSource(mask), maskColor: this.plainColor() }, places),
      paintInlineImageXObjectGroup: () => this.placePicture(null),
      paintImageMaskXObjectGroup: () => this.placePicture(null),
    };
  }

  /** Whether what is painted now belongs to the drawing. */
  private get paints(): boolean {
    // Shapes that are drawn for a mask go to the SoftMask instead, by way of drawMask and
    // addUneven.
    return this.mask === null && this.hiddenLayers === 0;
  }

  private beginContent(isShown: boolean): void {
    this.layers.push(isShown);
    if (!isShown) this.hiddenLayers += 1;
  }

  /**
   * The form inside the group brings the same matrix again: that one places the drawing, this one
   * only the box.
   */
  private beginGroup({ matrix, bbox, smask }: PageGroup): void {
    const { graphics } = this;
    graphics.save();
    const own = readMatrix(matrix);
    const { state } = graphics;
    // The box is given in the group's space, so the group's matrix is applied for it here without
    // changing the state.
    graphics.clipToForm(bbox, own ? multiplyMatrix2x3(state.matrix, own) : state.matrix);
    graphics.beginGroup();
    // A mask within a mask adds to the outer one. From then on each group counts, also plain ones:
    // a plain group inside a mask's group takes the depth through 1, 2, 1, 0, and only at 0 is the
    // mask complete.
    if (smask) this.mask ??= new SoftMask(smask.subtype === "Alpha");
    if (this.mask) this.maskDepth += 1;
  }

  private endGroup(): void {
    const { graphics, mask } = this;
    graphics.restore();
    if (!mask) return;
    this.maskDepth -= 1;
    if (this.maskDepth > 0) return;
    this.mask = null;
    // Must come after the restore, which would otherwise bring back the older value. The whole
    // mask is reduced to one opacity; where it varies, that is reported as lost.
    graphics.state.nextMaskAlpha = mask.opacity;
    if (!mask.isEven) this.found.lost.add("softEdges");
  }

  // ── Paths ──

  private clipByPath(evenOdd: boolean): void {
    this.clipsNext = { evenOdd };
  }

  private closeAndPaint(ink: Ink): void {
    this.path.close();
    this.paint(ink);
  }

  private paint(ink: Ink): void {
    // A subpath without segments is a mere point and paints nothing. It still counts for the clip
    // below: a clip path of points alone is applied too, while no path at all leaves the clip as
    // it was.
    const all = this.path.take();
    const subpaths = all.filter(({ segments }) => segments.length > 0);
    const { state } = this.graphics;
    if ((ink.strokes || ink.fills) && subpaths.length > 0) {
      if (this.mask && ink.fills) this.drawMask(overlapOf(subpathsBox(subpaths), state.clip.box));
      else if (this.paints) this.paintPath({ subpaths, evenOdd: ink.evenOdd === true }, ink);
    }
    // Only after painting, since the path itself is still painted under the old clip.
    if (this.clipsNext && all.length > 0) {
      state.clip = clipToPath(state.clip, all, this.clipsNext.evenOdd);
    }
    this.clipsNext = null;
  }

  private drawMask(box: ContentBox): void {
    // A mask takes boxes, not exact shapes. A pattern has no single opacity and makes the mask
    // uneven, while a transparent fill adds nothing.
    const { state } = this.graphics;
    if (state.pattern) this.mask?.addUneven(box);
    else if (state.fill !== transparent) this.mask?.addArea(box, state.fill, fillOpacity(state));
  }

  private paintPath(area: FilledArea, ink: Ink): void {
    const { state } = this.graphics;
    const { subpaths } = area;
    const box = subpathsBox(subpaths);
    if (!boxesTouch(box, state.clip.box)) return;
    const strokes = ink.strokes && hasStroke(state);
    const fills = ink.fills && hasFill(state);
    const { letters } = state;
    // After a clip by letters, a fill is turned back into text where possible, so that words stay
    // words. With an exact clip this needs an area that covers the clip's whole box; a smaller one
    // goes on and is cut along the outlines. Without an exact clip there are no outlines to cut
    // by, so any fill colours the letters, and lines alone are lost.
    if (letters && (!letters.isExact || (fills && holdsBox(box, state.clip.box)))) {
      // An area behind letters only colours these.
      if (fills) this.addTexts(letters.texts, 0);
      else this.found.lost.add("cutLines");
      return;
    }
    if (fills && state.pattern) {
      this.fillWithPattern(area, state.pattern);
    } else if (fills) {
      if (!strokes && state.fill === "#ffffff" && this.isPaper(box)) return;
      // The comparison below relies on cutArea handing back the same object when it cuts nothing.
      // One mark then carries fill and outline; otherwise the area comes first and its lines are
      // cut on their own and laid over it.
      const shown = cutArea(area, state.clip);
      // An outline that was cut would run along the edge of the clip.
      const isOne = strokes && shown === area;
      const { evenOdd } = shown;
      const style = this.inks.indexOf(state, { strokes: isOne, fills: true, evenOdd });
      this.addArea(style, shown);
      if (isOne) return;
    }
    if (!strokes) return;
    const style = this.inks.indexOf(state, { strokes: true });
    for (const subpath of subpaths) {
      for (const line of cutLine(subpath, state.clip)) {
        this.found.marks.push({ kind: "path", style, filled: false, subpaths: [line] });
      }
    }
  }

  /** White that lies over something hides it, as does white that is poured into a smaller clip. */
  private isPaper(box: ContentBox): boolean {
    // Holds only before the first mark and without a clip shape. On a page of 100 by 200, the
    // white area must cover at least 18,000 of the 20,000 within the clip.
    const { clip } = this.graphics.state;
    const isFirst = this.found.marks.length === 0 && clip.shapes.length === 0;
    return isFirst && boxArea(overlapOf(box, clip.box)) >= PAPER_SHARE * boxArea(this.frame.box);
  }

  private addArea(style: number, { subpaths }: FilledArea): void {
    // Nothing is left when the area lay wholly outside the clip.
    if (subpaths.length === 0) return;
    this.found.marks.push({ kind: "path", style, filled: true, subpaths });
  }

  // ── Patterns ──

  /** A hatch becomes the lines that it consists of, cut at the edge of the area. */
  private fillWithPattern(area: FilledArea, description: readonly unknown[]): void {
    const { graphics } = this;
    const { clip, formMatrix } = graphics.state;
    const inArea = clipToPath(clip, area.subpaths, area.evenOdd);
    const pattern = tilingPatternOf(description);
    if (!pattern) {
      const [, gradient, matrix] = description;
      // What is not a tiling is taken for a gradient. Its matrix starts from the form, not from
      // the current transform, and a missing one changes nothing.
      const toUnits = multiplyMatrix2x3(formMatrix, readMatrix(matrix) ?? identityMatrix);
      this.fillWithGradient(gradient, toUnits, inArea);
      return;
    }
    // Gets what remains of the page's allowance. Null counts the pattern as lost, and no tile of
    // it is drawn.
    const tiles = patternTiles(pattern, formMatrix, inArea, MOST_TILES - this.tileTotal);
    if (!tiles) {
      this.found.lost.add("patterns");
      return;
    }
    this.tileTotal += tiles.length;
    for (const matrix of tiles) {
      // Each tile runs the pattern's operations under its own matrix, and the restore keeps one
      // tile's changes from the next.
      graphics.save();
      graphics.beginGroup();
      // The letters are cleared, or shapes in the tile would be taken for fills of a text clip. In
      // the assignment below later values win: the pattern's ink replaces the plain one where it
      // has its own.
      const place = { matrix, formMatrix: matrix, clip: inArea, letters: null };
      Object.assign(graphics.state, place, plainInk, pattern.ink);
      graphics.clipToForm(pattern.box);
      this.performAll(pattern.operations);
      graphics.restore();
    }
  }

  /** A gradient over all that the clip leaves */
  private fillClip(gradient: unknown): void {
    const { clip, matrix, letters } = this.graphics.state;
    // A gradient has no single opacity, so a mask takes the whole clip box as uneven. The next
    // line then ends the work, as nothing is painted during a mask.
    if (this.mask) this.mask.addUneven(clip.box);
    if (!this.paints || boxArea(clip.box) === 0) return;
    if (letters) this.addTexts(letters.texts, 0, this.gradientColor(gradient));
    else this.fillWithGradient(gradient, matrix, clip);
  }

  private fillWithGradient(name: unknown, toUnits: Matrix2x3, clip: ClipArea): void {
    const gradient = readGradient(this.page.objectAtHand(String(name)));
    if (!gradient) {
      this.found.lost.add("gradients");
      return;
    }
    const ink = inkStyle(this.graphics.state, { fills: true });
    const isOpaque = ink.fillOpacity === undefined && !ink.blend;
    // Each band has one plain colour and shares the rest of its style with the others; together
    // they imitate the gradient.
    for (const { color, outline } of gradientBands(gradient, toUnits, clip.box, isOpaque)) {
      const style = this.frame.styles.indexOf({ ...ink, fill: color });
      this.addArea(style, cutArea({ subpaths: [outline], evenOdd: false }, clip));
    }
  }

  /**
   * The colour halfway along stands for the whole gradient. One that cannot be read gives the
   * plain ink.
   */
  private gradientColor(name: unknown): string {
    const gradient = readGradient(this.page.objectAtHand(String(name)));
    return gradient ? colorOfGradient(gradient, 0.5) : plainInk.fill;
  }

  /** Letters and stencils have one colour, also where the page has a pattern for them. */
  private plainColor(): string {
    const { fill, pattern } = this.graphics.state;
    // A tiling gives the fill of its own ink, if it has one. Otherwise the second item of the
    // description is looked up as a gradient.
    if (pattern) return tilingPatternOf(pattern)?.ink?.fill ?? this.gradientColor(pattern[1]);
    return fill === transparent ? plainInk.fill : fill;
  }

  // ── Texts ──

  private showText(letters: ArrayLike<unknown>): void {
    const { state } = this.graphics;
    const placed = placeLetters(state, letters);
    const { font, textMode } = state;
    // The third mode of each four draws nothing, and the upper four also clip.
    const [isShown, clips] = [textMode % 4 !== 3, textMode >= 4];
    if (!font || !this.paints || !(isShown || clips)) return;
    // Letters for which the font has a drawing are left out of the text, and drawLetter plays them
    // at the end. Without any of these, both lists are equally long and the work is done.
    const written = placed.filter(({ letter }) => !font.drawingOf(letter));
    const texts = writtenTexts(state, written, state.matrix);
    if (clips) {
      this.lettersToClip ??= { texts: [], outlines: [] };
      this.lettersToClip.texts.push(...texts);
      this.lettersToClip.outlines.push(...letterOutlines(state, written, state.matrix));
    }
    if (!isShown) return;
    this.addTexts(texts, textMode % 4);
    if (written.length === placed.length) return;
    for (const place of placed) this.drawLetter(place);
  }

  /** The mode is 0 for areas, 1 for outlines, and 2 for both. */
  private addTexts(texts: readonly WrittenText[], mode: number, color = this.plainColor()): void {
    const { state } = this.graphics;
    const [strokes, fills] = [mode > 0 && hasStroke(state), mode !== 1 && hasFill(state)];
    if (!strokes && !fills) return;
    // Pointed corners would stick out of letters like thorns.
    const { join: _pointed, ...ink } = inkStyle(state, { strokes, fills });
    if (fills) ink.fill = color;
    for (const text of texts) {
      // A text is kept whole or left out; unlike areas and lines, it is not cut at the clip.
      if (!isTextShown(text, state.clip)) continue;
      const style = this.frame.styles.indexOf({ ...ink, ...text.look });
      this.found.marks.push({ kind: "text", style, ...text });
    }
  }

  /** A letter that its font draws with more than one shape, or in colours of its own */
  private drawLetter({ letter, x, y }: PlacedLetter): void {
    const { graphics } = this;
    const { font, fontSize, stretch, textMatrix } = graphics.state;
    const operations = font?.drawingOf(letter);
    if (!operations || this.letterDepth > MOST_LETTER_DEPTH) return;
    this.letterDepth += 1;
    graphics.save();
    // From the outside in: the place of the text, the size and position of this letter, and the
    // font's own measure. Another order would put the drawing elsewhere.
    for (const matrix of [textMatrix, [fontSize * stretch, 0, 0, fontSize, x, y], font?.toText]) {
      graphics.transform(matrix);
    }
    this.performAll(operations);
    graphics.restore();
    this.letterDepth -= 1;
  }

  /** The end of a text makes a clip of its letters, when it was written for that. */
  private clipByTexts(): void {
    const { state } = this.graphics;
    if (!this.lettersToClip) return;
    const { texts, outlines } = this.lettersToClip;
    // Without outlines the clip stays as it is, and the letters count as inexact. Exactness is
    // told by whether a shape was added, so it must be read before the new clip replaces the old.
    const clip = outlines.length > 0 ? clipToPath(state.clip, outlines, false) : state.clip;
    state.letters = { texts, isExact: clip.shapes.length > state.clip.shapes.length };
    state.clip = clip;
    this.lettersToClip = null;
  }

  // ── Pictures ──

  private placePicture(source: unknown, maskColor: string | null = null): void {
    const { state } = this.graphics;
    // A picture within a mask has no opacity that is known here, so its box makes the mask uneven.
    if (this.mask) this.mask.addUneven(this.pictures.shownBox(state));
    if (this.paints) this.pictures.place(state, source, maskColor);
  }

  private placeRepeated(
    picture: { source: unknown; maskColor: string | null },
    places: readonly unknown[],
  ): void {
    if (this.paints) this.pictures.placeRepeated(this.graphics.state, picture, places);
  }

  private placeMask(mask: unknown): void {
    // A mask of one opaque pixel is a filled rectangle in disguise, and becomes an area that can
    // be edited instead of a picture.
    const isSolid = (mask as { isSingleOpaquePixel?: boolean } | null)?.isSingleOpaquePixel;
    if (isSolid) this.fillUnitSquare();
    else this.placePicture(maskSource(mask), this.plainColor());
  }

  private fillUnitSquare(): void {
    const { state } = this.graphics;
    if (!this.paints) return;
    // Counted among the pictures although it ends up as a path, and even when it lies outside the
    // clip.
    this.pictures.countPicture(state);
    const subpaths = mapSubpaths([unitSquare], state.matrix);
    if (!boxesTouch(subpathsBox(subpaths), state.clip.box)) return;
    const ink = { ...inkStyle(state, { fills: true }), fill: this.plainColor() };
    this.addArea(this.frame.styles.indexOf(ink), cutArea({ subpaths, evenOdd: false }, state.clip));
  }
}

/**
 * PDF places each image on this square, so the current matrix alone gives its size, position and
 * turn.
 */
const unitSquare: Subpath = {
  x: 0,
  y: 0,
  segments: [
    [1, 0],
    [1, 1],
    [0, 1],
  ],
  closed: true,
};

interface PageGroup {
  matrix?: unknown;
  bbox?: unknown;
  /** The group is only the mask of what follows it. */
  smask?: { subtype?: unknown } | null;
}
