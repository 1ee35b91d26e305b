/*
 * Turns the untyped plate data of a project file into typed records, replacing unreadable values
 * instead of failing. A plate and its versions go through the same content reader, which in turn
 * reads the inserts; just the fallback plate type differs. Versions are read after the plate, and
 * the plate's content is then written into the current one.
 */
import { type AllFields, newRecord } from "../../foundations/model/files/storedRecords";
import {
  filledText,
  number,
  positiveNumber,
  recordsWithId,
  type StoredRecord,
  text,
  textList,
} from "../../foundations/model/files/storedValues";
import { flatAnnotations } from "../../foundations/model/markup/loadedMarkup";
import type {
  Id,
  SchematicStandards,
  Wallplate,
  WallplateConnection,
  WallplateContent,
  WallplateVersion,
} from "../../foundations/model/scene";
import { defaultNameSize } from "./connectionPlacement";
import { plateFaceSignalFormat } from "./plateFaceFormats";
import { blankFaceId, isDecoraInsert, isPlateFaceId } from "./plateFaces";
import { defaultPlateType, isPlateType } from "./plateTypes";
import { plateVersions } from "./plateVersions";

/**
 * The wall plates of a project file. What can't be read gets its default; entries without an id are
 * dropped. Every plate comes out with a current version that holds the plate's own content.
 */
export function readWallplates(value: unknown, standards: SchematicStandards): Wallplate[] {
  return recordsWithTrimmedId(value).map((stored) => {
    // The versions start empty because reading them needs the plate type that is settled here.
    const plate = newRecord<Wallplate>({
      id: stored.id,
      name: text(stored.name) ?? "Wall plate",
      ...contentFields(stored, defaultPlateType, standards),
      versions: [],
      currentVersionId: filledText(stored.currentVersionId)?.trim() ?? "",
    });
    // A version without a usable type takes that of its plate: on a 2-gang plate it reads as
    // 2-gang.
    plate.versions = recordsWithTrimmedId(stored.versions).map((version) =>
      readVersion(version, plate.plateType, standards),
    );
    // The order matters: first a valid current version is ensured, then the plate's content is
    // stored in it. Swapped, an id that matches no version would leave the content without a place
    // to go.
    plateVersions.ensure(plate);
    plateVersions.store(plate);
    return plate;
  });
}

function recordsWithTrimmedId(value: unknown): (StoredRecord & { id: Id })[] {
  // Trimming precedes the filter, so " wp " stays as "wp" while an id of blanks alone drops its
  // record.
  return recordsWithId(value)
    .map((record) => ({ ...record, id: record.id.trim() }))
    .filter(({ id }) => id !== "");
}

function readVersion(
  stored: StoredRecord & { id: Id },
  plateType: string,
  standards: SchematicStandards,
): WallplateVersion {
  return newRecord<WallplateVersion>({
    id: stored.id,
    label: filledText(stored.label)?.trim(),
    createdAt: typeof stored.createdAt === "number" ? stored.createdAt : undefined,
    ...contentFields(stored, plateType, standards),
  });
}

function contentFields(
  stored: StoredRecord,
  plateType: string,
  standards: SchematicStandards,
): AllFields<WallplateContent> {
  return {
    plateType: isPlateType(stored.plateType) ? stored.plateType : plateType,
    connections: readPlateConnections(stored.connections, standards),
    annotations: flatAnnotations(stored.annotations) ?? [],
    // An empty order is one too: new jacks are then listed by their place.
    connectorOrder: Array.isArray(stored.connectorOrder)
      ? (textList(stored.connectorOrder) ?? [])
      : undefined,
  };
}

/**
 * Used for x and y separately: an insert with just y = 2 stored lands at (1.2, 2).
 */
const DEFAULT_PLACE = 1.2;

export function readPlateConnections(
  value: unknown,
  standards: SchematicStandards,
): WallplateConnection[] {
  return recordsWithTrimmedId(value).map((stored) => {
    // The face is settled first, since the usual signal and format and the decora rule depend on
    // it.
    const face = isPlateFaceId(stored.face) ? stored.face : blankFaceId;
    const usual = plateFaceSignalFormat(face, standards);
    // A decora insert gets empty texts even when the file holds a signal or format. For other
    // faces a blank text counts as missing: an "rca" insert with format " " reads "analog-audio".
    const textUnlessDecora = (text: unknown, fallback: string) =>
      isDecoraInsert(face) ? "" : (filledText(text)?.trim() ?? fallback);
    const nameSize = positiveNumber(stored.nameSize);
    // Fields that come out undefined are left out of the record, so a rotation of 45 or a "gold"
    // shell leaves no trace.
    return newRecord<WallplateConnection>({
      id: stored.id,
      name: text(stored.name) ?? "",
      signal: textUnlessDecora(stored.signal, usual.signal),
      format: textUnlessDecora(stored.format, usual.format),
      face,
      shell: stored.shell === "black" ? "black" : undefined,
      rotation: ([90, 180, 270] as const).find((angle) => angle === stored.rotation),
      nameSide: (["top", "right", "left"] as const).find((side) => side === stored.nameSide),
      nameSize: nameSize === defaultNameSize ? undefined : nameSize,
      groupId: filledText(stored.groupId)?.trim(),
      x: number(stored.x) ?? DEFAULT_PLACE,
      y: number(stored.y) ?? DEFAULT_PLACE,
    });
  });
}
