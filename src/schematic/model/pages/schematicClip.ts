import { findComponentAnywhere } from "../../../foundations/model/editing/componentDrawings";
import { makeId, newGroupId } from "../../../foundations/model/editing/ids";
import { renewGroupIds } from "../../../foundations/model/editing/itemGroups";
import { copyRecords } from "../../../foundations/model/editing/recordCopies";
import {
  allSchematicDevices,
  currentSchematicPages,
} from "../../../foundations/model/editing/schematicRecords";
import type {
  Id,
  LinkEnd,
  Point,
  Scene,
  SchematicDevice,
  SchematicDocument,
  SchematicLink,
  SheetAnnotation,
} from "../../../foundations/model/scene";
import { projectRacks } from "../../../physical/model/racks/projectRacks";
import { isSpeakerPort } from "../../../signals/model/ports/portKinds";
import {
  isDeviceCopy,
  masterDeviceId,
  stripPortPrefix,
  usedPortKeysAcrossCopies,
} from "../devices/deviceCopies";
import { keepRefIdOfCopied, numberPlaces } from "../devices/deviceLabels";
import { allSchematicLinks, syncCopiesOfDevice } from "../devices/deviceLookups";
import { refreshPlateDevices } from "../devices/plateDevices";
import {
  assignMissingCableIds,
  cableIdsOf,
  linksSharingNumbering,
  renumberedText,
} from "../wires/cableNumbers";
import { remapCombineIds } from "../wires/combineGroups";
import { isPortUsed } from "../wires/connectionRules";
import { clearManualRoute, flagLinksBetweenPages, setLinksRenderMode } from "../wires/flagWires";
import { namedWires } from "../wires/lostWires";
import { editLinkEverywhere, placeLinkCopies } from "../wires/pageWireEdits";
import { isPortableCable } from "../wires/portableCables";
import { normalizePortDirections } from "../wires/portUpdates";
import { endPortIds, linkEnds } from "../wires/wireEnds";
import { type CutOrigin, putInFormerOrder, settleRefIds, takeOverFromStandIns } from "./cutDevices";
import { editedSchematicPage, schematicVersions } from "./schematicPages";

/** Devices and their wires, as they lie in the clipboard. */
export interface SchematicClip {
  devices: SchematicDevice[];
  /** The wires among the devices, and their portable cables */
  links: SchematicLink[];
  /** The wires to devices that were not copied. Only what was cut out has them again. */
  outerLinks: SchematicLink[];
  annotations?: SheetAnnotation[];
  /** Missing for what was only copied */
  cutFrom?: CutOrigin;
}

/** Items ready to be put on a page: with new ids, and moved to their place. */
interface PastedClip extends SchematicClip {
  annotations: SheetAnnotation[];
  /** From every copied device and mark to its copy. */
  newIds: ReadonlyMap<Id, Id>;
  /** Wires that were cut out, and come back as what they were */
  backIds: ReadonlySet<Id>;
  /** Wires to devices that were not copied */
  leftOut: readonly SchematicLink[];
}

/** Null when none of the ids is a device of the page. */
export function copySchematicSelection(
  page: SchematicDocument,
  ids: readonly Id[],
): SchematicClip | null {
  const devices = page.devices.filter(({ id }) => ids.includes(id));
  if (devices.length === 0) return null;
  const copied = new Set(devices.map(({ id }) => id));
  const isCopied = ({ deviceId }: LinkEnd) => copied.has(deviceId);
  // The far end of a portable cable lies free.
  const ends = (link: SchematicLink) => (isPortableCable(link) ? [link.from] : linkEnds(link));
  const links = page.links.filter((link) => ends(link).some(isCopied));
  return copyRecords({
    devices,
    links: links.filter((link) => ends(link).every(isCopied)),
    outerLinks: links.filter((link) => !ends(link).every(isCopied)),
  });
}

/**
 * Whether the project has a device or wire of this id. Devices count also where another page is
 * worked on, while an older version of it is open.
 */
export function usedIds(scene: Scene): (id: Id) => boolean {
  const others = currentSchematicPages(scene).filter(({ id }) => id !== scene.schematic?.id);
  const records = [
    ...allSchematicDevices(scene),
    ...others.flatMap((page) => schematicVersions.inWork(page).devices),
    ...allSchematicLinks(scene),
  ];
  const ids = new Set(records.map(({ id }) => id));
  return (id) => ids.has(id);
}

