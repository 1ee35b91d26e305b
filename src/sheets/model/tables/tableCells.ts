import type { Id, SheetPage } from "../../../foundations/model/scene";

/** What a table lists, whatever its kind. Screen, paper and CSV file all show these rows. */
export interface TableContent {
  columns: readonly TableColumn[];
  /** All of them, over all places that the table runs across */
  rows: readonly TableRow[];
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
