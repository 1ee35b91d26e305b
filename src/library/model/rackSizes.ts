import { clamp } from "../../foundations/model/geometry/clamp";
import { railSpanSlots } from "../../foundations/model/geometry/railSlots";
import type { Product, RackWidth, SchematicDevice } from "../../foundations/model/scene";

/** A size that equipment may take in a rack; without one it goes into no rack. */
export type RackSizeOption =
  | { id: string; label: string; ruCount: number; rackWidth: RackWidth }
  | { id: "none"; label: "None"; ruCount?: undefined; rackWidth?: undefined };

export const rackUnitChoices: readonly number[] = [1, 2, 3, 4, 5, 6];

const noRackSize: RackSizeOption = { id: "none", label: "None" };
const fullWidthSizes = rackUnitChoices.map((ruCount) => ({
  id: String(ruCount),
  label: `${ruCount} RU`,
  ruCount,
  rackWidth: "full" as const,
}));
/** Equipment narrower than a rack is one unit high. */
const partWidthSizes = [
  { id: "half", label: "½ RU", ruCount: 1, rackWidth: "half" as const },
  { id: "third", label: "⅓ RU", ruCount: 1, rackWidth: "third" as const },
  { id: "quarter", label: "¼ RU", ruCount: 1, rackWidth: "quarter" as const },
];

/** The order of every menu: the narrow sizes stand behind the single unit. */
export const rackSizeOptions: readonly RackSizeOption[] = [
  noRackSize,
  ...fullWidthSizes.slice(0, 1),
  ...partWidthSizes,
  ...fullWidthSizes.slice(1),
];

export function rackSizeOptionById(id: string): RackSizeOption | undefined {
  return rackSizeOptions.find((option) => option.id === id);
}

/** A missing count means one unit. */
export function clampRackUnits(ruCount: number | undefined): number {
  return clamp(Math.round(ruCount ?? 1), 1, 6);
}

function rackSizeOptionFor(
  ruCount: number | undefined,
  rackWidth: RackWidth | undefined,
): RackSizeOption {
  const units = clampRackUnits(ruCount);
  const isNarrow = units === 1 && rackWidth !== undefined && rackWidth !== "full";
  return rackSizeOptionById(isNarrow ? rackWidth : String(units)) ?? noRackSize;
}

/** The rack fields that products and devices share; those of files may hold anything. */
export type RackFields = Partial<
  Pick<SchematicDevice & Product, "rackMountable" | "ruCount" | "rackWidth">
>;

/** The size of a device or product; what it does not say itself, its base product does. */
export function rackSizeOptionOf(record: RackFields, base?: RackFields): RackSizeOption {
  if (record.rackMountable === false) return noRackSize;

  const ownUnits = validUnits(record.ruCount);
  const ownWidth = validWidth(record.rackWidth);
  if (ownUnits || ownWidth) return rackSizeOptionFor(ownUnits, ownWidth);

  const baseUnits = base?.rackMountable === false ? undefined : validUnits(base?.ruCount);
  const baseWidth = validWidth(base?.rackWidth);
  const hasBaseSize = baseUnits !== undefined || (baseWidth && baseWidth !== "full");
  return hasBaseSize ? rackSizeOptionFor(baseUnits, baseWidth) : noRackSize;
}

function validUnits(ruCount: number | undefined): number | undefined {
  const units = Math.round(ruCount ?? 0);
  return Number.isFinite(units) && units > 0 ? units : undefined;
}

function validWidth(width: RackWidth | undefined): RackWidth | undefined {
  return width && railSpanSlots(width) ? width : undefined;
}

export function hasRackSize(record: RackFields, base?: RackFields): boolean {
  return rackSizeOptionOf(record, base).ruCount !== undefined;
}

/** Units that the record takes when it is put into a rack all the same */
export function rackSizeRackUnits(record: RackFields, base?: RackFields): number {
  return rackSizeOptionOf(record, base).ruCount ?? 1;
}

export function rackSizeRailSpan(record: RackFields, base?: RackFields): number {
  return railSpanSlots(rackSizeOptionOf(record, base).rackWidth) ?? 12;
}

/** What a new device takes over from its product. */
export function deviceRackFieldsFromProduct(
  product: Product,
): Pick<SchematicDevice, "rackMountable" | "ruCount" | "rackWidth" | "sizeIn"> {
  const { ruCount, rackWidth } = rackSizeOptionOf(product);
  return {
    ...(ruCount !== undefined
      ? { ruCount, rackWidth, rackMountable: true }
      : { rackMountable: false }),
    ...(product.sizeIn ? { sizeIn: { ...product.sizeIn } } : {}),
  };
}
