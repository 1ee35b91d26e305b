/*
 * Checks how devices and components are saved to the user library, updated there and placed again.
 * Most tests compare three places that have to agree: the product or part in the library, the
 * project's own copy in `productOverrides`, and the device or component itself. A save returns the
 * new id, or null when it is refused, and leaves a message for the user. Before each test the
 * library is emptied and a scene is loaded with one DSP device "S" and one component "shelf". The
 * library outlives `newProject` and `loadScene`, which lets a test carry a product into another
 * project.
 */
import { beforeAll, beforeEach, expect, test } from "vitest";
import { roleDevice, sceneWithDevices } from "../../../tests/fixtures/schematicPage";
import type { AnnotationModulePiece, SchematicDevice } from "../../foundations/model/scene";
import { elevationPartById } from "../../library/model/parts/elevationParts";
import { deviceProduct } from "../../library/model/productLookup";
import { deviceNameParts } from "../../library/model/productNames";
import { schematicProducts } from "../../library/model/schematicProducts";
import { ownItems, userElevationPart, userSchematicProduct } from "../../library/model/userLibrary";
import {
  emptyLibraryState,
  libraryState,
  setLibraryState,
} from "../../library/services/libraryState";
import {
  addUserElevationPart,
  deleteUserItem,
  updateUserSchematicProduct,
} from "../../library/services/userLibraryEditing";
import { findSchematicDevice } from "../../schematic/model/devices/deviceLookups";
import { editorStore } from "../editorStore";
import { installStoreWiring } from "../storeWiring";

const store = editorStore.getState;
/**
 * Looked up at each call, because an action may put a new device object into the scene.
 */
const device = () => findSchematicDevice(store().scene, "S");
const info = { manufacturer: "Acme", partNumber: "X-1", category: "Audio", subcategory: "DSPs" };

beforeAll(installStoreWiring);
beforeEach(() => {
  // The library state lies outside the editor store, so loading a scene would not remove what an
  // earlier test saved.
  setLibraryState(emptyLibraryState());
  const scene = sceneWithDevices(roleDevice("S", "dsp"));
  scene.components.push({
    id: "shelf",
    kind: "generic",
    size: { w: 10, d: 4, h: 2 },
    placement: { type: "absolute", pos: { x: 0, y: 2, z: 40 } },
  });
  store().loadScene(scene);
});

test("a device becomes a product, and later changes go back into it", () => {
  const id = store().saveDeviceAsNewProduct("S", info);
  // Without a display name the id is built from maker and part number: "Acme" and "X-1" give
  // "custom-acme-x-1".
  expect(id).toBe("custom-acme-x-1");
  expect(store().userMessage).toBe("Saved “Acme X-1” under Audio.");
  expect(device()).toMatchObject({ productId: id, label: "Acme X-1", partNumber: "X-1" });
  const saved = { manufacturer: "Acme", model: "X-1", category: ["Audio", "DSPs"], role: "dsp" };
  expect(userSchematicProduct(id, libraryState())).toMatchObject(saved);
  // The project gets a copy of its own under the same id, so its devices don't depend on the
  // library later on.
  expect(store().scene.productOverrides?.[id ?? ""]).toMatchObject(saved);

  // The jack exists on the device alone until the update below writes it into the product.
  store().addPortType("S", "aes3", { name: "AES" });
  expect(store().updateProductFromDevice("S")).toBe(true);
  expect(store().userMessage).toBe("Updated “Acme X-1” under Audio.");
  expect(userSchematicProduct(id, libraryState())?.ports.at(-1)?.name).toBe("AES");
});

test("a saved device keeps the name that somebody gave it, and its component on the wall too", () => {
  store().setActiveView("elevation");
  const panel = store().addComponentFromPart("qsys-tsc-70-g3") ?? "";
  const labelOnWall = () => store().scene.components.find(({ id }) => id === panel)?.label;
  // A name given by hand. Device "S" in the test above has none, and there the save sets the label
  // to "Acme X-1"; here the save must not do that.
  store().updateComponent(panel, { label: "TP-1" });
  store().placeComponentOnSchematic(panel);
  // Placing adds the device at the end of the list, so the last one belongs to the panel.
  const id = store().scene.schematic?.devices.at(-1)?.id ?? "";
  store().saveDeviceAsNewProduct(id, info);
  expect(findSchematicDevice(store().scene, id)).toMatchObject({ label: "TP-1", refId: "TP-1" });
  expect(labelOnWall()).toBe("TP-1");
});

