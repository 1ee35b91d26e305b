/*
 * Lets the user pick sheets for one export and hands their ids to the caller. The outer component
 * decides whether the dialog exists and when its choice starts over; the inner one holds the
 * chosen ids as state. Every change rebuilds that list from the ids of the pages, so it stays a
 * subset of them in page order.
 */
import { useState } from "react";
import type { Id, SheetPage } from "../../foundations/model/scene";
import { CancelAndConfirm, DialogCard } from "../../foundations/views/dialogs/DialogCard";
import { sheetPageCaption } from "../model/sheetPages";
import { CheckChoice, ScrollingList } from "./tables/schedulePickers";

interface PdfSheetExportProps {
  pages: readonly SheetPage[];
  onCancel: () => void;
  /** In the order of the pages */
  onExport: (pageIds: Id[]) => void;
}

/** Chooses the sheets that become one PDF file. */
export function PdfSheetExportDialog({ open, ...props }: PdfSheetExportProps & { open: boolean }) {
  // Other pages need another choice: it begins anew with all of them.
  const key = props.pages.map(({ id }) => id).join(" ");
  // Closing unmounts the choice, so opening the dialog again also starts with all sheets. A new
  // order of the pages changes the key too.
  return open ? <SheetChoice key={key} {...props} /> : null;
}

function SheetChoice({ pages, onCancel, onExport }: PdfSheetExportProps) {
  const allIds = pages.map(({ id }) => id);
  const [chosen, setChosen] = useState<readonly Id[]>(allIds);
  // Comparing lengths is enough, because the chosen ids are a subset of all ids.
  const hasAll = chosen.length === allIds.length;

  function toggle(toggledId: Id): void {
    // Keeps an id if it is either chosen or the toggled one, but not both. With pages a, b, c and
    // a, c chosen, toggling b gives a, b, c; toggling c gives a.
    setChosen(allIds.filter((id) => chosen.includes(id) !== (id === toggledId)));
  }

  return (
    <DialogCard
      title="PDF Sheet Set"
      message="Choose all sheets, or pick individual sheets."
      onCancel={onCancel}
      actions={
        <CancelAndConfirm
          label="Export"
          disabled={chosen.length === 0}
          onCancel={onCancel}
          onConfirm={() => onExport([...chosen])}
        />
      }
    >
      {pages.length === 0 ? (
        <p>This drawing has no sheets.</p>
      ) : (
        <ScrollingList>
          <CheckChoice
            checked={hasAll}
            label="All sheets"
            onChange={() => setChosen(hasAll ? [] : allIds)}
          >
            All
          </CheckChoice>
          {pages.map((page) => (
            <CheckChoice
              key={page.id}
              checked={chosen.includes(page.id)}
              label={sheetPageCaption(page)}
              onChange={() => toggle(page.id)}
            >
              {sheetPageCaption(page)}
            </CheckChoice>
          ))}
        </ScrollingList>
      )}
    </DialogCard>
  );
}
