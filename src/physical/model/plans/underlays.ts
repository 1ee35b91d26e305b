import { oncePerRecord } from "../../../foundations/model/editing/keptValues";
import { clamp } from "../../../foundations/model/geometry/clamp";
import { pointBounds } from "../../../foundations/model/geometry/planeGeometry";
import type {
  Annotation,
  DxfUnderlay,
  PdfUnderlay,
  PdfVector,
  PlanUnderlay,
  RasterPage,
  RasterUnderlay,
  UnderlayTransform,
  UvBounds,
  UvPoint,
} from "../../../foundations/model/scene";
import { pointsPerInch } from "../../../foundations/model/text/textSizes";
import type { ContentBox } from "../pdf/pdfBoxes";
import { emptyBounds, extendBounds, isEmptyBounds } from "../render/viewExtents";
import {
  rasterPageMedia,
  scaleTransformAboutCentre,
  trueSizeTransform,
  type UnderlayMedia,
  underlayToPlan,
  unscaledUnderlayScales,
} from "./underlayTransforms";

/** The background of a plan that has none: a line drawing without lines. */
export function blankUnderlay(sourceName = "Blank plan"): PlanUnderlay {
  return {
    kind: "dxf",
    vectors: [],
    transform: { scale: 1, rotationDeg: 0, originX: 0, originY: 0 },
    opacity: 0.55,
    visible: true,
    locked: false,
    sourceName,
  };
}

export function rasterPageUnderlay(
  page: RasterPage,
  sourceName: string | undefined,
  opacity = 0.55,
): RasterUnderlay {
  const underlay: RasterUnderlay = {
    kind: "raster",
    pages: [page],
    activePage: 0,
    transform: page.transform,
    opacity,
    visible: true,
    locked: true,
    sourceName,
  };
  mirrorActiveRasterPage(underlay);
  return underlay;
}

/** A new vector background: one inch of its paper is one plan inch. */
export function vectorPageUnderlay(pdfVector: PdfVector, sourceName: string): PlanUnderlay {
  const scale = 1 / (pdfVector.unitsPerPt * pointsPerInch);
  return {
    kind: "pdfVector",
    pdfVector,
    transform: { scale, rotationDeg: 0, originX: 0, originY: 0 },
    opacity: 0.45,
    visible: true,
    locked: true,
    sourceName,
    pageIndex: pdfVector.pageIndex,
  };
}

/** A page whose lines, texts and pictures can be edited one by one. */
export type VectorUnderlay = PdfUnderlay & { pdfVector: PdfVector };

export function isVectorUnderlay(
  underlay: PlanUnderlay | null | undefined,
): underlay is VectorUnderlay {
  return underlay?.kind === "pdfVector" && underlay.pdfVector !== undefined;
}

export function underlayHasContent(underlay: PlanUnderlay | undefined): boolean {
  switch (underlay?.kind) {
    case "pdfVector":
      return underlay.pdfVector !== undefined;
    case "raster":
      return Boolean(underlay.imageDataUrl || underlay.pages?.some((page) => page.imageDataUrl));
    case "dxf":
      return underlay.vectors?.length > 0;
    default:
      return false;
  }
}

export function clampPageIndex(index: number, pageCount: number): number {
  return pageCount > 0 ? clamp(index, 0, pageCount - 1) : 0;
}

/** Files of the first releases know only one picture: its fields stand on the underlay itself. */
function mirrorActiveRasterPage(underlay: RasterUnderlay): void {
  const page = underlay.pages?.[clampPageIndex(underlay.activePage ?? 0, underlay.pages.length)];
  if (!page) return;
  underlay.imageDataUrl = page.imageDataUrl;
  underlay.imageWidth = page.imageWidth;
  underlay.imageHeight = page.imageHeight;
  underlay.transform = page.transform;
  underlay.pageIndex = page.pageIndex;
}

/** Moves the background; its active page, when it has pages, moves with it. */
export function setUnderlayTransform(underlay: PlanUnderlay, transform: UnderlayTransform): void {
  underlay.transform = transform;
  if (underlay.kind !== "raster" || !underlay.pages?.length) return;
  const index = clampPageIndex(underlay.activePage ?? 0, underlay.pages.length);
  underlay.pages = underlay.pages.map((page, i) => (i === index ? { ...page, transform } : page));
}

export function activeRasterPage(underlay: PlanUnderlay): RasterPage | null {
  if (underlay.kind !== "raster") return null;
  if (underlay.pages?.length) {
    return underlay.pages[clampPageIndex(underlay.activePage ?? 0, underlay.pages.length)] ?? null;
  }
  const { imageDataUrl, imageWidth, imageHeight, pageIndex = 0, transform } = underlay;
  if (!imageDataUrl || !imageWidth || !imageHeight) return null;
  return { pageIndex, imageDataUrl, imageWidth, imageHeight, transform };
}

/**
 * A copy of a picture background with its pages as a list and its active page mirrored. Every
 * other background comes back as it is.
 */
export function normalizeUnderlay(underlay: PlanUnderlay): PlanUnderlay {
  const page = activeRasterPage(underlay);
  if (underlay.kind !== "raster" || !page) return underlay;
  const pages = underlay.pages?.length ? underlay.pages : [page];
  const normalized: RasterUnderlay = {
    ...underlay,
    pages,
    activePage: clampPageIndex(underlay.activePage ?? 0, pages.length),
  };
  mirrorActiveRasterPage(normalized);
  return normalized;
}

/**
 * The PDF page or picture behind a background; nothing behind a line drawing. A page that was
 * removed leaves its empty paper.
 */
