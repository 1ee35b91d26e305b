import { currentSchematicPages } from "../../foundations/model/editing/schematicRecords";
import type {
  ElevationContent,
  Id,
  PlanDocument,
  Scene,
  SceneComponent,
  SchematicContent,
  SchematicDevice,
  SchematicDocument,
  WallElevation,
} from "../../foundations/model/scene";
import { planVersions } from "../../physical/model/plans/planDocuments";
import {
  isElevationCopy,
  isPlanCopy,
  setLostCopiesAside,
} from "../../physical/model/walls/twinCopies";
import {
  loadActiveElevation,
  storeActiveElevation,
  wallElevationById,
} from "../../physical/model/walls/wallElevations";
import { resyncPlanWallTags, showElevationOnPlans } from "../../physical/model/walls/wallTagSync";
import { allSchematicLinks } from "../../schematic/model/devices/deviceLookups";
import { schematicVersions } from "../../schematic/model/pages/schematicPages";
import { namedWires } from "../../schematic/model/wires/lostWires";
import { removeComponentsFromLists } from "./deleteCascade";
import { factsApart, factsOfItems, followVersion, forgetFollowedFacts } from "./versionNames";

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
      for (const plan of scene.planDocuments ?? []) planVersions.store(plan);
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
    schematicVersions.noteFollowed(page);
    return true;
  });
}

/** `follow` brings the names that the version uses to the other drawings. */
function reopen(
  scene: Scene,
  drawing: WallElevation | PlanDocument | SchematicDocument,
  open: (follow: () => void) => boolean,
): boolean {
  const current = () => drawing.versions.findIndex(({ id }) => id === drawing.currentVersionId);
  const place = current();
  const left = drawing.versions[place];
  const before = factsOfItems(scene, itemsOf(drawing));
  const apart = factsApart(scene, itemsOf(drawing));
  const opened = factsOfItems(scene, itemsOf(left?.reopened?.shown ?? {}));
  forgetFollowedFacts(scene, itemsOf(drawing), opened);
  return open(() => {
    const version = drawing.versions[current()];
    const isNewer = current() > place;
    if (left && !isNewer) left.apart = apart;
    const change = { before, apart: version?.apart, ...(isNewer && { opened }) };
    followVersion(scene, itemsOf(drawing), change);
    delete version?.apart;
  });
}

function itemsOf(
  content: Partial<SchematicContent & ElevationContent>,
): readonly (SchematicDevice | SceneComponent)[] {
  return content.devices ?? content.components ?? [];
}

/** An item that was moved to another wall or plan stands there. */
function leaveOutMovedItems(scene: Scene, drawing: WallElevation | PlanDocument): void {
  const drawings = [...(scene.wallElevations ?? []), ...(scene.planDocuments ?? [])];
  const others = drawings.filter((other) => other !== drawing);
  const elsewhere = new Set(others.flatMap(({ components }) => components.map(({ id }) => id)));
  // Copies that wall tags have made may stand in several drawings, under one id.
  const isOriginal = (id: Id) => !isPlanCopy(id) && !isElevationCopy(id);
  const moved = drawing.components.filter(({ id }) => elsewhere.has(id) && isOriginal(id));
  if (moved.length > 0) removeComponentsFromLists(drawing, new Set(moved.map(({ id }) => id)));
}

/** Tells of wires that are out of sight since another version has come up; null without any. */
export function waitingWiresMessage(before: Scene, after: Scene): string | null {
  const drawn = new Set(allSchematicLinks(before).map(({ id }) => id));
  const waiting = currentSchematicPages(after).flatMap((page) => page.waitingLinks ?? []);
  const wires = waiting.map(({ link }) => link).filter(({ id }) => drawn.has(id));
  const hidden = namedWires(wires);
  if (!hidden) return null;
  return hidden.isOne
    ? `${hidden.names} is hidden until a version with its jack is open again.`
    : `${hidden.names} are hidden until a version with their jacks is open again.`;
}
