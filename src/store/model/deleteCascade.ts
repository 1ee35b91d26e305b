import { componentDrawings } from "../../foundations/model/editing/componentDrawings";
import { currentSchematicPages } from "../../foundations/model/editing/schematicRecords";
import type {
  Id,
  Scene,
  SceneComponent,
  SceneConnection,
  WallTag,
} from "../../foundations/model/scene";
import { endsOn, takeOutComponents } from "../../physical/model/components/takeOutComponents";
import { planVersions } from "../../physical/model/plans/planDocuments";
import { elevationVersions } from "../../physical/model/walls/wallElevations";

/**
 * Removes a component with all that stands for it in other drawings, and cleans up what pointed at
 * them. Its device on the schematic stays, without its link.
 */
export function deleteComponentCascade(scene: Scene, componentId: Id): void {
  const removed = linkedComponentSet(scene, componentId);
  removeFromElevations(scene, removed);
  for (const plan of scene.planDocuments ?? []) {
    const lists = removeComponentsFromLists(plan, removed);
    const links = unlinkWallTags(plan.wallTags, removed);
    if (lists || links) planVersions.store(plan);
  }
  unlinkDevicesFromComponents(scene, removed);
}

/**
 * After elevations, plans or versions of them were deleted: nothing points at what only they held.
 * `before` is the scene with them.
 */
export function unlinkLostComponents(scene: Scene, before: Scene): void {
  const there = componentIdsOfAllVersions(scene);
  const lost = new Set([...componentIdsOfAllVersions(before)].filter((id) => !there.has(id)));
  for (const component of componentDrawings(scene).flatMap(({ components }) => components)) {
    unlinkFromPlan(component, lost);
  }
  unlinkDevicesFromComponents(scene, lost);
}

function componentIdsOfAllVersions({ wallElevations = [], planDocuments = [] }: Scene): Set<Id> {
  const drawings = [...wallElevations, ...planDocuments];
  const contents = drawings.flatMap((drawing) => [drawing, ...drawing.versions]);
  const waiting = planDocuments.flatMap(({ waitingComponents = [] }) => waitingComponents);
  const components = contents.flatMap((content) => content.components);
  return new Set([...components, ...waiting.map(({ component }) => component)].map(({ id }) => id));
}

function unlinkFromPlan(item: { planComponentId?: Id }, removed: ReadonlySet<Id>): void {
  if (item.planComponentId && removed.has(item.planComponentId)) delete item.planComponentId;
}

export function removeFromElevations(scene: Scene, removed: ReadonlySet<Id>): void {
  removeComponentsFromLists(scene, removed);
  for (const elevation of scene.wallElevations ?? []) {
    // The active elevation shares its lists with the root, and takes over the new ones.
    const isActive = elevation.id === scene.activeWallElevationId;
    if (!isActive && removeComponentsFromLists(elevation, removed)) {
      elevationVersions.store(elevation);
    }
  }
}

interface DrawingLists {
  components: SceneComponent[];
  connections: SceneConnection[];
}

/** The component with its twins on plans and elevations, and theirs. */
export function linkedComponentSet(scene: Scene, componentId: Id): Set<Id> {
  const drawings = componentDrawings(scene);
  const pairs = drawings.flatMap(({ components }) =>
    components.flatMap(({ id, planComponentId }) =>
      planComponentId ? [[id, planComponentId] as const] : [],
    ),
  );
  for (const { componentLinks } of scene.planDocuments?.flatMap((plan) => plan.wallTags) ?? []) {
    for (const link of componentLinks ?? []) {
      pairs.push([link.elevComponentId, link.planComponentId]);
    }
  }
  const linked = new Set([componentId]);
  let size = 0;
  while (size < linked.size) {
    size = linked.size;
    for (const [a, b] of pairs) if (linked.has(a) || linked.has(b)) linked.add(a).add(b);
  }
  return linked;
}

/** What hung on a removed component stays in its place. False when nothing was linked to any. */
export function removeComponentsFromLists(
  drawing: DrawingLists,
  removed: ReadonlySet<Id>,
): boolean {
  const isLinked = ({ id, placement, planComponentId, rackMount }: SceneComponent) => {
    const ref = placement.type === "relative" ? placement.ref : undefined;
    return [id, planComponentId, rackMount?.rackId, ref].some(
      (other) => other && removed.has(other),
    );
  };
  const isConnected = (connection: SceneConnection) =>
    endsOn(connection).some((id) => removed.has(id));
  if (!drawing.components.some(isLinked) && !drawing.connections.some(isConnected)) return false;

  takeOutComponents(drawing, removed);
  for (const component of drawing.components) unlinkFromPlan(component, removed);
  return true;
}

/** False when no tag linked any of the components. */
export function unlinkWallTags(tags: readonly WallTag[], removed: ReadonlySet<Id>): boolean {
  let changed = false;
  for (const tag of tags) {
    const links = tag.componentLinks?.filter(
      (link) => !removed.has(link.elevComponentId) && !removed.has(link.planComponentId),
    );
    if (!links || links.length === tag.componentLinks?.length) continue;
    tag.componentLinks = links;
    changed = true;
  }
  return changed;
}

function unlinkDevicesFromComponents(scene: Scene, removed: ReadonlySet<Id>): void {
  for (const device of currentSchematicPages(scene).flatMap((page) => page.devices)) {
    unlinkFromPlan(device, removed);
    if (!device.elevationComponentId || !removed.has(device.elevationComponentId)) continue;
    delete device.elevationComponentId;
    delete device.assignedRackId;
  }
}
