import type { Matrix2x3 } from "../../../foundations/model/geometry/matrices";
import type { PdfVector, Point } from "../../../foundations/model/scene";
import { type ContentBox, mappedBox } from "../../model/pdf/pdfBoxes";
import { arePageStates, changedPieceBoxes } from "../../model/pdf/pieceChanges";
import { pdfAssetGeneration } from "../../services/pdfAssets";
import type { SurfaceArea } from "./drawPdfVector";

/** Side of a tile in pixels */
export const tileSize = 512;

/** Pixels by which the thinnest lines, and rounding, reach out of a box */
const EDGE = 4;

interface Tile {
  col: number;
  row: number;
}

/** Where a drawing lies: its first tile, and how many there are. */
export interface TileRange {
  left: number;
  top: number;
  cols: number;
  rows: number;
}

/** Draws one area of a surface. The matrix maps units of the page to pixels of the surface. */
export type TileDrawer = (
  context: CanvasRenderingContext2D,
  vector: PdfVector,
  place: { matrix: Matrix2x3; area: SurfaceArea },
) => void;

/**
 * A drawn part of a vector page that is kept. It consists of tiles, so that an edit, or a pan to a
 * new part of the page, draws only those that it concerns. A tile shows what it had until it is
 * drawn anew.
 *
 * Tiles are counted from the origin of the page, as it lies in pixels of this scale.
 */
export class KeptDrawing {
  private readonly context: CanvasRenderingContext2D | null;
  private generation = pdfAssetGeneration();
  private readonly stale = new Set<number>();

  constructor(
    private vector: PdfVector,
    /** From units of the page to pixels, without its offset */
    readonly scale: readonly [a: number, b: number, c: number, d: number],
    readonly range: TileRange,
    private readonly drawTile: TileDrawer,
    /** That of a drawing that is needed no more: a new one takes the browser long. */
    readonly canvas = document.createElement("canvas"),
  ) {
    const [width, height] = [range.cols * tileSize, range.rows * tileSize];
    if (canvas.width !== width || canvas.height !== height)
      Object.assign(canvas, { width, height });
    this.context = canvas.getContext("2d");
    this.markAllStale();
  }

  /** Whether all is drawn. */
  get isDone(): boolean {
    return this.stale.size === 0;
  }

  isFresh({ col, row }: Tile): boolean {
    const { left, top, cols, rows } = this.range;
    const isHere = col >= left && col < left + cols && row >= top && row < top + rows;
    return isHere && !this.stale.has(this.numberOf({ col, row }));
  }

  /** Goes over to another state of the page. Nothing stays when it is another page altogether. */
  follow(vector: PdfVector): void {
    const generation = pdfAssetGeneration();
    const usesAssets = vector.fonts !== undefined || vector.images !== undefined;
    if (vector !== this.vector) {
      if (arePageStates(this.vector, vector)) {
        for (const box of changedPieceBoxes(this.vector, vector)) this.markStale(box);
      } else {
        this.forget();
      }
      this.vector = vector;
    }
    if (usesAssets && generation !== this.generation) this.markAllStale();
    this.generation = generation;
  }

  /** Takes over what another drawing of the same page and scale has ready. */
  copyFrom(other: KeptDrawing): void {
    const dx = (other.range.left - this.range.left) * tileSize;
    const dy = (other.range.top - this.range.top) * tileSize;
    this.context?.drawImage(other.canvas, dx, dy);
    for (const { col, row, number } of this.tiles()) {
      if (other.isFresh({ col, row })) this.stale.delete(number);
    }
  }

  /** Puts a tile on another surface, in place of what is there. */
  copyTile({ col, row }: Tile, target: CanvasRenderingContext2D, { x, y }: Point): void {
    const side = tileSize;
    const [fromX, fromY] = [(col - this.range.left) * side, (row - this.range.top) * side];
    target.clearRect(x, y, side, side);
    target.drawImage(this.canvas, fromX, fromY, side, side, x, y, side, side);
  }

  /** Draws tiles until the time is up, those nearest to a place first. True when all is drawn. */
  drawUntil(deadline: number, nearest: Tile): boolean {
    const distance = ({ col, row }: Tile) => Math.hypot(col - nearest.col, row - nearest.row);
    const waiting = this.tiles()
      .filter(({ number }) => this.stale.has(number))
      .sort((a, b) => distance(a) - distance(b));
    for (const tile of waiting) {
      this.renew(tile);
      this.stale.delete(tile.number);
      if (performance.now() >= deadline) break;
    }
    return this.isDone;
  }

  private renew({ col, row }: Tile): void {
    if (!this.context) return;
    const { left, top } = this.range;
    const [x, y] = [(col - left) * tileSize, (row - top) * tileSize];
    this.context.clearRect(x, y, tileSize, tileSize);
    const area = { x, y, w: tileSize, h: tileSize };
    this.drawTile(this.context, this.vector, { matrix: this.matrix, area });
  }

  /** From units of the page to pixels of this drawing */
  private get matrix(): Matrix2x3 {
    return [...this.scale, -this.range.left * tileSize, -this.range.top * tileSize];
  }

  private forget(): void {
    this.context?.clearRect(0, 0, this.canvas.width, this.canvas.height);
    this.markAllStale();
  }

  private markAllStale(): void {
    for (const { number } of this.tiles()) this.stale.add(number);
  }

  private markStale(box: ContentBox): void {
    const { minX, minY, maxX, maxY } = mappedBox(this.matrix, box);
    for (const { col, row, number } of this.tiles()) {
      const x = (col - this.range.left) * tileSize;
      const y = (row - this.range.top) * tileSize;
      const isBeside = maxX + EDGE < x || minX - EDGE > x + tileSize;
      if (isBeside || maxY + EDGE < y || minY - EDGE > y + tileSize) continue;
      this.stale.add(number);
    }
  }

  private tiles(): (Tile & { number: number })[] {
    const { left, top, cols, rows } = this.range;
    return Array.from({ length: cols * rows }, (_, number) => ({
      number,
      col: left + (number % cols),
      row: top + Math.floor(number / cols),
    }));
  }

  private numberOf({ col, row }: Tile): number {
    return (row - this.range.top) * this.range.cols + col - this.range.left;
  }
}
