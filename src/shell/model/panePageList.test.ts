/*
 * Follows one wall elevation through the store and checks when its entry in the page list carries
 * the name of an older version.
 */
import { expect, test } from "vitest";
import { editorStore } from "../../store/editorStore";
import { panePageList } from "./panePageList";

const store = editorStore.getState;

test("a page names the version that is open, unless that is the one in work", () => {
  store().newProject("Hall");
  const [wall] = store().scene.wallElevations ?? [];
  const issued = wall?.currentVersionId ?? "";
  store().addElevationVersion(wall?.id);
  // Reads the store anew on each call, so it sees the step just taken.
  const shown = () => panePageList(store().scene, "section").items[0]?.olderVersion;
  expect(shown()).toBeUndefined();
  store().setElevationVersion(wall?.id ?? "", issued);
  expect(shown()).toBe("Version 1");
  store().openVersionWith(wall?.id ?? "");
  expect(shown()).toBeUndefined();
});
