import { withUniqueIds } from "../../foundations/model/editing/ids";
import type {
  DevicePort,
  Id,
  Product,
  ProductPort,
  SchematicDevice,
} from "../../foundations/model/scene";
import { normalizeRole } from "./deviceRoles";
import {
  deviceProduct,
  isLegacyProductId,
  legacyProductPrefix,
  legacyRole,
  type ProductOverrides,
} from "./productLookup";
import {
  deviceNameParts,
  joinManufacturerAndPart,
  productManufacturer,
  productModel,
} from "./productNames";
import { currentProductId, findBuiltInProduct, plainPort } from "./products";
import { type RackFields, rackSizeOptionOf } from "./rackSizes";

/** The jacks of a new device: their ids begin with the id of the device. */
export function productInstancePorts(product: Pick<Product, "ports">, deviceId: Id): DevicePort[] {
  return product.ports.map((port) => ({ ...plainPort(port), id: `${deviceId}-${port.id}` }));
}

const longestPortId = 48;

/** The jacks of a product that is made from a device. */
export function productPortsFromDevice(deviceId: Id, ports: readonly DevicePort[]): ProductPort[] {
  return withUniqueIds(
    ports.map((port, position) => {
      const isOwn = port.id.startsWith(`${deviceId}-`);
      const ownId = isOwn ? port.id.slice(deviceId.length + 1) : port.id;
      const cleanId = ownId.replace(/[^A-Za-z0-9._-]+/g, "-").replace(/^-+|-+$/g, "");
      const isUsable = cleanId !== "" && cleanId.length <= longestPortId;
      return { ...plainPort(port), id: isUsable ? cleanId : `p${position + 1}` };
    }),
  );
}

interface ProductFromDeviceOptions {
  productId?: Id;
  /** The product that the device was made from */
  base?: Product;
  displayName?: string;
  /** Makes a new product of the project in the place of a newer state of the base. */
  asCustom?: boolean;
}

/** The product that would give a device such as this one, as large as it. */
export function productFromDevice(
  device: SchematicDevice,
  options: ProductFromDeviceOptions = {},
): Product {
  const id = options.productId || device.productId || "custom";
  const base = options.base ?? findBuiltInProduct(id);
  const name =
    options.displayName?.trim() || device.label.trim() || base?.displayName || "Custom product";
  const product: Product = {
    id,
    displayName: name,
    category: ["Custom", "Project"],
    role: device.role || base?.role || "source",
    ...rackFieldsFromDevice(device, base),
    ports: productPortsFromDevice(device.id, device.ports),
  };
  const size = device.sizeIn ?? base?.sizeIn;
  if (size) product.sizeIn = { ...size };
  if (!base) return product;

  if (base.description) product.description = base.description;
  if (options.asCustom) return product;

  // Devices without names of their own read theirs from the product, in older versions too.
  const { displayName, manufacturer, model } = base;
  product.displayName = displayName;
  product.category = [...base.category];
  if (manufacturer) product.manufacturer = manufacturer;
  if (model) product.model = model;
  return product;
}

/** What a device is called that somebody has called otherwise than its product; else nothing. */
export function renamedParts(device: SchematicDevice, base: Product) {
  const parts = deviceNameParts(device, base);
  const ownNames = joinManufacturerAndPart(productManufacturer(base), productModel(base));
  return [base.displayName.trim(), ownNames, ""].includes(parts.full) ? undefined : parts;
}

/** Products may be higher than devices can say, so those of the base stay while nothing differs. */
function rackFieldsFromDevice(device: SchematicDevice, base: RackFields = {}): RackFields {
  const { id, ruCount, rackWidth } = rackSizeOptionOf(device, base);
  if (id !== rackSizeOptionOf(base).id) {
    return ruCount === undefined
      ? { rackMountable: false }
      : { ruCount, rackWidth, rackMountable: true };
  }
  return {
    ...(base.ruCount !== undefined && { ruCount: base.ruCount }),
    ...(base.rackMountable !== undefined && { rackMountable: base.rackMountable }),
    ...(base.rackWidth !== undefined && { rackWidth: base.rackWidth }),
  };
}

/** A device of an older project with today's role and product ids; the same record if it has them. */
export function normalizeDeviceProductRef(device: SchematicDevice): SchematicDevice {
  const role = normalizeRole(device.role) ?? device.role;
  const productId = currentProductRef(device.productId, role);
  const isCurrent = role === device.role && productId === device.productId;
  return isCurrent ? device : { ...device, role, productId };
}

function currentProductRef(productId: Id | undefined, role: string): Id {
  if (!productId) return normalizeRole(role) ? `${legacyProductPrefix}${role}` : "custom";
  if (!isLegacyProductId(productId)) return currentProductId(productId);
  const known = legacyRole(productId);
  return known ? `${legacyProductPrefix}${known}` : productId;
}

/** Network wires are matched against the switch side, whatever its jack is named. */
export function isNetworkSwitchPort(
  device: Pick<SchematicDevice, "role" | "productId">,
  port: Pick<DevicePort, "signal" | "format">,
  overrides: ProductOverrides,
): boolean {
  return (
    device.role === "network" &&
    deviceProduct(device, overrides)?.role === "network" &&
    (port.signal === "network" || port.format === "ethernet")
  );
}
