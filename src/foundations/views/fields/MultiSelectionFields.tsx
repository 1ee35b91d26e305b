/*
 * Draws one control for each property that several selected items share, and turns what the user
 * does into edits of all of them. SharedFieldControl picks the layout: check boxes and colours
 * bring their own label, while the rest go through RowControl inside a labelled row. Edits leave
 * by two ways, both with the field's key: onChange sets one value everywhere, onDelta moves the
 * items from their own values. Where the values differ, the controls show a blank or a placeholder
 * in place of a value that would hold for some items but not for others.
 */
import { type ComponentProps, useRef } from "react";
import { untypedMark } from "../../model/editing/keyboard";
import {
  colorAlphaValue,
  colorPartValue,
  type FieldValue,
  parseColorAlphaValue,
  parseScaleChoiceValue,
  type SharedField,
  scaleChoiceValue,
  selectionCountLabel,
} from "../../model/editing/propertyFields";
import { drawingScales } from "../../model/paper/paperScales";
import { takeBackTyping } from "../../services/typingRun";
import { HelpButton, RotateButton } from "../controls/buttons";
import { ColorField } from "./ColorField";
import styles from "./MultiSelectionFields.module.css";
import { NumberStepper } from "./NumberStepper";
import { CheckboxRow, DraftTextInput, PropertyRow, Select, TextArea } from "./propertyRows";
import { ScalePicker } from "./ScalePicker";

interface FieldEdits {
  /** Sets the value on every selected item. */
  onChange: (key: string, value: string | number | boolean) => void;
  /** Adds to each item's own value. */
  onDelta: (key: string, delta: number) => void;
}

const mixedText = "Mixed";
/**
 * Handed to the colour field when parsing yields an empty colour, so that it still has one to
 * draw.
 */
const mixedColor = "#94a3b8";

/** The inspector of several selected items: what they share, and nothing else. */
export function MultiSelectionFields({
  count,
  fields,
  ...edits
}: { count: number; fields: readonly SharedField[] } & FieldEdits) {
  return (
    <div>
      <div className={styles.count}>
        {selectionCountLabel(count)}
        <HelpButton topic="keyboard-shortcuts#several-items" />
      </div>
      {fields.length === 0 && (
        <p className={styles.none}>No shared properties for this selection.</p>
      )}
      {fields.map((field) => (
        <SharedFieldControl key={field.key} field={field} {...edits} />
      ))}
    </div>
  );
}

/** A property with its label */
export function SharedFieldControl({ field, ...edits }: { field: SharedField } & FieldEdits) {
  // Handled before the row below, since CheckboxRow takes the label itself. The label also says
  // "(mixed)", so the state does not rest on the look of the box alone.
  if (field.control.kind === "check") {
    return (
      <CheckboxRow
        label={field.mixed ? `${field.label} (mixed)` : field.label}
        checked={field.value === true}
        indeterminate={field.mixed}
        onChange={(checked) => edits.onChange(field.key, checked)}
      />
    );
  }
  if (field.control.kind === "color") {
    return (
      <SharedColor field={field} opaque={field.control.opaque ?? false} onChange={edits.onChange} />
    );
  }
  return (
    <PropertyRow label={field.label} top={isLongText(field)}>
      <RowControl field={field} {...edits} />
    </PropertyRow>
  );
}

function isLongText({ control }: SharedField): boolean {
  return control.kind === "text" && control.lines === true;
}

/**
 * Fills the row for the kinds that need a label beside them. Check and colour return null here
 * because SharedFieldControl has already dealt with them; their cases keep the switch complete.
 */
