import { findComponentAnywhere } from "../../../foundations/model/editing/componentDrawings";
import { isSameTree } from "../../../foundations/model/editing/recordCopies";
import { componentIdsOfDevice } from "../../../foundations/model/editing/schematicRecords";
import type { Box } from "../../../foundations/model/geometry/boxes";
import {
  normalizeRailSpan,
  railSlotCount,
  railSlotMask,
  railSlotStarts,
  railSpanBySlots,
  railSpanSlots,
} from "../../../foundations/model/geometry/railSlots";
import type {
  Product,
  Scene,
  SceneComponent,
  SchematicDevice,
  Size,
} from "../../../foundations/model/scene";
import { isRackMountable } from "../../../library/model/products";
import {
  clampRackUnits,
  hasRackSize,
  rackSizeRackUnits,
  rackSizeRailSpan,
} from "../../../library/model/rackSizes";
import { type RuSlot, rackOpening, type Span } from "../../../physical/model/racks/rackGeometry";
import {
  canPlaceInRack,
  type RackCandidate,
  type RackPosition,
  rackLayoutSummary,
  railMasksByRu,
  railSpanAt,
} from "../../../physical/model/racks/rackOccupancy";
import type { RackRange } from "../../../physical/model/racks/rackPositions";
import { hasBodyOfDevice, sizeOfBody } from "../../../physical/model/solver/boxGeometry";
import { isPlateDevice } from "../geometry/plateBlock";

/**
 * Racks stand on schematics too. One is as large as its model, which is chosen on the elevation, and goes
 * into no other.
 */
export function isRackDevice(scene: Scene, device: SchematicDevice): boolean {
  return componentIdsOfDevice(device).some(
    (id) => findComponentAnywhere(scene, id)?.kind === "rack",
  );
}

// ── Size of a device ─────────────────────────────────────────────────────────

const usualRackGear: Size = { w: 17, d: 10, h: 1.75 };
const usualSource: Size = { w: 17, d: 10, h: 2 };

/** What a device measures when nothing says more than its role. Inches */
const sizeByRole: ReadonlyMap<string, Size> = new Map([
  ["display", { w: 48, d: 3.5, h: 28 }],
  ["projector", { w: 18, d: 14, h: 8 }],
  ["source", usualSource],
  ["switcher", usualRackGear],
  ["dsp", usualRackGear],
  ["amplifier", { w: 17, d: 12, h: 3.5 }],
  ["control", usualRackGear],
  ["touchpanel", { w: 9, d: 1.5, h: 6 }],
  ["network", usualRackGear],
  ["router", usualRackGear],
  ["access-point", { w: 8, d: 1.5, h: 8 }],
  ["speaker", { w: 8, d: 6, h: 10 }],
  ["receiver", usualRackGear],
  ["antenna", { w: 6, d: 2, h: 10 }],
  ["distribution", usualRackGear],
  ["splitter-combiner", { w: 6, d: 3, h: 2 }],
  ["transmitter", usualRackGear],
  ["transceiver", usualRackGear],
  ["button-panel", { w: 6, d: 1.5, h: 4 }],
]);

/** `component` is what stands for the device on an elevation. */
export function resolveDeviceSize(
  device: SchematicDevice,
  product?: Product,
  component?: SceneComponent,
): Size {
  const usual = sizeByRole.get(device.role) ?? usualSource;
  return knownDeviceSize(device, product, component) ?? { ...usual };
}

/** Nothing while the device only has the usual size of its role. */
export function knownDeviceSize(
  device: SchematicDevice,
  product?: Product,
  component?: SceneComponent,
): Size | undefined {
  const inRoom = component && hasBodyOfDevice(component) ? sizeOfBody(component) : undefined;
  // Older projects have the size of what hangs upright as it hangs.
  const isTurned = component?.portrait && isSameTree(device.sizeIn, component.size);
  const sizes = [isTurned ? inRoom : device.sizeIn, inRoom, product?.sizeIn];
  const size = sizes.find(isValidSize);
  return size && { w: size.w, d: size.d, h: size.h };
}

/** A depth of 0 is that of a flat device. */
function isValidSize(size: Size | undefined): size is Size {
  if (!size || ![size.w, size.d, size.h].every(Number.isFinite)) return false;
  return size.w > 0 && size.h > 0 && size.d >= 0;
}

/** The depth that a device gives its panel in a rack; a wall plate has none but its own. */
export function deviceDepth(device: SchematicDevice, product?: Product): number | undefined {
  if (!isPlateDevice(device)) return resolveDeviceSize(device, product).d;
  const depth = device.sizeIn?.d ?? 0;
  return Number.isFinite(depth) && depth > 0 ? depth : undefined;
}

// ── Room in a rack ───────────────────────────────────────────────────────────

/**
 * The room that a device takes in a rack; null when it goes into none. The product of a wall plate
 * is its rack panel.
 */
export function deviceRackSize(
  device: SchematicDevice,
  product?: Product,
): { ru: number; railSpan: number } | null {
  if (!isPlateDevice(device)) {
    if (!hasRackSize(device, product)) return null;
    return { ru: rackSizeRackUnits(device, product), railSpan: rackSizeRailSpan(device, product) };
  }
  if (!product || !isRackMountable(product)) return null;
  const railSpan = railSpanSlots(product.rackWidth) ?? railSlotCount;
  return { ru: clampRackUnits(product.ruCount), railSpan };
}