// ── Copies ───────────────────────────────────────────────────────────────────

/**
 * Copies get new ids. What was cut out, and is no longer in the project, comes back under its own:
 * it is then what it was for its versions, its cables and all that names it.
 */
export function remapSchematicClip(
  clip: SchematicClip,
  offset: Point,
  isTaken: (id: Id) => boolean = () => true,
): PastedClip {
  const newIds = new Map<Id, Id>();
  for (const { id } of clip.devices) newIds.set(id, isTaken(id) ? makeId("sch") : id);
  for (const { id } of clip.annotations ?? []) newIds.set(id, makeId("mann"));

  const newPortIds = new Map<Id, Id>();
  const devices = clip.devices.map((device) =>
    pastedDevice(device, offset, { newIds, newPortIds }),
  );
  const isBack = (link: SchematicLink) =>
    !isTaken(link.id) &&
    linkEnds(link).every(({ deviceId }) => (newIds.get(deviceId) ?? deviceId) === deviceId);
  const links = clip.links.flatMap((source) => {
    const link = pastedLink(source, offset, { newIds, newPortIds });
    return link ? { ...link, id: isBack(source) ? source.id : makeId("link") } : [];
  });
  remapCombineIds(links, makeId);

  const outerLinks = clip.outerLinks
    .filter(isBack)
    .map((link) => movedOuterLink(link, offset, newIds));
  const annotations = copyRecords(clip.annotations ?? []).map((annotation) => ({
    ...annotation,
    ...movedPoint(annotation, offset),
    id: newIds.get(annotation.id) ?? annotation.id,
  }));
  renewGroupIds([...devices, ...annotations], newGroupId);
  return {
    ...{ devices, links, outerLinks, annotations, newIds },
    backIds: new Set([...clip.links, ...outerLinks].map(({ id }) => id)),
    leftOut: clip.outerLinks.filter((link) => !isBack(link)),
    ...(clip.cutFrom && { cutFrom: clip.cutFrom }),
  };
}

interface IdMaps {
  newIds: ReadonlyMap<Id, Id>;
  /** Filled device by device: wires are mapped after all devices. */
  newPortIds: Map<Id, Id>;
}

function pastedDevice(
  source: SchematicDevice,
  offset: Point,
  { newIds, newPortIds }: IdMaps,
): SchematicDevice {
  const device = copyRecords(source);
  device.id = newIds.get(source.id) ?? source.id;
  device.position = movedPoint(source.position, offset);
  for (const port of device.ports) {
    const newId = device.id === source.id ? port.id : copiedPortId(port.id, source.id, device.id);
    newPortIds.set(port.id, newId);
    port.id = newId;
  }
  const newPortId = (id: Id) => newPortIds.get(id) ?? id;
  device.bridgedSpeakerPairs = device.bridgedSpeakerPairs?.map(([plus, ret]) => [
    newPortId(plus),
    newPortId(ret),
  ]);
  if (!device.bridgedSpeakerPairs) delete device.bridgedSpeakerPairs;
  // Of a device and its copies pasted together, the copies follow the pasted device.
  if (isDeviceCopy(device)) {
    device.impersonatesId = newIds.get(masterDeviceId(source)) ?? device.impersonatesId;
  }
  return device;
}

function copiedPortId(portId: Id, from: Id, to: Id): Id {
  const suffix = stripPortPrefix(portId, from);
  return suffix === portId ? makeId("port") : `${to}-${suffix}`;
}

/** Null when one of its devices was not copied with it. */
function pastedLink(source: SchematicLink, offset: Point, ids: IdMaps): SchematicLink | null {
  const from = pastedEnd(source.from, offset, ids);
  const to = source.to && pastedEnd(source.to, offset, ids);
  if (!from || (!to && !isPortableCable(source))) return null;
  const link: SchematicLink = { ...copyRecords(source), from };
  if (to) link.to = to;
  else delete link.to;
  if (link.customMidX !== undefined) link.customMidX += offset.x;
  if (link.customPoints) link.customPoints = link.customPoints.map((p) => movedPoint(p, offset));
  if (link.freeAt) link.freeAt = movedPoint(link.freeAt, offset);
  return link;
}

function pastedEnd(source: LinkEnd, offset: Point, { newIds, newPortIds }: IdMaps) {
  const deviceId = newIds.get(source.deviceId);
  const portId = newPortIds.get(source.portId);
  if (!deviceId || !portId) return undefined;
  const returnId = source.bridgeReturnPortId && newPortIds.get(source.bridgeReturnPortId);
  return {
    ...movedEnd(source, offset),
    deviceId,
    portId,
    ...(returnId && { bridgeReturnPortId: returnId }),
  };
}

