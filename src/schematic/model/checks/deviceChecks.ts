/*
 * Finds devices on a page that lack a wire or a signal, and addresses that several of them share.
 * It looks at the wires of this page only, so a device that is wired elsewhere is still reported
 * where it stands alone.
 */
import type { SchematicDevice, SchematicDocument } from "../../../foundations/model/scene";
import { portGroupDirection } from "../../../signals/model/ports/portGroups";
import { isPowerPort } from "../../../signals/model/ports/portKinds";
import { ipCompareKey } from "../devices/deviceAddresses";
import { isDeviceCopy, usedPortKey } from "../devices/deviceCopies";
import { linkEnds } from "../wires/wireEnds";
import { type CheckedProject, type FoundIssue, sharing } from "./designIssues";

/** Roles that are there to receive a signal. */
const sinkRoles: readonly string[] = ["display", "projector", "speaker"];

export function deviceIssues(page: SchematicDocument, { names }: CheckedProject): FoundIssue[] {
  const ends = page.links.flatMap(linkEnds);
  const wiredDevices = new Set(ends.map(({ deviceId }) => deviceId));
  // Jack ids are joined with the device id, because receives() asks about a jack of one certain
  // device.
  const wiredPorts = new Set(ends.map(({ deviceId, portId }) => usedPortKey(deviceId, portId)));
  // A two-way jack counts as receiving, since only "out" is ruled out.
  const receives = ({ id: deviceId, ports }: SchematicDevice) =>
    ports.some(
      (port) =>
        wiredPorts.has(usedPortKey(deviceId, port.id)) &&
        portGroupDirection(port) !== "out" &&
        !isPowerPort(port),
    );
  const wiringIssues = page.devices.flatMap((device): FoundIssue[] => {
    const { id, role } = device;
    const about = { severity: "warning" as const, subject: id, deviceIds: [id] };
    const name = names.get(id);
    // Returns at once, so a screen without wires gets this issue and not a second one about its
    // missing signal.
    if (!wiredDevices.has(id)) {
      return [{ ...about, rule: "isolated-device", message: `${name} has no wires.` }];
    }
    if (!sinkRoles.includes(role) || receives(device)) return [];
    const message = `${name} has no signal arriving on an input — only power or outputs are wired.`;
    return [{ ...about, rule: "sink-without-source", message }];
  });
  return [...wiringIssues, ...repeatedAddresses(page)];
}

function repeatedAddresses({ devices }: SchematicDocument): FoundIssue[] {
  // A device and its copy on the same page are not two users of an address.
  const masters = devices.filter((device) => !isDeviceCopy(device));
  // Devices with an empty key are dropped by sharing(), so missing addresses never clash.
  const shared = sharing(masters, ({ ipAddress = "" }) => ipCompareKey(ipAddress));
  return [...shared].map(([address, users]) => ({
    rule: "duplicate-ip",
    severity: "error",
    subject: address,
    message: `IP address ${address} is used by ${users.length} devices.`,
    deviceIds: users.map(({ id }) => id),
  }));
}
