import type { Id, Reopened } from "../scene";
import { makeListId } from "./ids";
import { copyRecords, isSameTree } from "./recordCopies";

/**
 * Every drawing (schematic page, plan, wall elevation, sheet page, wall plate) keeps named
 * versions, and its own fields are the content of the current one. Both hold the very same lists,
 * so an edit of the drawing is at once an edit of its current version. After a list was replaced
 * by a new one, `store` brings them back together.
 *
 * A version that was left never changes: sheets that went out show it. When it comes up again, the
 * project has moved on, and what comes up is fitted to it: a device that is called otherwise by now,
 * an item that hangs on another wall. That is the drawing of today; the version goes on holding
 * what it held, unless the user edits it.
 */
export interface VersionedDrawing {
  id: Id;
  versions: VersionRecord[];
  currentVersionId: Id;
}

type VersionRecord = {
  id: Id;
  label?: string;
  createdAt?: number;
  reopened?: Reopened<object>;
};

type VersionOf<D extends VersionedDrawing> = D["versions"][number];
type ContentField<D extends VersionedDrawing> = Exclude<
  keyof VersionOf<D> & string,
  "id" | "label" | "createdAt" | "reopened" | "elsewhere" | "apart"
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
  /** Whether a drawing that came up as `shown` was edited since; if missing, any difference is an edit. */
  isEdited?(drawing: D, shown: Partial<D>): boolean;
}

/** Puts a drawing whose older version has just come up in step with the project. */
type Fit = () => void;

/** Any record whose fields are read by name. */
type Fields = Record<string, unknown>;

/** What can be done with the versions of one kind of drawing. */
export class DrawingVersions<D extends VersionedDrawing> {
  private readonly rules: readonly [field: string, rule: FieldRule][];
  private readonly listFields: readonly string[];
  /** The items of a drawing. Whatever else it holds is its own alone. */
  private readonly itemFields: readonly string[];

  constructor(private readonly settings: VersionSettings<D>) {
    this.rules = Object.entries<FieldRule>(settings.content);
    this.listFields = this.rules.flatMap(([field, rule]) => (rule === "list" ? field : []));
    this.itemFields = this.rules.flatMap(([field, rule]) =>
      rule === "list" || rule === "aside" ? field : [],
    );
  }

  // ── Keeping drawing and current version one ────────────────────────────────

