import { expect, test } from "vitest";
import type { DrawPrimitive } from "../../../foundations/model/drawing/drawPrimitives";
import {
  type DxfEntity,
  dxfGroupNumber,
  dxfGroupText,
  groupDxfEntities,
  parseDxfPairs,
  splitDxfSections,
} from "../../../foundations/model/files/dxfPairs";
import type { Scene } from "../../../foundations/model/scene";
import { exportDrawingDxf } from "./dxfExport";
import { renderSceneView } from "./renderScene";

const wallWithDisplay: Scene = {
  view: { layout: "single", panes: ["elevation"], active: "elevation" },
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
const numbersOf = (entity: DxfEntity | undefined, ...codes: number[]) =>
  codes.map((code) => entity && dxfGroupNumber(entity, code));

test("an elevation becomes what its picture shows, layer by layer", () => {
  const { layers, entities } = readDxf(
    exportDrawingDxf(renderSceneView(wallWithDisplay, "elevation")),
  );
  expect(layers).toEqual(["0", "WALL", "DISPLAY", "TEXT", "DIMENSION"]);
  const count = (type: string) => entities.filter((entity) => entity.type === type).length;
  expect([count("LWPOLYLINE"), count("TEXT"), count("LINE")]).toEqual([3, 4, 9]);
  const height = entities.find((entity) => dxfGroupText(entity, 1) === `5'-0" AFF`);
  expect(numbersOf(height, 10, 20, 40, 50)).toEqual([-49.15, 30, 3, 90]);
});

test("the section cut on screen changes nothing in the file", () => {
  const dxf = (sectionMarkers: boolean) =>
    exportDrawingDxf(renderSceneView(wallWithDisplay, "elevation", { sectionMarkers }));
  expect(dxf(true)).toBe(dxf(false));
});

test("a turned box is drawn by its sides, and a second outline turns with it", () => {
  const box = { x: 0, y: 0, w: 4, h: 2, rotate: 90, inset: 0.5 };
  const sides = exported({ kind: "rect", id: "comp-x", layer: "DISPLAY", ...box });
  expect(typesOf(sides)).toEqual(Array(8).fill("LINE"));
  expect(numbersOf(sides[0], 10, 20, 11, 21)).toEqual([3, -1, 3, 3]);
});

test("what is thinner than its frame has one outline, and a text of one line its own height", () => {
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
  expect(numbersOf(written[1], 40)).toEqual([0.8]);
});

test("what the screen never shows is not in the file", () => {
  const box = { x: 0, y: 0, w: 4, h: 2 };
  const unseen = exported(
    { kind: "rect", id: "comp-x", layer: "RACK", ...box, hitOnly: true },
    { kind: "rect", id: "ann-text-box-x", layer: "ANNOTATION", ...box, style: "none" },
  );
  expect(unseen).toEqual([]);
});

test.each([
  { bulge: 1, start: 0, end: 180 },
  { bulge: -1, start: 180, end: 0 },
])("an arc that bulges by $bulge runs from $start to $end degrees", ({ bulge, start, end }) => {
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
  const lines = exported({ ...label, text: "Rack\r0\vENDSEC", at: { u: 5, v: 10 } });
  expect(lines.map((line) => dxfGroupText(line, 1))).toEqual(["Rack", "0 ENDSEC"]);
  expect(lines.map((line) => dxfGroupNumber(line, 20))).toEqual([11.725, 8.275]);
});