test("an updated product leaves the names of its other devices alone", () => {
  const names = { ...info, manufacturer: "House", partNumber: "DSP-1", displayName: "House DSP 1" };
  const id = store().saveDeviceAsNewProduct("S", names) ?? "";
  const other = store().addSchematicDevice(id) ?? "";
  // Resolves the part number as it is shown, from the device together with the project's copy of
  // its product, since a device need not have one of its own.
  const partNumberOf = (deviceId: string) => {
    const { productOverrides } = store().scene;
    const found = findSchematicDevice(store().scene, deviceId);
    return found && deviceNameParts(found, deviceProduct(found, productOverrides)).model;
  };
  // Two changes of a different sort: the part number belongs to this device alone, while the new
  // jack is to reach the product. The update has to tell them apart, or the other device would
  // turn into a DSP-1D too.
  store().updateSchematicDevice("S", { partNumber: "DSP-1D" });
  store().addPortType("S", "aes3", { name: "AES" });
  store().updateProductFromDevice("S");
  expect([partNumberOf("S"), partNumberOf(other)]).toEqual(["DSP-1D", "DSP-1"]);
  expect(userSchematicProduct(id, libraryState())).toMatchObject({ name: "House DSP 1" });
  expect(userSchematicProduct(id, libraryState())?.ports.at(-1)?.name).toBe("AES");
});

test("a device without jacks is in the library on elevations, and with jacks on schematics again", () => {
  const id = store().saveDeviceAsNewProduct("S", info) ?? "";
  // Kept from before the jacks are taken off, so the last step can put the same ones back.
  const ports = device()?.ports ?? [];
  const updateWith = (jacks: typeof ports) => {
    // Works on a clone and loads it, so the scene that the store holds is not changed behind its
    // back.
    const scene = structuredClone(store().scene);
    Object.assign(findSchematicDevice(scene, "S") ?? {}, { ports: jacks });
    store().loadScene(scene);
    store().updateProductFromDevice("S");
  };
  // With no jacks there is nothing to wire on a schematic, so the product leaves that list and
  // becomes an elevation part under the same id.
  updateWith([]);
  expect(store().userMessage).toMatch(/on elevations, sections, and plans\.$/);
  expect(userSchematicProduct(id, libraryState())).toBeUndefined();
  expect(elevationPartById(id, libraryState())).toMatchObject({ make: "Acme", model: "X-1" });
  // The way back: the jacks return, and the same id is listed among the schematic products again.
  updateWith(ports);
  expect(schematicProducts(libraryState()).map((product) => product.id)).toContain(id);
});

test("a saved device is as large when it is placed again, also after an update", () => {
  // Two rack units are 3.5 inches high at 1.75 each, so the count agrees with the height set next.
  store().setSchematicDeviceRu("S", "2");
  store().setSchematicDeviceSize("S", { w: 19, d: 15, h: 3.5 });
  const id = store().saveDeviceAsNewProduct("S", info) ?? "";
  const size = { ruCount: 2, rackMountable: true, sizeIn: { w: 19, d: 15, h: 3.5 } };
  // Places one more device at each call, so the check after the update sees a new device and not
  // the earlier one.
  const placed = () => {
    const placedId = store().addSchematicDevice(id);
    return findSchematicDevice(store().scene, placedId);
  };
  expect(placed()).toMatchObject(size);
  // The palette of elevations has it at once.
  expect(userElevationPart(id, libraryState())).toMatchObject({
    rackUnits: 2,
    schematicId: id,
    make: "Acme",
  });
  // Only the depth is given; width and height have to stay at 19 and 3.5.
  store().setSchematicDeviceSize("S", { d: 12 });
  store().updateProductFromDevice("S");
  // `sizeIn` comes after the spread and replaces it as a whole, so width and height are repeated
  // here.
  expect(placed()).toMatchObject({ ...size, sizeIn: { w: 19, d: 12, h: 3.5 } });
  expect(userElevationPart(id, libraryState())?.depthIn).toBe(12);
});

