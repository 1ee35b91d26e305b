import type { Id, KeptTable, SheetBook, SheetPage } from "../../../foundations/model/scene";

/** What a table lists, whatever its kind. Screen, paper and CSV file all show these rows. */
export interface TableContent {
  columns: readonly TableColumn[];
  /** All of them, over all places that the table runs across */
  rows: readonly TableRow[];
  /** Of the widest text in each column, for letters of height 1; missing where they are to be measured */
  textWidths?: readonly number[];
}

export interface TableColumn {
  id: string;
  /** One text for each line */
  header: readonly string[];
  csvName: string;
}

export interface TableRow {
  /** The wire, device or sheet that the row is about */
  id: Id;
  /** One text for each column */
  cells: readonly string[];
  /** The same for readers, where that has to say more */
  shown?: readonly string[];
  /** What typing into each cell changes; null for a cell that can only be read */
  edits: readonly (InlineEditTarget | null)[];
}

/** The texts of a row as paper and files have them. */
export function shownCells({ cells, shown = cells }: TableRow): readonly string[] {
  return shown;
}

const keptContents = new WeakMap<KeptTable, TableContent>();

/** What an issued table goes on showing. Nothing of it can be typed into: all that has gone on. */
export function keptContent(kept: KeptTable, keptRows: SheetBook["keptRows"]): TableContent {
  const known = keptContents.get(kept);
  if (known) return known;
  const content: TableContent = {
    columns: kept.columns.map(({ id, header, csvName = id }) => ({ id, header, csvName })),
    rows: kept.rows.map((place, i) => {
      const texts = keptRows?.[place] ?? [];
      const count = kept.columns.length;
      return { id: texts[count] ?? `kept-${i}`, cells: texts.slice(0, count), edits: [] };
    }),
    textWidths: kept.columns.map(({ width }) => width),
  };
  keptContents.set(kept, content);
  return content;
}

/** A table holds no texts of its own: a cell changes the thing that its text comes from. */
export type InlineEditTarget =
  | {
      kind: "device";
      deviceId: Id;
      field: "label" | "refId" | "manufacturer" | "partNumber" | "ipAddress";
    }
  | { kind: "port"; deviceId: Id; portId: Id }
  | { kind: "wire"; linkId: Id; field: "cableId" | "cableType" | "lengthFt" | "tag" }
  | { kind: "schematicPage"; documentId: Id }
  | { kind: "sheetPage"; pageId: Id; field: keyof Pick<SheetPage, "sheetNumber" | "title"> };
