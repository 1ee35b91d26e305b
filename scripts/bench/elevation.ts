/**
 * What an elevation costs: one step of a drag, which leaves all other texts where they are, and an edit,
 * after which all of them find room again.
 */
import type { Id, Scene, SceneComponent, SceneConnection } from "../../src/foundations/model/scene";
import { moveComponentBy } from "../../src/physical/model/components/moveComponents";
import { renderSceneView } from "../../src/physical/model/render/renderScene";
import { cloneSceneParts } from "../../src/store/model/sceneClone";
import { drawnScene } from "../../tests/fixtures/drawnScene";

const STEPS = 301;
const EDITS = 31;

export const elevationMeasurements = [
  {
    name: "Dragging in an elevation of 200 components and 60 conduits, one step",
    unit: "ms",
    // This box has no conduit: the conduits start at boxes 0 to 59 and end at box 101 at the
    // furthest. Box 12 has one, which leads to box 52.
    run: async () => medianDragStep("box-105"),
  },
  { name: "  of one with a conduit", unit: "ms", run: async () => medianDragStep("box-12") },
  ...[100, 200].flatMap((count) =>
    [24, 48, 96].map((textScale) => ({
      name: `An elevation of ${count} things after an edit, at 1:${textScale}`,
      unit: "ms",
      run: async () => medianEdit(count, textScale),
    })),
  ),
];

function medianDragStep(id: Id): number {
  const { drawAgain } = drawnElevation(200, id, { isDragging: true });
  return median(STEPS, () => drawAgain(0.25, 0.1));
}

function medianEdit(count: number, textScale: number): number {
  const { drawAgain } = drawnElevation(count, "box-12", { textScale });
  // Edit 0 asks for half a unit back and edit 1 for half a unit forward, so the box stays near its
  // place however many edits run.
  return median(EDITS, (edit) => drawAgain(edit % 2 ? 0.5 : -0.5, 0));
}

/** With a way to move one of its things */
function drawnElevation(count: number, id: Id, options: { isDragging?: true; textScale?: number }) {
  // Kept between calls: each `drawAgain` starts from the scene that the last one left, so the
  // steps of a drag add up.
  let scene = fullElevation(count);
  // This first rendering lies outside the measured time. It proves that every component has its
  // name drawn, since a scene with missing names would be quicker to render.
  const { shapes } = renderSceneView(scene, "elevation", { textScale: options.textScale });
  const names = shapes.filter(({ id }) => id.startsWith("lbl-box-"));
  if (names.length !== count) throw new Error("The elevation is not full.");
  return {
    drawAgain(du: number, dv: number) {
      // The move works on the scene it is given, and its result is not used. So the scene is
      // replaced first, with the moved component named as the part to clone. This is part of the
      // measured step.
      scene = cloneSceneParts(scene, { components: [id] });
      moveComponentBy(scene, id, { view: "elevation", du, dv });
      renderSceneView(scene, "elevation", options);
    },
  };
}

function median(runs: number, run: (count: number) => void): number {
  const times = Array.from({ length: runs }, (_, count) => {
    const before = performance.now();
    run(count);
    return performance.now() - before;
  });
  return times.sort((a, b) => a - b)[Math.floor(runs / 2)] ?? Number.NaN;
}

/** Rows of boxes, panels and displays; conduits climb from row to row past what stands between. */
export function fullElevation(count = 200): Scene {
  const components = Array.from({ length: count }, (_, i) => componentAt(i));
  // For 200 components this makes 60 conduits, for 100 it makes 30.
  const connections = Array.from({ length: 0.3 * count }, (_, i): SceneConnection => {
    // Forty places on is two rows up, as a row holds 20, and the last term shifts the end by up to
    // two columns. Box 13 leads to box 54: 13 + 40 + 1.
    const to = (i + 40 + (i % 3)) % count;
    return {
      id: `run-${i}`,
      kind: "conduit",
      from: { component: `box-${i}`, anchor: "top" },
      to: { component: `box-${to}`, anchor: "bottom" },
      tradeSize: 1,
    };
  });
  return drawnScene("elevation", components, { wall: { type: "stud" }, connections });
}

const kinds = ["gang", "outlet", "backbox", "touchPanel", "display"] as const;

function componentAt(i: number): SceneComponent {
  const [column, row] = [i % 20, Math.floor(i / 20)];
  const kind = kinds[i % kinds.length] ?? "gang";
  // Even a display leaves a gap of 10 beside it and 7 above it, as columns are 30 apart and rows
  // 18.
  const [w, h] = kind === "display" ? [20, 11] : [4, 4];
  return {
    id: `box-${i}`,
    kind,
    label: `Box ${i}`,
    size: { w, h, d: 2.5 },
    placement: { type: "absolute", pos: { x: column * 30, y: -1.25, z: 10 + row * 18 } },
  };
}
