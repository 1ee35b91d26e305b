import type { Scene, SceneComponent, WallTag } from "../../../foundations/model/scene";
import { PlaceFollowing } from "./followPlaces";
import { type Entry, RoomRecords } from "./roomRecords";
import { type Arrival, joinPlan, joinWall } from "./wallMembers";

/** One that is only updated finds what it lacks, and changes nothing on its plan. */
export type TagChange = "new" | "moved" | "updated";

export interface ArrivedItems {
  /** All that may be missing somewhere */
  items: Iterable<SceneComponent>;
  /** What was put where it is */
  placed: ReadonlySet<SceneComponent>;
}

/**
 * Makes the records that are missing. A new one on a wall may be missing on another plan, and what
 * was turned to its wall may stand before a second one by now.
 */
export function joinDrawings(
  scene: Scene,
  { items: arrived, placed }: ArrivedItems,
  changed: ReadonlyMap<WallTag, TagChange>,
): void {
  let items = new Set(arrived);
  let tags = changed;
  while (items.size + tags.size > 0) {
    const joined: Entry[] = [];
    for (const { tag } of new RoomRecords(scene).ties) {
      const change = tags.get(tag);
      const precedence = change === "new" || change === "updated" ? "wall" : "plan";
      const hangs = (item: SceneComponent) => change === "new" || placed.has(item);
      const isNews = (item: SceneComponent) => tags.has(tag) || items.has(item);
      for (const join of [joinPlan, joinWall]) {
        joined.push(...joinByTag(scene, tag, { join, isNews, precedence, hangs }));
      }
    }
    items = new Set(joined.map(({ item }) => item));
    tags = new Map();
  }
}

interface Joining extends Arrival {
  join: typeof joinPlan;
  isNews(item: SceneComponent): boolean;
}

/** Gives the records that have met, or are new. */
function joinByTag(scene: Scene, tag: WallTag, { join, isNews, ...arrival }: Joining): Entry[] {
  const room = new RoomRecords(scene);
  const tie = room.ties.find((entry) => entry.tag === tag);
  if (!tie) return [];
  const { components } = join === joinPlan ? tie.wall : tie.plan;
  const truths = components.filter(isNews).flatMap((item) => join(room, tie, item, arrival));
  if (truths.length === 0) return [];
  const joined = new RoomRecords(scene);
  new PlaceFollowing(joined).follow(truths);
  return truths.flatMap((truth) => [truth, ...joined.twinsOf(truth)]);
}
