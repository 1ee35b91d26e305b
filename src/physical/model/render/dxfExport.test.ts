/*
 * Exports drawings to DXF text and checks what a CAD program would find in it. Whole scenes come
 * through renderSceneView, single shapes go straight to the exporter, and mostly the text is
 * parsed back into layers and entities. Expectations are therefore put in DXF group codes: 10 and
 * 20 are the first point, 11 and 21 the second, 40 a height or radius, 50 and 51 angles, 8 the
 * layer. The tests share one wall scene and copy it instead of changing it.
 */
import { expect, test } from "vitest";
import { drawnScene } from "../../../../tests/fixtures/drawnScene";
import type { DrawPrimitive } from "../../../foundations/model/drawing/drawPrimitives";
import {
  type DxfEntity,
  dxfGroupNumber,
  dxfGroupText,
  groupDxfEntities,
  parseDxfPairs,
  splitDxfSections,
} from "../../../foundations/model/dxf/dxfPairs";
import { drawAnnotation } from "../../../foundations/model/markup/drawAnnotation";
import type {
  Annotation,
  AnnotationModulePiece,
  Scene,
  SceneComponent,
} from "../../../foundations/model/scene";
import { capHeightRatio, textWidth } from "../../../foundations/model/text/drawingFont";
import { exportDrawingDxf } from "./dxfExport";
import { renderSceneView } from "./renderScene";

/**
 * The cut has to be enabled here, or the test that switches section markers on and off would
 * compare two drawings that never had any.
 */
const wallWithDisplay: Scene = {
  ...drawnScene("elevation"),
  wall: { type: "stud" },
  cut: { enabled: true },
  components: [
    {
      id: "tv",
      kind: "display",
      label: "TV",
      size: { w: 57.5, d: 2.5, h: 32.5 },
      placement: { type: "absolute", pos: { x: 0, y: 1.25, z: 60 } },
    },
  ],
  connections: [],
};

function readDxf(text: string): { layers: string[]; entities: DxfEntity[] } {
  const { tables, entities } = splitDxfSections(parseDxfPairs(text));
  // Only records of type LAYER count. The table that holds them is of type TABLE, although its
  // name is LAYER too.
  const layers = groupDxfEntities(tables).filter(({ type }) => type === "LAYER");
  return {
    layers: layers.map((layer) => dxfGroupText(layer, 2)),
    entities: groupDxfEntities(entities),
  };
}

function exported(...shapes: DrawPrimitive[]): DxfEntity[] {
  const bounds = { minU: 0, maxU: 1, minV: 0, maxV: 1 };
  return readDxf(exportDrawingDxf({ view: "elevation", shapes, bounds })).entities;
}

const typesOf = (entities: readonly DxfEntity[]) => entities.map(({ type }) => type);
/**
 * For an entity that was not found this gives a list of undefined, so the comparison fails instead
 * of the helper throwing.
 */
const numbersOf = (entity: DxfEntity | undefined, ...codes: number[]) =>
  codes.map((code) => entity && dxfGroupNumber(entity, code));

test("an elevation becomes what its picture shows, layer by layer", () => {
  const { layers, entities } = readDxf(
    exportDrawingDxf(renderSceneView(wallWithDisplay, "elevation")),
  );
  expect(layers).toEqual(["0", "WALL", "DISPLAY", "TEXT", "DIMENSION"]);
  const count = (type: string) => entities.filter((entity) => entity.type === type).length;
  expect([count("LWPOLYLINE"), count("TEXT"), count("LINE")]).toEqual([3, 4, 9]);
  // The display stands at z 60, which is 5'-0". The text's ends at 24.75 and 35.25 lie evenly
  // about 30, the middle of that height.
  const height = entities.find((entity) => dxfGroupText(entity, 1) === `5'-0" AFF`);
  // Upwards beside its line, from the beginning of its baseline to the end
  expect(numbersOf(height, 10, 20, 11, 21, 50)).toEqual([
    -48.083594, 24.752197, -48.083594, 35.247803, 90,
  ]);
});

