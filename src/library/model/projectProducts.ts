import { settleArrivals } from "../../foundations/model/editing/arrivals";
import { copyRecords, isSameTree } from "../../foundations/model/editing/recordCopies";
import { currentSchematicPages } from "../../foundations/model/editing/schematicRecords";
import { ownEntry } from "../../foundations/model/files/unknownValues";
import type {
  Id,
  Product,
  ProductPort,
  Scene,
  SchematicStandards,
} from "../../foundations/model/scene";
import { adoptStandards, usedStandards } from "../../signals/model/standards/carriedStandards";
import { connectorById } from "../../signals/model/standards/connectorLookups";
import {
  builtInStandards,
  defaultConnectors,
  defaultFormats,
  defaultPortTemplates,
  defaultSignalClasses,
  otherConnectorId,
} from "../../signals/model/standards/defaultStandards";
import { productPortsFromDevice } from "./deviceProducts";
import type { ItemStandards, LibraryProductItem } from "./libraryFile";
import { productToLibraryItem } from "./libraryItems";
import { getProduct } from "./productLookup";
import { isBuiltInProductId, plainPort } from "./products";
import { findUserProduct, type UserLibrary, userSchematicProduct } from "./userLibrary";

/**
 * A project keeps the products of its devices, so that it looks the same on every machine, and
 * whatever becomes of the library. Gives the ids that they have in the project.
 */
export function keepProducts(
  scene: Scene,
  products: readonly Product[],
  isSame: (product: Product, other: Product) => boolean = isSameProduct,
): ReadonlyMap<Id, Id> {
  const present = Object.values(scene.productOverrides ?? {});
  const { ids, added } = settleArrivals(products, present, isSame);
  if (added.length > 0) {
    const entries = added.map((product) => [product.id, product]);
    scene.productOverrides = { ...scene.productOverrides, ...Object.fromEntries(entries) };
  }
  return ids;
}

/**
 * A project of an older version may lack the products of its devices: it keeps those of this machine's
 * library that have jacks in common with them. Any other one of the same id may be another product.
 */
export function keepLibraryProducts(scene: Scene, library: UserLibrary): void {
  const versions = currentSchematicPages(scene).flatMap((page) => [page, ...page.versions]);
  const products = versions
    .flatMap(({ devices }) => devices)
    .flatMap((device) => {
      const { productId, id, ports } = device;
      const isKept = ownEntry(scene.productOverrides, productId) !== undefined;
      const product = findUserProduct(productId, library);
      if (isKept || isBuiltInProductId(productId) || !product) return [];
      const jacks = new Set(productPortsFromDevice(id, ports).map(jackKey));
      const isSame = jacks.size === 0 || product.ports.some((port) => jacks.has(jackKey(port)));
      return isSame ? product : [];
    });
  const hasSameId = (product: Product, other: Product) => product.id === other.id;
  if (products.length > 0) keepProducts(scene, [...new Set(products)], hasSameId);
}

function jackKey({ id, name, format }: ProductPort): string {
  return [id, name, format].join("\0");
}

/** Whether drawings show both alike. Each library has folders of its own. */
function isSameProduct(a: Product, b: Product): boolean {
  return isSameTree(shownOf(a), shownOf(b));
}

function shownOf(product: Product) {
  const { displayName, role, manufacturer = "", model = "", sizeIn = null } = product;
  const { ruCount = 0, rackMountable = ruCount > 0, rackWidth = "full" } = product;
  const ports = product.ports.map(plainPort);
  return {
    ...{ displayName, role, manufacturer, model, sizeIn },
    ...{ ruCount, rackMountable, rackWidth, ports },
  };
}

// ── Between a project and the library ────────────────────────────────────────

/** A file knows the built-in connectors only: an own one has its name there, and what it is beside. */
const longestConnectorLabel = 40;

/** The library item for a product of a project with these standards. */
export function carriedItem(product: Product, standards: SchematicStandards): LibraryProductItem {
  const item = productToLibraryItem(product);
  const ownConnectors: Record<Id, Id> = {};
  for (const port of item.ports) {
    const own = port.connector && connectorById(port.connector, standards);
    if (!own || defaultConnectors.some(({ id }) => id === own.id)) continue;
    ownConnectors[port.id] = own.id;
    port.connector = otherConnectorId;
    port.connectorLabel = own.label.trim().slice(0, longestConnectorLabel);
  }
  const used = usedStandards(standards, product.ports);
  const own = withoutBuiltIn(used);
  const isPlain = Object.values(own).every((list) => list.length === 0);
  return isPlain ? item : { ...item, standards: { ...own, ownConnectors } };
}

/** What not every project has from the start */
function withoutBuiltIn(standards: SchematicStandards): SchematicStandards {
  const own = <T extends { id: Id }>(records: readonly T[], builtIn: readonly T[]) =>
    records.filter((record) => !builtIn.some((other) => isSameTree(record, other)));
  return {
    signalClasses: own(standards.signalClasses, defaultSignalClasses),
    formats: own(standards.formats, defaultFormats),
    connectors: own(standards.connectors, defaultConnectors),
    portTemplates: own(standards.portTemplates, defaultPortTemplates),
  };
}

/**
 * Takes a product into a project, with what its jacks need there. Gives the product as its devices have
 * it: another one of the project may have its id already.
 */
export function takeProduct(scene: Scene, product: Product, library: UserLibrary): Product {
  // The project's own one may have the id of another one in the library.
  const isOfLibrary = findUserProduct(product.id, library) === product;
  const item = isOfLibrary ? userSchematicProduct(product.id, library) : undefined;
  const ports = product.ports.map((port) => withOwnConnector(port, item?.standards));
  const carried = withRecords(builtInStandards, item?.standards);
  adoptStandards(scene.schematicStandards, usedStandards(carried, ports), ports);
  const taken = { ...product, ports };
  const id = item && keepProducts(scene, [taken]).get(product.id);
  return id ? { ...taken, id } : taken;
}

/** The product as it would be in a project, and the signals that this would have then */
export function productIfTaken(scene: Scene, productId: Id, library: UserLibrary) {
  const standards = copyRecords(scene.schematicStandards);
  const offered = getProduct(productId, scene.productOverrides, library);
  const project = { ...scene, schematicStandards: standards };
  return { product: offered && takeProduct(project, offered, library), standards };
}

function withOwnConnector(port: ProductPort, standards: ItemStandards | undefined): ProductPort {
  const own = new Map(Object.entries(standards?.ownConnectors ?? {}));
  const connector = own.get(port.id);
  return connector ? plainPort({ ...port, connector }) : { ...port };
}

/** The standards with other records in the place of those that have the same id. */
function withRecords(
  standards: SchematicStandards,
  own: SchematicStandards | undefined,
): SchematicStandards {
  if (!own) return standards;
  const merged = <T extends { id: Id }>(records: readonly T[], others: readonly T[]) => [
    ...records.filter(({ id }) => !others.some((other) => other.id === id)),
    ...others,
  ];
  return {
    signalClasses: merged(standards.signalClasses, own.signalClasses),
    formats: merged(standards.formats, own.formats),
    connectors: merged(standards.connectors, own.connectors),
    portTemplates: merged(standards.portTemplates, own.portTemplates),
  };
}
