import { useRef } from "react";
import {
  defaultAnnotationFill,
  defaultAnnotationFillOpacity,
  defaultAnnotationStroke,
  defaultAnnotationStrokeWidth,
  type TagListEntry,
  tagStyleOptions,
} from "../../model/markup/annotation";
import { cornerRadiusRange, fitFrameToAspect } from "../../model/markup/annotationGeometry";
import {
  annotationCapOptions,
  annotationLineStyleOptions,
  annotationTools,
  isTextBoxAnnotation,
  textHAlignOptions,
  textStyleToggles,
  textVAlignOptions,
} from "../../model/markup/annotationTools";
import type { Annotation, AnnotationType, Id } from "../../model/scene";
import { noteTextSize } from "../../model/text/textSizes";
import { readImageFile } from "../../services/pageFiles";
import { type ButtonIcon, IconButton, TextButton } from "../controls/buttons";
import { ColorField } from "../controls/ColorField";
import { FileInput } from "../controls/FileInput";
import { NumberStepper } from "../controls/NumberStepper";
import {
  CheckboxRow,
  PropertyHeading,
  PropertyRow,
  PropertySection,
  Select,
  TextArea,
  TextInput,
} from "../controls/propertyRows";
import styles from "./AnnotationProperties.module.css";
import { TextSizeField } from "./TextSizeField";
import { textHAlignIcons, textStyleIcons, textVAlignIcons } from "./toolIcons";

/** What the panel shows: the fields of a markup item of any surface. */
export type AnnotationValue = Annotation & { textSize?: number };

/** Only the changed fields. `frame` is the new size of a picture's box, for the host to apply. */
export type AnnotationPatch = Partial<AnnotationValue> & { frame?: { w: number; h: number } };

interface PanelProps {
  value: AnnotationValue;
  onChange: (patch: AnnotationPatch) => void;
  /** The item's size in its drawing. */
  box?: { w: number; h: number };
}

/** The inspector of one markup item. */
export function AnnotationProperties({
  legendEntries,
  onTagKeyNote,
  showTextSize = true,
  ...panel
}: PanelProps & {
  /** The tags that a tag key explains. */
  legendEntries?: readonly TagListEntry[];
  onTagKeyNote?: (tagId: Id, note: string) => void;
  showTextSize?: boolean;
}) {
  const type = panel.value.annotationType;
  const hasText = isTextBoxAnnotation(type) || type === "tag" || type === "tagKey";
  return (
    <>
      <PropertyHeading>{typeLabels.get(type)}</PropertyHeading>
      {type === "graphic" && <PictureFields {...panel} />}
      <StyleFields {...panel} />
      <ShapeFields {...panel} />
      {hasText && <TextFields {...panel} showTextSize={showTextSize} />}
      {type === "tagKey" && legendEntries && onTagKeyNote && (
        <LegendNotes entries={legendEntries} onNote={onTagKeyNote} />
      )}
    </>
  );
}

const typeLabels = new Map<AnnotationType, string>([
  ...annotationTools.map(({ type, label }) => [type, label] as const),
  ["tag", "Tag"],
  ["tagKey", "Tag Key"],
]);

// ── Pictures ────────────────────────────────────────────────────────────────

function PictureFields({ value, onChange, box }: PanelProps) {
  async function takePicture(file: File): Promise<void> {
    const picture = await readImageFile(file);
    if (!picture) return;
    onChange({
      imageDataUrl: picture.dataUrl,
      imageFileName: file.name,
      imageAspect: picture.aspect,
      ...(box && { frame: fitFrameToAspect(box, picture.aspect) }),
    });
  }
  return (
    <>
      <PropertySection>Image</PropertySection>
      <GraphicFilePicker fileName={value.imageFileName} onFile={takePicture} />
      <CheckboxRow
        label="Lock aspect"
        checked={value.lockAspect !== false}
        onChange={(lockAspect) => onChange({ lockAspect })}
      />
    </>
  );
}

function GraphicFilePicker({
  fileName,
  onFile,
}: {
  fileName?: string;
  onFile: (file: File) => void;
}) {
  const input = useRef<HTMLInputElement>(null);
  return (
    <PropertyRow label="Image" top>
      {fileName && (
        <output className={styles.fileName} title={fileName} aria-label="Graphic file name">
          {fileName}
        </output>
      )}
      <TextButton wide onClick={() => input.current?.click()}>
        Choose File
      </TextButton>
      <FileInput ref={input} accept="image/*" aria-label="Graphic image" onFile={onFile} />
    </PropertyRow>
  );
}

// ── Lines, fill and ends ────────────────────────────────────────────────────

function StyleFields({ value, onChange, box }: PanelProps) {
  const { strokeStyle = "solid", fillNone = false } = value;
  return (
    <>
      <PropertySection>Style</PropertySection>
      <ColorField
        label="Line"
        color={value.stroke ?? defaultAnnotationStroke}
        alpha={value.strokeOpacity ?? 1}
        disabled={strokeStyle === "none"}
        onChange={(stroke, strokeOpacity) => onChange({ stroke, strokeOpacity })}
      />
      <ChoiceRow
        label="Line style"
        value={strokeStyle}
        options={annotationLineStyleOptions}
        onChange={(style) => onChange({ strokeStyle: style as Annotation["strokeStyle"] })}
      />
      <NumberRow
        label="Thickness"
        range={{ min: 1, max: 24, step: 1 }}
        value={Math.round(value.strokeWidth ?? defaultAnnotationStrokeWidth)}
        onChange={(width) => onChange({ strokeWidth: Math.round(width) })}
      />
      {value.annotationType === "rect" && <CornerRow {...{ value, onChange, box }} />}
      <CheckboxRow
        label="No fill"
        checked={fillNone}
        onChange={(none) => onChange({ fillNone: none })}
      />
      {!fillNone && (
        <ColorField
          label="Fill"
          color={value.fill ?? defaultAnnotationFill}
          alpha={value.fillOpacity ?? defaultAnnotationFillOpacity}
          onChange={(fill, fillOpacity) => onChange({ fill, fillOpacity, fillNone: false })}
        />
      )}
    </>
  );
}

