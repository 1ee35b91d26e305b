/*
 * Turns key presses into tool changes in the editor store, reading the active view anew at each
 * press. The handler returns true only after it has set a tool; the returned function undoes both
 * registrations.
 */
import { isPhysicalView } from "../../foundations/model/canvas/viewKinds";
import {
  drawingToolForKey,
  measureToolForKey,
} from "../../foundations/model/markup/annotationTools";
import { watchExpectedText } from "../../foundations/services/expectedText";
import { takeKeys } from "../../foundations/services/keyTurns";
import { editorStore } from "../../store/editorStore";

/** Letters change the tool in hand. Schematics have tools of their own and take the keys there. */
export function installToolKeys(): () => void {
  const text = watchExpectedText(() => editorStore.getState().tool === "annText");
  const stopKeys = takeKeys("window", (event) => {
    const { scene, setTool } = editorStore.getState();
    const { active } = scene.view;
    if (active === "schematic" || event.repeat || text.isExpected()) return false;
    // Measuring tools are asked first, so in a physical view they win a key that a drawing tool
    // also answers to.
    const measuring = isPhysicalView(active) ? measureToolForKey(event) : undefined;
    const tool = measuring ?? drawingToolForKey(event);
    if (!tool || tool === "wire") return false;
    setTool(tool);
    return true;
  });
  return () => {
    stopKeys();
    text.stop();
  };
}
