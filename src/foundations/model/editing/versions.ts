import type { Id } from "../scene";
import { makeListId, nextNumberedName } from "./ids";
import { copyRecords } from "./recordCopies";

/**
 * Every drawing (schematic page, plan, wall elevation, sheet page, wall plate) keeps named
 * versions, and its own fields are the content of the one that is open. Both hold the very same lists,
 * so an edit of the drawing is at once an edit of that version. After a list was replaced by a new
 * one, `store` brings them back together.
 *
 * The last version is in work. The others can be opened, and then show exactly what they hold.
 */
export interface VersionedDrawing {
  id: Id;
  versions: VersionRecord[];
  currentVersionId: Id;
}

type VersionRecord = { id: Id; label?: string; createdAt?: number };

type VersionOf<D extends VersionedDrawing> = D["versions"][number];
type ContentField<D extends VersionedDrawing> = Exclude<
  keyof VersionOf<D> & string,
  "id" | "label" | "createdAt"
>;

/**
 * - "list": reads as an empty list where it is missing.
 * - "aside": items that wait for something in another drawing; missing where there are none.
 * - "value": stays absent where it is missing.
 * - "restart": as "value", but a new version begins without it.
 */
type FieldRule = "list" | "aside" | "value" | "restart";

interface VersionSettings<D extends VersionedDrawing> {
  /** Every field of a version, with its rule. */
  content: Readonly<Record<ContentField<D>, FieldRule>>;
  /** Later versions get ids such as "planver-mf2x8k1a-3". */
  idPrefix: string;
  firstVersionId(drawing: D): Id;
}

/** Any record whose fields are read by name. */
type Fields = Record<string, unknown>;

/** What can be done with the versions of one kind of drawing. */
export class DrawingVersions<D extends VersionedDrawing> {
  private readonly rules: readonly [field: string, rule: FieldRule][];
  private readonly listFields: readonly string[];

  constructor(private readonly settings: VersionSettings<D>) {
    this.rules = Object.entries<FieldRule>(settings.content);
    this.listFields = this.rules.flatMap(([field, rule]) => (rule === "list" ? field : []));
  }

  // ── Keeping drawing and current version one ────────────────────────────────

  /** Gives the drawing a first version when it has none, and a current one that exists. */
  ensure(drawing: D): void {
    if (!drawing.versions?.length) {
      const first = newVersion<D>(this.settings.firstVersionId(drawing), []);
      drawing.versions = [first];
      drawing.currentVersionId = first.id;
      this.shareContent(drawing, first);
    }
    if (!findVersion(drawing, drawing.currentVersionId)) {
      drawing.currentVersionId = (drawing.versions[0] as VersionOf<D>).id;
    }
  }

  current(drawing: D): VersionOf<D> {
    this.ensure(drawing);
    return findVersion(drawing, drawing.currentVersionId) as VersionOf<D>;
  }

  /** The drawing's fields become the content of its current version. */
  store(drawing: D): void {
    this.shareContent(drawing, this.current(drawing));
  }

  /** Whether drawing and current version hold the very same content. Only looks. */
  isStored(drawing: D): boolean {
    const version = findVersion(drawing, drawing.currentVersionId) as Fields | undefined;
    return this.rules.every(([field]) => version?.[field] === (drawing as Fields)[field]);
  }

  /** The content of the current version becomes the drawing's fields. */
  load(drawing: D): void {
    const version = this.current(drawing) as Fields;
    // Old files left out lists in versions: the drawing still has them.
    for (const field of this.listFields) version[field] ??= (drawing as Fields)[field];
    this.shareContent(version, drawing);
  }

  private shareContent(from: object, to: object): void {
    const [source, target] = [from as Fields, to as Fields];
    for (const [field, rule] of this.rules) {
      if (rule === "list") source[field] ??= [];
      if (source[field] === undefined) delete target[field];
      else target[field] = source[field];
    }
  }

  // ── Commands ───────────────────────────────────────────────────────────────

