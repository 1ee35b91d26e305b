/*
 * Makes live template fields from the cells of a form. Cells are read one after the other by a
 * single FormReader, which gathers fields, samples, findings and used texts and is itself the
 * result. The order of the cells matters: it decides who gets which project line, and an empty
 * cell can copy a text height only from fields made before it. Labels without a recognised value
 * are collected on the way and reported together once all cells are read.
 */
import type { Id, Rect4, TemplateField } from "../../../foundations/model/scene";
import { fieldDisplayName, isCustomBinding } from "../templateBindings";
import type { TitleBlockFinding } from "../titleBlockDraft";
import {
  type FormCell,
  type FormTexts,
  fieldBox,
  findFormCells,
  labelByPlace,
  valueSlices,
} from "./formCells";
import { type FieldKind, kindOfLabel, kindOfTag, labelCaption, tagCaption } from "./labelWords";
import { customBinding, type FieldBinding, newFieldId } from "./newFields";
import type { PlacedText } from "./placedTexts";

interface FoundFields {
  fields: TemplateField[];
  /** What the drawing showed, by the field's id */
  samples: Record<Id, string>;
  findings: TitleBlockFinding[];
  /** Texts that became the value of a field */
  used: ReadonlySet<PlacedText>;
}

/** Live fields for the values of a form, and for its empty cells when their label is known. */
export function findFields(texts: FormTexts): FoundFields {
  const form = new FormReader();
  for (const cell of findFormCells(texts)) form.readCell(cell);
  form.checkUnknownLabels();
  return form;
}

// ── Fields ───────────────────────────────────────────────────────────────────

const MOST_LINES = 8;
/**
 * In inches, for an empty cell with no field beside it. A label 0.06 high gives 0.09; one 0.1 high
 * would give 0.15 and is held at 0.125.
 */
const LARGEST_EMPTY_HEIGHT = 0.125;
/** Inches of what people look for in a set of sheets, and how much of their box it may fill */
const prominentHeights: Partial<Record<FieldKind, number>> = {
  "sheet.number": 0.5,
  "sheet.title": 0.25,
  "project.lines": 0.25,
};
/**
 * An empty sheet number box 1 inch high gets text of 0.4; from 1.25 inches on, the limit of 0.5
 * holds.
 */
const PROMINENT_PART = 0.4;
/** Two boxes stand in one row when their bottoms differ by less. */
const ROW_TOLERANCE = 0.016;

/** Collects the fields of a form, cell by cell: each project line can be given away once. */
class FormReader implements FoundFields {
  readonly fields: TemplateField[] = [];
  readonly samples: Record<Id, string> = {};
  readonly findings: TitleBlockFinding[] = [];
  readonly used = new Set<PlacedText>();
  /**
   * A binding is removed as soon as it is given away, so no project line is bound twice.
   */
  private readonly freeLines = [1, 2, 3, 4].map((line) => `project.line${line}`);

  /** What stands below them stays as it was drawn. */
  private readonly unknownLabels = new Set<string>();

  readCell({ cell, label, values, others }: FormCell): void {
    const [first] = values;
    if (!first) {
      // A cell without values is one of three things: a label with other texts, which are left as
      // drawn; no label, where the place of the texts may still reveal one; or a label alone,
      // which is an empty box to fill.
      const unknown = label ? others.length > 0 && label : labelByPlace(cell, others);
      if (unknown) this.unknownLabels.add(labelCaption(unknown.text));
      else if (label) this.readEmptyCell(cell, label);
      return;
    }
    // Marked before a binding is looked for, so a value that gets no field does not come back as
    // fixed text.
    for (const value of values) this.used.add(value);
    const box = fieldBox({ cell, label, values });
    // The label decides before the tag, and only the tag of the first value is asked.
    const kind = (label && kindOfLabel(label.text)) ?? kindOfTag(first.tag ?? "");
    const isOwnValue = label !== undefined && !values.some(({ tag = "" }) => kindOfTag(tag));
    // Several values become one field for a sheet title, or under an unknown label when none of
    // them has a known tag. Otherwise each value gets its own field, so three values under a label
    // for project lines take up to three lines.
    if (values.length > 1 && (kind === "sheet.title" || (kind === undefined && isOwnValue))) {
      this.addLines({ cell: box, label, values }, first, kind);
      return;
    }
    const slices = valueSlices(box, values);
    for (const [i, value] of values.entries()) this.addValue(value, label, slices[i] ?? box);
  }

  checkUnknownLabels(): void {
    // The labels are kept in a set, so one that stands in several cells is named once.
    if (this.unknownLabels.size === 0) return;
    const labels = new Intl.ListFormat("en").format(
      Array.from(this.unknownLabels, (label) => `“${label}”`),
    );
    this.check(
      `No live field stands under ${labels}. Click a label or the text below it to add one.`,
    );
  }

  private readEmptyCell(cell: Rect4, label: PlacedText): void {
    const kind = kindOfLabel(label.text);
    const caption = labelCaption(label.text);
    if (!kind) {
      this.check(`The “${caption}” box is empty. Add a field there if it should be filled in.`);
      return;
    }
    const binding = this.bindingFor(kind, caption);
    // With a known kind this happens only when the four project lines are taken; the cell then
    // stays without a field.
    if (!binding) return;
    const box = fieldBox({ cell, label, values: [] });
    const prominent = prominentHeights[kind];
    const height = prominent
      ? Math.min(prominent, PROMINENT_PART * (box[3] - box[1]))
      : (this.heightInRow(box) ?? Math.min(LARGEST_EMPTY_HEIGHT, 1.5 * label.height));
    const field = this.addField({ label: caption, ...binding, box, height, align: "center" });
    this.check(
      `The “${caption}” box had no value in the drawing. It is now the ${quotedName(field)} field.`,
      field.id,
    );
  }

