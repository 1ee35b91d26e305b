// @vitest-environment happy-dom
import { act, useMemo } from "react";
import { beforeEach, describe, expect, test } from "vitest";
import { mount } from "../../../tests/fixtures/mount";
import { type Camera, defaultCamera } from "../../foundations/model/canvas/camera";
import { useLiveState } from "../../foundations/views/canvas/useLiveState";
import { editorStore } from "../editorStore";
import { usePageCamera } from "./usePageCamera";

/**
 * What the last render of Surface saw, so that tests can read and move the camera from outside.
 */
let surface: { camera: Camera; setCamera: (camera: Camera) => void };

/** With a width, its drawing is fitted to it. */
function Surface({ page, suspend, width }: { page: string; suspend?: boolean; width?: number }) {
  const [camera, setCamera, cameraRef] = useLiveState(defaultCamera);
  // The hook's effects depend on the identity of the size, so it may change only with the width.
  const size = useMemo(() => ({ width: width ?? 0, height: 600 }), [width]);
  usePageCamera(
    { camera, cameraRef, setCamera },
    {
      cameraKey: `0:plan:${page}`,
      suspend,
      ...(width !== undefined && { fitted: { size, scaleAt: (pane) => pane.width / 100 } }),
    },
  );
  surface = { camera, setCamera };
  return null;
}

const zoomed = { zoom: 3, pan: { x: 5, y: 7 } };
const look = (camera: Camera) => act(() => surface.setCamera(camera));
const stored = () => editorStore.getState().viewCameras;

// Cameras live in the shared store and would otherwise leak from one test into the next.
beforeEach(() => editorStore.getState().newProject("Hall"));

test("a page that comes back is seen as it was left, and another one from the start", () => {
  const { redraw } = mount(<Surface page="a" />);
  look(zoomed);
  redraw(<Surface page="b" />);
  expect(surface.camera).toEqual(defaultCamera);
  redraw(<Surface page="a" />);
  expect(surface.camera).toEqual(zoomed);
  // Page b has no entry, because a camera that is still the restored one isn't written.
  expect(stored()).toEqual({ "0:plan:a": zoomed });
});

test("what a surface frames itself is kept once it is done", () => {
  const { redraw } = mount(<Surface page="a" suspend />);
  look(zoomed);
  expect(stored()).toEqual({});
  // The camera is the same as before; the end of `suspend` alone makes the hook store it.
  redraw(<Surface page="a" />);
  expect(surface.camera).toEqual(zoomed);
  expect(stored()).toEqual({ "0:plan:a": zoomed });
});

describe("what is in the middle of a pane", () => {
  // At scaleAt = width / 100, going from 800 to 400 takes the scale from 8 to 4. The pan halves
  // from (5, 7) to (2.5, 3.5), and the zoom stays 3.
  const half = { zoom: 3, pan: { x: 2.5, y: 3.5 } };

  test("stays there when the pane gets another size, also behind another page", () => {
    const { redraw } = mount(<Surface page="a" width={800} />);
    look(zoomed);
    redraw(<Surface page="a" width={400} />);
    expect(surface.camera).toEqual(half);
    redraw(<Surface page="b" width={400} />);
    // Page a isn't shown during this change. It was stored for a width of 400, so its pan doubles
    // when it comes back at 800.
    redraw(<Surface page="b" width={800} />);
    redraw(<Surface page="a" width={800} />);
    expect(surface.camera).toMatchObject(zoomed);
  });

  test("stays there when the layout puts the page into a new pane", () => {
    const { redraw } = mount(<Surface key="whole" page="a" width={800} />);
    look(zoomed);
    // Another key makes React mount a new Surface, whose refs are empty. The old width can come
    // only from the paneSize in the store.
    redraw(<Surface key="half" page="a" width={400} />);
    expect(surface.camera).toMatchObject(half);
  });

  test("follows the pixels of a view from an older file until it is changed", () => {
    // Stored without a paneSize, so there is nothing to scale the pan by.
    editorStore.getState().setViewCamera("0:plan:a", zoomed);
    const { redraw } = mount(<Surface page="a" width={400} />);
    redraw(<Surface page="a" width={800} />);
    expect(surface.camera).toEqual(zoomed);
    // The change is stored with the current width of 800, and from then on the pan follows the
    // size.
    look({ ...zoomed, zoom: 4 });
    redraw(<Surface page="a" width={400} />);
    expect(surface.camera).toEqual({ ...half, zoom: 4 });
  });
});
