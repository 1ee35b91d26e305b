import type { Id, SchematicDocument, SchematicLink } from "../../../foundations/model/scene";
import { portGroupDirection } from "../../../signals/model/ports/portGroups";
import { isPowerPort } from "../../../signals/model/ports/portKinds";
import { isDeviceCopy, masterDeviceId, stripPortPrefix } from "../devices/deviceCopies";
import { linkEnds } from "../wires/wireEnds";
import type { CheckedProject, FoundIssue } from "./designIssues";

/** Roles that are there to receive a signal. */
const sinkRoles: readonly string[] = ["display", "projector", "speaker"];

/** A device that is drawn several times is one: its master stands for all drawings. */
export function deviceIssues(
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
