import { keepValues } from "../../../foundations/model/editing/keptValues";
import { componentIdsOfDevice } from "../../../foundations/model/editing/schematicRecords";
import type {
  Id,
  Scene,
  SceneComponent,
  WallElevation,
  WallTag,
} from "../../../foundations/model/scene";
import { planVersions } from "../../../physical/model/plans/planDocuments";
import { elevationVersions } from "../../../physical/model/walls/wallElevations";
import { schematicPageSummaries, schematicPagesInWork } from "../pages/schematicPages";
import { isDeviceCopy } from "./deviceCopies";
import { refIdsOnPages } from "./deviceLabels";

/**
 * The ids that the schematic gives to what stands on walls and plans. Drawings show them where two
 * items have one name. Every page counts anew: equal ids on one wall say which page they are from, as in
 * "AMP-1 (Foyer)". On a plan, copied rooms call their devices alike on purpose.
 */
type ComponentRefIds = ReadonlyMap<Id, string>;

interface CountedDevice {
  refId: string;
  pageName: string;
}
/** By the ids of their components */
type CountedDevices = ReadonlyMap<Id, CountedDevice>;

const keepDevices = keepValues<CountedDevices>();
const keepIds = keepValues<ComponentRefIds>();
/** Those of the scenes before and after an edit, which are looked at in turn */
let latest: ComponentRefIds[] = [];

/** As long as all ids are as before, it is the very same map: no drawing then is drawn again. */
export function componentRefIds(scene: Scene): ComponentRefIds {
  const pages = schematicPagesInWork(scene);
  const [page] = pages;
  if (!page) return noIds;
  const devices = keepDevices(page, { key: "", inputs: pages }, () => devicesOfComponents(scene));
  const plans = (scene.planDocuments ?? []).map((plan) => planVersions.inWork(plan));
  const walls = (scene.wallElevations ?? []).map(componentsInWork);
  const tags = plans.flatMap(({ wallTags }) => wallTags);
  return keepIds(devices, { key: "", inputs: [...tags, ...walls] }, () => {
    const found = idsOnWalls(withTwins(devices, tags), walls);
    const isFound = (known: ComponentRefIds) =>
      known.size === found.size && [...found].every(([id, refId]) => known.get(id) === refId);
    const ids = latest.find(isFound) ?? found;
    latest = [ids, ...latest.filter((known) => known !== ids)].slice(0, 2);
    return ids;
  });
}

const noIds: ComponentRefIds = new Map();

function componentsInWork(elevation: WallElevation): readonly SceneComponent[] {
  return elevationVersions.inWork(elevation).components;
}

function devicesOfComponents(scene: Scene): CountedDevices {
  const pages = schematicPageSummaries(scene);
  const refIds = refIdsOnPages(pages);
  const found = new Map<Id, CountedDevice>();
  for (const { name: pageName, devices } of pages) {
    for (const device of devices) {
      const refId = refIds.get(device.id);
      for (const id of componentIdsOfDevice(device)) {
        // A device that is drawn on several pages is at home on that of its first drawing.
        if (refId && !(isDeviceCopy(device) && found.has(id))) found.set(id, { refId, pageName });
      }
    }
  }
  return found;
}

/** Rooms that share an elevation have devices of their own: only the sole marker of a wall tells twins. */
function withTwins(devices: CountedDevices, tags: readonly WallTag[]): CountedDevices {
  const found = new Map(devices);
  for (const { wallElevationId, componentLinks = [] } of tags) {
    if (tags.filter((tag) => tag.wallElevationId === wallElevationId).length > 1) continue;
    for (const { elevComponentId, planComponentId } of componentLinks) {
      const device = devices.get(elevComponentId) ?? devices.get(planComponentId);
      if (device) found.set(elevComponentId, device).set(planComponentId, device);
    }
  }
  return found;
}

function idsOnWalls(
  devices: CountedDevices,
  walls: readonly (readonly SceneComponent[])[],
): Map<Id, string> {
  const ids = new Map([...devices].map(([id, { refId }]) => [id, refId]));
  for (const components of walls) {
    const pagesOfId = new Map<string, Set<string>>();
    const drawn = components.flatMap(({ id }) => {
      const device = devices.get(id);
      return device ? [{ id, ...device }] : [];
    });
    for (const { refId, pageName } of drawn) {
      pagesOfId.set(refId, (pagesOfId.get(refId) ?? new Set()).add(pageName));
    }
    for (const { id, refId, pageName } of drawn) {
      if ((pagesOfId.get(refId)?.size ?? 0) > 1) ids.set(id, `${refId} (${pageName})`);
    }
  }
  return ids;
}
