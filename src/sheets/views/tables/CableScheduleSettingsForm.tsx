/*
 * Renders the choices of a cable schedule, in a dialog or in the inspector. The caller owns the
 * draft: a control copies the current one, replaces its own fields and passes the result to
 * onChange. The choice of schematics affects the sections after it, because draftPageIds turns it
 * into page ids, and these determine the links, devices and page column on offer. The place
 * changes element ids, folding and help topics, but not how the draft is edited.
 */
import type { SchematicStandards } from "../../../foundations/model/scene";
import { WireTypePicker } from "../../../schematic/views/signals/WireTypePicker";
import { linksOfDocuments } from "../../model/schedule/buildSchedule";
import {
  coversSeveralPages,
  type ScheduleColumnId,
  scheduleColumnSet,
  scheduleColumns,
} from "../../model/schedule/scheduleColumns";
import {
  type CableScheduleDraft,
  draftPageIds,
  hasDevicesOfOneName,
  type ScheduleContext,
  scheduleDeviceChoices,
  scheduleSortOptions,
  sheetTableSectionKeys,
} from "../../model/schedule/scheduleDraft";
import { toggleColumn } from "../../model/tables/tableChoices";
import {
  CheckboxPickList,
  CheckChoice,
  ColumnChoices,
  RadioChoice,
  ScrollingList,
  SettingsSection,
  SortOrderControl,
} from "./schedulePickers";
import styles from "./schedulePickers.module.css";

interface FormProps extends ScheduleContext {
  standards: SchematicStandards;
  /**
   * Has to be the current draft. The handlers spread this value, so a stale one would bring back
   * older choices along with the newly changed field.
   */
  draft: CableScheduleDraft;
  /** Receives the whole new draft. */
  onChange: (draft: CableScheduleDraft) => void;
  /** In the inspector the sections fold. */
  place: "dialog" | "inspector";
}

/** What a cable schedule lists, and how. */
export function CableScheduleSettingsForm(props: FormProps) {
  const { draft, onChange, place } = props;
  // Element ids differ by place, so that the dialog and the inspector can be in the document
  // together without sharing one.
  const isInspector = place === "inspector";
  return (
    <div className={isInspector ? undefined : styles.form}>
      <SchematicsSection {...props} />
      <WireTypesSection {...props} />
      <ColumnsSection {...props} />
      <SortOrderControl
        id={isInspector ? "sheetTableSort" : "cableScheduleSort"}
        options={scheduleSortOptions}
        column={draft.sortBy}
        descending={draft.sortDescending}
        onChange={(sortBy, sortDescending) => onChange({ ...draft, sortBy, sortDescending })}
      />
    </div>
  );
}

const scopes = [
  { value: "page", label: "This page" },
  { value: "all", label: "All schematics" },
  { value: "pick", label: "Choose pages" },
] as const;

function SchematicsSection({ pages, activePageId, draft, onChange, place }: FormProps) {
  // The radio name differs by place as well as the ids. Browsers treat radio buttons of one name
  // as one group, so with a shared name a choice in the dialog could clear the one in the
  // inspector.
  const isInspector = place === "inspector";
  const { scope, picked } = draft;
  // These ids also decide whether grouping by page is offered, which needs several pages.
  const pageIds = draftPageIds(draft, { pages, activePageId });
  // Holds a page just when there is more than one and the active one is among them. The first
  // choice then reads, for a page named Stage, "This page (Stage)"; otherwise the label stands
  // alone.
  const activePage = pages.length > 1 && pages.find(({ id }) => id === activePageId);

  function togglePage(toggledId: string): void {
    const ids = pages.map(({ id }) => id);
    // Keeps an id when exactly one of two things holds: it was picked, or it is the toggled one.
    // For pages a, b, c with a and c picked, toggling b gives a, b, c, and toggling a gives c.
    // Starting from the pages keeps the picks in page order and drops ids that no longer have a
    // page.
    const next = ids.filter((id) => picked.includes(id) !== (id === toggledId));
    onChange({ ...draft, picked: next });
  }

  return (
    <SettingsSection
      id={isInspector ? "sheetTableSchematics" : undefined}
      title="Schematics"
      persistKey={isInspector ? sheetTableSectionKeys.schematics : undefined}
    >
      {scopes.map(({ value, label }) => (
        <RadioChoice
          key={value}
          name={isInspector ? "cableScheduleTableScope" : "cableScheduleScope"}
          label={value === "page" && activePage ? `${label} (${activePage.name})` : label}
          checked={scope === value}
          onChoose={() => onChange({ ...draft, scope: value })}
        />
      ))}
      {scope === "pick" && (
        <ScrollingList>
          {pages.length === 0 && "This project has no schematics."}
          {pages.map(({ id, name }) => (
            <CheckChoice key={id} checked={picked.includes(id)} onChange={() => togglePage(id)}>
              {name}
            </CheckChoice>
          ))}
        </ScrollingList>
      )}
      {coversSeveralPages(pageIds, pages) && (
        <CheckChoice
          checked={draft.groupByPage}
          onChange={(groupByPage) => onChange({ ...draft, groupByPage })}
        >
          Group by page
        </CheckChoice>
      )}
    </SettingsSection>
  );
}

