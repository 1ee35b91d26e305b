/*
 * Shows the template under edit as inputs, buttons and notices. The sections read one shared
 * editing object and hand changes back to it as a new template, so the panel itself keeps no copy
 * of the template. Its own state is small: the border that was last switched off and the item that
 * was last added. Some notices come from the draft as it was opened and stay the same during the
 * edit, while others are worked out from the template as it stands now.
 */
import { type RefObject, useEffect, useMemo, useState } from "react";
import { paperSizeIds, paperSizeLabels } from "../../../foundations/model/paper/paperSizes";
import type { FrameSize } from "../../../foundations/model/paper/viewports";
import type { Band, TitleBlockTemplate } from "../../../foundations/model/scene";
import { TextButton } from "../../../foundations/views/controls/buttons";
import { Select, TextInput } from "../../../foundations/views/fields/propertyRows";
import { defaultLogoBox, defaultRevisionTable } from "../../model/editing/newItems";
import { paperLikeDesign } from "../../model/editing/previewPaper";
import { moveRegionSide, redrawnForPaper } from "../../model/editing/regionEdits";
import { changedCopy } from "../../model/editing/templateEdits";
import {
  fieldKey,
  findTemplateItem,
  type TemplateItemKey,
} from "../../model/editing/templateItems";
import { crushedItemNotices, type TemplateProblem } from "../../model/editing/templateProblems";
import { fieldDisplayName } from "../../model/templateBindings";
import type { TitleBlockDraft, TitleBlockFinding } from "../../model/titleBlockDraft";
import styles from "./EditorPanel.module.css";
import { SelectedItemFields } from "./SelectedItemFields";
import { BoxInputs, CheckInput, InchInput, InputGrid, LabelledInput } from "./templateInputs";
import type { TemplateEditing } from "./useTemplateEditing";

interface EditorPanelProps {
  editing: TemplateEditing;
  /** As it was opened */
  draft: TitleBlockDraft;
  /** Why the template can't be saved yet */
  problems: readonly TemplateProblem[];
  /**
   * Passed on to the fields of the selected item; the panel doesn't use it.
   */
  wordsRef: RefObject<HTMLTextAreaElement | null>;
}

/** The template in words and numbers, and what was found when it was read */
export function EditorPanel({ editing, draft, problems, wordsRef }: EditorPanelProps) {
  // Findings of level "note" are for reading and go to the end; those of level "check" are shown
  // near the top by the findings section.
  const notes = draft.findings.filter(({ level }) => level === "note");
  return (
    <aside aria-label="Title block" className={styles.panel}>
      <div className={styles.sections}>
        <PaperFields editing={editing} />
        <Problems {...{ editing, problems }} />
        <Findings editing={editing} findings={draft.findings} />
        <FieldList editing={editing} />
        <SelectedItemFields {...{ editing, wordsRef }} />
        <MissingItems editing={editing} />
        <RegionFields editing={editing} />
        <StretchFields editing={editing} />
        {notes.length > 0 && (
          <section className={styles.section}>
            <h3>What was found</h3>
            {notes.map(({ text }, i) => (
              <p key={i}>{text}</p>
            ))}
          </section>
        )}
      </div>
      <Legend />
    </aside>
  );
}

/** What a title block has once, as long as this one has none */
function MissingItems({ editing }: Pick<EditorPanelProps, "editing">) {
  const { template } = editing;
  // Held in an object so that each addition is a new value. If a logo is added, deleted and added
  // again, the bare key "logo" would equal the one before, React would skip the update, and the
  // view wouldn't scroll the second time.
  const [added, setAdded] = useState<{ key: TemplateItemKey } | null>(null);
  // It stands in the middle of the title block, which may be out of sight.
  useEffect(() => {
    // Looked up after rendering, when the new item can be in the page. If it isn't found, nothing
    // scrolls.
    const item = added && document.querySelector(`[data-item="${added.key}"]`);
    item?.scrollIntoView({ block: "center" });
  }, [added]);

  // The key has to name the item that the changes bring: "table" goes with revisionTable, "logo"
  // with logo. Adding and selecting are one edit, so the new item is selected as soon as it is
  // there.
  function add(key: TemplateItemKey, changes: Partial<TitleBlockTemplate>): void {
    editing.edit({ template: { ...template, ...changes } }, { select: [key] });
    setAdded({ key });
  }

  return (
    <div className={styles.missing}>
      {!template.logo && (
        <TextButton onClick={() => add("logo", { logo: { box: defaultLogoBox(template) } })}>
          Add a logo box
        </TextButton>
      )}
      {!template.revisionTable && (
        <TextButton onClick={() => add("table", { revisionTable: defaultRevisionTable(template) })}>
          Add a revision table
        </TextButton>
      )}
    </div>
  );
}

