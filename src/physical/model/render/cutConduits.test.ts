/*
 * Checks how far a section draws a conduit whose outlet lies outside of the cut. Both tests send
 * the same projector and conduit through a full render and vary only the outlet: its distance
 * along x and whether sections show it.
 */
import { expect, test } from "vitest";
import { drawnScene } from "../../../../tests/fixtures/drawnScene";
import type { SceneComponent, SceneConnection } from "../../../foundations/model/scene";
import { renderSceneView } from "./renderScene";

const projector: SceneComponent = {
  id: "projector",
  kind: "generic",
  size: { w: 20, d: 16, h: 8 },
  placement: { type: "absolute", pos: { x: 0, y: 90, z: 100 } },
};

const outletAt = (x: number, props: Partial<SceneComponent> = {}): SceneComponent => ({
  id: "outlet",
  kind: "outlet",
  size: { w: 3, d: 3, h: 4 },
  placement: { type: "absolute", pos: { x, y: -1.5, z: 60 } },
  ...props,
});

function sectionConduit(outlet: SceneComponent) {
  const conduit: SceneConnection = {
    id: "run",
    kind: "conduit",
    from: { component: "projector", anchor: "back" },
    to: { component: "outlet", anchor: "top" },
    tradeSize: 1,
  };
  const scene = drawnScene("section", [projector, outlet], {
    cut: { enabled: true, x: 0, width: 30 },
    connections: [conduit],
  });
  const line = renderSceneView(scene, "section").shapes.find(({ id }) => id === "conn-run");
  // Undefined also when no shape of the conduit was drawn, which the test of the hidden outlet
  // expects.
  return line?.kind === "polyline" ? line : undefined;
}

test("a conduit to something outside of the cut ends where it leaves the cut", () => {
  const whole = sectionConduit(outletAt(10));
  const left = sectionConduit(outletAt(200));
  expect(whole?.points.at(-1)).toMatchObject({ v: 62 });
  expect(left?.points[0]).toEqual({ u: 82, v: 100 });
  // The whole conduit goes down to the outlet's top at 60 + 4 / 2 = 62. This one ends 2 higher, at
  // the height where it passes the edge of the cut on its way sideways.
  expect(left?.points.at(-1)).toEqual({ u: -1.5, v: 64 });
  expect(left?.ends?.to).toBeUndefined();
});

test("what the user has hidden on sections takes its conduit along", () => {
  expect(sectionConduit(outletAt(200, { showOnSection: false }))).toBeUndefined();
});
