import { beforeEach, expect, test } from "vitest";
import type { SceneComponent } from "../../foundations/model/scene";
import { commitScene } from "../../store/commit";
import { editorStore } from "../../store/editorStore";

const store = editorStore.getState;
const activeId = () => store().scene.activeWallElevationId ?? "";
const shownIds = () => store().scene.components.map(({ id }) => id);

beforeEach(() => {
  store().newProject("Hall");
});

test("each elevation keeps its own drawing when another comes to the front", () => {
  const first = activeId();
  place("display");
  const second = store().addWallElevation({ name: "Rear wall" });
  place("rack");
  store().setActiveWallElevationId(first);
  expect(shownIds()).toEqual(["display"]);
  store().setActiveWallElevationId(second);
  expect(shownIds()).toEqual(["rack"]);
});

test("an older version stays as it was, and what showed a removed one shows the current", () => {
  const elevation = activeId();
  const firstVersion = store().scene.wallElevations?.[0]?.currentVersionId ?? "";
  place("display");
  const secondVersion = store().addElevationVersion() ?? "";
  place("rack");
  commitScene(editorStore.setState, store, (scene) => {
    const viewport = {
      view: "section",
      wallElevationId: elevation,
      pinnedVersionId: secondVersion,
    };
    scene.sheet?.pages[0]?.viewports.push(viewport as never);
  });

  store().setElevationVersion(elevation, firstVersion);
  expect(shownIds()).toEqual(["display"]);
  store().setElevationVersion(elevation, secondVersion);
  expect(shownIds()).toEqual(["display", "rack"]);

  store().removeElevationVersion(elevation, secondVersion);
  expect(shownIds()).toEqual(["display"]);
  expect(store().scene.sheet?.pages[0]?.viewports[0]?.pinnedVersionId).toBe(firstVersion);
});

function place(id: string): void {
  commitScene(editorStore.setState, store, (scene) => {
    scene.components.push({ id } as SceneComponent);
  });
}
