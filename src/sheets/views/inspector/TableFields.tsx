/*
 * Builds the inspector form of one sheet table and writes its changes to the editor store through
 * updateSheetTable. The table is first resolved against the sheet pages, which gives its place in
 * a series of instances and the settings that the series shares. From there the type picks one of
 * three settings forms, while the fields for rows, splitting and export are the same for all
 * types. The forms read their values back from the stored table; the cable schedule alone keeps a
 * local draft between the form and the store, since its input can pass through states that can't
 * be stored.
 */
import { type ReactNode, useState } from "react";
import type { Id, SheetTable } from "../../../foundations/model/scene";
import { HelpButton, TextButton } from "../../../foundations/views/controls/buttons";
import { NumberStepper } from "../../../foundations/views/fields/NumberStepper";
import { FieldError, PropertyRow, Select } from "../../../foundations/views/fields/propertyRows";
import { editorStore, useEditor } from "../../../store/editorStore";
import { olderDrawingInFront } from "../../../store/model/editScope";
import { exportTableCsv } from "../../commands/tableExport";
import {
  defaultCableScheduleOptions,
  readScheduleOptions,
} from "../../model/schedule/scheduleColumns";
import {
  type CableScheduleDraft,
  isSameOptions,
  scheduleDraftFromOptions,
  scheduleOptionsFromDraft,
  sheetTableSectionKeys,
  syncDraftWithOptions,
} from "../../model/schedule/scheduleDraft";
import { sheetPageCaption, sheetVersions } from "../../model/sheetPages";
import {
  type IpListOptions,
  ipListColumnIds,
  ipListColumns,
  readIpListOptions,
  toggleIpListColumn,
} from "../../model/tables/ipList";
import {
  sheetIndexSort,
  sheetIndexSortOptions,
  toggleSheetExclusion,
} from "../../model/tables/sheetIndex";
import { storedTableSort, tableTypes } from "../../model/tables/tableChoices";
import { sheetTableRowCount, type TableSource } from "../../model/tables/tableContent";
import {
  type ResolvedTable,
  resolvedSheetTable,
  shownTableRows,
  tableInstanceRows,
} from "../../model/tables/tableSeries";
import { CableScheduleSettingsForm } from "../tables/CableScheduleSettingsForm";
import {
  CheckChoice,
  ColumnChoices,
  SettingsSection,
  SortOrderControl,
} from "../tables/schedulePickers";
import { useTableSource } from "../tables/useTableSource";
import styles from "./TableFields.module.css";

/** The properties of one table. What is no matter of place holds for all tables of its series. */
export function TableFields({ table }: { table: SheetTable }) {
  const source = useTableSource();
  // The type and the settings below come from the resolved table, but the settings are keyed by
  // the id of the table that was passed in. Selecting another instance therefore mounts them anew,
  // and no draft or error is carried from one table to the next.
  const resolved = resolvedSheetTable(source.sheetPages, table);
  return (
    <>
      <TypeField table={resolved.table} />
      <SheetTableInstanceFields resolved={resolved} source={source} />
      <SettingsOfType key={table.id} table={resolved.table} source={source} />
    </>
  );
}

const typeOptions = Object.entries(tableTypes).map(([value, { label }]) => ({ value, label }));

/** The settings of the other types stay, for the case that the table becomes one again. */
function TypeField({ table: { id, type = "sheetIndex", cableSchedule } }: { table: SheetTable }) {
  const update = useEditor((state) => state.updateSheetTable);

  function choose(value: string): void {
    // The cast holds because the values of the select are the keys of tableTypes.
    const chosen = value as SheetTable["type"];
    // A cable schedule gets its options together with its type: the ones it had before, or else
    // the defaults. The other types are stored without options, as their forms fall back to a
    // default order when they read none.
    if (chosen !== "cableSchedule") update(id, { type: chosen });
    else update(id, { type: chosen, cableSchedule: cableSchedule ?? defaultCableScheduleOptions });
  }

  return (
    <PropertyRow label="Type">
      <Select
        id="sheetTableType"
        label="Table type"
        value={type}
        options={typeOptions}
        onChange={choose}
      />
      <HelpButton topic={type === "ipList" ? "sheets#ip-list" : "sheets#cable-schedule"} />
    </PropertyRow>
  );
}

