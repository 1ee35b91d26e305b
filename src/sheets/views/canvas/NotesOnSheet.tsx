import { useDeferredValue, useMemo, useRef } from "react";
import { clamp } from "../../../foundations/model/geometry/clamp";
import type { Id, Scene, SheetPage } from "../../../foundations/model/scene";
import { useEditor } from "../../../store/editorStore";
import { paperRectToScreen, type SheetTransform } from "../../model/paperCanvas";
import { type SheetNote, sheetNotes } from "../../model/sheetNotes";
import { sheetItems } from "../../model/sheetPages";
import { isViewportStale } from "../../model/viewports/versionPins";
import type { SheetPresses } from "./SheetPageDrawing";
import { NoteOnFrame, noteWidth } from "./ViewportDrawing";
import styles from "./ViewportDrawing.module.css";

/** With its distance to what it stands on */
const NOTE_HEIGHT = 20;

/** What paper would not show as it is meant says so on screen. */
export function NotesOnSheet({
  scene,
  page,
  sheet,
  without,
  presses,
}: {
  scene: Scene;
  page: SheetPage;
  sheet: SheetTransform;
  without: ReadonlySet<Id>;
  presses?: SheetPresses;
}) {
  const { pageWidth: w, pageHeight: h } = sheet;
  const paper = paperRectToScreen(sheet, { x: 0, y: 0, w, h });
  const notes = useNotes(scene, page);
  return notes.map((note) => {
    const { id, frame = note.item } = note.item;
    if (without.has(id)) return null;
    const { x, y } = paperRectToScreen(sheet, frame);
    const viewport = page.viewports.find((item) => item.id === id);
    // The notes of a frame stand below each other in its corner, all others above their thing.
    const down = viewport ? Number(isViewportStale(scene, viewport)) : -1;
    // What lies beside the paper is out of sight, as after a choice of smaller paper: its note isn't.
    const left = clamp(x, paper.x, paper.x + paper.w - noteWidth(note.text));
    const top = clamp(y + down * NOTE_HEIGHT, paper.y, paper.y + paper.h - NOTE_HEIGHT);
    return (
      <g
        key={id}
        data-sheet-note={id}
        className={styles.note}
        transform={`translate(${left} ${top})`}
        onPointerDown={(event) => presses?.onNote(event, note.item)}
      >
        <title>Show it</title>
        <NoteOnFrame text={note.text} />
      </g>
    );
  });
}

/**
 * Heavy plans take long to compare: zooms and pans leave the notes alone, and drags until they end. What
 * changes its frame in a drag has no note until then.
 */
function useNotes(scene: Scene, page: SheetPage): readonly SheetNote[] {
  // As late as the scene, which follows when there is time.
  const isDragging = useDeferredValue(useEditor((state) => state.isDragging));
  const settled = useRef({ scene, page });
  if (!isDragging) settled.current = { scene, page };
  const { scene: drawings, page: before } = settled.current;
  const notes = useMemo(() => sheetNotes(drawings, before), [drawings, before]);
  return useMemo(() => {
    const items = new Set(sheetItems(page));
    const changed = sheetItems(before).filter((item) => !items.has(item));
    return notes.filter(({ item }) => !changed.some(({ id }) => id === item.id));
  }, [notes, before, page]);
}
