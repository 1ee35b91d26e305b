import {
  type PointerEvent,
  type ReactNode,
  type SyntheticEvent,
  useCallback,
  useRef,
  useState,
} from "react";
import type { Id } from "../../../foundations/model/scene";
import { afterClick } from "../../../foundations/views/canvas/dragThreshold";
import {
  leaveByKey,
  leaveByPress,
  shownInLine,
} from "../../../foundations/views/fields/propertyRows";
import { useClosingField } from "../../../foundations/views/fields/useClosingField";
import { DuplicateIpNote } from "../../../schematic/views/inspector/DuplicateIpNote";
import type { InlineEditTarget } from "../../model/tables/tableCells";
import type { SheetTableLayout } from "../../model/tables/tableLayout";
import styles from "./SheetTables.module.css";

/** Typing into the cells of a table. What is typed goes to the device, wire or sheet behind a cell. */
export interface CellEdits {
  /** `shown` is what the cell showed before. */
  onCellCommit: (target: InlineEditTarget, text: string, shown: string) => void;
  onTitleCommit: (text: string) => void;
}

/** A place in the table: rows may come, go and change places while it is open. */
export interface OpenCell {
  rowId: Id;
  /** Index of the column */
  column: number;
}

const DOUBLE_CLICK_MS = 400;

/**
 * The place that a double click has opened. Its presses go to the table too: each may be one that
 * drags it.
 */
export function useDoubleClicked<Place>() {
  const [place, setPlace] = useState<Place | null>(null);
  const lastPress = useRef<{ key: string; at: number } | null>(null);

  const press = useCallback((event: PointerEvent, pressed: Place) => {
    if (event.button !== 0) return;
    const key = JSON.stringify(pressed);
    const last = lastPress.current;
    const isSecond = last?.key === key && event.timeStamp - last.at <= DOUBLE_CLICK_MS;
    lastPress.current = isSecond ? null : { key, at: event.timeStamp };
    if (isSecond) afterClick(event, () => setPlace(() => pressed));
  }, []);
  const close = useCallback(() => setPlace(null), []);
  return { place, press, close };
}

/** Nothing when the cell is gone, or can only be read by now. */
export function CellEditor({
  layout: { columns, rows, font, padX, headerH, rowH },
  cell,
  onCommit,
  onClose,
}: {
  layout: SheetTableLayout;
  cell: OpenCell;
  onCommit: CellEdits["onCellCommit"];
  onClose: () => void;
}) {
  const place = rows.findIndex(({ id }) => id === cell.rowId);
  const row = rows[place];
  const column = columns[cell.column];
  const target = row?.edits[cell.column];
  const [typed, setTyped] = useState<string | null>(null);
  if (!row || !column || !target) return null;

  const shown = row.cells[cell.column] ?? "";
  const y = headerH + rowH * place;
  return (
    <CellInput
      box={{ x: column.x, y, width: Math.max(column.width, MIN_LETTERS * font), height: rowH }}
      font={font}
      padX={padX}
      label="Table cell"
      text={shown}
      onType={setTyped}
      onCommit={(text) => onCommit(target, text, shown)}
      onClose={onClose}
    >
      {target.kind === "device" && target.field === "ipAddress" && (
        <DuplicateIpNote
          deviceId={target.deviceId}
          typed={typed ?? shown}
          place={{ x: column.x, y: y + rowH, width: column.width }}
        />
      )}
    </CellInput>
  );
}

/** The least width of the field, in sizes of its text */
const MIN_LETTERS = 10;

export function TitleEditor({
  layout: { title, font, titleH, width },
  onCommit,
  onClose,
}: {
  layout: SheetTableLayout;
  onCommit: CellEdits["onTitleCommit"];
  onClose: () => void;
}) {
  return (
    <CellInput
      box={{ x: 0, y: 0, width, height: titleH }}
      font={font}
      padX={TITLE_PADDING}
      label="Table title"
      text={title}
      onCommit={onCommit}
      onClose={onClose}
    />
  );
}

const TITLE_PADDING = 4;

/** A text field in place of a drawn text. Enter and a press elsewhere keep what is typed. */
function CellInput({
  box,
  font,
  padX,
  label,
  text,
  onType,
  onCommit,
  onClose,
  children,
}: {
  box: { x: number; y: number; width: number; height: number };
  font: number;
  padX: number;
  label: string;
  text: string;
  onType?: (text: string) => void;
  /** Only for a text that differs from the shown one; typing may go on. */
  onCommit: (text: string) => void;
  onClose: () => void;
  /** Notes that belong to the field: a press on them does not leave it. */
  children?: ReactNode;
}) {
  const input = useRef<HTMLInputElement>(null);
  function store(): void {
    const typed = input.current?.value;
    if (typed !== undefined && typed !== shownInLine(text)) onCommit(typed);
  }
  const closing = useClosingField(input, {
    onLeave() {
      onClose();
      store();
    },
    onSave: store,
  });
  return (
    <g>
      <foreignObject {...box}>
        <input
          ref={input}
          data-table-cell-input=""
          className={styles.input}
          style={{ fontSize: font, padding: `0 ${Math.max(0, padX - 1)}px` }}
          aria-label={label}
          defaultValue={text}
          spellCheck={false}
          autoComplete="off"
          onPointerDown={stop}
          onDoubleClick={stop}
          onChange={(event) => onType?.(event.target.value)}
          onFocus={(event) => leaveByPress(event, event.currentTarget.closest("g"))}
          {...closing}
          onKeyDown={(event) => {
            event.stopPropagation();
            if (!event.nativeEvent.isComposing) leaveByKey(event, text);
          }}
        />
      </foreignObject>
      {children}
    </g>
  );
}

/** The drawing under the field must not take what is meant for it. */
function stop(event: SyntheticEvent): void {
  event.stopPropagation();
}
