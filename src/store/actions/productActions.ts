/*
 * Turns what is drawn, a schematic device or a component of an elevation or plan, into an item of
 * the user's library and ties the drawing to it. The three actions share one course: read the item
 * from the current scene, check it and the typed names, build a product or part, write it to the
 * library, and then change the scene. The library comes before the scene, so a refused save leaves
 * the project as it was. Products are also copied into the scene's `productOverrides`, while parts
 * are referred to by `partId` alone. The outcome goes to the user as `userMessage`.
 */
import { findComponentAnywhere } from "../../foundations/model/editing/componentDrawings";
import { firstFreeId } from "../../foundations/model/editing/ids";
import { copyRecords } from "../../foundations/model/editing/recordCopies";
import { isAnnotation } from "../../foundations/model/markup/annotation";
import type {
  Id,
  Product,
  Scene,
  SceneComponent,
  SchematicDevice,
} from "../../foundations/model/scene";
import { productFromDevice } from "../../library/model/deviceProducts";
import { normalizeRole } from "../../library/model/deviceRoles";
import { productOfDevice } from "../../library/model/knownModels";
import type { LibraryPartItem } from "../../library/model/libraryFile";
import {
  cleanFolderPath,
  normalizeCategoryPath,
  userPartIdFor,
} from "../../library/model/libraryItems";
import { elevationPartById } from "../../library/model/parts/elevationParts";
import { rackSeriesOf } from "../../library/model/parts/rackCatalogue";
import {
  deviceProduct,
  isCustomProductId,
  isIdOfOtherPart,
  isLegacyProductId,
  newProductId,
  userItemOfDevice,
} from "../../library/model/productLookup";
import { categoryPathText, joinManufacturerAndPart } from "../../library/model/productNames";
import { productHasFormats } from "../../library/model/products";
import { carriedItem } from "../../library/model/projectProducts";
import { deviceRackFieldsFromProduct, hasRackSize } from "../../library/model/rackSizes";
import { userSchematicProduct } from "../../library/model/userLibrary";
import { libraryState } from "../../library/services/libraryState";
import {
  addUserElevationPart,
  saveProductToUserLibrary,
} from "../../library/services/userLibraryEditing";
import { isAnnotationModule } from "../../physical/model/components/drawingModules";
import { sizeOfBody } from "../../physical/model/solver/boxGeometry";
import { manufacturerAndPartPatch } from "../../schematic/model/devices/deviceEdits";
import {
  resolveMasterDevice,
  syncCopiesOfDevice,
} from "../../schematic/model/devices/deviceLookups";
import { knownDeviceSize, resolveDeviceSize } from "../../schematic/model/devices/deviceRackFacts";
import { isPlateDevice } from "../../schematic/model/geometry/plateBlock";
import { completeStandards } from "../../signals/model/standards/defaultStandards";
import { commitScene, type SetState } from "../commit";
import type { EditorStore } from "../editorStore";
import { findComponent } from "../model/activeDrawing";

/**
 * These hold text as it was typed. The actions trim it and check for blanks, so callers needn't.
 */
interface LibraryEntry {
  manufacturer: string;
  partNumber: string;
  category: string;
  subcategory: string;
}
interface NewProductInfo extends LibraryEntry {
  /**
   * When missing or blank, manufacturer and part number joined take its place.
   */
  displayName?: string;
  /** The whole path; without it category and subcategory. */
  categoryPath?: readonly string[];
}
interface NewPartInfo extends LibraryEntry {
  name?: string;
  /** The whole path; without it category and subcategory. */
  folder?: readonly string[];
}

/** What is drawn becomes an item of the user's library. Results and refusals stand in `userMessage`. */
export interface ProductActions {
  /** Brings the product of a device on the active page to the device's present state. */
  updateProductFromDevice(deviceId: Id): boolean;
  /** The device then is one of the new product. Gives the product's id, or null. */
  saveDeviceAsNewProduct(deviceId: Id, info: NewProductInfo): Id | null;
  /** The same for a component of an elevation or plan. */
  saveComponentToLibrary(componentId: Id, info: NewPartInfo): Id | null;
}

