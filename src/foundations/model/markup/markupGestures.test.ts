/*
 * Exercises placing, dragging and reshaping of markup on sheets, schematics, plates and views of a
 * room. A typical case builds an item, drags one grip from a press to a pointer position and lays
 * the returned patch over the item, as the patch holds only what changed. Results are mostly
 * compared as places on the drawing, because paths and leaders are stored relative to a box that
 * may itself move. Surfaces differ in the direction of v, in their grids and in their least sizes,
 * so several cases run on more than one.
 */
import { describe, expect, test } from "vitest";
import { boxCentre } from "../geometry/boxes";
import { rotateAboutPoint } from "../geometry/planeGeometry";
import type { UvPoint } from "../scene";
import { annotationDefaultSize } from "./annotation";
import { calloutBoxFromClicks, calloutLeader, orthoSnap } from "./drawnPaths";
import {
  dragMarkup,
  dragMarkupDraft,
  finishMarkupDraft,
  holdMarkup,
  type MarkupGrip,
  type MarkupItem,
  markupHandles,
} from "./markupGestures";
import {
  elevationMarkup,
  plateMarkup,
  roomMarkup,
  schematicMarkup,
  sheetMarkup,
} from "./markupSurfaces";

const free = { shift: false, snaps: false };
/**
 * With the press at the origin, the pointer's position is also the distance dragged.
 */
const press = { u: 0, v: 0 };

/** Where a point that is kept relative to the item's middle lies on the drawing. */
function onDrawing(item: MarkupItem, offset: UvPoint): UvPoint {
  // The offset is laid out in the upright frame first and then turned with the item about its
  // middle.
  const { u, v } = boxCentre(item);
  return rotateAboutPoint(u + offset.u, v + offset.v, u, v, item.rotationDeg ?? 0);
}

describe("a callout keeps pointing", () => {
  const tip = { u: 2, v: 5 };
  // The second click is 3 across and 0.4 up from the tip. The snap keeps the longer direction,
  // which gives the corner (5, 5).
  const corner = orthoSnap(tip, { u: 5, v: 5.4 }, true);
  const box = calloutBoxFromClicks(tip, corner, annotationDefaultSize("callout", "sheet"));
  const callout: MarkupItem = { annotationType: "callout", ...box };

  test("made by two clicks, its box begins at the second, level with the first", () => {
    expect(box.x).toBe(5);
    expect(box.y).toBeCloseTo(4.9);
    expect([box.w, box.h]).toEqual([1.6, 0.2]);
    // Both leader points are counted from the middle of the box, (5.8, 5): the tip at u 2 is -3.8
    // and the left edge at u 5 is -0.8.
    expect(box.leaderEnd).toEqual({ u: expect.closeTo(-3.8), v: 0 });
    expect(box.leaderAttach).toEqual({ u: expect.closeTo(-0.8), v: 0 });
  });

  test.each<[string, MarkupGrip, number]>([
    ["moved by its box", { kind: "body" }, 0],
    ["moved by its leader, it takes the tip along", { kind: "body", byLeader: true }, 1],
    ["resized", { kind: "box", handle: "ne" }, 0],
  ])("%s", (_, grip, tipMoves) => {
    // Moving the box has to patch leaderEnd as well, since the tip is stored relative to the
    // middle. Moved by the leader, the offset stays as it is and the tip travels the same (1, 1)
    // as the box.
    const patch = dragMarkup(sheetMarkup, { item: callout, grip, press }, { u: 1, v: 1 }, free);
    const moved = { ...callout, ...patch };
    if (grip.kind === "body") expect([moved.x, moved.y]).toEqual([6, expect.closeTo(5.9)]);
    const pointsAt = onDrawing(moved, moved.leaderEnd as UvPoint);
    expect(pointsAt.u).toBeCloseTo(tip.u + tipMoves);
    expect(pointsAt.v).toBeCloseTo(tip.v + tipMoves);
  });

  test("made wider for a longer text, its leader still leaves the box at the same side", () => {
    const drag = { item: callout, grip: { kind: "box", handle: "e" }, press } as const;
    const wider = { ...callout, ...dragMarkup(sheetMarkup, drag, { u: 10, v: 0 }, free) };
    // The left edge stays at 5 and the right one goes to 10. The attachment is stretched with the
    // width, from -0.8 to -2.5, and lies at 7.5 - 2.5 = 5, still on the left edge.
    expect(wider.w).toBe(5);
    expect(calloutLeader(wider, false)).toEqual([
      { u: 5, v: expect.closeTo(5) },
      { u: expect.closeTo(2), v: expect.closeTo(5) },
    ]);
  });

  test("moved with its tip hidden under the box, it points where it was seen to point", () => {
    // This offset puts the tip at u 5.9, inside the box that reaches from 5 to 6.6. The drawn end
    // of the leader is therefore compared, not the stored one.
    const hidden = { ...callout, leaderEnd: { u: 0.1, v: 0 } };
    const drag = { item: hidden, grip: { kind: "body" }, press } as const;
    const moved = { ...hidden, ...dragMarkup(sheetMarkup, drag, { u: 3, v: 0 }, free) };
    const tipOf = (item: MarkupItem) => calloutLeader(item, false).at(-1);
    expect(tipOf(moved)?.u).toBeCloseTo(tipOf(hidden)?.u as number);
  });

  test("its tip is dragged level with the place where the leader leaves the box", () => {
    const drag = { item: callout, grip: { kind: "leaderTip" }, press } as const;
    // Shift measures from the attachment at (5, 5). The pointer is 4 to the left and 0.3 up, so
    // the tip is held at v 5.
    const patch = dragMarkup(sheetMarkup, drag, { u: 1, v: 5.3 }, { ...free, shift: true });
    expect(onDrawing(callout, patch.leaderEnd as UvPoint)).toEqual({ u: 1, v: 5 });
  });
});

