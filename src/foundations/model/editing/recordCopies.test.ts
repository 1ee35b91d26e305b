/*
 * Checks the cycle that every edit runs through: copy the records, change the copy, then put back
 * the originals of all that stayed the same. The tests compare mostly by identity, because an
 * equal but new record would count as a change, and a list wrongly merged with another would carry
 * later edits into an older version. A table for `isSameTree` closes the file.
 */
import { expect, test } from "vitest";
import { copyRecords, isSameTree, putBackOriginals } from "./recordCopies";

const device = (id: string) => ({ id, label: id, ports: [{ id: `${id}-p1`, name: "In" }] });

/** Two pages; the first one also stands on its own, and each shares its list with its version. */
function project() {
  const page = (...ids: string[]) => {
    const devices = ids.map(device);
    return { devices, versions: [{ devices }] };
  };
  // `active` and `pages[0]` are one record, so the copy must hold it once too.
  const pages = [page("mixer", "amp", "mic"), page("camera")] as const;
  return { active: pages[0], pages };
}
type Project = ReturnType<typeof project>;

function edited(before: Project, edit: (copy: Project) => void): Project {
  // The same map goes to both calls: `putBackOriginals` turns it round to find which original each
  // copy came from.
  const copies = new Map();
  const after = copyRecords(before, copies);
  edit(after);
  putBackOriginals(after, before, copies);
  return after;
}

test("after an edit only what it changed is new, in every place that holds it", () => {
  const before = project();
  const after = edited(before, ({ active }) => {
    const port = active.devices[1]?.ports[0];
    if (port) port.name = "Out";
  });
  // The edit must not reach the source, so it still equals a freshly built project.
  expect(before).toEqual(project());
  expect(after.active.devices[1]?.ports[0]?.name).toBe("Out");
  expect(after.pages[0]).toBe(after.active);
  expect(after.active.versions[0]?.devices).toBe(after.active.devices);

  expect(after.active.devices[0]).toBe(before.active.devices[0]);
  expect(after.pages[1]).toBe(before.pages[1]);
});

test("a field that goes while an empty one comes is a change", () => {
  type Item = { id: string; groupId?: string; label?: string };
  const before: { title: Item; devices: Item[] } = {
    title: { id: "title", groupId: "g1" },
    devices: [{ id: "amp", groupId: "g1" }],
  };
  const copies = new Map();
  const after = copyRecords(before, copies);
  // The title is compared by `settle`, the list item by way of `withFormerItems`. Both records
  // still count two keys, so only the check for the key itself tells `label: undefined` from the
  // lost `groupId`.
  for (const item of [after.title, ...after.devices]) {
    delete item.groupId;
    item.label = undefined;
  }
  putBackOriginals(after, before, copies);
  expect(after).toEqual({ title: { id: "title" }, devices: [{ id: "amp" }] });
});

test("what remains of a shorter list stays the same", () => {
  const before = project();
  const after = edited(before, ({ active }) => {
    // The filter makes a list that has no original. Its items are matched by id with the list that
    // stood there before, so "amp" is found although it moved from place 1 to 0.
    active.devices = active.devices.filter(({ id }) => id !== "mixer");
  });
  expect(after.active.devices).toHaveLength(2);
  expect(after.active.devices[0]).toBe(before.active.devices[1]);
});

test("a copied list stays apart from the list that it equals", () => {
  const withVersion = edited(project(), ({ active }) => {
    // Copied without the shared map, this list has no original and must stay separate from the
    // equal one in the first version. Otherwise the pops below would shorten both.
    active.devices = copyRecords(active.devices);
    active.versions.push({ devices: active.devices });
  });
  const after = edited(withVersion, ({ active }) => {
    for (const { ports } of active.devices) ports.pop();
    active.devices.pop();
  });
  const [older, current] = after.active.versions;
  expect(older?.devices).toEqual(["mixer", "amp", "mic"].map(device));
  expect(current?.devices).toBe(after.active.devices);
});

// Two empty fields of different names are not the same, and a set needs its members compared,
// since it has no keys that would tell it from `{}`.
test.each([
  [Number.NaN, Number.NaN, true],
  [[], {}, false],
  [{ a: 1, b: [2] }, { b: [2], a: 1 }, true],
  [{ a: undefined }, { b: undefined }, false],
  [[1, 2], [1], false],
  [null, {}, false],
  [new Set(["a", "b"]), new Set(["b", "a"]), true],
  [new Set(["a"]), new Set(["b"]), false],
  [new Set(), {}, false],
])("isSameTree of %j and %j", (a, b, equal) => {
  expect(isSameTree(a, b)).toBe(equal);
});