export function createProductActions(set: SetState, get: () => EditorStore): ProductActions {
  // Gives null so that an action returning an id can write `return refuse(...)`. Actions returning
  // a boolean call it and return false themselves.
  function refuse(userMessage: string): null {
    set({ userMessage });
    return null;
  }

  /** The user hears it when the library can't hold the product. */
  function saveToLibrary(product: Product): boolean {
    // The open project's standards go along with the product through `carriedItem`, so the scene
    // has to be read at the time of saving.
    const standards = completeStandards(get().scene.schematicStandards);
    const isSaved = saveProductToUserLibrary(carriedItem(product, standards));
    if (!isSaved) refuse("Could not save that device.");
    return isSaved;
  }

  return {
    updateProductFromDevice(deviceId) {
      const { schematic, productOverrides } = get().scene;
      const device = schematic?.devices.find(({ id }) => id === deviceId);
      // A missing device ends here too: its product id is then undefined, and the user gets the
      // advice to select a device.
      if (!device || !isCustomProductId(device.productId)) {
        refuse(
          isLegacyProductId(device?.productId)
            ? "Legacy devices can’t update a catalog product. Use Save to library instead."
            : "Select a device with a catalog product to update.",
        );
        return false;
      }
      const { productId, label: displayName } = device;
      // `base` is the product that the device names, `present` the one that its current state
      // points to. They differ once the device has been turned into another model.
      const base = deviceProduct(device, productOverrides);
      const library = libraryState();
      const present = productOfDevice(device, productOverrides, library);
      // The size of a device that has become another model is that of the other.
      const sized =
        base && present && present.id !== base.id
          ? { ...device, sizeIn: undefined, ...deviceRackFieldsFromProduct(base) }
          : withKnownSize(get().scene, device, base);
      // Keeps the device's own `productId`, so that the project's entry is replaced and the device
      // needs no change. Only the copy for the library may get another id.
      const product = productFromDevice(sized, { productId, displayName, ...(base && { base }) });
      // The library may know the product under another id, and something else under this one.
      const names = { ...product, partNumber: product.model };
      // An id is taken if the user's library has a schematic product under it, or if it belongs to
      // a part that these names don't describe.
      const isTaken = (id: Id) =>
        userSchematicProduct(id, library) !== undefined || isIdOfOtherPart(id, names, library);
      // An item that the library already has for this device is overwritten under its own id. Only
      // without one is an id sought, starting from `productId`.
      const libraryId =
        userItemOfDevice(device, productOverrides, library)?.id ?? firstFreeId(productId, isTaken);
      if (!saveToLibrary({ ...product, id: libraryId })) return false;
      commitScene(set, get, "project", (scene) => keepInProject(scene, product));
      const done = `Updated “${product.displayName}” under ${product.category[0]}.`;
      set({ userMessage: done + paletteNote(product) });
      return true;
    },

    saveDeviceAsNewProduct(deviceId, info) {
      const { scene } = get();
      const device = resolveMasterDevice(scene, deviceId);
      // Plates, like a device that isn't found, end the action without a message.
      if (!device || isPlateDevice(device)) return null;

      const manufacturer = info.manufacturer.trim();
      const partNumber = info.partNumber.trim();
      const fullName = joinManufacturerAndPart(manufacturer, partNumber);
      const displayName = info.displayName?.trim() || fullName;
      const path = cleanFolderPath(info.categoryPath ?? [info.category, info.subcategory]);
      // A blank part number passes as long as a display name was typed, since `displayName` only
      // falls back to the joined names. The path needs at least two levels.
      if (!displayName || !manufacturer || path.length < 2) {
        return refuse("Part number, manufacturer, category, and subcategory are required.");
      }

      const base = deviceProduct(device, scene.productOverrides);
      const names = { displayName, manufacturer, partNumber };
      const productId = newProductId(names, scene.productOverrides, libraryState());
      const options = { productId, displayName, asCustom: true, ...(base && { base }) };
      // The order of the spreads matters: what the user typed replaces what was read from the
      // device. With a blank part number, the model from `productFromDevice` stays.
      const product: Product = {
        ...productFromDevice(withKnownSize(scene, device, base), options),
        category: normalizeCategoryPath(path),
        manufacturer,
        ...(partNumber && { model: partNumber }),
      };
      if (!saveToLibrary(product)) return null;

      commitScene(set, get, "front", (next) => {
        keepInProject(next, product);
        // Looked up again, because the edit has to reach the device in the scene that this commit
        // hands over, not the one read before it.
        const master = resolveMasterDevice(next, deviceId);
        if (!master) return;
        const named = manufacturerAndPartPatch(master, base, { manufacturer, partNumber });
        Object.assign(master, { productId, ...named });
        // Comes after the assignment, so that the copies take over the new product and names.
        syncCopiesOfDevice(next, master.id);
      });
      set({ userMessage: `Saved “${displayName}” under ${path[0]}.${paletteNote(product)}` });
      return productId;
    },

    saveComponentToLibrary(componentId, info) {
      const component = findComponent(get().scene, componentId);
      if (!component || isAnnotation(component)) return null;

      const make = info.manufacturer.trim();
      const partNumber = info.partNumber.trim();
      const name = info.name?.trim() || joinManufacturerAndPart(make, partNumber);
      const folder = cleanFolderPath(info.folder ?? []);
      // A typed folder wins over category and subcategory. It may have a single level: ["Racks"]
      // is enough as a folder, whereas without a folder both names must be there to make a path of
      // two.
      const path = folder.length > 0 ? folder : cleanFolderPath([info.category, info.subcategory]);
      const isFiled = folder.length > 0 || path.length === 2;
      if (!name || !make || !isFiled) {
        return refuse("Name, manufacturer, category, and subcategory are required.");
      }
      // Who types this model for another display has it lying or upright, as that one hangs.
      const { w, d, h } = sizeOfBody(component);
      // Written as a negated test so that NaN is refused as well; `w <= 0` would let it through.
      if (!(w > 0 && d > 0 && h > 0)) {
        return refuse("Width, depth, and height must be greater than zero.");
      }

      const category = normalizeCategoryPath(path);
      // Is false for anything but a rack, which leaves the field out below. It has to be read
      // before the commit gives the component another `partId`.
      const rackSeries = component.kind === "rack" && rackSeriesOf(component);
      // Optional fields are left out rather than set to undefined or zero: a `ruCount` of 0, for
      // instance, adds no `rackUnits`.
      const part: LibraryPartItem = {
        id: userPartIdFor(name, (id) => elevationPartById(id, libraryState()) !== undefined),
        name,
        kind: partKind(component),
        category,
        make,
        ...(partNumber && { model: partNumber }),
        ...{ widthIn: w, depthIn: d, heightIn: h },
        ...(component.ruCount && component.ruCount > 0 && { rackUnits: component.ruCount }),
        ...(component.rackMount && { railSpan: component.rackMount.railSpan }),
        ...(rackSeries && { rackSeries }),
        ...drawingOf(component),
      };
      if (!addUserElevationPart(part)) return refuse("Could not save that part.");

      commitScene(set, get, "front", (scene) => {
        const saved = findComponent(scene, componentId);
        if (!saved) return false;
        // The component shows the part's name as its model when no part number was typed, although
        // the part itself then has no `model`.
        Object.assign(saved, { partId: part.id, make, model: partNumber || name });
        if (isAnnotationModule(saved)) saved.moduleId = part.id;
        // The part that it was made from has told its series until now.
        if (rackSeries) saved.rackSeries = rackSeries;
        // A label that the user has given stays; only a missing or blank one is filled.
        if (!saved.label?.trim()) saved.label = name;
      });
      set({ userMessage: `Saved “${name}” under ${categoryPathText(category)}.` });
      return part.id;
    },
  };
}

