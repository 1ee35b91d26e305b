/*
 * Creates the store actions that change the jacks of a device, mostly a group at a time, where a
 * group is the jacks of one format, connector and direction. An edit goes through `editMaster`,
 * which changes the master drawing, carries the result to the copies and names lost wires to the
 * user. Groups are not stored but found by key, so changing a jack's kind moves it to another
 * group, and the saved order of groups must follow. Wires may end at any drawing, so they are
 * matched by the part of a jack's id behind the device prefix.
 */
import { hasSameFields } from "../../foundations/model/editing/recordCopies";
import { patchRecord } from "../../foundations/model/editing/recordPatches";
import {
  allSchematicDevices,
  currentSchematicPages,
} from "../../foundations/model/editing/schematicRecords";
import { clamp } from "../../foundations/model/geometry/clamp";
import type {
  DevicePort,
  Direction,
  Id,
  LinkEnd,
  Scene,
  SchematicDevice,
  SchematicStandards,
  SignalFormat,
} from "../../foundations/model/scene";
import { naturalCompare } from "../../foundations/model/text/textRules";
import { isNetworkSwitchPort } from "../../library/model/deviceProducts";
import { deviceRoles } from "../../library/model/deviceRoles";
import {
  appendToGroupOrder,
  effectivePortGroupOrder,
  makePortGroupKey,
  moveInOrder,
  orderPortsByGroups,
  type PortGroupKey,
  parsePortGroupKey,
  portGroupKey,
  prunePortGroupOrder,
  replaceGroupInOrder,
  setPortGroupOrder,
} from "../../signals/model/ports/portGroups";
import { maxPortsPerAdd, newPort, portGroupSize } from "../../signals/model/ports/portKinds";
import { namesCountOn, portNamesForCount } from "../../signals/model/ports/portNames";
import { defaultConnectorOf } from "../../signals/model/standards/connectorLookups";
import { otherConnectorId } from "../../signals/model/standards/defaultStandards";
import {
  formatById,
  formatLabel,
  portTemplateOfFormat,
  templatePortName,
} from "../../signals/model/standards/signalLookups";
import { commitNamingLostWires, type GetState, type SetState } from "../../store/commit";
import {
  amplifierSpeakerPairs,
  pruneBridgedPairs,
  type SpeakerPair,
} from "../model/devices/amplifierOutputs";
import { masterDeviceId, stripPortPrefix } from "../model/devices/deviceCopies";
import {
  editMasterDevice,
  type MasterEdit,
  syncCopiesOfDevice,
} from "../model/devices/deviceLookups";
import { makingWay } from "../model/geometry/deviceStacking";
import { isPlateDevice } from "../model/geometry/plateBlock";
import { removeLinks } from "../model/wires/pageWireEdits";
import { normalizePortDirections, revalidateDeviceLinks } from "../model/wires/portUpdates";
import { endPortIds, linkEnds } from "../model/wires/wireEnds";
import { saveRoleDefaults } from "../services/roleDefaults";

interface NewPorts {
  /** "in" when left out. */
  direction?: Direction;
  count?: number;
  name?: string;
  /** The format's usual one when left out; null for jacks without connector. */
  connector?: Id | null;
  /** The name of a connector that no list knows. */
  connectorLabel?: string;
}

/**
 * Jacks of a device. All actions change the master and write it onto its copies, so `deviceId` and
 * port ids may be those of any drawing of the device.
 */
export interface PortGroupActions {
  /**
   * Adds jacks, or removes some together with their wires: of "HDMI In 1" to "HDMI In 4" the last ones,
   * of other names first those without a wire.
   */
  setPortGroupQuantity(deviceId: Id, key: PortGroupKey, count: number): void;
  /**
   * A blank or missing connector leaves the jacks without one. The label is kept just for the
   * connector that stands for "other".
   */
  setPortGroupConnector(
    deviceId: Id,
    key: PortGroupKey,
    jack: Pick<DevicePort, "connector" | "connectorLabel">,
  ): void;
  /** Wires whose ends no longer meet are removed. */
  setPortGroupFormat(deviceId: Id, key: PortGroupKey, formatId: Id): void;
  /** Not for those of a network switch, which follow their wires. */
  setPortGroupDirection(deviceId: Id, key: PortGroupKey, direction: Direction): void;
  reorderSchematicPortGroup(deviceId: Id, key: PortGroupKey, targetIndex: number): void;
  addPortType(deviceId: Id, formatId: Id, ports?: NewPorts): void;
  setPortName(deviceId: Id, portId: Id, name: string): void;
  /** Joins two speaker outputs of an amplifier into one, or parts them. */
  setAmplifierBridge(deviceId: Id, pair: SpeakerPair, bridged: boolean): void;
  /** Keeps the jacks of a device on the active page as the usual ones of its role. */
  saveDevicePortsAsRoleDefault(deviceId: Id): void;
}