/**
 * A table without a type counts as a sheet index, the same default as in TypeField, and the two
 * must agree. A new type needs a case here, or its table shows no settings.
 */
function SettingsOfType(props: { table: SheetTable; source: TableSource }) {
  switch (props.table.type) {
    case "cableSchedule":
      return <CableScheduleTableFields {...props} />;
    case "ipList":
      return <IpListFields {...props} />;
    case "sheetIndex":
    case undefined:
      return <SheetIndexFields {...props} />;
  }
}

// ── Places of a table ────────────────────────────────────────────────────────

function SheetTableInstanceFields({
  resolved,
  source,
}: {
  resolved: ResolvedTable;
  source: TableSource;
}) {
  const { table, number, total } = resolved;
  const { instance } = table;
  const update = useEditor((state) => state.updateSheetTable);
  // Counts the rows of the whole table, not of this instance; the part shown here is cut from it
  // next.
  const rowCount = sheetTableRowCount(table, source);
  // The range starts at zero and leaves out its end. Of 5 rows, start 3 and end 5 are the last
  // two: the text adds 1 to the start and reads "4–5 of 5", and end - start gives the 2 in the
  // stepper.
  const { start, end } = shownTableRows(resolved, rowCount);
  // The last instance has no row count of its own to set, as it takes what the others leave. Its
  // stepper is disabled and shows the actual count. A table that was never split is number 1 of 1
  // and so is last as well.
  const isLast = number === total;

  function exportCsv(): void {
    // A falsy result means that there was nothing to export, which the user is told instead of
    // being left with a button that does nothing.
    if (exportTableCsv(table)) return;
    editorStore.setState({ userMessage: "This table has no rows to export yet." });
  }

  return (
    <>
      <SplitTableField tableId={table.id} />
      <PropertyRow label="Rows">
        <span
          id="sheetTableRows"
          title={isLast ? "The last instance shows the rows that remain." : undefined}
        >
          <NumberStepper
            ariaLabel="Rows"
            min={1}
            max={999}
            step={1}
            disabled={isLast}
            value={isLast ? end - start : tableInstanceRows(table)}
            onCommit={(rows) => {
              // An emptied field commits null and changes nothing. The other values of the
              // instance are copied along, because the patch carries the instance as a whole, and
              // a fraction is rounded: 2.6 is stored as 3.
              if (!instance || rows === null) return;
              update(table.id, { instance: { ...instance, rows: Math.round(rows) } });
            }}
          />
        </span>
        <span id="sheetTableInstanceInfo">
          {end > start ? `${start + 1}–${end} of ${rowCount}` : `none of ${rowCount}`}
        </span>
      </PropertyRow>
      <div className={styles.line}>
        {total > 1 && <span id="sheetTableInstanceNumber">{`Instance ${number} of ${total}`}</span>}
        <TextButton id="sheetTableCsv" onClick={exportCsv}>
          Export CSV
        </TextButton>
      </div>
    </>
  );
}

