import type { ReactNode } from "react";
import styles from "./DialogList.module.css";

/** A scrolling list inside a dialog, from which one row is picked. */
export function DialogList({ children }: { children: ReactNode }) {
  return <div className={styles.list}>{children}</div>;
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
