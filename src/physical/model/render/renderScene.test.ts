/*
 * Covers what a plan shows and how large its paper is, and when the physical views count as
 * changed. The plans are built round a single table; the last test compares scenes by identity,
 * not by content.
 */
import { expect, test } from "vitest";
import { drawnScene } from "../../../../tests/fixtures/drawnScene";
import type { PlanDocument, SceneComponent } from "../../../foundations/model/scene";
import { newPlanDocument } from "../plans/planDocuments";
import { planPaperBounds } from "../plans/planPaper";
import { blankUnderlay } from "../plans/underlays";
import { physicalSceneSelector, renderPlanDocument } from "./renderScene";

const table: SceneComponent = {
  ...{ id: "table", kind: "generic", label: "Table", size: { w: 60, d: 30, h: 30 } },
  placement: { type: "absolute", pos: { x: 100, y: 50, z: 15 } },
};

function planWith(props: Partial<PlanDocument>): PlanDocument {
  const plan = newPlanDocument("Plan 1", blankUnderlay(), { components: [table] });
  return { ...plan, ...props };
}

const paper = { pageSize: "CUSTOM", orientation: "landscape", widthIn: 24, heightIn: 18 } as const;

test("a plan is as large as its paper, and a viewport hides what it wants", () => {
  const plan = planWith({ paper, drawingScale: 96 });
  const { shapes, bounds } = renderPlanDocument(plan, null, {
    overrides: { table: { showLabel: false } },
  });
  // With its label hidden, only the body of the table is left.
  expect(shapes.map(({ id }) => id)).toEqual(["comp-table"]);
  // Paper is measured in real inches and bounds in those of the drawing: 24 at a scale of 96 makes
  // 2304.
  expect(bounds.maxU - bounds.minU).toBe(24 * 96);
});

test("hiding a background doesn't move the paper that lies on it", () => {
  const lines = [
    {
      layer: "0",
      points: [
        { x: 0, y: 0 },
        { x: 200, y: 100 },
      ],
    },
  ];
  const underlay = { ...blankUnderlay(), kind: "dxf", vectors: lines } as const;
  // The lines have their middle at (100, 50), and the paper reaches half of 2304 by 1728 to each
  // side of it.
  const around = { minU: 100 - 1152, maxU: 100 + 1152, minV: 50 - 864, maxV: 50 + 864 };
  expect(planPaperBounds(paper, underlay, 96)).toEqual(around);
  expect(planPaperBounds(paper, { ...underlay, visible: false }, 96)).toEqual(around);
});

test("typing on a schematic doesn't redraw the elevations", () => {
  const scene = drawnScene("elevation");
  // The selector remembers the last scene it returned as new, so the order of these calls matters:
  // the first one sets what the next two are compared with.
  expect(physicalSceneSelector({ scene })).toBe(scene);
  expect(physicalSceneSelector({ scene: { ...scene, projectName: "Hall" } })).toBe(scene);
  const moved = { ...scene, components: [table] };
  expect(physicalSceneSelector({ scene: moved })).toBe(moved);
});
