import {
  allComponents,
  findComponentAnywhere,
} from "../../../foundations/model/editing/componentDrawings";
import { newGroupId } from "../../../foundations/model/editing/ids";
import { renewGroupIds } from "../../../foundations/model/editing/itemGroups";
import { copyRecords } from "../../../foundations/model/editing/recordCopies";
import { boundsBox, boxCentre } from "../../../foundations/model/geometry/boxes";
import {
  annotationVisibilityForView,
  isAnnotation,
} from "../../../foundations/model/markup/annotation";
import type {
  Id,
  PhysicalView,
  Scene,
  SceneComponent,
  SceneConnection,
  Size,
  Vec3,
} from "../../../foundations/model/scene";
import {
  copyComponents,
  copyConnections,
  standsOnFloor,
} from "../../../physical/model/components/componentCopies";
import { showsInView } from "../../../physical/model/components/componentVisibility";
import { markupFrameSize, sizeWithFrame } from "../../../physical/model/components/markupFrames";
import { placeAtWall } from "../../../physical/model/components/mounting";
import type { DropPlace } from "../../../physical/model/components/newComponents";
import { endsOn } from "../../../physical/model/components/takeOutComponents";
import {
  boxInView,
  roomPointInView,
  sceneProjection,
} from "../../../physical/model/components/viewAxes";
import { projectRacks } from "../../../physical/model/racks/projectRacks";
import {
  findRackInstall,
  installRackItem,
  noRackSpaceText,
  rackUnderDrop,
} from "../../../physical/model/racks/rackInstalls";
import { resolveViewedScene } from "../../../physical/model/render/renderScene";
import { sceneCut } from "../../../physical/model/render/sectionCut";
import {
  emptyBounds,
  extendByBox,
  isWithinCut,
  markupPlaceInCut,
} from "../../../physical/model/render/viewExtents";
import { addVec3, makeBox, origin } from "../../../physical/model/solver/boxGeometry";
import { isRackPowerWire } from "../../../physical/model/solver/rackPowerLanes";
import type { SolvedScene } from "../../../physical/model/solver/solveScene";
import { twinsOf } from "../../../physical/model/walls/linkedTwins";
import { drawingsOf } from "../../../physical/model/walls/roomRecords";
import { masterDeviceId } from "../../../schematic/model/devices/deviceCopies";
import { resolveMasterDevice } from "../../../schematic/model/devices/deviceLookups";
import { activeComponents, activeConnections, addActiveComponent } from "../activeDrawing";
import { findLinkedSchematicDevice } from "../drawingPlaces";
import { activePageOf } from "../panePages";
import { linkAgain } from "../returnedEquipment";

/** Components as they lie in the clipboard. */
export interface ModelClip {
  /** The view in which they were copied */
  view: PhysicalView;
  components: SceneComponent[];
  /** Conduits and power wires with all their ends on the components */
  connections: SceneConnection[];
  /** The middle of all that they cover in the view: it lands under the pointer. */
  anchor?: Vec3;
  /** The devices that the components stand for, by the ids of these */
  deviceIds: Readonly<Record<Id, Id>>;
}

/** Null when none of the ids is a component of the drawing in front. What is in a rack goes along. */
export function copyModelSelection(
  scene: Scene,
  view: PhysicalView,
  ids: readonly Id[],
): ModelClip | null {
  const isCopied = ({ id, rackMount }: SceneComponent) =>
    ids.includes(id) || ids.includes(rackMount?.rackId ?? "");
  const components = copyRecords(activeComponents(scene).filter(isCopied));
  if (components.length === 0) return null;
  const { boxes, components: solved } = resolveViewedScene(scene);
  const copied = new Set(components.map(({ id }) => id));
  for (const component of components) {
    const { id, placement } = component;
    const center = boxes.get(id)?.center;
    // What hangs on something that stays behind is pasted where it now stands.
    if (center && placement.type === "relative" && !copied.has(placement.ref)) {
      component.placement = { type: "absolute", pos: { ...center } };
    }
  }
  const connections = activeConnections(scene).filter((connection) =>
    endsOn(connection).every((id) => copied.has(id)),
  );
  const devices = components.flatMap(({ id }) => {
    const device = findLinkedSchematicDevice(scene, id);
    return device ? [[id, masterDeviceId(device)]] : [];
  });
  const placed = solved.filter(({ component }) => copied.has(component.id));
  return {
    ...{ view, components, connections: copyRecords(connections) },
    anchor: middleOfOutline(scene, view, placed),
    deviceIds: Object.fromEntries(devices),
  };
}

