import {
  boundsCenter,
  growBounds,
  unionBounds,
} from "../../../foundations/model/geometry/planeGeometry";
import { isAnnotation } from "../../../foundations/model/markup/annotation";
import { drawingScaleLabel, drawingScales } from "../../../foundations/model/paper/paperScales";
import { matchPaperSize, paperDimensions } from "../../../foundations/model/paper/paperSizes";
import type {
  PlanDocument,
  PlanPaper,
  PlanUnderlay,
  SceneComponent,
  UnderlayTransform,
  UvBounds,
  UvPoint,
} from "../../../foundations/model/scene";
import { underlayMedia, underlayWorldBounds } from "./underlays";

/** The paper of a new plan. */
export function defaultPlanPaper(): PlanPaper {
  const { width, height } = paperDimensions("ARCH-C", "landscape");
  return { pageSize: "ARCH-C", orientation: "landscape", widthIn: width, heightIn: height };
}

/** Keeps the measured size, and names the standard paper that it is close to. */
function paperForMediaSize(widthIn: number, heightIn: number): PlanPaper {
  const { id, orientation } = matchPaperSize(widthIn, heightIn);
  return { pageSize: id, orientation, widthIn, heightIn };
}

/** The paper of the PDF page behind a background, as that is turned; else that of a new plan. */
export function underlayPaper(underlay: PlanUnderlay): PlanPaper {
  const media = underlayMedia(underlay);
  if (!media?.mediaWidthIn || !media.mediaHeightIn) return defaultPlanPaper();
  const { mediaWidthIn: width, mediaHeightIn: height, transform } = media;
  return isSideways(transform)
    ? paperForMediaSize(height, width)
    : paperForMediaSize(width, height);
}

/** Nearer to lying on its side than to standing upright */
export function isSideways({ rotationDeg }: UnderlayTransform): boolean {
  const angle = (rotationDeg * Math.PI) / 180;
  return Math.abs(Math.sin(angle)) > Math.abs(Math.cos(angle)) + 1e-9;
}

// ── The paper on the plan ────────────────────────────────────────────────────

/**
 * Where the paper of a plan lies on the plan, in plan inches. It is centred on the background; with
 * neither a background nor a scale it lies at the origin, true to size.
 */
export function planPaperBounds(
  paper: Pick<PlanPaper, "widthIn" | "heightIn">,
  underlay: PlanUnderlay | undefined,
  drawingScale: number | undefined,
): UvBounds {
  const trueSize = { minU: 0, maxU: paper.widthIn, minV: 0, maxV: paper.heightIn };
  const background = underlay && (underlay.sheetFrame ?? shownExtent(underlay));
  if (!background) return paperAround(trueSize, paper, scaleOrNothing(drawingScale) ?? 1);

  const scale = scaleOrNothing(drawingScale) ?? printedScale(underlay);
  if (scale) return paperAround(background, paper, scale);
  if (underlay.sheetFrame) return { ...underlay.sheetFrame };
  // On the very edge of the paper, the outer walls could not be seen.
  return unionBounds(trueSize, growBounds(background, UNDERLAY_MARGIN));
}

/** The frame that a plan puts on a sheet, when it has one of its own. */
export function planSheetFrame(plan: PlanDocument): UvBounds | null {
  const { paper, underlay } = plan;
  if (paper) return planPaperBounds(paper, underlay, scaleOnPaper(plan));
  return underlay?.sheetFrame ? { ...underlay.sheetFrame } : null;
}

/** Plan inches for an inch of the paper on which a plan is laid out */
export function scaleOnPaper(plan: PlanDocument): number | undefined {
  if (isUnscaledRoom(plan)) return usualRoomScale;
  return scaleOrNothing(plan.drawingScale) ?? printedScale(plan.underlay);
}

/** A quarter inch for every foot */
export const usualRoomScale = 48;

/**
 * What stands or is marked on a page that has neither a scale nor a background is part of a room, and
 * true to size would be larger than any paper. The plan itself stays without a scale, so that a
 * background that is imported later keeps its own.
 */
export function isUnscaledRoom(plan: PlanDocument): boolean {
  return isUnscaledPage(plan) && showsRoom(plan);
}

/** An inch on such a page is an inch of paper: nothing on it is of a room. */
export function isTruePage(plan: PlanDocument): boolean {
  return isUnscaledPage(plan) && !showsRoom(plan);
}

function isUnscaledPage({ paper, drawingScale, underlay }: PlanDocument): boolean {
  const waitsForRevision = underlay?.kind === "dxf" && underlay.removed !== undefined;
  const hasBackground = waitsForRevision || (underlay && shownExtent(underlay) !== null);
  return paper !== undefined && !scaleOrNothing(drawingScale) && !hasBackground;
}

/** Where something goes that is put at a spot of the page: the first thing of a room makes it one. */
export function spotInRoom(plan: PlanDocument | null, spot: UvPoint): UvPoint {
  const page = plan && isTruePage(plan) && planSheetFrame(plan);
  if (!page) return spot;
  const { u, v } = boundsCenter(page);
  return { u: u + (spot.u - u) * usualRoomScale, v: v + (spot.v - v) * usualRoomScale };
}

export function showsRoom({ paper, components, wallTags = [] }: PlanDocument): boolean {
  const isOfRoom = (item: SceneComponent) => !isAnnotation(item) || !fitsPaper(item, paper);
  return wallTags.length > 0 || components.some(isOfRoom);
}

