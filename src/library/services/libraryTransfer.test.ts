/*
 * Runs library files through the import and checks what is stored, which questions came up and
 * which sentence the user reads. The files are JSON text that fileOf and partsFile build from one
 * fixture, and importWith plays the user's answers. The outcome is read back through products and
 * parts from the state that the services share. Several tests import the same file twice, since
 * the second import must recognise what the first one stored.
 */
import { beforeEach, expect, test } from "vitest";
import delivery from "../../../tests/fixtures/library-delivery.lmlib.json";
import type { Id } from "../../foundations/model/scene";
import { catalogueItems } from "../model/catalogue";
import type { LibraryPartItem } from "../model/libraryFile";
import { parseLibraryText } from "../model/libraryValidation";
import {
  findUserElevationPart,
  ownItems,
  userElevationPart,
  userSchematicProduct,
} from "../model/userLibrary";
import { emptyLibraryState, libraryState, setLibraryState } from "./libraryState";
import {
  type DuplicateChoice,
  duplicateQuestionText,
  exportUserLibrary,
  importLibrary,
} from "./libraryTransfer";
import { addUserElevationPart, linkModuleToProduct } from "./userLibraryEditing";

// The library state lives in a module, so what one test imports would otherwise be the next one's
// existing items and raise questions there.
beforeEach(() => setLibraryState(emptyLibraryState()));

/**
 * A function rather than a value, because setLibraryState puts a new object in place of the old
 * one, and a result kept earlier would not show it.
 */
const products = () => ownItems("schematic-products", libraryState());
const parts = () => ownItems("elevation-parts", libraryState());
const partById = (id?: Id) => userElevationPart(id, libraryState());

/**
 * The fixture's order counts here: the first item has connectors and a size and lands on both
 * sides, the second has no connectors, the third gets no elevation part.
 */
const [x1, clamp, note] = delivery.items as [object, object, object];
const fileOf = (...items: unknown[]) => JSON.stringify({ ...delivery, items });

/** Imports into the products panel; the answers are given in turn, and the questions come back. */
async function importWith(text: string, ...answers: DuplicateChoice[]) {
  const questions: string[] = [];
  const ask = async (question: Parameters<typeof duplicateQuestionText>[0]) => {
    questions.push(duplicateQuestionText(question));
    // The question is already pushed, so the length less one is the index of its answer: the first
    // question takes answers[0]. A question without an answer counts as "no", which leaves the
    // stored item alone.
    return answers[questions.length - 1] ?? "no";
  };
  const { message } = await importLibrary(text, ask, { shown: "schematic-products" });
  return { message, questions };
}

test("a mixed file lands in the products, on the elevations, or in both", async () => {
  const { message } = await importWith(JSON.stringify(delivery));
  // Three items of the file are counted, although four entries are stored: the first makes a
  // product and a part, the other two make one entry each.
  expect(message).toBe(
    "Imported 3 items into the catalog. 1 item has no connectors, so it is in the library on elevations, sections, and plans.",
  );
  expect(products()).toMatchObject([
    { id: "acme-x1", moduleId: "acme-x1" },
    { id: "acme-note", role: "distribution" },
  ]);
  expect(parts()).toMatchObject([
    { id: "acme-x1", kind: "generic", rackUnits: 1, railSpan: 6, schematicId: "acme-x1" },
    { id: "acme-clamp", category: ["Video", "AVoIP"], model: "Acme Clamp" },
  ]);
});

/** As a colleague has described them since */
const newer = delivery.items.map((item) => ({ ...item, description: "With a new fan" }));

test("only products that differ from those of the user are asked about, one by one", async () => {
  await importWith(JSON.stringify(delivery));
  const again = await importWith(JSON.stringify(delivery));
  expect(again).toEqual({ message: "Left existing items in place.", questions: [] });

  // Three items have a new description, yet two questions come: the part without connectors raises
  // none.
  const { message, questions } = await importWith(fileOf(...newer), "no", "yes");
  expect(questions).toEqual([
    "1 of 2: Acme X-1 (X-1) is already in the user inventory. Replace that existing item? No leaves it and does not add the duplicate.",
    "2 of 2: Acme Note (Acme Note) is already in the user inventory. Replace that existing item? No leaves it and does not add the duplicate.",
  ]);
  expect(message).toBe("Replaced 1 existing item.");
  expect(products().map((item) => item.description)).toEqual([undefined, "With a new fan"]);
  expect(parts()).toHaveLength(2);
});