test("a device that is saved once more is a product of its own", () => {
  const id = store().saveDeviceAsNewProduct("S", info);
  store().setSchematicDeviceSize("S", { w: 12 });
  // The details are the same as before, yet the first product must not be overwritten, so the
  // second gets the suffix "-2".
  const next = store().saveDeviceAsNewProduct("S", info);
  expect([id, next]).toEqual(["custom-acme-x-1", "custom-acme-x-1-2"]);
  // The size was set between the two saves: the first product has no width, and 12 belongs to the
  // second alone.
  const widths = [id, next].map((saved) => userSchematicProduct(saved, libraryState())?.widthIn);
  expect(widths).toEqual([undefined, 12]);
  expect(device()?.productId).toBe(next);
});

test("a device that has become another model leaves the size of its former product", () => {
  const own = { ...info, partNumber: "W55", displayName: "" };
  const id = store().addSchematicDevice("samsung-qb55c") ?? "";
  const product = store().saveDeviceAsNewProduct(id, own);
  // From here on the device names another model than the product it was saved as, so its sizes
  // must no longer flow back into that product.
  store().updateSchematicDevice(id, { manufacturer: "Samsung", partNumber: "QB75C" });
  // Its depth is shared with its own model alone.
  store().setSchematicDeviceSize(id, { d: 5 });
  store().placeSchematicOnElevation(id);
  const onWall = findSchematicDevice(store().scene, id)?.elevationComponentId ?? "";
  // Changes the size on the wall as well, since that is a second way by which a depth could reach
  // the product.
  store().editComponents([onWall], ({ size }) => {
    size.d = 6;
  });
  // Neither the 5 from the schematic nor the 6 from the wall has arrived; the depth is still that
  // of the display that was saved.
  expect(userSchematicProduct(product, libraryState())?.depthIn).toBe(1.12);
  store().setActiveView("schematic");
  // Even an update that the user asks for leaves the former size alone.
  store().updateProductFromDevice(id);
  const former = { widthIn: 48.76, depthIn: 1.12, heightIn: 27.94 };
  expect(userSchematicProduct(product, libraryState())).toMatchObject(former);
});

test("a display that hangs upright is saved as its model is, and so are others of that model", () => {
  // The size of the display lying flat. One that hangs upright has the two numbers swapped on the
  // wall, and saving that would make later ones the wrong way round.
  const flat = { widthIn: 48.76, heightIn: 27.94 };
  const id = store().addSchematicDevice("samsung-qb55c") ?? "";
  store().placeSchematicOnElevation(id);
  const onWall = findSchematicDevice(store().scene, id)?.elevationComponentId ?? "";
  store().setPortrait(onWall, true);
  const names = { ...info, partNumber: "W55" };
  const product = store().saveDeviceAsNewProduct(id, names);
  expect(userSchematicProduct(product, libraryState())).toMatchObject(flat);
  // The update reads the device again while its component still hangs upright, so it has to turn
  // the size back as the save did.
  expect(store().updateProductFromDevice(id)).toBe(true);
  expect(userSchematicProduct(product, libraryState())).toMatchObject(flat);
  store().setActiveView("elevation");
  // The same display once more, this time saved from the wall as an elevation part and not from
  // the schematic.
  const part = store().saveComponentToLibrary(onWall, { ...info, partNumber: "W56" }) ?? "";
  expect(userElevationPart(part, libraryState())).toMatchObject(flat);

  const other = store().addComponentFromPartAt("generic-65", { view: "elevation", u: 90, v: 60 });
  store().setPortrait(other ?? "", true);
  // Maker and model now match the part saved above, so the component takes on its size. As it
  // hangs upright, 48.76 by 27.94 becomes 27.94 wide and 48.76 high.
  store().updateComponent(other ?? "", { make: info.manufacturer, model: "W56" });
  const hanging = store().scene.components.find(({ id }) => id === other);
  expect(hanging?.size).toMatchObject({ w: 27.94, h: 48.76 });
});

