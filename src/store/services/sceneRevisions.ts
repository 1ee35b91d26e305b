import type { Scene } from "../../foundations/model/scene";
import type { EditorState } from "../editorState";

/**
 * Every scene of a run has a number. The project has unsaved changes exactly when the number of
 * the current scene is not that of the scene last loaded or saved, so undoing back to the saved
 * state makes it clean again.
 */
const revisions = new WeakMap<Scene, number>();
let lastRevision = 0;

export function sceneRevision(scene: Scene): number {
  return revisions.get(scene) ?? assignSceneRevision(scene);
}

export function isDirty({ scene, cleanRevision }: EditorState): boolean {
  return sceneRevision(scene) !== cleanRevision;
}

export function assignSceneRevision(scene: Scene): number {
  lastRevision += 1;
  revisions.set(scene, lastRevision);
  return lastRevision;
}

export function keepSceneRevision(from: Scene, to: Scene): void {
  revisions.set(to, sceneRevision(from));
  stepResults.set(to, sceneAfterStep(from));
}

/** The scene that an edit has left, although its panes may have been arranged anew since. */
const stepResults = new WeakMap<Scene, Scene>();

export function sceneAfterStep(scene: Scene): Scene {
  return stepResults.get(scene) ?? scene;
}
