/*
 * Takes a text typed into a cell or inspector field and turns it into the right store action. The
 * kind of target picks the branch, which looks up the device, port or wire in the current scene
 * before it writes. Edits of label, maker and part number go to the master device behind a drawing
 * and take its library product into account. Refusals with a reason also set the user message in
 * the store. The returned boolean tells the caller whether the text was accepted, not whether
 * anything changed.
 */
import { parseStepperText } from "../../foundations/model/editing/propertyFields";
import type { Id, Product, SchematicDevice } from "../../foundations/model/scene";
import { deviceProduct } from "../../library/model/productLookup";
import { deviceManufacturer, devicePartNumber } from "../../library/model/productNames";
import { wallplateById } from "../../plates/model/plateVersions";
import { joinMakerAndPart, makerAndPartPatch } from "../../schematic/model/devices/deviceEdits";
import { isRefIdTaken } from "../../schematic/model/devices/deviceLabels";
import {
  allSchematicDevices,
  findSchematicDevice,
  resolveMasterDevice,
} from "../../schematic/model/devices/deviceLookups";
import { cableLengthRange } from "../../schematic/model/devices/schematicFields";
import { isPlateDevice, plateDevicePortId } from "../../schematic/model/geometry/plateBlock";
import { findSchematicLink } from "../../schematic/model/wires/pageWireEdits";
import { editorStore } from "../../store/editorStore";
import type { InlineEditTarget } from "../model/tables/tableCells";

/**
 * Commits a text that was typed for a device, jack, wire or page, in the inspector or in a table on
 * a sheet. All answer false when the text was refused or its target is gone.
 */

type Target<Kind> = Extract<InlineEditTarget, { kind: Kind }>;

/** `shown` is what the cell showed before. */
export function commitInlineEdit(target: InlineEditTarget, text: string, shown: string): boolean {
  switch (target.kind) {
    case "device":
      return commitDeviceField(target, text, shown);
    case "port":
      return commitPortName(target, text);
    case "wire":
      return commitWireField(target, text);
    case "schematicPage":
      // A schematic page needs a name, so blank text is refused. The sheet page fields below take
      // blank text too.
      if (!text.trim()) return false;
      store().renameSchematicDocument(target.documentId, text);
      return true;
    case "sheetPage":
      store().updateSheetPage(target.pageId, { [target.field]: text });
      return true;
  }
}

/**
 * Fetches the state anew on each call. A scene taken from it is a snapshot, so it has to be read
 * again after an update.
 */
const store = editorStore.getState;

// ── Devices ──────────────────────────────────────────────────────────────────

function commitDeviceField(
  { deviceId, field }: Target<"device">,
  text: string,
  shown: string,
): boolean {
  const device = findSchematicDevice(store().scene, deviceId);
  if (!device) return false;
  if (field === "refId") return commitDeviceRefId(deviceId, text, shown);
  // A plate's label is stored as typed. It gets neither the fallback to maker and part number nor
  // the stored part number that other devices get.
  if (field === "label" && isPlateDevice(device)) {
    store().updateSchematicDevice(deviceId, { label: text });
  } else if (field === "label") {
    commitDeviceLabel(deviceId, text);
  } else if (field === "ipAddress") {
    commitDeviceIpAddress(deviceId, text);
  } else {
    // Only the edited field is passed, so the other one is absent rather than empty, and the patch
    // can tell the two apart.
    commitMakerAndPart(deviceId, { [field]: text });
  }
  return true;
}

/** An emptied id gives the device its automatic one again. */
export function commitDeviceRefId(deviceId: Id, text: string, shown: string): boolean {
  const typed = text.trim();
  // The cell may show asterisks after the id. Leaving "D4*" with the text "D4" counts as no
  // change; storing it would turn an automatic id into a typed one.
  if (typed === shown.replace(/\*+$/, "")) return true;
  // The device's own id is passed along, so that the check can tell it from the others.
  if (isRefIdTaken(allSchematicDevices(store().scene), deviceId, typed)) {
    editorStore.setState({ userMessage: `“${typed}” is already used in this project.` });
    return false;
  }
  store().updateSchematicDevice(deviceId, { refId: typed });
  return true;
}

