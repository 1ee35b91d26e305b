import { roundHundredths } from "./lengths";
import { pointsPerInch } from "./textSizes";

/** What text sizes were in older files, in model inches. */
const legacyTextSizes = { small: 1.4, medium: 1.7, large: 2.1, xlarge: 3.5, huge: 6 };
export type TextSizeName = keyof typeof legacyTextSizes;

export function isTextSizeName(value: unknown): value is TextSizeName {
  return typeof value === "string" && Object.hasOwn(legacyTextSizes, value);
}

/** Sheets and elevations count as "model", schematics and wall plates as "pixel". */
type TextSurface = "model" | "plan" | "pixel";
export interface TextSizeContext {
  surface: TextSurface;
  scale: number;
}

/** Converts the sizes anywhere inside data of one drawing scale, such as a library file. */
export function migrateTextSizeNames(data: unknown, scale: number): void {
  const context: TextSizeContext = { surface: "model", scale };
  const seen = new Set<object>();
  const waiting: unknown[] = [data];
  while (waiting.length > 0) {
    const value = waiting.pop();
    if (typeof value !== "object" || value === null || seen.has(value)) continue;
    seen.add(value);
    const record = value as Record<string, unknown>;
    for (const key of ["textSize", "labelTextSize"]) {
      const size = record[key];
      if (isTextSizeName(size)) record[key] = legacyTextSizeValue(size, context);
    }
    for (const part of Object.values(record)) waiting.push(part);
  }
}

function legacyTextSizeInches(name: TextSizeName, surface: TextSurface): number {
  const height = legacyTextSizes[name];
  if (surface === "plan") return (height * legacyTextSizes.huge) / legacyTextSizes.medium;
  // "huge" was never enlarged there, and so came out smaller than "xlarge".
  if (surface === "pixel" && height < legacyTextSizes.huge) return height * 8;
  return height;
}

function legacyTextSizePoints(name: TextSizeName, surface: TextSurface, scale: number): number {
  return (legacyTextSizeInches(name, surface) * pointsPerInch) / scale;
}

function legacyTextSizeValue(name: TextSizeName, context: TextSizeContext): number {
  const points = legacyTextSizePoints(name, context.surface, context.scale);
  return roundHundredths(points) > 0 ? roundHundredths(points) : points;
}

/** A name becomes its number; a missing size that of the fallback; anything else stays. */
export function migratedTextSize(
  value: unknown,
  context: TextSizeContext,
  fallbackName?: TextSizeName,
): unknown {
  if (isTextSizeName(value)) return legacyTextSizeValue(value, context);
  const missing = value === undefined || value === null;
  return missing && fallbackName ? legacyTextSizeValue(fallbackName, context) : value;
}
