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
  if (hasNetworkPorts(device)) fields.push(checkField("showIpAddress", "Show IP address"));
  return {
    id: device.id,
    kind: "schematic-device",
    fields,
    read: (key) => readDeviceField(device, scene, key),
  };
}

function readDeviceField(device: SchematicDevice, scene: Scene, key: string): FieldValue {
  switch (key) {
    case "label":
    case "refId":
    case "ipAddress":
      return device[key] ?? "";
    case "manufacturer":
      return deviceManufacturer(device, deviceProduct(device, scene.productOverrides));
    case "partNumber":
      return devicePartNumber(device, deviceProduct(device, scene.productOverrides));
    case "hideUnusedPorts":
      return device.hideUnusedPorts === true;
    case "showIpAddress":
      return device.showIpAddress !== false;
    default:
      return null;
  }
}

type DevicePatch = NonNullable<SchematicSelectionEdit["devices"]>["patch"];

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
  numberField("lengthFt", "Length ft", {
    min: cableLengthRange.min,
    max: cableLengthRange.max,
    step: 1,
  }),
  textField("cableType", "Cable Type"),
  selectField("renderMode", "Draw as", [
    { value: "line", label: "Line" },
    { value: "tag", label: "Tag" },
  ]),
  checkField("manualLineRoute", "Manual Line Route"),
];

export function schematicLinkTarget(link: SchematicLink, scene: Scene): PropertyTarget {
  // A wire to another page is always a tag.
  const canBeLine = pagesOfLink(scene, link).size < 2;
  const numberedFields = numberedWireFields.filter(({ key }) => canBeLine || key !== "renderMode");
  return {
    id: link.id,
    kind: "schematic-link",
    fields: [
      textField("cableId", "Cable", true),
      textField("tag", "Flag", true),
      ...(isPortableCable(link) ? [] : numberedFields),
    ],
    read: (key) => readLinkField(link, key),
  };
}

function readLinkField(link: SchematicLink, key: string): FieldValue {
  switch (key) {
    case "cableId":
    case "tag":
    case "cableType":
      return link[key] ?? "";
    case "lengthFt":
      return link.lengthFt ?? null;
    case "renderMode":
      return link.renderMode === "tag" ? "tag" : "line";
    case "manualLineRoute":
      return link.manualLineRoute === true;
    default:
      return null;
  }
}

type WirePatch = NonNullable<NonNullable<SchematicSelectionEdit["links"]>["patch"]>;

export function wirePatch(key: string, value: FieldValue): WirePatch | null {
  switch (key) {
    case "lengthFt":
      return { lengthFt: value === null ? null : Number(value) };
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
