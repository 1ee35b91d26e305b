/*
 * Runs the editor store through edits and version changes, then checks which message the user gets
 * and whether the wall and the schematic page still agree on a display's model. Both tests start
 * from two displays drawn in both places.
 */
import { beforeEach, expect, test } from "vitest";
import type { Id } from "../../foundations/model/scene";
import { editorStore } from "../editorStore";

const store = editorStore.getState;
const wall = () => store().scene.wallElevations?.[0];
const page = () => store().scene.schematic;

let displays: Id[];
beforeEach(() => {
  store().newProject();
  displays = ["samsung-qb65c", "samsung-qb65c"].map((id) => store().addSchematicDevice(id) ?? "");
  for (const id of displays) store().placeSchematicOnElevation(id);
  // Comes last, so that a message left by the setup can't pass for one from a test.
  editorStore.setState({ userMessage: null });
});

function addVersions(): void {
  store().addElevationVersion(wall()?.id);
  store().addSchematicVersion();
}

test.each([
  [1, "The model of TV-1 has changed in other drawings, too."],
  [2, "The models of TV-1 and TV-2 have changed in other drawings, too."],
])(
  "who goes on from an older drawing hears of %i device(s) that follow it elsewhere",
  (count, said) => {
    // The versions must exist before the edit: the first ones then keep QB65C while the second
    // ones get QB75C.
    addVersions();
    for (const id of displays.slice(0, count)) {
      store().updateSchematicDevice(id, { partNumber: "QB75C" });
    }
    const newer = store().scene;
    expect(store().userMessage).toBeNull();
    store().setElevationVersion(wall()?.id ?? "", wall()?.versions[0]?.id ?? "");
    store().addElevationVersion(wall()?.id);
    expect(store().userMessage).toBe(said);
    expect(page()?.devices[0]).toMatchObject({ partNumber: "QB65C" });

    // Back to QB75C in both drawings, now to test the other direction: the page loses its newer
    // version and the wall follows.
    store().loadScene(newer);
    store().removeSchematicVersion(page()?.versions[1]?.id ?? "");
    expect(store().userMessage).toBe(said);
    expect(wall()?.components[0]).toMatchObject({ model: "QB65C" });
  },
);

test("a deletion that leaves the version before as it was says nothing of it", () => {
  addVersions();
  addVersions();
  // An address is not among the facts that drawings share, which are make, model, label and size.
  store().updateSchematicDevice(displays[0] ?? "", { ipAddress: "10.0.0.7" });
  const { versions = [] } = page() ?? {};
  store().setSchematicVersion(versions[0]?.id ?? "");
  store().removeSchematicVersion(versions[2]?.id ?? "");
  expect(page()?.versions).toHaveLength(2);
  expect(store().userMessage).toBeNull();
});
