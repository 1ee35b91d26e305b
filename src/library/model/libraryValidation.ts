import {
  checkLmlibV1,
  checkLmlibV2,
  checkStoredLmlibV2,
  type SchemaCheck,
} from "../../foundations/model/files/schemaChecks.generated";
import { schemaProblems } from "../../foundations/model/files/schemaProblems";
import { isRecord } from "../../foundations/model/files/unknownValues";
import { modulePieces } from "../../foundations/model/markup/loadedMarkup";
import { migrateTextSizeNames } from "../../foundations/model/text/legacyTextSizes";
import { migratePort } from "../../signals/model/legacy/legacyPorts";
import { defaultStandards } from "../../signals/model/standards/defaultStandards";
import { normalizeRole } from "./deviceRoles";
import { type LibraryFile, type LibraryValidation, librarySchemaId } from "./libraryFile";
import { mapItems, normalizeItemCategories } from "./libraryItems";

interface LibraryCheckOptions {
  /** For files from outside: every jack must name its connector. */
  requireConnector?: boolean;
}

/** Faces were drawn on elevations; this is the scale that those have at first. */
const faceScale = 24;

/** The library in a text, or the places at which it is wrong. */
export function parseLibraryText(text: string, options?: LibraryCheckOptions): LibraryValidation {
  let value: unknown;
  try {
    value = JSON.parse(text);
  } catch {
    return { ok: false, errors: [{ field: "(file)", message: "is not valid JSON" }] };
  }
  return validateLibrary(value, options);
}

/**
 * Checks a parsed library of any version, after bringing old roles, folder names and text sizes up
 * to date. A library that needed nothing comes back as the very same record.
 */
export function validateLibrary(
  value: unknown,
  { requireConnector = false }: LibraryCheckOptions = {},
): LibraryValidation {
  const library = normalizeItemCategories(mapItems(value, withCurrentFields));
  migrateTextSizeNames(library, faceScale);

  if (isRecord(library) && library.lmlib === 1) {
    const first = checked(library, checkLmlibV1);
    if (!first.ok) return first;
    // Its jacks need no connector, also in a file from outside: the old form had no such field.
    const converted = checked(convertLibraryV1(library), checkStoredLmlibV2);
    return converted.ok ? { ...converted, convertedFromV1: true } : converted;
  }
  return checked(library, requireConnector ? checkLmlibV2 : checkStoredLmlibV2);
}

function checked(value: unknown, check: SchemaCheck): LibraryValidation {
  return check(value)
    ? { ok: true, file: value as LibraryFile }
    : { ok: false, errors: schemaProblems(check.errors, "is not a library file") };
}

function withCurrentFields(item: Record<string, unknown>): Record<string, unknown> {
  return withReadableFace(withCurrentRole(item));
}

/** The schema says no more of a face's pieces than that they are records. */
function withReadableFace(item: Record<string, unknown>): Record<string, unknown> {
  const pieces = modulePieces(item.modulePieces);
  return pieces && pieces !== item.modulePieces ? { ...item, modulePieces: pieces } : item;
}

/** An unknown role stays, and the check then names it. */
function withCurrentRole(item: Record<string, unknown>): Record<string, unknown> {
  const role = normalizeRole(item.role);
  return role === undefined || role === item.role ? item : { ...item, role };
}

/** Version 1 described a jack by a family and a free connection. */
function convertLibraryV1(library: Record<string, unknown>): unknown {
  const standards = defaultStandards();
  const current = { ...library, $schema: librarySchemaId, lmlib: 2 };
  return mapItems(current, (item) =>
    Array.isArray(item.ports)
      ? {
          ...item,
          ports: item.ports.map((port) =>
            isRecord(port) ? migratePort(port, standards).port : port,
          ),
        }
      : item,
  );
}
