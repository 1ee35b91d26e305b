/** Imports a page and compares it with the picture that another reader makes of it. */
import type { PdfVector } from "../../src/foundations/model/scene";
import { isTextPiece, readTextPiece } from "../../src/physical/model/pdf/pdfVector";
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
  }
}

/** In pixels of the picture, which has two for each point */
const CELL = 4;
const PLACE = 32;

window.comparePlan = async (pdf, picture) => {
  const theirs = new Image();
  theirs.src = `data:image/png;base64,${picture}`;
  await theirs.decode();
  const file = await PdfFile.open(
    "Plan.pdf",
    Uint8Array.from(atob(pdf), (letter) => letter.charCodeAt(0)),
    new AbortController().signal,
  );
  const page = await file.importPage(0);
  const vector = page.underlay?.kind === "pdfVector" && page.underlay.pdfVector;
  if (!vector) throw new Error(`The page became a ${page.kind}.`);
  const { naturalWidth: width, naturalHeight: height } = theirs;
  const ours = await drawn(vector, width, height);
  return {
    texts: vector.pieces.filter(isTextPiece).map((piece) => readTextPiece(piece).str),
    notes: importNotes([page], file),
    difference: largestDifference(cellsOf(ours, width, height), cellsOf(theirs, width, height)),
  };
};

async function drawn(vector: PdfVector, width: number, height: number) {
  registerPdfFonts(vector);
  requestAllPdfImages(vector);
  await document.fonts.ready;
  const canvas = Object.assign(document.createElement("canvas"), { width, height });
  const context = canvas.getContext("2d") as CanvasRenderingContext2D;
  context.fillStyle = "#ffffff";
  context.fillRect(0, 0, width, height);
  const scale = width / vector.width;
  drawPdfVector(context, vector, {
    matrix: [scale, 0, 0, -scale, 0, height],
    thinnestLine: 0.75,
    area: { x: 0, y: 0, w: width, h: height },
  });
  return canvas;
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

function largestDifference(ours: ImageData, theirs: ImageData): number {
  const side = PLACE / CELL;
  const sums = new Map<string, number>();
  for (let i = 0; i < ours.data.length; i++) {
    const cell = Math.floor(i / 4);
    const place = [cell % ours.width, Math.floor(cell / ours.width)].map((n) =>
      Math.floor(n / side),
    );
    const difference = Math.abs((ours.data[i] ?? 0) - (theirs.data[i] ?? 0)) / 255;
    const key = place.join();
    sums.set(key, (sums.get(key) ?? 0) + difference / (3 * side * side));
  }
  return Math.max(...sums.values());
}