export function createPortGroupActions(set: SetState, get: GetState): PortGroupActions {
  // The common way for the edits below. A callback that returns false leaves the scene and the
  // history alone, while one that returns nothing is committed.
  const editMaster = (deviceId: Id, edit: MasterEdit<unknown>) => {
    commitNamingLostWires(set, get, "front", (scene) =>
      makingWay(scene, [deviceId], () => editMasterDevice(scene, deviceId, edit)),
    );
  };

  return {
    setPortGroupQuantity(deviceId, key, count) {
      // Input such as NaN would get through the limits further on, as no comparison with it holds.
      if (!Number.isFinite(count)) return;
      editMaster(deviceId, (master, scene) => {
        // The present size is passed along, because a group above the limit may keep what it has.
        // From 128 jacks a wish for 127 gives 127, while a wish for 1000 in a small group ends at
        // the limit.
        const size = portGroupSize(count, groupOf(master, key).length);
        // A jack counts as wired when a wire ends at it on any drawing, so the prefix is taken off
        // before the search.
        const isWired = ({ id }: DevicePort) =>
          endsAt(scene, master, new Set([stripPortPrefix(id, master.id)])).length > 0;
        const removed = resizeGroup(master, { key, size, isWired }, scene.schematicStandards);
        if (!removed) return false;
        // The list is empty when the group has grown.
        if (removed.length > 0) removeWiresAt(scene, master, removed);
        // Comes after the wires are removed, since the jacks that take their direction from a wire
        // may have lost it.
        normalizePortDirections(scene);
        // A bridged pair needs both of its outputs, and one of them may just have been removed.
        pruneBridgedPairs(master);
        // A group that was reduced to zero must not stay in the saved order.
        setPortGroupOrder(master, prunePortGroupOrder(master.portGroupOrder, master.ports));
      });
    },

    setPortGroupConnector(deviceId, key, { connector, connectorLabel }) {
      editMaster(deviceId, (master) => {
        const caption = connector === otherConnectorId ? connectorLabel?.trim() : undefined;
        return changeGroup(master, key, (port) => {
          // A caption of spaces counts as none, and the field is then left off the jack.
          const connectorLabel = caption || undefined;
          patchRecord(port, { connector: connector || undefined, connectorLabel });
        });
      });
    },

    setPortGroupFormat(deviceId, key, formatId) {
      editMaster(deviceId, (master, scene) => {
        const standards = scene.schematicStandards;
        const format = formatById(formatId, standards);
        // Has to be collected before the change: afterwards the jacks have another key, and the
        // old one finds none of them. Their ids stay the same.
        const group = groupOf(master, key);
        if (!format) return false;
        const connector = defaultConnectorOf(formatId, standards);
        const changed = changeGroup(master, key, (port) => {
          const { signalId: signal } = format;
          // The format decides the signal and brings its usual connector. An old connector label
          // would no longer fit, so it is cleared.
          patchRecord(port, { format: formatId, signal, connector, connectorLabel: undefined });
        });
        if (!changed) return false;
        // Without prefixes, so that wires at the copies are tested as well.
        const portKeys = new Set(group.map((port) => stripPortPrefix(port.id, master.id)));
        // The copies must show the new format before their wires are tested.
        syncCopiesOfDevice(scene, master.id);
        revalidateDeviceLinks(scene, master.id, portKeys);
        // Follows the test of the wires, which may have removed some that gave a jack its
        // direction.
        normalizePortDirections(scene);
      });
    },

    setPortGroupDirection(deviceId, key, direction) {
      const own = parsePortGroupKey(key).direction;
      // The key holds the present direction, so this returns before a commit is begun.
      if (own === direction) return;
      editMaster(deviceId, (master, { productOverrides }) =>
        changeGroup(master, key, (port) => {
          // When the whole group is skipped here, `changeGroup` sees no difference and the edit
          // leaves no step.
          if (isNetworkSwitchPort(master, port, productOverrides)) return;
          // A two-way jack that shows the direction of its wire keeps it.
          if (port.direction === own) port.direction = direction;
        }),
      );
    },

    reorderSchematicPortGroup(deviceId, key, targetIndex) {
      editMaster(deviceId, (master) => {
        // Devices without a saved order get one from their jacks, so the move has a full list to
        // work on.
        const order = effectivePortGroupOrder(master.ports, master.portGroupOrder);
        const next = moveInOrder(order, key, targetIndex);
        // Plates are refused, and so is a move that ends where it began, such as one to a place
        // before the first group.
        if (isPlateDevice(master) || hasSameFields(order, next)) return false;
        // From now on the jacks themselves stand in this order.
        master.ports = orderPortsByGroups(master.ports, next);
        delete master.portGroupOrder;
      });
    },

    addPortType(deviceId, formatId, ports = {}) {
      editMaster(deviceId, (master, scene) => {
        const standards = scene.schematicStandards;
        const format = formatById(formatId, standards);
        if (!format) return false;
        const usual = () => defaultConnectorOf(formatId, standards);
        // Undefined and null differ here: undefined asks for the usual connector of the format,
        // null for none.
        const connector = ports.connector === undefined ? usual() : ports.connector;
        const kind = { format: formatId, signal: format.signalId };
        // There is no jack yet to ask about, so its format and signal stand in for it.
        const followsWires = isNetworkSwitchPort(master, kind, scene.productOverrides);
        const direction = followsWires ? "bidirectional" : ports.direction;
        appendPorts(master, format, { ...ports, connector, direction });
      });
    },

    setPortName(deviceId, portId, name) {
      const trimmed = name.trim();
      if (!trimmed) return;
      editMaster(deviceId, (master) => {
        // The id may come from another drawing. For "copy-i1" on the device "copy" the part "i1"
        // is compared, which finds "amp-i1" on the master.
        const port = master.ports.find(
          ({ id }) =>
            id === portId || stripPortPrefix(id, master.id) === stripPortPrefix(portId, deviceId),
        );
        if (!port || port.name === trimmed) return false;
        port.name = trimmed;
      });
    },

    setAmplifierBridge(deviceId, pair, bridged) {
      editMaster(deviceId, (master, scene) => {
        // The pair may have ids of the named drawing or of the master, so both prefixes are taken
        // off in turn. "copy-s1" and "amp-s1" both become "s1".
        const keyOf = (portId: Id) => stripPortPrefix(stripPortPrefix(portId, deviceId), master.id);
        const [plus, ret] = [keyOf(pair.plus), keyOf(pair.return)];
        // Takes only a pair that the outputs of this amplifier form, with plus and return in that
        // order. The ids that are saved come from this entry, so they are the master's own.
        const own = amplifierSpeakerPairs(master.ports).find(
          (entry) => keyOf(entry.plus) === plus && keyOf(entry.return) === ret,
        );
        if (master.role !== "amplifier" || !own) return false;

        // An earlier entry with this plus is dropped first, so bridging a pair twice does not list
        // it twice.
        const others = (master.bridgedSpeakerPairs ?? []).filter(([id]) => id !== own.plus);
        const pairs = bridged ? [...others, [own.plus, own.return] as [Id, Id]] : others;
        // An empty list is stored as no field, so a parted amplifier looks like one that was not
        // bridged before.
        patchRecord(master, { bridgedSpeakerPairs: pairs.length > 0 ? pairs : undefined });
        // The wires are searched by the endings of both outputs, on all drawings. Without
        // `bridged` the second argument is false, which tells the function to part them.
        moveBridgedWire(endsAt(scene, master, new Set([plus, ret])), bridged && [plus, ret]);
      });
    },

    saveDevicePortsAsRoleDefault(deviceId) {
      // Reads the drawing on the active page and leaves the scene as it is, so there is no step to
      // undo.
      const device = get().scene.schematic?.devices.find(({ id }) => id === deviceId);
      if (!device) return;
      saveRoleDefaults(device.role, device.ports);
      // A role that the list doesn't know is shown by its id.
      const label = deviceRoles.get(device.role)?.label ?? device.role;
      set({
        userMessage: `Saved “${label}” defaults. New devices of this type will use this port kit.`,
      });
    },
  };
}

