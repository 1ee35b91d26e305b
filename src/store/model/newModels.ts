import { isSameTree } from "../../foundations/model/editing/recordCopies";
import {
  normalizeRailSpan,
  railSpanName,
  railSpanSlots,
} from "../../foundations/model/geometry/railSlots";
import type { Scene, SceneComponent, SchematicDevice, Size } from "../../foundations/model/scene";
import { type ModelSize, type ModelSizes, modelSizes } from "../../library/model/knownModels";
import { deviceProduct } from "../../library/model/productLookup";
import { joinManufacturerAndPart } from "../../library/model/productNames";
import { rackSizeOptionOf } from "../../library/model/rackSizes";
import type { UserLibrary } from "../../library/model/userLibrary";
import { roomEdits } from "../../physical/model/agreement/roomEdits";
import { componentDisplayLabel } from "../../physical/model/components/componentLabel";
import { applyComponentDepthChange } from "../../physical/model/components/moveComponents";
import { panelText, writtenPanelText } from "../../physical/model/racks/rackItems";
import { itemRailSpan, type RackRange } from "../../physical/model/racks/rackPositions";
import { refitRackItem } from "../../physical/model/racks/rackResizing";
import { hasBodyOfDevice, isSameSize, turnedSize } from "../../physical/model/solver/boxGeometry";
import { type Entry, isOnPlan } from "../../physical/model/walls/roomRecords";

/**
 * Equipment that becomes another model, by what is typed in any drawing, looks so: it is as large as that
 * and goes by its name, unless somebody had given it a size or name of its own.
 */

export type EquipmentNames = Pick<SceneComponent, "make" | "model" | "label">;

export interface ComponentEdit extends Entry {
  /** The component without the edit */
  before: SceneComponent;
}

/** After an edit of an older version, which nothing else follows. Changes the scene. */
export function takeNewModels(scene: Scene, before: Scene, library: UserLibrary): void {
  const models = modelSizes(scene.productOverrides, library);
  for (const { drawing, edited } of roomEdits(scene, before)) {
    for (const { item, before: former } of edited) {
      const entry = { drawing, item };
      const { d: depth } = item.size;
      takeNewModel(models, { ...entry, before: former });
      if (!isOnPlan(entry)) applyComponentDepthChange(scene, item, depth);
    }
  }
}

export function takeNewModel(models: ModelSizes, { before, ...edited }: ComponentEdit): void {
  const { item } = edited;
  const model = isSameSize(item.size, before.size) && newModel(models, before, item);
  if (model) takeModelSize(edited, model);
  takeModelName(item, before);
}

interface NewModel {
  models: ModelSizes;
  /** Missing where no library knows the former model, as after a slip of the keys */
  former: ModelSize | undefined;
  own: ModelSize;
}

export function newModel(
  models: ModelSizes,
  before: EquipmentNames,
  names: EquipmentNames,
): NewModel | undefined {
  if (before.make === names.make && before.model === names.model) return undefined;
  const own = models.sizeOf(names);
  return own && { models, former: models.sizeOf(before), own };
}

/** Whether it has another body now, which has to keep to its wall. Panels keep to their racks. */
export function takeModelSize(entry: Entry, model: NewModel): boolean {
  const { item } = entry;
  if (item.kind === "rackItem") takePanelSize(entry, model);
  const { models, own } = model;
  const size = hasBodyOfDevice(item) && sizeAsModel(models, item.size, own);
  if (!size) return false;
  item.size = size;
  if (item.ruCount && own.room.ruCount) item.ruCount = own.room.ruCount;
  return true;
}

/** It is as wide and high as its units. */
function takePanelSize({ drawing, item }: Entry, model: NewModel): void {
  const room = roomAsModel(item, model);
  if (modelOfPanel(item, model)?.size.d === item.size.d) {
    item.size = { ...item.size, d: model.own.size.d };
  }
  refitRackItem(drawing, item, room);
}

/** What the panel is known to have been; after a slip of the keys, its size tells. */
function modelOfPanel(panel: SceneComponent, { models, former }: NewModel): ModelSize | undefined {
  const hasSizeOf = (known: ModelSize) =>
    known.size.d === panel.size.d && isSameTree(roomOfModel(known), roomOfPanel(panel));
  return former ?? models.all.find(hasSizeOf);
}

/** What a panel takes of its rack as another model. Room that was typed stays. */
function roomAsModel(panel: SceneComponent, model: NewModel): RackRoom {
  const former = modelOfPanel(panel, model);
  const room = roomOfPanel(panel);
  const isOfModel = former && isSameTree(roomOfModel(former), room);
  return (isOfModel && roomOfModel(model.own)) || room;
}