function movedEnd(source: LinkEnd, offset: Point): LinkEnd {
  const end = { ...source };
  if (end.flagAt) end.flagAt = movedPoint(end.flagAt, offset);
  if (end.flagTurnX !== undefined) end.flagTurnX += offset.x;
  return end;
}

/** One end has moved, the other has not: a route that was drawn by hand fits neither. */
function movedOuterLink(
  source: SchematicLink,
  offset: Point,
  newIds: ReadonlyMap<Id, Id>,
): SchematicLink {
  const link = copyRecords(source);
  if (offset.x !== 0 || offset.y !== 0) clearManualRoute(link);
  const moved = (end: LinkEnd) => (newIds.has(end.deviceId) ? movedEnd(end, offset) : end);
  link.from = moved(link.from);
  if (link.to) link.to = moved(link.to);
  return link;
}

function movedPoint(point: Point, offset: Point): Point {
  return { x: point.x + offset.x, y: point.y + offset.y };
}

// ── Onto the page ────────────────────────────────────────────────────────────

interface InsertOptions {
  /** The wires stay the cables that they are on the copied page. */
  keepCableNumbers?: boolean;
  /** No number of any page is given again, also of those with their own numbering. */
  reserveAllPages?: boolean;
}

/** Puts the items on the active page. Gives a sentence about the wires that can't be there too. */
export function insertSchematicClip(
  scene: Scene,
  pasted: PastedClip,
  options: InsertOptions = {},
): string | null {
  const page = editedSchematicPage(scene);
  const present = allSchematicDevices(scene);
  for (const device of pasted.devices) {
    leavePlaces(scene, device, pasted);
    const original = device.impersonatesId;
    const isThere = [...present, ...pasted.devices].some(({ id }) => id === original);
    if (original && !isThere) delete device.impersonatesId;
  }
  settleRefIds(scene, page, pasted);
  const inner = { devices: pasted.devices, links: copyRecords(pasted.links) };
  // A plate may have other jacks by now than when its device was copied. Older versions know nothing of that.
  if (schematicVersions.isLatest(page)) refreshPlateDevices([inner], scene.wallplates ?? []);
  putInFormerOrder(page.devices, pasted);
  takeOverFromStandIns(scene, pasted);
  numberPlaces(scene);
  // A drawing of a device that is there has the jacks that the device has by now.
  for (const masterId of new Set(pasted.devices.map(masterDeviceId))) {
    syncCopiesOfDevice(scene, masterId);
    keepRefIdOfCopied(scene, masterId);
  }

  const jacks = jackStates(scene);
  const wanted = [...inner.links, ...pasted.outerLinks];
  const finding = (state: JackState) => wanted.filter((link) => jacks(link) === state);
  const links = finding("free");
  const renumbered = numberPastedLinks(scene, page, { ...options, pasted, links });
  page.links.push(...links);
  page.annotations.push(...pasted.annotations);

  const outerIds = pasted.outerLinks.map(({ id }) => id);
  for (const id of outerIds) placeLinkCopies(scene, id);
  flagLinksBetweenPages(scene, outerIds);
  normalizePortDirections(scene);
  renewFlagLetters(scene, links);
  const leftOut = leftOutText({
    unconnected: [...pasted.leftOut, ...finding("alone")],
    gone: finding("gone"),
    taken: finding("taken"),
  });
  return [leftOut, renumberedText(renumbered)].filter(Boolean).join(" ") || null;
}

/**
 * What was cut out comes back with its places. A copy never has those of the original, but it belongs
 * into the same rack.
 */
function leavePlaces(scene: Scene, device: SchematicDevice, pasted: PastedClip): void {
  const others = allSchematicDevices(scene);
  for (const key of ["elevationComponentId", "planComponentId"] as const) {
    const isTaken = others.some((other) => other[key] === device[key]);
    if (isTaken || !findComponentAnywhere(scene, device[key])) delete device[key];
  }
  const hasRack = projectRacks(scene).some(({ id }) => id === device.assignedRackId);
  if (!hasRack) delete device.assignedRackId;
  const original = [...pasted.newIds].find(([, id]) => id === device.id)?.[0];
  if (original === device.id) return;
  delete device.placeNumber;
  delete device.formerComponentIds;
  delete device.formerRackId;
}

