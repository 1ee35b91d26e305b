import { keepValues } from "../../../foundations/model/editing/keptValues";
import type {
  DevicePort,
  Id,
  LinkEnd,
  SchematicDevice,
  SchematicDocument,
  SchematicLink,
  SchematicStandards,
} from "../../../foundations/model/scene";
import { portGroupDirection } from "../../../signals/model/ports/portGroups";
import { isPowerPort, isSpeakerPort } from "../../../signals/model/ports/portKinds";
import { connectorById } from "../../../signals/model/standards/connectorLookups";
import { blankFormatId } from "../../../signals/model/standards/defaultStandards";
import {
  formatById,
  formatLabel,
  formatsCompatible,
  signalClassById,
  signalFormatLabel,
} from "../../../signals/model/standards/signalLookups";
import { currentStandards } from "../../../signals/services/currentStandards";
import { isDeviceCopy, masterDeviceId, stripPortPrefix } from "../devices/deviceCopies";
import { refIdsOnPages, withPlaceNumbers } from "../devices/deviceLabels";
import type { CrowdedZone } from "../routing/crowdedGaps";
import { duplicateCableIds } from "../wires/cableNumbers";
import { linkEnds } from "../wires/wireEnds";

/** What is wrong or doubtful on the schematic pages. The checks only look. */

type DesignCheckRule =
  | "unknown-signal-class"
  | "unknown-format"
  | "unknown-connector"
  | "dangling-link"
  | "incompatible-link"
  | "cable-too-long"
  | "duplicate-cable-id"
  | "isolated-device"
  | "sink-without-source"
  | "gap-too-narrow";

export interface PortRef {
  deviceId: Id;
  portId: Id;
}

export interface DesignCheckIssue {
  /** The rule and its subject; unique within a page. */
  id: string;
  rule: DesignCheckRule;
  severity: "error" | "warning";
  message: string;
  deviceIds: Id[];
  linkIds: Id[];
  ports: PortRef[];
  /** The page that it was found on. */
  documentId: Id;
}

/** Roles that are there to receive a signal. */
const sinkRoles: readonly string[] = ["display", "projector", "speaker"];

/** The issues of all pages, errors first. */
export function allDesignChecks(
  pages: readonly SchematicDocument[],
  standards: SchematicStandards | undefined,
  allDevices: readonly SchematicDevice[],
): DesignCheckIssue[] {
  // With those of other pages, a wire to another page does not point at nothing.
  const known = [...allDevices, ...pages.flatMap(({ devices }) => devices)];
  const devices = new Map(known.map((device) => [device.id, device]));
  const names = deviceNames(pages, known);
  const project = { devices, names, sharedWires: wiresOfSharedDevices(pages, devices) };
  return pages.flatMap((page) => pageDesignChecks(page, standards, project)).sort(compareIssues);
}

type DeviceMap = ReadonlyMap<Id, SchematicDevice>;

interface CheckedProject {
  devices: DeviceMap;
  names: ReadonlyMap<Id, string>;
  /** By the masters of devices that are drawn several times: the wires at all their drawings. */
  sharedWires: ReadonlyMap<Id, readonly SchematicLink[]>;
}

/** What the user calls each device. Its id tells it from others of the same label. */
function deviceNames(
  pages: readonly SchematicDocument[],
  allDevices: readonly SchematicDevice[],
): Map<Id, string> {
  const called = withPlaceNumbers(allDevices);
  const masters = new Map(called.map((device) => [masterDeviceId(device), device]));
  const labels = [...masters.values()].map(({ label }) => label.trim());
  const repeated = new Set(labels.filter((label, i) => labels.indexOf(label) !== i));
  const refIds = refIdsOnPages(pages);
  const nameOf = ({ id, label }: SchematicDevice) => {
    const refId = refIds.get(id) ?? id;
    const name = label.trim();
    return name && repeated.has(name) ? `${name} (${refId})` : name || refId;
  };
  return new Map(called.map((device) => [device.id, nameOf(device)]));
}