type RackRoom = Pick<RackRange, "ru" | "railSpan">;

function roomOfPanel(panel: SceneComponent): RackRoom {
  return { ru: panel.ruCount ?? 1, railSpan: itemRailSpan(panel) };
}

/** Nothing for what goes into no rack */
function roomOfModel({ room: { ruCount, rackWidth } }: ModelSize): RackRoom | undefined {
  return ruCount
    ? { ru: ruCount, railSpan: normalizeRailSpan(railSpanSlots(rackWidth)) }
    : undefined;
}

/** Tells of panels that are as large as before, since their racks have no room for what they are now. */
export function keptPanelsText(before: Scene, after: Scene, library: UserLibrary): string | null {
  const panels = roomEdits(after, before).flatMap(({ edited }) =>
    edited.filter(({ item }) => item.kind === "rackItem"),
  );
  if (panels.length === 0) return null;
  const models = modelSizes(after.productOverrides, library);
  const texts = panels.flatMap(({ item, before: panel }) => {
    const model = newModel(models, panel, item);
    if (!model || isSameTree(roomAsModel(panel, model), roomOfPanel(item))) return [];
    const text = writtenPanelText(item);
    return `${text ? `“${text}”` : "A panel"} stays as large as it was: its rack has no room for more.`;
  });
  return texts.join(" ") || null;
}

/** The same for what the schematic says. `component` is what stood for the device before the edit. */
export function tellModelSize(
  scene: Scene,
  device: SchematicDevice,
  { models, former, own, component }: NewModel & { component: SceneComponent | undefined },
): void {
  const product = deviceProduct(device, scene.productOverrides);
  const room = rackSizeOptionOf(device, product);
  const depth = (device.sizeIn ?? component?.size)?.d;
  const isOfModel = (known: ModelSize) => known.room === room && known.size.d === depth;
  if (!former && room.ruCount && !models.all.some(isOfModel)) return;

  // One that came from the room has no size of its own yet, and would go on as its former product.
  const inRoom = component && hasBodyOfDevice(component) ? component.size : undefined;
  const size = device.sizeIn ?? inRoom ?? product?.sizeIn;
  const newSize = size && sizeAsModel(models, size, own);
  if (newSize) device.sizeIn = { ...own.size, d: newSize.d };
  const { ruCount, rackWidth } = own.room;
  const hadRoom = room.ruCount && (!former || room === former.room);
  if (ruCount && hadRoom) Object.assign(device, { ruCount, rackWidth });
}

/** A device takes the room that its panel has found. */
export function tellPanelRoom(device: SchematicDevice, panel: SceneComponent): void {
  if (panel.kind !== "rackItem") return;
  const { ruCount } = panel;
  Object.assign(device, { ruCount, rackWidth: railSpanName(itemRailSpan(panel)) });
}

/**
 * Null for a size that was typed. A depth alone may be that of the mount as well: it stays. What hangs
 * upright goes on to do so.
 */
function sizeAsModel({ all }: ModelSizes, size: Size, model: ModelSize): Size | null {
  const turned = turnedSize(size);
  const isKnown = (wanted: Size) => all.some((known) => isSameSize(known.size, wanted));
  if (isKnown(size)) return { ...model.size };
  if (isKnown(turned)) return turnedSize(model.size);
  const hasFace = ({ w, h }: Size) => all.some((known) => known.size.w === w && known.size.h === h);
  const own = { ...model.size, d: size.d };
  if (hasFace(size)) return own;
  return hasFace(turned) ? turnedSize(own) : null;
}

/** What went by the name of its model goes by that of the new one, also on the front of a panel. */
export function takeModelName(component: SceneComponent, before: SceneComponent): void {
  const { label, labelLines: [firstLine, ...lines] = [] } = component;
  // One without a name of its own has just got that which drawings showed.
  const isNameAsBefore = label === componentDisplayLabel(before);
  const name = isNameAsBefore ? nameOfNewModel(label, before, component) : undefined;
  // Without a model, drawings show none until there is another.
  if (name !== undefined) component.label = name || undefined;
  const text = firstLine === before.labelLines?.[0] && nameOfNewModel(firstLine, before, component);
  if (text) component.labelLines = [panelText(text), ...lines];
}

/** Nothing for a name that somebody has typed */
function nameOfNewModel(
  name: string | undefined,
  before: EquipmentNames,
  names: EquipmentNames,
): string | undefined {
  if (!name) return undefined;
  const isName = (former: string) => former !== "" && [former, panelText(former)].includes(name);
  return modelNames(names)[modelNames(before).findIndex(isName)];
}

function modelNames({ make, model = "" }: EquipmentNames): string[] {
  return [model, joinManufacturerAndPart(make, model)];
}
