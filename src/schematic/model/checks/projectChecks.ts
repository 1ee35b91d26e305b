import { oncePerRecord } from "../../../foundations/model/editing/keptValues";
import type {
  Id,
  LinkEnd,
  SchematicDevice,
  SchematicDocument,
  SchematicLink,
} from "../../../foundations/model/scene";
import { isSpeakerPort } from "../../../signals/model/ports/portKinds";
import { ipCompareKey } from "../devices/deviceAddresses";
import { isDeviceCopy, sharedPortKey, usedPortKey } from "../devices/deviceCopies";
import { isPlateDevice } from "../geometry/plateBlock";
import { isPageScopedNumbering } from "../wires/cableNumbers";
import { endPortIds, linkEnds } from "../wires/wireEnds";
import {
  type CheckedProject,
  type DesignCheckIssue,
  type FoundIssue,
  onPage,
} from "./designIssues";
import { wiresWithDevices } from "./wireChecks";

/**
 * Numbers and jacks that only one wire may have, and addresses that only one device may have: the
 * others may stand on any page.
 */
export function issuesAcrossPages(
  pages: readonly SchematicDocument[],
  project: CheckedProject,
): DesignCheckIssue[] {
  return [...repeatedNumbers(pages), ...repeatedAddresses(pages), ...sharedJacks(pages, project)];
}

/** A wire on one of the pages that show it. */
interface ShownWire {
  page: SchematicDocument;
  link: SchematicLink;
}

/** The wires or devices by what they share with others, where they do. */
function sharing<Item>(items: readonly Item[], keyOf: (item: Item) => string): Map<string, Item[]> {
  const first = new Map<string, Item>();
  const shared = new Map<string, Item[]>();
  for (const item of items) {
    const key = keyOf(item);
    const known = first.get(key);
    if (!known) first.set(key, item);
    else shared.set(key, [...(shared.get(key) ?? [known]), item]);
  }
  return shared;
}

/** Pages that are numbered on their own may repeat the numbers of others. */
function repeatedNumbers(pages: readonly SchematicDocument[]): DesignCheckIssue[] {
  const isOwn = isPageScopedNumbering;
  const numberings = [pages.filter((page) => !isOwn(page)), ...pages.filter(isOwn).map((p) => [p])];
  return numberings.flatMap((numbering) => {
    const numbered = numbering.flatMap(numberedWires);
    return [...sharing(numbered, ({ link }) => link.cableId ?? "")].flatMap(([cableId, wires]) =>
      onTheirPages(wires, (count) => ({
        rule: "duplicate-cable-id",
        severity: "error",
        subject: cableId,
        message: `Cable ${cableId} is used by ${count} wires.`,
      })),
    );
  });
}

const numberedWires = oncePerRecord((page: SchematicDocument): ShownWire[] =>
  page.links.filter(({ cableId }) => cableId).map((link) => ({ page, link })),
);

/** A copied room has the addresses of the first one, until somebody types others. */
function repeatedAddresses(pages: readonly SchematicDocument[]): DesignCheckIssue[] {
  const shared = sharing(pages.flatMap(addressedDevices), ({ key }) => key);
  return [...shared].flatMap(([key, placed]) => {
    const issueOn = (page: SchematicDocument) =>
      onPage(page, {
        rule: "duplicate-ip",
        severity: "error",
        subject: key,
        message: `IP address ${key} is used by ${placed.length} devices.`,
        deviceIds: placed.filter((entry) => entry.page === page).map(({ deviceId }) => deviceId),
      });
    return leadingToEachOther([...new Set(placed.map(({ page }) => page))].map(issueOn));
  });
}

const addressedDevices = oncePerRecord((page: SchematicDocument) =>
  page.devices.flatMap((device) => {
    const key = ipCompareKey(device.ipAddress ?? "");
    return key && !isDeviceCopy(device) ? { page, key, deviceId: device.id } : [];
  }),
);

interface PluggedWire extends ShownWire {
  end: LinkEnd;
  portId: Id;
  key: string;
}

const pluggedWires = oncePerRecord((page: SchematicDocument): PluggedWire[] =>
  page.links.flatMap((link) =>
    linkEnds(link).flatMap((end) =>
      endPortIds(end).map((portId) => {
        return { page, link, end, portId, key: usedPortKey(end.deviceId, portId) };
      }),
    ),
  ),
);

function sharedJacks(
  pages: readonly SchematicDocument[],
  { devices, names, sharedWires }: CheckedProject,
): DesignCheckIssue[] {
  const jackOf = ({ end, portId, key }: PluggedWire) => {
    const device = devices.get(end.deviceId);
    const isDrawnTwice = device && (isDeviceCopy(device) || sharedWires.has(device.id));
    return isDrawnTwice ? sharedPortKey(device, portId) : key;
  };
  const plugged = pages.flatMap(pluggedWires);
  return [...sharing(plugged, jackOf)].flatMap(([key, wires]) => {
    const [{ end, portId }] = wires as [PluggedWire];
    const device = devices.get(end.deviceId);
    const port = device?.ports.find(({ id }) => id === portId);
    // Loudspeakers are chained: each passes the signal on from the jack at which it gets it.
    if (!device || !port || isSpeakerPort(port)) return [];
    return bySide(device, wires).flatMap((atSide, side) =>
      onTheirPages(atSide, (count) => ({
        rule: "shared-jack",
        severity: "error",
        subject: `${key}:${side}`,
        message: `${names.get(device.id)} ${port.name} has ${count} cables.`,
      })),
    );
  });
}

/** A jack of a wall plate takes a wire on either side. */
function bySide(device: SchematicDevice, wires: readonly PluggedWire[]): PluggedWire[][] {
  const isAtRight = ({ end }: PluggedWire) => isPlateDevice(device) && end.side === "right";
  return [wires.filter((wire) => !isAtRight(wire)), wires.filter(isAtRight)];
}

/** One issue for each page that shows some of the wires. */
function onTheirPages(
  wires: readonly ShownWire[],
  issueOf: (count: number) => FoundIssue,
): DesignCheckIssue[] {
  const count = new Set(wires.map(({ link }) => link.id)).size;
  if (count < 2) return [];
  const pages = [...new Set(wires.map(({ page }) => page))];
  const issues = pages.map((page) => {
    const links = wires.filter((wire) => wire.page === page).map(({ link }) => link);
    return onPage(page, { ...issueOf(count), ...wiresWithDevices([...new Set(links)]) });
  });
  return leadingToEachOther(issues);
}

/** One issue on several pages: each knows which others show more of it. */
function leadingToEachOther(issues: readonly DesignCheckIssue[]): DesignCheckIssue[] {
  const subjects = ({ linkIds, deviceIds }: DesignCheckIssue) => [...linkIds, ...deviceIds];
  return issues.map((own, i) => {
    // The next page first: a press after the other leads to all of them.
    const others = [...issues.slice(i + 1), ...issues.slice(0, i)];
    const elsewhere = others.filter((other) =>
      subjects(other).some((id) => !subjects(own).includes(id)),
    );
    return elsewhere.length > 0 ? { ...own, elsewhere } : own;
  });
}
