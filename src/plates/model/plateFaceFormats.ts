import type { SignalFormat } from "../../foundations/model/scene";
import { signalOfFormat } from "../../signals/model/standards/signalLookups";
import { currentStandards } from "../../signals/services/currentStandards";
import { blankFaceId, isDecoraInsert, plateFaceById } from "./plateFaces";

/** What a new insert of this face carries; nothing for a decora opening. */
export function plateFaceSignalFormat(face: string): { signal: string; format: string } {
  const format = plateFaceById(face)?.format ?? "";
  return { signal: format && signalOfFormat(format), format };
}

/** The formats that a connector can carry, in the order of the project's standards. */
export function plateFaceFormats(face: string): SignalFormat[] {
  if (face === blankFaceId || isDecoraInsert(face)) return [];
  return currentStandards().formats.filter(
    ({ defaultConnector, connectors }) => defaultConnector === face || connectors?.includes(face),
  );
}
