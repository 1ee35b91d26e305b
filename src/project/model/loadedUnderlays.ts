/*
 * Reads one plan background, which is a raster image, a PDF vector page or DXF polylines. The
 * fields common to all kinds are repaired in place first, so they hold whichever branch follows.
 * Then the kind decides which drawing data must be readable. A PDF page or DXF drawing that fails
 * its test, or an unknown kind, ends as a DXF background with the polylines that can still be
 * read.
 */
import { list, namedValues, or, record } from "../../foundations/model/files/storedRecords";
import {
  color,
  flag,
  listOf,
  number,
  oneOf,
  picture,
  scale,
  share,
  size,
  text,
} from "../../foundations/model/files/storedValues";
import { isRecord, recordOf } from "../../foundations/model/files/unknownValues";
import type {
  DxfUnderlay,
  PdfUnderlay,
  PdfVector,
  PlanUnderlay,
  RasterPage,
  RasterUnderlay,
  RemovedBackground,
  UnderlayTransform,
  UvBounds,
  VectorStyle,
} from "../../foundations/model/scene";
import { isPdfVector, vectorBlends } from "../../physical/model/pdf/pdfVector";
import { blankUnderlay, normalizeUnderlay } from "../../physical/model/plans/underlays";

/**
 * All four values are needed, so one bad number costs the whole transform. A background then takes
 * the blank one's transform, while a raster page is dropped.
 */
const transform = record<UnderlayTransform>({
  needed: { scale, rotationDeg: number, originX: number, originY: number },
  optional: {},
});

const removedPage = record<Extract<RemovedBackground, { kind: "page" }>>({
  needed: { kind: oneOf("page"), maxX: scale, maxY: scale },
  optional: {},
});

/**
 * The box may be missing: the removal is still kept when its box can't be read.
 */
const removedDrawing = record<Extract<RemovedBackground, { kind: "drawing" }>>({
  needed: { kind: oneOf("drawing") },
  optional: {
    box: record({
      needed: { minX: number, minY: number, maxX: number, maxY: number },
      optional: {},
    }),
  },
});

/**
 * The fields of all three kinds together, without those that hold the drawing, so that one reader
 * can run before the kind is known.
 */
type Place = Omit<DxfUnderlay, "kind" | "vectors"> &
  Omit<RasterUnderlay, "kind" | "pages"> &
  Omit<PdfUnderlay, "kind" | "pdfVector">;

/** Where a background stands and how it looks, whatever it shows. */
const place = record<Place>({
  needed: {
    transform: or(transform, () => blankUnderlay().transform),
    opacity: or(share, () => blankUnderlay().opacity),
    visible: or(flag, () => blankUnderlay().visible),
    locked: or(flag, () => blankUnderlay().locked),
  },
  optional: {
    sourceName: text,
    grayscale: flag,
    sheetFrame: record<UvBounds>({
      needed: { minU: number, maxU: number, minV: number, maxV: number },
      optional: {},
    }),
    hiddenLayers: list(text),
    unsetScale: oneOf("underRoom", "onEmptyPlan"),
    // The kinds exclude each other: "drawing" fails the first reader and is taken by the second,
    // and a value that fits neither is dropped.
    removed: (value) => removedPage(value) ?? removedDrawing(value),
    activePage: size,
    pageIndex: size,
    scanned: flag,
    imageDataUrl: picture,
    imageWidth: scale,
    imageHeight: scale,
  },
});

/** What can't be drawn becomes a blank background in the same place. */
export function readUnderlay(value: unknown, planName: string | undefined): PlanUnderlay {
  if (!isRecord(value)) return blankUnderlay(planName);
  place(value);
  switch (value.kind) {
    case "raster":
      // Pages that are present but not a list become an empty list; missing pages stay missing for
      // normalizeUnderlay.
      value.pages &&= rasterPages(value.pages) ?? [];
      return normalizeUnderlay(value as unknown as PlanUnderlay);
    case "pdfVector":
      if (isUsableVector(value.pdfVector)) return value as unknown as PlanUnderlay;
      break;
    case "dxf":
      // One bad polyline is enough to leave this branch. Of five with one broken, the filter below
      // keeps four.
      if (Array.isArray(value.vectors) && value.vectors.every(isPolyline)) {
        return value as unknown as PlanUnderlay;
      }
  }
  // Reached by each value that no case returned. The PDF page is taken out because the result is
  // of kind "dxf"; the transform, opacity and other common fields stay in the rest.
  const { pdfVector: _unreadable, ...rest } = value;
  const vectors = listOf(value.vectors).filter(isPolyline) as DxfUnderlay["vectors"];
  return { ...(rest as unknown as DxfUnderlay), kind: "dxf", vectors };
}

const rasterPages = list(
  record<RasterPage>({
    needed: {
      pageIndex: or(size, () => 0),
      imageDataUrl: picture,
      imageWidth: scale,
      imageHeight: scale,
      transform,
    },
    optional: { mediaWidthIn: scale, mediaHeightIn: scale },
  }),
);

/**
 * A polyline without points passes, since every() is true for an empty list.
 */
function isPolyline(value: unknown): boolean {
  const { layer, points } = recordOf(value);
  return typeof layer === "string" && Array.isArray(points) && points.every(isPlace);
}

/** Drawings from outside hold points by the hundred thousand, in coordinates of any size. */
function isPlace(value: unknown): boolean {
  // Number.isFinite converts nothing, so a coordinate stored as the text "12" is refused, as are
  // NaN and infinity.
  return isRecord(value) && Number.isFinite(value.x) && Number.isFinite(value.y);
}

function isUsableVector(value: unknown): boolean {
  if (
    !isPdfVector(value) ||
    ![value.unitsPerPt, value.width, value.height].every((side) => scale(side) !== undefined)
  ) {
    return false;
  }
  // More than a test: the reader repairs styles, fonts and images in place, and readUnderlay then
  // returns the record that holds them.
  return vectorResources(value) !== undefined;
}

const vectorStyle = record<VectorStyle>({
  needed: {},
  optional: {
    stroke: color,
    width: size,
    cap: oneOf("butt", "square"),
    join: oneOf("miter", "bevel"),
    dash: list(size),
    fill: color,
    evenOdd: oneOf(true),
    strokeOpacity: share,
    fillOpacity: share,
    blend: oneOf(...vectorBlends),
    font: text,
    spacing: number,
  },
});

/**
 * If the second of three styles is unreadable it becomes an empty one, and the third keeps index
 * 2.
 */
const vectorResources = record<Pick<PdfVector, "styles" | "fonts" | "images">>({
  // Pieces name their style by its place in the list, so none may go.
  needed: { styles: list(or(vectorStyle, () => ({}))) },
  optional: { fonts: namedValues(text), images: namedValues(picture) },
});
