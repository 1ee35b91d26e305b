import { isSameTree } from "../../../foundations/model/editing/recordCopies";

/**
 * With every step of a drag a page is laid out anew, but most of it looks as it did before. Such
 * parts stay the same records: whatever hangs on them, from path texts to React's elements, can tell
 * at a glance that it still holds.
 */

/**
 * Answers with the value that it last gave for the owner, as long as the new one is equal. `owner`
 * is a record that lives on while the value may change, such as a wire.
 */
export function keepWhileEqual<Value extends object>(
  isSame: (a: Value, b: Value) => boolean = isSameTree,
) {
  const latest = new WeakMap<object, Value>();
  return (owner: object, value: Value): Value => {
    const known = latest.get(owner);
    if (known && (known === value || isSame(known, value))) return known;
    latest.set(owner, value);
    return value;
  };
}
