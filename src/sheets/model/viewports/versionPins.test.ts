/*
 * Follows the pins of viewports through the store, from a new version of a drawing to the press
 * that accepts it, and through deleted drawings and versions. Each test starts with a new project
 * and a wallplate, so that all five views find a drawing. The results are read with the functions
 * of versionPins, and scenes are fetched again after each change, since an earlier one may be out
 * of date.
 */
import { beforeEach, expect, test } from "vitest";
import { versionLossText } from "../../../foundations/model/paper/sheetViewports";
import type { SheetViewport } from "../../../foundations/model/scene";
import { editorStore } from "../../../store/editorStore";
import {
  availableVersionLabel,
  drawingOfViewport,
  isDrawingGone,
  isViewportStale,
  pageHasStaleViewports,
  staleViewportCount,
} from "./versionPins";

const store = editorStore.getState;
const pages = () => store().scene.sheet?.pages ?? [];
const onPage = (index: number) => pages()[index]?.viewports ?? [];
const isStale = (viewport: SheetViewport) => isViewportStale(store().scene, viewport);
/**
 * The order is relied on below: the expected labels follow it, and the first viewport has to be
 * the elevation.
 */
const views = ["elevation", "section", "plan", "schematic", "plate"] as const;

beforeEach(() => {
  store().newProject("Hall");
  store().createWallplate(false);
});

/** A second version of every drawing. */
function reviseDrawings(): void {
  // Four new versions make five viewports stale, because elevation and section show the same wall.
  const { scene } = store();
  store().addElevationVersion(scene.activeWallElevationId ?? "");
  store().addPlanVersion(scene.activePlanDocumentId ?? "");
  store().addSchematicVersion();
  store().addWallplateVersion(scene.wallplates?.[0]?.id ?? "");
}

test("viewports stay at their version until one press brings the whole page up to date", () => {
  for (const view of views) store().addSheetViewport(view);
  store().addSheetPage();
  store().addSheetViewport("plan");
  expect(onPage(0).filter(isStale)).toEqual([]);

  reviseDrawings();
  expect(onPage(0).filter(isStale)).toHaveLength(5);
  // One on each sheet.
  const plan = { kind: "plan", id: store().scene.activePlanDocumentId ?? "" } as const;
  expect(staleViewportCount(store().scene, plan)).toBe(2);
  const labels = onPage(0).map((viewport) => availableVersionLabel(store().scene, viewport));
  // Plates get the long label, the other kinds the short one.
  expect(labels).toEqual(["v2", "v2", "v2", "v2", "Version 2"]);

  const [first, second] = pages();
  // The press works on the active page alone, so the first one is opened before it. The plan on
  // the second page stays stale.
  store().setActiveSheetPage(first?.id ?? "");
  store().acceptAllVersionUpdatesOnSheet();
  expect(onPage(0).filter(isStale)).toEqual([]);
  expect(second && pageHasStaleViewports(store().scene, second)).toBe(true);

  // With nothing left to update, the list of undo steps must remain the very same object: an idle
  // press adds no step.
  const { past } = store();
  store().acceptAllVersionUpdatesOnSheet();
  expect(store().past).toBe(past);
});

test("a drawing comes onto a sheet in the version that is open", () => {
  reviseDrawings();
  const { wallElevations, planDocuments, schematic, wallplates } = store().scene;
  const [wall, plan, plate] = [wallElevations?.[0], planDocuments?.[0], wallplates?.[0]];
  const wallId = wall?.id ?? "";
  // The older version is opened again for each drawing. Viewports added after that are pinned to
  // it, and are stale from the start, since stale is measured against the last version and not the
  // open one.
  store().setElevationVersion(wallId, wall?.versions[0]?.id ?? "");
  store().setPlanVersion(plan?.id ?? "", plan?.versions[0]?.id ?? "");
  store().setSchematicVersion(schematic?.versions[0]?.id ?? "");
  store().setWallplateVersion(plate?.id ?? "", plate?.versions[0]?.id ?? "");
  store().openDrawing("sheet", pages()[0]?.id ?? "");
  const [first = ""] = views.map((view) => store().addSheetViewport(view));
  expect(onPage(0).map(isStale)).toEqual([true, true, true, true, true]);

  store().acceptAllVersionUpdatesOnSheet();
  expect(onPage(0).filter(isStale)).toEqual([]);
  // Accepting moved the pins but left the wall open at its first version. Choosing the wall again
  // therefore pins that older version, and one viewport is stale once more.
  store().setSheetViewportSource(first, { wallElevationId: wallId });
  expect(onPage(0).filter(isStale)).toHaveLength(1);
});

