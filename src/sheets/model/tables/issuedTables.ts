import type { Scene, SheetPage, SheetTable } from "../../../foundations/model/scene";
import { shownCells } from "./tableCells";
import { tableContent, tableSourceOf } from "./tableContent";
import { widthsPerFontPx } from "./tableLayout";
import { resolvedSheetTable, shownTableRows } from "./tableSeries";

/**
 * Tables list the project as it is. On a sheet version that was left, they go on showing the rows
 * that went out with it, as the drawings beside them do.
 */

/** All tables of the page keep what they show now. Equal rows are stored once for all sheets. */
export function keepTableRows(scene: Scene, page: Pick<SheetPage, "id" | "tables">): void {
  const { sheet } = scene;
  const { tables } = page;
  if (!sheet || tables.every(({ kept }) => kept)) return;
  const source = tableSourceOf(scene);
  // An older version may have other parts of a table than the one in work.
  const pages = source.sheetPages.map((other) =>
    other.id === page.id ? { ...other, tables } : other,
  );
  sheet.keptRows ??= [];
  const { keptRows } = sheet;
  const places = new Map(keptRows.map((cells, place) => [JSON.stringify(cells), place]));
  const placeOf = (texts: string[]): number => {
    const key = JSON.stringify(texts);
    const known = places.get(key);
    if (known !== undefined) return known;
    places.set(key, keptRows.length);
    return keptRows.push(texts) - 1;
  };
  for (const table of tables) {
    if (table.kept) continue;
    const resolved = resolvedSheetTable(pages, table);
    const content = tableContent(resolved.table, source);
    const widths = widthsPerFontPx(content);
    const { start, end } = shownTableRows(resolved, content.rows.length);
    table.kept = {
      columns: content.columns.map(({ id, header, csvName }, i) => {
        return { id, header: [...header], csvName, width: widths[i] ?? 0 };
      }),
      rows: content.rows.map((row) => placeOf([...shownCells(row), row.id])),
      ...(resolved.slice && { slice: { start, count: end - start } }),
    };
  }
}

/** An issued table that was edited lists what there is today, in all its parts on the page. */
export function renewKeptRows(scene: Scene, page: SheetPage, { id, instance }: SheetTable): void {
  for (const table of page.tables) {
    const isPart = instance && table.instance?.seriesId === instance.seriesId;
    if (table.id === id || isPart) delete table.kept;
  }
  keepTableRows(scene, page);
}

/** Half of the rows that an issued table shows go on to the part that was added after it. */
export function splitKeptRows(last: SheetTable, added: SheetTable): void {
  const { kept } = last;
  if (!kept) return;
  const { start, end } = shownTableRows(kept, kept.rows.length);
  const count = Math.max(1, Math.ceil((end - start) / 2));
  last.kept = { ...kept, slice: { start, count } };
  added.kept = {
    ...kept,
    slice: { start: start + count, count: Math.max(0, end - start - count) },
  };
}

/**
 * On opening: sheets that went out before tables kept their rows keep what they list now. The last
 * version of a sheet is the one in work.
 */
export function keepIssuedTableRows(scene: Scene): void {
  for (const page of scene.sheet?.pages ?? []) {
    for (const version of page.versions.slice(0, -1)) keepTableRows(scene, version);
    showRowsOfToday(page);
  }
}

/** What is in work lists the project as it is. */
export function showRowsOfToday({ tables }: SheetPage): void {
  for (const table of tables) delete table.kept;
}
