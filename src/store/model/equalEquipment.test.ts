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

test("what hangs on another wall is that of the page that the user names, from the first item on", () => {
  const parts = ["samsung-qb65c", "samsung-qb55c"];
  const ids = parts.map((part) => store().addSchematicDevice(part) ?? "");
  store().placeSchematicOnElevation(ids[0] ?? "");
  store().addWallElevation({ name: "Rear" });
  const display = addToWall("samsung-qb55c");
  expect(devices()[1]?.elevationComponentId).toBeUndefined();
  store().placeComponentOnSchematic(display);
  expect(devices().map(({ elevationComponentId }) => elevationComponentId)).toEqual([
    `elev-${ids[0]}`,
    display,
  ]);
});
