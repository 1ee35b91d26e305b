import { keepValues } from "../../../foundations/model/editing/keptValues";
import { componentIdsOfDevice } from "../../../foundations/model/editing/schematicRecords";
import type {
  ComponentLink,
  Id,
  Scene,
  SceneComponent,
  WallElevation,
} from "../../../foundations/model/scene";
import { planVersions } from "../../../physical/model/plans/planDocuments";
import { sourceIdsOf } from "../../../physical/model/walls/twinCopies";
import { elevationVersions } from "../../../physical/model/walls/wallElevations";
import { schematicPageSummaries, schematicPagesInWork } from "../pages/schematicPages";
import { isDeviceCopy } from "./deviceCopies";
import { refIdsOnPages } from "./deviceLabels";

/**
 * The ids that the schematic gives to what stands on walls and plans. Drawings show them where two
 * items have one name. Every page counts anew: equal ids on one wall say which page they are from, as in
 * "AMP-1 (Foyer)". On a plan, copied rooms call their devices alike on purpose.
 */
export type ComponentRefIds = ReadonlyMap<Id, string>;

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
  const links = plans.flatMap(({ wallTags }) =>
    wallTags.map((tag) => tag.componentLinks ?? noLinks),
  );
  const lists = [...walls, ...plans.map(({ components }) => components)];
  return keepIds(devices, { key: "", inputs: [...links, ...lists] }, () => {
    const found = idsOnWalls(withTwins(devices, [...links.flat(), ...linksOfCopies(lists)]), walls);
    const isFound = (known: ComponentRefIds) =>
      known.size === found.size && [...found].every(([id, refId]) => known.get(id) === refId);
    const ids = latest.find(isFound) ?? found;
    latest = [ids, ...latest.filter((known) => known !== ids)].slice(0, 2);
    return ids;
  });
}

const noIds: ComponentRefIds = new Map();
const noLinks: ComponentLink[] = [];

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

/** Equal rooms share a wall: from the item that a device names, it is two links to those of the others. */
function withTwins(devices: CountedDevices, links: readonly ComponentLink[]): CountedDevices {
  const found = new Map(devices);
  let known: number;
  do {
    known = found.size;
    for (const { elevComponentId, planComponentId } of links) {
      const device = found.get(elevComponentId) ?? found.get(planComponentId);
      if (device) found.set(elevComponentId, device).set(planComponentId, device);
    }
  } while (found.size > known);
  return found;
}

/** A wall that has lost its marker goes on to show the equipment of its plan, which its copies name. */
function linksOfCopies(lists: readonly (readonly SceneComponent[])[]): ComponentLink[] {
  const ids = new Set(lists.flatMap((components) => components.map(({ id }) => id)));
  return [...ids].flatMap((id) =>
    sourceIdsOf(id)
      .filter((source) => ids.has(source))
      .map((source) => ({ elevComponentId: id, planComponentId: source })),
  );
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
