/*
 * Forms that edit the look of one live field or one fixed text of a template. They hold no value
 * of their own: controls show what the props say, with a default where a property is absent, and
 * send a change up at once, so the new value comes back with the next render. The field form
 * reports only the changed properties, the text form a whole new text. Switching a style off is
 * sent as undefined, so whoever applies the changes has to remove such keys, as changedCopy does.
 */
import { clamp } from "../../../foundations/model/geometry/clamp";
import type { TemplateField, TemplateText, TextAlign } from "../../../foundations/model/scene";
import { capHeightRatio } from "../../../foundations/model/text/drawingFont";
import { TextButton } from "../../../foundations/views/controls/buttons";
import { ColorField } from "../../../foundations/views/fields/ColorField";
import { Select } from "../../../foundations/views/fields/propertyRows";
import { changedCopy, restyleTextInPlace } from "../../model/editing/templateEdits";
import { defaultTemplateLineWidth, fieldBorderSides } from "../../model/templateLayout";
import { pointsToInches, templateMinFontPt } from "../../model/templateText";
import {
  CheckInput,
  InchInput,
  InputGrid,
  LabelledInput,
  NumberInput,
  SizeInput,
} from "./templateInputs";
import styles from "./templateInputs.module.css";

const alignOptions = [
  { value: "left", label: "Left" },
  { value: "center", label: "Center" },
  { value: "right", label: "Right" },
] as const satisfies readonly { value: TextAlign; label: string }[];

// ── A live field ─────────────────────────────────────────────────────────────

interface FieldStyleProps {
  field: TemplateField;
  /** Only what changes; a property without a value is removed. */
  onChange: (changes: Partial<TemplateField>) => void;
}

/**
 * The fill that the check box starts with. Unchecking drops the color, so checking it again begins
 * here and not at the last choice.
 */
const newFillColor = "#eeeeee";

/**
 * Font size and cap height are two views of the one stored height. Typed points become inches and
 * are multiplied by capHeightRatio; the display divides by the same two factors. A height of 0.1
 * in shows as 10.1 pt, and typing 10 stores about 0.0987 in. Lines and the smallest size are
 * limited here, to 1 to 8 and to 3 to 24 pt, because the inputs themselves step without bounds.
 */
export function FieldStyleFields({ field, onChange }: FieldStyleProps) {
  const { height, border, fill } = field;
  return (
    <InputGrid>
      <LabelledInput label="Align">
        <Select
          label="Field align"
          value={field.align ?? "left"}
          options={alignOptions}
          onChange={(align) => onChange({ align: align as TextAlign })}
        />
      </LabelledInput>
      <NumberInput
        label="Wraps onto (lines)"
        step={1}
        value={field.lines ?? 1}
        onChange={(lines) => onChange({ lines: clamp(Math.round(lines), 1, 8) })}
      />
      <NumberInput
        label="Smallest (pt)"
        step={0.5}
        value={field.minPt ?? templateMinFontPt}
        onChange={(points) => onChange({ minPt: clamp(points, 3, 24) })}
      />
      <SizeInput
        label="Font size (pt)"
        isLength={false}
        step={0.5}
        value={Number((height / capHeightRatio / pointsToInches(1)).toFixed(1))}
        onChange={(points) => onChange({ height: pointsToInches(points) * capHeightRatio })}
      />
      <SizeInput
        label="Cap height (in)"
        step={0.005}
        value={height}
        onChange={(capHeight) => onChange({ height: capHeight })}
      />
      <div className={styles.checks}>
        <CheckInput
          label="Bold"
          checked={field.bold === true}
          onChange={(bold) => onChange({ bold: bold || undefined })}
        />
        <CheckInput
          label="Italic"
          checked={field.italic === true}
          onChange={(italic) => onChange({ italic: italic || undefined })}
        />
        <CheckInput
          label="Border"
          name="Field border"
          checked={border !== undefined}
          onChange={(on) => onChange({ border: on ? {} : undefined })}
        />
        <CheckInput
          label="Fill"
          name="Field fill"
          checked={fill !== undefined}
          onChange={(on) => onChange({ fill: on ? newFillColor : undefined })}
        />
        {fill !== undefined && (
          <ColorField
            bare
            label="Field fill color"
            color={fill}
            alpha={1}
            showOpacity={false}
            onChange={(color) => onChange({ fill: color })}
          />
        )}
      </div>
      {border && <BorderFields border={border} onChange={onChange} />}
    </InputGrid>
  );
}

type FieldBorder = NonNullable<TemplateField["border"]>;

const sideNames = { top: "Top", right: "Right", bottom: "Bottom", left: "Left" } as const;

/**
 * Shown only while the field has a border. Each change sends the border whole, since onChange
 * takes changes to the field and not to parts of its border.
 */