export function underlayMedia(underlay: PlanUnderlay): UnderlayMedia | null {
  if (underlay.kind === "dxf" && underlay.removed?.kind === "page") {
    const { maxX: width, maxY: height } = underlay.removed;
    const { transform } = underlay;
    return { width, height, mediaWidthIn: width, mediaHeightIn: height, transform };
  }
  if (isVectorUnderlay(underlay)) {
    const { width, height, unitsPerPt } = underlay.pdfVector;
    const unitsPerInch = unitsPerPt * pointsPerInch;
    return {
      width,
      height,
      mediaWidthIn: width / unitsPerInch,
      mediaHeightIn: height / unitsPerInch,
      transform: underlay.transform,
    };
  }
  const page = activeRasterPage(underlay);
  return page && rasterPageMedia(page);
}

/** Whether a page or picture still has the scale that its import gave it. */
export function hasImportScale(underlay: PlanUnderlay): boolean {
  const media = underlayHasContent(underlay) && underlayMedia(underlay);
  if (!media) return false;
  const { scale } = media.transform;
  return unscaledUnderlayScales(media).some((known) => Math.abs(scale - known) <= known * 1e-6);
}

/** A copy at true paper size or, when the plan has a drawing scale, at that scale. */
export function underlayAtPaperScale(underlay: PlanUnderlay, drawingScale?: number): PlanUnderlay {
  const normalized = normalizeUnderlay(underlay);
  const media = underlayMedia(normalized);
  const trueSize = media && trueSizeTransform(media);
  if (!media?.mediaWidthIn || !trueSize) return normalized;

  const size = { width: media.width, height: media.height, mediaWidthIn: media.mediaWidthIn };
  const placed = { ...normalized };
  setUnderlayTransform(
    placed,
    drawingScale ? scaleTransformAboutCentre(trueSize, size, drawingScale) : trueSize,
  );
  return placed;
}

interface NativeBounds extends ContentBox {
  transform: UnderlayTransform;
}

/** The box of a background in its own units, hidden layers included. */
export function underlayNativeBounds(underlay: PlanUnderlay): NativeBounds | null {
  const media = underlayMedia(underlay);
  if (media) {
    return { minX: 0, minY: 0, maxX: media.width, maxY: media.height, transform: media.transform };
  }
  const box = underlay.kind === "dxf" ? drawingBox(underlay.vectors) : null;
  return box && { ...box, transform: underlay.transform };
}

/** The box of what a background shows on its plan; nothing when it is hidden or empty. */
export function underlayWorldBounds(underlay: PlanUnderlay): UvBounds | null {
  if (underlay.visible === false) return null;
  const media = underlayMedia(underlay);
  if (!media) return underlay.kind === "dxf" ? shownDrawingBounds(underlay) : null;
  const { width, height, transform } = media;
  return pointBounds([
    underlayToPlan(transform, 0, 0),
    underlayToPlan(transform, width, 0),
    underlayToPlan(transform, width, height),
    underlayToPlan(transform, 0, height),
  ]);
}

// A line drawing may have a million points, and views ask for its extent on every pointer move.

type DxfVectors = DxfUnderlay["vectors"];

const drawingBox = oncePerRecord((vectors: DxfVectors): ContentBox | null => {
  const box = { minX: Infinity, minY: Infinity, maxX: -Infinity, maxY: -Infinity };
  for (const { points } of vectors) {
    for (const { x, y } of points) {
      box.minX = Math.min(box.minX, x);
      box.minY = Math.min(box.minY, y);
      box.maxX = Math.max(box.maxX, x);
      box.maxY = Math.max(box.maxY, y);
    }
  }
  return box.minX <= box.maxX ? box : null;
});

type ShownDrawing = Pick<DxfUnderlay, "transform" | "hiddenLayers"> & { bounds: UvBounds | null };

const shownDrawings = new WeakMap<DxfVectors, ShownDrawing>();

function shownDrawingBounds({
  vectors = [],
  transform,
  hiddenLayers,
}: DxfUnderlay): UvBounds | null {
  const known = shownDrawings.get(vectors);
  if (known?.transform === transform && known.hiddenLayers === hiddenLayers) return known.bounds;
  const hidden = new Set(hiddenLayers);
  const extent = emptyBounds();
  for (const { layer, points } of vectors) {
    if (hidden.has(layer)) continue;
    for (const { x, y } of points) extendBounds(extent, underlayToPlan(transform, x, y));
  }
  const bounds = isEmptyBounds(extent) ? null : extent;
  shownDrawings.set(vectors, { transform, hiddenLayers, bounds });
  return bounds;
}

/** The four plan corners of a background, grown by a margin in plan inches. */
export function underlayOutline(underlay: PlanUnderlay, margin: number): UvPoint[] | null {
  const bounds = underlayNativeBounds(underlay);
  if (!bounds) return null;
  const { minX, minY, maxX, maxY, transform } = bounds;
  const grow = margin / Math.max(transform.scale, 1e-12);
  return [
    underlayToPlan(transform, minX - grow, minY - grow),
    underlayToPlan(transform, maxX + grow, minY - grow),
    underlayToPlan(transform, maxX + grow, maxY + grow),
    underlayToPlan(transform, minX - grow, maxY + grow),
  ];
}

/**
 * Whether new markup on a plan with an editable vector background becomes part of that
 * background. Tags, legends, pictures and measurements stay items of their own.
 */
export function drawsIntoPlanBackground(
  type: Annotation["annotationType"],
  annotation: Pick<Annotation, "measure">,
): boolean {
  return !annotation.measure && type !== "tag" && type !== "tagKey" && type !== "graphic";
}
