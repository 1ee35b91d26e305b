/*
 * Runs a small text drawing through parsing, section splitting and grouping, then checks which
 * entity owns which child.
 */
import { expect, test } from "vitest";
import { dxfGroupNumber, groupDxfEntities, parseDxfPairs, splitDxfSections } from "./dxfPairs";

/**
 * Only the first INSERT carries 66 = 1, so the second one's ATTRIB stays on the top level.
 */
const drawing = `0
SECTION
2
CLASSES
0
CLASS
0
ENDSEC
0
SECTION
  2
ENTITIES
0
INSERT
66
1
0
ATTRIB
1
  Stage
0
SEQEND
0
INSERT
0
ATTRIB
0
POLYLINE
0
VERTEX
10
2.5
0
ENDSEC
0
EOF


`;

test("vertices and attributes belong to the entity before them, where it may have some", () => {
  const { entities, header } = splitDxfSections(parseDxfPairs(drawing.replaceAll("\n", "\r\n")));
  const grouped = groupDxfEntities(entities);
  expect(header).toEqual([]);
  expect(grouped.map(({ type, children }) => `${type} ${children.length}`)).toEqual([
    "INSERT 1",
    "INSERT 0",
    "ATTRIB 0",
    "POLYLINE 1",
  ]);
  expect(grouped[0]?.children[0]?.groups[0]?.value).toBe("  Stage");
  const [vertex] = grouped[3]?.children ?? [];
  expect(vertex && dxfGroupNumber(vertex, 10)).toBe(2.5);
});

test("a binary DXF is refused with a way out", () => {
  // "Binary DXF" is read as a group code, gives NaN and so throws.
  expect(() => parseDxfPairs("Binary DXF\r\n\x1a\0\0\0")).toThrow("ASCII DXF");
});