/**
 * Gives a new array of the device's own jacks. Callers may sort it without moving the jacks on the
 * device, but a change to one of them is a change to the device.
 */
function groupOf(device: SchematicDevice, key: PortGroupKey): DevicePort[] {
  return device.ports.filter((port) => portGroupKey(port) === key);
}

/** Changes the jacks of a group, which then form another one. False when none of them changed. */
function changeGroup(
  device: SchematicDevice,
  key: PortGroupKey,
  change: (port: DevicePort) => void,
): boolean {
  // Held from before the change, because the key would not find the changed jacks again.
  const group = groupOf(device, key);
  // The jacks are changed in place, so a text of their former state is needed to see a difference.
  const before = JSON.stringify(group);
  group.forEach(change);
  if (JSON.stringify(group) === before) return false;
  // Looks for any jack with a new key, as `change` may pass over some of them. If just a label
  // differs, the key is the same and the group keeps its name in the order.
  const changed = group.find((port) => portGroupKey(port) !== key);
  const to = changed ? portGroupKey(changed) : key;
  const order = replaceGroupInOrder(device.portGroupOrder, { ports: device.ports, from: key, to });
  setPortGroupOrder(device, order);
  return true;
}

// ── More and fewer jacks ─────────────────────────────────────────────────────

interface GroupSize {
  /**
   * `size` is the final number of jacks, with the limits already applied, and `isWired` must still
   * see the wires as they were before.
   */
  key: PortGroupKey;
  size: number;
  isWired: (port: DevicePort) => boolean;
}