test("a new product never takes the place of another one in the library", () => {
  store().saveDeviceAsNewProduct("S", { ...info, displayName: "Stage box" });
  // The new project starts without the first one's devices, but the library still holds the stage
  // box.
  store().newProject("Other hall");
  const other = store().addSchematicDevice("legacy:dsp") ?? "";
  // Name, maker and part number all match the product in the library, so its id is used again
  // instead of adding a double.
  const same = store().saveDeviceAsNewProduct(other, { ...info, displayName: "Stage box" });
  expect(same).toBe("custom-stage-box");
  store().newProject("Third hall");
  const third = store().addSchematicDevice("legacy:dsp") ?? "";
  // The display name is the same but the part number differs, so this is another product and needs
  // an id of its own.
  const next = { ...info, partNumber: "Y-9", displayName: "Stage box" };
  expect(store().saveDeviceAsNewProduct(third, next)).toBe("custom-stage-box-2");
  expect(userSchematicProduct("custom-stage-box", libraryState())?.model).toBe("X-1");
});

test("nor does a device without jacks, when it is saved and when it is updated", () => {
  const size = { widthIn: 10, depthIn: 4, heightIn: 2 };
  // A part of another maker that happens to have the id that the save below will choose.
  const own = {
    id: "custom-clamp",
    name: "Clamp",
    kind: "generic",
    make: "Penn",
    ...size,
  } as const;
  const scene = structuredClone(store().scene);
  // Without jacks the device is saved among the elevation parts, the list in which the ids are
  // going to meet.
  Object.assign(findSchematicDevice(scene, "S") ?? {}, { ports: [] });
  store().loadScene(scene);
  const id = store().saveDeviceAsNewProduct("S", { ...info, displayName: "Clamp" });
  expect(id).toBe("custom-clamp");
  // The project of a colleague, in the library of another one
  setLibraryState(emptyLibraryState());
  // The device still refers to "custom-clamp" as the Acme product, while in this library that id
  // is now the clamp by Penn.
  addUserElevationPart(own);
  // The first update must step aside to "custom-clamp-2", and the second has to find that one
  // again instead of adding a third part.
  for (let i = 0; i < 2; i++) store().updateProductFromDevice("S");
  store().newProject("Other hall");
  const other = store().addSchematicDevice("legacy:dsp") ?? "";
  store().saveDeviceAsNewProduct(other, { ...info, partNumber: "Y-9", displayName: "Clamp" });
  expect(userElevationPart("custom-clamp", libraryState())).toEqual(own);
  const ids = ownItems("elevation-parts", libraryState()).map((part) => part.id);
  expect(ids).toEqual(["custom-clamp", "custom-clamp-2"]);
  // This device has jacks and so is a schematic product, yet its number counts on past the two
  // elevation parts: ids are unique across both lists.
  expect(userSchematicProduct("custom-clamp-3", libraryState())?.model).toBe("Y-9");
});

test("what can't be saved changes nothing, and is refused", () => {
  // Kept for the last line, which compares by identity: a refusal must not even replace the scene
  // with an equal copy.
  const { scene } = store();
  expect(store().updateProductFromDevice("S")).toBe(false);
  expect(store().userMessage).toBe(
    "Legacy devices can’t update a catalog product. Use Save to library instead.",
  );
  // An unknown device gets another message than a legacy one, which exists but has no catalog
  // product.
  expect(store().updateProductFromDevice("gone")).toBe(false);
  expect(store().userMessage).toBe("Select a device with a catalog product to update.");
  // A subcategory of blanks counts as left out.
  expect(store().saveDeviceAsNewProduct("S", { ...info, subcategory: " " })).toBeNull();
  expect(store().userMessage).toBe(
    "Part number, manufacturer, category, and subcategory are required.",
  );
  // A library file has no room for such a name.
  const partNumber = "X".repeat(500);
  expect(store().saveDeviceAsNewProduct("S", { ...info, partNumber })).toBeNull();
  expect(store().userMessage).toBe("Could not save that device.");
  expect(store().scene).toBe(scene);
});

