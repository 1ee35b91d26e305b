import { allSchematicDevices } from "../../foundations/model/editing/schematicRecords";
import type {
  Id,
  Scene,
  SceneComponent,
  SchematicDevice,
  Size,
} from "../../foundations/model/scene";
import { deviceProduct } from "../../library/model/productLookup";
import { deviceNameParts } from "../../library/model/productNames";
import { isSameSize } from "../../physical/model/solver/boxGeometry";
import { isDeviceCopy } from "../../schematic/model/devices/deviceCopies";
import { syncCopiesOfDevice } from "../../schematic/model/devices/deviceLookups";
import { linkedComponentSet } from "./deleteCascade";
import { hasBodyOfDevice } from "./linkedEquipment";

/**
 * One piece of equipment is called the same in all drawings, also when one of them goes back to an
 * older version: those that agreed with it follow. What was called otherwise on purpose stays, and
 * still stays when the newer version comes up again: that one keeps a list of it while it is away.
 */

type Item = SceneComponent | SchematicDevice;

/** What a drawing says of a piece of equipment. */
interface Facts {
  make: string;
  model: string;
  label: string;
  size?: Size;
}
const factNames = ["make", "model", "label", "size"] as const;

export type ItemFacts = ReadonlyMap<Id, Facts>;

export function factsOfItems(scene: Scene, items: readonly Item[]): ItemFacts {
  return new Map(items.filter(isNamed).map((item) => [item.id, factsOf(scene, item)]));
}

/** All that other drawings say otherwise. */
export function factsApart(scene: Scene, items: readonly Item[]): string[] {
  return items.filter(isNamed).flatMap((item) => {
    const facts = factsOf(scene, item);
    return twinsOfItem(scene, item).flatMap((twin) => {
      const said = factsOf(scene, twin);
      return factNames.flatMap((name) =>
        isSameFact(said[name], facts[name]) ? [] : factKey(item, twin, name),
      );
    });
  });
}

/** After a version with these items has come up in the place of one that said `before`. */
export function followVersion(
  scene: Scene,
  items: readonly Item[],
  { before, apart = [] }: { before: ItemFacts; apart?: readonly string[] },
): void {
  for (const item of items.filter(isNamed)) {
    const former = before.get(item.id);
    const facts = factsOf(scene, item);
    const changed = factNames.filter((name) => former && !isSameFact(former[name], facts[name]));
    if (!former || changed.length === 0) continue;
    for (const twin of twinsOfItem(scene, item)) {
      const said = factsOf(scene, twin);
      const followed = changed.filter(
        (name) =>
          isSameFact(said[name], former[name]) && !apart.includes(factKey(item, twin, name)),
      );
      if (followed.length === 0) continue;
      const adopted = Object.fromEntries(followed.map((name) => [name, facts[name]]));
      say(scene, twin, { ...said, ...adopted });
    }
  }
}

function factKey(item: Item, twin: Item, name: keyof Facts): string {
  return `${item.id} ${twin.id} ${name}`;
}

function isSameFact(a: Facts[keyof Facts], b: Facts[keyof Facts]): boolean {
  return typeof a === "object" && typeof b === "object" ? isSameSize(a, b) : a === b;
}

// ── One item ─────────────────────────────────────────────────────────────────

function isDevice(item: Item): item is SchematicDevice {
  return "ports" in item;
}

/** Copies follow their device, and those of wall plates their plate. */
function isNamed(item: Item): boolean {
  return !isDevice(item) || !(isDeviceCopy(item) || item.wallplateId);
}

function twinsOfItem(scene: Scene, item: Item): Item[] {
  const ownIds = isDevice(item) ? componentIdsOf(item) : [item.id];
  const ids = new Set(ownIds.flatMap((id) => [...linkedComponentSet(scene, id)]));
  if (ids.size === 0) return [];
  const rooms = [scene, ...(scene.wallElevations ?? []), ...(scene.planDocuments ?? [])];
  const components = new Set(rooms.flatMap((room) => room.components));
  const devices = allSchematicDevices(scene).filter(isNamed);
  return [
    ...[...components].filter(({ id }) => ids.has(id)),
    ...devices.filter((device) => componentIdsOf(device).some((id) => ids.has(id))),
  ].filter((twin) => twin !== item);
}

function componentIdsOf({ elevationComponentId, planComponentId }: SchematicDevice): Id[] {
  return [elevationComponentId, planComponentId].flatMap((id) => id ?? []);
}

function factsOf(scene: Scene, item: Item): Facts {
  if (!isDevice(item)) {
    const { make = "", model = "", label = "", size } = item;
    return { make, model, label, ...(hasBodyOfDevice(item) && { size }) };
  }
  const { manufacturer: make, model } = deviceNameParts(
    item,
    deviceProduct(item, scene.productOverrides),
  );
  return { make, model, label: item.label, ...(item.sizeIn && { size: item.sizeIn }) };
}

function say(scene: Scene, item: Item, { make, model, label, size }: Facts): void {
  if (isDevice(item)) {
    item.label = label;
    if (item.sizeIn && size) item.sizeIn = { ...size };
    // What its product is called anyway, a device need not say.
    delete item.manufacturer;
    delete item.partNumber;
    const own = factsOf(scene, item);
    if (own.make !== make || own.model !== model) {
      Object.assign(item, { manufacturer: make, partNumber: model });
    }
    syncCopiesOfDevice(scene, item.id);
    return;
  }
  const [firstLine, ...lines] = item.labelLines ?? [];
  // The front of a panel shows its name on the first line.
  if (firstLine && firstLine === item.label) item.labelLines = [label, ...lines];
  for (const [key, text] of Object.entries({ make, model, label })) {
    if (text) Object.assign(item, { [key]: text });
    else delete item[key as "make"];
  }
  if (size && hasBodyOfDevice(item)) item.size = { ...size };
}
