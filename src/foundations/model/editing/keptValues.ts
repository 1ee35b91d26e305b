import { hasSameFields } from "./recordCopies";

/** A value is seldom needed in more ways than that; older ones are made again. */
const KEPT_PER_RECORD = 12;

interface KeptValue<Value> {
  inputs: readonly unknown[];
  value: Value;
}

/**
 * Keeps what takes long to make from a record, such as a drawing or a long table. It lives as long
 * as the record, which every edit of it replaces by another one. The key tells values of one record
 * apart; `inputs` are all other things that they are made from.
 */
export function keepValues<Value>() {
  const keptByRecord = new WeakMap<object, Map<string, KeptValue<Value>>>();
  return (
    record: object,
    { key, inputs = [] }: { key: string; inputs?: readonly unknown[] },
    make: () => Value,
  ): Value => {
    const kept = keptByRecord.get(record) ?? new Map<string, KeptValue<Value>>();
    keptByRecord.set(record, kept);
    const latest = kept.get(key);
    if (latest && hasSameFields(latest.inputs, inputs)) return latest.value;

    const value = make();
    kept.delete(key);
    kept.set(key, { inputs, value });
    const [oldest] = kept.keys();
    if (oldest !== undefined && kept.size > KEPT_PER_RECORD) kept.delete(oldest);
    return value;
  };
}

/** For a record that no longer changes: what is made from it is the same value each time. */
export function oncePerRecord<Source extends object, Value>(make: (source: Source) => Value) {
  const made = new WeakMap<Source, Value>();
  return (source: Source): Value => {
    let value = made.get(source);
    if (value === undefined) {
      value = make(source);
      made.set(source, value);
    }
    return value;
  };
}
