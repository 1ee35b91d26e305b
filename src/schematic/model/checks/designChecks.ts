import { keepValues } from "../../../foundations/model/editing/keptValues";
import type {
  DevicePort,
  Id,
  SchematicDevice,
  SchematicDocument,
  SchematicLink,
  SchematicStandards,
} from "../../../foundations/model/scene";
import { connectorById } from "../../../signals/model/standards/connectorLookups";
import {
  blankFormatId,
  completeStandards,
} from "../../../signals/model/standards/defaultStandards";
import { formatById, signalClassById } from "../../../signals/model/standards/signalLookups";
import { isDeviceCopy, masterDeviceId } from "../devices/deviceCopies";
import { refIdsOnPages, withPlaceNumbers } from "../devices/deviceLabels";
import type { CrowdedGap } from "../routing/crowdedGaps";
import { linkEnds } from "../wires/wireEnds";
import {
  type CheckedProject,
  compareIssues,
  type DesignCheckIssue,
  type DesignCheckRule,
  type DeviceMap,
  type FoundIssue,
  onPage,
} from "./designIssues";
import { deviceIssues } from "./deviceChecks";
import { issuesAcrossPages } from "./projectChecks";
import { linkIssues, wiresWithDevices } from "./wireChecks";

/** What is wrong or doubtful on the schematic pages, errors first. The checks only look. */
export function allDesignChecks(
  pages: readonly SchematicDocument[],
  standards: SchematicStandards,
  allDevices: readonly SchematicDevice[],
): DesignCheckIssue[] {
  // With those of other pages, a wire to another page does not point at nothing.
  const known = [...allDevices, ...pages.flatMap(({ devices }) => devices)];
  const devices = new Map(known.map((device) => [device.id, device]));
  const names = deviceNames(pages, known);
  const project = { devices, names, sharedWires: wiresOfSharedDevices(pages, devices) };
  const issues = pages.flatMap((page) => pageDesignChecks(page, standards, project));
  return [...issues, ...issuesAcrossPages(pages, project)].sort(compareIssues);
}

/** What the user calls each device. Its id tells it from others of the same label. */
function deviceNames(
  pages: readonly SchematicDocument[],
  allDevices: readonly SchematicDevice[],
): Map<Id, string> {
  const called = withPlaceNumbers(allDevices);
  const masters = new Map(called.map((device) => [masterDeviceId(device), device]));
  const labels = new Set<string>();
  const repeated = new Set<string>();
  for (const { label } of masters.values()) {
    const name = label.trim();
    (labels.has(name) ? repeated : labels).add(name);
  }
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
  standards: SchematicStandards,
  project: CheckedProject,
): DesignCheckIssue[] {
  const { devices, names, sharedWires } = project;
  const current = completeStandards(standards);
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

// ── Crowded gaps ─────────────────────────────────────────────────────────────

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
        message: gapMessage(page, gap),
        ...wiresWithDevices(page.links.filter(({ id }) => gap.wires.includes(id))),
      }),
    )
    .sort(compareIssues);
}

function gapMessage({ links }: SchematicDocument, { depth, lanes, flagOf }: CrowdedGap): string {
  const flagged = links.find(({ id }) => id === flagOf);
  return flagged
    ? `The tag “${flagged.tag || "?"}” can't be read: it lies on a device, a wire or another tag.`
    : `Gap too narrow for ${depth} wires side by side: it has room for ${lanes}, so some are drawn on top of each other.`;
}