function SplitTableField({ tableId }: { tableId: Id }) {
  const pages = useEditor((state) => state.scene.sheet?.pages ?? noPages);
  const activePageId = useEditor((state) => state.scene.sheet?.activePageId ?? "");
  const split = useEditor((state) => state.addSheetTableInstance);
  // Null until a sheet is picked; until then the split goes to the sheet in front.
  const [chosenId, setChosenId] = useState<Id | null>(null);
  // An older version is edited alone.
  const front = pages.find(({ id }) => id === activePageId);
  // With an older version in front, that page is the one choice, so a split can't reach into the
  // other sheets.
  const choices = front && !sheetVersions.isLatest(front) ? [front] : pages;
  // The pick counts only while its page is among the choices. If sheet B was picked and is then
  // deleted, the value falls back to the active page without a reset of the state, and it counts
  // again once Undo brings B back.
  const pageId = choices.some(({ id }) => id === chosenId) && chosenId ? chosenId : activePageId;
  const options = choices.map((page) => {
    const caption = sheetPageCaption(page);
    return {
      value: page.id,
      label: page.id === activePageId ? `This sheet (${caption})` : caption,
    };
  });
  return (
    <div className={styles.split}>
      <span>
        <TextButton id="sheetTableAddInstance" onClick={() => split(tableId, pageId)}>
          Split Table
        </TextButton>
        on
      </span>
      <Select
        id="sheetTableInstanceSheet"
        label="Instance sheet"
        value={pageId}
        options={options}
        onChange={setChosenId}
      />
      <HelpButton topic="sheets#instances" />
    </div>
  );
}

/**
 * One shared array, because a selector that made a new one at each call would seem to return a
 * changed state every time. It may stand below its use, as it is first read when the component
 * renders.
 */
const noPages: never[] = [];

// ── Cable schedule ───────────────────────────────────────────────────────────

function CableScheduleTableFields({ table, source }: { table: SheetTable; source: TableSource }) {
  const update = useEditor((state) => state.updateSheetTable);
  // Falls back to the schematic of the scene itself when no active one is recorded.
  const activePageId = useEditor(({ scene }) => scene.activeSchematicId ?? scene.schematic?.id);
  const context = { pages: source.schematicPages, activePageId: activePageId ?? null };
  const stored = readScheduleOptions(table.cableSchedule);

  // The initial draft is made once per mount. Later changes from outside arrive through the
  // comparison below.
  const [draft, setDraft] = useState(() => scheduleDraftFromOptions(stored, context.activePageId));
  const [error, setError] = useState<string | null>(null);
  // The table may change elsewhere, as by Undo: a draft that no longer fits gives way.
  const followed = JSON.stringify([stored, activePageId]);
  const [lastFollowed, setLastFollowed] = useState(followed);
  // Setting state during rendering makes React render again at once, before the form shows the
  // outdated draft. Storing the new text first is what ends the cycle: in the next pass both are
  // equal. The comparison is by text, so equal options in a new object don't count as a change. A
  // change made in this form passes through here too once it is stored.
  if (followed !== lastFollowed) {
    setLastFollowed(followed);
    setDraft(syncDraftWithOptions(draft, stored, context));
    setError(null);
  }

  // The draft takes the input even if it can't be stored, so the form shows what the user did.
  // Unticking the only chosen schematic, for example, leaves no box ticked and shows the error,
  // while the table keeps its one stored id. The next input that fits clears the error and is
  // stored.
  function change(next: CableScheduleDraft): void {
    setDraft(next);
    const result = scheduleOptionsFromDraft(next, context);
    setError("error" in result ? result.error : null);
    // Input that results in the options already stored causes no update, and so no step for Undo
    // that would change nothing.
    if ("options" in result && !isSameOptions(result.options, stored)) {
      update(table.id, { cableSchedule: result.options });
    }
  }

  return (
    <>
      <CableScheduleSettingsForm
        {...context}
        place="inspector"
        standards={source.standards}
        draft={draft}
        onChange={change}
      />
      {error && <FieldError>{error}</FieldError>}
      <EditCellsHint>
        Double-click a tinted cell on the table to change it where it lives: the device, its jack,
        the wire, or the schematic page. Type and Connector are built from other names and stay
        read-only. Double-click the title to rename the table.
      </EditCellsHint>
    </>
  );
}

// ── IP list ──────────────────────────────────────────────────────────────────

const ipListSortOptions = ipListColumns.map(({ id, header }) => ({ value: id, label: header }));

