import { ChevronRight } from "lucide-react";
import { type ReactNode, useCallback, useReducer, useRef } from "react";
import { readStored, writeStored } from "../../services/pageStorage";
import type { ButtonIcon } from "./buttons";
import styles from "./CollapsibleSection.module.css";

/** A titled part of a panel that folds away. */
export function CollapsibleSection({
  title,
  icon: Icon,
  summary,
  defaultOpen = false,
  open,
  onOpenChange,
  persistKey,
  className = "",
  nested = false,
  headerEnd,
  titleEnd,
  id,
  children,
}: {
  title: string;
  icon?: ButtonIcon;
  /** A count or a value at the right of the header. */
  summary?: string | number | null;
  defaultOpen?: boolean;
  /** When given, the caller holds the state and nothing is stored. */
  open?: boolean;
  onOpenChange?: (open: boolean) => void;
  persistKey?: string;
  className?: string;
  /** The smaller look of a section inside another one. */
  nested?: boolean;
  /** Content at the end of the header, outside the toggle. */
  headerEnd?: ReactNode;
  /** Content right after the title, outside the toggle. */
  titleEnd?: ReactNode;
  /** Element id of the toggle: the guide points at it. */
  id?: string;
  children: ReactNode;
}) {
  const [ownOpen, setOwnOpen] = usePersistentFlag(
    open === undefined ? persistKey : undefined,
    defaultOpen,
  );
  const shown = open ?? ownOpen;

  function toggle(): void {
    if (open === undefined) setOwnOpen(!shown);
    onOpenChange?.(!shown);
  }

  const hasSummary = summary !== undefined && summary !== null && summary !== "";
  return (
    <section className={`${styles.section} ${nested ? styles.nested : ""} ${className}`}>
      <div className={styles.header}>
        <button
          type="button"
          id={id}
          className={`${styles.toggle} ${titleEnd ? "" : styles.fill}`}
          aria-expanded={shown}
          onClick={toggle}
        >
          <ChevronRight
            className={`${styles.caret} ${shown ? styles.caretOpen : ""}`}
            size={12}
            strokeWidth={2.5}
            aria-hidden
          />
          <span className={styles.title}>{title}</span>
          {hasSummary && <span className={styles.summary}>{summary}</span>}
          {Icon && (
            <span className={styles.icon}>
              <Icon size={14} strokeWidth={2} />
            </span>
          )}
        </button>
        {titleEnd}
        {titleEnd && (
          // The rest of the header toggles too; for the keyboard one button is enough.
          <button
            type="button"
            className={`${styles.rest} ${styles.fill}`}
            tabIndex={-1}
            aria-hidden
            onClick={toggle}
          />
        )}
        {headerEnd}
      </div>
      {shown && <div className={styles.body}>{children}</div>}
    </section>
  );
}

/** The frame of a side panel: only its body scrolls. */
export function PanelLayout({
  header,
  footer,
  children,
}: {
  header: ReactNode;
  footer?: ReactNode;
  children: ReactNode;
}) {
  return (
    <div className={styles.panel}>
      <div className={styles.panelHeader}>{header}</div>
      <div className={styles.panelBody}>{children}</div>
      {footer}
    </div>
  );
}

type Setter<T> = (next: T | ((current: T) => T)) => void;

/** A flag that outlives the program's end; without a key it lives as long as the component. */
export function usePersistentFlag(
  key: string | undefined,
  initial: boolean,
): [boolean, Setter<boolean>] {
  return useStored(key, () => initial, flagFormat);
}

/** A set of open keys that outlives the program's end. */
export function usePersistentSet(
  key: string,
  makeInitial: () => ReadonlySet<string>,
): [ReadonlySet<string>, Setter<ReadonlySet<string>>] {
  return useStored(key, makeInitial, setFormat);
}

export interface OpenFolders {
  isOpen: (name: string) => boolean;
  setOpen: (name: string, open: boolean) => void;
  closeAll: () => void;
}

/** The open folders of a palette; at first none is. */
export function useOpenFolders(storageKey: string): OpenFolders {
  const [names, setNames] = usePersistentSet(storageKey, () => new Set());
  return {
    isOpen: (name) => names.has(name),
    setOpen(name, open) {
      setNames((now) => {
        const others = [...now].filter((other) => other !== name);
        return new Set(open ? [...others, name] : others);
      });
    },
    closeAll: () => setNames(new Set()),
  };
}

interface StoredFormat<T> {
  /** Nothing when the text holds no such value. */
  read: (text: string) => T | null;
  write: (value: T) => string;
}

const flagFormat: StoredFormat<boolean> = {
  read(text) {
    if (text === "1" || text === "true") return true;
    return text === "0" || text === "false" ? false : null;
  },
  write: (flag) => (flag ? "1" : "0"),
};

const setFormat: StoredFormat<ReadonlySet<string>> = {
  read(text) {
    try {
      const members: unknown = JSON.parse(text);
      if (!Array.isArray(members)) return null;
      return new Set(members.filter((member) => typeof member === "string"));
    } catch {
      return null;
    }
  },
  write: (members) => JSON.stringify([...members]),
};

function useStored<T extends boolean | ReadonlySet<string>>(
  key: string | undefined,
  makeInitial: () => T,
  format: StoredFormat<T>,
): [T, Setter<T>] {
  const [, redraw] = useReducer((count: number) => count + 1, 0);
  const held = useRef<{ key: string | undefined; value: T }>(undefined);
  // Another key means that another panel has taken this one's place on the screen.
  if (!held.current || held.current.key !== key) {
    held.current = { key, value: storedValue(key, format) ?? makeInitial() };
  }
  const set = useCallback<Setter<T>>(
    (next) => {
      if (!held.current) return;
      const value = next instanceof Function ? next(held.current.value) : next;
      held.current = { key, value };
      if (key !== undefined) writeStored(key, format.write(value));
      redraw();
    },
    [key, format],
  );
  return [held.current.value, set];
}

function storedValue<T>(key: string | undefined, format: StoredFormat<T>): T | null {
  const text = key === undefined ? null : readStored(key);
  return text === null ? null : format.read(text);
}
