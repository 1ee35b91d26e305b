// @vitest-environment happy-dom
import { act } from "react";
import { expect, test, vi } from "vitest";
import { mount } from "../../../../tests/fixtures/mount";
import { ActivePane, ShownPage } from "../canvas/paneContext";
import { useAnnotationDraw } from "./useAnnotationDraw";

/**
 * Clicks up to 2 units apart count as one place; a quarter of that, 0.5, counts as a hand held
 * still.
 */
const TOLERANCE = 2;

/** The tools at work: what was drawn, as type and points in the drawing. */
function takeTools() {
  const drawn: [type: string, points: [u: number, v: number][]][] = [];
  const commit = vi.fn<Parameters<typeof useAnnotationDraw>[0]["commit"]>((item) => {
    // Points are kept relative to the item's corner, so adding x and y gives back the places in
    // the drawing. A callout has none and is checked through `commit`.
    const points = "points" in item ? item.points : [];
    drawn.push([item.type, points.map(({ u, v }) => [u + item.x, v + item.y])]);
  });
  // Set anew by each render, so the helpers below call the functions of the latest one.
  let draw: ReturnType<typeof useAnnotationDraw>;
  function Surface({ tool }: { tool: string }) {
    draw = useAnnotationDraw({ tool, calloutSize: { w: 60, h: 18 }, commit });
    return null;
  }
  const surface = mount(<Surface tool="select" />);
  let clock = 0;
  let tool = "";
  // The tree has the same form each time, so an open sequence ends only when the hook itself drops
  // it.
  const inPane = (isActive: boolean, page = "wall-a") =>
    surface.redraw(
      <ActivePane value={isActive}>
        <ShownPage value={page}>
          <Surface tool={tool} />
        </ShownPage>
      </ActivePane>,
    );
  const take = (next: string) => {
    tool = next;
    inPane(true);
  };
  /** Clicks are slow, unless they follow at once. */
  const click = (u: number, v: number, { shift = false, atOnce = false } = {}) => {
    clock += atOnce ? 100 : 1000;
    // With a detail of 0 the event counts no clicks, so a second one is told by its time and
    // place.
    const press = { detail: 0, timeStamp: clock, shiftKey: shift };
    const pointer = { u, v };
    act(() => {
      draw.click(draw.drawTool(tool) ?? "", pointer, { press, pointer, tolerance: TOLERANCE });
    });
  };
  const key = (name: string) =>
    act(() => void window.dispatchEvent(new KeyboardEvent("keydown", { key: name })));
  const finish = () => act(() => void draw.finish());
  return { take, inPane, click, key, finish, drawn, commit, isOpen: () => draw.sequenceOpen() };
}

test("a second quick click ends a path, but a single point is none", () => {
  const { take, click, drawn, isOpen } = takeTools();
  take("annPolyline");
  click(0, 0);
  // One unit away and 100 ms later, this is a second click, but one point makes no path: it stays
  // open, and no point is added.
  click(1, 0, { atOnce: true });
  expect(drawn).toEqual([]);
  expect(isOpen()).toBe(true);
  click(10, 0);
  click(10, 1, { atOnce: true });
  expect(drawn).toEqual([
    [
      "polyline",
      [
        [0, 0],
        [10, 0],
      ],
    ],
  ]);
  expect(isOpen()).toBe(false);
});

test.each([
  ["quick", true],
  ["slow", false],
])(
  "a %s double click with Shift ends a path where its first click has put the point",
  (_what, atOnce) => {
    const { take, click, finish, drawn } = takeTools();
    take("annPolyline");
    click(0, 0);
    click(80, 10, { shift: true });
    // The slow click isn't a second one. Its pointer hasn't moved, so it adds nothing; otherwise
    // Shift would put a third point at (80, 10), plumb with (80, 0).
    click(80, 10, { shift: true, atOnce });
    // The page's own double click comes after both.
    finish();
    expect(drawn).toEqual([
      [
        "polyline",
        [
          [0, 0],
          [80, 0],
        ],
      ],
    ]);
  },
);

