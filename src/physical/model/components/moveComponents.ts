import { componentDrawings } from "../../../foundations/model/editing/componentDrawings";
import { allSchematicDevices } from "../../../foundations/model/editing/schematicRecords";
import type {
  Id,
  PhysicalView,
  Scene,
  SceneComponent,
  Vec3,
} from "../../../foundations/model/scene";
import { activePlanDocument } from "../plans/planDocuments";
import { placeRackItem } from "../racks/rackPlacement";
import { addVec3, anchorSide, isFrontOrBackAnchor } from "../solver/boxGeometry";
import { isSurfaceMounted } from "./mounting";
import { placePersonOnFloor } from "./personFigures";
import { planUToSceneX } from "./viewAxes";

/** How far a drag has come, in the axes of the view that it happens in. */
export interface ViewMove {
  view: PhysicalView;
  du: number;
  dv: number;
  /** Racks that stand on the floor, and only go sideways with the others. */
  groundedIds?: readonly Id[];
}

/** A project without plans shows the components of its wall from above. */
export function componentsForView(scene: Scene, view: PhysicalView): SceneComponent[] {
  const plan = view === "plan" ? activePlanDocument(scene) : null;
  return plan?.components ?? scene.components;
}

/**
 * Rack items have slots of their own in an elevation, where `dragRackItems` moves them; in a section
 * they stay there. What is left of a removed rack moves like anything else until there is a rack again.
 */
export function movesThroughSlots(
  { kind }: SceneComponent,
  components: readonly SceneComponent[],
): boolean {
  return kind === "rackItem" && components.some((other) => other.kind === "rack");
}

export function moveComponentBy(scene: Scene, id: Id, move: ViewMove): void {
  const hasId = (component: SceneComponent) => component.id === id;
  const component = componentsForView(scene, move.view).find(hasId) ?? scene.components.find(hasId);
  if (!component) return;
  if (move.view !== "plan" && movesThroughSlots(component, scene.components)) return;

  shiftComponent(component, roomTravel(scene, component, move));
  if (component.placement.type !== "absolute") return;
  placePersonOnFloor(component);
  if (component.kind === "rack") settleRack(scene, component);
}

/** People walk on the floor, so a view from the side only moves them sideways. */
function roomTravel(scene: Scene, { id, kind }: SceneComponent, move: ViewMove): Vec3 {
  const { view, du, dv, groundedIds } = move;
  if (view === "plan") return { x: planUToSceneX(scene, du), y: dv, z: 0 };
  const z = kind === "person" || groundedIds?.includes(id) ? 0 : dv;
  return view === "elevation" ? { x: du, y: 0, z } : { x: 0, y: du, z };
}

export function shiftComponent(component: SceneComponent, by: Vec3): void {
  const { placement } = component;
  component.placement =
    placement.type === "absolute"
      ? { ...placement, pos: addVec3(placement.pos, by) }
      : { ...placement, offset: addVec3(placement.offset, by) };
}

/**
 * A carrier that has grown to one side has its middle elsewhere. What hangs on that stays where it was: a box
 * behind a display in the wall, and the next display of a video wall on it. What hangs on a face of the
 * carrier goes with the face.
 */
export function leaveAttached(
  components: readonly SceneComponent[],
  { id, sideways }: SceneComponent,
  { x, y, z }: Vec3,
): void {
  for (const other of components) {
    const { placement } = other;
    if (placement.type !== "relative" || placement.ref !== id) continue;
    const face = anchorSide(placement.refAnchor, sideways);
    shiftComponent(other, { x: face.x ? 0 : -x, y: face.y ? 0 : -y, z: face.z ? 0 : -z });
  }
}

/** A rack that nearly stands on the floor was meant to. */
const FLOOR_CATCH = 1 / 16;

function settleRack(scene: Scene, rack: SceneComponent): void {
  if (rack.placement.type !== "absolute") return;
  const { pos } = rack.placement;
  const standing = rack.size.h / 2;
  if (Math.abs(pos.z - standing) <= FLOOR_CATCH) {
    rack.placement = { type: "absolute", pos: { ...pos, z: standing } };
  }
  // Items of older files stand free in the room, and would be left behind.
  for (const { id, placement, rackMount } of scene.components) {
    const hangsOnRack = placement.type === "relative" && placement.ref === rack.id;
    if (rackMount?.rackId === rack.id && !hangsOnRack) placeRackItem(scene, id);
  }
}

// ── Depth ────────────────────────────────────────────────────────────────────

/**
 * Keeps an item of an elevation on its wall after its depth has changed: what stands on the wall
 * grows into the room, what is set into the wall grows backwards. Gives what has moved for that. The
 * devices on the schematic learn the new depth.
 */
export function applyComponentDepthChange(
  scene: Scene,
  component: SceneComponent,
  oldDepth: number,
): SceneComponent | undefined {
  const { id, placement, size } = component;
  const change = size.d - oldDepth;
  if (change === 0) return undefined;
  for (const device of allSchematicDevices(scene)) {
    if (device.elevationComponentId === id && device.sizeIn) {
      device.sizeIn = { ...device.sizeIn, d: size.d };
    }
  }
  // Its depth runs along the wall.
  if (component.sideways) return undefined;
  if (placement.type === "relative") {
    const { ref, refAnchor, selfAnchor } = placement;
    if (selfAnchor === "front" && refAnchor === "back") {
      // A mount behind its display: the display comes forward.
      const carrier = listHolding(scene, component).find((other) => other.id === ref);
      if (carrier) shiftComponent(carrier, { x: 0, y: change, z: 0 });
      return carrier;
    }
    if (isFrontOrBackAnchor(selfAnchor) || isFrontOrBackAnchor(refAnchor)) return component;
  }
  const y = isSurfaceMounted(component) ? change / 2 : -change / 2;
  shiftComponent(component, { x: 0, y, z: 0 });
  // Panels have their places in racks.
  const others = listHolding(scene, component).filter(({ rackMount }) => !rackMount);
  leaveAttached(others, component, { x: 0, y, z: 0 });
  return component;
}

function listHolding(scene: Scene, component: SceneComponent): SceneComponent[] {
  const drawings = componentDrawings(scene);
  return drawings.find(({ components }) => components.includes(component))?.components ?? [];
}

// ── Small rules of editing ───────────────────────────────────────────────────

/** Equal as long as everything stands where it stood. */
export function placementSignature({ components, planDocuments = [] }: Scene): string {
  return [components, ...planDocuments.map((plan) => plan.components)]
    .flat()
    .map(({ id, placement, rackMount }) => JSON.stringify([id, placement, rackMount ?? null]))
    .join("\n");
}
