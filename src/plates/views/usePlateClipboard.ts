/*
 * Gives a plate pane copy and paste of inserts by keyboard. Copying fills a module-level list that
 * outlives the hook and is shared between panes; pasting shifts those records, adds them to a
 * plate through the store and selects the new ones. Key presses and the browser's paste event both
 * lead to paste, and a short-lived mark keeps one keystroke from pasting twice.
 */
import { useEffect, useEffectEvent } from "react";
import {
  hasModKey,
  isFormFieldTarget,
  isModalOpen,
} from "../../foundations/model/editing/keyboard";
import type { Id, Wallplate, WallplateConnection } from "../../foundations/model/scene";
import {
  currentPasteTarget,
  markPasteHandled,
  pasteHandledRecently,
  pasteOffsetAtPointer,
} from "../../foundations/services/pasteTargets";
import { editorStore } from "../../store/editorStore";

/** Inches between one paste and the next when the pointer is on no drawing. */
const PASTE_STEP = 0.2;

/** All plate panes share it, so that connectors can go from one plate to another. */
let copied: Omit<WallplateConnection, "id">[] = [];
/**
 * Counts pastes since the last copy. Without a pointer offset the second paste lands 0.4 inch from
 * the original on both axes, so copies don't cover one another.
 */
let pasteCount = 0;

/** Copies and pastes inserts by the keyboard. */
export function usePlateClipboard(
  plate: Wallplate,
  selectedIds: readonly Id[],
  isActive: boolean,
): void {
  function copy(): boolean {
    // Selected markup is not copied. If no insert is selected, the earlier copy stays and the key
    // is left to other listeners.
    const records = plate.connections.filter(({ id }) => selectedIds.includes(id));
    if (!isActive || records.length === 0) return false;
    // Ids and groups are dropped, so a pasted insert neither repeats an id nor joins the group of
    // its original.
    copied = records.map(({ id: _id, groupId: _groupId, ...record }) => record);
    pasteCount = 0;
    return true;
  }

  /** Over another drawing the paste is that one's. */
  function paste(): boolean {
    const target = currentPasteTarget();
    // A target under the pointer outranks the active pane; isActive counts only when there is
    // none.
    const isHere = target ? target.plane === "plate" && target.pageId === plate.id : isActive;
    if (!isHere || copied.length === 0) return false;
    pasteCount += 1;
    const step = PASTE_STEP * pasteCount;
    const { dx, dy } = pasteOffsetAtPointer(
      { plane: "plate", pageId: plate.id },
      centreOf(copied),
    ) ?? {
      dx: step,
      dy: step,
    };
    // All records get the same shift, which keeps their arrangement.
    const copies = copied.map((record) => ({ ...record, x: record.x + dx, y: record.y + dy }));
    const { duplicateWallplateConnections, selectPlateItems } = editorStore.getState();
    const ids = duplicateWallplateConnections(plate.id, copies);
    selectPlateItems(ids, ids[0]);
    return true;
  }

  const takeKey = useEffectEvent((event: KeyboardEvent) => {
    if (!hasModKey(event) || event.altKey || event.shiftKey || event.defaultPrevented) return;
    if (isFormFieldTarget(event.target) || isModalOpen()) return;
    const key = event.key.toLowerCase();
    const isTaken = key === "c" ? copy() : key === "v" && paste();
    // Only a key that did something is stopped; otherwise it goes on to the next listener.
    if (!isTaken) return;
    event.preventDefault();
    event.stopImmediatePropagation();
    if (key === "v") markPasteHandled();
  });
  const takePaste = useEffectEvent((event: ClipboardEvent) => {
    // Skips the paste event that follows a key press already dealt with by takeKey.
    if (pasteHandledRecently() || event.defaultPrevented) return;
    if (isFormFieldTarget(event.target) || isModalOpen()) return;
    if (paste()) event.preventDefault();
  });
  // The listeners are registered once, and the effect events let them see the current plate,
  // selection and active state.
  useEffect(() => {
    const onKey = (event: KeyboardEvent) => takeKey(event);
    const onPaste = (event: ClipboardEvent) => takePaste(event);
    // Before the commands of the window, which copy what is selected elsewhere.
    window.addEventListener("keydown", onKey, true);
    window.addEventListener("paste", onPaste, true);
    return () => {
      window.removeEventListener("keydown", onKey, true);
      window.removeEventListener("paste", onPaste, true);
    };
  }, []);
}

/**
 * Middle of the outer bounds, not the average: x values 1, 2 and 6 give 3.5. An empty list would
 * give NaN, so paste returns before calling it.
 */
function centreOf(items: readonly { x: number; y: number }[]): { x: number; y: number } {
  const [xs, ys] = [items.map(({ x }) => x), items.map(({ y }) => y)];
  return {
    x: (Math.min(...xs) + Math.max(...xs)) / 2,
    y: (Math.min(...ys) + Math.max(...ys)) / 2,
  };
}
