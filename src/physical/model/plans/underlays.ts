import type { ContentBox } from "../../../foundations/model/canvas/navigation";
import type {
  Annotation,
  PdfVector,
  PlanUnderlay,
  RasterPage,
  RasterUnderlay,
  UnderlayTransform,
  UvBounds,
  UvPoint,
} from "../../../foundations/model/scene";
import { pointsPerInch } from "../../../foundations/model/text/textSizes";
import {
  rasterPageMedia,
  scaleTransformAboutCentre,
  trueSizeTransform,
  type UnderlayMedia,
  underlayToPlan,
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
  return pageCount > 0 ? Math.min(Math.max(index, 0), pageCount - 1) : 0;
}

/** Files of the first releases know only one picture: its fields stand on the underlay itself. */
export function mirrorActiveRasterPage(underlay: RasterUnderlay): void {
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

/** The PDF page or picture behind a background; nothing behind a line drawing. */
export function underlayMedia(underlay: PlanUnderlay): UnderlayMedia | null {
  if (underlay.kind === "pdfVector" && underlay.pdfVector) {
    const { width, height, unitsPerPt } = underlay.pdfVector;
    const unitsPerInch = unitsPerPt * 72;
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

export interface NativeBounds extends ContentBox {
  transform: UnderlayTransform;
}

/** The box of a background in its own units, hidden layers included. */
export function underlayNativeBounds(underlay: PlanUnderlay): NativeBounds | null {
  const media = underlayMedia(underlay);
  if (media) {
    return { minX: 0, minY: 0, maxX: media.width, maxY: media.height, transform: media.transform };
  }
  if (underlay.kind !== "dxf") return null;

  const bounds = { minX: Infinity, minY: Infinity, maxX: -Infinity, maxY: -Infinity };
  for (const { points } of underlay.vectors ?? []) {
    for (const { x, y } of points) {
      bounds.minX = Math.min(bounds.minX, x);
      bounds.minY = Math.min(bounds.minY, y);
      bounds.maxX = Math.max(bounds.maxX, x);
      bounds.maxY = Math.max(bounds.maxY, y);
    }
  }
  return bounds.minX <= bounds.maxX ? { ...bounds, transform: underlay.transform } : null;
}

/** The box of what a background shows on its plan; nothing when it is hidden or empty. */
export function underlayWorldBounds(underlay: PlanUnderlay): UvBounds | null {
  if (underlay.visible === false) return null;
  const bounds = { minU: Infinity, maxU: -Infinity, minV: Infinity, maxV: -Infinity };
  for (const { u, v } of visiblePlanPoints(underlay)) {
    bounds.minU = Math.min(bounds.minU, u);
    bounds.maxU = Math.max(bounds.maxU, u);
    bounds.minV = Math.min(bounds.minV, v);
    bounds.maxV = Math.max(bounds.maxV, v);
  }
  return bounds.minU <= bounds.maxU ? bounds : null;
}

function* visiblePlanPoints(underlay: PlanUnderlay): Generator<UvPoint> {
  const media = underlayMedia(underlay);
  if (media) {
    const { width, height, transform } = media;
    yield underlayToPlan(transform, 0, 0);
    yield underlayToPlan(transform, width, 0);
    yield underlayToPlan(transform, width, height);
    yield underlayToPlan(transform, 0, height);
    return;
  }
  if (underlay.kind !== "dxf") return;
  const hidden = new Set(underlay.hiddenLayers);
  for (const { layer, points } of underlay.vectors ?? []) {
    if (hidden.has(layer)) continue;
    for (const { x, y } of points) yield underlayToPlan(underlay.transform, x, y);
  }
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
