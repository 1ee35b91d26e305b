/*
 * Shows what a length or area measurement measures and edits its label, dimension line and style.
 * The value is computed from the annotation's points and formatted in the project's units; typing
 * a length asks the store to move the points. Other edits take one of two paths: `onChange`
 * patches the annotation, and `onMeasure` patches the `measure` inside it, where an undefined
 * value removes a field. Typed lengths are parsed first, and a text that can't be used is refused
 * with a message beside the field.
 */
import { type KeyboardEvent, memo, useState } from "react";
import {
  measureAreaFill,
  measureAreaFillOpacity,
  measureColor,
  measureStrokeWidth,
} from "../../../foundations/model/drawing/measurement";
import { untypedMark } from "../../../foundations/model/editing/keyboard";
import { clamp } from "../../../foundations/model/geometry/clamp";
import {
  polygonArea,
  polygonPerimeter,
  polylineLength,
} from "../../../foundations/model/geometry/planeGeometry";
import { measureLineStyles } from "../../../foundations/model/markup/annotationTools";
import type {
  Annotation,
  MeasureSpec,
  SceneComponent,
  UvPoint,
} from "../../../foundations/model/scene";
import {
  type DisplayUnits,
  displayUnits,
  formatArea,
  formatLength,
  lengthHint,
  parseLength,
  unitOptions,
} from "../../../foundations/model/text/lengths";
import { noteTextSize } from "../../../foundations/model/text/textSizes";
import { HelpButton, TextButton } from "../../../foundations/views/controls/buttons";
import { ColorField } from "../../../foundations/views/fields/ColorField";
import {
  DraftTextInput,
  FieldError,
  leaveByKey,
  PropertyHeading,
  PropertyRow,
  PropertySection,
  Select,
  TextInput,
} from "../../../foundations/views/fields/propertyRows";
import { useRefusal } from "../../../foundations/views/fields/Refusal";
import { TextSizeField } from "../../../foundations/views/markup/TextSizeField";
import { useEditor } from "../../../store/editorStore";
import { LONGEST } from "../../model/components/componentFields";
import { LineEndSelect, NumberRow } from "./fieldPieces";
import styles from "./inspector.module.css";

interface PartProps {
  annotation: Annotation;
  measure: MeasureSpec;
  units: DisplayUnits;
  onChange: (patch: Partial<Annotation>) => void;
  /** An absent value takes the field out of the measurement. */
  onMeasure: (patch: MeasurePatch) => void;
}

export const MeasurementInspector = memo(function MeasurementInspector({
  item: { id, textSize = noteTextSize },
  annotation,
  measure,
}: {
  item: SceneComponent;
  annotation: Annotation;
  measure: MeasureSpec;
}) {
  // Units belong to the project and not to this measurement, so changing them here changes how the
  // others read too.
  const units = useEditor((state) => displayUnits(state.scene));
  const update = useEditor((state) => state.updateAnnotation);
  const setUnits = useEditor((state) => state.setMeasureUnits);
  const isArea = measure.kind === "area";
  // One set of props for all the parts below, so each can patch the annotation or its `measure`
  // without knowing the item's id.
  const part: PartProps = {
    annotation,
    measure,
    units,
    onChange: (patch) => update(id, patch),
    // Sends the complete `measure`, because a patch holding only the changed fields would stand in
    // for the whole object.
    onMeasure: (patch) => update(id, { measure: patchedMeasure(measure, patch) }),
  };
  return (
    <>
      <PropertyHeading end={<HelpButton topic="measure" />}>
        {isArea ? "Area measurement" : "Measurement"}
      </PropertyHeading>
      <PropertySection>Value</PropertySection>
      {isArea ? (
        <AreaValues points={annotation.points ?? []} units={units} />
      ) : (
        <LengthValue id={id} points={annotation.points ?? []} units={units} />
      )}
      <PropertyRow label="Units">
        <Select
          label="Project units"
          value={units}
          options={unitOptions}
          onChange={(next) => setUnits(next === "mm" ? "mm" : "ftIn")}
        />
      </PropertyRow>
      <p className={styles.note}>Units apply to every measurement in the project.</p>
      <LabelFields {...part} />
      <TextSizeField value={textSize} onChange={(size) => update(id, { textSize: size })} />
      <LabelPlace {...part} />
      {!isArea && <LineFields {...part} />}
      <StyleFields {...part} />
    </>
  );
});

