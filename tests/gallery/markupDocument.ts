/*
 * Keeps a list of markup in memory, with earlier lists as its undo steps, and makes a start list
 * of a wanted size. Edits build a new list and leave untouched items as the same objects. A single
 * edit records its step at once, while a drag shows its changes live and records one step when the
 * pointer goes up.
 */
import { useEffect, useRef, useState } from "react";
import { newSheetAnnotation } from "../../src/foundations/model/markup/annotation";
import type { Id, SheetAnnotation } from "../../src/foundations/model/scene";
import { useLiveState } from "../../src/foundations/views/canvas/useLiveState";

export type MarkupList = readonly SheetAnnotation[];

/** Stands in for the program's store: a list of markup with undo, where a drag is one step. */
export function useMarkupDocument(initial: () => MarkupList) {
  const [items, show, latest] = useLiveState(useState(initial)[0]);
  const [history, setHistory] = useState<readonly MarkupList[]>([]);
  const beforeDrag = useRef<MarkupList | null>(null);

  function commit(next: MarkupList): void {
    // Read now and not inside the updater, which may run after show() has moved on to the next
    // list.
    const before = latest.current;
    setHistory((steps) => [...steps, before]);
    show(next);
  }

  const patched = (id: Id, patch: Partial<SheetAnnotation>) =>
    latest.current.map((item) => (item.id === id ? { ...item, ...patch } : item));

  useEffect(() => {
    const closeStep = () => {
      const before = beforeDrag.current;
      beforeDrag.current = null;
      // Compares the lists by identity: a press without a change, or a drag that was cancelled,
      // gives back the same list and adds no step.
      if (before && before !== latest.current) setHistory((steps) => [...steps, before]);
    };
    window.addEventListener("pointerup", closeStep);
    return () => window.removeEventListener("pointerup", closeStep);
  }, []);

  return {
    items,
    undoSteps: history.length,
    add: (item: SheetAnnotation) => commit([...latest.current, item]),
    remove: (ids: readonly Id[]) => commit(latest.current.filter(({ id }) => !ids.includes(id))),
    update: (id: Id, patch: Partial<SheetAnnotation>) => commit(patched(id, patch)),
    updateLive: (id: Id, patch: Partial<SheetAnnotation>) => show(patched(id, patch)),
    beginChange() {
      beforeDrag.current = latest.current;
    },
    cancelChange() {
      if (beforeDrag.current) show(beforeDrag.current);
    },
    undo() {
      // Undefined when there are no steps. An empty list is still a step, so undo can go back to a
      // page without items.
      const before = history.at(-1);
      if (!before) return;
      setHistory(history.slice(0, -1));
      show(before);
    },
  };
}

/** Boxes and texts in rows, as many as make this number of drawn shapes. */
export function filledPage(
  shapeCount: number,
  area: { width: number; height: number },
): MarkupList {
  // A box is one shape, a text two.
  const count = Math.ceil((shapeCount * 2) / 3);
  // Makes the cells about square. For 2000 shapes on 240 by 144: 1334 items, 48 columns, pitch 5,
  // and 28 rows that take 140 of the 144.
  const columns = Math.ceil(Math.sqrt(count * (area.width / area.height)));
  const pitch = area.width / columns;
  return Array.from({ length: count }, (_, index) =>
    newSheetAnnotation({
      id: `item-${index}`,
      type: index % 2 ? "text" : "rect",
      x: (index % columns) * pitch,
      y: Math.floor(index / columns) * pitch,
      w: pitch * 0.7,
      h: pitch * 0.7,
      props: { textSize: 3 },
    }),
  );
}
