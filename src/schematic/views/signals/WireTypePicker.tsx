import { type ReactNode, useMemo } from "react";
import type { Id, SchematicLink, SchematicStandards } from "../../../foundations/model/scene";
import { CheckBox } from "../../../foundations/views/fields/propertyRows";
import {
  togglePickedFormats,
  type WireType,
  wireTypeGroups,
} from "../../../signals/model/standards/wireTypes";
import styles from "./WireTypePicker.module.css";

/** Picks the formats of wires that a drawing or a table shows. */
export function WireTypePicker({
  standards,
  links,
  value,
  onChange,
  presentation = "inspector",
}: {
  standards: SchematicStandards;
  /** The wires to count */
  links: readonly Pick<SchematicLink, "format">[];
  /** Null: all formats. */
  value: readonly Id[] | null;
  onChange: (formats: Id[] | null) => void;
  /** A menu has its boxes before the names, and one more for all types. */
  presentation?: "menu" | "inspector";
}) {
  const groups = useMemo(() => wireTypeGroups(links, standards), [links, standards]);
  const isPicked = ({ id }: WireType) => !value || value.includes(id);
  return (
    <div className={styles[presentation]}>
      {presentation === "menu" && (
        <PickerCheckboxRow
          checked={value === null}
          mixed={value !== null && value.length > 0}
          onChange={() => onChange(value === null ? [] : null)}
        >
          All types
        </PickerCheckboxRow>
      )}
      {groups.map(({ id, name, formats }) => {
        const picked = formats.filter(isPicked).length;
        const formatIds = formats.map((format) => format.id);
        return (
          // biome-ignore lint/a11y/useSemanticElements: a fieldset would need a legend of its own
          <div key={id} role="group" aria-label={name}>
            <PickerCheckboxRow
              checked={picked === formats.length}
              mixed={picked > 0 && picked < formats.length}
              count={formats.reduce((sum, { count }) => sum + count, 0)}
              onChange={() => onChange(togglePickedFormats(groups, value, formatIds))}
            >
              <span className={styles.group}>{name}</span>
            </PickerCheckboxRow>
            {formats.map((format) => (
              <PickerCheckboxRow
                key={format.id}
                indent
                checked={isPicked(format)}
                count={format.count}
                onChange={() => onChange(togglePickedFormats(groups, value, [format.id]))}
              >
                <WireTypeSwatch {...format.line} />
                {format.label}
              </PickerCheckboxRow>
            ))}
          </div>
        );
      })}
    </div>
  );
}

function PickerCheckboxRow({
  checked,
  mixed = false,
  indent = false,
  count,
  onChange,
  children,
}: {
  checked: boolean;
  mixed?: boolean;
  indent?: boolean;
  count?: number;
  onChange: () => void;
  children: ReactNode;
}) {
  return (
    // biome-ignore lint/a11y/noLabelWithoutControl: the check box inside is the control
    <label className={`${styles.row} ${indent ? styles.indented : ""}`}>
      <CheckBox checked={checked} indeterminate={mixed} onChange={onChange} />
      <span className={styles.name}>{children}</span>
      {count !== undefined && <span className={styles.count}>{count}</span>}
    </label>
  );
}

const swatchDashes: Partial<Record<WireType["line"]["lineStyle"], string>> = {
  dashed: "5 3",
  dotted: "1 3",
  dashDot: "6 2 1 2",
};

/** How the wires of a type are drawn. */
function WireTypeSwatch({ color, lineStyle }: WireType["line"]) {
  return (
    <svg width={18} height={8} className={styles.swatch} aria-hidden="true">
      <path
        d="M0 4H18"
        // Dark signals would be lost on the dark menu.
        stroke={`oklch(from ${color} max(l, 0.6) c h)`}
        strokeWidth={2}
        strokeDasharray={swatchDashes[lineStyle]}
      />
    </svg>
  );
}
