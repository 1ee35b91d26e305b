import { beforeEach, expect, test } from "vitest";
import type { Id } from "../../foundations/model/scene";
import { editorStore } from "../editorStore";
import { surfaceSelection } from "../model/selection";
import type { Surface } from "../model/surfaceItems";
import { pressMark } from "./itemPresses";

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
  const opened: Id[] = [];
  const press = (id: Id, { shiftKey = false, detail = 1, hasTool = false } = {}) => {
    const place = { timeStamp: 0, clientX: 0, clientY: 0, metaKey: false, ctrlKey: false };
    const text = { id, annotationType: "text" } as const;
    const editing = { hasTool, onEdit: (textId: Id) => void opened.push(textId) };
    return pressMark(surface, text, { ...place, detail, shiftKey }, editing);
  };
  expect(press(a)).toEqual({ held: [a], isSecond: false });
  expect(press(b, { shiftKey: true }).held).toEqual([]);
  expect(selected()).toEqual([a, b].toSorted());
  // One of several selected items holds them all, any other only itself. A click means it alone.
  const taken = press(a);
  expect(taken.held.toSorted()).toEqual([a, b].toSorted());
  taken.click?.();
  expect(selected()).toEqual([a]);
  press(b, { shiftKey: true });
  store().groupSelection();
  expect(press(c).held).toEqual([c]);
  expect(press(b).held.toSorted()).toEqual([a, b].toSorted());

  // Of a group, a second press takes one member out; only the next one opens it, unless it drags it.
  expect(press(b, { detail: 2 })).toEqual({ held: [b], isSecond: false });
  const second = press(b, { detail: 2 });
  expect([...second.held, ...opened]).toEqual([b]);
  second.click?.();
  expect([...opened, ...selected()]).toEqual([b, b]);
  // The text tool opens it at once.
  expect(press(a, { hasTool: true }).held).toEqual([]);
  expect(opened).toEqual([b, a]);
});
