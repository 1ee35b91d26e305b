import { isPhysicalView } from "../../foundations/model/canvas/viewKinds";
import { isFormFieldTarget, isModalOpen } from "../../foundations/model/editing/keyboard";
import {
  drawingToolForKey,
  measureToolForKey,
} from "../../foundations/model/markup/annotationTools";
import { watchExpectedText } from "../../foundations/services/expectedText";
import { editorStore } from "../../store/editorStore";

/** Letters change the tool in hand. Schematics have tools of their own and take the keys there. */
export function installToolKeys(): () => void {
  const text = watchExpectedText(() => editorStore.getState().tool === "annText");
  const takeKey = (event: KeyboardEvent) => {
    const { scene, setTool } = editorStore.getState();
    const { active } = scene.view;
    if (active === "schematic" || event.repeat || event.defaultPrevented) return;
    if (isFormFieldTarget(event.target) || isModalOpen() || text.isExpected()) return;
    const measuring = isPhysicalView(active) ? measureToolForKey(event) : undefined;
    const tool = measuring ?? drawingToolForKey(event);
    if (!tool || tool === "wire") return;
    event.preventDefault();
    setTool(tool);
  };
  window.addEventListener("keydown", takeKey);
  return () => {
    window.removeEventListener("keydown", takeKey);
    text.stop();
  };
}
