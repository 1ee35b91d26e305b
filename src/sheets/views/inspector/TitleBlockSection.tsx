/*
 * Builds the title block section of the sheet inspector: style, logo, project texts, the fields of
 * an imported template and the revisions. Which rows appear depends on whether the title block has
 * a valid template and, if not, on whether its style is the traditional one. Values shared by the
 * sheets go to the store through updateSheetTitleBlock, while revisions and values of sheet scope
 * are stored with the page. Inputs hold no state of their own here: each change goes to the store
 * and comes back through the props.
 */
import { X } from "lucide-react";
import { type ReactNode, useMemo } from "react";
import type {
  SheetBook,
  SheetPage,
  SheetRevision,
  SheetTitleBlock,
  TitleBlockTemplate,
} from "../../../foundations/model/scene";
import { HelpButton, RowIconButton, TextButton } from "../../../foundations/views/controls/buttons";
import { CollapsibleSection } from "../../../foundations/views/controls/CollapsibleSection";
import {
  CheckboxRow,
  Options,
  PropertyRow,
  Select,
  TextInput,
} from "../../../foundations/views/fields/propertyRows";
import { useEditor } from "../../../store/editorStore";
import { printedLabels } from "../../../titleblocks/model/editing/templateFields";
import {
  templateBindingLabels,
  templateCustomFields,
} from "../../../titleblocks/model/templateBindings";
import { layoutTitleBlockTemplate } from "../../../titleblocks/model/templateLayout";
import {
  builtInTitleBlockStyles,
  titleBlockStyle,
  titleBlockStylePatch,
  titleBlockStyleValue,
  titleBlockTemplateOptions,
} from "../../../titleblocks/model/titleBlockDefaults";
import { titleBlockValues } from "../../../titleblocks/model/titleBlockValues";
import { validTemplateOf } from "../../../titleblocks/model/validateTemplate";
import {
  isOnlyInProject,
  mayTitleBlockGo,
  useTitleBlockList,
} from "../../../titleblocks/services/titleBlockList";
import { TitleBlockListSection } from "../../../titleblocks/views/TitleBlockListSection";
import { sheetPaperInches } from "../../model/sheetBook";
import styles from "./SheetInspector.module.css";
import { TextRow } from "./TextRow";
import { TitleBlockLogo } from "./TitleBlockLogo";

/** The title block is the same on all sheets, but for the revisions and a few values. */
export function TitleBlockSection({ book, page }: { book: SheetBook; page: SheetPage }) {
  const { titleBlock } = book;
  const update = useEditor((state) => state.updateSheetTitleBlock);
  // A valid template takes precedence over the built-in styles. The rows below thus fall into
  // three cases: the template's own values, the scale of the traditional style, or the black and
  // white switch of the others. The logo follows the same split: a template must define a place
  // for it, and the traditional style has none.
  const template = validTemplateOf(titleBlock);
  const isTraditional = titleBlockStyle(titleBlock) === "traditional";
  return (
    <CollapsibleSection
      id="sheetTitleBlock"
      title="Title block"
      summary={titleBlock.projectName || "Hidden settings"}
      headerEnd={<HelpButton topic="title-blocks" />}
    >
      <CheckboxRow
        label="Show block"
        checked={titleBlock.show !== false}
        onChange={(show) => update({ show })}
      />
      <StyleRow titleBlock={titleBlock} />
      <TitleBlockListSection titleBlock={titleBlock} />
      {template && <TemplateValues {...{ book, page, template }} />}
      {!template && isTraditional && (
        <TextRow
          label="Scale"
          placeholder="As noted"
          value={titleBlock.defaultScaleLabel}
          onChange={(defaultScaleLabel) => update({ defaultScaleLabel })}
        />
      )}
      {!template && !isTraditional && (
        <CheckboxRow
          label="Black / white"
          checked={titleBlock.bw === true}
          onChange={(bw) => update({ bw })}
        />
      )}
      <TitleBlockLogo
        logo={titleBlock.logoDataUrl}
        canChange={template ? template.logo !== undefined : !isTraditional}
      />
      <TitleBlockTexts title="Project Info" titleBlock={titleBlock} rows={projectRows} />
      <TitleBlockTexts title="Quality Control" titleBlock={titleBlock} rows={qualityRows} />
      <Revisions page={page} />
    </CollapsibleSection>
  );
}