/**
 * `kind` is left out so that no field can turn a length into an area or back.
 */
type MeasurePatch = Partial<Omit<MeasureSpec, "kind">>;

function patchedMeasure(measure: MeasureSpec, patch: MeasurePatch): MeasureSpec {
  const patched = { ...measure, ...patch };
  // Only the keys named in the patch are looked at. Patching `{ offset: undefined }` onto a
  // measure with an offset of 5 first gives a key holding undefined, then deletes it, so the
  // result has no `offset` at all. The spread has made a new object, so the delete doesn't touch
  // the original.
  for (const key of Object.keys(patch) as (keyof MeasurePatch)[]) {
    if (patched[key] === undefined) delete patched[key];
  }
  return patched;
}

// ── The measured value ───────────────────────────────────────────────────────

function AreaValues({ points, units }: { points: readonly UvPoint[]; units: DisplayUnits }) {
  return (
    <>
      <PropertyRow label="Area">
        <span data-measure-value>{formatArea(polygonArea(points), units)}</span>
      </PropertyRow>
      <PropertyRow label="Perimeter">{formatLength(polygonPerimeter(points), units)}</PropertyRow>
    </>
  );
}

function LengthValue({
  id,
  points,
  units,
}: {
  id: SceneComponent["id"];
  points: readonly UvPoint[];
  units: DisplayUnits;
}) {
  // Four points make three runs, and `lastRun` is then 2. The floor of 1 keeps the numbers valid
  // for an empty list or a single point, which count as one run with index 0.
  const runCount = Math.max(1, points.length - 1);
  const lastRun = runCount - 1;
  // The store holds one chosen run together with the id of its measurement. If that id is another
  // measurement's, the last run is used. The select below limits the index as well: a stored 4
  // shows as 2 when only three runs are left.
  const chosenRun = useEditor(({ measureSegment }) =>
    measureSegment?.id === id ? measureSegment.segment : lastRun,
  );
  const setSegment = useEditor((state) => state.setMeasureSegment);
  const resize = useEditor((state) => state.resizeMeasure);
  const shown = formatLength(polylineLength(points), units);
  const hasRuns = runCount > 1;
  // The key on the length field drops a half-typed text when another measurement is selected.
  // Without it the draft would stay in the field and could be committed to the wrong line.
  return (
    <>
      <MeasureLengthField
        key={id}
        label={hasRuns ? "Total length" : "Length"}
        shown={shown}
        units={units}
        onResize={(length) => resize(id, length)}
      />
      {hasRuns && (
        <PropertyRow label="Run to change">
          <Select
            label="Run to change"
            value={String(Math.min(chosenRun, lastRun))}
            options={runOptions(points, units)}
            onChange={(run) => setSegment({ id, segment: Number(run) })}
          />
        </PropertyRow>
      )}
      <p className={styles.note}>
        {hasRuns
          ? "Typing a total moves the end of the run to change, and the runs after it move along. Click a run of the line to pick it."
          : "Typing a length keeps the start point and direction and moves the end point."}
      </p>
    </>
  );
}

function runOptions(points: readonly UvPoint[], units: DisplayUnits) {
  // Leaving out the first point gives one entry per run, and `run` is also the index of the point
  // where it starts. For points A, B, C, run 0 measures A to B and run 1 measures B to C; the
  // labels count from 1.
  return points.slice(1).map((_, run) => {
    const length = formatLength(polylineLength(points.slice(run, run + 2)), units);
    return { value: String(run), label: `Run ${run + 1}: ${length}` };
  });
}