test.each<[DuplicateChoice, string]>([
  ["skip-all", "Imported 1 item into the catalog."],
  ["replace-all", "Imported 1 item into the catalog. Replaced 2 existing items."],
  ["cancel", "Nothing was imported."],
])("one answer may stand for all later questions: %s", async (answer, expected) => {
  await importWith(fileOf(x1, note));
  const before = libraryState();
  const added = { ...note, id: "new", name: "New" };
  // toSpliced gives a copy without the part at index 1, so the file holds one new item and two
  // changed ones. The answer is given for the first changed one and must settle the second as
  // well.
  const { message, questions } = await importWith(fileOf(added, ...newer.toSpliced(1, 1)), answer);
  expect(message).toBe(expected);
  expect(questions).toHaveLength(1);
  // The same object, not just an equal one: a cancelled import must not have called
  // setLibraryState at all.
  if (answer === "cancel") expect(libraryState()).toBe(before);
});

test("variants with one part number each follow their own newer ones", async () => {
  const variants = ["Left", "Right"].map((name) => ({ ...x1, id: name, name }));
  await importWith(fileOf(...variants));
  const [left, right] = variants;
  // Both share a part number, but each is compared with the stored product of its own name. Only
  // Left differs, 14 against 10, so a single question comes and Right stays untouched.
  const { questions } = await importWith(fileOf({ ...left, depthIn: 14 }, right), "yes");
  expect(questions).toHaveLength(1);
  expect(products()).toMatchObject([
    { name: "Left", depthIn: 14 },
    { name: "Right", depthIn: 10 },
  ]);
});

test("a part number on several products replaces them all, and each keeps its id", async () => {
  await importWith(fileOf({ ...x1, id: "a", name: "Left" }, { ...x1, id: "b", name: "Right" }));
  // The name "New" fits neither stored product, so the part number alone decides, and one question
  // covers both. Their ids stay "a" and "b", because parts refer to a product by its id.
  const { message, questions } = await importWith(fileOf({ ...x1, id: "c", name: "New" }), "yes");
  expect(questions[0]).toMatch(/^X-1 is already on 2 devices in the user inventory\./);
  expect(message).toBe("Replaced 2 existing items.");
  expect(products().map(({ id, name }) => [id, name])).toEqual([
    ["a", "New"],
    ["b", "New"],
  ]);
});

test("a file that is refused changes nothing, and the field at fault is named", async () => {
  const { message } = await importWith(fileOf(clamp, { ...x1, role: "toaster" }));
  expect(message).toMatch(/^Could not import: items\[1\]\.role must .*$/);
  expect(products()).toHaveLength(0);
});

test("a file of a newer version says what to do", async () => {
  const { message } = await importWith(JSON.stringify({ ...delivery, lmlib: 3 }));
  expect(message).toBe(
    "Could not import this file: it was saved by a newer version of Lumora. Update Lumora to read it.",
  );
});

test("what was exported can be imported again, the built-in products too", async () => {
  const { text } = exportUserLibrary("schematic-products", catalogueItems);
  expect(await importWith(text)).toMatchObject({ message: expect.stringMatching(/^Imported /) });
});

test("different products of one file with the same id are all kept, and come only once", async () => {
  // Without a model, the three devices differ by name alone while they share one id. With a part
  // for each device and the two plates, eight entries must result, and the same eight after the
  // second import.
  const { model: _model, ...plain } = x1 as { model: string };
  const named = ["Left", "Right", "Middle"].map((name) => ({ ...plain, name }));
  const plates = ["Flat", "Deep"].map((name) => ({ ...clamp, name, model: name }));
  const file = fileOf(...named, ...plates);
  expect((await importWith(file)).message).toMatch(/^Imported 5 items into the catalog\./);
  const names = () => [...products(), ...parts()].map(({ id, name }) => [id, name]);
  const before = names().sort();
  expect(before).toHaveLength(3 + 3 + 2);
  await importWith(file, "replace-all");
  expect(names().sort()).toEqual(before);
});

