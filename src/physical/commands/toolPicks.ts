import type { Id, PhysicalView, Point } from "../../foundations/model/scene";
import { editorStore } from "../../store/editorStore";
import { paneShownPage } from "../../store/model/panePages";
import type { ViewPoint } from "../model/components/viewAxes";
import { resolvePlanDocument } from "../model/plans/planDocuments";
import { spotInRoom } from "../model/plans/planPaper";
import { straightWallEnd, wallLineBetween } from "../model/wallTags/wallTagGeometry";

/** The tools that take two picks. After the second one the select tool is in hand again. */

/** Joins the component picked before with this one. The same one twice only ends the tool. */
export function pickConduitEnd(componentId: Id): void {
  const { conduitSource, setTool, setToolPick, addConnection } = editorStore.getState();
  if (!conduitSource) {
    setToolPick({ kind: "conduit", sourceId: componentId });
    return;
  }
  setTool("select");
  addConnection(conduitSource, componentId);
}

/** The component that a stub leaves, then the point at which it ends: that may lie on another one. */
export function pickStub(point: ViewPoint, componentId: Id | null): void {
  const { stubSource, setTool, setToolPick, addStubToPoint } = editorStore.getState();
  if (stubSource) {
    setTool("select");
    addStubToPoint(stubSource, point);
  } else if (componentId) {
    setToolPick({ kind: "stub", sourceId: componentId });
  }
}

/** Inches: a second click nearer to the first one was meant for the first. */
const LEAST_WALL = 6;

/**
 * The two ends of a wall on the plan in front: the wall gets a tag and an elevation. With `ortho`
 * it runs level or plumb at any angle of the second pick.
 */
export function pickWallEnd(view: PhysicalView, point: Point, ortho = false): void {
  const store = editorStore.getState();
  const { scene, wallTagDraft: start } = store;
  const { active, activePaneIndex = 0 } = scene.view;
  const shownId = active === "plan" ? paneShownPage(scene, activePaneIndex, "plan") : null;
  const plan = resolvePlanDocument(scene, shownId);
  if (view !== "plan" || !plan) return;
  if (start?.planId !== plan.id) {
    store.setToolPick({ kind: "wall", start: { ...point, planId: plan.id } });
    return;
  }
  const inRoom = ({ x, y }: Point): Point => {
    const { u, v } = spotInRoom(plan, { u: x, v: y });
    return { x: u, y: v };
  };
  const from = inRoom(start);
  const to = inRoom(straightWallEnd(start, point, ortho));
  if (Math.hypot(to.x - from.x, to.y - from.y) < LEAST_WALL) return;
  store.setTool("select");
  // The new tag is selected, and alone.
  store.select(null);
  store.placePlanWallTag({
    planDocumentId: plan.id,
    viewKind: "elevation",
    ...wallLineBetween(from, to),
    seedFromActive: true,
  });
}