/**
 * The clip as another project can take it. Projects that were made from one template have equal ids for
 * what became different equipment.
 */
export function clipForOtherProject(clip: ModelClip): ModelClip {
  const { components, newIds } = copyComponents(clip.components);
  const connections = copyConnections(clip.connections, newIds);
  return { ...clip, components, connections, deviceIds: {} };
}

/** Whether a rack of a plan holds equipment: a plan shows none of it, so the clip has none either. */
export function leavesEquipmentBehind(scene: Scene, { view, components }: ModelClip): boolean {
  if (view !== "plan") return false;
  const racks = components.filter(({ kind }) => kind === "rack").map(({ id }) => id);
  const onWalls = projectRacks(scene).filter(
    ({ id, planComponentId = "" }) =>
      racks.includes(planComponentId) ||
      twinsOf(scene, id).some(({ component }) => racks.includes(component.id)),
  );
  return allComponents(scene).some(({ rackMount }) =>
    onWalls.some(({ id }) => id === rackMount?.rackId),
  );
}

/** A room and what stands in one of its corners: their middle is that of the room. */
function middleOfOutline(
  scene: Scene,
  view: PhysicalView,
  items: SolvedScene["components"],
): Vec3 | undefined {
  const place = middleOf(items.map(({ box }) => box.center));
  if (!place) return undefined;
  const projection = sceneProjection(scene, view);
  const outline = emptyBounds();
  for (const { component, box } of items) {
    const isTurned = view === "plan" || isAnnotation(component);
    extendByBox(outline, boxInView(box, projection), isTurned ? component.rotationDeg : 0);
  }
  return roomPointInView(scene, { view, ...boxCentre(boundsBox(outline)) }, place);
}

function middleOf(points: readonly Vec3[]): Vec3 | undefined {
  if (points.length === 0) return undefined;
  const middle = (axis: keyof Vec3) => {
    const values = points.map((point) => point[axis]);
    return (Math.min(...values) + Math.max(...values)) / 2;
  };
  return { x: middle("x"), y: middle("y"), z: middle("z") };
}

/**
 * The clip as another kind of view shows it. Markup is flat, so it is drawn anew there, where it lay
 * among the others; and how far into the room of a plan an item stood says nothing on a wall.
 */
export function modelClipInView(scene: Scene, clip: ModelClip, view: PhysicalView): ModelClip {
  const { anchor } = clip;
  if (clip.view === view || !anchor) return clip;
  const equipment = clip.components.flatMap(({ annotation, placement }) =>
    annotation || placement.type !== "absolute" ? [] : placement.pos,
  );
  const middle = middleOf(equipment) ?? anchor;
  const [from, to] = [clip.view, view].map((shown) =>
    sceneProjection(scene, shown).project(middle),
  );
  const components = copyRecords(clip.components);
  for (const component of components) {
    const { annotation, placement } = component;
    if (!annotation) {
      if (clip.view === "plan") placeAtWall(component);
      continue;
    }
    if (annotation.createdInView !== clip.view || placement.type !== "absolute") continue;
    const at = sceneProjection(scene, clip.view).project(placement.pos);
    const u = at.u - (from?.u ?? 0) + (to?.u ?? 0);
    const v = at.v - (from?.v ?? 0) + (to?.v ?? 0);
    component.placement = { type: "absolute", pos: roomPointInView(scene, { view, u, v }, origin) };
    component.size = sizeWithFrame(flatMarkup, view, markupFrameSize(component, clip.view));
    Object.assign(component, annotationVisibilityForView(view));
    annotation.createdInView = view;
  }
  // Where a conduit runs to on a plan is no point of a wall either.
  const isOtherRoom = clip.view === "plan" || view === "plan";
  const connections = clip.connections.filter(({ toPoint }) => !isOtherRoom || !toPoint);
  return { ...clip, view, components, connections };
}

const flatMarkup: Size = { w: 0.1, d: 0.1, h: 0.1 };

interface PastedModel extends Pick<ModelClip, "components" | "connections" | "deviceIds"> {
  /** Equipment without a rack of its own, with the rack that the original stands in. */
  ownRackIds: ReadonlyMap<SceneComponent, Id | undefined>;
}

/**
 * A clip ready to be put into a drawing, and moved to its place. Copies get new ids; what was cut
 * out, and is in no drawing any more, comes back under its own.
 */
