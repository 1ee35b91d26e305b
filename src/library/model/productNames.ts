import { oncePerRecord } from "../../foundations/model/editing/keptValues";
import { isSameTree } from "../../foundations/model/editing/recordCopies";
import type { Product, SchematicDevice } from "../../foundations/model/scene";
import {
  closenessTo,
  searchedNames,
  searchMatcher,
  searchText,
} from "../../foundations/model/text/searchText";
import { compareNames } from "../../foundations/model/text/textRules";
import { deviceRoles } from "./deviceRoles";
import { blankProductId, builtInProducts } from "./products";

/**
 * Manufacturer, model and full name of products and devices. Neither is always stored: the user's
 * products may leave them out, and a device may carry only a label.
 */

/** Main folders in which a folder for the type comes before that of the manufacturer */
const typedFolders: readonly (readonly [string, string])[] = [
  ["Audio", "Loudspeakers"],
  ["Video", "Displays"],
  ["Video", "Switching"],
];

export function manufacturerFromCategory(category: readonly string[]): string {
  const hasType = typedFolders.some(([main, sub]) => category[0] === main && category[1] === sub);
  return category[hasType ? 3 : 2]?.trim() ?? "";
}

export function productManufacturer(product: Pick<Product, "manufacturer" | "category">): string {
  return product.manufacturer?.trim() || manufacturerFromCategory(product.category);
}

type NamedProduct = Pick<Product, "model" | "manufacturer" | "category" | "displayName">;

export function productModel(product: NamedProduct): string {
  const name = product.displayName.trim();
  return product.model?.trim() || withoutManufacturer(name, productManufacturer(product)) || name;
}

/** The name behind its manufacturer's name; nothing when it does not begin with that. */
function withoutManufacturer(name: string, manufacturer: string): string | undefined {
  const prefix = `${manufacturer} `;
  const startsWithManufacturer =
    manufacturer !== "" && name.toLowerCase().startsWith(prefix.toLowerCase());
  return startsWithManufacturer ? name.slice(prefix.length).trim() : undefined;
}

type NamedDevice = Pick<SchematicDevice, "label" | "manufacturer" | "partNumber">;

/** A device whose manufacturer was emptied has none, whatever its product says. */
export function deviceManufacturer(device: NamedDevice, product?: Product): string {
  return device.manufacturer?.trim() ?? (product ? productManufacturer(product) : "");
}

export function devicePartNumber(device: NamedDevice, product?: Product): string {
  if (device.partNumber !== undefined) return device.partNumber.trim();
  const name = device.label.trim() || (product?.displayName ?? "");
  // The name of a product may say what it is: "Acme Ceiling Speaker" for an Acme CS-40.
  if (product && name === product.displayName.trim()) return productModel(product);
  return withoutManufacturer(name, deviceManufacturer(device, product)) ?? name;
}

export function joinManufacturerAndPart(manufacturer = "", part = ""): string {
  return [manufacturer, part].filter(Boolean).join(" ");
}

interface DeviceNameParts {
  manufacturer: string;
  model: string;
  full: string;
}

export function deviceNameParts(device: NamedDevice, product?: Product): DeviceNameParts {
  const manufacturer = deviceManufacturer(device, product);
  const model = devicePartNumber(device, product);
  const joined = joinManufacturerAndPart(manufacturer, model);
  const isNamedByParts = device.partNumber !== undefined || device.manufacturer !== undefined;
  const full = isNamedByParts ? joined : device.label.trim() || product?.displayName || joined;
  return { manufacturer, model, full };
}

/** What a form offers when the device is saved to the user's library. */
export function deviceLibraryFields(
  device: NamedDevice & Pick<SchematicDevice, "productId">,
  product?: Product,
): { name: string; manufacturer: string; category: string; subcategory: string } {
  const known = device.productId === blankProductId ? undefined : product;
  return {
    name: devicePartNumber(device, known),
    manufacturer: deviceManufacturer(device, known),
    category: known?.category[0]?.trim() ?? "",
    subcategory: known?.category[1]?.trim() ?? "",
  };
}

export function categoryPathText(category: readonly string[]): string {
  return category.join(" / ");
}

// ── Search ───────────────────────────────────────────────────────────────────

/**
 * The products that match, those first that are called so: "core 8" means the Core 8, not a Core
 * with 8 inputs. Equally close ones stand by name. Nothing for a blank text.
 */
export function searchProducts(products: readonly Product[], query: string): Product[] {
  const matches = searchMatcher(query);
  if (!matches) return [];
  const closeness = closenessTo(query);
  return products
    .filter((product) => matches(searchTextsOf(product).all))
    .map((product) => ({ product, rank: closeness(searchTextsOf(product).names) }))
    .sort(
      ({ product: a, rank }, { product: b, rank: otherRank }) =>
        rank - otherRank || compareNames(a.displayName, b.displayName) || compareNames(a.id, b.id),
    )
    .map(({ product }) => product);
}

/** Products are never changed in place, so a key press need not build their texts again. */
const searchTextsOf = oncePerRecord((product: Product) => {
  const { displayName, description, category, id } = product;
  const [manufacturer, model] = [productManufacturer(product), productModel(product)];
  const role = deviceRoles.get(product.role)?.label;
  const names = searchedNames([displayName, model, `${manufacturer} ${model}`.trim()]);
  return { names, all: searchText([names.text, description, role, ...category, id]) };
});

interface ModelNames {
  make?: string;
  model?: string;
}

/** The product that goes by this manufacturer and part number, in any case of letters */
export function productCalled(
  names: ModelNames,
  products: readonly Product[] = builtInProducts,
): Product | undefined {
  return products.find((product) => isProductCalled(product, names));
}

export function isProductCalled(product: Product, names: ModelNames): boolean {
  const own = { make: productManufacturer(product), model: productModel(product) };
  return isSameModelName(own, names);
}

/** Half a name is none. */
export function isSameModelName(one: ModelNames, other: ModelNames): boolean {
  const [a, b] = [one, other].map(({ make = "", model = "" }) =>
    [make, model].map((name) => name.trim().toLowerCase()),
  );
  return isSameTree(a, b) && a?.every(Boolean) === true;
}

// ── Folders ──────────────────────────────────────────────────────────────────

export interface ProductFolder {
  name: string;
  /** Only the products that lie in this very folder */
  products: Product[];
  children: ProductFolder[];
}

/** A product lies where its category says, unless the caller knows better. */
export function productCategoryTree(
  products: readonly Product[] = builtInProducts,
  folderOf: (product: Product) => readonly string[] = ({ category }) => category,
): ProductFolder[] {
  const root: ProductFolder = { name: "", products: [], children: [] };
  for (const product of products) {
    const folder = folderOf(product);
    const path = folder.length > 0 ? folder : ["Other"];
    path.reduce(childFolder, root).products.push(product);
  }
  sortFolder(root);
  return root.children;
}

function childFolder(folder: ProductFolder, name: string): ProductFolder {
  const known = folder.children.find((child) => child.name === name);
  if (known) return known;
  const added: ProductFolder = { name, products: [], children: [] };
  folder.children.push(added);
  return added;
}

function sortFolder(folder: ProductFolder): void {
  folder.products.sort((a, b) => compareNames(a.displayName, b.displayName));
  folder.children.sort((a, b) => compareNames(a.name, b.name));
  folder.children.forEach(sortFolder);
}
