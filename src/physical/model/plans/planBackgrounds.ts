import type {
  DxfUnderlay,
  PdfUnderlay,
  PlanDocument,
  PlanUnderlay,
  RasterPage,
  RemovedBackground,
  Scene,
} from "../../../foundations/model/scene";
import { boxArea, type ContentBox, overlapOf } from "../pdf/pdfBoxes";
import { findRevisionUnit, isInPlaceOnPaper, linesOnPaper, spreadCorners } from "./drawingCorners";
import {
  activePlanDocument,
  hasKnownScale,
  isPlanDocumentBlank,
  newPlanDocument,
  pdfPageName,
  plansOfUnderlay,
  planVersions,
  setActivePlanDocument,
  syncActivePlanUnderlay,
} from "./planDocuments";
import { fitSheetFrame, printedScale, takeScaleFromPage, underlayPaper } from "./planPaper";
import {
  blankUnderlay,
  normalizeUnderlay,
  rasterPageUnderlay,
  setUnderlayTransform,
  underlayAtPaperScale,
  underlayMedia,
  underlayNativeBounds,
} from "./underlays";
import {
  moveSheetFrame,
  rasterPageAtDrawingScale,
  rasterPageAtTrueSize,
  type UnderlayMedia,
  underlayToPlan,
} from "./underlayTransforms";

/** All functions here change the scene or plan that they are given. */

// ── New backgrounds ──────────────────────────────────────────────────────────

/**
 * Puts a background under the active plan. Whatever is drawn there stays, and so do all other
 * plans. Only a plan on which nobody has worked yet takes over the name of the drawing. False when
 * the building may lie elsewhere than on the background that was removed.
 */
export function setPlanBackground(scene: Scene, underlay: PlanUnderlay): boolean {
  const plan = activePlanDocument(scene);
  const normalized = normalizeUnderlay(underlay);
  const { background, isInPlace } = inPlaceOfRemoved(normalized, plan?.underlay);
  if (!plan) {
    scene.planDocuments = plansOfUnderlay(background);
  } else if (plan.paper && isPlanDocumentBlank(plan) && hasPages(background)) {
    setPagesOnPaper(scene, plan, background);
  } else if (isUntouched(scene, plan)) {
    // The plan itself stays, since sheets may show it already.
    const [first, ...others] = plansOfUnderlay(background);
    if (first) Object.assign(plan, { name: first.name, underlay: first.underlay });
    delete plan.paper;
    insertPlansAfter(scene, plan, others);
  } else {
    plan.underlay = background;
  }
  const target = activePlanDocument(scene);
  scene.activePlanDocumentId = target?.id;
  if (target?.underlay.sheetFrame) fitSheetFrame(target);
  return isInPlace;
}

/** The one plan of a project in which nothing was drawn and no version kept. */
function isUntouched({ planDocuments }: Scene, plan: PlanDocument): boolean {
  return planDocuments?.length === 1 && plan.versions.length < 2 && isPlanDocumentBlank(plan);
}

type PagedUnderlay = PlanUnderlay & { kind: "raster"; pages: [RasterPage, ...RasterPage[]] };

function hasPages(underlay: PlanUnderlay): underlay is PagedUnderlay {
  return underlay.kind === "raster" && Boolean(underlay.pages?.length);
}

/** The first page takes the scale of the plan; every other one becomes a plan at true size. */
function setPagesOnPaper(scene: Scene, plan: PlanDocument, underlay: PagedUnderlay): void {
  const { sourceName, opacity, pages } = underlay;
  const [first, ...others] = pages;
  const onPaper = (page: RasterPage) => rasterPageUnderlay(page, sourceName, opacity);
  const page = rasterPageAtTrueSize(first);
  plan.underlay = onPaper(rasterPageAtDrawingScale(page, plan.drawingScale));
  if (page.mediaWidthIn && page.mediaHeightIn) plan.paper = underlayPaper(plan.underlay);
  const added = others.map((other) => pdfPagePlan(onPaper(rasterPageAtTrueSize(other))));
  insertPlansAfter(scene, plan, added);
}

/**
 * The first page goes under the active plan, which keeps all that stands on it; every other one
 * becomes a plan after it, at the same scale. False when the building may lie elsewhere than on the
 * background that was removed.
 */
