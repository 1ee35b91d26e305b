/*
 * Lets the user choose which pages of an opened PDF to import. The set of picked pages belongs to
 * the import steps and comes in as a prop; each click hands back a whole new choice through
 * `pick`. The page list works out which rows are in sight from its scroll position and has
 * previews drawn for just those, one at a time. Page numbers count from 0 inside and from 1 on
 * screen.
 */
import { useEffect, useState } from "react";
import { TextButton } from "../../../foundations/views/controls/buttons";
import { CheckBox } from "../../../foundations/views/fields/propertyRows";
import type { PdfFile } from "../../services/pdfFiles";
import styles from "./PlanBackgroundPanel.module.css";
import type { BackgroundImport, PendingPdf } from "./useBackgroundImport";

/** Picks the pages of a PDF that become plans. */
export function PdfPageChooser({
  pending: { file, picked },
  steps: { isBusy, pick, importPicked, cancel },
}: {
  pending: PendingPdf;
  steps: BackgroundImport;
}) {
  const { pageCount } = file;
  const count = picked.size;
  return (
    <div className={styles.card}>
      <h3 className={styles.cardHead} title={file.name}>
        {file.name}
      </h3>
      <div className={styles.cardBody}>
        <p className={styles.note}>
          Select pages to keep ({count} of {pageCount})
        </p>
        <div className={styles.buttons}>
          <TextButton onClick={() => pick(Array.from({ length: pageCount }, (_, page) => page))}>
            All
          </TextButton>
          <TextButton onClick={() => pick([0])}>First only</TextButton>
        </div>
        <PageList {...{ file, picked, isBusy, pick }} />
        <div className={styles.buttons}>
          <TextButton tone="primary" disabled={isBusy || count === 0} onClick={importPicked}>
            {count === 0
              ? "Select pages to import"
              : `Import ${count} ${count === 1 ? "page" : "pages"}`}
          </TextButton>
          <TextButton onClick={cancel}>Cancel</TextButton>
        </div>
      </div>
    </div>
  );
}

/** In pixels, as in the style sheet */
const ROW = 116;
/**
 * Height of the visible part of the list; together with the row height it decides how many rows
 * exist.
 */
const LIST = 320;

/** A set of drawings may have thousands of pages: only those in sight are there, and are drawn. */
function PageList({
  file,
  picked,
  isBusy,
  pick,
}: Pick<BackgroundImport, "isBusy" | "pick"> & PendingPdf) {
  const [scrolled, setScrolled] = useState(0);
  // One spare row on either side keeps gaps out of sight while scrolling. Scrolled by 500, the
  // list holds the indexes 3 to 8: floor(4.31) − 1 = 3, and the end is ceil(7.07) + 1 = 9, which
  // is excluded. The padding of the list stands in for the rows left out, so the scroll bar keeps
  // its length.
  const first = Math.max(0, Math.floor(scrolled / ROW) - 1);
  const end = Math.min(file.pageCount, Math.ceil((scrolled + LIST) / ROW) + 1);
  const pages = Array.from({ length: end - first }, (_, i) => first + i);
  // During an import no further previews are asked for; those already drawn stay.
  const previews = usePreviews(file, isBusy ? [] : pages);

  function toggle(page: number): void {
    // Works on a copy, because the set belongs to the owner of the choice. `delete` returns false
    // for a page that wasn't picked, and then it is added.
    const next = new Set(picked);
    if (!next.delete(page)) next.add(page);
    pick(next);
  }

  return (
    <div className={styles.pages} onScroll={(event) => setScrolled(event.currentTarget.scrollTop)}>
      <ul
        aria-label="Pages"
        style={{ paddingTop: first * ROW, paddingBottom: (file.pageCount - end) * ROW }}
      >
        {pages.map((page) => (
          <li key={page} aria-setsize={file.pageCount} aria-posinset={page + 1}>
            {/* biome-ignore lint/a11y/noLabelWithoutControl: the check box inside is the control */}
            <label className={picked.has(page) ? styles.pickedPage : undefined}>
              <CheckBox checked={picked.has(page)} onChange={() => toggle(page)} />
              <span>Page {page + 1}</span>
              {previews.get(page) ? (
                <img src={previews.get(page)} alt={`PDF page ${page + 1} preview`} />
              ) : (
                <span className={styles.noPreview}>
                  {isBusy || previews.has(page) ? "Preview" : "Rendering preview…"}
                </span>
              )}
            </label>
          </li>
        ))}
      </ul>
    </div>
  );
}

/** Draws the wanted pages one after the other. Those that can't be drawn have an empty preview. */
function usePreviews(file: PdfFile, wanted: readonly number[]): ReadonlyMap<number, string> {
  const [drawn, setDrawn] = useState<ReadonlyMap<number, string>>(new Map());
  // The first wanted page without an entry. Storing its preview renders again and so leads to the
  // next one. A failed page needs its empty entry too, or it would be found here again and hold up
  // those after it.
  const next = wanted.find((page) => !drawn.has(page));
  useEffect(() => {
    if (next === undefined) return;
    // Cleared when another page becomes next or the list goes away. A preview that arrives later
    // is dropped, and the page is asked for again once it is back in sight.
    let isWanted = true;
    const keep = (preview: string) => {
      if (isWanted) setDrawn((now) => new Map(now).set(next, preview));
    };
    file.preview(next).then(keep, () => keep(""));
    return () => {
      isWanted = false;
    };
  }, [file, next]);
  return drawn;
}
