/*
 * Builds small DXF texts in memory, runs them through dxfToUnderlay and checks the lines, scale,
 * origin, notes and errors that come back. Entities are written in a shorthand that dxfOf expands;
 * a header or layer table is put in front as raw text. The expected sentences are spelled out, so
 * a change of wording has to be made here too.
 */
import { expect, test } from "vitest";
import { dxfLayerNames, dxfToUnderlay } from "./dxfUnderlay";

/** "LINE 8=WALLS 10=0 20=0" and so on, as a DXF writes them. */
function dxfOf(...entities: string[]): string {
  // The first word becomes the type under code 0, each code=value after it a pair. An inner
  // 0=VERTEX therefore starts an entity of its own, and a value can hold neither a blank nor an
  // equals sign.
  const pairs = entities.flatMap((entity) => {
    const [type, ...groups] = entity.split(" ");
    return ["0", type, ...groups.flatMap((group) => group.split("="))];
  });
  return ["0", "SECTION", "2", "ENTITIES", ...pairs, "0", "ENDSEC", "0", "EOF"].join("\r\n");
}

const square = "10=0 20=0 10=9 20=0 10=9 20=9 10=0 20=9";

// Both ends count: a circle is 48 steps plus its start again. Of the smoothed line, only the three
// vertices flagged 8 remain.
test.each([
  ["a closed outline returns to its start", `LWPOLYLINE 70=1 ${square}`, 5],
  ["an open one does not", `LWPOLYLINE 70=0 ${square}`, 4],
  ["two vertices close nothing", "LWPOLYLINE 70=1 10=0 20=0 10=9 20=0", 2],
  ["an older polyline", "POLYLINE 70=1 0=VERTEX 10=0 20=0 0=VERTEX 10=9 20=9 0=SEQEND", 2],
  [
    "a smoothed line without the frame that shaped it",
    "POLYLINE 70=4 0=VERTEX 70=16 10=0 0=VERTEX 70=8 10=1 0=VERTEX 70=8 10=2 0=VERTEX 70=8 10=3",
    3,
  ],
  ["a circle", "CIRCLE 10=0 20=0 40=5", 49],
  ["an arc through the right", "ARC 10=0 20=0 40=5 50=350 51=10", 9],
])("%s", (_, entity, count) => {
  const [vector] = dxfToUnderlay(dxfOf(entity), "Plan.dxf").underlay.vectors;
  expect(vector).toMatchObject({ layer: "0", points: { length: count } });
});

test("an arc runs counter-clockwise from its start", () => {
  const [vector] = dxfToUnderlay(dxfOf("ARC 10=0 20=0 40=5 50=350 51=10"), "").underlay.vectors;
  // Nine points span the 20 degrees from 350 to 10, so the fifth is halfway, at 0 degrees.
  expect(vector?.points[4]?.x).toBeCloseTo(5);
  expect(vector?.points[4]?.y).toBeCloseTo(0);
});

test("a small drawing was drawn in feet, a large one in inches; both come to the origin", () => {
  const lineTo = (x: number) => dxfToUnderlay(dxfOf(`LINE 8=A 10=10 20=5 11=${x} 21=85`), "");
  // The origin moves after scaling: the left edge at 10 needs -10 * 12 = -120.
  expect(lineTo(130)).toMatchObject({
    underlay: { transform: { scale: 12, originX: -120 } },
    unitNote: expect.stringContaining("reads as feet"),
  });
  expect(lineTo(150_000)).toMatchObject({
    underlay: { transform: { scale: 1, originX: -10 } },
    unitNote: expect.stringContaining("reads as inches"),
  });
});

