/*
 * Lists the project's drawings in folders and puts a chosen one on a sheet. The sections are
 * derived from the scene; as soon as there is a search text, the folders give way to one flat list
 * of matches from all sections. A row offers its drawing in two ways: a click adds it through the
 * store, while a drag carries it as text under the type that the canvas reads on a drop.
 */
import { useMemo, useState } from "react";
import { sheetPaletteOpenKey, sheetViewportMime } from "../../foundations/model/editing/dragTypes";
import { PanelLayout, useOpenFolders } from "../../foundations/views/controls/CollapsibleSection";
import {
  CollapseAllButton,
  PaletteFolder,
  PaletteHead,
  PaletteNote,
  PaletteRow,
  SearchField,
} from "../../foundations/views/controls/paletteRows";
import { editorStore, useSceneInWork } from "../../store/editorStore";
import { type PickedDrawing, pickedDrawingText } from "../model/droppedDrawing";
import { type SheetPaletteEntry, sheetPaletteSections } from "../model/paletteEntries";

/** All drawings of the project that a sheet can show. */
export function SheetPalette() {
  const scene = useSceneInWork((inWork) => inWork);
  const sections = useMemo(() => sheetPaletteSections(scene), [scene]);
  const openSections = useOpenFolders(sheetPaletteOpenKey);
  const [text, setText] = useState("");
  // Spaces alone count as no search. Only the query is put in lower case here, so searchText has
  // to come in lower case already.
  const query = text.trim().toLowerCase();
  const matches = sections
    .flatMap(({ entries }) => entries)
    .filter(({ searchText }) => searchText.includes(query));

  const header = (
    <PaletteHead title="Sheet">
      {query === "" && <CollapseAllButton onClick={openSections.closeAll} />}
    </PaletteHead>
  );
  return (
    <PanelLayout header={header}>
      <SearchField placeholder="Search sheet…" value={text} onChange={setText} />
      {query !== "" && <Entries entries={matches} emptyText="No sheet items match." />}
      {query === "" &&
        sections.map(({ key, title, count, hint, ...content }) => (
          <PaletteFolder
            key={key}
            title={title}
            count={count || undefined}
            open={openSections.isOpen(key)}
            onOpenChange={(open) => openSections.setOpen(key, open)}
          >
            {hint && <PaletteNote>{hint}</PaletteNote>}
            <Entries {...content} />
          </PaletteFolder>
        ))}
    </PanelLayout>
  );
}

function Entries({
  entries,
  emptyText,
}: {
  entries: readonly SheetPaletteEntry[];
  emptyText: string;
}) {
  if (entries.length === 0) return <PaletteNote>{emptyText}</PaletteNote>;
  return entries.map(({ key, label, drawing }) => (
    <PaletteRow
      key={key}
      label={label}
      title="Click to place, or drag onto the sheet"
      drag={{ type: sheetViewportMime, data: pickedDrawingText(drawing) }}
      onPlace={() => placeDrawing(drawing)}
    />
  ));
}

/**
 * No center is given, which leaves the place to the store. A drop on the canvas calls the same
 * action with the point under the pointer.
 */
function placeDrawing({ view, ...source }: PickedDrawing): void {
  editorStore.getState().addSheetViewport(view, source);
}
