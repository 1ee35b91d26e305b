/*
 * Follows a drawing through the life of its versions: a first one is made for an old page, others
 * are appended, switched to, looked at and dropped. The page itself carries the content of its
 * current version, so most tests change the page or a stored version and then check what a switch,
 * load or drop leaves on the page. One `DrawingVersions` serves all tests, while each test builds
 * its own page, since the methods change the page in place.
 */
import { describe, expect, test } from "vitest";
import type { SchematicDevice, SchematicDocument } from "../scene";
import { DrawingVersions, isOlderVersion, shortVersionLabel } from "./versions";

const versions = new DrawingVersions<SchematicDocument>({
  idPrefix: "schemver",
  // A fixed id lets the tests name the first version; the ids of later ones are read from the
  // result of `append` or from the page.
  firstVersionId: () => "schemver-1",
  content: {
    devices: "list",
    links: "list",
    annotations: "list",
    cableLabelPlacement: "value",
    drawOrder: "restart",
  },
});

const device = (label: string) => ({ id: "sch-1", label }) as SchematicDevice;

/** A page as a file of an early release holds it. */
function pageWithoutVersions(): SchematicDocument {
  const page = { id: "schem-1", name: "Stage", devices: [device("Mixer")], drawOrder: ["sch-1"] };
  return page as unknown as SchematicDocument;
}

describe("versions of a drawing", () => {
  test("an old page gets a first version that holds its very lists", () => {
    const page = pageWithoutVersions();
    versions.ensure(page);
    expect(page.versions).toMatchObject([{ id: "schemver-1", label: "Version 1" }]);
    // Identity matters here: an edit in place on the page must also reach its current version.
    expect(page.versions[0]?.devices).toBe(page.devices);
    expect(page.annotations).toEqual([]);
    // A missing list becomes empty, but a missing value stays absent; `in` would also notice a key
    // set to undefined.
    expect("cableLabelPlacement" in page).toBe(false);
  });

  test("edits after a new version leave the old one alone, and switching brings each back", () => {
    const page = pageWithoutVersions();
    // No `ensure` comes before this, yet the new version is the second: `append` must first give
    // the old page its "Version 1".
    const second = versions.append(page);
    expect(second.label).toBe("Version 2");
    expect(page.drawOrder).toBeUndefined();
    // One edit in place, one by a new list that nobody has stored yet.
    (page.devices[0] as SchematicDevice).label = "Amplifier";
    page.devices = [...page.devices, device("Speaker")];

    // Switching has to store the page's new list in the version it leaves, or "Speaker" would be
    // gone on the way back.
    expect(versions.switchTo(page, "schemver-1")).toBe(true);
    expect(page.devices.map(({ label }) => label)).toEqual(["Mixer"]);
    expect(page.drawOrder).toEqual(["sch-1"]);
    expect(versions.switchTo(page, second.id)).toBe(true);
    expect(page.devices.map(({ label }) => label)).toEqual(["Amplifier", "Speaker"]);
    expect(versions.switchTo(page, "schemver-9")).toBe(false);
  });

  test("a version saved without a list does not show that of the version before", () => {
    const page = pageWithoutVersions();
    versions.append(page);
    delete (page.versions[0] as Partial<SchematicDocument>).annotations;
    // This goes to the second version, which is current; the first must then show an empty list,
    // not this one.
    page.annotations.push({ id: "mann-1" } as SchematicDocument["annotations"][number]);
    versions.switchTo(page, "schemver-1");
    expect(page.annotations).toEqual([]);
  });

  test("a list missing in the current version of a file is taken from the drawing", () => {
    const page = pageWithoutVersions();
    versions.ensure(page);
    delete (page.versions[0] as Partial<SchematicDocument>).devices;
    versions.load(page);
    expect(page.devices).toHaveLength(1);
  });

  // The numbers are places in the list of three versions: the one dropped, the one current before
  // that, and the one shown after. Dropping the current version shows the one before it, or the
  // next if it was the first.
  test.each([
    ["the current one", 1, 1, 0],
    ["the current first one", 0, 0, 1],
    ["another one", 2, 0, 0],
  ])("after dropping %s the right version is shown", (_, dropped, current, shown) => {
    const page = pageWithoutVersions();
    versions.append(page);
    versions.append(page);
    // Taken before the drop, so that a place still means the same version once the list is
    // shorter.
    const ids = page.versions.map(({ id }) => id);
    page.versions.forEach((version, i) => {
      version.devices = [device(`in version ${i}`)];
    });
    // Brings the current version's new list onto the page; otherwise the switch below would store
    // the page's old list over it.
    versions.load(page);
    versions.switchTo(page, ids[current] as string);
    expect(versions.drop(page, ids[dropped] as string)).toBe(true);
    expect(page.currentVersionId).toBe(ids[shown]);
    expect(page.devices[0]?.label).toBe(`in version ${shown}`);
  });

  test("no new version takes the name of another after one was dropped", () => {
    const page = pageWithoutVersions();
    const second = versions.append(page);
    versions.append(page);
    versions.drop(page, second.id);
    // Two versions are left here, so counting them would give "Version 3" a second time.
    versions.append(page);
    const labels = page.versions.map(({ label }) => label);
    expect(labels).toEqual(["Version 1", "Version 3", "Version 4"]);
  });

  test("the last version cannot be dropped", () => {
    const page = pageWithoutVersions();
    expect(versions.drop(page, "schemver-1")).toBe(false);
  });

  test("a pinned view keeps showing its version and learns that there is a newer one", () => {
    const page = pageWithoutVersions();
    const second = versions.append(page);
    (page.devices[0] as SchematicDevice).label = "Amplifier";
    expect(versions.at(page, "schemver-1").devices[0]?.label).toBe("Mixer");
    // For the current version the page itself is returned, not a copy.
    expect(versions.at(page, second.id)).toBe(page);
    expect(isOlderVersion(page, "schemver-1")).toBe(true);
    expect(isOlderVersion(page, undefined)).toBe(false);
  });
});

// A label of "version" and a number shrinks to that number. A blank or too long one gives way to
// its place counted from one, so index 4 becomes "v5".
test.each([
  ["version  12", 0, "v12"],
  ["Draft", 0, "Draft"],
  ["Second floor", 1, "v2"],
  [" ", 4, "v5"],
])("label %s at place %i is short as %s", (label, index, short) => {
  expect(shortVersionLabel({ label }, index, 6)).toBe(short);
});
