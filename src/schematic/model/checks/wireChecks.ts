/*
 * Checks the wires of one schematic page and reports what is wrong with them as issues. Each wire
 * is first resolved to the devices and ports at its ends, and only one with both ends found goes
 * on to the signal and length checks. Two further checks look across the wires of the page, for
 * cable numbers and jacks that are used more than once. Devices and their names come from the
 * lookups of the project, which the caller must have built beforehand. Nothing here changes the
 * page.
 */
import type {
  DevicePort,
  Id,
  LinkEnd,
  SchematicDevice,
  SchematicDocument,
  SchematicLink,
  SchematicStandards,
} from "../../../foundations/model/scene";
import { isSpeakerPort } from "../../../signals/model/ports/portKinds";
import {
  formatById,
  formatLabel,
  signalFormatLabel,
} from "../../../signals/model/standards/signalLookups";
import { sharedPortKey } from "../devices/deviceCopies";
import { isPlateDevice } from "../geometry/plateBlock";
import { signalsCompatible } from "../wires/connectionRules";
import { endPortIds, linkEnds } from "../wires/wireEnds";
import { type CheckedProject, type FoundIssue, type PortRef, sharing } from "./designIssues";

/**
 * Issues about single wires come first, in the order of the page's links, then those about groups.
 * One wire can appear in several issues, for example as too long and in a shared jack.
 */
export function linkIssues(
  page: SchematicDocument,
  standards: SchematicStandards,
  project: CheckedProject,
): FoundIssue[] {
  return [
    ...page.links.flatMap((link) => wireIssues(link, standards, project)),
    ...repeatedNumbers(page),
    ...sharedJacks(page, project),
  ];
}

function wireIssues(
  link: SchematicLink,
  standards: SchematicStandards,
  project: CheckedProject,
): FoundIssue[] {
  const from = findEnd(link.from, project);
  // A portable cable needs a found port at its start and a free point at its other end. It returns
  // here, so its "to" end, signal and length are not looked at.
  if (link.portable) {
    const isWhole = from.port && link.freeAt;
    const message = `A portable cable is missing its connector (${from.name}).`;
    return isWhole ? [] : [danglingWire(link, message, [from])];
  }
  const to = link.to && findEnd(link.to, project);
  // Without a "to" end there is no name either, so the message ends in "→ ?".
  if (!from.port || !to?.port) {
    const ends = `${from.name} → ${to?.name ?? "?"}`;
    const message = `A wire points at a device or port that no longer exists (${ends}).`;
    return [danglingWire(link, message, to ? [from, to] : [from])];
  }
  // The casts hold because findEnd gives a port only where it also found the device.
  const wire = { link, from: from as WholeEnd, to: to as WholeEnd };
  return [...meetingIssues(wire, standards), ...lengthIssues(wire, standards)];
}

/**
 * A device without a port means that the port is gone; neither means that the device is gone.
 */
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

/**
 * Names only what still exists: an end whose port is gone still gives its device id, but no port.
 */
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

/**
 * The formats are looked up for the message alone; signalsCompatible decides.
 */
function meetingIssues({ link, from, to }: WholeWire, standards: SchematicStandards): FoundIssue[] {
  if (signalsCompatible(from.port, to.port, standards)) return [];
  const formats = [from, to].map(({ port }) => formatLabel(port.format, standards));
  return [
    {
      rule: "incompatible-link",
      severity: "error",
      subject: link.id,
      message: `${endLabel(from)} → ${endLabel(to)}: ${formats.join(" does not meet ")}.`,
      deviceIds: [from.device.id, to.device.id],
      linkIds: [link.id],
      ports: [portRefOf(from), portRefOf(to)],
    },
  ];
}

function endLabel({ name, port }: WholeEnd): string {
  return `${name} ${port.name}`;
}

function lengthIssues({ link, from, to }: WholeWire, standards: SchematicStandards): FoundIssue[] {
  // A format that is unknown or has no maximum counts as 0, which means no limit. A wire without a
  // length counts as 0 ft and passes. With a limit of 50 ft, 50 passes and 51 is reported.
  const limit = formatById(link.format, standards)?.cable?.maxLengthFt ?? 0;
  const length = link.lengthFt ?? 0;
  if (limit <= 0 || length <= limit) return [];
  // An empty cable id, like a missing one, gives way to the names of both ends.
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

/**
 * The issue belongs to the number, not to one of its wires, so the number is its subject.
 */
function repeatedNumbers({ links }: SchematicDocument): FoundIssue[] {
  return [...sharing(links, ({ cableId }) => cableId)].map(([cableId, wires]) => ({
    rule: "duplicate-cable-id",
    severity: "error",
    subject: cableId,
    message: `Cable ${cableId} is used by ${wires.length} wires.`,
    ...wiresWithDevices(wires),
  }));
}

function sharedJacks({ links }: SchematicDocument, project: CheckedProject): FoundIssue[] {
  // An end may take several ports. Each becomes a plug of its own, looked up with its own port id
  // in place of the end's.
  const plugs = links.flatMap((link) =>
    linkEnds(link).flatMap((end) =>
      endPortIds(end).map((portId) => ({ link, ...findEnd({ ...end, portId }, project) })),
    ),
  );
  return [...sharing(plugs, jackKey)].map(([key, wired]) => ({
    rule: "shared-jack",
    severity: "error",
    subject: key,
    message: `${endLabel(wired[0] as WholeEnd)} has ${wired.length} cables.`,
    ...wiresWithDevices(wired.map(({ link }) => link)),
  }));
}

/** Names a jack that takes one wire; null for those of loudspeakers, which are chained. */
function jackKey({ end, device, port }: FoundEnd): string | null {
  if (!device || !port || isSpeakerPort(port)) return null;
  // A jack of a wall plate takes a wire on either side.
  const side = isPlateDevice(device) && end.side === "right" ? end.side : undefined;
  // The key is built from the master's id and the port's suffix, so wires on two drawings of a
  // device meet: port "low-p4" on a copy of "M" gives "M:p4". On a plate, the right side gives
  // "M:p4:right".
  return sharedPortKey(device, port.id, side);
}

export function wiresWithDevices(links: readonly SchematicLink[]): {
  deviceIds: Id[];
  linkIds: Id[];
} {
  // Devices are listed once each, in the order in which the wires first reach them.
  const deviceIds = links.flatMap((link) => linkEnds(link).map(({ deviceId }) => deviceId));
  return { deviceIds: [...new Set(deviceIds)], linkIds: links.map(({ id }) => id) };
}
