import type { Id, UvBounds } from "../../../foundations/model/scene";
import type { SceneBox } from "./boxGeometry";

/** Conduits keep this far from other components. */
export const obstacleClearance = 1.25;

/** A component that conduits go round, unless they end at it. */
export interface Obstacle {
  id: Id;
  box: SceneBox;
}

export interface ChangedObstacle extends Obstacle {
  before: SceneBox;
}

/** What a route must stay out of: an obstacle with the room to keep from it. */
export interface BlockedArea extends UvBounds {
  id: Id;
}

/** The obstacles of a scene. Its conduits all ask the same of them, so each answer is kept. */
export interface ConduitObstacles {
  all: readonly Obstacle[];
  areasAt(depth: number): readonly BlockedArea[];
  /** At whatever depth it stands */
  areaOf(id: Id): BlockedArea | null;
  /** Null when there were others then, or the same ones in another order. */
  changesSince(before: readonly Obstacle[]): readonly ChangedObstacle[] | null;
}

export function conduitObstacles(boxes: ReadonlyMap<Id, SceneBox>): ConduitObstacles {
  const all = Array.from(boxes, ([id, box]): Obstacle => ({ id, box }));
  const areas = new Map(all.map((obstacle) => [obstacle.id, blockedArea(obstacle)]));
  const areaOf = (id: Id) => areas.get(id) ?? null;
  return {
    all,
    areasAt: answeredOnce((depth: number) =>
      all.flatMap((obstacle) => (isNear(obstacle, depth) && areaOf(obstacle.id)) || []),
    ),
    areaOf,
    changesSince: answeredOnce((before: readonly Obstacle[]) => changedObstacles(before, all)),
  };
}

function answeredOnce<Question, Answer>(
  find: (question: Question) => Answer,
): (question: Question) => Answer {
  const answers = new Map<Question, Answer>();
  return (question) => {
    const known = answers.get(question);
    if (known !== undefined) return known;
    const answer = find(question);
    answers.set(question, answer);
    return answer;
  };
}

function isNear({ box: { min, max } }: Obstacle, depth: number): boolean {
  return min.y - obstacleClearance <= depth && max.y + obstacleClearance >= depth;
}

export function blockedArea({ id, box: { min, max } }: Obstacle): BlockedArea {
  return {
    id,
    minU: min.x - obstacleClearance,
    maxU: max.x + obstacleClearance,
    minV: min.z - obstacleClearance,
    maxV: max.z + obstacleClearance,
  };
}

function changedObstacles(
  before: readonly Obstacle[],
  now: readonly Obstacle[],
): ChangedObstacle[] | null {
  if (before.length !== now.length) return null;
  const changed: ChangedObstacle[] = [];
  for (const [i, { id, box }] of now.entries()) {
    const former = before[i];
    if (former?.id !== id) return null;
    if (former.box !== box) changed.push({ id, box, before: former.box });
  }
  return changed;
}