/** Nobody draws on paper what is twice as large, or lies a whole page beside it. */
function fitsPaper({ placement, size }: SceneComponent, paper: PlanPaper | undefined): boolean {
  if (!paper || placement.type !== "absolute") return true;
  const { widthIn, heightIn } = paper;
  const { x, y } = placement.pos;
  const isNear =
    Math.abs(x - widthIn / 2) < 1.5 * widthIn && Math.abs(y - heightIn / 2) < 1.5 * heightIn;
  return isNear && size.w < 2 * widthIn && size.d < 2 * heightIn;
}

/** The frame that stays on the page while the background moves or turns under it. */
export function fixedSheetFrame(plan: PlanDocument): UvBounds | null {
  const { sheetFrame } = plan.underlay;
  return sheetFrame ? { ...sheetFrame } : planSheetFrame(plan);
}

/** Paper without a scale has no size on the plan: it goes round the drawing, wherever that is. */
export function hasScaledPaper(plan: PlanDocument): boolean {
  return plan.paper !== undefined && scaleOnPaper(plan) !== undefined;
}

/**
 * Nothing but paper with a scale limits a drawing. Without any paper, a plan is as large as what it
 * shows, and needs no frame. Changes the plan.
 */
export function fitSheetFrame(plan: PlanDocument): void {
  if (hasScaledPaper(plan)) return;
  const { paper, underlay } = plan;
  const { sheetFrame, ...unframed } = underlay;
  const extent = paper && (grownExtent(shownExtent(underlay)) ?? sheetFrame);
  plan.underlay = extent ? { ...unframed, sheetFrame: extent } : unframed;
}

/** Paper that lay lengthwise stands upright afterwards, and the other way round. Changes the plan. */
export function turnPlanPaper(plan: PlanDocument): void {
  const { paper, underlay } = plan;
  if (!paper) return;
  const { widthIn, heightIn } = paper;
  const orientation = paper.orientation === "portrait" ? "landscape" : "portrait";
  plan.paper = { ...paper, orientation, widthIn: heightIn, heightIn: widthIn };
  if (underlay.sheetFrame) {
    plan.underlay = { ...underlay, sheetFrame: turnedBounds(underlay.sheetFrame) };
  }
}

function turnedBounds(bounds: UvBounds): UvBounds {
  const { u, v } = boundsCenter(bounds);
  const halfWidth = (bounds.maxV - bounds.minV) / 2;
  const halfHeight = (bounds.maxU - bounds.minU) / 2;
  return { minU: u - halfWidth, maxU: u + halfWidth, minV: v - halfHeight, maxV: v + halfHeight };
}

/** The part of the plan that its background takes in: its frame, else what is visible of it. */
export function underlaySheetFrame(underlay: PlanUnderlay): UvBounds | null {
  return underlay.sheetFrame
    ? { ...underlay.sheetFrame }
    : grownExtent(underlayWorldBounds(underlay));
}

const UNDERLAY_MARGIN = 12;

function grownExtent(bounds: UvBounds | null): UvBounds | null {
  return bounds && growBounds(bounds, UNDERLAY_MARGIN);
}

/** Hiding a background doesn't move the paper. */
function shownExtent(underlay: PlanUnderlay): UvBounds | null {
  return underlayWorldBounds({ ...underlay, visible: true });
}

/** Plan inches for an inch of the page behind a background, as that now lies on the plan */
export function printedScale(underlay: PlanUnderlay): number | undefined {
  const media = underlayMedia(underlay);
  if (!media?.mediaWidthIn) return undefined;
  return scaleOrNothing((media.transform.scale * media.width) / media.mediaWidthIn);
}

/** For the user, as long as nobody has set the scale of a new background */
export function unsetScaleText({ underlay }: PlanDocument): string | null {
  if (!underlay.unsetScale) return null;
  const scale = printedScale(underlay);
  const place = scale ? `This page lies at ${drawingScaleLabel(scale)}.` : "This is a new drawing.";
  return `${place} Check it against a known length.`;
}

/** Two points that are clicked by hand are never quite exact. */
const CALIBRATION_ERROR = 0.01;

/**
 * A page that was just measured tells the drawing scale of its plan. One that was printed at no
 * usual scale leaves the plan without, and the paper then follows the page.
 */
export function takeScaleFromPage(plan: PlanDocument): void {
  const printed = printedScale(plan.underlay);
  if (!printed) return;
  const scale = usualScaleNear(printed, plan.drawingScale);
  if (scale) plan.drawingScale = scale;
  else delete plan.drawingScale;
}

export function usualScaleNear(measured: number, own?: number): number | undefined {
  const known = [own, ...drawingScales.map((preset) => preset.scale)];
  return known.find((scale) => scale && Math.abs(measured / scale - 1) < CALIBRATION_ERROR);
}

function scaleOrNothing(scale: number | undefined): number | undefined {
  return scale !== undefined && Number.isFinite(scale) && scale > 0 ? scale : undefined;
}

function paperAround(
  bounds: UvBounds,
  { widthIn, heightIn }: Pick<PlanPaper, "widthIn" | "heightIn">,
  scale: number,
): UvBounds {
  const { u, v } = boundsCenter(bounds);
  const [halfWidth, halfHeight] = [(widthIn * scale) / 2, (heightIn * scale) / 2];
  return { minU: u - halfWidth, maxU: u + halfWidth, minV: v - halfHeight, maxV: v + halfHeight };
}
