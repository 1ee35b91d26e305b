/**
 * Values that no edit changes in place: an edit puts a new one there instead. All copies hold the
 * very same ones, so a background of many megabytes stands in memory once. Pictures are texts,
 * which the language shares by itself.
 */
const sharedKeys: ReadonlySet<string> = new Set(["pdfVector", "vectors", "template"]);

/**
 * Lists that hold nearly all records of a project. A drawing and its current version share such a
 * list, but its items are reached only by way of it. So they are copied and compared without being
 * looked up, which would take most of the time of every edit.
 */
const itemLists: ReadonlySet<string> = new Set([
  "annotations",
  "components",
  "connections",
  "devices",
  "links",
  "ports",
  "revisions",
  "tables",
  "tags",
  "viewports",
  "wallTags",
]);

type Fields = Record<string, unknown>;

/** The copy of every record and list met so far, but for what stands inside of items. */
export type Copies = Map<object, object>;

/**
 * A deep copy of project records. What was reachable twice is still one record in the copy.
 * `copies` joins several calls: records that they share stay shared.
 */
export function copyRecords<T>(source: T, copies: Copies = new Map()): T {
  return isObject(source) ? copyGraph(source, copies) : source;
}

/** This and all functions below run over the whole project on every edit: hence the plain loops. */
function copyGraph<T extends object>(source: T, copies: Copies): T {
  const known = copies.get(source);
  if (known) return known as T;
  if (Array.isArray(source)) {
    const list: unknown[] = source.slice();
    copies.set(source, list);
    for (let i = 0; i < list.length; i++) {
      const item = list[i];
      if (isObject(item)) list[i] = copyGraph(item, copies);
    }
    return list as T;
  }
  // The spread also copies a key named "__proto__", which a project file may hold, as a plain key.
  const copy = { ...source } as Fields;
  copies.set(source, copy);
  for (const key in copy) {
    const value = copy[key];
    if (!isObject(value) || sharedKeys.has(key)) continue;
    copy[key] = itemLists.has(key) ? copyItemList(value, copies) : copyGraph(value, copies);
  }
  return copy as T;
}

function copyItemList(list: object, copies: Copies): object {
  const known = copies.get(list);
  if (known) return known;
  const copy = copyTree(list);
  copies.set(list, copy);
  return copy;
}

function copyTree(source: object): object {
  if (Array.isArray(source)) {
    const list: unknown[] = source.slice();
    for (let i = 0; i < list.length; i++) {
      const item = list[i];
      if (isObject(item)) list[i] = copyTree(item);
    }
    return list;
  }
  const copy = { ...source } as Fields;
  for (const key in copy) {
    const value = copy[key];
    if (isObject(value) && !sharedKeys.has(key)) copy[key] = copyTree(value);
  }
  return copy;
}

/**
 * Puts back, inside an edited copy, the originals of all that the edit left as it was. So views
 * redraw only what changed, and a long history takes little memory. `copies` are those that
 * `copyRecords` made for this copy. The outermost record stays the new one in any case.
 */
export function putBackOriginals<T extends object>(edited: T, source: T, copies: Copies): void {
  const originals = new Map<object, object>();
  for (const [original, copy] of copies) originals.set(copy, original);
  /** What stands in the place of each record from now on, wherever it is reached. */
  const settled = new Map<object, object>();

  function settleFields(record: Fields, original: Fields | undefined): void {
    for (const key in record) {
      const value = record[key];
      if (!isObject(value) || sharedKeys.has(key)) continue;
      const kept = settle(value, itemLists.has(key) ? original?.[key] : undefined);
      if (kept !== value) record[key] = kept;
    }
  }

  /** `formerItems` stood where the value stands now, which may be a list that the edit made. */
  function settle(value: object, formerItems: unknown): object {
    const known = settled.get(value);
    if (known) return known;
    const original = originals.get(value);
    let kept = value;
    if (Array.isArray(value) && Array.isArray(formerItems)) {
      kept = withFormerItems(value, (original as unknown[] | undefined) ?? formerItems);
    } else {
      settleFields(value as Fields, original as Fields | undefined);
    }
    // Only the copy of a record may turn into it again. Two records that are merely equal, such as
    // those of an older version and of the current one, must never become one.
    if (original && hasSameFields(kept, original)) kept = original;
    settled.set(value, kept);
    return kept;
  }

  settleFields(edited as Fields, source as Fields);
}

/** The list with the former record in the place of every item that is equal to it. */
function withFormerItems(list: unknown[], former: unknown[]): unknown[] {
  const formerById = new Map(former.map((item) => [idOf(item), item]));
  return list.map((item) => {
    const before = formerById.get(idOf(item));
    return isSameTree(item, before) ? before : item;
  });
}

function idOf(item: unknown): unknown {
  return isObject(item) ? (item as Fields).id : item;
}

/** Whether two values hold the same all the way down; the order of keys and members doesn't matter. */
export function isSameTree(a: unknown, b: unknown): boolean {
  if (a === b) return true;
  if (!isObject(a) || !isObject(b)) return Number.isNaN(a) && Number.isNaN(b);
  // Sets have no keys: without a look at their members all would be equal.
  return a instanceof Set || b instanceof Set ? isSameSet(a, b) : hasSameFields(a, b, isSameTree);
}

function isSameSet(a: unknown, b: unknown): boolean {
  if (!(a instanceof Set && b instanceof Set) || a.size !== b.size) return false;
  return [...a].every((member) => b.has(member));
}

/** Whether two records hold the very same values. */
export function hasSameFields(
  a: object,
  b: object,
  isSame: (a: unknown, b: unknown) => boolean = Object.is,
): boolean {
  if (Array.isArray(a) && Array.isArray(b)) {
    if (a.length !== b.length) return false;
    for (let i = 0; i < a.length; i++) if (!isSame(a[i], b[i])) return false;
    return true;
  }
  if (Array.isArray(a) || Array.isArray(b)) return false;
  let surplusKeys = 0;
  for (const key in a) {
    const value = (a as Fields)[key];
    if (!isSame(value, (b as Fields)[key])) return false;
    // An empty field equals a missing one, and could stand for another field that has gone.
    if (value === undefined && !(key in b)) return false;
    surplusKeys += 1;
  }
  for (const _ in b) surplusKeys -= 1;
  return surplusKeys === 0;
}

function isObject(value: unknown): value is object {
  return typeof value === "object" && value !== null;
}