/**
 * Switching the device filter on or off sets fromIds and toIds to null in the same draft. Picks
 * therefore do not linger while their lists are hidden, and the filter starts afresh when it is
 * switched on again.
 */
function WireTypesSection(props: FormProps) {
  const { pages, standards, draft, onChange, place } = props;
  const isInspector = place === "inspector";
  // Limits both the wire types and the two device lists to the chosen pages.
  const pageIds = draftPageIds(draft, props);
  return (
    <SettingsSection
      id={isInspector ? "sheetTableWireTypes" : undefined}
      title="Wire types"
      persistKey={isInspector ? sheetTableSectionKeys.wireTypes : undefined}
    >
      <ScrollingList>
        <WireTypePicker
          presentation="menu"
          standards={standards}
          links={linksOfDocuments(pages, pageIds)}
          value={draft.formats}
          onChange={(formats) => onChange({ ...draft, formats })}
        />
      </ScrollingList>
      <CheckChoice
        checked={draft.includePortable}
        onChange={(includePortable) => onChange({ ...draft, includePortable })}
      >
        Include portable cables
      </CheckChoice>
      <CheckChoice
        checked={draft.keepCombinedTogether}
        onChange={(keepCombinedTogether) => onChange({ ...draft, keepCombinedTogether })}
      >
        Keep combined wires together
      </CheckChoice>
      <CheckChoice
        checked={draft.filterDevices}
        onChange={(filterDevices) =>
          onChange({ ...draft, filterDevices, fromIds: null, toIds: null })
        }
      >
        Filter by device
      </CheckChoice>
      {draft.filterDevices && (
        <div className={styles.pair}>
          <CheckboxPickList
            title="Source"
            choices={scheduleDeviceChoices(pages, pageIds, "from")}
            picked={draft.fromIds}
            onPick={(fromIds) => onChange({ ...draft, fromIds })}
          />
          <CheckboxPickList
            title="Destination"
            choices={scheduleDeviceChoices(pages, pageIds, "to")}
            picked={draft.toIds}
            onPick={(toIds) => onChange({ ...draft, toIds })}
          />
        </div>
      )}
    </SettingsSection>
  );
}

/**
 * isLast marks the one column that is left besides the page. With "page" and "fromRefId" shown it
 * is true for "fromRefId" and false for "page"; once "toRefId" is shown too, it is false for all
 * three.
 */
function ColumnsSection(props: FormProps) {
  const { pages, draft, onChange, place } = props;
  const isInspector = place === "inspector";
  const pageIds = draftPageIds(draft, props);
  // Without several pages the page column is taken off the choices but not out of `shown`, so a
  // draft that has it shows it as chosen again when more pages are covered.
  const hasSeveralPages = coversSeveralPages(pageIds, pages);
  // Null in the draft stands for the default columns, so they need not be copied into it.
  const shown = draft.columns ?? scheduleColumnSet.defaults;
  // A wire has a device at each end, so one ID column alone does not silence the note about equal
  // names.
  const showsDeviceIds = shown.includes("fromRefId") && shown.includes("toRefId");
  // The page alone says nothing of a wire.
  const isLast = (column: ScheduleColumnId) =>
    column !== "page" && shown.every((id) => id === column || id === "page");
  return (
    <SettingsSection
      id={isInspector ? "sheetCableScheduleColumns" : "cableScheduleColumns"}
      title="Columns"
      persistKey={isInspector ? sheetTableSectionKeys.columns : undefined}
      helpTopic={isInspector ? "sheets#columns" : "export#columns"}
    >
      <ColumnChoices
        columns={scheduleColumns.filter(({ id }) => id !== "page" || hasSeveralPages)}
        shown={shown}
        isLast={isLast}
        onToggle={(column) => {
          // If toggleColumn gives nothing, null is stored, which reads as the defaults at the next
          // render.
          const columns = toggleColumn(scheduleColumnSet, shown, column) ?? null;
          onChange({ ...draft, columns });
        }}
      />
      {!showsDeviceIds && hasDevicesOfOneName(pages, pageIds) && (
        <p className={styles.note}>
          Some devices have the same name. From Device ID and To Device ID tell them apart.
        </p>
      )}
    </SettingsSection>
  );
}