// ── The template as a whole ──────────────────────────────────────────────────

function PaperFields({ editing }: Pick<EditorPanelProps, "editing">) {
  const { template } = editing;
  const { designPaper, border } = template;
  // Remembers the border while it is switched off, since the template then holds none. A template
  // that opens without one starts with nothing to remember, and the text below takes the
  // checkbox's place.
  const [drawnBorder, setDrawnBorder] = useState(border);
  const papers = paperOptions(designPaper);
  // For changes to single fields of the template. A change of paper doesn't go this way, because
  // redrawnForPaper makes the whole new template.
  const change = (changes: Partial<TitleBlockTemplate>) =>
    editing.editByField(changedCopy(template, changes));
  return (
    <section className={styles.section}>
      <LabelledInput label="Name in the title block list">
        <TextInput
          aria-label="Title block name"
          value={template.name}
          onChange={(event) => change({ name: event.target.value })}
        />
      </LabelledInput>
      <InputGrid>
        <LabelledInput label="Drawn for" width={2}>
          <Select
            label="Drawn for sheet size"
            value={paperValue(designPaper)}
            options={papers}
            onChange={(value) => {
              // The select gives back just its text value, so the size is looked up again; a value
              // that is in no option changes nothing.
              const chosen = papers.find((paper) => paper.value === value);
              if (chosen) editing.editByField(redrawnForPaper(template, chosen.size));
            }}
          />
        </LabelledInput>
        <div className={styles.border}>
          {border || drawnBorder ? (
            <CheckInput
              label="Use the drawing’s border"
              checked={border !== undefined}
              onChange={() => {
                // Switching off stores the border of this moment, which may not be the one the
                // panel opened with. Switching on finds none in the template and keeps the
                // remembered one, which the next line puts back.
                setDrawnBorder(border ?? drawnBorder);
                change({ border: border ? undefined : drawnBorder });
              }}
            />
          ) : (
            <p>No border in the drawing</p>
          )}
        </div>
      </InputGrid>
    </section>
  );
}

interface PaperOption {
  /**
   * Width and height as text, the form in which the select compares options.
   */
  value: string;
  label: string;
  size: FrameSize;
}

/**
 * A sheet of 36 by 24 gives "36x24" and the same sheet upright "24x36", so the two never count as
 * one.
 */
function paperValue({ width, height }: FrameSize): string {
  return `${width}x${height}`;
}

/** Papers lie or stand as the drawn one; one of no known size stands first. */
function paperOptions(design: FrameSize): PaperOption[] {
  // Each known paper is turned like the design before it is compared, so an upright design can
  // match a known size too.
  const known = paperSizeIds.map((id) => {
    const size = paperLikeDesign(design, id);
    return { value: paperValue(size), label: paperSizeLabels[id], size };
  });
  // The select needs an option for the current value. If a known paper has the design's size, the
  // known ones are enough; if not, the design's own size goes in front, labelled by its numbers.
  if (known.some(({ value }) => value === paperValue(design))) return known;
  const label = `${design.width} × ${design.height}`;
  return [{ value: paperValue(design), label, size: design }, ...known];
}

function RegionFields({ editing }: Pick<EditorPanelProps, "editing">) {
  const { template } = editing;
  // The inputs report the whole box and the side that was changed. That side's value alone goes to
  // moveRegionSide, which works out the new template.
  const { rect } = template.region;
  return (
    <section className={styles.section}>
      <h3>Place on the sheet</h3>
      <p>What the title block takes of the sheet. No drawing shows there.</p>
      <BoxInputs
        of="title block"
        value={rect}
        onChange={(box, side) => editing.editByField(moveRegionSide(template, side, box[side]))}
      />
    </section>
  );
}

/**
 * Each row names one number of the stretch band: the axis picks the pair, and end picks its start
 * (0) or its finish (1). The const assertion keeps these as literal types, so they can index the
 * template's bands.
 */
const bandEnds = [
  { label: "Across from", axis: "x", end: 0 },
  { label: "Across to", axis: "x", end: 1 },
  { label: "Up from", axis: "y", end: 0 },
  { label: "Up to", axis: "y", end: 1 },
] as const;

