// @vitest-environment happy-dom
import { act } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import { eventually, mount } from "../../../../tests/fixtures/mount";
import { editorStore } from "../../../store/editorStore";
import { dxfToUnderlay } from "../../model/plans/dxfUnderlay";
import { type BackgroundImport, useBackgroundImport } from "./useBackgroundImport";

// Tests have no threads.
vi.mock("../../services/dxfFiles", () => ({
  readDxfFile: async (file: File, signal: AbortSignal) => {
    const read = dxfToUnderlay(await file.text(), file.name);
    // Checked after the parsing, so a read that was cancelled meanwhile rejects instead of giving
    // its drawing.
    signal.throwIfAborted();
    return read;
  },
}));

const store = editorStore.getState;
/**
 * One line from (0, 0) to (90, 9). It names no layer, and the tests expect it on layer 0.
 */
const drawing =
  "0\nSECTION\n2\nENTITIES\n0\nLINE\n10\n0\n20\n0\n11\n90\n21\n9\n0\nENDSEC\n0\nEOF\n";
const backgrounds = () =>
  store().scene.planDocuments?.map(({ underlay }) => underlay.kind === "dxf" && underlay.vectors);

/**
 * Set anew at each render, so the tests call through it to reach the current state.
 */
let steps: BackgroundImport | undefined;
function Panel() {
  steps = useBackgroundImport();
  return null;
}

/** Chooses a file, does something else while it is read, and waits until it has been read. */
async function importDuring(meanwhile: () => void): Promise<void> {
  mount(<Panel />);
  // openDxf notes the open plan before its first await, so meanwhile runs after that and before
  // the drawing arrives.
  act(() => {
    steps?.openDxf(new File([drawing], "Hall.dxf"));
    meanwhile();
  });
  expect(steps?.isBusy).toBe(true);
  await eventually(() => expect(steps?.isBusy).toBe(false));
}

beforeEach(() => store().newProject("Hall"));

test("a drawing lands on the plan for which it was chosen, whatever the user opened since", async () => {
  await importDuring(() => store().addPlanDocument("First floor"));
  expect(backgrounds()).toMatchObject([[{ layer: "0" }], []]);
  expect(store().scene.view.active).toBe("plan");
});

test("a drawing that is being read lands also when its panel has gone, but not after Cancel", async () => {
  const { redraw } = mount(<Panel />);
  act(() => steps?.openDxf(new File([drawing], "Hall.dxf")));
  act(() => steps?.cancel());
  expect(steps?.isBusy).toBe(false);
  // The first read rejects only after this one has begun; run then finds another controller at
  // work and leaves the busy state alone.
  act(() => steps?.openDxf(new File([drawing], "Hall.dxf")));
  redraw(null);
  await eventually(() => expect(backgrounds()).toMatchObject([[{ layer: "0" }]]));
  // One step of history: the cancelled read added none.
  expect(store().past).toHaveLength(1);
});

test("a drawing that was being read for another project goes nowhere", async () => {
  // The remembered count of opened projects no longer matches, so the drawing is dropped once it
  // has been read.
  await importDuring(() => store().newProject("Foyer"));
  expect(backgrounds()).toEqual([[]]);
});
