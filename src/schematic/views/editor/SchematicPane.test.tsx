// @vitest-environment happy-dom
import { act } from "react";
import { expect, test } from "vitest";
import { mount } from "../../../../tests/fixtures/mount";
import { roleDevice } from "../../../../tests/fixtures/schematicPage";
import { nextFrames } from "../../../foundations/services/frames";
import { commitScene } from "../../../store/commit";
import { editorStore, useEditor } from "../../../store/editorStore";
import { SchematicPane } from "./SchematicPane";

/**
 * Takes the page id from the store, so that switching the active page in the test renders the pane
 * with new props, while the pane itself stays mounted and remembers what it announced.
 */
function Pane() {
  const pageId = useEditor(({ scene }) => scene.schematic?.id ?? null);
  const cameraKey = `0:schematic:${pageId}` as const;
  return <SchematicPane paneIndex={0} view="schematic" {...{ pageId, cameraKey }} />;
}

test("a page with hundreds of devices says that it comes, the first time alone", async () => {
  const store = editorStore.getState;
  const small = store().scene.schematic?.id ?? "";
  const large = store().addSchematicDocument();
  // 400 devices stand in a row 300 apart, from x = 0 to 119700, which also makes each id unique.
  // The count has to stay above the pane's limit for large pages, or no note would appear.
  commitScene(editorStore.setState, store, "front", ({ schematic }) => {
    const places = Array.from({ length: 400 }, (_, i) => ({ x: 300 * i, y: 0 }));
    schematic?.devices.push(...places.map((at) => roleDevice(`at-${at.x}`, "display", at)));
  });
  act(() => store().setActiveSchematicId(small));
  mount(<Pane />);
  const note = () => document.querySelector("[role=status]")?.textContent ?? "";
  const page = () => document.querySelector("[role=application]")?.getAttribute("aria-label");
  // The label tells which page is drawn; it must stay the same while the note is up.
  const before = page();

  act(() => store().setActiveSchematicId(large));
  expect(note()).toContain("Drawing the page");
  expect(page()).toBe(before);
  // The pane waits two frames before it lets the large page in; the third leaves room for that
  // update to render.
  await act(() => nextFrames(3));
  expect(note()).toBe("");
  expect(page()).not.toBe(before);

  // By now the large page's id is among the announced ones, so coming back to it shows the page at
  // once.
  act(() => store().setActiveSchematicId(small));
  act(() => store().setActiveSchematicId(large));
  expect(note()).toBe("");
});
