/** Gives the folders of all packages whose code stands in what was built. */
export function buildAll(): Promise<string[]>;
export function buildPageScript(entry: string, outDir: string, fileName: string): Promise<unknown>;
