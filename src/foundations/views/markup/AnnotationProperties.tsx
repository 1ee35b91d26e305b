/*
 * Shows the inspector of one markup item and turns each edit into a patch with the changed fields.
 * The item's type picks the groups: picture fields for a graphic, style for all, then ends,
 * leaders or tag marks, text and legend notes. The value belongs to the host: a field shows an
 * edit once the host has applied the patch and passes the new value down. The one state kept here
 * is the message about a refused picture. Missing fields show their defaults, which are not
 * written to the item until somebody changes them.
 */
import { useRef, useState } from "react";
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
} from "../../model/markup/annotationTools";
import { markupTypes } from "../../model/markup/markupTypes";
import type { Annotation, Id } from "../../model/scene";
import { errorText } from "../../model/text/errorText";
import { readProjectPicture } from "../../services/pageFiles";
import { TextButton } from "../controls/buttons";
import { FileInput } from "../controls/FileInput";
import { ColorField } from "../fields/ColorField";
import {
  CheckboxRow,
  FieldError,
  PropertyHeading,
  PropertyRow,
  PropertySection,
  TextInput,
} from "../fields/propertyRows";
import styles from "./AnnotationProperties.module.css";
import { LegendNotes, TextFields } from "./AnnotationTextFields";
import { ChoiceRow, NumberRow } from "./annotationRows";

/** What the panel shows: the fields of a markup item of any surface. */
export type AnnotationValue = Annotation & { textSize?: number };

/** Only the changed fields. `frame` is the new size of a picture's box, for the host to apply. */
export type AnnotationPatch = Partial<AnnotationValue> & { frame?: { w: number; h: number } };

/**
 * The groups of fields share these props, also those in the text part. Without `box`, a new
 * picture sends no frame and the corner radius has a fixed upper limit.
 */
export interface PanelProps {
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
  /**
   * Notes belong to the tags and not to the tag key, so they go out by tag id and not through
   * onChange. The legend part is drawn when both this and legendEntries are given.
   */
  onTagKeyNote?: (tagId: Id, note: string) => void;
  showTextSize?: boolean;
}) {
  const type = panel.value.annotationType;
  // The table of types supplies the heading and tells whether the item has text fields.
  const { label, text } = markupTypes[type];
  return (
    <>
      <PropertyHeading>{label}</PropertyHeading>
      {type === "graphic" && <PictureFields {...panel} />}
      <StyleFields {...panel} />
      <ShapeFields {...panel} />
      {text && <TextFields {...panel} showTextSize={showTextSize} />}
      {type === "tagKey" && legendEntries && onTagKeyNote && (
        <LegendNotes entries={legendEntries} onNote={onTagKeyNote} />
      )}
    </>
  );
}

// ── Pictures ────────────────────────────────────────────────────────────────

function PictureFields({ value, onChange, box }: PanelProps) {
  // An empty string means that nothing was refused.
  const [refusal, setRefusal] = useState("");

  async function takePicture(file: File): Promise<void> {
    // Cleared before the file is read, so an old message doesn't stand beside the new choice.
    setRefusal("");
    try {
      const { dataUrl, aspect } = await readProjectPicture(file);
      // The picture and the new box go out in one patch, so the host never gets one without the
      // other when a box is known. With an aspect of 2, a box of 10 by 10 gives a frame of 10 by
      // 5.
      onChange({
        imageDataUrl: dataUrl,
        imageFileName: file.name,
        imageAspect: aspect,
        ...(box && { frame: fitFrameToAspect(box, aspect) }),
      });
    } catch (error) {
      // A file that can't be read leaves the item as it was: the error comes before onChange is
      // called, and its text appears under the picker.
      setRefusal(errorText(error));
    }
  }
  return (
    <>
      <PropertySection>Image</PropertySection>
      <GraphicFilePicker fileName={value.imageFileName} onFile={takePicture} />
      {refusal && <FieldError>{refusal}</FieldError>}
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
  // The visible button passes its click on to this input, which opens the browser's file dialog.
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
  // An item without these fields has a solid line and a fill. Line style "none" turns the line's
  // colour field off but leaves the stored colour, so it is back when another style is chosen. "No
  // fill" likewise keeps the fill colour.
  const { strokeStyle = "solid", fillNone = false } = value;
  // Thickness is shown and written in whole numbers: a stored 2.5 reads as 3, and the item keeps
  // 2.5 until the field is changed. A change of the fill also writes fillNone as false, so colour
  // and flag agree.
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
  // The limit follows the size of the box: 4 by 2 allows a radius of up to 1. Without a box the
  // limit is 48.
  const { max, step } = box ? cornerRadiusRange(box.w, box.h) : { max: 48, step: 0.5 };
  // A box may have shrunk since its radius was set. The field then shows the limit, such as 1 for
  // a stored 5, while the stored radius stays until an edit. What is typed is cut to the same
  // limit.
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
  // A scale of 1 stands for an item that has none stored.
  const { annotationType: type, capScale = 1, leaderScale = 1 } = value;
  // The type's own endCap decides the rows: "plain" gives Start and End, "arrow" gives Head alone,
  // and a type without one has no rows for ends. It is also what the end row shows while the item
  // stores no endCap.
  const { endCap, manner } = markupTypes[type];
  // Line ends and leaders share this range.
  const capSizes = { min: 0.25, max: 8, step: 0.25 };
  return (
    <>
      {endCap === "plain" && (
        <ChoiceRow
          label="Start"
          value={value.startCap ?? "plain"}
          options={annotationCapOptions}
          onChange={(startCap) => onChange({ startCap })}
        />
      )}
      {endCap && (
        <>
          <ChoiceRow
            label={endCap === "arrow" ? "Head" : "End"}
            value={value.endCap ?? endCap}
            options={annotationCapOptions}
            onChange={(cap) => onChange({ endCap: cap })}
          />
          <NumberRow
            label="End size"
            range={capSizes}
            value={capScale}
            onChange={(scale) => onChange({ capScale: scale })}
          />
        </>
      )}
      {manner === "callout" && (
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
      )}
      {type === "tag" && (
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
      )}
    </>
  );
}
