// @vitest-environment happy-dom
import { act } from "react";
import { beforeEach, expect, test } from "vitest";
import { control, mount, passThrough, press } from "../../../../tests/fixtures/mount";
import { editorStore, useEditor } from "../../../store/editorStore";
import { TableFields } from "./TableFields";

const store = editorStore.getState;
/**
 * Reads the store at the moment of the call, so a test sees the state after its last action. A
 * project without a sheet gives an empty list.
 */
const tables = () => store().scene.sheet?.pages.flatMap((page) => page.tables) ?? [];

function SelectedTable() {
  const id = useEditor((state) => state.selectedSheetTableId);
  // The result goes unused. The subscription renders the form again when a table changes while the
  // same one stays selected, because tables() reads the store without a hook.
  useEditor((state) => state.scene);
  const table = tables().find((entry) => entry.id === id);
  return table && <TableFields table={table} />;
}

const shownRows = () => document.getElementById("sheetTableInstanceInfo")?.textContent;

beforeEach(() => {
  store().newProject();
  store().setPaneView(0, "sheet");
});

test("all but the last place of a table have rows of their own", () => {
  // The project starts with one page, so four more make the five rows counted below.
  for (let page = 1; page < 5; page++) store().addSheetPage();
  const first = store().addSheetTable({ x: 1, y: 1 });
  mount(<SelectedTable />);
  expect(shownRows()).toBe("1–5 of 5");
  expect(control<HTMLInputElement>("Rows").disabled).toBe(true);

  press("Split Table");
  // The split selects the new instance. The first one keeps 3 rows, which leaves 2 of the 5 here.
  expect(shownRows()).toBe("4–5 of 5");
  act(() => store().selectSheetTable(first));
  passThrough("Rows", "");
  expect(shownRows()).toBe("1–3 of 5");
  // 9 is more than there is, so this instance takes all 5 rows and the next one is left with none.
  passThrough("Rows", "9");
  expect(shownRows()).toBe("1–5 of 5");
  act(() => store().selectSheetTable(tables()[1]?.id ?? ""));
  expect(shownRows()).toBe("none of 5");
});

test("settings that can't be are told and not stored; Undo brings the form back", () => {
  const id = store().addSheetTable({ x: 1, y: 1 });
  store().updateSheetTable(id, { type: "cableSchedule" });
  mount(<SelectedTable />);
  const stored = () => tables()[0]?.cableSchedule;
  const check = (text: string) => {
    const labels = [...document.querySelectorAll("label")];
    act(() => labels.find(({ textContent }) => textContent === text)?.click());
  };
  check("Include portable cables");
  expect(stored()?.includePortable).toBe(false);
  check("Choose pages");
  check("Schematic 1");
  expect(document.querySelector('[role="alert"]')?.textContent).toBe(
    "Choose at least one schematic.",
  );
  expect(stored()?.schematicDocumentIds).toHaveLength(1);

  // Two steps are enough, one for the chosen pages and one for the portable cables: the refused
  // choice was not stored, so it left nothing to undo.
  act(() => store().undo());
  act(() => store().undo());
  expect(document.querySelector('[role="alert"]')).toBeNull();
  expect(stored()?.includePortable).toBeUndefined();
  expect(
    document.querySelector<HTMLInputElement>("input[type=radio]:checked")?.parentElement,
  ).toHaveProperty("textContent", "All schematics");
});
