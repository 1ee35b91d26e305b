import type { Product } from "../../foundations/model/scene";
import { compareNames } from "../../foundations/model/text/textRules";
import { productFolderPath } from "./libraryFolders";
import { type ProductFolder, productCategoryTree } from "./productNames";
import { builtInProducts, productHasFormats } from "./products";
import { type UserLibrary, userProducts } from "./userLibrary";

/**
 * All products that can stand on a schematic page, by name. A built-in product wins over one of the
 * user with the same id.
 */
export function schematicProducts(library: UserLibrary): Product[] {
  const all = [...userProducts(library), ...builtInProducts];
  const byId = new Map(all.map((product) => [product.id, product]));
  return [...byId.values()]
    .filter(productHasFormats)
    .sort((a, b) => compareNames(a.displayName, b.displayName));
}

/** The products in the folders in which the user finds them. */
export function schematicProductFolders(
  products: readonly Product[],
  library: UserLibrary,
): ProductFolder[] {
  return productCategoryTree(products, (product) => productFolderPath(product, library));
}

export function folderProductCount({ products, children }: ProductFolder): number {
  return children.reduce((count, child) => count + folderProductCount(child), products.length);
}
