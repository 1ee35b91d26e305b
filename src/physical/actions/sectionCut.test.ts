/*
 * Builds small projects through the shared editor store and reads back which component ids the
 * section view draws under a given cut. The tests change the cut, switch between walls, then draw,
 * drop or paste, and compare the rendered ids with those the store handed out. The store outlives
 * a test, so the reset before each one keeps their scenes apart.
 */
import { beforeEach, expect, test } from "vitest";
import type { Id, SectionCut } from "../../foundations/model/scene";
import { editorStore } from "../../store/editorStore";
import { renderSceneView } from "../model/render/renderScene";

const store = editorStore.getState;

function seenInSection(): (Id | undefined)[] {
  const { shapes } = renderSceneView(store().scene, "section");
  return shapes.map(({ componentId }) => componentId);
}

function drop(u: number): Id {
  const place = { view: "elevation", u, v: 60 } as const;
  return store().addComponentFromPartAt("generic-65", place) ?? "";
}

function drawNote(): Id {
  const box = { view: "section", x: 40, y: 40, w: 30, h: 20 } as const;
  return store().addWorkspaceAnnotation({ type: "rect", ...box }) ?? "";
}

beforeEach(() => {
  store().newProject();
  store().setActiveView("elevation");
});

test("a cut that is switched off leaves nothing out", () => {
  const displays = [drop(0), drop(300)];
  store().setCut({ enabled: true, x: 300, width: 60 });
  const note = drawNote();
  expect(seenInSection()).not.toContain(displays[0]);
  // Passing x alone has to leave the cut on: the note was drawn while the cut stood at 300, so
  // moving it to 0 takes the note out of view.
  store().setCut({ x: 0 });
  expect(seenInSection()).not.toContain(note);
  store().setCut({ enabled: false });
  expect(seenInSection()).toEqual(expect.arrayContaining([...displays, note]));
});

test.each<[string, Partial<SectionCut>]>([
  ["of which only the width was typed", { width: 60 }],
  ["far from the middle of the wall", { x: 300, width: 60 }],
])("what is drawn, dropped or pasted into a section shows in a cut %s", (_, cut) => {
  const elsewhere = store().addWallElevation({ name: "Rear wall" });
  store().setActiveView("section");
  store().setCut({ enabled: true, x: -500, width: 40 });
  const noteThere = drawNote();
  const deviceThere = drop(-500);
  store().selectMany([noteThere, deviceThere]);
  store().copySelection();

  // The wall that was there before the rear one; what was copied at -500 has to show up here
  // although this wall's cut lies elsewhere.
  const here = store().scene.wallElevations?.find(({ id }) => id !== elsewhere);
  store().setActiveWallElevationId(here?.id ?? "");
  drop(200);
  drop(400);
  store().setCut({ enabled: true, ...cut });
  const part = { view: "section", u: 30, v: 40 } as const;
  const made = [drawNote(), store().addComponentFromPartAt("generic-50", part)];
  store().pasteClipboard();
  // Pasting selects what it made, so the new ids are read from the selection.
  expect(store().selectedIds).toHaveLength(2);
  expect(seenInSection()).toEqual(expect.arrayContaining([...made, ...store().selectedIds]));
});

test("what is clicked in the library comes to the wall, wherever the section is looked at", () => {
  store().setActiveView("section");
  store().setViewDropAnchor("section", -9, 68);
  const add = store().addComponentFromPart;
  for (const partId of ["person-male", "generic-50", "box-2gang"]) add(partId);
  store().addBlankComponent();
  // One depth for each part in the order it is added, the blank one last. For the person, half of
  // 22.41 plus 6 gives 17.205; the box alone lies below zero.
  const depths = [22.41 / 2 + 6, 1.25, -1.25, 1.5];
  const places = store().scene.components.map(({ placement }) => placement);
  const expected = depths.map((y) => ({ pos: { y: expect.closeTo(y) } }));
  expect(places).toMatchObject(expected);
});
