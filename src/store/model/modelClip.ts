import { newGroupId } from "../../foundations/model/editing/ids";
import { renewGroupIds } from "../../foundations/model/editing/itemGroups";
import { copyRecords } from "../../foundations/model/editing/recordCopies";
import { annotationShownInView, isAnnotation } from "../../foundations/model/markup/annotation";
import type {
  Id,
  PhysicalView,
  Scene,
  SceneComponent,
  SceneConnection,
  Vec3,
} from "../../foundations/model/scene";
import { copyComponents, copyConnections } from "../../physical/model/components/componentCopies";
import { showsInView } from "../../physical/model/components/componentVisibility";
import { standBesideOthers } from "../../physical/model/components/newComponents";
import { endsOn } from "../../physical/model/components/takeOutComponents";
import { sceneProjection } from "../../physical/model/components/viewAxes";
import {
  findRackInstall,
  installRackItem,
  noRackSpaceText,
  rackUnderDrop,
} from "../../physical/model/racks/rackInstalls";
import { resolveViewedScene } from "../../physical/model/render/renderScene";
import { addVec3, isNearlySamePlace } from "../../physical/model/solver/boxGeometry";
import { isRackPowerWire } from "../../physical/model/solver/rackPowerLanes";
import { activeComponents, activeConnections, addActiveComponent } from "./activeDrawing";

/** Components as they lie in the clipboard. */
export interface ModelClip {
  components: SceneComponent[];
  /** Conduits and power wires with all their ends on the components */
  connections: SceneConnection[];
  /** The middle of them all: it lands under the pointer. */
  anchor?: Vec3;
}

/** Null when none of the ids is a component of the drawing in front. */
export function copyModelSelection(scene: Scene, ids: readonly Id[]): ModelClip | null {
  const components = copyRecords(activeComponents(scene).filter(({ id }) => ids.includes(id)));
  if (components.length === 0) return null;
  const { boxes } = resolveViewedScene(scene);
  const copied = new Set(components.map(({ id }) => id));
  for (const component of components) {
    const { id, placement } = component;
    const center = boxes.get(id)?.center;
    // What hangs on something that stays behind is pasted where it now stands.
    if (center && placement.type === "relative" && !copied.has(placement.ref)) {
      component.placement = { type: "absolute", pos: { ...center } };
    }
  }
  const centers = components.flatMap(({ id }) => boxes.get(id)?.center ?? []);
  const connections = activeConnections(scene).filter((connection) =>
    endsOn(connection).every((id) => copied.has(id)),
  );
  return { components, connections: copyRecords(connections), anchor: middleOf(centers) };
}

function middleOf(points: readonly Vec3[]): Vec3 | undefined {
  if (points.length === 0) return undefined;
  const middle = (axis: keyof Vec3) => {
    const values = points.map((point) => point[axis]);
    return (Math.min(...values) + Math.max(...values)) / 2;
  };
  return { x: middle("x"), y: middle("y"), z: middle("z") };
}

interface PastedModel {
  components: SceneComponent[];
  connections: SceneConnection[];
  /** Equipment without a rack of its own, with the rack that the original stands in. */
  ownRackIds: ReadonlyMap<SceneComponent, Id | undefined>;
}

/**
 * A clip ready to be put into a drawing: with new ids, and moved to its place. Markup can only be
 * pasted into the kind of view that it was drawn in; no other would show it.
 */
export function remapModelClip(clip: ModelClip, view: PhysicalView, offset: Vec3): PastedModel {
  const sources = clip.components.filter(
    ({ annotation }) => !annotation || annotationShownInView(annotation, view),
  );
  const { components, newIds } = copyComponents(sources, { offset });
  const ownRackIds = new Map<SceneComponent, Id | undefined>();
  for (const [i, component] of components.entries()) {
    if (!isAnnotation(component) && !showsInView(component, view)) showInView(component, view);
    if (component.kind === "rackItem" && !component.rackMount) {
      ownRackIds.set(component, sources[i]?.rackMount?.rackId);
    }
  }
  renewGroupIds(components, newGroupId);
  return {
    components,
    connections: copyConnections(clip.connections, newIds, offset),
    ownRackIds,
  };
}

/** Whether copies that are moved so far would cover an item of the same kind. Racks step aside alone. */
export function isModelClipPlaceTaken(scene: Scene, clip: ModelClip, by: Vec3): boolean {
  const lead = clip.components.find(
    ({ kind, placement }) => kind !== "rack" && placement.type === "absolute",
  );
  if (lead?.placement.type !== "absolute") return false;
  const spot = addVec3(lead.placement.pos, by);
  return activeComponents(scene).some(
    ({ kind, placement }) =>
      kind === lead.kind && placement.type === "absolute" && isNearlySamePlace(placement.pos, spot),
  );
}

/**
 * Puts a clip into the drawing in front. Equipment without a rack of its own goes into the one that
 * it lands on, else into that of the original. Null when all has a place, else what to tell the user.
 */
export function insertModelClip(
  scene: Scene,
  { components, connections, ownRackIds }: PastedModel,
  { view, isAtPointer, selectedId }: { view: PhysicalView; isAtPointer: boolean; selectedId?: Id },
): string | null {
  for (const component of components) {
    const { placement } = component;
    const ownRackId = ownRackIds.get(component);
    const place =
      isAtPointer && ownRackIds.has(component) && placement.type === "absolute"
        ? { view, ...sceneProjection(scene, view).project(placement.pos) }
        : undefined;
    if (!ownRackId && !(place && rackUnderDrop(scene, place))) {
      if (component.kind === "rack") standBesideOthers(component, activeComponents(scene));
      addActiveComponent(scene, component);
      continue;
    }
    const install = findRackInstall(scene, { place, ownRackId, selectedId });
    if (typeof install === "string") return install;
    if (!installRackItem(scene, component, install)) return noRackSpaceText;
  }
  // Plans show racks without what is in them.
  const shown = connections.filter((item) => view !== "plan" || !isRackPowerWire(item));
  activeConnections(scene).push(...shown);
  return null;
}

/** Equipment hidden where it is pasted, such as a plan's copy in an elevation, would seem lost. */
function showInView(component: SceneComponent, view: PhysicalView): void {
  if (view === "plan") component.showOnPlan = true;
  else if (view === "section") component.showOnSection = true;
  else component.showOnElevation = true;
}
