/** A value from a file or from another page can have any shape. These look before it is read. */

/** Whether a value is a record, and neither null nor a list. */
export function isRecord(value: unknown): value is Record<string, unknown> {
  return typeof value === "object" && value !== null && !Array.isArray(value);
}

/** The record, or one without fields in the place of anything else. */
export function recordOf(value: unknown): Record<string, unknown> {
  return isRecord(value) ? value : {};
}

/** Every record also has a "constructor": only what was put into it counts. */
export function ownEntry<Value>(
  entries: Readonly<Record<string, Value>> | undefined,
  key: string,
): Value | undefined {
  return entries && Object.hasOwn(entries, key) ? entries[key] : undefined;
}

/**
 * Projects and libraries nest their records some twelve deep. Reading text has no limit, but copying
 * and writing it have: what opened with more could never be edited or saved.
 */
const DEEPEST_NESTING = 100;

export function canBeWritten(value: unknown, levels = DEEPEST_NESTING): boolean {
  if (typeof value !== "object" || value === null) return true;
  return levels > 0 && Object.values(value).every((part) => canBeWritten(part, levels - 1));
}
