// @vitest-environment happy-dom
import { act } from "react";
import { expect, test, vi } from "vitest";
import { control, mount, pressKey, typeText } from "../../../../tests/fixtures/mount";
import { builtInStandards } from "../../../signals/model/standards/defaultStandards";
import { createSheetPage } from "../../model/sheetPages";
import { layoutSheetTable } from "../../model/tables/tableLayout";
import { SheetTableDrawing } from "./SheetTables";

const noSchematic = { schematicPages: [], standards: builtInStandards };
/**
 * The fixed id lets the expected commit target below name the page.
 */
const page = { ...createSheetPage("AV100", [], "Plan"), id: "page" };

function showTable(title = "Plan") {
  const edits = { onCellCommit: vi.fn(), onTitleCommit: vi.fn(), onPress: vi.fn() };
  const source = { ...noSchematic, sheetPages: [{ ...page, title }] };
  const layout = layoutSheetTable({ table: { id: "t", x: 0, y: 0 } }, source);
  mount(
    <svg aria-label="Sheet">
      <SheetTableDrawing layout={layout} {...edits} />
    </svg>,
  );
  return edits;
}

/** Clicks on a text of the one row. */
function clickText(column: "title" | "sheetNumber", timeStamp: number): void {
  const target = document.querySelector(`[data-table-cell-editable="${column}"]`);
  const [press, release] = ["pointerdown", "pointerup"].map(
    (type) => new PointerEvent(type, { bubbles: true, button: 0 }),
  );
  // An event's timeStamp is read-only, so an own property is laid over it. This sets the gap
  // between presses exactly, without waiting; the release keeps its real time.
  Object.defineProperty(press, "timeStamp", { value: timeStamp });
  // `void` makes the callback return undefined, so act treats it as synchronous.
  for (const event of [press, release]) act(() => void (event && target?.dispatchEvent(event)));
}

const field = () => document.querySelector("input");

test("a cell opens at a double click, and gives on what is typed", () => {
  const { onCellCommit, onPress } = showTable();
  clickText("sheetNumber", 1000);
  clickText("title", 1100);
  // This must not open the cell: the press at 1100 followed one on another cell, and this one
  // comes 401 ms after it. The press at 1900 is 399 ms later still and does open it.
  clickText("title", 1501);
  expect(field()).toBeNull();
  clickText("title", 1900);
  // The table's own handler hears all four presses, including the one that opens the cell.
  expect(onPress).toHaveBeenCalledTimes(4);

  typeText(control("Table cell"), "Ground floor");
  act(() => control("Table cell").focus());
  pressKey(control("Table cell"), "Enter");
  const target = { kind: "sheetPage", pageId: "page", field: "title" };
  // One commit, with the target, the new text and the text before it.
  expect(onCellCommit.mock.calls).toEqual([[target, "Ground floor", "Plan"]]);
  expect(field()).toBeNull();
});

test("Escape leaves the cell as it was", () => {
  const { onCellCommit } = showTable();
  clickText("sheetNumber", 0);
  // A gap of exactly 400 ms still counts as a double click, which together with the 401 ms above
  // pins the limit.
  clickText("sheetNumber", 400);
  act(() => control("Table cell").focus());
  typeText(control("Table cell"), "X");
  pressKey(control("Table cell"), "Escape");
  expect(field()).toBeNull();
  expect(onCellCommit).not.toHaveBeenCalled();
});

test("texts too small to read are lines on screen, and texts on paper", () => {
  const source = { ...noSchematic, sheetPages: [page] };
  // The 0.1 gives a layout whose texts are too small to read on screen. Both drawings use this one
  // layout, so the handler alone makes the difference between them.
  const layout = layoutSheetTable({ table: { id: "t", x: 0, y: 0 } }, source, 0.1);
  const rowText = () => document.querySelector("[data-sheet-index-row]")?.textContent;
  const { redraw } = mount(
    <svg aria-label="Sheet">
      <SheetTableDrawing layout={layout} onCellCommit={vi.fn()} />
    </svg>,
  );
  // With a cell handler the row is drawn for the screen, without text.
  expect(rowText()).toBe("");
  redraw(
    <svg aria-label="Sheet">
      <SheetTableDrawing layout={layout} />
    </svg>,
  );
  // Without handlers the same row has its texts; textContent joins number and title without a
  // space.
  expect(rowText()).toBe("AV100Plan");
});
