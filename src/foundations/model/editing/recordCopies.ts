/**
 * Values that no edit changes in place: an edit puts a new one there instead. All copies hold the
 * very same ones, so a background of many megabytes stands in memory once. Pictures are texts,
 * which the language shares by itself.
 */
const sharedKeys: ReadonlySet<string> = new Set(["pdfVector", "vectors", "template"]);

/**
 * A deep copy of project records. What was reachable twice is still one record in the copy.
 * `copies` joins several calls: records that they share stay shared.
 */
export function copyRecords<T>(source: T, copies = new Map<object, object>()): T {
  return typeof source === "object" && source !== null ? copyGraph(source, copies) : source;
}

/** Runs for the whole project on every edit, hence the plain loops. */
function copyGraph<T extends object>(source: T, copies: Map<object, object>): T {
  const known = copies.get(source);
  if (known) return known as T;
  if (Array.isArray(source)) {
    const list: unknown[] = source.slice();
    copies.set(source, list);
    for (let i = 0; i < list.length; i++) {
      const item = list[i];
      if (typeof item === "object" && item !== null) list[i] = copyGraph(item, copies);
    }
    return list as T;
  }
  // The spread also copies a key named "__proto__", which a project file may hold, as a plain key.
  const copy = { ...source } as Record<string, unknown>;
  copies.set(source, copy);
  for (const key in copy) {
    const value = copy[key];
    if (typeof value !== "object" || value === null || sharedKeys.has(key)) continue;
    copy[key] = copyGraph(value, copies);
  }
  return copy as T;
}
