/*
 * Draws the text fields of the markup inspector and the notes of a tag key. Both parts take their
 * values from the props and send each edit on at once, without a draft of their own. TextFields
 * sends patches of the item, and adds the wording and the alignment for types that are text boxes.
 * LegendNotes sends a tag id with its note, since those texts belong to other items than the
 * inspected one.
 */
import { defaultAnnotationStroke, type TagListEntry } from "../../model/markup/annotation";
import {
  isTextBoxAnnotation,
  textHAlignOptions,
  textStyleToggles,
  textVAlignOptions,
} from "../../model/markup/annotationTools";
import type { Id } from "../../model/scene";
import { noteTextSize } from "../../model/text/textSizes";
import { ColorField } from "../fields/ColorField";
import {
  CheckboxRow,
  PropertyRow,
  PropertySection,
  TextArea,
  TextInput,
} from "../fields/propertyRows";
import type { PanelProps } from "./AnnotationProperties";
import styles from "./AnnotationProperties.module.css";
import { ToggleRow } from "./annotationRows";
import { TextSizeField } from "./TextSizeField";
import { textHAlignIcons, textStyleIcons, textVAlignIcons } from "./toolIcons";

export function TextFields({
  value,
  onChange,
  showTextSize,
}: PanelProps & { showTextSize: boolean }) {
  const { annotationType: type, textColor } = value;
  // Other types with text get colour, size and style, but no wording or alignment here.
  const isBox = isTextBoxAnnotation(type);
  // A text without its own colour takes the line's, and with it the line's opacity, such as 0.5.
  // With its own colour it starts from 1. A stored textOpacity goes before both.
  const ownAlpha = textColor ? 1 : (value.strokeOpacity ?? 1);
  // Picking a colour writes colour and opacity together, and from then on the text no longer
  // follows the line. The size field is off while a text box fits its text by itself.
  return (
    <>
      <PropertySection>Text</PropertySection>
      {isBox && (
        <PropertyRow label={type === "callout" ? "Callout" : "Text"} top>
          <TextArea
            aria-label={type === "callout" ? "Callout" : "Text"}
            value={value.text ?? ""}
            onChange={(event) => onChange({ text: event.target.value })}
          />
        </PropertyRow>
      )}
      <ColorField
        label="Color"
        color={textColor ?? value.stroke ?? defaultAnnotationStroke}
        alpha={value.textOpacity ?? ownAlpha}
        onChange={(color, textOpacity) => onChange({ textColor: color, textOpacity })}
      />
      {showTextSize && (
        <TextSizeField
          value={value.textSize ?? noteTextSize}
          disabled={isBox && value.textAutoSize === true}
          onChange={(textSize) => onChange({ textSize })}
        />
      )}
      <ToggleRow
        label="Style"
        name="Text style"
        buttons={textStyleToggles.map(({ key, label }) => ({
          label,
          icon: textStyleIcons[key],
          active: value[key] === true,
          // A style that was never set is undefined, so the first press gives true and the next
          // one false.
          onClick: () => onChange({ [key]: !value[key] }),
        }))}
      />
      {isBox && <AlignmentFields value={value} onChange={onChange} />}
    </>
  );
}

function AlignmentFields({ value, onChange }: PanelProps) {
  // These defaults also light a button in each row for an item that stores no alignment.
  const { textAlign = "center", textVAlign = "center", textAutoSize = false } = value;
  return (
    <>
      <ToggleRow
        label="Align"
        name="Horizontal alignment"
        buttons={textHAlignOptions.map((option) => ({
          label: option.label,
          icon: textHAlignIcons[option.value],
          active: textAlign === option.value,
          // Unlike a style, an alignment can't be switched off: pressing the active button sends
          // the same value again.
          onClick: () => onChange({ textAlign: option.value }),
        }))}
      />
      <ToggleRow
        label="Vertical"
        name="Vertical alignment"
        buttons={textVAlignOptions.map((option) => ({
          label: option.label,
          icon: textVAlignIcons[option.value],
          active: textVAlign === option.value,
          onClick: () => onChange({ textVAlign: option.value }),
        }))}
      />
      <CheckboxRow
        label="Fit text to box"
        checked={textAutoSize}
        onChange={(fits) => onChange({ textAutoSize: fits })}
      />
    </>
  );
}

export function LegendNotes({
  entries,
  onNote,
}: {
  entries: readonly TagListEntry[];
  /**
   * Called on every change of a note, also with an empty text when it is cleared.
   */
  onNote: (tagId: Id, note: string) => void;
}) {
  // Rows are keyed by tag id, so a field stays the same element, with its focus, when the
  // characters of its tag change.
  return (
    <>
      <PropertySection>Legend notes</PropertySection>
      {entries.length === 0 && <p className={styles.note}>No tags in this view yet.</p>}
      {entries.map(({ id, chars, note }) => (
        <PropertyRow key={id} label={chars}>
          <TextInput
            aria-label={`Meaning of ${chars}`}
            placeholder="Meaning…"
            value={note}
            onChange={(event) => onNote(id, event.target.value)}
          />
        </PropertyRow>
      ))}
    </>
  );
}