test.each([
  ["inches, although it is small", 1, 1],
  ["millimetres", 4, 1 / 25.4],
  ["metres", 6, 1000 / 25.4],
  ["feet of land surveyors", 21, 12.000024],
])("a drawing in %s comes in at its size", (_, code, scale) => {
  const header = `0\nSECTION\n2\nHEADER\n9\n$INSUNITS\n70\n${code}\n0\nENDSEC\n`;
  const drawing = header + dxfOf("LINE 10=0 20=0 11=150 21=9");
  const { underlay, unitNote } = dxfToUnderlay(drawing, "");
  // Eight digits tell the surveyors' foot from a plain one of 12 inches.
  expect(underlay.transform.scale).toBeCloseTo(scale, 8);
  expect(unitNote).toBe("");
});

test("what is invisible in CAD is neither drawn nor missing", () => {
  const hidden = ["LINE 60=1 10=0 20=0 11=9000 21=9", "POLYLINE 60=1 0=VERTEX 10=5 0=SEQEND"];
  const { underlay, note } = dxfToUnderlay(
    dxfOf(...hidden, "INSERT 60=1 2=DOOR", "LINE 60=0 10=0 20=0 11=9 21=9"),
    "",
  );
  expect(underlay.vectors).toHaveLength(1);
  expect(note).toBe("");
});

test("all that isn't read is told to be missing", () => {
  const line = "LINE 10=0 20=0 11=9 21=9";
  expect(dxfToUnderlay(dxfOf(line, "REGION", "REGION", "POINT"), "").note).toBe(
    "Left out: 2 REGION.",
  );
  expect(dxfToUnderlay(dxfOf(line, "INSERT 2=DOOR", "INSERT 2=DOOR", "TEXT 1=Hall"), "").note).toBe(
    "Left out: 2 blocks, 1 text. Explode blocks in CAD to keep their lines.",
  );
  expect(dxfToUnderlay(dxfOf(line), "").note).toBe("");
  // Cutting 30 characters takes EOF, ENDSEC and the end of the second line. The first line stays
  // whole, so there is still something to draw and no error.
  expect(dxfToUnderlay(dxfOf(line, line).slice(0, -30), "").note).toBe(
    "The end of this file is missing, and maybe lines with it.",
  );
});

test.each([
  ["a sentence", "Dear architect,", "Could not parse DXF file."],
  ["only texts", dxfOf("TEXT 10=0 20=0 1=Hall"), "DXF contained no drawable line geometry."],
  ["a plan that is one block", dxfOf("INSERT 2=PLAN"), "Left out: 1 block. Explode blocks"],
  ["a binary file", "\u0000PK\nrubbish\n", "This file is not a text DXF."],
])("%s is refused with a reason", (_, text, reason) => {
  expect(() => dxfToUnderlay(text, "")).toThrow(reason);
});

test("layers come in the order of their letters", () => {
  const line = (layer: string) => `LINE 8=${layer} 10=0 20=0 11=9 21=9`;
  const { underlay } = dxfToUnderlay(dxfOf(line("b"), line("A"), line("b")), "");
  expect(dxfLayerNames(underlay.vectors)).toEqual(["A", "b"]);
});

test("a stroke that was left far away is told by its layer, unless that is hidden anyway", () => {
  const room = [0, 90].map((x) => `LINE 8=WALLS 10=${x} 20=0 11=${x} 21=90`);
  // Without this layer the rest is 90 long, and 900001 is more than 100 times that. Without WALLS
  // only 1 would remain, which passes too, so the layer with fewest lines must be tried first.
  const stray = "LINE 8=0 10=900000 20=0 11=900001 21=0";
  expect(dxfToUnderlay(dxfOf(...room, stray), "").note).toMatch(/^Something on layer 0 lies far/);
  // 5000 stays below 100 * 90, so a large site is no stray.
  expect(dxfToUnderlay(dxfOf(...room, "LINE 8=SITE 10=0 20=0 11=5000 21=0"), "").note).toBe("");
  // A negative colour in group 62 marks a layer as off.
  const off =
    "0\nSECTION\n2\nTABLES\n0\nTABLE\n2\nLAYER\n0\nLAYER\n2\n0\n62\n-7\n0\nENDTAB\n0\nENDSEC\n";
  expect(dxfToUnderlay(off + dxfOf(...room, stray), "").note).toBe("");
});
