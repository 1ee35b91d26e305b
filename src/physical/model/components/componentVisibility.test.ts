/*
 * Checks which components, labels and dimensions a view shows once flags, viewport overrides and
 * rack membership are combined. The tests build plain components and pass them through the
 * visibility functions, mostly judging the outcome with showsInView or the filter from
 * drawnInView. Overrides must leave the given components untouched.
 */
import { expect, test } from "vitest";
import type { SceneComponent } from "../../../foundations/model/scene";
import {
  applyViewportOverrides,
  componentDimShown,
  drawnInView,
  showOnElevationPatch,
  showsInView,
  viewOverridesKey,
} from "./componentVisibility";

function component(props: Partial<SceneComponent> = {}): SceneComponent {
  return {
    id: "x",
    kind: "display",
    size: { w: 1, d: 1, h: 1 },
    placement: { type: "absolute", pos: { x: 0, y: 0, z: 0 } },
    ...props,
  };
}

test("switching a component on elevations leaves its sections as they are", () => {
  const hidden = component({ showOnElevation: false });
  expect(showsInView(hidden, "section")).toBe(false);
  // The section had no flag and followed the elevation, so the patch also writes showOnSection:
  // false, the value it had until now.
  const shown = { ...hidden, ...showOnElevationPatch(hidden, true) };
  expect([showsInView(shown, "elevation"), showsInView(shown, "section")]).toEqual([true, false]);
  // Nothing changes on the elevation here, so the section needs no flag of its own.
  expect(showOnElevationPatch(hidden, false)).toEqual({ showOnElevation: false });
});

test("displays have their dimensions by themselves, racks only on demand", () => {
  expect(componentDimShown(component(), "showBottomDim")).toBe(true);
  expect(componentDimShown(component({ kind: "rack" }), "showBottomDim")).toBe(false);
  const hiding = { showBottomDim: false };
  expect(componentDimShown(component(), "showBottomDim", hiding)).toBe(false);
});

test("a viewport hides a component in its own picture alone", () => {
  const components = [component(), component({ id: "y" })];
  const drawn = applyViewportOverrides(components, { x: { show: false } }, "section");
  expect(drawn.map((entry) => showsInView(entry, "section"))).toEqual([false, true]);
  // Identity matters, not just equality: a component without an override is passed on uncopied.
  expect(drawn[1]).toBe(components[1]);
  // The override was written into a copy, so the component itself still shows.
  expect(showsInView(components[0] as SceneComponent, "section")).toBe(true);
  expect(applyViewportOverrides(components, {}, "plan")).toBe(components);
});

test("a rack is hidden with all that is mounted in it", () => {
  const rackMount = { rackId: "rack", startRu: 1, railSlot: 0, railSpan: 12 };
  const panel = component({ id: "panel", kind: "rackItem", rackMount });
  const rack = component({ id: "rack", kind: "rack" });
  const drawn = (rack: SceneComponent, view: "elevation" | "section") =>
    [rack, panel].filter(drawnInView([rack, panel], view)).map(({ id }) => id);
  // The panel gets no flag; it can only vanish through its rackId. The patch also sets
  // showOnSection to true, which keeps both in the section.
  const hidden = { ...rack, ...showOnElevationPatch(rack, false) };
  expect(drawn(rack, "elevation")).toEqual(["rack", "panel"]);
  expect(drawn(hidden, "elevation")).toEqual([]);
  expect(drawn(hidden, "section")).toEqual(["rack", "panel"]);
});

test("the same overrides have one key, in whatever order they were made", () => {
  const [x, y] = [{ show: false }, { showLabel: true }];
  expect(viewOverridesKey({ x, y })).toBe(viewOverridesKey({ y, x }));
  // The ids are part of the key, so swapping the two overrides between x and y changes it.
  expect(viewOverridesKey({ x, y })).not.toBe(viewOverridesKey({ x: y, y: x }));
  expect(viewOverridesKey({})).toBe("");
});