/** A text that could not be followed stays in the field until that is left, to be mended there. */
function MeasureLengthField({
  label,
  shown,
  units,
  onResize,
}: {
  label: string;
  shown: string;
  units: DisplayUnits;
  /** Answers with a sentence when the line can't get this length. */
  onResize: (length: number) => string | null;
}) {
  /** What is typed; null while the field shows the length. */
  const [draft, setDraft] = useState<string | null>(null);
  // The refusal is kept apart from the draft, so a refused text can stay in the field next to its
  // message.
  const { refusal, refuse, endRefusal } = useRefusal();

  function type(typed: string): void {
    // Typing back exactly what was shown counts as not having typed. The draft becomes null and
    // the input carries the untyped mark again.
    setDraft(typed === shown ? null : typed);
    endRefusal();
  }

  function commit(typed: string): void {
    // An unchanged text must not resize the line. The shown length is formatted and may be
    // rounded, so parsing it back could shift the end point slightly when the user merely passes
    // through the field.
    if (typed.trim() === shown) return;
    const length = parseLength(typed, units);
    // Both outcomes give a sentence on failure, so a text that can't be parsed and a length that
    // the line can't take are refused in the same way. Null from `onResize` means that the line
    // was resized.
    const problem = length === null ? notALength(units) : onResize(length);
    if (problem) {
      refuse(typed, problem);
      return;
    }
    // Clearing the draft lets the field show the new length as formatted from the moved points,
    // not the text as it was typed.
    endRefusal();
    setDraft(null);
  }

  function takeKey(event: KeyboardEvent<HTMLInputElement>): void {
    // Enter commits without clearing the draft itself, so a refused text stays to be mended. Other
    // keys are left to `leaveByKey`, which gets the shown length.
    if (event.key === "Enter") commit(event.currentTarget.value);
    else leaveByKey(event, shown);
  }
  return (
    <PropertyRow label={label}>
      <TextInput
        id="measure-length-field"
        aria-label="Measured length"
        data-measure-value
        invalid={refusal !== null}
        value={draft ?? shown}
        {...(draft === null && { [untypedMark]: "" })}
        onFocus={endRefusal}
        onChange={(event) => type(event.target.value)}
        onBlur={(event) => {
          // The order matters. The old refusal ends before the text is tried once more, and the
          // draft is dropped last, so the field returns to the actual length even if `commit`
          // refused the text. After a successful Enter the field already holds the shown text, and
          // `commit` returns at once.
          endRefusal();
          commit(event.target.value);
          setDraft(null);
        }}
        onKeyDown={takeKey}
      />
      {refusal && <FieldError>{refusal}</FieldError>}
    </PropertyRow>
  );
}

function notALength(units: DisplayUnits): string {
  return `Not a length. ${lengthHint(units)}`;
}

// ── Label, dimension line and style ──────────────────────────────────────────

function LabelFields({ measure, onMeasure }: PartProps) {
  // A blank text is stored as undefined, which takes `labelText` out and brings the measured value
  // back. Any other text is kept as typed, outer spaces included.
  return (
    <>
      <PropertySection>Label</PropertySection>
      <PropertyRow label="Label text">
        <DraftTextInput
          aria-label="Label override"
          placeholder="Measured value"
          value={measure.labelText ?? ""}
          onCommit={(text) => onMeasure({ labelText: text.trim() === "" ? undefined : text })}
        />
      </PropertyRow>
      <p className={styles.note}>
        Changes only the words on the drawing, not the measurement. Leave empty to show the value.
        Type &lt;&gt; to put the value inside your text.
      </p>
    </>
  );
}

function LabelPlace({ measure, onMeasure }: PartProps) {
  const { labelAlong, labelOff, labelShift } = measure;
  // Compared with undefined, so a label moved to position 0 still counts as moved.
  const isMoved = [labelAlong, labelOff, labelShift].some((place) => place !== undefined);
  if (!isMoved) return null;
  // The keys have to be present with undefined values, since `patchedMeasure` removes only keys
  // that the patch names. Once all three are gone, the button disappears as well.
  const usualPlace = { labelAlong: undefined, labelOff: undefined, labelShift: undefined };
  return (
    <PropertyRow label="">
      <TextButton onClick={() => onMeasure(usualPlace)}>Put label back</TextButton>
    </PropertyRow>
  );
}

