/*
 * Builds a tagged wall in the real store and checks which items hiddenWallItems reports. One
 * display is hidden and brought back, while a box and a rectangle stay as they were, so the list
 * must go from empty to one entry and back.
 */
import { beforeEach, expect, test } from "vitest";
import { editorStore } from "../../../store/editorStore";
import { findWallTag } from "../wallTags/wallTags";
import { hiddenWallItems } from "./hiddenWallItems";

const store = editorStore.getState;
beforeEach(() => store().newProject("Hall"));

test("an item and its copy on the plan are listed once, with all drawings that leave it out", () => {
  store().setActiveView("elevation");
  const id = store().addComponentFromPartAt("generic-65", { view: "elevation", u: 30, v: 60 });
  store().addComponentFromPartAt("box-2gang", { view: "elevation", u: 0, v: 18 });
  store().addWorkspaceAnnotation({ type: "rect", view: "elevation", x: 0, y: 0, w: 9, h: 9 });
  const { tagId } = store().placePlanWallTag({
    planDocumentId: store().scene.planDocuments?.[0]?.id ?? "",
    center: { x: 60, y: 0 },
    ...{ bearingDeg: 0, width: 120 },
    viewKind: "elevation",
  });
  const hidden = () => {
    const tag = findWallTag(store().scene, tagId)?.tag;
    return tag && hiddenWallItems(store().scene, tag);
  };
  expect(hidden()).toEqual([]);
  // The change goes to the plan copy, yet the entry expected carries the elevation item's id, as
  // that copy comes first among the candidates.
  store().updateComponent(`plan-from-${id}`, { showOnPlan: false, showOnSection: false });
  expect(hidden()).toEqual([{ id, label: 'Generic 65" Display', hiddenOn: ["plan", "section"] }]);
  store().restoreComponentVisibility(id ?? "");
  expect(hidden()).toEqual([]);
});
