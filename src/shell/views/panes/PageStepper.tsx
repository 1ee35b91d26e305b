/*
 * Draws the buttons that step through pages around a count, with a jump list and an add button
 * where the caller wants them. It keeps no state: a press reports a zero-based target through
 * onGo, and the display moves once the caller passes a new index. The jump list works with ids and
 * turns the choice back into an index, so both ways end in the same callback.
 */
import {
  ChevronDown,
  ChevronFirst,
  ChevronLast,
  ChevronLeft,
  ChevronRight,
  Plus,
} from "lucide-react";
import { clamp } from "../../../foundations/model/geometry/clamp";
import type { Id } from "../../../foundations/model/scene";
import { type ButtonIcon, RowIconButton } from "../../../foundations/views/controls/buttons";
import styles from "./PageStepper.module.css";

interface PageItem {
  id: Id;
  label: string;
}

/** Steps through the pages of one kind, and jumps to any of them. */
export function PageStepper({
  index,
  count,
  onGo,
  title = "Page",
  items = [],
  onAdd,
}: {
  index: number;
  count: number;
  onGo: (index: number) => void;
  title?: string;
  /**
   * May be left out: the buttons work from the count alone.
   */
  items?: readonly PageItem[];
  onAdd?: () => void;
}) {
  // With no pages this stays 0, and the targets 0, -1, 1 and 0 are all disabled.
  const last = Math.max(0, count - 1);
  // An index of -1, which findIndex gives for an unknown page, shows as the first page.
  const shown = clamp(index, 0, last);
  // On page 3 of 3, shown is 2: "next" aims at 3, beyond last, and "last" aims at the page already
  // shown, so both are off.
  const step = (icon: ButtonIcon, name: string, target: number) => (
    <RowIconButton
      icon={icon}
      label={`${title}: ${name}`}
      disabled={target < 0 || target > last || target === shown}
      onClick={() => onGo(target)}
    />
  );
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset would be announced as a form
    <div role="group" aria-label={title} title={title} className={styles.stepper}>
      {step(ChevronFirst, "first", 0)}
      {step(ChevronLeft, "previous", shown - 1)}
      <span className={styles.count}>{count > 0 ? `${shown + 1} / ${count}` : "—"}</span>
      {step(ChevronRight, "next", shown + 1)}
      {step(ChevronLast, "last", last)}
      {items.length > 1 && (
        <PageJumpList
          title={title}
          items={items}
          value={(items[shown] ?? items[0])?.id ?? ""}
          onGo={onGo}
        />
      )}
      {onAdd && <RowIconButton icon={Plus} label={`Add ${title.toLowerCase()}`} onClick={onAdd} />}
    </div>
  );
}

function PageJumpList({
  title,
  items,
  value,
  onGo,
}: {
  title: string;
  items: readonly PageItem[];
  value: Id;
  onGo: (index: number) => void;
}) {
  const label = items.find((item) => item.id === value)?.label;
  return (
    <div className={styles.jump}>
      <span className={styles.size} aria-hidden="true">
        {label || "\u00a0"}
      </span>
      <select
        aria-label={`${title}: jump to`}
        title={label}
        value={value}
        onPointerDown={(event) => event.stopPropagation()}
        onChange={(event) => {
          // The select gives back an id while onGo takes a position; an id that isn't in the list
          // is ignored.
          const index = items.findIndex((item) => item.id === event.target.value);
          if (index >= 0) onGo(index);
        }}
      >
        {items.map((item) => (
          <option key={item.id} value={item.id}>
            {item.label}
          </option>
        ))}
      </select>
      <ChevronDown size={14} aria-hidden="true" />
    </div>
  );
}
