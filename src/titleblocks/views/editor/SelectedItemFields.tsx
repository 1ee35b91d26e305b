/*
 * Shows the panel of properties for the current selection: nothing when it is empty, a short
 * summary for several items, and a section of inputs by kind for one item. The sections keep no
 * copy of the item. They read it from the template, build a changed template and hand that to the
 * editing object, whose next state comes back through the props. Changes of a value go through
 * editByField, while actions that also change the selection, such as removing or converting an
 * item, go through edit.
 */
import type { RefObject } from "react";
import { clamp } from "../../../foundations/model/geometry/clamp";
import type {
  TemplateField,
  TemplateLine,
  TemplateRevisionTable,
  TitleBlockTemplate,
} from "../../../foundations/model/scene";
import { TextButton } from "../../../foundations/views/controls/buttons";
import { Select, TextArea, TextInput } from "../../../foundations/views/fields/propertyRows";
import {
  changedCopy,
  removeTemplateItems,
  replaceTemplateLine,
  replaceTemplateText,
  setLinePoint,
  updateTemplateField,
} from "../../model/editing/templateEdits";
import {
  addFieldUnderLabel,
  fieldToText,
  fixedBindings,
  labelPlaces,
  setFieldBinding,
  textToField,
} from "../../model/editing/templateFields";
import { fieldKey, findTemplateItem, type TemplateItem } from "../../model/editing/templateItems";
import { columnEdges, moveColumnEdge } from "../../model/revisionGrid";
import {
  fieldDisplayName,
  isCustomBinding,
  templateBindingLabels,
} from "../../model/templateBindings";
import { defaultTemplateLineWidth } from "../../model/templateLayout";
import styles from "./EditorPanel.module.css";
import {
  BoxInputs,
  CheckInput,
  InchInput,
  InputGrid,
  LabelledInput,
  NumberInput,
  SizeInput,
} from "./templateInputs";
import { FieldStyleFields, TextStyleFields } from "./templateStyleFields";
import type { TemplateEditing } from "./useTemplateEditing";

interface ItemFieldsProps {
  editing: TemplateEditing;
  /** The words of a selected text */
  wordsRef: RefObject<HTMLTextAreaElement | null>;
}

/** The properties of what is selected on the preview */
export function SelectedItemFields({ editing, wordsRef }: ItemFieldsProps) {
  const { template, selection } = editing;
  // Only the first key is needed here: when it is missing the selection is empty, and with more
  // than one key the summary takes over.
  const [key] = selection;
  if (!key) return null;
  if (selection.length > 1) return <SeveralItems editing={editing} />;
  const item = findTemplateItem(template, key);
  // The key makes React build the inputs anew when another item is selected, so nothing half typed
  // for one item carries over to the next. If the key finds no item, the section stays empty.
  return (
    <section key={key} className={styles.item}>
      {item?.kind === "field" && <FieldSection editing={editing} field={item.field} />}
      {item?.kind === "text" && <TextSection {...{ editing, wordsRef, item }} />}
      {item?.kind === "line" && <LineSection editing={editing} item={item} />}
      {item?.kind === "logo" && (
        <>
          <h3>Logo box</h3>
          <p>The logo is uploaded in Lumora and fits inside this box.</p>
          <BoxInputs
            value={item.box}
            onChange={(box) => editing.editByField({ ...template, logo: { box } })}
          />
          <div className={styles.buttons}>
            <RemoveButton editing={editing}>No logo box</RemoveButton>
          </div>
        </>
      )}
      {item?.kind === "table" && <TableSection editing={editing} table={item.table} />}
    </section>
  );
}

function SeveralItems({ editing }: { editing: TemplateEditing }) {
  const count = editing.selection.length;
  return (
    <section className={styles.item}>
      <h3>{count} selected</h3>
      <p>
        Drag any of them or use the arrow keys to move them together. Shift-click one to leave it
        out.
      </p>
      <div className={styles.buttons}>
        <RemoveButton editing={editing}>{`Remove all ${count}`}</RemoveButton>
      </div>
    </section>
  );
}

