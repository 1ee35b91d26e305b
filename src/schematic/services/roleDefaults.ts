import { isRecord } from "../../foundations/model/files/unknownValues";
import type { DevicePort, PortSpec } from "../../foundations/model/scene";
import { readStored, readStoredJson, writeStored } from "../../foundations/services/pageStorage";
import { migratePort } from "../../signals/model/legacy/legacyPorts";
import { portGroupDirection } from "../../signals/model/ports/portGroups";
import { builtInStandards, otherConnectorId } from "../../signals/model/standards/defaultStandards";

/**
 * The jacks that the user keeps as the usual ones of a device role. They live on this machine,
 * outside any project. Where the page has no storage, there are none and nothing is kept.
 */

/** By the id of the role. */
type RoleDefaults = Record<string, PortSpec[]>;

const storageKey = "ondrel.schematic.roleDefaults.v2";
/** Held jacks in the terms of old projects. */
const formerStorageKey = "ondrel.schematic.roleDefaults.v1";

export function loadRoleDefaults(): RoleDefaults {
  if (readStored(storageKey) === null) return migrateRoleDefaultsV1();
  const stored = readStoredJson(storageKey);
  return isRecord(stored) ? (stored as RoleDefaults) : {};
}

/** Converts what an earlier release kept, once. */
function migrateRoleDefaultsV1(): RoleDefaults {
  if (readStored(formerStorageKey) === null) return {};
  const stored = readStoredJson(formerStorageKey);
  const roles = Object.entries(isRecord(stored) ? stored : {}).flatMap(([role, ports]) =>
    Array.isArray(ports) ? [[role, ports.filter(isRecord).map(migrateRolePort)] as const] : [],
  );
  const defaults = Object.fromEntries(roles);
  if (storeRoleDefaults(defaults)) writeStored(formerStorageKey, null);
  return defaults;
}

function migrateRolePort(port: Record<string, unknown>): PortSpec {
  return roleDefaultPortSpec(migratePort(port, builtInStandards).port);
}

export function saveRoleDefaults(role: string, ports: readonly RolePort[]): void {
  storeRoleDefaults({ ...loadRoleDefaults(), [role]: ports.map(roleDefaultPortSpec) });
}

function storeRoleDefaults(defaults: RoleDefaults): boolean {
  return writeStored(storageKey, JSON.stringify(defaults));
}

type RolePort = PortSpec & Pick<DevicePort, "facesPeer">;

/** The jack without what belongs to one device alone, such as the direction of its wire. */
function roleDefaultPortSpec(port: RolePort): PortSpec {
  const { name, signal, format, connector, connectorLabel } = port;
  return {
    name,
    direction: portGroupDirection(port),
    signal,
    format,
    ...(connector ? { connector } : {}),
    ...(connector === otherConnectorId && connectorLabel ? { connectorLabel } : {}),
  };
}
