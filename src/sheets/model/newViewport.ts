/*
 * Builds the record of a viewport that is about to be placed on the active sheet page. The request
 * is first resolved to a drawing and its current version; then a scale is chosen for the paper,
 * and the frame is measured at that scale. Only with that size can a place be found, either round
 * the point of a drop or in a free slot. The record is returned, and putting it on the page is
 * left to the caller.
 */
import { viewTitles } from "../../foundations/model/canvas/viewKinds";
import { nextViewportSlot } from "../../foundations/model/paper/freeSlots";
import type { Id, Point, Scene, SheetViewport } from "../../foundations/model/scene";
import { resolvePlanDocument } from "../../physical/model/plans/planDocuments";
import { resolveWallElevation } from "../../physical/model/walls/wallElevations";
import { findWallTag } from "../../physical/model/wallTags/wallTags";
import { plateOfViewport } from "../../plates/model/plateVersions";
import {
  schematicPageById,
  schematicPageForSheet,
} from "../../schematic/model/pages/schematicPages";
import { sheetItemBoxes } from "./itemBoxes";
import { defaultSheetBook } from "./sheetBook";
import { activeSheetPage } from "./sheetPages";
import { areasForDrawings, placeOnPaper, scaleForPaper } from "./viewports/paperRooms";
import { viewportFrameSize } from "./viewports/viewportContent";
import { defaultViewportBorder } from "./viewports/viewportStyle";
import { nextFreeTagNumber } from "./viewports/viewportTags";

/**
 * The kind of document that documentId names depends on view: a schematic page, a plan, a plate or
 * a wall elevation.
 */
export interface NewViewport {
  view: SheetViewport["view"];
  /** The drawing to show; without one, the active drawing of its kind. */
  documentId?: Id;
  /** The wall tag on a plan that an elevation or section is to follow. */
  planWallTagId?: Id;
  /** Inches of paper; without it the viewport takes the next free place of the page. */
  center?: Point;
}

/** A viewport as it comes onto the active sheet page: the whole drawing, true to scale. */
export function newSheetViewport(scene: Scene, id: Id, request: NewViewport): SheetViewport {
  const { view, center } = request;
  // A scene without sheets is measured against a default book, which is not stored in the scene
  // here.
  const book = scene.sheet ?? defaultSheetBook(scene.projectName);
  const page = activeSheetPage(book);
  // Set before the scale is chosen, since the scale and the size are both worked out from this
  // record.
  const drawing = { ...shownDrawing(scene, request), wholeDrawing: true };
  // Place and scale are provisional: the scale is replaced next, the place once the size is known.
  const shown = { id, view, x: 0, y: 0, scale: 1, ...drawing };
  const { scale, scaleCustom } = scaleForPaper(scene, shown);
  const viewport = { ...shown, scale, ...(scaleCustom && { scaleCustom }) };

  // Has to follow the choice of scale, as the same drawing takes less paper at a larger scale
  // number.
  const size = viewportFrameSize(scene, viewport);
  const { width: w, height: h } = size;
  // A point with NaN or an infinite coordinate counts as no drop, and the viewport goes to a free
  // slot instead.
  const isDropped = center && Number.isFinite(center.x) && Number.isFinite(center.y);
  // Markup and separate tags do not block a slot. Viewports do, including the band of their own
  // tag, and so do tables.
  const taken = page ? sheetItemBoxes(scene, page).filter(({ kind }) => kind !== "mark") : [];
  // A drop gives the middle, while x and y are the lower left corner: a frame of 4 by 2 dropped at
  // (10, 6) asks for (8, 5). The place is spread after the viewport so that it replaces the
  // provisional zeros.
  return {
    ...viewport,
    ...(isDropped
      ? placeOnPaper(scene, { x: center.x - w / 2, y: center.y - h / 2, w, h })
      : nextViewportSlot({ areas: areasForDrawings(scene), size, taken })),
    tag: nextFreeTagNumber(page ? [...page.viewports, ...page.tags] : []),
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
    | "wholeWall"
    | "schematicDocumentId"
    | "wallplateId"
    | "pinnedVersionId"
  >
>;

/**
 * Pins the version that is current now, next to the id of the drawing. When nothing is found the
 * result is empty, and the viewport is still made, without a drawing.
 */
function shownDrawing(
  scene: Scene,
  { view, documentId, planWallTagId }: NewViewport,
): ShownDrawing {
  switch (view) {
    case "schematic": {
      // An id that matches no page is treated like a missing one.
      const page = schematicPageById(scene, documentId) ?? schematicPageForSheet(scene);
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
    case "elevation":
    case "section": {
      const tag = findWallTag(scene, planWallTagId)?.tag;
      // The wall of a tag that was found goes before documentId, which counts only when there is
      // no tag or the tag names no wall.
      const elevation = resolveWallElevation(scene, tag?.wallElevationId ?? documentId);
      if (!elevation) return {};
      const { id: wallElevationId, currentVersionId: pinnedVersionId } = elevation;
      // Either the viewport follows a tag or it shows the whole wall; the two fields are not set
      // together.
      const part = tag ? { planWallTagId: tag.id } : { wholeWall: true };
      return { wallElevationId, pinnedVersionId, ...part };
    }
  }
}
