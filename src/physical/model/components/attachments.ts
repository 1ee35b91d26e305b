import type {
  ComponentKind,
  Id,
  Placement,
  SceneComponent,
} from "../../../foundations/model/scene";
import { anchorPoint, origin, subtractVec3 } from "../solver/boxGeometry";
import { resolvePlacements } from "../solver/placements";

export type Attachment = Extract<Placement, { type: "relative" }>;

type Anchors = Pick<Attachment, "refAnchor" | "selfAnchor">;

/**
 * Hangs a component on a carrier, at the place where it stands: only what hangs on a mount comes to
 * touch that. Anchors that the user has chosen stay.
 */
export function attachedTo(
  carrier: SceneComponent,
  component: SceneComponent,
  components: readonly SceneComponent[],
): Attachment {
  const usual = usualAnchors(carrier);
  const { refAnchor, selfAnchor } = chosenAnchors(component, components) ?? usual;
  const { boxes } = resolvePlacements({ components });
  const [own, other] = [boxes.get(component.id), boxes.get(carrier.id)];
  const offset =
    own && other
      ? subtractVec3(anchorPoint(own, selfAnchor), anchorPoint(other, refAnchor))
      : { ...origin };
  if (carrier.kind === "mount" && selfAnchor === usual.selfAnchor) offset.y = 0;
  return { type: "relative", ref: carrier.id, refAnchor, selfAnchor, offset };
}

/** What hangs on a mount stands in front of it; all else is held by its middle. */
function usualAnchors({ kind }: SceneComponent): Anchors {
  return kind === "mount"
    ? { refAnchor: "front", selfAnchor: "back" }
    : { refAnchor: "center", selfAnchor: "center" };
}

function chosenAnchors(
  { placement }: SceneComponent,
  components: readonly SceneComponent[],
): Anchors | undefined {
  if (placement.type !== "relative") return undefined;
  const carrier = components.find(({ id }) => id === placement.ref);
  const usual = carrier && usualAnchors(carrier);
  const isUsual =
    usual?.refAnchor === placement.refAnchor && usual.selfAnchor === placement.selfAnchor;
  return isUsual ? undefined : placement;
}

/** What holds a rack: not the devices in the one beside it. */
const rackCarriers: readonly ComponentKind[] = ["rack", "mount", "generic"];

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
  component: SceneComponent,
  components: readonly SceneComponent[],
): SceneComponent[] {
  const carriers = carriersOf(components);
  const [presentId] = carriers(component.id);
  const canCarry = ({ id, kind }: SceneComponent) =>
    component.kind !== "rack" || rackCarriers.includes(kind) || id === presentId;
  return components.filter(
    (other) =>
      other.id !== component.id && canCarry(other) && !carriers(other.id).has(component.id),
  );
}

/**
 * What a component is attached to until its user says otherwise: the mount behind a display, not
 * the first item of the list, which may hang at the other end of the wall.
 */
export function nearestCarrier(
  component: SceneComponent,
  components: readonly SceneComponent[],
): SceneComponent | undefined {
  const { boxes } = resolvePlacements({ components });
  const own = boxes.get(component.id)?.center;
  const distanceTo = ({ id, kind }: SceneComponent) => {
    const center = boxes.get(id)?.center;
    if (!own || !center || kind === "annotation") return Infinity;
    return Math.hypot(center.x - own.x, center.y - own.y, center.z - own.z);
  };
  const carriers = possibleCarriers(component, components);
  return carriers.sort((a, b) => distanceTo(a) - distanceTo(b))[0];
}