/** The jacks that it removed, or nothing when the group has that size already. */
function resizeGroup(
  device: SchematicDevice,
  { key, size, isWired }: GroupSize,
  standards: SchematicStandards,
): DevicePort[] | undefined {
  // Sorted by name with numbers as numbers, so In 2 comes before In 10 and the end of the list is
  // what goes first.
  const group = groupOf(device, key).sort((a, b) => naturalCompare(a.name, b.name));
  if (group.length === size) return undefined;

  const names = group.map(({ name }) => name);
  // In a plain row such as In 1 to In 4 nothing is singled out, and the highest numbers go even
  // when wired. With names of their own, the jacks without a wire are set apart to go first.
  const free = namesCountOn(names) ? [] : group.filter((port) => !isWired(port));
  const others = group.filter((port) => !free.includes(port));
  // The wired jacks are put in front. With TX wired, In 1 and In 2 free and a size of 2, TX and In
  // 1 stay and In 2 goes.
  const staying = [...others, ...free].slice(0, size);
  const removed = group.filter((port) => !staying.includes(port));
  // Filters the device's list instead of rebuilding it, so the remaining jacks keep their places.
  device.ports = device.ports.filter((port) => !removed.includes(port));
  const { format, connector, direction } = parsePortGroupKey(key);
  const template = portTemplateOfFormat(format, standards);
  const base = template ? templatePortName(template, direction) : formatLabel(format, standards);
  // Names for the full size are made at once, from those that the group had before. The loop below
  // uses the ones past the staying jacks.
  const namesAfter = portNamesForCount(names, size, base);
  // It is enough that one jack of the group has a label for the new ones to get it.
  const connectorLabel = group.find((port) => port.connectorLabel)?.connectorLabel;
  // The place right behind the last jack of the group. With Out 2 and Out 1 at 0 and 1 it is 2, so
  // Out 3 goes in before the inputs.
  let place = device.ports.findLastIndex((port) => staying.includes(port)) + 1;
  // An empty group has no last jack, and the line above would give 0, the front of the device. New
  // jacks go to its end instead.
  if (staying.length === 0) place = device.ports.length;
  // Runs just when the group grows. After a cut the staying jacks already make up the size.
  for (let position = staying.length; position < size; position++) {
    // The signal of an existing jack replaces the one that `newPort` sets, so the group stays of
    // one signal.
    const port: DevicePort = {
      id: newPortId(device, { format, direction }, position + 1),
      ...newPort({ name: namesAfter[position] ?? base, direction, format, connector }, standards),
      ...(group[0] && { signal: group[0].signal }),
      ...(connectorLabel ? { connectorLabel } : {}),
    };
    device.ports.splice(place, 0, port);
    // Moves on behind the jack just added, or Out 4 would come to stand before Out 3.
    place += 1;
  }
  return removed;
}

/** Counts on until the id is free: two groups of one format can grow within a millisecond. */
function newPortId(
  device: SchematicDevice,
  { format, direction }: Pick<DevicePort, "format" | "direction">,
  firstNumber: number,
): Id {
  // The id starts with that of the device, because jacks are matched between drawings by taking
  // this prefix off.
  const stem = `${device.id}-${format}-${direction}-${Date.now().toString(36)}`;
  let number = firstNumber;
  // The number in the id can thus run ahead of the one in the name. If the ids on 1 and 2 are
  // taken, the jack that is first in its group gets 3.
  while (device.ports.some(({ id }) => id === `${stem}-${number}`)) number += 1;
  return `${stem}-${number}`;
}

