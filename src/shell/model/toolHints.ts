import { modKeyLabel } from "../../foundations/model/editing/keyboard";
import type { CanvasToolId } from "../../foundations/model/markup/annotationTools";
import type { ViewKind } from "../../foundations/model/scene";

interface HintState {
  activeView: ViewKind;
  tool: CanvasToolId;
  /** The tool has its first pick and waits for the next. */
  hasPick: boolean;
  /** Points picked of a known length, or null when the plan is not being calibrated. */
  calibrationPoints: number | null;
  /** The active plan, or null when the project has none. */
  planName: string | null;
  /** Power wires are being drawn from equipment in a rack. */
  isWiringPower?: boolean;
}

/** The line at the foot of the window: what a click does now. */
export function statusHint(state: HintState): string {
  const { activeView, calibrationPoints } = state;
  if (activeView === "schematic") {
    return "Schematic: add roles · Wire tool · Place on elevation / plan from inspector";
  }
  if (activeView === "sheet") {
    return "Sheet: pick sources in the left rail · resize viewports · title block · PDF Sheet Set";
  }
  if (activeView === "plan" && calibrationPoints !== null) {
    return calibrationHints[Math.min(calibrationPoints, 2)] ?? "";
  }
  if (state.isWiringPower) {
    return "Power: click what it feeds, equipment in racks or outlets · Esc or Done to finish";
  }
  return toolHint(state) ?? viewHint(state);
}

const calibrationHints = [
  "Calibrate: click one end of a known length · hold Alt to skip snapping",
  "Calibrate: click the other end · Shift keeps it level or plumb · hold Alt to skip snapping",
  "Calibrate: type the real length between the two points",
];

function toolHint({ tool, hasPick, activeView }: HintState): string | null {
  if (tool === "wallTag" && activeView !== "plan") {
    return "Elevation notation: switch a pane to Plan, then click two points along the wall";
  }
  return drawnHints[tool] ?? pickHints[tool]?.status[hasPick ? 1 : 0] ?? null;
}

const drawnHints: Partial<Record<CanvasToolId, string>> = {
  measure:
    "Measure: click points · double-click or Enter to finish · Shift keeps it level or plumb · hold Alt to skip snapping",
  measureArea:
    "Area: click corners · click the first point, double-click, or Enter to close · Shift keeps sides level or plumb",
};

/** The tools of two picks: what stands at the foot of the window and over the panes before each. */
const pickHints: Partial<
  Record<CanvasToolId, Record<"status" | "pane", readonly [first: string, second: string]>>
> = {
  conduit: {
    status: ["Conduit: click the source box, then the target", "Conduit: click the target box"],
    pane: ["Conduit: click source, then target", "Conduit: click the target box"],
  },
  stub: {
    status: ["Stub: click the source box, then the end point", "Stub: click where the stub ends"],
    pane: ["Stub: click source, then end point", "Stub: click the end point"],
  },
  wallTag: {
    status: [
      "Elevation notation: click one end of the wall segment, then the other",
      "Elevation notation: click the other end (dotted line shows angle/width)",
    ],
    pane: [
      "Elevation: click two points along the wall",
      "Elevation: click the other end of the wall",
    ],
  },
};

function viewHint({ activeView, planName }: HintState): string {
  const modifier = modKeyLabel();
  const panHint = `scroll or Space+drag to pan · ${modifier}+scroll or pinch to zoom`;
  if (activeView !== "plan") {
    return `Drag-select · ${panHint} · Shift- or ${modifier}-click multi-select · Snap aligns edges`;
  }
  if (planName === null) return `Plan: import PDF/DXF underlay · drag-select · ${panHint}`;
  return `Editing plan: ${planName} · drag-select · ${panHint} · calibrate in Background panel`;
}

/** The short hint over the panes while a tool of several clicks is in hand. */
export function paneToolHint(
  tool: CanvasToolId,
  picked: Record<"conduit" | "stub" | "wallTag", boolean>,
): string | null {
  return pickHints[tool]?.pane[picked[tool as keyof typeof picked] ? 1 : 0] ?? null;
}
