/*
 * Builds whole drawings from fixtures and checks what `readDxfDrawing` makes of them: which space
 * it reads, where blocks and their attributes land, how wide lines are, and what it hides, counts
 * or refuses. Each drawing passes through the real parser, so the cases cover the path from DXF
 * text to placed lines, texts and logo marks.
 */
import { expect, test } from "vitest";
import {
  dxfBlock,
  dxfDrawing,
  dxfEntity,
  dxfForm,
  dxfLine,
  dxfText,
} from "../../../../tests/fixtures/dxfDrawing";
import { readDxfDrawing } from "./readDxfDrawing";

const line = dxfLine([0, 0], [1, 0]);
/**
 * Flag 1 freezes a layer, and a negative colour turns it off.
 */
const layer = (name: string, flags: number, color = 7) =>
  dxfEntity("LAYER", [
    [2, name],
    [70, flags],
    [62, color],
  ]);

test("the printed layout is read when something was drawn there", () => {
  // Group 67 with value 1 puts an entity on the printed layout; the pair is added as two more
  // lines of the entity's text.
  const onPaper = (entity: string) => `${entity}\n67\n1`;
  const model = dxfLine([0, 0], [500, 0]);
  const viewport = onPaper(dxfEntity("VIEWPORT"));
  const note = onPaper(dxfText("Note", [0, 0], 1));
  // A viewport and a note don't count as drawn, so the model is read and the note is left out.
  const modelOnly = readDxfDrawing(dxfDrawing({ entities: [model, viewport, note] }));
  expect(modelOnly).toMatchObject({ paperSpace: false, texts: [], lines: [{ layer: "0" }] });

  const both = readDxfDrawing(dxfDrawing({ entities: [model, onPaper(line), note] }));
  expect(both).toMatchObject({ paperSpace: true, texts: [{ text: "Note" }] });
  expect(both.lines.map(({ points }) => points)).toEqual([
    [
      [0, 0],
      [1, 0],
    ],
  ]);
});

test("blocks stand where they are inserted, with their layer, size and turn", () => {
  const { lines, texts, attribs } = readDxfDrawing(
    dxfDrawing({
      blocks: [dxfBlock("Frame", [line, dxfText("A", [1, 0], 0.5)])],
      entities: [
        dxfEntity("INSERT", [
          [8, "BORDER"],
          [2, "FRAME"],
          [10, 10],
          [41, 2],
          [42, 2],
          [50, 90],
        ]),
        dxfForm([["SHEET", "", [3, 4], 1]]),
      ],
    }),
  );
  // The block is named "Frame" and the insert asks for "FRAME": names match in either case.
  expect(lines[0]?.layer).toBe("BORDER");
  // The end (1, 0) is doubled to (2, 0), turned by 90° to (0, 2) and moved to (10, 2). Rounding
  // removes the tiny remainder that the turn leaves.
  expect(lines[0]?.points[1]?.map(Math.round)).toEqual([10, 2]);
  expect(texts[0]).toMatchObject({ height: 1, rotation: 90, layer: "BORDER" });
  expect(attribs).toMatchObject([{ tag: "SHEET", text: "", x: 3, y: 4 }]);
});

test("a polyline follows its arcs, which start and end at its corners", () => {
  const [polyline] = readDxfDrawing(
    dxfDrawing({
      entities: [
        dxfEntity("LWPOLYLINE", [
          [70, 1],
          [43, 0.5],
          [10, 0],
          [20, 0],
          [10, 2],
          [20, 0],
          [42, 1],
          [10, 2],
          [20, 2],
        ]),
      ],
    }),
  ).lines;
  const points = polyline?.points ?? [];
  expect(polyline?.width).toBe(0.5);
  // Group 70 of 1 closes the polyline, so its first corner comes again at the end. The bulge
  // belongs to the corner before it and bends the side from (2, 0) to (2, 2).
  expect([points[0], points[1], points.at(-2), points.at(-1)]).toEqual([
    [0, 0],
    [2, 0],
    [2, 2],
    [0, 0],
  ]);
  // A bulge of 1 is a half circle, counter-clockwise: it runs to the right of the way up.
  const arc = points.slice(1, -1);
  for (const [x, y] of arc) expect(Math.hypot(x - 2, y - 1)).toBeCloseTo(1);
  expect(Math.max(...arc.map(([x]) => x))).toBeCloseTo(3);
});

