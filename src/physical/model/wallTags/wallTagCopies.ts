import { makeListId, newGroupId } from "../../../foundations/model/editing/ids";
import { renewGroupIds } from "../../../foundations/model/editing/itemGroups";
import { copyRecords } from "../../../foundations/model/editing/recordCopies";
import { namedDrawingId } from "../../../foundations/model/paper/sheetViewports";
import type {
  Id,
  PlanDocument,
  Scene,
  SceneComponent,
  SceneConnection,
  Vec3,
  WallElevation,
  WallTag,
} from "../../../foundations/model/scene";
import { PlaceFollowing } from "../agreement/placeFollowing";
import { joinPlan } from "../agreement/wallMembers";
import { copyComponents, copyConnections } from "../components/componentCopies";
import { conduitName } from "../components/lostConduits";
import { endsOn, takeOutComponents } from "../components/takeOutComponents";
import { planDocumentById } from "../plans/planDocuments";
import { addVec3, subtractVec3 } from "../solver/boxGeometry";
import { carryPlaces } from "../walls/carriedPlaces";
import { drawingsOf, entriesIn, RoomRecords } from "../walls/roomRecords";
import { planCopyId } from "../walls/twinCopies";
import {
  createWallElevation,
  elevationVersions,
  isNamedByProgram,
  setActiveElevation,
  wallElevationById,
} from "../walls/wallElevations";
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
  /** The sheet that the tag names shows its wall. It won't show a copy of that. */
  namesItsSheet: boolean;
  /** The wall has no name of its own: a copy gets that of its new letter. */
  isUnnamed: boolean;
  /** `projectsOpened` of the project that it was cut out of. Missing on a copy */
  cutFrom?: number;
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
  const namesItsSheet = isShownOnNamedSheet(scene, tag);
  const isUnnamed = isNamedByProgram(scene, elev);
  return { ...setup, planComponents: components, planConnections, namesItsSheet, isUnnamed };
}

function isShownOnNamedSheet(
  { sheet }: Scene,
  { labelBottom = "", wallElevationId, unnumberedSheetId }: WallTag,
): boolean {
  return (sheet?.pages ?? []).some(
    ({ id, sheetNumber, viewports }) =>
      (id === unnumberedSheetId || sheetNumber.trim() === labelBottom.trim()) &&
      viewports.some((viewport) => namedDrawingId(viewport) === wallElevationId),
  );
}

interface PasteWallTagOptions {
  dx: number;
  dy: number;
  /** Missing: the plan that the tag was copied from */
  planDocumentId?: Id;
}

/**
 * Whether the tag stands nowhere since it was cut out, and can lead to its elevation again. Another project may have
 * one with the same id; the same project, opened again, knows which tags its elevations have lost.
 */
export function isWallTagAway(
  scene: Scene,
  { tag, cutFrom }: WallTagSetup,
  project: number,
): boolean {
  const elevation = wallElevationById(scene, tag.wallElevationId);
  if (!elevation || findWallTag(scene, tag.id)) return false;
  return cutFrom === project || !!elevation.formerMarkers?.some(({ id }) => id === tag.id);
}

/** Puts such a tag on a plan, with all that it shows. Null without a plan for it. */
export function putBackWallTag(
  scene: Scene,
  setup: WallTagSetup,
  { dx, dy, planDocumentId = setup.planDocumentId }: PasteWallTagOptions,
): { tag: WallTag; lostConduits: string[] } | null {
  const { tag: source } = setup;
  const plan = planDocumentById(scene, planDocumentId);
  const elev = wallElevationById(scene, source.wallElevationId);
  if (!plan || !elev) return null;
  const tag: WallTag = {
    ...copyRecords(source),
    planDocumentId,
    pinnedVersionId: elev.currentVersionId,
    center: { x: source.center.x + dx, y: source.center.y + dy },
  };
  plan.wallTags.push(tag);
  hangBeforeTag(scene, tag);
  return { tag, lostConduits: putBackConduits(scene, plan, { setup, dx, dy }) };
}

/** All that is on the elevation comes to the tag, also what was drawn on this plan and is still there. */
function hangBeforeTag(scene: Scene, { id: tagId }: WallTag): void {
  const room = new RoomRecords(scene);
  const tie = room.tieOf(tagId);
  if (!tie) return;
  const onWall = entriesIn(tie.wall);
  const arrival = { precedence: "wall", hangs: () => true, isPlaced: () => true } as const;
  for (const { item } of onWall) joinPlan(room, tie, item, arrival);
  new PlaceFollowing(room).follow(onWall.map((entry) => ({ ...entry, spot: true, height: true })));
}

