import type { SchematicStandards, SignalFormat } from "../../foundations/model/scene";
import { completeStandards } from "../../signals/model/standards/defaultStandards";
import { signalOfFormat } from "../../signals/model/standards/signalLookups";
import { blankFaceId, isDecoraInsert, plateFaceById } from "./plateFaces";

/** What a new insert of this face carries; nothing for a decora opening. */
export function plateFaceSignalFormat(
  face: string,
  standards: SchematicStandards,
): { signal: string; format: string } {
  const format = plateFaceById(face)?.format ?? "";
  return { signal: format && signalOfFormat(format, standards), format };
}

/** The formats that a connector can carry, in the order of the project's standards. */
export function plateFaceFormats(face: string, standards: SchematicStandards): SignalFormat[] {
  if (face === blankFaceId || isDecoraInsert(face)) return [];
  return completeStandards(standards).formats.filter(
    ({ defaultConnector, connectors }) => defaultConnector === face || connectors?.includes(face),
  );
}
