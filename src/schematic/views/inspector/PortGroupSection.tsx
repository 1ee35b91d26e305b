/*
 * Keeps track of which port groups are unfolded or selected, and draws the card that shows one
 * group. The unfolded keys live in the component that calls the hook and are gone when it
 * unmounts, whereas the selection lives in the editor store, where other views can read it. The
 * card holds no state of its own: it gets its flags as props and reports clicks, and its caller
 * connects the two halves.
 */
import { ChevronDown, ChevronRight, ChevronUp } from "lucide-react";
import { type CSSProperties, type ReactNode, useState } from "react";
import type { Id } from "../../../foundations/model/scene";
import { RowIconButton } from "../../../foundations/views/controls/buttons";
import type { PortGroupKey } from "../../../signals/model/ports/portGroups";
import { editorStore, useEditor } from "../../../store/editorStore";
import styles from "./PortGroupSection.module.css";

/**
 * Open groups are counted per device, and several can be open at once. There is a single selection
 * for the whole editor; selecting passes just a key, and the store supplies the device that goes
 * with it.
 */
export interface PortGroupState {
  isOpen(deviceId: Id, key: PortGroupKey): boolean;
  toggle(deviceId: Id, key: PortGroupKey): void;
  isSelected(deviceId: Id, key: PortGroupKey): boolean;
  select(key: PortGroupKey): void;
  /** An edit gave the group another key: it stays as open and selected as it was. */
  rekey(deviceId: Id, from: PortGroupKey, to: PortGroupKey): void;
}

/**
 * Stands in for a device that has no entry yet. It is shared between devices, so it must never be
 * changed in place; the readonly type guards that.
 */
const noKeys: readonly PortGroupKey[] = [];

/** Which port groups are unfolded, device by device, and which one the drawing marks. */
export function usePortGroupState(): PortGroupState {
  // The map and its lists are replaced on each change, not mutated, because React skips an update
  // when it gets the same object back.
  const [open, setOpen] = useState<ReadonlyMap<Id, readonly PortGroupKey[]>>(new Map());
  const selected = useEditor((state) => state.selectedSchematicPortGroup);
  const keysOf = (deviceId: Id) => open.get(deviceId) ?? noKeys;
  const isOpen = (deviceId: Id, key: PortGroupKey) => keysOf(deviceId).includes(key);
  const select = (key: PortGroupKey) => editorStore.getState().selectSchematicPortGroup(key);

  return {
    isOpen,
    toggle(deviceId, key) {
      // With a and b open, toggling a leaves b, and toggling c gives a, b, c. Removing the key
      // first also means that it cannot end up in the list twice.
      const others = keysOf(deviceId).filter((other) => other !== key);
      const keys = isOpen(deviceId, key) ? others : [...others, key];
      setOpen(new Map(open).set(deviceId, keys));
    },
    // The key alone is not enough: two places of one wall plate share their connection ids, so the
    // device has to match as well.
    isSelected: (deviceId, key) => selected?.deviceId === deviceId && selected.key === key,
    select,
    rekey(deviceId, from, to) {
      // Replaces the key where it stands, so a, b becomes c, b when a turns into c. If the old key
      // was folded, no entry matches and the new one stays folded too.
      const keys = keysOf(deviceId).map((key) => (key === from ? to : key));
      setOpen(new Map(open).set(deviceId, keys));
      if (selected?.key === from) select(to);
    },
  };
}

/** A card that unfolds what can be edited of a group of jacks. */
export function PortGroupSection({
  groupKey,
  title,
  summary,
  noun = "group",
  color,
  isOpen,
  isSelected,
  place: { index, count },
  onToggle,
  onSelect,
  onMove,
  children,
}: {
  groupKey: string;
  title: string;
  summary: string;
  /** What the card holds, as tooltips call it */
  noun?: string;
  /** Of its wires */
  color: string;
  isOpen: boolean;
  isSelected: boolean;
  /** Among the other cards */
  place: { index: number; count: number };
  onToggle: () => void;
  onSelect: () => void;
  /**
   * Gets the new position, not a step. Among three cards the last one can only ask for 1 and the
   * first one only for 1, because the buttons at the ends are disabled; a valid place therefore
   * never yields an index outside the list.
   */
  onMove: (index: number) => void;
  /**
   * Mounted only while the card is open, so React state inside these fields is dropped when it is
   * folded.
   */
  children: ReactNode;
}) {
  return (
    <section
      className={styles.card}
      data-port-group={groupKey}
      data-port-group-open={isOpen}
      data-port-group-selected={isSelected}
    >
      <div className={styles.header}>
        <button
          type="button"
          className={styles.caret}
          aria-expanded={isOpen}
          aria-label={`${isOpen ? "Collapse" : "Expand"} ${title}`}
          title={isOpen ? "Collapse" : "Expand"}
          onClick={onToggle}
        >
          <ChevronRight size={12} strokeWidth={2.5} />
        </button>
        <button type="button" className={styles.title} aria-pressed={isSelected} onClick={onSelect}>
          <span className={styles.name} style={{ "--signal": color } as CSSProperties}>
            {title}
          </span>
          {summary && <span className={styles.summary}>{summary}</span>}
        </button>
        {/* biome-ignore lint/a11y/useSemanticElements: a fieldset is for form fields */}
        <div role="group" aria-label={`Reorder ${title}`} className={styles.moves}>
          <RowIconButton
            icon={ChevronUp}
            label={`Move ${title} up`}
            title={`Move ${noun} up`}
            disabled={index === 0}
            onClick={() => onMove(index - 1)}
          />
          <RowIconButton
            icon={ChevronDown}
            label={`Move ${title} down`}
            title={`Move ${noun} down`}
            disabled={index === count - 1}
            onClick={() => onMove(index + 1)}
          />
        </div>
      </div>
      {isOpen && <div className={styles.body}>{children}</div>}
    </section>
  );
}
