import type { DragEvent } from "react";

/**
 * For an element that takes drops with data of such a type. The browser asks as the pointer comes in
 * and then with its moves: a quick drop was asked about only once.
 */
export function acceptDrops(...types: readonly string[]) {
  function accept(event: DragEvent): void {
    if (!types.some((type) => event.dataTransfer.types.includes(type))) return;
    event.preventDefault();
    event.dataTransfer.dropEffect = "copy";
  }
  return { onDragEnter: accept, onDragOver: accept };
}
