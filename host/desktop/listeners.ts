import type { Unsubscribe } from "./desktopShell";

/** The handlers of one event. */
export class Listeners<Args extends unknown[]> {
  private readonly handlers = new Set<(...args: Args) => void>();

  add(handler: (...args: Args) => void): Unsubscribe {
    // Wrapped, so that the same function can listen twice and end each subscription by itself.
    const entry = (...args: Args) => handler(...args);
    this.handlers.add(entry);
    return () => void this.handlers.delete(entry);
  }

  call(...args: Args): void {
    for (const handler of [...this.handlers]) handler(...args);
  }
}

/** A promise that is settled from outside. */
export interface Deferred<Value> {
  promise: Promise<Value>;
  resolve(value: Value): void;
  reject(reason: Error): void;
}

export function deferred<Value>(): Deferred<Value> {
  let resolve!: (value: Value) => void;
  let reject!: (reason: Error) => void;
  const promise = new Promise<Value>((onValue, onError) => {
    resolve = onValue;
    reject = onError;
  });
  // Who waits sees the failure; where nobody does, it is no error of the program.
  promise.catch(() => {});
  return { promise, resolve, reject };
}