  /** The height of the texts in the most similar box beside this one. */
  private heightInRow(box: Rect4): number | undefined {
    const difference = (field: TemplateField) =>
      Math.abs(field.box[3] - field.box[1] - (box[3] - box[1]));
    // The filter makes a new array, so sorting it leaves the order of the template's fields alone.
    return this.fields
      .filter((field) => Math.abs(field.box[1] - box[1]) <= ROW_TOLERANCE)
      .sort((a, b) => difference(a) - difference(b))[0]?.height;
  }

  /** A title in several lines is one value, and so are lines under a label of the office's own. */
  private addLines(
    { cell: box, label, values }: Omit<FormCell, "others">,
    first: PlacedText,
    kind: FieldKind | undefined,
  ): void {
    const caption = label ? labelCaption(label.text) : "";
    const binding = this.bindingFor(kind, caption);
    if (!binding) return;
    // The field has at most eight lines, while its sample below joins all values.
    const field = this.addField({
      ...(caption !== "" && { label: caption }),
      ...binding,
      ...{ box, height: first.height, align: first.align },
      lines: Math.min(MOST_LINES, values.length),
      ...(first.bold && { bold: true }),
    });
    this.samples[field.id] = values.map(({ text }) => text).join(" ");
    this.notePlainTexts(values, field);
  }

  private addValue(value: PlacedText, label: PlacedText | undefined, box: Rect4): void {
    const { tag = "", text, height, align, bold } = value;
    const labelKind = label && kindOfLabel(label.text);
    const tagKind = kindOfTag(tag);
    const caption = label ? labelCaption(label.text) : tagCaption(tag);
    const binding = this.bindingFor(labelKind ?? tagKind, caption);
    if (!binding) {
      // An empty caption means that neither a label nor a tag names the value.
      const reason = caption === "" ? "it has no label" : "all four project lines are taken";
      this.check(`Left out “${text}”: ${reason}.`);
      return;
    }
    const field = this.addField({
      ...(label && { label: caption }),
      ...binding,
      ...{ box, height, align },
      ...(bold && { bold }),
    });
    this.samples[field.id] = text;
    // Label and tag both name a known kind but disagree. The label has already won, and the
    // finding lets the user turn that round.
    if (labelKind && tagKind && labelKind !== tagKind) {
      this.check(
        `The CAD tag ${tag} sits in the “${caption}” box, so it is the ${quotedName(field)} field. Change it if the tag was right.`,
        field.id,
      );
    } else if (!label && !tagKind) {
      this.check(
        `The CAD tag ${tag} has no label next to it. It is a custom field called “${caption}”.`,
        field.id,
      );
    }
    this.notePlainTexts([value], field);
  }

  private notePlainTexts(values: readonly PlacedText[], field: TemplateField): void {
    // One attribute among the values is enough to leave the note out.
    if (values.some(({ kind }) => kind === "ATTRIB")) return;
    const texts = values.map(({ text }) => text).join(" ");
    this.check(
      `“${texts.slice(0, 40)}” was plain text in the ${quotedName(field)} box. It is now that live field.`,
      field.id,
    );
  }

  /** Null when all project lines are taken, or nothing says what the value is. */
  private bindingFor(kind: FieldKind | undefined, caption: string): FieldBinding | null {
    // There is no default case, so under strict type checks a new kind of field without a case of
    // its own is a type error.
    switch (kind) {
      case undefined:
        return caption === "" ? null : customBinding(this.fields, caption);
      case "project.lines": {
        const bind = this.freeLines.shift();
        return bind ? { bind } : null;
      }
      case "project.line3":
      case "project.line4": {
        const at = this.freeLines.indexOf(kind);
        // A second value for the same named line becomes a custom field and does not use up
        // another project line.
        if (at < 0) return customBinding(this.fields, caption);
        this.freeLines.splice(at, 1);
        return { bind: kind };
      }
      case "custom.projectNumber":
        // Callers spread the binding after their own label, so this label replaces the caption
        // from the drawing.
        return { bind: kind, label: "Project No.", scope: "project" };
      case "project.date":
      case "project.drawnBy":
      case "project.checkedBy":
      case "sheet.number":
      case "sheet.title":
      case "sheet.scale":
        return { bind: kind };
    }
  }

  private addField(field: Omit<TemplateField, "id">): TemplateField {
    // The id is made from the fields so far, so each field must be added before the next one asks
    // for its id.
    const added = { id: newFieldId(this.fields, field.bind), ...field };
    this.fields.push(added);
    return added;
  }

  private check(text: string, fieldId?: Id): void {
    this.findings.push({ level: "check", text, ...(fieldId !== undefined && { fieldId }) });
  }
}

/** Names that come from the drawing stand in quotation marks. */
function quotedName(field: TemplateField): string {
  const name = fieldDisplayName(field);
  return isCustomBinding(field.bind) ? `“${name}”` : name;
}
