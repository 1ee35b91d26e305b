import type { Id, SceneComponent, SceneConnection } from "../../../foundations/model/scene";
import { resolvePlacements } from "../solver/placements";
import { placePersonOnFloor } from "./personFigures";

export interface DrawingLists {
  components: SceneComponent[];
  connections: SceneConnection[];
}

/**
 * Takes components out of a drawing, with the conduits that end on them. What hangs on them and
 * stays is left where it is.
 */
export function takeOutComponents(drawing: DrawingLists, taken: ReadonlySet<Id>): void {
  const { boxes } = resolvePlacements({ components: drawing.components });
  removeWhere(drawing.components, ({ id }) => taken.has(id));
  removeWhere(drawing.connections, (connection) => endsOn(connection).some((id) => taken.has(id)));
  for (const component of drawing.components) {
    const { id, placement, rackMount } = component;
    if (rackMount && taken.has(rackMount.rackId)) delete component.rackMount;
    const center = boxes.get(id)?.center;
    if (placement.type !== "relative" || !taken.has(placement.ref) || !center) continue;
    component.placement = { type: "absolute", pos: { ...center } };
    placePersonOnFloor(component);
  }
}

/** The components on which something hangs, or a conduit ends */
export function componentsInUse({ components, connections }: DrawingLists): ReadonlySet<Id> {
  const carriers = components.flatMap(({ placement }) =>
    placement.type === "relative" ? placement.ref : [],
  );
  return new Set([...connections.flatMap(endsOn), ...carriers]);
}

/** The components that a conduit or a power run needs */
export function endsOn({ from, to, powerSourceId }: SceneConnection): Id[] {
  return [from?.component, to?.component, powerSourceId].filter((id) => id !== undefined);
}

/** In place, since the current version of the drawing holds the same list. */
function removeWhere<T>(list: T[], isRemoved: (item: T) => boolean): void {
  const kept = list.filter((item) => !isRemoved(item));
  if (kept.length < list.length) list.splice(0, list.length, ...kept);
}
