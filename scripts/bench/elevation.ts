/** What one step of a drag costs in a full elevation: solving it again and making its shapes. */
import type { Id, Scene, SceneComponent, SceneConnection } from "../../src/foundations/model/scene";
import { moveComponentBy } from "../../src/physical/model/components/moveComponents";
import { renderSceneView } from "../../src/physical/model/render/renderScene";
import { cloneSceneParts } from "../../src/store/model/sceneClone";
import { drawnScene } from "../../tests/fixtures/drawnScene";

const COMPONENTS = 200;
const CONDUITS = 60;
const STEPS = 301;

export const elevationMeasurements = [
  {
    name: "Dragging in an elevation of 200 components and 60 conduits, one step",
    unit: "ms",
    run: async () => medianDragStep("box-105"),
  },
  { name: "  of one with a conduit", unit: "ms", run: async () => medianDragStep("box-12") },
];

function medianDragStep(id: Id): number {
  let scene = fullElevation();
  const { shapes } = renderSceneView(scene, "elevation");
  if (shapes.length < COMPONENTS) throw new Error("The elevation is not full.");
  const times = Array.from({ length: STEPS }, () => {
    const before = performance.now();
    scene = cloneSceneParts(scene, { components: [id] });
    moveComponentBy(scene, id, { view: "elevation", du: 0.25, dv: 0.1 });
    renderSceneView(scene, "elevation", { isDragging: true });
    return performance.now() - before;
  });
  return times.sort((a, b) => a - b)[Math.floor(STEPS / 2)] ?? Number.NaN;
}

/** Rows of boxes, panels and displays; conduits climb from row to row past what stands between. */
export function fullElevation(): Scene {
  const components = Array.from({ length: COMPONENTS }, (_, i) => componentAt(i));
  const connections = Array.from({ length: CONDUITS }, (_, i): SceneConnection => {
    const to = (i + 40 + (i % 3)) % COMPONENTS;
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
  const [w, h] = kind === "display" ? [20, 11] : [4, 4];
  return {
    id: `box-${i}`,
    kind,
    label: `Box ${i}`,
    size: { w, h, d: 2.5 },
    placement: { type: "absolute", pos: { x: column * 30, y: -1.25, z: 10 + row * 18 } },
  };
}
