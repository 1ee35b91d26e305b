import { beforeEach, expect, test } from "vitest";
import delivery from "../../../tests/fixtures/library-delivery.lmlib.json";
import {
  emptyLibraryState,
  findUserElevationPart,
  setLibraryState,
  userElevationPart,
  userPartItems,
  userProductItems,
  userSchematicProduct,
} from "./libraryState";
import { type DuplicateChoice, duplicateQuestionText, importLibrary } from "./libraryTransfer";

beforeEach(() => setLibraryState(emptyLibraryState()));

const [x1, clamp, note] = delivery.items as [object, object, object];
const fileOf = (...items: unknown[]) => JSON.stringify({ ...delivery, items });

/** Imports into the products panel; the answers are given in turn, and the questions come back. */
async function importWith(text: string, ...answers: DuplicateChoice[]) {
  const questions: string[] = [];
  const ask = async (question: Parameters<typeof duplicateQuestionText>[0]) => {
    questions.push(duplicateQuestionText(question));
    return answers[questions.length - 1] ?? "no";
  };
  const { message } = await importLibrary(text, ask, { shown: "schematic-products" });
  return { message, questions };
}

test("a mixed file lands in the products, on the elevations, or in both", async () => {
  const { message } = await importWith(JSON.stringify(delivery));
  expect(message).toBe(
    "Imported 3 items into the catalog. 1 item has no connectors, so it is in the library on elevations, sections, and plans.",
  );
  expect(userProductItems()).toMatchObject([
    { id: "acme-x1", moduleId: "acme-x1" },
    { id: "acme-note", role: "distribution" },
  ]);
  expect(userPartItems()).toMatchObject([
    { id: "acme-x1", kind: "generic", rackUnits: 1, railSpan: 6, schematicId: "acme-x1" },
    { id: "acme-clamp", category: ["Video", "AVoIP"], model: "Acme Clamp" },
  ]);
});

test("products that are there already are asked about one by one", async () => {
  await importWith(JSON.stringify(delivery));
  const { message, questions } = await importWith(JSON.stringify(delivery), "no", "yes");
  expect(questions).toEqual([
    "1 of 2: Acme X-1 (X-1) is already in the user inventory. Replace that existing item? No leaves it and does not add the duplicate.",
    "2 of 2: Acme Note (Acme Note) is already in the user inventory. Replace that existing item? No leaves it and does not add the duplicate.",
  ]);
  expect(message).toBe(
    "Replaced 2 existing items. 1 item has no connectors, so it is in the library on elevations, sections, and plans.",
  );
  expect(userProductItems()).toHaveLength(2);
  expect(userPartItems()).toHaveLength(2);
});

test.each<[DuplicateChoice, string]>([
  ["skip-all", "Left existing items in place."],
  ["replace-all", "Replaced 2 existing items."],
])("one answer may stand for all later questions: %s", async (answer, expected) => {
  await importWith(fileOf(x1, note));
  const { message, questions } = await importWith(fileOf(x1, note), answer);
  expect(message).toBe(expected);
  expect(questions).toHaveLength(1);
});

test("a part number on several products replaces them all, and each keeps its id", async () => {
  await importWith(fileOf({ ...x1, id: "a", name: "Left" }, { ...x1, id: "b", name: "Right" }));
  const { message, questions } = await importWith(fileOf({ ...x1, id: "c", name: "New" }), "yes");
  expect(questions[0]).toMatch(/^X-1 is already on 2 devices in the user inventory\./);
  expect(message).toBe("Replaced 2 existing items.");
  expect(userProductItems().map(({ id, name }) => [id, name])).toEqual([
    ["a", "New"],
    ["b", "New"],
  ]);
});

test("a jack without connector is named, and nothing changes", async () => {
  const ports = [
    { id: "lan", name: "LAN", direction: "in", signal: "network", format: "ethernet" },
  ];
  const { message } = await importWith(fileOf({ ...x1, ports }, clamp));
  expect(message).toMatch(/^Could not import: items\[0\]\.ports\[0\]\.connector /);
  expect(userProductItems()).toHaveLength(0);
});

test("items of the file never take the place of built-in ones", async () => {
  const id = "crestron-cp4n";
  await importWith(fileOf({ ...x1, id }, { ...clamp, id: "ma-bgr-2527" }));
  expect(userSchematicProduct(`${id}-user`)?.name).toBe("Acme X-1");
  expect(findUserElevationPart("ma-bgr-2527-user")?.model).toBe("Acme Clamp");
});

test("a product with a long name still gets its part", async () => {
  const name = "n".repeat(120);
  const { model: _model, ...nameless } = x1 as { model: string };
  await importWith(fileOf({ ...nameless, name }));
  expect(userElevationPart("acme-x1")).toMatchObject({ name });
  expect(findUserElevationPart("acme-x1")?.model).toBe(name);
});