const fractionOfSpan = new Map([
  [railSpanBySlots.half, "½"],
  [railSpanBySlots.third, "⅓"],
  [railSpanBySlots.quarter, "¼"],
]);

/** "1RU · ½-width" */
export function rackRoomText({ ru, railSpan }: { ru: number; railSpan: number }): string {
  const fraction = fractionOfSpan.get(railSpan);
  return fraction ? `${ru}RU · ${fraction}-width` : `${ru}RU`;
}

// ── The front of a rack, as the picker of a slot draws it ────────────────────

/** One place of the front at which the device could begin. */
export interface RackPickerCell {
  position: RackPosition;
  box: Box;
  /** Something stands in this very cell. */
  isOccupied: boolean;
  /** The whole device fits when it begins here. */
  isFree: boolean;
}

export interface RackPickerRow {
  slot: RuSlot;
  /** "3", or "B3" in the base of a sectional rack */
  label: string;
  /** Equipment of another width stands in the row: nothing else can join it. */
  isBlocked: boolean;
  cells: RackPickerCell[];
}

export interface RackPicker {
  front: Box;
  opening: Span;
  rows: RackPickerRow[];
  items: { id: string; label: string; box: Box }[];
  /** The room that the device would take at a place. */
  boxAt: (position: RackPosition) => Box | null;
}

/** Null for racks of unknown make, of which nobody knows where their units are. */
export function rackPicker(
  scene: Pick<Scene, "components">,
  rack: SceneComponent,
  candidate: RackCandidate,
): RackPicker | null {
  const layout = rackLayoutSummary(scene, rack);
  if (!layout) return null;
  const { bbox: front, slots, series } = layout;
  const opening = rackOpening(front, series);
  const railSpan = normalizeRailSpan(candidate.railSpan);

  const rows = slots.map((slot): RackPickerRow => {
    const { ru, zone: srZone } = slot;
    const inRow = { rackId: rack.id, itemId: candidate.itemId, ...(srZone && { srZone }) };
    const rowSpan = railSpanAt(scene, inRow, ru);
    const isBlocked = rowSpan !== undefined && rowSpan !== railSpan;
    const taken = railMasksByRu(scene, inRow).get(ru) ?? 0;
    const cells = railSlotStarts(railSpan).map((railSlot): RackPickerCell => {
      const position = { startRu: ru, railSlot, ...(srZone && { srZone }) };
      return {
        position,
        box: rackCellRect(slot, opening, { railSlot, railSpan }),
        isOccupied: isBlocked || (taken & railSlotMask(railSlot, railSpan)) !== 0,
        isFree: canPlaceInRack(scene, rack, { ...candidate, ...position }),
      };
    });
    return { slot, label: `${srZone?.charAt(0).toUpperCase() ?? ""}${ru}`, isBlocked, cells };
  });
  return {
    front,
    opening,
    rows,
    items: layout.items.flatMap((item) => {
      const box = rackItemRect(slots, opening, item);
      return box ? { id: item.id, label: item.label, box } : [];
    }),
    boxAt: (position) => rackItemRect(slots, opening, { ...position, ru: candidate.ru, railSpan }),
  };
}

/** What to tell the user who wants a place that isn't free. */
export function rackPlaceRefusal(
  { items }: RackPicker,
  { label, isBlocked }: RackPickerRow,
  { box }: RackPickerCell,
): string {
  const [x, y] = [box.x + box.w / 2, box.y + box.h / 2];
  const item = items.find(
    ({ box: taken }) =>
      x > taken.x && x < taken.x + taken.w && y > taken.y && y < taken.y + taken.h,
  );
  if (item) return `RU ${label} is occupied: ${item.label}.`;
  if (isBlocked) return `RU ${label} holds equipment of another width.`;
  return `The device is too tall to begin at RU ${label}.`;
}

/** The room of an item over all its rows; null when the rack has none of them. */
function rackItemRect(slots: readonly RuSlot[], opening: Span, item: RackRange): Box | null {
  const rows = slots.filter(
    ({ ru, zone }) => zone === item.srZone && ru >= item.startRu && ru < item.startRu + item.ru,
  );
  if (rows.length === 0) return null;
  const bottom = Math.min(...rows.map(({ y }) => y));
  const top = Math.max(...rows.map(({ y, h }) => y + h));
  return { ...acrossRails(opening, item), y: bottom, h: top - bottom };
}

function rackCellRect(
  slot: RuSlot,
  opening: Span,
  rails: Pick<RackRange, "railSlot" | "railSpan">,
): Box {
  return { ...acrossRails(opening, rails), y: slot.y, h: slot.h };
}

function acrossRails(
  { left, right }: Span,
  { railSlot, railSpan }: Pick<RackRange, "railSlot" | "railSpan">,
): Pick<Box, "x" | "w"> {
  const width = (right - left) / railSlotCount;
  return { x: left + railSlot * width, w: railSpan * width };
}
