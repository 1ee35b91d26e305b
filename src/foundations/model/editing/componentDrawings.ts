import type { Id, Scene, SceneComponent } from "../scene";

/** What elevations and plans have in common: components, and the conduits and wires among them. */
type ComponentDrawing = Pick<Scene, "components" | "connections">;

type Elevations = ComponentDrawing & Pick<Scene, "wallElevations">;

/** The root comes first: it has one list of components with the active elevation. */
export function elevationDrawings(scene: Elevations): ComponentDrawing[] {
  return [scene, ...(scene.wallElevations ?? [])];
}

export function componentDrawings(
  scene: Elevations & Pick<Scene, "planDocuments">,
): ComponentDrawing[] {
  return [...elevationDrawings(scene), ...(scene.planDocuments ?? [])];
}

/** Each one once */
export function allComponents(scene: Scene): SceneComponent[] {
  return [...new Set(componentDrawings(scene).flatMap(({ components }) => components))];
}

export function findComponentAnywhere(
  scene: Scene,
  id: Id | undefined | null,
): SceneComponent | undefined {
  if (!id) return undefined;
  for (const { components } of componentDrawings(scene)) {
    const component = components.find((item) => item.id === id);
    if (component) return component;
  }
  return undefined;
}
