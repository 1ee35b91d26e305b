import { makeListId } from "../../../foundations/model/editing/ids";
import { copyRecords } from "../../../foundations/model/editing/recordCopies";
import { forEachSheetViewport } from "../../../foundations/model/paper/sheetViewports";
import type {
  Id,
  Scene,
  SceneComponent,
  SceneConnection,
  WallElevation,
  WallTag,
} from "../../../foundations/model/scene";
import { PlaceFollowing } from "../agreement/followPlaces";
import { RoomRecords } from "../agreement/roomRecords";
import { copyComponents, copyConnections } from "../components/componentCopies";
import { endsOn, takeOutComponents } from "../components/takeOutComponents";
import { planDocumentById } from "../plans/planDocuments";
import { carryPlaces } from "./carriedPlaces";
import { isPlanCopy, planCopyId } from "./twinCopies";
import {
  createWallElevation,
  elevationVersions,
  setActiveElevation,
  wallElevationById,
} from "./wallElevations";
import { deleteWallTag } from "./wallTagEdits";
import { defaultTagBottomLabel } from "./wallTagGeometry";
import { findWallTag, isLinkedByTag } from "./wallTags";

/** A wall tag with all that it brings to another plan. */
export interface WallTagSetup {
  planDocumentId: Id;
  tag: WallTag;
  elev: WallElevation;
  /** The plan items that the tag links */
  planComponents: SceneComponent[];
  /** Missing on a copy */
  cut?: CutWallTag;
}

/** What the first paste brings back of a tag that was cut out: it is the same tag, with the same wall. */
interface CutWallTag {
  /** The open project, by its number: others have walls with the same ids. */
  project: number;
  /** The conduits between its items on the plan */
  planConnections: SceneConnection[];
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
  return { ...setup, planComponents: components };
}

/** Takes the tag off its plan; its elevation stays, with all that is tied to it. Null when there is none. */
export function cutWallTag(scene: Scene, tagId: Id, project: number): CutWallTag | null {
  const found = findWallTag(scene, tagId);
  if (!found) return null;
  const { doc: plan, tag } = found;
  const planConnections = copyRecords(
    plan.connections.filter((conduit) => endsOn(conduit).every((id) => isLinkedByTag(tag, id))),
  );
  const viewportIds: Id[] = [];
  forEachSheetViewport(scene, ({ id, planWallTagId }) => {
    if (planWallTagId === tagId) viewportIds.push(id);
  });
  deleteWallTag(scene, tagId);
  return { project, planConnections, viewportIds };
}

/** Whether the wall of a tag that was cut out still waits for it. */
export function isWallTagAway(scene: Scene, { tag, cut }: WallTagSetup, project: number): boolean {
  return (
    cut?.project === project &&
    !findWallTag(scene, tag.id) &&
    !!wallElevationById(scene, tag.wallElevationId)
  );
}

/** A tag that was cut out stands elsewhere, with its wall and all that the plan had of it. */
export function putBackWallTag(
  scene: Scene,
  { tag: source, planComponents, planDocumentId: formerPlanId, cut }: WallTagSetup,
  { dx, dy, planDocumentId = formerPlanId }: PasteWallTagOptions,
): WallTag | null {
  const plan = planDocumentById(scene, planDocumentId);
  const elevation = wallElevationById(scene, source.wallElevationId);
  if (!plan || !elevation) return null;
  const tag = {
    ...copyRecords(source),
    planDocumentId,
    pinnedVersionId: elevation.currentVersionId,
  };
  const onWall = new Set(elevation.components.map(({ id }) => id));
  const isTaken = (id: Id) => plan.wallTags.some((other) => isLinkedByTag(other, id));
  // What was drawn on another plan stays there, and what hangs elsewhere by now hangs there.
  tag.componentLinks = tag.componentLinks?.filter(
    ({ elevComponentId, planComponentId: id }) =>
      onWall.has(elevComponentId) &&
      (isPlanCopy(id) || plan.components.some((item) => item.id === id)) &&
      !isTaken(id),
  );
  const known = new Set(plan.components.map(({ id }) => id));
  const back = planComponents.filter(({ id }) => isLinkedByTag(tag, id) && !known.has(id));
  plan.components.push(...copyRecords(back));
  const ids = new Set(plan.components.map(({ id }) => id));
  const isBack = (conduit: SceneConnection) =>
    endsOn(conduit).every((id) => ids.has(id)) &&
    !plan.connections.some(({ id }) => id === conduit.id);
  const connections = copyRecords((cut?.planConnections ?? []).filter(isBack));
  plan.connections.push(...connections);
  carryPlaces({ connections }, ({ x, y, z }) => ({ x: x + dx, y: y + dy, z }));
  tag.center = { x: tag.center.x + dx, y: tag.center.y + dy };
  plan.wallTags.push(tag);
  const hung = elevation.components.filter(({ id }) => isLinkedByTag(tag, id));
  new PlaceFollowing(new RoomRecords(scene)).follow(
    hung.map((item) => ({ drawing: elevation, item, spot: true, height: false })),
  );
  forEachSheetViewport(scene, (viewport) => {
    if (cut?.viewportIds.includes(viewport.id)) viewport.planWallTagId = tag.id;
  });
  return tag;
}

interface PasteWallTagOptions {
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
  const onPlan = copyComponents(setup.planComponents, { ids, offset: { x: dx, y: dy, z: 0 } });
  plan.components.push(...onPlan.components);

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
