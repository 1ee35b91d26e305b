/*
 * Renders small scenes and checks where names end up, reading each box and its name back from the
 * drawn shapes. Most tests start from sceneWith, which sets up a single speaker; renderSceneView
 * draws it and namedBox finds the pair by id. The last two tests build rows of their own, where
 * names compete for room. Texts of one line are 3 high at a text scale of 24 and 6 high at 48, and
 * the expected distances rest on that.
 */
import { expect, test } from "vitest";
import { drawnScene } from "../../../../../tests/fixtures/drawnScene";
import type { DrawPrimitive } from "../../../../foundations/model/drawing/drawPrimitives";
import { inkBoxes } from "../../../../foundations/model/drawing/inkBoxes";
import {
  type Box,
  boundsBox,
  boxCentre,
  isInsideBox,
  isPointInBox,
} from "../../../../foundations/model/geometry/boxes";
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

/**
 * Throws unless the component is drawn as a rect and its label leaves ink, so a name that was
 * dropped fails the test. Only the label's first ink box is taken.
 */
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

/**
 * An offset holds at drawnScale, which stays 24 here, so that only the height of the text differs
 * between the runs.
 */
const movedName = (offset: UvPoint, textScale: number) => {
  const scene = sceneWith("elevation", { labelOffset: { elevation: offset } });
  const { shapes } = renderSceneView(scene, "elevation", { textScale, drawnScale: 24 });
  return namedBox(shapes, "speaker");
};

test.each([48, 24, 12])("a name that was moved stays where it was at 1:%d", (textScale) => {
  const { box, name } = movedName({ u: 0, v: 22 }, textScale);
  // The speaker is 20 high and the text 3 as drawn: 22 - 10 - 1.5 leaves a gap of 10.5, which has
  // to stay the same at other text scales.
  expect(name.y - box.y - box.h).toBeCloseTo(10.5);
  // Here the name overlaps its box, so its offset is scaled instead: at 48, -6 becomes -6 * 13 /
  // 11.5, about -6.8, and a text 6 high still ends within the half height of 10.
  const inside = movedName({ u: 2, v: -6 }, textScale);
  expect(isInsideBox(inside.name, inside.box)).toBe(true);
});

test.each(["plan", "elevation"] as const)(
  "a frame that ends right above a thing shows its whole name: %s",
  (view) => {
    const scene = sceneWith(view, {});
    const { box } = namedBox(renderSceneView(scene, view, { textScale: 24 }).shapes, "speaker");
    // Only 2 stay visible above the box, less than a text 3 high needs, so the name has to leave
    // its usual place.
    const shownPart = { minU: -100, maxU: 100, minV: -100, maxV: box.y + box.h + 2 };
    const { name } = namedBox(
      renderSceneView(scene, view, { textScale: 24, shownPart }).shapes,
      "speaker",
    );
    expect(isInsideBox(name, boundsBox(shownPart))).toBe(true);
  },
);

test("no name covers the arrow of a wall tag", () => {
  const scene = sceneWith("plan", {});
  // Renders anew at each call: the first finds the name without the tag, the second after the tag
  // has joined the scene.
  const nameBox = () =>
    namedBox(renderSceneView(scene, "plan", { textScale: 24 }).shapes, "speaker").name;
  const tip = boxCentre(nameBox());
  // Its circle is farther up, where it is in no name's way.
  const bubbleOffset = { x: 0, y: tip.v + tagBubbleReach };
  const tag = { center: { x: 0, y: 0 }, bearingDeg: 0, bubbleOffset } as WallTag;
  scene.planDocuments = [{ wallTags: [tag] } as PlanDocument];
  expect(isPointInBox(tip, nameBox())).toBe(false);
});

