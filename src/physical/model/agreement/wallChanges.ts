import type {
  ComponentLink,
  Id,
  PlanDocument,
  SceneComponent,
} from "../../../foundations/model/scene";
import { placePersonOnFloor } from "../components/personFigures";
import { endsOn, takeOutComponents } from "../components/takeOutComponents";
import { comesBack, comesToHang, isTurnedTo } from "../walls/hangingPlaces";
import { isPlanCopy } from "../walls/twinCopies";
import { planToElevation } from "../walls/wallTagGeometry";
import { isLinkedByTag } from "../walls/wallTags";
import type { EditedRoom } from "./markerChanges";
import type { Truth } from "./placeFollowing";
import { type Drawing, type Entry, isOnPlan, type RoomRecords, type Tie } from "./roomRecords";
import { hangOnWall, isBeforeWall, link, nearestWall } from "./wallMembers";

/**
 * An item that is moved on its plan from one marked wall to another changes its elevation too:
 *
 *    ──■──── A            ─────── A     the item of elevation A, with its id, its height
 *            │                    │     and all that hangs on it, is now one of elevation B
 *            │      ──▶           ■
 *            B                    B
 *
 * In the middle of the room, or before a wall without a tag, it stays in the elevation that it came
 * from. Gives what now holds for other drawings; null when it stays.
 */
export function changeWall(
  room: RoomRecords,
  onPlan: Entry,
  walls = wallsOf(room, onPlan),
): Truth[] | null {
  const { from, elev, to, isInCorner } = walls;
  if (isInCorner || !to || !from || !elev) return null;
  if (to.wall === from.wall) return changeRoom(room, onPlan, { from, elev, to });

  const center = room.centerOf({ drawing: from.wall, item: elev });
  const taken = room.withHanging({ drawing: from.wall, item: elev });
  const ids = new Set(taken.map(({ item }) => item.id));
  relinkPlans(room, { from, to, ids });
  // What it hung on stays behind.
  elev.placement = { type: "absolute", pos: { ...center } };
  placePersonOnFloor(elev);
  moveItems(from.wall, to.wall, ids);
  const onWall = { drawing: to.wall, item: elev };
  return [hangOnWall(to, { plan: onPlan.item, onWall, center, from })];
}

/**
 * The same for what the user has put elsewhere: what is made for walls hangs on the one at which it was put. In a
 * corner, the wall that it comes from may still see it, and one that had left it behind still has it.
 */
export function putAtWall({ room, former }: EditedRoom, onPlan: Entry): Truth[] | null {
  const { item, drawing } = onPlan;
  const before = former.entriesOf(item.id).find((entry) => entry.drawing.id === drawing.id);
  const was = before && nearestWall(former, before);
  const to = nearestWall(room, onPlan);
  const hung = room.twinsOf(onPlan).find(({ tie }) => tie !== to && isTurnedTo(tie.tag, item));
  const { tie: from, item: elev } = hung ?? {};
  const known = to && room.twinBy(to, onPlan);
  if (!to || !(from ?? known)) return changeWall(room, onPlan);
  const { y: distance } = planToElevation(to.tag, room.centerOf(onPlan));
  // Along its own wall, it keeps the distance that the user has given it.
  const isBack =
    was && comesBack(item, planToElevation(was.tag, former.centerOf(before)).y, distance);
  const stays = was?.wall.id === to.wall.id && !isBack;
  if (stays || !comesToHang(item, distance)) return changeWall(room, onPlan);
  if (!known) return changeWall(room, onPlan, { from, elev, to, isInCorner: false });
  const onWall = { drawing: to.wall, item: known };
  return [hangOnWall(to, { plan: item, onWall, center: room.centerOf(onWall), from })];
}

/**
 * From a wall to the same one in an equal room: what that had of the item goes, and the first gets
 * a copy.
 */
function changeRoom(
  room: RoomRecords,
  onPlan: Entry,
  { from, elev, to }: Record<"from" | "to", Tie> & { elev: SceneComponent },
): Truth[] | null {
  const onWall = { drawing: to.wall, item: elev };
  const there = room.twinBy(to, onWall);
  if (there && !isPlanCopy(there.id)) return null;
  from.tag.componentLinks = from.tag.componentLinks?.filter(
    ({ elevComponentId }) => elevComponentId !== elev.id,
  );
  link(to.tag, elev.id, onPlan.item.id);
  if (there) takeOffPlan(room, to.plan, [there.id]);
  const center = room.centerOf(onWall);
  return [hangOnWall(to, { plan: onPlan.item, onWall, center, from })];
}

interface WallsOfItem {
  /** A wall that has the item, although it doesn't stand before it */
  from?: Tie;
  /** The item there */
  elev?: SceneComponent;
  to?: Tie;
  /** Whether another wall has it as well, and it does stand before that one */
  isInCorner: boolean;
}

function wallsOf(room: RoomRecords, onPlan: Entry): WallsOfItem {
  const ties = room.ties.filter(({ plan }) => plan === onPlan.drawing);
  const held = ties.filter((tie) => room.twinBy(tie, onPlan));
  const from = held.find((tie) => !isBeforeWall(tie, onPlan.item));
  return {
    from,
    elev: from && room.twinBy(from, onPlan),
    to: nearestWall(room, onPlan),
    isInCorner: held.some((tie) => tie.wall !== from?.wall && isBeforeWall(tie, onPlan.item)),
  };
}

function moveItems(from: Drawing, to: Drawing, ids: ReadonlySet<Id>): void {
  const components = from.components.filter(({ id }) => ids.has(id));
  const connections = from.connections.filter((connection) =>
    endsOn(connection).every((id) => ids.has(id)),
  );
  takeOutComponents(from, ids);
  // A wall that was marked before may have a record that nothing ties any more.
  takeOutComponents(to, ids);
  to.components.push(...components);
  to.connections.push(...connections);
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
    tag.componentLinks = tag.componentLinks?.filter((entry) => !links.includes(entry));
    const isElsewhere = (other: Tie) => other.plan === plan && other.wall === to?.wall;
    const target = plan === to?.plan ? tie === from && to : room.ties.find(isElsewhere);
    for (const { elevComponentId, planComponentId } of links) {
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
