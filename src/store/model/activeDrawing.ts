import { physicalViewOr } from "../../foundations/model/canvas/viewKinds";
import { isAnnotation } from "../../foundations/model/markup/annotation";
import type {
  Id,
  PhysicalView,
  Scene,
  SceneComponent,
  SceneConnection,
} from "../../foundations/model/scene";
import { componentsForView } from "../../physical/model/components/moveComponents";
import { makeRoomOfPage } from "../../physical/model/plans/planCalibration";
import { activePlanDocument } from "../../physical/model/plans/planDocuments";

/** The physical drawing in front: what its editor shows, and edits of it. */

/** What the plan shows while it is in front, else the active elevation. */
export function activeComponents(scene: Scene): SceneComponent[] {
  return componentsForView(scene, physicalViewOr(scene.view.active));
}

export function activeConnections(scene: Scene): SceneConnection[] {
  return connectionsForView(scene, physicalViewOr(scene.view.active));
}

function connectionsForView(scene: Scene, view: PhysicalView): SceneConnection[] {
  const plan = view === "plan" ? activePlanDocument(scene) : null;
  return plan?.connections ?? scene.connections;
}

export function findComponent(scene: Scene, id: Id): SceneComponent | undefined {
  return activeComponents(scene).find((component) => component.id === id);
}

export function findConnection(scene: Scene, id: Id): SceneConnection | undefined {
  return activeConnections(scene).find((connection) => connection.id === id);
}

export function addActiveComponent(scene: Scene, component: SceneComponent): void {
  const plan = scene.view.active === "plan" ? activePlanDocument(scene) : null;
  if (plan && !isAnnotation(component)) makeRoomOfPage(scene, plan);
  const components = activeComponents(scene);
  components.push(component);
  if (isAnnotation(component)) {
    // What is drawn or pasted while a drawing module is open belongs to it.
    const module = components.find(({ moduleEditing }) => moduleEditing);
    module?.moduleEditingPieceIds?.push(component.id);
  }
}

export function appendActiveConnection(scene: Scene, connection: SceneConnection): void {
  activeConnections(scene).push(connection);
}

export function removeActiveConnections(scene: Scene, ids: readonly Id[]): void {
  const connections = activeConnections(scene);
  // In place, since the drawing and its current version hold the same list.
  const remaining = connections.filter(({ id }) => !ids.includes(id));
  connections.splice(0, connections.length, ...remaining);
}
