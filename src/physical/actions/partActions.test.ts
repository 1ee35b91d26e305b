import { beforeEach, expect, test } from "vitest";
import { editorStore } from "../../store/editorStore";

const store = editorStore.getState;
const devices = () => store().scene.schematic?.devices ?? [];
const productId = "qsys-core-8-flex";

beforeEach(() => {
  store().newProject();
  store().addSchematicDevice(productId);
});

test.each([
  ["elevation", "elevationComponentId"],
  ["plan", "planComponentId"],
] as const)("equipment put on the %s is the one device of the schematic", (view, link) => {
  store().setActiveView(view);
  const first = store().addComponentFromPartAt(productId, { view, u: 40, v: 60 });
  expect(devices()[0]?.[link]).toBe(first);
  store().addComponentFromPartAt(productId, { view, u: 80, v: 60 });
  expect(devices()[0]?.[link]).toBe(first);
});

test("a device that is put on the schematic is the equipment that hangs on the wall already", () => {
  store().setActiveView("elevation");
  const place = { view: "elevation", u: 40, v: 60 } as const;
  const screen = store().addComponentFromPartAt("samsung-qb65c", place);
  store().addSchematicDevice("samsung-qb65c");
  expect(devices()[1]?.elevationComponentId).toBe(screen);
  store().addSchematicDevice("samsung-qb65c");
  expect(devices()[2]?.elevationComponentId).toBeUndefined();
});

test("equipment that stands for one of two devices is left for the user to say", () => {
  store().addSchematicDevice(productId);
  store().setActiveView("elevation");
  store().addComponentFromPartAt(productId, { view: "elevation", u: 40, v: 60 });
  expect(devices().map((device) => device.elevationComponentId)).toEqual([undefined, undefined]);
});

test("equipment dropped into a rack is the device of the schematic, and keeps its height there", () => {
  store().setActiveView("elevation");
  const rackId = store().addComponentFromPart("ma-bgr-series");
  const place = { view: "elevation", u: 0, v: 20 } as const;
  const panel = store().addComponentFromPartAt(productId, place) ?? "";
  expect(devices()[0]).toMatchObject({ elevationComponentId: panel, assignedRackId: rackId });
  store().setRackItemRuCount(panel, 3);
  expect(devices()[0]?.ruCount).toBe(3);
});
