import { ChevronsDownUp, Search } from "lucide-react";
import { type ReactNode, useLayoutEffect, useRef } from "react";
import { type DragPicture, useDragPreview } from "../canvas/DragPreview";
import { TextInput } from "../fields/propertyRows";
import { type ButtonIcon, IconButton, TextButton } from "./buttons";
import { CollapsibleSection } from "./CollapsibleSection";
import styles from "./paletteRows.module.css";

/** The head of a palette: its name, and buttons for the whole of it. */
export function PaletteHead({ title, children }: { title: string; children?: ReactNode }) {
  return (
    <div className={styles.head}>
      <h2 className={styles.title}>{title}</h2>
      {children}
    </div>
  );
}

/** Closes all folders of a palette, for its head. Not during a search: then there are none to close. */
export function CollapseAllButton({ onClick }: { onClick: () => void }) {
  return <IconButton icon={ChevronsDownUp} title="Collapse all" onClick={onClick} />;
}

/** Makes something that no list has yet: in the head of a palette or of one of its folders. */
export function NewItemButton(props: { id?: string; label: string; onClick: () => void }) {
  return (
    <TextButton {...props}>
      <span className={styles.newLabel}>+ NEW</span>
    </TextButton>
  );
}

/**
 * The search of a palette stays in sight while the rows below it scroll. What it finds begins at
 * the top; when the search is over, the folders are where the user left them.
 */
export function SearchField({
  id,
  placeholder,
  value,
  onChange,
}: {
  id?: string;
  placeholder: string;
  value: string;
  onChange: (text: string) => void;
}) {
  const top = useRef<HTMLDivElement>(null);
  const foldersAt = useRef<number | null>(null);
  const isSearching = value.trim() !== "";

  function change(text: string): void {
    // Before the shorter list of results moves everything.
    if (!isSearching) foldersAt.current = top.current?.parentElement?.scrollTop ?? null;
    onChange(text);
  }
  // Each text has other results.
  useLayoutEffect(() => {
    const panel = top.current?.parentElement;
    if (!top.current || !panel) return;
    if (!isSearching) {
      // To ask for the place of a panel that has just opened would lay out the whole window.
      if (foldersAt.current !== null) panel.scrollTop = foldersAt.current;
      return;
    }
    const hidden = panel.getBoundingClientRect().top - top.current.getBoundingClientRect().top;
    if (hidden > 0) panel.scrollTop -= hidden;
  }, [value]);

  return (
    <>
      <div ref={top} />
      <div className={styles.search}>
        <Search size={14} strokeWidth={2} aria-hidden />
        <TextInput
          type="search"
          id={id}
          aria-label={placeholder}
          placeholder={placeholder}
          value={value}
          onChange={(event) => change(event.target.value)}
          // The browser's own Escape empties the field; the next one leaves it.
          onKeyDown={(event) => {
            if (event.key === "Escape" && value === "") event.currentTarget.blur();
            if (event.key !== "Enter" || !isSearching) return;
            // The row has the focus now, and would take the same key once more.
            event.preventDefault();
            pressFirstRow(top.current);
          }}
        />
      </div>
    </>
  );
}

/** Enter takes the first thing that a search has found, as Enter on its row does. */
function pressFirstRow(above: Element | null): void {
  const rows = above?.parentElement?.querySelectorAll<HTMLElement>("[draggable=true]") ?? [];
  const isBelow = (row: Node) =>
    above?.compareDocumentPosition(row) === Node.DOCUMENT_POSITION_FOLLOWING;
  const first = [...rows].find(isBelow);
  first?.focus();
  first?.click();
}

/** A family of things that can be placed. */
export function PaletteFolder({
  count,
  nested = false,
  icon,
  ...section
}: {
  title: string;
  icon?: ButtonIcon;
  count?: number;
  open: boolean;
  onOpenChange: (open: boolean) => void;
  /** A folder inside another one */
  nested?: boolean;
  /** A button beside the count */
  headerEnd?: ReactNode;
  children: ReactNode;
}) {
  return (
    <CollapsibleSection
      {...section}
      nested={nested}
      icon={icon ?? (section.headerEnd ? undefined : NoIcon)}
      summary={count}
      className={nested ? styles.nested : styles.folder}
    />
  );
}

/** Keeps the counts of all folders in one column. */
function NoIcon({ size }: { size?: number }) {
  return <span style={{ width: size }} />;
}

/** A thing to place: by a click where there is room, or by a drag where the user wants it. */
export function PaletteRow({
  icon,
  label,
  detail,
  title,
  drag,
  picture,
  isChosen,
  onPlace,
}: {
  /** A picture of 20 px; rows without one are lower and stand under the title of their folder. */
  icon?: ReactNode;
  label: string;
  /** A second, smaller line */
  detail?: string;
  title: string;
  drag: { type: string; data: string };
  /** What hangs on the pointer during the drag; without it the row itself */
  picture?: DragPicture;
  /** Given where a click does not place the thing, but shows its properties */
  isChosen?: boolean;
  onPlace: (press: { byKey: boolean }) => void;
}) {
  const preview = useDragPreview(picture);
  const size = detail === undefined ? (icon ? "" : styles.low) : styles.high;
  return (
    <>
      <button
        type="button"
        className={`${styles.row} ${size}`}
        title={title}
        aria-pressed={isChosen}
        draggable
        onDragStart={(event) => {
          event.dataTransfer.setData(drag.type, drag.data);
          event.dataTransfer.effectAllowed = "copy";
          preview.start(event);
        }}
        onDragEnd={preview.end}
        onClick={(event) => {
          const byKey = event.detail === 0;
          onPlace({ byKey });
          // The arrow keys that follow are for what the pointer has placed.
          if (!byKey && isChosen === undefined) event.currentTarget.blur();
        }}
      >
        {icon && <span className={styles.tile}>{icon}</span>}
        <span className={styles.label}>
          <RowName name={label} />
          {detail && <span className={styles.detail}>{detail}</span>}
        </span>
      </button>
      {preview.element}
    </>
  );
}

/**
 * Neighbours often differ in their last words only: "BSS Soundweb London BLU-100" and "BLU-160".
 * Where room is short, those stay.
 */
function RowName({ name }: { name: string }) {
  const [, start = name, lastWords = ""] = /^(.*\s)(\S.{5,})$/.exec(name) ?? [];
  return (
    <span className={styles.name}>
      <span>{start}</span>
      <span>{lastWords}</span>
    </span>
  );
}

export function PaletteNote({ children }: { children: ReactNode }) {
  return <p className={styles.note}>{children}</p>;
}
