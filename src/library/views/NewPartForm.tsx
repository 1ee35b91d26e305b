/*
 * Collects the fields of a new part, checks them and adds the part to the user's library. The
 * fields stay plain text until the user confirms; then readFields gives either a finished part or
 * a message, and add() acts on which of the two it got. Category and subcategory depend on each
 * other, so changing the category resets the subcategory. Sizes are typed in the project's unit
 * and stored in inches.
 */
import { type RefObject, useState } from "react";
import { parseInchField } from "../../foundations/model/text/lengths";
import { CancelAndConfirm } from "../../foundations/views/dialogs/DialogCard";
import { useFieldUnit } from "../../foundations/views/fields/lengthUnits";
import { FormField, TextInput } from "../../foundations/views/fields/propertyRows";
import { editorStore } from "../../store/editorStore";
import { libraryFolders } from "../model/libraryChoices";
import type { LibraryPartItem } from "../model/libraryFile";
import { cleanFolderPath, newUserItemId } from "../model/libraryItems";
import { libraryState } from "../services/libraryState";
import { addUserElevationPart, setCategoryIcon } from "../services/userLibraryEditing";
import { LibraryPopup } from "./LibraryPopup";
import {
  categoryIconChoices,
  firstChoice,
  InchField,
  type NameChoice,
  NameChoiceField,
  noChoice,
} from "./libraryControls";
import styles from "./NewPartForm.module.css";

/**
 * Starting sizes as field text, round in each unit rather than converted: 12 inches would be 304.8
 * mm, but the field starts at 300.
 */
const usualSizes = { in: { w: "12", d: "4", h: "12" }, mm: { w: "300", d: "100", h: "300" } };

/** Adds a part to the user's library that no drawing has yet. */
export function NewPartForm({
  opener,
  onClose,
}: {
  opener: RefObject<HTMLElement | null>;
  onClose: () => void;
}) {
  // Read once when the form opens, so the lists stay put while the user fills it in.
  const [choices] = useState(() => libraryFolders("elevation-parts", libraryState()));
  // A category without an entry gives an empty list. This has to stay above the subcategory state,
  // whose initializer already calls it through firstSubcategory.
  const subcategoriesOf = (category: string) => choices.subcategories.get(category) ?? [];
  const [name, setName] = useState("");
  const [category, setCategory] = useState(() => firstChoice(choices.categories));
  const [subcategory, setSubcategory] = useState(() => firstSubcategory(category));
  const [icon, setIcon] = useState("plain");
  const [manufacturer, setManufacturer] = useState(noChoice);
  const unit = useFieldUnit();
  const [size, setSize] = useState(usualSizes[unit]);

  function firstSubcategory(chosen: NameChoice): NameChoice {
    // A category still being made has no subcategories to offer, so the choice starts from an
    // empty list.
    return firstChoice(chosen.isNew ? [] : subcategoriesOf(chosen.name));
  }

  /** The new part, or what keeps it from being added. */
  function readFields(): LibraryPartItem | string {
    const model = name.trim();
    const path = cleanFolderPath([category.name, subcategory.name]);
    // Fewer than two steps after cleaning means that the category or the subcategory is missing.
    if (!model || path.length < 2) return "Category, subcategory, and name are required.";
    // The order width, depth, height must match on both sides, since the values are paired by
    // position alone.
    const [widthIn, depthIn, heightIn] = [size.w, size.d, size.h].map((text) =>
      readInches(text, unit),
    );
    // readInches gives zero for unreadable, zero and negative text alike, so this one test covers
    // all three.
    if (!widthIn || !depthIn || !heightIn) {
      return `Dimensions must be ${unit === "mm" ? "millimeters" : "inches"} greater than zero.`;
    }
    // Blank means no manufacturer: the spread of an empty string adds nothing, so the part then
    // has no make field at all, rather than an empty one.
    const make = manufacturer.name.trim();
    return {
      id: newUserItemId(model),
      name: model,
      kind: "generic",
      category: path,
      ...(make && { make }),
      model,
      ...{ widthIn, depthIn, heightIn },
    };
  }

  function add(): void {
    const part = readFields();
    // A string is the reason for a refusal, an object is the part. The form stays open with its
    // text so that the user can correct it.
    if (typeof part === "string") {
      editorStore.setState({ userMessage: part });
      return;
    }
    // The picker is shown only for a new category, so an existing one keeps its icon. The name is
    // trimmed because the field holds it as typed.
    if (category.isNew) setCategoryIcon(category.name.trim(), icon);
    const isAdded = addUserElevationPart(part);
    const userMessage = isAdded
      ? `Added “${part.name}” to the catalog.`
      : "Could not add that part.";
    editorStore.setState({ userMessage });
    // Closes only once the part is in; otherwise what was typed would be lost along with the form.
    if (isAdded) onClose();
  }

  return (
    <LibraryPopup
      title="New Part"
      width={352}
      opener={opener}
      onClose={onClose}
      actions={<CancelAndConfirm label="Add to catalog" onCancel={onClose} onConfirm={add} />}
    >
      <FormField label="Name">
        <TextInput
          autoFocus
          aria-label="Name"
          value={name}
          onChange={(event) => setName(event.target.value)}
        />
      </FormField>
      <NameChoiceField
        label="Category"
        names={choices.categories}
        value={category}
        onChange={(choice) => {
          // The category read below is still the one from before this change, which is how the
          // next test tells typing on from switching to a new one.
          setCategory(choice);
          // Typing on changes only the name of the new one.
          if (choice.isNew && category.isNew) return;
          // The former subcategory belonged to the former category, so the first one of the new
          // choice takes its place.
          setSubcategory(firstSubcategory(choice));
        }}
      />
      {category.isNew && <IconPicker value={icon} onChange={setIcon} />}
      <NameChoiceField
        label="Subcategory"
        names={category.isNew ? [] : subcategoriesOf(category.name)}
        value={subcategory}
        onChange={setSubcategory}
      />
      <NameChoiceField
        label="Manufacturer"
        emptyLabel="None"
        names={choices.manufacturers}
        value={manufacturer}
        onChange={setManufacturer}
      />
      <div className={styles.size}>
        <InchField label="W" value={size.w} onChange={(w) => setSize({ ...size, w })} />
        <InchField label="D" value={size.d} onChange={(d) => setSize({ ...size, d })} />
        <InchField label="H" value={size.h} onChange={(h) => setSize({ ...size, h })} />
      </div>
    </LibraryPopup>
  );
}

/**
 * The id of the pressed button goes back to the form unchanged and is what setCategoryIcon later
 * gets.
 */
function IconPicker({ value, onChange }: { value: string; onChange: (id: string) => void }) {
  return (
    <FormField label="Icon">
      <div className={styles.icons}>
        {categoryIconChoices.map(({ id, label, icon: Icon }) => (
          <button
            key={id}
            type="button"
            className={styles.icon}
            title={label}
            aria-label={label}
            aria-pressed={id === value}
            onClick={() => onChange(id)}
          >
            <Icon size={14} strokeWidth={2} />
          </button>
        ))}
      </div>
    </FormField>
  );
}

/** Zero for what is no length. */
function readInches(text: string, unit: "in" | "mm"): number {
  // Text that can't be parsed gives 0, and a negative length is raised to 0. In millimeters, "300"
  // gives about 11.81 inches.
  return Math.max(0, parseInchField(text, unit === "mm" ? "mm" : "ftIn") ?? 0);
}
