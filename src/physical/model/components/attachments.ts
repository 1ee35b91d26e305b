import type { Id, Placement, SceneComponent } from "../../../foundations/model/scene";
import { resolvePlacements } from "../solver/placements";

export type Attachment = Extract<Placement, { type: "relative" }>;

/** What hangs on a mount stands in front of it; all else is held by its middle. */
export function attachmentTo({ id, kind }: SceneComponent): Attachment {
  const [refAnchor, selfAnchor] =
    kind === "mount" ? (["front", "back"] as const) : (["center", "center"] as const);
  return { type: "relative", ref: id, refAnchor, selfAnchor, offset: { x: 0, y: 0, z: 0 } };
}

/** Hangs it on another carrier. Anchors that the user has chosen stay. */
export function reattached(
  attachment: Attachment,
  { from, to }: { from: SceneComponent | undefined; to: SceneComponent },
): Attachment {
  const usual = from && attachmentTo(from);
  const isUsual =
    usual?.refAnchor === attachment.refAnchor && usual.selfAnchor === attachment.selfAnchor;
  const { refAnchor, selfAnchor } = isUsual ? attachmentTo(to) : attachment;
  return { ...attachment, ref: to.id, refAnchor, selfAnchor };
}

/**
 * What a component can be attached to. Those that hang on it themselves are left out: a ring of
 * components has no place in the room.
 */
export function possibleCarriers(
  component: SceneComponent,
  components: readonly SceneComponent[],
): SceneComponent[] {
  const carrierOf = new Map(
    components.flatMap(({ id, placement }) =>
      placement.type === "relative" ? [[id, placement.ref] as const] : [],
    ),
  );
  const hangsOnIt = (id: Id) => {
    const passed = new Set<Id>();
    for (let next: Id | undefined = id; next && !passed.has(next); next = carrierOf.get(next)) {
      if (next === component.id) return true;
      passed.add(next);
    }
    return false;
  };
  return components.filter(({ id }) => !hangsOnIt(id));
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
