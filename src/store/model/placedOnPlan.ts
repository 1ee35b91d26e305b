import { findComponentAnywhere } from "../../foundations/model/editing/componentDrawings";
import type { Id, PlanDocument, Point, Scene } from "../../foundations/model/scene";
import { standBesideOthers } from "../../physical/model/components/newComponents";
import { makeRoomOfPage } from "../../physical/model/plans/planCalibration";
import { activePlanDocument, planDocumentById } from "../../physical/model/plans/planDocuments";
import { type Entry, isOnPlan, RoomRecords } from "../../physical/model/walls/roomRecords";
import { isBeforeWall } from "../../physical/model/walls/wallOwners";
import { planToElevation, tagViewMargin } from "../../physical/model/wallTags/wallTagGeometry";
import { resolveMasterDevice } from "../../schematic/model/devices/deviceLookups";
import { planComponentForPlacement, takeOffPlan } from "./crossPlacement";
import { findLinkedSchematicDevice, planIdOfComponent } from "./drawingPlaces";

interface PendingPlacement {
  componentId: Id | null;
  deviceId: Id | null;
}

interface PlacedOnPlan {
  componentId: Id;
  label: string;
}

/**
 * Moves the item's component on a plan here, or makes one. The active plan is the one that was
 * clicked: the user may have turned to it since he asked. Null when there is no plan.
 */
export function placeOnPlan(
  scene: Scene,
  pending: PendingPlacement,
  { x, y }: Point,
): PlacedOnPlan | null {
  const plan = activePlanDocument(scene);
  if (!plan) return null;
  const device = pending.componentId
    ? findLinkedSchematicDevice(scene, pending.componentId)
    : resolveMasterDevice(scene, pending.deviceId);
  const componentId = pending.componentId ?? device?.elevationComponentId;
  const component = findComponentAnywhere(scene, componentId);
  const label = device?.label || component?.label || "Device";

  const room = new RoomRecords(scene);
  const records = component ? room.entriesOf(component.id) : [];
  // What a wall marker put onto this plan is the item, also when another plan shows it as well.
  const shown = records.flatMap((entry) => room.twinsOf(entry));
  const placed = records.flatMap((entry) => room.counterpartsOf(entry)).filter(isOnPlan);
  const known = [...records, ...shown, ...placed];
  const here = known.filter(({ drawing }) => drawing === plan);
  const onPlan = ofRoomAround(room, here, { x, y }) ?? here[0] ?? placed[0];
  const twinId = [onPlan?.item.id, device?.planComponentId].find((id) =>
    planIdOfComponent(scene, id),
  );
  if (twinId) {
    const isMoved = moveOnPlan(scene, { componentId: twinId, plan }, { x, y });
    return isMoved ? { componentId: twinId, label } : null;
  }

  const made = planComponentForPlacement(scene, { component, device }, { x, y });
  standBesideOthers(made, plan.components, "plan");
  makeRoomOfPage(scene, plan);
  plan.components.push(made);
  if (device) device.planComponentId = made.id;
  if (component) component.planComponentId = made.id;
  return { componentId: made.id, label };
}

/** Equal rooms have one each. That of the room moves in which the user clicks, not one from next door. */
function ofRoomAround(
  room: RoomRecords,
  entries: readonly Entry[],
  place: Point,
): Entry | undefined {
  const distance = (entry: Entry) => {
    const seen = room.twinsOf(entry).flatMap(({ tie: { tag } }) => {
      const { x: along, y: out } = planToElevation(tag, place);
      return Math.abs(along) <= tag.width / 2 && out >= -tagViewMargin ? out : [];
    });
    return Math.min(...seen);
  };
  const [nearest] = [...entries].sort((a, b) => distance(a) - distance(b));
  return nearest && Number.isFinite(distance(nearest)) ? nearest : undefined;
}

/** Brings a component that stands on some plan to a place on this one. */
function moveOnPlan(
  scene: Scene,
  { componentId, plan }: { componentId: Id; plan: PlanDocument },
  { x, y }: Point,
): boolean {
  if (!plan.components.some(({ id }) => id === componentId)) {
    const taken = takeOffPlan(scene, componentId);
    if (taken) plan.components.push(taken);
  }
  const component = planDocumentById(scene, plan.id)?.components.find(
    ({ id }) => id === componentId,
  );
  if (!component) return false;
  const { placement, size } = component;
  const z = placement.type === "absolute" ? placement.pos.z : size.h / 2;
  component.placement = { type: "absolute", pos: { x, y, z } };
  standBesideOthers(component, plan.components, "plan");
  takeOutOfWalls(scene, { drawing: plan, item: component });
  return true;
}

/** A drag leaves a box in its wall. Who places it elsewhere wants it there. */
function takeOutOfWalls(scene: Scene, onPlan: Entry): void {
  const room = new RoomRecords(scene);
  for (const twin of room.twinsOf(onPlan)) {
    if (isBeforeWall(twin.tie, onPlan.item) || !room.isSetIntoWall(twin)) continue;
    room.moveTo(twin, { ...room.centerOf(twin), y: twin.item.size.d / 2 });
  }
}
