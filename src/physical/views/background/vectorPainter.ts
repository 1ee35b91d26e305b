import {
  applyMatrix2x3,
  invertMatrix2x3,
  type Matrix2x3,
  matrixScale,
  multiplyMatrix2x3,
} from "../../../foundations/model/geometry/matrices";
import type { PdfVector } from "../../../foundations/model/scene";
import { arePageStates } from "../../model/pdf/pieceChanges";
import { registerPdfFonts, requestAllPdfImages } from "../../services/pdfAssets";
import { drawPdfVector } from "./drawPdfVector";
import { KeptDrawing, type TileDrawer, type TileRange, tileSize } from "./keptDrawing";

interface VectorView {
  vector: PdfVector;
  /** From units of the page to pixels of the canvas */
  matrix: Matrix2x3;
  /** Size of the canvas in its own pixels */
  width: number;
  height: number;
  /** Pixels of the canvas for one of the screen */
  pixelRatio: number;
}

/** Longer side of the overview in pixels */
const OVERVIEW_SIDE = 4096;
/** The overview is good enough up to this factor above its own scale. */
const MOST_ENLARGED = 1.1;
/** So few are drawn anew at any scale: that looks best. */
const QUICK_PIECES = 30_000;
const MOST_LAYERS = 3;
const THINNEST_LINE = 0.75;
const SETTLE_MS = 120;
/** Of each display frame, for all painters: so the window goes on answering while pages are drawn */
const SLICE_MS = 12;

/** Painters with something left to draw, in the order in which their turns come */
const waiting = new Set<VectorPainter>();
let hasAsked = false;
let sliceEnd = 0;

function askForFrame(): void {
  if (hasAsked) return;
  hasAsked = true;
  requestAnimationFrame(() => {
    hasAsked = false;
    sliceEnd = performance.now() + SLICE_MS;
    for (const painter of [...waiting]) {
      if (performance.now() >= sliceEnd) break;
      waiting.delete(painter);
      painter.work();
    }
    if (waiting.size > 0) askForFrame();
  });
}

/**
 * Shows a vector page on a canvas. While the user pans or zooms, finished drawings are moved: an
 * overview of the whole page, which is scaled too, and above it a close one of the part last looked
 * at. What the close one lacks is drawn when the view has settled: sharp from the page itself, or,
 * where the overview of a very full page has enough pixels, from that.
 */
export class VectorPainter {
  private view: VectorView | null = null;
  private overview: KeptDrawing | null = null;
  private close: KeptDrawing | null = null;
  private hasSettled = false;
  private timer: ReturnType<typeof setTimeout> | undefined;

  constructor(private readonly canvas: HTMLCanvasElement) {}

  show(view: VectorView): void {
    const { canvas } = this;
    const { vector, width, height } = view;
    if (vector !== this.view?.vector) {
      registerPdfFonts(vector);
      requestAllPdfImages(vector);
    }
    this.stop();
    this.overview = overviewOf(vector, this.view?.vector);
    this.close?.follow(vector);
    this.view = view;
    this.hasSettled = false;
    if (canvas.width !== width) canvas.width = width;
    if (canvas.height !== height) canvas.height = height;

    // An edit shows at once: it concerns few tiles.
    const now = performance.now();
    // Several painters show a new view in one frame: only the first begins a slice.
    if (now > sliceEnd + SLICE_MS) sliceEnd = now + SLICE_MS;
    if (now < sliceEnd) this.drawNext(sliceEnd);
    this.compose();
    this.timer = setTimeout(() => {
      this.hasSettled = true;
      this.requestWork();
    }, SETTLE_MS);
    this.requestWork();
  }

  stop(): void {
    clearTimeout(this.timer);
    waiting.delete(this);
  }

  /** Its turn in a frame */
  work(): void {
    this.drawNext(sliceEnd);
    this.compose();
    this.requestWork();
  }

  private requestWork(): void {
    if (!this.hasWork()) return;
    waiting.add(this);
    askForFrame();
  }

  private hasWork(): boolean {
    if (this.overview?.isDone === false) return true;
    return this.hasSettled && this.view !== null && !this.closeDrawing(this.view).isDone;
  }

  private drawNext(deadline: number): void {
    const { view, overview } = this;
    if (!view || !overview) return;
    if (!overview.isDone) {
      overview.drawUntil(deadline, centreTile(view, overview.scale));
      return;
    }
    const close = this.hasSettled ? this.closeDrawing(view) : this.isCloseScale() && this.close;
    if (close && !close.isDone) close.drawUntil(deadline, centreTile(view, close.scale));
  }

  /** Whether the close drawing has the scale and angle of the view. */
  private isCloseScale(): boolean {
    const { view, close } = this;
    const isSame = (n: number, i: number) =>
      Math.abs(n - (view?.matrix[i] ?? 0)) <= Math.abs(n) * 1e-9 + 1e-12;
    return close?.scale.every(isSame) ?? false;
  }

  /** The close drawing, with a ring of tiles round what is seen: the next pan finds them ready. */
  private closeDrawing(view: VectorView): KeptDrawing {
    const { close } = this;
    const seen = seenTiles(view);
    const isSame = this.isCloseScale();
    if (close && isSame && holds(close.range, seen)) return close;
    const [a, b, c, d] = view.matrix;
    const range = {
      left: seen.left - 1,
      top: seen.top - 1,
      // As many as can be seen at once, wherever the page lies
      cols: Math.ceil(view.width / tileSize) + 3,
      rows: Math.ceil(view.height / tileSize) + 3,
    };
    const drawer = this.closeDrawer(view);
    const free = isSame ? undefined : close?.canvas;
    const next = new KeptDrawing(view.vector, [a, b, c, d], range, drawer, free);
    if (close && isSame) next.copyFrom(close);
    this.close = next;
    return next;
  }

