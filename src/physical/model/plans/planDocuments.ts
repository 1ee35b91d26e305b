import { makeListId, nextDrawingName } from "../../../foundations/model/editing/ids";
import { DrawingVersions } from "../../../foundations/model/editing/versions";
import { forEachSheetViewport } from "../../../foundations/model/paper/sheetViewports";
import type {
  Id,
  PlanDocument,
  PlanUnderlay,
  Scene,
  SceneComponent,
  SceneConnection,
} from "../../../foundations/model/scene";
import { defaultPlanPaper } from "./planPaper";
import {
  blankUnderlay,
  hasImportScale,
  normalizeUnderlay,
  rasterPageUnderlay,
  underlayHasContent,
} from "./underlays";

/**
 * The floor plans of a project. The background of the active one also stands in the scene under
 * `planUnderlay`, where projects of the first releases keep their only one.
 *
 * Functions that find only look. All others change the scene or plan they are given.
 */

// ── Finding plans ────────────────────────────────────────────────────────────

/** The active plan, else the first. */
export function activePlanDocument(scene: Scene): PlanDocument | null {
  return resolvePlanDocument(scene, scene.activePlanDocumentId);
}

export function planDocumentById(
  scene: Scene,
  id: Id | undefined | null,
): PlanDocument | undefined {
  return scene.planDocuments?.find((plan) => plan.id === id);
}

/** The plan with this id, else the active one, else the first. */
export function resolvePlanDocument(scene: Scene, id: Id | undefined | null): PlanDocument | null {
  return (
    planDocumentById(scene, id) ??
    planDocumentById(scene, scene.activePlanDocumentId) ??
    scene.planDocuments?.[0] ??
    null
  );
}

/** Whether anything stands on the plan, its background left aside. */
export function hasPlanItems({ components, connections, wallTags }: PlanDocument): boolean {
  return [components, connections, wallTags].some((list) => list?.length);
}

/** Whether nothing would be lost if the plan got another background, or went. */
export function isPlanDocumentBlank(plan: PlanDocument): boolean {
  return (
    !hasPlanItems(plan) && plan.underlay.kind !== "pdfVector" && !underlayHasContent(plan.underlay)
  );
}

/**
 * Whether lengths on the plan mean anything: false while the background has the scale that its
 * import gave it.
 */
export function hasKnownScale(plan: PlanDocument | null | undefined): boolean {
  return !plan || (plan.drawingScale ?? 0) > 0 || !hasImportScale(plan.underlay);
}

// ── Adding, activating and deleting ──────────────────────────────────────────

function newPlanDocumentId(plans: readonly PlanDocument[]): Id {
  return makeListId("plandoc", plans.length);
}

interface NewPlanOptions {
  id?: Id;
  components?: SceneComponent[];
  connections?: SceneConnection[];
}

export function newPlanDocument(
  name: string,
  underlay: PlanUnderlay,
  options: NewPlanOptions = {},
): PlanDocument {
  const plan: PlanDocument = {
    id: options.id ?? newPlanDocumentId([]),
    name,
    underlay: normalizeUnderlay(underlay),
    components: options.components ?? [],
    connections: options.connections ?? [],
    wallTags: [],
    versions: [],
    currentVersionId: "",
  };
  planVersions.ensure(plan);
  return plan;
}

/** Adds a plan after the others and makes it the active one. */
export function addBlankPlanDocument(scene: Scene, name?: string): Id {
  scene.planDocuments ??= [];
  const plans = scene.planDocuments;
  const plainName = nextDrawingName("Plan", plans);
  const plan = newPlanDocument(name?.trim() || plainName, blankUnderlay(plainName), {
    id: newPlanDocumentId(plans),
  });
  plan.paper = defaultPlanPaper();
  plans.push(plan);
  setActivePlanDocument(scene, plan.id);
  return plan.id;
}

export function setActivePlanDocument(scene: Scene, id: Id): void {
  scene.activePlanDocumentId = id;
  syncActivePlanUnderlay(scene);
}

/** Needed after every edit of the active plan that put a new list or background in place. */
export function syncActivePlanUnderlay(scene: Scene): void {
  const plan = activePlanDocument(scene);
  if (!plan) return;
  planVersions.store(plan);
  scene.planUnderlay = plan.underlay;
}

