/*
 * Renders elevation scenes and checks that a height without room for a dimension line of its own
 * is told in a label instead, as a last line below the name or alone where the name is hidden.
 */
import { expect, test } from "vitest";
import { drawnScene } from "../../../../../tests/fixtures/drawnScene";
import type { SceneComponent } from "../../../../foundations/model/scene";
import { renderSceneView } from "../renderScene";

const at = (x: number, z: number) => ({ type: "absolute", pos: { x, y: -1.25, z } }) as const;

test.each<[string, Partial<SceneComponent>, string]>([
  ["a name", {}, `WP\n4'-0" AFF`],
  ["a name that was moved", { labelOffset: { elevation: { u: 0, v: 40 } } }, `WP\n4'-0" AFF`],
  ["the place of a hidden name", { showLabel: false }, `4'-0" AFF`],
])("%s tells the height of a box between others that hang an inch higher", (_, props, text) => {
  const box: SceneComponent = {
    id: "box",
    kind: "gang",
    label: "WP",
    size: { w: 4, d: 2.5, h: 4 },
    placement: at(0, 48),
  };
  // Set 8 apart and 4 wide, the boxes leave gaps of only 4 between them. The middle one's height
  // of 48 reads 4'-0", which a line among neighbours at 49 could confuse.
  const others = [-8, 8].map((x) => ({ ...box, id: `box${x}`, placement: at(x, 49) }));
  const scene = drawnScene("elevation", [{ ...box, ...props }, ...others]);
  const { shapes } = renderSceneView(scene, "elevation", { textScale: 48 });
  expect(shapes.find(({ id }) => id === "lbl-box")).toMatchObject({ text });
  // Three boxes but two lines: a third would tell the middle box's height twice.
  expect(shapes.filter(({ kind }) => kind === "dimension")).toHaveLength(2);
});

test("the ceiling's name tells its height on a marked wall that is full from end to end", () => {
  const display: SceneComponent = {
    id: "display",
    kind: "display",
    size: { w: 120, d: 3, h: 66 },
    placement: at(0, 60),
  };
  const scene = drawnScene("elevation", [display], { ceiling: { height: 108, showDim: true } });
  // The display takes 120 of the wall's 124, so only 4 remain beside it for a line up to the
  // ceiling at 108, or 9'-0".
  const marked = { textScale: 24, wallWidth: 124, wallPart: "marked" } as const;
  const { shapes } = renderSceneView(scene, "elevation", marked);
  expect(shapes.find(({ id }) => id === "ceiling-lbl")).toMatchObject({
    text: `CEILING 9'-0" AFF`,
  });
  expect(shapes.some(({ id }) => id === "dim-ceiling")).toBe(false);
});