/**
 * The size may stand in what draws the device on an elevation alone. What goes into racks, or stands
 * on elevations only, has one in any case.
 */
function withKnownSize(scene: Scene, device: SchematicDevice, product?: Product): SchematicDevice {
  // Gives a copy with `sizeIn` filled in, and never changes the device in the scene. If no size is
  // found, the device comes back as it is. `resolveDeviceSize` serves devices that must have a
  // size, `knownDeviceSize` those that can do without.
  const component = findComponentAnywhere(scene, device.elevationComponentId);
  const needsSize = hasRackSize(device, product) || !productHasFormats(device);
  const sizeOf = needsSize ? resolveDeviceSize : knownDeviceSize;
  const sizeIn = sizeOf(device, product, component);
  return sizeIn ? { ...device, sizeIn } : device;
}

/** Where to look for what the palette of schematics doesn't have */
function paletteNote(product: Product): string {
  // The empty string lets callers append the result to their message in either case; the note
  // brings its own leading space.
  if (productHasFormats(product)) return "";
  return " It has no connectors, so it is in the library on elevations, sections, and plans.";
}

/** Other people open the project without this user's library. */
function keepInProject(scene: Scene, product: Product): void {
  // Builds a new record instead of writing into the old one, which may still be held elsewhere. An
  // entry with the same id is replaced.
  scene.productOverrides = { ...scene.productOverrides, [product.id]: product };
}

/** What the user has drawn, with the device that it stands for */
function drawingOf(component: SceneComponent): Partial<LibraryPartItem> {
  // Anything but an annotation module adds nothing to the part. The pieces are copied, so that
  // later edits of the drawing don't reach into the library item.
  const { moduleView, modulePieces, role } = component;
  if (!isAnnotationModule(component)) return {};
  const knownRole = normalizeRole(role);
  return {
    ...(moduleView && { moduleView }),
    ...(modulePieces && { modulePieces: copyRecords(modulePieces) }),
    ...(knownRole && { role: knownRole }),
  };
}

function partKind({ kind }: SceneComponent): LibraryPartItem["kind"] {
  // Ceiling items and annotations are filed as "generic", and other kinds keep their name: "rack"
  // stays "rack". A new scene kind that library parts don't know fails type checking here.
  return kind === "ceiling" || kind === "annotation" ? "generic" : kind;
}
