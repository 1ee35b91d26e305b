/*
 * Follows markup on its way into a drawing module and back, and checks sizes, editing and tag
 * lists around it. Components from newAnnotationComponent are turned into pieces placed round a
 * common centre, and a piece becomes loose markup again once a module centre is added. Elevations
 * measure along x and sections along y, so the cases check which side of the size a drawing fills.
 */
import { expect, test } from "vitest";
import type { SceneComponent } from "../../../foundations/model/scene";
import type { LibraryPartItem } from "../../../library/model/libraryFile";
import {
  canEditModule,
  moduleFromAnnotations,
  moduleOfPart,
  modulePieceComponent,
  modulePlacementForView,
  newAnnotationComponent,
  tagsInView,
} from "./drawingModules";

function drawnBox(id: string, x: number): SceneComponent {
  const size = { w: 10, h: 10 };
  return newAnnotationComponent({
    ...{ id, type: "rect", view: "elevation", center: { x, y: 0, z: 45 } },
    size,
  });
}

test("a module holds its markup round its own centre, and gives it back where it was", () => {
  const module = moduleFromAnnotations([drawnBox("a", 0), drawnBox("b", 20)], "elevation");
  // The boxes span -5 to 5 and 15 to 25, and 40 to 50 in height. The middle is therefore 10, 45,
  // which puts the pieces at -10 and 10.
  expect(module?.bounds).toEqual({ x: -5, y: 40, w: 30, h: 10 });
  expect(module?.pieces.map(({ u, v }) => [u, v])).toEqual([
    [-10, 0],
    [10, 0],
  ]);
  const [, second] = module?.pieces ?? [];
  if (!second) throw new Error("The module lost a piece.");
  // Not the centre it was drawn round: the piece's own 10 is added to 16, giving x 26, while y is
  // taken over as it is.
  const center = { x: 16, y: 2, z: 45 };
  const loose = modulePieceComponent(second, center, { view: "elevation", id: "loose" });
  expect(loose).toMatchObject({
    id: "loose",
    placement: { pos: { x: 26, y: 2, z: 45 } },
    size: { w: 10, h: 10 },
    showOnPlan: false,
  });
});

test("markup that hangs on other components can't become a module", () => {
  // Only absolute placements yield pieces; with none left there is no extent and so no module.
  const hanging: SceneComponent = {
    ...drawnBox("a", 0),
    placement: {
      ...{ type: "relative", ref: "tv", refAnchor: "top", selfAnchor: "bottom" },
      offset: { x: 0, y: 0, z: 0 },
    },
  };
  expect(moduleFromAnnotations([hanging], "elevation")).toBeUndefined();
});

test("a module drawn in a section is as wide along the wall as it was said to be deep", () => {
  const bounds = { x: 0, y: 0, w: 30, h: 10 };
  // In a section the depth of 4 becomes w and the drawn width of 30 becomes d. Of the position
  // only x is used, since y comes from the middle of the drawing, 15.
  const placing = { depth: 4, position: { x: 5, y: 7 } };
  expect(modulePlacementForView("section", bounds, placing)).toEqual({
    size: { w: 4, h: 10, d: 30 },
    pos: { x: 5, y: 15, z: 5 },
  });
});

test("a part of before lies round the middle of what can be seen of it, and is as wide as it was said", () => {
  const body = { id: "body", u: -15, v: 0, w: 30, h: 44, annotation: { annotationType: "rect" } };
  // Its box would reach from -30 to 30, yet the expected extent is that of the body, -30 to 0. The
  // middle is then -15, which moves the pieces to 0 and 15.
  const text = { ...body, id: "text", u: 0, w: 60, annotation: { annotationType: "text" } };
  const part = {
    ...{ id: "mod", name: "Lectern", kind: "generic", widthIn: 20, depthIn: 60, heightIn: 44 },
    ...{ moduleView: "section", modulePieces: [body, text] },
  } as LibraryPartItem;
  const module = moduleOfPart(part);
  // For a section w comes from widthIn and d from the drawing, so the depthIn of 60 has no effect.
  expect(module?.size).toEqual({ w: 20, h: 44, d: 30 });
  expect(module?.modulePieces.map(({ u }) => u)).toEqual([0, 15]);
});

test("a module of a single point still has a box", () => {
  // Without a least size of 0.01 the box of a lone point would have no width or height.
  const point = { ...drawnBox("a", 1), size: { w: 0, h: 0, d: 0 } };
  expect(moduleFromAnnotations([point], "elevation")?.bounds).toMatchObject({ w: 0.01, h: 0.01 });
});

test("a module opens only in the view that it was drawn for", () => {
  const pieces = moduleFromAnnotations([drawnBox("a", 0)], "elevation")?.pieces;
  const module: SceneComponent = {
    ...drawnBox("module", 0),
    kind: "generic",
    moduleView: "elevation",
    modulePieces: pieces,
  };
  const views = ["elevation", "section", "plan"] as const;
  expect(views.map((view) => canEditModule(module, view))).toEqual([true, false, false]);
  // Racks are excluded by kind, even in the view that matches their pieces.
  expect(canEditModule({ ...module, kind: "rack" }, "elevation")).toBe(false);
});

test("a tag key lists the tags of its own view", () => {
  const tag = (id: string, view: "plan" | "elevation", tagChars: string) =>
    newAnnotationComponent({
      ...{ id, type: "tag", view, center: { x: 0, y: 0, z: 0 }, props: { tagChars } },
    });
  const tags = [tag("1", "elevation", "b-2"), tag("2", "plan", "C"), tag("3", "elevation", "")];
  // Notes are found by tag id as well as by characters: tag "1" reads B2, but the note under its
  // id, "Camera", wins over "Spare". The tag without characters is listed as "?", ahead of B2.
  const listed = tagsInView(tags, "elevation", { B2: "Spare", 1: "Camera" });
  expect(listed.map(({ chars, note }) => [chars, note])).toEqual([
    ["?", ""],
    ["B2", "Camera"],
  ]);
});
