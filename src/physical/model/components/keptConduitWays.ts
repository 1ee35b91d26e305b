import type {
  AnchorName,
  Id,
  PlanDocument,
  Scene,
  SceneConnection,
  Vec3,
} from "../../../foundations/model/scene";
import { planVersions } from "../plans/planDocuments";
import { faceNormal, rotateDirectionInPlan, subtractVec3 } from "../solver/boxGeometry";
import { type ConnectionEndName, spreadOnPlan } from "../solver/connectionEnds";

/**
 * A wall that is marked behind a box turns it on the plan. Its conduits run where they ran, so they leave it
 * by another side now:
 *
 *   ┌──────┐                    ┌──────┐
 *   │ box  ├ right ───          │ xoq  ├ left ───
 *   └──────┘                    └──────┘
 */

interface Standing {
  turn: number;
  at: Vec3;
}

/** What conduits join, by plan and item */
type JoinedItems = ReadonlyMap<Id, ReadonlyMap<Id, Standing>>;

export function joinedItemsOnPlans({ planDocuments = [] }: Scene): JoinedItems {
  return new Map(planDocuments.map((plan) => [plan.id, joinedItems(plan)]));
}

function joinedItems({ components, connections }: PlanDocument): Map<Id, Standing> {
  const joined = new Set(connections.flatMap(({ from, to }) => [from.component, to?.component]));
  return new Map(
    components.flatMap(({ id, placement, rotationDeg: turn = 0 }) =>
      joined.has(id) && placement.type === "absolute" ? [[id, { turn, at: placement.pos }]] : [],
    ),
  );
}

/** After walls have turned items, which `former` has as they stood before. Changes the scene. */
export function keepConduitWays(scene: Scene, former: JoinedItems): void {
  for (const plan of scene.planDocuments ?? []) {
    const [was, is] = [former.get(plan.id), joinedItems(plan)];
    const turnOf = (id: Id) => turnOnTheSpot(was?.get(id), is.get(id));
    const connections = plan.connections.map((conduit) => {
      const { from, to } = conduit;
      const [turn, turnOfOther] = [turnOf(from.component), to ? turnOf(to.component) : 0];
      if (turn === null || turnOfOther === null) return conduit;
      return withEndTurned(withEndTurned(conduit, "from", -turn), "to", -turnOfOther);
    });
    if (connections.every((conduit, i) => conduit === plan.connections[i])) continue;
    plan.connections = connections;
    planVersions.store(plan);
  }
}

/** Inches: as far as a wall pulls what hangs on it */
const MOST_PULL = 18;

/** Null for what was taken along to another place: its conduits turn with it. */
function turnOnTheSpot(was: Standing | undefined, is: Standing | undefined): number | null {
  if (!was || !is) return null;
  const { x, y } = subtractVec3(is.at, was.at);
  return Math.hypot(x, y) > MOST_PULL ? null : is.turn - was.turn;
}

const offsetKeys = { from: "fromOffset", to: "toOffset" } as const;
const sides = ["left", "right", "front", "back"] as const satisfies readonly AnchorName[];

/** One end goes round its item by so many degrees. */
function withEndTurned(
  conduit: SceneConnection,
  name: ConnectionEndName,
  turn: number,
): SceneConnection {
  const end = conduit[name];
  const known = sides.find((side) => side === end?.anchor);
  if (!end || !known || turn % 90 !== 0 || turn % 360 === 0) return conduit;
  const anchor = sides.find((side) =>
    isSameWay(faceNormal(side), rotateDirectionInPlan(faceNormal(known), turn)),
  );
  if (!anchor) return conduit;
  const offset = conduit[offsetKeys[name]];
  const along = { x: 0, y: 0, z: 0, [spreadOnPlan(known)]: 1 };
  const axis = spreadOnPlan(anchor);
  const turned = Math.round(rotateDirectionInPlan(along, turn)[axis]);
  return {
    ...conduit,
    [name]: { ...end, anchor },
    ...(offset && { [offsetKeys[name]]: offset * turned }),
  };
}

function isSameWay(a: Vec3, b: Vec3): boolean {
  return Math.hypot(a.x - b.x, a.y - b.y) < 0.5;
}
