/*
 * Turns a schematic device or wire into a list of editable fields with a reader for their values,
 * so that the fields of several selected items can be merged. Edits come back the other way: the
 * key of a field and its new value become a patch for the stored record, which is returned and not
 * applied here. A cable's length is stored in feet, so the metre key reads and writes the same
 * value as the feet key.
 */
import {
  checkField,
  type FieldValue,
  numberField,
  type PropertyField,
  type PropertyTarget,
  selectField,
  textField,
} from "../../../foundations/model/editing/propertyFields";
import type { Scene, SchematicDevice, SchematicLink } from "../../../foundations/model/scene";
import {
  displayUnits,
  feetIn,
  type LongUnit,
  longUnitOf,
  roundHundredths,
} from "../../../foundations/model/text/lengths";
import { deviceProduct } from "../../../library/model/productLookup";
import { deviceManufacturer, devicePartNumber } from "../../../library/model/productNames";
import { hasNetworkPorts } from "../geometry/deviceBoxes";
import { isPlateDevice } from "../geometry/plateBlock";
import type { SchematicSelectionEdit } from "../pages/selectionEdits";
import { pagesOfLink } from "../wires/pageWireEdits";
import { isPortableCable } from "../wires/portableCables";

/**
 * Devices and wires as the panel for several selected items sees them, and what an edited property
 * changes on them: null for one that the record doesn't have.
 */

export const cableLengthRange = { min: 0, max: 9999 } as const;

/** The length of a cable as a project counts it: in feet, or in metres to a tenth. */
export function shownCableLength(feet: number | undefined, unit: LongUnit): number | null {
  if (feet === undefined) return null;
  // Feet pass through unrounded. In metres, 100 ft is 30.48 m and shows as 30.5.
  return unit === "ft" ? feet : Math.round((feet / feetIn(unit)) * 10) / 10;
}

/** What is stored for a length that was typed. */
export function cableFeet(length: number, unit: LongUnit): number {
  // Hundredths of a foot are finer than the tenth of a metre on show, so a typed length reads back
  // the same. A shown one that is typed in again may shift what is stored: 100 ft shows as 30.5 m,
  // which gives 100.07 ft.
  return unit === "ft" ? length : roundHundredths(length * feetIn(unit));
}

/**
 * The third argument marks fields that name a single item; merging several devices leaves them
 * out.
 */
export function schematicDeviceTarget(device: SchematicDevice, scene: Scene): PropertyTarget {
  const fields = [
    textField("label", "Label", true),
    textField("refId", "ID", true),
    textField("ipAddress", "IP Address", true),
  ];
  // Name and jacks of a wall plate belong to the plate.
  if (!isPlateDevice(device)) {
    fields.push(
      textField("manufacturer", "Manufacturer"),
      textField("partNumber", "Part #"),
      checkField("hideUnusedPorts", "Hide unused"),
    );
  }
  // This depends on the ports alone, so a wall plate with network ports gets the field too.
  if (hasNetworkPorts(device)) fields.push(checkField("showIpAddress", "Show IP address"));
  return {
    id: device.id,
    kind: "schematic-device",
    fields,
    read: (key) => readDeviceField(device, scene, key),
  };
}

/**
 * Absent text reads as an empty string, so that two devices without a value count as equal. Null
 * is kept for unknown keys.
 */
function readDeviceField(device: SchematicDevice, scene: Scene, key: string): FieldValue {
  switch (key) {
    case "label":
    case "refId":
    case "ipAddress":
      return device[key] ?? "";
    case "manufacturer":
      // The product is looked up with the project's own overrides, so the value can come from
      // there and not just from the device.
      return deviceManufacturer(device, deviceProduct(device, scene.productOverrides));
    case "partNumber":
      return devicePartNumber(device, deviceProduct(device, scene.productOverrides));
    case "hideUnusedPorts":
      return device.hideUnusedPorts === true;
    case "showIpAddress":
      // Shown unless switched off, whereas hiding unused ports has to be switched on: the two
      // flags have opposite defaults when unset.
      return device.showIpAddress !== false;
    default:
      return null;
  }
}

type DevicePatch = NonNullable<SchematicSelectionEdit["devices"]>["patch"];

/**
 * Label, ID and IP address can be read but give null here, as one value must not be written to
 * several devices.
 */
export function devicePatch(key: string, value: FieldValue): DevicePatch | null {
  switch (key) {
    case "manufacturer":
    case "partNumber":
      return { [key]: String(value ?? "") };
    case "hideUnusedPorts":
    case "showIpAddress":
      return { [key]: value === true };
    default:
      return null;
  }
}

const numberedWireFields: readonly PropertyField[] = [
  textField("cableType", "Cable Type"),
  selectField("renderMode", "Draw as", [
    { value: "line", label: "Line" },
    { value: "tag", label: "Tag" },
  ]),
  checkField("manualLineRoute", "Manual Line Route"),
];

/**
 * Offers the length under the key of the project's unit only, though the reader below answers to
 * both keys.
 */
export function schematicLinkTarget(link: SchematicLink, scene: Scene): PropertyTarget {
  // A wire to another page is always a tag.
  const canBeLine = pagesOfLink(scene, link).size < 2;
  const numberedFields = numberedWireFields.filter(({ key }) => canBeLine || key !== "renderMode");
  const unit = longUnitOf(displayUnits(scene));
  const length = numberField(lengthKeys[unit], `Length ${unit}`, {
    ...{ ...cableLengthRange, step: 1, unit },
  });
  return {
    id: link.id,
    kind: "schematic-link",
    fields: [
      textField("cableId", "Cable", true),
      textField("tag", "Flag", true),
      ...(isPortableCable(link) ? [] : [length, ...numberedFields]),
    ],
    // A portable cable still answers for the fields that it doesn't list; the list decides what is
    // offered.
    read: (key) => readLinkField(link, key),
  };
}

/** What a cable's length is called in fields and files */
export const lengthKeys: Readonly<Record<LongUnit, string>> = { ft: "lengthFt", m: "lengthM" };

function readLinkField(link: SchematicLink, key: string): FieldValue {
  switch (key) {
    case "cableId":
    case "tag":
    case "cableType":
      return link[key] ?? "";
    case "lengthFt":
      return shownCableLength(link.lengthFt, "ft");
    case "lengthM":
      return shownCableLength(link.lengthFt, "m");
    case "renderMode":
      // A wire without a stored mode counts as a line.
      return link.renderMode === "tag" ? "tag" : "line";
    case "manualLineRoute":
      return link.manualLineRoute === true;
    default:
      return null;
  }
}

type WirePatch = NonNullable<NonNullable<SchematicSelectionEdit["links"]>["patch"]>;

/**
 * Cable number and flag give null, since they belong to a single wire.
 */
export function wirePatch(key: string, value: FieldValue): WirePatch | null {
  switch (key) {
    case "lengthFt":
    case "lengthM": {
      const unit = key === "lengthM" ? "m" : "ft";
      // Null means that the length was cleared and must be caught before the conversion:
      // Number(null) is 0, which would store a cable of no length.
      return { lengthFt: value === null ? null : cableFeet(Number(value), unit) };
    }
    case "cableType":
      return { cableType: String(value ?? "") };
    case "renderMode":
      return { renderMode: value === "tag" ? "tag" : "line" };
    case "manualLineRoute":
      return { manualLineRoute: value === true };
    default:
      return null;
  }
}
