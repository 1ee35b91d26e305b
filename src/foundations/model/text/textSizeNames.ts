/** What text sizes were in older files, in model inches. */
export const legacyTextSizes = { small: 1.4, medium: 1.7, large: 2.1, xlarge: 3.5, huge: 6 };
export type TextSizeName = keyof typeof legacyTextSizes;

export function isTextSizeName(value: unknown): value is TextSizeName {
  return typeof value === "string" && Object.hasOwn(legacyTextSizes, value);
}