/** False for the last plan, which stays, and for an id that names none. */
export function deletePlanDocument(scene: Scene, id: Id): boolean {
  ensurePlanDocuments(scene);
  const plans = scene.planDocuments ?? [];
  const remaining = plans.filter((plan) => plan.id !== id);
  const first = remaining[0];
  if (!first || remaining.length === plans.length) return false;
  scene.planDocuments = remaining;
  const deleted = plans.filter((plan) => plan.id === id);
  const contents = deleted.flatMap((plan) => [plan, ...plan.versions]);
  const wallTagIds = contents.flatMap(({ wallTags }) => wallTags.map((tag) => tag.id));
  unlinkViewportsFromTags(scene, new Set(wallTagIds));
  if (scene.activePlanDocumentId === id) scene.activePlanDocumentId = first.id;
  syncActivePlanUnderlay(scene);
  return true;
}

/** Viewports no longer show the stretch of a wall tag that is gone. */
export function unlinkViewportsFromTags(scene: Scene, tagIds: ReadonlySet<Id>): void {
  forEachSheetViewport(scene, (viewport) => {
    if (!viewport.planWallTagId || !tagIds.has(viewport.planWallTagId)) return;
    delete viewport.planWallTagId;
    // Also when the wall is marked again
    viewport.wholeWall = true;
  });
}

// ── Keeping the plans in order ───────────────────────────────────────────────

/** Makes all references to plans sound, and plans of the one background of an old project. */
export function ensurePlanDocuments(scene: Scene): void {
  if (!scene.planDocuments?.length) plansFromOldBackground(scene);
  scene.planDocuments ??= [];
  scene.activePlanDocumentId = activePlanDocument(scene)?.id ?? null;
  // Files hold the background of a plan once: its current version gets it back here.
  for (const plan of scene.planDocuments) planVersions.store(plan);
  pinPlanViewports(scene);
  syncActivePlanUnderlay(scene);
}

function plansFromOldBackground(scene: Scene): void {
  if (!scene.planUnderlay) return;
  const underlay = normalizeUnderlay(scene.planUnderlay);
  const plans = plansOfUnderlay(underlay);
  const shown = underlay.kind === "raster" ? (underlay.activePage ?? 0) : 0;
  scene.planDocuments = plans;
  scene.activePlanDocumentId = plans[shown]?.id;
}

/** One plan for every page of a picture background, else one for the whole. */
export function plansOfUnderlay(underlay: PlanUnderlay): PlanDocument[] {
  if (underlay.kind !== "raster" || !underlay.pages?.length) {
    return [newPlanDocument(underlay.sourceName || "Plan underlay", underlay)];
  }
  const { pages, sourceName, opacity } = underlay;
  return pages.map((page, index) => {
    const own = rasterPageUnderlay(page, sourceName, opacity);
    return newPlanDocument(pdfPageName(own), own, { id: makeListId("plandoc", index) });
  });
}

/** Plans are called after the pages that they came from, counted from one. */
export function pdfPageName(underlay: PlanUnderlay): string {
  return `PDF p.${(pdfPageIndex(underlay) ?? 0) + 1}`;
}

function pdfPageIndex(underlay: PlanUnderlay): number | undefined {
  if (underlay.kind === "dxf") return undefined;
  if (underlay.kind === "raster") return underlay.pageIndex ?? underlay.pages?.[0]?.pageIndex;
  return underlay.pdfVector?.pageIndex ?? underlay.pageIndex;
}

/** A viewport without a version shows the current one; from now on it is fixed to it. */
function pinPlanViewports(scene: Scene): void {
  forEachSheetViewport(scene, (viewport) => {
    if (viewport.view !== "plan" || viewport.pinnedVersionId) return;
    const plan = viewport.planDocumentId
      ? planDocumentById(scene, viewport.planDocumentId)
      : activePlanDocument(scene);
    if (!plan) return;
    viewport.pinnedVersionId = planVersions.current(plan).id;
    viewport.planDocumentId = plan.id;
  });
}

// ── Versions of one plan ─────────────────────────────────────────────────────

export const planVersions = new DrawingVersions<PlanDocument>({
  idPrefix: "planver",
  firstVersionId: ({ id }) => `planver-${id}-1`,
  content: {
    underlay: "value",
    components: "list",
    connections: "list",
    wallTags: "list",
    waitingComponents: "aside",
    paper: "value",
    drawingScale: "value",
  },
});
