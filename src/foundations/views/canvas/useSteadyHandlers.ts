import { useLayoutEffect, useRef, useState } from "react";

type Handler = (...inputs: never[]) => unknown;

/**
 * Handlers that stay the same and call the latest ones: a surface makes new ones with every drawing,
 * and everything that it shows would be drawn again with them.
 */
export function useSteadyHandlers<Handlers extends { [Name in keyof Handlers]: Handler }>(
  handlers: Handlers,
): Handlers {
  const latest = useRef(handlers);
  useLayoutEffect(() => {
    latest.current = handlers;
  });
  const [steady] = useState(() => {
    const names = Object.keys(handlers) as (keyof Handlers)[];
    const callLatest =
      (name: keyof Handlers) =>
      (...inputs: never[]) =>
        latest.current[name](...inputs);
    return Object.fromEntries(names.map((name) => [name, callLatest(name)])) as Handlers;
  });
  return steady;
}