function wiresOfSharedDevices(
  pages: readonly SchematicDocument[],
  devices: DeviceMap,
): CheckedProject["sharedWires"] {
  const copies = [...devices.values()].filter(isDeviceCopy);
  const wires = new Map(copies.map((copy): [Id, SchematicLink[]] => [masterDeviceId(copy), []]));
  if (wires.size === 0) return wires;
  for (const link of pages.flatMap(({ links }) => links)) {
    for (const { deviceId } of linkEnds(link)) {
      const device = devices.get(deviceId);
      if (device) wires.get(masterDeviceId(device))?.push(link);
    }
  }
  return wires;
}

const keepIssues = keepValues<DesignCheckIssue[]>();

/** An edit of one page changes nothing on the others, unless it changes a device that they wire. */
function pageDesignChecks(
  page: SchematicDocument,
  standards: SchematicStandards | undefined,
  project: CheckedProject,
): DesignCheckIssue[] {
  const { devices, names, sharedWires } = project;
  const current = currentStandards(standards);
  const wired = page.links.flatMap(linkEnds).map(({ deviceId }) => devices.get(deviceId));
  const masters = page.devices
    .filter(isDeviceCopy)
    .map((copy) => devices.get(masterDeviceId(copy)));
  const shared = page.devices.flatMap((device) => sharedWires.get(masterDeviceId(device)) ?? []);
  const named = [...page.devices, ...wired].map((device) => device && names.get(device.id));
  const inputs = [current, ...wired, ...masters, ...shared, ...named];
  return keepIssues(page, { key: "issues", inputs }, () => {
    const found: FoundIssue[] = [
      ...standardsIssues(page, current, project),
      ...linkIssues(page, current, project),
      ...deviceIssues(page, project, [...page.links, ...shared]),
    ];
    return found.map((issue) => onPage(page, issue)).sort(compareIssues);
  });
}

/** Errors first, then page by page, then by rule and subject. */
export function compareIssues(a: DesignCheckIssue, b: DesignCheckIssue): number {
  return (
    Number(a.severity === "warning") - Number(b.severity === "warning") ||
    a.documentId.localeCompare(b.documentId) ||
    a.id.localeCompare(b.id)
  );
}

export function checkCounts(issues: readonly DesignCheckIssue[]): {
  errors: number;
  warnings: number;
} {
  const errors = issues.filter(({ severity }) => severity === "error").length;
  const warnings = issues.filter(({ severity }) => severity === "warning").length;
  return { errors, warnings };
}

/** An issue as a rule reports it: without what is the same for all, or empty. */
type FoundIssue = Pick<DesignCheckIssue, "rule" | "severity" | "message"> & {
  subject: string;
  deviceIds?: Id[];
  linkIds?: Id[];
  ports?: PortRef[];
};

function onPage(page: SchematicDocument, issue: FoundIssue): DesignCheckIssue {
  const { subject, deviceIds = [], linkIds = [], ports = [], ...facts } = issue;
  const id = `${facts.rule}:${subject}`;
  return { id, ...facts, deviceIds, linkIds, ports, documentId: page.id };
}

// ── Jacks ────────────────────────────────────────────────────────────────────

function standardsIssues(
  page: SchematicDocument,
  standards: SchematicStandards,
  { names }: CheckedProject,
): FoundIssue[] {
  return page.devices.flatMap((device) =>
    device.ports.flatMap((port) =>
      unknownNames(port, standards).map(({ rule, kind, name }) => ({
        rule,
        severity: "error" as const,
        subject: `${device.id}:${port.id}`,
        message: `${names.get(device.id)} ${port.name} uses ${kind} “${name}”, which is not in this project's standards.`,
        deviceIds: [device.id],
        ports: [{ deviceId: device.id, portId: port.id }],
      })),
    ),
  );
}

interface UnknownName {
  rule: DesignCheckRule;
  kind: string;
  name: string;
}

function unknownNames(port: DevicePort, standards: SchematicStandards): UnknownName[] {
  // An empty place of a wall plate has no jack, so nothing about it can be wrong.
  if (port.format === blankFormatId) return [];
  const { signal, format, connector } = port;
  const unknown: UnknownName[] = [];
  if (!signalClassById(signal, standards)) {
    unknown.push({ rule: "unknown-signal-class", kind: "signal", name: signal });
  }
  if (!formatById(format, standards)) {
    unknown.push({ rule: "unknown-format", kind: "format", name: format });
  }
  if (connector && !connectorById(connector, standards)) {
    unknown.push({ rule: "unknown-connector", kind: "connector", name: connector });
  }
  return unknown;
}