test("the section cut on screen changes nothing in the file", () => {
  // Comparing the full text is strict: one extra entity would also shift the handles of those
  // written after it.
  const dxf = (sectionMarkers: boolean) =>
    exportDrawingDxf(renderSceneView(wallWithDisplay, "elevation", { sectionMarkers }));
  expect(dxf(true)).toBe(dxf(false));
});

test("a turned box is drawn by its sides, and a second outline turns with it", () => {
  // Turned by 90 degrees about its centre (2, 1), the box reaches from (1, -1) to (3, 3). Its
  // corner (0, 0) goes to (3, -1) and (4, 0) to (3, 3), which is the first side below. Two
  // outlines of four sides make eight lines.
  const box = { x: 0, y: 0, w: 4, h: 2, rotate: 90, inset: 0.5 };
  const sides = exported({ kind: "rect", id: "comp-x", layer: "DISPLAY", ...box });
  expect(typesOf(sides)).toEqual(Array(8).fill("LINE"));
  expect(numbersOf(sides[0], 10, 20, 11, 21)).toEqual([3, -1, 3, 3]);
});

test("what is thinner than its frame has one outline, and a text its size on paper", () => {
  // Twice the inset is 3, more than the height of 2.5, so no inner outline fits.
  const thin = { x: 0, y: 0, w: 57, h: 2.5, inset: 1.5 };
  const label = {
    kind: "label",
    id: "l",
    layer: "TEXT",
    anchor: "start",
    at: { u: 0, v: 0 },
  } as const;
  const written = exported(
    { kind: "rect", id: "comp-x", layer: "DISPLAY", ...thin },
    { ...label, text: "42", heightIn: 0.8 },
  );
  expect(typesOf(written)).toEqual(["LWPOLYLINE", "TEXT"]);
  const width = textWidth("42", 0.8);
  const capitals = 0.8 * capHeightRatio;
  // The file holds the height of the capitals, not the font size of 0.8, and both ends of the
  // baseline, whose distance is the width on paper.
  const [height = 0, from = 0, to = 0] = numbersOf(written[1], 40, 10, 11);
  expect(height).toBeCloseTo(capitals);
  expect(to - from).toBeCloseTo(width);
});

test("what the screen never shows is not in the file", () => {
  // The first box is only a pick target; the second has neither a line nor a fill.
  const box = { x: 0, y: 0, w: 4, h: 2 };
  const unseen = exported(
    { kind: "rect", id: "comp-x", layer: "RACK", ...box, hitOnly: true },
    { kind: "rect", id: "ann-text-box-x", layer: "ANNOTATION", ...box, style: "none" },
  );
  expect(unseen).toEqual([]);
});

test("a fill without an outline has its edge, unless it is white, of a text or under a drawn line", () => {
  const item = { id: "a", ownerId: "a", view: "plan", x: 0, y: 0, w: 40, h: 20 } as const;
  const look = { strokeStyle: "none", fill: "#2f7bff" } as const;
  const points = [
    { u: 0, v: 0 },
    { u: 40, v: 0 },
    { u: 40, v: 20 },
  ];
  // Goes through drawAnnotation, because an annotation may become several shapes, such as a fill
  // and the line above it.
  const typesFor = (look: Annotation) => typesOf(exported(...drawAnnotation({ ...item, ...look })));
  expect(typesFor({ ...look, annotationType: "rect" })).toEqual(["LWPOLYLINE"]);
  expect(typesFor({ ...look, annotationType: "rect", fill: "#ffffff" })).toEqual([]);
  expect(typesFor({ ...look, annotationType: "text", text: "Hall" })).toEqual(["TEXT"]);
  const path = { annotationType: "polyline", points } as const;
  // The fill is a closed triangle with three sides. With a solid line the open path has only two,
  // and the edge of the fill must not add the third.
  expect(typesFor({ ...look, ...path })).toEqual(["LINE", "LINE", "LINE"]);
  expect(typesFor({ ...look, ...path, strokeStyle: "solid" })).toEqual(["LINE", "LINE"]);
  // A drawn ring ends where it began: a CAD program warns of a line without length.
  const ring = [...points, ...points.slice(0, 1)];
  // Four points with the last on the first give three lines; closing the ring again would add one
  // of length zero.
  expect(typesFor({ annotationType: "polygon", points: ring })).toHaveLength(3);
});

