import { railSpanLabel } from "../../foundations/model/geometry/railSlots";
import type { Id, Product, ProductPort } from "../../foundations/model/scene";
import { otherConnectorId } from "../../signals/model/standards/defaultStandards";
import { catalogueItems } from "./catalogue";
import type { LibraryProductItem } from "./libraryFile";

/** What a device carries in the place of a product when it was drawn by hand. */
export const blankProductId = "blank";

export const builtInProducts: readonly Product[] = catalogueItems.map(catalogueProduct);

const builtInById = new Map(builtInProducts.map((product) => [product.id, product]));

/** Two products of the catalogue were once called otherwise; devices may still hold these ids. */
const oldProductIds = new Map([
  ["control-crestron-cp4n", "crestron-cp4n"],
  ["touchpanel-crestron-tsw-1070", "crestron-tsw-1070"],
]);

export function currentProductId(id: Id): Id {
  return oldProductIds.get(id) ?? id;
}

export function findBuiltInProduct(id: Id | undefined | null): Product | undefined {
  return id ? builtInById.get(currentProductId(id)) : undefined;
}

export function isBuiltInProductId(id: Id | undefined | null): boolean {
  return findBuiltInProduct(id) !== undefined;
}

/** The product of a library item, of the catalogue and of the user's libraries alike. */
export function productOfItem(item: LibraryProductItem): Product {
  return { ...withoutPorts(item), ports: item.ports.map(plainPort) };
}

/** Leaves the jacks to the catalogue, which reads them when they are first asked for. */
function catalogueProduct(item: LibraryProductItem): Product {
  return {
    ...withoutPorts(item),
    get ports() {
      return item.ports;
    },
  };
}

function withoutPorts(item: LibraryProductItem): Omit<Product, "ports"> {
  const { id, name, category, role, widthIn: w, depthIn: d, heightIn: h } = item;
  const product: Omit<Product, "ports"> = { id, displayName: name, category, role };
  if (item.description) product.description = item.description;
  if (item.manufacturer) product.manufacturer = item.manufacturer;
  if (item.model) product.model = item.model;
  if (item.rackUnits !== undefined) product.ruCount = item.rackUnits;
  if (item.rackMountable !== undefined) product.rackMountable = item.rackMountable;
  if (item.rackWidth) product.rackWidth = item.rackWidth;
  if (w !== undefined && d !== undefined && h !== undefined) product.sizeIn = { w, d, h };
  return product;
}

/**
 * A port with the fields that a product keeps. A name of its own belongs to a jack only while no
 * connector of the standards fits it.
 */
export function plainPort(port: ProductPort): ProductPort {
  const { id, name, direction, signal, format, connector, connectorLabel } = port;
  const plain: ProductPort = { id, name, direction, signal, format };
  if (connector) plain.connector = connector;
  if (connector === otherConnectorId && connectorLabel) plain.connectorLabel = connectorLabel;
  return plain;
}

export function isRackMountable(product: Pick<Product, "rackMountable" | "ruCount">): boolean {
  return product.rackMountable ?? hasUnits(product.ruCount);
}

/** Nothing for a product that goes into no rack, or whose height there is unknown. */
export function productRackUnits(
  product: Pick<Product, "rackMountable" | "ruCount">,
): number | undefined {
  const { ruCount } = product;
  return isRackMountable(product) && hasUnits(ruCount) ? ruCount : undefined;
}

function hasUnits(ruCount: number | undefined): ruCount is number {
  return ruCount !== undefined && ruCount > 0;
}

/** "1 RU · half-width" */
export function rackSummaryText(product: Product): string {
  const units = productRackUnits(product);
  if (units === undefined) return "Not rack-mountable";
  const width = railSpanLabel(product.rackWidth);
  return width ? `${units} RU · ${width}` : `${units} RU`;
}

/** Only products with a jack that carries something can stand on a schematic page. */
export function productHasFormats(product: { ports: readonly { format: string }[] }): boolean {
  return product.ports.some(({ format }) => format.trim() !== "");
}
