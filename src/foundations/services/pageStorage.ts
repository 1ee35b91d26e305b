/**
 * What the page itself remembers, in a plain browser or of the window. The storage may be full,
 * forbidden or missing: then nothing is remembered, which is no error.
 */

export function readStored(key: string): string | null {
  try {
    return globalThis.localStorage.getItem(key);
  } catch {
    return null;
  }
}

/** Null also for what is damaged. */
export function readStoredJson(key: string): unknown {
  try {
    return JSON.parse(readStored(key) ?? "null");
  } catch {
    return null;
  }
}

/** Null removes what was kept. False when the storage refuses. */
export function writeStored(key: string, text: string | null): boolean {
  try {
    if (text === null) globalThis.localStorage.removeItem(key);
    else globalThis.localStorage.setItem(key, text);
    return true;
  } catch {
    return false;
  }
}
