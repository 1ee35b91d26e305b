import { withUniqueIds } from "../../foundations/model/editing/ids";
import { isSameTree } from "../../foundations/model/editing/recordCopies";
import {
  checkLmlibV1,
  checkStoredLmlibV2,
  type SchemaCheck,
} from "../../foundations/model/files/schemaChecks.generated";
import { newerFileProblem, schemaProblems } from "../../foundations/model/files/schemaProblems";
import { canBeWritten, isRecord, recordOf } from "../../foundations/model/files/unknownValues";
import { modulePieces } from "../../foundations/model/markup/loadedMarkup";
import { migrateTextSizeNames } from "../../foundations/model/text/legacyTextSizes";
import { migratePort } from "../../signals/model/legacy/legacyPorts";
import { defaultStandards } from "../../signals/model/standards/defaultStandards";
import { readItemStandards } from "../../signals/model/standards/loadedStandards";
import { normalizeRole } from "./deviceRoles";
import {
  type LibraryFile,
  type LibraryProblem,
  type LibraryValidation,
  librarySchemaId,
} from "./libraryFile";
import { mapItems, normalizeItemCategories } from "./libraryItems";

/** Faces were drawn on elevations; this is the scale that those have at first. */
const faceScale = 24;

/** A product with more is refused. */
const mostPorts = 256;

/** The library in a text, or the places at which it is wrong. */
export function parseLibraryText(text: string): LibraryValidation {
  let value: unknown;
  try {
    value = JSON.parse(text);
  } catch {
    return { ok: false, errors: [{ field: "(file)", message: "is not valid JSON" }] };
  }
  return validateLibrary(value);
}

/**
 * Checks a parsed library of any version, after bringing old roles, folder names and text sizes up
 * to date. A library that needed nothing comes back as the very same record. Files from outside
 * pass the same check as the user's own libraries, so that what was exported can be imported: not
 * every jack has a connector, though an assistant is asked for them.
 */
export function validateLibrary(value: unknown): LibraryValidation {
  if (!canBeWritten(value)) {
    return { ok: false, errors: [{ field: "(file)", message: "is nested too deeply" }] };
  }
  const { lmlib } = recordOf(value);
  if (typeof lmlib === "number" && lmlib > 2) return { ok: false, errors: [newerFileProblem] };
  const library = normalizeItemCategories(mapItems(value, withCurrentFields));
  migrateTextSizeNames(library, faceScale);

  if (isRecord(library) && library.lmlib === 1) {
    const first = checked(library, checkLmlibV1);
    if (!first.ok) return first;
    const converted = checked(convertLibraryV1(library), checkStoredLmlibV2);
    return converted.ok ? { ...converted, convertedFromV1: true } : converted;
  }
  return checked(library, checkStoredLmlibV2);
}

function checked(value: unknown, check: SchemaCheck): LibraryValidation {
  if (check(value)) return { ok: true, file: value as LibraryFile };
  const { items } = recordOf(value);
  const errors = schemaProblems(check.errors, "is not a library file");
  return { ok: false, errors: errors.map((problem) => withItem(problem, items)) };
}

function withItem(problem: LibraryProblem, items: unknown): LibraryProblem {
  const position = /^items\[(\d+)\]/.exec(problem.field)?.[1];
  if (position === undefined || !Array.isArray(items)) return problem;
  const { name, id } = recordOf(items[Number(position)]);
  const called = [name, id].find((text) => typeof text === "string" && text.trim() !== "");
  const item = called ? `“${String(called).trim().slice(0, 120)}”` : `number ${+position + 1}`;
  return { ...problem, item };
}

function withCurrentFields(item: Record<string, unknown>): Record<string, unknown> {
  return withOwnJackIds(withReadableStandards(withReadableFace(withCurrentRole(item))));
}

/** Wires find a jack by its id alone. */
function withOwnJackIds(item: Record<string, unknown>): Record<string, unknown> {
  const { ports } = item;
  const isList = Array.isArray(ports) && ports.length <= mostPorts;
  if (!isList || !ports.every((port) => typeof recordOf(port).id === "string")) return item;
  const unique = withUniqueIds(ports);
  return unique === ports ? item : { ...item, ports: unique };
}

/**
 * The schema knows nothing of the standards that an item carries along, so they are read here. Files of
 * older versions also carry the part that draws it, which comes with a file of its own by now.
 */
function withReadableStandards(item: Record<string, unknown>): Record<string, unknown> {
  const { standards, linkedItem, ...plain } = item;
  if (standards === undefined && linkedItem === undefined) return item;
  const readable = {
    ...plain,
    ...(isRecord(standards) && {
      standards: {
        ...readItemStandards(standards),
        ownConnectors: textFields(standards.ownConnectors),
      },
    }),
  };
  return isSameTree(readable, item) ? item : readable;
}

function textFields(value: unknown): Record<string, string> {
  const entries = Object.entries(recordOf(value));
  return Object.fromEntries(
    entries.filter((entry): entry is [string, string] => typeof entry[1] === "string"),
  );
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
