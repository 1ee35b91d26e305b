import type { Id, Scene, SheetViewport } from "../scene";

// ── The drawing in a viewport ────────────────────────────────────────────────

/** Where a viewport names its drawing: an elevation and a section show a wall. */
export const drawingIdFields = {
  elevation: "wallElevationId",
  section: "wallElevationId",
  plan: "planDocumentId",
  schematic: "schematicDocumentId",
  plate: "wallplateId",
} as const satisfies Record<SheetViewport["view"], keyof SheetViewport>;

/** Nothing when the viewport shows whatever drawing of its kind there is. */
export function namedDrawingId(viewport: SheetViewport): Id | undefined {
  return viewport[drawingIdFields[viewport.view]] || undefined;
}

// ── All viewports of a project ───────────────────────────────────────────────

type SceneWithSheet = Pick<Scene, "sheet">;

/**
 * Visits every viewport of the sheet set: on the pages, in the versions of the pages, and in the
 * list that old files keep beside the pages.
 */
export function forEachSheetViewport(
  scene: SceneWithSheet,
  visit: (viewport: SheetViewport) => void,
): void {
  const pages = scene.sheet?.pages ?? [];
  visitOnce(
    scene,
    pages.flatMap((page) => [page, ...(page.versions ?? [])]),
    visit,
  );
}

/** A version of a drawing goes: viewports that were pinned to it now show another one. */
export function repinViewports(
  scene: SceneWithSheet,
  { from, to }: { from: Id; to: Id },
  showsDrawing: (viewport: SheetViewport) => boolean,
): void {
  forEachSheetViewport(scene, (viewport) => {
    if (viewport.pinnedVersionId === from && showsDrawing(viewport)) viewport.pinnedVersionId = to;
  });
}

/** As `forEachSheetViewport`, but leaves out versions that are not shown. */
export function forEachShownViewport(
  scene: SceneWithSheet,
  visit: (viewport: SheetViewport) => void,
): void {
  visitOnce(scene, scene.sheet?.pages ?? [], visit);
}

/** A page and its current version hold the same records: each is visited once. */
function visitOnce(
  { sheet }: SceneWithSheet,
  holders: readonly { viewports?: SheetViewport[] }[],
  visit: (viewport: SheetViewport) => void,
): void {
  const onPages = holders.flatMap((holder) => holder.viewports ?? []);
  for (const viewport of new Set([...onPages, ...(sheet?.viewports ?? [])])) visit(viewport);
}
