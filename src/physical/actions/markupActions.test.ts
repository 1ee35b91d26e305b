/*
 * Tests markup and measurements through the store, in elevation, section and plan. Items are drawn
 * with a frame given by its corner and size, and the results are read from the component, whose
 * placement is the middle of that frame. Several tests therefore check that a change of size or
 * turn also corrects the middle or the end of a leader. Each test starts in a new project with the
 * elevation open.
 */
import { beforeEach, expect, test } from "vitest";
import { newMeasureProps } from "../../foundations/model/drawing/measurement";
import type { Id, PdfVector } from "../../foundations/model/scene";
import { editorStore } from "../../store/editorStore";
import { blankUnderlay } from "../model/plans/underlays";

const store = editorStore.getState;
const find = (id: Id | null) => store().scene.components.find((component) => component.id === id);

beforeEach(() => {
  store().newProject();
  store().setActiveView("elevation");
});

test("a typed length grows the picked run of a measurement, and leaves its start in place", () => {
  const id = store().addWorkspaceAnnotation({
    ...{ type: "polyline", view: "elevation", x: 0, y: 20, w: 10, h: 10 },
    points: [
      { u: 0, v: 0 },
      { u: 10, v: 0 },
      { u: 10, v: 10 },
    ],
    props: newMeasureProps("length"),
  });
  if (!id) throw new Error("not drawn");
  // No run is picked yet, so the last one would change. The first run alone measures 10, which
  // leaves nothing for it in a total of 8.
  expect(store().resizeMeasure(id, 8)).toBe(`Too short. The other runs already measure 10".`);
  store().setMeasureSegment({ id, segment: 0 });
  // The typed length is the total: 30 less the other run of 10 leaves 20 for the first.
  expect(store().resizeMeasure(id, 30)).toBeNull();
  const { placement, size, annotation } = find(id) ?? {};
  expect(annotation?.points?.map(({ u }) => u)).toEqual([0, 20, 20]);
  expect(size).toMatchObject({ w: 20, h: 10 });
  // The frame now spans 0 to 20, so its middle moves from 5 to 10, while the height stays at 20 +
  // 10 / 2 = 25.
  expect(placement).toMatchObject({ pos: { x: 10, z: 25 } });
});

test("a callout that is resized from one side goes on pointing at the same place", () => {
  const id = store().addWorkspaceAnnotation({
    ...{ type: "callout", view: "section", x: 0, y: 0, w: 20, h: 10 },
    leaderEnd: { u: 40, v: -20 },
  });
  const size = find(id)?.size;
  // In a section the width of a frame is the depth of the component.
  expect([size?.d, size?.h]).toEqual([20, 10]);
  store().resizeAnnotation(id ?? "", { w: 30, h: 10 }, { du: 5, dv: 0 });
  // The middle moves from 10 to 15 and the leader shrinks from 40 to 35, so the tip remains at 50.
  expect(find(id)).toMatchObject({
    size: { d: 30, h: 10 },
    placement: { pos: { y: 15 } },
    annotation: { leaderEnd: { u: 35, v: -20 } },
  });
});

test("a callout that is turned goes on pointing at the same place", () => {
  const id = store().addWorkspaceAnnotation({
    ...{ type: "callout", view: "elevation", x: 0, y: 0, w: 20, h: 10 },
    leaderEnd: { u: 40, v: 0 },
  });
  store().setComponentRotationLive(id ?? "", 45);
  // The live step to 45 must not count on top of this: the leader turns by 90 in all.
  store().setComponentRotation(id ?? "", 90);
  expect(find(id)?.annotation?.leaderEnd).toEqual({
    u: expect.closeTo(0),
    v: expect.closeTo(-40),
  });
});

test("on a plan without a scale, a box has the size at which it is drawn", () => {
  store().setActiveView("plan");
  const box = { type: "rect", view: "plan", x: 2, y: 3, w: 1.5, h: 1 } as const;
  store().addWorkspaceAnnotation(box);
  const drawn = () => store().scene.planDocuments?.[0]?.components[0];
  expect(drawn()?.size).toMatchObject({ w: 1.5, d: 1 });
  store().resizeAnnotation(drawn()?.id ?? "", { w: 0.5, h: 0.5 });
  expect(drawn()?.size).toMatchObject({ w: 0.5, d: 0.5 });
});

test("new tags count on within their view, and name their component", () => {
  const tag = (view: "elevation" | "section") =>
    find(store().addWorkspaceAnnotation({ type: "tag", view, x: 0, y: 0, w: 4, h: 4 }));
  expect([tag("elevation"), tag("elevation"), tag("section")].map((item) => item?.label)).toEqual([
    "A",
    "B",
    "A",
  ]);
  // A new item is selected on drawing, so this is the tag in the section.
  const id = store().selectedIds[0] ?? "";
  store().updateAnnotation(id, { tagChars: "x9!z" });
  expect(find(id)).toMatchObject({ label: "X9", annotation: { tagChars: "X9" } });
});

test("a click with the picture tool on an open page asks for a quarter of its width", () => {
  store().setActiveView("plan");
  const pdfVector = { width: 4000, height: 3000, unitsPerPt: 10, pieces: [], styles: [] };
  store().setPlanUnderlay({
    ...blankUnderlay("Page"),
    kind: "pdfVector",
    pdfVector: pdfVector as unknown as PdfVector,
  });
  const click = { type: "graphic", view: "plan", x: 100, y: 50, w: 0, h: 0 } as const;
  expect(store().addWorkspaceAnnotation(click)).toBeNull();
  // A quarter of 4000 is 1000, and a square of that side round the click begins at 100 - 500 and
  // 50 - 500.
  expect(store().planBackgroundImageDraft).toEqual({ x: -400, y: -450, w: 1000, h: 1000 });
  // A locked page takes no picture, so the same click now makes an ordinary item.
  store().updatePlanUnderlay({ locked: true });
  expect(store().addWorkspaceAnnotation(click)).not.toBeNull();
});
