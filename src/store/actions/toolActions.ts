import type { CanvasToolId } from "../../foundations/model/markup/annotationTools";
import type { WireStart } from "../../schematic/model/editor/portPicks";
import type { SetState } from "../commit";
import type { EditorStore } from "../editorStore";
import { type ToolUnderWay, toolFields } from "../model/toolUnderWay";

export interface ToolActions {
  /** Takes a tool in hand, and ends what was under way. */
  setTool(tool: CanvasToolId): void;
  /** What the tool in hand has picked so far; null drops it. */
  setToolPick(pick: Extract<ToolUnderWay, { kind: "conduit" | "stub" | "wall" }> | null): void;
  /** The wire tool, with the wire that it has begun; null puts it down. */
  setWireTool(tool: { start: WireStart | null } | null): void;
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

    setWireTool(tool) {
      const start = tool?.start ?? null;
      const isChanged = start !== get().wireStart;
      const fields = isChanged ? toolFields(start && { kind: "wire", start }) : {};
      set({ isWireToolInHand: tool !== null, ...fields });
    },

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
