import { viewTitles } from "../../foundations/model/canvas/viewState";
import type { Box } from "../../foundations/model/geometry/boxResize";
import {
  type FrameSize,
  namedDrawingId,
  nextViewportSlot,
  viewportNaturalSize,
} from "../../foundations/model/paper/viewports";
import type { Id, Point, Scene, SheetBook, SheetViewport } from "../../foundations/model/scene";
import { resolvePlanDocument } from "../../physical/model/plans/planDocuments";
import { documentDrawingScale } from "../../physical/model/walls/drawingScales";
import { resolveWallElevation } from "../../physical/model/walls/wallElevations";
import { findWallTag } from "../../physical/model/walls/wallTags";
import { plateOfViewport } from "../../plates/model/plateVersions";
import { paperDrawingArea } from "../../titleblocks/model/stretchMap";
import { sheetAlignBoxes } from "./alignPage";
import { defaultSheetBook, sheetPaperInches } from "./sheetBook";
import { activeSheetPage } from "./sheetPages";
import { viewportContentBounds } from "./viewports/viewportContent";
import { defaultViewportBorder } from "./viewports/viewportStyle";
import { nextFreeTagNumber } from "./viewports/viewportTags";

export interface NewViewport {
  view: SheetViewport["view"];
  /** The drawing to show; without one, the active drawing of its kind. */
  documentId?: Id;
  /** The wall tag on a plan that an elevation or section is to follow. */
  planWallTagId?: Id;
  /** Inches of paper; without it the viewport takes the next free place of the page. */
  center?: Point;
}

/** A viewport as it comes onto the active sheet page: true to scale, and not too large for it. */
export function newSheetViewport(scene: Scene, id: Id, request: NewViewport): SheetViewport {
  const { view, center } = request;
  const book = scene.sheet ?? defaultSheetBook(scene.projectName);
  const viewport: SheetViewport = {
    id,
    view,
    x: 0,
    y: 0,
    scale: 1,
    ...shownDrawing(scene, request),
  };
  viewport.scale = documentDrawingScale(scene, { kind: view, id: namedDrawingId(viewport) });

  const page = activeSheetPage(book);
  const natural = viewportNaturalSize(viewportContentBounds(scene, viewport), viewport.scale);
  const largest = largestNewFrame(book);
  const excess = Math.max(natural.width / largest.width, natural.height / largest.height);
  // A schematic has no true size: it is rather made smaller than cut off.
  const shrink = view === "schematic" && excess > 1 ? excess : 1;
  const frame = {
    width: Math.min(natural.width / shrink, largest.width),
    height: Math.min(natural.height / shrink, largest.height),
  };
  return {
    ...viewport,
    ...placeOnPaper(book, frame, { center, taken: page ? sheetAlignBoxes(scene, page) : [] }),
    ...(shrink > 1 && { scale: viewport.scale * shrink, scaleCustom: true }),
    // Without a size of its own, the frame of a whole drawing goes on growing with it.
    ...(excess > shrink && { frameWidth: frame.width, frameHeight: frame.height }),
    tag: nextFreeTagNumber(page?.viewports ?? []),
    title: viewTitles[view],
    ...defaultViewportBorder,
  };
}

// ── What it shows ────────────────────────────────────────────────────────────

type ShownDrawing = Partial<
  Pick<
    SheetViewport,
    | "planDocumentId"
    | "wallElevationId"
    | "planWallTagId"
    | "schematicDocumentId"
    | "wallplateId"
    | "pinnedVersionId"
  >
>;

function shownDrawing(
  scene: Scene,
  { view, documentId, planWallTagId }: NewViewport,
): ShownDrawing {
  switch (view) {
    case "schematic": {
      const page = scene.schematic;
      return page ? { schematicDocumentId: page.id, pinnedVersionId: page.currentVersionId } : {};
    }
    case "plan": {
      const plan = resolvePlanDocument(scene, documentId);
      return plan ? { planDocumentId: plan.id, pinnedVersionId: plan.currentVersionId } : {};
    }
    case "plate": {
      const plate = plateOfViewport(scene, { wallplateId: documentId });
      return plate ? { wallplateId: plate.id, pinnedVersionId: plate.currentVersionId } : {};
    }
    default: {
      const tag = findWallTag(scene, planWallTagId)?.tag;
      const elevation = resolveWallElevation(scene, tag?.wallElevationId ?? documentId);
      if (!elevation) return {};
      const { id: wallElevationId, currentVersionId: pinnedVersionId } = elevation;
      return { wallElevationId, pinnedVersionId, ...(tag && { planWallTagId: tag.id }) };
    }
  }
}

// ── Where it goes ────────────────────────────────────────────────────────────

/** A new frame takes no more than about half of the page each way, so that others find room. */
const WIDTH_SHARE = 0.45;
const HEIGHT_SHARE = 0.55;

function largestNewFrame(book: SheetBook): FrameSize {
  const { width, height } = drawingArea(book);
  return { width: WIDTH_SHARE * width, height: HEIGHT_SHARE * Math.max(1, height - 1) };
}

function placeOnPaper(
  book: SheetBook,
  frame: FrameSize,
  { center, taken }: { center: Point | undefined; taken: readonly Box[] },
): Point {
  if (center && Number.isFinite(center.x) && Number.isFinite(center.y)) {
    const paper = sheetPaperInches(book);
    return {
      x: within(center.x - frame.width / 2, paper.width - frame.width),
      y: within(center.y - frame.height / 2, paper.height - frame.height),
    };
  }
  const { left, bottom, ...area } = drawingArea(book);
  const inArea = taken.map((box) => ({ ...box, x: box.x - left, y: box.y - bottom }));
  const slot = nextViewportSlot(area, frame, inArea);
  return { x: left + slot.x, y: bottom + slot.y };
}

/** What the title block leaves of the paper */
function drawingArea(book: SheetBook): FrameSize & { left: number; bottom: number } {
  const [left, bottom, right, top] = paperDrawingArea(book.titleBlock, sheetPaperInches(book));
  return { left, bottom, width: right - left, height: top - bottom };
}

function within(start: number, max: number): number {
  return Math.min(Math.max(0, start), Math.max(0, max));
}
