import { create } from "zustand";
import type { CanvasToolId } from "../../foundations/model/markup/annotationTools";
import type { Id, Point } from "../../foundations/model/scene";

/** What a tool of several clicks has picked so far. Another tool forgets it. */
interface ToolPicks {
  conduitSource: Id | null;
  stubSource: Id | null;
  /** The first end of a wall, in inches of its plan. */
  wallTagDraft: (Point & { planId: Id }) | null;
}

interface ToolInHand extends ToolPicks {
  /** In all panes but the schematic ones: those have tools of their own. */
  tool: CanvasToolId;
}

const noPicks: ToolPicks = { conduitSource: null, stubSource: null, wallTagDraft: null };

export const useToolInHand = create<ToolInHand>(() => ({ tool: "select", ...noPicks }));

export const toolInHand = useToolInHand.getState;

export function setTool(tool: CanvasToolId): void {
  useToolInHand.setState({ tool, ...noPicks });
}

export function setToolPicks(picks: Partial<ToolPicks>): void {
  useToolInHand.setState(picks);
}
