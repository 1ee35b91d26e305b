type Listener = () => void;

/** Those who want to hear whenever something outside the project changes. */
export function newListeners() {
  const listeners = new Set<Listener>();
  return {
    /** Returns the function that ends the subscription. */
    add(listener: Listener): Listener {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
    tell(): void {
      for (const listener of [...listeners]) listener();
    },
  };
}
