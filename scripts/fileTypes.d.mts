/**
 * Types the extension table for TypeScript callers, which may read it by any string but not write
 * to it.
 */
export const fileTypes: Readonly<Record<string, string>>;