/** Those that had gone with the tag. Gives the names of those that join something else than this plan has. */
function putBackConduits(
  scene: Scene,
  plan: PlanDocument,
  { setup, dx, dy }: { setup: WallTagSetup; dx: number; dy: number },
): string[] {
  const drawings = drawingsOf(scene);
  const known = new Set(drawings.flatMap(({ connections }) => connections.map(({ id }) => id)));
  const items = new Set(plan.components.map(({ id }) => id));
  const gone = copyRecords(setup.planConnections.filter(({ id }) => !known.has(id)));
  const isLost = (conduit: SceneConnection) => endsOn(conduit).some((id) => !items.has(id));
  const connections = gone.filter((conduit) => !isLost(conduit));
  carryPlaces({ connections }, (point) => addVec3(point, { x: dx, y: dy, z: 0 }));
  plan.connections.push(...connections);
  const named = [...setup.planComponents, ...drawings.flatMap(({ components }) => components)];
  return gone.filter(isLost).map((conduit) => conduitName(conduit, named));
}

/** Adds a copy of the tag with an elevation of its own, which opens. Null without a plan for it. */
export function pasteWallTag(
  scene: Scene,
  setup: WallTagSetup,
  { dx, dy, planDocumentId = setup.planDocumentId }: PasteWallTagOptions,
): { tag: WallTag; elev: WallElevation } | null {
  const plan = planDocumentById(scene, planDocumentId);
  if (!plan) return null;
  const { elev, newIds } = pasteElevation(scene, setup);
  const newPlanIds = pasteBeforeWall(plan, setup, { newIds, offset: { x: dx, y: dy, z: 0 } });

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
    componentLinks: (source.componentLinks ?? []).flatMap((link) => {
      const elevComponentId = newIds.get(link.elevComponentId);
      const planComponentId = newPlanIds.get(link.planComponentId);
      return elevComponentId && planComponentId ? [{ elevComponentId, planComponentId }] : [];
    }),
  };
  if (setup.namesItsSheet) {
    tag.labelBottom = defaultTagBottomLabel;
    delete tag.unnumberedSheetId;
  }
  plan.wallTags.push(tag);
  setActiveElevation(scene, elev.id);
  return { tag, elev };
}

/**
 * What the plan shows of the wall, as copies of the items with the new ids that its elevation has. Gives the
 * ids of these copies by those of the originals.
 */
function pasteBeforeWall(
  plan: PlanDocument,
  { tag, planComponents, planConnections }: WallTagSetup,
  { newIds, offset }: { newIds: ReadonlyMap<Id, Id>; offset: Vec3 },
): ReadonlyMap<Id, Id> {
  const ids = new Map<Id, Id>();
  for (const { elevComponentId, planComponentId } of tag.componentLinks ?? []) {
    const twinId = newIds.get(elevComponentId);
    if (twinId) ids.set(planComponentId, planCopyId(twinId, plan.components));
  }
  const present = itemsThere(plan, planComponents, offset);
  const copies = copyComponents(planComponents, { ids: new Map([...ids, ...present]), offset });
  renewGroupIds(copies.components, newGroupId);
  for (const copy of copies.components) {
    const known = plan.components.find(({ id }) => id === copy.id);
    if (known) known.placement = copy.placement;
    else plan.components.push(copy);
  }
  // Conduits came with the items that they join.
  const conduits = planConnections.filter((conduit) =>
    endsOn(conduit).some((id) => !present.has(id)),
  );
  plan.connections.push(...copyConnections(conduits, copies.newIds, offset));
  return copies.newIds;
}

/**
 * A plan that was copied without its tags has the items already: the tag then ties them, and brings none
 * of them again. Gives their ids by those of the originals.
 */
function itemsThere(
  { components, wallTags }: PlanDocument,
  originals: readonly SceneComponent[],
  offset: Vec3,
): ReadonlyMap<Id, Id> {
  const loose = components.filter(({ id }) => !wallTags.some((tag) => isLinkedByTag(tag, id)));
  const ids = new Map<Id, Id>();
  for (const original of originals) {
    const place = loose.findIndex((item) => isCopyAt(item, original, offset));
    const [item] = place < 0 ? [] : loose.splice(place, 1);
    if (item) ids.set(original.id, item.id);
  }
  return ids;
}

/** A room and its tag, pasted one after the other by hand, may lie so far apart. Inches */
const REACH = 12;

function isCopyAt(item: SceneComponent, original: SceneComponent, offset: Vec3): boolean {
  const names = ["kind", "make", "model", "label"] as const;
  if (names.some((name) => item[name] !== original[name])) return false;
  const [from, to] = [original.placement, item.placement];
  if (from.type !== "absolute" || to.type !== "absolute") return false;
  const { x, y } = subtractVec3(addVec3(from.pos, offset), to.pos);
  return Math.hypot(x, y) < REACH;
}

function pasteElevation(
  scene: Scene,
  { elev: source, isUnnamed }: WallTagSetup,
): { elev: WallElevation; newIds: ReadonlyMap<Id, Id> } {
  const { components, newIds } = copyComponents(source.components);
  renewGroupIds(components, newGroupId);
  const elev = createWallElevation(scene, {
    ...(!isUnnamed && { name: source.name }),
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
