/*
 * Puts together the right panel for the active sheet page and sends its edits to the store. The
 * book and its active page are read once at the top and passed down, so the sections agree on
 * which page they edit. Changes of name, number and version carry the page's id, while paper size
 * and orientation are set without one because they belong to the book. The selection comes last
 * and reads its own ids from the store.
 */
import { FileText } from "lucide-react";
import { paperSizeIds, paperSizeLabels } from "../../../foundations/model/paper/paperSizes";
import type {
  Orientation,
  PaperSizeId,
  SheetBook,
  SheetPage,
} from "../../../foundations/model/scene";
import { CollapsibleSection } from "../../../foundations/views/controls/CollapsibleSection";
import {
  DrawingPanelHead,
  versionMenuRows,
} from "../../../foundations/views/controls/DrawingPanelHead";
import { VersionMenu } from "../../../foundations/views/controls/VersionMenu";
import { PropertyRow, Select } from "../../../foundations/views/fields/propertyRows";
import { useEditor } from "../../../store/editorStore";
import { activeSheetPage, sheetPageCaption, sheetWithSameNumber } from "../../model/sheetPages";
import { SelectedItems } from "./SelectedItems";
import styles from "./SheetInspector.module.css";
import { TextRow } from "./TextRow";
import { TitleBlockSection } from "./TitleBlockSection";

/** The right panel of the active sheet page: the page, what all pages share, then the selection. */
export function SheetInspector() {
  const book = useEditor(({ scene }) => scene.sheet);
  // The name in the head and the title row of the sheet section both write the page's title
  // through this action, so an edit in one shows in the other. A title that is empty or just
  // spaces makes the head fall back on the sheet number.
  const updatePage = useEditor((state) => state.updateSheetPage);
  // Without a book there is no page either, so the one check below covers both and lets the book
  // be passed on as present.
  const page = book && activeSheetPage(book);
  if (!page) return null;
  return (
    <>
      <DrawingPanelHead
        nameLabel="Sheet name"
        name={page.title?.trim() || page.sheetNumber}
        onRename={(title) => updatePage(page.id, { title })}
      >
        <SheetVersionMenu page={page} />
      </DrawingPanelHead>
      <TitleBlockSection book={book} page={page} />
      <SheetSection book={book} page={page} />
      <SelectedItems page={page} />
    </>
  );
}

/**
 * Ties the general version menu to one page: the menu hands over version ids and labels, and the
 * page's id is added here before the store is called. A page isn't followed by a pin, so
 * isFollowed is fixed to false.
 */
function SheetVersionMenu({ page }: { page: SheetPage }) {
  const setVersion = useEditor((state) => state.setSheetPageVersion);
  const renameVersion = useEditor((state) => state.renameSheetPageVersion);
  const removeVersion = useEditor((state) => state.removeSheetPageVersion);
  const addVersion = useEditor((state) => state.addSheetPageVersion);
  const { id } = page;
  return (
    <VersionMenu
      {...versionMenuRows(page)}
      isFollowed={false}
      onSelect={(versionId) => setVersion(id, versionId)}
      onRename={(versionId, label) => renameVersion(id, versionId, label)}
      onDelete={(versionId) => removeVersion(id, versionId)}
      onAdd={() => addVersion(id)}
      blockedMessage="A sheet page keeps one version and it is not deleted."
    />
  );
}

/**
 * Built once when the module loads, since the choices don't depend on the project; the selects get
 * the same arrays on each render.
 */
const paperSizes = paperSizeIds.map((id) => ({ value: id, label: paperSizeLabels[id] }));
const orientations = [
  { value: "portrait", label: "Portrait" },
  { value: "landscape", label: "Landscape" },
];

/** Number and title are the page's own; the paper is that of the whole set. */
function SheetSection({ book, page }: { book: SheetBook; page: SheetPage }) {
  const updatePage = useEditor((state) => state.updateSheetPage);
  // This and the orientation action take no page id: a choice made on one page changes the book's
  // value, which is what the two selects show on any page.
  const setPageSize = useEditor((state) => state.setSheetPageSize);
  const setOrientation = useEditor((state) => state.setSheetOrientation);
  // Sought among all pages of the book on each render, so the note appears or goes as soon as a
  // changed number reaches the store. It is a notice alone; the number is stored all the same.
  const namesake = sheetWithSameNumber(book.pages, page);
  return (
    <CollapsibleSection
      title="Sheet"
      icon={FileText}
      summary={page.sheetNumber}
      defaultOpen
      persistKey="ondrel.ui.right.sheet.v2"
    >
      <TextRow
        label="Sheet number"
        capitals
        value={page.sheetNumber}
        onChange={(sheetNumber) => updatePage(page.id, { sheetNumber })}
      />
      {namesake && <p className={styles.note}>{sheetPageCaption(namesake)} has this number too.</p>}
      <TextRow
        label="Sheet title"
        placeholder="Floor Plan"
        value={page.title}
        onChange={(title) => updatePage(page.id, { title })}
      />
      <PropertyRow label="Page size">
        <Select
          label="Page size"
          value={book.pageSize}
          options={paperSizes}
          onChange={(size) => setPageSize(size as PaperSizeId)}
        />
      </PropertyRow>
      <PropertyRow label="Orientation">
        <Select
          label="Orientation"
          value={book.orientation}
          options={orientations}
          onChange={(orientation) => setOrientation(orientation as Orientation)}
        />
      </PropertyRow>
    </CollapsibleSection>
  );
}