function SubSection(props: { title: string; summary?: number; children: ReactNode }) {
  return <CollapsibleSection {...props} nested className={styles.nested} />;
}

function StyleRow({ titleBlock }: { titleBlock: SheetTitleBlock }) {
  const update = useEditor((state) => state.updateSheetTitleBlock);
  // The template in use is passed along with the list, so the options can take account of one that
  // the list lacks.
  const imported = titleBlockTemplateOptions(useTitleBlockList(), titleBlock.template);
  async function choose(value: string): Promise<void> {
    const { template } = titleBlock;
    // A template found in this project alone would be lost by choosing another style, so the
    // user's consent is awaited first. On a no nothing is stored, and the select goes on showing
    // the present style, because its value is derived from the title block.
    if (isOnlyInProject(template) && !(await mayTitleBlockGo(template))) return;
    update(titleBlockStylePatch(value, imported));
  }
  return (
    <PropertyRow label="Style">
      <Select
        label="Style"
        value={titleBlockStyleValue(titleBlock)}
        onChange={(value) => void choose(value)}
      >
        <Options options={builtInTitleBlockStyles} />
        {imported.length > 0 && (
          <optgroup label="Imported">
            <Options options={imported} />
          </optgroup>
        )}
      </Select>
    </PropertyRow>
  );
}

/**
 * Ties a stored field to the binding by which a template refers to it. Through this pair a row
 * finds its printed label and whether it is printed at all.
 */
interface TitleBlockTextRow {
  field: "projectName" | "companyName" | "client" | "location" | "drawnBy" | "checkedBy" | "date";
  /** What shows it in a title block of the user's own */
  bind: string;
}

/**
 * The order here is the order of the rows on screen. The field names and the numbered lines
 * correspond only through this list, so client, for one, is found in a template as project.line3.
 */
const projectRows: readonly TitleBlockTextRow[] = [
  { field: "projectName", bind: "project.line1" },
  { field: "companyName", bind: "project.line2" },
  { field: "client", bind: "project.line3" },
  { field: "location", bind: "project.line4" },
];
/**
 * The date field is shown as a date input by its name, without a mark in this list.
 */
const qualityRows: readonly TitleBlockTextRow[] = [
  { field: "drawnBy", bind: "project.drawnBy" },
  { field: "checkedBy", bind: "project.checkedBy" },
  { field: "date", bind: "project.date" },
];

/** What the small box in the corner has room for */
const traditionalBindings = new Set(["project.line1", "project.drawnBy", "project.date"]);

/** Texts of all sheets. They are called as in the title block, which may have no place for some. */
function TitleBlockTexts({
  title,
  titleBlock,
  rows,
}: {
  title: string;
  titleBlock: SheetTitleBlock;
  rows: readonly TitleBlockTextRow[];
}) {
  const update = useEditor((state) => state.updateSheetTitleBlock);
  const template = validTemplateOf(titleBlock);
  // A map from binding to printed label, built again only when the template object changes.
  // Without a template it stays empty of any value, and the usual labels are used.
  const printed = useMemo(() => template && printedLabels(template), [template]);
  // A binding without a known label is shown under its own key.
  const usualLabel = (bind: string) => templateBindingLabels[bind] ?? bind;
  const isTraditional = titleBlockStyle(titleBlock) === "traditional";
  // The bindings that have a place: those the template prints, the fixed few of the traditional
  // style, or null for the other built-in styles, where nothing is reported as missing.
  const shown = printed ?? (isTraditional ? traditionalBindings : null);
  // These rows can still be edited; they are merely named in a note below. In the traditional
  // style the project rows keep project.line1, so the note names the other three, and of the
  // quality rows it names project.checkedBy alone.
  const hidden = rows.filter(({ bind }) => shown && !shown.has(bind));
  return (
    <SubSection title={title}>
      {rows.map(({ field, bind }) => (
        <TextRow
          key={field}
          label={printed?.get(bind) ?? usualLabel(bind)}
          type={field === "date" ? "date" : undefined}
          value={titleBlock[field]}
          onChange={(text) => update({ [field]: text })}
        />
      ))}
      {hidden.length > 0 && (
        <p className={styles.note}>
          This title block has no place for{" "}
          {new Intl.ListFormat("en").format(hidden.map(({ bind }) => usualLabel(bind)))}.
        </p>
      )}
    </SubSection>
  );
}

