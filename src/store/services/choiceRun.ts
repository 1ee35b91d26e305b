import type { Scene } from "../../foundations/model/scene";
import { sceneAfterStep } from "./sceneRevisions";

/**
 * Who tries one size in a list after the other has chosen once: what had to make room for the first one is back
 * where the last one leaves room. So each try begins with the scene before the first.
 */
interface ChoiceRun {
  /** Names what is chosen, and for what */
  choice: string;
  before: Scene;
}

const runs = new WeakMap<Scene, ChoiceRun>();

export function keepChoiceRun(run: ChoiceRun, shown: Scene): void {
  runs.set(sceneAfterStep(shown), run);
}

/** Nothing if the last edit was another one */
export function sceneBeforeChoice(choice: string, shown: Scene): Scene | undefined {
  const run = runs.get(sceneAfterStep(shown));
  return run?.choice === choice ? { ...run.before, view: shown.view } : undefined;
}
