/*
 * Checks the names derived for products and devices, the search over them and the folder tree.
 * Most cases vary one product that stores neither manufacturer nor model, so both have to be
 * worked out from its display name and category. The search is tried on a small list with
 * deliberate ties and then on the whole built-in catalogue.
 */
import { describe, expect, test } from "vitest";
import type { Product, SchematicDevice } from "../../foundations/model/scene";
import {
  deviceLibraryFields,
  deviceNameParts,
  productCategoryTree,
  productManufacturer,
  productModel,
  searchProducts,
} from "./productNames";
import { builtInProducts } from "./products";

/**
 * Video / Displays has a folder for the type, so the manufacturer is the fourth name of this
 * category, not the third.
 */
const acme: Product = {
  id: "acme-x100",
  displayName: "Acme X-100",
  category: ["Video", "Displays", "Large Format", "Acme"],
  role: "display",
  ports: [],
};
const device: SchematicDevice = {
  id: "sch-1",
  productId: acme.id,
  role: "display",
  label: "Acme X-100",
  position: { x: 0, y: 0 },
  ports: [],
};

// "AcmeBox" stays whole because the manufacturer counts as a prefix only with a blank behind it.
// ["Audio"] has no third name, which leaves the manufacturer empty and the model equal to the
// display name.
test.each([
  ["Acme X-100", ["Video", "Displays", "Large Format", "Acme"], "Acme", "X-100"],
  ["Acme X-100", ["Audio", "Amplifiers", "Acme"], "Acme", "X-100"],
  ["AcmeBox", ["Audio", "Amplifiers", "Acme"], "Acme", "AcmeBox"],
  ["Box", ["Audio"], "", "Box"],
])("%s in %j has a manufacturer and a model", (displayName, category, manufacturer, model) => {
  const product = { ...acme, displayName, category };
  expect([productManufacturer(product), productModel(product)]).toEqual([manufacturer, model]);
});

// A part number or manufacturer on the device, even an empty one, makes the full name the two
// parts joined: "Lobby" gives way to "Acme X-200". With a label alone, the full name is that
// label, without the manufacturer.
test.each<[string, Partial<SchematicDevice>, string, string, string]>([
  ["its product's names", {}, "Acme", "X-100", "Acme X-100"],
  ["its label", { label: "Lobby" }, "Acme", "Lobby", "Lobby"],
  ["its own part number", { label: "Lobby", partNumber: "X-200" }, "Acme", "X-200", "Acme X-200"],
  ["no manufacturer once that was emptied", { manufacturer: "" }, "", "X-100", "X-100"],
])("a device shows %s", (_shown, changes, manufacturer, model, full) => {
  expect(deviceNameParts({ ...device, ...changes }, acme)).toEqual({ manufacturer, model, full });
});

// The label equals the product's display name, so the model comes from the product, while the full
// name stays as labelled.
test("a device whose name says what it is shows the part number of its product", () => {
  const product = { ...acme, displayName: "Acme Ceiling Speaker", model: "CS-40" };
  const { model, full } = deviceNameParts({ ...device, label: product.displayName }, product);
  expect([model, full]).toEqual(["CS-40", "Acme Ceiling Speaker"]);
});

// The product is passed in all the same; the id "blank" alone makes its manufacturer and folders
// count for nothing.
test("a device drawn by hand has no folder to be saved in", () => {
  const fields = deviceLibraryFields({ ...device, productId: "blank", label: "Box" }, acme);
  expect(fields).toEqual({ name: "Box", manufacturer: "", category: "", subcategory: "" });
});

describe("search", () => {
  // "b" stands before "a" and both are called Mixer, so a search for "mixer" shows that the id
  // settles a tie, not the order of the list.
  const products: Product[] = [
    acme,
    { ...acme, id: "b", displayName: "Mixer", model: "DSP-1", description: "Eight faders" },
    { ...acme, id: "a", displayName: "Mixer", model: "DSP-2" },
    { ...acme, id: "c", displayName: "Router Eight", model: "R-8" },
    { ...acme, id: "d", displayName: "M4", model: "M4", role: "network" },
  ];
  // Words may come in any order and case and from different fields, but each must be found: "mixer
  // toaster" gives nothing. A blank query gives nothing either, rather than everything.
  test.each([
    ["dsp1", ["b"]],
    ["FADERS mixer", ["b"]],
    ["mixer", ["a", "b"]],
    // Named so before mentioned so.
    ["eight", ["c", "b"]],
    ["x 100 displays", ["acme-x100"]],
    // By its kind, though neither name nor folder says so.
    ["network switch", ["d"]],
    ["   ", []],
    ["mixer toaster", []],
  ])("for %j", (query, ids) => {
    expect(searchProducts(products, query).map(({ id }) => id)).toEqual(ids);
  });
});

test.each<[string, (manufacturer: string, model: string) => string]>([
  ["model", (_manufacturer, model) => model],
  ["manufacturer and model", (manufacturer, model) => `${manufacturer} ${model}`],
  [
    "model and manufacturer without hyphens",
    (manufacturer, model) => `${model} ${manufacturer}`.replace(/-/g, " "),
  ],
  ["model without blanks", (_manufacturer, model) => model.replace(/[\s-]/g, "").toLowerCase()],
])("every device of the catalogue is the first for its %s", (_typed, queryFor) => {
  // Collects each query that puts another product first, so a failure lists them all with the name
  // that won. The comparison is by identity, since the search returns the very objects it was
  // given.
  const misled = builtInProducts.flatMap((product) => {
    const query = queryFor(productManufacturer(product), productModel(product));
    const [first] = searchProducts(builtInProducts, query);
    return first === product ? [] : `${query}: ${first?.displayName}`;
  });
  expect(misled).toEqual([]);
});

test("the folder tree puts products beside subfolders, and those without a folder in Other", () => {
  // The cast restores the length of three, which map does not keep in its type.
  const [audio, mixers, none] = [["Audio"], ["Audio", "Mixers"], []].map((category, i) => ({
    ...acme,
    id: String(i),
    category,
  })) as [Product, Product, Product];
  // The input runs against the expected order. "Mixers" creates the Audio folder before Audio's
  // own product arrives, so that product must join the existing folder.
  expect(productCategoryTree([none, mixers, audio])).toEqual([
    {
      name: "Audio",
      products: [audio],
      children: [{ name: "Mixers", products: [mixers], children: [] }],
    },
    { name: "Other", products: [none], children: [] },
  ]);
});