export function importPdfPagesAsPlans(scene: Scene, underlays: readonly PlanUnderlay[]): boolean {
  const [page, ...others] = underlays;
  if (!page) return true;
  const plan = activePlanDocument(scene);
  const isOtherSize = plan !== null && isOtherPrintSize(plan, page);
  const atScale = underlayAtPaperScale(page, plan?.drawingScale);
  const { background: first, isInPlace } = inPlaceOfRemoved(atScale, plan?.underlay);
  const target = plan ?? pdfPagePlan(first);
  if (plan) {
    // The next revision of a page lies on the paper that was chosen for the last one.
    const keepsPaper = plan.paper && isSamePage(plan.underlay, first);
    plan.paper = keepsPaper ? plan.paper : underlayPaper(first);
    plan.underlay = first;
    if (isOtherSize && plan.drawingScale) takeScaleFromPage(plan);
  } else {
    scene.planDocuments = [target];
  }
  const scale = plan?.drawingScale;
  const added = others.map((other) => pdfPagePlan(underlayAtPaperScale(other, scale), scale));
  insertPlansAfter(scene, target, added);
  setActivePlanDocument(scene, target.id);
  return isInPlace;
}

function pdfPagePlan(underlay: PlanUnderlay, drawingScale?: number): PlanDocument {
  const plan = newPlanDocument(pdfPageName(underlay), underlay);
  plan.paper = underlayPaper(underlay);
  if (drawingScale) plan.drawingScale = drawingScale;
  planVersions.store(plan);
  return plan;
}

function insertPlansAfter(scene: Scene, plan: PlanDocument, added: readonly PlanDocument[]): void {
  const plans = scene.planDocuments ?? [];
  plans.splice(plans.indexOf(plan) + 1, 0, ...added);
}

export function clearActivePlanBackground(scene: Scene): void {
  const plan = activePlanDocument(scene);
  if (!plan) return;
  const former = plan.underlay;
  // A page as its import left it comes to the same place by itself.
  const hasPlace = hasKnownScale(plan) || former.sheetFrame !== undefined;
  plan.underlay = blankUnderlay(plan.name);
  if (hasPlace) Object.assign(plan.underlay, placeOfRemoved(former));
}

// ── The next revision ────────────────────────────────────────────────────────

/** What a blank plan remembers of the background that it had. */
function placeOfRemoved(underlay: PlanUnderlay): Partial<DxfUnderlay> {
  const frame = underlay.sheetFrame && { sheetFrame: underlay.sheetFrame };
  const media = underlayMedia(underlay);
  const scale = printedScale(underlay);
  if (media?.mediaWidthIn && media.mediaHeightIn && scale) {
    const { mediaWidthIn: maxX, mediaHeightIn: maxY, transform } = media;
    const vector = underlay.kind === "pdfVector" && underlay.pdfVector;
    const corners = vector ? spreadCorners(linesOnPaper(vector)) : [];
    const removed = { kind: "page", minX: 0, minY: 0, maxX, maxY, corners } as const;
    return { transform: { ...transform, scale }, removed, ...frame };
  }
  const box = underlay.kind === "dxf" && underlayNativeBounds(underlay);
  if (!box) return {};
  const { transform, ...extent } = box;
  const corners = spreadCorners(underlay.vectors);
  return { transform, removed: { kind: "drawing", ...extent, corners }, ...frame };
}

interface PlacedBackground {
  background: PlanUnderlay;
  /** False where the building may lie elsewhere than on the former background. */
  isInPlace: boolean;
}

/**
 * A new background lies where the one was that was removed, at its scale: what stands on the plan
 * then fits the next revision too. Pages share their middle, so those of one size share all. Something
 * else than the next revision comes to a place of its own.
 */
