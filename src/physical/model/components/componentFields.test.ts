/*
 * Tests the fields that the panel offers for each kind of component together with the writes
 * behind them. A default display of 40 by 4 by 20 is varied by partial properties; field lists are
 * compared by label or key, and edits go through writeComponentField on a scene built around that
 * one component. Some tests write and then read through the target, which shows that both sides
 * use the same place.
 */
import { expect, test } from "vitest";
import { drawnScene } from "../../../../tests/fixtures/drawnScene";
import {
  type FieldValue,
  mergeSharedFields,
} from "../../../foundations/model/editing/propertyFields";
import type { SceneComponent } from "../../../foundations/model/scene";
import { physicalItemTarget, viewportItemTarget } from "./componentFields";
import { writeComponentField } from "./componentFieldWrites";

/**
 * The given properties come last and replace the defaults whole: a size must name all three sides.
 */
function component(props: Partial<SceneComponent> = {}): SceneComponent {
  return {
    ...{ id: "x", kind: "display", size: { w: 40, d: 4, h: 20 } },
    placement: { type: "absolute", pos: { x: 0, y: 2, z: 50 } },
    ...props,
  };
}

const sceneOf = (...components: SceneComponent[]) => drawnScene("plan", components);

const labelsOf = (item: SceneComponent) =>
  physicalItemTarget(item, sceneOf(item)).fields.map(({ label }) => label);

/**
 * Edits the component in place and returns the same object, so that edits in a row build on one
 * another.
 */
function edited(item: SceneComponent, key: string, value: FieldValue): SceneComponent {
  writeComponentField(item, sceneOf(item), { key, value });
  return item;
}

test("a rack item has only what its rack leaves open", () => {
  // Label, view switches and sides are missing, since commonFields is skipped for rack items.
  expect(labelsOf(component({ kind: "rackItem" }))).toEqual([
    "Manufacturer",
    "Part #",
    "Height (RU)",
  ]);
});

test("a rack offers the heights and depths of its series", () => {
  const sectional = component({ kind: "rack", rackSeries: "sr", ruCount: 40 });
  expect(labelsOf(sectional)).toContain("Center rack units (RU)");
  const floor = component({ kind: "rack", rackSeries: "bgr", ruCount: 41 });
  // Its sides are those of the model.
  expect(labelsOf(floor)).not.toContain("Height");
  // The depth among the common fields is left out for a rack with a known series. The one that
  // remains is the choice of made depths.
  expect(labelsOf(floor).filter((label) => label === "Depth")).toHaveLength(1);
  const depth = physicalItemTarget(floor, sceneOf(floor)).fields.find(
    ({ key }) => key === "rackDepth",
  );
  // The default depth of 4 is none of those offered, so the list isn't dropped as a choice without
  // alternatives.
  expect(depth?.control).toMatchObject({
    options: [{ value: "27" }, { value: "32" }, { value: "38" }],
  });
});

test("a rack and a display share no bottom height, a gang box and a display no size of text", () => {
  const targets = [component(), component({ kind: "rack" })].map((item) =>
    physicalItemTarget(item, sceneOf(item)),
  );
  // Both kinds show the label "Bottom", but under the keys showBottomDim and rackBottom, and
  // fields merge by key. The text size has one key for both.
  const shared = mergeSharedFields(targets).map(({ label }) => label);
  expect(shared).not.toContain("Bottom");
  expect(shared).toContain("Text size");
});

test("a measurement can't lose its line", () => {
  const measure = component({
    kind: "annotation",
    annotation: { annotationType: "polyline", measure: { kind: "length" } },
  });
  const target = physicalItemTarget(measure, sceneOf(measure));
  const style = target.fields.find(({ key }) => key === "strokeStyle")?.control;
  expect(style?.kind === "select" && style.options.map(({ value }) => value)).not.toContain("none");
  // The annotation sets no width, so this is the default after rounding to whole steps.
  expect(target.read("strokeWidth")).toBe(1);
});

test("a viewport of a plan has no dimensions to show", () => {
  const keys = (view: "plan" | "section") =>
    viewportItemTarget(component(), view).fields.map(({ key }) => key);
  // A display has dimensions to toggle, yet the plan offers only the two fields about showing it
  // and its label.
  expect(keys("plan")).toEqual(["vpShow", "vpLabel"]);
  expect(keys("section")).toContain("vp:showBottomDim");
});

test("another model keeps the name that the drawing shows", () => {
  const item = component({ make: "Sharp", model: "PN-M982" });
  // The component has no label at first. The first edit fixes the old make and model as its label,
  // and the second finds that label and leaves it.
  expect(edited(item, "model", "PN-1")).toMatchObject({ model: "PN-1", label: "Sharp PN-M982" });
  expect(edited(item, "model", "PN-12")).toMatchObject({ label: "Sharp PN-M982" });
});

// Each row starts from a fresh default display, and only the properties named are compared. 540
// degrees come down to 180, the portrait turn swaps 40 and 20, and a null width leaves the size
// alone.
test.each<[key: string, value: FieldValue, result: Partial<SceneComponent>]>([
  ["model", " QB75C ", { model: "QB75C" }],
  ["sizeW", 30, { size: { w: 30, d: 4, h: 20 } }],
  ["planRotation", 540, { rotationDeg: 180 }],
  ["portrait", true, { portrait: true, size: { w: 20, d: 4, h: 40 } }],
  ["surface", false, { mounting: "recessed" }],
  ["showOnElevation", false, { showOnElevation: false, showOnSection: true }],
  ["sizeW", null, { size: { w: 40, d: 4, h: 20 } }],
])("%s = %s", (key, value, result) => {
  expect(edited(component(), key, value)).toMatchObject(result);
});

test("a text written into markup is also the name of its component", () => {
  const note = component({ kind: "annotation", annotation: { annotationType: "text" } });
  edited(note, "text", "North");
  edited(note, "textSize", 14);
  expect(note).toMatchObject({ label: "North", textSize: 14, annotation: { text: "North" } });
  // The size of the text is written to the component before the markup branch is reached, so the
  // annotation must not get a copy. Reading finds it on the component.
  expect(note.annotation).not.toHaveProperty("textSize");
  expect(physicalItemTarget(note, sceneOf(note)).read("textSize")).toBe(14);
});

test("a taller rack stays on its floor, and its items follow", () => {
  const rack = component({
    ...{ id: "rack", kind: "rack", rackSeries: "bgr", ruCount: 25 },
    size: { w: 23, d: 27, h: 47.875 },
    placement: { type: "absolute", pos: { x: 0, y: 13.5, z: 23.9375 } },
  });
  writeComponentField(rack, sceneOf(rack), { key: "rackRu", value: "41" });
  // The centre was at half the height, 23.9375 of 47.875, so the foot is at 0. Sixteen more units
  // of 1.75 inches make 75.875, and half of that is the new centre: the foot hasn't moved.
  expect(rack).toMatchObject({ model: "BGR-4127", placement: { pos: { z: 37.9375 } } });
});
