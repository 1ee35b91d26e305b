import { expect, test } from "vitest";
import { drawnScene } from "../../../../../tests/fixtures/drawnScene";
import type { DrawPrimitive } from "../../../../foundations/model/drawing/drawPrimitives";
import { inkBoxes } from "../../../../foundations/model/drawing/inkBoxes";
import {
  type Box,
  boxCentre,
  isInsideBox,
  isPointInBox,
} from "../../../../foundations/model/geometry/boxes";
import { segmentCrossesBox } from "../../../../foundations/model/geometry/planeGeometry";
import type {
  PhysicalView,
  PlanDocument,
  Scene,
  SceneComponent,
  UvPoint,
  WallTag,
} from "../../../../foundations/model/scene";
import { tagBubbleReach } from "../../wallTags/wallTagGeometry";
import { renderSceneView } from "../renderScene";
import { waitingName } from "./nameLabels";
import type { LabelSpec } from "./viewLabels";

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

test("a name with a height on its second line stands no farther away than one of a single line", () => {
  const box = { x: 0, y: 0, w: 4, h: 4 };
  const spec: LabelSpec = {
    id: "box",
    text: "",
    color: "",
    owner: { kind: "component", id: "box" },
  };
  const farthest = (h: number) => {
    const spots = [...waitingName(spec, { box }).spots({ w: 40, h, textHeight: 10 })];
    return Math.max(...spots.map(({ y }) => y));
  };
  expect(farthest(22)).toBeCloseTo(farthest(10));
});

test("no rack of a row seems to have the name of its neighbour, however small the scale", () => {
  const row = [-24, 0, 24];
  const racks = row.map((x, i): SceneComponent => {
    const placement = { type: "absolute", pos: { x, y: 13, z: 40 } } as const;
    const size = { w: 23.5, d: 26, h: 80 };
    return { id: `${i}`, kind: "rack", label: `RACK-${i + 1}`, rackSeries: "bgr", size, placement };
  });
  const outlets = row.map((x, i): SceneComponent => {
    const placement = { type: "absolute", pos: { x, y: -1.25, z: 96 } } as const;
    return {
      id: `e${i}`,
      kind: "outlet",
      label: `E-${i}`,
      size: { w: 4, d: 2.5, h: 4 },
      placement,
    };
  });
  const scene = drawnScene("elevation", [...racks, ...outlets]);
  const { shapes } = renderSceneView(scene, "elevation", { textScale: 96 });
  const names = inkBoxes(
    racks.flatMap(({ id }) => shapes.filter((shape) => shape.id === `lbl-${id}`)),
    6,
  );
  const seemsNamed = (name: Box, x: number) =>
    name.y < 90 && name.x < x + 11 && name.x + name.w > x - 11;
  expect(names).toHaveLength(3);
  for (const [i, name] of names.entries()) {
    expect(row.filter((x) => x !== row[i] && seemsNamed(name, x))).toEqual([]);
  }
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

test("no name covers the arrow of a wall tag", () => {
  const scene = sceneWith("plan", {});
  const nameBox = () =>
    namedBox(renderSceneView(scene, "plan", { textScale: 24 }).shapes, "speaker").name;
  const tip = boxCentre(nameBox());
  // Its circle is farther up, where it is in no name's way.
  const bubbleOffset = { x: 0, y: tip.v + tagBubbleReach };
  const tag = { center: { x: 0, y: 0 }, bearingDeg: 0, bubbleOffset } as WallTag;
  scene.planDocuments = [{ wallTags: [tag] } as PlanDocument];
  expect(isPointInBox(tip, nameBox())).toBe(false);
});

test("no leader runs through the next box, which it would seem to mean", () => {
  const boxes = [0, 5, 9, 14].map(
    (x, i): SceneComponent => ({
      id: `box-${i}`,
      kind: "gang",
      label: `Box ${i}`,
      size: { w: 4, d: 2.5, h: 4 },
      placement: { type: "absolute", pos: { x, y: -1.25, z: 48 - (i % 2) } },
    }),
  );
  const { shapes } = renderSceneView(drawnScene("elevation", boxes), "elevation", {
    textScale: 48,
  });
  const crossed = shapes.flatMap((leader) => {
    if (leader.kind !== "polyline" || !leader.id.startsWith("lead-")) return [];
    const others = boxes.filter(({ id }) => id !== leader.owner?.id);
    const [from, to] = leader.points as [UvPoint, UvPoint];
    return others.filter(({ id }) => segmentCrossesBox([from, to], namedBox(shapes, id).box));
  });
  expect(crossed).toEqual([]);
});
