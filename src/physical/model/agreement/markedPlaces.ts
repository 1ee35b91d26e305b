import { copyRecords, isSameTree } from "../../../foundations/model/editing/recordCopies";
import type {
  ComponentLink,
  Id,
  PlanDocument,
  Scene,
  SceneComponent,
  WallTag,
} from "../../../foundations/model/scene";
import { setPlanRotation } from "../components/componentFieldWrites";
import { takeOutComponents } from "../components/takeOutComponents";
import { planVersions } from "../plans/planDocuments";
import { isSameAtWall } from "../walls/equalItems";
import {
  type Entry,
  entriesIn,
  isOnPlan,
  isOtherPlace,
  RoomRecords,
  type Tie,
  tagsOf,
} from "../walls/roomRecords";
import { isCopyOf, isPlanCopy } from "../walls/twinCopies";
import { isBeforeWall, nearestWall } from "../walls/wallOwners";
import {
  elevationToPlan,
  isInsideWallTagView,
  looksFromBehind,
  marksSamePlace,
  planToElevation,
} from "../wallTags/wallTagGeometry";
import { allWallTags, isLinkedByTag, link } from "../wallTags/wallTags";
import type { EditedRoom } from "./markerChanges";

/**
 * Several markers may lead to one elevation. At one wall, as those of the elevation and its section, they
 * share what the plan has of it; in equal rooms, each has copies of its own:
 *
 *        room 201                room 202
 *   ──■────●────▲──         ──■'───●───▲'──
 *      ( A )( A )              ( A )
 *
 * All functions change the scene.
 */

/**
 * Older files have copies for each marker of one place: they become one, with the conduits of both. A
 * version that went out stays as it is.
 */
export function uniteCopies(scene: Scene): void {
  const room = new RoomRecords(scene);
  for (const tie of room.ties) {
    const { tag, others, plan } = tie;
    if (others.length === 0 || !planVersions.isLatest(plan)) continue;
    // What a marker takes along stands there in a moment.
    const carried = tagsOf(tie).filter((one) => one.moveItemsWithTag || one.wayToGo);
    const worthOf = (id: Id) => {
      const item = room.find(plan, id);
      const isThere =
        (item && isBeforeWall(tie, item)) || carried.some((one) => isLinkedByTag(one, id));
      return (isThere ? 2 : 0) + (isPlanCopy(id) ? 0 : 1);
    };
    // Lists of links never change: what was found by one is kept.
    const links = [...(tag.componentLinks ?? [])];
    for (const pair of others.flatMap(({ componentLinks = [] }) => componentLinks)) {
      const known = links.findIndex(({ elevComponentId: id }) => id === pair.elevComponentId);
      const { planComponentId: kept } = links[known] ?? pair;
      if (known < 0) {
        if (!links.some(({ planComponentId: id }) => id === pair.planComponentId)) links.push(pair);
      } else if (kept !== pair.planComponentId) {
        // What stands at this wall stays, and of that, what was drawn on the plan itself.
        const isFirst = worthOf(pair.planComponentId) > worthOf(kept);
        const [stays, goes] = isFirst ? [pair.planComponentId, kept] : [kept, pair.planComponentId];
        links[known] = { ...pair, planComponentId: stays };
        if (isPlanCopy(goes)) replaceItem(plan, goes, stays);
      }
    }
    if (!isSameTree(links, tag.componentLinks ?? [])) tag.componentLinks = links;
  }
  shareLinks(scene);
}

/**
 * A marker that has left the other one of its wall goes without the items that stand there; one that is moved
 * to another of several equal rooms goes without those that were drawn in the first.
 */
export function partMarkers(
  { room, former, markers }: EditedRoom,
  { isDragging }: { isDragging: boolean },
): void {
  for (const tie of room.ties) {
    const rest = room.ties.filter((other) => isOtherPlace(tie, other));
    const { now, was } = markers.get(tie) ?? {};
    if (!was && rest.length > 0) {
      const links = rest.flatMap(({ tag }) => tag.componentLinks ?? []);
      const held = new Set(links.map(({ planComponentId }) => planComponentId));
      unlink(tagsOf(tie), former.scene, ({ planComponentId: id }) => held.has(id));
    } else if (was && now === "amongRooms" && !isDragging) {
      // One that is only turned marks another wall of its room.
      const [{ center }, { center: from }] = [tie.tag, was.tag];
      const hasLeft = center.x !== from.x || center.y !== from.y;
      const isElsewhere = hasLeft && !marksSamePlace(was.tag, tie.tag);
      if (!isElsewhere && !looksFromBehind(tie.tag, was.tag)) continue;
      // Seen from the other side, a room keeps what the wall has from there. All else goes by that.
      const isOwn = ({ elevComponentId, planComponentId }: ComponentLink) =>
        isElsewhere ? !isPlanCopy(planComponentId) : isCopyOf(elevComponentId, planComponentId);
      unlink([tie.tag], former.scene, isOwn);
    }
  }
}

