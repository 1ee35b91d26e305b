import type { Id, SceneComponent } from "../../../foundations/model/scene";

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