  /**
   * Work goes on in a copy of a version, the one that is open if none is named. All that were there
   * stay as they are from now on.
   */
  append(drawing: D, sourceId: Id = drawing.currentVersionId): VersionOf<D> {
    this.store(drawing);
    const source = (findVersion(drawing, sourceId) ?? this.current(drawing)) as Fields;
    const id = makeListId(this.settings.idPrefix, drawing.versions.length);
    const version = newVersion<D>(id, drawing.versions);
    for (const [field, rule] of this.rules) {
      if (rule === "restart" || source[field] === undefined) continue;
      (version as Fields)[field] = copyRecords(source[field]);
    }
    drawing.versions.push(version);
    this.open(drawing, version);
    return version;
  }

  /** False when the drawing has no such version. */
  switchTo(drawing: D, versionId: Id): boolean {
    this.ensure(drawing);
    const version = findVersion(drawing, versionId);
    if (!version) return false;
    if (versionId !== drawing.currentVersionId) this.store(drawing);
    this.open(drawing, version);
    return true;
  }

  private open(drawing: D, version: VersionOf<D>): void {
    // A list that is missing here is empty: that of the version before must not show through.
    if (version.id !== drawing.currentVersionId) {
      for (const field of this.listFields) (version as Fields)[field] ??= [];
    }
    drawing.currentVersionId = version.id;
    this.load(drawing);
  }

  /**
   * Removes a version, but never the last one that is left. After the current version the one before
   * it is current. Viewports pinned to the removed version are left to the caller.
   */
  drop(drawing: D, versionId: Id): boolean {
    this.ensure(drawing);
    const index = drawing.versions.findIndex((version) => version.id === versionId);
    if (index < 0 || drawing.versions.length < 2) return false;
    drawing.versions.splice(index, 1);
    if (drawing.currentVersionId === versionId) {
      this.open(drawing, drawing.versions[Math.max(0, index - 1)] as VersionOf<D>);
    }
    return true;
  }

  // ── Looking only ───────────────────────────────────────────────────────────

  /**
   * The drawing as a view pinned to a version shows it: the drawing itself for its current version,
   * for an unknown one and without a pin; else a new record, to be read only.
   */
  at(drawing: D, versionId: Id | undefined | null): D {
    const version = findVersion(drawing, versionId) as (Fields & VersionRecord) | undefined;
    if (!version || version.id === drawing.currentVersionId) return drawing;
    const shown: Fields = { ...(drawing as Fields), currentVersionId: version.id };
    for (const [field, rule] of this.rules) {
      const value = version[field] ?? (rule === "list" ? [] : undefined);
      if (value === undefined) delete shown[field];
      else shown[field] = value;
    }
    return shown as D;
  }

  /** The drawing as it is worked on: with its last version, whichever is open. */
  inWork(drawing: D): D {
    return this.at(drawing, drawing.versions?.at(-1)?.id);
  }

  /** Whether the current version is the last one: that is worked on, the others are looked at. */
  isLatest(drawing: D): boolean {
    return this.current(drawing) === drawing.versions.at(-1);
  }
}

function newVersion<D extends VersionedDrawing>(id: Id, others: D["versions"]): VersionOf<D> {
  const label = nextNumberedName("Version ", others.map(versionLabel));
  return { id, label, createdAt: Date.now() };
}

// ── One version ──────────────────────────────────────────────────────────────

/** Version ids are unique within their drawing only. */
export function findVersion<D extends VersionedDrawing>(
  drawing: D,
  versionId: Id | undefined | null,
): VersionOf<D> | undefined {
  return drawing.versions?.find((version) => version.id === versionId);
}

/** False for a blank label, or when the drawing has no such version. */
export function relabelVersion(drawing: VersionedDrawing, versionId: Id, label: string): boolean {
  const version = findVersion(drawing, versionId);
  if (!version || label.trim() === "") return false;
  version.label = label.trim();
  return true;
}

/** The pin of a viewport or wall tag lags behind the drawing in work: an update can be offered. */
export function isOlderVersion(
  drawing: VersionedDrawing,
  versionId: Id | undefined | null,
): boolean {
  return Boolean(versionId) && versionId !== drawing.versions.at(-1)?.id;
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
