/*
 * Pins down how a product id is resolved, chosen and renamed, and how a device and its product are
 * made from each other. The lookups take the project's products as an argument and read the user's
 * libraries from a shared state, which a test fills through setLibraryState. The later groups pass
 * plain devices and ports to the conversion functions and compare whole results, so a changed
 * default shows up here.
 */
import { afterEach, describe, expect, test } from "vitest";
import type { Product, SchematicDevice } from "../../foundations/model/scene";
import { emptyLibraryState, libraryState, setLibraryState } from "../services/libraryState";
import {
  normalizeDeviceProductRef,
  productFromDevice,
  productInstancePorts,
  productPortsFromDevice,
} from "./deviceProducts";
import { newLibraryFile } from "./libraryFile";
import { productToLibraryItem } from "./libraryItems";
import { getProduct, isCustomProductId, newProductId } from "./productLookup";

const product = (id: string, displayName: string): Product => ({
  id,
  displayName,
  category: ["Audio"],
  role: "dsp",
  ports: [],
});

const device: SchematicDevice = {
  id: "sch-1",
  productId: "",
  role: "",
  label: "",
  position: { x: 0, y: 0 },
  ports: [],
};
const jack = { direction: "in", signal: "video", format: "hdmi", name: "HDMI" } as const;

// The library state outlives a test. Left filled, it would take part in later lookups, such as the
// search for a free id.
afterEach(() => setLibraryState(emptyLibraryState()));

describe("a product id", () => {
  test("finds the catalogue first, then the user's libraries, then the project", () => {
    // Both ids also stand in the project below, and the first in the catalogue too, so the name
    // that comes back tells which source won.
    const items = ["crestron-cp4n", "mine"].map((id) =>
      productToLibraryItem(product(id, "Of the user")),
    );
    const document = { ...newLibraryFile("schematic-products", "User products"), items };
    setLibraryState({ libraries: [{ localId: "lib", document }] });
    const project = Object.fromEntries(
      ["crestron-cp4n", "mine", "ours"].map((id) => [id, product(id, "Of the project")]),
    );
    // "constructor" is a key that every plain object inherits. It must find nothing, so the lookup
    // may count only the project's own entries.
    const names = ["crestron-cp4n", "mine", "ours", "nobody's", "constructor"].map(
      (id) => getProduct(id, project, libraryState())?.displayName,
    );
    expect(names).toEqual(["Crestron CP4N", "Of the user", "Of the project", undefined, undefined]);
  });

  test("of an older project still finds its product", () => {
    // The catalogue answers to the older id but returns the product under its present one. The old
    // id therefore counts as built in, and not as one the user may change.
    expect(getProduct("control-crestron-cp4n", undefined, libraryState())?.id).toBe(
      "crestron-cp4n",
    );
    expect(isCustomProductId("control-crestron-cp4n")).toBe(false);
    // The role behind the prefix is renamed first, so the product carries the new role in its id.
    // Ports are numbered by position, p1 to p5; the empty objects fix only their count.
    expect(getProduct("legacy:antenna-distribution", undefined, libraryState())).toMatchObject({
      id: "legacy:distribution",
      displayName: "Distribution (legacy)",
      ports: [{ id: "p1", name: "In" }, {}, {}, {}, { id: "p5", name: "Out 4" }],
    });
    expect(getProduct("legacy:Projector", undefined, libraryState())).toBeUndefined();
  });

  // The second row finds its first choice taken in the project and gets "-2". "?!" leaves no
  // letters for a slug, so the word "product" stands in.
  test.each([
    ["Ceiling Speaker 8 in", [], "custom-ceiling-speaker-8-in"],
    ["Ceiling Speaker 8 in", ["custom-ceiling-speaker-8-in"], "custom-ceiling-speaker-8-in-2"],
    ["?!", [], "custom-product"],
  ])("for a new product named %s is free in the project", (name, taken, id) => {
    const project = Object.fromEntries(taken.map((key) => [key, product(key, name)]));
    const names = { displayName: name, manufacturer: "Acme", partNumber: "X" };
    expect(newProductId(names, project, libraryState())).toBe(id);
  });
});

describe("a device and its product", () => {
  test("share the ids of their jacks, whichever is made from the other", () => {
    // One case each: a plain id, the same id again, a blank inside, and 49 letters behind the
    // device's prefix.
    const ids = ["sch-1-hdmi1", "sch-1-hdmi1", "sch-1-x y", `sch-1-${"a".repeat(49)}`];
    const ports = productPortsFromDevice(
      "sch-1",
      ids.map((id) => ({ ...jack, id })),
    );
    // The prefix "sch-1-" is gone, the double gets "-2", the blank becomes a hyphen, and the long
    // one falls back to its place in the list, p4.
    expect(ports.map(({ id }) => id)).toEqual(["hdmi1", "hdmi1-2", "x-y", "p4"]);

    // The way back goes through another device, so equality holds only if nothing of either
    // device's id stays in the ports.
    const instance = productInstancePorts({ ports }, "sch-2");
    expect(productPortsFromDevice("sch-2", instance)).toEqual(ports);
  });

  test("a nameless device gives a product with a name, a role and a folder", () => {
    expect(productFromDevice(device)).toEqual({
      id: "custom",
      displayName: "Custom product",
      category: ["Custom", "Project"],
      role: "source",
      ports: [],
    });
  });

  test("a product keeps its names when its device has others; a new product has those", () => {
    // ruCount is there to show what a custom product still takes from its base, beside the names
    // that it does not take.
    const base = { ...product("x1", "Stage box"), manufacturer: "Acme", model: "X-1", ruCount: 1 };
    const named = { ...device, productId: "x1", label: "Main DSP", partNumber: "X-2" };
    const names = { displayName: "Stage box", manufacturer: "Acme", model: "X-1" };
    expect(productFromDevice(named, { base })).toMatchObject(names);
    const custom = productFromDevice(named, { base, asCustom: true });
    expect(custom).toMatchObject({ displayName: "Main DSP", ruCount: 1 });
    // The device states no manufacturer of its own, and that of the base must not slip in under
    // the device's new name.
    expect(custom).not.toHaveProperty("manufacturer");
  });

  // Role and product are renamed independently: the last row keeps "dsp" although its product id
  // changes. An unknown role such as "toaster" stays, and its empty product id becomes "custom".
  test.each([
    ["antenna-distribution", "", "distribution", "legacy:distribution"],
    ["toaster", "", "toaster", "custom"],
    ["touchpanel", "touchpanel-crestron-tsw-1070", "touchpanel", "crestron-tsw-1070"],
    ["dsp", "legacy:antenna-splitter-combiner", "dsp", "legacy:splitter-combiner"],
  ])("of an older project with role %s and product %j are renamed", (role, productId, ...now) => {
    const current = normalizeDeviceProductRef({ ...device, role, productId });
    expect([current.role, current.productId]).toEqual(now);
  });
});
