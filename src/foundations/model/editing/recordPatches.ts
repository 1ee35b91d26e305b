/**
 * Gives a record the values of a patch; a field that the patch names without a value is removed.
 * False when the record had all of them already, so that the edit needs no undo step.
 */
export function patchRecord<T extends object>(record: T, patch: Partial<T>): boolean {
  const changed = (Object.keys(patch) as (keyof T)[]).filter((key) => record[key] !== patch[key]);
  for (const key of changed) {
    const value = patch[key];
    if (value === undefined) delete record[key];
    else record[key] = value as T[typeof key];
  }
  return changed.length > 0;
}
