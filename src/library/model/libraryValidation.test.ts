/*
 * Exercises reading of library files from raw values and text: which inputs are accepted, which
 * field the first problem names, and what is rewritten on the way in. Small valid fixtures are
 * spread into variants, so that a row differs from good input only in what it tests. Most of the
 * checks go through validateLibrary; those on broken JSON and on the round trip start from text.
 */
import { describe, expect, test } from "vitest";
import librarySchema from "../../../schemas/lmlib-v2.schema.json";
import { defaultConnectors } from "../../signals/model/standards/defaultStandards";
import { newLibraryFile, serializeLibrary } from "./libraryFile";
import { parseLibraryText, validateLibrary } from "./libraryValidation";

const port = {
  id: "lan",
  name: "LAN",
  direction: "bidirectional",
  signal: "network",
  format: "ethernet",
};
const product = {
  id: "acme-x1",
  name: "Acme X-1",
  category: ["Audio", "DSPs"],
  role: "dsp",
  ports: [port],
};
/**
 * The zero width is deliberate: it passes in a library of parts, while a product with widthIn 0 is
 * refused.
 */
const part = { id: "box", name: "Box", kind: "generic", widthIn: 0, depthIn: 2, heightIn: 4 };

const productsFile = (...items: unknown[]) => ({
  ...newLibraryFile("schematic-products", "Delivery"),
  items,
});
const withPort = (changes: object) =>
  productsFile({ ...product, ports: [{ ...port, ...changes }] });

/** The first place at fault is what the user reads. */
function firstField(value: unknown): string | null {
  // Null stands for an accepted file; a refusal that lists no problem gives an empty string, so
  // the two can't be confused.
  const result = validateLibrary(value);
  return result.ok ? null : (result.errors[0]?.field ?? "");
}

describe("a library file", () => {
  // The last cell is the expected field, null for a valid file. The 257 jacks are one above the
  // limit of 256; they share an id, but a list that long skips the renaming and reaches the schema
  // check as it is. The item that is product and part at once sets widthIn to 3, since the part's
  // 0 would be a fault of its own.
  test.each([
    ["an empty library", productsFile(), null],
    ["a jack without connector", withPort({}), null],
    [
      "a caption without connector",
      withPort({ connectorLabel: "Aux" }),
      "items[0].ports[0].connectorLabel",
    ],
    [
      "a caption beside a known connector",
      withPort({ connector: "rj45", connectorLabel: "Aux" }),
      "items[0].ports[0].connectorLabel",
    ],
    [
      "an unknown jack without caption",
      withPort({ connector: "other" }),
      "items[0].ports[0].connectorLabel",
    ],
    ["257 jacks", productsFile({ ...product, ports: Array(257).fill(port) }), "items[0].ports"],
    ["a rack of 59 units", productsFile({ ...product, rackUnits: 59 }), "items[0].rackUnits"],
    ["a product without width", productsFile({ ...product, widthIn: 0 }), "items[0].widthIn"],
    ["an unknown role", productsFile({ ...product, role: "toaster" }), "items[0].role"],
    [
      "an item that is product and part at once",
      productsFile({ ...part, ...product, widthIn: 3 }),
      "items[0]",
    ],
    ["a part among products", productsFile(part), "items[0].category"],
    ["a flat part", { ...newLibraryFile("elevation-parts", "P"), items: [part] }, null],
    ["a number", 5, "(file)"],
  ])("%s", (_name, value, field) => {
    expect(firstField(value)).toBe(field);
  });

  test("that could be read but never be written again is refused", () => {
    // The nesting sits in a field unknown to the schema, so the refusal has to come from the depth
    // check, which runs before all others.
    const deep = JSON.parse(`${"[".repeat(4500)}${"]".repeat(4500)}`);
    expect(firstField(productsFile({ ...product, deep }))).toBe("(file)");
  });

  test("that is no JSON is refused as a whole", () => {
    expect(parseLibraryText("{")).toEqual({
      ok: false,
      errors: [{ field: "(file)", message: "is not valid JSON" }],
    });
  });

  test("keeps unknown fields when it is written and read again", () => {
    const file = { ...productsFile({ ...product, colour: "black" }), origin: "warehouse" };
    const result = parseLibraryText(serializeLibrary(file as never));
    expect(result).toEqual({ ok: true, file });
  });
});

// The folder path takes two steps: "AV over IP" becomes "AVoIP", then "Video" goes in front
// because "AVoIP" would otherwise be at the top.
test("old roles, folder names and text sizes are brought up to date", () => {
  const piece = { id: "p", annotation: { annotationType: "text" }, textSize: "medium" };
  const old = { ...product, role: "antenna-distribution", category: ["AV over IP", "Acme"] };
  const result = validateLibrary(productsFile({ ...old, modulePieces: [piece] }));
  expect(result).toMatchObject({
    ok: true,
    file: {
      items: [
        {
          role: "distribution",
          category: ["Video", "AVoIP", "Acme"],
          modulePieces: [{ textSize: 5.1 }],
        },
      ],
    },
  });
});

// The second "hdmi" becomes "hdmi-3", not "hdmi-2", because a later jack already holds that id and
// keeps it. The repeated id of 80 characters is shortened to 70.
test("jacks that share an id each get their own, and the first of each keeps it", () => {
  const long = "x".repeat(80);
  const ids = ["hdmi", "hdmi", "hdmi-2", "hdmi", long, long];
  const file = productsFile({ ...product, ports: ids.map((id) => ({ ...port, id })) });
  const result = validateLibrary(file);
  const [item] = result.ok ? result.file.items : [];
  expect(item && "ports" in item && item.ports.map(({ id }) => id)).toEqual([
    ...["hdmi", "hdmi-3", "hdmi-2", "hdmi-4", long, "x".repeat(70)],
  ]);
});

// The jack has to pass the check of version 1 as written, and that of version 2 once converted.
test("a file of version 1 is converted", () => {
  const jack = { id: "p1", name: "Port 1", direction: "bidirectional", signal: "network" };
  const file = {
    ...productsFile({
      ...product,
      ports: [{ ...jack, connector: "lan", connectorLabel: "Cat6" }],
    }),
    $schema: "schemas/lmlib-v1.schema.json",
    lmlib: 1,
  };
  const result = validateLibrary(file);
  expect(result).toMatchObject({ ok: true, convertedFromV1: true, file: { lmlib: 2 } });
  expect(result.ok && result.file.items[0]).toMatchObject({
    ports: [{ ...jack, format: "ethernet", connector: "rj45" }],
  });
});

// The comparison includes order, so a connector added to or moved in the standards needs the same
// change in the schema.
test("the schema knows the connectors of the standards, in their order", () => {
  expect(librarySchema.definitions.port.properties.connector.enum).toEqual(
    defaultConnectors.map(({ id }) => id),
  );
});
