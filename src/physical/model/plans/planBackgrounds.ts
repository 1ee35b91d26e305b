import type {
  DxfUnderlay,
  PdfUnderlay,
  PlanDocument,
  PlanUnderlay,
  RasterPage,
  Scene,
  UnderlayTransform,
} from "../../../foundations/model/scene";
import { boxesTouch, type ContentBox } from "../pdf/pdfBoxes";
import {
  activePlanDocument,
  hasKnownScale,
  hasPlanItems,
  isPlanDocumentBlank,
  newPlanDocument,
  pdfPageName,
  planDocumentById,
  plansOfUnderlay,
  planVersions,
  setActivePlanDocument,
  syncActivePlanUnderlay,
} from "./planDocuments";
import { isTruePage, printedScale, underlayPaper } from "./planPaper";
import {
  blankUnderlay,
  normalizeUnderlay,
  rasterPageUnderlay,
  setUnderlayTransform,
  underlayAtPaperScale,
  underlayHasContent,
  underlayMedia,
  underlayNativeBounds,
} from "./underlays";
import {
  moveSheetFrame,
  rasterPageAtDrawingScale,
  rasterPageAtTrueSize,
} from "./underlayTransforms";

/** All functions here change the scene or plan that they are given. */

// ── New backgrounds ──────────────────────────────────────────────────────────

/**
 * Puts a background under the active plan. Whatever is drawn there stays, and so do all other
 * plans. Only a plan on which nobody has worked yet takes over the name of the drawing.
 */
export function setPlanBackground(scene: Scene, underlay: PlanUnderlay): void {
  const plan = activePlanDocument(scene);
  const normalized = normalizeUnderlay(underlay);
  if (!plan) {
    scene.planDocuments = plansOfUnderlay(normalized);
  } else if (plan.paper && isPlanDocumentBlank(plan) && hasPages(normalized)) {
    setPagesOnPaper(scene, plan, normalized);
  } else if (isUntouched(scene, plan)) {
    // The plan itself stays, since sheets may show it already.
    const [first, ...others] = plansOfUnderlay(laidUnder(plan, normalized));
    if (first) Object.assign(plan, { name: first.name, underlay: first.underlay });
    delete plan.paper;
    insertPlansAfter(scene, plan, others);
  } else {
    plan.underlay = laidUnder(plan, normalized);
  }
  scene.activePlanDocumentId = activePlanDocument(scene)?.id;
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
 * becomes a plan after it, at the same scale.
 */
export function importPdfPagesAsPlans(scene: Scene, underlays: readonly PlanUnderlay[]): void {
  const [page, ...others] = underlays;
  if (!page) return;
  const plan = activePlanDocument(scene);
  const scale = plan?.drawingScale;
  const first = underlayAtPaperScale(page, scale);
  const target = plan ?? pdfPagePlan(first);
  if (plan) {
    plan.underlay = laidUnder(plan, first);
    plan.paper = underlayPaper(plan.underlay);
  } else {
    scene.planDocuments = [target];
  }
  const added = others.map((other) => pdfPagePlan(underlayAtPaperScale(other, scale), scale));
  insertPlansAfter(scene, target, added);
  setActivePlanDocument(scene, target.id);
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

// ── The next background ──────────────────────────────────────────────────────

export function clearActivePlanBackground(scene: Scene): void {
  const plan = activePlanDocument(scene);
  if (!plan || !underlayHasContent(plan.underlay)) return;
  const { sheetFrame } = plan.underlay;
  const removed = hasKnownScale(plan) && removedBackground(plan.underlay);
  plan.underlay = { ...blankUnderlay(plan.name), ...(sheetFrame && { sheetFrame }) };
  if (removed) Object.assign(plan.underlay, removed);
}

/** What a blank plan remembers of the background that it had */
function removedBackground(underlay: PlanUnderlay): Partial<DxfUnderlay> {
  const { transform } = underlay;
  const media = underlayMedia(underlay);
  const scale = printedScale(underlay);
  if (media?.mediaWidthIn && media.mediaHeightIn && scale) {
    const { mediaWidthIn: maxX, mediaHeightIn: maxY } = media;
    return { transform: { ...transform, scale }, removed: { kind: "page", maxX, maxY } };
  }
  const box = drawingBox(underlay);
  return box ? { transform, removed: { kind: "drawing", box } } : {};
}

/**
 * A new background lies as the one before did, whatever it shows. That may be wrong: until somebody sets
 * its scale, it is paper that is laid under what stands there.
 */
function laidUnder(plan: PlanDocument, underlay: PlanUnderlay): PlanUnderlay {
  const place = placeAfter(plan.underlay, underlay);
  const laid = { ...underlay };
  if (place) setUnderlayTransform(laid, place);
  if (hasPlanItems(plan) && !isTruePage(plan)) laid.unsetScale = "underRoom";
  else if (place) laid.unsetScale = "onEmptyPlan";
  return laid;
}

/**
 * Who sets the scale of a new background again, before anything else changes on its plan, is still looking for the
 * first one: key by key in a list, or with a longer line.
 */
export function resumeFirstScale(plan: PlanDocument, { scene, past }: History): void {
  const planIn = (step: Scene) => planDocumentById(step, plan.id);
  const shown = planIn(scene);
  const lastChange = past.findLastIndex((step) => {
    const before = planIn(step);
    return before?.components !== shown?.components || before?.wallTags !== shown?.wallTags;
  });
  const steps = past.slice(lastChange + 1);
  const isFirst = steps.some((step) => planIn(step)?.underlay.unsetScale === "underRoom");
  if (isFirst) plan.underlay.unsetScale = "underRoom";
}

interface History {
  scene: Scene;
  past: readonly Scene[];
}

/**
 * Pages share their scale on paper and their lower left corner, line drawings their coordinates. One that has
 * others, of another office, would lie far out of sight: it comes to the plan as the first one did.
 */
function placeAfter(former: PlanUnderlay, underlay: PlanUnderlay): UnderlayTransform | null {
  const { transform } = former;
  if (underlay.kind === "dxf") {
    const [before, after] = [drawingBox(former), drawingBox(underlay)];
    return before && after && boxesTouch(before, after) ? transform : null;
  }
  const page = underlayMedia(underlay);
  const scale = printedScale(former);
  if (!page?.mediaWidthIn || !scale) return null;
  return { ...transform, scale: (scale * page.mediaWidthIn) / page.width };
}

/** The part of its own coordinates that a line drawing takes, or took before it was removed */
function drawingBox(underlay: PlanUnderlay): ContentBox | null {
  if (underlay.kind !== "dxf") return null;
  const { removed } = underlay;
  if (removed) return (removed.kind === "drawing" && removed.box) || null;
  const bounds = underlayNativeBounds(underlay);
  if (!bounds) return null;
  const { transform, ...box } = bounds;
  return box;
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