/** Removes all that is selected. */
function RemoveButton({ editing, children }: { editing: TemplateEditing; children: string }) {
  // The selection is emptied in the same edit as the removal. Texts and lines are keyed by their
  // place in the list, so a key kept after a removal could point to a different item.
  const { template, selection } = editing;
  return (
    <TextButton
      tone="danger"
      onClick={() =>
        editing.edit({ template: removeTemplateItems(template, selection) }, { select: [] })
      }
    >
      {children}
    </TextButton>
  );
}

// ── A live field ─────────────────────────────────────────────────────────────

const ownValue = "custom";

/**
 * The last option is not a real binding. It stands for every custom binding, since those have no
 * entry of their own in the list; FieldSection maps them to it when it shows the current choice.
 */
const bindingOptions = [
  ...fixedBindings.map((bind) => {
    // Named as a field without a label would be, because only the binding is passed.
    const name = fieldDisplayName({ bind });
    // Only these bindings get their place added in brackets after the name; for the others the
    // name stands alone.
    const isProjectLine = bind.startsWith("project.line");
    const place = isProjectLine ? ` (Project Info ${templateBindingLabels[bind]})` : "";
    return { value: bind, label: name + place };
  }),
  { value: ownValue, label: "Its own value…" },
];

const scopeOptions = [
  { value: "project", label: "For the whole project" },
  { value: "sheet", label: "For each sheet" },
] as const;

function FieldSection({ editing, field }: { editing: TemplateEditing; field: TemplateField }) {
  const { template, samples } = editing;
  // The defaults are for display only. A field without a label shows an empty input, and one
  // without a scope shows as being for the whole project, but nothing is written to the template
  // until the user changes something.
  const { id, bind, label = "", scope = "project", box } = field;
  // The text kept for this field, by field id. When it is missing or empty, the button that turns
  // the field back into text is not shown.
  const sample = samples[id];
  const isCustom = isCustomBinding(bind);
  // Takes only the properties that change and applies them to the template of this render. The
  // binding does not pass through here: it has setFieldBinding, which is given the option chosen,
  // the one for an own value included.
  const change = (changes: Partial<TemplateField>) =>
    editing.editByField(updateTemplateField(template, id, changes));
  // The scope is offered only for a custom binding. Any choice other than "sheet" is stored as
  // "project", which narrows the plain value of the select back to the two allowed ones. Keeping
  // the drawing’s text clears the selection, since it held the key of a field that is now a text.
  return (
    <>
      <h3>Field</h3>
      <InputGrid>
        <LabelledInput label="Shows" width={2}>
          <Select
            label="Field shows"
            value={isCustom ? ownValue : bind}
            options={bindingOptions}
            onChange={(choice) => editing.editByField(setFieldBinding(template, id, choice))}
          />
        </LabelledInput>
        <LabelledInput label="Label in the inspector" width={2}>
          <TextInput
            aria-label="Field label"
            value={label}
            onChange={(event) => change({ label: event.target.value })}
          />
        </LabelledInput>
        {isCustom && (
          <LabelledInput label="One value" width={2}>
            <Select
              label="Field scope"
              value={scope}
              options={scopeOptions}
              onChange={(chosen) => change({ scope: chosen === "sheet" ? "sheet" : "project" })}
            />
          </LabelledInput>
        )}
      </InputGrid>
      <FieldStyleFields field={field} onChange={change} />
      <p>Box (inches from the sheet’s bottom-left)</p>
      <BoxInputs value={box} onChange={(next) => change({ box: next })} />
      <div className={styles.buttons}>
        {sample && (
          <TextButton
            onClick={() =>
              editing.edit({ template: fieldToText(template, id, sample) }, { select: [] })
            }
          >
            Keep the drawing’s text instead
          </TextButton>
        )}
        <RemoveButton editing={editing}>Remove field</RemoveButton>
      </div>
    </>
  );
}

// ── A fixed text ─────────────────────────────────────────────────────────────

