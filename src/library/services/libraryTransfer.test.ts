import { beforeEach, expect, test } from "vitest";
import delivery from "../../../tests/fixtures/library-delivery.lmlib.json";
import type { Id } from "../../foundations/model/scene";
import { catalogueItems } from "../model/catalogue";
import type { LibraryPartItem, LibraryProductItem } from "../model/libraryFile";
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
import { addUserElevationPart, addUserProduct, linkModuleToProduct } from "./userLibraryEditing";

beforeEach(() => setLibraryState(emptyLibraryState()));

const products = () => ownItems("schematic-products", libraryState());
const parts = () => ownItems("elevation-parts", libraryState());
const partById = (id?: Id) => userElevationPart(id, libraryState());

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
  const { message, questions } = await importWith(fileOf(added, ...newer.toSpliced(1, 1)), answer);
  expect(message).toBe(expected);
  expect(questions).toHaveLength(1);
  if (answer === "cancel") expect(libraryState()).toBe(before);
});

test("variants with one part number each follow their own newer ones", async () => {
  const variants = ["Left", "Right"].map((name) => ({ ...x1, id: name, name }));
  await importWith(fileOf(...variants));
  const [left, right] = variants;
  const { questions } = await importWith(fileOf({ ...left, depthIn: 14 }, right), "yes");
  expect(questions).toHaveLength(1);
  expect(products()).toMatchObject([
    { name: "Left", depthIn: 14 },
    { name: "Right", depthIn: 10 },
  ]);
});

test("a part number on several products replaces them all, and each keeps its id", async () => {
  await importWith(fileOf({ ...x1, id: "a", name: "Left" }, { ...x1, id: "b", name: "Right" }));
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
  for (const [answer, heightIn] of [["no", 5.25] as const, ["yes", 5] as const]) {
    expect((await importWith(file, answer)).questions).toEqual([question]);
    expect(parts()).toMatchObject([{ heightIn }]);
  }
});

test("a part that gives way goes on drawing its device, and both have its new depth", async () => {
  await importWith(fileOf(x1));
  await importWith(partsFile(drawer));
  linkModuleToProduct({ moduleId: drawer.id, productId: "acme-x1", keepSide: "module" });
  await importWith(partsFile({ ...drawer, depthIn: 9 }), "yes");
  const [part] = parts().filter(({ id }) => id === drawer.id);
  expect(part).toMatchObject({ schematicId: "acme-x1", depthIn: 9 });
  expect(products()).toMatchObject([{ moduleId: drawer.id, depthIn: 9 }]);
});

test("a new device is drawn by the part that the user has for it", async () => {
  const own = { ...drawer, id: "acme-x1", name: "Acme X-1", make: "Acme", depthIn: 12 };
  await importWith(partsFile(own));
  const { questions } = await importWith(fileOf(x1));
  expect(questions).toEqual([]);
  expect(parts()).toMatchObject([{ ...own, schematicId: "acme-x1" }]);
  expect(products()).toMatchObject([{ moduleId: "acme-x1", depthIn: 12 }]);
});

test("equal parts under other ids are one, unless they were drawn differently", async () => {
  const piece = { id: "p", u: 0, v: 0, w: 9, h: 9, annotation: { annotationType: "rect" } };
  const lecterns = [30, 30, 40].map((w, i) => ({
    ...{ ...drawer, id: `lectern-${i}`, name: "Lectern", moduleView: "elevation" },
    modulePieces: [{ ...piece, w }],
  }));
  await importWith(partsFile(...lecterns));
  expect(parts().map(({ id }) => id)).toEqual(["lectern-0", "lectern-2"]);
});

