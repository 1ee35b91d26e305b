import { settleArrivals } from "../../../foundations/model/editing/arrivals";
import { firstFreeName } from "../../../foundations/model/editing/ids";
import { copyRecords, isSameTree } from "../../../foundations/model/editing/recordCopies";
import type {
  Id,
  Product,
  Scene,
  SchematicDevice,
  SchematicLink,
  SchematicStandards,
  Wallplate,
  WallplateConnection,
} from "../../../foundations/model/scene";
import { deviceProduct, isCustomProductId } from "../../../library/model/productLookup";
import { keepProducts } from "../../../library/model/projectProducts";
import { plateVersions } from "../../../plates/model/plateVersions";
import { isDeviceCopy, masterDeviceId } from "../../../schematic/model/devices/deviceCopies";
import { linkEndPorts } from "../../../schematic/model/wires/wireEnds";
import {
  addMissingStandards,
  adoptStandards,
  type StandardsUse,
  usedStandards,
} from "../../../signals/model/standards/carriedStandards";
import { defaultCableType, linkCableType } from "../../../signals/model/standards/connectorLookups";
import { completeStandards } from "../../../signals/model/standards/defaultStandards";

/**
 * What copied items name of their project beside one another: signals, products and wall plates.
 * They may be pasted into another project, or after these were deleted.
 */
export interface ClipBaggage {
  /** `projectsOpened` of the project in which the ids count */
  project: number;
  standards: SchematicStandards;
  products: readonly Product[];
  plates: readonly Wallplate[];
}

/** What of a clip names other things */
interface ClipItems {
  devices?: readonly SchematicDevice[];
  links?: readonly SchematicLink[];
  connections?: readonly WallplateConnection[];
}

export function packBaggage(scene: Scene, project: number, items: ClipItems): ClipBaggage {
  const { devices = [] } = items;
  const plateIds = new Set(devices.map(({ wallplateId }) => wallplateId));
  const plates = (scene.wallplates ?? []).filter(({ id }) => plateIds.has(id));
  const products = devices
    .filter(({ productId }) => isCustomProductId(productId))
    .flatMap((device) => deviceProduct(device, scene.productOverrides) ?? []);
  return copyRecords({
    project,
    standards: usedStandards(
      completeStandards(scene.schematicStandards),
      standardsUses(items, products, plates),
    ),
    products: [...new Set(products)],
    plates: plates.map(plateOfToday),
  });
}

/** Its older versions stay where it comes from. */
function plateOfToday(plate: Wallplate): Wallplate {
  const { id, name, plateType, connections, annotations, connectorOrder } = plate;
  const content = {
    plateType,
    connections,
    annotations,
    ...(connectorOrder && { connectorOrder }),
  };
  return { id, name, ...content, versions: [], currentVersionId: "" };
}

function standardsUses(
  { devices = [], links = [], connections = [] }: ClipItems,
  products: readonly Product[],
  plates: readonly Wallplate[],
): StandardsUse[] {
  return [
    ...[...devices, ...products].flatMap(({ ports }): StandardsUse[] => ports),
    ...links,
    ...[...connections, ...plates.flatMap((plate) => plate.connections)],
  ];
}

/**
 * Adds to the scene what the items of a clip need. Those that come from another project get the ids
 * that mean here what theirs meant there.
 */
export function unpackBaggage<Clip extends ClipItems & { baggage: ClipBaggage }>(
  scene: Scene,
  project: number,
  clip: Clip,
): Clip {
  const standards = scene.schematicStandards;
  const arrived = copyRecords(clip);
  const { products, plates, standards: carried } = arrived.baggage;
  if (clip.baggage.project === project) {
    addMissingStandards(standards, carried);
    keepProducts(scene, products, hasSameId);
    addPlates(scene, plates, hasSameId);
    return arrived;
  }

  const { devices = [], links = [] } = arrived;
  const cableTypes = links.map((link) => linkCableType(link, endPorts(link, devices), carried));
  adoptStandards(standards, carried, standardsUses(arrived, products, plates));
  for (const [i, link] of links.entries()) {
    // Cables are bought by these names: another project may have others for the same format.
    const usual = defaultCableType(link.format, endPorts(link, devices), standards);
    if (cableTypes[i] && cableTypes[i] !== usual) link.cableType = cableTypes[i];
  }
  const productIds = keepProducts(scene, products);
  const plateIds = addPlates(scene, plates, isSamePlate);
  leaveProject(devices);
  for (const device of devices) {
    device.productId = productIds.get(device.productId) ?? device.productId;
    if (device.wallplateId) {
      device.wallplateId = plateIds.get(device.wallplateId) ?? device.wallplateId;
      delete device.placeNumber;
    }
  }
  return arrived;
}

/**
 * Projects that were made from one template have equal ids for what became different equipment. A drawing of
 * a device that stayed there is a device of its own here, together with its other drawings.
 */
function leaveProject(devices: readonly SchematicDevice[]): void {
  const masters = new Map(devices.map(({ id }) => [id, id]));
  for (const device of devices) {
    const masterId = masters.get(masterDeviceId(device));
    if (masterId === undefined) {
      masters.set(masterDeviceId(device), device.id);
      delete device.impersonatesId;
    } else if (isDeviceCopy(device)) device.impersonatesId = masterId;
    delete device.elevationComponentId;
    delete device.planComponentId;
    delete device.assignedRackId;
    delete device.formerComponentIds;
    delete device.formerRackId;
  }
}

function hasSameId(item: { id: Id }, other: { id: Id }): boolean {
  return item.id === other.id;
}

function endPorts(link: SchematicLink, devices: readonly SchematicDevice[]) {
  const { from, to } = linkEndPorts(link, (id) => devices.find((device) => device.id === id));
  return [from, to];
}

function addPlates(
  scene: Scene,
  plates: readonly Wallplate[],
  isSame: (plate: Wallplate, other: Wallplate) => boolean,
): ReadonlyMap<Id, Id> {
  const present = scene.wallplates ?? [];
  const { ids, added } = settleArrivals(plates, present, isSame);
  for (const plate of added) {
    plate.name = firstFreeName(plate.name, (name) => present.some((other) => other.name === name));
    plateVersions.ensure(plate);
    present.push(plate);
  }
  if (added.length > 0) scene.wallplates = present;
  return ids;
}

function isSamePlate(plate: Wallplate, other: Wallplate): boolean {
  return isSameTree(plateOfToday({ ...plate, id: "" }), plateOfToday({ ...other, id: "" }));
}
