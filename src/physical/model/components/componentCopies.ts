import { makeId } from "../../../foundations/model/editing/ids";
import { copyRecords } from "../../../foundations/model/editing/recordCopies";
import { isAnnotation } from "../../../foundations/model/markup/annotation";
import type {
  Id,
  Placement,
  SceneComponent,
  SceneConnection,
  Vec3,
} from "../../../foundations/model/scene";
import { addVec3, origin } from "../solver/boxGeometry";
import { carryPlaces } from "../walls/carriedPlaces";
import { placePersonOnFloor } from "./personFigures";
import { endsOn } from "./takeOutComponents";

interface ComponentCopies {
  components: SceneComponent[];
  /** From every component to its copy. */
  newIds: ReadonlyMap<Id, Id>;
}

interface CopyOptions {
  offset?: Vec3;
  /** Ids that copies are to have; the others get new ones. */
  ids?: ReadonlyMap<Id, Id>;
}

/**
 * Copies that live on their own: what hung on a copied component hangs on the copy, and nothing
 * refers to the originals or to their twins in other drawings.
 */
export function copyComponents(
  sources: readonly SceneComponent[],
  { offset = origin, ids }: CopyOptions = {},
): ComponentCopies {
  const newIds = new Map(
    sources.map((source) => {
      const id = ids?.get(source.id) ?? makeId(isAnnotation(source) ? "ann" : "comp");
      return [source.id, id] as const;
    }),
  );
  const components = sources.map((source) => copyComponent(source, newIds, offset));
  return { components, newIds };
}

function copyComponent(
  source: SceneComponent,
  newIds: ReadonlyMap<Id, Id>,
  offset: Vec3,
): SceneComponent {
  const copy = copyRecords(source);
  copy.id = newIds.get(source.id) ?? source.id;
  copy.placement = copyPlacement(source, newIds, offset);
  placePersonOnFloor(copy);
  delete copy.planComponentId;

  const rackId = source.rackMount && newIds.get(source.rackMount.rackId);
  if (copy.rackMount && rackId) copy.rackMount.rackId = rackId;
  else delete copy.rackMount;

  if (copy.annotation?.tagKeyNotes) {
    const notes = Object.entries(copy.annotation.tagKeyNotes);
    copy.annotation.tagKeyNotes = Object.fromEntries(
      notes.map(([tagId, note]) => [newIds.get(tagId) ?? tagId, note]),
    );
  }
  keepModuleEdit(copy, newIds);
  return copy;
}

/** Where a copy stands that hung on something that was not copied: over the middle of the floor. */
const FREED_HEIGHT = 48;

function copyPlacement(
  source: SceneComponent,
  newIds: ReadonlyMap<Id, Id>,
  offset: Vec3,
): Placement {
  const { placement, size } = source;
  if (placement.type === "absolute") {
    const way = standsOnFloor(source) ? { ...offset, z: 0 } : offset;
    return { type: "absolute", pos: addVec3(placement.pos, way) };
  }
  const ref = newIds.get(placement.ref);
  if (ref) return { ...placement, ref, offset: { ...placement.offset } };
  const { x, y, z } = offset;
  return { type: "absolute", pos: { x, y: y || size.d / 2, z: FREED_HEIGHT + z } };
}

/** So do its copies, wherever they are dropped. */
export function standsOnFloor({ kind, placement, size }: SceneComponent): boolean {
  if (placement.type !== "absolute") return false;
  return kind === "person" || (kind === "rack" && placement.pos.z === size.h / 2);
}

/** A drawing module open for editing stays open only together with its loose pieces. */
function keepModuleEdit(copy: SceneComponent, newIds: ReadonlyMap<Id, Id>): void {
  if (!copy.moduleEditing) return;
  const pieceIds = copy.moduleEditingPieceIds ?? [];
  if (pieceIds.every((id) => newIds.has(id))) {
    copy.moduleEditingPieceIds = pieceIds.flatMap((id) => newIds.get(id) ?? []);
  } else {
    delete copy.moduleEditing;
    delete copy.moduleEditingPieceIds;
  }
}

/** Copies of the connections between copied components, moved as far as these. */
export function copyConnections(
  sources: readonly SceneConnection[],
  newIds: ReadonlyMap<Id, Id>,
  offset: Vec3 = origin,
): SceneConnection[] {
  const copies = sources.flatMap((source) => connectionBetween(source, newIds) ?? []);
  carryPlaces({ connections: copies }, (point) => addVec3(point, offset));
  return copies.map((connection) => ({ ...connection, id: makeId("conn") }));
}

/** The connection as it joins the components that stand for its own elsewhere; null when one is missing. */
function connectionBetween(
  source: SceneConnection,
  newIds: ReadonlyMap<Id, Id>,
): SceneConnection | null {
  if (!endsOn(source).every((id) => newIds.has(id))) return null;
  const newId = (id: Id) => newIds.get(id) ?? id;
  const connection = copyRecords(source);
  const { from, to, powerSourceId } = connection;
  return {
    ...connection,
    from: { ...from, component: newId(from.component) },
    ...(to && { to: { ...to, component: newId(to.component) } }),
    ...(powerSourceId && { powerSourceId: newId(powerSourceId) }),
  };
}
