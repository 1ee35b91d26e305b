import type { ReactNode, RefObject } from "react";
import { PopupMenu } from "../../foundations/views/controls/PopupMenu";
import { PropertyHeading } from "../../foundations/views/fields/propertyRows";
import styles from "./LibraryPopup.module.css";

/** The border and padding that the popup has on both sides */
const FRAME = 10;

/** What the menu of a library opens hangs under its button, so that the drawing can be used beside it. */
export function LibraryPopup({
  title,
  width,
  opener,
  onClose,
  actions,
  children,
}: {
  title: string;
  /** In pixels */
  width: number;
  opener: RefObject<HTMLElement | null>;
  onClose: () => void;
  actions: ReactNode;
  children: ReactNode;
}) {
  return (
    <PopupMenu
      at={{ under: opener, align: "end" }}
      role="dialog"
      label={title}
      staysOpen
      onClose={onClose}
    >
      <div className={styles.content} style={{ width: width - FRAME }}>
        <PropertyHeading>{title}</PropertyHeading>
        {children}
        <div className={styles.actions}>{actions}</div>
      </div>
    </PopupMenu>
  );
}