const drawer = {
  ...{ id: "user-drawer", name: "Drawer", kind: "rackItem", make: "Penn" },
  ...{ widthIn: 19, depthIn: 16, heightIn: 5.25 },
};
const partsFile = (...items: unknown[]) =>
  JSON.stringify({ ...delivery, kind: "elevation-parts", items });

test.each([
  ["another maker", { make: "Adam Hall", heightIn: 3.5 }, ["user-drawer", "user-drawer-2"]],
  ["another name", { name: "Drawer, deep" }, ["user-drawer", "user-drawer-2"]],
])("a colleague's item under the same id: %s", async (_case, changes, ids) => {
  await importWith(partsFile(drawer));
  const file = partsFile({ ...drawer, ...changes });
  // The first pass adds the item under a free id ending in "-2"; the second must find it there and
  // not make another. No question comes, as the user's own drawer counts as a different thing.
  for (let i = 0; i < 2; i++) expect((await importWith(file)).questions).toEqual([]);
  expect(parts().map(({ id }) => id)).toEqual(ids);
  expect(parts().at(-1)).toMatchObject(changes);
});

test.each([
  ["a new library", [], ["user-drawer", "user-drawer-2"]],
  [
    "one with a drawer of its own",
    [{ ...drawer, id: "own", heightIn: 7 }],
    ["own", "user-drawer-2"],
  ],
])("two parts of one file that share a name both come into %s", async (_case, own, ids) => {
  // In the second case the file's first part replaces "own" and takes over that id. The second
  // part has the same name but must come in beside it, not replace it again.
  for (const part of own) addUserElevationPart(part as LibraryPartItem);
  const file = partsFile(drawer, { ...drawer, id: "user-drawer-2", heightIn: 3.5 });
  for (let i = 0; i < 2; i++) await importWith(file, "replace-all");
  expect(parts()).toMatchObject([
    { id: ids[0], heightIn: 5.25 },
    { id: ids[1], heightIn: 3.5 },
  ]);
  expect(parts()).toHaveLength(2);
});

test("what the user has drawn gives way to a colleague's part only when he says so", async () => {
  await importWith(partsFile(drawer));
  const file = partsFile({ ...drawer, heightIn: 5 });
  const question =
    "Drawer is already in the user inventory. Replace that existing item? No leaves it and does not add the duplicate.";
  // The order matters: after "no" the stored height is still 5.25, so the same file asks again,
  // and "yes" then brings 5.
  for (const [answer, heightIn] of [["no", 5.25] as const, ["yes", 5] as const]) {
    expect((await importWith(file, answer)).questions).toEqual([question]);
    expect(parts()).toMatchObject([{ heightIn }]);
  }
});

test("a part that gives way goes on drawing its device, and both have its new depth", async () => {
  await importWith(fileOf(x1));
  await importWith(partsFile(drawer));
  // The file imported next knows nothing of this link. The link must survive the replacement, and
  // the new depth of 9 has to reach the device too.
  linkModuleToProduct({ moduleId: drawer.id, productId: "acme-x1", keepSide: "module" });
  await importWith(partsFile({ ...drawer, depthIn: 9 }), "yes");
  const [part] = parts().filter(({ id }) => id === drawer.id);
  expect(part).toMatchObject({ schematicId: "acme-x1", depthIn: 9 });
  expect(products()).toMatchObject([{ moduleId: drawer.id, depthIn: 9 }]);
});

