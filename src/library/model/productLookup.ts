import { firstFreeId } from "../../foundations/model/editing/ids";
import { ownEntry } from "../../foundations/model/files/unknownValues";
import type { Id, Product, Scene, SchematicDevice } from "../../foundations/model/scene";
import { slugText } from "../../foundations/model/text/textRules";
import { deviceRoles, normalizeRole } from "./deviceRoles";
import type { LibraryProductItem } from "./libraryFile";
import { blankProductId, findBuiltInProduct, isBuiltInProductId } from "./products";
import {
  findUserProduct,
  type UserLibrary,
  userElevationPart,
  userProductOfProject,
  userSchematicProduct,
} from "./userLibrary";

/** Devices of old projects were made from a role: "legacy:dsp". */
export const legacyProductPrefix = "legacy:";

export type ProductOverrides = Scene["productOverrides"];

/**
 * The product that a palette offers under an id: that of the catalogue, else of the user's libraries,
 * else of the project.
 */
export function getProduct(
  id: Id,
  overrides: ProductOverrides,
  library: UserLibrary,
): Product | undefined {
  const own = isBuiltInProductId(id) ? undefined : findUserProduct(id, library);
  return own ?? deviceProduct({ productId: id }, overrides);
}

/**
 * The product that a device was made from. The project has kept it as it was, so its drawings look the
 * same on every machine.
 */
export function deviceProduct(
  { productId: id }: Pick<SchematicDevice, "productId">,
  overrides: ProductOverrides,
): Product | undefined {
  return (
    findBuiltInProduct(id) ??
    ownEntry(overrides, id) ??
    (isLegacyProductId(id) ? legacyRoleProduct(legacyRole(id)) : undefined)
  );
}

/** The item of the user's libraries that is the same product as that of a device. */
export function userItemOfDevice(
  { productId }: Pick<SchematicDevice, "productId">,
  overrides: ProductOverrides,
  library: UserLibrary,
): LibraryProductItem | undefined {
  const kept = ownEntry(overrides, productId);
  const names = kept && { ...kept, name: kept.displayName };
  return userProductOfProject(productId, names, library);
}

export function isLegacyProductId(id: Id | undefined | null): boolean {
  return id?.startsWith(legacyProductPrefix) ?? false;
}

/** Whether the id is of a product that the user may change: one of his libraries or the project. */
export function isCustomProductId(id: Id | undefined | null): boolean {
  return Boolean(id) && !isLegacyProductId(id) && id !== blankProductId && !isBuiltInProductId(id);
}

/** The present role of a "legacy:" id; nothing when the program knows no such role. */
export function legacyRole(id: Id): string | undefined {
  return normalizeRole(id.slice(legacyProductPrefix.length));
}

function legacyRoleProduct(roleId: string | undefined): Product | undefined {
  const role = deviceRoles.get(roleId ?? "");
  if (!role) return undefined;
  return {
    id: `${legacyProductPrefix}${role.id}`,
    displayName: `${role.label} (legacy)`,
    category: ["Custom", "Legacy"],
    role: role.id,
    description: "Migrated from a role-based device",
    ports: role.defaultPorts.map((port, i) => ({ id: `p${i + 1}`, ...port })),
  };
}

interface ProductNames {
  displayName: string;
  manufacturer?: string;
  partNumber?: string;
}

/**
 * An id for a new product: "custom-stage-box", or "custom-stage-box-2" when the project has that one. Where
 * the library has the same equipment under it, the new one replaces that; it never replaces anything else.
 */
export function newProductId(
  names: Required<ProductNames>,
  overrides: ProductOverrides,
  library: UserLibrary,
): Id {
  const { displayName, manufacturer, partNumber } = names;
  const isOfOther = (id: Id) => {
    const stored = userSchematicProduct(id, library);
    if (!stored) return isIdOfOtherPart(id, names, library);
    return stored.manufacturer !== manufacturer || (stored.model ?? "") !== partNumber;
  };
  return firstFreeId(
    `custom-${slugText(displayName).slice(0, 40) || "product"}`,
    (id) => isBuiltInProductId(id) || ownEntry(overrides, id) !== undefined || isOfOther(id),
  );
}

/** A device without jacks goes into the library as a part: it must not take the place of another. */
export function isIdOfOtherPart(
  id: Id,
  { displayName, manufacturer, partNumber }: ProductNames,
  library: UserLibrary,
): boolean {
  const part = userElevationPart(id, library);
  const model = partNumber || displayName;
  return part !== undefined && (part.make !== manufacturer || (part.model ?? part.name) !== model);
}
