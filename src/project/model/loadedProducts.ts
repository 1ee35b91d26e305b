/*
 * Reads the products that a project keeps for itself out of an unknown value, checking each
 * against the rules for its fields and dropping those without a list of ports. The project's
 * signal standards must already be read, because a port that doesn't name its signal takes the
 * class of its format from them. Stored fields not checked here are carried along unchanged.
 */
import { withUniqueIds } from "../../foundations/model/editing/ids";
import { newRecord } from "../../foundations/model/files/storedRecords";
import {
  direction,
  filledText,
  positiveNumber,
  rackWidth,
  type StoredRecord,
  text,
} from "../../foundations/model/files/storedValues";
import { isRecord, recordOf } from "../../foundations/model/files/unknownValues";
import type {
  Id,
  Product,
  ProductPort,
  SchematicStandards,
  Size,
} from "../../foundations/model/scene";
import { normalizeRole } from "../../library/model/deviceRoles";
import { normalizeCategoryPath } from "../../library/model/libraryItems";
import { otherConnectorId } from "../../signals/model/standards/defaultStandards";

/** The products kept inside a project, by id; nothing when none of them is usable. */
export function readProductOverrides(
  value: unknown,
  standards: SchematicStandards,
): Record<Id, Product> | undefined {
  // The stored key stays the key of the result, and also stands in for a missing id or display
  // name.
  const products = Object.entries(recordOf(value)).flatMap(([key, entry]) => {
    const product = readProductOverride(key, entry, standards);
    return product ? [[key, product] as const] : [];
  });
  return products.length > 0 ? Object.fromEntries(products) : undefined;
}

/**
 * Stored fields are spread first, so that a checked value, even an undefined one, replaces the raw
 * one. Port ids are made unique last, once missing ones have been numbered, since a made-up "p2"
 * may meet a stored "p2".
 */
function readProductOverride(
  key: string,
  value: unknown,
  standards: SchematicStandards,
): Product | null {
  if (!isRecord(value) || !Array.isArray(value.ports)) return null;
  const ruCount = positiveNumber(value.ruCount);
  return newRecord<Product>({
    ...value,
    id: filledText(value.id) ?? key,
    displayName: filledText(value.displayName) ?? key,
    category: Array.isArray(value.category)
      ? normalizeCategoryPath(value.category.filter((name) => typeof name === "string"))
      : ["Custom", "Project"],
    role: normalizeRole(value.role) ?? "source",
    manufacturer: text(value.manufacturer),
    model: text(value.model),
    description: text(value.description),
    ruCount: ruCount && Math.round(ruCount),
    rackMountable: typeof value.rackMountable === "boolean" ? value.rackMountable : undefined,
    rackWidth: rackWidth(value.rackWidth),
    sizeIn: bodySizeOf(value.sizeIn),
    ports: withUniqueIds(
      value.ports
        .filter(isRecord)
        .map((port, position) => readOverridePort(port, position, standards)),
    ),
  });
}

/**
 * One missing or non-positive measure makes the whole size undefined.
 */
function bodySizeOf(value: unknown): Size | undefined {
  const size = recordOf(value);
  const [w, d, h] = [positiveNumber(size.w), positiveNumber(size.d), positiveNumber(size.h)];
  return w && d && h ? { w, d, h } : undefined;
}

function readOverridePort(
  port: StoredRecord,
  position: number,
  standards: SchematicStandards,
): ProductPort {
  // The format is settled first because the signal may hang on it: a port with format "hdmi" and
  // no signal gets the signalId of that entry in the standards, and "control" if there is no such
  // entry.
  const format = filledText(port.format) ?? "other";
  const classOfFormat = standards.formats.find((entry) => entry.id === format)?.signalId;
  const connector = filledText(port.connector);
  return newRecord<ProductPort>({
    ...port,
    format,
    signal: filledText(port.signal) ?? classOfFormat ?? "control",
    id: filledText(port.id) ?? `p${position + 1}`,
    name: text(port.name) ?? `Port ${position + 1}`,
    direction: direction(port.direction) ?? "bidirectional",
    connector,
    connectorLabel: connector === otherConnectorId ? filledText(port.connectorLabel) : undefined,
  });
}
