import type { CanvasToolId } from "../../foundations/model/markup/annotationTools";
import type { SetState } from "../commit";
import type { EditorStore } from "../editorStore";
import { type ToolUnderWay, toolFields } from "../model/toolUnderWay";

export interface ToolActions {
  /** Takes a tool in hand, and ends what was under way. */
  setTool(tool: CanvasToolId): void;
  /** What the tool in hand has picked so far; null drops it. */
  setToolPick(
    pick: Extract<ToolUnderWay, { kind: "conduit" | "stub" | "wall" | "wire" }> | null,
  ): void;
  /** Takes the last pick back. False without one. */
  takeBackToolPick(): boolean;
}

export function createToolActions(set: SetState, get: () => EditorStore): ToolActions {
  return {
    setTool(tool) {
      const isPlacing = get().pendingPlaceSchematicId !== null;
      // The notice tells where to click, and would still do so.
      set({ tool, ...toolFields(null), ...(isPlacing && { userMessage: null }) });
    },

    setToolPick: (pick) => set(toolFields(pick)),

    takeBackToolPick() {
      const state = get();
      const { planCalibratePoints: points, conduitSource, stubSource, wallTagDraft } = state;
      const pick = conduitSource ?? stubSource ?? wallTagDraft ?? state.wireStart;
      if (points.length > 0) set({ planCalibratePoints: points.slice(0, -1) });
      else if (pick ?? state.powerWireSourceId) set(toolFields(null));
      else return false;
      return true;
    },
  };
}