  private closeDrawer({ vector, matrix, pixelRatio }: VectorView): TileDrawer {
    const [a, b, c, d] = this.overview?.scale ?? [0, 0, 0, 0];
    const reduction = matrixScale([a, b, c, d, 0, 0]) / matrixScale(matrix);
    const isEnough = reduction * MOST_ENLARGED >= 1;
    if (!isEnough || vector.pieces.length <= QUICK_PIECES)
      return lineDrawer(THINNEST_LINE * pixelRatio);
    return (context, _, { matrix: placed, area }) => {
      if (!this.overview) return;
      context.save();
      context.beginPath();
      context.rect(area.x, area.y, area.w, area.h);
      context.clip();
      context.imageSmoothingQuality = "high";
      // Thin lines nearly vanish when they are reduced: laid over itself, the drawing gets them back.
      const layers = Math.min(Math.max(Math.round(reduction), 1), MOST_LAYERS);
      for (let layer = 0; layer < layers; layer++) drawOverview(context, this.overview, placed);
      context.restore();
    };
  }

  // ── Putting the picture together ──

  private compose(): void {
    const context = this.canvas.getContext("2d");
    const { view, overview, close } = this;
    if (!context || !view || !overview) return;
    context.clearRect(0, 0, view.width, view.height);

    const [offsetX, offsetY] = pageOffset(view);
    const seen = seenTiles(view);
    const kept = this.isCloseScale() ? close : null;
    const ready = kept ? tilesOf(seen).filter((tile) => kept.isFresh(tile)) : [];
    if (ready.length < seen.cols * seen.rows) {
      context.imageSmoothingQuality = "medium";
      drawOverview(context, overview, view.matrix);
    }
    for (const tile of ready) {
      const [x, y] = [offsetX + tile.col * tileSize, offsetY + tile.row * tileSize];
      kept?.copyTile(tile, context, { x, y });
    }
  }
}

function lineDrawer(thinnestLine: number): TileDrawer {
  return (context, vector, place) => drawPdfVector(context, vector, { ...place, thinnestLine });
}

/** The matrix maps units of the page to pixels of the surface. */
function drawOverview(
  context: CanvasRenderingContext2D,
  { scale: [scaleX, , , scaleY], range, canvas }: KeptDrawing,
  matrix: Matrix2x3,
): void {
  const left = (range.left * tileSize) / scaleX;
  const top = (range.top * tileSize) / scaleY;
  const toUnits: Matrix2x3 = [1 / scaleX, 0, 0, 1 / scaleY, left, top];
  context.setTransform(...multiplyMatrix2x3(matrix, toUnits));
  context.drawImage(canvas, 0, 0);
  context.setTransform(1, 0, 0, 1, 0, 0);
}

// ── Tiles of a view ──────────────────────────────────────────────────────────

/** Whole pixels: tiles between pixels would blur. */
function pageOffset({ matrix }: VectorView): [x: number, y: number] {
  return [Math.round(matrix[4]), Math.round(matrix[5])];
}

function seenTiles(view: VectorView): TileRange {
  const [x, y] = pageOffset(view);
  const [left, top] = [Math.floor(-x / tileSize), Math.floor(-y / tileSize)];
  return {
    left,
    top,
    cols: Math.ceil((view.width - x) / tileSize) - left,
    rows: Math.ceil((view.height - y) / tileSize) - top,
  };
}

function tilesOf({ left, top, cols, rows }: TileRange): { col: number; row: number }[] {
  return Array.from({ length: cols * rows }, (_, i) => ({
    col: left + (i % cols),
    row: top + Math.floor(i / cols),
  }));
}

function holds(outer: TileRange, inner: TileRange): boolean {
  return (
    outer.left <= inner.left &&
    outer.top <= inner.top &&
    outer.left + outer.cols >= inner.left + inner.cols &&
    outer.top + outer.rows >= inner.top + inner.rows
  );
}

/** The tile of a drawing that holds the middle of the view. */
function centreTile(view: VectorView, [a, b, c, d]: KeptDrawing["scale"]) {
  const inverse = invertMatrix2x3(view.matrix);
  if (!inverse) return { col: 0, row: 0 };
  const middle = applyMatrix2x3(inverse, view.width / 2, view.height / 2);
  const { x, y } = applyMatrix2x3([a, b, c, d, 0, 0], middle.x, middle.y);
  return { col: x / tileSize - 0.5, row: y / tileSize - 0.5 };
}

// ── Overviews ────────────────────────────────────────────────────────────────

/** One for each page, whichever views show it. */
const overviews = new WeakMap<PdfVector, KeptDrawing>();

/** An edited page takes over the overview of its former state. */
function overviewOf(vector: PdfVector, former: PdfVector | undefined): KeptDrawing {
  let overview = overviews.get(vector);
  if (!overview && former && arePageStates(former, vector)) {
    overview = overviews.get(former);
    overviews.delete(former);
  }
  overview ??= newOverview(vector);
  overview.follow(vector);
  overviews.set(vector, overview);
  return overview;
}

function newOverview(vector: PdfVector): KeptDrawing {
  const { width, height } = vector;
  const scale = OVERVIEW_SIDE / Math.max(width, height, 1);
  const rows = Math.max(1, Math.ceil((height * scale) / tileSize));
  const cols = Math.max(1, Math.ceil((width * scale) / tileSize));
  const range = { left: 0, top: -rows, cols, rows };
  return new KeptDrawing(vector, [scale, 0, 0, -scale], range, lineDrawer(THINNEST_LINE));
}
