import type { ReactNode } from "react";
import type { SelectOption } from "../../../foundations/model/editing/propertyFields";
import type { Id } from "../../../foundations/model/scene";
import { HelpButton } from "../../../foundations/views/controls/buttons";
import { CollapsibleSection } from "../../../foundations/views/controls/CollapsibleSection";
import { CheckBox, PropertySection, Select } from "../../../foundations/views/fields/propertyRows";
import styles from "./schedulePickers.module.css";

/** The controls from which the settings of tables are made. */

/** A part of the settings: it folds in the inspector, and stands open in a dialog. */
export function SettingsSection({
  id,
  title,
  persistKey,
  helpTopic,
  children,
}: {
  id?: string;
  title: string;
  /** Keeps a folding section open or closed; without it the section does not fold. */
  persistKey?: string;
  helpTopic?: string;
  children: ReactNode;
}) {
  const help = helpTopic && <HelpButton topic={helpTopic} />;
  if (persistKey) {
    return (
      <CollapsibleSection
        id={id}
        title={title}
        titleEnd={help}
        persistKey={persistKey}
        defaultOpen
        nested
        className={styles.folding}
      >
        {children}
      </CollapsibleSection>
    );
  }
  return (
    <section id={id}>
      <PropertySection end={help}>{title}</PropertySection>
      {children}
    </section>
  );
}

/** A check box before its label; the whole row is the target. */
export function CheckChoice({
  checked,
  onChange,
  disabled = false,
  title,
  label,
  children,
}: {
  checked: boolean;
  onChange: (checked: boolean) => void;
  disabled?: boolean;
  title?: string;
  /** The accessible name, where the shown text says too little. */
  label?: string;
  children: ReactNode;
}) {
  return (
    // biome-ignore lint/a11y/noLabelWithoutControl: the check box inside is the control
    <label className={styles.choice} title={title} data-disabled={disabled || undefined}>
      <CheckBox checked={checked} disabled={disabled} label={label} onChange={onChange} />
      <span>{children}</span>
    </label>
  );
}

export function RadioChoice({
  name,
  label,
  checked,
  onChoose,
}: {
  /** Of the group */
  name: string;
  label: string;
  checked: boolean;
  onChoose: () => void;
}) {
  return (
    <label className={styles.choice}>
      <input type="radio" name={name} checked={checked} onChange={onChoose} />
      <span>{label}</span>
    </label>
  );
}

/** A list that scrolls when it is long. */
export function ScrollingList({ children }: { children: ReactNode }) {
  return <div className={styles.list}>{children}</div>;
}

/** The items to keep; null stands for all. */
export function CheckboxPickList({
  title,
  choices,
  picked,
  onPick,
}: {
  title: string;
  choices: readonly { id: Id; label: string }[];
  picked: readonly Id[] | null;
  onPick: (picked: Id[] | null) => void;
}) {
  const isPicked = (id: Id) => !picked || picked.includes(id);
  function toggle(toggledId: Id): void {
    const ids = choices.map(({ id }) => id);
    const next = ids.filter((id) => isPicked(id) !== (id === toggledId));
    onPick(next.length === ids.length ? null : next);
  }
  return (
    <div>
      <span className="vdr-label">{title}</span>
      <ScrollingList>
        {choices.length === 0 && <span className={styles.none}>None</span>}
        {choices.map(({ id, label }) => (
          <CheckChoice
            key={id}
            checked={isPicked(id)}
            label={`${title} ${label}`}
            onChange={() => toggle(id)}
          >
            {label}
          </CheckChoice>
        ))}
      </ScrollingList>
    </div>
  );
}

/** The columns of a table. One that must stay can't be taken away. */
export function ColumnChoices<Column extends string>({
  columns,
  shown,
  isLast,
  onToggle,
}: {
  columns: readonly { id: Column; label: string }[];
  shown: readonly Column[];
  /** Whether the table would have nothing to show without this column. */
  isLast: (column: Column) => boolean;
  onToggle: (column: Column) => void;
}) {
  return (
    <div className={styles.columns}>
      {columns.map(({ id, label }) => (
        <CheckChoice
          key={id}
          checked={shown.includes(id)}
          disabled={shown.includes(id) && isLast(id)}
          title={shown.includes(id) && isLast(id) ? "Keep at least one column." : undefined}
          label={`Column ${label}`}
          onChange={() => onToggle(id)}
        >
          {label}
        </CheckChoice>
      ))}
    </div>
  );
}

/** By which column a table is sorted, and in which direction. */
export function SortOrderControl<Column extends string>({
  id,
  options,
  column,
  descending,
  onChange,
  helpTopic,
}: {
  id: string;
  options: readonly (SelectOption & { value: Column })[];
  column: Column;
  descending: boolean;
  onChange: (column: Column, descending: boolean) => void;
  helpTopic?: string;
}) {
  function chooseColumn(value: string): void {
    const option = options.find((entry) => entry.value === value);
    if (option) onChange(option.value, descending);
  }
  return (
    <div className={styles.sort}>
      <div>
        <span className={styles.sortLabel}>
          Sort {helpTopic && <HelpButton topic={helpTopic} />}
        </span>
        <Select id={id} label="Sort" value={column} options={options} onChange={chooseColumn} />
      </div>
      <div>
        <span className={styles.sortLabel}>Order</span>
        <Select
          id={`${id}Order`}
          label="Sort order"
          value={descending ? "descending" : "ascending"}
          options={sortOrders}
          onChange={(order) => onChange(column, order === "descending")}
        />
      </div>
    </div>
  );
}

const sortOrders: readonly SelectOption[] = [
  { value: "ascending", label: "Ascending" },
  { value: "descending", label: "Descending" },
];
