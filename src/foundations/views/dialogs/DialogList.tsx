import { type KeyboardEvent, type ReactNode, useEffect, useRef } from "react";
import { entryForKey } from "../controls/listKeys";
import styles from "./DialogList.module.css";

const usableRows = "[data-row]:not(:disabled)";

/**
 * A scrolling list inside a dialog, from which one row is picked. The dialog opens at the row that is
 * chosen, unless it has a field to begin with.
 */
export function DialogList({ children }: { children: ReactNode }) {
  const list = useRef<HTMLDivElement>(null);
  useEffect(() => {
    const { current } = list;
    if (current?.closest("[aria-modal]")?.contains(document.activeElement)) return;
    const chosen = current?.querySelector<HTMLElement>(`${usableRows}[aria-pressed="true"]`);
    (chosen ?? current?.querySelector<HTMLElement>(usableRows))?.focus();
  }, []);

  function moveByKey(event: KeyboardEvent<HTMLElement>): void {
    const rows = [...event.currentTarget.querySelectorAll<HTMLElement>(usableRows)];
    const row = entryForKey(event, rows);
    if (!row) return;
    event.preventDefault();
    row.focus();
  }
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: only for the rows in it
    <div ref={list} className={styles.list} onKeyDown={moveByKey}>
      {children}
    </div>
  );
}

export function DialogListRow({
  children,
  detail,
  isChosen,
  disabled = false,
  onClick,
}: {
  children: ReactNode;
  /** At the right end */
  detail?: string;
  /** Given where a row stays chosen until the dialog is confirmed */
  isChosen?: boolean;
  disabled?: boolean;
  onClick: () => void;
}) {
  return (
    <button
      type="button"
      data-row=""
      className={styles.row}
      aria-pressed={isChosen}
      disabled={disabled}
      onClick={onClick}
    >
      <span className={styles.name}>{children}</span>
      {detail && <span className={styles.detail}>{detail}</span>}
    </button>
  );
}