function LineFields({ annotation, measure, units, onChange, onMeasure }: PartProps) {
  // The sign of `offset` tells the side of the line and its size the distance. Zero means that the
  // line runs through the points, and the field is then empty.
  const { startEnd = "arrow", endEnd = "arrow", offset = 0 } = measure;
  const { refusal, refuse, endRefusal } = useRefusal();

  function typeOffset(text: string): void {
    // An empty field is a valid answer that means 0, so it is caught before parsing and isn't
    // refused as a bad length.
    const typed = text.trim() === "" ? 0 : parseLength(text, units);
    if (typed === null) {
      refuse(text, notALength(units));
      return;
    }
    // The field shows the distance without its sign, so the sign of the stored offset is put back.
    // With -5 stored, the field shows 5, and typing 8 stores -8. A result of 0 removes the offset
    // from the measurement. "Flip side" is the way to change the sign.
    const length = clamp(typed, -LONGEST, LONGEST);
    // The line stays on its side.
    onMeasure({ offset: length === 0 ? undefined : length * (offset < 0 ? -1 : 1) });
  }
  return (
    <>
      <PropertySection>Dimension line</PropertySection>
      <PropertyRow label="Start end">
        <LineEndSelect
          label="Start end"
          value={startEnd}
          onChange={(style) => onMeasure({ startEnd: style })}
        />
      </PropertyRow>
      <PropertyRow label="End end">
        <LineEndSelect
          label="End end"
          value={endEnd}
          onChange={(style) => onMeasure({ endEnd: style })}
        />
      </PropertyRow>
      <NumberRow
        label="End size"
        value={annotation.capScale ?? 1}
        {...{ min: 0.25, max: 8, step: 0.25 }}
        onCommit={(capScale) => onChange({ capScale })}
      />
      <PropertyRow label="Offset">
        <DraftTextInput
          aria-label="Offset"
          placeholder="On the points"
          invalid={refusal !== null}
          value={offset === 0 ? "" : formatLength(Math.abs(offset), units)}
          onDraft={(text) => text !== null && endRefusal()}
          onCommit={typeOffset}
        />
        {refusal && <FieldError>{refusal}</FieldError>}
        {offset !== 0 && (
          <>
            <TextButton onClick={() => onMeasure({ offset: -offset })}>Flip side</TextButton>
            <TextButton onClick={() => onMeasure({ offset: undefined })}>
              Back on the points
            </TextButton>
          </>
        )}
      </PropertyRow>
    </>
  );
}

function StyleFields({ annotation, measure, onChange }: PartProps) {
  // Fields that the annotation doesn't store show the defaults for measurements, and choosing a
  // color stores its opacity along with it. Thickness is rounded both when shown and when
  // committed, so 2.6 reads as 3. The fill is offered for areas only, and not when `fillNone` is
  // set.
  const { strokeStyle = "solid", strokeWidth = measureStrokeWidth, fillNone } = annotation;
  return (
    <>
      <PropertySection>Style</PropertySection>
      <ColorField
        label="Line"
        color={annotation.stroke ?? measureColor}
        alpha={annotation.strokeOpacity ?? 1}
        onChange={(stroke, strokeOpacity) => onChange({ stroke, strokeOpacity })}
      />
      <PropertyRow label="Line style">
        <Select
          label="Line style"
          value={strokeStyle}
          options={measureLineStyles}
          onChange={(style) => onChange({ strokeStyle: style as Annotation["strokeStyle"] })}
        />
      </PropertyRow>
      <NumberRow
        label="Thickness"
        value={Math.round(strokeWidth)}
        {...{ min: 1, max: 24, step: 1 }}
        onCommit={(width) => onChange({ strokeWidth: Math.round(width) })}
      />
      {measure.kind === "area" && !fillNone && (
        <ColorField
          label="Fill"
          color={annotation.fill ?? measureAreaFill}
          alpha={annotation.fillOpacity ?? measureAreaFillOpacity}
          onChange={(fill, fillOpacity) => onChange({ fill, fillOpacity })}
        />
      )}
    </>
  );
}
