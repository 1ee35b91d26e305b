import { railSpanName } from "../../foundations/model/geometry/railSlots";
import type { Product, SceneComponent, SchematicDevice, Size } from "../../foundations/model/scene";
import { renamedParts } from "./deviceProducts";
import { type ElevationPart, elevationPartCalled, equipmentModels } from "./parts/elevationParts";
import { deviceProduct, type ProductOverrides } from "./productLookup";
import { isSameModelName, productCalled } from "./productNames";
import { builtInProducts, findBuiltInProduct } from "./products";
import { type RackSizeOption, rackSizeOptionOf } from "./rackSizes";
import { type UserLibrary, userElevationParts, userProducts } from "./userLibrary";

/**
 * Equipment is what its make and model say now, whatever it was made from: a model of the project, else of
 * the user's libraries, else of the catalogue.
 */

type ModelNames = Pick<SceneComponent, "make" | "model">;

export function productOfModel(
  names: ModelNames,
  overrides: ProductOverrides,
  library: UserLibrary,
): Product | undefined {
  return productCalled(names, knownProducts(overrides, library));
}

/** Nothing for a device that has become a model which no library knows. */
export function productOfDevice(
  device: SchematicDevice,
  overrides: ProductOverrides,
  library: UserLibrary,
): Product | undefined {
  const former = deviceProduct(device, overrides);
  const renamed = former && renamedParts(device, former);
  if (!renamed) return former;
  return productOfModel({ make: renamed.manufacturer, model: renamed.model }, overrides, library);
}

function knownProducts(overrides: ProductOverrides, library: UserLibrary): Product[] {
  return [...ownProducts(overrides, library), ...builtInProducts];
}

/** Those that are in no catalogue */
function ownProducts(overrides: ProductOverrides, library: UserLibrary): Product[] {
  return [...Object.values(overrides ?? {}), ...userProducts(library)];
}

export interface ModelSize {
  size: Size;
  /** The room that it takes in a rack */
  room: RackSizeOption;
}

export interface ModelSizes {
  sizeOf(names: ModelNames): ModelSize | undefined;
  /** Equipment that has none of these was given a size of its own. */
  all: readonly ModelSize[];
}

export function modelSizes(overrides: ProductOverrides, library: UserLibrary): ModelSizes {
  const ownParts = userElevationParts(library).map(({ part }) => part);
  return {
    sizeOf(names) {
      const own = ownParts.find((part) => isSameModelName(part, names));
      const part = own ?? elevationPartCalled(names);
      const sized = knownProducts(overrides, library).filter(({ sizeIn }) => sizeIn);
      return sizeOfModel(productCalled(names, sized) ?? findBuiltInProduct(part?.id), part);
    },
    all: [
      ...ownProducts(overrides, library).flatMap((product) => sizeOfModel(product) ?? []),
      ...ownParts.flatMap((part) => sizeOfModel(undefined, part) ?? []),
      ...sizesOfCatalogue,
    ],
  };
}

/** Each edit of equipment asks for them. */
const sizesOfCatalogue: readonly ModelSize[] = [
  ...builtInProducts.flatMap((product) => sizeOfModel(product) ?? []),
  ...equipmentModels.flatMap((part) => sizeOfModel(findBuiltInProduct(part.id), part) ?? []),
];

function sizeOfModel(product?: Product, part?: ElevationPart): ModelSize | undefined {
  const size = product?.sizeIn ?? part?.size;
  const panel = part && { ruCount: part.ruCount, rackWidth: railSpanName(part.railSpan) };
  return size && { size, room: rackSizeOptionOf(product ?? panel ?? {}) };
}
