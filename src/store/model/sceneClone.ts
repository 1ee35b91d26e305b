import { allComponents } from "../../foundations/model/editing/componentDrawings";
import { copyRecords } from "../../foundations/model/editing/recordCopies";
import type {
  Id,
  PlanDocument,
  Scene,
  SceneComponent,
  SceneConnection,
  WallElevation,
  WallTag,
} from "../../foundations/model/scene";
import { activeWallElevation } from "../../physical/model/walls/wallElevations";

/** A scene in which only the values under these keys are copies, for live edits inside them. */
export function cloneSceneKeys(scene: Scene, keys: readonly (keyof Scene)[]): Scene {
  const named = keys.filter((key) => key in scene).map((key) => [key, scene[key]] as const);
  return { ...scene, ...copyRecords(Object.fromEntries(named)) };
}

/** Keys for live edits that reach from plans into elevations. */
export const physicalCloneKeys: readonly (keyof Scene)[] = [
  "components",
  "connections",
  "wall",
  "cut",
  "ceiling",
  "wallElevations",
  "planDocuments",
  "planUnderlay",
];

interface SceneParts {
  components?: Iterable<Id>;
  connections?: Iterable<Id>;
  /** The ceiling will be edited. */
  ceiling?: boolean;
  /** The section cut of the active elevation will be edited: wall tags on plans follow it. */
  cut?: boolean;
  wallTags?: readonly Id[];
}

/**
 * A scene for one step of a drag: the listed records are copies, and so is every list and drawing
 * that leads to them; all else is shared with the given scene. Views compare by identity and so
 * redraw exactly what moved.
 */
export function cloneSceneParts(scene: Scene, parts: SceneParts): Scene {
  const copyLists = listCopier(parts);
  const ceiling = parts.ceiling && scene.ceiling ? { ceiling: { ...scene.ceiling } } : {};
  const active = activeWallElevation(scene);
  const next: Scene = { ...scene, ...copyLists(scene), ...ceiling };

  next.wallElevations = mapChanged(scene.wallElevations, (elevation) => {
    if (elevation === active) {
      return withWorkingFields(elevation, { ...copyLists(elevation), ...ceiling });
    }
    const lists = copyLists(elevation);
    return isEmpty(lists) ? elevation : withWorkingFields(elevation, lists);
  });

  const cutElevationId = parts.cut ? (active?.id ?? scene.activeWallElevationId) : null;
  next.planDocuments = mapChanged(scene.planDocuments, (plan) => {
    const isCopied = ({ id, wallElevationId }: WallTag) =>
      wallElevationId === cutElevationId || (parts.wallTags?.includes(id) ?? false);
    const fields = { ...copyLists(plan), ...copyTags(plan, isCopied) };
    return isEmpty(fields) ? plan : withWorkingFields(plan, fields);
  });
  return next;
}

/** The ids with all that moves along inside racks: a rack takes its items, an item its rack. */
export function withRackMembers(scene: Scene, ids: Iterable<Id>): Id[] {
  const moved = new Set(ids);
  const components = allComponents(scene);
  const racks = new Set<Id>();
  for (const component of components) {
    if (!moved.has(component.id)) continue;
    if (component.kind === "rack") racks.add(component.id);
    if (component.rackMount) racks.add(component.rackMount.rackId);
  }
  if (racks.size === 0) return [...moved];
  for (const component of components) {
    const rackId = component.rackMount?.rackId;
    if (racks.has(component.id) || (rackId && racks.has(rackId))) moved.add(component.id);
  }
  return [...moved];
}

/** The list with deep copies of the listed items, or null when it holds none of them. */
function cloneListedItems<T extends { id: Id }>(
  list: readonly T[],
  ids: ReadonlySet<Id>,
): T[] | null {
  if (!list.some((item) => ids.has(item.id))) return null;
  const copies = new Map<object, object>();
  return list.map((item) => (ids.has(item.id) ? copyRecords(item, copies) : item));
}

/** Makes any later change in place fail. Tests keep the store's scenes so, to find offenders. */
export function freezeScene(value: object): void {
  if (Object.isFrozen(value)) return;
  Object.freeze(value);
  for (const item of Object.values(value)) {
    if (typeof item === "object" && item !== null) freezeScene(item);
  }
}

interface DrawingLists {
  components: SceneComponent[];
  connections: SceneConnection[];
}

/**
 * Copies the lists of one drawing that hold edited records. The scene's root and the active
 * elevation share their lists, so a list met again gives the same copy.
 */
function listCopier(parts: SceneParts): (drawing: DrawingLists) => Partial<DrawingLists> {
  const componentIds = new Set(parts.components);
  const connectionIds = new Set(parts.connections);
  const copies = new Map<object, object | null>();

  function copyOnce<T extends { id: Id }>(list: T[], ids: ReadonlySet<Id>): T[] | null {
    if (ids.size === 0) return null;
    if (!copies.has(list)) copies.set(list, cloneListedItems(list, ids));
    return copies.get(list) as T[] | null;
  }

  return (drawing) => {
    const components = copyOnce(drawing.components, componentIds);
    const connections = copyOnce(drawing.connections, connectionIds);
    return { ...(components && { components }), ...(connections && { connections }) };
  };
}

function copyTags(plan: PlanDocument, isCopied: (tag: WallTag) => boolean): Partial<PlanDocument> {
  if (!plan.wallTags.some(isCopied)) return {};
  return { wallTags: plan.wallTags.map((tag) => (isCopied(tag) ? { ...tag } : tag)) };
}

/** The drawing with new working fields, which its current version shares. */
function withWorkingFields<D extends WallElevation | PlanDocument>(
  drawing: D,
  fields: NoInfer<Partial<D>>,
): D {
  const named = drawing.versions.findIndex(({ id }) => id === drawing.currentVersionId);
  const current = Math.max(0, named);
  const versions = drawing.versions.map((version, index) =>
    index === current ? { ...version, ...fields } : version,
  );
  return { ...drawing, ...fields, versions };
}

function mapChanged<T>(list: T[] | undefined, change: (item: T) => T): T[] | undefined {
  const changed = list?.map(change);
  return changed?.some((item, index) => item !== list?.[index]) ? changed : list;
}

function isEmpty(fields: object): boolean {
  return Object.keys(fields).length === 0;
}
