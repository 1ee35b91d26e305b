/*
 * Checks the built-in parts against the product catalogue, and how parts are searched, labelled,
 * sorted into folders and matched to components. Most checks run on the real tables, so a changed
 * row, id or folder can alter an expected list here. User parts are put into the shared library
 * state by a helper, and that state is emptied after each test.
 */
import { afterEach, describe, expect, test } from "vitest";
import type { Product, SceneComponent } from "../../../foundations/model/scene";
import { emptyLibraryState, libraryState, setLibraryState } from "../../services/libraryState";
import { newLibraryFile } from "../libraryFile";
import { builtInProducts } from "../products";
import { userElevationParts } from "../userLibrary";
import { elevationPartFolders, partCategory } from "./elevationPartFolders";
import {
  builtInElevationParts,
  builtInPartIdOf,
  elevationPartById,
  elevationPartLabel,
  elevationPartMap,
  searchElevationParts,
} from "./elevationParts";
import { equipmentParts, partOfProduct } from "./equipmentParts";

// The library state outlives a single test; without this reset a user part would turn up in the
// searches of later ones.
afterEach(() => setLibraryState(emptyLibraryState()));

/**
 * Sets a library with this one part in place of the whole state, so a second call drops the part
 * of the first. The category holds the folder name and then the subfolder name; fields in product
 * are spread last and win.
 */
function addUserPart(id: string, name: string, category: string[], product = {}) {
  const size = { widthIn: 4, depthIn: 2, heightIn: 3 };
  const document = {
    ...newLibraryFile("elevation-parts", "User parts"),
    items: [{ id, name, kind: "generic" as const, category, ...size, ...product }],
  };
  setLibraryState({ libraries: [{ localId: "parts", document }] });
}

const modelsFor = (query: string) =>
  searchElevationParts(query, builtInElevationParts, userElevationParts(libraryState())).map(
    ({ model }) => model,
  );

test("every device of the catalogue can be drawn in the room, and is found once", () => {
  // The defaults let parts without a make be compared by model alone, instead of under the word
  // "undefined".
  const nameOf = (make = "", model = "") => `${make} ${model}`;
  const names = builtInElevationParts.map(({ make, model }) => nameOf(make, model));
  const isAbsent = ({ manufacturer, model }: Product) =>
    !names.includes(nameOf(manufacturer, model));
  // Comparing a list with an empty one makes a failure show the products concerned.
  expect(builtInProducts.filter(isAbsent)).toEqual([]);
  // Keeps the second and later occurrences of a name, so an empty result means that no make and
  // model pair is repeated.
  expect(names.filter((name, i) => names.indexOf(name) !== i)).toEqual([]);
  expect(
    equipmentParts.filter(({ id }) => partCategory(id, libraryState()).category === ""),
  ).toEqual([]);
});

test("every built-in part has an id of its own and a size", () => {
  // The map keeps one entry per id, so two parts sharing an id would make it smaller than the
  // list.
  expect(elevationPartMap.size).toBe(builtInElevationParts.length);
  // Negating the comparison also catches NaN and missing sizes, which "<= 0" would let through.
  const flat = builtInElevationParts.filter(
    ({ size }) => !(size.w > 0 && size.d > 0 && size.h > 0),
  );
  expect(flat).toEqual([]);
});

describe("search", () => {
  // The order of the models is checked as well as the matches. "44u wrk" relies on racks being
  // searchable by height, "6 ft ref" finds nothing because people are left out of the search, and
  // a query of blanks finds nothing rather than everything.
  test.each([
    ["chief", ["XTM1U", "LTM1U", "MTM1U", "AS3LD", "LSM1U", "PAC525", "PAC526"]],
    ["bgr-41", ["BGR-4127", "BGR-4132", "BGR-4138", "BGR-41SA-27", "BGR-41SA-32"]],
    [" BGR 4138 ", ["BGR-4138"]],
    ["44u wrk", ["WRK-44-27", "WRK-44-32", "WRK"]],
    ["6 ft ref", []],
    ["  ", []],
  ])("%s", (query, models) => {
    expect(modelsFor(query)).toEqual(models);
  });

  test("devices are found by what they do, and the one that is called so comes first", () => {
    // A lower bound leaves room for the catalogue to grow.
    expect(modelsFor("ptz camera").length).toBeGreaterThan(10);
    expect(modelsFor("connect 64")[0]).toBe("Connect 64");
  });

  test("user parts are found by their folders too, but never hide a built-in part", () => {
    addUserPart("user-clamp", "Truss Clamp", ["Rigging", "Clamps"]);
    // "rigging" occurs only in the category, not in the name, so this match needs the folder names
    // in the searched text.
    expect(modelsFor("rigging cl")).toEqual(["Truss Clamp"]);
    expect(partCategory("user-clamp", libraryState())).toEqual({
      category: "Rigging",
      subcategory: "Clamps",
    });
    // Takes the id of a built-in part on purpose: the lookup by id asks the built-in map first, so
    // the model stays PAC525 and "Copy" is not returned.
    addUserPart("chief-pac525", "Copy", ["Rigging"]);
    expect(elevationPartById("chief-pac525", libraryState())?.model).toBe("PAC525");
  });
});

