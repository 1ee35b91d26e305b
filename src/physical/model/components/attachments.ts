import type { Id, Placement, SceneComponent } from "../../../foundations/model/scene";
import { anchorPoint, origin, subtractVec3 } from "../solver/boxGeometry";
import { resolvePlacements } from "../solver/placements";

export type Attachment = Extract<Placement, { type: "relative" }>;

const byMiddle = { refAnchor: "center", selfAnchor: "center" } as const;
const inFront = { refAnchor: "front", selfAnchor: "back" } as const;

/**
 * Hangs a component on a carrier, at the place where it stands: by the middle of both, until the user
 * chooses other anchors. Only a display comes off the wall, to the front of its mount.
 */
export function attachedTo(
  carrier: SceneComponent,
  component: SceneComponent,
  components: readonly SceneComponent[],
): Attachment {
  const { placement, kind } = component;
  const isOnMount = kind === "display" && carrier.kind === "mount";
  const present = placement.type === "relative" ? placement : byMiddle;
  const { refAnchor, selfAnchor } = isOnMount ? inFront : present;
  const { boxes } = resolvePlacements({ components });
  const [own, other] = [boxes.get(component.id), boxes.get(carrier.id)];
  const offset =
    own && other
      ? subtractVec3(anchorPoint(own, selfAnchor), anchorPoint(other, refAnchor))
      : { ...origin };
  if (isOnMount) offset.y = 0;
  return { type: "relative", ref: carrier.id, refAnchor, selfAnchor, offset };
}

/** For a component: what it hangs on, what that hangs on, and so on. A ring in a damaged file ends it. */
export function carriersOf(components: readonly SceneComponent[]): (id: Id) => ReadonlySet<Id> {
  const carrierOf = new Map(
    components.flatMap(({ id, placement }) =>
      placement.type === "relative" ? [[id, placement.ref] as const] : [],
    ),
  );
  return (id) => {
    const passed = new Set<Id>();
    let next = carrierOf.get(id);
    for (; next && !passed.has(next); next = carrierOf.get(next)) passed.add(next);
    return passed;
  };
}

/**
 * What a component can be attached to. Those that hang on it themselves are left out: a ring of
 * components has no place in the room.
 */
export function possibleCarriers(
  { id }: SceneComponent,
  components: readonly SceneComponent[],
): SceneComponent[] {
  const carriers = carriersOf(components);
  return components.filter((other) => other.id !== id && !carriers(other.id).has(id));
}