describe("drawing with one drag", () => {
  test.each([
    ["a short drag places a box of the usual size", "rect", [5, 5], [-24, -18, 48, 36]],
    ["a click with the line tool makes a level line", "line", [0, 0], [-40, -4, 80, 8]],
    ["a drag to the upper left gives positive sides", "rect", [-10, -20], [-10, -20, 10, 20]],
  ] as const)("%s", (_, type, [u, v], expected) => {
    // In the first two cases the drag is too short to count, so the item is centred on the press
    // and not on the release: a box 48 wide begins at -24.
    const placed = finishMarkupDraft(schematicMarkup, { type, from: press, to: { u, v } }, 1);
    expect([placed.x, placed.y, placed.w, placed.h]).toEqual(expected);
    expect(placed.points?.length).toBe(type === "line" ? 2 : undefined);
  });

  test("Shift squares a box and straightens a line", () => {
    const drag = (type: "rect" | "line") =>
      dragMarkupDraft({ type, from: press, to: press }, { u: -3, v: 8 }, true).to;
    expect(drag("rect")).toEqual({ u: -8, v: 8 });
    expect(drag("line")).toEqual({ u: 0, v: 8 });
  });
});

test("the handles of a note stand on the frame round all of its lines", () => {
  const note: MarkupItem = {
    ...{ annotationType: "callout", text: "One\nTwo\nThree", textSize: 36 },
    ...{ x: 0, y: 0, w: 9, h: 0.5, leaderEnd: { u: -6, v: 0 } },
  };
  const heights = markupHandles(note, sheetMarkup).flatMap(({ grip, at }) =>
    grip.kind === "box" ? at.v : [],
  );
  // The stored box is only 0.5 high, so a spread above 1.5 shows that the handles follow the
  // laid-out text.
  expect(Math.max(...heights) - Math.min(...heights)).toBeGreaterThan(1.5);
  const top = { u: 4.5, v: Math.max(...heights) };
  // Holding the item swaps its stored box for the drawn frame. Without that, the resize would
  // start from a height of 0.5 and not from the frame the handles stand on.
  const drag = holdMarkup(sheetMarkup, note, { grip: { kind: "box", handle: "n" }, press: top });
  const { h = 0 } = dragMarkup(sheetMarkup, drag, { u: 4.5, v: top.v + 1 }, free);
  expect(h).toBeCloseTo(top.v - Math.min(...heights) + 1);
});

