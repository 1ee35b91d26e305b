/*
 * Pins the texts that name a component on drawings and in an inspector. Rows of the table hold
 * just the fields that matter and are spread over one bare component, whose display label is then
 * compared. The last test takes the heading instead, where a role counts only for a module.
 */
import { expect, test } from "vitest";
import type { SceneComponent } from "../../../foundations/model/scene";
import { componentDisplayLabel, componentHeading } from "./componentLabel";

/**
 * The height is read back by the person row: 72 inches become 6'-0".
 */
const size = { w: 20, d: 4, h: 72 };

test.each<[props: Partial<SceneComponent>, label: string]>([
  [{ kind: "display", make: "Sharp", model: "PN-M982" }, "Sharp PN-M982"],
  [{ kind: "display", make: "Sharp", label: "Stage left" }, "Stage left"],
  [{ kind: "person" }, `6'-0" REF`],
  // The part says more than its model does.
  [{ kind: "outlet", partId: "outlet-2gang", model: "Outlet (2-Gang)" }, "Quad Outlet"],
  [{ kind: "mount", make: "Chief", model: "XTM1U" }, "XTM1U"],
  [{ kind: "rack", make: "Middle Atlantic", model: "BGR-2527" }, "BGR-2527"],
  [{ kind: "annotation", annotation: { annotationType: "tag", tagChars: "B" } }, "Tag B"],
  [{ kind: "annotation", annotation: { annotationType: "callout" }, label: "Note" }, "Note"],
  [{ kind: "annotation" }, "Annotation"],
])("%j is shown as %s", (props, label) => {
  const placement = { type: "absolute", pos: { x: 0, y: 0, z: 0 } } as const;
  // The row's props come last, so that its kind replaces "generic".
  expect(componentDisplayLabel({ id: "x", kind: "generic", size, placement, ...props })).toBe(
    label,
  );
});

test("a drawing module goes by the role it was given", () => {
  const placement = { type: "absolute", pos: { x: 0, y: 0, z: 0 } } as const;
  const module: SceneComponent = { id: "x", kind: "generic", size, placement, role: "dsp" };
  // A moduleId is enough to make it a module; without one the role is ignored and the kind names
  // it.
  expect(componentHeading({ ...module, moduleId: "mod" })).toBe("DSP");
  expect(componentHeading(module)).toBe("Generic");
});