test("a product and the part that draws it find each other under new ids", async () => {
  const port = { ...(x1 as { ports: object[] }).ports[0] };
  const box = { id: "box", name: "Box", category: ["Audio"], role: "dsp", ports: [port] };
  await importWith(fileOf({ ...box, manufacturer: "Acme" }));
  await importWith(partsFile({ ...drawer, id: "face", name: "Face" }));
  const ownIds = ["box", "face"];

  const theirs = { ...box, manufacturer: "Zeta", moduleId: "face" };
  const face = { ...drawer, id: "face", name: "Box front", schematicId: "box" };
  const files = [
    fileOf({ ...theirs, linkedItem: { name: "Box front", make: "Penn" } }),
    partsFile({ ...face, linkedItem: { name: "Box", make: "Zeta" } }),
  ];
  const own = libraryState().libraries;
  for (const order of [files, files.toReversed()]) {
    setLibraryState({ ...emptyLibraryState(), libraries: own });
    for (const file of order) await importWith(file);
    expect(products()).toMatchObject([
      { id: "box", manufacturer: "Acme" },
      { id: "box-2", manufacturer: "Zeta", moduleId: "face-2" },
    ]);
    expect(parts().at(-1)).toMatchObject({
      id: "face-2",
      schematicId: "box-2",
    });
    for (const id of ownIds) expect(partById(id)?.schematicId).toBeUndefined();
  }
});