test("no handle covers a callout on a sheet that is seen as a whole", () => {
  const note: MarkupItem = {
    ...{ annotationType: "callout", text: "NOTE", textSize: 9, x: 7, y: 31, w: 1.6, h: 0.2 },
    leaderEnd: { u: -2, v: -3 },
  };
  // At this size the box, 0.2 high, measures 3.6 pixels on the screen, so handles placed on its
  // outline would crowd its middle at (7.8, 31.1).
  const pixelSize = 1 / 18;
  const reach = sheetMarkup.leaderHandlePx * pixelSize;
  const covers = markupHandles(note, sheetMarkup, pixelSize).filter(
    ({ at }) => Math.abs(at.u - 7.8) < reach && Math.abs(at.v - 31.1) < reach,
  );
  expect(covers).toEqual([]);
});

describe("resizing", () => {
  const box: MarkupItem = { annotationType: "rect", x: 0, y: 0, w: 1, h: 1 };
  const drag = { item: box, grip: { kind: "box", handle: "ne" }, press } as const;

  test("the upper handle moves the upper edge on every surface", () => {
    // v grows upwards on the sheet and downwards on the schematic. The same handle therefore adds
    // to the height in the first case and moves y in the second, while the lower edge stays put in
    // both.
    const onSheet = dragMarkup(sheetMarkup, drag, { u: 1, v: 2 }, free);
    const onPage = dragMarkup(schematicMarkup, drag, { u: 1, v: -9 }, free);
    expect(onSheet).toMatchObject({ y: 0, h: 2 });
    expect(onPage).toMatchObject({ y: -9, h: 10 });
    const upper = (surface: typeof sheetMarkup) =>
      markupHandles(box, surface).find(({ grip }) => grip.kind === "box" && grip.handle === "n")?.at
        .v;
    expect([upper(sheetMarkup), upper(schematicMarkup)]).toEqual([1, 0]);
  });

  test.each([
    ["a sheet", sheetMarkup, { w: 0.15, h: 0.12 }],
    ["a schematic", schematicMarkup, { w: 4, h: 4 }],
  ])("pushed together on %s, a box can still be taken hold of", (_, surface, least) => {
    const large = { ...drag, item: { ...box, w: 9, h: 9 } };
    // The corner opposite the dragged one: the lower left is at v 9 where v runs down and at v 0
    // where it runs up.
    const [u, v] = surface.yDown ? [0, 9] : [0, 0];
    expect(dragMarkup(surface, large, { u, v }, free)).toMatchObject(least);
  });

  test("a sheet snaps the dragged corner unless Shift keeps the proportions", () => {
    const snaps = { shift: false, snaps: true };
    expect(dragMarkup(sheetMarkup, drag, { u: 1.07, v: 1.07 }, snaps)).toMatchObject({ w: 1.125 });
    // Shift turns snapping off, so 1.07 is kept as it is, and the height follows the width
    // although the pointer stayed at v 1.
    const proportional = dragMarkup(
      sheetMarkup,
      drag,
      { u: 1.07, v: 1 },
      { ...snaps, shift: true },
    );
    expect(proportional).toMatchObject({ w: 1.07, h: 1.07 });
  });
});

test("a plate moves an item onto its grid", () => {
  const item: MarkupItem = { annotationType: "rect", x: 4, y: 4, w: 20, h: 20 };
  const drag = { item, grip: { kind: "body" }, press } as const;
  const snaps = { shift: false, snaps: true };
  // The new corner is snapped, not the distance: (4, 4) moved by (10, 2) is (14, 6), which goes to
  // (15, 0). Snapping the distance would leave an item that began off the grid still off it.
  expect(dragMarkup(plateMarkup, drag, { u: 10, v: 2 }, snaps)).toEqual({ x: 15, y: 0 });
});

