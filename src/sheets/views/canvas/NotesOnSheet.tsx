import { type PointerEvent, useMemo } from "react";
import type { Id, Scene, SheetPage } from "../../../foundations/model/scene";
import { paperRectToScreen, paperToScreen, type SheetTransform } from "../../model/paperCanvas";
import { type SheetNote, sheetNotes } from "../../model/sheetNotes";
import { isViewportStale } from "../../model/viewports/versionPins";
import type { SheetPresses } from "./SheetPageDrawing";
import { NoteOnFrame } from "./ViewportDrawing";
import styles from "./ViewportDrawing.module.css";

/** With its distance to what it stands on */
const NOTE_HEIGHT = 20;

/** What paper would not show as it is meant says so on screen, and a press helps. */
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
  const paper = paperToScreen(sheet, { x: 0, y: sheet.pageHeight });
  // Zooming and panning change none of them, and heavy plans take long to compare.
  const notes = useMemo(() => [...sheetNotes(scene, page).values()], [scene, page]);
  return notes.map((note) => {
    const { id, frame } = note.item;
    if (without.has(id)) return null;
    const { x, y } = paperRectToScreen(sheet, frame);
    const viewport = page.viewports.find((item) => item.id === id);
    // The notes of a frame stand below each other in its corner, all others above their thing.
    const down = viewport ? Number(isViewportStale(scene, viewport)) : -1;
    const [left, top] = [Math.max(x, paper.x), Math.max(y + down * NOTE_HEIGHT, paper.y)];
    return (
      <g
        key={id}
        data-sheet-note={id}
        className={styles.note}
        transform={`translate(${left} ${top})`}
        onPointerDown={(event) => presses && pressNote(event, note, presses)}
      >
        <title>{note.remedy}</title>
        <NoteOnFrame text={note.text} />
      </g>
    );
  });
}

function pressNote(
  event: PointerEvent<Element>,
  { item: { id, kind }, selects }: SheetNote,
  presses: SheetPresses,
): void {
  // Small things are dragged by their note.
  if (kind === "note") presses.onMark(event, id);
  else if (kind === "tag") presses.onTag(event, id);
  else if (!selects) presses.onReturn(event, id);
  else if (kind === "table") presses.onTable(event, id);
  else presses.onViewport(event, id);
}