test("an update that the library refuses leaves the old product everywhere", () => {
  const id = store().saveDeviceAsNewProduct("S", info) ?? "";
  // The device accepts a name of 500 characters; the library does not, so the refusal comes only
  // with the update.
  store().setPortName("S", "S-p1", "N".repeat(500));
  // Read after the renaming, so the comparison below covers the update alone.
  const { scene } = store();
  expect(store().updateProductFromDevice("S")).toBe(false);
  expect(store().userMessage).toBe("Could not save that device.");
  expect(store().scene).toBe(scene);
  // The library still has the jack's old name, so nothing of the refused update was written.
  expect(userSchematicProduct(id, libraryState())?.ports[0]?.name).toBe("Dante");
});

/** From the library's list on schematics, and from that on elevations */
const waysToPlace = {
  device: (id: string) => store().addSchematicDevice(id) ?? "",
  // A part goes onto the wall first and from there to the schematic. Both ways return the id of
  // the device, so the test can treat them alike.
  part(id: string) {
    store().setActiveView("elevation");
    const componentId = store().addComponentFromPart(id) ?? "";
    store().placeComponentOnSchematic(componentId);
    return store().scene.schematic?.devices.at(-1)?.id ?? "";
  },
};

test.each(Object.entries(waysToPlace))(
  "a %s with own standards is the same in the next project, and its connector in files",
  (_, place) => {
    const signal = store().addSignalClass("Fibre link");
    // The new name leaves the id as it was, so id and name no longer go together. The test relies
    // on this in the next project.
    store().updateSignalClass(signal, { name: "Beam", color: "#123456", labelPrefix: "FL" });
    const plug = store().addConnectorDef("Expanded beam connector with a very long name", "Fibre");
    store().addPortType("S", signal, { name: "Link", connector: plug });
    store().setSchematicDeviceRu("S", "1");
    const id = store().saveDeviceAsNewProduct("S", info) ?? "";
    const stored = userSchematicProduct(id, libraryState())?.ports.at(-1);
    // The library keeps a connector of the project's own as "other" with a label, which is cut to
    // 40 characters here and so loses the last word.
    expect(stored).toMatchObject({
      connector: "other",
      connectorLabel: "Expanded beam connector with a very long",
    });

    // Here its id stands for something else.
    store().newProject("Other hall");
    const light = store().addSignalClass("Fibre link");
    store().updateSignalClass(light, { name: "Light" });
    const placedId = place(id);
    // The jack may have got another id for its signal in this project, so the checks below follow
    // the ids on the jack instead of reusing `signal` and `plug`.
    const jack = findSchematicDevice(store().scene, placedId)?.ports.at(-1);
    const { signalClasses, connectors } = store().scene.schematicStandards;
    expect(signalClasses.find((entry) => entry.id === jack?.signal)).toMatchObject({
      ...{ name: "Beam", color: "#123456", labelPrefix: "FL" },
    });
    const shown = connectors.find((entry) => entry.id === jack?.connector);
    expect(shown?.label).toMatch(/^Expanded beam/);
    expect(signalClasses.filter(({ name }) => name === "Beam")).toHaveLength(1);
    expect(store().scene.productOverrides).toHaveProperty(id);
    // Placing it a second time has to find the signal class that the first placing brought along,
    // so the count stays the same.
    place(id);
    expect(store().scene.schematicStandards.signalClasses).toHaveLength(signalClasses.length);
  },
);

test("a device from the library has the signal, format and connector that were renamed since", () => {
  const id = store().addSignalClass("Intercom");
  const plug = store().addConnectorDef("Beltpack", "Audio");
  // Signal and format share one id here, which is why the same `id` is passed to both sorts of
  // action.
  store().setFormatCableType(id, "Cable A");
  store().addPortType("S", id, { connector: plug });
  const product = store().saveDeviceAsNewProduct("S", info) ?? "";
  // The product was saved under the old names. Within this project the ids still mean the same
  // things, so the renamed entries have to be recognised, neither doubled nor set back.
  store().updateSignalClass(id, { name: "Comms" });
  store().updateFormat(id, { label: "Party line" });
  store().setFormatCableType(id, "Cable B");
  store().updateConnectorDef(plug, { label: "XLR for comms" });
  // Taken after all the renaming, so the last check shows that placing the device added and
  // changed nothing in the standards.
  const { schematicStandards } = store().scene;
  const placed = store().addSchematicDevice(product);
  const jack = { signal: id, format: id, connector: plug };
  expect(findSchematicDevice(store().scene, placed)?.ports.at(-1)).toMatchObject(jack);
  expect(store().scene.schematicStandards).toEqual(schematicStandards);
});

