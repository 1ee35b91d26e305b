import type { FieldValue } from "../../foundations/model/editing/propertyFields";
import type {
  SchematicStandards,
  Wallplate,
  WallplateConnection,
} from "../../foundations/model/scene";
import { signalOfFormat } from "../../signals/model/standards/signalLookups";
import { clampPlateConnection } from "./connectionPlacement";
import { plateFaceFormats, plateFaceSignalFormat } from "./plateFaceFormats";
import { isDecoraInsert, isPlateFaceId, plateFaceById } from "./plateFaces";
import { type ConnectorLooks, isLookField, setLooks } from "./plateFields";

export interface PlateConnectionEdit extends ConnectorLooks {
  face?: string;
  format?: string;
  /** Degrees to add. */
  turn?: number;
}

interface PlateConnectionChange {
  /** The jack on the schematic carries another signal or has another connector. */
  jack: boolean;
  changed: boolean;
}

/** Default values are not stored, and an insert that has grown is moved back onto its plate. */
export function applyPlateConnectionEdit(
  connection: WallplateConnection,
  edit: PlateConnectionEdit,
  { plate, standards }: { plate: Wallplate; standards: SchematicStandards },
): PlateConnectionChange {
  const before = { ...connection };
  if (isPlateFaceId(edit.face) && edit.face !== before.face) {
    const isAutomatic = isAutomaticName(connection);
    setFace(connection, edit.face, standards);
    if (isAutomatic) connection.name = automaticName(plate, connection);
  }
  if (edit.format?.trim() && !isDecoraInsert(connection.face)) {
    setFormat(connection, edit.format.trim(), standards);
  }
  const { turn, ...looks } = edit;
  if (turn) looks.rotation = (connection.rotation ?? 0) + turn;
  const restyled = setLooks(connection, looks);
  // Another shell takes no more room.
  if (restyled.some((field) => field !== "shell")) {
    Object.assign(connection, clampPlateConnection(plate, connection));
  }
  const differs = (field: keyof WallplateConnection) => connection[field] !== before[field];
  const jack = differs("face") || differs("format") || differs("signal");
  return { jack, changed: jack || restyled.length > 0 };
}

/** What is printed beside an insert that nobody has named: "HDMI", and "HDMI 2" for the next one. */
export function automaticName(
  plate: Wallplate,
  { id, face }: Pick<WallplateConnection, "id" | "face">,
): string {
  const label = plateFaceById(face)?.label ?? "";
  const others = plate.connections.filter((other) => other.id !== id);
  let number = others.filter((other) => other.face === face).length + 1;
  const name = () => (number === 1 ? label : `${label} ${number}`);
  // Where one was deleted, the others keep their numbers.
  while (others.some((other) => other.name === name())) number += 1;
  return name();
}

/** Adds copies of inserts. Cables are told apart by names: what nobody has named is numbered on. */
export function addInsertCopies(plate: Wallplate, copies: readonly WallplateConnection[]): void {
  for (const copy of copies) {
    const isTaken = plate.connections.some(({ name }) => name === copy.name);
    if (isTaken && isAutomaticName(copy)) copy.name = automaticName(plate, copy);
    plate.connections.push(copy);
  }
}

function isAutomaticName({ name, face }: WallplateConnection): boolean {
  const { label } = plateFaceById(face) ?? {};
  return (
    name === label || (name.startsWith(`${label} `) && /^\d+$/.test(name.slice(`${label} `.length)))
  );
}

/** The insert keeps its signal when the new connector can carry it. */
function setFace(
  connection: WallplateConnection,
  face: string,
  standards: SchematicStandards,
): void {
  connection.face = face;
  const isOffered = plateFaceFormats(face, standards).some(({ id }) => id === connection.format);
  if (!isOffered) Object.assign(connection, plateFaceSignalFormat(face, standards));
  if (isDecoraInsert(face)) delete connection.shell;
}

function setFormat(
  connection: WallplateConnection,
  format: string,
  standards: SchematicStandards,
): void {
  connection.format = format;
  connection.signal = signalOfFormat(format, standards, connection.signal);
}

/** The edit that sets a shared field; nothing for a field that inserts don't have. */
export function plateConnectionPatchForField(
  key: string,
  value: FieldValue,
): PlateConnectionEdit | undefined {
  if (isLookField(key)) return { [key]: value };
  return key === "format" || key === "face" ? { [key]: String(value) } : undefined;
}
