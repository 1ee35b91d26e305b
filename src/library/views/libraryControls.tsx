import {
  AudioLines,
  Cpu,
  Folder,
  Laptop,
  Monitor,
  MonitorPlay,
  Network,
  Shuffle,
  Speaker,
} from "lucide-react";
import { useSyncExternalStore } from "react";
import type { ButtonIcon } from "../../foundations/views/controls/buttons";
import { useFieldUnit } from "../../foundations/views/fields/lengthUnits";
import { FormField, Select, TextInput } from "../../foundations/views/fields/propertyRows";
import type { UserLibrary } from "../model/userLibrary";
import { libraryState, onLibraryChange } from "../services/libraryState";
import { userCategoryIcon } from "../services/userLibraryEditing";

/** The user's libraries; the component is drawn again whenever they change. */
export function useUserLibrary(): UserLibrary {
  return useSyncExternalStore(onLibraryChange, libraryState);
}

// ── Icons of folders ─────────────────────────────────────────────────────────

interface CategoryIconChoice {
  id: string;
  label: string;
  icon: ButtonIcon;
}

const plainIcon: CategoryIconChoice = { id: "plain", label: "Plain", icon: Folder };

/** The icons that the user may choose for a folder of his own. */
export const categoryIconChoices: readonly CategoryIconChoice[] = [
  plainIcon,
  { id: "audio", label: "Audio", icon: AudioLines },
  { id: "control", label: "Control", icon: Cpu },
  { id: "displays", label: "Displays", icon: Monitor },
  { id: "loudspeakers", label: "Speakers", icon: Speaker },
  { id: "network", label: "Network", icon: Network },
  { id: "sources", label: "Sources", icon: Laptop },
  { id: "switching", label: "Switching", icon: Shuffle },
  { id: "video", label: "Video", icon: MonitorPlay },
];

const iconIdByCategory = new Map([
  ["Audio", "audio"],
  ["Control", "control"],
  ["Displays", "displays"],
  ["Loudspeakers", "loudspeakers"],
  ["Network", "network"],
  ["Sources", "sources"],
  ["Switching", "switching"],
  ["Video", "video"],
]);

/** The icon that the user chose for a category, else that of its name; some have none. */
export function catalogueCategoryIcon(name: string): ButtonIcon | undefined {
  const wanted = userCategoryIcon(name) ?? iconIdByCategory.get(name);
  return categoryIconChoices.find(({ id }) => id === wanted)?.icon;
}

export function categoryIcon(name: string): ButtonIcon {
  return catalogueCategoryIcon(name) ?? plainIcon.icon;
}

// ── Forms ────────────────────────────────────────────────────────────────────

/** Reports the text as it is typed; the form reads it. */
export function InchField({
  label,
  value,
  onChange,
}: {
  /** W, D or H */
  label: string;
  value: string;
  onChange: (text: string) => void;
}) {
  const name = `${label} ${useFieldUnit()}`;
  return (
    <FormField label={name}>
      <TextInput
        aria-label={name}
        inputMode="decimal"
        value={value}
        onChange={(event) => onChange(event.target.value)}
      />
    </FormField>
  );
}

/** A name out of a list, or one that the user types because the list lacks it. */
export interface NameChoice {
  name: string;
  isNew: boolean;
}

export const noChoice: NameChoice = { name: "", isNew: false };

export function firstChoice(names: readonly string[]): NameChoice {
  return { name: names[0] ?? "", isNew: names.length === 0 };
}

const newEntry = "__new__";

/** "Category" offers the known ones and "New category…", which asks for its name below. */
export function NameChoiceField({
  label,
  names,
  value: { name, isNew },
  onChange,
  emptyLabel,
}: {
  label: string;
  /** Without any the user can only type. */
  names: readonly string[];
  value: NameChoice;
  onChange: (choice: NameChoice) => void;
  /** The entry for no name at all, where that can be chosen */
  emptyLabel?: string;
}) {
  const newLabel = `New ${label.toLowerCase()}`;
  const typed = (fieldLabel: string) => (
    <FormField label={fieldLabel}>
      <TextInput
        aria-label={fieldLabel}
        value={name}
        onChange={(event) => onChange({ name: event.target.value, isNew: true })}
      />
    </FormField>
  );
  if (names.length === 0 && emptyLabel === undefined) return typed(label);
  return (
    <>
      <FormField label={label}>
        <Select
          label={label}
          value={isNew ? newEntry : name}
          onChange={(chosen) =>
            onChange(
              chosen === newEntry ? { name: "", isNew: true } : { name: chosen, isNew: false },
            )
          }
        >
          {emptyLabel !== undefined && <option value="">{emptyLabel}</option>}
          {names.map((known) => (
            <option key={known}>{known}</option>
          ))}
          <option value={newEntry}>{newLabel}…</option>
        </Select>
      </FormField>
      {isNew && typed(newLabel)}
    </>
  );
}

/** The second line of an item of the user's own, which may be called as one of the catalogue. */
export function detailOfOwnItem(detail: string): string {
  return detail ? `Yours · ${detail}` : "Yours";
}