/** Changes what is given, and a label that nobody has typed with it. */
export function commitMakerAndPart(
  deviceId: Id,
  typed: { manufacturer?: string; partNumber?: string },
): void {
  const found = masterDeviceAndProduct(deviceId);
  if (!found) return;
  const { device, product } = found;
  const patch = makerAndPartPatch(device, product, typed);
  // Compares with the values the device shows now, including those that come from its product.
  // Typing the same maker and part again therefore writes nothing and leaves no needless step.
  const isSame =
    patch.manufacturer === deviceManufacturer(device, product) &&
    patch.partNumber === devicePartNumber(device, product);
  if (!isSame) store().updateSchematicDevice(deviceId, patch);
}

/** An emptied label becomes that of maker and part number. */
function commitDeviceLabel(deviceId: Id, text: string): void {
  const found = masterDeviceAndProduct(deviceId);
  if (!found) return;
  const { device, product } = found;
  // Without one of its own, the device would read its part number off the new label.
  const partNumber = devicePartNumber(device, product);
  const label = text.trim() || joinMakerAndPart(deviceManufacturer(device, product), partNumber);
  if (label === device.label) return;
  // Only a device without a stored part number gets one here. Otherwise the spread adds nothing,
  // and the update holds the label alone.
  const keepsPart = device.partNumber === undefined;
  store().updateSchematicDevice(deviceId, { label, ...(keepsPart && { partNumber }) });
}

export function commitDeviceIpAddress(deviceId: Id, text: string): void {
  store().updateSchematicDevice(deviceId, { ipAddress: text });
}

/** The device that an edit of this drawing changes. */
function masterDeviceAndProduct(
  deviceId: Id,
): { device: SchematicDevice; product: Product | undefined } | null {
  const { scene } = store();
  // An edit on one drawing goes to the device it stands for. Null means that the device is gone,
  // and the callers then write nothing.
  const device = resolveMasterDevice(scene, deviceId);
  return device ? { device, product: deviceProduct(device, scene.productOverrides) } : null;
}

// ── Jacks and wires ──────────────────────────────────────────────────────────

function commitPortName({ deviceId, portId }: Target<"port">, text: string): boolean {
  const { scene } = store();
  const device = findSchematicDevice(scene, deviceId);
  const port = device?.ports.find(({ id }) => id === portId);
  if (!device || !port) return false;
  // The jack of a plate device takes its name from the plate's connection, so that is what gets
  // renamed. The port id is rebuilt for each connection from the device id until one matches.
  if (isPlateDevice(device)) {
    const plate = wallplateById(scene, device.wallplateId);
    const connection = plate?.connections.find(
      ({ id }) => plateDevicePortId(deviceId, id) === portId,
    );
    if (!plate || !connection) return false;
    store().renameWallplateConnection(plate.id, connection.id, text);
    return true;
  }
  // For other devices, a blank name or one equal to the present name counts as refused, and
  // nothing is written.
  if (!text.trim() || text.trim() === port.name) return false;
  store().setPortName(deviceId, portId, text);
  return true;
}

function commitWireField({ linkId, field }: Target<"wire">, text: string): boolean {
  // The scene is split off, and the rest of the state supplies the actions used below.
  const { scene, ...actions } = store();
  if (!findSchematicLink(scene, linkId)) return false;
  switch (field) {
    case "cableId":
      actions.setSchematicLinkCableId(linkId, text);
      return true;
    case "cableType":
      actions.setSchematicLinkCableType(linkId, text);
      return true;
    case "lengthFt": {
      const feet = parseStepperText(text, cableLengthRange);
      // Text that is no length, or lies outside the range, has to stop here, or the word "invalid"
      // would go to the store as a length.
      if (feet === "invalid") return false;
      actions.setSchematicLinkLength(linkId, feet);
      return true;
    }
    case "tag": {
      // The store decides about tags and answers with a reason, or null when it took the text. The
      // reason goes to the user as it stands.
      const refusal = actions.setSchematicLinkTag(linkId, text);
      if (refusal) editorStore.setState({ userMessage: refusal });
      return refusal === null;
    }
  }
}
