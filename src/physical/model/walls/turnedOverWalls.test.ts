/*
 * Checks that the drawing of a wall swaps left and right when its marker comes to look from the
 * other side. Before each test a new project gets one marked wall with a display, and the
 * elevation is made active. The tests then turn the marker, mostly through goRound, and compare
 * records, solved paths or drawn outlines from before and after. For notes, mirrorPrimitives
 * supplies the expected picture.
 */
import { beforeEach, expect, test } from "vitest";
import { add, onPlan, onWall, place, plan } from "../../../../tests/fixtures/markedWalls";
import type { DrawPrimitive } from "../../../foundations/model/drawing/drawPrimitives";
import { mirrorPrimitives } from "../../../foundations/model/drawing/mirrorPrimitives";
import { rotatePrimitives } from "../../../foundations/model/drawing/rotatePrimitives";
import { drawAnnotation } from "../../../foundations/model/markup/drawAnnotation";
import type { Annotation, AnnotationType, Id } from "../../../foundations/model/scene";
import { editorStore } from "../../../store/editorStore";
import { solveScene } from "../solver/solveScene";

const store = editorStore.getState;
let marker: Id;

beforeEach(() => {
  store().newProject();
  store().setActiveView("plan");
  // The marker is centred at 0, so a turn takes a place u on the wall to -u.
  marker = store().placePlanWallTag({
    ...{ planDocumentId: plan()?.id ?? "", viewKind: "elevation" },
    ...{ center: { x: 0, y: 0 }, bearingDeg: 0, width: 240 },
  }).tagId;
  add("generic-65", { view: "plan", u: -30, v: 1 });
  store().setActiveView("elevation");
});

/** The viewer goes round the wall. */
function goRound(): void {
  store().setActiveView("plan");
  // The sign of y tells on which side of the wall the bubble stands, so negating it is the whole
  // turn. With y at 0 nothing would change.
  const { y = 0 } = plan()?.wallTags[0]?.bubbleOffset ?? {};
  store().updatePlanWallTag(marker, { bubbleOffset: { x: 0, y: -y } });
  store().setActiveView("elevation");
}

/** What is drawn of a note, but for its words */
function shapesOf(id: Id): DrawPrimitive[] {
  const { annotation, placement, size, rotationDeg = 0 } = onWall(id) ?? {};
  if (!annotation || !size || placement?.type !== "absolute") throw new Error("no note");
  // A placement holds the centre, while a drawn box starts at its corner, hence half the size is
  // taken off. Height on the wall is z.
  const { x, z } = placement.pos;
  const box = { x: x - size.w / 2, y: z - size.h / 2, w: size.w, h: size.h };
  const shapes = drawAnnotation({ ...annotation, ...box, id, ownerId: id, view: "elevation" });
  rotatePrimitives(shapes, x, z, rotationDeg);
  // Words stay readable from both sides instead of being mirrored, so labels can't be compared
  // with a mirrored picture.
  return shapes.filter(({ kind }) => kind !== "label");
}

/** All corners and ends, in whichever order they are drawn */
function outline(shapes: readonly DrawPrimitive[]): string[] {
  const points = shapes.flatMap((shape) => ("points" in shape ? shape.points : []));
  const show = (value: number) => (Math.round(value * 100) / 100 + 0).toString();
  // Mirroring may reverse the order in which points are drawn or repeat a closing one, so only the
  // sorted set of places counts.
  return [...new Set(points.map(({ u, v }) => `${show(u)} ${show(v)}`))].sort();
}

/**
 * The bend lies off the middle, so the path differs from its mirror image.
 */
const path = [
  { u: 0, v: 0 },
  { u: 30, v: 20 },
  { u: 40, v: 5 },
];