function IpListFields({ table }: { table: SheetTable }) {
  const update = useEditor((state) => state.updateSheetTable);
  const options = readIpListOptions(table.ipList);
  // Without a stored order the list is sorted by refId, ascending. The same column is handed to
  // storedTableSort as the default below.
  const { column, descending = false } = options.sort ?? { column: "refId" };
  // With a single column left, isLast is true for whichever column is asked about, as that one can
  // only be the column still shown.
  const shown = ipListColumnIds(options);
  // The patch is laid over the options read before, so a change of columns keeps the order and the
  // reverse. A patch whose sort is undefined replaces the former order, which brings back the
  // default.
  const change = (patch: IpListOptions) =>
    update(table.id, { ipList: readIpListOptions({ ...options, ...patch }) });
  return (
    <>
      <SettingsSection
        id="sheetIpListColumns"
        title="Columns"
        persistKey={sheetTableSectionKeys.columns}
        helpTopic="sheets#ip-list"
      >
        <ColumnChoices
          columns={ipListColumns.map(({ id, header }) => ({ id, label: header }))}
          shown={shown}
          isLast={() => shown.length === 1}
          onToggle={(id) => change({ columns: toggleIpListColumn(options, id) })}
        />
      </SettingsSection>
      <SortOrderControl
        id="sheetTableSort"
        helpTopic="sheets#sort"
        options={ipListSortOptions}
        column={column}
        descending={descending}
        onChange={(...order) => change({ sort: storedTableSort(...order, "refId") })}
      />
      <EditCellsHint>
        One row per device with a network jack. Double-click a cell to change that device, or the
        schematic page when the device is on one page. Double-click the title to rename the table.
      </EditCellsHint>
    </>
  );
}

// ── Sheet index ──────────────────────────────────────────────────────────────

function SheetIndexFields({
  table,
  source: { sheetPages },
}: {
  table: SheetTable;
  source: TableSource;
}) {
  const update = useEditor((state) => state.updateSheetTable);
  const { id: tableId, excludedSheetIds } = table;
  const { column, descending = false } = sheetIndexSort(table.sheetIndex);

  function toggle(pageId: Id): void {
    // What is stored are the sheets left out, not those listed. A sheet added later is in no such
    // list and so appears ticked without any change to the table.
    const excluded = toggleSheetExclusion(sheetPages, excludedSheetIds, pageId);
    update(tableId, { excludedSheetIds: excluded });
  }

  return (
    <>
      <SettingsSection
        id="sheetIndexSheets"
        title="Sheets"
        persistKey={sheetTableSectionKeys.sheets}
      >
        {sheetPages.map(({ id, sheetNumber, title = "" }) => (
          <CheckChoice
            key={id}
            checked={!excludedSheetIds?.includes(id)}
            label={`${sheetNumber} ${title}`.trim()}
            onChange={() => toggle(id)}
          >
            <strong>{sheetNumber}</strong> {title}
          </CheckChoice>
        ))}
      </SettingsSection>
      <SortOrderControl
        id="sheetTableSort"
        helpTopic="sheets#sort"
        options={sheetIndexSortOptions}
        column={column}
        descending={descending}
        onChange={(...order) => {
          // The spread passes the column and the direction on, followed by the default column
          // "order". If that leaves nothing to store, an empty object is written rather than a
          // sort of undefined.
          const sort = storedTableSort(...order, "order");
          update(tableId, { sheetIndex: sort ? { sort } : {} });
        }}
      />
      <EditCellsHint>
        Double-click a sheet number or the sheet title in a row to change that sheet. Double-click
        the title above the table to rename the table itself.
      </EditCellsHint>
    </>
  );
}

function EditCellsHint({ children }: { children: ReactNode }) {
  // The selector returns a boolean, so typing and drawing elsewhere render the hint again only
  // when the answer changes. The hint is left out while an older drawing is in front.
  const isOlder = useEditor(({ scene }) => olderDrawingInFront(scene) !== null);
  if (isOlder) return null;
  return (
    <p id="sheetTableEditCells" className={styles.hint}>
      {children} <HelpButton topic="sheets#edit-cells" />
    </p>
  );
}
