import type { SceneComponent } from "../../foundations/model/scene";
import { distinctNames } from "../../foundations/model/text/textRules";
import type { LibraryKind } from "./libraryFile";
import { elevationPartFolderPath } from "./libraryFolders";
import { elevationPartFolders, partCategory } from "./parts/elevationPartFolders";
import { builtInElevationParts } from "./parts/elevationParts";
import { productManufacturer } from "./productNames";
import { builtInProducts, productHasFormats, productOfItem } from "./products";
import { ownItems, type UserLibrary, userElevationParts } from "./userLibrary";

/** What a form offers when the user files an item: each list by name, without repeats. */
interface LibraryFolderChoices {
  categories: string[];
  /** By category */
  subcategories: ReadonlyMap<string, string[]>;
  manufacturers: string[];
}

/** What an item must have before it goes into the user's library. */
export interface LibraryDetails {
  name: string;
  manufacturer: string;
  category: string;
  subcategory: string;
  /** Parts may lie deeper than category and subcategory tell. */
  folder?: string[];
}

const neededFields = ["name", "manufacturer"] as const;
const filedUnder = ["category", "subcategory"] as const;

/** The fields that are still blank; none when the item may be saved. A folder says where it is filed. */
export function missingLibraryFields(details: LibraryDetails): (keyof LibraryDetails)[] {
  const isFiled = details.folder !== undefined && details.folder.length > 0;
  const fields = isFiled ? neededFields : [...neededFields, ...filedUnder];
  return fields.filter((field) => details[field].trim() === "");
}

/** What a component of the physical views brings along when it becomes a part of the library. */
export function componentProductInfo(
  component: SceneComponent,
  library: UserLibrary,
): LibraryDetails {
  const { label, model, make, partId } = component;
  const folder = partId ? elevationPartFolderPath(partId, library) : [];
  return {
    name: label?.trim() || model?.trim() || "",
    manufacturer: make?.trim() ?? "",
    ...(partId ? partCategory(partId, library) : { category: "", subcategory: "" }),
    ...(folder.length > 0 && { folder }),
  };
}

export function libraryFolders(kind: LibraryKind, library: UserLibrary): LibraryFolderChoices {
  return kind === "schematic-products" ? productChoices(library) : partChoices(library);
}

function productChoices(library: UserLibrary): LibraryFolderChoices {
  const products = new Map(builtInProducts.map((product) => [product.id, product]));
  for (const item of ownItems("schematic-products", library)) {
    products.set(item.id, productOfItem(item));
  }

  const found = new ChoiceCollector();
  for (const product of products.values()) {
    if (!productHasFormats(product)) continue;
    found.addFolder(product.category[0], product.category[1]);
    found.addManufacturer(productManufacturer(product));
  }
  return found.choices();
}

function partChoices(library: UserLibrary): LibraryFolderChoices {
  const found = new ChoiceCollector();
  for (const { label, subcategories = [] } of elevationPartFolders) {
    found.addFolder(label);
    // The folders of manufacturers are no subcategories: the manufacturer is asked for on its own.
    for (const folder of subcategories) found.addFolder(label, folder.label);
  }
  for (const part of builtInElevationParts) found.addManufacturer(part.make);
  // Folders that the user has made stand here before anything lies in them.
  for (const [category, subcategory] of library.layout.createdElevationFolders) {
    found.addFolder(category, subcategory);
  }
  for (const { part, category, subcategory } of userElevationParts(library)) {
    found.addFolder(category, subcategory);
    found.addManufacturer(part.make);
  }
  return found.choices();
}

class ChoiceCollector {
  private readonly folders = new Map<string, Set<string>>();
  private readonly manufacturers = new Set<string>();

  addFolder(category: string | undefined, subcategory?: string): void {
    const name = category?.trim();
    if (!name) return;
    const below = this.folders.get(name) ?? new Set();
    this.folders.set(name, below);
    if (subcategory?.trim()) below.add(subcategory.trim());
  }

  addManufacturer(name: string | undefined): void {
    if (name?.trim()) this.manufacturers.add(name.trim());
  }

  choices(): LibraryFolderChoices {
    return {
      categories: distinctNames(this.folders.keys()),
      subcategories: new Map(
        [...this.folders].map(([name, below]) => [name, distinctNames(below)]),
      ),
      manufacturers: distinctNames(this.manufacturers),
    };
  }
}
