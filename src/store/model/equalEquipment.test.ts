import { beforeEach, expect, test } from "vitest";
import { editorStore } from "../editorStore";

const store = editorStore.getState;
const devices = () => store().scene.schematic?.devices ?? [];
const addToWall = (partId: string) => {
  store().setActiveView("elevation");
  return store().addComponentFromPart(partId) ?? "";
};

beforeEach(() => store().newProject());

test.each([
  ["samsung-qb55c", false],
  ["samsung-qb75c", true],
])(
  "a display that became another model on the wall is the %s of the schematic: %s",
  (id, isOne) => {
    const onWall = addToWall("samsung-qb55c");
    store().updateComponent(onWall, { model: "QB75C" });
    store().setActiveView("schematic");
    store().addSchematicDevice(id);
    expect(devices()[0]?.elevationComponentId).toBe(isOne ? onWall : undefined);
  },
);

test.each([
  ["samsung-qb55c", false],
  ["samsung-qb75c", true],
])("a device that became another model is the %s of the wall: %s", (partId, isOne) => {
  const id = store().addSchematicDevice("samsung-qb55c") ?? "";
  store().updateSchematicDevice(id, { partNumber: "QB75C" });
  const onWall = addToWall(partId);
  expect(devices()[0]?.elevationComponentId).toBe(isOne ? onWall : undefined);
});
