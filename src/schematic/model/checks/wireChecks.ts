import type {
  DevicePort,
  Id,
  LinkEnd,
  SchematicDevice,
  SchematicDocument,
  SchematicLink,
  SchematicStandards,
} from "../../../foundations/model/scene";
import {
  formatById,
  formatLabel,
  signalFormatLabel,
} from "../../../signals/model/standards/signalLookups";
import { directionsCompatible, signalsCompatible } from "../wires/connectionRules";
import { linkEnds } from "../wires/wireEnds";
import type { CheckedProject, FoundIssue, PortRef } from "./designIssues";

export function linkIssues(
  page: SchematicDocument,
  standards: SchematicStandards,
  project: CheckedProject,
): FoundIssue[] {
  return page.links.flatMap((link) => wireIssues(link, standards, project));
}

function wireIssues(
  link: SchematicLink,
  standards: SchematicStandards,
  project: CheckedProject,
): FoundIssue[] {
  const from = findEnd(link.from, project);
  if (link.portable) {
    const isWhole = from.port && link.freeAt;
    const message = `A portable cable is missing its connector (${from.name}).`;
    return isWhole ? [] : [danglingWire(link, message, [from])];
  }
  const to = link.to && findEnd(link.to, project);
  if (!from.port || !to?.port) {
    const ends = `${from.name} → ${to?.name ?? "?"}`;
    const message = `A wire points at a device or port that no longer exists (${ends}).`;
    return [danglingWire(link, message, to ? [from, to] : [from])];
  }
  const wire = { link, from: from as WholeEnd, to: to as WholeEnd };
  return [...meetingIssues(wire, standards), ...lengthIssues(wire, standards)];
}

interface FoundEnd {
  end: LinkEnd;
  /** Of the device; its record's id where it is gone. */
  name: string;
  device?: SchematicDevice;
  port?: DevicePort;
}
type WholeEnd = Required<FoundEnd>;

function findEnd(end: LinkEnd, { devices, names }: CheckedProject): FoundEnd {
  const device = devices.get(end.deviceId);
  const name = names.get(end.deviceId) ?? end.deviceId;
  return { end, name, device, port: device?.ports.find(({ id }) => id === end.portId) };
}

function danglingWire(link: SchematicLink, message: string, ends: FoundEnd[]): FoundIssue {
  return {
    rule: "dangling-link",
    severity: "error",
    subject: link.id,
    message,
    deviceIds: ends.filter(({ device }) => device).map(({ end }) => end.deviceId),
    linkIds: [link.id],
    ports: ends.filter(({ port }) => port).map(portRefOf),
  };
}

function portRefOf({ end }: FoundEnd): PortRef {
  return { deviceId: end.deviceId, portId: end.portId };
}

interface WholeWire {
  link: SchematicLink;
  from: WholeEnd;
  to: WholeEnd;
}

function meetingIssues({ link, from, to }: WholeWire, standards: SchematicStandards): FoundIssue[] {
  const fault = meetingFault(from.port, to.port, standards);
  if (!fault) return [];
  return [
    {
      rule: "incompatible-link",
      severity: "error",
      subject: link.id,
      message: `${endLabel(from)} → ${endLabel(to)}: ${fault}.`,
      deviceIds: [from.device.id, to.device.id],
      linkIds: [link.id],
      ports: [portRefOf(from), portRefOf(to)],
    },
  ];
}

/** Jacks may have changed since they were wired. */
function meetingFault(a: DevicePort, b: DevicePort, standards: SchematicStandards): string | null {
  if (!signalsCompatible(a, b, standards)) {
    return [a, b].map(({ format }) => formatLabel(format, standards)).join(" does not meet ");
  }
  if (directionsCompatible(a, b)) return null;
  return a.direction === "out" ? "both are outputs" : "both are inputs";
}

function endLabel({ name, port }: WholeEnd): string {
  return `${name} ${port.name}`;
}

function lengthIssues({ link, from, to }: WholeWire, standards: SchematicStandards): FoundIssue[] {
  const limit = formatById(link.format, standards)?.cable?.maxLengthFt ?? 0;
  const length = link.lengthFt ?? 0;
  if (limit <= 0 || length <= limit) return [];
  const name = link.cableId || `${from.name} → ${to.name}`;
  const signal = signalFormatLabel(link, standards);
  return [
    {
      rule: "cable-too-long",
      severity: "warning",
      subject: link.id,
      message: `${name} runs ${length} ft, over the ${limit} ft limit for ${signal}.`,
      deviceIds: [from.device.id, to.device.id],
      linkIds: [link.id],
    },
  ];
}

export function wiresWithDevices(links: readonly SchematicLink[]): {
  deviceIds: Id[];
  linkIds: Id[];
} {
  const deviceIds = links.flatMap((link) => linkEnds(link).map(({ deviceId }) => deviceId));
  return { deviceIds: [...new Set(deviceIds)], linkIds: links.map(({ id }) => id) };
}
