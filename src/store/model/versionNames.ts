import { allComponents } from "../../foundations/model/editing/componentDrawings";
import {
  allSchematicDevices,
  componentIdsOfDevice,
} from "../../foundations/model/editing/schematicRecords";
import type {
  Id,
  Scene,
  SceneComponent,
  SchematicDevice,
  Size,
} from "../../foundations/model/scene";
import { isSameSize } from "../../physical/model/solver/boxGeometry";
import { isElevationCopy, isPlanCopy } from "../../physical/model/walls/twinCopies";
import { devicesOfMaster, isDeviceCopy } from "../../schematic/model/devices/deviceCopies";
import { syncCopiesOfDevice } from "../../schematic/model/devices/deviceLookups";
import { linkedComponentSet } from "./deleteCascade";
import { deviceNames, hasBodyOfDevice } from "./linkedEquipment";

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

type ItemFacts = ReadonlyMap<Id, Facts>;

export function factsOfItems(scene: Scene, items: readonly Item[]): ItemFacts {
  return new Map(items.filter(isNamed).map((item) => [item.id, factsOf(scene, item)]));
}

/** All that other drawings say otherwise. */
export function factsApart(scene: Scene, items: readonly Item[]): string[] {
  return items.filter(isNamed).flatMap((item) => {
    const facts = factsOf(scene, item);
    return twinsOfItem(scene, item).flatMap((twin) =>
      changedFacts(facts, factsOf(scene, twin)).map((name) => factKey(item, twin, name)),
    );
  });
}

/**
 * Takes back what these items took over from other drawings since they came up: the older version
 * that they belong to is left, and has nothing to do with it.
 */
export function forgetFollowedFacts(scene: Scene, items: readonly Item[], opened: ItemFacts): void {
  for (const item of items.filter(isNamed)) {
    const facts = opened.get(item.id);
    const isChanged = facts && changedFacts(facts, factsOf(scene, item)).length > 0;
    if (isChanged && !isDrawnTwice(scene, item) && twinsOfItem(scene, item).length > 0) {
      setFacts(scene, item, facts);
    }
  }
}

interface VersionChange {
  /** What the version said that was left */
  before: ItemFacts;
  /** What it had said when it came up, if it was an older one: all else was changed meanwhile. */
  opened?: ItemFacts;
  /** Known of a version that comes up again after a look at an older one */
  apart?: readonly string[];
}

/** After a version with these items has come up. */
export function followVersion(scene: Scene, items: readonly Item[], change: VersionChange): void {
  for (const item of items.filter(isNamed)) {
    const former = change.before.get(item.id);
    if (former) bringFactsToTwins(scene, item, former, change);
    else if (change.apart) catchUpWithTwin(scene, item, change.apart);
  }
}

/** The item stood in the version that was left as well, where it said what `former` holds. */
function bringFactsToTwins(
  scene: Scene,
  item: Item,
  former: Facts,
  { opened, apart = [] }: VersionChange,
): void {
  const twins = twinsOfItem(scene, item);
  if (twins.length === 0) return;
  const edited = changedFacts(opened?.get(item.id) ?? former, former);
  adoptFacts(scene, item, former, edited);
  const facts = factsOf(scene, item);
  const changed = changedFacts(former, facts);
  for (const twin of twins) {
    const said = factsOf(scene, twin);
    const follows = (name: keyof Facts) =>
      isSameFact(said[name], former[name]) && !apart.includes(factKey(item, twin, name));
    adoptFacts(scene, twin, facts, changed.filter(follows));
  }
}

/** While the item was away, the others may have got another name. */
function catchUpWithTwin(scene: Scene, item: Item, apart: readonly string[]): void {
  const isOriginal = ({ id }: Item) => !isPlanCopy(id) && !isElevationCopy(id);
  const twin = twinsOfItem(scene, item).find(isOriginal);
  if (!twin) return;
  const missed = factNames.filter((name) => !apart.includes(factKey(item, twin, name)));
  adoptFacts(scene, item, factsOf(scene, twin), missed);
}

function adoptFacts(scene: Scene, item: Item, facts: Facts, names: readonly (keyof Facts)[]): void {
  const own = factsOf(scene, item);
  const adopted = changedFacts(own, facts).filter((name) => names.includes(name));
  if (adopted.length === 0) return;
  setFacts(scene, item, {
    ...own,
    ...Object.fromEntries(adopted.map((name) => [name, facts[name]])),
  });
}

function factKey(item: Item, twin: Item, name: keyof Facts): string {
  return `${item.id} ${twin.id} ${name}`;
}

function isSameFact(a: Facts[keyof Facts], b: Facts[keyof Facts]): boolean {
  return typeof a === "object" && typeof b === "object" ? isSameSize(a, b) : a === b;
}

function changedFacts(before: Facts, after: Facts): (keyof Facts)[] {
  return factNames.filter((name) => !isSameFact(before[name], after[name]));
}

// ── One item ─────────────────────────────────────────────────────────────────

function isDevice(item: Item): item is SchematicDevice {
  return "ports" in item;
}

/** Copies follow their device, and those of wall plates their plate. */
function isNamed(item: Item): boolean {
  return !isDevice(item) || !(isDeviceCopy(item) || item.wallplateId);
}

/** Such a device is the same on all pages anyway. */
function isDrawnTwice(scene: Scene, item: Item): boolean {
  return isDevice(item) && devicesOfMaster(item.id, allSchematicDevices(scene)).length > 1;
}

function twinsOfItem(scene: Scene, item: Item): Item[] {
  const allDevices = allSchematicDevices(scene).filter(isNamed);
  const linkedTo = (ids: readonly Id[]) =>
    new Set(ids.flatMap((id) => [...linkedComponentSet(scene, id)]));
  const devicesOf = (ids: ReadonlySet<Id>) =>
    allDevices.filter((device) => componentIdsOfDevice(device).some((id) => ids.has(id)));

  const near = linkedTo(isDevice(item) ? componentIdsOfDevice(item) : [item.id]);
  // A device joins its item on a wall and the one on a plan, also where these don't know each other.
  const ids = linkedTo([...near, ...devicesOf(near).flatMap(componentIdsOfDevice)]);
  const twins = [...allComponents(scene).filter(({ id }) => ids.has(id)), ...devicesOf(ids)];
  return twins.filter((twin) => twin !== item);
}

function factsOf(scene: Scene, item: Item): Facts {
  if (!isDevice(item)) {
    const { make = "", model = "", label = "", size } = item;
    return { make, model, label, ...(hasBodyOfDevice(item) && { size }) };
  }
  return { ...deviceNames(scene, item), ...(item.sizeIn && { size: item.sizeIn }) };
}

function setFacts(scene: Scene, item: Item, { make, model, label, size }: Facts): void {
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