test("a new device is drawn by the part that the user has for it", async () => {
  // This part has the id, name and maker that the device will come with, so no second part is
  // filed. The device takes the part's depth of 12 instead of its own 10.
  const own = { ...drawer, id: "acme-x1", name: "Acme X-1", make: "Acme", depthIn: 12 };
  await importWith(partsFile(own));
  const { questions } = await importWith(fileOf(x1));
  expect(questions).toEqual([]);
  expect(parts()).toMatchObject([{ ...own, schematicId: "acme-x1" }]);
  expect(products()).toMatchObject([{ moduleId: "acme-x1", depthIn: 12 }]);
});

test("equal parts under other ids are one, unless they were drawn differently", async () => {
  const piece = { id: "p", u: 0, v: 0, w: 9, h: 9, annotation: { annotationType: "rect" } };
  // Widths 30, 30 and 40: the second differs from the first by id alone and is dropped, the third
  // is drawn wider and stays under its own id.
  const lecterns = [30, 30, 40].map((w, i) => ({
    ...{ ...drawer, id: `lectern-${i}`, name: "Lectern", moduleView: "elevation" },
    modulePieces: [{ ...piece, w }],
  }));
  await importWith(partsFile(...lecterns));
  expect(parts().map(({ id }) => id)).toEqual(["lectern-0", "lectern-2"]);
});

/** Without a size, a device is drawn by a part of its own id in no library. */
const port = { ...(x1 as { ports: object[] }).ports[0] };
const box = { id: "box", name: "Box", category: ["Audio"], role: "dsp", ports: [port] };

test.each([
  ["the device first", false],
  ["the part first", true],
])("a device and the part that draws it are linked as they were: %s", async (_case, isTurned) => {
  const files = [
    fileOf({ ...box, moduleId: "face" }),
    partsFile({ ...drawer, id: "face", schematicId: "box" }),
  ];
  // Whichever file comes first names a partner that is not there yet, so the second import must
  // complete the link. The device's depth of 16 then comes from the part.
  for (const file of isTurned ? files.toReversed() : files) await importWith(file);
  expect(products()).toMatchObject([{ id: "box", moduleId: "face", depthIn: 16 }]);
  expect(parts()).toMatchObject([{ id: "face", schematicId: "box" }]);
});

test("an older file, whose devices carry the part that draws them, still opens", async () => {
  const device = { ...box, moduleId: "face" };
  await importWith(fileOf({ ...device, linkedItem: { ...drawer, id: "face" } }));
  expect(products()).toEqual([device]);
});

test("a device and a part don't link to what has the id of their partner here", async () => {
  await importWith(fileOf({ ...box, manufacturer: "Acme", model: "A-1" }));
  await importWith(partsFile({ ...drawer, id: "face", name: "Face" }));
  const own = [...products(), ...parts()];
  // Both ids exist here, but they belong to the user's own device and part. The newcomers get ids
  // ending in "-2" and lose their references, which would otherwise point to the wrong partner.
  await importWith(partsFile({ ...drawer, id: "face", name: "Box front", schematicId: "box" }));
  await importWith(fileOf({ ...box, manufacturer: "Zeta", moduleId: "face" }));
  const [device, theirDevice] = products();
  const [part, theirPart] = parts();
  expect([device, part]).toEqual(own);
  expect([theirDevice?.id, theirDevice?.moduleId]).toEqual(["box-2", undefined]);
  expect([theirPart?.id, theirPart?.schematicId]).toEqual(["face-2", undefined]);
});

test("the body of a product stays with it where another product has their id", async () => {
  await importWith(fileOf({ ...x1, manufacturer: "Zeta", model: "Z-1" }));
  await importWith(fileOf(x1));
  // Gives the second device's part the ids it has in the colleague's file. The import must
  // recognise it as "acme-x1-2", although the other maker's part holds "acme-x1" here.
  const body = {
    ...parts().at(-1),
    id: "acme-x1",
    schematicId: "acme-x1",
  };
  await importWith(partsFile(body));
  expect(parts().map(({ id, make, schematicId }) => [id, make, schematicId])).toEqual([
    ["acme-x1", "Zeta", "acme-x1"],
    ["acme-x1-2", "Acme", "acme-x1-2"],
  ]);
});