function appendPorts(device: SchematicDevice, format: SignalFormat, ports: NewPorts): void {
  const direction = ports.direction ?? "in";
  const connector = ports.connector ?? undefined;
  const name = ports.name?.trim();
  // May be false, empty or undefined for the cases without a label. The test further down treats
  // them alike and leaves the field off.
  const connectorLabel = connector === otherConnectorId && ports.connectorLabel?.trim();
  // Uses the connector as it will be stored, so the jacks already there are counted in the group
  // that the new ones join.
  const key = makePortGroupKey(format.id, connector, direction);
  const existing = groupOf(device, key).length;
  // At least one jack is added: a count of 0 gives 1, 2.6 gives 3, and 100 gives the most that one
  // call may add.
  const count = clamp(Math.round(ports.count ?? 1), 1, maxPortsPerAdd);
  // Decides about the bare name. A first "LAN" keeps it, while two more become "LAN 2" and "LAN
  // 3", and the first is not renamed.
  const isOnlyOne = existing + count === 1;
  // Counts on from the size of the group, whatever its jacks are called. A "Control" added to
  // three others is therefore "Control 4".
  for (let number = existing + 1; number <= existing + count; number++) {
    device.ports.push({
      id: newPortId(device, { format: format.id, direction }, number),
      name: name && isOnlyOne ? name : `${name || format.label} ${number}`,
      direction,
      signal: format.signalId,
      format: format.id,
      ...(connector && { connector }),
      ...(connectorLabel ? { connectorLabel } : {}),
    });
  }
  // The jacks are put at the end of the list, and a saved order has to learn of a group that it
  // doesn't have yet.
  setPortGroupOrder(device, appendToGroupOrder(device.portGroupOrder, key));
}

// ── Wires at the jacks ───────────────────────────────────────────────────────

interface WireEnd {
  /**
   * `end` is the record in the wire itself, not a copy, so writing to it moves the wire. The id is
   * there to tell whether several ends belong to one wire.
   */
  linkId: Id;
  end: LinkEnd;
}

/** The wire ends at these jacks, on all drawings of the device. Jacks by the suffix of their id. */
function endsAt(scene: Scene, master: SchematicDevice, portKeys: ReadonlySet<string>): WireEnd[] {
  // The master and its copies all count as drawings of the device, since a wire may be attached to
  // any of them.
  const drawings = new Set(
    allSchematicDevices(scene)
      .filter((device) => masterDeviceId(device) === master.id)
      .map(({ id }) => id),
  );
  // A wire between two pages is found twice here, once on each page.
  const links = currentSchematicPages(scene).flatMap((page) => page.links);
  // The prefix comes off by the device of the end, not by the master. An end can be at two jacks,
  // as a bridged one is, and either of them is enough.
  return links.flatMap((link) =>
    linkEnds(link)
      .filter(({ deviceId }) => drawings.has(deviceId))
      .filter((end) =>
        endPortIds(end).some((id) => portKeys.has(stripPortPrefix(id, end.deviceId))),
      )
      .map((end) => ({ linkId: link.id, end })),
  );
}

function removeWiresAt(scene: Scene, master: SchematicDevice, ports: readonly DevicePort[]): void {
  // The jacks may be gone from the master by now. That does no harm, as the search goes by the
  // ends of the wires.
  const portKeys = new Set(ports.map(({ id }) => stripPortPrefix(id, master.id)));
  const removed = new Set(endsAt(scene, master, portKeys).map(({ linkId }) => linkId));
  // Removed by id, so both records of a wire between two pages go together.
  removeLinks(scene, ({ id }) => removed.has(id));
}

/**
 * The one wire at two outputs takes both when they are bridged. Two wires stay as they are: which
 * of them should go is for the user to say.
 */
function moveBridgedWire(
  ends: readonly WireEnd[],
  bridge: false | [plus: string, ret: string],
): void {
  if (!bridge) {
    // The end already has the plus as its jack, so taking off the return is enough to part the
    // pair.
    for (const { end } of ends) delete end.bridgeReturnPortId;
    return;
  }
  // A wire between two pages stands on both, as two records of one id.
  if (new Set(ends.map(({ linkId }) => linkId)).size !== 1) return;
  for (const { end } of ends) {
    // The ids are built for the drawing where the wire ends. A wire at "copy-s2" gets "copy-s1" as
    // its jack and "copy-s2" as its return.
    end.portId = `${end.deviceId}-${bridge[0]}`;
    end.bridgeReturnPortId = `${end.deviceId}-${bridge[1]}`;
  }
}
