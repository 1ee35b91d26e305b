/*
 * Collects what is wrong on the schematic pages into one sorted list of issues. allDesignChecks
 * first gathers the devices and their names from all pages, so that a wire can be followed to
 * another page, and then runs the rules page by page. The rules for jacks are here, those for
 * wires and devices are called from their own modules, and onPage gives each finding its id and
 * page. The answer for a page is kept until something it was made from changes. gapIssues stands
 * apart, because it needs the layouts of the page.
 */
import { keepValues } from "../../../foundations/model/editing/keptValues";
import type {
  DevicePort,
  SchematicDevice,
  SchematicDocument,
  SchematicStandards,
} from "../../../foundations/model/scene";
import { connectorById } from "../../../signals/model/standards/connectorLookups";
import {
  blankFormatId,
  completeStandards,
} from "../../../signals/model/standards/defaultStandards";
import { formatById, signalClassById } from "../../../signals/model/standards/signalLookups";
import { refIdsOnPages, withPlaceNumbers } from "../devices/deviceLabels";
import type { CrowdedGap } from "../routing/crowdedGaps";
import { linkEnds } from "../wires/wireEnds";
import {
  type CheckedProject,
  compareIssues,
  type DesignCheckIssue,
  type DesignCheckRule,
  type FoundIssue,
  onPage,
} from "./designIssues";
import { deviceIssues } from "./deviceChecks";
import { linkIssues, wiresWithDevices } from "./wireChecks";

/** What is wrong or doubtful on the schematic pages, errors first. The checks only look. */
export function allDesignChecks(
  pages: readonly SchematicDocument[],
  standards: SchematicStandards,
  allDevices: readonly SchematicDevice[],
): DesignCheckIssue[] {
  // The devices of the pages come last, so in the maps below they win over an entry of allDevices
  // with the same id.
  const known = [...allDevices, ...pages.flatMap(({ devices }) => devices)];
  const refIds = refIdsOnPages(pages);
  // A label of spaces counts as none: then the reference id is used, and the plain id if there is
  // none either.
  const nameOf = ({ id, label }: SchematicDevice) => label.trim() || (refIds.get(id) ?? id);
  const project = {
    devices: new Map(known.map((device) => [device.id, device])),
    names: new Map(withPlaceNumbers(known).map((device) => [device.id, nameOf(device)])),
  };
  // flatMap builds a new array, so sorting it does not reorder the kept lists of the single pages.
  return pages.flatMap((page) => pageDesignChecks(page, standards, project)).sort(compareIssues);
}

/**
 * Holds the issues of a page between calls, so callers get the same objects again and must not
 * change them.
 */
const keepIssues = keepValues<DesignCheckIssue[]>();

/** An edit of one page changes nothing on the others, unless it changes a device that they wire. */
function pageDesignChecks(
  page: SchematicDocument,
  standards: SchematicStandards,
  project: CheckedProject,
): DesignCheckIssue[] {
  const { devices, names } = project;
  const current = completeStandards(standards);
  // A device that can't be found stays in the list as undefined, so the inputs differ as soon as
  // it appears or vanishes.
  const wired = page.links.flatMap(linkEnds).map(({ deviceId }) => devices.get(deviceId));
  // Names are inputs of their own, because an edit on another page can change the reference id
  // that a message shows, while the device itself stays the same.
  const named = [...page.devices, ...wired].map((device) => device && names.get(device.id));
  return keepIssues(page, { key: "issues", inputs: [current, ...wired, ...named] }, () => {
    const found = [
      ...standardsIssues(page, current, project),
      ...linkIssues(page, current, project),
      ...deviceIssues(page, project),
    ];
    return found.map((issue) => onPage(page, issue));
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

/**
 * One port can break several rules at once and then gives one entry for each. An empty connector
 * is passed over, whereas an empty signal is looked up like any other and reported if the
 * standards lack it.
 */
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
  // Several layouts can report the same gap. One entry is left for each key, which keeps the issue
  // ids unique.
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
  // A gap without flagOf finds no wire here and gets the text about lanes, as does one whose flag
  // is not on this page.
  const flagged = links.find(({ id }) => id === flagOf);
  return flagged
    ? `The tag “${flagged.tag || "?"}” can't be read: it lies on a device, a wire or another tag.`
    : `Gap too narrow for ${depth} wires side by side: it has room for ${lanes}, so some are drawn on top of each other.`;
}
