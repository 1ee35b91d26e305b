import { oncePerRecord } from "../../../foundations/model/editing/keptValues";
import type {
  Id,
  LinkEnd,
  SchematicDevice,
  SchematicDocument,
  SchematicLink,
} from "../../../foundations/model/scene";
import { isSpeakerPort } from "../../../signals/model/ports/portKinds";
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

/** Numbers and jacks that only one wire may have: the others may stand on any page. */
export function issuesAcrossPages(
  pages: readonly SchematicDocument[],
  project: CheckedProject,
): DesignCheckIssue[] {
  return [...repeatedNumbers(pages), ...sharedJacks(pages, project)];
}

/** A wire on one of the pages that show it. */
interface ShownWire {
  page: SchematicDocument;
  link: SchematicLink;
}

/** The wires by what they share with others, where they do. */
function sharing<Wire extends ShownWire>(
  wires: readonly Wire[],
  keyOf: (wire: Wire) => string,
): Map<string, Wire[]> {
  const first = new Map<string, Wire>();
  const shared = new Map<string, Wire[]>();
  for (const wire of wires) {
    const key = keyOf(wire);
    const known = first.get(key);
    if (!known) first.set(key, wire);
    else shared.set(key, [...(shared.get(key) ?? [known]), wire]);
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

/** One issue for each page that shows some of the wires; each knows where the others are. */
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
  return issues.map((own, i) => {
    // The next page first: a press after the other leads to all of them.
    const others = [...issues.slice(i + 1), ...issues.slice(0, i)];
    const elsewhere = others.filter(({ linkIds }) =>
      linkIds.some((id) => !own.linkIds.includes(id)),
    );
    return elsewhere.length > 0 ? { ...own, elsewhere } : own;
  });
}
