import type { Product } from "../../foundations/model/scene";
import { compareNames } from "../../foundations/model/text/textRules";
import { findUserProduct, userLibraryItems } from "../services/libraryState";
import { productFolderPath } from "./libraryFolders";
import { isProductItem } from "./libraryItems";
import { type ProductFolder, productCategoryTree } from "./productNames";
import { builtInProducts, productHasFormats } from "./products";

/**
 * All products that can stand on a schematic page, by name. A built-in product wins over one of the
 * user with the same id.
 */
export function schematicProducts(): Product[] {
  const kind = "schematic-products";
  const ofUser = userLibraryItems(kind)
    .filter((item) => isProductItem(item, kind))
    .flatMap(({ id }) => findUserProduct(id) ?? []);
  const byId = new Map([...ofUser, ...builtInProducts].map((product) => [product.id, product]));
  return [...byId.values()]
    .filter(productHasFormats)
    .sort((a, b) => compareNames(a.displayName, b.displayName));
}

/** The products in the folders in which the user finds them. */
export function schematicProductFolders(products: readonly Product[]): ProductFolder[] {
  return productCategoryTree(products, productFolderPath);
}

export function folderProductCount({ products, children }: ProductFolder): number {
  return children.reduce((count, child) => count + folderProductCount(child), products.length);
}