function BorderFields({
  border,
  onChange,
}: {
  border: FieldBorder;
  onChange: FieldStyleProps["onChange"];
}) {
  // An absent list means all sides and an absent width the default one, so the empty object that
  // the Border check box sends already counts as a full frame.
  const { sides = fieldBorderSides, lineWidth = defaultTemplateLineWidth } = border;

  // Puts a side in or takes it out, and stores the result in its shortest form: all sides as no
  // list, no side as no border at all. After the last side is gone these controls disappear, and
  // the line width is lost with the border.
  function toggle(pressed: (typeof fieldBorderSides)[number]): void {
    // The comparison flips the pressed side alone. With top and right drawn and top pressed, top
    // gives true !== true and drops out, while right gives true !== false and stays. Filtering the
    // fixed list keeps its order, in whatever order the sides were pressed.
    const drawn = fieldBorderSides.filter((side) => sides.includes(side) !== (side === pressed));
    const isWhole = drawn.length === fieldBorderSides.length;
    // undefined removes the list and leaves the rest of the border, such as its line width.
    const changed = changedCopy(border, { sides: isWhole ? undefined : drawn });
    onChange({ border: drawn.length > 0 ? changed : undefined });
  }

  return (
    <>
      <SizeInput
        label="Weight (in)"
        step={0.005}
        value={lineWidth}
        onChange={(weight) => onChange({ border: { ...border, lineWidth: weight } })}
      />
      {/* biome-ignore lint/a11y/useSemanticElements: a fieldset takes no place in a grid row */}
      <div role="group" aria-label="Border sides" className={styles.checks}>
        {fieldBorderSides.map((side) => (
          <TextButton key={side} active={sides.includes(side)} onClick={() => toggle(side)}>
            {sideNames[side]}
          </TextButton>
        ))}
      </div>
    </>
  );
}

// ── A fixed text ─────────────────────────────────────────────────────────────

const hangOptions = [
  { value: "baseline", label: "First baseline" },
  { value: "top", label: "Top" },
  { value: "middle", label: "Middle" },
  { value: "bottom", label: "Last baseline" },
] as const satisfies readonly { value: TemplateText["vAlign"]; label: string }[];

/**
 * How near to 1 a line spacing counts as 1, so that a tiny rounding remainder does not store a
 * property: 1.0000001 is dropped, 1.05 is kept.
 */
const SAME_SPACING = 0.000001;

/**
 * Position, height and spacing go through change, which patches a copy of the text. The two
 * alignments go through restyleTextInPlace, whose result is a whole text and so goes straight to
 * onChange. A wrap width can be altered here but not added, as its control needs one to be there.
 * Line spacing is offered only with a wrap width or with several paragraphs, where there can be a
 * second line.
 */
export function TextStyleFields({
  text,
  onChange,
}: {
  text: TemplateText;
  onChange: (text: TemplateText) => void;
}) {
  // Works from the text of this render, so properties that depend on each other belong in one
  // call, as bold and boldParagraphs do: two calls in a row would both start from the old text.
  const change = (changes: Partial<TemplateText>) => onChange(changedCopy(text, changes));
  const { wrapWidth, lineSpacing = 1 } = text;
  // Only typed line breaks part paragraphs; lines that come from wrapping do not count here.
  const hasParagraphs = text.text.includes("\n");
  return (
    <InputGrid>
      <InchInput label="Across (in)" value={text.x} onChange={(x) => change({ x })} />
      <InchInput label="Up (in)" value={text.y} onChange={(y) => change({ y })} />
      <SizeInput
        label="Height (in)"
        step={0.005}
        value={text.height}
        onChange={(height) => change({ height })}
      />
      <LabelledInput label="Align">
        <Select
          label="Text align"
          value={text.align ?? "left"}
          options={alignOptions}
          onChange={(align) => onChange(restyleTextInPlace(text, { align: align as TextAlign }))}
        />
      </LabelledInput>
      <LabelledInput label="Hangs from" width={2}>
        <Select
          label="Text hangs from"
          value={text.vAlign ?? "baseline"}
          options={hangOptions}
          onChange={(vAlign) =>
            onChange(restyleTextInPlace(text, { vAlign: vAlign as TemplateText["vAlign"] }))
          }
        />
      </LabelledInput>
      {wrapWidth !== undefined && (
        <SizeInput
          label="Wraps at (in)"
          value={wrapWidth}
          onChange={(width) => change({ wrapWidth: width })}
        />
      )}
      {(wrapWidth !== undefined || hasParagraphs) && (
        <SizeInput
          label="Line spacing (×)"
          isLength={false}
          step={0.05}
          value={lineSpacing}
          onChange={(spacing) =>
            change({ lineSpacing: Math.abs(spacing - 1) < SAME_SPACING ? undefined : spacing })
          }
        />
      )}
      <div className={styles.checks} data-whole-row="">
        <CheckInput
          label="Bold"
          checked={text.bold === true}
          onChange={(bold) => change({ bold: bold || undefined, boldParagraphs: undefined })}
        />
        {hasParagraphs && !text.bold && <FirstParagraphBold text={text} onChange={change} />}
      </div>
    </InputGrid>
  );
}

/** Titles over an address or over notes are often bold. */
function FirstParagraphBold({
  text: { boldParagraphs = [] },
  onChange,
}: {
  text: TemplateText;
  onChange: (changes: Partial<TemplateText>) => void;
}) {
  // Paragraphs count from 0. The later ones cannot be changed here, but they stay in the list and
  // are named in the label, so that the box does not drop them unseen.
  const others = boldParagraphs.filter((paragraph) => paragraph !== 0);
  // Counted from 1 for the reader: [1, 3] becomes "2, 4". Without others this is an empty text,
  // and the label gets no bracket.
  const numbers = others.map((paragraph) => paragraph + 1).join(", ");
  return (
    <CheckInput
      label={`First paragraph bold${numbers && ` (also paragraph ${numbers})`}`}
      checked={boldParagraphs.includes(0)}
      onChange={(bold) => {
        // 0 goes in front, so a rising list stays rising: [1] becomes [0, 1]. A list that ends up
        // empty is stored as no property.
        const paragraphs = bold ? [0, ...others] : others;
        onChange({ boldParagraphs: paragraphs.length > 0 ? paragraphs : undefined });
      }}
    />
  );
}