test.each<[string, AnnotationType, Partial<Annotation>]>([
  ["a callout with a bend", "callout", { leaderEnd: path[2], leaderElbow: { u: 35, v: 12 } }],
  ["a sloping arrow", "arrow", { points: path.slice(0, 2) }],
  ["a curved line", "arc", { points: path }],
  ["a shape", "polygon", { points: [...path, { u: 0, v: 0 }] }],
  ["a turned cloud", "cloud", {}],
  [
    "a dimension line beside what it measures",
    "polyline",
    { points: path.slice(0, 2), measure: { kind: "length", offset: 8 } },
  ],
])("%s shows the same things when the wall is seen from its other side", (_, type, props) => {
  const box = { x: 40, y: 50, w: 40, h: 20 };
  const note = store().addWorkspaceAnnotation({ type, view: "elevation", ...box, props }) ?? "";
  store().beginChange();
  if (type === "cloud") store().setComponentRotationLive(note, 30);
  store().endChange();
  // Drawn twice because mirrorPrimitives changes the shapes it is given; one shared list would
  // spoil the outline from before.
  const [before, mirrored] = [shapesOf(note), shapesOf(note)];
  mirrorPrimitives(mirrored, 0);
  // Without this, a note that looks the same both ways would pass even if nothing had been
  // mirrored.
  expect(outline(before)).not.toEqual(outline(mirrored));
  goRound();
  expect(outline(shapesOf(note))).toEqual(outline(mirrored));
  // A second turn has to undo the first exactly: a rotation of 30 becomes -30, then 30 again.
  goRound();
  expect(outline(shapesOf(note))).toEqual(outline(before));
});

test("what was moved beside things of a wall is on their other side when it is seen from there", () => {
  const box = add("box-2gang", { view: "elevation", u: 40, v: 18 });
  const conduit = store().addStubToPoint(box, { view: "elevation", u: 40, v: 114 }) ?? "";
  store().beginChange();
  store().setConnectionEndOffset(conduit, "from", 1);
  store().setLabelOffset({ kind: "conduit", id: conduit }, "elevation", { u: 20, v: 5 });
  store().setLabelOffset({ kind: "component", id: box }, "elevation", { u: -25, v: 5 });
  store().endChange();
  const part = { left: 1, right: 0, top: 0, bottom: 0 };
  const frame = store().addSheetViewport("elevation", {
    documentId: plan()?.wallTags[0]?.wallElevationId,
  });
  // The frame at 5 with 1 cropped on the left shows its content from 6. Turned, the crop moves to
  // the right and x grows by 1 - 0, so the content still starts at 6 + 0.
  store().updateSheetViewport(frame, { cropInsets: part, x: 5 });
  store().setActiveView("elevation");

  const places = () => {
    const { connections, sheet } = store().scene;
    const viewport = sheet?.pages[0]?.viewports[0];
    const { left = 0, right = 0 } = viewport?.cropInsets ?? {};
    return {
      beside: [
        solveScene(store().scene).connections[0]?.path[0]?.x,
        connections[0]?.labelOffset?.elevation?.u,
        onWall(box)?.labelOffset?.elevation?.u,
        left - right,
      ],
      onPaper: (viewport?.x ?? 0) + left,
    };
  };
  const before = places();
  // The conduit leaves the box at 40 with an end offset of 1, thus at 41. Both parts change sign,
  // which gives -41; had the offset kept its sign, it would be -39.
  expect(before).toEqual({ beside: [41, 20, -25, 1], onPaper: 6 });
  goRound();
  expect(places()).toEqual({ beside: [-41, -20, 25, -1], onPaper: 6 });
  // One undo must bring back the marker and all that was mirrored with it.
  store().undo();
  expect(places()).toEqual(before);
});

test("notes change places with their things when the marker is turned round by hand", () => {
  const note = store().addWorkspaceAnnotation({
    type: "rect",
    view: "elevation",
    ...{ x: 20, y: 50, w: 20, h: 20 },
  });
  store().setActiveView("plan");
  // Nearly half a turn is enough to count as the other side. The note's centre, 20 + 20 / 2 = 30,
  // lands near -30, and the check allows half an inch for the missing 2 degrees.
  store().updatePlanWallTag(marker, { bearingDeg: 178 });
  expect(place(onWall(note ?? ""))[0]).toBeCloseTo(-30, 0);
});

test("what looks along its wall looks to the same end of it from the other face", () => {
  store().setActiveView("plan");
  const panel = add("qsys-tsc-70-g3", { view: "plan", u: -90, v: 4 });
  store().beginChange();
  store().setComponentRotationLive(panel, 90);
  store().endChange();
  // The plan keeps its rotation, since the panel itself doesn't move; only its copy on the
  // elevation changes the side to which it looks.
  const facing = () => [onPlan(panel)?.rotationDeg, onWall(`elev-from-${panel}`)?.sideways];
  expect(facing()).toEqual([90, "right"]);
  goRound();
  expect(facing()).toEqual([90, "left"]);
});
