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

/**
 * The keys that a table gives one of these uses. Written over all keys of a record, such a table can't
 * miss a new field.
 */
export function keysFor<Table extends Record<string, string>, Use extends string>(
  table: Table,
  ...uses: Use[]
): { [Key in keyof Table]: Table[Key] extends Use ? Key : never }[keyof Table][] {
  const keys = Object.keys(table) as (keyof Table)[];
  return keys.filter((key) => (uses as unknown[]).includes(table[key])) as never;
}