// Each row gives the sides already taken, the side expected next and whether a leader is drawn.
// The taken sides grow from row to row, which pins down the order of preference.
test.each([
  ["above", [], [0, 1], false],
  ["at its right", [[0, 1]], [1, 0], false],
  [
    "at its left",
    [
      [0, 1],
      [1, 0],
    ],
    [-1, 0],
    false,
  ],
  [
    "below",
    [
      [0, 1],
      [1, 0],
      [-1, 0],
    ],
    [0, -1],
    false,
  ],
  [
    "at a corner",
    [
      [0, 1],
      [1, 0],
      [-1, 0],
      [0, -1],
    ],
    [1, 1],
    true,
  ],
] as const)(
  "a name stands %s of its box where the places before are taken",
  (_, taken, side, hasLeader) => {
    // Without labels these only take up room and add no names that would compete.
    const small = { kind: "touchPanel", showLabel: false, size: { w: 4, d: 2, h: 4 } } as const;
    const others = taken.map(([u, v], i) => ({
      ...small,
      id: `${i}`,
      placement: { type: "absolute", pos: { x: 26 * u, y: 1, z: 60 + 13 * v } } as const,
    }));
    const scene = sceneWith("elevation", {});
    scene.components.push(...others);
    const { shapes } = renderSceneView(scene, "elevation", { textScale: 24 });
    const { box, name } = namedBox(shapes, "speaker");
    const [from, to] = [boxCentre(box), boxCentre(name)];
    // Math.sign gives 0 only for equal centres, so a name above or below may not be shifted
    // sideways at all.
    expect([Math.sign(to.u - from.u), Math.sign(to.v - from.v)]).toEqual(side);
    expect(shapes.some(({ id }) => id === "lead-speaker")).toBe(hasLeader);
  },
);

test("in a close row of boxes, each name stays near its own", () => {
  const row = Array.from({ length: 8 }, (_, i): SceneComponent => {
    const placement = { type: "absolute", pos: { x: 9 * i, y: -1, z: 86 } } as const;
    return { id: `${i}`, kind: "gang", label: "1-Gang Box", size: { w: 3, d: 2, h: 4 }, placement };
  });
  const { shapes } = renderSceneView(drawnScene("elevation", row), "elevation", { textScale: 48 });
  // Has to match the height at textScale 48, since the distances are counted in text heights: the
  // limit of 8 means 48 inches between centres.
  const textHeight = 6;
  const distances = row.map(({ id }) => {
    const [box, name] = Object.values(namedBox(shapes, id)).map(boxCentre) as [UvPoint, UvPoint];
    return Math.hypot(name.u - box.u, name.v - box.v) / textHeight;
  });
  expect(Math.max(...distances)).toBeLessThan(8);
});

test("a name at a corner leaves the place above the next box to that one's own name", () => {
  const at = (x: number, z: number) => ({ type: "absolute", pos: { x, y: -1, z } }) as const;
  const size = { w: 4, d: 2, h: 4 };
  // The first box is the middle one, with a neighbour 9 away on either side.
  const boxes = [0, 9, -9].map(
    (x, i): SceneComponent => ({
      id: `${i}`,
      kind: "generic",
      label: `WP-${i}`,
      size,
      placement: at(x, 60),
    }),
  );
  // Unnamed boxes right above and below the middle one force its name off to a side, where it
  // could take a neighbour's place.
  const around = [66, 54].map(
    (z): SceneComponent => ({
      id: `${z}`,
      kind: "generic",
      showLabel: false,
      size,
      placement: at(0, z),
    }),
  );
  const scene = drawnScene("elevation", [...boxes, ...around]);
  const { shapes } = renderSceneView(scene, "elevation", { textScale: 24 });
  const offsets = boxes.map(({ id }) => {
    const { box, name } = namedBox(shapes, id);
    return boxCentre(name).u - boxCentre(box).u;
  });
  expect(offsets[0]).not.toBeCloseTo(0);
  expect(offsets.slice(1)).toEqual([expect.closeTo(0), expect.closeTo(0)]);
});
