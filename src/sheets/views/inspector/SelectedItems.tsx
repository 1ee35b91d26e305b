/*
 * Picks the fields for the current selection and writes their edits back to the store. A single
 * item is looked up by its id and handed to the panel for its kind. Several items are turned into
 * property targets, whose shared fields are merged for display; an edit collects the targets anew
 * and applies one key to them. Both ways read the selected ids from the store, so the panel
 * follows the selection without being told of it.
 */
import {
  mergeSharedFields,
  type PropertyTarget,
} from "../../../foundations/model/editing/propertyFields";
import { resizeAboutMiddle } from "../../../foundations/model/geometry/boxResize";
import { tagKeyEntries } from "../../../foundations/model/markup/annotation";
import { annotationTarget } from "../../../foundations/model/markup/markupFields";
import type {
  Id,
  SheetAnnotation,
  SheetPage,
  SheetTable,
  SheetTag,
} from "../../../foundations/model/scene";
import { useStableSelector } from "../../../foundations/views/controls/stableValue";
import { MultiSelectionFields } from "../../../foundations/views/fields/MultiSelectionFields";
import { PropertyHeading } from "../../../foundations/views/fields/propertyRows";
import {
  type AnnotationPatch,
  AnnotationProperties,
} from "../../../foundations/views/markup/AnnotationProperties";
import {
  applySharedFieldEdit,
  nudgeSharedField,
} from "../../../store/commands/sharedPropertyEdits";
import { type EditorStore, editorStore, useEditor } from "../../../store/editorStore";
import { selectedSheetItemIds } from "../../../store/model/selection";
import { mapSheetItems } from "../../model/itemEdits";
import { sheetTableTarget, sheetTagTarget, sheetViewportTarget } from "../../model/sheetFields";
import { findSheetViewport } from "../../model/sheetPages";
import { resolvedSheetTable } from "../../model/tables/tableSeries";
import { cableScheduleSources } from "../../model/viewports/documentRefs";
import styles from "./SheetInspector.module.css";
import { TableFields } from "./TableFields";
import { ViewportProperties } from "./ViewportProperties";
import { JumpToDrawingButtons, ViewportTagFields } from "./ViewportTagFields";

/** The properties of what is selected on the page, or what several items have in common. */
export function SelectedItems({ page }: { page: SheetPage }) {
  const ids = useEditor(useStableSelector(selectedSheetItemIds));
  // An empty selection leaves this undefined, and the panel shows nothing.
  const [onlyId] = ids;
  if (!onlyId) return null;
  return (
    <div className={styles.item}>
      {ids.length > 1 ? <SharedFields /> : <OneItem key={onlyId} id={onlyId} page={page} />}
    </div>
  );
}

/**
 * Tries the kinds in turn and shows the first that has the id. Viewports are sought in the whole
 * book, but marks, tables and tags just on the given page, so one of those on another page gives
 * an empty panel. The caller keys this by id, so local state doesn't carry over from one item to
 * the next.
 */
function OneItem({ id, page }: { id: Id; page: SheetPage }) {
  // It may stand on a page that another pane shows.
  const viewport = useEditor(
    ({ scene }) => scene.sheet && findSheetViewport(scene.sheet, id)?.viewport,
  );
  const isSelected = (item: { id: Id }) => item.id === id;
  const mark = page.annotations.find(isSelected);
  const table = page.tables.find(isSelected);
  const tag = page.tags.find(isSelected);
  if (viewport) return <ViewportProperties viewport={viewport} />;
  if (mark) return <MarkProperties key={mark.id} {...{ mark, page }} />;
  if (table) return <TableProperties table={table} />;
  return tag ? <TagProperties tag={tag} /> : null;
}

// ── Several items ────────────────────────────────────────────────────────────

function SharedFields() {
  const { count, fields } = useEditor(
    useStableSelector((state: EditorStore) => {
      // This builds new objects on each call, which is why the selector goes through
      // useStableSelector and not straight to useEditor.
      const targets = selectedTargets(state);
      return { count: targets.length, fields: mergeSharedFields(targets) };
    }),
  );
  // Read when an edit happens, not when the panel was drawn, so a change or nudge starts from the
  // values that the items have at that moment.
  const targets = () => selectedTargets(editorStore.getState());
  return (
    <MultiSelectionFields
      count={count}
      fields={fields}
      onChange={(key, value) => applySharedFieldEdit(targets(), { key, value })}
      onDelta={(key, delta) => nudgeSharedField(targets(), { key, delta })}
    />
  );
}

/**
 * Gathers the selected items from all pages of the book, since a selection may reach beyond the
 * page in view. Each kind has its own mapping to a target, and the id set limits the result to
 * what is selected. A project without sheets gives an empty list.
 */
function selectedTargets(state: EditorStore): PropertyTarget[] {
  const ids = new Set(selectedSheetItemIds(state));
  const { scene } = state;
  const pages = scene.sheet?.pages ?? [];
  return pages.flatMap((page) =>
    mapSheetItems<PropertyTarget>(
      page,
      {
        annotations: (mark) => annotationTarget("sheet-mark", mark),
        viewports: sheetViewportTarget,
        tags: sheetTagTarget,
        // The table is resolved against all pages first, so its fields come from the resolved
        // table and not from the bare record.
        tables: (table) => sheetTableTarget(resolvedSheetTable(pages, table).table),
      },
      ids,
    ),
  );
}

// ── One item ─────────────────────────────────────────────────────────────────

function MarkProperties({ mark, page }: { mark: SheetAnnotation; page: SheetPage }) {
  const update = useEditor((state) => state.updateSheetAnnotation);
  const { id, tagKeyNotes } = mark;

  // The fields speak of a frame size, while a mark stores a box. The frame is therefore taken out
  // of the patch and turned into box values around the mark's middle. A patch without a frame
  // spreads undefined, which adds nothing, so the box stays as it was.
  function applyPatch({ frame, ...patch }: AnnotationPatch): void {
    update(id, { ...patch, ...(frame && resizeAboutMiddle(mark, frame)) });
  }
  return (
    <>
      <AnnotationProperties
        value={mark}
        box={mark}
        onChange={applyPatch}
        legendEntries={tagKeyEntries(page.annotations, tagKeyNotes)}
        onTagKeyNote={(tagId, note) =>
          update(id, { tagKeyNotes: { ...tagKeyNotes, [tagId]: note } })
        }
      />
      <p className={styles.note}>Paper-space (this sheet page only).</p>
    </>
  );
}

function TableProperties({ table }: { table: SheetTable }) {
  // Resolving comes before the search for sources, so the jump buttons lead to the drawings of the
  // resolved table. The list is built inside the selector and so needs the stable wrapper too.
  const sources = useEditor(
    useStableSelector(({ scene }: EditorStore) => {
      const { table: resolved } = resolvedSheetTable(scene.sheet?.pages ?? [], table);
      return cableScheduleSources(scene, resolved);
    }),
  );
  return (
    <>
      <PropertyHeading
        end={
          <JumpToDrawingButtons
            targets={sources}
            help
            onOpen={({ id }) => editorStore.getState().openSchematicPage(id)}
          />
        }
      >
        Table
      </PropertyHeading>
      <TableFields table={table} />
    </>
  );
}

function TagProperties({ tag }: { tag: SheetTag }) {
  // The action takes a partial patch, so an edit of one field of the tag sends just what the field
  // passes on.
  const update = useEditor((state) => state.updateSheetTag);
  return (
    <>
      <PropertyHeading>Tag</PropertyHeading>
      <ViewportTagFields item={tag} onChange={(patch) => update(tag.id, patch)} />
    </>
  );
}
