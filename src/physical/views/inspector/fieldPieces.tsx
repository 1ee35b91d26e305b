/*
 * Small fields that several inspectors share: number fields, selects, checkboxes and the fields
 * for a selection of many items. The number fields and selects keep no link to the store; they
 * take a value and hand back the new one. The portrait and figure checkboxes and the fields for
 * many items work on the scene themselves. Selects deal in plain strings, so each one casts the
 * choice back to its own type, which holds as long as its options list only members of that type.
 */
import { memo } from "react";
import { lineEndStyles } from "../../../foundations/model/drawing/measurement";
import {
  type FieldValue,
  mergeSharedFields,
} from "../../../foundations/model/editing/propertyFields";
import type {
  AnchorName,
  Id,
  LineEndStyle,
  SceneComponent,
} from "../../../foundations/model/scene";
import { useSteadyHandlers } from "../../../foundations/views/canvas/useSteadyHandlers";
import { useStableSelector, useStableValue } from "../../../foundations/views/controls/stableValue";
import { MultiSelectionFields } from "../../../foundations/views/fields/MultiSelectionFields";
import { NumberStepper } from "../../../foundations/views/fields/NumberStepper";
import { CheckboxRow, PropertyRow, Select } from "../../../foundations/views/fields/propertyRows";
import {
  applySharedFieldEdit,
  nudgeSharedField,
} from "../../../store/commands/sharedPropertyEdits";
import { type EditorStore, useEditor } from "../../../store/editorStore";
import { LONGEST, physicalItemTarget } from "../../model/components/componentFields";
import { type FigureType, figureTypeOptions } from "../../model/components/personFigures";
import { anchorKinds } from "../../model/solver/boxGeometry";

interface NumberFieldProps {
  /** The accessible name */
  name: string;
  value: number;
  /**
   * Called with a number only: an emptied field, which the stepper reports as null, is dropped
   * before it gets here.
   */
  onCommit: (value: number) => void;
  /** Reads units behind the number: `5'-4"`, "60 mm". */
  parseFeet?: boolean;
  min?: number;
  max?: number;
  step?: number;
  /** The pieces of a drawing module set the value, or something else that this name tells. */
  disabled?: boolean | string;
}

/**
 * Fills in the limits and the step, and turns the two meanings of `disabled` into one flag and one
 * name. With true the field is called "From the drawing", with a text it is called by that text,
 * and in both cases it can't be edited. With false it keeps its own name.
 */
export function InspectorNumberField({
  name,
  onCommit,
  min = -LONGEST,
  max = LONGEST,
  step = 0.1,
  disabled = false,
  ...field
}: NumberFieldProps) {
  return (
    <NumberStepper
      {...field}
      {...{ min, max, step }}
      disabled={disabled !== false}
      ariaLabel={disabled === true ? "From the drawing" : disabled || name}
      onCommit={(value) => value !== null && onCommit(value)}
    />
  );
}

/** The label is the accessible name too, unless it says too little alone. */
export function NumberRow({
  label,
  name = label,
  ...field
}: Omit<NumberFieldProps, "name"> & { label: string; name?: string }) {
  return (
    <PropertyRow label={label}>
      <InspectorNumberField name={name} {...field} />
    </PropertyRow>
  );
}

export function FigureTypeSelect({
  value,
  onChange,
}: {
  value: FigureType;
  onChange: (type: FigureType) => void;
}) {
  return (
    <Select
      label="Figure type"
      value={value}
      options={figureTypeOptions}
      onChange={(type) => onChange(type as FigureType)}
    />
  );
}

/**
 * Built once when the module loads, so the list keeps its identity between renders. The anchor's
 * name serves as both value and label.
 */
const anchorOptions = anchorKinds.map((anchor) => ({ value: anchor, label: anchor }));

export function AnchorSelect({
  label,
  value,
  onChange,
}: {
  label: string;
  value: AnchorName;
  onChange: (anchor: AnchorName) => void;
}) {
  return (
    <Select
      label={label}
      value={value}
      options={anchorOptions}
      onChange={(anchor) => onChange(anchor as AnchorName)}
    />
  );
}

export function LineEndSelect({
  label,
  value,
  onChange,
}: {
  label: string;
  value: LineEndStyle;
  onChange: (style: LineEndStyle) => void;
}) {
  return (
    <Select
      label={label}
      value={value}
      options={lineEndStyles}
      onChange={(style) => onChange(style as LineEndStyle)}
    />
  );
}

export function PortraitCheck({ id, portrait }: { id: Id; portrait: boolean }) {
  const setPortrait = useEditor((state) => state.setPortrait);
  return (
    <CheckboxRow
      label="Portrait"
      checked={portrait}
      onChange={(upright) => setPortrait(id, upright)}
    />
  );
}

/** Puts a person of known height beside the wall, and takes away all of that height. */
export function FigureToggle({ partId, label }: { partId: Id; label: string }) {
  const add = useEditor((state) => state.addComponentFromPart);
  const remove = useEditor((state) => state.removeComponent);
  // Collects the ids of all persons made from this part; the empty array drops the other
  // components. Two such figures give two ids, and the box is checked from one id upwards.
  const figureIds = useEditor(
    useStableSelector(({ scene }: EditorStore) =>
      scene.components.flatMap((component) =>
        component.kind === "person" && component.partId === partId ? component.id : [],
      ),
    ),
  );
  return (
    <CheckboxRow
      label={label}
      checked={figureIds.length > 0}
      onChange={(isShown) => {
        // Switching on adds one figure, while switching off removes each one found, since a figure
        // left over would keep the box checked.
        if (isShown) add(partId);
        else for (const id of figureIds) remove(id);
      }}
    />
  );
}

/**
 * Memo skips a render only if each prop is identical to the last one. That is why the merged
 * fields and the two handlers below are passed through helpers that keep them steady.
 */
const SharedFields = memo(MultiSelectionFields);

/** What several selected items have in common. */
export function ComponentsMultiFields({ components }: { components: readonly SceneComponent[] }) {
  const scene = useEditor((state) => state.scene);
  // Targets are made anew on each render from the present scene, so the merged values and the
  // edits refer to the items as they are now. Reading the whole scene means that any change to it
  // renders this component again.
  const targets = components.map((component) => physicalItemTarget(component, scene));
  const fields = useStableValue(mergeSharedFields(targets));
  const edits = useSteadyHandlers({
    onChange: (key: string, value: FieldValue) => applySharedFieldEdit(targets, { key, value }),
    onDelta: (key: string, delta: number) => nudgeSharedField(targets, { key, delta }),
  });
  return <SharedFields count={targets.length} fields={fields} {...edits} />;
}