type ItemOf<Kind extends TemplateItem["kind"]> = Extract<TemplateItem, { kind: Kind }>;

/**
 * The text area has one row for each line of text up to this number: two lines give 2 rows, ten
 * give 6, and an empty text still gives 1.
 */
const MOST_ROWS = 6;

function TextSection({
  editing,
  wordsRef,
  item: { place, text },
}: ItemFieldsProps & { item: ItemOf<"text"> }) {
  const { template, samples } = editing;
  // Whether a text is a label is worked out from the whole template, not stored on the text. It
  // decides the heading and whether a field can be added under it.
  const isLabel = labelPlaces(template).has(place);

  // Turns the text into a field and keeps its words as the sample of that field, so that
  // FieldSection can offer to turn it back. Template, samples and selection go into one edit,
  // because the new field id ties them together.
  function makeField(): void {
    const added = textToField(template, place);
    // Without a result there is no field to select, so template and selection stay as they are.
    if (!added) return;
    const { fieldId } = added;
    editing.edit(
      { template: added.template, samples: { ...samples, [fieldId]: text.text } },
      { select: [fieldKey(fieldId)] },
    );
  }

  // Passes no samples, unlike makeField, as no words are converted. Selecting the new field makes
  // the panel show its properties next.
  function addField(): void {
    const added = addFieldUnderLabel(template, place);
    if (added) editing.edit({ template: added.template }, { select: [fieldKey(added.fieldId)] });
  }

  return (
    <>
      <h3>{isLabel ? "Label" : "Fixed text"}</h3>
      <TextArea
        ref={wordsRef}
        aria-label="Text"
        rows={Math.min(MOST_ROWS, text.text.split("\n").length)}
        value={text.text}
        onChange={(event) =>
          editing.editByField(
            replaceTemplateText(template, place, { ...text, text: event.target.value }),
          )
        }
      />
      <p>Fixed text prints the same on every sheet.</p>
      <TextStyleFields
        text={text}
        onChange={(next) => editing.editByField(replaceTemplateText(template, place, next))}
      />
      <div className={styles.buttons}>
        {isLabel && <TextButton onClick={addField}>Add a field under this label</TextButton>}
        <TextButton onClick={makeField}>This is a value: make it a field</TextButton>
        <RemoveButton editing={editing}>Remove text</RemoveButton>
      </div>
    </>
  );
}

// ── A line ───────────────────────────────────────────────────────────────────

function LineSection({
  editing,
  item: { place, line },
}: {
  editing: TemplateEditing;
  item: ItemOf<"line">;
}) {
  const { template } = editing;
  // Puts a changed copy of the line at the same place, so the line keeps its key and stays
  // selected.
  const change = (changes: Partial<TemplateLine>) =>
    editing.editByField(replaceTemplateLine(template, place, changedCopy(line, changes)));
  // Needs both coordinates, though each input changes one. Setting "across" of the point [2, 3] to
  // 5 therefore sends [5, 3].
  const movePoint = (point: number, to: [number, number]) =>
    editing.editByField(setLinePoint(template, { line: place, point }, to));
  // Points are counted from 0 in the data and from 1 in the labels. A line without a weight shows
  // 0, and a negative weight is raised to 0. Closing is offered from three points up, since a
  // closed line of two would only run back over itself. Unticking it passes undefined, not false.
  return (
    <>
      <h3>Line</h3>
      <p>Drag a square to move that end; Shift keeps it level or plumb.</p>
      <div className={styles.points}>
        {line.points.map(([x, y], point) => (
          <InputGrid key={point}>
            <InchInput
              label={`Point ${point + 1} across`}
              width={2}
              value={x}
              onChange={(across) => movePoint(point, [across, y])}
            />
            <InchInput
              label={`Point ${point + 1} up`}
              width={2}
              value={y}
              onChange={(up) => movePoint(point, [x, up])}
            />
          </InputGrid>
        ))}
      </div>
      <InputGrid>
        <InchInput
          label="Line weight (in, 0 is thinnest)"
          width={2}
          step={0.001}
          value={line.lineWidth ?? 0}
          onChange={(weight) => change({ lineWidth: Math.max(0, weight) })}
        />
        {line.points.length > 2 && (
          <CheckInput
            label="Closed"
            checked={line.closed === true}
            onChange={(closed) => change({ closed: closed || undefined })}
          />
        )}
      </InputGrid>
      <div className={styles.buttons}>
        <RemoveButton editing={editing}>Remove line</RemoveButton>
      </div>
    </>
  );
}

