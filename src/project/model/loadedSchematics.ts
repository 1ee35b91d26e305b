import { withUniqueIds } from "../../foundations/model/editing/ids";
import {
  boxSize,
  list,
  newRecord,
  or,
  point,
  record,
} from "../../foundations/model/files/storedRecords";
import {
  definedFields,
  direction,
  filledText,
  flag,
  id,
  labelPlacement,
  listOf,
  number,
  numberBetween,
  oneOf,
  rackWidth,
  recordsWithId,
  type StoredRecord,
  size,
  text,
  textList,
} from "../../foundations/model/files/storedValues";
import { isRecord, recordOf } from "../../foundations/model/files/unknownValues";
import { flatAnnotations } from "../../foundations/model/markup/loadedMarkup";
import { paperSizeIds } from "../../foundations/model/paper/paperSizes";
import type {
  DevicePort,
  Id,
  LinkEnd,
  Point,
  SchematicContent,
  SchematicDevice,
  SchematicDocument,
  SchematicLink,
  SchematicVersion,
} from "../../foundations/model/scene";
import { normalizeDeviceProductRef } from "../../library/model/deviceProducts";
import { isPlateDevice } from "../../schematic/model/geometry/plateBlock";
import { newSchematicPage, schematicVersions } from "../../schematic/model/pages/schematicPages";
import { readVersions, type StoredDrawing } from "./storedDrawings";

/**
 * A schematic page as the editor needs it. `position` numbers a page that was stored without an id
 * or a name, so that two such pages can still be told apart.
 */
export function readSchematicPage(value: unknown, position = 0): SchematicDocument {
  const stored = recordOf(value);
  const name = filledText(stored.name)?.trim() ?? `Schematic ${position + 1}`;
  const page = Object.assign(
    newSchematicPage(name),
    newRecord<Omit<SchematicDocument, keyof SchematicContent | "versions" | "currentVersionId">>({
      id: filledText(stored.id)?.trim() ?? `schem-${position + 1}`,
      name,
      boundaryPageSize: oneOf(...paperSizeIds)(stored.boundaryPageSize),
      cableNumberScope: oneOf("page")(stored.cableNumberScope),
    }),
  );

  const lastCurrent = readVersions(stored, ["devices", "links", "annotations"]);
  const versions = stored.versions as StoredDrawing[];
  const current = lastCurrent ?? versions[0];
  for (const version of versions) {
    if (version !== current) Object.assign(version, readContent(version));
    // Versions once remembered other pages, and wires that had lost their jacks.
    for (const key of ["elsewhere", "waitingLinks"]) delete version[key];
  }
  if (current) {
    page.versions = versions as unknown as SchematicVersion[];
    page.currentVersionId = current.id;
  }
  Object.assign(page, readContent({ ...stored, ...definedFields(current ?? {}) }));
  schematicVersions.store(page);
  return page;
}

function readContent(stored: StoredRecord): SchematicContent {
  const [devices, links] = [readDevices(stored.devices), readLinks(stored.links)];
  dropSidesOfPortableCables(links, devices);
  return newRecord<SchematicContent>({
    devices,
    links,
    annotations: flatAnnotations(stored.annotations) ?? [],
    cableLabelPlacement: labelPlacement(stored.cableLabelPlacement),
    // Without its order a page would come back with all markup on top of the devices.
    drawOrder: list(id)(stored.drawOrder),
  });
}

const anySignal = { signal: or(text, () => "control"), format: or(text, () => "other") };

const device = record<SchematicDevice>({
  needed: {
    id,
    productId: or(id, () => ""),
    role: or(text, () => ""),
    label: or(text, () => ""),
    // The wire router measures its way by positions: without a number it would never arrive.
    position: or(point, () => ({ x: 0, y: 0 })),
    ports: or(
      list(
        record<DevicePort>({
          needed: {
            id,
            name: or(text, () => ""),
            direction: or(direction, () => "bidirectional"),
            ...anySignal,
          },
          optional: { connector: id, connectorLabel: text, facesPeer: oneOf(true) },
        }),
      ),
      () => [],
    ),
  },
  optional: {
    refId: text,
    deviceType: text,
    manufacturer: text,
    partNumber: text,
    ipAddress: text,
    showIpAddress: flag,
    hideUnusedPorts: flag,
    portGroupOrder: textList,
    bridgedSpeakerPairs: list((value) =>
      Array.isArray(value) && value.length === 2 && value.every(text)
        ? (value as [Id, Id])
        : undefined,
    ),
    assignedRackId: id,
    elevationComponentId: id,
    planComponentId: id,
    formerComponentIds: list(id),
    formerRackId: id,
    rackMountable: flag,
    ruCount: numberBetween(0, 100),
    rackWidth: rackWidth,
    sizeIn: boxSize,
    wallplateId: id,
    placeNumber: numberBetween(1, 1e6),
    impersonatesId: id,
    groupId: id,
  },
});

/** The devices that can be drawn. */
function readDevices(value: unknown): SchematicDevice[] {
  const devices = recordsWithId(value);
  for (const stored of devices) {
    // Devices once remembered what walls and plans called them, and where they had made way.
    for (const key of ["nameInRoom", "madeWay"]) delete stored[key];
    for (const [position, port] of listOf(stored.ports).entries()) {
      if (isRecord(port)) port.name = text(port.name) ?? `Port ${position + 1}`;
    }
  }
  return (list(device)(devices) ?? []).map((read) => {
    // Products of older libraries may have given several jacks one id.
    read.ports = withUniqueIds(read.ports);
    // The block of a wall plate has no product.
    return read.wallplateId ? read : normalizeDeviceProductRef(read);
  });
}

const linkEnd = record<LinkEnd>({
  needed: { deviceId: id, portId: id },
  optional: {
    side: oneOf("left", "right"),
    flagAt: point,
    flagTurnX: number,
    bridgeReturnPortId: id,
  },
});

const link = record<SchematicLink>({
  needed: { id, from: linkEnd, ...anySignal, renderMode: or(oneOf("line", "tag"), () => "line") },
  optional: {
    to: linkEnd,
    reason: text,
    forced: flag,
    cableId: text,
    cableType: text,
    lengthFt: size,
    tag: text,
    combineId: id,
    portable: flag,
    freeAt: point,
    labelT: number,
    manualLineRoute: flag,
    // A route that lost a corner leads elsewhere: the wire finds its way anew.
    customPoints: (value) =>
      Array.isArray(value) && value.every(point) ? (value as Point[]) : undefined,
    customMidX: number,
  },
});

function readLinks(value: unknown): SchematicLink[] {
  const links = recordsWithId(value);
  links.forEach(upgradeCustomLinkRoute);
  return list(link)(links) ?? [];
}

/** Cables of older files have a side at any device, which leaves their jack free for another one. */
function dropSidesOfPortableCables(
  links: readonly SchematicLink[],
  devices: readonly SchematicDevice[],
): void {
  const plateIds = new Set(devices.filter(isPlateDevice).map(({ id }) => id));
  for (const { portable, from } of links) {
    if (portable && !plateIds.has(from.deviceId)) delete from.side;
  }
}

/** Older files call a wire with a route of its own "custom". */
function upgradeCustomLinkRoute(link: StoredRecord): void {
  if (link.renderMode !== "custom") return;
  link.renderMode = "line";
  link.manualLineRoute = true;
}