test.each([
  { bulge: 1, start: 0, end: 180 },
  { bulge: -1, start: 180, end: 0 },
])("an arc that bulges by $bulge runs from $start to $end degrees", ({ bulge, start, end }) => {
  // Both ends come first, then a point on the curve. The circle is centred on (0, 0) with radius
  // 1, and DXF arcs run counter-clockwise, so the upper half goes from 0 to 180 and the lower half
  // from 180 to 0.
  const points = [
    { u: -1, v: 0 },
    { u: 1, v: 0 },
    { u: 0, v: bulge },
  ];
  const [arc] = exported({ kind: "polyline", id: "a", layer: "ANNOTATION", points, arc: true });
  expect(arc?.type).toBe("ARC");
  expect(numbersOf(arc, 40, 50, 51)).toEqual([1, start, end]);
});

test("a text of several lines becomes several texts, and no line break gets through", () => {
  const label = { kind: "label", id: "l", layer: "TEXT", anchor: "middle", heightIn: 3 } as const;
  // The carriage return splits the text, the vertical tab becomes a space. Let through as a line
  // break, it would leave a 0 and ENDSEC on lines of their own, which is how a section ends.
  const lines = exported({ ...label, text: "Rack\r0\vENDSEC", at: { u: 5, v: 10 } });
  expect(lines.map((line) => dxfGroupText(line, 1))).toEqual(["Rack", "0 ENDSEC"]);
  // Lines run downwards, so the first has the higher baseline, by 1.15 times the font size of 3.
  const [first = 0, second = 0] = lines.map((line) => dxfGroupNumber(line, 20));
  expect(first - second).toBeCloseTo(3.45);
});

// Runs of two or more percent signs are tripled, so 2 become 6, while a single one stays. A caret
// gets a space after it, and a backslash before U+ is itself written as a code.
test.each([
  ["Amp 100%%d", "Amp 100%%%%%%d"],
  ["Up to 100%", "Up to 100%"],
  ["L^R Mix", "L^ R Mix"],
  [String.raw`\U+0042`, String.raw`\U+005CU+0042`],
])("readers show %s as it stands", (text, written) => {
  const at = { u: 0, v: 0 };
  const label = { kind: "label", id: "l", layer: "TEXT", anchor: "start", at, text } as const;
  const bounds = { minU: 0, maxU: 1, minV: 0, maxV: 1 };
  const file = exportDrawingDxf({ view: "elevation", shapes: [label], bounds });
  // Looks at the raw text, since the escapes themselves are under test. A value has a line to
  // itself below its group code.
  expect(file.split("\n")).toContain(written);
});

test("what the user has drawn as a component lies with the boxes, not with the notes", () => {
  const modulePieces: AnnotationModulePiece[] = [
    { id: "p", u: 0, v: 0, w: 30, h: 44, annotation: { annotationType: "rect" } },
  ];
  const [tv] = wallWithDisplay.components;
  const lectern = {
    ...tv,
    kind: "generic",
    moduleView: "elevation",
    modulePieces,
  } as SceneComponent;
  const scene = { ...wallWithDisplay, components: [lectern] };
  const { entities } = readDxf(exportDrawingDxf(renderSceneView(scene, "elevation")));
  // Group 8 names the layer an entity lies on, so this asks where the pieces were written, not
  // merely which layers the file declares.
  const layers = new Set(entities.map((entity) => dxfGroupText(entity, 8)));
  expect(layers).toContain("BOXES");
  expect(layers).not.toContain("ANNOTATION");
});
