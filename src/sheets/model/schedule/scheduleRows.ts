/*
 * Turns one schematic link into a flat row of texts that a cable schedule can show, sort and
 * filter. `buildScheduleRow` first asks `farEndOf` whether the wire has a far end, finds the ports
 * at the ends it has, and lets the standards name its signal, connectors and cable type.
 * `scheduleEnd` then fills in each end from its device. A portable cable gets the fixed `freeEnd`
 * instead, whose empty device id marks the row as portable from then on.
 */
import type {
  Id,
  LinkEnd,
  SchematicDevice,
  SchematicLink,
  SchematicStandards,
} from "../../../foundations/model/scene";
import { deviceProduct, type ProductOverrides } from "../../../library/model/productLookup";
import { devicePartNumber } from "../../../library/model/productNames";
import { hasNetworkPorts } from "../../../schematic/model/geometry/deviceBoxes";
import { isPlateDevice } from "../../../schematic/model/geometry/plateBlock";
import type { SchematicPageSummary } from "../../../schematic/model/pages/schematicPages";
import { isPortableCable } from "../../../schematic/model/wires/portableCables";
import { connectorLabelOf, linkCableType } from "../../../signals/model/standards/connectorLookups";
import { signalFormatLabel } from "../../../signals/model/standards/signalLookups";

/** One wire of a cable schedule, with everything that a column can show. */
export interface CableScheduleRow {
  /** The wire's */
  id: Id;
  /**
   * Empty without a number, and for a portable cable even when its link carries one; the same goes
   * for `tag`.
   */
  cableId: string;
  format: Id;
  /** "Video · HDMI" */
  signalClass: string;
  connector: string;
  cableSpec: string;
  from: ScheduleEnd;
  to: ScheduleEnd;
  lengthFt: number | undefined;
  /** Empty without a flag */
  tag: string;
  /** Those in the schedule that show the wire */
  pages: Pick<SchematicPageSummary, "id" | "name">[];
  combineId?: Id;
}

interface ScheduleEnd {
  /** Empty at the free end of a portable cable */
  deviceId: Id;
  portId: Id;
  label: string;
  refId: string;
  partNumber: string;
  ipAddress: string;
  port: string;
  /** What a table may change at this end */
  editable: readonly EndField[];
}

export type EndField = "label" | "refId" | "partNumber" | "ipAddress" | "port";

/** What the rows of a schedule look up. */
interface ScheduleFacts {
  devices: ReadonlyMap<Id, SchematicDevice>;
  refIds: ReadonlyMap<Id, string>;
  standards: SchematicStandards;
  productOverrides: ProductOverrides;
}

export function buildScheduleRow(link: SchematicLink, facts: ScheduleFacts): CableScheduleRow {
  const far = farEndOf(link);
  // One entry for a portable cable, otherwise two. An end whose device or port is gone stays in
  // the list as undefined: its connector label becomes an empty text.
  const ports = [link.from, ...(far ? [far] : [])].map(({ deviceId, portId }) =>
    findPort(facts.devices.get(deviceId), portId),
  );
  const { standards } = facts;
  return {
    id: link.id,
    cableId: (far && link.cableId) || "",
    format: link.format,
    signalClass: signalFormatLabel(link, standards),
    connector: joinConnectors(ports.map((port) => (port ? connectorLabelOf(port, standards) : ""))),
    cableSpec: linkCableType(link, ports, standards),
    from: scheduleEnd(link.from, facts),
    to: far ? scheduleEnd(far, facts) : freeEnd,
    lengthFt: link.lengthFt,
    tag: (far && link.tag) || "",
    pages: [],
    ...(link.combineId && { combineId: link.combineId }),
  };
}

/** Where the wire goes; nowhere from a portable cable, which lies ready to be plugged in. */
export function farEndOf(link: SchematicLink): LinkEnd | undefined {
  return isPortableCable(link) ? undefined : link.to;
}

/**
 * Relies on `freeEnd` having an empty device id. An end whose device is gone keeps its id, so such
 * a row doesn't count as portable.
 */
export function isPortableRow({ to }: CableScheduleRow): boolean {
  return to.deviceId === "";
}

function findPort(device: SchematicDevice | undefined, portId: Id) {
  return device?.ports.find(({ id }) => id === portId);
}

/**
 * Leaves out empty labels and names equal ones once: "HDMI" at both ends gives "HDMI", while
 * "HDMI" and "DP" give "HDMI → DP".
 */
function joinConnectors(labels: readonly string[]): string {
  return [...new Set(labels.filter(Boolean))].join(" → ");
}

/**
 * All portable rows share this one object, so a row's far end must not be changed in place.
 */
const freeEnd: ScheduleEnd = {
  deviceId: "",
  portId: "",
  label: "Free",
  refId: "",
  partNumber: "",
  ipAddress: "",
  port: "Free",
  editable: [],
};

function scheduleEnd({ deviceId, portId }: LinkEnd, facts: ScheduleFacts): ScheduleEnd {
  const device = facts.devices.get(deviceId);
  // Without the device, the ids stand in for its name and port, so the row still tells its ends
  // apart, and nothing can be edited.
  if (!device) return { ...freeEnd, deviceId, portId, label: deviceId, port: portId };
  const port = findPort(device, portId);
  const isPlate = isPlateDevice(device);
  // A plate shows neither a reference nor a part number, so only its label is open to edits.
  const fields: EndField[] = isPlate ? ["label"] : ["label", "refId", "partNumber"];
  if (hasNetworkPorts(device)) fields.push("ipAddress");
  if (port) fields.push("port");
  return {
    deviceId,
    portId,
    label: device.label,
    refId: isPlate ? "" : (facts.refIds.get(deviceId) ?? ""),
    partNumber: isPlate
      ? ""
      : devicePartNumber(device, deviceProduct(device, facts.productOverrides)),
    ipAddress: device.ipAddress?.trim() ?? "",
    port: port?.name ?? portId,
    editable: fields,
  };
}
