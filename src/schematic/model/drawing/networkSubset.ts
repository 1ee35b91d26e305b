import type { Id, SchematicContent, SchematicLink } from "../../../foundations/model/scene";
import { usedPortKey } from "../devices/deviceCopies";

/** The part of a page that carries chosen formats. */

type DevicesAndLinks = Pick<SchematicContent, "devices" | "links">;

/** "with-port": devices with a jack of a chosen format; "when-wired": only if it carries a wire. */
type SubsetMode = "with-port" | "when-wired";

/** Without a list of formats, the page itself. */
export function networkSubset(
  page: DevicesAndLinks,
  formats: readonly Id[] | null | undefined,
  mode: SubsetMode = "with-port",
): DevicesAndLinks {
  if (!formats) return page;
  const chosen = withRelatedFormats(formats);
  const ports = new Map(
    page.devices.flatMap((device) =>
      device.ports.map((port) => [usedPortKey(device.id, port.id), port] as const),
    ),
  );
  const portAt = (end: SchematicLink["to"]) =>
    end && ports.get(usedPortKey(end.deviceId, end.portId));
  const isChosen = (end: SchematicLink["to"]) => chosen.has(portAt(end)?.format ?? "");
  const isNetwork = (end: SchematicLink["to"]) => portAt(end)?.signal === "network";

  const members = new Set<Id>();
  if (mode === "with-port") {
    for (const { id, ports } of page.devices) {
      if (ports.some(({ format }) => chosen.has(format))) members.add(id);
    }
  }
  for (const { from, to, portable } of page.links) {
    const other = portable ? undefined : to;
    if (mode === "when-wired") {
      if (isChosen(from)) members.add(from.deviceId);
      if (other && isChosen(other)) members.add(other.deviceId);
    }
    // A switch carries every network format, whatever its jacks are called.
    if (other && isChosen(from) && isNetwork(other)) members.add(other.deviceId);
    if (other && isChosen(other) && isNetwork(from)) members.add(from.deviceId);
  }
  return {
    devices: page.devices.filter(({ id }) => members.has(id)),
    links: page.links.filter(({ from, to, portable }) => {
      if (!members.has(from.deviceId)) return false;
      if (portable || !to) return isChosen(from);
      return members.has(to.deviceId) && (isChosen(from) || isChosen(to));
    }),
  };
}

function withRelatedFormats(formats: readonly Id[]): Set<Id> {
  return new Set(formats.includes("dante") ? [...formats, "aes67"] : formats);
}
