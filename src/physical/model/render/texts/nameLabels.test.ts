import { expect, test } from "vitest";
import { drawnScene } from "../../../../../tests/fixtures/drawnScene";
import type { DrawPrimitive } from "../../../../foundations/model/drawing/drawPrimitives";
import { inkBoxes } from "../../../../foundations/model/drawing/inkBoxes";
import { type Box, boxCentre, isInsideBox } from "../../../../foundations/model/geometry/boxes";
import type {
  PhysicalView,
  PlanDocument,
  Scene,
  SceneComponent,
  UvPoint,
  WallTag,
} from "../../../../foundations/model/scene";
import { renderSceneView } from "../renderScene";

function namedBox(shapes: readonly DrawPrimitive[], id: string): { box: Box; name: Box } {
  const box = shapes.find((shape) => shape.id === `comp-${id}`);
  const [name] = inkBoxes(
    shapes.filter((shape) => shape.id === `lbl-${id}`),
    6,
  );
  if (box?.kind !== "rect" || !name) throw new Error(`Not drawn: ${id}`);
  return { box, name };
}

function sceneWith(view: PhysicalView, props: Partial<SceneComponent>): Scene {
  const speaker: SceneComponent = {
    id: "speaker",
    kind: "generic",
    label: "Speaker",
    size: { w: 30, d: 10, h: 20 },
    placement: { type: "absolute", pos: { x: 0, y: 5, z: 60 } },
    ...props,
  };
  return drawnScene(view, [speaker]);
}

const movedName = (offset: UvPoint, textScale: number) => {
  const scene = sceneWith("elevation", { labelOffset: { elevation: offset } });
  const { shapes } = renderSceneView(scene, "elevation", { textScale, drawnScale: 24 });
  return namedBox(shapes, "speaker");
};

test.each([48, 24, 12])("a name that was moved stays where it was at 1:%d", (textScale) => {
  const { box, name } = movedName({ u: 0, v: 22 }, textScale);
  expect(name.y - box.y - box.h).toBeCloseTo(10.5);
  const inside = movedName({ u: 2, v: -6 }, textScale);
  expect(isInsideBox(inside.name, inside.box)).toBe(true);
});

test.each([
  [0, "above"],
  [90, "left"],
  [180, "below"],
  [270, "right"],
])("on a plan, what hangs on a wall at %d° has its name %s", (bearingDeg, side) => {
  const scene = sceneWith("plan", { rotationDeg: bearingDeg });
  const tag = {
    center: { x: 0, y: 0 },
    bearingDeg,
    componentLinks: [{ planComponentId: "speaker", elevComponentId: "other" }],
  } as WallTag;
  scene.planDocuments = [{ wallTags: [tag] } as PlanDocument];
  const { box, name } = namedBox(
    renderSceneView(scene, "plan", { textScale: 24 }).shapes,
    "speaker",
  );
  const [from, to] = [boxCentre(box), boxCentre(name)];
  const [across, up] = [to.u - from.u, to.v - from.v];
  const isLevel = Math.abs(across) > Math.abs(up);
  expect(isLevel ? (across > 0 ? "right" : "left") : up > 0 ? "above" : "below").toBe(side);
});
