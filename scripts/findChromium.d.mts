/**
 * Types the search for TypeScript callers: both arguments may be left out, and null means that no
 * browser was found.
 */
export function findChromium(env?: NodeJS.ProcessEnv, platform?: string): string | null;