// ── The revision table ───────────────────────────────────────────────────────

const directionOptions = [
  { value: "up", label: "Up from the header" },
  { value: "down", label: "Down from the header" },
] as const;

/**
 * The upper limit for the row count typed in. The number is rounded first and then held between 1
 * and this: 2.6 becomes 3, 0 becomes 1 and 45 becomes 30.
 */
const MOST_REVISIONS = 30;

type RevisionColumn = TemplateRevisionTable["columns"][number];
/**
 * The type asks for a name for every binding a column can have, so a new one in the scene model
 * won't compile until it is named here.
 */
const columnNames: Record<RevisionColumn["bind"], string> = {
  rev: "Rev",
  description: "Description",
  date: "Date",
};

function TableSection({
  editing,
  table,
}: {
  editing: TemplateEditing;
  table: TemplateRevisionTable;
}) {
  const { template } = editing;

  // Replaces the table as a whole within a copy of the template; properties that are not passed
  // keep their values.
  function change(changes: Partial<TemplateRevisionTable>): void {
    const changed: TitleBlockTemplate = { ...template, revisionTable: changedCopy(table, changes) };
    editing.editByField(changed);
  }

  // The line weight appears only while the table draws its own lines, and shows the default until
  // one is set. The direction is narrowed to its two allowed values: whatever is not "up" becomes
  // "down".
  return (
    <>
      <h3>Revision table</h3>
      <p>
        Shows the newest revisions that fit. With its row and column lines on, they move and resize
        with the table; lines drawn separately need selecting too.
      </p>
      <InputGrid>
        <NumberInput
          label="Rows"
          step={1}
          value={table.rows}
          onChange={(rows) => change({ rows: clamp(Math.round(rows), 1, MOST_REVISIONS) })}
        />
        <LabelledInput label="Rows run" width={2}>
          <Select
            label="Revision rows run"
            value={table.direction}
            options={directionOptions}
            onChange={(direction) => change({ direction: direction === "up" ? "up" : "down" })}
          />
        </LabelledInput>
        <SizeInput
          label="Row height (in)"
          value={table.rowHeight}
          onChange={(rowHeight) => change({ rowHeight })}
        />
        {table.grid && (
          <SizeInput
            label="Line weight (in)"
            step={0.005}
            value={table.lineWidth ?? defaultTemplateLineWidth}
            onChange={(lineWidth) => change({ lineWidth })}
          />
        )}
      </InputGrid>
      <InputGrid>
        {columnEdges(table.columns).map((edge) => {
          // The cast relies on edge.column being an index into the same list that columnEdges was
          // given. The binding supplies the name, and what is left of the column is read by the
          // end of the edge. Binding and end together form the React key, so two columns with the
          // same binding would clash. A change sends the whole list of columns, as returned by
          // moveColumnEdge.
          const { bind, ...column } = table.columns[edge.column] as RevisionColumn;
          return (
            <InchInput
              key={`${bind} ${edge.end}`}
              label={`${columnNames[bind]} ${edge.end === "x0" ? "from" : "to"}`}
              value={column[edge.end]}
              onChange={(to) => change({ columns: moveColumnEdge(table.columns, edge, to) })}
            />
          );
        })}
      </InputGrid>
      <CheckInput
        label="Draw row and column lines"
        name="Revision table draws its lines"
        checked={table.grid === true}
        onChange={(grid) => change({ grid: grid || undefined })}
      />
      <div className={styles.buttons}>
        <RemoveButton editing={editing}>No revision table</RemoveButton>
      </div>
    </>
  );
}
