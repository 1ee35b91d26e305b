import type { Scene, SceneComponent, WallTag } from "../../../foundations/model/scene";
import { setPlanRotation } from "../components/componentFieldWrites";
import { isSameAtWall } from "../walls/equalItems";
import { entriesIn, type Tie } from "../walls/roomRecords";
import { isPlanCopy } from "../walls/twinCopies";
import { isSameView, marksSamePlace } from "../wallTags/wallTagGeometry";
import { allWallTags, link } from "../wallTags/wallTags";
import { replaceItem } from "./markedPlaces";
import type { EditedRoom } from "./markerChanges";

/** What becomes of a room whose marker slips away, comes back, or joins other rooms. All functions change the scene. */

/**
 * Over the marker of another room, it shared what hangs there. It leaves without that, and finds its own again. Markers
 * of one wall, which may go along it, look otherwise: as that of its section does.
 */
export function partFromOtherRooms(scene: Scene, before: Scene): void {
  const former = allWallTags(before);
  const isShared = (tag: WallTag, tags: readonly WallTag[]) =>
    tags.some(
      (other) =>
        other.id !== tag.id &&
        other.planDocumentId === tag.planDocumentId &&
        marksSamePlace(other, tag),
    );
  const tags = allWallTags(scene);
  for (const tag of tags) {
    const was = former.find(({ id }) => id === tag.id);
    if (!was || tag.moveItemsWithTag || isSameView(was, tag) || isShared(tag, tags)) continue;
    const rooms = former.filter(
      ({ viewKind, width }) => viewKind === tag.viewKind && width === tag.width,
    );
    if (isShared(was, rooms)) tag.componentLinks = [];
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