test("a point that was taken back can be clicked again at the same place", () => {
  const { take, click, key, drawn } = takeTools();
  take("annPolyline");
  click(0, 0);
  click(10, 0);
  // Taking back also clears the last click. If it stayed, the next one would count as held still
  // and add no point.
  key("Delete");
  click(10, 0);
  key("Enter");
  expect(drawn.map(([, points]) => points.length)).toEqual([2]);
});

test("Enter means the active pane, and a line ends when another page comes there", () => {
  const { take, inPane, click, key, drawn, isOpen } = takeTools();
  take("annPolyline");
  click(0, 0);
  click(10, 0);
  inPane(false);
  key("Enter");
  inPane(true);
  expect(isOpen()).toBe(true);
  inPane(true, "wall-b");
  key("Enter");
  expect(drawn).toEqual([]);
  expect(isOpen()).toBe(false);
});

test("Enter closes a polyshape of three points and leaves one of two open", () => {
  const { take, click, key, drawn, isOpen } = takeTools();
  take("annPolygon");
  click(0, 0);
  click(10, 0);
  key("Enter");
  expect(isOpen()).toBe(true);
  click(10, 8);
  key("Enter");
  // The closed ring repeats its first point, so three clicks give four points.
  expect(drawn).toEqual([
    [
      "polygon",
      [
        [0, 0],
        [10, 0],
        [10, 8],
        [0, 0],
      ],
    ],
  ]);
});

test("a click on its first point closes a polyshape, and a double click there does no more", () => {
  const { take, click, drawn, isOpen } = takeTools();
  take("annPolygon");
  for (const [u, v] of [
    [0, 0],
    [10, 0],
    [10, 8],
  ] as const) {
    click(u, v);
  }
  // (1, 1) lies about 1.41 from the first point, within the tolerance of 2, and three points are
  // there to close.
  click(1, 1);
  expect(drawn.map(([type, points]) => [type, points.length])).toEqual([["polygon", 4]]);
  // The closing click is remembered after the path is gone; without that, this one would begin a
  // new path.
  click(1, 1, { atOnce: true });
  expect(isOpen()).toBe(false);
});

test("a path goes on with the other path tool; every other tool drops it, and so does Escape", () => {
  const { take, click, key, drawn, isOpen } = takeTools();
  take("annPolyline");
  click(0, 0);
  click(10, 0);
  take("annPolygon");
  click(10, 8);
  key("Enter");
  // The type comes from the tool in hand at the end, while the points of both tools are kept.
  expect(drawn.map(([type]) => type)).toEqual(["polygon"]);
  click(0, 0);
  take("annRect");
  expect(isOpen()).toBe(false);
  take("annArc");
  click(0, 0);
  key("Escape");
  expect(isOpen()).toBe(false);
});

test("Shift keeps the ends of an arc level, and leaves its middle free", () => {
  const { take, click, drawn } = takeTools();
  take("annArc");
  click(0, 0);
  click(10, 1, { shift: true });
  click(5, 5, { shift: true });
  expect(drawn).toEqual([
    [
      "arc",
      [
        [0, 0],
        [10, 0],
        [5, 5],
      ],
    ],
  ]);
});

test("a callout's box lies beyond the second click", () => {
  const { take, click, commit } = takeTools();
  take("annCallout");
  click(0, 0);
  click(3, -40, { shift: true });
  // Shift takes the click to (0, -40), the middle of the box's upper edge: x is 0 - 30, y is -40 -
  // 18. The leader counts from the box's centre (0, -49), so the tip is at 49 and the edge at 9.
  expect(commit).toHaveBeenCalledWith({
    type: "callout",
    ...{ x: -30, y: -58, w: 60, h: 18 },
    leaderEnd: { u: 0, v: 49 },
    leaderAttach: { u: 0, v: 9 },
  });
});
