import type { Id, SceneComponent } from "../../../../foundations/model/scene";
import { componentDisplayLabel, isProductName } from "../../components/componentLabel";
import type { PlacedComponent } from "../viewFrame";

/** The ids that the schematic gives to components */
export type RefIds = ReadonlyMap<Id, string>;

/**
 * What follows the names of equal products in a drawing, such as "AMP-2". Names that somebody typed
 * stay as they are. Without ids those hold that the version kept when it was left.
 */
export function refIdsOfRepeatedNames(
  placed: readonly PlacedComponent[],
  refIds: RefIds | undefined,
): RefIds {
  const named = placed
    .map(({ component }) => component)
    .filter(goesByProductName)
    .map((component) => {
      const refId = refIds ? refIds.get(component.id) : component.refId;
      return { id: component.id, name: nameOf(component), refId };
    });
  const counts = new Map<string, number>();
  for (const { name } of named) counts.set(name, (counts.get(name) ?? 0) + 1);
  const isRepeated = (name: string) => (counts.get(name) ?? 0) > 1;
  return new Map(
    named.flatMap(({ id, name, refId }) =>
      refId && refId !== name && isRepeated(name) ? [[id, refId]] : [],
    ),
  );
}

/** Only such names are followed by an id. */
export function goesByProductName(component: SceneComponent): boolean {
  const name = nameOf(component);
  return name !== "" && isProductName(component, name);
}

function nameOf(component: SceneComponent): string {
  if (component.kind !== "rackItem") return componentDisplayLabel(component);
  return component.labelLines?.find((line) => line.trim() !== "")?.trim() ?? "";
}
