/*
 * Checks how view states are read from stored data, repaired in place and given another view. The
 * expectations are partial, so fields that a case doesn't list are not compared.
 */
import { expect, test } from "vitest";
import type { ViewState } from "../scene";
import { fixPanes, putViewInPane, readViewState } from "./viewState";

test.each<[string, unknown, Partial<ViewState>]>([
  [
    "nothing",
    undefined,
    { layout: "double", panes: ["elevation", "section"], active: "elevation" },
  ],
  [
    "the old name of two panes",
    { layout: "side-by-side", panes: ["plan", "elevation"], active: "plan" },
    { layout: "double", panes: ["plan", "elevation"], activePaneIndex: 0 },
  ],
  [
    "an unknown kind of view",
    { layout: "triple", panes: ["sheet", "model", "plan"] },
    { panes: ["sheet", "plan", "plan"] },
  ],
  [
    "a pane that is not there",
    { layout: "double", panes: ["plan", "sheet"], active: "sheet", activePaneIndex: 2.7 },
    { activePaneIndex: 0, active: "plan" },
  ],
  [
    "damaged dividers and pages",
    { paneSplits: { doublePrimary: 0.95, tripleSide: "x" }, panePages: [{ plan: " " }, 3] },
    { paneSplits: { doublePrimary: 0.8 }, panePages: [{}, {}] },
  ],
])("a file with %s opens", (_, stored, expected) => {
  // In the triple case "model" is dropped, "plan" moves up to pane 1 and pane 2 gets its default,
  // "plan". An index of 2.7 is cut to 2, which two panes don't have, so pane 0 and its kind win
  // over the stored active kind.
  expect(readViewState(stored)).toMatchObject(expected);
});

test("switching from two panes to three keeps what the panes show", () => {
  const view: ViewState = { layout: "triple", panes: ["sheet", "plan"], active: "plan" };
  fixPanes(view);
  expect(view).toMatchObject({ panes: ["sheet", "plan", "plan"], activePaneIndex: 1 });
});

test("another view opens beside the one in front, and spares the one to avoid", () => {
  const view: ViewState = {
    layout: "triple",
    panes: ["elevation", "plan", "section"],
    activePaneIndex: 0,
    active: "elevation",
  };
  // Pane 0 is active and pane 1 shows the plan to avoid, which leaves pane 2.
  putViewInPane(view, "sheet", "plan");
  expect(view).toMatchObject({ panes: ["elevation", "plan", "sheet"], activePaneIndex: 2 });
});