// ── Wires ────────────────────────────────────────────────────────────────────

function linkIssues(
  page: SchematicDocument,
  standards: SchematicStandards,
  project: CheckedProject,
): FoundIssue[] {
  return [
    ...page.links.flatMap((link) => wireIssues(link, standards, project)),
    ...repeatedNumbers(page),
  ];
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
  return [...formatIssues(wire, standards), ...lengthIssues(wire, standards)];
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

function formatIssues({ link, from, to }: WholeWire, standards: SchematicStandards): FoundIssue[] {
  if (isSpeakerPort(from.port) && isSpeakerPort(to.port)) return [];
  if (formatsCompatible(from.port.format, to.port.format, standards)) return [];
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

function repeatedNumbers(page: SchematicDocument): FoundIssue[] {
  return duplicateCableIds(page.links).map((cableId) => {
    const links = page.links.filter((link) => link.cableId === cableId);
    return {
      rule: "duplicate-cable-id",
      severity: "error",
      subject: cableId,
      message: `Cable ${cableId} is used by ${links.length} wires.`,
      ...wiresWithDevices(links),
    };
  });
}

function wiresWithDevices(links: readonly SchematicLink[]): { deviceIds: Id[]; linkIds: Id[] } {
  const deviceIds = links.flatMap((link) => linkEnds(link).map(({ deviceId }) => deviceId));
  return { deviceIds: [...new Set(deviceIds)], linkIds: links.map(({ id }) => id) };
}

// ── Devices ──────────────────────────────────────────────────────────────────

/** A device that is drawn several times is one: its master stands for all drawings. */
function deviceIssues(
  page: SchematicDocument,
  { devices, names }: CheckedProject,
  wires: readonly SchematicLink[],
): FoundIssue[] {
  const wiredPorts = new Map<Id, Set<string>>();
  for (const { deviceId, portId } of wires.flatMap(linkEnds)) {
    const device = devices.get(deviceId);
    const masterId = device ? masterDeviceId(device) : deviceId;
    const ports = wiredPorts.get(masterId) ?? new Set();
    wiredPorts.set(masterId, ports.add(stripPortPrefix(portId, deviceId)));
  }
  return page.devices.flatMap((device): FoundIssue[] => {
    const masterId = masterDeviceId(device);
    if (isDeviceCopy(device) && devices.has(masterId)) return [];
    const wired = wiredPorts.get(masterId);
    const severity = "warning" as const;
    const about = { severity, subject: device.id, deviceIds: [device.id] };
    const name = names.get(device.id);
    if (!wired) {
      return [{ ...about, rule: "isolated-device", message: `${name} has no wires.` }];
    }
    const receives = device.ports.some(
      (port) =>
        wired.has(stripPortPrefix(port.id, device.id)) &&
        portGroupDirection(port) !== "out" &&
        !isPowerPort(port),
    );
    if (receives || !sinkRoles.includes(device.role)) return [];
    const message = `${name} has no signal arriving on an input — only power or outputs are wired.`;
    return [{ ...about, rule: "sink-without-source", message }];
  });
}

// ── Crowded gaps ─────────────────────────────────────────────────────────────

type CrowdedGap = Pick<CrowdedZone, "key" | "lanes" | "depth" | "wires">;

/** The gaps of a page in which wires had to be drawn on top of each other, from its layout. */
export function gapIssues(
  page: SchematicDocument,
  layouts: readonly { crowdedGap?: CrowdedGap | null }[],
): DesignCheckIssue[] {
  const gaps = layouts.flatMap(({ crowdedGap }) => crowdedGap ?? []);
  const gapsByKey = new Map(gaps.map((gap) => [gap.key, gap]));
  return [...gapsByKey.values()]
    .map((gap) =>
      onPage(page, {
        rule: "gap-too-narrow",
        severity: "warning",
        subject: gap.key,
        message: `Gap too narrow for ${gap.depth} wires side by side: it has room for ${gap.lanes}, so some are drawn on top of each other.`,
        ...wiresWithDevices(page.links.filter(({ id }) => gap.wires.includes(id))),
      }),
    )
    .sort(compareIssues);
}
