import { makeListId } from "../../../foundations/model/editing/ids";
import { copyRecords } from "../../../foundations/model/editing/recordCopies";
import type {
  Id,
  Scene,
  SceneComponent,
  SceneConnection,
  WallElevation,
  WallTag,
} from "../../../foundations/model/scene";
import { copyComponents, copyConnections } from "../components/componentCopies";
import { endsOn, takeOutComponents } from "../components/takeOutComponents";
import { planDocumentById } from "../plans/planDocuments";
import { planCopyId } from "./twinCopies";
import {
  createWallElevation,
  elevationVersions,
  setActiveElevation,
  wallElevationById,
} from "./wallElevations";
import { defaultTagBottomLabel } from "./wallTagGeometry";
import { findWallTag, isLinkedByTag } from "./wallTags";

/** A wall tag with all that it brings to another plan. */
export interface WallTagSetup {
  planDocumentId: Id;
  tag: WallTag;
  elev: WallElevation;
  /** The plan items that the tag links */
  planComponents: SceneComponent[];
  /** The conduits of the plan that end on them */
  planConnections: SceneConnection[];
  /** Missing on a copy */
  cut?: CutWallTag;
}

/** What the first paste of a tag that was cut out brings back: see `cutWallTags.ts`. */
interface CutWallTag {
  /** The open project, by its number: others have walls with the same ids. */
  project: number;
  /** The viewports that show the wall as the tag marks it */
  viewportIds: Id[];
}

/** Only looks. Null when the tag or its elevation is gone. */
export function copyWallTag(scene: Scene, tagId: Id): WallTagSetup | null {
  const found = findWallTag(scene, tagId);
  const shown = found && wallElevationById(scene, found.tag.wallElevationId);
  if (!shown) return null;
  const elev = elevationVersions.inWork(shown);
  const { doc: plan, tag } = found;
  const setup = copyRecords({ planDocumentId: plan.id, tag, elev });
  const components = copyRecords(plan.components);
  const others = components.flatMap(({ id }) => (isLinkedByTag(tag, id) ? [] : id));
  takeOutComponents({ components, connections: [] }, new Set(others));
  const planConnections = copyRecords(
    plan.connections.filter((conduit) => endsOn(conduit).some((id) => isLinkedByTag(tag, id))),
  );
  return { ...setup, planComponents: components, planConnections };
}

export interface PasteWallTagOptions {
  dx: number;
  dy: number;
  /** Missing: the plan that the tag was copied from */
  planDocumentId?: Id;
}

/** Adds a copy of the tag with an elevation of its own, which opens. Null without a plan for it. */
export function pasteWallTag(
  scene: Scene,
  setup: WallTagSetup,
  { dx, dy, planDocumentId = setup.planDocumentId }: PasteWallTagOptions,
): { tag: WallTag; elev: WallElevation } | null {
  const plan = planDocumentById(scene, planDocumentId);
  if (!plan) return null;
  const { elev, newIds } = pasteElevation(scene, setup.elev);

  const links = setup.tag.componentLinks ?? [];
  const ids = new Map<Id, Id>();
  for (const { elevComponentId, planComponentId } of links) {
    const twinId = newIds.get(elevComponentId);
    if (twinId) ids.set(planComponentId, planCopyId(twinId, plan.components));
  }
  const offset = { x: dx, y: dy, z: 0 };
  const onPlan = copyComponents(setup.planComponents, { ids, offset });
  plan.components.push(...onPlan.components);
  plan.connections.push(...copyConnections(setup.planConnections, onPlan.newIds, offset));

  const { tag: source } = setup;
  const sourceTop = source.labelTop ?? source.label ?? setup.elev.tag;
  const labelTop = sourceTop === setup.elev.tag ? elev.tag : sourceTop;
  const tag: WallTag = {
    ...copyRecords(source),
    id: makeListId("walltag", plan.wallTags.length),
    planDocumentId: plan.id,
    wallElevationId: elev.id,
    pinnedVersionId: elev.currentVersionId,
    center: { x: source.center.x + dx, y: source.center.y + dy },
    labelTop,
    label: labelTop,
    labelBottom: source.labelBottom ?? defaultTagBottomLabel,
    componentLinks: links.flatMap((link) => {
      const elevComponentId = newIds.get(link.elevComponentId);
      const planComponentId = onPlan.newIds.get(link.planComponentId);
      return elevComponentId && planComponentId ? [{ elevComponentId, planComponentId }] : [];
    }),
  };
  plan.wallTags.push(tag);
  setActiveElevation(scene, elev.id);
  return { tag, elev };
}

function pasteElevation(
  scene: Scene,
  source: WallElevation,
): { elev: WallElevation; newIds: ReadonlyMap<Id, Id> } {
  const { components, newIds } = copyComponents(source.components);
  const elev = createWallElevation(scene, {
    // The usual name is that with the new letter.
    ...(source.name !== `Elevation ${source.tag}` && { name: source.name }),
    drawingScale: source.drawingScale,
    components,
    connections: copyConnections(source.connections, newIds),
  });
  // What the copied wall lacks, such as a ceiling, must not come from the open elevation.
  const { wall, cut, ceiling } = copyRecords(source);
  Object.assign(elev, { wall, cut, ceiling });
  elevationVersions.store(elev);
  return { elev, newIds };
}
