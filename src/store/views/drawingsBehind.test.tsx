// @vitest-environment happy-dom
import { act } from "react";
import { expect, test } from "vitest";
import { mount } from "../../../tests/fixtures/mount";
import { useCanvasPage } from "../../physical/views/canvas/useCanvasPage";
import { PrintedSheetPage } from "../../sheets/views/canvas/SheetPageDrawing";
import { editorStore } from "../editorStore";

/**
 * Zustand's getState is called afresh as store() each time, so each read sees the state after the
 * step before it.
 */
const store = editorStore.getState;

/**
 * Renders the canvas page as JSON text, which makes the wall's width and shapes part of the HTML
 * that seen() compares.
 */
function Wall({ id }: { id: string }) {
  const { wallWidth, shapes } = useCanvasPage("elevation", id);
  return JSON.stringify([wallWidth, shapes]);
}

/** What is seen, without the ids that React gives */
const seen = () => document.body.innerHTML.replaceAll(/_r_\w+_/g, "");

test("a wall is as long as plans mark it today, also while an older one is open", () => {
  store().newProject();
  const planId = store().scene.planDocuments?.[0]?.id ?? store().addPlanDocument();
  const { tagId, wallElevationId } = store().placePlanWallTag({
    ...{ planDocumentId: planId, viewKind: "elevation" },
    ...{ center: { x: 60, y: 0 }, bearingDeg: 0, width: 120 },
  });
  // The tag is widened after the new version is added, so 240 belongs to today while the older
  // version can still hold 120.
  store().addPlanVersion(planId);
  store().updatePlanWallTag(tagId, { width: 240 });
  store().setActiveView("sheet");
  store().addSheetViewport("elevation", { documentId: wallElevationId });
  mount(
    <>
      <Wall id={wallElevationId} />
      <PrintedSheetPage />
    </>,
  );
  const today = seen();
  // The JSON opens with wallWidth. Without this check, the comparison below would also pass if
  // both widths were wrong.
  expect(today).toContain("[240,");
  const [older] = store().scene.planDocuments?.[0]?.versions ?? [];
  act(() => store().setPlanVersion(planId, older?.id ?? ""));
  expect(seen()).toBe(today);
});

test("a table goes on where its first part ends, also while that sheet shows an older version", () => {
  store().newProject();
  const [first] = store().scene.sheet?.pages ?? [];
  const firstId = first?.id ?? "";
  // `first` was read before this call, so its currentVersionId still names the older version,
  // which is put back at the end.
  store().addSheetPageVersion(firstId);
  const table = store().addSheetTable({ x: 2, y: 15 });
  store().addSheetPage();
  store().addSheetPage();
  const lastId = store().scene.sheet?.pages[2]?.id ?? "";
  store().addSheetTableInstance(table, lastId);
  // Only the last sheet is mounted, while the version changes on the first one.
  mount(<PrintedSheetPage pageId={lastId} />);
  const today = seen();
  act(() => store().setSheetPageVersion(firstId, first?.currentVersionId ?? ""));
  expect(seen()).toBe(today);
});