/**
 * Who takes a thing of one of several equal rooms to another wall means all that share that, too. If none does, he
 * means this room alone: in the others, and on the wall that they share, it stays where it was before.
 */
export function partEqualRooms({ room, former }: EditedRoom, moved: readonly Entry[]): void {
  const leave = ({ tag }: Tie, { id }: SceneComponent) => {
    tag.componentLinks = tag.componentLinks?.filter((link) => link.elevComponentId !== id);
  };
  const putBack = ({ drawing, item }: Entry) => {
    const was = former.entriesOf(item.id).find((entry) => entry.drawing.id === drawing.id);
    if (was) item.placement = copyRecords(was.item.placement);
  };
  for (const onPlan of moved.filter(isOnPlan)) {
    const to = nearestWall(room, onPlan);
    for (const { tie, ...onWall } of room.twinsOf(onPlan)) {
      const rooms = room.ties.filter((other) => isOtherPlace(tie, other));
      const isLeft = to && to.wall !== tie.wall && !isBeforeWall(tie, onPlan.item);
      if (!isLeft || rooms.length === 0) continue;
      const seen = planToElevation(tie.tag, room.centerOf(onPlan));
      const isThere = ({ tag }: Tie) =>
        room.ties.some(
          (other) =>
            (other === to || isOtherPlace(to, other)) &&
            isInsideWallTagView(other.tag, elevationToPlan(tag, seen)),
        );
      const others = rooms.filter((other) => !isThere(other));
      if (others.length === rooms.length) {
        leave(tie, onWall.item);
        room.thing(onWall).forEach(putBack);
        continue;
      }
      for (const other of others) {
        // What such a room has from the wall alone goes with it.
        const own = room.twinBy(other, onWall);
        if (!own || isPlanCopy(own.id)) continue;
        leave(other, onWall.item);
        putBack({ drawing: other.plan, item: own });
      }
    }
  }
}

/**
 * The marker of one of several equal rooms that was on its way has copies of its own of what hangs on the wall. Back
 * in its room, it finds what was drawn there: that takes their place.
 */
export function meetOwnItems({ room, markers }: EditedRoom): void {
  for (const tie of room.ties) {
    if (markers.get(tie)?.now !== "amongRooms") continue;
    const { tag, plan, wall } = tie;
    for (const { elevComponentId, planComponentId } of tag.componentLinks ?? []) {
      const [elev, copy] = [room.find(wall, elevComponentId), room.find(plan, planComponentId)];
      if (!elev || !copy || !isPlanCopy(copy.id)) continue;
      const center = room.centerOf({ drawing: plan, item: copy });
      const away = (item: SceneComponent) => {
        const { x, y } = room.centerOf({ drawing: plan, item });
        return Math.hypot(x - center.x, y - center.y);
      };
      const known = room.counterpartsOf({ drawing: wall, item: elev });
      const [own] = entriesIn(plan)
        .filter(({ item }) => !isPlanCopy(item.id) || known.some((one) => one.item === item))
        .filter((entry) => room.twinsOf(entry).length === 0)
        .filter(({ item }) => isSameAtWall(room, tie, { plan: item, elev }))
        .sort((a, b) => away(a.item) - away(b.item));
      if (!own) continue;
      takePlace(tie, { own: own.item, copy, elev });
    }
  }
}

function takePlace(
  { tag, plan }: Tie,
  { own, copy, elev }: Record<"own" | "copy" | "elev", SceneComponent>,
): void {
  own.placement = copy.placement;
  setPlanRotation(own, copy.rotationDeg ?? 0);
  link(tag, elev.id, own.id);
  replaceItem(plan, copy.id, own.id);
}

function unlink(
  tags: readonly WallTag[],
  before: Scene,
  isLeft: (link: ComponentLink) => boolean,
): void {
  const known = new Set(allWallTags(before));
  for (const tag of tags) {
    // A move of a drag leaves other tags alone.
    if (known.has(tag)) continue;
    tag.componentLinks = tag.componentLinks?.filter((link) => !isLeft(link));
  }
}

/** After an edit: any tag of a place may be the one that is left there. */
export function shareLinks(scene: Scene): void {
  for (const { tag, others } of new RoomRecords(scene).ties) {
    for (const other of others) {
      if (!isSameTree(other.componentLinks, tag.componentLinks))
        other.componentLinks = copyOf(tag.componentLinks);
    }
  }
}

const copyOf = (links: readonly ComponentLink[] = []) => links.map((link) => ({ ...link }));

/** Conduits that ended on one item end on the other. */
function replaceItem(plan: PlanDocument, goes: Id, stays: Id): void {
  for (const { from, to } of plan.connections) {
    for (const end of [from, to]) if (end?.component === goes) end.component = stays;
  }
  takeOutComponents(plan, new Set([goes]));
}
