/*
 * Lays out catalogue pages for five pairs of room and column gap and expects no unreadable wires;
 * the count of six keeps a name without matches from passing.
 */
import { expect, test } from "vitest";
import { cataloguePages } from "./cataloguePages";
import { pageFaults } from "./readableWires";

test.each([
  ["boardroom", 84],
  ["boardroom", 112],
  ["boardroom", 224],
  ["hall", 168],
  ["hall", 280],
])("every wire of a %s with columns %i apart can be read", (room, columnGap) => {
  const pages = cataloguePages().filter(({ name }) =>
    name.startsWith(`${room}, columns ${columnGap}`),
  );
  expect(pages).toHaveLength(6);
  for (const page of pages) {
    // Crossings may occur: toMatchObject ignores fields not named here.
    const faults = { shared: 0, silent: 0, covered: 0, throughFlags: 0, withoutHop: 0 };
    expect(pageFaults(page), page.name).toMatchObject(faults);
  }
});
