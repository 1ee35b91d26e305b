import type {
  ComponentLink,
  Id,
  PlanDocument,
  SceneComponent,
} from "../../../foundations/model/scene";
import { placePersonOnFloor } from "../components/personFigures";
import { endsOn, takeOutComponents } from "../components/takeOutComponents";
import { hangsOnWalls, isTurnedTo, nearestOf } from "../walls/hangingPlaces";
import {
  type Drawing,
  type Entry,
  isOnPlan,
  type RoomRecords,
  type Tie,
  tagsOf,
} from "../walls/roomRecords";
import { isPlanCopy } from "../walls/twinCopies";
import { inSameRoom, isBeforeWall, nearestWall } from "../walls/wallOwners";
import { isLinkedByTag, link } from "../wallTags/wallTags";
import type { EditedRoom } from "./markerChanges";
import type { MovedTogether } from "./movedTogether";
import { PlaceFollowing, type Truth } from "./placeFollowing";
import { hangOnWall } from "./wallMembers";

/** Gives what was hung elsewhere. */
export function changeWalls(
  edited: EditedRoom,
  items: readonly Entry[],
  byHand?: MovedTogether,
): SceneComponent[] {
  const { room } = edited;
  const walls = room.scene.wallElevations ?? [];
  const conduits = walls.flatMap(({ connections }) => connections);
  const truths = items.flatMap((entry) => changeWall(edited, entry, byHand));
  // They go along, unless one of their ends stays behind.
  const known = new Set(walls.flatMap(({ connections }) => connections));
  for (const conduit of conduits.filter((one) => !known.has(one))) {
    const wall = walls.find((one) => endsOn(conduit).every((id) => room.find(one, id)));
    wall?.connections.push(conduit);
  }
  new PlaceFollowing(room).follow(truths);
  return truths.map(({ item }) => item);
}

/**
 * An item that is moved on its plan from one marked wall to another changes its elevation too:
 *
 *    ──■──── A            ─────── A     the item of elevation A, with its id, its height
 *            │                    │     and all that hangs on it, is now one of elevation B
 *            │      ──▶           ■
 *            B                    B
 *
 * In the middle of the room, or before a wall without a tag, it stays in the elevation that it came from, and in
 * a corner it is one of both. Only what hangs on walls, and was put there by hand, hangs on the nearest one. Gives
 * what now holds for other drawings.
 */
function changeWall({ room }: EditedRoom, onPlan: Entry, byHand?: MovedTogether): Truth[] {
  const to = nearestWall(room, onPlan);
  if (!to) return [];
  const { item: plan } = onPlan;
  const isPut = to === byHand?.onto;
  const hangs = isPut && hangsOnWalls(plan);
  const twins = room.twinsOf(onPlan).filter(({ tie }) => tie !== to);
  const known = room.twinBy(to, onPlan);
  const hung = hangs ? twins.find(({ tie }) => isTurnedTo(tie.tag, plan)) : undefined;
  if (known) {
    const onWall = { drawing: to.wall, item: known };
    const center = room.centerOf(onWall);
    return hangs ? [hangOnWall(to, { plan, onWall, center, from: hung?.tie })] : [];
  }
  const left = twins.find(({ tie }) => !isBeforeWall(tie, plan));
  const isInCorner = twins.some(({ tie }) => tie.wall !== left?.drawing && isBeforeWall(tie, plan));
  const former = hung ?? (isInCorner ? undefined : left);
  if (!former) return [];
  const { tie: from, item: elev } = former;
  if (to.wall === from.wall) return changeRoom(room, onPlan, { from, elev, to });
  const isPassing = byHand && !isPut;
  if (isPassing && byHand.keeping.has(from.wall)) return [];

  const center = room.centerOf(former);
  const ids = new Set(room.withHanging(former).map(({ item }) => item.id));
  relinkPlans(room, { from, to, ids });
  // What it hung on stays behind.
  elev.placement = { type: "absolute", pos: { ...center } };
  placePersonOnFloor(elev);
  moveItems(from.wall, to.wall, ids);
  const onWall = { drawing: to.wall, item: elev };
  return [hangOnWall(to, { plan, onWall, center, from, isPassing })];
}

/**
 * From a wall to the same one in an equal room: what that had of the item goes, and the first gets
 * a copy.
 */
function changeRoom(
  room: RoomRecords,
  onPlan: Entry,
  { from, elev, to }: Record<"from" | "to", Tie> & { elev: SceneComponent },
): Truth[] {
  const onWall = { drawing: to.wall, item: elev };
  const there = room.twinBy(to, onWall);
  if (there && !isPlanCopy(there.id)) return [];
  from.tag.componentLinks = from.tag.componentLinks?.filter(
    ({ elevComponentId }) => elevComponentId !== elev.id,
  );
  link(to.tag, elev.id, onPlan.item.id);
  if (there) takeOffPlan(room, to.plan, [there.id]);
  const center = room.centerOf(onWall);
  return [hangOnWall(to, { plan: onPlan.item, onWall, center, from })];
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
  const { planComponentId } = elev;
  const records = room.thing({ drawing: from.wall, item: elev });
  const others = planComponentId ? records.filter((entry) => !isOnPlan(entry)) : [];
  for (const { item } of others) item.planComponentId ??= planComponentId;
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
