import type {
  ComponentLink,
  Id,
  PlanDocument,
  SceneComponent,
  WallElevation,
} from "../../../foundations/model/scene";
import { setPlanRotation } from "../components/componentFieldWrites";
import { endsOn, takeOutComponents } from "../components/takeOutComponents";
import { nearestOf } from "../walls/hangingPlaces";
import {
  type Drawing,
  type Entry,
  type RoomRecords,
  type Tie,
  type Twin,
  tagsOf,
} from "../walls/roomRecords";
import { isPlanCopy } from "../walls/twinCopies";
import { inSameRoom, isBeforeWall } from "../walls/wallOwners";
import { elevationToPlan, rotateVector } from "../wallTags/wallTagGeometry";
import { isLinkedByTag, link } from "../wallTags/wallTags";
import { PlaceFollowing } from "./placeFollowing";
import { hangOnWall } from "./wallMembers";

/** Takes records from one elevation to another. All functions change the scene. */

/** What a wall has of a thing goes to another one, with its id, its height and all that is attached to it. */
export function moveToWall(
  room: RoomRecords,
  onPlan: Entry,
  { from, to }: { from: Twin; to: Tie },
): void {
  const onWall = room.withHanging(onPlan).flatMap((entry) => room.twinBy(from.tie, entry) ?? []);
  const attached = [from.item, ...onWall].flatMap((item) => room.withHanging({ ...from, item }));
  const ids = new Set(attached.map(({ item }) => item.id));
  // In a corner, the other wall has a record of its own.
  const isKnown = room.twinBy(to, onPlan) !== undefined;
  if (isKnown) ids.delete(from.item.id);
  else from.item.placement = { type: "absolute", pos: { ...room.centerOf(from) } };
  relinkPlans(room, { from: from.tie, to, ids });
  moveItems(from.tie.wall, to.wall, ids);
  if (isKnown) takeOffWall(room, from.tie, from.item);
}

/** What is put to a wall turns to it with all that is attached to it. */
export function hangWithAttached(room: RoomRecords, onPlan: Entry, to: Tie): void {
  const { drawing, item: plan } = onPlan;
  const elev = room.twinBy(to, onPlan);
  if (!elev) return;
  const onWall = { drawing: to.wall, item: elev };
  const [from, { rotationDeg = 0 }] = [room.centerOf(onPlan), plan];
  const truth = hangOnWall(to, { plan, onWall, center: room.centerOf(onWall) });
  const center = elevationToPlan(to.tag, truth.center ?? room.centerOf(onWall));
  const turn = (plan.rotationDeg ?? 0) - rotationDeg;
  const attached = attachedOnPlan(room, onPlan, to).map((item) => {
    const { x, y, z } = room.centerOf({ drawing, item });
    const way = rotateVector({ x: x - from.x, y: y - from.y }, turn);
    setPlanRotation(item, (item.rotationDeg ?? 0) + turn);
    const place = { x: center.x + way.x, y: center.y + way.y, z };
    return { drawing, item, spot: true, height: false, center: place };
  });
  new PlaceFollowing(room).follow([truth, ...attached]);
}

/** What is attached to a plan item, there or on its elevation, as the plan has it */
function attachedOnPlan(room: RoomRecords, onPlan: Entry, tie: Tie): SceneComponent[] {
  const elev = room.twinBy(tie, onPlan);
  const onWall = elev ? room.withHanging({ drawing: tie.wall, item: elev }) : [];
  const items = [
    ...room.withHanging(onPlan).map(({ item }) => item),
    ...onWall.flatMap((entry) => room.twinBy(tie, entry) ?? []),
  ];
  return [...new Set(items)].filter((item) => item !== onPlan.item);
}

export function moveItems(from: Drawing, to: Drawing, ids: ReadonlySet<Id>): void {
  const components = from.components.filter(({ id }) => ids.has(id));
  takeOutComponents(from, ids);
  // A wall that was marked before may have a record that nothing ties any more.
  takeOutComponents(to, ids);
  to.components.push(...components);
}

/** Takes a thing off a wall that other walls or plans go on to show. */
export function takeOffWall(room: RoomRecords, from: Tie, elev: SceneComponent): void {
  const ids = new Set([elev.id]);
  relinkPlans(room, { from, to: undefined, ids });
  takeOutComponents(from.wall, ids);
}

/** All plans that mark the former wall show the items by the tag of the new one, or not at all. */
function relinkPlans(
  room: RoomRecords,
  { from, to, ids }: { from: Tie; to: Tie | undefined; ids: ReadonlySet<Id> },
): void {
  for (const tie of room.ties) {
    const { tag, plan, wall } = tie;
    if (wall !== from.wall) continue;
    const links = tag.componentLinks?.filter((entry) => ids.has(entry.elevComponentId)) ?? [];
    for (const one of tagsOf(tie)) {
      one.componentLinks = one.componentLinks?.filter((entry) => !ids.has(entry.elevComponentId));
    }
    for (const { elevComponentId, planComponentId } of links) {
      const item = room.find(plan, planComponentId);
      const walls = room.ties.filter((other) => other.plan === plan && other.wall === to?.wall);
      // In equal rooms, each has gone to the wall of its own. Boxes are still held in the former one.
      const seen = walls.filter((other) => item && isBeforeWall(other, item));
      const target =
        item && (nearestOf(seen, item) ?? (to && inSameRoom(tie, walls, { from, to })));
      if (target) link(target.tag, elevComponentId, planComponentId);
    }
    takeOffPlan(
      room,
      plan,
      links.map((entry) => entry.planComponentId),
    );
  }
}

/**
 * Files of before have copies on plans whose items are gone from the wall. Those that conduits of the
 * plan end on stay: nobody else knows where the conduits ran.
 */
export function takeOffLostCopies(room: RoomRecords, { tag, plan, wall }: Tie): void {
  const isLost = ({ elevComponentId }: ComponentLink) => !room.find(wall, elevComponentId);
  const lost = tag.componentLinks?.filter(isLost) ?? [];
  if (lost.length === 0) return;
  tag.componentLinks = tag.componentLinks?.filter((entry) => !lost.includes(entry));
  const connected = new Set(plan.connections.flatMap(endsOn));
  const ids = lost.map((entry) => entry.planComponentId);
  takeOffPlan(
    room,
    plan,
    ids.filter((id) => !connected.has(id)),
  );
}

/** Takes copies off a plan that no tag shows there any more. */
function takeOffPlan({ ties }: RoomRecords, plan: PlanDocument, ids: readonly Id[]): void {
  // Further tags of a place take over the links of the first one only after the edit.
  const isShown = (id: Id) => ties.some((tie) => tie.plan === plan && isLinkedByTag(tie.tag, id));
  takeOutComponents(plan, new Set(ids.filter((id) => isPlanCopy(id) && !isShown(id))));
}

/** Conduits go along with things that change their walls, unless one of their ends stays behind. */
export function withConduits<Result>({ scene }: RoomRecords, change: () => Result): Result {
  const walls = scene.wallElevations ?? [];
  const conduits = walls.flatMap(({ connections }) => connections);
  const result = change();
  const known = new Set(walls.flatMap(({ connections }) => connections));
  for (const conduit of conduits.filter((one) => !known.has(one))) {
    const isThere = (wall: WallElevation) =>
      endsOn(conduit).every((id) => wall.components.some((item) => item.id === id));
    walls.find(isThere)?.connections.push(conduit);
  }
  return result;
}