function CornerRow({ value, onChange, box }: PanelProps) {
  const { max, step } = box ? cornerRadiusRange(box.w, box.h) : { max: 48, step: 0.5 };
  return (
    <NumberRow
      label="Corner"
      name="Corner radius"
      range={{ min: 0, max, step }}
      value={Math.min(value.cornerRadius ?? 0, max)}
      onChange={(radius) => onChange({ cornerRadius: Math.min(radius, max) })}
    />
  );
}

/** What only some types have: ends, leaders and the marks of a tag. */
function ShapeFields({ value, onChange }: PanelProps) {
  const { annotationType: type, capScale = 1, leaderScale = 1 } = value;
  const capSizes = { min: 0.25, max: 8, step: 0.25 };
  switch (type) {
    case "line":
    case "arrow":
      return (
        <>
          {type === "line" && (
            <ChoiceRow
              label="Start"
              value={value.startCap ?? "plain"}
              options={annotationCapOptions}
              onChange={(startCap) => onChange({ startCap })}
            />
          )}
          <ChoiceRow
            label={type === "arrow" ? "Head" : "End"}
            value={value.endCap ?? (type === "arrow" ? "arrow" : "plain")}
            options={annotationCapOptions}
            onChange={(endCap) => onChange({ endCap })}
          />
          <NumberRow
            label="End size"
            range={capSizes}
            value={capScale}
            onChange={(scale) => onChange({ capScale: scale })}
          />
        </>
      );
    case "callout":
      return (
        <>
          <ChoiceRow
            label="Leader"
            value={value.leaderCap ?? "plain"}
            options={annotationCapOptions}
            onChange={(leaderCap) => onChange({ leaderCap })}
          />
          <NumberRow
            label="Leader size"
            range={capSizes}
            value={leaderScale}
            onChange={(scale) => onChange({ leaderScale: scale })}
          />
        </>
      );
    case "tag":
      return (
        <>
          <PropertyRow label="Characters">
            <TextInput
              aria-label="Characters"
              capitals
              maxLength={2}
              value={value.tagChars ?? ""}
              onChange={(event) => onChange({ tagChars: event.target.value })}
            />
          </PropertyRow>
          <ChoiceRow
            label="Tag style"
            value={value.tagStyle ?? "circle"}
            options={tagStyleOptions}
            onChange={(tagStyle) => onChange({ tagStyle })}
          />
        </>
      );
    default:
      return null;
  }
}

// ── Text ────────────────────────────────────────────────────────────────────

function TextFields({ value, onChange, showTextSize }: PanelProps & { showTextSize: boolean }) {
  const { annotationType: type, textColor } = value;
  const isBox = isTextBoxAnnotation(type);
  const ownAlpha = textColor ? 1 : (value.strokeOpacity ?? 1);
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
          onClick: () => onChange({ [key]: !value[key] }),
        }))}
      />
      {isBox && <AlignmentFields value={value} onChange={onChange} />}
    </>
  );
}

function AlignmentFields({ value, onChange }: PanelProps) {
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

function LegendNotes({
  entries,
  onNote,
}: {
  entries: readonly TagListEntry[];
  onNote: (tagId: Id, note: string) => void;
}) {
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

// ── Rows of this panel ──────────────────────────────────────────────────────

function ChoiceRow<Value extends string>({
  label,
  value,
  options,
  onChange,
}: {
  label: string;
  value: Value;
  options: readonly { value: Value; label: string }[];
  onChange: (value: Value) => void;
}) {
  return (
    <PropertyRow label={label}>
      <Select
        label={label}
        value={value}
        options={options}
        onChange={(next) => onChange(next as Value)}
      />
    </PropertyRow>
  );
}

function NumberRow({
  label,
  name = label,
  range,
  value,
  onChange,
}: {
  label: string;
  /** For screen readers, where the label alone says too little. */
  name?: string;
  range: { min: number; max: number; step: number };
  value: number;
  onChange: (value: number) => void;
}) {
  return (
    <PropertyRow label={label}>
      <NumberStepper
        ariaLabel={name}
        {...range}
        value={value}
        onCommit={(next) => next !== null && onChange(next)}
      />
    </PropertyRow>
  );
}

function ToggleRow({
  label,
  name,
  buttons,
}: {
  label: string;
  name: string;
  buttons: readonly { label: string; icon: ButtonIcon; active: boolean; onClick: () => void }[];
}) {
  return (
    <PropertyRow label={label}>
      <fieldset className={styles.toggles} aria-label={name}>
        {buttons.map((button) => (
          <IconButton
            key={button.label}
            title={button.label}
            icon={button.icon}
            tone="soft"
            toggle
            active={button.active}
            onClick={button.onClick}
          />
        ))}
      </fieldset>
    </PropertyRow>
  );
}
