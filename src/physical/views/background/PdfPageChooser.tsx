import { TextButton } from "../../../foundations/views/controls/buttons";
import { CheckBox } from "../../../foundations/views/controls/propertyRows";
import styles from "./PlanBackgroundPanel.module.css";
import type { BackgroundImport, PendingPdf } from "./useBackgroundImport";

/** Picks the pages of a PDF that become plans. */
export function PdfPageChooser({
  pending: { file, pageCount, previews, picked },
  steps: { isBusy, pick, importPicked, cancel },
}: {
  pending: PendingPdf;
  steps: BackgroundImport;
}) {
  const pages = Array.from({ length: pageCount }, (_, index) => index);

  function toggle(page: number): void {
    const next = new Set(picked);
    if (!next.delete(page)) next.add(page);
    pick(next);
  }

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
          <TextButton onClick={() => pick(pages)}>All</TextButton>
          <TextButton onClick={() => pick([0])}>First only</TextButton>
        </div>
        <ul className={styles.pages} aria-label="Pages">
          {pages.map((page) => (
            <li key={page}>
              {/* biome-ignore lint/a11y/noLabelWithoutControl: the check box inside is the control */}
              <label className={picked.has(page) ? styles.pickedPage : undefined}>
                <CheckBox checked={picked.has(page)} onChange={() => toggle(page)} />
                <span>Page {page + 1}</span>
                {previews[page] ? (
                  <img src={previews[page]} alt={`PDF page ${page + 1} preview`} />
                ) : (
                  <span className={styles.noPreview}>
                    {isBusy ? "Rendering preview…" : "Preview"}
                  </span>
                )}
              </label>
            </li>
          ))}
        </ul>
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
