import type { Id } from "../scene";
import { makeListId } from "./ids";
import { copyRecords } from "./recordCopies";

/**
 * Every drawing (schematic page, plan, wall elevation, sheet page, wall plate) keeps named
 * versions, and its own fields are the content of the current one. Both hold the very same lists,
 * so an edit of the drawing is at once an edit of its current version. After a list was replaced
 * by a new one, `storeVersion` brings them back together.
 */
export interface VersionedDrawing {
  id: Id;
  versions: { id: Id; label?: string; createdAt?: number }[];
  currentVersionId: Id;
}

type VersionOf<D extends VersionedDrawing> = D["versions"][number];
type ContentField<D extends VersionedDrawing> = Exclude<
  keyof VersionOf<D> & string,
  "id" | "label" | "createdAt"
>;

/**
 * - "list": reads as an empty list where it is missing.
 * - "value": stays absent where it is missing.
 * - "restart": as "value", but a new version begins without it.
 */
type FieldRule = "list" | "value" | "restart";

export interface VersionSettings<D extends VersionedDrawing> {
  /** Every field of a version, with its rule. */
  content: Readonly<Record<ContentField<D>, FieldRule>>;
  /** Later versions get ids such as "planver-mf2x8k1a-3". */
  idPrefix: string;
  firstVersionId(drawing: D): Id;
  /** Fields of the drawing that one shown at an older version has too, beside id and name. */
  snapshotFields?: readonly (keyof D)[];
}

/** Any record whose fields are read by name. */
type Fields = Record<string, unknown>;

// ── Keeping drawing and current version one ──────────────────────────────────

/** Gives the drawing a first version when it has none, and a current one that exists. */
export function ensureVersions<D extends VersionedDrawing>(
  drawing: D,
  settings: VersionSettings<D>,
): void {
  if (!drawing.versions?.length) {
    const first = newVersion<D>(settings.firstVersionId(drawing), 1);
    drawing.versions = [first];
    drawing.currentVersionId = first.id;
    shareContent(drawing, first, settings);
  }
  if (!findVersion(drawing, drawing.currentVersionId)) {
    drawing.currentVersionId = (drawing.versions[0] as VersionOf<D>).id;
  }
}

export function currentVersion<D extends VersionedDrawing>(
  drawing: D,
  settings: VersionSettings<D>,
): VersionOf<D> {
  ensureVersions(drawing, settings);
  return findVersion(drawing, drawing.currentVersionId) as VersionOf<D>;
}

/** The drawing's fields become the content of its current version. */
export function storeVersion<D extends VersionedDrawing>(
  drawing: D,
  settings: VersionSettings<D>,
): void {
  shareContent(drawing, currentVersion(drawing, settings), settings);
}

/** The content of the current version becomes the drawing's fields. */
export function loadVersion<D extends VersionedDrawing>(
  drawing: D,
  settings: VersionSettings<D>,
): void {
  const version = currentVersion(drawing, settings) as Fields;
  // Old files left out lists in versions: the drawing still has them.
  for (const field of listFields(settings)) version[field] ??= (drawing as Fields)[field];
  shareContent(version, drawing, settings);
}

function shareContent<D extends VersionedDrawing>(
  from: object,
  to: object,
  { content }: VersionSettings<D>,
): void {
  const [source, target] = [from as Fields, to as Fields];
  for (const [field, rule] of Object.entries<FieldRule>(content)) {
    if (rule === "list") source[field] ??= [];
    if (source[field] === undefined) delete target[field];
    else target[field] = source[field];
  }
}

function listFields<D extends VersionedDrawing>({ content }: VersionSettings<D>): string[] {
  return Object.keys(content).filter((field) => content[field as ContentField<D>] === "list");
}

function newVersion<D extends VersionedDrawing>(id: Id, number: number): VersionOf<D> {
  return { id, label: `Version ${number}`, createdAt: Date.now() };
}

// ── Commands ─────────────────────────────────────────────────────────────────

/** Work goes on in a copy of the current version, which itself stays as it is from now on. */
export function appendVersion<D extends VersionedDrawing>(
  drawing: D,
  settings: VersionSettings<D>,
): VersionOf<D> {
  storeVersion(drawing, settings);
  const previous = currentVersion(drawing, settings) as Fields;
  const count = drawing.versions.length;
  const version = newVersion<D>(makeListId(settings.idPrefix, count), count + 1);
  for (const [field, rule] of Object.entries<FieldRule>(settings.content)) {
    if (rule === "restart" || previous[field] === undefined) continue;
    (version as Fields)[field] = copyRecords(previous[field]);
  }
  drawing.versions.push(version);
  drawing.currentVersionId = version.id;
  loadVersion(drawing, settings);
  return version;
}