test("a viewport whose drawing was deleted is empty: no other room stands under its title", () => {
  const otherWall = store().addWallElevation();
  for (const view of ["elevation", "section"] as const) {
    store().addSheetViewport(view, { documentId: otherWall });
  }
  store().addSchematicDocument({ name: "Room 203" });
  store().addSheetViewport("schematic");
  const otherPage = store().scene.schematic?.id ?? "";
  const isEmpty = () => onPage(0).map((viewport) => isDrawingGone(store().scene, viewport));
  expect(isEmpty()).toEqual([false, false, false]);
  // The project's first wall is still there, so a fallback to the active drawing would show up as
  // a frame that is not empty.
  store().removeWallElevation(otherWall);
  store().removeSchematicDocument(otherPage);
  expect(isEmpty()).toEqual([true, true, true]);
  store().acceptAllVersionUpdatesOnSheet();
  expect(isEmpty()).toEqual([true, true, true]);
  // One undo for each of the two removals. The press in between changed nothing, and a step of its
  // own would leave one drawing missing here.
  store().undo();
  store().undo();
  expect(isEmpty()).toEqual([false, false, false]);
});

test("a deleted version is missing in older versions of sheets; those in work go on with the current one", () => {
  for (const view of ["elevation", "schematic"] as const) store().addSheetViewport(view);
  const [sheet] = pages();
  const wall = store().scene.activeWallElevationId ?? "";
  const page = store().scene.schematic;
  store().addSheetPageVersion(sheet?.id ?? "");
  const [first, drawn] = [
    store().scene.wallElevations?.[0]?.versions[0]?.id,
    page?.versions[0]?.id,
  ];
  // The ids are in the order of the viewports, elevation before schematic, to be compared with
  // their pins at the end.
  const newer = [store().addElevationVersion(wall), store().addSchematicVersion()];
  expect(versionLossText(store().scene, wall, { id: first ?? "", active: false })).toBe(
    "AV100 will show the current version. Older versions of AV100 will have an empty frame.",
  );
  store().removeElevationVersion(wall, first ?? "");
  store().removeSchematicVersion(drawn ?? "");
  // The last version of a page is the one in work, the one before it is kept as it was.
  const [older, inWork] = pages()[0]?.versions ?? [];
  const { scene } = store();
  expect(older?.viewports.map((viewport) => isDrawingGone(scene, viewport))).toEqual([true, true]);
  expect(inWork?.viewports.map(({ pinnedVersionId }) => pinnedVersionId)).toEqual(newer);
});

test("viewports whose plan or plate is gone are left alone", () => {
  const plan = store().addSheetViewport("plan");
  const plate = store().addSheetViewport("plate");
  // An id that names nothing must not fall back to the active plan or plate, neither when stale
  // viewports are looked for nor when the page is brought up to date.
  store().updateSheetViewport(plan, { planDocumentId: "gone", pinnedVersionId: "old" });
  store().updateSheetViewport(plate, { wallplateId: "gone", pinnedVersionId: "old" });
  const before = onPage(0);
  expect(before.map((viewport) => drawingOfViewport(store().scene, viewport))).toEqual([
    null,
    null,
  ]);
  expect(before.map(isStale)).toEqual([false, false]);

  store().acceptAllVersionUpdatesOnSheet();
  expect(onPage(0)).toEqual(before);
});