// A name that is just make and model joined does not count as the user's own, so the label falls
// back to the model; "Deep box" differs from "FSR PWB-100" and is kept.
test.each([
  ["Deep box", "Deep box"],
  ["FSR PWB-100", "PWB-100"],
])("a part that was saved as %s is called %s, and found by its model too", (name, label) => {
  addUserPart("user-box", name, ["Boxes", "Deep"], { make: "FSR", model: "PWB-100" });
  for (const query of [name, "pwb-100"]) {
    // No built-in parts are passed, since the built-in FSR PWB-100 would match the same query.
    const [part] = searchElevationParts(query, [], userElevationParts(libraryState()));
    expect(part && elevationPartLabel(part)).toBe(label);
  }
});

describe("folders", () => {
  test("ten at the top, by name, with their parts counted where they lie", () => {
    // Collects ids from the folder, its subfolders and the groups of both. An id listed in two
    // places counts twice, and ids without a built-in part are not counted.
    const countOf = (folder: (typeof elevationPartFolders)[number]) => {
      const holders = [folder, ...(folder.subcategories ?? [])];
      const groups = holders.flatMap((holder) => holder.groups ?? []);
      const ids = [...holders, ...groups].flatMap((holder) => holder.partIds ?? []);
      return ids.filter((id) => elevationPartMap.has(id)).length;
    };
    const counts = Object.fromEntries(
      elevationPartFolders.map((folder) => [folder.label, countOf(folder)]),
    );
    // Object keys keep the order in which they were added, so this checks the sorting by label
    // too.
    expect(Object.keys(counts)).toEqual([
      "Audio",
      "Backboxes",
      "Control",
      "Electrical",
      "Mounts",
      "Network",
      "Racks",
      "Sources",
      "Video",
      "Wall Boxes",
    ]);
    // Only these folders have their counts fixed; the others may change with the catalogue.
    // Backboxes, for example, are two from Chief and three from FSR.
    expect(counts).toMatchObject({
      ...{ Backboxes: 5, Electrical: 2, Mounts: 5, Racks: 11 },
      "Wall Boxes": 5,
    });
  });

  test.each([
    ["chief-pac525", "Backboxes", "Chief"],
    ["blank-ru-half", "Racks", ""],
    ["ma-sr-series", "Racks", "Middle Atlantic"],
    ["aurora-rxt-4dv", "Control", "Touch Screens"],
    ["generic-65", "Video", "Displays"],
    ["ma-bgr-2527", "", ""],
    ["nothing", "", ""],
  ])("%s lies in %s, %s", (id, category, subcategory) => {
    expect(partCategory(id, libraryState())).toEqual({ category, subcategory });
  });
});

test("a catalogue product gives its part everything, also its rack size", () => {
  const product = {
    ...{ id: "acme-x1", displayName: "Acme X-1", manufacturer: "Acme", model: "X-1" },
    ...{ category: ["Audio"], role: "dsp", ports: [] },
    ...{ ruCount: 1, rackWidth: "half" as const, sizeIn: { w: 9.5, d: 10, h: 1.75 } },
  };
  // The half rack width becomes a rail span of 6, out of 12 for the full width.
  expect(partOfProduct(product)).toEqual({
    ...{ id: "acme-x1", kind: "generic", make: "Acme", model: "X-1", defaultLayer: "AV" },
    ...{ size: { w: 9.5, d: 10, h: 1.75 }, ruCount: 1, railSpan: 6 },
  });
  // Without a size there is nothing to draw, so the product yields no part.
  expect(partOfProduct({ ...product, sizeIn: undefined })).toBeUndefined();
});

test("a mount without a known part is recognised by make and model", () => {
  // The part id is unknown, so make and model are joined and slugged into chief-as3ld, which is a
  // built-in id.
  const mount = { make: "Chief", model: "AS3LD", partId: "gone" } as SceneComponent;
  expect(builtInPartIdOf(mount)).toBe("chief-as3ld");
  expect(builtInPartIdOf({ ...mount, model: "Home-made" })).toBeUndefined();
});
