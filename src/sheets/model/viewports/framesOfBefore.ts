import { forEachViewportInWork } from "../../../foundations/model/paper/sheetViewports";
import type { Scene } from "../../../foundations/model/scene";
import { sceneWithSheetEdit } from "../itemEdits";
import { withMarkupOnDrawings } from "./following/markupOnDrawings";
import { noteWholeDrawing, showsEarlierVersion } from "./versionPins";

/**
 * A project that was just loaded. Sheets in work show all of their plans, also where an earlier release
 * showed the paper alone; older versions stay as they were.
 */
export function withWholeDrawings(scene: Scene): Scene {
  const next = sceneWithSheetEdit(scene, (sheet) => {
    forEachViewportInWork({ sheet }, (viewport) => {
      if (!showsEarlierVersion(scene, viewport)) noteWholeDrawing(viewport);
    });
    return true;
  });
  return next ? withMarkupOnDrawings(next, scene) : scene;
}
