// @vitest-environment happy-dom
import { act } from "react";
import { beforeEach, expect, test } from "vitest";
import { mount } from "../../../tests/fixtures/mount";
import { type Camera, defaultCamera } from "../../foundations/model/canvas/camera";
import { useLiveState } from "../../foundations/views/canvas/useLiveState";
import { editorStore } from "../editorStore";
import { usePageCamera } from "./usePageCamera";

let surface: { camera: Camera; setCamera: (camera: Camera) => void };

function Surface({ page, suspend }: { page: string; suspend?: boolean }) {
  const [camera, setCamera, cameraRef] = useLiveState(defaultCamera);
  usePageCamera({ camera, cameraRef, setCamera }, { cameraKey: `0:plan:${page}`, suspend });
  surface = { camera, setCamera };
  return null;
}

const zoomed = { zoom: 3, pan: { x: 5, y: 7 } };
const look = (camera: Camera) => act(() => surface.setCamera(camera));
const stored = () => editorStore.getState().viewCameras;

beforeEach(() => editorStore.getState().newProject("Hall"));

test("a page that comes back is seen as it was left, and another one from the start", () => {
  const { redraw } = mount(<Surface page="a" />);
  look(zoomed);
  redraw(<Surface page="b" />);
  expect(surface.camera).toEqual(defaultCamera);
  redraw(<Surface page="a" />);
  expect(surface.camera).toEqual(zoomed);
  expect(stored()).toEqual({ "0:plan:a": zoomed });
});

test("what a surface frames itself is kept once it is done", () => {
  const { redraw } = mount(<Surface page="a" suspend />);
  look(zoomed);
  expect(stored()).toEqual({});
  redraw(<Surface page="a" />);
  expect(surface.camera).toEqual(zoomed);
  expect(stored()).toEqual({ "0:plan:a": zoomed });
});
