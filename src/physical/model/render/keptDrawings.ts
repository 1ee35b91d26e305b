import { keepValues } from "../../../foundations/model/editing/keptValues";
import { hasSameFields } from "../../../foundations/model/editing/recordCopies";

/**
 * Keeps the drawings of components or connections. As long as nothing about one has changed its
 * drawing stays the very same record, with the same shapes, and views pass over it.
 *
 * An edit changes its copy of a record in place, perhaps after that was drawn. So a drawing belongs
 * to the fields that the record had, not to the record alone.
 */
export function keepDrawings<Item extends object, Drawing>() {
  const keep = keepValues<Drawing>();
  const fieldsOf = new WeakMap<Item, Item>();

  function drawnFields(item: Item): Item {
    const known = fieldsOf.get(item);
    if (known && hasSameFields(known, item)) return known;
    const fields = { ...item };
    fieldsOf.set(item, fields);
    return fields;
  }

  return (item: Item, by: { key: string; inputs: readonly unknown[] }, draw: () => Drawing) =>
    keep(drawnFields(item), by, draw);
}
