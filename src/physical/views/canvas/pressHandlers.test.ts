/*
 * Drags the name of a display and checks whether the display itself or only its label offset has
 * changed. The helper builds a page from the scene in the store and a stub canvas that runs the
 * gesture at once. The steps of the test build on one another: each starts from the position and
 * the selection that the one before has left.
 */
import type { PointerEvent } from "react";
import { expect, test } from "vitest";
import { editorStore } from "../../../store/editorStore";
import { renderSceneView } from "../../model/render/renderScene";
import { pressHandlers } from "./pressHandlers";

const store = editorStore.getState;

/** Presses the name of a display at a place, and drags it by 10 inches. */
function dragName(id: string, press: { u: number; v: number }): void {
  const { components, connections } = store().scene;
  const page = { components, connections, textScale: 24, units: "ftIn", plan: null } as const;
  // Rendered anew for each press, so the item's rectangle is where the last drag left it.
  const place = { wallWidth: 0, underlay: null, ...renderSceneView(store().scene, "elevation") };
  const { onLabelPointerDown } = pressHandlers({
    ...{ page: { ...page, ...place }, scale: 10, pointAt: () => press },
    ...{ markup: { isToolInHand: false, drawsOver: () => false }, editText() {}, editLength() {} },
    // Runs one `move` and no `end`, so the checks see only what moving writes to the store.
    start(_, { move }) {
      store().beginChange();
      move({ at: { u: press.u + 10, v: press.v }, scale: 10, shift: false, alt: true });
      store().endChange();
    },
  });
  const event = {
    stopPropagation() {},
    timeStamp: 0,
    detail: 1,
  } as unknown as PointerEvent<SVGElement>;
  onLabelPointerDown({ kind: "component", id }, press, event);
}

test("a name inside its own display moves the display, until that is selected", () => {
  store().newProject("Hall");
  store().setActiveView("elevation");
  const place = { view: "elevation", u: 0, v: 60 } as const;
  const id = store().addComponentFromPartAt("generic-65", place) ?? "";
  const display = () => store().scene.components[0];

  store().select(null);
  dragName(id, place);
  expect(display()).toMatchObject({ placement: { pos: { x: 10 } } });
  expect(display()?.labelOffset).toBeUndefined();
  // The first drag has selected the display, so its name now works as a handle: the offset becomes
  // 10 and the display stays at 10.
  dragName(id, { ...place, u: 10 });
  expect(display()).toMatchObject({
    placement: { pos: { x: 10 } },
    labelOffset: { elevation: { u: 10 } },
  });

  store().select(null);
  // This press is outside the display. Had the display taken it, x would have gone from 10 to 20.
  dragName(id, { u: 10, v: 100 });
  expect(display()).toMatchObject({ placement: { pos: { x: 10 } } });
});
