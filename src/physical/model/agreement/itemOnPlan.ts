import { isAnnotation } from "../../../foundations/model/markup/annotation";
import type { Scene, SceneComponent } from "../../../foundations/model/scene";

/**
 * The component as a plan shows it: only there equipment is seen turned. An elevation or section has
 * it from the front, whichever way it faces. Markup turns where it is drawn.
 */
export function itemOnPlan(
  { view, planDocuments = [] }: Scene,
  component: SceneComponent,
): SceneComponent | undefined {
  if (view.active === "plan" || isAnnotation(component)) return component;
  const { id, planComponentId } = component;
  for (const { components, wallTags } of planDocuments) {
    const links = wallTags.map(({ componentLinks }) =>
      componentLinks?.find(({ elevComponentId }) => elevComponentId === id),
    );
    const linkedId = links.find((link) => link)?.planComponentId ?? planComponentId;
    const item = linkedId && components.find((other) => other.id === linkedId);
    if (item) return item;
  }
  return undefined;
}