test("a device keeps its drawn face where the project has an older product of its id", () => {
  const id = store().saveDeviceAsNewProduct("S", info) ?? "";
  // This scene holds the product as it is now, without a face. The library's version gets one
  // below, so the two differ when the scene is loaded again.
  const project = store().scene;
  const annotation = { annotationType: "rect" } as const;
  const modulePieces = [{ id: "body", u: 0, v: 0, w: 10, h: 2, annotation }];
  const size = { widthIn: 10, depthIn: 4, heightIn: 2 };
  const face = { moduleView: "elevation", modulePieces } as const;
  addUserElevationPart({ id: "face", name: "Face", kind: "generic", ...size, ...face });
  // Description and role change as well, so the library's product and the project's copy are
  // plainly not the same any more.
  updateUserSchematicProduct(id, { moduleId: "face", description: "Mk II", role: "amplifier" });

  store().loadScene(project);
  // The id is taken by the project's older copy, which must stay for the device that uses it. The
  // newer product comes in under the suffix "-2".
  const placed = store().addSchematicDevice(id) ?? "";
  expect(findSchematicDevice(store().scene, placed)?.productId).toBe(`${id}-2`);
  store().placeSchematicOnElevation(placed);
  // The drawn face has to be found although the product goes by another id in this project than in
  // the library.
  expect(store().scene.components.at(-1)).toMatchObject(face);
});

test("placed devices stay as they were, whatever becomes of the library", () => {
  const id = store().saveDeviceAsNewProduct("S", info) ?? "";
  store().newProject("Other hall");
  // Places a device and returns a function that reads its name later, so the names can be compared
  // after the library has changed.
  const place = () => {
    const placedId = store().addSchematicDevice(id);
    return () => {
      const placed = findSchematicDevice(store().scene, placedId);
      return (
        placed &&
        deviceNameParts(placed, deviceProduct(placed, store().scene.productOverrides)).full
      );
    };
  };
  // Two devices of the same version share one copy in the project, which is why there are two
  // copies at the end and not three.
  const [first, again] = [place(), place()];
  updateUserSchematicProduct(id, { name: "Acme X-1 Mk II", model: "X-1 Mk II" });
  // Placed after the renaming, so this device needs the newer version, while the two before it
  // keep the old one.
  const second = place();
  deleteUserItem(id, "schematic-products");
  expect([first(), again(), second()]).toEqual(["Acme X-1", "Acme X-1", "Acme X-1 Mk II"]);
  expect(Object.keys(store().scene.productOverrides ?? {})).toEqual([id, `${id}-2`]);
});

test("an older project keeps the products of its devices, also where jacks were taken off", () => {
  const id = store().saveDeviceAsNewProduct("S", info) ?? "";
  // Takes the products out of the scene, as in a project that was stored without them.
  const { productOverrides: _, ...older } = structuredClone(store().scene);
  // Without a maker on the device, "Acme" in the last check can come only from the product.
  const { manufacturer: _maker, ...changed } = findSchematicDevice(older, "S") as SchematicDevice;
  older.schematicDocuments = [];
  // One jack fewer than the product has: the device must still be matched to it by its id.
  older.schematic?.devices.splice(0, 1, { ...changed, ports: changed.ports.slice(1) });
  // Has to come before the deletion, since the library is where the missing product is copied from
  // while loading.
  store().loadScene(older);
  deleteUserItem(id, "schematic-products");
  expect(deviceProduct({ productId: id }, store().scene.productOverrides)).toMatchObject({
    manufacturer: "Acme",
  });
});

