import { boxCentre, isPointInBox } from "../../../foundations/model/geometry/boxes";
import { rotateAboutPoint } from "../../../foundations/model/geometry/planeGeometry";
import type { Id, Scene, SceneComponent, UvPoint } from "../../../foundations/model/scene";
import type { DropPlace } from "../components/newComponents";
import { boxInView, sceneProjection } from "../components/viewAxes";
import { activePlanDocument } from "../plans/planDocuments";
import { resolvePlacements } from "../solver/placements";
import { twinsOf } from "../walls/linkedTwins";
import { elevationOfRack, projectRacks, sceneRacks } from "./projectRacks";
import { rackItemRailSpan } from "./rackItems";
import { firstFreeRackPlacement } from "./rackOccupancy";
import { dragRackItems, dropRackItems, placeRackItem } from "./rackPlacement";
import { makeRackMount } from "./rackPositions";

/** Where an item that comes to a drawing goes into a rack */
interface RackInstall {
  rackId: Id;
  /** A point of the elevation: there it is dropped. Without one it takes the first free place. */
  at?: UvPoint;
}

interface InstallWishes {
  /** Where the item was dropped; its rack comes before all others. */
  place?: DropPlace;
  /** The rack from which it was copied */
  ownRackId?: Id;
  /** What is selected may be a rack, or stand in one. */
  selectedId?: Id;
}

/** The rack for an item, else the sentence that says what is missing. */
export function findRackInstall(scene: Scene, wishes: InstallWishes): RackInstall | string {
  const { place, ownRackId, selectedId } = wishes;
  const dropped = place && rackUnderDrop(scene, place);
  if (dropped) return dropped;
  const racks = sceneRacks(scene);
  if (racks.length === 0) return "Add a rack first.";
  const selected = scene.components.find(({ id }) => id === selectedId);
  const selectedRackId = selected?.rackMount?.rackId ?? selectedId;
  const rack =
    racks.find(({ id }) => id === ownRackId) ??
    (racks.length === 1 ? racks[0] : racks.find(({ id }) => id === selectedRackId));
  if (rack) return { rackId: rack.id };
  return "Select the rack where this item will be installed, then add the RU panel.";
}

/** The rack of an elevation that was dropped onto, there or on a plan that shows it. */
export function rackUnderDrop(scene: Scene, { view, u, v }: DropPlace): RackInstall | null {
  if (view === "section" || u === undefined || v === undefined) return null;
  const plan = view === "plan" ? activePlanDocument(scene) : null;
  const { boxes } = resolvePlacements(plan ?? scene);
  const projection = sceneProjection(scene, view);
  const pressed = (plan ?? scene).components.find(({ id, kind, rotationDeg = 0 }) => {
    const box = kind === "rack" && boxes.get(id);
    if (!box) return false;
    const drawn = boxInView(box, projection);
    const center = boxCentre(drawn);
    const turn = plan ? -rotationDeg : 0;
    return isPointInBox(rotateAboutPoint(u, v, center.u, center.v, turn), drawn);
  });
  if (!pressed) return null;
  if (view === "elevation") return { rackId: pressed.id, at: { u, v } };
  const twins = twinsOf(scene, pressed.id).map(({ component }) => component.id);
  const rack = projectRacks(scene).find(
    ({ id, planComponentId }) =>
      id === pressed.id || planComponentId === pressed.id || twins.includes(id),
  );
  return rack ? { rackId: rack.id } : null;
}

export const noRackSpaceText = "No free rail space in the selected rack.";

/** Adds a new item to the elevation of a rack, and mounts it there. False when the rack is full. */
export function installRackItem(
  scene: Scene,
  item: SceneComponent,
  { rackId, at }: RackInstall,
): boolean {
  const elevation = elevationOfRack(scene, rackId);
  const rack = elevation?.components.find(({ id }) => id === rackId);
  const railSpan = rackItemRailSpan(item);
  if (!elevation || !rack) return false;
  const free = firstFreeRackPlacement(elevation, rack, { ru: item.ruCount ?? 1, railSpan });
  if (!free) return false;
  item.rackMount = makeRackMount(rackId, { ...free, railSpan });
  elevation.components.push(item);
  placeRackItem(elevation, item.id, { targetRackId: rackId });
  if (at) dropAt(elevation, item, at);
  return true;
}

/** From the free place that it has, as if it had been dragged: others make room, if they can. */
function dropAt(
  elevation: Pick<Scene, "components">,
  { id, size, rackMount: mount }: SceneComponent,
  { u, v }: UvPoint,
): void {
  const start = { x: u - size.w / 2, y: v - size.h / 2, w: size.w, h: size.h };
  const item = { id, start, ...(mount && { mount }) };
  dragRackItems(elevation, [item], { du: 0, dv: 0, snapDistance: Number.POSITIVE_INFINITY });
  if (dropRackItems(elevation, [item])) placeRackItem(elevation, id);
}
