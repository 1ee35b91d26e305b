import { isWallView } from "../../foundations/model/canvas/viewKinds";
import { isPaperSizeId, paperDimensions } from "../../foundations/model/paper/paperSizes";
import { forEachSheetViewport } from "../../foundations/model/paper/sheetViewports";
import type { FrameSize } from "../../foundations/model/paper/viewports";
import type { PaperSizeId, Scene, SheetBook, SheetTitleBlock } from "../../foundations/model/scene";
import { wallElevationById } from "../../physical/model/walls/wallElevations";
import { findWallTagOfAnyVersion } from "../../physical/model/wallTags/wallTags";
import {
  defaultTitleBlock,
  titleBlockHeightForPaper,
} from "../../titleblocks/model/titleBlockDefaults";
import { createSheetPage, sheetVersions } from "./sheetPages";

/**
 * Sheets: what goes out. Pages of paper show the other drawings at scale, each pinned to a version,
 * with tables and notes beside them.
 */

/** A sheet set with one empty page. */
export function defaultSheetBook(projectName: string | undefined): SheetBook {
  const page = createSheetPage("AV100");
  return {
    pageSize: "ARCH-C",
    orientation: "landscape",
    pages: [page],
    activePageId: page.id,
    titleBlock: defaultTitleBlock(projectName, "ARCH-C"),
  };
}

/** The paper of all pages. A file from elsewhere may name a size that nobody here knows. */
export function sheetPaperInches({
  pageSize,
  orientation,
}: Pick<SheetBook, "pageSize" | "orientation">): FrameSize {
  const isKnown =
    isPaperSizeId(pageSize) && (orientation === "landscape" || orientation === "portrait");
  return isKnown ? paperDimensions(pageSize, orientation) : { width: 11, height: 8.5 };
}

/** The sheet set of a scene that is being edited, in order. Every edit of a sheet begins with it. */
export function ensureSheetBook(scene: Scene): SheetBook {
  scene.sheet = normalizeSheetBook(scene.sheet, scene.projectName);
  return scene.sheet;
}

/** Fills in whatever a stored sheet set lacks, in place; makes a new one when there is none. */
export function normalizeSheetBook(
  book: SheetBook | undefined,
  projectName: string | undefined,
): SheetBook {
  if (!book) return defaultSheetBook(projectName);
  // Before there were pages, the viewports stood in the sheet set itself.
  if (!book.pages?.length) book.pages = [createSheetPage("AV100", book.viewports)];
  delete book.viewports;
  for (const page of book.pages) sheetVersions.store(page);
  if (!book.pages.some((page) => page.id === book.activePageId)) {
    book.activePageId = book.pages[0]?.id ?? "";
  }
  book.titleBlock = completeTitleBlock(book.titleBlock, projectName, book.pageSize);
  return book;
}

function completeTitleBlock(
  stored: SheetTitleBlock | undefined,
  projectName: string | undefined,
  pageSize: PaperSizeId,
): SheetTitleBlock {
  const defaults = defaultTitleBlock(projectName, pageSize);
  if (!stored) return defaults;
  // In place: a title block that lacks nothing stays the same record, and is not drawn again.
  Object.assign(stored, { ...defaults, ...stored });
  stored.height = presentHeight(stored.height, pageSize) ?? defaults.height;
  stored.placement ??= defaults.placement;
  stored.projectName ||= defaults.projectName;
  return stored;
}

/** The heights that title blocks had by default in earlier releases */
const formerHeights: Partial<Record<PaperSizeId, number>> = {
  "ARCH-D": 2.15,
  "ARCH-C": 2.15,
  TABLOID: 1.85,
  LETTER: 1.5,
};

/** A title block that still has the former default height gets the present one. */
function presentHeight(height: number | undefined, pageSize: PaperSizeId): number | undefined {
  const former = formerHeights[pageSize];
  const isFormer =
    height !== undefined && former !== undefined && Math.abs(height - former) <= 0.01;
  return isFormer ? titleBlockHeightForPaper(pageSize) : height;
}

/**
 * Viewports that follow a wall tag: the tag may be gone, or may show another elevation by now. Run on
 * every loaded scene.
 */
export function repairViewportWallTagLinks(scene: Scene): void {
  forEachSheetViewport(scene, (viewport) => {
    if (!viewport.planWallTagId) return;
    const tag = isWallView(viewport.view)
      ? findWallTagOfAnyVersion(scene, viewport.planWallTagId)
      : undefined;
    if (!tag) {
      delete viewport.planWallTagId;
    } else if (viewport.wallElevationId !== tag.wallElevationId) {
      viewport.wallElevationId = tag.wallElevationId;
      const elevation = wallElevationById(scene, tag.wallElevationId);
      if (elevation) viewport.pinnedVersionId = elevation.currentVersionId;
      else delete viewport.pinnedVersionId;
    }
  });
}
