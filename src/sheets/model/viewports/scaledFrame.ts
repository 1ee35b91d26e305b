import { hasCropInsets, viewportNaturalSize } from "../../../foundations/model/paper/viewports";
import type { Scene, SheetViewport } from "../../../foundations/model/scene";
import { paperDrawingArea } from "../../../titleblocks/model/stretchMap";
import { defaultSheetBook, sheetPaperInches } from "../sheetBook";
import { viewportContentBounds } from "./viewportContent";
import { tagBandHeight, tagPixelInches } from "./viewportTags";
import { viewportFrame } from "./viewportViewModel";

type ViewportScale = Pick<SheetViewport, "scale" | "scaleCustom">;

/**
 * What a new scale changes in a viewport. A frame that goes round its whole drawing still does so
 * afterwards, as long as the sheet has room for it. Any other frame shows a part of the drawing on
 * purpose, and stays.
 */
export function viewportAtScale(
  scene: Scene,
  viewport: SheetViewport,
  scale: ViewportScale,
): Partial<SheetViewport> {
  if (!isRoundWholeDrawing(scene, viewport)) return scale;
  // Texts keep their size on paper, so that labels reach further out at a smaller scale.
  const bounds = viewportContentBounds(scene, { ...viewport, ...scale });
  const { width, height } = viewportNaturalSize(bounds, scale.scale);

  const book = scene.sheet ?? defaultSheetBook(scene.projectName);
  const [left, bottom, right, top] = paperDrawingArea(book.titleBlock, sheetPaperInches(book));
  const lowest = bottom + tagBandHeight * tagPixelInches;
  if (width > right - left || height > top - lowest) return scale;

  return {
    ...scale,
    x: Math.min(viewport.x, right - width),
    y: Math.min(viewport.y, top - height),
    // A frame without a size of its own has that of its drawing anyway.
    frameWidth: viewport.frameWidth && width,
    frameHeight: viewport.frameHeight && height,
    contentCenter: undefined,
  };
}

/** Of the drawing's size: as much may be cut off or left over unnoticed. */
const UNNOTICED = 0.02;

function isRoundWholeDrawing(scene: Scene, viewport: SheetViewport): boolean {
  if (hasCropInsets(viewport.cropInsets)) return false;
  const drawing = viewportContentBounds(scene, viewport);
  const { printedBounds: shown } = viewportFrame(scene, viewport);
  const isNear = (a: number, b: number, length: number) => Math.abs(a - b) <= UNNOTICED * length;
  const width = drawing.maxU - drawing.minU;
  const height = drawing.maxV - drawing.minV;
  return (
    isNear(shown.minU, drawing.minU, width) &&
    isNear(shown.maxU, drawing.maxU, width) &&
    isNear(shown.minV, drawing.minV, height) &&
    isNear(shown.maxV, drawing.maxV, height)
  );
}