test("hidden layers are left out and named once; logos leave marks; the rest is counted", () => {
  const { lines, texts, logoMarks, skippedLayers, ignored } = readDxfDrawing(
    dxfDrawing({
      layers: [layer("Frozen", 1), layer("Off", 0, -3)],
      blocks: [dxfBlock("ACME_LOGO", [line, dxfText("ACME", [0, 0], 1)])],
      entities: [
        dxfLine([0, 0], [1, 0], [[8, "OFF"]]),
        dxfLine([0, 0], [1, 0], [[8, "Frozen"]]),
        dxfLine([0, 0], [2, 0], [[8, "Frozen"]]),
        dxfEntity("INSERT", [[2, "Acme_Logo"]]),
        dxfText("Acme", [5, 5], 1, [[8, "tb-logo"]]),
        dxfEntity("HATCH", [
          [10, 9],
          [20, 9],
          [91, 1],
          [10, 1],
          [20, 1],
          [10, 2],
          [20, 2],
          [98, 1],
          [10, 9],
          [20, 9],
        ]),
        dxfEntity("SPLINE"),
        dxfEntity("ELLIPSE"),
        dxfEntity("ELLIPSE"),
      ],
    }),
  );
  expect([lines, texts]).toEqual([[], []]);
  // A layer is named as the entity writes it, "OFF" and not "Off", and the two lines on "Frozen"
  // give one name.
  expect(skippedLayers).toEqual(["Frozen", "OFF"]);
  // The block gives its line (2 points) and its text (1), then come the text on "tb-logo" (1) and
  // the hatch (2). The hatch's points before group 91 and after 98 are no part of its boundary.
  expect(logoMarks.map((points) => points.length)).toEqual([2, 1, 1, 2]);
  expect([...ignored]).toEqual([
    ["SPLINE", 1],
    ["ELLIPSE", 2],
  ]);
});

test.each<[string, number, number | undefined, number]>([
  ["a pen of 0.5 mm in a drawing in millimetres", 4, 50, 0.5],
  ["the usual pen in millimetres", 4, undefined, 0.25],
  ["the usual pen in inches", 1, undefined, 0.25 / 25.4],
])("%s", (_, units, pen, width) => {
  const drawn = dxfLine([0, 0], [1, 0], pen === undefined ? [] : [[370, pen]]);
  const header: [number, string | number][] = [
    [9, "$INSUNITS"],
    [70, units],
  ];
  // An exact comparison holds for inches too: multiplying by 0.25 only shifts the exponent, so
  // 0.25 * (1 / 25.4) equals 0.25 / 25.4.
  expect(readDxfDrawing(dxfDrawing({ header, entities: [drawn] })).lines[0]?.width).toBe(width);
});

test("a block that holds itself many times is refused before it fills the memory", () => {
  const again = dxfEntity("INSERT", [[2, "A"]]);
  // Each level holds three times as many inserts as the one above, so the count of placed groups
  // passes its limit long before the deepest level is done.
  const text = dxfDrawing({ blocks: [dxfBlock("A", [again, again, again])], entities: [again] });
  expect(() => readDxfDrawing(text)).toThrow("too large for a title block");

  const once = dxfDrawing({ blocks: [dxfBlock("A", [line, again])], entities: [again] });
  // Inserts at depths 0 to 16 are followed, and each places one line: 17 in all.
  expect(readDxfDrawing(once).lines).toHaveLength(17);
});
