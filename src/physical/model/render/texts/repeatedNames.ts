import type { Id, SceneComponent } from "../../../../foundations/model/scene";
import { componentDisplayLabel, isProductName } from "../../components/componentLabel";
import type { PlacedComponent } from "../viewFrame";

/** The ids that the schematic gives to components */
export type RefIds = ReadonlyMap<Id, string>;

/**
 * What follows the names of equal products in a drawing, such as "AMP-2", and those of all panels that
 * stand for a device. Other names that somebody typed stay as they are.
 */
export function refIdsOfRepeatedNames(
  placed: readonly PlacedComponent[],
  refIds: RefIds | undefined,
): RefIds {
  const named = placed
    .map(({ component }) => component)
    .filter((component) => isPanel(component) || goesByProductName(component))
    .map((component) => ({ component, name: nameOf(component) }));
  const counts = new Map<string, number>();
  for (const { name } of named) counts.set(name, (counts.get(name) ?? 0) + 1);
  const isRepeated = (name: string) => (counts.get(name) ?? 0) > 1;
  return new Map(
    named.flatMap(({ component, name }) => {
      const refId = refIds?.get(component.id);
      const isShown = refId !== name && (isPanel(component) || isRepeated(name));
      return refId && isShown ? [[component.id, refId]] : [];
    }),
  );
}

function isPanel({ kind }: SceneComponent): boolean {
  return kind === "rackItem";
}

function goesByProductName(component: SceneComponent): boolean {
  const name = nameOf(component);
  return name !== "" && isProductName(component, name);
}

function nameOf(component: SceneComponent): string {
  if (!isPanel(component)) return componentDisplayLabel(component);
  return component.labelLines?.find((line) => line.trim() !== "")?.trim() ?? "";
}
