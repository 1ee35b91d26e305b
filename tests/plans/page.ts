/** Imports a plan and compares it with the picture that another reader makes of it. */
import type { DxfUnderlay, PdfVector } from "../../src/foundations/model/scene";
import { isTextPiece, readTextPiece } from "../../src/physical/model/pdf/pdfVector";
import { readDxfFile } from "../../src/physical/services/dxfFiles";
import { registerPdfFonts, requestAllPdfImages } from "../../src/physical/services/pdfAssets";
import { PdfFile } from "../../src/physical/services/pdfFiles";
import { importNotes } from "../../src/physical/views/background/backgroundImport";
import { drawPdfVector } from "../../src/physical/views/background/drawPdfVector";

export interface ComparedPlan {
  texts: string[];
  notes: string[];
  /** How much the place looks different where both differ most: 0 for the same, 1 for black on white */
  difference: number;
}

declare global {
  interface Window {
    comparePlan(pdf: string, picture: string): Promise<ComparedPlan>;
    /** The picture shows 200 by 100 drawing units. */
    compareDrawing(dxf: string, picture: string): Promise<Omit<ComparedPlan, "texts">>;
  }
}

/** In pixels of the picture, which has two for each point */
const CELL = 4;
/**
 * Also in pixels, and a multiple of CELL, so that a place holds whole cells: 32 / 4 = 8 on a side,
 * 64 in it.
 */
const PLACE = 32;

// Draws the first page of the PDF at the picture's own size and sets the two side by side. The
// picture is decoded first because its width and height decide the size of our canvas. A page that
// was not imported as vectors ends in an error, since there would be nothing to draw.
window.comparePlan = async (pdf, picture) => {
  const theirs = await decoded(picture);
  const file = await PdfFile.open("Plan.pdf", bytesOf(pdf), new AbortController().signal);
  const page = await file.importPage(0);
  const vector = page.underlay?.kind === "pdfVector" && page.underlay.pdfVector;
  if (!vector) throw new Error(`The page became a ${page.kind}.`);
  const ours = emptyPage(theirs);
  await drawPage(ours, vector);
  return {
    texts: vector.pieces.filter(isTextPiece).map((piece) => readTextPiece(piece).str),
    notes: importNotes([page], file),
    difference: largestDifference(ours, theirs),
  };
};

window.compareDrawing = async (dxf, picture) => {
  const theirs = await decoded(picture);
  const file = new File([bytesOf(dxf)], "Plan.dxf");
  const { underlay, note } = await readDxfFile(file, new AbortController().signal);
  const ours = emptyPage(theirs);
  drawLines(ours, underlay);
  return { notes: note ? [note] : [], difference: largestDifference(ours, theirs) };
};

/**
 * `atob` gives one letter for one byte, with codes from 0 to 255, so the letter codes are the
 * bytes themselves.
 */
const bytesOf = (base64: string) => Uint8Array.from(atob(base64), (letter) => letter.charCodeAt(0));

async function decoded(picture: string): Promise<HTMLImageElement> {
  const image = new Image();
  image.src = `data:image/png;base64,${picture}`;
  // Until the picture is decoded, its natural size can't be relied on and `drawImage` may draw
  // nothing.
  await image.decode();
  return image;
}

/** White, and as large as the picture */
function emptyPage({ naturalWidth: width, naturalHeight: height }: HTMLImageElement) {
  const canvas = Object.assign(document.createElement("canvas"), { width, height });
  const context = canvas.getContext("2d") as CanvasRenderingContext2D;
  // A new canvas is transparent black and would read as 0 in the three colours. Without the white
  // ground, empty paper would count as fully different from a white picture.
  context.fillStyle = "#ffffff";
  context.fillRect(0, 0, width, height);
  return context;
}

function drawLines(context: CanvasRenderingContext2D, { vectors, hiddenLayers }: DxfUnderlay) {
  const { width, height } = context.canvas;
  const scale = width / 200;
  context.lineWidth = 1.5;
  for (const { layer, points } of vectors) {
    if (hiddenLayers?.includes(layer)) continue;
    context.beginPath();
    // Drawing units count upwards and canvas pixels downwards. On a picture of 400 by 200 pixels
    // the scale is 2, so y = 0 lands on 200 and y = 100 on 0. After `beginPath` the first `lineTo`
    // merely sets the starting point.
    for (const { x, y } of points) context.lineTo(x * scale, height - y * scale);
    context.stroke();
  }
}

async function drawPage(context: CanvasRenderingContext2D, vector: PdfVector): Promise<void> {
  // Fonts are registered before the wait, since a `ready` taken earlier could already be settled
  // without them.
  registerPdfFonts(vector);
  requestAllPdfImages(vector);
  await document.fonts.ready;
  const { width, height } = context.canvas;
  const scale = width / vector.width;
  drawPdfVector(context, vector, {
    matrix: [scale, 0, 0, -scale, 0, height],
    thinnestLine: 0.75,
    area: { x: 0, y: 0, w: width, h: height },
  });
}

/** Readers smooth letters in ways of their own: what counts is how dark each small cell is. */
function cellsOf(picture: CanvasImageSource, width: number, height: number): ImageData {
  const [columns, rows] = [width / CELL, height / CELL];
  const context = new OffscreenCanvas(columns, rows).getContext("2d");
  if (!context) throw new Error("There is no canvas.");
  context.imageSmoothingQuality = "high";
  context.drawImage(picture, 0, 0, columns, rows);
  return context.getImageData(0, 0, columns, rows);
}

/**
 * Adds up the differences of the cells place by place and returns the worst place, so that one
 * wrong spot isn't thinned out by a large white sheet. Black on white gives 64 cells × 3 colours ×
 * 1, divided by 3 × 8 × 8, which is 1.
 */
function largestDifference(page: CanvasRenderingContext2D, picture: HTMLImageElement): number {
  const { width, height } = page.canvas;
  const ours = cellsOf(page.canvas, width, height);
  const theirs = cellsOf(picture, width, height);
  const side = PLACE / CELL;
  const sums = new Map<string, number>();
  for (let i = 0; i < ours.data.length; i++) {
    // Four bytes make a cell. In a picture 100 cells wide, byte 3245 belongs to cell 811, in
    // column 11 and row 8, and so to place 1,1.
    const cell = Math.floor(i / 4);
    const place = [cell % ours.width, Math.floor(cell / ours.width)].map((n) =>
      Math.floor(n / side),
    );
    const difference = Math.abs((ours.data[i] ?? 0) - (theirs.data[i] ?? 0)) / 255;
    const key = place.join();
    // The divisor counts three colours: between opaque pictures the fourth byte, alpha, adds
    // nothing. A place cut off by the picture's edge has the same divisor, so it can't reach 1.
    sums.set(key, (sums.get(key) ?? 0) + difference / (3 * side * side));
  }
  return Math.max(...sums.values());
}
