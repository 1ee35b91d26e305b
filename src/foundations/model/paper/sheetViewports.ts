import type { VersionedDrawing } from "../editing/versions";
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
  { sheet }: SceneWithSheet,
  visit: (viewport: SheetViewport) => void,
): void {
  const holders = (sheet?.pages ?? []).flatMap((page) => [page, ...(page.versions ?? [])]);
  const onPages = holders.flatMap(({ viewports }) => viewports ?? []);
  // A page and its current version hold the same records: each is visited once.
  for (const viewport of new Set([...onPages, ...(sheet?.viewports ?? [])])) visit(viewport);
}

/**
 * A version of a drawing goes. Viewports that were pinned to it show another one from now on; in
 * older versions of sheets the drawing is missing, since they show what they did or nothing.
 */
export function repinViewports(
  scene: SceneWithSheet,
  { from, to }: { from: Id; to: Id },
  showsDrawing: (viewport: SheetViewport) => boolean,
): void {
  for (const { viewports, isOlder } of sheetContents(scene)) {
    for (const viewport of viewports) {
      if (viewport.pinnedVersionId !== from || !showsDrawing(viewport)) continue;
      // No drawing has the id of a version.
      if (isOlder) viewport[drawingIdFields[viewport.view]] = from;
      else viewport.pinnedVersionId = to;
    }
  }
}

/** Each page once for every version: the last one is in work. */
function sheetContents({ sheet }: SceneWithSheet) {
  return (sheet?.pages ?? []).flatMap(({ sheetNumber, versions }) =>
    versions.map(({ viewports }, i) => {
      return { sheetNumber, viewports, isOlder: i < versions.length - 1 };
    }),
  );
}

// ── What a deletion does to sheets ───────────────────────────────────────────

/** The sheets that show a drawing, or one version of it, by their numbers. */
function sheetsShowing(scene: SceneWithSheet, drawingId: Id, versionId?: Id) {
  const shown = sheetContents(scene).filter(({ viewports }) =>
    viewports.some(
      (viewport) =>
        namedDrawingId(viewport) === drawingId &&
        (!versionId || viewport.pinnedVersionId === versionId),
    ),
  );
  const numbers = (older: boolean) => [
    ...new Set(shown.flatMap(({ isOlder, sheetNumber }) => (isOlder === older ? sheetNumber : []))),
  ];
  return { inWork: numbers(false), older: numbers(true) };
}

/** The numbers of the sheets in work that show a drawing */
export function sheetNumbersShowing(scene: SceneWithSheet, drawingId: Id): string[] {
  return sheetsShowing(scene, drawingId).inWork;
}

/** For the question before a drawing is deleted; empty when no sheet shows it. */
export function drawingLossText(scene: SceneWithSheet, drawingId: Id): string {
  const { inWork, older } = sheetsShowing(scene, drawingId);
  const sentences = [
    inWork.length > 0 && `It leaves an empty frame on ${inWork.join(", ")}.`,
    olderLossText(older),
  ];
  return sentences.filter(Boolean).join(" ");
}

function olderLossText(sheetNumbers: readonly string[]): string {
  return sheetNumbers.length > 0
    ? `Older versions of ${sheetNumbers.join(", ")} will have an empty frame.`
    : "";
}

/** The same for one version of a drawing. That the current one is followed by another is said anyway. */
export function versionLossText(
  scene: SceneWithSheet,
  drawingId: Id,
  { id: versionId, active }: { id: Id; active: boolean },
): string {
  const { inWork, older } = sheetsShowing(scene, drawingId, versionId);
  const sentences = [
    !active && inWork.length > 0 && `${inWork.join(", ")} will show the current version.`,
    olderLossText(older),
  ];
  return sentences.filter(Boolean).join(" ");
}

// ── Visiting ─────────────────────────────────────────────────────────────────

/** Of each sheet its last version, whichever is open. */
export function forEachViewportInWork(
  { sheet }: SceneWithSheet,
  visit: (viewport: SheetViewport) => void,
): void {
  for (const page of sheet?.pages ?? []) {
    const last = page.versions?.at(-1);
    const isOpen = !last || last.id === page.currentVersionId;
    for (const viewport of isOpen ? page.viewports : last.viewports) visit(viewport);
  }
}

/** Those of them that show the version of a drawing that is open there */
export function viewportsShowing(
  scene: SceneWithSheet,
  { id, currentVersionId }: Pick<VersionedDrawing, "id" | "currentVersionId">,
): SheetViewport[] {
  const viewports: SheetViewport[] = [];
  forEachViewportInWork(scene, (viewport) => {
    const showsIt = namedDrawingId(viewport) === id;
    if (showsIt && viewport.pinnedVersionId === currentVersionId) viewports.push(viewport);
  });
  return viewports;
}