function inPlaceOfRemoved(
  underlay: PlanUnderlay,
  former: PlanUnderlay | undefined,
): PlacedBackground {
  const removed = former?.kind === "dxf" && former.removed;
  if (!removed) return { background: underlay, isInPlace: true };
  const elsewhere = { background: underlay, isInPlace: false };
  const { transform, sheetFrame } = former;
  if (underlay.kind === "dxf") {
    if (removed.kind !== "drawing") return elsewhere;
    const { corners = [] } = removed;
    const unit = findRevisionUnit(corners, transform.scale, underlay.vectors);
    if (!unit && !isSamePlace(removed, underlay)) return elsewhere;
    const inPlace = { ...transform, scale: transform.scale / (unit ?? 1) };
    const background = { ...underlay, transform: inPlace, ...(sheetFrame && { sheetFrame }) };
    return { background, isInPlace: unit !== undefined || corners.length === 0 };
  }
  const page = underlayMedia(underlay);
  if (removed.kind !== "page" || !page?.mediaWidthIn) return elsewhere;
  const printed = transform.scale * reductionTo(page, removed);
  const scale = (printed * page.mediaWidthIn) / page.width;
  const atOrigin = { ...transform, scale, originX: 0, originY: 0 };
  const middle = underlayToPlan(transform, removed.maxX / 2, removed.maxY / 2);
  const own = underlayToPlan(atOrigin, page.width / 2, page.height / 2);
  const background = { ...underlay };
  if (sheetFrame) background.sheetFrame = sheetFrame;
  const [originX, originY] = [middle.u - own.u, middle.v - own.v];
  setUnderlayTransform(background, { ...atOrigin, originX, originY });
  const isInPlace = !isSamePage(former, underlay) || showsFormerCorners(underlay, removed);
  return { background, isInPlace };
}

/** False for a page on which the drawing has moved, and for another drawing. */
function showsFormerCorners(page: PlanUnderlay, { corners = [] }: RemovedBackground): boolean {
  const vector = page.kind === "pdfVector" && page.pdfVector;
  return !vector || isInPlaceOnPaper(corners, vector);
}

/**
 * How much smaller a page is printed than the one that was removed. A set at half size has pages of the
 * same shape, which show as much of the building; another shape is another sheet at the same scale.
 */
function reductionTo(page: UnderlayMedia, removed: ContentBox): number {
  const across = removed.maxX / (page.mediaWidthIn ?? removed.maxX);
  const down = removed.maxY / (page.mediaHeightIn ?? removed.maxY);
  const isReprint = Math.abs(across / down - 1) < SAME_SHAPE && Math.abs(across - 1) > SAME_SIZE;
  return isReprint ? across : 1;
}

const SAME_SHAPE = 0.01;
const SAME_SIZE = 0.02;

/** Whether the page comes in place of one of another size: its scale is a guess then. */
export function isOtherPrintSize({ underlay }: PlanDocument, page: PlanUnderlay): boolean {
  return underlayMedia(underlay)?.mediaWidthIn !== undefined && !isSamePage(underlay, page);
}

function isSamePage(a: PlanUnderlay, b: PlanUnderlay): boolean {
  const [first, second] = [underlayMedia(a), underlayMedia(b)];
  if (!first?.mediaWidthIn || !second?.mediaWidthIn) return false;
  const width = Math.abs(first.mediaWidthIn - second.mediaWidthIn);
  const height = Math.abs((first.mediaHeightIn ?? 0) - (second.mediaHeightIn ?? 0));
  return Math.max(width, height) < SAME_PAPER_IN;
}

const SAME_PAPER_IN = 0.05;

/**
 * Revisions of a drawing share their coordinates, and so do the floors of a building. What is somewhere
 * else is another drawing.
 */
function isSamePlace(removed: ContentBox, drawing: DxfUnderlay): boolean {
  const box = underlayNativeBounds(drawing);
  if (!box) return false;
  return 2 * boxArea(overlapOf(removed, box)) > Math.max(boxArea(removed), boxArea(box));
}

// ── Changing the background ──────────────────────────────────────────────────

export type UnderlayPatch = Partial<
  Pick<
    PdfUnderlay,
    "transform" | "sheetFrame" | "visible" | "locked" | "opacity" | "grayscale" | "pdfVector"
  > &
    Pick<DxfUnderlay, "hiddenLayers">
>;

/** The page frame goes where the background goes, unless the patch names one. False without a plan. */
export function updateActiveUnderlay(scene: Scene, patch: UnderlayPatch): boolean {
  const plan = activePlanDocument(scene);
  if (!plan) return false;
  const { sheetFrame, transform: before } = plan.underlay;
  const { transform } = patch;
  const underlay = { ...plan.underlay, ...patch } as PlanUnderlay;
  if (transform) {
    setUnderlayTransform(underlay, transform);
    if (sheetFrame && !("sheetFrame" in patch)) {
      underlay.sheetFrame = moveSheetFrame(sheetFrame, before, transform);
    }
  }
  plan.underlay = underlay;
  syncActivePlanUnderlay(scene);
  return true;
}