describe("paths", () => {
  // The last point repeats the first. That is what makes the ring closed, and each reshaping has
  // to keep the two equal.
  const points = [
    { u: 0, v: 0 },
    { u: 10, v: 0 },
    { u: 10, v: 10 },
    { u: 0, v: 0 },
  ];
  const ring: MarkupItem = { annotationType: "polygon", x: 5, y: 5, w: 10, h: 10, points };
  // Reshaping can shift the box and with it the origin of all the points, so only places on the
  // drawing can be compared.
  const absolute = ({ x, y, points: relative = [] }: MarkupItem) =>
    relative.map((p) => [p.u + x, p.v + y]);

  // A vertex goes to the pointer itself, whereas a run moves by the distance from the press: (0,
  // 2) takes the closing run's ends from (15, 15) and (5, 5) to (15, 17) and (5, 7).
  test.each<[string, MarkupGrip, UvPoint, number[][]]>([
    [
      "its first point takes the last along",
      { kind: "vertex", index: 0 },
      { u: 2, v: 3 },
      [
        [2, 3],
        [15, 5],
        [15, 15],
        [2, 3],
      ],
    ],
    [
      "a middle point moves alone",
      { kind: "vertex", index: 1 },
      { u: 20, v: 5 },
      [
        [5, 5],
        [20, 5],
        [15, 15],
        [5, 5],
      ],
    ],
    [
      "its closing run moves both its ends",
      { kind: "segment", index: 2 },
      { u: 0, v: 2 },
      [
        [5, 7],
        [15, 5],
        [15, 17],
        [5, 7],
      ],
    ],
  ])("a closed shape stays closed: %s", (_, grip, pointer, expected) => {
    const patch = dragMarkup(schematicMarkup, { item: ring, grip, press }, pointer, free);
    expect(absolute({ ...ring, ...patch })).toEqual(expected);
  });

  test("a closed shape has one point handle fewer than points, and a grip on every run", () => {
    // The four stored points give three vertex handles, as the repeated one is left out, and the
    // three runs between them include the closing one.
    const kinds = markupHandles(ring, schematicMarkup).map(({ grip }) => grip.kind);
    expect(kinds.filter((kind) => kind === "vertex")).toHaveLength(3);
    expect(kinds.filter((kind) => kind === "segment")).toHaveLength(3);
  });

  test("reshaping a turned path leaves its other points where they are", () => {
    const turned: MarkupItem = { ...ring, annotationType: "polyline", rotationDeg: 40 };
    // Vertex handles come after those of the runs. A polyline is not treated as a ring, so all
    // four of its points have one, although the first and last coincide.
    const drawn = (item: MarkupItem) => markupHandles(item, elevationMarkup).slice(-4);
    const before = drawn(turned);
    const target = { u: 30, v: -7 };
    const drag = { item: turned, grip: { kind: "vertex", index: 1 }, press } as const;
    // The moved point changes the extent of the path and so the middle it is turned about. Unless
    // the box is shifted to make up for this, the untouched points would swing away.
    const after = drawn({ ...turned, ...dragMarkup(elevationMarkup, drag, target, free) });
    for (const [index, { at }] of after.entries()) {
      const expected = index === 1 ? target : (before[index]?.at as UvPoint);
      expect(at.u).toBeCloseTo(expected.u);
      expect(at.v).toBeCloseTo(expected.v);
    }
  });

  test("Shift keeps the ends of an arc level, its middle point stays free", () => {
    // The two ends come first and the point the arc passes through comes last, so index 2 is the
    // middle point.
    const arcPoints = [
      { u: 0, v: 0 },
      { u: 10, v: 0 },
      { u: 5, v: 5 },
    ];
    const arc: MarkupItem = { annotationType: "arc", x: 0, y: 0, w: 10, h: 5, points: arcPoints };
    const dragged = (index: number, pointer: UvPoint) => {
      const drag = { item: arc, grip: { kind: "arcPoint", index }, press } as const;
      const patch = dragMarkup(schematicMarkup, drag, pointer, { ...free, shift: true });
      // Rounding removes the small errors left by taking the points apart into a box and offsets
      // and adding them up again.
      return absolute({ ...arc, ...patch })[index]?.map((n) => Number(n.toFixed(6)));
    };
    expect(dragged(1, { u: 14, v: 3 })).toEqual([14, 0]);
    expect(dragged(2, { u: 6, v: 3 })).toEqual([6, 3]);
  });
});

// The width of a text grows with the scale, 60 / 48 = 240 / 192 = 1.25, while the rectangle stays
// at 45.
test.each([
  ["text", "a sheet's size on a plan without a scale", 1, annotationDefaultSize("text", "sheet").w],
  ["text", "its usual size at 1/4 inch", 48, 60],
  ["text", "as much larger as its letters at 1/16 inch", 192, 240],
  ["rect", "its usual size at every scale", 192, 45],
] as const)("a %s placed by a click has %s", (type, _, textScale, w) => {
  const surface = roomMarkup({ view: "plan", textScale });
  // The drag starts and ends at the same place, so the size comes from the surface and not from
  // the drag.
  const item = finishMarkupDraft(surface, { type, from: press, to: press }, 1);
  expect(item.w).toBe(w);
});
