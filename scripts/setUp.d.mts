/**
 * Gives TypeScript callers the type of ensureBuild from setUp.mjs.
 */
export function ensureBuild(): Promise<void>;
