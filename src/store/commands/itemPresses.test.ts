import { beforeEach, expect, test } from "vitest";
import type { Id } from "../../foundations/model/scene";
import { editorStore } from "../editorStore";
import { surfaceSelection } from "../model/selection";
import type { Surface } from "../model/surfaceItems";
import { pressItem } from "./itemPresses";

const store = editorStore.getState;
const box = { type: "rect", x: 1, y: 1, w: 30, h: 30 } as const;
const elevationBox = { ...box, view: "elevation" } as const;

beforeEach(() => store().newProject("Hall"));

/** Three marks on a surface in front. */
const surfaces: [Surface, () => (Id | null)[]][] = [
  ["model", () => marks("elevation", () => store().addWorkspaceAnnotation(elevationBox))],
  ["schematic", () => marks("schematic", () => store().addSchematicAnnotation(box))],
  ["sheet", () => marks("sheet", () => store().addSheetAnnotation(box))],
  [
    "plate",
    () => {
      const plateId = store().createWallplate(false);
      return marks("plate", () => store().addWallplateAnnotation(plateId, box));
    },
  ],
];
function marks(view: "elevation" | "schematic" | "sheet" | "plate", add: () => Id | null) {
  store().setActiveView(view);
  return [add(), add(), add()];
}

test.each(surfaces)("presses select alike: %s", (surface, addMarks) => {
  const [a = "", b = "", c = ""] = addMarks().flatMap((id) => id ?? []);
  const selected = () => surfaceSelection(store(), surface).toSorted();
  const press = (id: Id, { shiftKey = false, detail = 1, opens = false } = {}) => {
    const place = { timeStamp: 0, clientX: 0, clientY: 0, metaKey: false, ctrlKey: false };
    return pressItem(surface, id, { ...place, detail, shiftKey }, { opens });
  };
  expect(press(a)).toEqual({ held: [a], isSecond: false });
  expect(press(b, { shiftKey: true }).held).toEqual([]);
  expect(selected()).toEqual([a, b].toSorted());
  // One of several selected items holds them all, any other only itself.
  expect(press(a).held.toSorted()).toEqual([a, b].toSorted());
  store().groupSelection();
  expect(press(c).held).toEqual([c]);
  expect(press(b).held.toSorted()).toEqual([a, b].toSorted());

  // Of a group, a second press takes one member out; only the next one opens it.
  expect(press(b, { detail: 2, opens: true })).toEqual({ held: [b], isSecond: false });
  expect(press(b, { detail: 2, opens: true })).toEqual({ held: [], isSecond: true });
  expect(selected()).toEqual([b]);
});