function StretchFields({ editing }: Pick<EditorPanelProps, "editing">) {
  const { template } = editing;
  const { stretch } = template;
  return (
    <section className={styles.section}>
      <h3>Stretch band</h3>
      <p>On other sheet sizes only this part grows or shrinks. Keep text and fields out of it.</p>
      <InputGrid>
        {bandEnds.map(({ label, axis, end }) => (
          <InchInput
            key={label}
            label={label}
            value={stretch[axis][end]}
            onChange={(value) => {
              // The with method copies the pair and replaces one number: [10, 20] with 25 at end 1
              // gives [10, 25]. The old template keeps its band, and the other axis is carried
              // over as it is. The cast is needed because the copy is typed as a plain array, not
              // a pair.
              const band = stretch[axis].with(end, value) as Band;
              editing.editByField({ ...template, stretch: { ...stretch, [axis]: band } });
            }}
          />
        ))}
      </InputGrid>
    </section>
  );
}

// ── What to look at ──────────────────────────────────────────────────────────

const MOST_PROBLEMS = 6;

/**
 * Lists the first six at most; as these are solved, later ones move up. With no problems the whole
 * notice is gone.
 */
function Problems({ editing, problems }: Pick<EditorPanelProps, "editing" | "problems">) {
  if (problems.length === 0) return null;
  return (
    <section className={`${styles.notice} ${styles.bad}`}>
      <h3>Fix before saving</h3>
      {problems.slice(0, MOST_PROBLEMS).map(({ text, item }) => (
        <NoticeLine key={`${item} ${text}`} {...{ editing, text, item }} />
      ))}
    </section>
  );
}

function Findings({
  editing,
  findings,
}: {
  editing: TemplateEditing;
  findings: readonly TitleBlockFinding[];
}) {
  const { template } = editing;
  // Worked out again when the template is replaced, not on every render, such as one after a mere
  // change of selection.
  const crushed = useMemo(() => crushedItemNotices(template), [template]);
  // Findings from reading come first and are all shown; crushed items follow, six at most. A
  // finding without a field gets no item, and its line is then plain text.
  const checks: TemplateProblem[] = [
    ...findings
      .filter(({ level }) => level === "check")
      .map(({ text, fieldId }) => ({ text, ...(fieldId && { item: fieldKey(fieldId) }) })),
    ...crushed.slice(0, MOST_PROBLEMS),
  ];
  // The notes don't count here: a draft with notes alone shows no notice.
  if (checks.length === 0) return null;
  return (
    <section className={styles.notice}>
      <h3>Check these</h3>
      {checks.map(({ text, item }, i) => (
        <NoticeLine key={i} {...{ editing, text, item }} />
      ))}
    </section>
  );
}

/** A press selects what the line is about, while it is still there. */
function NoticeLine({
  editing,
  text,
  item,
}: {
  editing: TemplateEditing;
  text: string;
  item: TemplateItemKey | undefined;
}) {
  // Findings outlive the fields they speak of, because they date from the opening of the draft.
  // The item is looked up on every render, so a line turns to plain text when its item is deleted
  // and to a button again when it returns.
  if (!item || !findTemplateItem(editing.template, item)) return <p>{text}</p>;
  return (
    <button type="button" className={styles.finding} onClick={() => editing.select([item])}>
      {text}
    </button>
  );
}

/**
 * Lists the fields in the template's order, each with its sample value, and marks those that are
 * selected.
 */
function FieldList({ editing }: Pick<EditorPanelProps, "editing">) {
  // Samples are looked up by the bare field id, but the selection holds item keys, so ids go
  // through fieldKey before they are compared or selected.
  const { template, samples, selection } = editing;
  return (
    <section className={styles.section}>
      <h3>Live fields ({template.fields.length})</h3>
      <div className={styles.fields}>
        {template.fields.map((field) => (
          <button
            key={field.id}
            type="button"
            aria-pressed={selection.includes(fieldKey(field.id))}
            onClick={() => editing.select([fieldKey(field.id)])}
          >
            <span>{fieldDisplayName(field)}</span>
            <span className={styles.sample}>{samples[field.id]}</span>
          </button>
        ))}
      </div>
      <p>To add a field, click a label or a sample value in the preview.</p>
    </section>
  );
}

/**
 * The colours are CSS variables, so the swatches follow whatever the stylesheets set for them.
 * Names also serve as React keys and must differ from each other.
 */
const legend = [
  { name: "field", color: "var(--template-field)" },
  { name: "field to check", color: "var(--template-doubt)" },
  { name: "label", color: "var(--template-label)" },
  { name: "fixed text", color: "var(--template-text)" },
  { name: "line", color: "var(--template-line)" },
  { name: "logo", color: "var(--template-logo)" },
  { name: "revisions", color: "var(--template-table)" },
  { name: "place", color: "var(--template-region)" },
  { name: "stretch", color: "var(--template-stretch)" },
] as const;

function Legend() {
  return (
    <div className={styles.legend}>
      {legend.map(({ name, color }) => (
        <span key={name}>
          <i style={{ background: color }} />
          {name}
        </span>
      ))}
    </div>
  );
}