function RowControl({ field, onChange, onDelta }: { field: SharedField } & FieldEdits) {
  const { key, label, control, mixed, value } = field;
  switch (control.kind) {
    // Turns are relative: items at 0° and 90° pressed clockwise each get a delta of 90 and keep
    // their difference. Without a value the text reads 0°.
    case "turn":
      return (
        <>
          <RotateButton
            label="Rotate counter-clockwise"
            icon="ccw"
            onClick={() => onDelta(key, -90)}
          />
          <RotateButton label="Rotate clockwise" icon="cw" onClick={() => onDelta(key, 90)} />
          {mixed ? mixedText : `${value ?? 0}°`}
        </>
      );
    // A null value leaves the stepper blank, and its arrows then report a direction through
    // onEmptyStep. With a step of 0.25, the down arrow sends a delta of -0.25. A null commit is
    // dropped, as there is no number to store.
    case "number":
      return (
        <NumberStepper
          value={typeof value === "number" ? value : null}
          min={control.min}
          max={control.max}
          step={control.step}
          parseFeet={control.parseFeet}
          unit={control.unit}
          ariaLabel={label}
          placeholder={mixed ? mixedText : undefined}
          onCommit={(next) => next !== null && onChange(key, next)}
          onEmptyStep={(direction) => onDelta(key, direction * control.step)}
        />
      );
    // The empty value selects the extra "Mixed" option, which exists only while the values differ.
    // Choosing it again must not write "" to the items.
    case "select":
      return (
        <Select
          label={label}
          value={mixed ? "" : textOf(value)}
          options={control.options}
          onChange={(next) => next !== "" && onChange(key, next)}
        >
          {mixed && <option value="">{mixedText}</option>}
        </Select>
      );
    case "text": {
      const shown = {
        "aria-label": label,
        value: mixed ? "" : textOf(value),
        placeholder: mixed ? mixedText : undefined,
      };
      const store = (text: string) => onChange(key, text);
      // The text area stores at each change, the single line when its draft is committed.
      return control.lines ? (
        <SharedTextArea {...shown} mixed={mixed} onText={store} />
      ) : (
        <DraftTextInput {...shown} onCommit={store} />
      );
    }
    case "scale":
      return <SharedScale field={field} onChange={onChange} />;
    // They bring their label along.
    case "check":
    case "color":
      return null;
  }
}

/** Each letter goes to all items. Emptied again, the field gives them their own texts back. */
function SharedTextArea({
  mixed,
  onText,
  ...shown
}: { mixed: boolean; onText: (text: string) => void } & ComponentProps<typeof TextArea>) {
  // Taken at focus, because the first letter makes the texts equal and turns `mixed` false. With
  // texts "A" and "B", typing "x" stores "x" on both; deleting it must still count as emptying a
  // mixed field.
  const wasMixed = useRef(mixed);
  return (
    <TextArea
      {...shown}
      {...(mixed && { [untypedMark]: "" })}
      onFocus={() => {
        wasMixed.current = mixed;
      }}
      onChange={({ target }) => {
        // Storing "" here would wipe the text of every item. A field that was not mixed at focus
        // may be emptied in earnest.
        if (wasMixed.current && target.value === "") takeBackTyping();
        else onText(target.value);
      }}
    />
  );
}

function SharedColor({
  field: { key, label, mixed, value },
  opaque,
  onChange,
}: { field: SharedField; opaque: boolean } & Pick<FieldEdits, "onChange">) {
  // A null value is parsed as "". For an opaque field the alpha is stored as 1 below, whatever the
  // colour field reports.
  const { color, alpha } = parseColorAlphaValue(textOf(value));
  return (
    <ColorField
      label={mixed ? `${label} (mixed)` : label}
      color={color || mixedColor}
      alpha={alpha}
      placeholder={mixed}
      showOpacity={!opaque}
      onChange={(next, nextAlpha) => onChange(key, colorAlphaValue(next, opaque ? 1 : nextAlpha))}
      onPart={(part) => onChange(key, colorPartValue(part))}
    />
  );
}

function SharedScale({
  field: { key, label, value },
  onChange,
}: { field: SharedField } & Pick<FieldEdits, "onChange">) {
  // Without one readable scale there is nothing for the picker to show, so a plain list of presets
  // takes its place. Its values have the same form as those the picker stores.
  const choice = typeof value === "string" ? parseScaleChoiceValue(value) : null;
  if (choice) {
    return (
      <ScalePicker
        scale={choice.scale}
        custom={choice.custom}
        onChange={(scale, { custom }) => onChange(key, scaleChoiceValue(scale, custom))}
      />
    );
  }
  const presets = drawingScales.map((preset) => ({
    value: scaleChoiceValue(preset.scale, false),
    label: preset.label,
  }));
  return (
    <Select
      label={label}
      value=""
      options={presets}
      onChange={(next) => next !== "" && onChange(key, next)}
    >
      <option value="">{mixedText}</option>
    </Select>
  );
}

function textOf(value: FieldValue): string {
  return value === null ? "" : String(value);
}
