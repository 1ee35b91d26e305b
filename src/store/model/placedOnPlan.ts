import { findComponentAnywhere } from "../../foundations/model/editing/componentDrawings";
import type { Id, Point, Scene } from "../../foundations/model/scene";
import { standBesideOthers } from "../../physical/model/components/newComponents";
import { makeRoomOfPage } from "../../physical/model/plans/planCalibration";
import { activePlanDocument } from "../../physical/model/plans/planDocuments";
import { type Entry, isOnPlan, RoomRecords } from "../../physical/model/walls/roomRecords";
import { isBeforeWall } from "../../physical/model/walls/wallOwners";
import { planToElevation, tagViewMargin } from "../../physical/model/wallTags/wallTagGeometry";
import { resolveMasterDevice } from "../../schematic/model/devices/deviceLookups";
import { planComponentForPlacement, takeOutOfRoom } from "./crossPlacement";
import { findLinkedSchematicDevice } from "./drawingPlaces";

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
  const { elevationComponentId, planComponentId } = device ?? {};
  const componentId = pending.componentId ?? elevationComponentId ?? planComponentId;
  const component = findComponentAnywhere(scene, componentId);
  const label = device?.label || component?.label || "Device";

  const room = new RoomRecords(scene);
  const records = component ? room.entriesOf(component.id) : [];
  const onPlans = records.flatMap((entry) => room.everywhere(entry)).filter(isOnPlan);
  // What a wall marker put onto this plan is the item, also when another plan shows it as well.
  const here = onPlans.filter(({ drawing }) => drawing === plan);
  const known = ofRoomAround(room, here, { x, y }) ?? here[0];
  if (known) {
    moveOnPlan(scene, { drawing: plan, item: known.item }, { x, y });
    return { componentId: known.item.id, label };
  }

  const made =
    takeOutOfRoom(scene, onPlans, { plan, x, y }) ??
    planComponentForPlacement(scene, { component, device }, { x, y });
  standBesideOthers(made, plan.components, "plan");
  makeRoomOfPage(scene, plan);
  plan.components.push(made);
  if (device) device.planComponentId = made.id;
  if (component && component !== made) component.planComponentId = made.id;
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

function moveOnPlan(scene: Scene, onPlan: Entry, { x, y }: Point): void {
  const { drawing, item } = onPlan;
  const { placement, size } = item;
  const z = placement.type === "absolute" ? placement.pos.z : size.h / 2;
  item.placement = { type: "absolute", pos: { x, y, z } };
  standBesideOthers(item, drawing.components, "plan");
  takeOutOfWalls(scene, onPlan);
}

/** A drag leaves a box in its wall. Who places it elsewhere wants it there. */
function takeOutOfWalls(scene: Scene, onPlan: Entry): void {
  const room = new RoomRecords(scene);
  for (const twin of room.twinsOf(onPlan)) {
    if (isBeforeWall(twin.tie, onPlan.item) || !room.isSetIntoWall(twin)) continue;
    room.moveTo(twin, { ...room.centerOf(twin), y: twin.item.size.d / 2 });
  }
}
