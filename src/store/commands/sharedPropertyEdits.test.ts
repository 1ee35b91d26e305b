import { beforeEach, expect, test } from "vitest";
import { jack, roleDevice, sceneWithDevices } from "../../../tests/fixtures/schematicPage";
import {
  colorPartValue,
  mergeSharedFields,
  type PropertyTarget,
  scaleChoiceValue,
} from "../../foundations/model/editing/propertyFields";
import { annotationTarget } from "../../foundations/model/markup/markupFields";
import { physicalItemTarget } from "../../physical/model/components/componentFields";
import { schematicLinkTarget } from "../../schematic/model/devices/schematicFields";
import { sheetViewportTarget } from "../../sheets/model/sheetFields";
import {
  viewportContentBounds,
  viewportFrameSize,
} from "../../sheets/model/viewports/viewportContent";
import { editorStore } from "../editorStore";
import { activeComponents } from "../model/activeDrawing";
import { applySharedFieldEdit, nudgeSharedField } from "./sharedPropertyEdits";

const store = editorStore.getState;

/** Each edit is made once, and must be one undo step. */
function expectOneStep(edit: () => void): void {
  const steps = store().past.length;
  edit();
  expect(store().past).toHaveLength(steps + 1);
}

beforeEach(() => store().newProject("Hall"));

test("stepping a mixed length starts from what each wire has", () => {
  const scene = sceneWithDevices(roleDevice("S", "source"), roleDevice("D", "display"));
  store().loadScene(scene);
  const ids = ["p1", "p2"].map((port) => store().linkSchematicToPort("S", jack("D", port), true));
  const links = () => store().scene.schematic?.links ?? [];
  expect(ids).not.toContain(null);
  store().setSchematicLinkLength(ids[0] ?? "", 10);
  const targets = () => links().map((link) => schematicLinkTarget(link, store().scene));
  expectOneStep(() => nudgeSharedField(targets(), { key: "lengthFt", delta: 1 }));
  expect(links().map(({ lengthFt }) => lengthFt)).toEqual([11, 1]);
  nudgeSharedField(targets(), { key: "lengthFt", delta: -1 });
  expect(links().map(({ lengthFt }) => lengthFt)).toEqual([10, undefined]);
});

test("components turn on from where they are", () => {
  store().setActiveView("plan");
  const ids = [180, 90].map((degrees) => {
    const id = store().addBlankComponent();
    store().setComponentRotation(id, degrees);
    return id;
  });
  const components = () => activeComponents(store().scene).filter(({ id }) => ids.includes(id));
  const targets = components().map((component) => physicalItemTarget(component, store().scene));
  expectOneStep(() => nudgeSharedField(targets, { key: "planRotation", delta: 0.1 }));
  const [first, second] = components().map(({ rotationDeg }) => rotationDeg);
  expect(first).toBeCloseTo(-179.9);
  expect(second).toBeCloseTo(90.1);
});

test("a box and a viewport get one colour in one step, each under its own name", () => {
  const viewportId = store().addSheetViewport("plan");
  const markId = store().addSheetAnnotation({ type: "rect", x: 1, y: 1, w: 2, h: 1 });
  const page = () => store().scene.sheet?.pages[0];
  const mark = () => page()?.annotations.find(({ id }) => id === markId);
  const viewport = () => page()?.viewports.find(({ id }) => id === viewportId);
  const targets: PropertyTarget[] = [
    ...[mark()].flatMap((item) => (item ? annotationTarget("sheet-mark", item) : [])),
    ...[viewport()].flatMap((item) => (item ? sheetViewportTarget(item) : [])),
  ];
  expectOneStep(() => applySharedFieldEdit(targets, { key: "fill", value: "#ff0000|0.5" }));
  expect(mark()).toMatchObject({ fill: "#ff0000", fillOpacity: 0.5, fillNone: false });
  expect(viewport()).toMatchObject({ fillColor: "#ff0000", fillAlpha: 0.5 });
});

test("an opacity for several notes leaves each its colour, and a colour its opacity", () => {
  const fills = [
    { fill: "#ff0000", fillOpacity: 0.3 },
    { fill: "#0000ff", fillOpacity: 0.6 },
  ];
  for (const props of fills) {
    const id = store().addSheetAnnotation({ type: "rect", x: 1, y: 1, w: 2, h: 1 });
    store().updateSheetAnnotation(id, props);
  }
  const marks = () => store().scene.sheet?.pages[0]?.annotations ?? [];
  const targets = () => marks().map((item) => annotationTarget("sheet-mark", item));
  const shared = () => mergeSharedFields(targets()).find(({ key }) => key === "fill")?.value;
  applySharedFieldEdit(targets(), { key: "fill", value: colorPartValue({ alpha: 0.5 }) });
  expect(marks()).toMatchObject(fills.map(({ fill }) => ({ fill, fillOpacity: 0.5 })));
  expect(shared()).toBe("|0.5");
  applySharedFieldEdit(targets(), { key: "fill", value: colorPartValue({ color: "#00ff00" }) });
  expect(shared()).toBe("#00ff00|0.5");
  applySharedFieldEdit(targets(), { key: "fill", value: colorPartValue({ alpha: 0 }) });
  applySharedFieldEdit(targets(), { key: "fill", value: colorPartValue({ color: "#0000ff" }) });
  expect(shared()).toBe("#0000ff|1");
});

test("frames round their whole drawings go on so when all of them get another scale", () => {
  store().addSheetViewport("elevation");
  store().addSheetViewport("section");
  const viewports = () => store().scene.sheet?.pages[0]?.viewports ?? [];
  const shownWidths = () =>
    viewports().map((item) => item.scale * viewportFrameSize(store().scene, item).width);
  const targets = viewports().map(sheetViewportTarget);
  const value = scaleChoiceValue(96, false);
  expectOneStep(() => applySharedFieldEdit(targets, { key: "drawingScale", value }));
  expect(viewports().map(({ scale }) => scale)).toEqual([96, 96]);
  const drawnWidths = viewports().map((item) => {
    const { minU, maxU } = viewportContentBounds(store().scene, item);
    return expect.closeTo(maxU - minU);
  });
  expect(shownWidths()).toEqual(drawnWidths);
});