/** False when the drawing has no such version. */
export function switchVersion<D extends VersionedDrawing>(
  drawing: D,
  versionId: Id,
  settings: VersionSettings<D>,
): boolean {
  ensureVersions(drawing, settings);
  const version = findVersion(drawing, versionId);
  if (!version) return false;
  if (versionId !== drawing.currentVersionId) {
    storeVersion(drawing, settings);
    openVersion(drawing, version, settings);
  } else {
    loadVersion(drawing, settings);
  }
  return true;
}

function openVersion<D extends VersionedDrawing>(
  drawing: D,
  version: VersionOf<D>,
  settings: VersionSettings<D>,
): void {
  // A list that is missing here is empty: that of the version before must not show through.
  for (const field of listFields(settings)) (version as Fields)[field] ??= [];
  drawing.currentVersionId = version.id;
  loadVersion(drawing, settings);
}

/** False for a blank label, or when the drawing has no such version. */
export function relabelVersion(drawing: VersionedDrawing, versionId: Id, label: string): boolean {
  const version = findVersion(drawing, versionId);
  if (!version || label.trim() === "") return false;
  version.label = label.trim();
  return true;
}

/**
 * Removes a version, but never the last one. After the current version the one before it is
 * current. Viewports pinned to the removed version are left to the caller.
 */
export function dropVersion<D extends VersionedDrawing>(
  drawing: D,
  versionId: Id,
  settings: VersionSettings<D>,
): boolean {
  ensureVersions(drawing, settings);
  const index = drawing.versions.findIndex((version) => version.id === versionId);
  if (index < 0 || drawing.versions.length < 2) return false;
  drawing.versions.splice(index, 1);
  if (drawing.currentVersionId === versionId) {
    openVersion(drawing, drawing.versions[Math.max(0, index - 1)] as VersionOf<D>, settings);
  }
  return true;
}

// ── Looking at versions ──────────────────────────────────────────────────────

/** Version ids are unique within their drawing only. */
export function findVersion<D extends VersionedDrawing>(
  drawing: D,
  versionId: Id | undefined | null,
): VersionOf<D> | undefined {
  return drawing.versions?.find((version) => version.id === versionId);
}

/** The pin of a viewport or wall tag lags behind: an update can be offered. */
export function isOtherVersion(
  drawing: VersionedDrawing,
  versionId: Id | undefined | null,
): boolean {
  return Boolean(versionId) && versionId !== drawing.currentVersionId;
}

/**
 * The drawing as a view pinned to a version shows it: the drawing itself for its current version,
 * for an unknown one and without a pin; else a new record, to be read only.
 */
export function drawingAtVersion<D extends VersionedDrawing>(
  drawing: D,
  versionId: Id | undefined | null,
  settings: VersionSettings<D>,
): D {
  const version = findVersion(drawing, versionId) as Fields | undefined;
  if (!version || !isOtherVersion(drawing, versionId)) return drawing;
  const { id, versions, currentVersionId } = drawing;
  const snapshot: Fields = { id, name: (drawing as Fields).name, versions, currentVersionId };
  for (const field of settings.snapshotFields ?? []) snapshot[field as string] = drawing[field];
  for (const [field, rule] of Object.entries<FieldRule>(settings.content)) {
    snapshot[field] = version[field] ?? (rule === "list" ? [] : undefined);
  }
  return snapshot as D;
}

export function versionLabel(version: { label?: string }, index: number): string {
  return version.label?.trim() || `Version ${index + 1}`;
}

/**
 * For narrow places: "Version 12" becomes "v12". Another label stays whole up to `longest`
 * letters, and a longer one gives way to its number in the list.
 */
export function shortVersionLabel(
  version: { label?: string },
  index: number,
  longest = Number.POSITIVE_INFINITY,
): string {
  const label = versionLabel(version, index);
  const number = /^version\s+(\d+)$/i.exec(label)?.[1];
  if (number) return `v${number}`;
  return label.length <= longest ? label : `v${index + 1}`;
}
