/*
 * Takes a text typed into a table cell and sends it, by the kind of its target, to the store
 * action or schematic command that records it. Devices, jacks and wires are looked up first in the
 * scene that tables list, so one that is gone is answered with false before anything is written;
 * pages go straight to the store. Wire lengths and tags that are refused also leave a message for
 * the user in the store.
 */
import { parseStepperText } from "../../foundations/model/editing/numberSteps";
import { displayUnits, longUnitOf } from "../../foundations/model/text/lengths";
import { wallplateById } from "../../plates/model/plateVersions";
import {
  commitDeviceIpAddress,
  commitDeviceLabel,
  commitDeviceRefId,
  commitManufacturerAndPart,
} from "../../schematic/commands/typedDeviceTexts";
import { findSchematicDevice } from "../../schematic/model/devices/deviceLookups";
import { cableFeet, cableLengthRange } from "../../schematic/model/devices/schematicFields";
import { isPlateDevice, plateDevicePortId } from "../../schematic/model/geometry/plateBlock";
import { findSchematicLink } from "../../schematic/model/wires/pageWireEdits";
import { editorStore } from "../../store/editorStore";
import { sceneInWork } from "../../store/model/editScope";
import type { InlineEditTarget } from "../model/tables/tableCells";

/**
 * Commits a text that was typed for a device, jack, wire or page in a table on a sheet. All answer
 * false when the text was refused or its target is gone.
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
      if (!text.trim()) return false;
      store().renameSchematicDocument(target.documentId, text);
      return true;
    case "sheetPage":
      store().updateSheetPage(target.pageId, { [target.field]: text });
      return true;
  }
}

/**
 * Holds the getter, not a state, so each `store()` reads the state as it is at that moment.
 */
const store = editorStore.getState;
/** What tables list */
const listedScene = () => sceneInWork(store().scene, "front");

// ── Devices ──────────────────────────────────────────────────────────────────

function commitDeviceField(
  { deviceId, field }: Target<"device">,
  text: string,
  shown: string,
): boolean {
  const device = findSchematicDevice(listedScene(), deviceId);
  if (!device) return false;
  // The only device field whose own answer is passed on; for the others false just means that the
  // device is gone.
  if (field === "refId") return commitDeviceRefId(deviceId, text, shown);
  if (field === "label" && isPlateDevice(device)) {
    store().updateSchematicDevice(deviceId, { label: text });
  } else if (field === "label") {
    commitDeviceLabel(deviceId, text);
  } else if (field === "ipAddress") {
    commitDeviceIpAddress(deviceId, text);
  } else {
    commitManufacturerAndPart(deviceId, { [field]: text });
  }
  return true;
}

// ── Jacks and wires ──────────────────────────────────────────────────────────

function commitPortName({ deviceId, portId }: Target<"port">, text: string): boolean {
  const scene = listedScene();
  const device = findSchematicDevice(scene, deviceId);
  const port = device?.ports.find(({ id }) => id === portId);
  if (!device || !port) return false;
  if (isPlateDevice(device)) {
    const plate = wallplateById(scene, device.wallplateId);
    // The port ids of a plate device are derived from the connections of its wallplate, so the id
    // is built for each connection and compared. The new name is written to the connection, not to
    // the device.
    const connection = plate?.connections.find(
      ({ id }) => plateDevicePortId(deviceId, id) === portId,
    );
    if (!plate || !connection) return false;
    store().renameWallplateConnection(plate.id, connection.id, text);
    return true;
  }
  // An unchanged name counts as refused: for a port named "HDMI 1", typing the same with blanks
  // around it answers false and writes nothing.
  if (!text.trim() || text.trim() === port.name) return false;
  store().setPortName(deviceId, portId, text);
  return true;
}

function commitWireField({ linkId, field }: Target<"wire">, text: string): boolean {
  const scene = listedScene();
  const actions = store();
  if (!findSchematicLink(scene, linkId)) return false;
  switch (field) {
    case "cableId":
      actions.setSchematicLinkCableId(linkId, text);
      return true;
    case "cableType":
      actions.setSchematicLinkCableType(linkId, text);
      return true;
    case "lengthFt": {
      const unit = longUnitOf(displayUnits(scene));
      // Three results are told apart: "invalid" is refused with a message, null is stored as null,
      // and a number is turned from the displayed unit into feet.
      const length = parseStepperText(text, { ...cableLengthRange, unit });
      if (length === "invalid") {
        editorStore.setState({ userMessage: `“${text.trim()}” is not a length.` });
        return false;
      }
      actions.setSchematicLinkLength(linkId, length === null ? null : cableFeet(length, unit));
      return true;
    }
    case "tag": {
      // Null means that the tag was taken; a text is the reason why not, and is shown to the user
      // as it is.
      const refusal = actions.setSchematicLinkTag(linkId, text);
      if (refusal) editorStore.setState({ userMessage: refusal });
      return refusal === null;
    }
  }
}