// ── Values of an own title block ─────────────────────────────────────────────

function TemplateValues({
  book,
  page,
  template,
}: {
  book: SheetBook;
  page: SheetPage;
  template: TitleBlockTemplate;
}) {
  const { titleBlock } = book;
  const updatePage = useEditor((state) => state.updateSheetPage);
  const updateTitleBlock = useEditor((state) => state.updateSheetTitleBlock);
  // The layout is worked out with the real paper size and this sheet's values, so the scale and
  // the overflow hold for this page and can differ on the next. A scale of 0.85 reads as 85%.
  // Since the book holds both the paper and the title block, it suffices as a dependency for the
  // two.
  const { scale, overflow } = useMemo(
    () =>
      layoutTitleBlockTemplate(
        template,
        sheetPaperInches(book),
        titleBlockValues(book.titleBlock, page),
      ),
    [template, book, page],
  );
  return (
    <>
      <p className={styles.note}>
        Drawn at {Math.round(scale * 100)}% on this sheet size. The scale box fills in from this
        sheet’s viewports.
      </p>
      {overflow.length > 0 && (
        <p className={`${styles.note} ${styles.warning}`}>
          Too long for its box on this sheet: {overflow.join(", ")}.
        </p>
      )}
      {templateCustomFields(template).map(({ key, label, scope }) => {
        // A field of sheet scope reads and writes the page, any other the shared title block. The
        // same key can thus hold a different text on each sheet in the first case, but one text
        // for all in the second.
        const isOfSheet = scope === "sheet";
        const values = isOfSheet ? page.customValues : titleBlock.customValues;
        return (
          <TextRow
            key={key}
            label={label}
            title={isOfSheet ? "This sheet only" : "Every sheet"}
            placeholder={isOfSheet ? "This sheet" : "Every sheet"}
            value={values?.[key]}
            onChange={(text) => {
              // The other texts are copied along, because the patch carries customValues as a
              // whole and would otherwise hold just the field being typed in. Before the first
              // entry values is undefined, which spreads to nothing.
              const customValues = { ...values, [key]: text };
              if (isOfSheet) updatePage(page.id, { customValues });
              else updateTitleBlock({ customValues });
            }}
          />
        );
      })}
    </>
  );
}

// ── Revisions ────────────────────────────────────────────────────────────────

function Revisions({ page: { id: pageId, revisions } }: { page: SheetPage }) {
  // New revisions are added by page id, so they belong to this sheet and the other sheets keep
  // their own.
  const add = useEditor((state) => state.addSheetRevision);
  return (
    <SubSection title="Revisions" summary={revisions.length}>
      <div className={styles.buttons}>
        <TextButton onClick={() => add(pageId)}>+ Add</TextButton>
      </div>
      {revisions.length === 0 && <p className={styles.note}>No revisions yet.</p>}
      {revisions.map((revision) => (
        <RevisionFields key={revision.id} {...{ pageId, revision }} />
      ))}
    </SubSection>
  );
}

/**
 * Edits one revision in place. The list keys it by the revision's id, so when another one is
 * removed, the inputs and the focus stay with the right entry.
 */
function RevisionFields({
  pageId,
  revision: { id, rev, date, description },
}: {
  pageId: string;
  revision: SheetRevision;
}) {
  const update = useEditor((state) => state.updateSheetRevision);
  const remove = useEditor((state) => state.removeSheetRevision);
  // Both ids are needed, the page's to find the list and the revision's to find the entry. The
  // patch names just the field that was typed in, so the other fields are not written back from an
  // older render.
  const change = (patch: Partial<SheetRevision>) => update(pageId, id, patch);
  return (
    <div className={styles.revision}>
      <PropertyRow label="Rev">
        <TextInput
          aria-label="Rev"
          title="Rev"
          size={3}
          maxLength={3}
          capitals
          className={styles.short}
          value={rev}
          onChange={(event) => change({ rev: event.target.value })}
        />
        <RowIconButton
          icon={X}
          tone="danger"
          label={`Remove revision ${rev}`}
          onClick={() => remove(pageId, id)}
        />
      </PropertyRow>
      <TextRow label="Date" type="date" value={date} onChange={(text) => change({ date: text })} />
      <TextInput
        aria-label="Description"
        placeholder="Description"
        value={description}
        onChange={(event) => change({ description: event.target.value })}
      />
    </div>
  );
}
