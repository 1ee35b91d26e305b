import { describe, expect, test } from "vitest";
import type { SchematicDevice, SchematicDocument } from "../scene";
import {
  appendVersion,
  drawingAtVersion,
  dropVersion,
  ensureVersions,
  isOtherVersion,
  loadVersion,
  shortVersionLabel,
  switchVersion,
  type VersionSettings,
} from "./versions";

const settings: VersionSettings<SchematicDocument> = {
  idPrefix: "schemver",
  firstVersionId: () => "schemver-1",
  content: {
    devices: "list",
    links: "list",
    annotations: "list",
    cableLabelPlacement: "value",
    drawOrder: "restart",
  },
};

const device = (label: string) => ({ id: "sch-1", label }) as SchematicDevice;

/** A page as a file of an early release holds it. */
function pageWithoutVersions(): SchematicDocument {
  const page = { id: "schem-1", name: "Stage", devices: [device("Mixer")], drawOrder: ["sch-1"] };
  return page as unknown as SchematicDocument;
}

describe("versions of a drawing", () => {
  test("an old page gets a first version that holds its very lists", () => {
    const page = pageWithoutVersions();
    ensureVersions(page, settings);
    expect(page.versions).toMatchObject([{ id: "schemver-1", label: "Version 1" }]);
    expect(page.versions[0]?.devices).toBe(page.devices);
    expect(page.annotations).toEqual([]);
    expect("cableLabelPlacement" in page).toBe(false);
  });

  test("edits after a new version leave the old one alone, and switching brings each back", () => {
    const page = pageWithoutVersions();
    const second = appendVersion(page, settings);
    expect(second.label).toBe("Version 2");
    expect(page.drawOrder).toBeUndefined();
    // One edit in place, one by a new list that nobody has stored yet.
    (page.devices[0] as SchematicDevice).label = "Amplifier";
    page.devices = [...page.devices, device("Speaker")];

    expect(switchVersion(page, "schemver-1", settings)).toBe(true);
    expect(page.devices.map(({ label }) => label)).toEqual(["Mixer"]);
    expect(page.drawOrder).toEqual(["sch-1"]);
    expect(switchVersion(page, second.id, settings)).toBe(true);
    expect(page.devices.map(({ label }) => label)).toEqual(["Amplifier", "Speaker"]);
    expect(switchVersion(page, "schemver-9", settings)).toBe(false);
  });

  test("a version saved without a list does not show that of the version before", () => {
    const page = pageWithoutVersions();
    appendVersion(page, settings);
    delete (page.versions[0] as Partial<SchematicDocument>).annotations;
    page.annotations.push({ id: "mann-1" } as SchematicDocument["annotations"][number]);
    switchVersion(page, "schemver-1", settings);
    expect(page.annotations).toEqual([]);
  });

  test("a list missing in the current version of a file is taken from the drawing", () => {
    const page = pageWithoutVersions();
    ensureVersions(page, settings);
    delete (page.versions[0] as Partial<SchematicDocument>).devices;
    loadVersion(page, settings);
    expect(page.devices).toHaveLength(1);
  });

  test.each([
    ["the current one", 1, 1, 0],
    ["the current first one", 0, 0, 1],
    ["another one", 2, 0, 0],
  ])("after dropping %s the right version is shown", (_, dropped, current, shown) => {
    const page = pageWithoutVersions();
    appendVersion(page, settings);
    appendVersion(page, settings);
    const ids = page.versions.map(({ id }) => id);
    page.versions.forEach((version, i) => {
      version.devices = [device(`in version ${i}`)];
    });
    loadVersion(page, settings);
    switchVersion(page, ids[current] as string, settings);
    expect(dropVersion(page, ids[dropped] as string, settings)).toBe(true);
    expect(page.currentVersionId).toBe(ids[shown]);
    expect(page.devices[0]?.label).toBe(`in version ${shown}`);
  });

  test("the last version cannot be dropped", () => {
    const page = pageWithoutVersions();
    expect(dropVersion(page, "schemver-1", settings)).toBe(false);
  });

  test("a pinned view keeps showing its version and learns that there is a newer one", () => {
    const page = pageWithoutVersions();
    const second = appendVersion(page, settings);
    (page.devices[0] as SchematicDevice).label = "Amplifier";
    expect(drawingAtVersion(page, "schemver-1", settings).devices[0]?.label).toBe("Mixer");
    expect(drawingAtVersion(page, second.id, settings)).toBe(page);
    expect(isOtherVersion(page, "schemver-1")).toBe(true);
    expect(isOtherVersion(page, undefined)).toBe(false);
  });
});

test.each([
  ["version  12", 0, "v12"],
  ["Draft", 0, "Draft"],
  ["Second floor", 1, "v2"],
  [" ", 4, "v5"],
])("label %s at place %i is short as %s", (label, index, short) => {
  expect(shortVersionLabel({ label }, index, 6)).toBe(short);
});
