// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { mount } from "../../../../tests/fixtures/mount";
import { useLiftedItems } from "./useLiftedItems";

/**
 * All boxes share y 0 and are 10 wide, so x alone decides which of them overlap.
 */
const item = (id: string, x: number) => ({ id, x, y: 0, w: 10, h: 10 });

test("a room that is dragged takes what stands in it along to the picture above", () => {
  const ids = (items: readonly { id: string }[]) => items.map(({ id }) => id).join(" ");
  function Drawing({ roomX, dragged }: { roomX: number; dragged: boolean }) {
    // Order counts: the floor overlaps the room too, but comes before it in the list and so stays
    // still.
    const items = [item("floor", 0), item("room", roomX), item("table", 5), item("hall", 40)];
    const { still, lifted } = useLiftedItems(items, dragged ? ["room"] : null);
    return `${ids(still)} | ${ids(lifted)}`;
  }
  const shown = () => document.body.textContent;
  const { redraw } = mount(<Drawing roomX={0} dragged={false} />);
  expect(shown()).toBe("floor room table hall | ");
  // The same ones until the drag ends, wherever it leads: nothing jumps from one to the other.
  for (const roomX of [0, 38]) {
    // At 38 the room spans 38 to 48 and overlaps the hall at 40, which still stays behind: the
    // lifted ids are fixed when the drag begins.
    redraw(<Drawing roomX={roomX} dragged />);
    expect(shown()).toBe("floor hall | room table");
  }
  redraw(<Drawing roomX={38} dragged={false} />);
  expect(shown()).toBe("floor room table hall | ");
});