test("the body of a product stays with it where another product has their id", async () => {
  await importWith(fileOf({ ...x1, manufacturer: "Zeta" }));
  await importWith(fileOf(x1));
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

test("an imported product stays with the part that draws it", async () => {
  await importWith(fileOf(x1));
  const [product] = products();
  const [twin] = parts();
  addUserElevationPart({ ...(twin as LibraryPartItem), id: "face", name: "My face" });
  linkModuleToProduct({ moduleId: "face", productId: "acme-x1" });
  const { text } = exportUserLibrary("schematic-products", products());
  for (const file of [text, fileOf({ ...product, moduleId: "elsewhere", depthIn: 14 })]) {
    await importWith(file, "yes");
    expect(products()).toMatchObject([{ id: "acme-x1", moduleId: "face" }]);
  }
  expect(partById("face")).toMatchObject({
    schematicId: "acme-x1",
    depthIn: 14,
  });
});

test.each(["acme-x1", "face"])("an exported device takes its looks along: part %s", async (id) => {
  await importWith(fileOf(x1));
  const [twin] = parts();
  const annotation = { annotationType: "rect" } as const;
  const modulePieces = [{ id: "p", u: 0, v: 0, w: 9, h: 9, annotation }];
  const face = { id, name: "My face", moduleView: "elevation", modulePieces } as const;
  addUserElevationPart({ ...(twin as LibraryPartItem), ...face });
  linkModuleToProduct({ moduleId: id, productId: "acme-x1" });
  const files = (["schematic-products", "elevation-parts"] as const).map(
    (kind) => exportUserLibrary(kind, ownItems(kind, libraryState())).text,
  );
  setLibraryState(emptyLibraryState());
  for (const file of files) {
    await importWith(file);
    const moduleId = products()[0]?.moduleId;
    expect(partById(moduleId)).toMatchObject({ id, modulePieces });
    expect(partById(id)?.schematicId).toBe("acme-x1");
  }
  expect(parts()).toHaveLength(id === "face" ? 2 : 1);
});

/** Two colleagues have each drawn a "Front", and their machines gave both the same id. */
const frontOf = (w: number, d: number, h: number): LibraryPartItem => ({
  ...{ id: "user-front", name: "Front", kind: "generic", moduleView: "elevation" },
  ...{ widthIn: w, depthIn: d, heightIn: h },
  modulePieces: [{ id: "p", u: 0, v: 0, w, h, annotation: { annotationType: "rect" } }],
});
const theirFront = frontOf(12, 3.5, 4);
const ownFront = frontOf(30, 20, 9);
const stageBox = { ...note, id: "stage-box", name: "Stage box", manufacturer: "Acme" };

test.each([
  ["the user has another front", [], ["user-front", "user-front-2"]],
  ["his front draws a device of his own", ["acme-x1"], ["user-front", "user-front-2"]],
])("an imported device is drawn by the part that came with it: %s", async (_case, own, ids) => {
  await importWith(fileOf(x1));
  addUserElevationPart(ownFront);
  for (const productId of own)
    linkModuleToProduct({ moduleId: "user-front", productId, keepSide: "module" });
  const before = partById("user-front");
  const file = fileOf({ ...stageBox, moduleId: "user-front", linkedItem: theirFront });
  for (let i = 0; i < 2; i++) await importWith(file);
  expect(partById("user-front")).toEqual(before);
  expect(parts().flatMap(({ id }) => (id.startsWith("user") ? id : []))).toEqual(ids);
  const product = userSchematicProduct("stage-box", libraryState());
  expect(partById(product?.moduleId)).toEqual({
    ...{ ...theirFront, id: "user-front-2", schematicId: "stage-box" },
  });
});

test("a part that came in beside another one of its name is not asked about again", async () => {
  addUserElevationPart(ownFront);
  await importWith(fileOf({ ...stageBox, moduleId: "user-front", linkedItem: theirFront }));
  const before = parts();
  const { questions, message } = await importWith(partsFile(theirFront));
  expect([questions, message]).toEqual([[], "Left existing items in place."]);
  expect(parts()).toEqual(before);
});

test("a device that brings its face under its own id leaves the user's part of that id alone", async () => {
  const own = { ...ownFront, id: "acme-x1", name: "Acme X-1", make: "Acme" };
  addUserElevationPart(own);
  const { moduleView, modulePieces } = frontOf(9.5, 10, 1.75);
  await importWith(fileOf({ ...x1, moduleId: "acme-x1", moduleView, modulePieces }));
  expect(partById("acme-x1")).toEqual(own);
  expect(partById(products()[0]?.moduleId)).toMatchObject({ widthIn: 9.5, modulePieces });
});

test.each([
  ["another depth", { widthIn: 9.5, depthIn: 14, heightIn: 1.75 }, false],
  ["another face", frontOf(9.5, 10, 1.75), false],
  ["the same looks", { widthIn: 9.5, depthIn: 10, heightIn: 1.75 }, true],
])("a part with %s comes in beside the user's device", async (_case, looks, isLinked) => {
  // Saved from a schematic, a device has no part of its own.
  addUserProduct(x1 as LibraryProductItem);
  const before = products();
  const linkedItem = { name: "Acme X-1", make: "Acme", model: "X-1" };
  const part = { ...drawer, ...looks, schematicId: "acme-x1", linkedItem };
  for (const id of ["acme-x1", "face"]) {
    setLibraryState(emptyLibraryState());
    addUserProduct(x1 as LibraryProductItem);
    const { questions } = await importWith(
      partsFile({ ...part, id, name: "Acme X-1", make: "Acme" }),
    );
    expect(questions).toEqual([]);
    const [stored] = parts();
    expect(products()).toEqual(isLinked ? [{ ...before[0], moduleId: stored?.id }] : before);
    expect(stored?.schematicId).toBe(isLinked ? "acme-x1" : undefined);
  }
});

test("a large file takes not much longer than to check it, with the parts that draw its devices", async () => {
  const devices = Array.from({ length: 10_000 }, (_, i) => ({
    ...x1,
    ...{ id: `p${i}`, name: `Product ${i}`, model: `M-${i}`, moduleId: `face${i}` },
    linkedItem: { ...drawer, id: `face${i}`, name: `Face ${i}` },
  }));
  const file = fileOf(...devices);
  const start = performance.now();
  parseLibraryText(file);
  const checked = performance.now();
  await importWith(file);
  await importWith(fileOf(...devices.map((item) => ({ ...item, depthIn: 3 }))), "replace-all");
  expect(parts()).toHaveLength(10_000);
  // Some eight times; hundreds of times if each item looked through all others.
  expect((performance.now() - checked) / (checked - start)).toBeLessThan(40);
}, 120_000);

test("items of the file never take the place of built-in ones", async () => {
  const id = "crestron-cp4n";
  await importWith(fileOf({ ...x1, id }, { ...clamp, id: "ma-bgr-2527" }));
  expect(userSchematicProduct(`${id}-user`, libraryState())?.name).toBe("Acme X-1");
  expect(findUserElevationPart("ma-bgr-2527-user", libraryState())?.model).toBe("Acme Clamp");
});

test("a product with a long name still gets its part", async () => {
  const name = "n".repeat(120);
  const { model: _model, ...nameless } = x1 as { model: string };
  await importWith(fileOf({ ...nameless, name }));
  expect(partById("acme-x1")).toMatchObject({ name });
  expect(findUserElevationPart("acme-x1", libraryState())?.model).toBe(name);
});
