import type {
  Id,
  LinkEnd,
  SchematicDevice,
  SchematicLink,
  SchematicStandards,
} from "../../../foundations/model/scene";
import type { LongUnit } from "../../../foundations/model/text/lengths";
import { deviceProduct, type ProductOverrides } from "../../../library/model/productLookup";
import { devicePartNumber } from "../../../library/model/productNames";
import { shownCableLength } from "../../../schematic/model/devices/schematicFields";
import { hasNetworkPorts } from "../../../schematic/model/geometry/deviceBoxes";
import { isPlateDevice } from "../../../schematic/model/geometry/plateBlock";
import type { SchematicPageSummary } from "../../../schematic/model/pages/schematicPages";
import { isPortableCable } from "../../../schematic/model/wires/portableCables";
import { connectorLabelOf, linkCableType } from "../../../signals/model/standards/connectorLookups";
import { signalFormatLabel } from "../../../signals/model/standards/signalLookups";
import type { InlineEditTarget } from "../tables/tableCells";
import type { ScheduleColumnId } from "./scheduleColumns";

/** One wire of a cable schedule, with everything that a column can show. */
export interface CableScheduleRow {
  /** The wire's */
  id: Id;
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

type EndField = "label" | "refId" | "partNumber" | "ipAddress" | "port";

/** What the rows of a schedule look up. */
interface ScheduleFacts {
  devices: ReadonlyMap<Id, SchematicDevice>;
  refIds: ReadonlyMap<Id, string>;
  standards: SchematicStandards;
  productOverrides: ProductOverrides;
}

export function buildScheduleRow(link: SchematicLink, facts: ScheduleFacts): CableScheduleRow {
  const far = farEndOf(link);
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

function isPortableRow({ to }: CableScheduleRow): boolean {
  return to.deviceId === "";
}

function findPort(device: SchematicDevice | undefined, portId: Id) {
  return device?.ports.find(({ id }) => id === portId);
}

function joinConnectors(labels: readonly string[]): string {
  return [...new Set(labels.filter(Boolean))].join(" → ");
}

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
  if (!device) return { ...freeEnd, deviceId, portId, label: deviceId, port: portId };
  const port = findPort(device, portId);
  const isPlate = isPlateDevice(device);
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

// ── Cells ────────────────────────────────────────────────────────────────────

/** The columns that tell of one end of the wire. */
const endColumns: Partial<Record<ScheduleColumnId, { end: "from" | "to"; field: EndField }>> = {
  fromDevice: { end: "from", field: "label" },
  fromRefId: { end: "from", field: "refId" },
  fromPartNumber: { end: "from", field: "partNumber" },
  fromIpAddress: { end: "from", field: "ipAddress" },
  fromPort: { end: "from", field: "port" },
  toDevice: { end: "to", field: "label" },
  toRefId: { end: "to", field: "refId" },
  toPartNumber: { end: "to", field: "partNumber" },
  toIpAddress: { end: "to", field: "ipAddress" },
  toPort: { end: "to", field: "port" },
};

export function scheduleCellText(
  row: CableScheduleRow,
  column: ScheduleColumnId,
  lengthUnit: LongUnit = "ft",
): string {
  const place = endColumns[column];
  if (place) return row[place.end][place.field];
  switch (column) {
    case "lengthFt":
      return String(shownCableLength(row.lengthFt, lengthUnit) ?? "");
    case "page":
      return row.pages.map(({ name }) => name).join("; ");
    case "cableId":
    case "signalClass":
    case "connector":
    case "cableSpec":
    case "tag":
      return row[column];
    default:
      return "";
  }
}

/** Type and connector are put together from other names, so they can only be read. */
export function scheduleCellEditTarget(
  row: CableScheduleRow,
  column: ScheduleColumnId,
): InlineEditTarget | null {
  const place = endColumns[column];
  if (place) return endEditTarget(row[place.end], place.field);
  switch (column) {
    case "cableId":
    case "lengthFt":
      return isPortableRow(row) ? null : { kind: "wire", linkId: row.id, field: column };
    case "cableSpec":
      return isPortableRow(row) ? null : { kind: "wire", linkId: row.id, field: "cableType" };
    case "tag":
      return row.tag ? { kind: "wire", linkId: row.id, field: "tag" } : null;
    case "page": {
      const [page, ...others] = row.pages;
      return page && others.length === 0 ? { kind: "schematicPage", documentId: page.id } : null;
    }
    default:
      return null;
  }
}

function endEditTarget(
  { deviceId, portId, editable }: ScheduleEnd,
  field: EndField,
): InlineEditTarget | null {
  if (!editable.includes(field)) return null;
  return field === "port"
    ? { kind: "port", deviceId, portId }
    : { kind: "device", deviceId, field };
}
