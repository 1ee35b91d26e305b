import type { Unsubscribe } from "../desktopShell";

/** Anything of Electron's that raises events */
interface EventSource {
  // biome-ignore lint/suspicious/noExplicitAny: each event brings its own arguments
  on(event: string, listener: (...args: any[]) => void): unknown;
  // biome-ignore lint/suspicious/noExplicitAny: each event brings its own arguments
  off(event: string, listener: (...args: any[]) => void): unknown;
}

/** Listens to an event until the returned function is called. */
export function subscribe<Args extends unknown[]>(
  source: EventSource,
  event: string,
  handler: (...args: Args) => void,
): Unsubscribe {
  // Wrapped, so that the same function can listen twice and end each subscription by itself.
  const entry = (...args: Args) => handler(...args);
  source.on(event, entry);
  return () => void source.off(event, entry);
}