test("a component becomes a part, under a name that is free", () => {
  const details = { ...info, name: "Rack shelf", folder: ["Racks", "Shelves", "Acme"] };
  // The id is built from the name here, not from maker and part number as with the devices above:
  // "Rack shelf" gives "user-rack-shelf".
  expect(store().saveComponentToLibrary("shelf", details)).toBe("user-rack-shelf");
  // Where a folder is given, the message shows its path and not the category.
  expect(store().userMessage).toBe("Saved “Rack shelf” under Racks / Shelves / Acme.");
  // The component itself now refers to the new part and takes over its names.
  expect(store().scene.components[0]).toMatchObject({
    ...{ partId: "user-rack-shelf", make: "Acme", model: "X-1", label: "Rack shelf" },
  });
  expect(userElevationPart("user-rack-shelf", libraryState())).toMatchObject({
    widthIn: 10,
    depthIn: 4,
  });
  // Saving under the same name again adds a second part and leaves the first one alone.
  expect(store().saveComponentToLibrary("shelf", details)).toBe("user-rack-shelf-2");
  expect(store().saveComponentToLibrary("shelf", { ...info, category: "" })).toBeNull();
  expect(store().userMessage).toBe("Name, manufacturer, category, and subcategory are required.");
});

test("a display that was named on the wall, and saved, keeps its model and its name on the schematic", () => {
  store().newProject();
  store().setActiveView("elevation");
  const displays = [store().addComponentFromPart("samsung-qm43c") ?? ""];
  store().updateComponent(displays[0] ?? "", { label: "BAR-7" });
  // The name on the wall also becomes the name of the part, while the model goes into maker and
  // part number. The two must not be mixed up later.
  const named = { ...info, manufacturer: "Samsung", name: "BAR-7", partNumber: "QM43C" };
  const partId = store().saveComponentToLibrary(displays[0] ?? "", named) ?? "";
  // The second display comes from the saved part, where "BAR-7" is a part name and not a name that
  // somebody gave to this display.
  displays.push(store().addComponentFromPart(partId) ?? "");
  for (const id of displays) store().placeComponentOnSchematic(id);
  const model = { manufacturer: "Samsung", partNumber: "QM43C" };
  // Both keep the model, but only the first is called BAR-7; the second is labelled by maker and
  // model, so the name is not passed on.
  expect(store().scene.schematic?.devices).toMatchObject([
    { ...model, refId: "BAR-7" },
    { ...model, label: "Samsung QM43C" },
  ]);
});

test("a rack that was saved takes equipment when it is placed again", () => {
  store().setActiveView("elevation");
  const details = { ...info, name: "Stage rack", folder: ["Racks"] };
  const partId = store().saveComponentToLibrary(
    store().addComponentFromPart("ma-bgr-2527") ?? "",
    details,
  );
  store().newProject("Other hall");
  store().setActiveView("elevation");
  // The saved part must still count as a rack and not as a plain box, also in a project that has
  // never seen the original.
  const rack = store().addComponentFromPart(partId ?? "");
  // Added without naming a rack, so it lands in the one that stands there already; the order of
  // these two lines matters.
  const panel = store().addComponentFromPart("blank-ru");
  expect(store().scene.components).toMatchObject([{ id: rack }, { rackMount: { rackId: rack } }]);
  expect(panel).toBeTruthy();
});

test("what was drawn comes into the library as it was drawn", () => {
  const modulePieces: AnnotationModulePiece[] = [
    { id: "body", u: 0, v: 0, w: 10, h: 2, annotation: { annotationType: "rect" } },
  ];
  // The view, the drawn pieces and the role must all come through the save unchanged.
  const drawing = { moduleView: "elevation", modulePieces, role: "source" } as const;
  store().setActiveView("elevation");
  // The component starts out with both ids pointing at another module, so the last check can tell
  // that the save replaced them.
  store().updateComponent("shelf", { ...drawing, moduleId: "mod-1", partId: "mod-1" });
  const id = store().saveComponentToLibrary("shelf", { ...info, name: "Lectern" });
  expect(userElevationPart(id, libraryState())).toMatchObject(drawing);
  // Both ids now name the new part, which has taken over the drawing as well.
  expect(store().scene.components[0]).toMatchObject({ partId: id, moduleId: id });
});
