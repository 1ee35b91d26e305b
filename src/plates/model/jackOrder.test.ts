/*
 * Checks the order in which a plate's jacks are listed: the automatic one, the user's own, and the
 * move that turns the first into the second.
 */
import { expect, test } from "vitest";
import type { WallplateConnection } from "../../foundations/model/scene";
import { moveConnectorInOrder, plateConnectorOrder } from "./jackOrder";
import { newWallplate } from "./plateVersions";

const insert = (id: string, face: string, fields: Partial<WallplateConnection> = {}) => ({
  id,
  name: id,
  face,
  signal: face === "nl4" ? "speaker" : "audio",
  format: face === "nl4" ? "speaker" : "analog-audio",
  x: 1,
  y: 1,
  ...fields,
});

const orderOf = (connections: WallplateConnection[], connectorOrder?: string[]) =>
  plateConnectorOrder({ connections, connectorOrder }).map(({ id }) => id);

test("without an order of their own, jacks go by signal, then by name", () => {
  // The heights work against the expected order: the speaker stands highest, yet comes last. "Mic
  // 2" goes before "Mic 10" by number, and a name of blanks counts as none.
  const order = orderOf([
    insert("speaker", "nl4", { y: 0 }),
    insert("unnamed", "xlr-3-female", { name: " ", y: 1 }),
    insert("ten", "xlr-3-female", { name: "Mic 10", y: 2 }),
    insert("two", "xlr-3-female", { name: "Mic 2", y: 3 }),
    insert("switch", "decora"),
  ]);
  expect(order).toEqual(["two", "ten", "unnamed", "speaker"]);
});

test("a new jack joins its kind in the user's order", () => {
  const [a, b] = [insert("a", "xlr-3-female"), insert("b", "nl4")];
  // "gone" has no insert and the second "b" is already placed, so both are skipped; c then goes
  // behind b, the last of its kind.
  expect(orderOf([a, b, insert("c", "nl4")], ["b", "gone", "a", "b"])).toEqual(["b", "c", "a"]);
  // Here c shares its format with a but not its connector, so it is a kind of its own and goes
  // last.
  expect(orderOf([a, b, insert("c", "rca")], ["b", "a"])).toEqual(["b", "a", "c"]);
});

test("a jack moves to the end at most, and not onto its own place", () => {
  const plate = newWallplate("wp");
  plate.connections.push(insert("a", "rca"), insert("b", "rca"), insert("c", "rca"));
  expect(moveConnectorInOrder(plate, "a", 0)).toBe(false);
  expect(plate.connectorOrder).toBeUndefined();
  // 99 is clamped to 2, the last index: with a taken out, [b, c] gets it back at the end.
  expect(moveConnectorInOrder(plate, "a", 99)).toBe(true);
  expect(plate.connectorOrder).toEqual(["b", "c", "a"]);
});