  /** Gives the drawing a first version when it has none, and a current one that exists. */
  ensure(drawing: D): void {
    if (!drawing.versions?.length) {
      const first = newVersion<D>(this.settings.firstVersionId(drawing), 1);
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

  /** Work goes on in a copy of the current version, which itself stays as it is from now on. */
  append(drawing: D): VersionOf<D> {
    this.store(drawing);
    const previous = this.current(drawing) as Fields;
    const count = drawing.versions.length;
    const version = newVersion<D>(makeListId(this.settings.idPrefix, count), count + 1);
    for (const [field, rule] of this.rules) {
      if (rule === "restart" || previous[field] === undefined) continue;
      (version as Fields)[field] = copyRecords(previous[field]);
    }
    this.leave(drawing);
    drawing.versions.push(version);
    drawing.currentVersionId = version.id;
    this.load(drawing);
    return version;
  }

  /** False when the drawing has no such version. */
  switchTo(drawing: D, versionId: Id, fit?: Fit): boolean {
    this.ensure(drawing);
    const version = findVersion(drawing, versionId);
    if (!version) return false;
    if (versionId !== drawing.currentVersionId) {
      this.store(drawing);
      this.leave(drawing);
      this.open(drawing, version, fit);
    } else {
      this.load(drawing);
    }
    return true;
  }

  private open(drawing: D, version: VersionOf<D>, fit?: Fit): void {
    // A list that is missing here is empty: that of the version before must not show through.
    for (const field of this.listFields) (version as Fields)[field] ??= [];
    drawing.currentVersionId = version.id;
    this.load(drawing);
    if (!fit) return;
    const held = this.copyItems(version);
    fit();
    this.store(drawing);
    // The last version catches up with the project for good.
    if (!this.isLatest(drawing)) {
      version.reopened = { held, shown: this.copyItems(version) };
    }
  }

  /** Whether the current version is one that has come up again, and that nobody has edited since. */
  isOnlyLookedAt(drawing: D): boolean {
    const { reopened } = this.current(drawing);
    return reopened !== undefined && !this.isEdited(drawing, reopened.shown);
  }

  /** What has followed from its coming up is no edit of an older version. */
  noteFollowed(drawing: D): void {
    const version = this.current(drawing);
    if (version.reopened) version.reopened.shown = this.copyItems(version);
  }

  /** From now on an older version holds what it shows. */
  holdAsShown(drawing: D): void {
    const version = this.current(drawing);
    if (!version.reopened) return;
    version.reopened = { held: this.copyItems(version), shown: this.copyItems(version) };
  }

  /** What was only looked at gets back exactly what it held. */
  private leave(drawing: D): void {
    const version = this.current(drawing);
    const { reopened } = version;
    const isLookedAt = this.isOnlyLookedAt(drawing);
    delete version.reopened;
    if (!reopened || !isLookedAt) return;
    for (const field of this.itemFields) {
      const held = (reopened.held as Fields)[field];
      if (held === undefined) delete (version as Fields)[field];
      else (version as Fields)[field] = held;
    }
  }

  /** What comes from another drawing belongs to the last version, whichever is open. */
  openLatest(drawing: D): void {
    const last = drawing.versions?.at(-1);
    if (last) this.switchTo(drawing, last.id);
  }

  /** Whether the current version is the last one: that is worked on, the others are looked at. */
  isLatest(drawing: D): boolean {
    return this.current(drawing) === drawing.versions.at(-1);
  }

  /** The drawing as it is worked on: with its last version, whichever is open. Only looks. */
  inWork(drawing: D): D {
    const last = drawing.versions?.at(-1) as (Fields & VersionRecord) | undefined;
    if (!last || last.id === drawing.currentVersionId) return drawing;
    const content = this.rules.map(([field, rule]) => [
      field,
      last[field] ?? (rule === "list" ? [] : undefined),
    ]);
    return { ...drawing, ...Object.fromEntries(content), currentVersionId: last.id };
  }

  private isEdited(drawing: D, shown: object): boolean {
    if (this.settings.isEdited) return this.settings.isEdited(drawing, shown as Partial<D>);
    const now = drawing as Fields;
    return this.itemFields.some((field) => !isSameTree(now[field], (shown as Fields)[field]));
  }

  private copyItems(version: VersionOf<D>): Fields {
    const items = this.itemFields.map((field) => [field, (version as Fields)[field]] as const);
    return copyRecords(Object.fromEntries(items.filter(([, value]) => value !== undefined)));
  }

  /**
   * Removes a version, but never the last one. After the current version the one before it is
   * current. Viewports pinned to the removed version are left to the caller.
   */
  drop(drawing: D, versionId: Id, fit?: Fit): boolean {
    this.ensure(drawing);
    const index = drawing.versions.findIndex((version) => version.id === versionId);
    if (index < 0 || drawing.versions.length < 2) return false;
    drawing.versions.splice(index, 1);
    if (drawing.currentVersionId === versionId) {
      this.open(drawing, drawing.versions[Math.max(0, index - 1)] as VersionOf<D>, fit);
    }
    return true;
  }

  // ── Looking only ───────────────────────────────────────────────────────────

  /**
   * The drawing as a view pinned to a version shows it: the drawing itself for its current version,
   * for an unknown one and without a pin; else a new record, to be read only.
   */
  at(drawing: D, versionId: Id | undefined | null): D {
    if (!isHeldApart(drawing, versionId)) return drawing;
    const version = findVersion(drawing, versionId) as VersionRecord;
    const held: Fields = { ...version, ...version.reopened?.held };
    const { id, versions, currentVersionId } = drawing;
    const snapshot: Fields = { id, name: (drawing as Fields).name, versions, currentVersionId };
    for (const [field, rule] of this.rules) {
      snapshot[field] = held[field] ?? (rule === "list" ? [] : undefined);
    }
    return snapshot as D;
  }
}

function newVersion<D extends VersionedDrawing>(id: Id, number: number): VersionOf<D> {
  return { id, ...nameOfVersion(number) };
}

function nameOfVersion(number: number) {
  return { label: `Version ${number}`, createdAt: Date.now() };
}

// ── One version ──────────────────────────────────────────────────────────────

/** Version ids are unique within their drawing only. */
export function findVersion<D extends VersionedDrawing>(
  drawing: D,
  versionId: Id | undefined | null,
): VersionOf<D> | undefined {
  return drawing.versions?.find((version) => version.id === versionId);
}

/**
 * Adds what the last version was before an edit, under its name, as a version before it. Work goes on
 * in the last one, as if it had been added now. Gives the id of the other.
 */
export function keepBeforeLast(drawing: VersionedDrawing, former: VersionRecord): Id {
  const count = drawing.versions.length;
  const { reopened, ...content } = copyRecords(former);
  const id = makeListId(former.id.split("-")[0] ?? "", count);
  drawing.versions.splice(-1, 0, { ...content, id });
  Object.assign(drawing.versions.at(-1) ?? {}, nameOfVersion(count + 1));
  return id;
}

/** False for a blank label, or when the drawing has no such version. */
export function relabelVersion(drawing: VersionedDrawing, versionId: Id, label: string): boolean {
  const version = findVersion(drawing, versionId);
  if (!version || label.trim() === "") return false;
  version.label = label.trim();
  return true;
}

/** The pin of a viewport or wall tag lags behind: an update can be offered. */
export function isOtherVersion(
  drawing: VersionedDrawing,
  versionId: Id | undefined | null,
): boolean {
  return Boolean(versionId) && versionId !== drawing.currentVersionId;
}

/** Whether a version holds something else than is drawn now: also an older one that has come up again. */
export function isHeldApart(drawing: VersionedDrawing, versionId: Id | undefined | null): boolean {
  const version = findVersion(drawing, versionId);
  return version !== undefined && (version.id !== drawing.currentVersionId || !!version.reopened);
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
