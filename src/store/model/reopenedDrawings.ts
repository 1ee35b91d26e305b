import type {
  PlanDocument,
  Scene,
  SchematicDocument,
  WallElevation,
} from "../../foundations/model/scene";
import { planVersions } from "../../physical/model/plans/planDocuments";
import {
  loadActiveElevation,
  storeActiveElevation,
  wallElevationById,
} from "../../physical/model/walls/wallElevations";
import {
  resyncPlanWallTags,
  setLostCopiesAside,
  showElevationOnPlans,
} from "../../physical/model/walls/wallTagSync";
import { removeComponentsFromLists } from "./deleteCascade";
import { factsApart, factsOfItems, followVersion } from "./versionNames";

/**
 * An older version of an elevation or a plan comes up in a project that has moved on. `open` changes
 * the version, and says whether there is such a one.
 */

type Open = (fit: () => void) => boolean;

export function reopenElevation(scene: Scene, elevation: WallElevation, open: Open): boolean {
  return reopen(scene, elevation, (follow) =>
    open(() => {
      leaveOutMovedItems(scene, elevation);
      // Until then the root still has the version before, and would be taken for an edit of this one.
      loadActiveElevation(scene);
      follow();
      showElevationOnPlans(scene, elevation);
      storeActiveElevation(scene);
    }),
  );
}

export function reopenPlan(scene: Scene, plan: PlanDocument, open: Open): boolean {
  return reopen(scene, plan, (follow) =>
    open(() => {
      leaveOutMovedItems(scene, plan);
      plan.wallTags = plan.wallTags.filter((tag) => wallElevationById(scene, tag.wallElevationId));
      for (const tag of [...plan.wallTags]) setLostCopiesAside(scene, tag);
      follow();
      // The plan that is worked on has missed what was hung on the walls meanwhile.
      if (planVersions.isLatest(plan)) resyncPlanWallTags(scene, plan, { addToElevation: false });
    }),
  );
}

/** Other pages follow within the schematic; see `reopenedPages.ts`. */
export function reopenPage(scene: Scene, page: SchematicDocument, open: () => boolean): boolean {
  return reopen(scene, page, (follow) => {
    if (!open()) return false;
    follow();
    return true;
  });
}

/** `follow` brings the names that the version uses to the other drawings. */
function reopen(
  scene: Scene,
  drawing: WallElevation | PlanDocument | SchematicDocument,
  open: (follow: () => void) => boolean,
): boolean {
  const items = () => ("devices" in drawing ? drawing.devices : drawing.components);
  const current = () => drawing.versions.findIndex(({ id }) => id === drawing.currentVersionId);
  const before = factsOfItems(scene, items());
  const apart = factsApart(scene, items());
  const left = drawing.versions[current()];
  const place = current();
  return open(() => {
    const version = drawing.versions[current()];
    if (left && current() < place) left.apart = apart;
    followVersion(scene, items(), { before, apart: version?.apart });
    delete version?.apart;
  });
}

/** An item that was moved to another wall or plan stands there. */
function leaveOutMovedItems(scene: Scene, drawing: WallElevation | PlanDocument): void {
  const drawings = [...(scene.wallElevations ?? []), ...(scene.planDocuments ?? [])];
  const others = drawings.filter((other) => other !== drawing);
  const elsewhere = new Set(others.flatMap(({ components }) => components.map(({ id }) => id)));
  const moved = drawing.components.filter(({ id }) => elsewhere.has(id));
  if (moved.length > 0) removeComponentsFromLists(drawing, new Set(moved.map(({ id }) => id)));
}
