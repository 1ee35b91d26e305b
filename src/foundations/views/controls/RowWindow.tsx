import { type ReactNode, useEffect, useLayoutEffect, useRef, useState } from "react";

/** Rows beyond the window on either side, so that Tab and a quick scroll find them there. */
const SPARE_ROWS = 8;
const FIRST_ROWS = 40;

/**
 * A list of rows of one height, of which only those in sight exist: a library holds thousands, and
 * each key press of a search shows other ones.
 */
export function RowWindow<Item>({
  items,
  rowHeight,
  children,
}: {
  items: readonly Item[];
  rowHeight: number;
  /** Draws one row, with its key. */
  children: (item: Item) => ReactNode;
}) {
  const list = useRef<HTMLDivElement>(null);
  const [shown, setShown] = useState({ first: 0, last: FIRST_ROWS });

  function measure(): void {
    if (!list.current) return;
    const { top } = list.current.getBoundingClientRect();
    const first = Math.max(0, Math.floor(-top / rowHeight) - SPARE_ROWS);
    const last = Math.ceil((window.innerHeight - top) / rowHeight) + SPARE_ROWS;
    setShown((old) => (old.first === first && old.last === last ? old : { first, last }));
  }
  const latest = useRef(measure);
  latest.current = measure;
  // After every drawing: what stands above the list may have folded or unfolded.
  useLayoutEffect(() => latest.current());
  useEffect(() => {
    const follow = () => latest.current();
    window.addEventListener("scroll", follow, true);
    window.addEventListener("resize", follow);
    return () => {
      window.removeEventListener("scroll", follow, true);
      window.removeEventListener("resize", follow);
    };
  }, []);

  const first = Math.min(shown.first, items.length);
  return (
    <div ref={list} style={{ height: items.length * rowHeight, paddingTop: first * rowHeight }}>
      {items.slice(first, shown.last).map(children)}
    </div>
  );
}