export function remapModelClip(scene: Scene, clip: ModelClip, offset: Vec3): PastedModel {
  const { view, connections, deviceIds } = clip;
  // An older version of another drawing may be open, without what stands in the one in work.
  const front = activePageOf(scene, view);
  const others = drawingsOf(scene).filter(({ id }) => id !== front);
  const elsewhere = new Set(others.flatMap(({ components }) => components.map(({ id }) => id)));
  const isBack = ({ id }: SceneComponent) =>
    !elsewhere.has(id) && !findComponentAnywhere(scene, id);
  // Plans show racks without what is in them.
  const copied = new Set(clip.components.map(({ id }) => id));
  const sources = clip.components.filter(
    ({ rackMount }) => view !== "plan" || !rackMount || !copied.has(rackMount.rackId),
  );
  const ids = new Map(sources.filter(isBack).map(({ id }) => [id, id]));
  const intoView = view === "section" ? addVec3(offset, wayIntoCut(scene, sources)) : offset;
  // Who stands on the floor stays on it, and notes stay with him.
  const way = sources.some(standsOnFloor) ? { ...intoView, z: 0 } : intoView;
  const { components, newIds } = copyComponents(sources, { offset: way, ids });
  const ownRackIds = new Map<SceneComponent, Id | undefined>();
  for (const [i, component] of components.entries()) {
    if (!isAnnotation(component) && !showsInView(component, view)) showInView(component, view);
    if (isAnnotation(component) && view === "section") drawInCut(component, scene);
    if (component.kind === "rackItem" && !component.rackMount) {
      ownRackIds.set(component, sources[i]?.rackMount?.rackId);
    }
  }
  renewGroupIds(components, newGroupId);
  return {
    components,
    connections: copyConnections(connections, newIds, way),
    deviceIds: Object.fromEntries(Object.entries(deviceIds).filter(([id]) => ids.has(id))),
    ownRackIds,
  };
}

/** What comes from another wall may stand where the cut of this section would leave it out. */
function wayIntoCut(scene: Scene, items: readonly SceneComponent[]): Vec3 {
  const cut = scene.cut?.enabled ? sceneCut(scene) : null;
  const boxes = items.flatMap(({ annotation, placement, size }) =>
    annotation || placement.type !== "absolute" ? [] : makeBox(placement.pos, size),
  );
  const middle = middleOf(boxes.map(({ center }) => center));
  const isSeen = !cut || boxes.some((box) => isWithinCut(box, cut));
  return isSeen || !middle ? origin : { ...origin, x: cut.x - middle.x };
}

/** Pasted markup belongs to the cut that new markup would belong to. */
function drawInCut({ placement }: SceneComponent, { cut }: Scene): void {
  if (placement.type === "absolute") placement.pos.x = markupPlaceInCut(cut);
}

/**
 * Puts a clip into the drawing in front. Equipment without a rack of its own goes into the one that
 * it lands on, else into that of the original. Null when all has a place, else what to tell the user.
 */
export function insertModelClip(
  scene: Scene,
  { components, connections, deviceIds, ownRackIds }: PastedModel,
  { view, isAtPointer, selectedId }: { view: PhysicalView; isAtPointer: boolean; selectedId?: Id },
): string | null {
  const panels: { component: SceneComponent; place?: DropPlace; ownRackId?: Id }[] = [];
  for (const component of components) {
    const { placement } = component;
    const ownRackId = ownRackIds.get(component);
    const place =
      isAtPointer && ownRackIds.has(component) && placement.type === "absolute"
        ? { view, ...sceneProjection(scene, view).project(placement.pos) }
        : undefined;
    if (!ownRackId && !(place && rackUnderDrop(scene, place))) {
      addActiveComponent(scene, component);
    } else panels.push({ component, place, ownRackId });
  }
  // They may go into a rack of the clip, which has all its own equipment by now.
  for (const { component, place, ownRackId } of panels) {
    const install = findRackInstall(scene, { place, ownRackId, selectedId });
    if (typeof install === "string") return install;
    if (!installRackItem(scene, component, install)) return noRackSpaceText;
  }
  // Plans show racks without what is in them.
  const shown = connections.filter((item) => view !== "plan" || !isRackPowerWire(item));
  activeConnections(scene).push(...shown);
  for (const component of components) {
    const device = resolveMasterDevice(scene, deviceIds[component.id]);
    // The one for which it stood before it was cut out
    if (device) linkAgain(scene, device, component);
  }
  return null;
}

/** Equipment hidden where it is pasted, such as a plan's copy in an elevation, would seem lost. */
function showInView(component: SceneComponent, view: PhysicalView): void {
  if (view === "plan") component.showOnPlan = true;
  else if (view === "section") component.showOnSection = true;
  else component.showOnElevation = true;
}