/** "alone" without its device, "gone" from a device that is there */
type JackState = "free" | "taken" | "gone" | "alone";

/** Tells of a wire whether it finds its jacks, and without a cable. Only loudspeakers share them. */
export function jackStates(scene: Scene): (link: SchematicLink) => JackState {
  const devices = allSchematicDevices(scene);
  const keys = usedPortKeysAcrossCopies(devices, allSchematicLinks(scene));
  const byId = new Map(devices.map((device) => [device.id, device]));
  return (link) => {
    const states = linkEnds(link).flatMap((end) =>
      endPortIds(end).map((portId): JackState => {
        const device = byId.get(end.deviceId);
        const port = device?.ports.find(({ id }) => id === portId);
        if (!device || !port) return device ? "gone" : "alone";
        const isTaken = isPortUsed(keys, device, portId, end.side ?? "left");
        return isTaken && !isSpeakerPort(port) ? "taken" : "free";
      }),
    );
    return states.find((state) => state !== "free") ?? "free";
  };
}

function leftOutText(
  wires: Record<"unconnected" | "gone" | "taken", readonly SchematicLink[]>,
): string | null {
  const sentences = (["unconnected", "gone", "taken"] as const).flatMap((why) => {
    const left = namedWires(wires[why]);
    if (!left) return [];
    const { ofOne, ofSeveral } = leftOutReasons[why];
    return left.isOne
      ? `${left.names} was left out: ${ofOne}.`
      : `${left.names} were left out: ${ofSeveral}.`;
  });
  return sentences.join(" ") || null;
}

const leftOutReasons = {
  unconnected: {
    ofOne: "it leads to a device that was not copied",
    ofSeveral: "they lead to devices that were not copied",
  },
  gone: { ofOne: "its jack is gone", ofSeveral: "their jacks are gone" },
  taken: { ofOne: "its jack has a cable already", ofSeveral: "their jacks have cables already" },
};

/** Gives the wires that were cut out and are numbered anew, as in "A-001 is A-004". */
function numberPastedLinks(
  scene: Scene,
  page: SchematicDocument,
  {
    pasted: { backIds, cutFrom },
    links,
    keepCableNumbers,
    reserveAllPages,
  }: { pasted: PastedClip; links: SchematicLink[] } & InsertOptions,
): string[] {
  const pages = currentSchematicPages(scene);
  const pagesOfWires = new Set(reserveAllPages ? pages : [page]);
  const numbered = linksSharingNumbering(pages, pagesOfWires);
  // What was cut out keeps its number, also one that it shared with another page.
  const mayShare = ({ id }: SchematicLink, other: SchematicLink) =>
    cutFrom?.numberTwins[id]?.includes(other.id) && !page.links.includes(other);
  const hasItsNumber = (link: SchematicLink) =>
    backIds.has(link.id) &&
    numbered.every((other) => other.cableId !== link.cableId || mayShare(link, other));
  const formerIds = links.map(({ cableId }) => cableId);
  const kept = new Map<SchematicLink, string>();
  for (const link of links) {
    const { cableId } = link;
    if (cableId && (keepCableNumbers || hasItsNumber(link))) kept.set(link, cableId);
    else delete link.cableId;
  }
  assignMissingCableIds(links, cableIdsOf(numbered), scene.schematicStandards);
  // Portable cables are not numbered with the others, but may have a number that was typed.
  for (const [link, cableId] of kept) link.cableId = cableId;
  return links.flatMap(({ id, cableId }, i) => {
    const former = formerIds[i];
    const isRenumbered = backIds.has(id) && former && cableId && cableId !== former;
    return isRenumbered ? `${former} is ${cableId}` : [];
  });
}

/** A letter leads from one flag to the other: two cables must not have the same. */
export function renewFlagLetters(scene: Scene, links: readonly SchematicLink[]): void {
  const ids = new Set(links.map(({ id }) => id));
  const others = allSchematicLinks(scene).filter(({ id }) => !ids.has(id));
  const letters = new Set(others.map(({ tag }) => tag));
  const flags = links.filter(({ renderMode }) => renderMode === "tag");
  for (const { id, tag } of flags) {
    if (!letters.has(tag)) continue;
    editLinkEverywhere(scene, id, (link) => {
      delete link.tag;
    });
  }
  setLinksRenderMode(
    scene,
    flags.map(({ id }) => id),
    "tag",
  );
}
