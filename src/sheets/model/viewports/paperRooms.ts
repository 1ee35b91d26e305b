import type { Box } from "../../../foundations/model/geometry/boxes";
import { clamp } from "../../../foundations/model/geometry/clamp";
import { drawingScaleLabel, drawingScales } from "../../../foundations/model/paper/paperScales";
import type { FrameSize } from "../../../foundations/model/paper/viewports";
import type {
  PlanDocument,
  Point,
  Rect4,
  Scene,
  SheetViewport,
} from "../../../foundations/model/scene";
import { hasKnownScale, resolvePlanDocument } from "../../../physical/model/plans/planDocuments";
import {
  documentDrawingScale,
  viewportScaleDocument,
} from "../../../physical/model/walls/drawingScales";
import { paperDrawingAreas } from "../../../titleblocks/model/paperAreas";
import { defaultSheetBook, sheetPaperInches } from "../sheetBook";
import { viewportFrameSize } from "./viewportContent";
import { tagBandHeight, tagPixelInches } from "./viewportTags";

/** Where the paper has room for the frames of drawings, clear of the title block. */

export function areasForDrawings({ sheet, projectName }: Scene): readonly Rect4[] {
  const book = sheet ?? defaultSheetBook(projectName);
  return paperDrawingAreas(book.titleBlock, sheetPaperInches(book));
}

export function paperOf({ sheet, projectName }: Scene): FrameSize {
  return sheetPaperInches(sheet ?? defaultSheetBook(projectName));
}

/** The areas without the band below a frame, in which its tag hangs. */
function roomsForFrames(scene: Scene): readonly Rect4[] {
  const band = tagBandHeight * tagPixelInches;
  return areasForDrawings(scene).map(([left, bottom, right, top]) => [
    left,
    bottom + band,
    right,
    top,
  ]);
}

/** Where a frame stands that may lie beside the paper */
export function placeOnPaper(scene: Scene, { x, y, w, h }: Box): Point {
  const { width, height } = paperOf(scene);
  return { x: clamp(x, 0, width - w), y: clamp(y, 0, height - h) };
}

// ── Scales ───────────────────────────────────────────────────────────────────

/** Paper inches round a drawing that was fitted to the sheet */
const MARGIN = 0.5;
const ROUNDING = 1e-6;

type ChosenScale = Required<Pick<SheetViewport, "scale" | "scaleCustom">>;

/**
 * The scale at which a whole drawing finds room on a sheet: its own one, else the next smaller usual
 * one. Schematics have no true size, and fill the sheet; so does an architect's page without a scale.
 */
export function scaleForPaper(scene: Scene, viewport: SheetViewport): ChosenScale {
  const rooms = roomsForFrames(scene);
  const isUnscaled = unscaledPlan(scene, viewport) !== null;
  const own = isUnscaled ? 1 : ownScale(scene, viewport);
  const sizeAt = (scale: number) => viewportFrameSize(scene, { ...viewport, ...wholeFrame, scale });
  // The labels of a drawing reach further out at a smaller scale: each has a size of its own.
  const isLargeEnough = (scale: number) => {
    const { width, height } = sizeAt(scale);
    return rooms.some(
      ([left, bottom, right, top]) =>
        width <= right - left + ROUNDING && height <= top - bottom + ROUNDING,
    );
  };
  if (!isUnscaled && isLargeEnough(own)) return { scale: own, scaleCustom: false };
  const usual =
    viewport.view === "schematic" || isUnscaled
      ? undefined
      : drawingScales.find(({ scale }) => scale > own && isLargeEnough(scale));
  if (usual) return { scale: usual.scale, scaleCustom: false };

  const { width, height } = sizeAt(own);
  const excess = rooms.map(([left, bottom, right, top]) =>
    Math.max(width / (right - left - 2 * MARGIN), height / (top - bottom - 2 * MARGIN)),
  );
  return { scale: own * Math.min(...excess), scaleCustom: true };
}

/** A frame without a size and middle of its own has those of its drawing, whatever becomes of it. */
export const wholeFrame = {
  wholeDrawing: true,
  cropInsets: undefined,
  frameWidth: undefined,
  frameHeight: undefined,
  contentCenter: undefined,
} satisfies Partial<SheetViewport>;

/** For the user, when a drawing got another scale than its own; null for one that has none. */
export function smallerScaleText(scene: Scene, viewport: SheetViewport): string | null {
  const plan = unscaledPlan(scene, viewport);
  if (plan) return `“${plan.name}” has no scale yet. Choose it on the plan, and then here.`;
  const own = ownScale(scene, viewport);
  if (viewport.view === "schematic" || viewport.scale === own) return null;
  const [wanted, shown] = [own, viewport.scale].map(drawingScaleLabel);
  return `At ${wanted} this drawing is larger than the sheet. It is shown at ${shown}.`;
}

/** The plan of a viewport whose background is still as large as its paper */
function unscaledPlan(scene: Scene, viewport: SheetViewport): PlanDocument | null {
  const { view, planDocumentId } = viewport;
  const plan = view === "plan" ? resolvePlanDocument(scene, planDocumentId) : null;
  return hasKnownScale(plan) ? null : plan;
}

function ownScale(scene: Scene, viewport: SheetViewport): number {
  return documentDrawingScale(scene, viewportScaleDocument(scene, viewport));
}