test("a device of another maker comes in beside the user's own with its part number", async () => {
  await importWith(fileOf(x1));
  // The part number is the same but for its case, and the other maker keeps the two apart. The
  // "yes" below must find no question to answer.
  const theirs = { ...x1, id: "zeta-x1", name: "Zeta x-1", manufacturer: "Zeta", model: "x-1" };
  const { questions } = await importWith(fileOf(x1, theirs), "yes");
  expect(questions).toEqual([]);
  expect(products()).toMatchObject([{ id: "acme-x1" }, { id: "zeta-x1" }]);
});

test("a replaced device is drawn by the part of its own id; the one drawn for it stays", async () => {
  await importWith(fileOf(x1));
  addUserElevationPart({ ...(drawer as LibraryPartItem), id: "face" });
  linkModuleToProduct({ moduleId: "face", productId: "acme-x1", keepSide: "module" });
  await importWith(fileOf({ ...x1, depthIn: 14 }), "yes");
  expect(products()).toMatchObject([{ moduleId: "acme-x1", depthIn: 14 }]);
  expect(partById("acme-x1")).toMatchObject({ schematicId: "acme-x1", depthIn: 14 });
  // toEqual would fail if a schematicId were left: the part is released from the device and keeps
  // its own depth of 16.
  expect(partById("face")).toEqual({ ...drawer, id: "face" });
});

test("what the user has drawn under the id of a new device stays, and draws it", async () => {
  const annotation = { annotationType: "rect" } as const;
  const faceOf = (w: number) => ({
    moduleView: "elevation" as const,
    modulePieces: [{ id: "p", u: 0, v: 0, w, h: 2, annotation }],
  });
  const own = { ...drawer, id: "acme-x1", name: "Acme X-1", make: "Acme", ...faceOf(30) };
  addUserElevationPart(own as LibraryPartItem);
  await importWith(fileOf({ ...x1, ...faceOf(9.5) }));
  // Both sides come with a drawing, 30 wide here and 9.5 in the file. The stored one stays as it
  // is, sizes included, and gains just the link.
  expect(parts()).toEqual([{ ...own, schematicId: "acme-x1" }]);
});

test("a large file takes not much longer than to check it", async () => {
  const devices = Array.from({ length: 10_000 }, (_, i) => ({
    ...x1,
    ...{ id: `p${i}`, name: `Product ${i}`, model: `M-${i}` },
  }));
  const file = fileOf(...devices);
  const start = performance.now();
  // Parsing the same text once gives the yardstick, so the limit is a ratio and depends less on
  // the speed of the machine.
  parseLibraryText(file);
  const checked = performance.now();
  await importWith(file);
  // Each item has a new depth, so all 10,000 are matched and replaced under one answer.
  await importWith(fileOf(...devices.map((item) => ({ ...item, depthIn: 3 }))), "replace-all");
  expect(parts()).toHaveLength(10_000);
  // Some eight times; hundreds of times if each item looked through all others.
  expect((performance.now() - checked) / (checked - start)).toBeLessThan(40);
}, 120_000);

test("items of the file never take the place of built-in ones", async () => {
  const id = "crestron-cp4n";
  await importWith(fileOf({ ...x1, id }, { ...clamp, id: "ma-bgr-2527" }));
  // Both ids are taken by the catalogue, so the items are stored with "-user" added to them.
  expect(userSchematicProduct(`${id}-user`, libraryState())?.name).toBe("Acme X-1");
  expect(findUserElevationPart("ma-bgr-2527-user", libraryState())?.model).toBe("Acme Clamp");
});

test("a product with a long name still gets its part", async () => {
  const name = "n".repeat(120);
  const { model: _model, ...nameless } = x1 as { model: string };
  await importWith(fileOf({ ...nameless, name }));
  expect(partById("acme-x1")).toMatchObject({ name });
  // The device has no model, so its part takes the name as its model, and 120 characters must pass
  // there as well.
  expect(findUserElevationPart("acme-x1", libraryState())?.model).toBe(name);
});
